/*
 * Translates between the shown name of the display instrument, its internal identifier and the
 * device number, and remembers the choice. The name is kept in WorkflowSettings; the number is
 * held in _device and derived from the name when first needed. Setting a name updates both, then
 * has Customization retire its controllers, and only then tells the listeners.
 */
#include "foundation/DeviceSettings.h"

#include "binding/DeviceControllerConstants.h"
#include "binding/MeasurementDevices.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/WorkflowSettings.h"

namespace DeviceControllerConstants = CorvaneDevice::DeviceControllerConstants;

const QString DeviceSettings::OLD_SONDOR_DEVICE_NAME = QStringLiteral("Sondor");
const QString DeviceSettings::SONDOR_DEVICE_NAME = QStringLiteral("Sondor  |  Sondor 2");
const QString DeviceSettings::Lucern3_DEVICE_NAME = QStringLiteral("Lucern");
// Copies the constant above, so it has to be defined after it.
const QString DeviceSettings::DEFAULT_DISPLAY_DEVICE_NAME = Lucern3_DEVICE_NAME;

DeviceSettings* DeviceSettings::getInstance() {
    // Never deleted, so the pointer stays valid until the process ends.
    static DeviceSettings* const instance = new DeviceSettings;
    return instance;
}

DeviceSettings::DeviceSettings()
    : _settings(WorkflowSettings::getInstance()) {}

QString DeviceSettings::getDefaultDisplayDeviceName() const {
    const QString name = _settings->getDefaultDisplayDeviceName(DEFAULT_DISPLAY_DEVICE_NAME);
    if (name.isEmpty())
        return DEFAULT_DISPLAY_DEVICE_NAME;
    // A stored short name is reported as the combined one, so callers meet a single spelling.
    return name == OLD_SONDOR_DEVICE_NAME ? SONDOR_DEVICE_NAME : name;
}

bool DeviceSettings::hasUserSpecifiedDefaultDisplayDeviceName() const {
    return _settings->hasDefaultDisplayDeviceName();
}

void DeviceSettings::setDefaultDisplayDeviceName(const QString& name) {
    // Number and store are updated first, so that whoever reacts to the signal reads the new
    // instrument. This runs even if the name is unchanged.
    setSelectedMeasurementDevice(name);
    _settings->setDefaultDisplayDeviceName(name);
    Customization::instance()->onDefaultDisplayDeviceChanged(); // before pages ask it for a monitor's controller
    emit sgDefaultDisplayDeviceChanged();
}

void DeviceSettings::setDefaultDisplayDeviceNameFromInternalName(const QString& identifier) {
    QString name;
    if (identifier == QString::fromStdString(DeviceControllerConstants::DeviceSondor))
        name = SONDOR_DEVICE_NAME;
    else if (identifier == QString::fromStdString(DeviceControllerConstants::DeviceLucern3))
        name = Lucern3_DEVICE_NAME;
    else
        Logger::display().error(sourceLocation(), QStringLiteral("Unsupported display device."));
    setDefaultDisplayDeviceName(name);
}

int DeviceSettings::getDefaultMeasurementDevice() {
    // If the name isn't recognised, the number stays None and the next call tries again.
    if (_device == MeasurementDevice_None)
        setSelectedMeasurementDevice(getDefaultDisplayDeviceName());
    return _device;
}

std::string DeviceSettings::getInternalDefaultDisplayDeviceName() {
    switch (getDefaultMeasurementDevice()) {
    case MeasurementDevice_Lucern3:
        return DeviceControllerConstants::DeviceLucern3;
    case MeasurementDevice_Sondor:
        return DeviceControllerConstants::DeviceSondor;
    default:
        Logger::display().error(sourceLocation(), QStringLiteral("Unsupported display device."));
        // Callers must be ready for an empty identifier.
        return {};
    }
}

void DeviceSettings::setSelectedMeasurementDevice(const QString& name) {
    // contains() accepts both Sondor spellings, while Lucern has to match exactly. Any other name
    // is logged and leaves the former device selected.
    if (name.contains(OLD_SONDOR_DEVICE_NAME))
        _device = MeasurementDevice_Sondor;
    else if (name == Lucern3_DEVICE_NAME)
        _device = MeasurementDevice_Lucern3;
    else
        Logger::display().error(sourceLocation(), QStringLiteral("Unsupported device type: %1").arg(name));
}

#include "moc_DeviceSettings.cpp"
