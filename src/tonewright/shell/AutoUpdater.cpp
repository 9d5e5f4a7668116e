/*
 * Starts the Duskvane library with a feed address, taken from the settings or else from the
 * customization, and passes on requests to check for updates.
 */
#include "shell/AutoUpdater.h"

#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"

#include <duskvane/duskvane.h>

namespace {

constexpr int LongestAddress = 10240; // with its end

} // namespace

bool AutoUpdater::init() {
    const QByteArray server = ChromaforgeSettings::getInstance()->getUpdateServer().toUtf8();
    // Counted in UTF-8 bytes, with room for the closing zero: 10239 bytes still fit, 10240 fall
    // back to the customization's feed.
    const bool isSet = !server.isEmpty() && server.size() < LongestAddress;

    DuskvaneParameters parameters;
    parameters.feedAddress = isSet ? server.constData() : Customization::instance()->appcastPath();
    const int status = DuskvaneInitialize(&parameters);
    if (status != 0)
        Logger::general().error(sourceLocation(),
                                QStringLiteral("Auto-update library initialization failure = %1.").arg(status));
    return status == 0;
}

bool AutoUpdater::checkForUpdate(bool askedByUser) {
    return DuskvaneCheckForUpdates(askedByUser);
}
