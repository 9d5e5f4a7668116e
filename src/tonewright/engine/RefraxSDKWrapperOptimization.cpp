// Makes an existing printer profile better with new measurements of a chart that was made from it.

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineCall.h"
#include "engine/RefraxSDKWrapper.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/cxf3.h>
#include <refrax/printer.h>
#include <refrax/text.h>

namespace {

using YKCT::ByFirstColorSpace;
using YKCT::Patch;
using YKCT::PatchVec;

const QString place = QStringLiteral("RefraxSDKWrapper::optimizePrinterProfile(): ");

// isMeasured() and measurements() both choose a value through this, so a patch that passes the
// check is read by the same preference of colour spaces.
ByFirstColorSpace printValues() {
    return ByFirstColorSpace(YKCT::ColorValue::printMeasurementColorSpaces());
}

bool isMeasured(const Patch& patch, eIlluminationMode condition) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    return patch.measuredColor(condition, measurement) && measurement->colorValue(printValues(), value);
}

// The engine colours belong to the patches.
QVector<_YKColor*> targets(QList<Patch>& patches, TestChartColorSpace space) {
    QVector<_YKColor*> colors;
    if (!PatchVec(patches).ykTargets(TestChartColorSpaces::convertToYKColorSpace(space), colors))
        throw Exception(Exception::Failure, place + "ykTargets() failed.");
    return colors;
}

QVector<_YKColor*> measurements(QList<Patch>& patches, eIlluminationMode condition) {
    QVector<_YKColor*> colors;
    if (!PatchVec(patches).ykMeasurements(condition, printValues(), colors))
        throw Exception(Exception::Failure, place + "ykMeasurements() failed.");
    return colors;
}

void require(RFStatus status, const char* call) {
    if (status != YK_OK)
        throw Exception(Exception::Failure, QStringLiteral("%1() failed. Error=%2.").arg(call).arg(status));
}

// What the engine gets of the new measurements: one colour per patch each
struct Colors {
    QVector<_YKColor*> targets, measured;
    QList<Patch> corrected; // the colours' owner, where the patches themselves are not
};

Colors ordinaryColors(QList<Patch>& patches, TestChartColorSpace space, eIlluminationMode condition, QString& error) {
    // The first patch stands for the chart here, so the list must not be empty;
    // optimizePrinterProfile() has ruled that out.
    if (!isMeasured(patches.first(), condition)) {
        error = RefraxSDKWrapper::tr("The profile's measurement condition does not match the selected measurement "
                                     "condition. To optimize a profile the same measurement condition is required.");
        // The handler in optimizePrinterProfile() lets an Exception pass without replacing the
        // text put in error above.
        throw Exception(
            Exception::Failure,
            QStringLiteral("Measurement data does not contain profile measurement condition to optimized [%1]")
                .arg(condition));
    }
    // corrected stays empty because these pointers lead into the caller's patches, which outlive
    // the engine call.
    return {targets(patches, space), measurements(patches, condition), {}};
}

// For a profile of a paper with brighteners: what is left of the measurements without their share
Colors correctedColors(QList<Patch>& patches, TestChartColorSpace space, const QString& sourceProfile, QString& error) {
    // M0 includes ultraviolet light and M2 cuts it out; the share of the brighteners shows in the
    // difference, so one of them alone is not enough.
    if (!isMeasured(patches.first(), IlluminationMode_M0) || !isMeasured(patches.first(), IlluminationMode_M2)) {
        error = RefraxSDKWrapper::tr("The measured data does not contain M0 and M2 measurement. "
                                     "To optimize an OBC profile, you need both.");
        throw EngineFailure(QStringLiteral("Failed to read UVIncluded and UVExcluded measurements. "
                                           "To optimize an OBC profile, you need both."));
    }
    OBCInfo record;
    RefraxSDKWrapper::processForOBC(sourceProfile, record);
    const QVector<int> indices = record.getChosenMunsellIndices();
    Colors colors;
    if (!RefraxSDKWrapper::getOBCCorrectedMeasurements(patches, record.getGrayPatches(), indices.constData(),
                                                       indices.size(), colors.corrected))
        throw EngineFailure(QStringLiteral("getOBCCorrectedMeasurements() failed."));
    // Taken only once corrected is filled, as the pointers lead into that list. It is a member of
    // the result for the same reason: as a local it would be gone while the engine still reads the
    // colours.
    colors.targets = targets(colors.corrected, space);
    colors.measured = measurements(colors.corrected, IlluminationMode_M2);
    return colors;
}

// As they were measured, beside the corrected ones
void addSpectra(_YKProfileParams* params, QList<Patch>& patches) {
    const EngineObject<_YKProfileOBCParams> obc(YKProfileOBCParamsCreate());
    const QVector<_YKColor*> m0 = measurements(patches, IlluminationMode_M0);
    const QVector<_YKColor*> m2 = measurements(patches, IlluminationMode_M2);
    YKProfileOBCParamsSetMeasuredUVSpectrals(obc.get(), m0.constData(), m2.constData(), patches.size());
    RFStatus status = YK_OK;
    YKProfilePrinterParamsSetOBCParams(params, obc.get(), &status);
    require(status, "YKProfilePrinterParamsSetOBCParams");
}

