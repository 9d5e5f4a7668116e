/*
 * Reads the three numbers of the product version from a property list with a regular expression.
 */
#include "log/SystemVersion.h"

#include <QFile>
#include <QRegularExpression>

bool calvera::MacOSVersion::fields(unsigned& major, unsigned& minor, unsigned& patch, const QString& file) {
    QFile list(file);
    if (!list.open(QIODevice::ReadOnly))
        return false;
    const QRegularExpression entry(R"(<key>ProductVersion</key>\s*<string>(\d{1,5})\.(\d{1,5})\.(\d{1,5})</string>)");
    const auto found = entry.match(QString::fromUtf8(list.readAll()));
    // Without a match the captures are empty, so all three numbers become 0.
    major = found.captured(1).toUInt();
    minor = found.captured(2).toUInt();
    patch = found.captured(3).toUInt();
    return found.hasMatch();
}
