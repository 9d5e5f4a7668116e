/*
 * Runs work on the thread of the Qt application object: directly if the caller is already there or
 * no application exists, else through the event queue. A FunctionPerformer retains its owner when
 * made; once the work is done, releasing the performer's first reference destroys it, and its
 * destructor lets go of the owner.
 */
#include "RemoteObjectPerformer.h"

#include "Object.h"

#include <QCoreApplication>
#include <QThread>

namespace CorvaneDevice {
namespace {

class FunctionPerformer final : public RemoteObjectPerformer {
public:
    FunctionPerformer(RefCountable& owner, std::function<void()> work)
        : _owner(owner)
        , _work(std::move(work)) {
        _owner.retain();
    }

private:
    ~FunctionPerformer() override { _owner.release(); }
    void perform() override { _work(); }

    RefCountable& _owner;
    const std::function<void()> _work;
};

} // namespace

void RemoteObjectPerformer::schedule(bool wait) {
    YKLogRuntime("[RemoteObjectPerformer] - scheduling performer {%p}\n", static_cast<void*>(this));
    QCoreApplication* mainLoop = QCoreApplication::instance();
    const auto work = [this, wait] {
        internalPerform();
        if (!wait)
            release();
    };
    // A blocking queued call to the current thread would wait for itself for ever, so the work is
    // called directly there.
    if (!mainLoop || mainLoop->thread() == QThread::currentThread())
        work();
    else
        QMetaObject::invokeMethod(mainLoop, work, wait ? Qt::BlockingQueuedConnection : Qt::QueuedConnection);
}

void RemoteObjectPerformer::internalPerform() {
    const auto pool = adopt(YKAutoreleasePoolCreate());
    // Caught here so that schedule still gets to its release and the error does not unwind into
    // the event loop.
    try {
        perform();
    } catch (const std::exception& error) {
        YKLogError("[RemoteObjectPerformer] - %s\n", error.what());
    }
}

void performOnMainThread(RefCountable& owner, std::function<void()> work) {
    (new FunctionPerformer(owner, std::move(work)))->schedule(false);
}

} // namespace CorvaneDevice
