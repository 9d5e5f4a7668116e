/*
 * Leads the user through measuring a printed chart on the scanning table and stores what the table
 * reads. The controller reports each step to deviceControllerDidChangeStep, which either does the
 * work and asks for the next step or shows a message and waits for the user. Three corners are
 * recorded and checked first, and then the readings arrive row by row and go into the patches. A
 * row that can't be stored, or whose colours lie far from the expected ones, can stop the page.
 * Dialogs keep the event loop running, so table events can arrive while the user is being asked,
 * and `_isAsking` and `_stopRequested` carry the outcome across such nested calls.
 */
#include "printer/measurement/GantrelMeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "instruments/DeviceStatusControls.h"
#include "patches/GantrelPatchGridScene.h"
#include "printer/measurement/DeviceInstructions.h"
#include "printer/measurement/MeasurementModel.h"
#include "ui_MeasurementForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/ChromaforgeDialog.h"
#include "workflow/WorkFlow.h"

#include <QScopedValueRollback>
#include <QTimer>

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

namespace {

// Runs the box with two buttons of its own; whether the second was pressed.
bool isAccepted(ChromaforgeDialog&& box, const QString& reject, const QString& accept) {
    // With one button in the reject role, Qt treats Escape or closing the box as a press of that
    // button, so the answer is then false.
    box.addButton(reject, QMessageBox::RejectRole);
    const QPushButton* const accepting = box.addButton(accept, QMessageBox::AcceptRole);
    box.exec();
    return box.clickedButton() == accepting;
}

} // namespace

// The kinds of status control and scene created here are what the static casts in scene() and
// deviceControllerDidChangeAttributes() rely on. Change them together.
GantrelMeasurementView::GantrelMeasurementView()
    : AutomaticMeasurementView(new GantrelDeviceStatusControl, new GantrelPatchGridScene, new GantrelInstructions) {
    showBarcode(false);
    ui->numberOfMeasurementPerPatch->setLowerLimit(1);
    ui->numberOfMeasurementPerPatch->setUpperLimit(5);
    connect(ui->numberOfMeasurementPerPatch, &RowanStyleSliderWidget::dataChanged, this,
            [](float count) { chart().measurementPerPatch = int(count); });
    // `clicked` comes from the user alone, not from setChecked(), so onUpdateView() can set the
    // box without writing back into the chart.
    connect(ui->lowResolutionTestChartCheckBox, &QCheckBox::clicked, this,
            [](bool on) { chart().lowTestChartResolution = on; });
}

GantrelDeviceController* GantrelMeasurementView::controller() const {
    // The controller is shared and looked up by name on each call. The cast gives null if what is
    // found under that name is of another kind.
    return dynamic_cast<GantrelDeviceController*>(DeviceController::sharedDeviceControllerWithName(DeviceGantrel));
}

GantrelPatchGridScene& GantrelMeasurementView::scene() const {
    return static_cast<GantrelPatchGridScene&>(*_scene);
}

// --- The controls

void GantrelMeasurementView::initUI() {
    // The choice of modes is hidden in the easy workflow and for charts made for the compatibility
    // device.
    const bool isEasy = ActiveWorkflow::type == WorkflowType_PrinterProfileEasy;
    const bool hasModes = !isEasy && chart().getMeasurementDevice() != MeasurementDevice_GantrelCompatibility;
    ui->MModeWidget->setVisible(hasModes);
    ui->dualSpotMode->hide();
    ui->dualScan->hide();
    if (isEasy)
        chart().lowTestChartResolution = false;
    // Single spot survives only where the user can choose a mode. Anything else, such as a dual
    // scan from a loaded chart, becomes a single scan, because this table's page hides the dual
    // modes.
    if (!hasModes || chart().measurementMode != MeasurementMode_SingleSpot)
        chart().measurementMode = MeasurementMode_SingleScan;
}

void GantrelMeasurementView::chartWasLoaded() {
    // A loaded chart can bring a mode that this page doesn't offer, so the mode is put right
    // before the base class goes on. The call is virtual, so the second generation applies its own
    // rules here.
    initUI();
    AutomaticMeasurementView::chartWasLoaded();
}

