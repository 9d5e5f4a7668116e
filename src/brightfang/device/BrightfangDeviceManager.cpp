/*
 * Keeps the table of opened instruments, opens the one that "DeviceType" names when it is asked
 * for, and turns instrument events into messages for the application. ActiveDevice goes through
 * OpenActiveDevice to Open, which places the instrument in its slot, reads its identity and then
 * connects its events. HandleDeviceEvent looks an instrument up by serial number, marks it when it
 * has gone, and posts to the queue of the dispatch. _devicesMutex guards the table; instruments
 * must be let go of outside it, because their end can wait for an event thread that wants the same
 * lock.
 */
#include "BrightfangDeviceManager.h"

#include "support/InterfaceLogger.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <utility>

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {
namespace {

using namespace LowLevel;
using Utilities::Configuration::GlobalProperties;

constexpr std::string_view slotPrefix = "Brightfang";
constexpr unsigned lastSlot = 127;
// The name of the option whose value Open hands to each new LowLevelInterface.
constexpr const char* onlyInstrument = "KestrelDeviceIdentifier";

constexpr std::pair<const char*, const char*> versionOptions[] = {
    {"SDKVersion", "0.1.1  Build 75587  "},
    {"SDKVersionMajor", "0"},
    {"SDKVersionMinor", "1"},
    {"SDKVersionRevision", "1"},
    {"SDKVersionBuild", "75587"},
    {"SDKVersionSuffix", ""},
};

// Gives nothing for a code outside the runs, and HandleDeviceEvent then posts no message.
std::optional<BQ_DeviceMessage> MessageOf(std::int32_t code) {
    // Codes with this message still reach the handlers, unlike those that are in no run.
    constexpr BQ_DeviceMessage unnamed = 99;
    // Runs of event codes, with the message of the first and the step to that of the next.
    constexpr struct {
        std::int32_t first, count;
        BQ_DeviceMessage message, step = 1;
    } runs[] = {
        {ButtonReleasedEvent, 1, eDeviceButtonReleased},
        {0x0001, 1, eDeviceButtonPressed},
        {EnterBootLoaderEvent, 2, eEnterBootLoader},
        {UnknownEvent, 1, unnamed},
        {0x0100, 1, unnamed},
        {AttachedEvent, 1, eDeviceAttached},
        {GoneEvent, 1, eDeviceDisconnected},
        {0x2201, 1, eDeviceButtonPressed},
        {0x2202, 1, unnamed},
        {0x2203, 2, eMeasurementStarted},
        {0x2205, 1, unnamed},
        {0x2206, 2, ePreviewOn},
        {0x2208, 1, eMeasurementComplete},
        {0x2210, 8, 30, 2},
        {0x2220, 8, 31, 2},
        {0x2250, 9, eApertureChanged},
    };
    // The two runs with step 2 interleave: 0x2212 is the third code of its run and gives 30 + 2 *
    // 2 = 34, while 0x2222 gives 31 + 2 * 2 = 35.
    for (const auto& run : runs)
        if (code >= run.first && code < run.first + run.count)
            return run.message + (code - run.first) * run.step;
    return std::nullopt;
}

std::string GetUsbConnections() {
    return std::to_string(BrightfangProtocol::CountConnectedInstruments());
}

// Statics end in the reverse order of their making. What the manager needs to its last is made before its holder.
struct Singleton {
    // Members are made in the order of their declaration and end in reverse, so the manager has to
    // stay the last of them.
    const bool isLogging = Loggable::IsLibraryBound();
    const std::shared_ptr<Properties> globalProperties = GlobalProperties();
    const bool hasBus = usb::platform() != nullptr;
    std::mutex mutex;
    std::shared_ptr<BrightfangDeviceManager> manager;

    static Singleton& Get() {
        static Singleton singleton;
        return singleton;
    }
};

} // namespace

std::shared_ptr<BrightfangDeviceManager> BrightfangDeviceManager::Instance() {
    Singleton& singleton = Singleton::Get();
    // The lock is held while the manager is made, so that two first callers get the same one.
    // Nothing that its constructor runs may call Instance, which would wait for this lock.
    const std::lock_guard lock(singleton.mutex);
    if (!singleton.manager)
        singleton.manager = std::make_shared<BrightfangDeviceManager>();
    return singleton.manager;
}

// Whoever still holds the manager keeps it alive; the next call of Instance makes a new one all
// the same.
void BrightfangDeviceManager::ReleaseInstance() {
    Singleton& singleton = Singleton::Get();
    std::shared_ptr<BrightfangDeviceManager> released; // ends after the lock
    const std::lock_guard lock(singleton.mutex);
    released.swap(singleton.manager);
}

BrightfangDeviceManager::BrightfangDeviceManager() {
    const Utilities::InterfaceLogger logger("Brightfang.SDK.BrightfangDeviceManager");
    const auto global = GlobalProperties();
    for (const auto& [name, value] : versionOptions)
        global->AddProperty(name, value, true);
    global->AddDynamicProperty("UsbConnections", GetUsbConnections, {}, false);
    global->AddDynamicProperty("PropertiesDump", Utilities::Configuration::GetPropertiesDump, {}, false);
    global->AddValidatedProperty("DeviceType", std::string(slotPrefix), ValidateContextValue);
    if (!global->HasProperty(onlyInstrument)) // it outlives "Reset", or the next call would open another one
        global->AddProperty(onlyInstrument, "", false);
}

// First the dispatch, for which event threads may be waiting; then the instruments, while their threads can still ask.
BrightfangDeviceManager::~BrightfangDeviceManager() {
    _dispatch.StopMessageDispatch();
    // Declared before the lock and so destroyed after it is released: an event thread that an
    // instrument's end waits for can still get the lock.
    decltype(_devices) devices;
    const std::lock_guard lock(_devicesMutex);
    devices.swap(_devices);
}

// --- Slots -----------------------------------------------------------------------------------------------------------

int BrightfangDeviceManager::Translate(const std::string& slotName) {
    // "Brightfang" gives 0, "Brightfang12" gives 12 and "Brightfang-1" gives -1; the range is left
    // to ValidateContextValue.
    if (!slotName.starts_with(slotPrefix))
        throw BrightfangException(BadDeviceType, "Unsupported device type: " + slotName);
    std::string_view number = std::string_view(slotName).substr(slotPrefix.size());
    if (number.empty())
        return 0;
    // from_chars accepts a minus but no plus, so one plus is taken off. "+-3" keeps its plus and
    // is refused below.
    if (number.starts_with('+') && !number.starts_with("+-"))
        number.remove_prefix(1);
    int slot = 0;
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), slot);
    // The number has to reach to the end of the name: "1x" is refused, and so is a number too
    // large for an int.
    if (error != std::errc() || end != number.data() + number.size())
        throw std::invalid_argument("bad lexical cast: source type value could not be interpreted as target");
    return slot;
}

