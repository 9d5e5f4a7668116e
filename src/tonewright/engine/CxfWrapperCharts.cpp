/*
 * Converts test charts and whole printer workflows to CxF text and back. Writing turns patches
 * into engine colour arrays through PatchVec, adds them with the profile parameters to a
 * CxfStream, and takes the text from that stream at the end. Reading unmarshals the text into a
 * stream, turns the resulting arrays into patches and hands these to takeDocumentChart(). The
 * calibration standard belongs to a named group in the stream, so writers set it after the data
 * and readers ask for it while the stream is open. A writer reports failure with an empty string,
 * a reader with false.
 */
#include "engine/CxfWrapper.h"

#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineObjects.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "records/DocumentChart.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/printer.h>
#include <refrax/text.h>

#include <vector>

// Charts, and whole printer workflows as files of the previous release hold them.

using YKCT::Patch;
using YKCT::PatchVec;
using EngineParams = EngineHandle<_YKProfileParams>;

namespace {

// Lets a writer log and leave in one statement, with the empty string that means failure. The
// default argument is evaluated where noText() is called, so the log names the caller's line.
QString noText(const QString& failure, std::source_location where = std::source_location::current()) {
    cxfError(failure, where);
    return {};
}

// A reading counts if it holds a value in one of the print measurement colour spaces; a
// measurement with nothing but other spaces gives false. The two pointers serve the lookups and
// are dropped.
bool isMeasured(const Patch& patch, eIlluminationMode condition) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    return patch.measuredColor(condition, measurement) &&
           measurement->colorValue(YKCT::ByFirstColorSpace(YKCT::ColorValue::printMeasurementColorSpaces()), value);
}

// Targets with both readings of a chart or with the one there is, and how they were calibrated. Answers what went
// wrong.
QString addMeasured(const CxfStream& stream, QList<Patch>& patches, _YKNameValueMap* attributes,
                    _YKProfileParams* params, eDeviceCalibrationStandard standard) {
    // The first patch speaks for the whole chart. If it has an M0 reading, M0 and M2 are both
    // extracted from the list and a failure of either ends the writing; otherwise M2 alone is
    // written.
    if (isMeasured(patches.first(), IlluminationMode_M0)) {
        QString error;
        // error is filled when the engine refuses the data, but stays empty when targets or
        // readings can't be extracted, hence the fallback text.
        if (!CxfWrapper::writeUVinclUVexclMeasurementsToCxf(stream.handle(), patches, attributes, params, error))
            return error.isEmpty() ? QStringLiteral("Error in writeUVinclUVexclMeasurementsToCxf().") : error;
        return CxfWrapper::setCalibrationStandard(stream.handle(), xstrUVIncludeGroupName, standard)
                   ? QString()
                   : QStringLiteral("Error in setCalibrationStandard(%1).").arg(xstrUVIncludeGroupName);
    }
    if (!CxfWrapper::writeMeasurementsToCxf(stream.handle(), patches, attributes, params))
        return QStringLiteral("Error in writeMeasurementsToCxf().");
    return CxfWrapper::setCalibrationStandard(stream.handle(), xstrMeasurementGroupName, standard)
               ? QString()
               : QStringLiteral("Error in setCalibrationStandard(Measurements).");
}

} // namespace

// --- Charts

