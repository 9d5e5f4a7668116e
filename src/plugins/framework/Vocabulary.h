/*
 * Defines the texts and numbers by which commands, arguments, attributes, modes, calibration
 * states and results are known. Being inline constants, they have one definition however many
 * sources include them. A changed text or number changes what the other side sees, not just a name
 * in the code.
 */
#pragma once

#include <corvanedevice/types.h>

namespace CorvaneDevice {

// Commands
inline constexpr char DevicePluginCommandPoll[] = "Poll";
// Differs from the one above only in the case of its first letter, so an exact comparison takes
// them for two commands.
inline constexpr char DevicePluginCommandpoll[] = "poll";
inline constexpr char DevicePluginCommandStatus[] = "Status";
inline constexpr char DevicePluginCommandDisable[] = "Disable";
inline constexpr char DevicePluginCommandEnable[] = "Enable";
inline constexpr char DevicePluginCommandQuit[] = "Quit";
inline constexpr char DevicePluginCommandCalibrate[] = "Calibrate";
inline constexpr char DevicePluginCommandMeasure[] = "Measure";
inline constexpr char DevicePluginCommandSetMode[] = "SetMode";
inline constexpr char DevicePluginCommandSetAttribute[] = "SetAttribute";
inline constexpr char DevicePluginCommandGetCommands[] = "GetCommands";
inline constexpr char DevicePluginCommandLock[] = "Lock";
inline constexpr char DevicePluginCommandUnlock[] = "Unlock";
inline constexpr char DevicePluginCommandClearCalibration[] = "ClearCalibration";
inline constexpr char DevicePluginCommandBeginMeasure[] = "BeginMeasure";
inline constexpr char DevicePluginCommandBeginCalibrate[] = "BeginCalibrate";
inline constexpr char DevicePluginCommandDieAQuickDeath[] = "DieAQuickDeath";
// The underscores are part of the text that is compared.
inline constexpr char DevicePluginCommandUnproxy[] = "__Unproxy__";
inline constexpr char DevicePluginCommandKillInstanceNow[] = "_KillInstanceNow";

// Their arguments. "SetAttribute" announces "Key" and reads "key", which is what clients send.
inline constexpr char DevicePluginCommandArgumentSource[] = "source";
inline constexpr char DevicePluginCommandArgumentMode[] = "Mode";
inline constexpr char DevicePluginCommandArgumentKey[] = "Key";
// The underscore is only in the identifier, to keep it apart from the one above; the text has
// none.
inline constexpr char DevicePluginCommandArgument_key[] = "key";
inline constexpr char DevicePluginCommandArgumentValue[] = "value";
// As the source of a measuring command, this makes tk560 fetch the present reading without
// triggering a new one.
inline constexpr char DevicePluginCommandArgumentHardware[] = "hardware";

// Attributes
inline constexpr char DevicePluginAttributeAutoCalibratesOnButtonPress[] = "AutoCalibratesOnButtonPress";
inline constexpr char DevicePluginAttributeDisplayName[] = "DisplayName";
inline constexpr char DevicePluginAttributeDevicePath[] = "DevicePath";
inline constexpr char DevicePluginAttributeDeviceProcessPID[] = "DeviceProcessPID";
inline constexpr char DevicePluginAttributeDeviceLogName[] = "DeviceLogName";
// Flags are stored as text: tk560 writes one of these two for each flag it sets.
inline constexpr char DevicePluginAttributeTrue[] = "true";
inline constexpr char DevicePluginAttributeFalse[] = "false";

// Modes
inline constexpr char DeviceModeSingleReflectance[] = "SingleReflectance";
inline constexpr char DeviceModeScanningReflectance[] = "ScanningReflectance";
inline constexpr char DeviceModeSingleEmission[] = "SingleEmission";
inline constexpr char DeviceModeSingleAmbientLight[] = "SingleAmbientLight";

// Calibrating is not zero, so a plain truth test would take a running calibration for a finished
// one. Compare with Calibrated instead.
enum : YKCalibrationStatus { Calibrating = -1, NotCalibrated = 0, Calibrated = 1 };

// Result codes of commands.
enum : YKError {
    // Zero lets a result be tested as a condition: tk560 returns or responds at once when a code
    // converts to true. The numbers are written out and have gaps, as from 1 to 3, so a new entry
    // does not shift the others.
    ErrorNone = 0,
    ErrorNotConnected = 1,
    ErrorNotReady = 3,
    ErrorModeChangeFailed = 4,
    ErrorCalibrationFailed = 5,
    // tk560 also gives this to a command that arrives while another awaits its reading, and to one
    // whose reading never completes.
    ErrorMeasurementFailed = 6,
    ErrorUnsupportedMode = 7,
    ErrorCalibrationRunning = 8,
    ErrorInvalidArgument = 9,
    ErrorNoData = 10,
    ErrorNotCalibrated = 11, // also: the white tile is dirty
    ErrorNoSoftwareMeasurement = 13,
    ErrorUnknown = 14,
    ErrorUnknownCommand = 15,
    ErrorDeviceNotAvailable = 23,
    ErrorNoSubstrateWhite = 24,
    ErrorStripNotRead = 25,
    ErrorProblemCalibrating = 27,
    ErrorDeviceCorrupted = 28,
    ErrorCommunication = 29,
    ErrorNoMeasurementMode = 30,
    ErrorWrongSensorPosition = 31,
    ErrorCorrelationFailed = 32,
    ErrorNoReferenceLine = 33,
    ErrorNoCalibrationByButton = 47,
    ErrorNotImplemented = -1,
    ErrorNoHardware = -1020, // the plug-in found no instrument, or could not open it
    ErrorNoProcess = -1021,
    ErrorLocked = -1022,
};

} // namespace CorvaneDevice