bool BrightfangDeviceManager::ValidateContextValue(const std::string& slotName) {
    // As unsigned, a negative slot becomes a huge number, -1 for instance 4294967295, so one
    // comparison refuses both ends of the range. A refusal is an exception; the result is not
    // false.
    if (unsigned(Translate(slotName)) > lastSlot)
        throw BrightfangException(BadDeviceType, "Unsupported device context: " + slotName);
    return true;
}

int BrightfangDeviceManager::ActiveDeviceIndex() {
    return Translate(GlobalProperties()->GetValue("DeviceType"));
}

// The caller shares the instrument, which therefore outlives its removal from the table for as
// long as it is in use.
std::shared_ptr<BrightfangDevice> BrightfangDeviceManager::DeviceIn(int slot) const {
    const std::lock_guard lock(_devicesMutex);
    const auto found = _devices.find(slot);
    return found == _devices.end() ? nullptr : found->second;
}

// The former instrument ends outside the lock: its end waits for its event thread, which may be waiting for the lock.
void BrightfangDeviceManager::Place(int slot, std::shared_ptr<BrightfangDevice> device) {
    std::shared_ptr<BrightfangDevice> former;
    const std::lock_guard lock(_devicesMutex);
    // The index operator makes an empty entry for a slot that has none. When the new device is
    // null, the entry is erased under the same lock, because HandleDeviceEvent follows the pointer
    // of each entry without a check.
    former = std::exchange(_devices[slot], device);
    if (!device)
        _devices.erase(slot);
}

