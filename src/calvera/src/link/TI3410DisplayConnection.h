#pragma once

#include "link/DisplayConnection.h"

namespace calvera {

// The link through a TUSB3410 bridge, whose maker's library takes whole transfers. No monitor of this edition has one.
class TI3410DisplayConnection : public DisplayConnection {
public:
    static QString libraryPath(); // where the program's makers put that library

    explicit TI3410DisplayConnection(const QString& library = libraryPath());
    ~TI3410DisplayConnection() override;

    bool loaded();
    bool scan(ColorCalibrator::Indexes& indexes) override;
    bool open(unsigned short index, unsigned short& openedIndex) override;
    bool isOpen() override { return _device != 0; }
    bool close() override;
    bool read(unsigned char address, Bytes& reply, const QString& label) override; // as many bytes as reply holds
    bool writeLiteral(const Bytes& frame, const QString& label) override;
    bool writeLiteralWithDelay(const Bytes& frame, const QString& label, int milliseconds); // whole seconds count
    QString i2cError();                                                                     // the last one's name

protected:
    // What the bridge says of its last transfer. None of its library's five functions hands that out.
    using SenseData = std::array<unsigned char, 32>;
    virtual SenseData senseData() const { return {}; }

private:
    bool usable();
    bool transferFailed(const QString& transfer);

    const QString _libraryPath;
    bool _loaded = false;
    int _device = 0;
    int (*_availableDevices)() = nullptr;
    int (*_openDevice)(int index) = nullptr;
    int (*_closeDevice)(int handle) = nullptr;
    int (*_readI2C)(unsigned char address, unsigned char* bytes, unsigned char count) = nullptr;
    int (*_writeI2C)(unsigned char address, unsigned char* bytes, unsigned short count) = nullptr;
};

} // namespace calvera
