/*
 * Gives the framework's objects to callers as opaque handles, next to the plain number types that
 * go with them. Each handle but YKTypeRef points to a const struct of its own, so the compiler
 * refuses an instrument where a text is expected, while all of them convert to YKTypeRef without a
 * cast.
 */
#pragma once

#include <cstdint>

using YKTypeRef = const void*; // any framework object

using YKStringRef = const struct __YKString*;
using YKNumberRef = const struct __YKNumber*;
using YKArrayRef = const struct __YKArray*;
using YKDictionaryRef = const struct __YKDictionary*;
using YKDataRef = const struct __YKData*;
using YKAutoreleasePoolRef = const struct __YKAutoreleasePool*;

using YKDeviceCenterRef = const struct __YKDeviceCenter*;
using YKDeviceRef = const struct __YKDevice*;
using YKDeviceCommandRef = const struct __YKDeviceCommand*;
using YKDeviceCommandResponseRef = const struct __YKDeviceCommandResponse*;
using YKReceiptRef = const struct __YKReceipt*;

using YKMeasurementSetRef = const struct __YKMeasurementSet*;
using YKMeasurementRef = const struct __YKMeasurement*;
using YKMeasurementColorRef = const struct __YKMeasurementColor*;

using YKHardwareManagerRef = const struct __YKHardwareManager*;
using YKHardwareDeviceRef = const struct __YKHardwareDevice*;
using YKLibraryRef = const struct __YKLibrary*;

using YKIndex = std::int64_t;
using YKTypeID = std::uint32_t;
using YKError = std::int32_t;              // result code of a command, 0 success
using YKCalibrationStatus = int;           // 1 calibrated, 0 not, -1 calibrating
using YKDeviceChangeFlags = std::uint32_t; // YKDeviceChange... bits

// Single bits, so that one YKDeviceChangeFlags can hold several changes: connected and available
// together are 0x010 | 0x020 = 0x030. No name stands for 0x002.
enum YKDeviceChange : YKDeviceChangeFlags {
    YKDeviceChangeCalibrationStatus = 0x001,
    YKDeviceChangeMode = 0x004,
    YKDeviceChangeModes = 0x008,
    YKDeviceChangeConnected = 0x010,
    YKDeviceChangeAvailable = 0x020,
    YKDeviceChangeEnabled = 0x040,
    YKDeviceChangeSerialNumber = 0x080,
    YKDeviceChangeSoftwareMeasure = 0x100,
    YKDeviceChangeLockHolder = 0x200,
    YKDeviceChangeAttributes = 0x400,
    YKDeviceChangeProxy = 0x800,
};

// What a device observer is told.
enum YKDeviceNotice : std::uint32_t {
    // Plain numbers, not bits: 3 is a notice of its own and doesn't mean 1 and 2 together.
    YKDeviceAppeared = 1,
    YKDeviceGone = 2,
    YKDeviceChanged = 3,
};
