// The I2C bus behind the chip: a frame is one write transaction, a reply one read transaction.
#include "link/NorvikDisplayConnection.h"

#include <algorithm>

namespace calvera {
namespace {

constexpr unsigned char replySource = 0x6E, replyChecksumBase = 0x50, lengthMask = 0x7F, readBit = 0x01;
// A busy monitor refuses a frame or two, or is late with a reply. One that has done so this many times isn't waited for
// any longer.
constexpr int patience = 10;

} // namespace

// The retries above the link add up to minutes. They all still happen, but at once when there is nobody to wait for.
void NorvikDisplayConnection::settleCommand(eDelayTime kind) {
    if (std::max(_refusalsInARow, _missingRepliesInARow) < patience && !isLost())
        DisplayConnection::settleCommand(kind);
}

bool NorvikDisplayConnection::writeLiteral(const Bytes& frame, const QString& label) {
    logBytes(LOG_CONNECTION, text("writeLiteral(%1 byte command) - %2 ------------------", frame.size(), label), frame);
    if (frame.empty())
        return logLinkError(text("%1 - %2.", label, "Command is empty"));
    try {
        sendBytesI2C(startI2C(), frame);
        if (!stopI2C())
            throw CalException(text("%1 - %2.", label, "stopI2C failed."));
    } catch (const CalException& failure) {
        logLinkError(failure.message);
        ++_refusalsInARow;
        endOfCommand(ColorCalibrator::DELAY_FAILURE);
        return false;
    }
    _refusalsInARow = 0;
    endOfCommand(ColorCalibrator::DELAY_FRAME);
    return true;
}

bool NorvikDisplayConnection::read(unsigned char address, Bytes& reply, const QString& label) {
    if (!isOpen())
        return false;
    reply.clear();
    ++_missingRepliesInARow;
    sendBytesI2C(startI2C(), {uchar(address | readBit)});
    // A monitor that hasn't its reply ready sends other bytes first. The many tries that it has for that take long, so
    // one that has let them all pass doesn't get them again.
    const unsigned long retries = _isMute ? patience : retryCount();
    for (unsigned long pair = 0; pair <= retries && (reply.empty() || reply[0] != replySource); ++pair)
        reply = {readByte(ACKNAK_READ_BIT), readByte(ACKNAK_READ_BIT)};
    _isMute = reply[0] != replySource;
    require(readReply(reply[1] & lengthMask, reply), "read: readReply() failed.");
    _missingRepliesInARow = 0;
    logBytes(LOG_CONNECTION, text("read(%1 byte reply) - %2 ------------------", reply.size(), label), reply);
    endOfCommand(ColorCalibrator::DELAY_FRAME);
    return true;
}

bool NorvikDisplayConnection::readReply(std::size_t length, Bytes& reply) {
    try {
        require(length > 0, "readReply: empty reply.");
        while (length-- > 0)
            reply.push_back(readByte(ACKNAK_READ_BIT));
        unsigned char expected = replyChecksumBase;
        for (const unsigned char byte : reply)
            expected ^= byte;
        reply.push_back(readByte(ACKNAK_NAK));
        require(reply.back() == expected, text("readReply: checksum mismatch (expected 0x%1, got 0x%2).",
                                               hexDigits(expected), hexDigits(reply.back())));
        return true;
    } catch (const CalException& failure) {
        logBytes(LOG_CONNECTION, text("readReply(%1 byte reply) ------------------", reply.size()), reply);
        logLinkError(failure.message);
        readAny(READ_TO_DRAIN);
        return false;
    }
}

// The start condition travels with the first byte.
FTDIBuffer NorvikDisplayConnection::startI2C() {
    if (_busBusy)
        logLinkError("WARNING: called startI2C() when bus was not FREE.");
    _busBusy = true;
    return FTDIBuffer().addStart();
}

bool NorvikDisplayConnection::stopI2C() {
    _busBusy = false;
    return ftWriteFast(FTDIBuffer().addStop(), "stopI2C() 1");
}

void NorvikDisplayConnection::endOfCommand(eDelayTime kind) {
    if (_busBusy)
        stopI2C();
    settleCommand(kind);
}

void NorvikDisplayConnection::sendBytesI2C(FTDIBuffer commands, const Bytes& bytes) {
    for (std::size_t i = 0; i < bytes.size(); ++i, commands = {}) {
        commands.addClockByteOut(bytes[i]).addSetDataLowByte(FTDIBuffer::DATA, FTDIBuffer::CLOCK);
        commands.addClockBitIn().addSendImmediate().addBusDelay(1);
        require(ftWriteFast(commands, "sendBytesI2C"), "sendBytesI2C: ftWriteFast() failed.");
        const auto answer = readAny(READ_FOR_REPLY);
        require(answer.has_value(), "sendBytesI2C: readAny() failed.");
        require(ftWriteFast(FTDIBuffer().addBusDelay(byteDelay), "delay"), "sendBytesI2C: delay failed.");
        if (answer->front() & 1)
            throw CalException(text("sendBytesI2C: Bad ACK byte (%1) while sending command[%2] = 0x%3.",
                                    answer->front(), i, hexDigits(bytes[i])));
    }
}

// To acknowledge, the data line is held low for one more clock, whose bit comes back too and means nothing.
unsigned char NorvikDisplayConnection::readByte(eAckNak answer) {
    FTDIBuffer commands;
    commands.addSetDataLowByte(FTDIBuffer::NONE, FTDIBuffer::CLOCK).addClockByteIn().addBusDelay(1);
    (answer == ACKNAK_NAK ? commands.addNAKBitOut() : commands.addClockBitIn()).addSendImmediate().addBusDelay(1);
    require(ftWriteFast(commands, "readbyte()"), "readByte(): ftWriteFast() failed.");
    const auto bytes = readAny(READ_FOR_REPLY);
    require(bytes.has_value(), "readByte(): Failed to read byte from monitor.");
    require(ftWriteFast(FTDIBuffer().addBusDelay(byteDelay), "delay"), "readByte delay failed.");
    return bytes->front();
}

} // namespace calvera
