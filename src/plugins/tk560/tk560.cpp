/*
 * Ties the hand-held instrument to the plug-in framework: it finds the instrument that belongs to
 * this plug-in, keeps its device record current, and calibrates and measures. Messages arrive on
 * the SDK's thread, where deviceMessageFunction filters them and notes a disconnection;
 * messageCallback then handles them on the main thread. There they update the record, announce a
 * calibration or complete a measurement whose command has been waiting. The handle and the hold
 * flag are atomic because both threads use them.
 */
#include "tk560.h"

#include "Names.h"
#include "framework/RemoteObjectPerformer.h"

#include <corvanedevice/service.h>

#include <map>

using namespace CorvaneDevice;

namespace {

// The macro pairs each constant with its own spelling for the log. A message that is not in the
// table gives an empty text.
const char* messageName(BQ_DeviceMessage message) {
#define NAMED(name) {name, #name}
    static const std::map<BQ_DeviceMessage, const char*> names{
        NAMED(eDeviceButtonPressed), NAMED(eDeviceButtonReleased), NAMED(eDeviceDisconnected),
        NAMED(eDeviceAttached),      NAMED(eMeasurementStarted),   NAMED(eMeasurementDataAvailable),
        NAMED(ePreviewOn),           NAMED(ePreviewOff),           NAMED(eEnterBootLoader),
        NAMED(eLeaveBootLoader),     NAMED(eApertureChanged),      NAMED(eDeviceModeChanged),
        NAMED(eCalibrationStarted),  NAMED(eCalibrationFinished),  NAMED(eCalibrationExpired),
        NAMED(eCalibrationFailed),   NAMED(eDeviceNotCalibrated),  NAMED(eAmbientLightDetected),
        NAMED(eWhiteTileNotOpen),    NAMED(eMeasurementComplete),
    };
#undef NAMED
    const auto found = names.find(message);
    return found == names.end() ? "" : found->second;
}

// Answers with a code alone, for commands that are settled outside the usual course of
// processCommand.
void respond(const Command& command, Error code) {
    MutableResponse response(command);
    response.setCode(code);
    response.send();
}

} // namespace

tk560::tk560(YKStringRef devicePath, YKStringRef bundlePath)
    : DevicePlugin(devicePath, bundlePath) {
    setAutoCalibrateOnButtonPress(true);
    registerOwnCommands();
}

// --- The SDK's results

std::string tk560::sdkGetLastError() {
    char text[BQ_LONG_TEXT_SIZE] = "";
    // Called without SDK_CALL on purpose: that macro asks for this very text after a failure, so a
    // failure here would call itself again and again.
    BQ_GetOption("LastErrorText", text);
    return text;
}

Error tk560::sdkError2Error(int result) {
    if (result != BQ_Success)
        YKLogInfo("error: %s\n", sdkGetLastError().c_str());
    return result;
}

// Stands behind SDK_CALL. The SDK's function has already run when this receives its result, which
// is logged if it is an error and returned unchanged, so callers can still compare it with
// BQ_Success.
Error tk560::checked(const char* call, BQ_ResultType result) {
    logIfError(call, result);
    return sdkError2Error(result);
}

// Takes the handle as an argument because openOwnInstrument questions instruments before it has
// settled on one. The buffer starts empty, so a call that writes nothing gives an empty value.
BQ_ResultType tk560::readInfo(const char* key, std::string& value, BQ_deviceHandleType handle) {
    char text[BQ_LONG_TEXT_SIZE] = "";
    const BQ_ResultType result = SDK_CALL(BQ_GetInfo, handle, key, text);
    value = text;
    return result;
}

std::string tk560::info(const char* key) {
    std::string value;
    readInfo(key, value, _deviceHandle);
    return value;
}

// --- Connection

