/*
 * Turns reads and writes into lines of text for the attached observer; without one, both log an
 * error and fail.
 */
#include "link/LoopbackConnection.h"

#include <calvera/observers.h>

namespace calvera {

bool LoopbackConnection::read(unsigned char, Bytes& reply, const QString&) {
    // The size of reply is taken as the number of bytes wanted; its contents stay untouched.
    return show(text("<read %1 bytes from display>", reply.size()));
}

bool LoopbackConnection::writeLiteral(const Bytes& frame, const QString&) {
    QString line;
    // Leaves out the last byte, for which a placeholder is shown. Adding to i, rather than
    // subtracting from the size, keeps an empty frame from wrapping round.
    for (std::size_t i = 0; i + 1 < frame.size(); ++i)
        line += text("0x%1 ", QString::number(frame[i], 16));
    return show(line + "<cksum>");
}

bool LoopbackConnection::commandDelay(eDelayTime, int& milliseconds) {
    milliseconds = 0;
    return true;
}

bool LoopbackConnection::show(const QString& line) {
    if (!_observer)
        return logError("Loopback does not have an observer.");
    _observer->update(line.toStdString());
    return true;
}

} // namespace calvera
