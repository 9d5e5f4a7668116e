// What an ICC profile says about itself, and whether it may be used.

#include "colour/LabColorValue.h"
#include "colour/XYZColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineCall.h"
#include "engine/EngineMaps.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/Customization.h"
#include "foundation/Delay.h"
#include "foundation/MessageBox.h"
#include "records/SharedConstants.h"

#include <refrax/profile.h>

#include <QApplication>
#include <QTimeZone>
#include <QTimer>

namespace {

// Tag signatures are four ASCII characters packed with the first in the highest byte: 0x77, 0x74,
// 0x70, 0x74 are w, t, p, t.
constexpr unsigned whitePointTag = 0x77747074;          // 'wtpt'
constexpr unsigned chromaticAdaptationTag = 0x63686164; // 'chad'
constexpr unsigned luminanceTag = 0x6C756D69;           // 'lumi'

// Returns an empty handle whenever status is not YK_OK, even if the engine returned an object,
// which the local handle then releases. Callers therefore need to test only the handle; status
// keeps the reason.
EngineProfile openProfile(const QString& path, RFStatus& status) {
    EngineProfile profile(YKProfileFromPathCreate(engineText(path).get(), &status));
    return status == YK_OK ? std::move(profile) : nullptr;
}

EngineProfile openProfile(const QString& path) {
    RFStatus status = YK_OK;
    return openProfile(path, status);
}

// The default argument is evaluated where openOrLog() is called, so the log names the calling
// method and not this helper.
EngineProfile openOrLog(const QString& path, std::source_location where = std::source_location::current()) {
    RFStatus status = YK_OK;
    EngineProfile profile = openProfile(path, status);
    if (!profile)
        Logger::general().error(sourceLocation(where),
                                QStringLiteral("Failed to open profile: %1; error: %2").arg(path).arg(status));
    return profile;
}

// A mask of printer types, tested with a bitwise and, so one test covers RGB, CMYK and the CMYK
// types with one to four more inks.
constexpr int printerTypes = ProfileDeviceType_PrinterRGB | ProfileDeviceType_PrinterCMYK |
                             ProfileDeviceType_PrinterCMYKPlus1 | ProfileDeviceType_PrinterCMYKPlus2 |
                             ProfileDeviceType_PrinterCMYKPlus3 | ProfileDeviceType_PrinterCMYKPlus4;

// Workflows whose charts and profiles have to be of one colour space.
bool comparesColorSpace(eWorkflowType workflow) {
    // The range relies on the order of the enumerators: a workflow placed between these two is
    // compared as well.
    return (workflow >= WorkflowType_PrinterProfileEasy && workflow <= WorkflowType_PrinterProfileLinearization) ||
           workflow == WorkflowType_PrinterQA;
}

void warn(const QString& text) {
    MessageBox::warning(QApplication::activeWindow(), Customization::instance()->productName(), text);
}

} // namespace

// --- Header and tags

QString RefraxSDKWrapper::getProfileVersion(const QString& path) {
    // Stays 0 when the profile cannot be opened, which gives the text 0x0. The number is written
    // in hexadecimal without padding, so 66 becomes 0x42.
    unsigned version = 0;
    if (const EngineProfile profile = openOrLog(path)) {
        RFStatus status = YK_OK;
        version = YKProfileGetVersion(profile.get(), &status);
        if (status != YK_OK)
            Logger::general().error(
                sourceLocation(),
                QStringLiteral("Failed to get version from profile: %1; error: %2").arg(path).arg(status));
    }
    return QStringLiteral("0x%1").arg(version, 0, 16);
}

int RefraxSDKWrapper::getProfileDeviceType(const QString& path) {
    const EngineProfile profile = openOrLog(path);
    if (!profile)
        return ProfileDeviceType_None;
    RFStatus status = YK_OK;
    const ProfileDeviceType type = YKCT::profileDeviceType(profile.get(), status);
    if (status != YK_OK)
        Logger::general().error(
            sourceLocation(),
            QStringLiteral("Failed to get device class from profile: %1; error: %2").arg(path).arg(status));
    return type;
}

// Profiles keep Greenwich's time; people read it beside that of their files.
QDateTime RefraxSDKWrapper::getProfileCreationTime(const QString& path) {
    RFStatus status = YK_OK;
    const YKProfileCreationTime time = YKProfileGetCreationTime(engineText(path).get(), &status);
    if (status != YK_OK)
        return {};
    const QDateTime utc(QDate(time.year, time.month, time.day), QTime(time.hours, time.minutes, time.seconds),
                        QTimeZone::utc());
    // The conversion can change the date as well: 23:30 UTC on 31 December is 00:30 on 1 January
    // in a zone one hour ahead.
    return utc.toLocalTime();
}

QString RefraxSDKWrapper::getProfileDescFromProfile(const QString& path) {
    const EngineProfile profile = openProfile(path);
    return fromEngineText(EngineText(YKProfileGetDescription(profile.get())).get());
}

bool RefraxSDKWrapper::containsChadTag(const QString& path) {
    return YKIsTagInProfile(engineText(path).get(), chromaticAdaptationTag);
}