bool tk560::openOwnInstrument() {
    // While this is zero, deviceMessageFunction drops what it receives. The search below opens the
    // instruments one by one, closes those that are not its own and keeps the first that is.
    _deviceHandle = 0;
    for (int index = 0, count = BQ_GetDeviceCount(); index < count; ++index) {
        BQ_deviceHandleType handle = 0;
        if (SDK_CALL(BQ_OpenDevice, index, &handle) != BQ_Success)
            continue;
        std::string path;
        readInfo("KestrelDeviceIdentifier", path, handle);
        YKLogInfo("SDK Path: %s\n", path.c_str());
        YKLogInfo("Kestrel Path: %s\n", devicePath().c_str());
        // Without a path there is no telling whose instrument it is, so it is treated like a
        // foreign one.
        if (path.empty() || !isOwnInstrument(path)) {
            SDK_CALL(BQ_CloseDevice, handle);
            continue;
        }
        // Closing frees only the handle. The first instrument's own plug-in must be able to open it.
        if (index == 1)
            BQ_SetOption("Reset", "Brightfang");
        BQ_SetOption("KestrelDeviceIdentifier", path.c_str()); // or the SDK goes on with the next one when it leaves
        // Set only when the search has succeeded, so no other method ever sees the handle of a
        // foreign instrument.
        _deviceHandle = handle;
        return true;
    }
    return false;
}

DevicePluginConnectResult tk560::connect() {
    YKLogInfo("BrightfangDeviceService::connect\n");
    if (!openOwnInstrument())
        return DevicePluginConnectNotFound;

    BQ_DeviceMode mode = BQ_ModeUndefined;
    SDK_CALL(BQ_GetDeviceMode, _deviceHandle, &mode);
    // Must be known before updateCalibration below, which offers software measurement only outside
    // sync mode.
    _isInSync = mode == BQ_ModeSync;
    SDK_CALL(BQ_EnableDeviceInterrupt, _deviceHandle, true);
    // The SDK hands this pointer back with each message; disconnect removes the handler again.
    SDK_CALL(BQ_AddDeviceMessageHandler, onDeviceMessage, this);

    device().setSerialNumber(info("SerialNumber"));
    updateCalibration();
    device().setModes({DeviceModeSingleReflectance});
    device().setMode(DeviceModeSingleReflectance);

    // In boot loader mode the instrument is not asked and these attributes stay empty.
    const auto version = [&](const char* key) { return mode == BQ_ModeBootLoader ? std::string() : info(key); };
    const std::string firmware = version("FirmwareVersion"), bootLoader = version("BootloaderVersion");
    const std::pair<const char*, std::string> attributes[] = {
        {"FirmwareVersion", firmware}, {"BootloaderVersion", bootLoader}, {"Firmware", firmware},
        {"Bootloader", bootLoader},    {"ChipId", version("ChipId")},     {"ModelName", "TK560"},
    };
    for (const auto& [key, value] : attributes)
        device().setAttributeForKey(value, key);
    setFlag("IsInSync", _isInSync);
    updateDiskSpace();
    updateDeltaEInDevice();
    // Ends the hold of an earlier disconnection. If it stayed on, disconnect would keep an
    // instrument that still answers instead of closing it.
    setShouldHoldDeviceHandle(false);
    return DevicePluginConnectSuccess;
}

bool tk560::disconnect() {
    YKLogInfo("BrightfangDeviceService::disconnect\n");
    // Comes before the early return below, so a waiting client gets its failure even if the handle
    // is kept.
    giveUpMeasurement();
    BQ_DeviceMode mode = BQ_ModeUndefined;
    const BQ_ResultType result = BQ_GetDeviceMode(_deviceHandle, &mode);
    YKLogDebug("BQ_GetDeviceMode mode: %d, err: %d\n", mode, result);
    // It takes both: the flag tells that the instrument was reported gone, the successful query
    // that it answers again. Then record, handler and handle are all kept. Without the flag an
    // instrument that answers is closed like any other.
    if (result == BQ_Success && _shouldHoldDeviceHandle)
        return false; // it has only restarted

    YKLogInfo("tk560 Device is now quitting\n");
    BQ_SetOption("Reset", "All");
    BQ_EnableDeviceInterrupt(_deviceHandle, false);
    BQ_RemoveDeviceMessageHandler(onDeviceMessage);

    device().setSerialNumber({});
    setCalibration(NotCalibrated);
    device().clearAttributes();
    device().setModes({});
    device().setMode({});
    // The handle is zero before it is closed, so messages are turned away from then on, and a
    // second call finds nothing to close.
    if (const BQ_deviceHandleType handle = _deviceHandle.exchange(0))
        SDK_CALL(BQ_CloseDevice, handle);
    return true;
}

