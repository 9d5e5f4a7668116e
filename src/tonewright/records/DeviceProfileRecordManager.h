#pragma once

#include "records/DeviceProfileRecord.h"
#include "records/DeviceProfileRecordWriter.h"

#include <QList>
#include <QObject>

struct DisplayInfo;

// The records of all devices that the application has met, in groups of the user's settings store.
class DeviceProfileRecordManager : public QObject {
    Q_OBJECT

public:
    static const QString DEVICES_SECTION_KEY;
    static const QString DISPLAYS_SECTION_KEY;
    static const QString PRINTERS_SECTION_KEY;
    static const QString DISPLAY_CONNECTED;
    static const QString DISPLAY_Lucern3_CAL_MATRIX_KEY;
    static const QString REMINDER_KEY;
    static const QString AMBIENT_MONITORING_MODE;
    static const QString PERFORM_AMBIENT_LIGHT_PERIOD;
    static const QString PROFILE_FILENAME_KEY;
    static const QString PROFILE_CREATION_DATE_KEY;

    static DeviceProfileRecordManager* getInstance();

    virtual void updateDisplayProfileRecord(const DisplaySpecificSettings& options);
    virtual void updateDisplaySpecificSetting(const QString& key, const QVariant& value, const QString& displayName);
    // A record without a type when the device has none yet.
    virtual DeviceProfileRecord getDeviceProfileRecord(DeviceType type, const QString& name);
    virtual QList<QString> getDisplayProfileNames(); // one for each display, empty where there is none
    virtual QList<QString> getDisplayNames();
    // These displays are connected now, and no others.
    virtual void updateDisplaysConnected(const QList<DisplayInfo>& displays);

    // The name of one unit's record, which it keeps. Another one that is called the same gets a number.
    QString nameOfDisplay(const QString& hardwareId, const QString& calledName);

    // --- Steps of the above. Between begin and end the store is in the device's group.
    bool beginWorkingWithDevice(DeviceType type, const QString& name); // answers whether it has a record
    void endWorkingWithDevice();
    void readDeviceProfileRecord(DeviceProfileRecord& record);
    void writeDisplaySpecificSettings(const DisplaySpecificSettings& options);
    QList<QString> readDisplayProfileNames();

private:
    DeviceProfileRecordManager() = default;

    DeviceProfileRecordWriter _store;
};
