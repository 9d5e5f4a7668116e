#pragma once

#include <QObject>

#include <string>

class WorkflowSettings;

// The default display instrument: the user's choice of what displays are measured with.
class DeviceSettings : public QObject {
    Q_OBJECT

public:
    static const QString OLD_SONDOR_DEVICE_NAME;
    static const QString SONDOR_DEVICE_NAME;
    static const QString Lucern3_DEVICE_NAME;
    static const QString DEFAULT_DISPLAY_DEVICE_NAME;

    static DeviceSettings* getInstance();

    QString getDefaultDisplayDeviceName() const;
    bool hasUserSpecifiedDefaultDisplayDeviceName() const;
    void setDefaultDisplayDeviceName(const QString& name);
    void setDefaultDisplayDeviceNameFromInternalName(const QString& identifier);

    int getDefaultMeasurementDevice();                 // a MeasurementDevice, or -1 when the stored name is none
    std::string getInternalDefaultDisplayDeviceName(); // its identifier in the device framework
    // For this run only, and without telling anybody.
    void setSelectedMeasurementDevice(const QString& name);

signals:
    void sgDefaultDisplayDeviceChanged();

private:
    DeviceSettings();

    WorkflowSettings* _settings;
    int _device = -1; // not determined
};
