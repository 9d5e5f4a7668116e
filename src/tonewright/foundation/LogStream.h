#pragma once

#include <QMutex>
#include <QObject>
#include <QThread>

#include <string>

// Receives what is logged into a channel. It must not log into the same channel meanwhile.
class ILogMessageObserver {
public:
    virtual ~ILogMessageObserver() = default;
    virtual void update(const std::string& text) = 0;
    virtual void statusUpdate(int code) = 0;
};

// A thread whose texts a channel relays to its own thread.
class ObserverThread : public QThread {
    Q_OBJECT

public:
    using QThread::QThread;

signals:
    void sgMessage(int code);
    void sgMessage(const QString& text);
    void sgMessage(int phase, const QString& text);
    void sgError(const QString& location, const QString& text);
};

// One log channel: hands every text to the observers attached to it, in the order they came.
class LogStream : public QObject {
    Q_OBJECT

public:
    explicit LogStream(const QString& name);
    ~LogStream() override;

    const QString& name() const { return _name; }

    virtual bool attach(ILogMessageObserver* observer);
    virtual bool detach(ILogMessageObserver* observer);
    virtual bool attach(ObserverThread* thread);
    virtual bool detach(ObserverThread* thread);

    void debugOutput(const QString&) {}

public slots:
    void error(const QString& location, const QString& text);
    void debug(const QString& location, const QString& text);
    void message(const QString& text);
    void displayMessage(int code);

private:
    void deliver(const QString& text);
    void relayMessage(int phase, const QString& text);

    const QString _name;
    ObserverThread* _thread = nullptr;
    QList<ILogMessageObserver*> _observers;
    QMutex _mutex;
};
