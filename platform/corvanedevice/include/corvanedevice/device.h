#pragma once

#include <corvanedevice/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Reading. A device that the centre gave is live: it changes with the instrument.
YKStringRef YKDeviceGetName(YKDeviceRef device);
YKStringRef YKDeviceGetPath(YKDeviceRef device);
YKStringRef YKDeviceGetSerialNumber(YKDeviceRef device);
YKStringRef YKDeviceGetMode(YKDeviceRef device);
YKArrayRef YKDeviceGetModes(YKDeviceRef device);
YKDictionaryRef YKDeviceGetAttributes(YKDeviceRef device);
YKTypeRef YKDeviceGetAttributeForKey(YKDeviceRef device, YKStringRef key);
YKStringRef YKDeviceGetAttributeForKeyAsString(YKDeviceRef device, YKStringRef key);
YKArrayRef YKDeviceGetAttributeForKeyAsArray(YKDeviceRef device, YKStringRef key);
YKCalibrationStatus YKDeviceGetCalibrationStatus(YKDeviceRef device);
bool YKDeviceGetConnected(YKDeviceRef device); // usable when connected, available and enabled
bool YKDeviceGetAvailable(YKDeviceRef device);
bool YKDeviceGetEnabled(YKDeviceRef device);
bool YKDeviceGetSoftwareMeasureAvailable(YKDeviceRef device);
bool YKDeviceGetIsProxy(YKDeviceRef device);
YKStringRef YKDeviceGetLockHolder(YKDeviceRef device);
YKStringRef YKDeviceGetServiceVersion(YKDeviceRef device);
YKDeviceChangeFlags YKDeviceGetChanges(YKDeviceRef device); // during a notice, else 0

// --- Making and publishing the record of an instrument that this process serves
YKDeviceRef YKDeviceCreate();
void YKDeviceSetName(YKDeviceRef device, YKStringRef name);
void YKDeviceSetSerialNumber(YKDeviceRef device, YKStringRef serialNumber);
void YKDeviceSetCalibrationStatus(YKDeviceRef device, YKCalibrationStatus status);
void YKDeviceSetSoftwareMeasureAvailable(YKDeviceRef device, bool available);
void YKDeviceSetModes(YKDeviceRef device, YKArrayRef modes);
void YKDeviceSetMode(YKDeviceRef device, YKStringRef mode);
void YKDeviceSetServiceVersion(YKDeviceRef device, YKStringRef version);
void YKDeviceSetAvailable(YKDeviceRef device, bool available);
void YKDeviceSetConnected(YKDeviceRef device, bool connected);
void YKDeviceSetEnabled(YKDeviceRef device, bool enabled);
void YKDeviceSetIsProxy(YKDeviceRef device, bool proxy);
void YKDeviceSetLockHolder(YKDeviceRef device, YKStringRef holder); // null: none
void YKDeviceSetAttributeForKey(YKDeviceRef device, YKStringRef key, YKTypeRef value);
void YKDeviceClearAttributes(YKDeviceRef device);
void YKDevicePostStatus(YKDeviceRef device); // the whole record: what it lacks is gone for the receivers too
void YKDevicePostClose(YKDeviceRef device);

// --- Sending. The answer comes later, to the observers of command responses, with an equal receipt.
YKReceiptRef YKDeviceSendCommand(YKDeviceRef device, YKDeviceCommandRef command);
YKReceiptRef YKDeviceSendMeasureCommand(YKDeviceRef device);
YKReceiptRef YKDeviceSendSetModeCommand(YKDeviceRef device, YKStringRef mode);
YKReceiptRef YKDeviceSendEnableCommand(YKDeviceRef device, bool enable);
YKReceiptRef YKDeviceSendLockCommand(YKDeviceRef device);
YKReceiptRef YKDeviceSendUnlockCommand(YKDeviceRef device);
YKReceiptRef YKDeviceSendCalibrateCommand(YKDeviceRef device);
YKReceiptRef YKDeviceSendStatusCommand(YKDeviceRef device);
}
#pragma GCC visibility pop
