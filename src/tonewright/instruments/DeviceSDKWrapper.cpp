#include "instruments/DeviceSDKWrapper.h"

#include "foundation/Logger.h"
#include "instruments/YKMeasurementSetWrapper.h"

#include <corvanedevice/command.h>
#include <corvanedevice/device.h>

using namespace CorvaneDevice;

namespace {

const std::string DRIVER_APP_NAME = "Chromaforge";
const std::string OCULON_DRIVER_DEVICE_NAME = "Sondor";
const std::string LUCERN_DRIVER_DEVICE_NAME = "Lucern";
const std::string COLORPINDLE_DRIVER_DEVICE_NAME = "ColorPindle";

MeasurementDevice convertToMeasurementDevice(const std::string& deviceName) {
    if (deviceName == COLORPINDLE_DRIVER_DEVICE_NAME)
        return MeasurementDevice_TrellanMeter;
    if (deviceName == LUCERN_DRIVER_DEVICE_NAME)
        return MeasurementDevice_Lucern;
    return deviceName == OCULON_DRIVER_DEVICE_NAME ? MeasurementDevice_Sondor : MeasurementDevice_None;
}

void inform(const char* text) {
    Logger::general().message(QLatin1String(text));
}

} // namespace

DeviceSDKWrapper::~DeviceSDKWrapper() {
    if (_center)
        endDriver(OCULON_DRIVER_DEVICE_NAME);
}

// --- Registration

void DeviceSDKWrapper::initializeDriver() {
    _center = YKDeviceCenterGetDistributedCenter();
    YKDeviceCenterRegisterSourceName(_center, constant(DRIVER_APP_NAME));
    observeSondor(true);
}

void DeviceSDKWrapper::observeSondor(bool inBackground) {
    const YKStringRef name = constant(OCULON_DRIVER_DEVICE_NAME);
    YKDeviceCenterRegisterDeviceObserver(_center, this, name, [](void* self, YKDeviceRef device, std::uint32_t) {
        static_cast<DeviceSDKWrapper*>(self)->onDeviceCallback(device);
    });
    YKDeviceCenterRegisterCommandResponseObserver(
        _center, this, name,
        [](void* self, YKDeviceCommandResponseRef response) {
            static_cast<DeviceSDKWrapper*>(self)->onControlResponseCallback(response);
        },
        inBackground);
    _inBackground = inBackground;
}

void DeviceSDKWrapper::endDriver(const std::string& deviceName) {
    YKDeviceCenterUnregisterDeviceObserver(_center, this, constant(deviceName));
    YKDeviceCenterUnregisterCommandResponseObserver(_center, this, constant(deviceName));
}

void DeviceSDKWrapper::doReceiveInBackgroundForSondor(bool inBackground) {
    if (!_center || inBackground == _inBackground)
        return;
    endDriver(OCULON_DRIVER_DEVICE_NAME);
    observeSondor(inBackground);
}

// --- Instruments

YKDeviceRef DeviceSDKWrapper::getDevice(MeasurementDevice device) {
    const bool isSondor = device == MeasurementDevice_Sondor;
    if (!isSondor && device != MeasurementDevice_Lucern) {
        Logger::general().error(sourceLocation(),
                                QStringLiteral("DeviceSDKWrapper::getDevice(): device %1 not handled").arg(device));
        return nullptr;
    }
    if (!_center) {
        Logger::general().error(sourceLocation(),
                                isSondor ? QStringLiteral("Got NULL for device center for Sondor.")
                                         : QStringLiteral("Got NULL for device center when trying to get Lucern "
                                                          "reference."));
        return nullptr;
    }
    return YKDeviceCenterGetDeviceByName(_center,
                                         constant(isSondor ? OCULON_DRIVER_DEVICE_NAME : LUCERN_DRIVER_DEVICE_NAME));
}

bool DeviceSDKWrapper::isAvailable(MeasurementDevice device) {
    return YKDeviceGetAvailable(getDevice(device));
}

bool DeviceSDKWrapper::isEnabled(MeasurementDevice device) {
    return YKDeviceGetEnabled(getDevice(device));
}

bool DeviceSDKWrapper::isConnected(MeasurementDevice device) {
    return YKDeviceGetConnected(getDevice(device));
}

int DeviceSDKWrapper::getCalibrationStatus(MeasurementDevice device) {
    return YKDeviceGetCalibrationStatus(getDevice(device));
}

bool DeviceSDKWrapper::isCalibrated(MeasurementDevice device) {
    const YKDeviceRef instrument = getDevice(device);
    if (!instrument)
        Logger::display().error(sourceLocation(), QStringLiteral("Got NULL for device reference."));
    const YKStringRef status = YKDeviceGetAttributeForKeyAsString(instrument, constant("IsBlackCalibrated"));
    return QString::fromStdString(text(status)).compare(QLatin1String("true"), Qt::CaseInsensitive) == 0;
}

