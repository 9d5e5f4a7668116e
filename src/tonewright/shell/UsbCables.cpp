/*
 * Listens for devices that the hardware manager reports and emits pluggedIn once none has arrived
 * for the length of the _soon timer, so a burst yields one signal.
 */
#include "shell/UsbCables.h"

#include "foundation/Delay.h"

#include <corvanedevice/corvanedevice.h>

UsbCables::UsbCables(QObject* parent)
    : QObject(parent)
    , _devices(YKHardwareManagerCreate()) {
    const int moment = Delay::scaled(1000);
    _soon.setSingleShot(true);
    _soon.setInterval(moment);
    connect(&_soon, &QTimer::timeout, this, &UsbCables::pluggedIn);
    const CorvaneDevice::Owned<YKDictionaryRef> all(YKDictionaryCreate());
    YKHardwareManagerSetDeviceMatchingCriteria(_devices.get(), all.get());
    YKHardwareManagerOpen(_devices.get());
    // What is there already is told in the next pass of the event loop. Nobody waits for that.
    QTimer::singleShot(moment, this, [this] {
        // Each arrival restarts the timer: with an interval of 1000 ms, arrivals at 0 and 400 ms
        // give one signal at about 1400.
        YKHardwareManagerRegisterCallbacks(
            _devices.get(),
            [](YKHardwareManagerRef, YKHardwareDeviceRef, void* self) { static_cast<UsbCables*>(self)->_soon.start(); },
            nullptr, this);
    });
}

UsbCables::~UsbCables() {
    YKHardwareManagerClose(_devices.get());
}

#include "moc_UsbCables.cpp"
