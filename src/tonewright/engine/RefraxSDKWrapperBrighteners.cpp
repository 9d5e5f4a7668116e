// What brightened papers need: corrected measurements, and the data that profiles for them carry.

#include "colour/ColorToolsLogger.h"
#include "colour/PatchVec.h"
#include "engine/CxfIO.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineCall.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "records/OBCInfo.h"

#include <refrax/cxf3.h>
#include <refrax/printer.h>
#include <refrax/profile.h>
#include <refrax/text.h>

namespace {

using YKCT::ByFirstColorSpace;
using YKCT::ColorValue;
using YKCT::Patch;
using YKCT::PatchVec;

// Where a profile's document keeps what, by the engine's names for the roles
constexpr struct {
    const char* role;
    // Two roles may share a group: M0MeasurementsObjectType and UVMeasurementsObjectType both lead
    // to M0_Measurement. The table therefore can't be turned round to find a role by its group.
    const char* group;
} documentGroups[] = {
    {"M0MeasurementsObjectType", "M0_Measurement"},
    {"M1MeasurementsObjectType", "M1_Measurement"},
    {"M2MeasurementsObjectType", "M2_Measurement"},
    {"UVMeasurementsObjectType", "M0_Measurement"},
    {"VisMeasurementsObjectType", "M2_Measurement"},
    {"UncorrectedMeasurementsObjectType", "M2_Uncorrected"},
    {"M0MeasurementsSpecObjectType", "M0_Measurement_spec"},
    {"M1MeasurementsSpecObjectType", "M1_Measurement_spec"},
    {"M2MeasurementsSpecObjectType", "M2_Measurement_spec"},
    {"OBCGrayValuesObjectType", "GrayTarget"},
    {"GrayUVIncludeObjectType", "M0_Gray"},
    {"OBCGrayUVExcludeObjectType", "M2_Gray"},
    {"GrayUVIncludeSpecObjectType", "M0_Gray_spec"},
    {"OBCGrayUVExcludeSpecObjectType", "M2_Gray_spec"},
};

// The first value of every measurement of every patch. The engine colours belong to the patches.
bool combineMeasurements(const QList<Patch>& patches, QVector<_YKColor*>& colors) {
    // The result is flat, patch after patch and within a patch measurement after measurement. Two
    // patches with two measurements each give four entries.
    for (const Patch& patch : patches) {
        for (const auto& measurement : patch.measurements()) {
            ColorValue* value = nullptr;
            if (!measurement->colorValue(YKCT::AnyValue(), value)) {
                YKCT::logError(QStringLiteral("PatchVec::ykCombineMeasurements(): colorValue() failed."));
                // Colours appended before this point stay in the list, so a caller has to drop it
                // on false, as getOBCCorrectedMeasurements() does by returning.
                return false;
            }
            colors.append(*value);
        }
    }
    return true;
}

// The parameters that a profile was built with, out of the document it carries.
EngineHandle<_YKProfileParams> readParams(const QString& profile) {
    RFStatus status = YK_OK;
    const EngineText text(YKProfileGetCxfDataBuffer(engineText(profile).get(), &status));
    if (!text || status != YK_OK)
        throw Exception(Exception::Failure,
                        QStringLiteral("Failed to extract cxf data from the profile - %1").arg(profile));
    const CxfStream stream;
    if (!stream)
        throw Exception(Exception::Failure,
                        QStringLiteral("Error unmarshaling profile cxf data: YKCxf3OpenStream() Error code: %1")
                            .arg(stream.status()));

    // Null for a document older than CxfRelease_1_1, or when the group names could not be set. The
    // unmarshalling below is then called with null in place of the mapping.
    const EngineObject<_YKCxf3ProcessFileParams> process(
        RefraxSDKWrapper::createCxf3ProcessFileParamsFromProfile(profile));
    _YKColor **measured = nullptr, **targets = nullptr; // end with the stream
    int count = 0;
    _YKProfileParams* params = nullptr;
    CxfMessage reason;
    YKDataUnmarshalFromCxf3(stream.handle(), text.get(), &measured, &targets, &count, &params, reason.out(),
                            process.get(), &status);
    // Ownership is taken before the checks, so that parameters which came along with an error
    // status are still released when the exception leaves the function.
    EngineHandle<_YKProfileParams> owned(params);
    if (!owned || status != YK_OK)
        throw Exception(Exception::Failure,
                        QStringLiteral("Error unmarshaling patch data: YKDataUnmarshalFromCxf3() Error code: %1 "
                                       "and error message [%2]")
                            .arg(status)
                            .arg(reason.text()));
    return owned;
}

QList<Patch> readGrayPatches(_YKProfileOBCParams* obc) {
    EngineColorArray targets, m0, m2;
    RFStatus status = YK_OK;
    YKProfileOBCParamsGetGrayPatches(obc, &targets.colors, &m0.colors, &m2.colors, &targets.count, &status);
    // The engine reports one count for all three arrays, and only targets receives it. The other
    // two need it before their counts are used below.
    m0.count = m2.count = targets.count;
    if (!targets || !m0 || !m2 || status != YK_OK)
        throw Exception(Exception::Failure, QStringLiteral("Failed to get the grays; Error Code: %1").arg(status));
    QList<Patch> grays;
    // PatchVec works on the list it is given, so what is added through it ends up in grays, which
    // is returned.
    PatchVec all(grays);
    // The targets come first because they create the patches that the M0 and M2 values are then
    // attached to. The chain stops at the first step that fails.
    if (!all.ykAddTargets(targets.colors, targets.count) ||
        !all.ykSetMeasurements(IlluminationMode_M0, m0.colors, m0.count) ||
        !all.ykSetMeasurements(IlluminationMode_M2, m2.colors, m2.count))
        throw Exception(Exception::Failure, QStringLiteral("Failed to read the grays."));
    return grays;
}

} // namespace

