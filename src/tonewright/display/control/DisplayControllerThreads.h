#pragma once

#include "foundation/Customization.h"

#include <QThread>

// Opening a monitor takes a second, and many when something is wrong with it: the window doesn't wait for that.
class DisplayControllerThread : public QThread {
    Q_OBJECT

public:
    void startWith(BaseDisplayController* controller); // nothing while it runs

signals:
    void sgConnectFinished(bool succeeded);

private:
    void run() final;
    virtual bool work(BaseDisplayController& controller) = 0;

    BaseDisplayController* _controller = nullptr;
};

// Opens the selected monitor.
class ConnectionThread : public DisplayControllerThread {
public:
    ~ConnectionThread() override { wait(); }
    Customization::eConnectStatus status() const { return _status; } // once it has finished

private:
    bool work(BaseDisplayController& controller) override;

    Customization::eConnectStatus _status = Customization::ConnectStatus_NoDisplayFound;
};

// Looks for a monitor whose firmware has what the advanced editor needs.
class FirmwareVersionThread : public DisplayControllerThread {
public:
    FirmwareVersionThread();
    ~FirmwareVersionThread() override;

    // It opens and closes one monitor after the other, so whoever wants one for himself lets it finish first.
    static void letFinish();

private:
    bool work(BaseDisplayController& controller) override;
};
