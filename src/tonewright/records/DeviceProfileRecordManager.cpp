/*
 * Keeps a group of settings for each device: Devices, then Displays or Printers, then the device's
 * name. The methods open these groups from the top level, read or write keys relative to them, and
 * close them again. They all share _store and its current group, so a begin without its end would
 * send the next call to the wrong place. Displays are also tied to a hardware id, by which
 * nameOfDisplay finds a unit's record again.
 */
#include "records/DeviceProfileRecordManager.h"

#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "vocabulary/DisplayInfo.h"

#include <QSet>

#include <algorithm>

using Manager = DeviceProfileRecordManager;

// These strings are the names inside the store. If one changes, values that were saved under the
// old name are no longer found.
const QString Manager::DEVICES_SECTION_KEY = QStringLiteral("Devices");
const QString Manager::DISPLAYS_SECTION_KEY = QStringLiteral("Displays");
const QString Manager::PRINTERS_SECTION_KEY = QStringLiteral("Printers");
const QString Manager::DISPLAY_CONNECTED = QStringLiteral("DisplayConnected");
const QString Manager::DISPLAY_Lucern3_CAL_MATRIX_KEY = QStringLiteral("CalibrationMatrix");
const QString Manager::REMINDER_KEY = QStringLiteral("Reminder");
const QString Manager::AMBIENT_MONITORING_MODE = QStringLiteral("AmbientMonitoringMode");
const QString Manager::PERFORM_AMBIENT_LIGHT_PERIOD = QStringLiteral("PerformAmbientLightPeriod");
const QString Manager::PROFILE_FILENAME_KEY = QStringLiteral("ProfileFilename");
const QString Manager::PROFILE_CREATION_DATE_KEY = QStringLiteral("ProfileCreatedDate");

namespace {

const QString BrightnessKey = QStringLiteral("Brightness");
const QString ContrastKey = QStringLiteral("Contrast");
const QString RGBGainsKey = QStringLiteral("RGBGains");
const QString HardwareIdKey = QStringLiteral("HardwareId");

// A slash in a device's name would begin another group.
QString groupName(QString deviceName) {
    // Both kinds of slash become look-alike characters, so "A/B" stays one group instead of B
    // inside A. The parameter is a copy, so the caller's name keeps its slashes.
    return deviceName.replace('/', QChar(0x2215)).replace('\\', QChar(0x29F5));
}

// Undoes groupName, so the two must change together. Otherwise names listed from the store would
// no longer equal the names that displays are called by.
QString deviceName(QString groupName) {
    return groupName.replace(QChar(0x2215), '/').replace(QChar(0x29F5), '\\');
}

} // namespace

// Destroyed at the end of the process, so that the last changes reach the store.
DeviceProfileRecordManager* DeviceProfileRecordManager::getInstance() {
    static DeviceProfileRecordManager instance;
    return &instance;
}

bool DeviceProfileRecordManager::beginWorkingWithDevice(DeviceType type, const QString& name) {
    _store.beginGroup(DEVICES_SECTION_KEY);
    switch (type) {
    case DeviceType_Display:
    case DeviceType_Projector:
        _store.beginGroup(DISPLAYS_SECTION_KEY);
        break;
    case DeviceType_Printer:
        _store.beginGroup(PRINTERS_SECTION_KEY);
        break;
    default:
        Logger::display().error(sourceLocation(), QStringLiteral("Unsupported device type: %1").arg(type));
        // Only the Devices group is open here, yet the caller still has to call
        // endWorkingWithDevice.
        return false;
    }
    // The answer is about the device's own group alone. The group is entered even if it is new,
    // and the first value written then creates it.
    return _store.beginGroup(groupName(name));
}

void DeviceProfileRecordManager::endWorkingWithDevice() {
    // Three levels match a full begin. After fewer, the surplus calls do nothing at the top level,
    // which is why work with a device must not start inside another open group.
    for (int level = 0; level < 3; ++level)
        _store.endGroup();
}

DeviceProfileRecord DeviceProfileRecordManager::getDeviceProfileRecord(DeviceType type, const QString& name) {
    DeviceProfileRecord record;
    // For an unknown device the record keeps DeviceType_None and its defaults, but the groups were
    // opened all the same and are closed below.
    if (beginWorkingWithDevice(type, name)) {
        record.deviceType = type;
        record.deviceName = name;
        readDeviceProfileRecord(record);
    }
    endWorkingWithDevice();
    return record;
}

