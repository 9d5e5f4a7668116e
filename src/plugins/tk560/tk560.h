#pragma once

#include "framework/DevicePlugin.h"

#include <brightfang/brightfang.h>

#include <QTimer>

#include <atomic>
#include <optional>

// The hand-held colour-matching instrument. It measures in one mode and says so by a message; besides that it keeps
// fandecks, readings and files, which clients reach through commands of its own. The SDK's results are the codes of the
// responses.
class tk560 final : public CorvaneDevice::DevicePlugin {
public:
    tk560(YKStringRef devicePath, YKStringRef bundlePath);

private:
    using Command = CorvaneDevice::Command;
    using Data = CorvaneDevice::Data;
    using Error = CorvaneDevice::Error;
    using MutableResponse = CorvaneDevice::MutableResponse;

    // --- Connection, calibration, measurement (tk560.cpp)
    Error sdkError2Error(int result) override;
    std::string sdkGetLastError() override;
    CorvaneDevice::DevicePluginConnectResult connect() override;
    bool disconnect() override;
    bool getPluginHandlesDisconnection() override;
    Error setMode(const std::string&) override { return CorvaneDevice::ErrorModeChangeFailed; }
    Error calibrate() override;
    Error measure(CorvaneDevice::MutableMeasurementSet& set) override;
    bool wantsAdvancedMeasurements() override { return true; }
    void advancedMeasure(const Command& command) override;

    Error checked(const char* call, BQ_ResultType result);
    BQ_ResultType readInfo(const char* key, std::string& value, BQ_deviceHandleType handle);
    std::string info(const char* key);
    bool openOwnInstrument();
    void setShouldHoldDeviceHandle(bool hold);
    void setFlag(const char* attribute, bool value);
    void setCalibration(YKCalibrationStatus status);
    void updateCalibration();
    void updateCalibrationInternallyAndPost();
    void updateDiskSpace();
    void updateDeltaEInDevice();
    void addLab(CorvaneDevice::Measurement& measurement);

    static void onDeviceMessage(BQ_DeviceMessage message, const char* text, unsigned value, void* self);
    void deviceMessageFunction(BQ_DeviceMessage message, unsigned value); // on the SDK's thread
    void messageCallback(BQ_DeviceMessage message);
    void calibrationMessage(BQ_DeviceMessage message);
    void calibrationIsLost();
    void processMeasurementCallback();
    void giveUpMeasurement();

    // --- Its own commands (tk560Commands.cpp). Each gives its response's code.
    struct OwnCommand;
    static const std::vector<OwnCommand>& ownCommands();
    void registerOwnCommands();
    bool processCommand(const Command& command, MutableResponse& response) override;

    Error reboot(const Command&, MutableResponse&);
    Error changeSync(const Command& command, MutableResponse&);
    Error setClock(const Command& command, MutableResponse&);
    Error setDeltaE(const Command& command, MutableResponse&);
    Error enableFandeck(const Command& command, MutableResponse&);
    Error getPreferredFandeck(const Command&, MutableResponse& response);
    Error setPreferredFandeck(const Command& command, MutableResponse&);
    Error getMeasurements(const Command&, MutableResponse& response);
    Error getMeasurementImage(const Command& command, MutableResponse& response);
    Error deleteMeasurements(const Command& command, MutableResponse&);
    Error countRecords(long& count);

    // --- Files (tk560Files.cpp)
    Error upload(const Command& command, MutableResponse&);
    Error download(const Command& command, MutableResponse& response);
    Error setSyncImage(const Command& command, MutableResponse&);
    Error getFiles(const Command&, MutableResponse& response);
    Error deleteFile(const Command& command, MutableResponse&);
    Error hiddenClean(const Command&, MutableResponse&);

    BQ_ResultType writeFile(const sFileMetaData& about, const Data& data);
    BQ_ResultType readFile(const std::string& name, Data& data);
    BQ_ResultType writeAndClose(BQ_FileHandle& transfer, const Data& data);
    Error listFiles(std::vector<sFileMetaData>& files);
    Error removeFandeck(const char* deviceFileId, const char* fileId);

    bool _isInSync = false;
    std::optional<Command> _pendingMeasureCommand; // a client's, until the instrument has measured
    bool _hasMeasured = false;                     // while that command fetches its result
    std::unique_ptr<QTimer> _patience;             // an instrument that gives a reading up may say nothing
    int _ownCalibrations = 0;                      // asked for by clients, their end not yet reported

    // The SDK's thread uses these too.
    std::atomic<BQ_deviceHandleType> _deviceHandle = 0;
    std::atomic<bool> _shouldHoldDeviceHandle = false; // it has left the bus, perhaps only to restart
};

// The colour-difference settings, as attributes and as arguments.
inline constexpr std::pair<const char*, float BQ_DeltaESettings::*> deltaESettings[] = {
    {"MatchPerformanceTolerance", &BQ_DeltaESettings::matchPerformanceTolerance},
    {"PriorityFandeckOffset", &BQ_DeltaESettings::priorityFandeckOffset},
    {"DEWeightFactorL", &BQ_DeltaESettings::weightFactorL},
    {"DEWeightFactorC", &BQ_DeltaESettings::weightFactorC},
    {"DEWeightFactorH", &BQ_DeltaESettings::weightFactorH},
};

// Calls the SDK, and logs a failure under the function's name.
#define SDK_CALL(function, ...) checked(#function, function(__VA_ARGS__))
