/*
 * Writes and reads the workflow document of a printer check: two patch lists, the wedge and its
 * reference, each with CMYK targets and measurements by illumination condition, plus the merged
 * attributes of the records. Saving fills the document first and writes it out as its last step.
 * Loading starts with the attributes, since they say whether the document belongs to this
 * workflow, goes on to the patches, and fills the chart last, because its calibrations are worked
 * out from those patches.
 */
#include "files/Cxf3ControlWedgeMeasurementFile.h"

#include "colour/IlluminationModes.h"
#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "records/PrinterQAInfo.h"
#include "records/TestChartInfo.h"

using Document = Cxf3ControlWedgeMeasurementFile1_1;
using YKCT::Patch;

std::unique_ptr<Document> Document::factory(const QString& path) {
    auto document = std::make_unique<Document>(defaultLog());
    document->bind(path);
    return document;
}

std::unique_ptr<Document> Document::readFactory(const QString& path) {
    // The release is tested before a document is made; factory itself makes no such test.
    return getVersionInfo(path) == CxfRelease_1_1 ? factory(path) : nullptr;
}

// --- Saving

bool Document::saveWorkflow(const PrinterQAInfo& quality, const TestChartInfo& chart, const AttributeMap& attributes) {
    _isWorkflowDocument = true;
    AttributeMap all = chart.getAttributeMap();
    // A later insert replaces equal keys: the caller's attributes win over those of quality, and
    // these over the chart's.
    all.insert(quality.getAttributeMap());
    all.insert(attributes);
    if (!saveCustomAttributes(all))
        return fail(QStringLiteral("Cxf3ControlWedgeMeasurementFile1_1::saveWorkflow: addCustomAttributes() failed."));
    // Unfinished means that the readings are still in the chart: quality has no measured patches,
    // but at least one chart patch is measured. The chart's patches then go into the wedge's
    // groups.
    const bool isUnfinished = quality.measuredPatches.isEmpty() && chart.hasAtLeastOneMeasuredColor();
    // With no patches in quality and no readings in the chart, a placeholder stands in for the
    // targets.
    if (!isUnfinished && quality.measuredPatches.isEmpty() && quality.referencePatches.isEmpty())
        return savePlaceholderTarget() && write();
    QList<Patch> wedge = isUnfinished ? chart.getTestChartPatches() : quality.measuredPatches;
    if (!wedge.isEmpty() &&
        !(saveTargets(_wedgeTargetIDStr, YK_CMYK, wedge) && saveReadings(wedge, chart, _wedgeMeasurementIDStr)))
        return fail(QStringLiteral("Cxf3ControlWedgeMeasurementFile1_1::saveWorkflow: saveReadings() failed."));

    TestChartInfo reference = chart; // whose standard is the anchor's
    reference.measurementCalibration = CxfFile::calibrationOf(quality.referencePatches, CalibrationStandard_Reference);
    return savePatchList(quality.referencePatches, _refTargetIDStr, _refMeasurementIDStr, reference) && write();
}

bool Document::savePatchList(QList<Patch> patches, const QString& targets, const QString& measurements,
                             const TestChartInfo& chart) {
    const QString where = QStringLiteral("Cxf3ControlWedgeMeasurementFile1_1::savePatchList(): ");
    // No patches is a success, so a document can be saved without a reference.
    if (patches.isEmpty())
        return true;
    if (!saveTargets(targets, YK_CMYK, patches))
        return fail(where + QStringLiteral("Error saving targets."));
    YKCT::IlluminationModeList measured;
    YKCT::PatchVec(patches).getMeasurementConditions(measured);
    for (const eIlluminationMode condition : std::as_const(measured))
        if (!saveMeasurements(condition, measurements, patches, chart))
            return fail(where + QStringLiteral("Error saving measurements (condition=%1).").arg(condition));
    return true;
}

// --- Loading

bool Document::loadWorkflow(PrinterQAInfo& quality, TestChartInfo& chart, AttributeMap& attributes) {
    _isWorkflowDocument = true;
    // The workflow type is known only once the attributes are loaded, and quality may be reset
    // only after this test.
    if (!read() || !loadCustomAttributes(_attributes) ||
        WorkflowEnums::workflowType(_attributes.value(QStringLiteral("WorkflowType"))) != WorkflowType_PrinterQA)
        return false;
    quality.reset();
    quality.updateFromAttributeMap(_attributes);
    quality.measuredPatches = loadPatchList(_wedgeTargetIDStr, _wedgeMeasurementIDStr);
    quality.referencePatches = loadPatchList(_refTargetIDStr, _refMeasurementIDStr);
    loadUnfinished(quality.measuredPatches);
    // By now quality holds the loaded values, while chart and attributes are still as the caller
    // gave them.
    if (_hasMisfits)
        return fail(QStringLiteral("Cxf3ControlWedgeMeasurementFile1_1::loadWorkflow: Patches are missing."));

    chart.reset();
    chart.updateFromAttributeMap(_attributes, WorkflowType_PrinterQA, WorkflowStep_Measurement);
    // Set after the update from the attributes, so it holds whatever they say. It matches the CMYK
    // targets that saving writes.
    chart.colorSpace = TestChartColorSpace_CMYK;
    chart.measurementCalibration = CxfFile::calibrationOf(quality.measuredPatches, CalibrationStandard_YKGA);
    chart.anchorCalibration = CxfFile::calibrationOf(quality.referencePatches, CalibrationStandard_Unset);
    attributes = _attributes;
    return Cxf3PatchSetFile1_1::loadWorkflow();
}

QList<Patch> Document::loadPatchList(const QString& targets, const QString& measurements) {
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    RFStatus status = YK_OK;
    YKCxf3GetColors(_handle, engineText(targets).get(), &colors, &count, &status);
    QList<Patch> patches;
    // Targets come first, as they make the patches that the measurements below are attached to.
    if (status != YK_OK || !YKCT::PatchVec(patches).ykAddTargets(colors, count))
        return {};
    for (const eIlluminationMode condition : IlluminationModes::getIlluminationModeList()) {
        QString conditionId, group;
        eDeviceCalibrationStandard standard = CalibrationStandard_Unknown;
        // The chain ends at the first thing that can't be loaded. Such a condition is skipped, and
        // a calibration is declared only when measurements, group and standard were all found.
        if (loadMeasurements(condition, measurements, patches, conditionId) &&
            getMeasurementColorID(condition, measurements, group) &&
            CxfWrapper::getCalibrationStandardOnly(_handle, group, standard))
            YKCT::PatchVec(patches).declareCalibration(standard);
    }
    return patches;
}
