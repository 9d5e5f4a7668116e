// Measurements that aren't the workflow's own: those it compares with, and those inside profiles.

#include "files/Cxf3MeasurementFile.h"

#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineObjects.h"
#include "files/DocumentModels.h"
#include "foundation/FileUtility.h"
#include "foundation/LogStream.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"

#include <refrax/profile.h>

#include <QFileInfo>

using YKCT::Patch;

namespace {

void setAnchorCondition(eIlluminationMode condition) {
    if (WorkflowDocumentModel* const workflow = provided<WorkflowDocumentModel>())
        workflow->setAnchorCondition(condition);
}

// What the workflow has measured so far follows the anchor's standard from now on. Where there is no way to convert
// it, it stays as it is. Pages that only compare warn of it, as they do of what is measured later.
bool convertOwnMeasurements(eDeviceCalibrationStandard anchor, LogStream& log) {
    MeasurementDocumentModel* const model = provided<MeasurementDocumentModel>();
    // Without a model there are no own readings, so there is nothing that could fail to follow.
    if (!model)
        return true;
    TestChartInfo& chart = model->testChartInfo();
    QList<Patch>& patches = chart.getTestChartPatches();
    // A chart without readings follows at once. Otherwise its patches are converted in place.
    const bool follows = !chart.hasAtLeastOneMeasuredColor() ||
                         CxfFile::convertCalibration(patches, chart.measurementCalibration, anchor);
    if (!follows)
        log.error(sourceLocation(),
                  QStringLiteral("Cxf3MeasurementFile1_1::load(): convertCalibration from %1 to %2 failed.")
                      .arg(chart.measurementCalibration)
                      .arg(anchor));
    // Done even when the conversion failed: the chart gets the standard that calibrationOf() finds
    // in its patches, next to the new anchor, and the result tells the caller that the two may
    // differ.
    chart.setMeasurementCalibration(CxfFile::calibrationOf(patches, anchor), ActiveWorkflow::type);
    chart.setAnchorCalibration(anchor);
    return follows;
}

// The first group with colours of one of the spaces; empty for none.
QString getObjectType(const CxfFile& file, const QList<YKColorSpace>& spaces) {
    QStringList groups;
    file.findColors(spaces, groups);
    return groups.value(0);
}

} // namespace

// --- References and anchors

bool Cxf3MeasurementFile::finishLoad(ReferenceDocumentModel& model, eDeviceCalibrationStandard standard) {
    TestChartInfo& reference = model.referenceChart();
    // Comes first, so that the title, standard and anchor set below are what remains.
    fillChart(reference, ActiveWorkflow::type, WorkflowStep_Measurement);
    reference.setTitleString(QFileInfo(_fileName).fileName());
    reference.setMeasurementCalibration(standard, ActiveWorkflow::type);
    reference.setAnchorCalibration(standard);
    // The chart being compared gets the same anchor as the reference, so both aim at one standard.
    model.testChartInfo().setAnchorCalibration(standard);
    model.selectReportConditions(reference.selectedMeasurementCondition, IlluminationMode_M2);
    return true;
}

bool Cxf3MeasurementFile::load(ReferenceDocumentModel& model) {
    if (!read())
        return false;
    if (!CxfWrapper::deSerializeMeasurementsFromCxf(_handle, _patches, _attributes, _calibration, true,
                                                    CalibrationStandard_Unset, WorkflowType_Unknown))
        return fail(QStringLiteral("Failed to deSerialize and update from file: %1").arg(_fileName));
    return finishLoad(model, _calibration);
}

