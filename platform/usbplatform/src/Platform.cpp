/*
 * Puts the real and the simulated bus behind one platform for the whole process. The first call of
 * platform() creates it, unless replacePlatform() has set another before. Paths with the prefix
 * "sim:" are opened on the simulated bus, others on the real one.
 */
#include "LibusbPlatform.h"

#include <simulation/settings.h>
#include <usbplatform/simulatedbus.h>

#include <algorithm>
#include <mutex>
#include <thread>

namespace usb {
namespace {

class SystemPlatform : public USBPlatform {
public:
    std::vector<std::string> list(Ids ids) override {
        std::vector<std::string> paths = _real->list(ids);
        std::ranges::move(_simulated->list(ids), std::back_inserter(paths));
        return paths;
    }
    Status open(const std::string& path, std::unique_ptr<Connection>& connection) override {
        return (path.starts_with("sim:") ? _simulated : _real)->open(path, connection);
    }

private:
    const std::shared_ptr<USBPlatform> _real = makeLibusbPlatform();
    const std::shared_ptr<USBPlatform> _simulated = makeSimulatedBus(simulation::settingsFile());
};

std::mutex currentMutex;
std::shared_ptr<USBPlatform> current;

} // namespace

void USBPlatform::pause(std::chrono::milliseconds time) {
    std::this_thread::sleep_for(time);
}

std::shared_ptr<USBPlatform> platform() {
    const std::lock_guard lock(currentMutex);
    if (!current)
        current = std::make_shared<SystemPlatform>();
    return current;
}

// The former platform leaves in the parameter, which outlives the lock, so its destructor doesn't
// run under it. After a null, the next platform() creates a new SystemPlatform.
void replacePlatform(std::shared_ptr<USBPlatform> other) {
    const std::lock_guard lock(currentMutex);
    current.swap(other);
}

} // namespace usb
