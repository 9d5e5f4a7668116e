#pragma once

#include <QPixmap>
#include <QPointer>
#include <QWidget>

#include <string>

class DeviceDisplayMeasurementBase;
class QPushButton;

namespace CorvaneDevice {
class SondorDeviceController;
}

// What the pages share that start a measuring run: the panel of the default display instrument. It changes with the
// user's choice of instrument.
class BaseDisplayMeasurementView : public QWidget {
    Q_OBJECT

public:
    explicit BaseDisplayMeasurementView(QWidget* parent = nullptr);

    // Whether the page is the one that the user works with
    virtual void registerFocusChange() { _hasFocus = true; }
    virtual void unregisterFocusChange() { _hasFocus = false; }
    virtual void registerDeviceListeners();
    virtual void unregisterDeviceListeners();
    // Has a spectrophotometer of the second generation measure screens in its faster mode, or not.
    virtual void deviceModeChanged(const std::string& mode, bool accelerated);
    virtual QPushButton* getCalibrationButton() = 0;

public slots:
    virtual void onDeviceModeChanged(const QString&) {}

protected:
    // Makes the panel and puts it into these parts of the page. To be called by the page's constructor.
    void configureWidgets(QWidget* status, QWidget* instrument, bool canCancel);
    DeviceDisplayMeasurementBase* panel() const; // null without an instrument
    static QPixmap picture();                    // of what the workflow measures
    void restartWorkflowOnGotFocus();
    static CorvaneDevice::SondorDeviceController* spectrophotometer(); // may be null
    static void keepDisplaysAwake(bool keep);

private:
    void onDefaultDeviceChanged();

    QWidget* _status = nullptr;
    QWidget* _instrument = nullptr;
    bool _canCancel = false;
    bool _hasFocus = false;
    QPointer<DeviceDisplayMeasurementBase> _panel;
};
