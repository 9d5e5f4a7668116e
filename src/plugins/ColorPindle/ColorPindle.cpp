/*
 * Drives a colour measuring instrument through the PINDLE SDK, whose settings are read and written
 * as named texts. Connecting looks for the instrument, registers for its messages and takes the
 * mode from the dial. Messages are passed on to the main thread, where a turned dial sets up the
 * modes again and the button starts a calibration or a measurement. The device record holds modes,
 * current mode and calibration status; changeMode only reads it, so its callers keep it in step
 * with the instrument.
 */
#include "ColorPindle.h"

#include "framework/RemoteObjectPerformer.h"

#include <algorithm>
#include <array>
#include <map>

using namespace CorvaneDevice;

namespace {

using Texts = std::vector<std::string>;

std::string option(const char* name) {
    const char* value = PINDLE_GetOption(name);
    // An option without a value reads as an empty text, so callers needn't test for null.
    return value ? value : "";
}

void resetSdk() {
    PINDLE_SetOption("Reset", "Pindle");
    PINDLE_SetOption("Reset", "All");
}

// Empty pieces are kept: "a;;b" gives three, and an empty text gives one. This is why
// availableModes drops them.
Texts SplitString(const std::string& text, char separator) {
    Texts pieces(1);
    for (const char character : text)
        character == separator ? void(pieces.emplace_back()) : pieces.back().push_back(character);
    return pieces;
}

Texts availableModes() {
    Texts modes = SplitString(option("AvailableMeasurementModes"), ';');
    std::erase(modes, "");
    return modes;
}

// What each position of the dial is for; it begins with the first.
Texts modesOfDial() {
    static const std::map<std::string, Texts> positions{
        {"Substrate", {DeviceModeSingleReflectance, DeviceModeScanningReflectance, DeviceModeSingleEmission}},
        {"Projector", {DeviceModeSingleEmission}},
        {"Ambient", {DeviceModeSingleAmbientLight}},
    };
    const auto found = positions.find(option("SensorPosition"));
    // Any other position offers no mode.
    return found == positions.end() ? Texts() : found->second;
}

Texts supportedModeList() {
    Texts modes = modesOfDial();
    // What the instrument doesn't offer is dropped; the rest keeps the order of the dial's table.
    std::erase_if(modes,
                  [available = availableModes()](const auto& mode) { return !std::ranges::count(available, mode); });
    return modes;
}

// Attribute and the option that it shows.
constexpr std::pair<const char*, const char*> publishedOptions[] = {
    {"SensorPosition", "SensorPosition"},
    {"MeasurementMode", "MeasurementMode"},
    {"ChipID", "ChipId"},
    {"Firmware", "VersionString"},
    {"Supplier", "Supplier"},
    {"IsPhoto", "IsPhoto"},
    {"IsDesign", "IsDesign"},
};

void publishOptions(MutableDevice& device) {
    for (const auto& [attribute, name] : publishedOptions)
        device.setAttributeForKey(option(name), attribute);
}

} // namespace

std::string ColorPindle::displayName() {
    const std::string isPhoto = option("IsPhoto");
    if (equalIgnoringCase(isPhoto, "yes"))
        return "ColorPindle Photo";
    // Any answer but yes or no, an empty one included, gives the name that covers both.
    return equalIgnoringCase(isPhoto, "no") ? "ColorPindle Design" : "ColorPindle Photo/Design";
}

// --- The SDK's results

Error ColorPindle::sdkError2Error(int result) {
    static const std::map<int, Error> errors{
        {PINDLE_NoError, ErrorNone},
        {PINDLE_NotReady, ErrorNotReady},
        {PINDLE_NotConnected, ErrorNotConnected},
        {PINDLE_CommunicationError, ErrorCommunication},
        {PINDLE_Corrupted, ErrorDeviceCorrupted},
        {PINDLE_NoMeasurementMode, ErrorNoMeasurementMode},
        {PINDLE_CalibrationFailed, ErrorNotCalibrated},
        {PINDLE_WrongSensorPosition, ErrorWrongSensorPosition},
        {PINDLE_NoSubstrateWhite, ErrorNoSubstrateWhite},
        {PINDLE_StripNotRead, ErrorStripNotRead},
        {PINDLE_CorrelationFailed, ErrorCorrelationFailed},
        {PINDLE_NoReferenceLine, ErrorNoReferenceLine},
        {PINDLE_NoData, ErrorNoData},
        {PINDLE_InvalidArgument, ErrorInvalidArgument},
        {PINDLE_CalibrationProblem, ErrorProblemCalibrating},
    };
    // Translating this result also changes the device's state, whichever call it came from.
    if (result == PINDLE_CalibrationFailed)
        lostCalibration();
    const auto found = errors.find(result);
    return found == errors.end() ? ErrorUnknown : found->second;
}