// The patches stay with the document.
bool Cxf3MeasurementFile::loadAnchor(TestChartInfo& chart) {
    if (!read())
        return false;
    if (!CxfWrapper::deSerializeMeasurementsFromCxf(_handle, _patches, _attributes, _calibration, true,
                                                    CalibrationStandard_Unset, WorkflowType_Unknown))
        return fail(QStringLiteral("Failed to deSerialize and update from file: %1").arg(_fileName));
    chart.setMeasurementCalibration(_calibration, ActiveWorkflow::type);
    chart.setAnchorCalibration(_calibration);
    // Documents read this way get M2 as anchor condition, while the override in
    // Cxf3MeasurementFile1_1 takes the one selected in the chart.
    setAnchorCondition(IlluminationMode_M2);
    return true;
}

bool Cxf3MeasurementFile1_1::loadAnchor(TestChartInfo& chart) {
    // Fails when the workflow's own readings can't be converted, and the anchor condition then
    // stays unchanged.
    if (!loadAsAnchor(chart, true))
        return false;
    setAnchorCondition(chart.selectedMeasurementCondition);
    return true;
}

bool Cxf3MeasurementFile1_1::load(ReferenceDocumentModel& model) {
    TestChartInfo& reference = model.referenceChart();
    // For a mere comparison, own readings that can't follow the reference don't stop the load.
    if (!loadAsAnchor(reference, false))
        return false;
    // There is a first patch here because loadAsAnchor() fails for an empty list. value() falls
    // back to Unset for a patch without readings.
    reference.selectedMeasurementCondition = _patches.first().mConditionList().value(0, IlluminationMode_Unset);
    return true;
}

bool Cxf3MeasurementFile1_1::loadAsAnchor(TestChartInfo& chart, bool mustBeFollowed) {
    YKCT::IlluminationModeList conditions;
    QStringList conditionIds;
    if (!read() || !loadTargets(_patches) || !loadCustomAttributes(_attributes))
        return false;
    if (!loadAllMeasurements(_patches, conditions, conditionIds) || _patches.isEmpty())
        return fail(QStringLiteral("Cxf3MeasurementFile1_1::load(): Did not find measurements."));
    // The standard of the first light stands for the whole document. conditionIds can't be empty
    // after loadAllMeasurements() has returned true.
    if (!getCalibrationStandardOnly(conditionIds.first()))
        return fail(QStringLiteral("Cxf3MeasurementFile1_1::load(): getCalibrationStandardOnly(%1) failed.")
                        .arg(conditionIds.first()));
    if (_calibration == CalibrationStandard_Unknown || _calibration == CalibrationStandard_Unset)
        return fail(
            QStringLiteral("Cxf3MeasurementFile1_1::load(): Reference measurements do not have a known calibration."));
    // The aim values of a printing condition are no instrument's: there is nothing that measurements could follow.
    const bool isAim = _calibration == CalibrationStandard_Reference &&
                       CxfFile::calibrationOf(_patches, CalibrationStandard_Unset) == CalibrationStandard_Unset;
    // The conversion runs even if it needn't succeed, because it also sets the anchor of the
    // workflow's own chart. Testing mustBeFollowed first would skip that for references. For aim
    // values it isn't called at all.
    if (!isAim && !convertOwnMeasurements(_calibration, *_log) && mustBeFollowed)
        return false;

    // Goes before fillChart(), which converts the patches to the chart's anchor. This way they are
    // asked for the standard they already have; an anchor left from an earlier load could change
    // them.
    chart.setAnchorCalibration(_calibration);
    fillChart(chart, ActiveWorkflow::type, WorkflowStep_Measurement);
    chart.setTitleString(QFileInfo(_fileName).fileName());
    return true;
}

// --- Data sets

bool Cxf3MeasurementFile::load(MeasuredDataSet& set) {
    if (!read())
        return false;
    if (!CxfWrapper::deSerializeMeasurementsFromCxf(_handle, _patches, _attributes, _calibration, false,
                                                    CalibrationStandard_Unset, WorkflowType_Unknown))
        return fail(QStringLiteral("Error deserializing CxF measurement data from file: %1.").arg(_fileName));
    set = {_patches, _calibration, {}};
    for (const eIlluminationMode condition : {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}) {
        // The first patch stands for the whole set. value(0) gives a default Patch for an empty
        // list, where first() must not be called.
        if (!_patches.value(0).mConditionList().contains(condition))
            continue;
        set.conditions += condition;
        // Each light found replaces the one before, so the last in the list wins: with M0 and M2
        // present, M2 is selected.
        set.selectedCondition = condition;
    }
    return true;
}

