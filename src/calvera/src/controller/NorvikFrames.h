#pragma once

#include "log/Log.h"
#include "state/CalibrationState.h"

// The command set of the edition firm's monitors. Frames are those of DDC/CI: addresses, length, payload, checksum.
// Brightness and contrast are its standard controls; all else is the maker's own.
namespace calvera::norvik {

constexpr unsigned char datMonitorAddress = 0x6E, datHostAddress = 0x51, datPacketSizeBaseValue = 0x80;

// The first byte of a payload
constexpr unsigned char datVCPGet = 0x01, datVCPSet = 0x03, datCommand0 = 0xF0, datCommand1 = 0xF1, datFirmware = 0xF9;
// The second: after the first two
constexpr unsigned char datBrightness = 0x10, datContrast = 0x12;
// after datCommand0, which orders, and datCommand1, which asks
enum eNorvikOpcode : unsigned char {
    COLOR_MATRIX = 0x20,
    PRESET = 0x22,
    UNIFORMITY = 0x28,
    POST_LUT_BLOCK = 0x30,
    PRE_LUT_BLOCK = 0x34,
    SERIAL_NUMBER = 0x44,
    HUE_SATURATION = 0x49,
    READY_STATUS = 0x50,
    LOCK_CONTROLS = 0x55,
    UNLOCK_CONTROLS = 0x56,
    COLOR_STATE = 0x60,
    CLOSE_COLOR_STATE = 0x66,
    HUE = 0x71,
    SATURATION = 0x72,
};
// The third
constexpr unsigned char stateInitialize = 0x00, stateApply = 0xFF, uniformityOn = 0xA5, uniformityOff = 0xFF;

constexpr std::size_t blockSize = 16; // values of a table in one frame

unsigned char checksum(const Bytes& bytes);
Bytes frame(const Bytes& payload);
Bytes lowByteFirst(const Table& codes);
Bytes blockFrame(eLut stage, eChannel channel, std::size_t first, const Bytes& data);
Bytes matrixFrame(const Table& codes);

// Values of 16 bits become 12 before the matrix, 14 after it.
unsigned short encodeLut(eLut stage, unsigned short value);
double lutFullScale(eLut stage); // what 65535 is on the scale of 8 bits
// 13 bits, 10 of them fraction; nothing for a magnitude of 4 or more.
std::optional<unsigned short> encodeTwosComplement(double coefficient);
std::optional<unsigned short> encodeMatrixSignMagnitude(double coefficient);

} // namespace calvera::norvik
