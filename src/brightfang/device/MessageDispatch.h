#pragma once

#include "support/BoundedBuffer.h"
#include "support/ReadWriteMutex.h"
#include "usb/USBNotification.h"

#include <brightfang/brightfang.h>

#include <map>

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

// Carries device messages from the threads on which they arise to the application's handlers, on a thread of its own.
// That thread, the queue and the watch for new instruments exist while there is a handler.
class MessageDispatch {
public:
    using Message = std::pair<BQ_DeviceMessage, std::string>;
    using Queue = OstwickPellam::Utilities::BoostHelpers::BoundedBuffer<Message>;

    explicit MessageDispatch(LowLevel::NotificationCallback onArrival);
    ~MessageDispatch();

    // Throws inside a handler. Adding, removing and stopping wait for the handlers to return: ask this first.
    static void RequireOutsideHandler();

    BQ_ResultType AddHandler(BQ_DeviceMessageCallback callback, void* user);
    BQ_ResultType RemoveHandler(BQ_DeviceMessageCallback callback); // null: all
    void StopMessageDispatch();                                     // pending messages are dropped

    // Null while nobody listens. A poster keeps it for as long as it may have to wait.
    std::shared_ptr<Queue> OpenQueue() const;

private:
    void StartMessageDispatch();
    void DispatchThread(Queue& queue);
    void SetQueue(std::shared_ptr<Queue> queue);

    const LowLevel::NotificationCallback _onArrival;
    LowLevel::USBNotification _notifier;

    std::map<BQ_DeviceMessageCallback, void*> _handlers;
    OstwickPellam::Utilities::BoostHelpers::ReadWriteMutex _handlerLock;

    std::mutex _dispatchMutex; // from a change of the handlers to the start or stop that follows from it
    std::thread _thread;
    std::atomic<bool> _stop = false;
    std::shared_ptr<Queue> _queue;
    mutable std::mutex _queueMutex;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