std::string ColorPindle::sdkGetLastError() {
    return option("LastErrorText");
}

Error ColorPindle::checked(const char* call, PINDLE_Result result) {
    logIfError(call, result);
    return sdkError2Error(result);
}

// --- Opening and closing

bool ColorPindle::findInstrument() {
    if (checked("PINDLE_IsConnected", PINDLE_IsConnected()) != ErrorNone) {
        YKLogInfo("Cannot get connection to pindle, err: %s\n", sdkGetLastError().c_str());
        return false;
    }
    const std::string path = option("KestrelDeviceIdentifier");
    YKLogInfo("Path for pindle is: %s\n", path.c_str());
    // Without a path there is no other instrument to report, so only a path that doesn't match is
    // logged.
    if (!path.empty() && !isOwnInstrument(path))
        YKLogInfo("Wrong pindle on bus, quitting\n");
    return isOwnInstrument(path);
}

DevicePluginConnectResult ColorPindle::connect() {
    if (!findInstrument()) {
        resetSdk();
        return DevicePluginConnectNotFound;
    }
    device().setSerialNumber(option("SerialNumber"));
    // Comes before configureMode, which derives from this status whether the software may start
    // measurements.
    lostCalibration();
    // The SDK keeps a pointer to this plugin until disconnect removes the handler.
    PINDLE_AddDeviceMessageHandler(deviceMessageHandler, this);
    configureMode();
    return DevicePluginConnectSuccess;
}

bool ColorPindle::disconnect() {
    device().setSerialNumber({});
    lostCalibration();
    device().clearAttributes();
    device().setModes({});
    PINDLE_RemoveDeviceMessageHandler(deviceMessageHandler);
    resetSdk();
    return true;
}

// --- Modes

// Of the instrument; the record is the caller's business.
Error ColorPindle::changeMode(const std::string& mode) {
    // Only modes in the device's list are accepted, so callers that change the list have to do so
    // before this call.
    if (!std::ranges::count(device().modes(), mode))
        return ErrorUnsupportedMode;
    // The condition relies on ErrorNone being zero.
    if (const Error error = checked("PINDLE_SetOption", PINDLE_SetOption("MeasurementMode", mode.c_str())))
        return error;
    // A failure of these settings is only logged: the mode itself is set by then, and the change
    // still counts as done.
    const auto set = [this](const char* name, const char* value) {
        logIfError("PINDLE_SetOption", PINDLE_SetOption(name, value));
    };
    if (mode == DeviceModeScanningReflectance)
        set("Recognition", "RecognitionBasic");
    set("ColorSpaceDescription.Type", "CIELab");
    set("Colorimetric.Illumination", "D50");
    set("Colorimetric.Observer", "TwoDegree");
    return ErrorNone;
}

// As the dial stands.
void ColorPindle::configureMode() {
    const Texts modes = modesOfDial();
    const std::string mode = modes.empty() ? "" : modes.front();
    // The list goes first, as changeMode tests against it. At a position without modes the list
    // and the mode are empty, and changeMode returns before it reaches the SDK.
    device().setModes(supportedModeList());
    changeMode(mode);
    device().setMode(mode);
    publishOptions(device());
    updateSoftwareMeasurement();
}

Error ColorPindle::setMode(const std::string& mode) {
    const Error error = changeMode(mode);
    // Also after a failure, so that the attributes show what the instrument reports now.
    publishOptions(device());
    if (error == ErrorNone) {
        device().setMode(mode);
        updateSoftwareMeasurement();
    }
    return error;
}

