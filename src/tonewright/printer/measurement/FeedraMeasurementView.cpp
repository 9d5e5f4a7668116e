/*
 * Measures charts on the Feedra by answering the steps its controller reports. startPage sets the
 * controller going, deviceControllerDidChangeStep gives each step what it needs to go on, and the
 * readings are added to the patches until the page is done. With the bar code in use, the prescan
 * first settles which chart and page lie in the device. The chart's measurementMode is the shared
 * record of the lights to use. _keepMessage carries an error text over the return to Step_Online,
 * which would otherwise replace it.
 */
#include "printer/measurement/FeedraMeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/MeasuredColorValue.h"
#include "foundation/Logger.h"
#include "instruments/DeviceStatusControls.h"
#include "patches/PatchGridScene.h"
#include "printer/measurement/DeviceInstructions.h"
#include "printer/measurement/MeasurementModel.h"
#include "ui_MeasurementForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/ChromaforgeDialog.h"
#include "widgets/PageFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkFlow.h"

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

namespace {

// Only the first representation is asked for its light. An unknown light becomes Unset, which the
// receiver treats as a failed reading.
eIlluminationMode conditionOf(const Measurement& reading) {
    const std::string light = reading.representationAtIndex(0).attributeForKey(DeviceAttributeIllumination);
    return light == DeviceIlluminationM0   ? IlluminationMode_M0
           : light == DeviceIlluminationM1 ? IlluminationMode_M1
           : light == DeviceIlluminationM2 ? IlluminationMode_M2
                                           : IlluminationMode_Unset;
}

void logFeedratestChartInfo(const FeedraDeviceController::FeedraParameters& chart) {
    // QVariant lets flags, counts and lengths already turned to text share one list.
    const std::pair<const char*, QVariant> lines[] = {
        {"barcodeOnChart        ", chart.useBarCode},
        {"scanningIncludingUV   ", chart.multiPass},
        {"ChartSizeX           ", QString::number(chart.chartWidth)},
        {"DistToFirstField  ", QString::number(chart.distanceToFirstField)},
        {"DistToFirstLineY ", QString::number(chart.distanceToFirstLine)},
        {"DistToLargeBar    ", QString::number(chart.distanceToLargeBar)},
        {"LargeBarSizeX        ", QString::number(chart.largeBarWidth)},
        {"LargeBarSizeY        ", QString::number(chart.largeBarHeight)},
        {"MarkerDistance        ", QString::number(chart.markerDistance)},
        {"NumberOfColumns       ", chart.numberOfColumns},
        {"NumberOfRows          ", chart.numberOfRows},
        {"PatchSizeX           ", QString::number(chart.patchWidth)},
        {"PatchSizeY           ", QString::number(chart.patchHeight)},
    };
    QString text = QStringLiteral("Feedra testchart info: \n");
    for (const auto& [key, value] : lines)
        text += QStringLiteral("%1\t: %2 \n").arg(QLatin1String(key), value.toString());
    Logger::measurement().message(text);
}

} // namespace

FeedraMeasurementView::FeedraMeasurementView(const TestChartInfo& printerChart)
    : AutomaticMeasurementView(new FeedraDeviceStatusControl(printerChart), new PatchGridScene,
                               new FeedraInstructions) {
    ui->singleScan->setText(tr("Single scan (M2)"));
    ui->spotMode->hide();
    ui->dualSpotMode->hide();
    showLowResolution(false);
    showAveraging(false);
    // clicked, unlike toggled, isn't emitted by setChecked, so the setChecked in onUpdateView
    // doesn't come back here.
    connect(ui->barcodeCheckBox, &QCheckBox::clicked, this, [this](bool on) {
        model().setUseBarcodeToIdentifyTestChart(on);
        onUpdateView();
    });
}

// Looked up at each call; null when the shared controller is absent or of another kind.
FeedraDeviceController* FeedraMeasurementView::controller() const {
    return dynamic_cast<FeedraDeviceController*>(DeviceController::sharedDeviceControllerWithName(DeviceFeedra));
}

// The cast holds because the constructor hands the base class a FeedraDeviceStatusControl.
FeedraDeviceStatusControl& FeedraMeasurementView::status() const {
    return static_cast<FeedraDeviceStatusControl&>(*_status);
}

// --- The controls

