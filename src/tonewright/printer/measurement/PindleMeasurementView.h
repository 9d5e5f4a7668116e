#pragma once

#include "instruments/PindleDeviceController.h"
#include "printer/measurement/DoubtedRow.h"
#include "printer/measurement/MeasurementViewBase.h"

// The page of the compact instrument. It reads columns, each started at the instrument, whose dial also leads to its
// white tile. When the first chart is done, the second is there to be printed.
class PindleMeasurementView : public MeasurementViewBase, public CorvaneDevice::PindleDeviceControllerListener {
    Q_OBJECT

public:
    PindleMeasurementView();

    void deviceControllerDidChangeStep(Controller* sender, int step) override;
    void deviceControllerDidBeginMeasure(Controller* sender, bool startedByInstrumentButton) override;
    void deviceControllerDidReceiveMeasurement(Controller* sender, const Readings& readings) override;
    void deviceControllerDidBeginCalibration(Controller* sender) override;
    void deviceControllerDidFinishCalibration(Controller* sender, bool startedByInstrumentButton, int code) override;
    void deviceControllerDidChangeMode(Controller* sender, const std::string& mode) override;
    void deviceControllerDidChangeCalibrationStatus(Controller* sender, int status) override;
    void deviceControllerDidReceiveError(Controller* sender, int code) override;
    void deviceControllerDidChangeAttributes(Controller*, const Attributes&) override {}
    void deviceControllerDidDevicesChanged(Controller*) override {}

protected:
    CorvaneDevice::PindleDeviceController* controller() const override;
    CorvaneDevice::IDeviceControllerListener* listener() override { return this; }
    void initUI() override;
    void handleDeviceMeasurementMode(eMeasurementMode) override {} // there is no other
    void registerListeners() override;

private:
    void restart();
    void beginChart();
    QString currentColumn() const;
    // Null when it was stored, else what the user is told.
    QString storeColumn(const Readings& readings);
    void moveOn();

    DoubtedRow _doubtedColumn;
};
