/*
 * Wraps QSettings so that groups and typed values are handled in one way. Keys are relative to the
 * group that beginGroup opened last, and each beginGroup needs an endGroup. Reading a missing key
 * gives the caller's fallback or an empty, zero, false or invalid value, so isKeyPresent is the
 * way to tell a missing value from a stored one.
 */
#include "records/DeviceProfileRecordWriter.h"

#include "foundation/Customization.h"

DeviceProfileRecordWriter::DeviceProfileRecordWriter()
    : _settings(settingsFormat(), QSettings::UserScope, Customization::instance()->firmName(),
                Customization::instance()->productName()) {}

bool DeviceProfileRecordWriter::beginGroup(const QString& name) {
    // Must be asked before entering, because childGroups lists what lies below the current group.
    const bool existed = getChildGroups().contains(name);
    _settings.beginGroup(name);
    return existed;
}

void DeviceProfileRecordWriter::endGroup() {
    // Lets callers close more groups than they opened.
    if (!_settings.group().isEmpty())
        _settings.endGroup();
}

QStringList DeviceProfileRecordWriter::getChildGroups() const {
    return _settings.childGroups();
}

void DeviceProfileRecordWriter::setValue(const QString& key, const QString& text) {
    _settings.setValue(key, text);
}

void DeviceProfileRecordWriter::setValue(const QString& key, const QDateTime& time) {
    // This format has whole seconds, so milliseconds are lost and a time read back may differ from
    // the one written.
    _settings.setValue(key, time.toString(Qt::ISODate));
}

void DeviceProfileRecordWriter::setValue(const QString& key, bool flag) {
    _settings.setValue(key, flag ? QStringLiteral("1") : QStringLiteral("0"));
}

void DeviceProfileRecordWriter::setValue(const QString& key, int number) {
    _settings.setValue(key, number);
}

void DeviceProfileRecordWriter::setValue(const QString& key, double number) {
    _settings.setValue(key, number);
}

void DeviceProfileRecordWriter::setValue(const QString& key, const QVariant& value) {
    _settings.setValue(key, value);
}

void DeviceProfileRecordWriter::setBoolValue(const QString& key, bool flag) {
    _settings.setValue(key, flag);
}

void DeviceProfileRecordWriter::remove(const QString& key) {
    _settings.remove(key);
}

QString DeviceProfileRecordWriter::getStringValue(const QString& key) const {
    return _settings.value(key).toString();
}

QDateTime DeviceProfileRecordWriter::getDateTimeValue(const QString& key) const {
    // Missing or unreadable text gives an invalid QDateTime.
    return QDateTime::fromString(getStringValue(key), Qt::ISODate);
}

bool DeviceProfileRecordWriter::getBoolValue(const QString& key) const {
    return getBoolValue(key, false);
}

bool DeviceProfileRecordWriter::getBoolValue(const QString& key, bool fallback) const {
    // Reads both ways of storing a flag, since QVariant takes the text "0" as false and "1" as
    // true.
    return _settings.value(key, fallback).toBool();
}

int DeviceProfileRecordWriter::getIntValue(const QString& key, int fallback) const {
    // The fallback stands in for a missing key only. Text that is no number gives 0.
    return _settings.value(key, fallback).toInt();
}

double DeviceProfileRecordWriter::getDoubleValue(const QString& key) const {
    return _settings.value(key).toDouble();
}

bool DeviceProfileRecordWriter::isListEmpty() const {
    return getChildGroups().isEmpty();
}

bool DeviceProfileRecordWriter::isKeyPresent(const QString& key) const {
    return _settings.contains(key);
}
