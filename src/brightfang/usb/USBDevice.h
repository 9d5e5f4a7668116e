#pragma once

#include "support/BrightfangException.h"
#include "support/Bytes.h"

#include <usbplatform/usbplatform.h>

#include <list>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

using USBTimeoutType = usb::Timeouts;

inline constexpr usb::Ids instrumentIds{TK560_VENDOR_ID, 0x6001};
enum Pipe : std::uint8_t { AnswerPipe = 1, CommandPipe = 2, EventPipe = 3 };

// One instrument on the bus. It has no lock: one thread may use the event pipe and one the others, and Abort may come
// from any. Failures are BrightfangExceptions, but for those of reading, which deliver fewer bytes.
class USBDevice : public Loggable {
public:
    static constexpr std::size_t longestAnswer = 0x20000 - 1;

    explicit USBDevice(usb::Ids ids);
    ~USBDevice() override;

    // Among the attached devices with these ids; only if it has this path, where one is given.
    void Open(std::int16_t index, const std::string& path = {});
    void Close();
    const std::string& DevicePath() const { return _path; } // of the one opened last
    void Abort(std::uint8_t pipe);

    // One command and its answer. False when none came whole, or one of more than that capacity.
    bool CmdType1(ByteSpan command, ByteVector& answer, std::size_t capacity, USBTimeoutType timeout);

    void DeviceIo(std::int16_t request, std::uint32_t value, std::uint32_t index, bool toHost, ByteVector& data);
    void Write(std::uint8_t pipe, ByteSpan data, USBTimeoutType timeout);
    // These ask for as many bytes as the buffer has, and leave its size alone.
    void Read(std::uint8_t pipe, ByteVector& buffer, USBTimeoutType timeout) { ReadX(pipe, buffer, timeout); }
    std::uint32_t ReadX(std::uint8_t pipe, ByteVector& buffer, USBTimeoutType timeout);
    void ReadUnknownSize(std::uint8_t pipe, std::list<ByteVector>& chunks, std::size_t chunkSize,
                         USBTimeoutType timeout);

private:
    std::unique_ptr<usb::Connection> DealWithDevice(const std::string& path) const;
    void ConfigureDevice(usb::Connection& device) const;
    void ResetDataToggleBitOnDevice(std::uint8_t pipe);
    usb::Connection& Opened() const;
    usb::Status ReadPipe(std::uint8_t pipe, ByteVector& buffer, std::size_t& count, USBTimeoutType timeout);
    void WriteDump(ByteSpan bytes) const;

    const usb::Ids _ids;
    const std::shared_ptr<usb::USBPlatform> _platform = usb::platform();
    std::unique_ptr<usb::Connection> _connection;
    std::string _path;
};

std::int16_t CountDevices(usb::Ids ids);
std::string USBErrorText(std::uint32_t status);

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