// Which of the source's measurements the new ones join
void selectCondition(_YKCxf3ProcessFileParams* process, eIlluminationMode condition) {
    // Conditions other than M0 and M1 use the M2 names. For a mode numbered 1 the template becomes
    // M1Measurements%2ObjectType, and the two calls turn it into M1MeasurementsObjectType and
    // M1MeasurementsSpecObjectType.
    const bool isKnown = condition == IlluminationMode_M0 || condition == IlluminationMode_M1;
    const QString role = QStringLiteral("M%1Measurements%2ObjectType").arg(isKnown ? condition : IlluminationMode_M2);
    YKCxf3ProcessFileParamsSetSelectedColorGroupName(process, engineText(role.arg(QString())).get());
    YKCxf3ProcessFileParamsSetSelectedColorSpecName(process, engineText(role.arg("Spec")).get());
}

} // namespace

// Collects colours, parameters and metadata, has the engine write the optimized profile to path
// and then sets the white point. error gets the text for the user, status the engine's code. A
// cancelled run is not thrown as a failure, so callers have to look for YK_STOPPED in status as
// well as at the result.
bool RefraxSDKWrapper::optimizePrinterProfile(const QString& path, const QString& sourceProfile,
                                              const ProfileSettingsInfo& settings, const TestChartInfo& chart,
                                              QList<Patch> patches, QString& error, eIlluminationMode condition,
                                              eWorkflowType workflow, RFStatus& status) {
    status = YK_OK;
    // An empty chart stops here, before first() is called on the list; status carries the reason
    // and error stays as it was.
    if (patches.isEmpty()) {
        status = YK_BAD_PARAMETER;
        return false;
    }
    // Has to precede the collecting of colours, because the pointers handed to the engine lead
    // into this list.
    patches.detach(); // the windows draw the chart's own meanwhile
    const auto optimize = [&] {
        const bool isOBC = isOBCProfile(sourceProfile);
        Logger::general().message(
            (isOBC ? QStringLiteral("%1 Is an OBC Profile.") : QStringLiteral("%1 Is not an OBC Profile."))
                .arg(sourceProfile));
        const EngineHandle<_YKProfileParams> params(YKProfilePrinterParamsCreate());
        YKProfilePrinterParamsSetEnableCxfData(params.get(), settings.isCxfDataEnabled());
        const Colors colors = isOBC ? correctedColors(patches, chart.colorSpace, sourceProfile, error)
                                    : ordinaryColors(patches, chart.colorSpace, condition, error);
        const EngineMap metadata(YKNameValueMapCreate());
        if (isOBC) {
            addSpectra(params.get(), patches);
            attachOBCPrinterMetadata(metadata.get(), status);
            require(status, "attachOBCPrinterMetadata");
        } else {
            attachChromaforgeMetadata(metadata.get(), status);
        }

        // A white that the user has given the source is in none of its measurements.
        ProfileSettingsInfo sourceSettings;
        if (const QString document = CxfWrapper::getCxfStringFromProfile(sourceProfile); !document.isEmpty())
            CxfWrapper::deSerializePrinterProfileParams(document, sourceSettings, true);
        // A white point type other than Measurement is a new choice and wins. Otherwise the
        // source's settings are used further down, so that a white chosen for it earlier is
        // carried into the new profile.
        const bool hasNewWhite = settings.profileWhitePointType != ProfileWhitePointType_Measurement;

        // Must come before _optimization.control() is passed to the engine below.
        startProgress(_optimization, status, QStringLiteral("Failed calling YKProgressControlObjectCreate()"));
        const EngineObject<_YKCxf3ProcessFileParams> process(createCxf3ProcessFileParamsFromProfile(sourceProfile));
        if (process && !isOBC)
            selectCondition(process.get(), chart.selectedMeasurementCondition);

        // patches.size() is the length given for both colour arrays, so there must be as many
        // corrected patches as measured ones.
        const EngineObject<_YKDeviceProfile> profile(
            YKProfileCreateOptimizedAdv(engineText(sourceProfile).get(), colors.targets.constData(),
                                        colors.measured.constData(), engineText(path).get(), patches.size(),
                                        params.get(), _optimization.control(), metadata.get(), process.get(), &status));
        // This test has to stand first: a stopped run would otherwise count as a failure in the
        // next branch, whose status test it meets as well.
        if (status == YK_STOPPED)
            Logger::general().error(sourceLocation(),
                                    QStringLiteral("YKProfileCreateOptimizedAdv() canceled by user. %1").arg(status));
        else if (!profile || status != YK_OK)
            throw EngineFailure(
                QStringLiteral("Failed calling YKProfileCreateOptimizedAdv() with Error Code %1").arg(status));
        else
            writeChosenWhitePoint(path, hasNewWhite ? settings : sourceSettings, workflow, status);
    };
    const bool optimized = completed(QStringLiteral("Unknown Error optimizePrinterProfile"), [&] {
        try {
            optimize();
        } catch (const Exception&) {
            throw;
        } catch (...) {
            // Reached by other exception types, which get a text made from the engine's status.
            // Both handlers throw on, so completed() still sees the failure.
            error = tr("Error optimizing profile:%1").arg(statusCodeToQString(status));
            throw;
        }
    });
    // Outside the guarded part, so the progress control is released after success, cancelling and
    // failure alike.
    _optimization.release();
    // A white point error in status counts as a failure even when nothing was thrown.
    return optimized && status != YK_WHITE_POINT_ERROR;
}