bool tk560::getPluginHandlesDisconnection() {
    // Even while the handle is held, the base class can still say no.
    return DevicePlugin::getPluginHandlesDisconnection() && _shouldHoldDeviceHandle;
}

void tk560::setShouldHoldDeviceHandle(bool hold) {
    YKLogInfo("tk560::setShouldHoldDeviceHandle: { flag = %d }\n", hold);
    _shouldHoldDeviceHandle = hold;
}

// --- What the record shows

void tk560::setFlag(const char* attribute, bool value) {
    device().setAttributeForKey(value ? DevicePluginAttributeTrue : DevicePluginAttributeFalse, attribute);
}

void tk560::setCalibration(YKCalibrationStatus status) {
    device().setCalibrationStatus(status);
    // Tied to the status so that the two can't drift apart: calibrating, or being in sync,
    // withdraws software measurement.
    device().setSoftwareMeasurementAvailable(status == Calibrated && !_isInSync);
}

void tk560::updateCalibration() {
    // Starts at zero so that a query that fails without an answer counts as not calibrated.
    std::uint8_t calibrated = 0;
    SDK_CALL(BQ_GetCalibrationStatus, _deviceHandle, &calibrated);
    setCalibration(calibrated ? Calibrated : NotCalibrated);
}

void tk560::updateCalibrationInternallyAndPost() {
    YKLogInfo("updateCalibrationInternallyAndPost\n");
    // A running calibration is left to its own end message; reading the status now would overwrite
    // it in the record.
    if (device().calibrationStatus() == Calibrating)
        return;
    updateCalibration();
    announceStatus();
}

void tk560::updateDiskSpace() {
    BQ_DiskSpace space{};
    // After a failure all three show 0, even if the SDK had filled in some of them.
    if (SDK_CALL(BQ_GetDiskSpace, _deviceHandle, &space) != BQ_Success)
        space = {};
    device().setAttributeForKey(std::to_string(space.total), "TotalDiskSpace");
    device().setAttributeForKey(std::to_string(space.free), "FreeDiskSpace");
    device().setAttributeForKey(std::to_string(space.used), "UsedDiskSpace");
}

void tk560::updateDeltaEInDevice() {
    BQ_DeltaESettings settings{};
    // Unknown settings are shown as empty texts, which keeps them apart from a setting that is
    // really 0. The table pairs each attribute with the member to read.
    const bool isKnown = SDK_CALL(BQ_GetDeltaE, _deviceHandle, &settings) == BQ_Success;
    for (const auto& [key, setting] : deltaESettings)
        device().setAttributeForKey(isKnown ? std::to_string(settings.*setting) : "", key);
}

// --- Calibrating and measuring

Error tk560::calibrate() {
    if (_isInSync)
        return ErrorCalibrationFailed;
    device().setCalibrationStatus(Calibrating);
    announceStatus();
    // The call only starts the calibration. Its messages come on the SDK's thread and queue for
    // the main one, so counting after the call is still in time.
    const Error result = SDK_CALL(BQ_CalibrateDevice, _deviceHandle);
    _ownCalibrations += result == ErrorNone; // it has nothing to report of one that it refuses
    // Takes the record out of Calibrating whether or not the instrument accepted;
    // calibrationMessage reads the status once more at the end.
    updateCalibration();
    announceStatus();
    return result;
}

