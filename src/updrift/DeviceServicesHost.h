#pragma once

#include <duskvane/updatedriver.h>

// Presents the device framework, not this program, as the product that is updated. Only what says how to update comes
// from the program's own bundle.
class DeviceServicesHost final : public duskvane::Host {
public:
    DeviceServicesHost(QString ownBundle, QString frameworkBundle);

    static QString installedFramework();

    QString name() const override;
    QString version() const override;
    QString displayVersion() const override;
    QIcon icon() const override;
    QString valueForKey(const char* key) const override;
    bool boolForKey(const char* key) const override;
    QString resourcePath(const QString& name) const override;

private:
    QString _ownBundle;
    QString _frameworkBundle;
};
