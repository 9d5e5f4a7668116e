#pragma once

#include "instruments/FeedraDeviceController.h"
#include "printer/measurement/AutomaticMeasurementView.h"

class FeedraDeviceStatusControl;
class QFileInfo;

// The page of the chart reader. It is told the chart's layout, or finds the chart by the bar code on the sheet, and
// reads two rows at a time, the whole sheet once for each light.
class FeedraMeasurementView : public AutomaticMeasurementView, public CorvaneDevice::FeedraDeviceControllerListener {
    Q_OBJECT

public:
    explicit FeedraMeasurementView(const TestChartInfo& printerChart); // it outlives the view, unlike a workflow's own

    void onUpdateView() override;

    void deviceControllerDidChangeStep(Controller* sender, int step) override;
    void deviceControllerDidFinishPrescan(Controller* sender) override;
    void deviceControllerDidReceiveMeasurement(Controller* sender, const Readings& readings) override;
    void deviceControllerDidChangeMode(Controller* sender, const std::string& mode) override;
    void deviceControllerDidReceiveError(Controller* sender, int code) override;
    void deviceControllerDidBeginCalibration(Controller*) override {}
    void deviceControllerDidFinishCalibration(Controller*, bool, int) override {}
    void deviceControllerDidChangeCalibrationStatus(Controller*, int) override {}
    void deviceControllerDidChangeAttributes(Controller*, const Attributes&) override {}
    void deviceControllerDidDevicesChanged(Controller*) override {}

protected:
    CorvaneDevice::FeedraDeviceController* controller() const override;
    CorvaneDevice::IDeviceControllerListener* listener() override { return this; }
    void initUI() override;
    void handleDeviceMeasurementMode(eMeasurementMode mode) override;
    eIlluminationMode singleLight() const override { return IlluminationMode_M2; }
    QString decodeError(int code) const override;
    bool findsPageItself() const override;
    void startPage() override;
    QString pageRequest() const override;

private:
    FeedraDeviceStatusControl& status() const;
    static bool isDual();
    void updateMessageForNextItem();
    void giveUp(const QString& reason);

    static CorvaneDevice::FeedraDeviceController::FeedraParameters createFeedraParams();
    bool shouldLocateChart(const QString& name);
    void measureChart(const QFileInfo& file, int page);

    bool _keepMessage = false; // over the reader's next report that it is ready
};
