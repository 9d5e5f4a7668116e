#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#define USBPLATFORM_API __attribute__((visibility("default")))

// What a driver needs of the bus, and no more. Nothing here throws: operations answer with a status.
namespace usb {

enum Status : std::uint32_t {
    Success = 0,
    GeneralError = 0xE00002BC,
    NoDevice = 0xE00002C0,
    NotPermitted = 0xE00002C1,
    BadArgument = 0xE00002C2,
    ExclusiveAccess = 0xE00002C5,
    Timeout = 0xE00002D6,
    Overrun = 0xE00002E8,
    Aborted = 0xE00002EB,
    NotResponding = 0xE00002ED,
    PipeStalled = 0xE000404F,
    TransactionTimeout = 0xE0004051,
    NoAsyncPort = 0xE000405F,
};

struct Ids {
    int vendor = 0, product = 0;
    bool operator==(const Ids&) const = default;
};

struct ControlRequest {
    std::uint8_t type, request;
    std::uint16_t value, index;
};

// In milliseconds.
struct Timeouts {
    static constexpr std::uint32_t never = 0xFFFFFFFF;
    std::uint32_t noData = never, completion = never;
};

// An opened device; it is closed with the object. Pipes are the endpoints of its first interface, counted from 1.
// Different pipes may be used from different threads, and abort() from any.
class USBPLATFORM_API Connection {
public:
    virtual ~Connection() = default;

    virtual Ids ids() = 0;
    virtual Status countConfigurations(int& count) = 0;
    virtual Status firstConfiguration(int& value) = 0;
    virtual Status setConfiguration(int value) = 0;
    virtual Status openInterface() = 0; // for this connection alone

    virtual Status control(const ControlRequest& request, std::span<std::uint8_t> data) = 0;
    virtual Status read(int pipe, std::span<std::uint8_t> buffer, std::size_t& count, Timeouts timeouts) = 0;
    virtual Status write(int pipe, std::span<const std::uint8_t> data, Timeouts timeouts) = 0;
    virtual Status abort(int pipe) = 0; // ends the transfer that waits there now
    virtual Status clearHalt(int pipe) = 0;
};

class USBPLATFORM_API USBPlatform {
public:
    virtual ~USBPlatform() = default;

    // The hardware paths of the attached devices, in an order that stays.
    virtual std::vector<std::string> list(Ids ids) = 0;
    virtual Status open(const std::string& path, std::unique_ptr<Connection>& connection) = 0;
    // Gives a device time.
    virtual void pause(std::chrono::milliseconds time);
};

// The machine's bus, followed by what the settings for simulated instruments name.
USBPLATFORM_API std::shared_ptr<USBPlatform> platform();
// For tests: another bus in its place; null brings it back.
USBPLATFORM_API void replacePlatform(std::shared_ptr<USBPlatform> other);

} // namespace usb
