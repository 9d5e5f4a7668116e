#pragma once

#include <brightfang/brightfang.h>
#include <usbplatform/simulatedbus.h>

#include <gmock/gmock.h>

#include <atomic>
#include <condition_variable>
#include <functional>

using Bytes = std::vector<std::uint8_t>;

Bytes hex(
    std::string_view digits); // "33 01"; a text in single quotes stands for its bytes, in square brackets for UTF-16
Bytes operator+(Bytes a, const Bytes& b);
bool holds(const Bytes& file, const Bytes& part);
std::string sampleFandeck();

// Simulated instruments behind a tap on their pipes, and the SDK as a new process would find it.
class Rig : public testing::Test {
protected:
    explicit Rig(int instruments = 1);
    ~Rig() override;

    void open(int index = 0);
    void listen();                                       // to the open instrument's messages
    bool heard(BQ_DeviceMessage message, int times = 1); // waits for it
    std::vector<BQ_DeviceMessage> messages();

    void operate(const std::string& line, int instrument = 0) { _instruments->operate(instrument, line); }
    void answer(std::uint16_t command, Bytes data, std::uint16_t status = 0x3301); // in place of the instrument's
    int sentCount(std::uint16_t command) const;
    Bytes received(std::uint16_t command, std::size_t headSize) const; // all of its messages without their heads

    std::string option(const char* key);
    std::string info(const char* key);
    BQ_ResultType upload(const char* name, std::string_view content, const sFileMetaData& about = {});
    BQ_ResultType download(const char* name, Bytes& content);
    std::vector<sFileMetaData> files();

    void awaitAllClosed() const;

    BQ_deviceHandleType device = 0;
    std::atomic<int> eventsRead = 0;
    usb::Status refusal = usb::Success; // of whoever opens an instrument
    std::vector<Bytes> sent;
    std::function<void(std::uint16_t command, Bytes& answer)> tamper;
    std::function<void()> onLongPause;
    std::function<void(BQ_DeviceMessage)> onMessage; // on the SDK's thread

private:
    class Tap;
    class TappedConnection;

    std::string _settings;
    std::shared_ptr<usb::SimulatedBus> _instruments;
    std::atomic<int> _connections = 0;
    std::mutex _mutex;
    std::condition_variable _arrived;
    std::vector<BQ_DeviceMessage> _messages;
};

class OpenRig : public Rig {
protected:
    OpenRig() { open(); }
};
