/*
 * Keeps a filtered list of attached devices for each manager and reports the differences between
 * looks through callbacks. Opening takes a first look at once, but callbacks come later, from the
 * timer. Each timeout looks again and compares the result with what was told before. Hardware
 * events merely bring the next timeout forward.
 */
#include "Autorelease.h"
#include "DeviceCenter.h"
#include "Hardware.h"
#include "HardwareEvents.h"

#include <corvanedevice/corvanedevice.h>
#include <corvanedevice/service.h>

#include <QTimer>

using namespace corvane;

// While it is open it looks at the bus again and again, and tells what has come and gone among the devices asked for.
struct __YKHardwareManager final : corvane::Object {
    __YKHardwareManager();

    void open();
    void close();

    // A device is kept if it fits at least one of these. Changes take effect at the next look.
    std::vector<Ref<const Dictionary>> criteria;
    YKHardwareCallback matched = nullptr, removed = nullptr;
    void* context = nullptr;
    // The result of the last look, which the device queries answer from. It may be ahead of _told,
    // as it is just after open().
    HardwareList attached;

private:
    void look();
    void tellChanges();
    bool tell(YKHardwareCallback callback, const HardwareList& devices, const HardwareList& unlessIn);

    std::optional<HardwareEvents> _events;
    QTimer _timer;
    HardwareList _told;
    // Counts the calls of close(), so that tell() notices one made inside a callback even if the
    // manager was opened again right after it.
    int _closings = 0;
};

namespace {

// A key that is absent, or an id that is no number, sets no condition: a criterion with only a
// vendor id fits all products of that vendor.
bool fits(const HardwareDevice& device, const Dictionary& criterion) {
    const auto idFits = [&](YKStringRef key, int id) {
        const auto* wanted = castTo<Number, Type::Number>(criterion.value(key->view()));
        return !wanted || wanted->integer() == id;
    };
    const Object* wantedClass = criterion.value(kYKHardwareDeviceClass->view());
    return idFits(kYKHardwareVendorID, device.vendorId) && idFits(kYKHardwareProductID, device.productId) &&
           (!wantedClass || equal(wantedClass, YKHardwareDeviceGetDeviceClass(&device)));
}

} // namespace

__YKHardwareManager::__YKHardwareManager()
    : Object(Type::HardwareManager) {
    _timer.callOnTimeout([this] {
        const int leisure = _events->hearsKernel() ? 5 : 1; // in a container no event may ever come
        // This also ends the zero interval set by open() or by a hint. Without it the timer would
        // fire without pause.
        _timer.setInterval(leisure * CorvaneDevice::GetWait(CorvaneDevice::Wait::Watch));
        look();
        tellChanges();
    });
}

void __YKHardwareManager::open() {
    if (_timer.isActive())
        return;
    DeviceCenter::instance(); // makes the run loop
    // Hints that come before the timer fires merge into one look, which runs from the event loop
    // and not inside the notifier.
    _events.emplace([this] { _timer.start(0); });
    look();
    _timer.start(0);
}

// Removal is not reported for devices still attached. Since _told is emptied, opening again
// reports all fitting devices as matched.
void __YKHardwareManager::close() {
    _timer.stop();
    _events.reset();
    attached.clear();
    _told.clear();
    ++_closings;
}

// With no criteria nothing fits, and the list stays empty.
void __YKHardwareManager::look() {
    attached = attachedHardware();
    std::erase_if(attached, [this](const auto& device) {
        return std::ranges::none_of(criteria, [&](const auto& criterion) { return fits(*device, *criterion); });
    });
}

void __YKHardwareManager::tellChanges() {
    // A callback may release the manager or close it. This hold and the copies of both lists keep
    // everything used below alive.
    const Ref<const Object> keptAlive(this);
    const auto pool = make<AutoreleasePool>();
    const HardwareList now = attached, before = std::exchange(_told, now);
    // Removals come first, so a device plugged in again between two looks is reported as removed
    // and then as matched.
    if (tell(removed, before, now))
        tell(matched, now, before);
}

// False when a callback has closed the manager.
bool __YKHardwareManager::tell(YKHardwareCallback callback, const HardwareList& devices, const HardwareList& unlessIn) {
    const int closings = _closings;
    for (const auto& device : devices) {
        if (callback && std::ranges::none_of(unlessIn, [&](const auto& other) { return other->isSameAs(*device); }))
            callback(this, device.get(), context);
        if (closings != _closings)
            return false;
    }
    return true;
}

YKHardwareManagerRef YKHardwareManagerCreate() {
    return make<__YKHardwareManager>().detach();
}

void YKHardwareManagerSetDeviceMatchingCriteria(YKHardwareManagerRef manager, YKDictionaryRef criteria) {
    if (manager && criteria)
        edit(manager)->criteria = {Ref(criteria)};
}

// Elements that are no dictionaries are skipped. An array without any leaves no criteria, so no
// device fits.
void YKHardwareManagerSetDeviceMultipleMatchingCriteria(YKHardwareManagerRef manager, YKArrayRef criteria) {
    if (!manager || !criteria)
        return;
    edit(manager)->criteria.clear();
    for (const auto& element : criteria->values)
        if (const auto* criterion = castTo<Dictionary, Type::Dictionary>(element.get()))
            edit(manager)->criteria.emplace_back(criterion);
}

void YKHardwareManagerRegisterCallbacks(YKHardwareManagerRef manager, YKHardwareCallback matched,
                                        YKHardwareCallback removed, void* context) {
    if (!manager)
        return;
    edit(manager)->matched = matched;
    edit(manager)->removed = removed;
    edit(manager)->context = context;
}

void YKHardwareManagerOpen(YKHardwareManagerRef manager) {
    if (manager)
        edit(manager)->open();
}

void YKHardwareManagerClose(YKHardwareManagerRef manager) {
    if (manager)
        edit(manager)->close();
}

// Searches the last look only, so it finds nothing before open() or after close(). The result is
// borrowed, unlike that of YKHardwareDeviceCreateWithPath().
YKHardwareDeviceRef YKHardwareManagerGetDeviceByPath(YKHardwareManagerRef manager, YKStringRef path) {
    return manager ? hardwareAt(manager->attached, path) : nullptr;
}

// The array is a snapshot that later looks don't change. Without a manager it is empty, not null.
YKArrayRef YKHardwareManagerCopyDevices(YKHardwareManagerRef manager) {
    auto devices = make<Array>();
    if (manager)
        devices->values.assign(manager->attached.begin(), manager->attached.end());
    return devices.detach();
}
