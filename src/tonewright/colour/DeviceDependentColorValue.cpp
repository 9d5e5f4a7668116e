/*
 * Turns a colour that depends on a device into RGB, by sending it through an engine transform from
 * the value's own input profile to the program's RGB profile. When the caller already has a
 * transform for a display, the colour goes straight through that one.
 */
#include "colour/DeviceDependentColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/RgbColorValue.h"

#include "colour/ProfilesDirectory.h"
#include "colour/RecentTransform.h"

#include <refrax/profile.h>

namespace YKCT {

bool DeviceDependentColorValue::convertToSrgb(RgbColorValue& rgb) {
    // Set before anything can fail, so after a false return rgb holds 0, 0, 0 and not an older
    // colour.
    rgb.setCoordinates({0.0, 0.0, 0.0});

    RFStatus status = YK_OK;
    // One per thread, so threads don't share the remembered transform and need no lock for it.
    thread_local RecentTransform recent;
    const EngineTransform& transform =
        recent.between(inputProfile(), ProfilesDirectory::getInstance()->getRGBProfilePath(), status);
    if (!transform || status != YK_OK) {
        logError(QStringLiteral("DeviceDependentColorValue::convertToSrgb(): YKTransformCreateHandleFromTwoProfiles() "
                                "failed. Error=%1.")
                     .arg(status));
        return false;
    }
    const EngineColor result(YKTransformDoTransform(transform.get(), ykUpdate(), &status));
    if (!result || status != YK_OK) {
        logError(
            QStringLiteral("DeviceDependentColorValue::convertToSrgb(): YKTransformDoTransform() failed. Error=%1.")
                .arg(status));
        return false;
    }
    rgb = result.get();
    return true;
}

bool DeviceDependentColorValue::setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) {
    return transformTo(rgb, transform);
}

} // namespace YKCT
