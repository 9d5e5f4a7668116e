#pragma once

#include <QDateTime>
#include <QString>

enum eAmbientMonitoringMode : int;

enum DeviceType : int {
    DeviceType_None = -1,
    DeviceType_Display = 0,
    DeviceType_Printer = 1,
    DeviceType_Projector = 2, // filed with the displays
};

// What the application remembers of one device.
struct DeviceProfileRecord {
    DeviceProfileRecord() = default;
    DeviceProfileRecord(DeviceType type, const QString& name, const QString& profile, const QDateTime& created,
                        const QString& matrix, int reminderPeriod, eAmbientMonitoringMode ambientMode,
                        int ambientPeriod, bool adjustBrightness, bool adjustContrast, bool adjustRGBGains);

    // The three adjustments don't count.
    bool operator==(const DeviceProfileRecord& other) const;
    bool operator!=(const DeviceProfileRecord& other) const { return !(*this == other); }

    DeviceType deviceType = DeviceType_None; // none: the device has no record yet
    QString deviceName;
    QString profileFileName;
    QDateTime profileCreationDate;
    bool brightness = true; // adjusted before measuring, like the next two
    bool contrast = true;
    bool rgbGains = false;
    QString calibrationMatrix;
    int reminder = 0;
    eAmbientMonitoringMode ambientMonitoringMode{};
    int ambientLightPeriod = 0;
};

// What the display options say about the display they belong to; DisplayProfileOptionsInfo converts to it.
struct DisplaySpecificSettings {
    QString displayName;
    QString calibrationMatrix;
    bool brightness;
    bool contrast;
    bool rgbGains;
};
