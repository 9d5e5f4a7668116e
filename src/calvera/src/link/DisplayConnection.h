#pragma once

#include "log/Log.h"

#include <calvera/calibrator.h>

#include <array>
#include <memory>

namespace calvera {

// Moves whole frames to and from one monitor, and waits as long as it needs between them. What the bytes mean is the
// controller's matter. One thread at a time uses a link; only closing may come from another.
class DisplayConnection {
public:
    using eDelayTime = ColorCalibrator::eDelayTime;
    static constexpr unsigned short NOT_AN_INDEX = 9999;

    // Null for a maker who is known but has no link; raises CalException for any other.
    static std::unique_ptr<DisplayConnection> factory(const QString& manufacturer);
    virtual ~DisplayConnection() = default;

    virtual bool scan(ColorCalibrator::Indexes& indexes);
    virtual bool open(unsigned short index, unsigned short& openedIndex) = 0;
    virtual bool isOpen();
    virtual bool close() = 0;
    // A close that is asked for between these two is carried out by the second.
    virtual void inhibitClose(bool) {}
    virtual void closeInhibited() {}
    virtual bool reset();
    // The cable is known to be out.
    virtual bool isLost() { return false; }

    virtual bool isReadyToTransmit(unsigned long& waiting);
    virtual bool read(unsigned char address, Bytes& reply, const QString& label) = 0; // may raise CalException
    virtual bool writeLiteral(const Bytes& frame, const QString& label) = 0;

    void setRetryCount(unsigned long count) { _retryCount = count; }
    unsigned long retryCount() const { return _retryCount; }

    virtual bool setCommandDelay(eDelayTime kind, int milliseconds); // negative: the default
    virtual bool commandDelay(eDelayTime kind, int& milliseconds);
    virtual void settleCommand(eDelayTime kind);

private:
    static constexpr std::array defaultDelays{100, 250, 1000, 4000};

    unsigned long _retryCount = 0;
    std::array<int, 4> _commandDelays = defaultDelays;
};

} // namespace calvera
