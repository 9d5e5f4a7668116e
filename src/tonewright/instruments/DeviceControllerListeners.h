#pragma once

#include "binding/Measurement.h"

#include <map>

namespace CorvaneDevice {

class DeviceController;

// Where a controller stands. Each family of instruments goes its own way through these steps; the pages move it on.
enum DeviceControllerStep : int {
    Step_Offline = 0,
    Step_Online = 1, // and idle
    Step_CalibrationNeeded = 2,
    Step_MeasureSpots = 3,
    Step_MeasureRows = 4,
    Step_Cancelling = 5,
    Step_Error = 6, // goes on to Step_Online

    // Scanning table
    Step_TableSpotMode = 100,
    Step_TableCorner1 = 101, // top left
    Step_TableCorner2 = 102, // bottom left
    Step_TableCorner3 = 103, // bottom right
    Step_TableTargetInfo = 104,
    Step_TableScanMode = 105,
    Step_TableCancelled = 106,
    Step_TableMeasured = 107,

    // Spectrophotometers
    Step_SetMode = 200,
    Step_ClearCalibration = 201,

    // Chart reader
    Step_ReaderPrescan = 300,
    Step_ReaderInsertChart = 301,
    Step_ReaderDescribeChart = 302,
    Step_ReaderReady = 303,
    Step_ReaderCancelled = 304,
    Step_ReaderMeasured = 305,
};

// What a page hears of an instrument. All calls come on the GUI thread. A listener may unregister in any of them, and
// must before it is destroyed.
class IDeviceControllerListener {
public:
    virtual void deviceControllerDidChangeStep(DeviceController* controller, int step) = 0;
    // One reading for each patch.
    virtual void deviceControllerDidReceiveMeasurement(DeviceController* controller,
                                                       const std::vector<Measurement>& measurements) = 0;
    virtual void deviceControllerDidBeginCalibration(DeviceController* controller) = 0;
    virtual void deviceControllerDidFinishCalibration(DeviceController* controller, bool startedByInstrumentButton,
                                                      int errorCode) = 0;
    virtual void deviceControllerDidChangeMode(DeviceController* controller, const std::string& mode) = 0;
    virtual void deviceControllerDidChangeCalibrationStatus(DeviceController* controller, int status) = 0;
    virtual void deviceControllerDidReceiveError(DeviceController* controller, int errorCode) = 0;
    // With their new values; one that is gone has an empty text.
    virtual void deviceControllerDidChangeAttributes(DeviceController* controller,
                                                     const std::map<std::string, std::string>& attributes) = 0;
    virtual void deviceControllerDidDevicesChanged(DeviceController* controller) = 0;

protected:
    ~IDeviceControllerListener() = default;
};

class SondorDeviceControllerListener : public IDeviceControllerListener {
public:
    virtual void deviceControllerDidBeginMeasure(DeviceController* controller, bool startedByInstrumentButton) = 0;

protected:
    ~SondorDeviceControllerListener() = default;
};

class PindleDeviceControllerListener : public IDeviceControllerListener {
public:
    virtual void deviceControllerDidBeginMeasure(DeviceController* controller, bool startedByInstrumentButton) = 0;

protected:
    ~PindleDeviceControllerListener() = default;
};

class FeedraDeviceControllerListener : public IDeviceControllerListener {
public:
    virtual void deviceControllerDidFinishPrescan(DeviceController* controller) = 0;

protected:
    ~FeedraDeviceControllerListener() = default;
};

class Lucern3DeviceControllerListener : public IDeviceControllerListener {
public:
    virtual void deviceCalibrationMatrices(DeviceController* controller,
                                           const std::vector<std::string>& matrixKeys) = 0;
    virtual void updateDeviceStatus() {}

protected:
    ~Lucern3DeviceControllerListener() = default;
};

} // namespace CorvaneDevice