bool RefraxSDKWrapper::containsLumiTag(const QString& path) {
    return YKIsTagInProfile(engineText(path).get(), luminanceTag);
}

bool RefraxSDKWrapper::getChromaticAdaptationMatrixFromProfile(const QString& path, QList<double>& matrix) {
    const EngineProfile profile = openProfile(path);
    if (!profile)
        return Logger::display().fail(QStringLiteral("Failed to create YKProfileRef from %1").arg(path));
    // Room for a 3 by 3 matrix, passed on as a flat list of nine. The caller's matrix is assigned
    // after the status check, so a failed read leaves it unchanged.
    double values[9];
    RFStatus status = YK_OK;
    YKProfileGetChromaticAdaptation(profile.get(), values, &status);
    if (status != YK_OK)
        return Logger::display().fail(QStringLiteral("Failed to read Chromatic Adaptation Matrix from %1").arg(path));
    matrix = RefraxUtilities::convertArrayToQList(values, 9);
    return true;
}

bool RefraxSDKWrapper::getLumiTagFromProfile(const QString& path, QList<double>& xyz) {
    double values[3];
    RFStatus status = YK_OK;
    YKProfileGetWhiteXYZ(engineText(path).get(), values, &status);
    if (status != YK_OK)
        return Logger::display().fail(
            QStringLiteral("Failed to read the Lumi tag from profile - %1. Got error code - %2").arg(path).arg(status));
    xyz = RefraxUtilities::convertArrayToQList(values, 3);
    return true;
}

bool RefraxSDKWrapper::getContrastRationFromProfile(const QString& path, double& ratio) {
    double found = 0.0;
    RFStatus status = YK_OK;
    // The engine's return value decides here, and status only serves the log. ratio is written
    // after success alone.
    if (!YKProfileGetContrastRatio(engineText(path).get(), &found, &status))
        return Logger::display().fail(
            QStringLiteral("Error getting contrast ration from profile [%1]. Error code [%2]").arg(path).arg(status));
    ratio = found;
    return true;
}

bool RefraxSDKWrapper::getPlusNColorDataFromProfile(const QString& path, QVector<YKCT::LabColorValue>& inks) {
    const EngineProfile profile = openProfile(path);
    EngineColorArray device, lab;
    RFStatus status = YK_OK;
    YKProfileGetExtraColorData(profile.get(), &device.colors, &lab.colors, &lab.count, &status);
    // The engine reports one count for both arrays. It is copied before the early return so that
    // device knows its length on that path too.
    device.count = lab.count;
    if (status != YK_OK || !lab)
        return false;
    for (_YKColor* const color : lab) {
        YKCT::LabColorValue ink;
        ink = color;
        // Inks are appended, so whatever the caller's list already holds stays in front; the new
        // entries follow the order of the engine's array.
        inks.append(ink);
    }
    return true;
}

double RefraxSDKWrapper::getGamma(const QString& path) {
    return engineText(path) ? 2.7 : -1.0;
}

_YKTransform* RefraxSDKWrapper::getProfileHandle(const QString& source, const QString& destination) {
    const EngineProfile first = openProfile(source);
    // The destination is opened only after the source succeeded, so an empty second stands for
    // either failure and one test is enough.
    const EngineProfile second = first ? openProfile(destination) : nullptr;
    if (!second)
        return nullptr;
    const YKProfileRef profiles[] = {first.get(), second.get()};
    return YKTransformCreate(profiles, 2, 3);
}

// --- The media white point

bool RefraxSDKWrapper::getProfileWhitePoint(const QString& path, YKCT::LabColorValue& whitePoint) {
    // where is filled in at each throw below, so the failure points at the step that went wrong
    // and not at this lambda.
    const auto failure = [](const char* call, std::source_location where = std::source_location::current()) {
        return EngineFailure(QStringLiteral("Error calling %1 in RefraxSDKWrapper::getProfileWhitePoint()").arg(call),
                             where);
    };
    return completed(QStringLiteral("Unknown error in RefraxSDKWrapper::getProfileWhitePoint()"), [&] {
        RFStatus status = YK_OK;
        const EngineHandle<_YKEditableICCProfile> profile(
            YKEditableICCProfileFromPathCreate(engineText(path).get(), &status));
        if (!profile || status != YK_OK)
            throw failure("YKEditableICCProfileFromPathCreate()");
        EngineColorArray values;
        YKEditableICCProfileGetXYZTagValues(profile.get(), whitePointTag, &values.colors, &values.count, &status);
        if (!values || status != YK_OK)
            throw failure("YKEditableICCProfileGetXYZTagValues()");
        YKCT::XYZColorValue xyz;
        xyz = *values.begin();
        if (!xyz.hasCoordinates())
            throw failure("YKColorGetCoordinates()");
        YKCT::LabColorValue lab;
        // The ICC connection space is defined for D50, so the Lab value is computed against that
        // white.
        if (!xyz.convertTo(lab, YK_ILLUMINANT_D50, 0))
            throw failure("XYZColorValue::convertTo()");
        // Assigned last, so whitePoint keeps its old value when a step before has thrown.
        whitePoint = lab;
    });
}