QStringList DeviceSDKWrapper::getModes(MeasurementDevice device) {
    const YKDeviceRef instrument = getDevice(device);
    if (!instrument)
        Logger::general().error(sourceLocation(),
                                QStringLiteral("Got NULL for device reference when trying to get mode."));
    const YKArrayRef modes = YKDeviceGetModes(instrument);
    QStringList names;
    for (YKIndex i = 0; i < YKArrayGetCount(modes); ++i)
        names.append(QString::fromStdString(text(static_cast<YKStringRef>(YKArrayGetValueAtIndex(modes, i)))));
    return names;
}

QString DeviceSDKWrapper::getCurrentMode(MeasurementDevice device) {
    const YKDeviceRef instrument = getDevice(device);
    if (!instrument)
        Logger::general().error(sourceLocation(),
                                QStringLiteral("Got NULL for device reference when trying to get current mode."));
    return QString::fromStdString(text(YKDeviceGetMode(instrument)));
}

// --- Commands

bool DeviceSDKWrapper::keepReceipt(YKReceiptRef receipt) {
    _receipt.reset(static_cast<YKReceiptRef>(YKRetain(receipt)));
    return true;
}

bool DeviceSDKWrapper::setCurrentMode(const QString& mode, MeasurementDevice device) {
    if (!_center) {
        Logger::general().error(sourceLocation(),
                                QStringLiteral("Got NULL for device center when trying to set current mode."));
        return false;
    }
    const YKDeviceRef instrument = getDevice(device);
    return instrument && keepReceipt(YKDeviceSendSetModeCommand(instrument, string(mode.toStdString()).get()));
}

bool DeviceSDKWrapper::enable(MeasurementDevice device) {
    const YKDeviceRef instrument = getDevice(device);
    return instrument && keepReceipt(YKDeviceSendEnableCommand(instrument, true));
}

bool DeviceSDKWrapper::disableDevice(MeasurementDevice device) {
    const YKDeviceRef instrument = getDevice(device);
    return instrument && keepReceipt(YKDeviceSendEnableCommand(instrument, false));
}

bool DeviceSDKWrapper::measure(MeasurementDevice device) {
    if (const YKDeviceRef instrument = getDevice(device))
        return keepReceipt(YKDeviceSendMeasureCommand(instrument));
    inform("DeviceSDKWrapper::measure - Failed to get device Exiting... ");
    return false;
}

bool DeviceSDKWrapper::lock(MeasurementDevice device) {
    if (const YKDeviceRef instrument = getDevice(device))
        return keepReceipt(YKDeviceSendLockCommand(instrument));
    inform("DeviceSDKWrapper::lock - Device not found.");
    return false;
}

// Nobody is told whether it succeeded.
bool DeviceSDKWrapper::unlock(MeasurementDevice device) {
    if (const YKDeviceRef instrument = getDevice(device))
        return YKDeviceSendUnlockCommand(instrument);
    inform("DeviceSDKWrapper::unlock - Device not found.");
    return false;
}

// --- From the device framework

void DeviceSDKWrapper::onDeviceCallback(YKDeviceRef device) {
    if (device)
        emit sgDeviceState(convertToMeasurementDevice(text(YKDeviceGetName(device))));
    else
        inform("Device callback for unknown device.");
}

void DeviceSDKWrapper::onControlResponseCallback(YKDeviceCommandResponseRef response) {
    const YKStringRef source = YKDeviceCommandResponseGetSourceDeviceName(response);
    const Owned<YKDeviceCommandRef> command(YKDeviceCommandResponseCopyCommand(response));
    if (!source || !_receipt || !YKEqual(YKDeviceCommandGetReceipt(command.get()), _receipt.get()))
        return;

    const MeasurementDevice device = convertToMeasurementDevice(text(source));
    const int errorCode = YKDeviceCommandResponseGetCode(response);
    if (errorCode) {
        Logger::general().message(QStringLiteral("DeviceSDKWrapper::onControlResponseCallbackImpl - Error response "
                                                 "code: %1 emitting sgDeviceError... ")
                                      .arg(errorCode));
        emit sgDeviceError(errorCode, device);
    }

    const std::string name = text(YKDeviceCommandGetCommandName(command.get()));
    if (name == "Measure") {
        if (const YKMeasurementSetRef set = YKDeviceCommandResponseCopyMeasurementSet(response))
            emit sgMeasurementSetReceived(new YKMeasurementSetWrapper(set), device);
        else
            inform("DeviceSDKWrapper::onControlResponseCallbackImpl - measurement set is NULL Exiting... ");
    } else if (name == "Lock") {
        emit sgLockCommand(!errorCode);
    } else if (name == "SetMode") {
        emit sgSetModeCommand(!errorCode);
    }
}
