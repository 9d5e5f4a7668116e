#pragma once

#include "foundation/SettingsFormat.h"

#include <QDateTime>
#include <QStringList>

// Keys, values and groups of the user's settings store.
class DeviceProfileRecordWriter {
public:
    DeviceProfileRecordWriter();
    virtual ~DeviceProfileRecordWriter() = default;

    virtual bool beginGroup(const QString& name); // answers whether it existed already
    virtual void endGroup();                      // nothing at the top level
    virtual QStringList getChildGroups() const;

    virtual void setValue(const QString& key, const QString& text);
    virtual void setValue(const QString& key, const QDateTime& time); // as ISO 8601 text
    virtual void setValue(const QString& key, bool flag);             // as text "1" or "0"
    virtual void setValue(const QString& key, int number);
    virtual void setValue(const QString& key, double number);
    virtual void setValue(const QString& key, const QVariant& value);
    virtual void setBoolValue(const QString& key, bool flag); // as a flag
    virtual void remove(const QString& key);

    virtual QString getStringValue(const QString& key) const;
    virtual QDateTime getDateTimeValue(const QString& key) const;
    virtual bool getBoolValue(const QString& key) const;
    virtual bool getBoolValue(const QString& key, bool fallback) const;
    virtual int getIntValue(const QString& key, int fallback) const;
    virtual double getDoubleValue(const QString& key) const;

    virtual bool isListEmpty() const; // no child groups
    virtual bool isKeyPresent(const QString& key) const;

private:
    QSettings _settings;
};