// Gathers the M0 and M2 colours of the patches and the gray measurements, lets the engine compute
// corrected colours from them, and stores those as the M2 measurements of a copy of the patches.
// The output list is untouched if anything fails up to the engine call; if the last step fails, it
// has already been overwritten.
bool RefraxSDKWrapper::getOBCCorrectedMeasurements(QList<Patch>& patches, QList<Patch>& grays, const int* indices,
                                                   int indexCount, QList<Patch>& corrected) {
    static const QString place = QStringLiteral("RefraxSDKWrapper::getOBCCorrectedMeasurements(): ");
    const ByFirstColorSpace filter(ColorValue::printMeasurementColorSpaces());
    PatchVec all(patches);
    QVector<_YKColor*> m0, m2, grayValues;
    if (!all.ykMeasurements(IlluminationMode_M0, filter, m0))
        return Logger::general().fail(place + "Error extracting M0 measurements.");
    if (!all.ykMeasurements(IlluminationMode_M2, filter, m2))
        return Logger::general().fail(place + "Error extracting M2 measurements.");
    // An empty list of grays passes combineMeasurements() without error, hence the second test.
    if (!combineMeasurements(grays, grayValues) || grayValues.isEmpty())
        return Logger::general().fail(place + "Error combining gray measurements.");

    EngineColorArray values;
    RFStatus status = YK_OK;
    // patches.size() is the one count given for both m0 and m2, so each must hold one colour per
    // patch, in the same order. The grays are counted as patches, not as values: ten grays with an
    // M0 and an M2 measurement each give 20 entries in grayValues, but the count passed is 10.
    values.colors =
        YKOpticalBrightenerSpectralValuesCreate(m0.constData(), m2.constData(), patches.size(), grays.size(),
                                                grayValues.constData(), &values.count, indices, indexCount, &status);
    if (!values || status != YK_OK)
        return Logger::general().fail(
            place + QStringLiteral("YKOpticalBrightenerSpectralValuesCreate() failed. Error Code: %1").arg(status));

    corrected = patches;
    PatchVec result(corrected);
    // The copy brings its old measurements along; they go first, so that the corrected M2 values
    // are the only ones in the result.
    result.clearMeasurements();
    return result.ykSetMeasurements(IlluminationMode_M2, values.colors, values.count) ||
           Logger::general().fail(place + "Error extracting corrected measurements.");
}

// The caller owns the result, as readParams() does by wrapping it at once. Null has two meanings
// that the caller can't tell apart: the document is too old for named groups, or the engine
// refused the names.
_YKCxf3ProcessFileParams* RefraxSDKWrapper::createCxf3ProcessFileParamsFromProfile(const QString& profile) {
    const QString document = CxfWrapper::getCxfStringFromProfile(profile);
    if (CxfIO::getVersionInfoFromCxf(document) < CxfRelease_1_1)
        return nullptr;
    const EngineMap groups(YKNameValueMapCreate());
    for (const auto& entry : documentGroups)
        RefraxUtilities::addQStringValueToCustomAttributes(groups.get(), entry.role, entry.group);
    EngineObject<_YKCxf3ProcessFileParams> process(YKCxf3ProcessFileParamsCreate());
    RFStatus status = YK_OK;
    YKCxf3ProcessFileParamsSetColorGroupNames(process.get(), groups.get(), &status);
    // Ownership passes to the caller only on success; otherwise the wrapper keeps the object and
    // disposes of it here.
    return status == YK_OK ? process.release() : nullptr;
}

// The record is filled in two steps, grays first and attributes after. If the attributes can't be
// read, the record already has the new grays but still its earlier attributes, so it should not be
// used after false.
bool RefraxSDKWrapper::processForOBC(const QString& profile, OBCInfo& record) {
    return completed(QStringLiteral("Unknown error in processForOBC()"), [&] {
        const EngineHandle<_YKProfileParams> params = readParams(profile);
        RFStatus status = YK_OK;
        // A bare pointer, unlike the owning handles around it: the engine hands out a reference
        // into params, which must stay alive while the grays are read.
        _YKProfileOBCParams* const obc = YKProfilePrinterParamsGetOBCParams(params.get(), &status);
        if (!obc || status != YK_OK)
            throw Exception(
                Exception::Failure,
                QStringLiteral("Failed to get OBC Params Reference (must not be an OBC profile; Error Code: %1")
                    .arg(status));
        record.setGrayPatches(readGrayPatches(obc));

        const EngineMap attributes(YKProfilePrinterParamsGetCustomAttributes(params.get(), &status));
        if (!attributes || status != YK_OK)
            throw Exception(Exception::Failure,
                            QStringLiteral("Failed to get the obc attributes; Error Code: %1").arg(status));
        record.updateFromAttributeMap(RefraxUtilities::convertYKNameValueMapToQMap(attributes.get()));
    });
}