QString CxfWrapper::serializeTestChartInfoToCxf(const TestChartInfo& chart, CxFileType type) {
    Logger::general().message(QStringLiteral("Starting CxfWrapper::serializeTestChartInfoToCxf(TestChartInfo& info)"));
    const EngineParams params(RefraxSDKWrapper::createPrinterProfileParams(chart.colorSpace, chart.plusNColorInfo()));
    QList<Patch> patches = chart.getTestChartPatches();
    if (patches.isEmpty())
        return noText(QStringLiteral("no target patches available"));
    const CxfStream stream;
    if (!stream)
        return noText(QStringLiteral("Failed to open stream."));
    addNColorNamesToParamsRef(params.get(), chart);
    const EngineMap attributes(YKNameValueMapCreate());
    RefraxUtilities::convertQMapToYKNameValueMap(attributes.get(), chart.getAttributeMap());
    RFStatus status = YK_OK;
    // A chart of bare targets carries its attributes inside the parameters. The measured path also
    // hands the same map to the writing functions as an argument of its own.
    YKProfilePrinterParamsSetCustomAttributes(params.get(), attributes.get(), &status);
    if (status != YK_OK)
        return noText(QStringLiteral("Error setting custom attributes into paramsRef. Error code: %1").arg(status));

    // Asking for a measurement file is not enough: with neither M0 nor M2 on the first patch, the
    // chart is written as bare targets without an error.
    const bool withMeasurements = type == CxFileType_Measurement && (isMeasured(patches.first(), IlluminationMode_M0) ||
                                                                     isMeasured(patches.first(), IlluminationMode_M2));
    if (withMeasurements) {
        const QString problem =
            addMeasured(stream, patches, attributes.get(), params.get(), chart.measurementCalibration);
        if (!problem.isEmpty())
            return noText(problem);
    } else {
        QVector<_YKColor*> targets;
        if (!PatchVec(patches).ykTargets(TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace), targets))
            return noText(QStringLiteral("CxfWrapper::serializeTestChartInfoToCxf(): Error converting Patch Info "
                                         "targets to YKColor Array"));
        CxfMessage message;
        if (!YKCxf3AddData(stream.handle(), patches.size(), nullptr, targets.constData(), params.get(), message.out(),
                           &status))
            return noText(QStringLiteral("Error in YKCxf3AddData(). Error code: %1").arg(status));
    }
    const QString text = stream.text(status);
    return text.isEmpty() ? noText(QStringLiteral("Error marshaling data to CxF. Error code: %1").arg(status)) : text;
}

bool CxfWrapper::deSerializeTestChartInfoFromCxf(const QString& text, TestChartInfo& chart, eWorkflowType workflow,
                                                 eWorkflowStep step) {
    const CxfStream stream;
    if (!stream)
        return cxfNote(QStringLiteral("Error opening stream."));
    const EngineMap attributes(YKNameValueMapCreate());
    _YKColor** targets = nullptr;
    int count = 0;
    void* reserved = nullptr;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKPatchDataWithCustomAttributesUnmarshalFromCxf3(stream.handle(), engineText(text).get(), &targets, &count,
                                                     &reserved, attributes.get(), message.out(), &status);
    // A status of YK_OK with a count of 0 is refused as well, so a document without patches leaves
    // chart untouched.
    if (status != YK_OK || !targets || count == 0)
        return cxfNote(QStringLiteral("Error unmarshalling Patch Set info from Cxf. Error: %1").arg(message.text()));
    QList<Patch> patches;
    if (!PatchVec(patches).ykAddTargets(targets, count))
        return cxfNote(QStringLiteral("Error setting targets to patches"));

    takeDocumentChart(chart, patches, RefraxUtilities::convertYKNameValueMapToQMap(attributes.get()), workflow, step);

    // The engine knows which group of measurements is meant. A chart without any keeps the standards it has.
    _YKUniString* name = nullptr;
    YKCxf3GetCalibrationStandard(stream.handle(), engineText(QStringLiteral("Measurements")).get(), &name, &status);
    const EngineText standard(name);
    if (status == YK_OK)
        chart.setMeasurementCalibration(CxfFile::findCalibrationStandard(fromEngineText(name)), workflow);
    return true;
}

bool CxfWrapper::addNColorNamesToParamsRef(_YKProfileParams* params, const TestChartInfo& chart) {
    if (chart.colorSpace < TestChartColorSpace_RGB || chart.colorSpace > TestChartColorSpace_CMYKPlus4)
        return cxfError(QStringLiteral("Unsupported colorspace: %1").arg(chart.colorSpace));
    // names holds the strings and handles the bare pointers to them in the same order, since the
    // engine takes a plain array. names must stay in scope until
    // YKProfilePrinterParamsSetExtraColorNames() has returned.
    std::vector<EngineText> names;
    QVector<_YKUniString*> handles;
    // The distance from CMYK in the enum is the number of extra inks, which are counted from 1. A
    // space two places after CMYK gives inks 1 and 2; CMYK itself gives 0 and the loop does not
    // run.
    for (int ink = 1; ink <= chart.colorSpace - TestChartColorSpace_CMYK; ++ink) {
        names.push_back(engineText(chart.getPlusNColor(ink).getName()));
        handles += names.back().get();
    }
    if (handles.isEmpty())
        return true;
    RFStatus status = YK_OK;
    YKProfilePrinterParamsSetExtraColorNames(params, handles.constData(), handles.size(), &status);
    return status == YK_OK || cxfError(QStringLiteral("Error marshaling patch data to cxf. Error occurred while adding "
                                                      "N-Color names. Error code: %1")
                                           .arg(status));
}

