#pragma once

#include "foundation/SettingsFormat.h"

#include <memory>

// Settings in an INI file of their own in the application's data folder.
class BaseSettings : public QObject {
    Q_OBJECT

public:
    ~BaseSettings() override;

protected:
    explicit BaseSettings(const QString& fileName);

    // Opens the file anew. A missing one is made when the first value is written.
    void initializeSettingsFile();

    void setValue(const QString& key, const QString& text);
    void setValue(const QString& key, bool flag); // as 0 or 1
    bool getValue(const QString& key, bool fallback) const;

    std::unique_ptr<QSettings> _settings;
    const QString _fileName;
};
