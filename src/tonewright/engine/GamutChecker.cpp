/*
 * Keeps the gamut boundary of one profile and tests colours against it; a failed setProfile()
 * leaves none, so colours are not judged by the profile that was set before.
 */
#include "engine/GamutChecker.h"

#include "colour/EngineHandles.h"
#include "foundation/Logger.h"

#include <refrax/preview.h>

bool GamutChecker::setProfile(const QString& path) {
    RFStatus status = YK_OK;
    _boundary.reset(YKExtractGamutBoundary3DFromProfile(engineText(path).get(), 3, 0, &status));
    if (status != YK_OK)
        _boundary.reset();
    return _boundary != nullptr;
}

bool GamutChecker::isOutOfGamut(_YKColor* color) const {
    if (_boundary)
        return !YKColorInGamut(_boundary.get(), color);
    Logger::general().message(QStringLiteral("GamutChecker::isOutOfGamut(): No active profile."));
    return false;
}