// --- Whole workflows

QString CxfWrapper::serializePrinterWorkflowToCxf(TestChartInfo& chart, const OBCInfo& obc,
                                                  const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                                                  const AttributeMap& attributes) {
    const auto failed = [](const QString& text, std::source_location where = std::source_location::current()) {
        cxfNote(text, where);
        return QString();
    };
    const EngineParams params(RefraxSDKWrapper::createPrinterProfileParams(settings, lighting, chart, obc, attributes));
    if (!params)
        return failed(QStringLiteral("Error marshaling patch data: createPrinterProfileParams()"));
    PatchVec patches(chart.getTestChartPatches());
    QVector<_YKColor*> targets, measured;
    if (!patches.ykTargets(targets))
        return failed(QStringLiteral("Error converting ink Patch Info to YKColor Array [convertInkToYKColorArray()] "));
    // From here on this local hides the isMeasured() function above. It asks the chart as a whole,
    // where the function looks at one patch.
    const bool isMeasured = chart.hasMeasuredColor();
    // A workflow takes M2 readings alone. A chart that reports readings but can't supply these is
    // not written at all, rather than being written as bare targets.
    if (isMeasured && !patches.ykMeasurements(IlluminationMode_M2, YKCT::AnyValue(), measured))
        return noText(QStringLiteral("CxfWrapper::serializePrinterWorkflowToCxf(): Error extracting M2 measurements."));

    const CxfStream stream;
    if (!stream)
        return {};
    CxfMessage message;
    RFStatus status = YK_OK;
    // targets.size() is the count for both arrays, so entry i of measured has to belong to the
    // same patch as entry i of targets. A chart without readings passes null instead of an empty
    // array.
    if (!YKCxf3AddData(stream.handle(), targets.size(), isMeasured ? measured.constData() : nullptr,
                       targets.constData(), params.get(), message.out(), &status))
        return failed(QStringLiteral("Error in YKCxf3AddData():\n       Error code: %1\n    Error message: %2")
                          .arg(status)
                          .arg(message.text()));
    if (isMeasured && !setCalibrationStandard(stream.handle(), xstrMeasurementGroupName, chart.measurementCalibration))
        return failed(QStringLiteral("Error setting calibration in CxF stream."));
    return stream.text(status);
}

namespace {

// A chart's targets with its readings, one group beside the other; a reading may be missing.
struct ChartArrays {
    // readBrightener() fills this struct by position: targets, count, M0, M2. The two readings
    // have the same type, so exchanging their fields would swap them without a complaint from the
    // compiler.
    _YKColor** targets = nullptr;
    int count = 0;
    _YKColor** m0 = nullptr;
    _YKColor** m2 = nullptr;
};

// Answers what was missing, or nothing.
QString toPatches(const ChartArrays& arrays, QList<Patch>& patches) {
    // list works on the caller's patches. Targets come first because they create the patches that
    // the readings are then set on.
    PatchVec list(patches);
    if (!arrays.targets || !list.ykAddTargets(arrays.targets, arrays.count))
        return QStringLiteral("Could  not find ink patches");
    if (arrays.m0 && !list.ykSetMeasurements(IlluminationMode_M0, arrays.m0, arrays.count))
        return QStringLiteral("Error unmarshalling m0 data.");
    if (arrays.m2 && !list.ykSetMeasurements(IlluminationMode_M2, arrays.m2, arrays.count))
        return QStringLiteral("Error unmarshalling m2 data.");
    return {};
}

// The grey patches and the chart's two readings, as the brighteners' part of the parameters holds them.
QString readBrightener(_YKProfileOBCParams* obc, const ChartArrays& chart, QList<Patch>& patches, QList<Patch>& grays) {
    EngineColorArray m0, m2;
    RFStatus status = YK_OK;
    YKProfileOBCParamsGetMeasuredUVSpectrals(obc, &m0.colors, &m2.colors, &m0.count, &status);
    // The engine reports one count for both arrays. It is copied before the status check, so that
    // m2 has its length on the early return too.
    m2.count = m0.count;
    // More readings than targets are accepted, fewer are not, as toPatches() takes chart.count for
    // the length of each array. With 100 targets and 90 readings it would run 10 entries past the
    // end.
    if (status != YK_OK || m0.count < chart.count)
        return QStringLiteral("YKProfileOBCParamsGetMeasuredUVSpectrals() Error code: %1").arg(status);
    EngineColorArray grayTargets, grayM0, grayM2;
    YKProfileOBCParamsGetGrayPatches(obc, &grayTargets.colors, &grayM0.colors, &grayM2.colors, &grayTargets.count,
                                     &status);
    grayM0.count = grayM2.count = grayTargets.count;
    if (status != YK_OK)
        return QStringLiteral("YKProfileOBCParamsGetGrayPatches() Error code: %1").arg(status);
    // The readings kept with the brightener take the place of chart.m2, which is not used on this
    // path.
    const QString problem = toPatches({chart.targets, chart.count, m0.colors, m2.colors}, patches);
    // A chart without grey patches ends here with success and grays left empty. Going on could
    // turn that into an error, since toPatches() rejects a null target array.
    if (!problem.isEmpty() || grayTargets.count == 0)
        return problem;
    return toPatches({grayTargets.colors, grayTargets.count, grayM0.colors, grayM2.colors}, grays);
}

} // namespace