void GantrelMeasurementView::onUpdateView() {
    AutomaticMeasurementView::onUpdateView();
    // Running the mode through the handler again also corrects the number of measurements for each
    // patch, not just the buttons.
    handleDeviceMeasurementMode(chart().measurementMode);
    ui->lowResolutionTestChartCheckBox->setChecked(chart().lowTestChartResolution);
}

// With no measurements for each patch the table scans; charts of its predecessor can only be read in spots.
void GantrelMeasurementView::handleDeviceMeasurementMode(eMeasurementMode mode) {
    const bool isSpot = mode == MeasurementMode_SingleSpot || mode == MeasurementMode_DualSpot;
    int& perPatch = chart().measurementPerPatch;
    // In a spot mode 0 becomes 1 and 3 stays 3. In a scan mode the comparison itself is the
    // number: 1 for a compatibility chart, otherwise 0. The result later goes to the table with
    // the target info.
    perPatch =
        isSpot ? std::max(perPatch, 1) : chart().getMeasurementDevice() == MeasurementDevice_GantrelCompatibility;
    chart().measurementMode = mode;
    updateMeasurementModeUI(mode);
    ui->numberOfMeasurementPerPatch->setData(float(perPatch));
    showAveraging(isSpot);
    showLowResolution(!isSpot && ActiveWorkflow::type != WorkflowType_PrinterProfileEasy);
}

// --- Steps

void GantrelMeasurementView::startPage() {
    showMessage(tr("Initializing device. Please wait..."));
    _scene->setPatchSelectionMode(PatchGridScene::SelectRows);
    _scene->unSelectItem();
    // The controller goes back to its beginning before it is asked to move on, so this serves a
    // first page as well as another try after badly placed corners.
    controller()->restart();
    controller()->runNextStep();
}

// Steps that need nothing from the user end in runNextStep(), or the sequence would stand still.
// Corner steps just show where the arm should go, since the button on the instrument records the
// position.
void GantrelMeasurementView::deviceControllerDidChangeStep(Controller* sender, int step) {
    switch (step) {
    case Step_Offline:
        scene().hideArmPosition();
        return deviceBecameOffline();
    case Step_Online:
        nameSingleModes(controller()->hasUVCutFilter());
        showMessage(tr("Press \"Measure\" to begin measuring. The Gantrel will calibrate automatically."));
        return deviceBecameOnline();
    case Step_CalibrationNeeded:
        // The sequence goes on from deviceControllerDidFinishCalibration(), once the calibration
        // has ended with code 0.
        return sender->calibrate();
    case Step_TableSpotMode:
        // Spot mode is set in a step of its own. The mode for reading the rows follows at
        // Step_TableScanMode, through the virtual setScanningMode().
        sender->setMode(DeviceModeSingleReflectance);
        return sender->runNextStep();
    case Step_TableTargetInfo:
        return controller()->setTargetInfo(chart().numberRowsForPage(currentPageNumber()),
                                           chart().numberColumnsForPage(currentPageNumber()),
                                           chart().lowTestChartResolution, chart().measurementPerPatch, 0);
    case Step_TableCorner1:
    case Step_TableCorner2:
    case Step_TableCorner3:
        return showCorner(step);
    case Step_TableScanMode:
        setScanningMode();
        return sender->runNextStep();
    case Step_MeasureRows:
        return checkCorners();
    case Step_TableMeasured:
        // While the question about the page is open, the end of the table must not complete the
        // page. deviceControllerDidReceiveMeasurement() looks at the current step again after the
        // answer and completes or cancels then.
        return _isAsking ? void() : void(measurementCompleted());
    case Step_TableCancelled:
        return cancelCompleted();
    case Step_Error:
        return _status->deviceBecameReady(sender);
    default:
        return;
    }
}

void GantrelMeasurementView::setScanningMode() {
    controller()->setMode(DeviceModeScanningReflectance);
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileEasy)
        controller()->setRecognitionMode(DeviceGantrelAttributePatchRecognitionBasic);
}

eIlluminationMode GantrelMeasurementView::singleLight() const {
    // M2 is the measuring condition with ultraviolet cut out, so the filter in the instrument
    // decides which light a single reading stands for.
    return controller()->hasUVCutFilter() ? IlluminationMode_M2 : IlluminationMode_M0;
}

