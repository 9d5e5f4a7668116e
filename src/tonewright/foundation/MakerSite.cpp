#include "foundation/MakerSite.h"

#include "foundation/ChromaforgeSettings.h"

QString MakerSite::host() {
    return ChromaforgeSettings::getInstance()->value(QStringLiteral("MakerHost"), DEFAULT_HOST).toString();
}

// Always the default host: the setting "UpdateServer" replaces the whole address.
QString MakerSite::feedAddress(const QString& path) {
    return QStringLiteral("https://") + DEFAULT_HOST + path;
}