// A strip is read while the button is held.
void ColorPindle::updateSoftwareMeasurement() {
    // Derived from status and mode, so it has to run after a change of either.
    device().setSoftwareMeasurementAvailable(device().calibrationStatus() == Calibrated &&
                                             device().mode() != DeviceModeScanningReflectance);
}

// --- Calibrating and measuring

void ColorPindle::lostCalibration() {
    device().setCalibrationStatus(NotCalibrated);
    updateSoftwareMeasurement();
}

// For every mode, also those that the dial doesn't offer now.
Error ColorPindle::calibrate() {
    device().setCalibrationStatus(Calibrating);
    // Announced before the calls to the SDK begin, so that the status shows while they run.
    announceStatus();
    // The loop below changes the instrument's mode; this is the one to go back to.
    const std::string current = option("MeasurementMode");
    const Texts offered = device().modes(), all = availableModes();
    // changeMode refuses what isn't in the list, so for the time of the loop the list holds all
    // modes.
    device().setModes(all);
    Error error = ErrorNone;
    // The first failure ends the loop, and its error is the one returned.
    for (auto mode = all.begin(); mode != all.end() && error == ErrorNone; ++mode) {
        error = changeMode(*mode);
        if (error == ErrorNone)
            error = checked("PINDLE_Calibrate", PINDLE_Calibrate());
    }
    // Restored after a failure, too, and before the former mode is set, which must be in this list
    // to be accepted.
    device().setModes(offered);
    changeMode(current);
    // Comes after the last changeMode, as a result translated there could still drop the status.
    // If one mode failed, the instrument counts as not calibrated at all.
    device().setCalibrationStatus(error == ErrorNone ? Calibrated : NotCalibrated);
    updateSoftwareMeasurement();
    return error;
}

Error ColorPindle::measure(MutableMeasurementSet& set) {
    if (const Error error = checked("PINDLE_TriggerMeasurement", PINDLE_TriggerMeasurement()))
        return error;
    // One trigger can yield several samples, as a strip does; each becomes a measurement of its
    // own. After an error, those already added stay in the set.
    for (int sample = 0, count = PINDLE_GetNumberOfAvailableSamples(); sample < count; ++sample) {
        std::array<double, PINDLE_SpectrumSize> spectrum{};
        std::array<double, 3> lab{};
        if (const Error error = checked("PINDLE_GetSpectrum", PINDLE_GetSpectrum(spectrum.data(), sample)))
            return error;
        if (const Error error = checked("PINDLE_GetTriStimulus", PINDLE_GetTriStimulus(lab.data(), sample)))
            return error;
        ColorRepresentation spectral("Spectral", spectrum), colorimetric("Lab", lab);
        spectral.setAttributeForKey("380,730", "Range");
        // Illuminant and observer repeat what changeMode sets in the SDK; a change there has to be
        // made here as well.
        colorimetric.setAttributeForKey("D50", "Ill");
        colorimetric.setAttributeForKey("2", "Obs");
        Measurement measurement(measurementModeForMode(device().mode()));
        measurement.addColorRepresentation(spectral);
        measurement.addColorRepresentation(colorimetric);
        set.addMeasurement(measurement);
    }
    return ErrorNone;
}

// --- Dial and button

void ColorPindle::deviceMessageHandler(PINDLE_DeviceMessage message, const char*, void* self) {
    // The pointer that connect registered.
    auto* plugin = static_cast<ColorPindle*>(self);
    // Only these two messages matter. The work is passed to the main thread, so the device record
    // isn't changed from within the SDK's callback.
    if (message == PINDLE_PositionChanged)
        performOnMainThread(*plugin, [plugin] { plugin->positionChanged(); });
    else if (message == PINDLE_ButtonPressed)
        performOnMainThread(*plugin, [plugin] { plugin->buttonPressed(); });
}

void ColorPindle::positionChanged() {
    // Starts again with the first mode of the new position; one chosen through setMode before is
    // given up.
    configureMode();
    announceStatus();
}

void ColorPindle::buttonPressed() {
    // The dial decides what the button means: at the calibration position it calibrates, anywhere
    // else it measures.
    if (PINDLE_GetSensorPosition() == PINDLE_CalibrationPosition)
        hardwareInitiatedCalibrateCommand();
    else
        hardwareInitiatedMeasurementCommand();
}

DEVICE_PLUGIN_EXPORTS(ColorPindle)