QString GantrelMeasurementView::pageRequest() const {
    // The text goes out with %1 still in it; the page number is not filled in here.
    return tr("Please place page %1 on the Gantrel table and press \"Measure\" to continue...");
}

void GantrelMeasurementView::cancelCompleted() {
    // The next attempt may ask about the page again. Without this, a wrong sheet would pass
    // unquestioned after the first cancelled one.
    _pageCheckAsked = false;
    scene().hideArmPosition();
    _scene->unSelectItem();
    controller()->runNextStep();
}

// --- The corners

void GantrelMeasurementView::showCorner(int step) {
    // The positions run top left, bottom left, bottom right, so the two sides of the chart meet at
    // position 2. The last branch can serve position 3 without a test because the caller passes
    // corner steps alone.
    if (step == Step_TableCorner1) {
        scene().showArmPosition1();
        showMessage(tr("Set position 1: Move the arm of the Gantrel and place the crosshair over the center of the "
                       "patch located at the TOP LEFT of the test chart. To record the patch position, click the "
                       "measurement button on the z5."));
    } else if (step == Step_TableCorner2) {
        scene().showArmPosition2();
        showMessage(tr("Set position 2: Move the arm of the Gantrel and place the crosshair over the center of the "
                       "patch located at the BOTTOM LEFT of the test chart. To record the patch position, click the "
                       "measurement button on the z5."));
    } else {
        scene().showArmPosition3();
        showMessage(tr("Set position 3: Move the arm of the Gantrel and place the crosshair over the center of the "
                       "patch located at the BOTTOM RIGHT of the test chart. To record the patch position, click the "
                       "measurement button on the z5."));
    }
}

void GantrelMeasurementView::checkCorners() {
    Controller::DeviceDimensionError error{};
    const bool fits = controller()->pointsFormRectangle(chart().getPatchSizeWidthValue(),
                                                        chart().getPatchSizeHeightValue(), ActiveWorkflow::type, error);
    // The question depends on the check: corners that fit are offered for confirmation, others for
    // another try. Both calls wait in a dialog, and the state of the table may have changed by the
    // time they return.
    const bool isRefused = fits ? shouldStartOver() : shouldTryAgain(error);
    if (!isMeasuring()) // the table went or failed while the user was asked
        return;
    if (!isRefused)
        return startToMeasure();
    // Refusing good corners cancels the positioning and moves the controller on, while refusing
    // bad ones restarts the whole page.
    if (fits) {
        controller()->cancelPositioning();
        cancelCompleted();
    } else {
        startPage();
    }
}

bool GantrelMeasurementView::shouldStartOver() {
    // The accepting button is "Read all Patches", so the result is inverted. Closing the box
    // counts as starting over.
    return !isAccepted(ChromaforgeDialog(QMessageBox::Information, tr("Gantrel info"),
                                         tr("The corner patches have been located."), window(), QMessageBox::NoButton,
                                         tr("If the corner patch locations are correct, click 'Read All Patches' to "
                                            "begin measuring, or 'Start Over' to relocate the target.")),
                       tr("Start Over"), tr("Read all Patches"));
}

bool GantrelMeasurementView::shouldTryAgain(Controller::DeviceDimensionError error) {
    const QString reason =
        error == Controller::DimensionError_NoRightAngle
            ? tr("Error detecting the corner positions of the test chart. Please make sure that the cross hairs on the "
                 "Gantrel arm are positioned correctly on the corner patches.")
            : tr("Test chart appears to have incorrect dimensions. It may be in the wrong orientation.");
    // Here the accepting button is "Try again". Any other way out of the box means going on with
    // the corners as they are.
    return isAccepted(
        ChromaforgeDialog(tr("Incorrect corner point selection"), reason, window(), QMessageBox::NoButton),
        tr("Continue anyway"), tr("Try again"));
}

// --- The rows

void GantrelMeasurementView::startToMeasure() {
    scene().hideArmPosition();
    // The first row is selected before the message is made, because the message names the current
    // row. The receiving method keeps the same order when it moves to the next row.
    _scene->selectFirstItem();
    updateMessageForNextItem();
    ui->cancelButton->setEnabled(true);
    controller()->measure();
}