void tk560::addLab(Measurement& measurement) {
    float underA[3], underD65[3];
    BQ_ApertureType aperture = 0;
    // Without a reading the measurement goes on without these colours, and the matched colour is
    // still reported.
    if (SDK_CALL(BQ_GetLab, _deviceHandle, underA, underD65, &aperture) != BQ_Success)
        return;
    // One reading gives two colours, each with the three values under its own illuminant; observer
    // and aperture are the same for both.
    for (const auto& [illuminant, lab] : {std::pair{"A", underA}, {"D65", underD65}}) {
        ColorRepresentation color("Lab", std::vector<double>(lab, lab + 3));
        color.setAttributeForKey(illuminant, "Ill");
        color.setAttributeForKey("10", "Obs");
        color.setAttributeForKey(apertureTypeToString(aperture), "Aperture");
        measurement.addColorRepresentation(color);
    }
}

// One measurement for each matched colour; the first has the reading itself.
Error tk560::measure(MutableMeasurementSet& set) {
    if (_isInSync)
        return ErrorMeasurementFailed;
    // Room for the longest list: counted first, it could be another by the time it is read, if the button is pressed.
    std::vector<BQ_MultiColorEntry> matches(BQ_MOST_MULTI_COLORS);
    std::uint32_t count = 0;
    if (const Error failure = SDK_CALL(BQ_GetMultiColorData, _deviceHandle, &count, matches.data()))
        return failure;
    // The reading travels with the first match, so a count of 0 leaves the set empty, and the
    // result is still ErrorNone.
    for (std::uint32_t i = 0; i < count; ++i) {
        Measurement measurement(MeasurementModeReflective);
        if (i == 0)
            addLab(measurement);
        ColorRepresentation match("ColorInfo");
        match.setAttributeForKey(matches[i].DeviceFileID, "DeviceFileID");
        match.setAttributeForKey(matches[i].ColorId, "ColorId");
        measurement.addColorRepresentation(match);
        set.addMeasurement(measurement);
    }
    return ErrorNone;
}

// A client's command comes here twice: first it makes the instrument measure, then it fetches the result. One that
// comes in between is refused: all it could fetch is the reading before.
void tk560::advancedMeasure(const Command& command) {
    const std::string source = command.argumentForKey(DevicePluginCommandArgumentSource);
    YKLogInfo("BrightfangDeviceService::advancedMeasure, source: %s\n", source.c_str());
    if (_isInSync)
        return respond(command, ErrorCalibrationFailed);

    // Either the instrument's button has already made the reading, or this is the second visit of
    // a client's command, during which processMeasurementCallback keeps the flag set. In both
    // cases there is only a result to fetch.
    if (source == DevicePluginCommandArgumentHardware || _hasMeasured) {
        MutableResponse response(command);
        MutableMeasurementSet set;
        response.setCode(measure(set));
        if (response.code() == ErrorNone)
            response.setMeasurementSet(set);
        return response.send();
    }
    if (_pendingMeasureCommand)
        return respond(command, ErrorMeasurementFailed);

    // The instrument is triggered with the aperture it is already set to.
    BQ_ApertureType aperture = 0;
    SDK_CALL(BQ_GetAperture, _deviceHandle, &aperture);
    // If the trigger is refused, the client hears at once and nothing is left waiting.
    if (const Error failure = SDK_CALL(BQ_TriggerMeasurement, _deviceHandle, aperture))
        return respond(command, failure);
    // From here on the client has no answer until the completion message, the timer or a
    // disconnection brings one.
    _pendingMeasureCommand = command.copy();
    // Replacing the timer also cancels the former one, which is not stopped when a reading
    // completes. So an old timeout can't strike a newer command, and one that fires with no
    // command waiting does nothing.
    _patience = std::make_unique<QTimer>();
    _patience->setSingleShot(true);
    _patience->callOnTimeout([this] { giveUpMeasurement(); });
    _patience->start(GetWait(Wait::Reading));
}

void tk560::processMeasurementCallback() {
    // No command is waiting, so the measurement was started at the instrument itself.
    if (!_pendingMeasureCommand)
        return hardwareInitiatedMeasurementCommand();
    // Set only around the call, so that this command fetches its result and the next one triggers
    // a new reading. The exchange empties the slot before the command runs again.
    _hasMeasured = true;
    softwareInitiatedMeasurementCommand(*std::exchange(_pendingMeasureCommand, std::nullopt));
    _hasMeasured = false;
}

