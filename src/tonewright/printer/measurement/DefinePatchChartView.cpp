/*
 * Lets the user pick a chart's instrument, rows and columns, and draws the resulting patch grid.
 * Control runs in a circle: a widget's signal changes the chart or the workflow, and onUpdateView
 * then reads the values back into the widgets and redraws the scene. A print chart workflow has to
 * exist for most of this, or the slots return without doing anything. When a reference chart
 * workflow exists as well, rows and columns are shown as plain numbers. A changed grid or a
 * dropped chart takes the green mark off the measurement step.
 */
#include "printer/measurement/DefinePatchChartView.h"

#include "foundation/Guarded.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "printer/measurement/MeasureReferenceChartWorkflow.h"
#include "ui_DefinePatchChartForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/Pictures.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkspaceUtilities.h"

namespace {

// Looked up at each call and not kept, so that a slot works on whichever model is current when it
// runs.
TestChartInfo& chart() {
    return MeasurementModel::current().testChartInfo();
}

} // namespace

DefinePatchChartView::DefinePatchChartView()
    : ui(std::make_unique<Ui::DefinePatchChartForm>()) {
    using View = DefinePatchChartView;
    ui->setupUi(this);
    ui->_chartGridView->setScene(&_scene);
    ui->_chartGridView->setEmptyText(tr("Load a reference chart, or drop it on the step."));
    connect(ui->_chartGridView, &ColorChartView::sgRedraw, this, &View::resizeGrid);
    // Limits come before the connection, so nothing they emit can reach onGridChanged while the
    // page is being built.
    for (RowanStyleSliderWidget* const count : {ui->_tssRowCount, ui->_tssColCount}) {
        count->setLowerLimit(1);
        count->setUpperLimit(100);
        connect(count, &RowanStyleSliderWidget::dataChanged, this, &View::onGridChanged);
    }
    // The starting size is set before connecting too. Otherwise merely building the page could
    // write 6 mm into the model's Feedra layout.
    for (RowanStyleSliderWidget* const size : {ui->_patchWidthSlider, ui->_patchHeightSlider}) {
        size->setLengthUnit(QStringLiteral("mm"));
        size->setNumDecimal(1);
        size->setLowerLimit(6);
        size->setUpperLimit(12);
        size->setData(6);
        connect(size, &RowanStyleSliderWidget::dataChanged, this, &View::updateFeedraSettings);
    }
    connect(ui->_btnDeviceSetup, &QPushButton::toggled, ui->_deviceOptionsWidget, &QWidget::setVisible);
    connect(ui->_btnPatchLayout, &QPushButton::toggled, ui->_rowColWidget, &QWidget::setVisible);
    connect(ui->_ckbUseLegacyCharts, &QCheckBox::clicked, this,
            [](bool use) { WorkFlow::getInstance()->useLegacyCharts(use); });
    // activated comes only from the user's choice, not from setCurrentIndex, so refilling the box
    // in onUpdateView doesn't lead back here. The entry's data holds the device's number, since
    // positions vary with the workflow's choices.
    connect(ui->_cbxDeviceType, qOverload<int>(&QComboBox::activated), this, [this](int entry) {
        chart().setMeasurementDevice(MeasurementDevice(ui->_cbxDeviceType->itemData(entry).toInt()));
        onUpdateView();
    });
}

// Defined here because the unique_ptr needs the complete form class to delete it, and the header
// only declares that class.
DefinePatchChartView::~DefinePatchChartView() = default;

// Updates are skipped while the page is hidden, so it catches up here.
void DefinePatchChartView::showEvent(QShowEvent*) {
    onUpdateView();
}

// Deletes the patch items while nobody sees them; the next showEvent draws them again.
void DefinePatchChartView::hideEvent(QHideEvent*) {
    _scene.clear();
}

// Labels and sliders take turns: exactly one of the two sets is shown for rows and columns.
void DefinePatchChartView::setReadOnlyDimensions(bool isReadOnly) {
    for (QWidget* const shown : QList<QWidget*>{ui->_lblRowCount, ui->_lblColumnCount, ui->_subPageWidget})
        shown->setVisible(isReadOnly);
    ui->_tssRowCount->setHidden(isReadOnly);
    ui->_tssColCount->setHidden(isReadOnly);
}

