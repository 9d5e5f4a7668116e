#pragma once

#include "binding/MeasurementDevices.h"
#include "display/measurement/DisplayInstrument.h"
#include "display/measurement/DisplayPatchMeasureDelegate.h"
#include "instruments/DeviceControllerListeners.h"
#include "instruments/DeviceStatusControlBase.h"
#include "records/DisplayEnums.h"

#include <QPointer>
#include <QWidget>

#include <memory>
#include <optional>

namespace Ui {
class DeviceDisplayMeasurementForm;
}
namespace YKCT {
class MeasuredColorValue;
}

// Guides the user until the display instrument is ready. With a request it then measures one colour, and hands the
// value over or saves it. Without one it is the instrument panel of a measuring page.
class DeviceDisplayMeasurementBase : public QWidget, public CorvaneDevice::SondorDeviceControllerListener {
    Q_OBJECT

public:
    // Null for an unknown mode. The request stays the caller's and may be null.
    static DeviceDisplayMeasurementBase* factory(DisplayPatchMeasureDelegate* request, MeasurementDevice device,
                                                 eMeasureMode mode);
    ~DeviceDisplayMeasurementBase() override;

    // The strip that shows how the instrument stands. A page puts it into a layout of its own; it goes with this
    // widget.
    DeviceStatusControlBase* statusControl() const { return _statusControl; }

    void init();              // listens to the instrument from now on, and at every later showing
    void registerListeners(); // hears at once how the instrument stands
    void unRegisterListeners();
    // Takes it out of its owner's page. Also from its own signals, so it lives on for a moment.
    void retire(QObject* owner);
    virtual void reCalibrate() {} // the user wants to calibrate anew
    void setCanCancelDeviceMeasurement(bool canCancel);

    // --- From the instrument
    using Controller = CorvaneDevice::DeviceController;
    using Measurements = std::vector<CorvaneDevice::Measurement>;
    void deviceControllerDidChangeStep(Controller* controller, int step) override;
    void deviceControllerDidReceiveMeasurement(Controller* controller, const Measurements& measurements) override;
    void deviceControllerDidBeginCalibration(Controller* controller) override;
    void deviceControllerDidFinishCalibration(Controller* controller, bool byButton, int errorCode) override;
    void deviceControllerDidChangeMode(Controller* controller, const std::string& mode) override;
    void deviceControllerDidChangeCalibrationStatus(Controller* controller, int status) override;
    void deviceControllerDidReceiveError(Controller* controller, int errorCode) override;
    void deviceControllerDidChangeAttributes(Controller*, const std::map<std::string, std::string>&) override {}
    void deviceControllerDidDevicesChanged(Controller*) override {}
    void deviceControllerDidBeginMeasure(Controller* controller, bool byButton) override;

signals:
    void sgDeviceOnline(bool online);
    void sgDeviceCalibrationChanged(bool calibrated); // ready to measure
    void sgDeviceModeChanged(const QString& mode);
    void sgSavedMeasurements(const QString& file, bool isWhite); // its name alone
    void sgCancelled(bool isWhite);

protected:
    DeviceDisplayMeasurementBase(DisplayPatchMeasureDelegate* request, eMeasureMode mode, const std::string& instrument,
                                 DeviceStatusControlBase* statusControl);

    virtual void prepareInstrument() {} // before it is listened to
    virtual QString savedMeasurementsPath() const = 0;

    DisplayInstrument _instrument;

    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    class PatchWindow;

    void initPage();
    void showState(DisplayInstrument::eState state);
    void showPage();
    QString stateText() const;
    const char* picture() const;
    bool isWhite() const;

    void togglePatchWindow();
    void measure();
    bool accept(const Measurements& measurements);
    void showValue();

    void end(); // to be followed by nothing but the signal: its receiver may replace this widget
    void keep();
    void save();
    void cancel();

    DisplayPatchMeasureDelegate* const _request;
    const eMeasureMode _mode;
    const QPointer<DeviceStatusControlBase> _statusControl;
    const std::unique_ptr<Ui::DeviceDisplayMeasurementForm> ui;
    std::unique_ptr<PatchWindow> _patchWindow;
    std::unique_ptr<YKCT::MeasuredColorValue> _value; // the last one of use
    QString _complaint;                               // about the last reading or the instrument
    std::optional<bool> _isOnline;
    bool _listensWhenShown = false;
    bool _isListening = false;
};

class SondorDisplayMeasurement : public DeviceDisplayMeasurementBase {
    Q_OBJECT

public:
    SondorDisplayMeasurement(DisplayPatchMeasureDelegate* request, eMeasureMode mode);

    void reCalibrate() override;

protected:
    void prepareInstrument() override;
    QString savedMeasurementsPath() const override;
};

class Lucern3DisplayMeasurement : public DeviceDisplayMeasurementBase {
    Q_OBJECT

public:
    Lucern3DisplayMeasurement(DisplayPatchMeasureDelegate* request, eMeasureMode mode);

protected:
    QString savedMeasurementsPath() const override;
};
