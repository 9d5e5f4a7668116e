#pragma once

#include <QPixmap>
#include <QWidget>

#include <memory>
#include <optional>
#include <string>

namespace CorvaneDevice {
class DeviceController;
}
namespace Ui {
class DeviceStatusBaseWidget;
}

// The strip of pictures that shows on a measuring page which instrument is there and how it stands: calibration, mode,
// illumination, page of the chart, errors. Transparent pictures lie on top of each other, below a title and a message.
//
// The panel listens to nobody: its page passes the controller's events on to it.
class DeviceStatusControlBase : public QWidget {
    Q_OBJECT

public:
    using Controller = CorvaneDevice::DeviceController;

    explicit DeviceStatusControlBase(QWidget* parent = nullptr);
    ~DeviceStatusControlBase() override;

    // --- The instrument's events
    virtual void deviceBecameOffline();
    virtual void deviceBecameReady(Controller* controller);
    virtual void deviceDidChangeMode(Controller* controller);
    virtual void deviceErrorOcurred(Controller* controller, int errorCode);
    virtual void deviceBeginCalibration(Controller* controller);
    virtual void deviceFinishCalibration(Controller* controller, int errorCode);
    virtual void deviceChangeCalibration(Controller* controller, int status);
    virtual void deviceStartMeasuring(Controller*) {}

    // --- The layers; an empty picture clears one
    virtual void setDevicePixmap(const QPixmap& picture);
    virtual void setCalibration(const QString& title, const QPixmap& picture);
    virtual void setFilterModePixmap(const QPixmap& lower, const QPixmap& upper);
    virtual void setBarcodeModePixmap(const QPixmap& picture);
    virtual void setScanningModePixmap(const QPixmap& picture);
    virtual void setYKGAPixmap(const QPixmap& picture);
    virtual void setErrorPixmap(const QPixmap& picture);
    virtual void setError(int errorCode);
    virtual void clearError(); // with the message

    void setDeviceStatusTitle(const QString& title);
    void setDeviceStatusText(const QString& text);
    void setPageNumberStatus(int page); // -1 hides it
    void setPageNumberStatus(int page, int count);

protected:
    // --- What makes the panel that of one instrument
    virtual QString notFoundTitle() const = 0;
    virtual QPixmap devicePicture(Controller* controller) const = 0;
    virtual void showDeviceInfo(Controller* controller) = 0;
    virtual QString calibrationFailure(Controller* controller) const;

    // --- Tools for it
    static QPixmap load(const char* name);

    struct ModeSigns {
        std::string mode;
        QPixmap scan;
        std::optional<QPixmap> filter = {}; // stays as it is
    };
    // Clears the sign of a mode that isn't among them, and answers false.
    bool showMode(const std::string& mode, std::initializer_list<ModeSigns> modes);
    void showCalibration(int status);
    void showIllumination(Controller* controller, const char* panel);

    const QPixmap _calibrated = load("CALstate-true");
    const QPixmap _notCalibrated = load("CALstate-false");
    const QPixmap _noDevice = load("nodevice");
    const QPixmap _uvIncluded = load("Mode-UVincluded");
    const QPixmap _uvCut = load("Mode-UVcut");
    const QPixmap _m0m2 = load("Mode-M0M2");
    const QPixmap _m0m1m2 = load("Mode-M012");
    const QPixmap _obc = load("Mode-OBC");
    const QPixmap _barcode = load("Feedra-Barcode");
    const QPixmap _spot = load("Sondor-Spot");
    const QPixmap _singleScan = load("Single-Scan");
    const QPixmap _dualScan = load("Dual-Scan");
    const QPixmap _screen = load("Screen");
    const QPixmap _ambient = load("Mode-Ambient");
    const QPixmap _ykga = load("YKGA");
    const QPixmap _error = load("Error");

private:
    void showPageNumber(const QString& text);

    std::unique_ptr<Ui::DeviceStatusBaseWidget> _ui;
};
