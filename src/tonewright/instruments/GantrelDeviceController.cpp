/*
 * Takes a scanning table from coming online through calibration, the spot mode and three chart
 * corners to the scan of the rows. nextStep holds the order, processCurrentStep does what belongs
 * to entering a step, and the handlers of completed commands move on. setTargetInfo supplies rows
 * and columns, the corner readings fill the three positions, pointsFormRectangle checks both
 * against each other, and measure() sends them all to the table. The electrostatic foil is
 * switched on for the first corner and off at the end. Beside this, the firmware is asked for when
 * the table comes online, and an old one brings up a message.
 */
#include "instruments/GantrelDeviceController.h"

#include "binding/DeviceControllerConstants.h"
#include "foundation/MakerSite.h"
#include "vocabulary/WorkflowEnums.h"
#include "widgets/QxtConfirmationMessage.h"

#include <QApplication>

#include <cmath>

namespace CorvaneDevice {

using namespace DeviceControllerConstants;

namespace {

constexpr int NEWEST_OLD_FIRMWARE = 262; // 1.06; the table counts 256 for the first figure

// Lower case matters, because enableElectrostaticFoil compares the answer of the table with "yes".
std::string yesOrNo(bool value) {
    return value ? "yes" : "no";
}

} // namespace

GantrelDeviceController::GantrelDeviceController()
    : DeviceController(DeviceGantrel) {}

// --- What it is and can do

int GantrelDeviceController::getIlluminationMode() const {
    return spectrophotometerIllumination();
}

bool GantrelDeviceController::hasUVCutFilter() const {
    // The attribute is a text in which the name of the filter may stand anywhere.
    return stringAttribute(DeviceAttributesIlluminationMode).find(DeviceAttributesGantrelHasUVcutFilter) !=
           std::string::npos;
}

bool GantrelDeviceController::isGantrelGen2() const {
    const Device* instrument = device();
    return instrument && isSecondGeneration(*instrument);
}

bool GantrelDeviceController::hasUVLed() const {
    return featureByKey(DeviceAttributesSondorHasUVLed);
}

// --- Steps

int GantrelDeviceController::nextStep() const {
    const Device* instrument = device();
    if (!instrument)
        return Step_Offline;
    const bool calibrated = instrument->calibrationStatus() == 1;
    // A table that is already in the spot mode skips the step that would set it.
    const int firstStep = instrument->mode() == DeviceModeSingleReflectance ? Step_TableTargetInfo : Step_TableSpotMode;
    switch (currentStep()) {
    case Step_Online:
        return calibrated ? firstStep : int(Step_CalibrationNeeded);
    case Step_CalibrationNeeded:
        // While the calibration is missing, the sequence goes back and forth between online and
        // this step.
        return calibrated ? firstStep : int(Step_Online);
    case Step_TableSpotMode:
        return Step_TableTargetInfo;
    case Step_TableTargetInfo:
        return Step_TableCorner1;
    case Step_TableCorner1:
        return Step_TableCorner2;
    case Step_TableCorner2:
        return Step_TableCorner3;
    case Step_TableCorner3:
        return Step_TableScanMode;
    case Step_TableScanMode:
        return Step_MeasureRows;
    case Step_MeasureRows:
        return Step_TableMeasured;
    case Step_Cancelling:
        return Step_TableCancelled;
    case Step_Error:
    case Step_TableCancelled:
    case Step_TableMeasured:
        return Step_Online;
    default:
        // No value is returned after this call, so it must not come back.
        nextStepUndefined();
    }
}

void GantrelDeviceController::processCurrentStep() {
    switch (currentStep()) {
    case Step_MeasureRows:
        // Rows are counted anew for each run, and a request to cancel from the last one must not
        // stop this one.
        _currentRow = 0;
        _cancelRequested = false;
        break;
    case Step_TableCorner1:
        // From here the foil stays on over the corners and the scan until one of the two final
        // steps below.
        enableElectrostaticFoil(true);
        break;
    case Step_TableTargetInfo:
        sendHeadToMeasurePosition();
        break;
    case Step_TableCancelled:
    case Step_TableMeasured:
        enableElectrostaticFoil(false);
        break;
    default:
        break;
    }
}

void GantrelDeviceController::cancelPositioning() {
    // Only the step changes. No cancel command is sent, unlike in sendCancelMeasurement.
    setCurrentStep(Step_TableCancelled, false);
}

void GantrelDeviceController::restart() {
    setCurrentStep(Step_Online, false);
}

void GantrelDeviceController::deviceBecameOnline(IDeviceControllerListener* newcomer) {
    announce(Step_Online, newcomer);
    // The answer comes back through processReceiveCommandResponse.
    firmwareVersion();
}

void GantrelDeviceController::deviceCalibrationCommandDidBegin(const Command&) {
    tell(&IDeviceControllerListener::deviceControllerDidBeginCalibration);
}

void GantrelDeviceController::deviceCalibrationCommandCompleted(const Command&, int errorCode) {
    if (errorCode)
        reportError(this, errorCode);
    else
        tell(&IDeviceControllerListener::deviceControllerDidFinishCalibration, true, 0);
}

void GantrelDeviceController::deviceSetModeCommandCompleted(const Command&, int errorCode) {
    reportModeWasSet(errorCode);
}

void GantrelDeviceController::deviceAttributesDidChange(const Attributes& changed) {
    tell(&IDeviceControllerListener::deviceControllerDidChangeAttributes, changed);
}

// --- The chart and its corners

void GantrelDeviceController::setTargetInfo(int rows, int columns, bool lowResolution, int measurementsPerSpot,
                                            int lastRowColumns) {
    // Stored before the attribute is sent, because its answer runs the next step.
    _rows = rows;
    _columns = columns;
    _measurementsPerSpot = measurementsPerSpot;
    _lastRowColumns = lastRowColumns;
    // Sent even if the value is the same as before, since the sequence waits for the answer.
    sendAttribute(DeviceAttributesLowResolutionScan, yesOrNo(lowResolution));
}

double GantrelDeviceController::distance(const Position& first, const Position& second) {
    return std::hypot(double(first.x - second.x), double(first.y - second.y));
}

// Off by less than 3 whole degrees. Corners whose sides are longer than their diagonal have no right angle at all.
bool GantrelDeviceController::isRightAngle(double left, double bottom, double diagonal) {
    constexpr double degrees = 180 / 3.14159;
    if (diagonal <= 0 || left > diagonal || bottom > diagonal)
        return false;
    // In a right-angled triangle the two angles add up to 90 degrees. Sides 300 and 400 with
    // diagonal 500 give 36.9 + 53.1, a difference of 0. With diagonal 520 they give 35.2 + 50.3,
    // which is 4.5 short, cut to 4 and refused. The check above keeps the arguments of asin at 1
    // or less.
    return std::abs(int(90 - (degrees * std::asin(bottom / diagonal) + degrees * std::asin(left / diagonal)))) < 3;
}

bool GantrelDeviceController::isCorrectLength(double left, double bottom, double patchWidth, double patchHeight) const {
    constexpr int tolerance = 20;
    // The cut to whole numbers lets differences just below 21 pass. For 10 rows of height 10, a
    // left side of 120.9 is accepted and one of 121 is not. The gap is counted once for each
    // column.
    return std::abs(int(left - _rows * patchHeight)) <= tolerance &&
           std::abs(int(bottom - (patchWidth + patchGap()) * _columns)) <= tolerance;
}

// Needs all three corners and the numbers from setTargetInfo. The error is written only when the
// result is false.
bool GantrelDeviceController::pointsFormRectangle(double patchWidth, double patchHeight, eWorkflowType type,
                                                  DeviceDimensionError& error) {
    const auto refuse = [&](DeviceDimensionError reason) {
        error = reason;
        setCurrentStep(Step_TableTargetInfo, false); // from there the corners are asked for again
        return false;
    };
    // The top right corner is not measured, so the triangle of the other three has to do.
    const double left = distance(_topLeft, _bottomLeft), bottom = distance(_bottomLeft, _bottomRight);
    if (!isRightAngle(left, bottom, distance(_topLeft, _bottomRight)))
        return refuse(DimensionError_NoRightAngle);

    // Charts from elsewhere can have patches of any size.
    const bool anySize = type == WorkflowType_PrinterQA || type == WorkflowType_MeasureChart ||
                         type == WorkflowType_MeasureReferenceChart;
    // The angle is checked for every chart, the size only where it is known. refuse() runs last
    // and only if both tests before it fail, and it returns false.
    return anySize || isCorrectLength(left, bottom, patchWidth, patchHeight) || refuse(DimensionError_WrongSize);
}

// --- Measuring

void GantrelDeviceController::measure() {
    // All rows are done, and a further command would ask for a row beyond the chart.
    if (_currentRow >= _rows)
        return;
    // The user measures although the corners were refused.
    if (currentStep() == Step_TableTargetInfo)
        setCurrentStep(Step_MeasureRows, false);

    Command command(Command::CommandNamedMeasure);
    command.setFloatArgumentForKey(_topLeft.x, Device1GantrelCmdArgChartTopLeftX);
    command.setFloatArgumentForKey(_topLeft.y, Device1GantrelCmdArgChartTopLeftY);
    command.setFloatArgumentForKey(_bottomLeft.x, Device1GantrelCmdArgChartBotLeftX);
    command.setFloatArgumentForKey(_bottomLeft.y, Device1GantrelCmdArgChartBotLeftY);
    command.setFloatArgumentForKey(_bottomRight.x, Device1GantrelCmdArgChartBotRightX);
    command.setFloatArgumentForKey(_bottomRight.y, Device1GantrelCmdArgChartBotRightY);
    command.setIntArgumentForKey(_rows, Device1GantrelCmdArgChartRows);
    command.setIntArgumentForKey(_columns, Device1GantrelCmdArgChartColumns);
    command.setIntArgumentForKey(_lastRowColumns, Device1GantrelCmdArgChartLastRowColumns);
    // With a count for each spot, every row is a command of its own and has to be named. Otherwise
    // one command stands for the whole chart.
    if (_measurementsPerSpot > 0)
        command.setIntArgumentForKey(_currentRow, Device1GantrelCmdArgChartRowToScan);
    command.setIntArgumentForKey(_measurementsPerSpot, Device1GantrelCmdArgChartSpotMeasureCount);
    sendCommand(command);
}

void GantrelDeviceController::deviceMeasureCommandCompleted(const Command&, const Measurements& measurements,
                                                            int errorCode) {
    // An answer without readings is an error too, even with code 0.
    if (errorCode || measurements.empty())
        return fail(errorCode);
    if (currentStep() == Step_MeasureRows)
        return rowMeasured(measurements);

    // The order is that of the corner steps, which have to be consecutive numbers: the second step
    // gives index 1, the bottom left corner.
    Position* const corners[] = {&_topLeft, &_bottomLeft, &_bottomRight};
    const int corner = currentStep() - Step_TableCorner1;
    // A reading in any other step is no corner and is dropped.
    if (corner < 0 || corner > 2)
        return;
    const MeasurementRep& position = measurements.front().representationAtIndex(0);
    *corners[corner] = {position.floatAttributeForKey("x"), position.floatAttributeForKey("y")};
    runNextStep();
}

void GantrelDeviceController::rowMeasured(const Measurements& measurements) {
    // Counted before the listener is told, so that _currentRow is then the number of finished
    // rows.
    ++_currentRow;
    tell(&IDeviceControllerListener::deviceControllerDidReceiveMeasurement, measurements);
    if (currentStep() != Step_MeasureRows) // the page asked the user, and the table went on meanwhile
        return;
    // The request to cancel goes first, even after the last row. Then comes the end of the chart,
    // and only a run with a count for each spot has to send the command for the next row. In a
    // chart of 8 rows the eighth answer makes _currentRow 8 and ends the scan.
    if (_cancelRequested)
        sendCancelMeasurement();
    else if (_currentRow == _rows)
        runNextStep();
    else if (_measurementsPerSpot > 0)
        measure();
}

void GantrelDeviceController::cancelMeasure() {
    // Only a note. The command goes out from rowMeasured after the row that is under way.
    _cancelRequested = true;
}

void GantrelDeviceController::sendCancelMeasurement() {
    // Set before the command is sent, so that rowMeasured ignores the cancel request and the row
    // count for rows that still arrive.
    setCurrentStep(Step_Cancelling, true);
    sendCommand(Command(Command::CommandNameCancelMeasure));
}

void GantrelDeviceController::deviceCancelCommandCompleted(const Command&) {
    _cancelRequested = false;
    setCurrentStep(Step_TableCancelled, false);
    // Switches the foil off. It goes by the current step, so the step has to be set before.
    processCurrentStep();
    setCurrentStep(Step_TableCancelled, true);
}

// --- Foil and arm

void GantrelDeviceController::sendAttribute(const std::string& key, const std::string& value) {
    sendCommand(Command::setAttribute(key, value));
}

// The foil can only be switched on once its button is.
void GantrelDeviceController::enableElectrostaticFoil(bool on) {
    // With the button still off, only the button is switched here. deviceCustomCommandCompleted
    // sends the command for the foil when the table has confirmed it. Switching off needs no such
    // detour.
    if (on && stringAttribute(DeviceAttributesGantrelEnableElectrostaticFoilButton) != "yes")
        sendAttribute(DeviceAttributesGantrelEnableElectrostaticFoilButton, "yes");
    else
        sendAttribute(DeviceAttributesGantrelEnableElectrostaticFoil, yesOrNo(on));
}

void GantrelDeviceController::sendHeadToMeasurePosition() {
    Command command(DeviceAttributesGantrelSetDevicePosition);
    // The coordinates are passed as text, so these digits go to the command as they stand.
    command.setArgumentForKey("283.299988", "x");
    command.setArgumentForKey("137.199997", "y");
    sendCommand(command);
}

void GantrelDeviceController::deviceCustomCommandCompleted(const Command& command, int errorCode) {
    // Comes before the look at the command, so an error of any custom command ends the sequence.
    if (errorCode)
        return fail(errorCode);
    if (command.name() != Command::CommandNameSetAttribute)
        return;
    const std::string key = command.argumentForKey("key");
    // Second half of enableElectrostaticFoil. The answer for the foil itself has another key and
    // leads to nothing more.
    if (key == DeviceAttributesGantrelEnableElectrostaticFoilButton && command.argumentForKey("value") == "yes")
        sendAttribute(DeviceAttributesGantrelEnableElectrostaticFoil, "yes");
    else if (key == DeviceAttributesLowResolutionScan)
        runNextStep();
}

// --- Firmware

void GantrelDeviceController::firmwareVersion() {
    Command command("GetOption");
    command.setArgumentForKey("Z5T_FirmwareVersion", "key");
    sendDirectly(command);
}

bool GantrelDeviceController::processReceiveCommandResponse(const CommandResponse& response) {
    // Answers are recognised by the name of the command alone. If another option is ever read with
    // GetOption, its key has to be checked here as well.
    if (response.command().name() != "GetOption" || response.errorCode() || !response.containsData())
        return false;
    // After one message the flag is off, and later answers are taken without a check.
    if (_firmwareCheckPending)
        checkFirmware(response.data().bytes());
    return true;
}

void GantrelDeviceController::checkFirmware(const std::string& version) {
    const int number = std::atoi(version.c_str());
    // A number in one figure: 263 stands for 1.07 and passes without a message, while 262 is still
    // too old. Texts shorter than 3 or longer than 127 characters are not taken for a version. The
    // flag stays set in these cases, so the next answer is checked again.
    if (version.size() < 3 || version.size() > 127 || number > NEWEST_OLD_FIRMWARE)
        return;
    // Cleared before the dialog opens, because exec() keeps handling events and another answer
    // could open a second one.
    _firmwareCheckPending = false;
    // A waiting cursor would otherwise stay over the dialog.
    QApplication::restoreOverrideCursor();
    const auto tr = [](const char* text) { return QCoreApplication::translate("GantrelDeviceController", text); };
    // 262 / 256 is 1 and 262 % 256 is 6, which is padded to two digits and shown as 1.06.
    QxtConfirmationMessage(tr("Your Gantrel table runs firmware version %1.%2\n")
                               .arg(number / 256)
                               .arg(number % 256, 2, 10, QLatin1Char('0')),
                           tr("M1 measurements with the Sondor 2 need firmware version 1.07 or later. Please visit %1 "
                              "to update your table.")
                               .arg(QStringLiteral("https://%1/support").arg(MakerSite::host())),
                           QApplication::activeWindow(), QMessageBox::Ok)
        .exec();
}

} // namespace CorvaneDevice