void DeviceProfileRecordManager::readDeviceProfileRecord(DeviceProfileRecord& record) {
    // Without ambient monitoring in this edition the three values are 0, even if the store holds
    // others.
    const bool ambient = Customization::instance()->hasAmbientMonitoring();
    const auto ambientValue = [&](const QString& key) { return ambient ? _store.getIntValue(key, 0) : 0; };
    record.reminder = ambientValue(REMINDER_KEY);
    record.ambientMonitoringMode = eAmbientMonitoringMode(ambientValue(AMBIENT_MONITORING_MODE));
    record.ambientLightPeriod = ambientValue(PERFORM_AMBIENT_LIGHT_PERIOD);
    record.calibrationMatrix = _store.getStringValue(DISPLAY_Lucern3_CAL_MATRIX_KEY);
    // The fallbacks repeat the defaults in DeviceProfileRecord, so a record that lacks these keys
    // behaves like a new one.
    record.brightness = _store.getBoolValue(BrightnessKey, true);
    record.contrast = _store.getBoolValue(ContrastKey, true);
    record.rgbGains = _store.getBoolValue(RGBGainsKey, false);
}

void DeviceProfileRecordManager::updateDisplayProfileRecord(const DisplaySpecificSettings& options) {
    // Whether the record exists doesn't matter here: writing creates it.
    beginWorkingWithDevice(DeviceType_Display, options.displayName);
    writeDisplaySpecificSettings(options);
    endWorkingWithDevice();
}

void DeviceProfileRecordManager::writeDisplaySpecificSettings(const DisplaySpecificSettings& options) {
    _store.setValue(DISPLAY_Lucern3_CAL_MATRIX_KEY, options.calibrationMatrix);
    _store.setBoolValue(BrightnessKey, options.brightness);
    _store.setBoolValue(ContrastKey, options.contrast);
    _store.setBoolValue(RGBGainsKey, options.rgbGains);
}

void DeviceProfileRecordManager::updateDisplaySpecificSetting(const QString& key, const QVariant& value,
                                                              const QString& displayName) {
    beginWorkingWithDevice(DeviceType_Display, displayName);
    _store.setValue(key, value);
    endWorkingWithDevice();
}

QList<QString> DeviceProfileRecordManager::getDisplayNames() {
    _store.beginGroup(DEVICES_SECTION_KEY);
    _store.beginGroup(DISPLAYS_SECTION_KEY);
    QList<QString> names;
    for (const QString& group : _store.getChildGroups())
        names += deviceName(group);
    // Two groups are open, so the third endGroup finds the top level and does nothing.
    endWorkingWithDevice();
    return names;
}

QList<QString> DeviceProfileRecordManager::getDisplayProfileNames() {
    _store.beginGroup(DEVICES_SECTION_KEY);
    _store.beginGroup(DISPLAYS_SECTION_KEY);
    const QList<QString> names = readDisplayProfileNames();
    endWorkingWithDevice();
    return names;
}

QList<QString> DeviceProfileRecordManager::readDisplayProfileNames() {
    QList<QString> names;
    for (const QString& group : _store.getChildGroups()) {
        // The group's name comes straight from the store, with its slashes already replaced, so it
        // must not go through groupName.
        _store.beginGroup(group);
        names += _store.getStringValue(PROFILE_FILENAME_KEY);
        _store.endGroup();
    }
    return names;
}

QString DeviceProfileRecordManager::nameOfDisplay(const QString& hardwareId, const QString& calledName) {
    const auto owner = [this](const QString& name) {
        beginWorkingWithDevice(DeviceType_Display, name);
        const QString id = _store.getStringValue(HardwareIdKey);
        endWorkingWithDevice();
        return id;
    };
    const QStringList known = getDisplayNames();
    // The search calls owner for one known name after another. That works because getDisplayNames
    // has already closed its groups, and each owner call closes its own.
    const auto own = std::ranges::find(known, hardwareId, owner);
    if (own != known.cend())
        return *own;

    QString name = calledName;
    // A name is free when its record has no hardware id, even if it has other settings. If
    // "Studio" belongs to another unit, "Studio(2)" is tried, then "Studio(3)".
    for (int count = 2; !owner(name).isEmpty(); ++count)
        name = QStringLiteral("%1(%2)").arg(calledName).arg(count);
    updateDisplaySpecificSetting(HardwareIdKey, hardwareId, name);
    return name;
}

void DeviceProfileRecordManager::updateDisplaysConnected(const QList<DisplayInfo>& displays) {
    QSet<QString> connected;
    for (const DisplayInfo& display : displays)
        connected += display.displayName;

    const QList<QString> known = getDisplayNames();
    // Goes through known and connected names together: known ones that are gone get their flag
    // cleared, and new ones get a record through this write.
    for (const QString& name : QSet<QString>(known.cbegin(), known.cend()) + connected) {
        beginWorkingWithDevice(DeviceType_Display, name);
        _store.setValue(DISPLAY_CONNECTED, connected.contains(name));
        endWorkingWithDevice();
    }
}

#include "moc_DeviceProfileRecordManager.cpp"
