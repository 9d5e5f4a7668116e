/*
 * Takes a chart reader through describing a chart, the prescan and the measurement of its rows.
 * The order of steps is in nextStep, and the handlers of completed commands move on or report
 * errors. What setTargetAttributes stores in _chart, or the prescan reads from a bar code, later
 * tells deviceMeasureCommandCompleted which row is the last, so the layout has to be known before
 * measure(). Errors of the prescan and of measuring go through resetDevice first and are reported
 * once the reader has answered.
 */
#include "instruments/FeedraDeviceController.h"

#include "binding/DeviceControllerConstants.h"

#include <QStringList>

namespace CorvaneDevice {

using namespace DeviceControllerConstants;

namespace {

// The reader's names for the layout of a chart, in the order in which it wants them.
struct Count {
    // A reference, so it has to name a string that lives as long as the table.
    const std::string& key;
    // A pointer to the member lets one table serve both ways: setTargetAttributes reads the field
    // through it and readLayoutFromBarCode writes it.
    int FeedraTestChartInfo::* value;
};
const Count COUNTS[] = {
    {DeviceFeedraAttributeChartNumberOfRows, &FeedraTestChartInfo::numberOfRows},
    {DeviceFeedraAttributeChartNumberOfColumns, &FeedraTestChartInfo::numberOfColumns},
};
struct Length {
    const std::string& key;
    float FeedraTestChartInfo::* value;
};
const Length LENGTHS[] = {
    {DeviceFeedraAttributeChartWidth, &FeedraTestChartInfo::chartWidth},
    {DeviceFeedraAttributeChartLargeBarWidth, &FeedraTestChartInfo::largeBarWidth},
    {DeviceFeedraAttributeChartLargeBarHeight, &FeedraTestChartInfo::largeBarHeight},
    {DeviceFeedraAttributeChartDistanceToLargeBar, &FeedraTestChartInfo::distanceToLargeBar},
    {DeviceFeedraAttributeChartDistanceToFirstLineY, &FeedraTestChartInfo::distanceToFirstLine},
    {DeviceFeedraAttributeChartMarkerDistance, &FeedraTestChartInfo::markerDistance},
    {DeviceFeedraAttributeChartPatchWidth, &FeedraTestChartInfo::patchWidth},
    {DeviceFeedraAttributeChartPatchHeight, &FeedraTestChartInfo::patchHeight},
    {DeviceFeedraAttributeChartDistanceToFirstField, &FeedraTestChartInfo::distanceToFirstField},
};

} // namespace

FeedraDeviceController::FeedraDeviceController()
    : DeviceController(DeviceFeedra) {}

// --- What it is and can do

bool FeedraDeviceController::isChartInDevice() const {
    return stringAttribute(DeviceAttributesChartInDevice) == "YES";
}

bool FeedraDeviceController::isXL() const {
    return stringAttribute(DeviceFeedraAttributeIsXL) == "YES";
}

bool FeedraDeviceController::hasM1() const {
    const Device* instrument = device();
    // Without a device the answer is no, which makes a run with several passes count two of them.
    if (!instrument)
        return false;
    const std::vector<std::string> illuminations = instrument->textsForKey(DeviceFeedraAttributeHasM1);
    return std::any_of(illuminations.begin(), illuminations.end(),
                       [](const std::string& name) { return name.find("M1") != std::string::npos; });
}

std::string FeedraDeviceController::barcodeChartName() const {
    return stringAttribute(DeviceFeedraAttributeBarCodeText);
}

// --- Steps

int FeedraDeviceController::nextStep() const {
    switch (currentStep()) {
    case Step_Online:
        // A chart that is already inside skips the step of inserting, because no change of the
        // attribute would come to end it.
        return isChartInDevice() ? Step_ReaderDescribeChart : Step_ReaderInsertChart;
    case Step_ReaderInsertChart:
        return Step_ReaderDescribeChart;
    case Step_ReaderDescribeChart:
        return Step_ReaderPrescan;
    case Step_ReaderPrescan:
        return Step_ReaderReady;
    case Step_ReaderReady:
        return Step_MeasureRows;
    case Step_MeasureRows:
        return Step_ReaderMeasured;
    case Step_Cancelling:
        return Step_ReaderCancelled;
    // After an error, a cancelled run or a finished one the round starts again, and the next chart
    // is described anew.
    case Step_Error:
    case Step_ReaderCancelled:
    case Step_ReaderMeasured:
        return Step_Online;
    default:
        // No value is returned after this call, so it must not come back.
        nextStepUndefined();
    }
}

void FeedraDeviceController::processCurrentStep() {
    if (currentStep() == Step_MeasureRows)
        _currentRow = _passes = 0; // a run that was cancelled has left its count
}

void FeedraDeviceController::restart() {
    setCurrentStep(Step_Online, false);
}

void FeedraDeviceController::deviceAttributesDidChange(const Attributes& changed) {
    const auto inserted = changed.find(DeviceAttributesChartInDevice);
    // Only the step that waits for a chart reacts. In other steps the same message must not move
    // the sequence on.
    if (currentStep() == Step_ReaderInsertChart && inserted != changed.end() && inserted->second == "YES")
        runNextStep();
}

void FeedraDeviceController::deviceSetModeCommandCompleted(const Command&, int errorCode) {
    reportModeWasSet(errorCode);
}

// --- Which chart it is

void FeedraDeviceController::setTargetAttributes(const FeedraParameters& parameters) {
    // Kept before anything is sent, since the later handlers work with this copy.
    _chart = parameters;

    // Two parallel lists: the value at a position belongs to the key at the same position, so they
    // may only grow together through add().
    QStringList keys, values;
    const auto add = [&](const std::string& key, const QString& value) {
        keys.append(QString::fromStdString(key));
        values.append(value);
    };
    const std::string& type = _chart.useBarCode ? DeviceFeedraChartTypeBarcodeChartInfo : DeviceFeedraChartTypeNative;
    add(DeviceFeedraAttributeChartType, QString::fromStdString(type));
    // The flag is turned round: a single pass sends "1", several passes send "0".
    add(DeviceAttributesIlluminationMode, QString::number(!_chart.multiPass));
    // With a bar code only the two attributes above are sent. Otherwise 2 counts and 9 lengths
    // follow, which makes 13 keys and 13 values.
    if (!_chart.useBarCode) {
        for (const Count& count : COUNTS)
            add(count.key, QString::number(_chart.*count.value));
        for (const Length& length : LENGTHS)
            add(length.key, QString::number(_chart.*length.value));
    }

    Command command(Command::CommandNameSetAttributes);
    // The comma can separate the values because QString::number writes decimals with a point in
    // every locale.
    command.setArgumentForKey(keys.join(QLatin1Char(',')).toStdString(), "keys");
    command.setArgumentForKey(values.join(QLatin1Char(',')).toStdString(), "values");
    // The answer arrives in deviceCustomCommandCompleted, which goes on to the next step.
    sendCommand(command);
}

void FeedraDeviceController::prescan() {
    sendCommand(Command(Command::CommandNamePrescan));
}

void FeedraDeviceController::devicePreScanCommandCompleted(const Command&, int errorCode) {
    if (errorCode)
        return resetDevice(errorCode);
    const Device* instrument = device();
    if (!instrument)
        return;
    // The layout has to be read before the listener is told, so that it finds the right numbers of
    // rows and columns.
    if (_chart.useBarCode)
        readLayoutFromBarCode(*instrument);
    tell(&FeedraDeviceControllerListener::deviceControllerDidFinishPrescan);
}

void FeedraDeviceController::readLayoutFromBarCode(const Device& device) {
    // Overwrites the layout alone; useBarCode and multiPass stay as they were set.
    for (const Count& count : COUNTS)
        _chart.*count.value = device.intAttributeForKey(count.key);
    for (const Length& length : LENGTHS)
        _chart.*length.value = device.floatAttributeForKey(length.key);
}

// --- Measuring

void FeedraDeviceController::measure() {
    // Without a row count the end of a pass could not be recognised, as _currentRow + 1 would
    // never equal 0.
    if (_chart.numberOfRows <= 0)
        fail(-1);
    else
        DeviceController::measure();
}

void FeedraDeviceController::deviceMeasureCommandCompleted(const Command&, const Measurements& measurements,
                                                           int errorCode) {
    if (errorCode || measurements.empty())
        return resetDevice(errorCode);
    // The listener may cancel during this call, so the step is looked at again afterwards.
    tell(&IDeviceControllerListener::deviceControllerDidReceiveMeasurement, measurements);
    if (currentStep() != Step_MeasureRows) // the page has cancelled
        return;

    // The reader counts rows from 0. With 12 rows a pass is complete when row 11 arrives.
    _currentRow = measurements.back().representationAtIndex(0).intAttributeForKey("Row");
    if (_currentRow + 1 != _chart.numberOfRows)
        return;
    // A chart of 12 rows in several passes is complete after 36 rows with M1 and after 24 without.
    const int allPasses = !_chart.multiPass ? 1 : hasM1() ? 3 : 2;
    if (++_passes < allPasses)
        return;
    _passes = 0;
    runNextStep();
}

void FeedraDeviceController::cancelMeasure() {
    // Set before the command goes out, so that rows still arriving are passed to the listener but
    // no longer counted.
    setCurrentStep(Step_Cancelling, true);
    sendCommand(Command(Command::CommandNameCancelMeasure));
}

void FeedraDeviceController::deviceCancelCommandCompleted(const Command&) {
    setCurrentStep(Step_ReaderCancelled, true);
}

// --- Errors

void FeedraDeviceController::resetDevice(int errorCode) {
    _passes = 0;
    Command command = Command::setAttribute(DeviceFeedraAttributeChartType, DeviceFeedraChartTypeBarcodeChartInfo);
    // The code travels with the command and is read back from it in deviceCustomCommandCompleted.
    // It may be 0 when readings were missing.
    command.setFloatArgumentForKey(float(errorCode), "ErrorCode");
    sendCommand(command);
}

void FeedraDeviceController::deviceCustomCommandCompleted(const Command& command, int errorCode) {
    // An answer without readings is an error, even one with code 0.
    const bool afterError = !command.argumentForKey("ErrorCode").empty();
    // The error that led to the reset, not that of the reset itself.
    const int formerError = int(command.floatAttributeForKey("ErrorCode"));
    // An error 5 is reported as 5 even if the reset then fails with 7. If the first code was 0 and
    // the reset fails with 7, a second reset carries the 7, and its answer is reported whatever
    // the outcome. So there are at most two resets in a row.
    if (afterError && (formerError || !errorCode))
        fail(formerError);
    else if (errorCode)
        resetDevice(errorCode);
    else if (command.name() == Command::CommandNameSetAttributes)
        runNextStep();
}

} // namespace CorvaneDevice
