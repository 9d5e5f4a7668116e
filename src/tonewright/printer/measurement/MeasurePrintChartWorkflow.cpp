/*
 * Builds, previews, saves and loads a plain grid of patches for a printed chart that has no file
 * of its own. The numbers of rows and columns live in the chart info, and the patches are made
 * from them by copying one template patch. Loading takes two paths: one restores a whole workflow
 * with its readings, the other takes over a chart's layout alone. Both check the size of the grid
 * before they make patches from it. While a page is provided, signals carry changes to it from
 * init() until destroy().
 */
#include "printer/measurement/MeasurePrintChartWorkflow.h"

#include "colour/RgbColorValue.h"
#include "files/Cxf3MeasurementOnlyFile.h"
#include "foundation/Logger.h"
#include "printer/measurement/DefinePatchChartView.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/ColorSample.h"
#include "workflow/WorkflowModel.h"

#include <QGraphicsScene>
#include <QSignalBlocker>

namespace {

// What a saved chart must say of itself.
const QList<QLatin1String>& expectedKeys() {
    using T = TestChartInfo;
    // saveCustomAttributes() writes all of these. A missing one is logged on loading and makes the
    // result false, but those that are there are still used.
    static const QList<QLatin1String> keys{
        T::MEASUREMENT_DEVICE, T::MEASUREMENT_DEVICE_SERIAL_NUMBER,
        T::MEASUREMENT_MODE,   T::NUMBER_PATCH_COLUMNS,
        T::NUMBER_PATCH_PAGES, T::NUMBER_PATCH_ROWS,
    };
    return keys;
}

} // namespace

MeasurePrintChartWorkflow* WorkFlow::getMeasurePrintChartInstance() {
    return instanceOf<MeasurePrintChartWorkflow>();
}

// Members are built in the order of their declaration, so the chart info exists before the model
// receives it. Keep that order in the header.
MeasurePrintChartWorkflow::MeasurePrintChartWorkflow(eWorkflowType type, bool hasTargets)
    : WorkFlow(type)
    , _measurementModel(_testChartInfo, hasTargets)
    , _type(type) {
    _paperPrinter = false;
    _testChartInfo.colorSpace = WorkflowModel::getColorSpace();
}

void MeasurePrintChartWorkflow::initPrivate() {
    // The template gets its grey target first, because resizePatches() copies it into each patch.
    // The default grid of 18 rows and 28 columns makes 504 patches.
    if (!_templatePatch.addTargetColor(YKCT::RgbColorValue(150, 150, 150)))
        Logger::general().error(sourceLocation(), QStringLiteral("addTargetColor() failed."));
    setPatchRows(_defaultRowCount);
    setPatchColumns(_defaultColumnCount);
    resizePatches();
}

void MeasurePrintChartWorkflow::init() {
    if (const DefinePatchChartView* const page = provided<DefinePatchChartView>()) {
        connect(&_measurementModel, &MeasurementModel::sgTestChartInfoUpdated, page,
                &DefinePatchChartView::onUpdateView);
        connect(this, &MeasurePrintChartWorkflow::sgUpdateView, page, &DefinePatchChartView::onUpdateView);
        connect(this, &MeasurePrintChartWorkflow::sgWorkflowStepSetGreen, page,
                &DefinePatchChartView::sgWorkflowStepSetGreen);
        connect(this, &MeasurePrintChartWorkflow::sgMeasurementsStored, page,
                &DefinePatchChartView::sgMeasurementsStored);
    }
    // Sent after the connections are made, so that the page learns the present state.
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, _testChartInfo.hasMeasuredColor());
    WorkFlow::init();
}

void MeasurePrintChartWorkflow::destroy() {
    if (const DefinePatchChartView* const page = provided<DefinePatchChartView>()) {
        // Both senders let go of the page. Otherwise another init() with the same page would
        // connect it twice and each signal would arrive double.
        _measurementModel.disconnect(page);
        disconnect(page);
    }
    WorkFlow::destroy();
}

MeasurementDeviceMap_t MeasurePrintChartWorkflow::deviceChoices() const {
    return MeasurementDevices::getMeasurementDevicesForPrinter(_type);
}

// --- The grid

void MeasurePrintChartWorkflow::resizePatches() {
    // Old patches go, together with their readings. The new ones run down each column in turn, so
    // with 18 rows the patch in column 2, row 3 gets index 2 * 18 + 3 = 39. Rows and columns count
    // from 0, the page from 1.
    _testChartInfo.clearPatches();
    QList<YKCT::Patch>& patches = _testChartInfo.getTestChartPatches();
    for (int column = 0; column < patchColumns(); ++column) {
        for (int row = 0; row < patchRows(); ++row) {
            YKCT::Patch patch(_templatePatch);
            // The size before appending is the patch's own place in the list.
            patch.setIndex(patches.size());
            patch.location().page = 1;
            patch.location().row = row;
            patch.location().column = column;
            patches.append(patch);
        }
    }
    // With no rows or no columns there are no patches, and then no page either.
    setPatchPages(patches.isEmpty() ? 0 : 1);
}

TestChartInfo* MeasurePrintChartWorkflow::blankChart() {
    resizePatches();
    // The chart stays a member of the workflow, so the caller must not delete it.
    return &_testChartInfo;
}

void MeasurePrintChartWorkflow::addToScene(QGraphicsScene& scene, const YKCT::Patch& patch, const QPointF& place) {
    auto* const sample = new ColorSample(patch, PreviewPatch, nullptr);
    sample->drawMode = ColorSample::TargetOnly;
    sample->setRectPenWidth(0);
    sample->setRoundedRect(false);
    sample->setPos(place);
    // The scene takes ownership of the sample, and clear() deletes it before the next drawing.
    scene.addItem(sample);
}