BQ_ResultType BrightfangDeviceManager::OpenActiveDevice(bool rethrow) {
    const int slot = ActiveDeviceIndex();
    if (const auto device = DeviceIn(slot); device && !device->IsDisconnected())
        return BQ_Success;
    try {
        // A disconnected instrument is let go of before its successor is opened in the same slot.
        Place(slot, nullptr);
        return Open(slot);
    } catch (const BrightfangException&) {
        // Open fills the slot before it has finished, so a failure after that point has to empty
        // it again.
        Place(slot, nullptr);
        if (rethrow)
            throw;
        return BQ_NotConnected;
    }
}

BQ_ResultType BrightfangDeviceManager::Open(int slot) {
    const auto lowLevel =
        std::make_shared<LowLevelInterface>(std::int16_t(slot), GlobalProperties()->GetValue(onlyInstrument));
    const auto device = std::make_shared<BrightfangDevice>(lowLevel);
    Place(slot, device);
    _properties = std::make_unique<Properties>(lowLevel.get(), "BrightfangDeviceManager");
    _properties->AddDynamicProperty("Reset", {}, std::bind_front(&BrightfangDeviceManager::Reset, this), true);

    std::string chipId;
    try {
        device->GetInfo("ChipId", chipId);
    } catch (const std::out_of_range&) { // half an identity is none
    }
    device->SetValue("SerialNumber", chipId);
    // This comes last because HandleDeviceEvent finds the instrument by its serial number, which
    // has to be set before events arrive.
    lowLevel->SetEventCallback(EventSink());
    // An instrument without a chip ID stays in its slot, so the next OpenActiveDevice finds it
    // there and reports success.
    return chipId.empty() ? BQ_NotIdentified : BQ_Success;
}

std::shared_ptr<BrightfangDevice> BrightfangDeviceManager::ActiveDevice() {
    if (auto device = OpenActiveDevice() == BQ_Success ? DeviceIn(ActiveDeviceIndex()) : nullptr)
        return device;
    throw BrightfangException(NoDeviceConnected, "No device connected");
}

void BrightfangDeviceManager::Reset(const std::string& slotName) {
    std::optional<int> slot;
    // Whatever Translate throws is swallowed and leaves the slot unset, so that a caller sees one
    // kind of exception for any bad value.
    IgnoringExceptions([&] { slot = Translate(slotName); });
    if (!slot)
        throw BrightfangException(BadResetValue, "Unsupported type for option BQ_RESET");
    Place(*slot, nullptr);
}

// --- Events ----------------------------------------------------------------------------------------------------------

NotificationCallback BrightfangDeviceManager::EventSink() {
    return std::bind_front(&BrightfangDeviceManager::HandleDeviceEvent, this);
}

void BrightfangDeviceManager::HandleDeviceEvent(const std::string& serialNumber, std::int32_t, std::int32_t code) {
    // Once this thread holds an instrument, the manager's end no longer waits for it: from there on no member is used.
    const auto queue = _dispatch.OpenQueue();
    std::shared_ptr<BrightfangDevice> device;
    // An arrival has no instrument in the table yet, so it skips the search and leaves the device
    // null. Other events from a serial number that isn't in the table are dropped.
    if (code != AttachedEvent) {
        const std::lock_guard lock(_devicesMutex);
        const auto found = std::ranges::find_if(
            _devices, [&](const auto& entry) { return entry.second->GetValue("SerialNumber") == serialNumber; });
        if (found == _devices.end())
            return;
        device = found->second;
    }
    // The mark is set even when nobody listens, since OpenActiveDevice relies on it to open the
    // instrument anew.
    if (code == GoneEvent)
        device->MarkDisconnected();
    // The push is made without _devicesMutex: it may wait for room in the queue, and a handler
    // that makes the room may need the table.
    if (const auto message = MessageOf(code); message && queue)
        queue->Push({*message, serialNumber});
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
