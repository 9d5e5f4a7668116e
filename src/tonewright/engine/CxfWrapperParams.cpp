/*
 * Writes profile parameters and the measurements of a display as CxF text, and reads parameters
 * back from such text or from the document embedded in a profile. marshalProfileParamsRef() and
 * unmarshalProfileParamsRef() are the common core, around which the printer and display methods
 * create parameters from records or fill records from them. An empty string or a null pointer
 * stands for failure, and callers test for that instead of a status.
 */
#include "engine/CxfWrapper.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"

#include <refrax/printer.h>
#include <refrax/profile.h>

#include <QApplication>
#include <QScopedValueRollback>

// What profiles are made with, as documents and profiles keep it.

using EngineParams = EngineHandle<_YKProfileParams>;

// --- Any kind of parameters

QString CxfWrapper::marshalProfileParamsRef(_YKProfileParams* params) {
    CxfMessage message;
    RFStatus status = YK_OK;
    const EngineText text(YKMarshalProfileParamsToCxf3(params, message.out(), &status));
    if (text && status == YK_OK)
        return fromEngineText(text.get());
    cxfError(message.text());
    return {};
}

// The caller owns the result. The methods here either wrap it in EngineParams at once or pass it
// on to their own caller.
_YKProfileParams* CxfWrapper::unmarshalProfileParamsRef(const QString& text) {
    const CxfStream stream;
    CxfMessage message;
    RFStatus status = YK_OK;
    EngineParams params(
        YKUnmarshalProfileParamsFromCxf3(stream.handle(), engineText(text).get(), message.out(), &status));
    // params owns the pointer until release(), so parameters that came with an error status are
    // neither leaked nor handed out.
    if (params && status == YK_OK)
        return params.release();
    cxfError(QStringLiteral("Error in YKUnmarshalProfileParamsFromCxf3(): Error code: %1\n  CxF error: %2")
                 .arg(status)
                 .arg(message.text(QStringLiteral("got nothing"))));
    return nullptr;
}

// --- Printer profiles

QString CxfWrapper::serializePrinterProfileParams(const LightingInfo& lighting) {
    const EngineParams params(RefraxSDKWrapper::createPrinterProfileParams(lighting));
    if (!params)
        return {};
    YKProfilePrinterParamsSetColorSpace(params.get(), YK_RGB); // a light belongs to no printer
    return marshalProfileParamsRef(params.get());
}

QString CxfWrapper::serializePrinterProfileParams(const ProfileSettingsInfo& settings) {
    const EngineParams params(RefraxSDKWrapper::createPrinterProfileParams(settings));
    return params ? marshalProfileParamsRef(params.get()) : QString();
}

bool CxfWrapper::deSerializePrinterProfileParams(const QString& text, LightingInfo& lighting) {
    const EngineParams params(unmarshalProfileParamsRef(text));
    return params && RefraxSDKWrapper::populatePrinterLightingInfoWithProfileParams(params.get(), lighting);
}

bool CxfWrapper::deSerializePrinterProfileParams(const QString& text, ProfileSettingsInfo& settings,
                                                 bool withExtraInks) {
    const EngineParams params(unmarshalProfileParamsRef(text));
    return params &&
           RefraxSDKWrapper::populatePrinterProfileSettingsWithProfileParams(params.get(), settings, withExtraInks);
}

// --- Displays

QString CxfWrapper::serializeDisplayOptionsToCxf(DisplayProfileOptionsInfo& options, eWorkflowType workflow) {
    // Settings for any display say nothing of how one of them was calibrated.
    const QScopedValueRollback<bool> usesLinearLuts(options._useLinearVideoLuts, false);
    // The copy is made while the flag is false, and the rollback restores the options when the
    // method ends, also on failure. options is therefore changed for a moment and must not be read
    // elsewhere meanwhile.
    const EngineParams params(options.getProfileParamsRefCopy(workflow));
    return params ? marshalProfileParamsRef(params.get()) : QString();
}

