/*
 * Builds the record of one device and decides when two records count as equal. The constructor
 * takes the fields as its caller gives them and checks none, while a default record stays at
 * DeviceType_None.
 */
#include "records/DeviceProfileRecord.h"

#include <tuple>

DeviceProfileRecord::DeviceProfileRecord(DeviceType type, const QString& name, const QString& profile,
                                         const QDateTime& created, const QString& matrix, int reminderPeriod,
                                         eAmbientMonitoringMode ambientMode, int ambientPeriod, bool adjustBrightness,
                                         bool adjustContrast, bool adjustRGBGains)
    : deviceType(type)
    , deviceName(name)
    , profileFileName(profile)
    , profileCreationDate(created)
    , brightness(adjustBrightness)
    , contrast(adjustContrast)
    , rgbGains(adjustRGBGains)
    , calibrationMatrix(matrix)
    , reminder(reminderPeriod)
    , ambientMonitoringMode(ambientMode)
    , ambientLightPeriod(ambientPeriod) {}

bool DeviceProfileRecord::operator==(const DeviceProfileRecord& other) const {
    // The tuple refers to the fields rather than copying them, which works because both records
    // outlive the comparison. A field added to the struct is ignored by == until it is listed
    // here.
    const auto compared = [](const DeviceProfileRecord& record) {
        return std::tie(record.deviceType, record.deviceName, record.profileFileName, record.profileCreationDate,
                        record.calibrationMatrix, record.reminder, record.ambientMonitoringMode,
                        record.ambientLightPeriod);
    };
    return compared(*this) == compared(other);
}
