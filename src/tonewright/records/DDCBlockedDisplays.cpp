#include "records/DDCBlockedDisplays.h"

#include "foundation/FileUtility.h"

#include <QFile>
#include <QTextStream>

// A line is a name as it stands, blanks and letter case included.
bool DDCBlockedDisplays::isDisplayBlocked(const QString& displayName) {
    QFile file(FileUtility::getInstance()->getApplicationDataPath() + QStringLiteral("DDC-BlockedDisplays.txt"));
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return false;
    QTextStream lines(&file);
    QString line;
    while (lines.readLineInto(&line)) {
        if (line == displayName)
            return true;
    }
    return false;
}
