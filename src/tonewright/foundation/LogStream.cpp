/*
 * Hands each text or status code of a channel to its attached observers, directly in the thread
 * that logs; only what the attached observer thread logs goes round by its signals first. All
 * texts end in deliver(), codes in displayMessage(). One non-recursive mutex covers both the
 * observer list and the calls to the observers, so an observer that logs, attaches or detaches on
 * the same channel during such a call would deadlock.
 */
#include "foundation/LogStream.h"

#include "foundation/Logger.h"

LogStream::LogStream(const QString& name)
    : _name(name) {}

LogStream::~LogStream() = default;

bool LogStream::attach(ILogMessageObserver* observer) {
    if (!observer) {
        error(sourceLocation(), QStringLiteral("Tried to attach NULL message observer."));
        return false;
    }
    const QMutexLocker lock(&_mutex);
    _observers.append(observer);
    return true;
}

bool LogStream::detach(ILogMessageObserver* observer) {
    const QMutexLocker lock(&_mutex);
    // Removes every entry of an observer that was attached twice. The lock waits for a delivery
    // under way, so once this has returned no other thread is still calling the observer.
    _observers.removeAll(observer);
    return true;
}

bool LogStream::attach(ObserverThread* thread) {
    const bool attached =
        thread && connect(thread, qOverload<const QString&>(&ObserverThread::sgMessage), this, &LogStream::message) &&
        connect(thread, &ObserverThread::sgError, this, &LogStream::error) &&
        connect(thread, qOverload<int>(&ObserverThread::sgMessage), this, &LogStream::displayMessage) &&
        connect(thread, qOverload<int, const QString&>(&ObserverThread::sgMessage), this, &LogStream::relayMessage);
    if (attached)
        _thread = thread;
    else
        error(sourceLocation(), QStringLiteral("Failed to attach observer thread."));
    return attached;
}

bool LogStream::detach(ObserverThread* thread) {
    const bool detached = thread && thread == _thread && disconnect(thread, nullptr, this, nullptr);
    if (detached)
        _thread = nullptr;
    else
        error(sourceLocation(), QStringLiteral("Failed to detach observer thread."));
    return detached;
}

// A location "src/a/B.cpp:12" and the text "x" are delivered as "ERROR B.cpp:12 : x".
void LogStream::error(const QString& location, const QString& text) {
    deliver(QStringLiteral("ERROR ") + locatedText(location, text));
}

void LogStream::debug(const QString& location, const QString& text) {
    error(location, text);
}

void LogStream::message(const QString& text) {
    deliver(text);
}

void LogStream::relayMessage(int /*phase*/, const QString& text) {
    deliver(text);
}

// What the observer thread itself logs takes the way over its signal and so comes back in the channel's own thread.
void LogStream::deliver(const QString& text) {
    const QMutexLocker lock(&_mutex);
    // Emitting under the lock works as long as the channel lives in another thread than this one:
    // the connection is then queued, and the slot takes the lock only later.
    if (_thread && QThread::currentThread() == _thread) {
        emit _thread->sgMessage(text);
        return;
    }
    const std::string bytes = text.toStdString();
    for (ILogMessageObserver* observer : std::as_const(_observers))
        observer->update(bytes);
}

void LogStream::displayMessage(int code) {
    const QMutexLocker lock(&_mutex);
    if (_thread && QThread::currentThread() == _thread) {
        emit _thread->sgMessage(code);
        return;
    }
    for (ILogMessageObserver* observer : std::as_const(_observers))
        observer->statusUpdate(code);
}

#include "moc_LogStream.cpp"