namespace {

// One patch set of a display on its way to the engine; null arrays for what it has none of.
struct DisplaySet {
    QVector<_YKColor*> targets;
    // Stays empty for a set without readings; when filled, it has to match targets entry by entry.
    QVector<_YKColor*> measured;

    bool collect(DisplayMeasurementInfo& measurements, eDisplayPatchType type, const char* name) {
        const auto missing = [name](const char* what) {
            const QString text = QStringLiteral("Error marshaling display %1 %2 data to cxf.").arg(name, what);
            Logger::display().message(QStringLiteral("%1 -> %2").arg(sourceLocation(), text));
            return false;
        };
        YKCT::PatchVec patches(measurements.getDisplayPatches(type));
        if (!patches.ykTargets(targets))
            return missing("target");
        // A set that has not been measured is complete with its targets alone. Otherwise the
        // readings must be available as emissive XYZ.
        return !measurements.hasMeasuredColor(type) ||
               patches.ykMeasurements(IlluminationMode_Emissive, YK_XYZ, measured) || missing("emissive measurement");
    }

    // Qt does not promise a null pointer from constData() of an empty vector, so the null is made
    // explicit.
    static _YKColor* const* array(const QVector<_YKColor*>& colors) {
        return colors.isEmpty() ? nullptr : colors.constData();
    }
};

} // namespace

QString CxfWrapper::serializeDisplayInfoToCxf(DisplayMeasurementInfo& measurements, _YKProfileParams* params) {
    DisplaySet first, second;
    if (!first.collect(measurements, DisplayPatchType_Default, "first"))
        return {};
    // The second set counts only once it is measured. Until then second stays empty, and the
    // engine gets a count of 0 and two null arrays for it. The first set goes in measured or not.
    if (measurements.hasMeasuredColor(DisplayPatchType_Optimization) &&
        !second.collect(measurements, DisplayPatchType_Optimization, "second"))
        return {};

    CxfMessage message;
    RFStatus status = YK_OK;
    const EngineText text(YKDisplayDataMarshalToCxf3(
        first.targets.size(), DisplaySet::array(first.measured), DisplaySet::array(first.targets),
        second.targets.size(), DisplaySet::array(second.measured), DisplaySet::array(second.targets), params,
        message.out(), &status));
    if (text && status == YK_OK)
        return fromEngineText(text.get());
    const QString failure =
        QStringLiteral("Error marshaling display measurement data to cxf.\n  Error code: %1\n  CxF error: %2")
            .arg(status)
            .arg(message.text());
    Logger::display().message(QStringLiteral("%1 -> %2").arg(sourceLocation(), failure));
    return {};
}

// --- The document inside a profile

QString CxfWrapper::getCxfStringFromProfile(const QString& path) {
    RFStatus status = YK_OK;
    const EngineText text(YKProfileGetCxfDataBuffer(engineText(path).get(), &status));
    // A profile that can't be read and one without a document both give the empty string, so
    // callers can't tell them apart.
    return status == YK_OK ? fromEngineText(text.get()) : QString();
}

// More than a query: a missing document brings up a warning, so call it where the user may be
// interrupted.
bool CxfWrapper::profileHasCxfData(const QString& path) {
    if (!getCxfStringFromProfile(path).isEmpty())
        return true;
    MessageBox::warning(QApplication::activeWindow(), Customization::instance()->productName(),
                        QObject::tr("This profile lacks CxF data\nand cannot be modified or optimized further."));
    return false;
}

// Unlike profileHasCxfData(), this shows no warning for a profile without a document. The caller
// owns the result.
_YKProfileParams* CxfWrapper::deSerializeDisplayProfileParamsFromProfile(const QString& path) {
    const QString text = getCxfStringFromProfile(path);
    return text.isEmpty() ? nullptr : unmarshalProfileParamsRef(text);
}
