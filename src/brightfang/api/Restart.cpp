/*
 * Restarts the active instrument and finds it again by its device path, which stays the mark of
 * identity while its place on the bus may change. Restart notes the path, sends the request and
 * then polls. Each poll looks for the path among the attached instruments, moves the global
 * "DeviceType" and the slots along if the place is another, and opens the instrument by asking for
 * its mode. These settings are shared with the rest of the SDK, so a restart can change them for
 * other calls too.
 */
#include "Restart.h"

#include "device/BrightfangDeviceManager.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {
namespace {

// With the pause before the first poll, an instrument that stays away is given up after at least
// 62 half seconds, that is 31 seconds.
constexpr int mostPolls = 61;

std::string ActivePath() {
    std::string path;
    IgnoringExceptions([&] { ActiveDevice()->GetInfo("KestrelDeviceIdentifier", path); });
    return path;
}

// Slots are places on the bus, and those shift while instruments come and go. The handle follows its instrument, or it
// would go on with another one.
bool IsBack(BQ_deviceHandleType handle, const std::string& path, BQ_DeviceMode& mode) {
    const std::vector<std::string> attached = usb::platform()->list(LowLevel::instrumentIds);
    const auto index = std::size_t(std::ranges::find(attached, path) - attached.begin());
    if (index == attached.size())
        return false;
    const auto manager = BrightfangDeviceManager::Instance();
    const auto options = Utilities::Configuration::GlobalProperties();
    const std::string former = options->GetValue("DeviceType");
    // If the path is now at index 0 and the setting stands for another place, the device under the
    // former name is reset first. Then the setting and each slot of that name become
    // "Brightfang0".
    if (std::size_t(manager->Translate(former)) != index) {
        const std::string present = "Brightfang" + std::to_string(index);
        manager->Reset(former);
        options->SetValue("DeviceType", present);
        std::ranges::replace(DeviceSlots(), former, present);
    }
    if (BQ_GetDeviceMode(handle, &mode) != BQ_Success)
        return false;
    // The bus may have shifted between the listing and the opening, so the path of what was opened
    // is compared too. Another instrument is reset, and the next poll starts afresh.
    if (ActivePath() == path)
        return true;
    manager->Reset(options->GetValue("DeviceType"));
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
    // This has to be read before the request goes out, while the instrument still answers.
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