void DefinePatchChartView::onUpdateView() {
    MeasurePrintChartWorkflow* const workflow = WorkFlow::getMeasurePrintChartInstance();
    if (!workflow || !isVisible())
        return;
    const bool isImported = WorkFlow::getMeasureReferenceChartInstance();
    const MeasurementDevice device = chart().getMeasurementDevice();
    ui->_controlWidget->setWhatsThis(workflow->whatisthis());
    const QString title = chart().getTitleString();
    ui->_lblTitle->setText(!title.isEmpty() ? title
                           : isImported     ? tr("Load a reference chart...")
                                            : tr("Define Chart"));

    ui->_cbxDeviceType->clear();
    const MeasurementDeviceMap_t devices = workflow->deviceChoices();
    for (auto choice = devices.begin(); choice != devices.end(); ++choice)
        ui->_cbxDeviceType->addItem(choice.value(), int(choice.key()));
    // For a device that isn't among the choices findData gives -1, which leaves the box without a
    // selection.
    ui->_cbxDeviceType->setCurrentIndex(ui->_cbxDeviceType->findData(int(device)));
    ui->_patchLayoutWidget->setVisible(!isImported && workflow->measurementModel()->isChartReader());
    ui->_legacyChartWidget->setVisible(device == MeasurementDevice_Sondor2 || device == MeasurementDevice_Gantrel2);
    ui->_ckbUseLegacyCharts->setChecked(chart().useLegacyTestChart);
    // isHidden tells of the widget's own flag. isVisible would also be false whenever a parent is
    // folded away, and the arrow would vanish with it.
    const bool unfolds = !ui->_patchLayoutWidget->isHidden() || !ui->_legacyChartWidget->isHidden();
    ui->_btnDeviceSetup->setIcon(unfolds ? ui->_btnPatchLayout->icon()
                                         : Pictures::blank(ui->_btnDeviceSetup->iconSize()));

    setReadOnlyDimensions(isImported);
    ui->_patchGridCount->setNum(chart().getTotalNumberOfPatches());
    ui->_lblRowCount->setNum(workflow->patchRows());
    ui->_lblColumnCount->setNum(workflow->patchColumns());
    // An empty chart shows 0 pages, whatever the workflow would answer.
    ui->_lblPageCount->setNum(chart().getTotalNumberOfPatches() > 0 ? workflow->patchPages() : 0);
    ui->_tssRowCount->setData(float(workflow->patchRows()));
    ui->_tssColCount->setData(float(workflow->patchColumns()));

    // The drawing has to come before resizeGrid, which fits the view to the _fit handed over here.
    whileWaiting([&] { workflow->drawPatchScene(_scene, ui->_chartGridView, _fit); });
    resizeGrid();
}

void DefinePatchChartView::resizeGrid() {
    ui->_chartGridView->fitInView(_fit, Qt::KeepAspectRatio);
}

void DefinePatchChartView::onGridChanged() {
    MeasurePrintChartWorkflow* const workflow = WorkFlow::getMeasurePrintChartInstance();
    const int rows = int(ui->_tssRowCount->data()), columns = int(ui->_tssColCount->data());
    // Numbers that the workflow already has end it here, before the question about measured data
    // can come up.
    if (!workflow || (rows == workflow->patchRows() && columns == workflow->patchColumns()))
        return;
    // No is the default button, and closing the box counts as No. onUpdateView then puts the
    // sliders back to the workflow's numbers.
    if (chart().hasAtLeastOneMeasuredColor() &&
        MessageBox::question(window(), tr("Clear measured data"),
                             tr("Warning: All measured data will be lost. Change the chart?"),
                             QMessageBox::Yes | QMessageBox::No, QMessageBox::No) != QMessageBox::Yes)
        return onUpdateView();
    // Both numbers must be in place before resizePatches, which gets no arguments.
    workflow->setPatchRows(rows);
    workflow->setPatchColumns(columns);
    workflow->resizePatches();
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, false);
    onUpdateView();
}

// Reads the whole layout, changes the lengths and writes it back, so that the other fields keep
// their values. The column count comes from the chart, the patch size from the sliders.
void DefinePatchChartView::updateFeedraSettings() {
    MeasurementModel& model = MeasurementModel::current();
    FeedraTestChartInfo layout;
    model.getFeedraTestChartInfo(layout);
    MeasurementModel::setFeedraLengths(layout, chart().getNumberColumns(), ui->_patchWidthSlider->data(),
                                       ui->_patchHeightSlider->data());
    model.setFeedraTestChartInfo(layout);
}

// --- Files

void DefinePatchChartView::onImportButtonPressed(eWorkflowStep step) {
    // Without a reference chart workflow the button has no effect here.
    if (MeasureReferenceChartWorkflow* const workflow = WorkFlow::getMeasureReferenceChartInstance()) {
        workflow->onImportButtonPressed(step);
        emit sgUpdateDeviceView();
    }
}

// Takes .cmxf and .rmxf files in upper or lower case and ignores others silently. Each step that
// fails or is declined leaves the lambda early, so the signals go out only for a chart that was
// loaded.
void DefinePatchChartView::onDefineChartDropped(const QString& path) {
    MeasurePrintChartWorkflow* const workflow = WorkFlow::getMeasurePrintChartInstance();
    const bool isPlain = path.endsWith(QLatin1String(".cmxf"), Qt::CaseInsensitive);
    if (!workflow || (!isPlain && !path.endsWith(QLatin1String(".rmxf"), Qt::CaseInsensitive)))
        return;
    guarded([&] {
        // Asked before loading, while the present readings are still there to be saved.
        if (!mayLoseUnsavedWork())
            return false;
        if (!whileWaiting([&] { return workflow->loadDefineChart(path); }))
            return false;
        const TestChartColorSpace space = ActiveWorkflow::colorSpace;
        QString folder = isPlain ? WorkspaceUtilities::getMeasureChartMeasurementPath(space)
                                 : WorkspaceUtilities::getMeasureReferenceMeasurementPath(space);
        // True for a .cmxf in the measure chart workflow and for a .rmxf in another one. A .cmxf
        // dropped in the reference workflow is still loaded, but no copy into the assets is
        // offered.
        const bool isOfThisWorkflow = isPlain == (ActiveWorkflow::type == WorkflowType_MeasureChart);
        if (isOfThisWorkflow && WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
            emit sgRebuildAssetView(ActiveWorkflow::type);
        emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, false);
        emit sgUpdateDeviceView();
        onUpdateView();
        return true;
    });
}

#include "moc_DefinePatchChartView.cpp"
