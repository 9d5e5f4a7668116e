// What colour values ask of ICC profiles.
#include "colour/ColorToolsLogger.h"
#include "colour/ColorValue.h"

#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/profile.h>
#include <refrax/text.h>

#include <QMap>

namespace YKCT {
namespace {

// Returns a profile only when there is both a handle and a good status; otherwise the failure is
// logged here and callers need only test for an empty result.
EngineProfile openProfile(const QString& path) {
    RFStatus status = YK_OK;
    EngineProfile profile(YKProfileFromPathCreate(engineText(path).get(), &status));
    if (profile && status == YK_OK)
        return profile;
    logError(QStringLiteral("Failed to open profile: %1; error: %2").arg(path, QString::number(status)));
    return {};
}

// Channels beyond four count as additions to CMYK: five give Plus1, eight give Plus4. Printer
// profiles in other spaces, Lab for instance, have no type here.
ProfileDeviceType printerType(YKColorSpace space) {
    switch (space) {
    case YK_RGB:
        return ProfileDeviceType_PrinterRGB;
    case YK_CMYK:
        return ProfileDeviceType_PrinterCMYK;
    case YK_5COLOR:
        return ProfileDeviceType_PrinterCMYKPlus1;
    case YK_6COLOR:
        return ProfileDeviceType_PrinterCMYKPlus2;
    case YK_7COLOR:
        return ProfileDeviceType_PrinterCMYKPlus3;
    case YK_8COLOR:
        return ProfileDeviceType_PrinterCMYKPlus4;
    default:
        return ProfileDeviceType_None;
    }
}

} // namespace

// The device class decides first, and the colour space is asked for only to tell printers apart.
ProfileDeviceType profileDeviceType(YKProfileRef profile, RFStatus& status) {
    const EngineText text(YKProfileGetDeviceClass(profile, &status));
    if (status != YK_OK)
        return ProfileDeviceType_None;
    const QString deviceClass = fromEngineText(text.get());
    // These are the ICC signatures for display, device link and output profiles. Other classes,
    // such as the scanner's "scnr", give None with a good status.
    if (deviceClass == QLatin1String("mntr"))
        return ProfileDeviceType_Display;
    if (deviceClass == QLatin1String("link"))
        return ProfileDeviceType_DeviceLink;
    if (deviceClass != QLatin1String("prtr"))
        return ProfileDeviceType_None;
    // Kept apart from the caller's status, which speaks only for the device class: a printer whose
    // colour space can't be read gives None while status stays good.
    RFStatus spaceStatus = YK_OK;
    const YKColorSpace space = YKProfileGetColorSpace(profile, &spaceStatus);
    return spaceStatus == YK_OK ? printerType(space) : ProfileDeviceType_None;
}

// Unset stands for a profile that can't be opened as well as for one whose colour space can't be
// read; the log tells them apart.
TestChartColorSpace ColorValue::getProfileColorSpace(const QString& path) {
    const EngineProfile profile = openProfile(path);
    if (!profile)
        return TestChartColorSpace_Unset;
    RFStatus status = YK_OK;
    const YKColorSpace space = YKProfileGetColorSpace(profile.get(), &status);
    if (status != YK_OK) {
        logError(
            QStringLiteral("Failed to get color space from profile: %1; error: %2").arg(path, QString::number(status)));
        return TestChartColorSpace_Unset;
    }
    return TestChartColorSpaces::convertFromYKColorSpace(space);
}

// None can be a proper answer for a class without a type here; only real failures are logged.
ProfileDeviceType ColorValue::getProfileDeviceType(const QString& path) {
    const EngineProfile profile = openProfile(path);
    if (!profile)
        return ProfileDeviceType_None;
    RFStatus status = YK_OK;
    const ProfileDeviceType type = profileDeviceType(profile.get(), status);
    if (status != YK_OK)
        logError(QStringLiteral("Failed to get device class from profile: %1; error: %2")
                     .arg(path, QString::number(status)));
    return type;
}

_YKTransform* ColorValue::createHandleFromTwoProfiles(const QString& source, const QString& destination,
                                                      RFStatus& status) {
    // The UTF-8 buffers are temporaries that live until the end of this statement, so the paths
    // are valid only during the call. The absolute intent keeps the source's white instead of
    // mapping it to the destination's.
    return YKTransformCreateHandleFromTwoProfiles(source.toUtf8().constData(), destination.toUtf8().constData(),
                                                  YK_INTENT_ABSOLUTE, &status);
}

} // namespace YKCT