bool CxfWrapper::deserializePrinterWorkflowFromCxf(const QString& text, TestChartInfo& chart, OBCInfo& obc,
                                                   ProfileSettingsInfo& settings, LightingInfo& lighting,
                                                   eWorkflowType workflow, AttributeMap& attributes) {
    const auto failed = [](const QString& what, std::source_location where = std::source_location::current()) {
        return cxfNote(QStringLiteral("Error unmarshaling patch data: ") + what, where);
    };
    const CxfStream stream;
    if (!stream)
        return failed(QStringLiteral("YKCxf3OpenStream() Error code: %1").arg(stream.status()));
    // The unmarshal call fills targets, count and M2. M0 stays null and can come only from the
    // brightener's part of the parameters.
    ChartArrays read;
    _YKProfileParams* readParams = nullptr;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKDataUnmarshalFromCxf3(stream.handle(), engineText(text).get(), &read.m2, &read.targets, &read.count, &readParams,
                            message.out(), nullptr, &status);
    // Wrapped before the status is looked at, so that parameters delivered along with an error
    // have an owner on the early return.
    const EngineParams params(readParams);
    if (status != YK_OK)
        return failed(QStringLiteral("YKDataUnmarshalFromCxf3() Error code: %1 and error message [%2]")
                          .arg(status)
                          .arg(message.text()));
    eDeviceCalibrationStandard standard = CalibrationStandard_Unknown;
    // A document without readings is not asked for a standard and goes on with
    // CalibrationStandard_Unknown.
    if (read.m2 && !getCalibrationStandardOnly(stream.handle(), xstrMeasurementGroupName, standard))
        return cxfNote(QStringLiteral("Error reading calibration from CxF stream."));

    QList<Patch> patches, grays;
    _YKProfileOBCParams* const brightener = YKProfilePrinterParamsGetOBCParams(params.get()); // the parameters' own
    const QString problem = brightener ? readBrightener(brightener, read, patches, grays) : toPatches(read, patches);
    if (!problem.isEmpty())
        return failed(problem);
    const EngineMap map(YKProfilePrinterParamsGetCustomAttributes(params.get(), &status));
    if (!map || status != YK_OK)
        return failed(QStringLiteral("YKProfilePrinterParamsGetCustomAttributes() Error code: %1").arg(status));

    // This is the first write to the caller's objects: a failure above leaves them as they were,
    // and no later step makes the method return false.
    attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    chart.setMeasurementCalibration(standard, workflow);
    takeDocumentChart(chart, patches, attributes, workflow, WorkflowStep_Measurement);
    // A new chart clears the record of brighteners: its greys come afterwards.
    if (!grays.isEmpty())
        obc.takeGrays(grays, chart.getTestChartPatches());
    // This has to follow takeDocumentChart() as well, or the values would be cleared together with
    // the old record.
    obc.updateFromAttributeMap(attributes);
    RefraxSDKWrapper::populatePrinterProfileSettingsWithProfileParams(params.get(), settings, true);
    RefraxSDKWrapper::populatePrinterLightingInfoWithProfileParams(params.get(), lighting);
    return true;
}
