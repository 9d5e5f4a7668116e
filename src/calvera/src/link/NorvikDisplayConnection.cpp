// The USB chip: finding it, setting it up, talking to it.
#include "link/NorvikDisplayConnection.h"

#include "Pause.h"

#include <algorithm>

namespace calvera {
namespace {

constexpr int openAttempts = 7;
constexpr unsigned writeTimeout = 10000; // ms
constexpr unsigned largestRead = 8192;
constexpr unsigned mostDevices = 256;
constexpr unsigned char modeReset = 0, modeMPSSE = 2, badCommandEcho = 0xFA;

struct Speed {
    int kHz, divisor;
};
// Links the speeds that callers name to the divisors that the chip takes. Divisor 299 gives 60 MHz
// / (2 x 300) = 100 kHz.
constexpr Speed speeds[] = {{10, FTDIBuffer::I2C_SPEED_10KHZ},
                            {60, FTDIBuffer::I2C_SPEED_60KHZ},
                            {100, FTDIBuffer::I2C_SPEED_100KHZ},
                            {200, FTDIBuffer::I2C_SPEED_200KHZ}};

bool resultOK(FT_STATUS status) {
    if (status != FT_OK)
        logMessage(text("FTDI error = %1.", FTStatus::msg(status)));
    return status == FT_OK;
}

template<std::size_t size>
QString field(const char (&characters)[size]) {
    // The length is bounded by the array, so a text that fills it without a closing null is not
    // read past its end.
    return QString::fromLatin1(characters, qstrnlen(characters, size));
}

} // namespace

QString FTStatus::msg(FT_STATUS status) {
    // The status is the index into this list, so the order must follow the numbers of FT_STATUS. A
    // value beyond the end gets the general text.
    static constexpr std::array names{"FT_OK",
                                      "FT_INVALID_HANDLE",
                                      "FT_DEVICE_NOT_FOUND",
                                      "FT_DEVICE_NOT_OPENED",
                                      "FT_IO_ERROR",
                                      "FT_INSUFFICIENT_RESOURCES",
                                      "FT_INVALID_PARAMETER",
                                      "FT_INVALID_BAUD_RATE",
                                      "FT_DEVICE_NOT_OPENED_FOR_ERASE",
                                      "FT_DEVICE_NOT_OPENED_FOR_WRITE",
                                      "FT_FAILED_TO_WRITE_DEVICE",
                                      "FT_EEPROM_READ_FAILED",
                                      "FT_EEPROM_WRITE_FAILED",
                                      "FT_EEPROM_ERASE_FAILED",
                                      "FT_EEPROM_NOT_PRESENT",
                                      "FT_EEPROM_NOT_PROGRAMMED",
                                      "FT_INVALID_ARGS",
                                      "FT_NOT_SUPPORTED",
                                      "FT_OTHER_ERROR",
                                      "FT_DEVICE_LIST_NOT_READY"};
    return status < names.size() ? names[status] : "UNKNOWN FT_STATUS CODE";
}

NorvikDisplayConnection::~NorvikDisplayConnection() {
    // Goes past close(), which would merely note the request while closing is inhibited, and the
    // handle would stay open.
    closeDevice();
}

bool NorvikDisplayConnection::scan(ColorCalibrator::Indexes& indexes) {
    unsigned count = 0;
    if (!resultOK(FT_CreateDeviceInfoList(&count)) || count > mostDevices)
        return false;
    std::vector<FT_DEVICE_LIST_INFO_NODE> nodes(count);
    // No devices at all is a success that adds no indexes.
    if (count > 0 && !resultOK(FT_GetDeviceInfoList(nodes.data(), &count)))
        return false;
    // The call writes back how many entries it filled. The list may shrink to that number, but the
    // minimum keeps it from growing by empty ones.
    nodes.resize(std::min<std::size_t>(count, nodes.size()));
    for (unsigned short index = 0; const auto& node : nodes) {
        logMessage(text("Found display at index %1 { available=%2, flags=%3, type=%4, locID=%5, id=%6, sn='%7', "
                        "desc='%8' }.",
                        index, QString(node.Flags & 1 ? "no" : "yes"), hex2arg(node.Flags), hex2arg(node.Type),
                        hex2arg(node.LocId), hex2arg(node.ID), field(node.SerialNumber), field(node.Description)));
        // Devices marked as not available are listed as well, so that the numbers remain those
        // that FT_Open() expects.
        indexes.push_back(index++);
    }
    return true;
}

bool NorvikDisplayConnection::open(unsigned short index, unsigned short& openedIndex) {
    // Set first, so that a caller whose open fails is left with a number that is no index.
    openedIndex = NOT_AN_INDEX;
    // Has to come before close(): while closing is inhibited, that would only be noted, and the
    // old handle would be overwritten below without being closed.
    inhibitClose(false);
    close();
    FT_HANDLE device = nullptr;
    if (!resultOK(FT_Open(index, &device)))
        return logError(text("FT_Open(%1) failed.", index));
    logMessage(text("Opened index(%1).", index));
    _device = device;
    _busBusy = false;
    _refusalsInARow = _missingRepliesInARow = 0;
    _isMute = false;
    for (int attempt = 0; attempt < openAttempts; ++attempt) {
        // The steps build on each other, and the first failure skips the rest; the next attempt
        // starts again with the chip's reset. The speed is sent last because configureMPSSE()
        // leaves the clock at 10 kHz.
        if (initMPSSE() && synchronizeMPSSE() && configureMPSSE() && setUSBTransferNotification() &&
            sendClockSpeedI2C()) {
            openedIndex = index;
            return true;
        }
        logMessage("open retry -----------------");
        settleCommand(ColorCalibrator::DELAY_FAILURE);
    }
    return false;
}

bool NorvikDisplayConnection::initMPSSE() {
    if (!resultOK(FT_ResetDevice(_device)))
        return false;
    // Throws away bytes from before, which could otherwise be taken for replies. The result
    // doesn't matter here.
    readAny(READ_TO_DRAIN);
    // The chip's mode is reset before MPSSE is chosen, so the engine starts afresh even if it was
    // already running.
    if (!resultOK(FT_SetChars(_device, 0, 0, 0, 0)) || !resultOK(FT_SetTimeouts(_device, 0, writeTimeout)) ||
        !resultOK(FT_SetLatencyTimer(_device, latencyTimer)) || !resultOK(FT_SetBitMode(_device, 0, modeReset)) ||
        !resultOK(FT_SetBitMode(_device, 0, modeMPSSE)))
        return false;
    settleCommand(ColorCalibrator::DELAY_FRAME);
    return true;
}

// The engine is in step with us when it answers two opcodes that it doesn't know with just these.
bool NorvikDisplayConnection::synchronizeMPSSE() {
    // In loopback the chip feeds its output back to its own input, so this test doesn't depend on
    // what the monitor sends.
    if (!ftWriteFast(FTDIBuffer().addLoopback(true), "loopback enable"))
        return false;
    if (!readAny(READ_TO_DRAIN))
        return logError("Loopback enable: receive buffer should have been empty.");
    if (!sendBadCommandI2C(0xAA))
        return false;
    pause(100);
    if (!sendBadCommandI2C(0xAB) || !ftWriteFast(FTDIBuffer().addLoopback(false), "loopback disable"))
        return false;
    return readAny(READ_TO_DRAIN) || logError("Loopback disable: receive buffer should have been empty.");
}

// Sends one opcode that the engine doesn't know and checks its complaint: 0xAA has to come back as
// 0xFA 0xAA, exactly two bytes. The buffer is drained first so that older bytes can't be counted
// as part of the echo.
bool NorvikDisplayConnection::sendBadCommandI2C(unsigned char opcode) {
    const QString description = text("Bad command 0x%1", hexDigits(opcode));
    readAny(READ_TO_DRAIN);
    if (!ftWriteFast(FTDIBuffer().add({opcode}), qPrintable(description)))
        return logLinkError(text("%1: write bad command failed.", description));
    // Longer than the chip's latency, so the echo should be waiting when polling begins.
    pause(2);
    const auto echo = readAny(READ_FOR_REPLY);
    if (!echo)
        return logLinkError(text("%1: readAny() failed.", description));
    if (echo->size() != 2)
        return logLinkError(text("%1: bad reply: expected 2, got %2. ", description, echo->size()));
    return *echo == Bytes{badCommandEcho, opcode} || logLinkError(text("%1: echo failed.", description));
}

bool NorvikDisplayConnection::configureMPSSE() {
    if (!ftWriteFast(FTDIBuffer().addDisableClocking(), "configure clocking") ||
        !ftWriteFast(FTDIBuffer().addConfigureMPSSE(), "configure input output bits"))
        return false;
    sendClockSpeedI2C(FTDIBuffer::I2C_SPEED_10KHZ);
    readAny(READ_TO_DRAIN);
    if (!resultOK(FT_SetTimeouts(_device, 0, writeTimeout)))
        return false;
    pause(30);
    return true;
}

bool NorvikDisplayConnection::sendClockSpeedI2C(int divisor) {
    if (!ftWriteFast(FTDIBuffer().addSetSpeed(divisor), "set clock speed"))
        return false;
    pause(20);
    return true;
}

bool NorvikDisplayConnection::setClockSpeedI2C(int kHz) {
    const auto speed = std::ranges::find(speeds, kHz, &Speed::kHz);
    // Zero is in no entry and succeeds without a change, so it means "keep the present speed";
    // other unlisted values are errors.
    if (speed == std::end(speeds))
        return kHz == 0 || logError(text("I2C speed %1 is not currently supported.", kHz));
    // Stored here but not sent; the chip learns of it when the speed is next transmitted.
    _clockDivisor = speed->divisor;
    return true;
}

int NorvikDisplayConnection::clockSpeedI2C() const {
    // There is no test for a failed search, so the divisor must be one from the table.
    // setClockSpeedI2C() stores no other.
    return std::ranges::find(speeds, _clockDivisor, &Speed::divisor)->kHz;
}

bool NorvikDisplayConnection::setUSBTransferNotification() {
    return ftWriteFast(FTDIBuffer().addSetUSBTransferNotification(), "USB transfer notification (notify LOW)");
}

bool NorvikDisplayConnection::reset() {
    // Pulls the notification pin low and then lets it go high, as around a transfer, but with
    // nothing between. If the first write fails the second is skipped, while the wait below takes
    // place either way.
    const bool done = setUSBTransferNotification() && ftWriteFast(FTDIBuffer().addCloseUSBTransferNotification(),
                                                                  "close USB transfer notification (notify HIGH)");
    settleCommand(ColorCalibrator::DELAY_FRAME);
    return done;
}

bool NorvikDisplayConnection::close() {
    // Closing may come from another thread, so the state is read and changed under the lock.
    const std::lock_guard lock(_closeMutex);
    if (_closeState == CLOSE_ALLOWED)
        return closeDevice();
    // The caller is told of success though the device is still open; closeInhibited() does the
    // closing later.
    _closeState = CLOSE_PENDING;
    return true;
}

void NorvikDisplayConnection::inhibitClose(bool inhibit) {
    const std::lock_guard lock(_closeMutex);
    // Both values overwrite a pending close, which is then forgotten.
    _closeState = inhibit ? CLOSE_INHIBITED : CLOSE_ALLOWED;
}

void NorvikDisplayConnection::closeInhibited() {
    const std::lock_guard lock(_closeMutex);
    if (_closeState == CLOSE_PENDING)
        closeDevice();
    // Ends the inhibition whether or not a close was waiting, so the next close() acts at once.
    _closeState = CLOSE_ALLOWED;
}

bool NorvikDisplayConnection::closeDevice() {
    // Takes the handle and leaves null in a single step, so two callers can't both close the same
    // device. With nothing open the result is false.
    const FT_HANDLE device = _device.exchange(nullptr);
    return device && resultOK(FT_Close(device));
}

bool NorvikDisplayConnection::isLost() {
    unsigned waiting = 0;
    // Compares the status itself instead of using resultOK(), so asking doesn't fill the log with
    // errors. Having no handle counts as lost.
    return !_device || FT_GetQueueStatus(_device, &waiting) != FT_OK;
}

bool NorvikDisplayConnection::isReadyToTransmit(unsigned long& waiting) {
    // The library wants a pointer to unsigned, while the caller's unsigned long may be wider,
    // hence the copy. It stays 0 if the question fails.
    unsigned count = 0;
    const bool answered = _device && resultOK(FT_GetQueueStatus(_device, &count));
    waiting = count;
    // False stands for an empty queue as well as for a failed question.
    return answered && count > 0;
}

bool NorvikDisplayConnection::ftWriteFast(FTDIBuffer commands, const char* description) {
    const unsigned count = commands.bytes.size();
    unsigned written = 0;
    // A missing device is treated like a failed write, so it takes the same path through the log.
    if (resultOK(_device ? FT_Write(_device, commands.bytes.data(), count, &written) : FT_INVALID_HANDLE))
        return true;
    // The byte counts are added only when they differ, as they would explain nothing otherwise.
    logLinkMessage(text("%1 failed.", description) +
                   (written == count ? QString() : text(" Tried to write %1 bytes; wrote %2.", count, written)));
    return false;
}

// Polls without pauses: the chip answers within its latency of a millisecond.
std::optional<Bytes> NorvikDisplayConnection::readAny(eReadPurpose purpose) {
    // Failures inside are raised and end in the handler below, so callers get an empty optional
    // and no exception.
    try {
        unsigned waiting = 0;
        // Asks at least once, even with a retry count of 0: a count of 3 allows four questions.
        // The first bytes to show up end the loop.
        for (unsigned long poll = 0; poll <= retryCount() && waiting == 0; ++poll)
            require(_device && resultOK(FT_GetQueueStatus(_device, &waiting)),
                    "readAny(): FT_GetQueueStatus() failed.");
        if (waiting == 0) {
            // Silence is what draining hopes for, but an error when a reply is due. The empty
            // Bytes returned next still count as success for a caller that tests the optional.
            require(purpose == READ_TO_DRAIN, text("readAny() timed out; retryCount = %1.", retryCount()));
            return Bytes();
        }
        // Tested before the buffer is made, so a senseless count doesn't lead to a huge
        // allocation.
        if (waiting > largestRead)
            throw CalException(text("readAny: Can't read %1 bytes.", waiting));
        Bytes bytes(waiting);
        unsigned got = 0;
        // Requests just what is already waiting, so the read needn't wait for more to arrive.
        require(resultOK(FT_Read(_device, bytes.data(), waiting, &got)), "readAny(): FT_Read() failed.");
        // A short read is a failure as a whole; the bytes that did come are dropped.
        if (got != waiting)
            throw CalException(text("Tried to read %1 bytes, but only got %2.", waiting, got));
        return bytes;
    } catch (const CalException& failure) {
        logLinkError(failure.message);
        return std::nullopt;
    }
}

} // namespace calvera