void tk560::giveUpMeasurement() {
    // Taking the command out first means it is answered once, though both the timer and disconnect
    // may call this. With none waiting nothing happens.
    if (const auto command = std::exchange(_pendingMeasureCommand, std::nullopt)) {
        YKLogError("The instrument has not completed its measurement\n");
        respond(*command, ErrorMeasurementFailed);
    }
}

// --- The instrument's messages

void tk560::onDeviceMessage(BQ_DeviceMessage message, const char*, unsigned value, void* self) {
    if (self)
        static_cast<tk560*>(self)->deviceMessageFunction(message, value);
}

// Nothing here calls the SDK, which serves one thread at a time. The value is no handle: 0 marks a new instrument.
void tk560::deviceMessageFunction(BQ_DeviceMessage message, unsigned value) {
    if (value == 0 || _deviceHandle == 0)
        return;
    YKLogInfo("BrightfangDeviceService::deviceMessageFunction( %s )\n", messageName(message));
    // Set here and not in the queued work, so that a disconnect that runs before the queue gets
    // there already sees it.
    if (message == eDeviceDisconnected)
        setShouldHoldDeviceHandle(true);
    // The performer retains the plug-in, which therefore outlives the queued message.
    performOnMainThread(*this, [this, message] { messageCallback(message); });
}

void tk560::messageCallback(BQ_DeviceMessage message) {
    YKLogInfo("BrightfangDeviceService::messageCallback( %s )\n", messageName(message));
    // Messages without a case, such as the button's, are only logged.
    switch (message) {
    case ePreviewOn:
    case ePreviewOff:
        setFlag("Preview", message == ePreviewOn);
        return announceStatus();
    case eCalibrationStarted:
    case eCalibrationFinished:
    case eCalibrationFailed:
        return calibrationMessage(message);
    case eCalibrationExpired:
        return updateCalibrationInternallyAndPost();
    case eMeasurementComplete:
        return processMeasurementCallback();
    case eDeviceDisconnected:
        return calibrationIsLost();
    }
}

// Clients hear of a calibration by the instrument's button as if one of them had asked for it. Messages don't say whose
// calibration they tell of, so the clients' own are counted up to their end. These are no news unless they fail:
// whoever asked has only heard that it could begin. After an end the status is the instrument's, which may keep a
// former one.
void tk560::calibrationMessage(BQ_DeviceMessage message) {
    const bool begins = message == eCalibrationStarted, fails = message == eCalibrationFailed;
    // Read before the count goes down, so that the last own calibration still passes for own when
    // its end is handled.
    const bool isOwn = _ownCalibrations > 0;
    if (isOwn) {
        YKLogInfo("__DeviceMessageFunction - ignoring service calibration: %s\n", messageName(message));
        // calibrate has already announced the start.
        if (begins)
            return;
        // Only ends count: after two accepted requests, the first end leaves 1 and the second 0,
        // and the next calibration is taken for the button's.
        if (--_ownCalibrations == 0)
            YKLogInfo("Done ignoring calibration callbacks\n");
    }
    begins ? setCalibration(Calibrating) : updateCalibration();
    announceStatus();
    // An own calibration that succeeds changes the status but sends no response. One that fails is
    // reported under Calibrate with ErrorCalibrationFailed, as a failure by the button is.
    if (!isOwn || fails)
        respond(ownCommand(begins ? DevicePluginCommandBeginCalibrate : DevicePluginCommandCalibrate),
                fails ? ErrorCalibrationFailed : ErrorNone);
}

// An instrument that has left the bus, if only to restart, reports no end.
void tk560::calibrationIsLost() {
    // Ends that will never come must not stay counted, or later calibrations by the button would
    // pass for the clients' own.
    _ownCalibrations = 0;
    if (device().calibrationStatus() != Calibrating)
        return;
    setCalibration(NotCalibrated);
    announceStatus();
}

DEVICE_PLUGIN_EXPORTS(tk560)
