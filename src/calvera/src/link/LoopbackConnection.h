#pragma once

#include "link/DisplayConnection.h"

namespace calvera {

// Shows an observer the frames that a monitor would get, one line each, and never waits.
class LoopbackConnection : public DisplayConnection {
public:
    void attach(IMessageObserver* observer) { _observer = observer; }
    void detach() { _observer = nullptr; }

    bool open(unsigned short, unsigned short&) override { return true; }
    bool close() override { return true; }
    bool read(unsigned char address, Bytes& reply, const QString& label) override;
    bool writeLiteral(const Bytes& frame, const QString& label) override;

    bool setCommandDelay(eDelayTime, int) override { return true; }
    bool commandDelay(eDelayTime kind, int& milliseconds) override;
    void settleCommand(eDelayTime) override {}

private:
    bool show(const QString& line);

    IMessageObserver* _observer = nullptr;
};

} // namespace calvera