void FeedraMeasurementView::initUI() {
    const eWorkflowType type = ActiveWorkflow::type;
    const bool isOBC = type == WorkflowType_PrinterProfileOBC;
    const bool isLinearization = type == WorkflowType_PrinterProfileLinearization;
    ui->singleScan->setVisible(!isOBC);
    ui->dualScan->setVisible(!isLinearization);
    // These two workflows leave one scan choice visible, so the mode is set to match it; a mode
    // left by another chart couldn't be changed by hand.
    if (isOBC || isLinearization)
        chart().measurementMode = isOBC ? MeasurementMode_DualScan : MeasurementMode_SingleScan;

    const bool hasBarcode = type != WorkflowType_PrinterProfileEasy && !WorkFlow::getMeasurePrintChartInstance();
    showBarcode(hasBarcode);
    // Switched off along with its box, or a setting from another workflow would stay on with no
    // way to clear it here.
    if (!hasBarcode)
        model().setUseBarcodeToIdentifyTestChart(false);
    _keepMessage = false;
}

void FeedraMeasurementView::onUpdateView() {
    AutomaticMeasurementView::onUpdateView();
    ui->barcodeCheckBox->setChecked(model().getUseBarcodeToIdentifyTestChart());
    status().setUseBarCode(model().getUseBarcodeToIdentifyTestChart());
    // This also turns spot modes into scanning ones: DualSpot becomes DualScan, and whatever isn't
    // dual becomes SingleScan.
    handleDeviceMeasurementMode(isDual() ? MeasurementMode_DualScan : MeasurementMode_SingleScan);
}

// A chart that was meant for spots is scanned under the same lights.
bool FeedraMeasurementView::isDual() {
    return chart().measurementMode == MeasurementMode_DualScan || chart().measurementMode == MeasurementMode_DualSpot;
}

// Keeps the chart, the buttons and the status control in step; setting only one of them would let
// them disagree about the lights.
void FeedraMeasurementView::handleDeviceMeasurementMode(eMeasurementMode mode) {
    chart().measurementMode = mode;
    updateMeasurementModeUI(mode);
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileOBC)
        status().setOBCMeasurementMode();
    else
        status().setMeasurementMode(mode);
}

// --- Steps

bool FeedraMeasurementView::findsPageItself() const {
    return model().getUseBarcodeToIdentifyTestChart();
}

// The first row pair is selected before the controller starts, because Step_MeasureRows builds its
// message from the selection. A message kept from the last run is dropped, so it can't cover the
// outcome of this one.
void FeedraMeasurementView::startPage() {
    _keepMessage = false;
    _scene->setPatchSelectionMode(PatchGridScene::SelectRowPairs);
    _scene->selectFirstItem();
    showMessage(tr("Analyzing test chart...."));
    controller()->restart();
    controller()->runNextStep();
}

// Some steps are answered with a call that moves the controller on, others only with a message.
// Step_ReaderReady goes on by way of deviceControllerDidChangeMode, and the prescan by way of
// deviceControllerDidFinishPrescan.
void FeedraMeasurementView::deviceControllerDidChangeStep(Controller* sender, int step) {
    switch (step) {
    case Step_Offline:
        _keepMessage = false;
        return deviceBecameOffline();
    case Step_Online:
        deviceBecameOnline();
        handleDeviceMeasurementMode(chart().measurementMode);
        // Whether M1 can be measured depends on the device, so the label is set when one comes
        // online.
        ui->dualScan->setText(controller()->hasM1() ? tr("Dual scan (M0,M1,M2 and OBC)")
                                                    : tr("Dual scan (M0,M2 and OBC)"));
        // exchange reads the flag and clears it, so a kept message survives exactly one arrival
        // here.
        if (!std::exchange(_keepMessage, false))
            showMessage(model().isDoneMeasuringColors() && !_hasBrokenOff
                            ? completedMessage()
                            : tr("Please press \"Measure\" to begin measuring"));
        return;
    case Step_ReaderInsertChart:
        return showMessage(tr("Please insert test chart paper in device to start measurement"));
    case Step_ReaderDescribeChart:
        return controller()->setTargetAttributes(createFeedraParams());
    case Step_ReaderPrescan:
        showMessage(tr("Analyzing test chart...."));
        return controller()->prescan();
    case Step_ReaderReady:
        return sender->setMode(isDual() ? DeviceModeScanningReflectanceDual : DeviceModeScanningReflectance);
    case Step_MeasureRows:
        updateMessageForNextItem();
        ui->cancelButton->setEnabled(true);
        return sender->measure();
    case Step_ReaderCancelled:
        _scene->unSelectItem();
        return sender->runNextStep();
    case Step_ReaderMeasured: {
        // measurementCompleted turns the page if another is due. The same number afterwards,
        // together with true, means the run is closed, and only then does the word on brighteners
        // come, after a dual scan.
        const int page = currentPageNumber();
        if (measurementCompleted() && currentPageNumber() == page && isDual())
            tellIfNoBrighteners();
        return;
    }
    default:
        return;
    }
}

