/*
 * Holds the grid of patches of a printed chart and moves it to and from measurement files. The
 * layout, device and mode travel as text attributes, which saveCustomAttributes() writes and
 * loadCustomAttributes() reads back, while the file document handles the workflow itself. New
 * patches are copies of one template, which initPrivate() colours.
 */
#include "workflow/MeasurePrintChartWorkflow.h"

#include "colour/PatchVec.h"
#include "colour/RgbColorValue.h"
#include "files/Cxf3MeasurementOnlyFile.h"
#include "foundation/Logger.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "workflow/MeasureReferenceChartWorkflow.h"
#include "workflow/WorkflowModel.h"

namespace {

// What a saved chart must say of itself.
const QList<QLatin1String>& expectedKeys() {
    using T = TestChartInfo;
    // Built on the first call and kept, so the reference stays valid.
    static const QList<QLatin1String> keys{
        T::MEASUREMENT_DEVICE, T::MEASUREMENT_DEVICE_SERIAL_NUMBER,
        T::MEASUREMENT_MODE,   T::NUMBER_PATCH_COLUMNS,
        T::NUMBER_PATCH_PAGES, T::NUMBER_PATCH_ROWS,
    };
    return keys;
}

} // namespace

MeasurePrintChartWorkflow::MeasurePrintChartWorkflow(eWorkflowType type)
    : WorkFlow(type) {
    _paperPrinter = false;
}

void MeasurePrintChartWorkflow::initPrivate() {
    _testChartInfo.colorSpace = WorkflowModel::getColorSpace();
    // The colour comes before the grid sizes because resizePatches() copies the template; patches
    // copied earlier would lack it.
    if (!_templatePatch.addTargetColor(YKCT::RgbColorValue(150, 150, 150)))
        Logger::general().error(sourceLocation(), QStringLiteral("addTargetColor() failed."));
    // 18 rows and 28 columns make 504 patches.
    setPatchRows(18);
    setPatchColumns(28);
}

// --- The grid

void MeasurePrintChartWorkflow::resizePatches() {
    // The grid is built anew from the template, so nothing of the former patches is carried over
    // to the new ones.
    clearPatches();
    QList<YKCT::Patch>& patches = _testChartInfo.getTestChartPatches();
    for (int column = 0; column < patchColumns(); ++column) {
        for (int row = 0; row < patchRows(); ++row) {
            YKCT::Patch patch(_templatePatch);
            // The size before appending is the next index, so patches are numbered down each
            // column: with 18 rows, column 2 and row 3 get 2 * 18 + 3 = 39. Rows and columns count
            // from 0, the page from 1.
            patch.setIndex(patches.size());
            patch.location().page = 1;
            patch.location().row = row;
            patch.location().column = column;
            patches.append(patch);
        }
    }
}

void MeasurePrintChartWorkflow::clearMeasurements() {
    YKCT::PatchVec(_testChartInfo.getTestChartPatches()).clearMeasurements();
}

// --- Files

bool MeasurePrintChartWorkflow::saveCustomAttributes(AttributeMap& attributes) {
    using T = TestChartInfo;
    attributes[T::NUMBER_PATCH_ROWS] = QString::number(patchRows());
    attributes[T::NUMBER_PATCH_COLUMNS] = QString::number(patchColumns());
    attributes[T::NUMBER_PATCH_PAGES] = QString::number(patchPages());
    attributes[T::COLORSPACE] = TestChartColorSpaces::colorSpaces().value(_testChartInfo.colorSpace);
    attributes[T::MEASUREMENT_DEVICE] = _testChartInfo.measurementDeviceString();
    attributes[T::MEASUREMENT_DEVICE_SERIAL_NUMBER] =
        QString::number(_testChartInfo.getMeasurementDeviceSerialNumber());
    // Stored by its name in the table, not by its number. Loading searches the same table for the
    // name, so a changed name would no longer be recognised in files saved before.
    attributes[T::MEASUREMENT_MODE] = MeasurementModes::getMeasurementModes().value(_testChartInfo.measurementMode);
    return true;
}

bool MeasurePrintChartWorkflow::loadCustomAttributes(const AttributeMap& attributes) {
    using T = TestChartInfo;
    // Each attribute is applied on its own, so an incomplete file still restores what it has, and
    // a missing one leaves the present value alone.
    if (attributes.contains(T::NUMBER_PATCH_ROWS))
        setPatchRows(attributes[T::NUMBER_PATCH_ROWS].toInt());
    if (attributes.contains(T::NUMBER_PATCH_COLUMNS))
        setPatchColumns(attributes[T::NUMBER_PATCH_COLUMNS].toInt());
    if (attributes.contains(T::NUMBER_PATCH_PAGES))
        setPatchPages(attributes[T::NUMBER_PATCH_PAGES].toInt());
    // A device name that isn't in the list for this kind of workflow becomes
    // MeasurementDevice_None; an unknown mode below becomes a single scan.
    if (attributes.contains(T::MEASUREMENT_DEVICE))
        _testChartInfo.setMeasurementDevice(
            MeasurementDevices::getMeasurementDevicesForPrinter(WorkflowType_MeasureChart)
                .key(attributes[T::MEASUREMENT_DEVICE], MeasurementDevice_None));
    if (attributes.contains(T::MEASUREMENT_MODE))
        _testChartInfo.measurementMode =
            MeasurementModes::getMeasurementModes().key(attributes[T::MEASUREMENT_MODE], MeasurementMode_SingleScan);

    // All missing keys are gathered first, so that one message names them together. The false
    // returned then doesn't undo what was applied above.
    QString missing;
    for (const QLatin1String key : expectedKeys())
        if (!attributes.contains(key))
            missing += key + ' ';
    if (missing.isEmpty())
        return true;
    Logger::general().error(
        sourceLocation(),
        QStringLiteral("MeasurePrintChartWorkflow: missing attributes { %1 }. Some state will not be restored.")
            .arg(missing));
    return false;
}

// The attributes are a copy, so what is added here doesn't reach the caller's map. Nothing is
// written if no document could be made for the path.
bool MeasurePrintChartWorkflow::saveWorkflow(const QString& path, AttributeMap attributes) {
    const auto document = Cxf3MeasurementOnlyFile1_1::factory(path, CxfRelease_1_1);
    return saveCustomAttributes(attributes) && document && document->saveWorkflow(*this, attributes);
}

bool MeasurePrintChartWorkflow::loadWorkflow(const QString& path, AttributeMap& attributes) {
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementOnlyFile1_1::readFactory(path, release);
    if (!document || !document->loadWorkflow(*this, attributes))
        return false;
    // One measured patch is enough to mark the step as done. A chart without any sends no signal
    // and leaves the step as it is.
    if (_testChartInfo.hasAtLeastOneMeasuredColor())
        emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, true);
    return true;
}

// Belongs to the workflow for reference charts, which offers the import both where the chart is
// defined and where it is measured.
bool MeasureReferenceChartWorkflow::showImportButton(eWorkflowStep step) const {
    return step == WorkflowStep_Measurement || step == WorkflowStep_DefineChart;
}
