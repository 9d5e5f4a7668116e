#pragma once

// Access to the compact spectrophotometer. All its state is in options, which are texts. This form of the library knows
// a simulated instrument only.

enum PINDLE_Result : int {
    PINDLE_NoError = 0,
    PINDLE_NotReady = 1,
    PINDLE_NotConnected = 2,
    PINDLE_CommunicationError = 3,
    PINDLE_Corrupted = 4,
    PINDLE_NoMeasurementMode = 5,
    PINDLE_CalibrationFailed = 6,
    PINDLE_WrongSensorPosition = 7,
    PINDLE_NoSubstrateWhite = 8,
    PINDLE_StripNotRead = 9,
    PINDLE_CorrelationFailed = 10,
    PINDLE_NoReferenceLine = 11,
    PINDLE_NoData = 12,
    PINDLE_InvalidArgument = 13,
    PINDLE_CalibrationProblem = 15,
};

enum PINDLE_DeviceMessage : int { PINDLE_ButtonPressed = 0, PINDLE_PositionChanged = 2 };
enum PINDLE_SensorPosition : int { PINDLE_CalibrationPosition = 2001, PINDLE_MeasurementPosition = 2002 };
enum { PINDLE_SpectrumSize = 36 }; // 380 to 730 nm

// Called on a thread of the library.
using PINDLE_DeviceMessageHandler = void (*)(PINDLE_DeviceMessage message, const char* text, void* context);

#pragma GCC visibility push(default)
extern "C" {

PINDLE_Result PINDLE_IsConnected();
const char* PINDLE_GetOption(const char* name); // never null; lasts until the thread's next call
PINDLE_Result PINDLE_SetOption(const char* name, const char* value);
PINDLE_SensorPosition PINDLE_GetSensorPosition();
void PINDLE_AddDeviceMessageHandler(PINDLE_DeviceMessageHandler handler, void* context);
void PINDLE_RemoveDeviceMessageHandler(PINDLE_DeviceMessageHandler handler); // not from inside it

// In the mode that the option "MeasurementMode" names.
PINDLE_Result PINDLE_Calibrate();
PINDLE_Result PINDLE_TriggerMeasurement();
int PINDLE_GetNumberOfAvailableSamples();
PINDLE_Result PINDLE_GetSpectrum(double spectrum[PINDLE_SpectrumSize], int sample);
PINDLE_Result PINDLE_GetTriStimulus(double lab[3], int sample); // D50, 2 degrees
}
#pragma GCC visibility pop