void GantrelMeasurementView::updateMessageForNextItem() {
    showMessage(tr("Measuring row %1 on page %2").arg(currentRowNumber()).arg(currentPageNumber()));
}

// Between a reading and what its inks usually give; negative when it can't be told.
double GantrelMeasurementView::getDeltaETargetToMeasurement(const YKCT::Patch& patch) {
    // The target colour is turned into an estimated Lab value and compared with the patch's first
    // measured colour by the 1976 formula. The patch must therefore hold its reading already.
    const YKCT::ColorValue* const target = printedTarget(patch, chart().colorSpace);
    if (target && target->coordinates().size() > 4)
        return 0; // nothing is usual for extra inks
    YKCT::LabColorValue expected, measured;
    YKCT::MeasuredColorValue* reading = nullptr;
    // The order of the conditions matters: the target is tested before its coordinates are used,
    // and `reading` is filled in before it is converted. If one of them fails, the answer is -1,
    // which the caller treats as a failure.
    const bool isKnown = target &&
                         RefraxSDKWrapper::convertTargetColorToEstimatedLab(target->coordinates(), expected) &&
                         patch.measuredColorByIndex(0, reading) && reading->convertToDefaultLab(measured);
    return isKnown ? expected.deltaE(DeltaEType_1976, &measured) : -1;
}

GantrelMeasurementView::RowResult GantrelMeasurementView::processMeasurementsReceived(const Readings& readings) {
    const auto failed = [](const char* what) {
        Logger::measurement().fail(QStringLiteral("GantrelMeasurementView::processMeasurementsReceived. ") + what);
        return RowResult::Failed;
    };
    // The row is judged by its sum, so a few patches that are far off don't condemn it by
    // themselves. A failure returns at once, and patches handled before it keep their new colours.
    double sum = 0;
    for (auto& [patch, reading] : findPatches(readings)) {
        YKCT::MeasuredColor color;
        if (!color.setMeasuredColorValues(reading))
            return failed("Error converting YKD Measurements");
        if (!patch->setMeasuredColor(color))
            return failed("Error Adding MeasureColor into patch");
        // This has to follow setMeasuredColor(), since the difference is taken from the colour
        // stored in the patch. Where the model shows measured colours only, there is nothing to
        // compare with and each patch counts as 0.
        const double difference = model().showsMeasuredColorsOnly() ? 0 : getDeltaETargetToMeasurement(*patch);
        if (difference < 0)
            return failed("Error calling getTarget2MeasurementDeltaE()");
        sum += difference;
    }
    // The limit is an average for each reading. A CMYK row of 20 readings may sum to 800: exactly
    // 800 is still stored, 801 means other colours. In other colour spaces the same row may reach
    // 1000. No readings at all give Stored.
    const double limit = chart().colorSpace == TestChartColorSpace_CMYK ? 40 : 50;
    return sum > limit * double(readings.size()) ? RowResult::OtherColors : RowResult::Stored;
}

bool GantrelMeasurementView::checkCorrectTargetPage() {
    // The user is asked once, and later rows with other colours pass until cancelCompleted()
    // clears the flag. The flag is set before the dialog opens, so a row that arrives meanwhile
    // doesn't open a second one.
    if (std::exchange(_pageCheckAsked, true))
        return true;
    // The flag falls back to false on return, so the row that raised the question can then act on
    // the answer.
    const QScopedValueRollback asking(_isAsking, true);
    return isCorrectPage();
}

void GantrelMeasurementView::deviceControllerDidReceiveMeasurement(Controller* sender, const Readings& readings) {
    const RowResult result = processMeasurementsReceived(readings);
    // The view moves on to the next row even if this one failed.
    updateViewAndSelectNextItem();
    if (!_stopRequested)
        updateMessageForNextItem();
    if (result == RowResult::Failed) {
        constexpr int UnknownError = 14;
        onShowErrorDialog(decodeError(UnknownError));
    }
    // A failed row stops the page without a question. For other colours the user decides, and the
    // question is skipped by the short circuit for rows that were stored.
    if (result == RowResult::Failed || (result == RowResult::OtherColors && !checkCorrectTargetPage()))
        _stopRequested = true;
    if (_isAsking)
        return; // the row that the question is about decides

    // If the table has finished by now, there is nothing left to cancel on it, so the page is
    // closed directly. If it is still reading rows, it is told to stop, and Step_TableCancelled
    // brings the call to cancelCompleted(). Otherwise the next row follows by itself.
    if (sender->currentStep() == Step_TableMeasured)
        _stopRequested ? cancelCompleted() : void(measurementCompleted());
    else if (_stopRequested && sender->currentStep() == Step_MeasureRows)
        controller()->cancelMeasure();
}

