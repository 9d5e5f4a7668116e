/*
 * Passes messages from the threads that post them to the application's handlers, on one thread
 * that starts with the first handler and stops with the last. Adding and removing change the
 * handlers and then start or stop the thread, both steps under _dispatchMutex. Posters get the
 * queue from OpenQueue; DispatchThread empties it and calls the handlers under a shared lock until
 * it meets the stop marker.
 */
#include "MessageDispatch.h"

#include "usb/USBDevice.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {
namespace {

constexpr std::size_t queueCapacity = 50;
constexpr BQ_DeviceMessage stopMarker = -1;

thread_local bool isDispatchThread = false;

} // namespace

MessageDispatch::MessageDispatch(LowLevel::NotificationCallback onArrival)
    : _onArrival(std::move(onArrival))
    , _notifier(LowLevel::instrumentIds) {}

MessageDispatch::~MessageDispatch() {
    StopMessageDispatch();
}

void MessageDispatch::RequireOutsideHandler() {
    if (isDispatchThread)
        throw BrightfangException(BadArgument, "Not possible inside a device message handler");
}

BQ_ResultType MessageDispatch::AddHandler(BQ_DeviceMessageCallback callback, void* user) {
    if (!callback)
        return BQ_InvalidArgument;
    const std::lock_guard dispatch(_dispatchMutex);
    {
        const std::lock_guard lock(_handlerLock);
        // A callback that is added again gets the new user pointer in place of the old one, and is
        // still called once for each message.
        _handlers[callback] = user;
    }
    StartMessageDispatch();
    return BQ_Success;
}

BQ_ResultType MessageDispatch::RemoveHandler(BQ_DeviceMessageCallback callback) {
    const std::lock_guard dispatch(_dispatchMutex);
    {
        const std::lock_guard lock(_handlerLock);
        std::erase_if(_handlers, [&](const auto& handler) { return !callback || handler.first == callback; });
    }
    // Read without _handlerLock: the handlers change only under _dispatchMutex, which is held
    // here.
    if (_handlers.empty())
        StopMessageDispatch();
    return BQ_Success;
}

auto MessageDispatch::OpenQueue() const -> std::shared_ptr<Queue> {
    const std::lock_guard lock(_queueMutex);
    return _queue;
}

void MessageDispatch::SetQueue(std::shared_ptr<Queue> queue) {
    const std::lock_guard lock(_queueMutex);
    _queue = std::move(queue);
}

void MessageDispatch::StartMessageDispatch() {
    if (_thread.joinable())
        return;
    _stop = false;
    const auto queue = std::make_shared<Queue>(queueCapacity);
    // The thread has its own share of the queue, which therefore outlives SetQueue(nullptr).
    _thread = std::thread([this, queue] { IgnoringExceptions([&] { DispatchThread(*queue); }); });
    SetQueue(queue);
    // Set after the queue, so that an arrival reported at once finds one.
    _notifier.SetCallback(_onArrival);
}

void MessageDispatch::StopMessageDispatch() {
    // A second stop, such as the destructor's after an explicit one, ends here.
    if (!_thread.joinable())
        return;
    _stop = true;
    OpenQueue()->ReplaceContents({stopMarker, "LastBrightfangEver"}); // first: the notifier may be waiting for room
    SetQueue(nullptr);
    _notifier.SetCallback({});
    _thread.join();
}

void MessageDispatch::DispatchThread(Queue& queue) {
    isDispatchThread = true;
    for (Message message; (message = queue.Pop()).first != stopMarker;) {
        // An arrival reaches the handlers as "unknown" with the value 0, other messages with their
        // serial number and 1.
        const bool isArrival = message.first == eDeviceAttached;
        const char* text = isArrival ? "unknown" : message.second.c_str();
        const std::shared_lock lock(_handlerLock);
        // _stop is looked at before each handler, so a stop in the middle of a message skips the
        // remaining ones.
        for (const auto& handler : _handlers)
            if (!_stop)
                IgnoringExceptions([&] { handler.first(message.first, text, isArrival ? 0 : 1, handler.second); });
    }
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