bool Cxf3MeasurementFile1_1::load(MeasuredDataSet& set) {
    YKCT::IlluminationModeList conditions;
    QStringList conditionIds;
    if (!read() || !loadTargets(_patches))
        return false;
    if (!loadAllMeasurements(_patches, conditions, conditionIds))
        return fail(QStringLiteral("Cxf3MeasurementFile1_1::load(): Did not find measurements."));
    // A blank chart is passed because a data set has no chart whose anchor could count. The
    // standard of the first light serves for the whole set.
    if (!loadMeasurementCalibration(conditionIds.first(), TestChartInfo(), ActiveWorkflow::type))
        return false;
    // What can't be converted keeps its standard, and the comparison warns of it.
    CxfFile::convertCalibration(_patches, _calibration, _import);
    // The standard is asked of the patches after the conversion, so it describes what they hold
    // whether or not that worked. The first light loaded becomes the selected one.
    set = {_patches, CxfFile::calibrationOf(_patches, _calibration), conditions, conditions.first()};
    return true;
}

// --- Profiles

bool Cxf3MeasurementFile::loadCxfMeasurement(const QString& profile, QList<Patch>& patches, YKColorSpace space,
                                             eIlluminationMode condition) {
    const QString text = CxfWrapper::getCxfStringFromProfile(profile);
    // The text passes through a file because CxfFile::open() takes a path. The name is fixed, so
    // each call replaces the file of the one before.
    const QString path = FileUtility::getTemporaryPath() + QLatin1String("tmp.cxf");
    CxfFile file;
    if (text.isEmpty() || FileUtility::replaceFile(path, text.toUtf8()) != FileUtility::Replaced || !file.open(path) ||
        !file.read())
        return false;
    // Device colours count as the targets, Lab or spectral ones as the readings; the first group
    // of each kind is used.
    const QString targets = getObjectType(file, {YK_RGB, YK_CMYK, YK_5COLOR, YK_6COLOR, YK_7COLOR, YK_8COLOR});
    const QString measurements = getObjectType(file, {YK_LAB, YK_SPECTRAL});
    QList<Patch> found;
    // Targets fill found first and the readings are then added to those patches. The caller's list
    // changes after both have worked.
    if (targets.isEmpty() || measurements.isEmpty() || !file.getTargetColors(targets, space, found) ||
        !file.getMeasuredColors(measurements, found, condition))
        return false;
    patches = found;
    return true;
}

bool Cxf3MeasurementFile::loadDataFromA2B(const QString& profile, QList<Patch>& patches, eIlluminationMode condition) {
    Logger& log = Logger::general();
    EngineColorArray targets, measured;
    RFStatus status = YK_OK;
    YKProfileGetColorDataFromAtoB(engineText(profile).get(), &targets.colors, &measured.colors, &targets.count,
                                  &status);
    // The engine returns one count for both arrays, and it was written to targets.count.
    measured.count = targets.count;
    if (status != YK_OK || !targets || !measured)
        return log.fail(
            QStringLiteral("Failed to read data from A2B tag for profile %1. Error code: %2").arg(profile).arg(status));
    QList<Patch> found;
    if (!YKCT::PatchVec(found).ykAddTargets(targets.colors, targets.count))
        return log.fail(QStringLiteral("Failed to add targets"));
    if (!YKCT::PatchVec(found).ykSetMeasurements(condition, measured.colors, measured.count))
        return log.fail(QStringLiteral("Failed to add measurements"));
    // Adds to what the caller already has, whereas loadCxfMeasurement() replaces it.
    patches += found;
    return true;
}