bool RefraxSDKWrapper::setProfileWhitePoint(const QString& path, const YKCT::LabColorValue& whitePoint) {
    return completed(QStringLiteral("Unexpected error."), [&] {
        // Kept in a variable because it is used twice: the profile is opened from this path and
        // saved back to it, which replaces the file.
        const EngineText enginePath = engineText(path);
        const EngineHandle<_YKEditableICCProfile> profile(
            ENGINE_CALL(YKEditableICCProfileFromPathCreate, enginePath.get()));
        YKCT::LabColorValue lab = whitePoint;
        YKCT::XYZColorValue xyz;
        if (!lab.convertTo(xyz))
            throw EngineFailure(QStringLiteral("Error converting white point Lab to XYZ."));
        RFStatus status = YK_OK;
        _YKColor* const color = xyz;
        YKEditableICCProfileSetXYZTagValues(profile.get(), whitePointTag, &color, 1, &status);
        // Checked before saving, so a tag that could not be set ends the work before the save is
        // tried.
        if (status != YK_OK)
            throw EngineFailure(QStringLiteral("YKEditableICCProfileSetXYZTagValues() failed."));
        YKEditableICCProfileSaveToPath(profile.get(), enginePath.get(), &status);
        if (status != YK_OK)
            throw EngineFailure(QStringLiteral("YKEditableICCProfileSaveToPath() failed."));
    });
}

// --- Where it comes from

void RefraxSDKWrapper::getAttachedMetadata(const QString& path, QMap<QString, QString>& metadata) {
    const EngineProfile profile = openProfile(path);
    if (_YKNameValueMap* const map = YKProfileGetMetaDataMap(profile.get())) // the profile's own
        EngineMaps::read(map, metadata, [](const QString&) { return true; });
}

bool RefraxSDKWrapper::isOBCProfile(const QString& path) {
    QMap<QString, QString> metadata;
    getAttachedMetadata(path, metadata);
    // value() gives an empty string for a missing key, so a profile without this entry is compared
    // like one with an empty type. Case matters here, unlike in isProfileCreatedByChromaforge().
    return metadata.value(CREATOR_TYPE_STRING) == OBC_CREATOR_TYPE_STRING;
}

bool RefraxSDKWrapper::isProfileCreatedByChromaforge(const QString& path) {
    QMap<QString, QString> metadata;
    getAttachedMetadata(path, metadata);
    return metadata.value(CREATOR_NAME_STRING).compare(CREATOR_NAME_VALUE, Qt::CaseInsensitive) == 0;
}

// --- Whether it may be used

bool RefraxSDKWrapper::isProfileValid(const QString& path, TestChartColorSpace colorSpace, eWorkflowType workflow) {
    // The checks run from origin to colour space, and the first that fails decides. The OBC
    // workflow asks for the creator and for the OBC mark as well.
    if (!isProfileCreatedByChromaforge(path)) {
        warnAboutOrigin(tr("This profile was not created by Corvane\nand cannot be modified or optimized further."));
        return false;
    }
    if (workflow == WorkflowType_PrinterProfileOBC && !isOBCProfile(path)) {
        warnAboutOrigin(tr("This profile is not an OBC profile. Hence, cannot be used in this workflow."));
        return false;
    }
    const int type = getProfileDeviceType(path);
    // A printer profile without embedded CxF data is refused without a dialog; types outside the
    // mask skip this test.
    if ((type & printerTypes) && !CxfWrapper::profileHasCxfData(path))
        return false;
    if (!comparesColorSpace(workflow))
        return true;
    const bool isRGB = type == ProfileDeviceType_PrinterRGB;
    // Both sides ask whether it is RGB, so equal answers mean a match. A PrinterCMYKPlus2 profile
    // with a CMYK chart gives false == false and passes; a PrinterRGB profile with that chart
    // gives true == false and warns.
    if (isRGB == (colorSpace == TestChartColorSpace_RGB))
        return true;
    warn(isRGB ? tr("Profile's color space is RGB, but CMYK was expected.")
               : tr("Profile's color space is CMYK, but RGB was expected."));
    return false;
}

void RefraxSDKWrapper::warnAboutOrigin(const QString& text) {
    // The refusal itself does not depend on this flag: isProfileValid() still returns false when
    // the dialog is held back, so checking several profiles in a row need not raise one for each.
    if (!_profileErrorDialogsEnabled)
        return;
    warn(text);
    blockProfileErrorDialogs();
}

void RefraxSDKWrapper::blockProfileErrorDialogs() {
    _profileErrorDialogsEnabled = false;
    // Because this is the context object, Qt drops the timer's call if the wrapper is destroyed
    // first.
    QTimer::singleShot(Delay::scaled(2000), this, &RefraxSDKWrapper::onEnableProfileErrorDialogs);
}

void RefraxSDKWrapper::onEnableProfileErrorDialogs() {
    _profileErrorDialogsEnabled = true;
}
