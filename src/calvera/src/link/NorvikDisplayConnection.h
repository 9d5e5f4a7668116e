#pragma once

#include "link/DisplayConnection.h"
#include "link/FTDIBuffer.h"

#include <monitorlink/driver.h>

#include <atomic>
#include <mutex>
#include <optional>

namespace calvera {

struct FTStatus {
    static QString msg(FT_STATUS status);
};

// The link of the edition firm's monitors: I2C, bit by bit, through the pins of a USB chip.
class NorvikDisplayConnection : public DisplayConnection {
public:
    ~NorvikDisplayConnection() override;

    bool scan(ColorCalibrator::Indexes& indexes) override;
    bool open(unsigned short index, unsigned short& openedIndex) override;
    bool isOpen() override { return _device; }
    bool close() override;
    void inhibitClose(bool inhibit) override;
    void closeInhibited() override;
    bool reset() override;
    bool isLost() override;

    bool isReadyToTransmit(unsigned long& waiting) override;
    bool read(unsigned char address, Bytes& reply, const QString& label) override;
    bool writeLiteral(const Bytes& frame, const QString& label) override;
    void settleCommand(eDelayTime kind) override;

    bool setClockSpeedI2C(int kHz); // 0 keeps it
    int clockSpeedI2C() const;
    bool sendClockSpeedI2C() { return sendClockSpeedI2C(_clockDivisor); }

    int latencyTimer = 1; // ms
    int byteDelay = 1500; // steps of the chip after every byte

private:
    enum eCloseState { CLOSE_ALLOWED, CLOSE_INHIBITED, CLOSE_PENDING };
    enum eReadPurpose { READ_FOR_REPLY, READ_TO_DRAIN };
    enum eAckNak { ACKNAK_READ_BIT, ACKNAK_NAK };

    // The chip
    bool initMPSSE();
    bool synchronizeMPSSE();
    bool configureMPSSE();
    bool sendBadCommandI2C(unsigned char opcode);
    bool sendClockSpeedI2C(int divisor);
    bool setUSBTransferNotification();
    bool closeDevice();
    bool ftWriteFast(FTDIBuffer commands, const char* description);
    std::optional<Bytes> readAny(eReadPurpose purpose);

    // The bus. Those without a result raise CalException.
    FTDIBuffer startI2C();
    bool stopI2C();
    void endOfCommand(eDelayTime kind);
    void sendBytesI2C(FTDIBuffer commands, const Bytes& bytes);
    unsigned char readByte(eAckNak answer);
    bool readReply(std::size_t length, Bytes& reply);

    std::atomic<FT_HANDLE> _device = nullptr;
    std::mutex _closeMutex;
    eCloseState _closeState = CLOSE_ALLOWED;
    bool _busBusy = false;
    int _clockDivisor = FTDIBuffer::I2C_SPEED_100KHZ;
    int _refusalsInARow = 0, _missingRepliesInARow = 0;
    bool _isMute = false; // it let a whole question pass without beginning to reply
};

} // namespace calvera
