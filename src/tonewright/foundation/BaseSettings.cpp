/*
 * Reads and writes texts and flags in a settings file, which initializeSettingsFile() must open
 * before any value is set or read, because _settings is null until then.
 */
#include "foundation/BaseSettings.h"

#include "foundation/FileUtility.h"

BaseSettings::BaseSettings(const QString& fileName)
    : _fileName(fileName) {}

BaseSettings::~BaseSettings() = default;

void BaseSettings::initializeSettingsFile() {
    _settings.reset(); // writes what is pending, before the file is read again
    const QString folder = FileUtility::getInstance()->getApplicationDataPath();
    // Folder and name are joined as they stand, so one of them must bring the separator.
    _settings = std::make_unique<QSettings>(folder + _fileName, settingsFormat());
}

void BaseSettings::setValue(const QString& key, const QString& text) {
    _settings->setValue(key, text);
}

void BaseSettings::setValue(const QString& key, bool flag) {
    _settings->setValue(key, flag ? 1 : 0);
}

bool BaseSettings::getValue(const QString& key, bool fallback) const {
    return _settings->value(key, fallback).toBool();
}

#include "moc_BaseSettings.cpp"
