#pragma once

#include "binding/Framework.h"
#include "binding/MeasurementDevices.h"

#include <corvanedevice/devicecenter.h>

#include <QObject>

class YKMeasurementSetWrapper;

// Makes the application known to the device framework, and speaks to whole instruments directly. It tells only of the
// answers to its own last command; measuring pages use the controllers instead.
class DeviceSDKWrapper : public QObject {
    Q_OBJECT

public:
    DeviceSDKWrapper() = default;
    ~DeviceSDKWrapper() override;

    // Once, at start-up. Until then there are no devices.
    virtual void initializeDriver();
    void endDriver(const std::string& deviceName);
    void doReceiveInBackgroundForSondor(bool inBackground);
    bool getReceiveInBackgroundForSondor() const { return _inBackground; }

    // --- Without the instrument these answer false, 0 or nothing.
    virtual bool isAvailable(MeasurementDevice device);
    virtual bool isEnabled(MeasurementDevice device);
    virtual bool isConnected(MeasurementDevice device);
    virtual bool enable(MeasurementDevice device);
    virtual bool disableDevice(MeasurementDevice device);
    virtual bool isCalibrated(MeasurementDevice device); // black
    virtual bool measure(MeasurementDevice device);
    virtual bool lock(MeasurementDevice device);
    virtual bool unlock(MeasurementDevice device);
    virtual int getCalibrationStatus(MeasurementDevice device);
    virtual bool setCurrentMode(const QString& mode, MeasurementDevice device);
    virtual QString getCurrentMode(MeasurementDevice device);
    virtual QStringList getModes(MeasurementDevice device);

signals:
    void sgDeviceState(MeasurementDevice device);
    void sgMeasurementSetReceived(YKMeasurementSetWrapper* measurements, MeasurementDevice device); // to be deleted
    void sgDeviceError(int errorCode, MeasurementDevice device);
    void sgLockCommand(bool success);
    void sgSetModeCommand(bool success);

private:
    YKDeviceRef getDevice(MeasurementDevice device);
    void observeSondor(bool inBackground);
    bool keepReceipt(YKReceiptRef receipt);
    void onDeviceCallback(YKDeviceRef device);
    void onControlResponseCallback(YKDeviceCommandResponseRef response);

    YKDeviceCenterRef _center = nullptr;
    CorvaneDevice::Owned<YKReceiptRef> _receipt;
    bool _inBackground = false;
};
