// The road to the device service, attached hardware and plug-in bundles are not built yet. Their functions are here, so
// that everything links, and answer that there is no service, nothing attached and nothing installed.

#include "Transport.h"

#include <corvanedevice/corvanedevice.h>

namespace corvane {
namespace {

// Drops whatever is posted. The Ref parameters are taken by value, so the reference handed over is
// released on return and nothing piles up. No closure reaches a centre's queue from here, so a
// command posted this way gets no response.
class NoService final : public Transport {
public:
    void postStatus(DeviceRecord) override {}
    void postClose(DeviceRecord) override {}
    void postCommand(Ref<const Command>) override {}
    void postResponse(Ref<const CommandResponse>) override {}
    void run() override {}
};

} // namespace

// Gives a real object instead of null, so a caller can post and run without a test.
std::unique_ptr<Transport> makeServiceTransport() {
    return std::make_unique<NoService>();
}

} // namespace corvane

void YKDeviceCenterPostSimpleMessage(YKDeviceCenterRef, YKStringRef, YKStringRef) {}

bool __YKDeviceGetIsRunningYKDD(YKStringRef) {
    return false;
}

// --- Hardware

YKHardwareManagerRef YKHardwareManagerCreate() {
    // Null is the only manager made here, and the manager functions below ignore their argument,
    // so passing it on to them does no harm.
    return nullptr;
}

void YKHardwareManagerSetDeviceMatchingCriteria(YKHardwareManagerRef, YKDictionaryRef) {}
void YKHardwareManagerSetDeviceMultipleMatchingCriteria(YKHardwareManagerRef, YKArrayRef) {}
// Neither the callbacks nor the context pointer are kept, so they are not called or touched later.
void YKHardwareManagerRegisterCallbacks(YKHardwareManagerRef, YKHardwareCallback, YKHardwareCallback, void*) {}
void YKHardwareManagerOpen(YKHardwareManagerRef) {}
void YKHardwareManagerClose(YKHardwareManagerRef) {}

YKHardwareDeviceRef YKHardwareManagerGetDeviceByPath(YKHardwareManagerRef, YKStringRef) {
    return nullptr;
}

YKArrayRef YKHardwareManagerCopyDevices(YKHardwareManagerRef) {
    // An empty array rather than null lets callers loop over the result without a special case. It
    // is a new one on each call.
    return YKArrayCreate();
}

YKHardwareDeviceRef YKHardwareDeviceCreateWithPath(YKStringRef) {
    return nullptr;
}

YKStringRef YKHardwareDeviceGetPath(YKHardwareDeviceRef) {
    return nullptr;
}

YKStringRef YKHardwareDeviceGetName(YKHardwareDeviceRef) {
    return nullptr;
}

int YKHardwareDeviceGetVendorID(YKHardwareDeviceRef) {
    return 0;
}

int YKHardwareDeviceGetProductID(YKHardwareDeviceRef) {
    return 0;
}

YKStringRef YKHardwareDeviceGetDeviceClass(YKHardwareDeviceRef) {
    return nullptr;
}

bool YKHardwareDeviceHasSibling(YKHardwareDeviceRef, int, int) {
    return false;
}

// --- Bundles

YKLibraryRef YKLibraryCreate(YKStringRef) {
    return nullptr;
}

YKTypeRef YKLibraryCopyPropertyForKey(YKLibraryRef, YKStringRef) {
    return nullptr;
}

void* YKLibraryGetFunctionPtr(YKLibraryRef, YKStringRef) {
    // Callers have to test for null before they call through the result.
    return nullptr;
}

YKArrayRef YKLibraryCreateLibrariesFromDirectory(YKStringRef, YKStringRef) {
    // Empty for whatever directory is named, as with the devices above; the directory isn't looked
    // at.
    return YKArrayCreate();
}

YKStringRef YKLibraryGetPath(YKLibraryRef) {
    return nullptr;
}

YKStringRef YKFrameworkCopyBundlePath() {
    return nullptr;
}
