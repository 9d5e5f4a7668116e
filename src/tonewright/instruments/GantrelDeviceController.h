#pragma once

#include "instruments/DeviceController.h"

enum eWorkflowType : int;

namespace CorvaneDevice {

// The scanning table: an arm that carries the spectrophotometer over a chart, held by an electrostatic foil. The user
// first moves the arm to three corners of the chart and presses the instrument's button there.
class GantrelDeviceController : public DeviceController {
public:
    struct Position {
        float x = 0, y = 0;
    };

    GantrelDeviceController();

    void measure() override; // the rows that are still to come
    void cancelMeasure();    // after the row that is being measured
    void cancelPositioning();
    void restart();
    int currentMeasureRow() const { return _currentRow; } // how many rows have come
    int numberOfRowsInTarget() const { return _rows; }

    // One page of the chart. With 0 measurements for each spot it is scanned as a whole, else row by row.
    void setTargetInfo(int rows, int columns, bool lowResolution, int measurementsPerSpot, int lastRowColumns);

    // Whether the three corners can be those of the chart. The lengths are those of one patch.
    bool pointsFormRectangle(double patchWidth, double patchHeight, eWorkflowType type, DeviceDimensionError& error);
    bool isCorrectLength(double left, double bottom, double patchWidth, double patchHeight) const;
    static bool isRightAngle(double left, double bottom, double diagonal);
    static double distance(const Position& first, const Position& second);
    static constexpr double patchGap() { return 1.0; }

    void enableElectrostaticFoil(bool on);
    void sendHeadToMeasurePosition();

    int getIlluminationMode() const override;
    virtual bool hasUVCutFilter() const;
    bool isGantrelGen2() const;
    bool hasUVLed() const;
    bool supportDualScan() const { return hasUVLed(); }
    // Asks for it; the user is told when it is too old.
    virtual void firmwareVersion();

protected:
    int nextStep() const override;
    void processCurrentStep() override;
    void deviceBecameOnline(IDeviceControllerListener* newcomer) override;

    void deviceCalibrationCommandDidBegin(const Command& command) override;
    void deviceCalibrationCommandCompleted(const Command& command, int errorCode) override;
    void deviceMeasureCommandCompleted(const Command& command, const Measurements& measurements,
                                       int errorCode) override;
    void deviceSetModeCommandCompleted(const Command& command, int errorCode) override;
    void deviceCancelCommandCompleted(const Command& command) override;
    bool processReceiveCommandResponse(const CommandResponse& response) override;
    void deviceCustomCommandCompleted(const Command& command, int errorCode) override;
    void deviceAttributesDidChange(const Attributes& changed) override;

private:
    void sendAttribute(const std::string& key, const std::string& value);
    void sendCancelMeasurement();
    void rowMeasured(const Measurements& measurements);
    void checkFirmware(const std::string& version);

    bool _firmwareCheckPending = true;
    bool _cancelRequested = false;
    Position _topLeft, _bottomLeft, _bottomRight;
    int _rows = 0;
    int _columns = 0;
    int _lastRowColumns = 0;
    int _currentRow = -1;
    int _measurementsPerSpot = 0;
};

} // namespace CorvaneDevice