QString FeedraMeasurementView::pageRequest() const {
    return tr("Please insert page %1 into device and press \"Measure\" to continue...");
}

// Answers the setMode call made at Step_ReaderReady; a change of mode at another step must not
// push the controller on.
void FeedraMeasurementView::deviceControllerDidChangeMode(Controller* sender, const std::string&) {
    if (sender->currentStep() == Step_ReaderReady)
        sender->runNextStep();
}

// The flag is set before the cancelling, since that can bring the controller back to Step_Online,
// where the flag is looked at.
void FeedraMeasurementView::giveUp(const QString& reason) {
    showMessage(reason);
    _keepMessage = true;
    controller()->cancelMeasure();
}

// --- Which chart it is

FeedraDeviceController::FeedraParameters FeedraMeasurementView::createFeedraParams() {
    FeedraDeviceController::FeedraParameters parameters;
    parameters.multiPass = isDual();
    parameters.useBarCode = model().getUseBarcodeToIdentifyTestChart();
    // With a bar code the layout isn't filled in; only the two flags above are set.
    if (parameters.useBarCode)
        return parameters;
    if (FeedraTestChartInfo layout; model().getFeedraTestChartInfo(layout)) {
        parameters = layout;
        logFeedratestChartInfo(parameters);
    } else {
        Logger::measurement().fail(QStringLiteral("Unable to get Feedra testchart info."));
    }
    return parameters;
}

// The bar code holds the page's number, a blank, and the chart's name.
void FeedraMeasurementView::deviceControllerDidFinishPrescan(Controller* sender) {
    if (!model().getUseBarcodeToIdentifyTestChart())
        return sender->runNextStep();
    const QString code = QString::fromStdString(controller()->barcodeChartName());
    const QString name = code.mid(code.indexOf(' ') + 1);
    QFileInfo file = model().findReferenceTestChartFile(name);
    if (!file.exists()) {
        const QString notFound =
            tr("File not found: '%1'. Make sure you have saved the test chart you are trying to read.").arg(name);
        showMessage(notFound);
        if (shouldLocateChart(name))
            file.setFile(PageFiles::askToOpen(this, tr("Find Reference"), model().testChartFolder(),
                                              tr("Test Chart Reference Files (*%1)").arg(".txf")));
        if (sender->currentStep() != Step_ReaderPrescan) // it went while the user was asked
            return;
        // Also reached when the user didn't want to search, as file then still holds the path that
        // doesn't exist.
        if (!file.exists())
            return giveUp(notFound);
    }
    if (!model().isChartAlreadyLoaded(file)) { // that one takes the place of this one's readings
        const bool mayReplace = mayLoseUnsavedWork();
        // The step is checked before the answer is used, so that giveUp doesn't cancel a run that
        // has already ended.
        if (sender->currentStep() != Step_ReaderPrescan)
            return;
        if (!mayReplace)
            return giveUp(tr("The sheet belongs to another test chart: '%1'.").arg(file.completeBaseName()));
    }
    measureChart(file, code.section(' ', 0, 0).toInt());
}

bool FeedraMeasurementView::shouldLocateChart(const QString& name) {
    ChromaforgeDialog box(
        tr("The reference file for the test chart %1 could not be found in the test chart folder.").arg(name),
        tr("Please locate the reference file in your file system.") +
            tr(" Without the corresponding reference file the measurement of this test chart is not possible."),
        window(), QMessageBox::NoButton);
    box.addButton(tr("Cancel"), QMessageBox::RejectRole);
    const QPushButton* const locate = box.addButton(tr("Locate Reference"), QMessageBox::ActionRole);
    box.exec();
    // Closing the box in another way than by the locate button counts as no.
    return box.clickedButton() == locate;
}

