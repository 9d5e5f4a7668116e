#pragma once

#include "log/Log.h"

namespace calvera {

// Commands for the USB chip's serial engine (MPSSE), collected for one write. Of its low pins, bit 0 is the clock of
// the I2C bus, bit 1 its data as driven, bit 2 its data as read back; bit 0 of the high pins tells the monitor of a
// transfer.
class FTDIBuffer {
public:
    // Divisors: the clock is 60 MHz / (2 (1 + divisor)).
    enum eI2CSpeed : int {
        I2C_SPEED_200KHZ = 145,
        I2C_SPEED_100KHZ = 299,
        I2C_SPEED_60KHZ = 499,
        I2C_SPEED_10KHZ = 2999
    };
    enum Pins : unsigned char { NONE = 0, CLOCK = 1, DATA = 2, BOTH = 3 };

    Bytes bytes;

    FTDIBuffer& add(std::initializer_list<unsigned char> command) {
        bytes.insert(bytes.end(), command);
        return *this;
    }
    // The chip has no other way to let time pass than to be told the same again.
    FTDIBuffer& addSetDataLowByte(Pins high, Pins driven, int times = 1) {
        const std::size_t start = bytes.size();
        bytes.resize(start + 3 * std::size_t(times > 0 ? times : 0), 0x80);
        for (std::size_t i = start; i < bytes.size(); i += 3) {
            bytes[i + 1] = high;
            bytes[i + 2] = driven;
        }
        return *this;
    }
    FTDIBuffer& addBusDelay(int steps) { return addSetDataLowByte(NONE, BOTH, steps); }
    FTDIBuffer& addStart() {
        return addSetDataLowByte(BOTH, BOTH, 200).addSetDataLowByte(CLOCK, BOTH, 200).addBusDelay(2);
    }
    FTDIBuffer& addStop() {
        return addBusDelay(400).addSetDataLowByte(CLOCK, BOTH, 400).addSetDataLowByte(BOTH, BOTH, 400);
    }

    FTDIBuffer& addClockByteOut(unsigned char byte) { return add({0x11, 0x00, 0x00, byte}); }
    FTDIBuffer& addClockByteIn() { return add({0x24, 0x00, 0x00}); }
    FTDIBuffer& addClockBitIn() { return add({0x22, 0x00}); }
    FTDIBuffer& addNAKBitOut() { return add({0x13, 0x00, 0x80}); }
    FTDIBuffer& addSendImmediate() { return add({0x87}); }

    FTDIBuffer& addLoopback(bool on) { return on ? add({0x84}) : add({0x85}); }
    FTDIBuffer& addSetSpeed(int divisor) { return add({0x86, uchar(divisor), uchar(divisor >> 8)}); }
    FTDIBuffer& addDisableClocking() { return add({0x8A, 0x97, 0x8D}); } // prescaler, adaptive and three-phase clock
    FTDIBuffer& addConfigureMPSSE() { return addSetDataLowByte(BOTH, BOTH).addSetUSBTransferNotification(); }
    FTDIBuffer& addSetUSBTransferNotification() { return add({0x82, 0xFE, 0x01}); }
    FTDIBuffer& addCloseUSBTransferNotification() { return add({0x82, 0x01, 0x01}); }
};

} // namespace calvera