void MeasurePrintChartWorkflow::drawPatchScene(QGraphicsScene& scene, QGraphicsView*, QRectF& fit) {
    scene.clear();
    // The default grid fills 280 by 180. The area to fit is one patch larger each way, 290 by 190,
    // which leaves a margin. Just its size is set here, not its position.
    scene.setSceneRect(0, 0, patchColumns() * PreviewPatch, patchRows() * PreviewPatch);
    fit.setSize(QSizeF(patchColumns() + 1, patchRows() + 1) * PreviewPatch);
    _templatePatch.createAllRGB();
    // The template is drawn instead of the chart's patches, so the preview follows new numbers of
    // rows and columns even before the grid is made anew.
    for (int row = 0; row < patchRows(); ++row)
        for (int column = 0; column < patchColumns(); ++column)
            addToScene(scene, _templatePatch, QPointF(column, row) * PreviewPatch);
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
    attributes[T::MEASUREMENT_MODE] = MeasurementModes::getMeasurementModes().value(_testChartInfo.measurementMode);
    attributes[T::USE_LEGACY_TEST_CHART] = AttributeText::flag(_testChartInfo.useLegacyTestChart);
    attributes[T::LOW_TEST_CHART_RESOLUTION] = AttributeText::flag(_testChartInfo.lowTestChartResolution);
    attributes[T::ON_PAPER] = AttributeText::flag(_testChartInfo.isOnPaper());
    attributes[T::PRINTED_TITLE] = _testChartInfo.getPrintedTitle();
    return true;
}

bool MeasurePrintChartWorkflow::loadCustomAttributes(const AttributeMap& attributes) {
    using T = TestChartInfo;
    // Names are turned back into values through the same kind of table that saving uses. An
    // unknown device becomes none, and an unknown mode a single scan.
    if (attributes.contains(T::MEASUREMENT_DEVICE))
        _testChartInfo.setMeasurementDevice(MeasurementDevices::getMeasurementDevicesForPrinter(_type).key(
            attributes[T::MEASUREMENT_DEVICE], MeasurementDevice_None));
    if (attributes.contains(T::MEASUREMENT_MODE))
        _testChartInfo.measurementMode =
            MeasurementModes::getMeasurementModes().key(attributes[T::MEASUREMENT_MODE], MeasurementMode_SingleScan);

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

bool MeasurePrintChartWorkflow::saveWorkflow(const QString& path, AttributeMap attributes) {
    const auto document = Cxf3MeasurementOnlyFile1_1::factory(path, CxfRelease_1_1);
    // The attributes are a copy, so the additions don't reach the caller's map. They are made
    // first because the document then writes them.
    return saveCustomAttributes(attributes) && document && document->saveWorkflow(_measurementModel, attributes);
}

void MeasurePrintChartWorkflow::beginLoading() const {
    WorkflowModel::setWorkflowType(_type, WorkflowModel::getColorSpace());
}

void MeasurePrintChartWorkflow::finishLoading() {
    // The file's colour space becomes the active one, unless the file left it unset.
    if (_testChartInfo.colorSpace != TestChartColorSpace_Unset)
        WorkflowModel::setWorkflowType(_type, _testChartInfo.colorSpace);
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, _testChartInfo.hasMeasuredColor());
    updateDeviceChoices();
}

bool MeasurePrintChartWorkflow::loadWorkflow(const QString& path, AttributeMap& attributes) {
    beginLoading();
    // This silences the chart info until the method returns. The workflow's own signals still go
    // out, so finishLoading() reaches the page.
    const QSignalBlocker unseen(_testChartInfo); // no page draws it before it is known to be sound
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementOnlyFile1_1::readFactory(path, release);
    // The grid can be judged only after loading has filled it in, and it must be judged before
    // resizePatches() makes patches from it.
    if (!document || !document->loadWorkflow(_measurementModel, attributes) || !hasSoundGrid())
        return false;
    if (!_testChartInfo.hasAtLeastOneMeasuredColor()) {
        // Without a single finished reading the patches are made anew, and then the unfinished
        // readings are put into them. The other order would wipe those out.
        resizePatches();
        document->loadUnfinished(_testChartInfo.getTestChartPatches());
    }
    finishLoading();
    return true;
}

bool MeasurePrintChartWorkflow::loadDefineChart(const QString& path) {
    const QSignalBlocker unseen(_testChartInfo);
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementOnlyFile1_1::readFactory(path, release);
    if (document)
        document->setAllDataEnabled(false);
    if (MeasurementModel::Attempt attempt(_measurementModel);
        document && document->load(_testChartInfo, _type) && hasSoundGrid()) {
        // Reached only when the file was loaded and its grid is within bounds.
        attempt.keep();
        AttributeMap attributes;
        document->getCustomAttributes(attributes);
        // The result is ignored on purpose: a chart that lacks some attributes still has a usable
        // layout.
        loadCustomAttributes(attributes);
        _testChartInfo.colorSpace = WorkflowModel::getColorSpace(); // a plain grid has no inks
        resizePatches();
        _measurementModel.updateData(false);
        return true;
    }
    msgError(tr("Error loading chart."));
    return false;
}

// Patches are made for whatever numbers a file names.
bool MeasurePrintChartWorkflow::hasSoundGrid() const {
    // Both limits are included, so the largest grid has 300 * 300 = 90000 patches. Zero is allowed
    // and gives an empty chart.
    constexpr int Most = 300;
    return patchRows() >= 0 && patchRows() <= Most && patchColumns() >= 0 && patchColumns() <= Most;
}

#include "moc_MeasurePrintChartWorkflow.cpp"
