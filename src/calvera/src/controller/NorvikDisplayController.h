#pragma once

#include "controller/DisplayController.h"

#include <functional>

namespace calvera {

// A monitor of the edition firm. Whatever changes its picture first locks its own controls; close() and the end of a
// run free them.
class NorvikDisplayController : public DisplayController {
public:
    NorvikDisplayController();

    bool open(int index) override;
    bool open(const QString& serialNumber) override;

    bool isMultipleConnectionSupported() const override { return false; }
    bool isSaveCalibrationSupported() const override { return true; }
    bool isFirmwareVersionSupported() const override { return true; }
    bool isUsingContrastAdjustment() const override { return true; }
    int lutCount(eLut stage) const override { return stage == PRE_LUT ? 256 : 1024; }

    bool sendDisableControls() override;
    bool sendEnableControls() override;
    bool sendBrightness(unsigned short value) override;
    bool sendContrast(unsigned short value) override;
    bool receiveBrightness(unsigned short& value) override;
    bool receiveContrast(unsigned short& value) override;
    bool sendFactoryDefaultLuminance() override;
    bool sendCurrentPreset() override;
    bool sendUniformity() override;
    bool initializeUniformity() override;
    bool sendHue(eAxisColor axis, unsigned char value) override;
    bool sendSaturation(eAxisColor axis, unsigned char value) override;
    bool getHueSaturation(Bytes& values) override;
    bool firmwareVersion(unsigned char& major, unsigned char& minor) override;
    bool getSerialNumber(QString& serialNumber) override;
    bool isReadyToReceive() override;

    bool sendInitializeColorState() override;
    bool sendLut(eLut stage, eChannel channel, const Table& table) override;
    bool sendColorMatrix(const std::vector<double>& matrix) override;
    bool receiveColorMatrix() override;
    bool sendApplyColorState() override;
    bool sendCloseColorState() override;
    bool sendBadLengthCommand() override;
    bool encodeMatrix(double value, unsigned short& code) override;
    unsigned short encodeOn8BitScale(eLut stage, double value) override;

private:
    bool send(const Bytes& payload, const QString& label);
    bool sendAndSettle(const Bytes& payload, const QString& label);
    bool readReply(Bytes& reply, const QString& label);
    // Asks until the reply is one that the function takes without raising CalException.
    bool query(const Bytes& payload, const char* label, int attempts, const std::function<void(const Bytes&)>& take);
    bool sendControl(unsigned char code, const char* name, unsigned short value);
    bool receiveControl(unsigned char code, const char* name, unsigned short& value);
    unsigned char currentPresetCode() const;

    void sendGammaChunk(eLut stage, eChannel channel, std::size_t first, const Table& codes);
    bool verifyGammaDataChecksum(unsigned char expected);
    bool sendGetReadyToReceiveStatus(unsigned char& dataChecksum);

    bool _controlsDisabled = false;
};

} // namespace calvera
