#include "LowLevelInterface.h"

#include "support/ReadWriteMutex.h"

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

struct LowLevelInterface::Shared {
    BrightfangProtocol protocol;
    std::atomic<bool> stop = false;
    NotificationCallback callback;
    OstwickPellam::Utilities::BoostHelpers::ReadWriteMutex callbackLock;
};

LowLevelInterface::LowLevelInterface(std::int16_t index, const std::string& path)
    : Properties(nullptr, "LowLevelInterface")
    , _shared(std::make_shared<Shared>()) {
    _shared->protocol.Open(index, path);
}

LowLevelInterface::~LowLevelInterface() {
    if (!_eventThread.joinable())
        return;
    _shared->stop = true;
    if (_eventThread.get_id() == std::this_thread::get_id()) {
        _eventThread.detach();
        return;
    }
    // An abort ends only a read that has begun, and the thread may be just short of its next one.
    do
        IgnoringExceptions([this] { _shared->protocol.AbortReadEvent(); });
    while (_eventsEnded.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready);
    _eventThread.join();
}

BrightfangProtocol& LowLevelInterface::Protocol() const {
    return _shared->protocol;
}

void LowLevelInterface::SetEventCallback(NotificationCallback callback) {
    const std::lock_guard lock(_shared->callbackLock);
    _shared->callback = std::move(callback);
    if (_eventThread.joinable())
        return;
    std::packaged_task<void()> events(
        [shared = _shared, serialNumber = GetValue("SerialNumber")] { ReadEvents(*shared, serialNumber); });
    _eventsEnded = events.get_future();
    _eventThread = std::thread(std::move(events));
}

void LowLevelInterface::ReadEvents(Shared& shared, const std::string& serialNumber) {
    std::int32_t code = 0;
    for (bool isFirst = true; !shared.stop && code != GoneEvent; isFirst = false) {
        code = GoneEvent; // also when the pipe fails before the first read
        IgnoringExceptions([&] { code = shared.protocol.ReadEvent(isFirst); });
        const std::shared_lock lock(shared.callbackLock);
        if (!shared.stop && shared.callback)
            IgnoringExceptions([&] { shared.callback(serialNumber, 0, code); });
    }
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
