#include "Restart.h"

#include "device/BrightfangDeviceManager.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {
namespace {

constexpr int mostPolls = 61;

std::string ActivePath() {
    std::string path;
    IgnoringExceptions([&] { ActiveDevice()->GetInfo("KestrelDeviceIdentifier", path); });
    return path;
}

// While an instrument is off the bus, the next one has its index. That one is let go again, or the handle would go on
// with the wrong instrument.
bool IsBack(BQ_deviceHandleType handle, const std::string& path, BQ_DeviceMode& mode) {
    if (BQ_GetDeviceMode(handle, &mode) != BQ_Success)
        return false;
    if (ActivePath() == path)
        return true;
    const auto manager = BrightfangDeviceManager::Instance();
    manager->Reset(Utilities::Configuration::GlobalProperties()->GetValue("DeviceType"));
    return false;
}

} // namespace

void GiveInstrumentTime() {
    usb::platform()->pause(std::chrono::milliseconds(500));
}

void Announce(LowLevel::EventCode code) {
    const std::string serialNumber = ActiveDevice()->GetValue("SerialNumber");
    BrightfangDeviceManager::Instance()->HandleDeviceEvent(serialNumber, 0, code);
}

BQ_ResultType Restart(BQ_deviceHandleType handle, const char* request, BQ_DeviceMode& modeAfterwards) {
    const std::string path = ActivePath();
    std::string answer;
    if (const BQ_ResultType refusal = ResultForInstrumentStatus(ActiveDevice()->GetInfo(request, answer)))
        return refusal;
    GiveInstrumentTime();
    for (int poll = 0; poll < mostPolls; ++poll) {
        GiveInstrumentTime();
        if (!IsBack(handle, path, modeAfterwards))
            continue;
        GiveInstrumentTime();
        const BQ_ResultType selected = Select(handle);
        GiveInstrumentTime();
        return selected;
    }
    return BQ_NotOpen;
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