// --- What else the table tells

// Not at once: the controller has more to say about the error first.
void GantrelMeasurementView::onShowErrorDialog(const QString& text) {
    // A zero timer runs on the next pass of the event loop. With `this` as its context it is
    // dropped if the view is destroyed first, and the text is held by copy.
    QTimer::singleShot(0, this, [text] { WorkFlow::msgInfo(text); });
}

void GantrelMeasurementView::deviceControllerDidReceiveError(Controller* sender, int code) {
    // The status control hears of errors during calibration or launch; the message and the dialog
    // appear for others too.
    if (sender->currentStep() == Step_CalibrationNeeded || sender->lastLaunchErrorCode())
        _status->deviceErrorOcurred(sender, code);
    constexpr int UnknownError = 14;
    // A code of 0 names no error, so it is shown as the unknown one.
    const QString text = decodeError(code ? code : UnknownError);
    showMessage(text);
    onShowErrorDialog(text);
    scene().hideArmPosition();
    updateUI(false);
}

void GantrelMeasurementView::deviceControllerDidBeginCalibration(Controller* sender) {
    _status->deviceBeginCalibration(sender);
}

void GantrelMeasurementView::deviceControllerDidFinishCalibration(Controller* sender, bool, int code) {
    _status->deviceFinishCalibration(sender, code);
    // The step is checked because a calibration can also end at another point of the sequence, and
    // that one must not push the table forward.
    if (code == 0 && sender->currentStep() == Step_CalibrationNeeded)
        sender->runNextStep();
}

void GantrelMeasurementView::deviceControllerDidChangeMode(Controller* sender, const std::string&) {
    _status->deviceDidChangeMode(sender);
}

void GantrelMeasurementView::deviceControllerDidChangeAttributes(Controller* sender, const Attributes& changed) {
    if (changed.contains(DeviceAttributesIlluminationMode))
        static_cast<GantrelDeviceStatusControl*>(_status)->deviceUpdateDeviceInfo(sender);
}

// --- The second generation

void GantrelGen2MeasurementView::initUI() {
    // This replaces the base version without calling it, since that one hides the dual scan and
    // turns dual modes into a single scan.
    const eWorkflowType type = ActiveWorkflow::type;
    const bool isOBC = type == WorkflowType_PrinterProfileOBC;
    const bool hasDualScan = model().controlWedgeType() != ControlWedgeType_JapanColorProofGantrel;
    ui->spotMode->setVisible(!isOBC);
    ui->singleScan->setVisible(!isOBC);
    ui->dualScan->setVisible(hasDualScan);

    // OBC charts are forced to a dual scan and linearization charts to a single one. For the rest,
    // a dual scan falls back to single where the control wedge rules it out, and other modes stay
    // as they were.
    eMeasurementMode& mode = chart().measurementMode;
    if (isOBC)
        mode = MeasurementMode_DualScan;
    else if (type == WorkflowType_PrinterProfileLinearization || (mode == MeasurementMode_DualScan && !hasDualScan))
        mode = MeasurementMode_SingleScan;
}

void GantrelGen2MeasurementView::setScanningMode() {
    const eMeasurementMode mode = chart().measurementMode;
    // Dual spot sets the device mode and leaves the recognition mode alone. Below, a dual scan
    // recognizes patches by position and the remaining modes use the basic way.
    if (mode == MeasurementMode_DualSpot)
        return controller()->setMode(DeviceModeSingleDual);
    const bool isDual = mode == MeasurementMode_DualScan;
    controller()->setMode(isDual ? DeviceModeScanningReflectanceDual : DeviceModeScanningReflectance);
    controller()->setRecognitionMode(isDual ? DeviceGantrelAttributePatchRecognitionPosition
                                            : DeviceGantrelAttributePatchRecognitionBasic);
}

#include "moc_GantrelMeasurementView.cpp"
