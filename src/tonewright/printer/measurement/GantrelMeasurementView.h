/*
 * Declares the page that drives the scanning table, and a variant of it for the second generation.
 * The page listens to the device controller, whose step reports set the pace, while the base class
 * supplies the parts shared by automatic instruments. The variant replaces just the choice of
 * modes and the way the scanning mode is set, so the corners, the rows and the errors run through
 * the same code.
 */
#pragma once

#include "instruments/GantrelDeviceController.h"
#include "printer/measurement/AutomaticMeasurementView.h"

class GantrelPatchGridScene;

// The page of the scanning table. For each sheet the user shows the arm three corners; then the table reads it row by
// row.
class GantrelMeasurementView : public AutomaticMeasurementView, public CorvaneDevice::IDeviceControllerListener {
    Q_OBJECT

public:
    GantrelMeasurementView();

    void onUpdateView() override;

    void deviceControllerDidChangeStep(Controller* sender, int step) override;
    void deviceControllerDidReceiveMeasurement(Controller* sender, const Readings& readings) override;
    void deviceControllerDidBeginCalibration(Controller* sender) override;
    void deviceControllerDidFinishCalibration(Controller* sender, bool startedByInstrumentButton, int code) override;
    void deviceControllerDidChangeMode(Controller* sender, const std::string& mode) override;
    void deviceControllerDidChangeCalibrationStatus(Controller*, int) override {}
    void deviceControllerDidReceiveError(Controller* sender, int code) override;
    void deviceControllerDidChangeAttributes(Controller* sender, const Attributes& changed) override;
    void deviceControllerDidDevicesChanged(Controller*) override {}

protected:
    CorvaneDevice::GantrelDeviceController* controller() const override;
    CorvaneDevice::IDeviceControllerListener* listener() override { return this; }
    void initUI() override;
    void handleDeviceMeasurementMode(eMeasurementMode mode) override;
    void chartWasLoaded() override;
    void startPage() override;
    QString pageRequest() const override;
    eIlluminationMode singleLight() const override;
    // Called when the table reaches its scan mode step. An override sets modes and must not run
    // the next step, because the caller does that.
    virtual void setScanningMode();

private:
    // Failed stops the page, while OtherColors leads to a question about the sheet.
    enum class RowResult { Stored, Failed, OtherColors };

    GantrelPatchGridScene& scene() const;
    void showCorner(int step);
    void checkCorners();
    bool shouldStartOver();
    bool shouldTryAgain(Controller::DeviceDimensionError error);
    void startToMeasure();
    void updateMessageForNextItem();

    RowResult processMeasurementsReceived(const Readings& readings);
    static double getDeltaETargetToMeasurement(const YKCT::Patch& patch);
    bool checkCorrectTargetPage();
    void cancelCompleted();
    void onShowErrorDialog(const QString& text);

    // Set once the user has been asked about the page; a cancelled page clears it.
    bool _pageCheckAsked = false;
    bool _isAsking = false; // the table goes on meanwhile
};

// The second generation, which also measures under all three lights.
class GantrelGen2MeasurementView : public GantrelMeasurementView {
    Q_OBJECT

protected:
    void initUI() override;
    void setScanningMode() override;
};