// Expects the controller to be waiting at Step_ReaderPrescan. Each way out either lets it go on,
// gives the run up with a message, or leaves it alone because it has moved on by itself.
void FeedraMeasurementView::measureChart(const QFileInfo& file, int page) {
    const auto refuse = [&] {
        giveUp(tr("Test chart '%1' could not be loaded. Recreate and save the test chart and try again.")
                   .arg(file.completeBaseName()));
    };
    if (!model().isChartAlreadyLoaded(file)) {
        // Loading replaces the chart's data, so the lights the user chose are remembered and put
        // back afterwards.
        const eMeasurementMode chosen = chart().measurementMode;
        if (!model().loadTestChartFile(file))
            return refuse();
        handleDeviceMeasurementMode(chosen);
        emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, false);
    }
    // A chart that was laid out anew after printing has its patches elsewhere than the sheet.
    if (page < 1 || page > chart().getPrintablePageCount() ||
        controller()->numberOfRowsInTarget() != chart().getNumberRows() ||
        controller()->numberOfColumnsInTarget() != chart().getNumberColumns())
        return refuse();
    // mayReadPage takes no page number, so the page from the bar code has to be the current one
    // before it is asked.
    jumpToPageNumber(page);
    const bool mayRead = mayReadPage();
    if (controller()->currentStep() != Step_ReaderPrescan) // it went while the user was asked
        return;
    if (!mayRead)
        return giveUp(tr("Please press \"Measure\" to begin measuring"));
    controller()->runNextStep();
}

// --- The rows

void FeedraMeasurementView::updateMessageForNextItem() {
    // On a page of 5 rows, row 3 is announced as "rows 3 and 4", while row 5 has no partner and is
    // named alone.
    const int row = _scene->rowSelectedIndex();
    const int page = currentPageNumber();
    showMessage(row < chart().numberRowsForPage(page)
                    ? tr("Measuring rows %1 and %2 on page %3").arg(row).arg(row + 1).arg(page)
                    : tr("Measuring row %1 on page %2").arg(row).arg(page));
}

void FeedraMeasurementView::deviceControllerDidReceiveMeasurement(Controller* sender, const Readings& readings) {
    // Readings that arrive after the measuring step has ended are dropped.
    if (sender->currentStep() != Step_MeasureRows)
        return;
    // A wish to stop takes effect here: these readings are discarded, and the flag is cleared so
    // that it can't stop the next run.
    if (std::exchange(_stopRequested, false))
        return controller()->cancelMeasure();
    // Each pass adds its light to what the patch has.
    for (const auto& [patch, reading] : findPatches(readings)) {
        // The unique_ptr frees a value that fails; release passes a good one to the patch. One bad
        // reading gives up the page, but patches earlier in the loop keep what they were given.
        auto value = std::make_unique<YKCT::MeasuredColorValue>(conditionOf(reading), nullptr);
        if (value->measurementCondition() == IlluminationMode_Unset || !value->addColorValues(reading))
            return giveUp(decodeError(0));
        patch->addMeasuredColor(value.release());
    }
    // The selection moves first, so that the message names the rows to come and not those just
    // read.
    updateViewAndSelectNextItem();
    updateMessageForNextItem();
}

// --- Errors

QString FeedraMeasurementView::decodeError(int code) const {
    // Code 0 is also what this view itself passes for readings it can't use. Code 43 gets its text
    // from the way the chart was to be recognised; the rest is left to the base class.
    constexpr int MarksNotFound = 43;
    if (code == 0)
        return tr("Internal device error. Could not measure selected row");
    if (code != MarksNotFound)
        return AutomaticMeasurementView::decodeError(code);
    return model().getUseBarcodeToIdentifyTestChart()
               ? tr("Unable to identify the barcode for this chart, please ensure that a barcode is printed on the "
                    "sheet and try again.")
               : tr("Unable to read the chart. Please make sure the target matches the specified test chart and try "
                    "again.");
}

// Unlike giveUp this doesn't cancel anything; it frees the controls and keeps the text for the
// next Step_Online. If that step doesn't come, going offline or starting a page clears the flag.
void FeedraMeasurementView::deviceControllerDidReceiveError(Controller*, int code) {
    showMessage(decodeError(code));
    _keepMessage = true;
    updateUI(false);
}

#include "moc_FeedraMeasurementView.cpp"
