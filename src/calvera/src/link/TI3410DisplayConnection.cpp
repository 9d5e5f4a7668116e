/*
 * Reaches a monitor through functions looked up at run time in a separate library, one whole I2C
 * transfer per call. scan(), open() and the transfers first pass loaded() or usable(), since the
 * function pointers are null until loaded() has filled them. open() keeps the library's handle in
 * _device and close() gives it back; zero stands for no connection. A transfer that fails goes
 * through transferFailed() to i2cError(), which turns the sense data into a name for the log.
 */
#include "link/TI3410DisplayConnection.h"

#include "Pause.h"
#include "link/DynamicLibrary.h"

#include <QCoreApplication>
#include <utility>

namespace calvera {
namespace {

constexpr char TIUSB3410_LIBRARY[] = "/../Frameworks/libTUSB3x10_I2C_API.dylib";

// Sense data with this key tell what went wrong on the bus: a number from 1.
constexpr unsigned char busError = 14;
constexpr const char* busErrors[] = {
    "I2C_SEND_DEVICE_ADDRESS_FOR_READ_NO_ACK", "I2C_SEND_DEVICE_ADDRESS_FOR_WRITE_NO_ACK", "I2C_SEND_WRITE_DATA_NO_ACK",
    "I2C_SEND_WRITE_DATA_SCL_WAIT_TIMEOUT",    "I2C_SEND_READ_DATA_SCL_WAIT_TIMEOUT",
};

void logTransfer(const QString& transfer, const Bytes& bytes) {
    // The default log gets only the count; the bytes themselves go to the connection topic.
    logMessage(transfer + text(": %1 bytes.", bytes.size()));
    logBytes(LOG_CONNECTION, transfer, bytes);
}

} // namespace

QString TI3410DisplayConnection::libraryPath() {
    return QCoreApplication::applicationDirPath() + TIUSB3410_LIBRARY;
}

TI3410DisplayConnection::TI3410DisplayConnection(const QString& library)
    : _libraryPath(library) {
    DisplayConnection::setCommandDelay(ColorCalibrator::DELAY_FRAME, 800);
    DisplayConnection::setCommandDelay(ColorCalibrator::DELAY_STATUS, 800);
}

TI3410DisplayConnection::~TI3410DisplayConnection() {
    TI3410DisplayConnection::close();
}

bool TI3410DisplayConnection::loaded() {
    if (_loaded)
        return true;
    DynamicLibrary* const library = DynamicLibrary::getInstance(_libraryPath);
    // The chain stops at the first function that isn't found, so some pointers may be set while
    // _loaded is still false. The next call then starts over.
    _loaded = library && library->loadFunction("AvailableDevices", _availableDevices) &&
              library->loadFunction("OpenDevice", _openDevice) && library->loadFunction("CloseDevice", _closeDevice) &&
              library->loadFunction("ReadI2C", _readI2C) && library->loadFunction("WriteI2C", _writeI2C);
    return _loaded || logError("Could not initialize RealTek display connection.");
}

bool TI3410DisplayConnection::usable() {
    return loaded() && (isOpen() || logError("Connection not open."));
}

bool TI3410DisplayConnection::scan(ColorCalibrator::Indexes& indexes) {
    if (!loaded())
        return false;
    logMessage("Scanning indexes 0..9.");
    // An index that opens is closed again before the next one, because open() refuses while a
    // connection stands. For the same reason a scan during an open connection finds nothing.
    for (unsigned short index = 0, opened = 0; index <= 9; ++index) {
        if (!open(index, opened))
            continue;
        indexes.push_back(index);
        close();
        logMessage(text("Found monitor at index %1.", index));
    }
    return !indexes.empty();
}

bool TI3410DisplayConnection::open(unsigned short index, unsigned short& openedIndex) {
    // Set before the checks, so that the caller holds NOT_AN_INDEX whenever the answer is false.
    openedIndex = NOT_AN_INDEX;
    if (!loaded())
        return false;
    if (isOpen())
        return logError(text("Monitor at index %1 is already open.", index));
    if (_availableDevices() < index)
        return false;
    _device = _openDevice(index);
    if (!isOpen())
        return logError(text("_fnOpen(%1) failed.", index));
    openedIndex = index;
    return true;
}

bool TI3410DisplayConnection::close() {
    if (_device == 0)
        return false;
    // The handle is cleared before the library is called, so the object counts as closed even if
    // that call fails, and no handle is given back twice.
    const bool closed = _closeDevice(std::exchange(_device, 0)) || logError("_fnClose() failed.");
    logMessage("Connection closed.");
    return closed;
}

bool TI3410DisplayConnection::writeLiteral(const Bytes& frame, const QString& label) {
    return writeLiteralWithDelay(frame, label, 1000);
}

bool TI3410DisplayConnection::writeLiteralWithDelay(const Bytes& frame, const QString& label, int milliseconds) {
    if (frame.empty())
        return logError("Command is empty.");
    if (!usable())
        return false;
    // The library takes the address apart from the data: {0x6E, 0x51, 0x82} sends 0x51 and 0x82 to
    // 0x6E. The copy also provides the writable pointer that its signature asks for.
    Bytes data(frame.begin() + 1, frame.end());
    const QString transfer = text("TI3410 _fnWriteI2C(%1) - %2", hex2arg(frame.front()), label);
    logTransfer(transfer, data);
    const bool written = _writeI2C(frame.front(), data.data(), data.size());
    // Integer division drops what is below a second: 1500 becomes 1000, and 999 becomes 0. A
    // failed write waits too, before its error is looked up.
    pause(milliseconds / 1000 * 1000);
    return written || transferFailed(transfer);
}

bool TI3410DisplayConnection::read(unsigned char address, Bytes& reply, const QString& label) {
    if (!usable())
        return false;
    // The size of reply on entry is the number of bytes asked for. The buffer is logged before the
    // result is looked at, so after a failure the log shows whatever it then holds.
    const bool got = _readI2C(address, reply.data(), reply.size());
    const QString transfer = text("TI3410 _fnReadI2C(%1) - %2", hex2arg(address), label);
    logTransfer(transfer, reply);
    return got || transferFailed(transfer);
}

bool TI3410DisplayConnection::transferFailed(const QString& transfer) {
    return logError(text("%1 failed, err = %2.", transfer, i2cError()));
}

QString TI3410DisplayConnection::i2cError() {
    if (!loaded())
        return "I2C_LIB_NOT_LOADED";
    if (!usable())
        return "I2C_CONNECTION_NOT_OPEN";
    const SenseData sense = senseData();
    constexpr int key = 2, code = 12, qualifier = 13;
    if (sense[key] == busError && sense[code] == 0) {
        // The numbers start at 1 and the list at 0: 3 gives the entry at index 2,
        // I2C_SEND_WRITE_DATA_NO_ACK. Zero and numbers above 5 count as unknown.
        if (sense[qualifier] > 0 && sense[qualifier] <= std::size(busErrors))
            return busErrors[sense[qualifier] - 1];
        logError(text("Unknown I2C error = %1.", sense[qualifier]));
        return "I2C_OTHER_SENSE_KEY_ERROR";
    }
    // Nothing but zeros, which is what senseData() answers unless it is overridden, counts as no
    // response.
    const char* const name = sense == SenseData{} ? "I2C_NO_RESPONSE_ERROR" : "I2C_ERROR_DATA_UNRECOGNIZED";
    logError(text("Unrecognized sense data, error = %1.", name));
    if (sense != SenseData{})
        logBytes(LOG_DEFAULT, name, {sense.begin(), sense.end()});
    return name;
}

} // namespace calvera
