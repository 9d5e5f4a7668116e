/*
 * Builds a picture of the attached devices by reading the kernel's USB entries and adding the
 * simulated instruments, and answers the C calls about a single device. Each look makes a new
 * list, but a USB entry that was there at the last look keeps its object. Lookups by path and the
 * sibling search take a fresh look, while the plain getters read what was stored when the device
 * was seen.
 */
#include "Hardware.h"

#include <corvanedevice/hardware.h>
#include <corvanedevice/objects.h>
#include <simulation/settings.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>

#include <dirent.h>

namespace fs = std::filesystem;
using namespace corvane;

// The address makes a device that was unplugged and put back in the same port count as another
// one. The name plays no part. Both paths must be set, as they are for every device made here.
bool __YKHardwareDevice::isSameAs(const HardwareDevice& other) const {
    return path->equals(*other.path) && vendorId == other.vendorId && productId == other.productId &&
           address == other.address;
}

namespace corvane {
namespace {

fs::path usbFolder() {
    const char* other = std::getenv("YK_USB_DEVICES");
    return other && *other ? other : "/sys/bus/usb/devices";
}

// A file that is missing or can't be read gives an empty text, which usbDevice() takes as a sign
// that the entry is no complete device.
std::string firstLine(const fs::path& file) {
    std::string line;
    std::getline(std::ifstream(file), line);
    return line;
}

Ref<const HardwareDevice> usbDevice(const fs::path& link) {
    const std::string vendor = firstLine(link / "idVendor"), product = firstLine(link / "idProduct");
    std::error_code gone;
    // The entry is a link. Only its real folder lies inside that of the hub, so the parent path
    // taken below names the hub. The device may vanish during the reading, hence the error code
    // instead of an exception.
    const fs::path folder = fs::canonical(link, gone);
    if (vendor.empty() || product.empty() || gone)
        return nullptr;
    const std::string name = firstLine(link / "product");
    auto device = make<HardwareDevice>();
    device->path = text(folder.native());
    device->name = text(name.empty() ? "USB device" : name);
    // The kernel writes the ids in hexadecimal without a prefix: "0010" becomes 16, not 10.
    device->vendorId = int(std::strtol(vendor.c_str(), nullptr, 16));
    device->productId = int(std::strtol(product.c_str(), nullptr, 16));
    device->hub = folder.parent_path();
    device->address = firstLine(link / "devnum");
    return device;
}

// This is asked again and again, all day: a device is read once. The kernel gives its entry a new number whenever it is
// plugged in.
HardwareList usbDevices() {
    static std::mutex mutex;
    static std::map<std::pair<std::string, ino_t>, Ref<const HardwareDevice>> known;
    const std::lock_guard lock(mutex);
    // Only entries met in this listing go back into the map, so those of unplugged devices drop
    // out. A folder that can't be opened gives an empty list and an empty map.
    auto before = std::exchange(known, {});
    const fs::path folder = usbFolder();
    const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(folder.c_str()), closedir);
    HardwareList list;
    while (const dirent* entry = listing ? readdir(listing.get()) : nullptr) {
        const std::pair<std::string, ino_t> key(entry->d_name, entry->d_ino);
        if (key.first.starts_with('.') || key.first.find(':') != std::string::npos) // the latter: an interface
            continue;
        // An entry that can't be read yet is not remembered, so the next look tries it again.
        if (const auto device = before.contains(key) ? before[key] : usbDevice(folder / key.first))
            list.push_back(known[key] = device);
    }
    return list;
}

Ref<const HardwareDevice> simulatedDevice(const simulation::InstrumentSettings& settings) {
    auto device = make<HardwareDevice>();
    device->path = text(settings.path());
    device->name = text(settings.name + " (simulated)");
    device->vendorId = settings.vendorId;
    device->productId = settings.productId;
    // All simulated instruments share one hub and so can be siblings. Their address stays empty:
    // path and ids alone tell them apart.
    device->hub = "sim";
    return device;
}

} // namespace

HardwareList attachedHardware() {
    HardwareList list = usbDevices();
    for (const auto& settings : simulation::attachedInstruments())
        list.push_back(simulatedDevice(settings));
    return list;
}

// The pointer is borrowed from the list and is good only while something holds the device.
const HardwareDevice* hardwareAt(const HardwareList& list, const String* path) {
    const auto found =
        std::ranges::find_if(list, [path](const auto& device) { return equal(device->path.get(), path); });
    return found == list.end() ? nullptr : found->get();
}

} // namespace corvane

YKHardwareDeviceRef YKHardwareDeviceCreateWithPath(YKStringRef path) {
    const HardwareList list = attachedHardware();
    // The Ref takes its own hold on the device before the list goes away, and detach() hands that
    // hold to the caller.
    return Ref(hardwareAt(list, path)).detach();
}

YKStringRef YKHardwareDeviceGetPath(YKHardwareDeviceRef device) {
    return device ? device->path.get() : nullptr;
}

YKStringRef YKHardwareDeviceGetName(YKHardwareDeviceRef device) {
    return device ? device->name.get() : nullptr;
}

int YKHardwareDeviceGetVendorID(YKHardwareDeviceRef device) {
    return device ? device->vendorId : 0;
}

int YKHardwareDeviceGetProductID(YKHardwareDeviceRef device) {
    return device ? device->productId : 0;
}

YKStringRef YKHardwareDeviceGetDeviceClass(YKHardwareDeviceRef device) {
    return device ? YKConstStringCreateWithCString("usb") : nullptr;
}

// The device itself doesn't count: asked for its own ids, this is true only if a second such unit
// hangs on the same hub.
bool YKHardwareDeviceHasSibling(YKHardwareDeviceRef device, int vendorId, int productId) {
    return device && std::ranges::any_of(attachedHardware(), [&](const auto& other) {
               return other->hub == device->hub && !other->isSameAs(*device) && other->vendorId == vendorId &&
                      other->productId == productId;
           });
}
