#pragma once

#include "display/measurement/DisplayInstrument.h"
#include "instruments/DeviceControllerListeners.h"

#include <QColor>
#include <QWidget>

class QxtConfirmationMessage;
class ScreenPatchesPainter;

namespace YKCT {
class MeasuredColorValue;
}

// Where a full-screen page wants to go.
enum ePageAction : int { PageAction_Forward = 0, PageAction_Back = 1 };

Q_DECLARE_METATYPE(ePageAction)

// Shows a colour on a display and has the display instrument measure it. Base of all full-screen pages and of the
// objects that drive a monitor.
class BaseDeviceView : public QWidget, public CorvaneDevice::SondorDeviceControllerListener {
    Q_OBJECT

public:
    using Controller = CorvaneDevice::DeviceController;

    // The painter stays the caller's and may be null. An empty instrument name stands for none.
    BaseDeviceView(ScreenPatchesPainter* painter, const std::string& instrument, QWidget* parent = nullptr);
    ~BaseDeviceView() override;

    void setInstrumentName(const std::string& name);
    virtual void attachInstrument(); // listens from now on, and hears at once how the instrument stands
    virtual void detachInstrument();

    virtual void displayColor(const QColor& color); // at once
    virtual void showPage(ePageAction) {}
    virtual void hidePage() {}
    virtual void onNextPageClicked() {}
    virtual void onPreviousPageClicked() {}
    virtual void measureNextPatch();
    // Takes over what the instrument measured, with XYZ also for a spectrum.
    virtual bool processMeasurements(const CorvaneDevice::Measurement& measurement, YKCT::MeasuredColorValue& value);
    virtual bool showFlatMessage(QxtConfirmationMessage* message, const QPoint& position); // whether it ended with Ok

    // --- From the instrument
    void deviceControllerDidChangeStep(Controller* controller, int step) override;
    void deviceControllerDidReceiveMeasurement(Controller*, const std::vector<CorvaneDevice::Measurement>&) override {}
    void deviceControllerDidBeginCalibration(Controller*) override {}
    void deviceControllerDidFinishCalibration(Controller* controller, bool byButton, int errorCode) override;
    void deviceControllerDidChangeMode(Controller* controller, const std::string& mode) override;
    void deviceControllerDidChangeCalibrationStatus(Controller*, int) override {}
    void deviceControllerDidReceiveError(Controller* controller, int errorCode) override;
    void deviceControllerDidChangeAttributes(Controller*, const std::map<std::string, std::string>&) override {}
    void deviceControllerDidDevicesChanged(Controller*) override {}
    void deviceControllerDidBeginMeasure(Controller*, bool) override {}

signals:
    void sgChangePage(ePageAction action);

protected:
    virtual void instrumentStateChanged(DisplayInstrument::eState) {}
    virtual void instrumentFailed(int /*code*/) {} // comes after the instrument's own call

    bool isAttached() const { return _isAttached; }
    ScreenPatchesPainter* painter() const { return _painter; }
    const QColor& currentColor() const { return _color; }

    DisplayInstrument _instrument;

private:
    ScreenPatchesPainter* const _painter;
    QColor _color = Qt::white;
    bool _isAttached = false;
};
