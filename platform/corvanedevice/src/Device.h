#pragma once

#include "Values.h"

#include <mutex>

namespace corvane {

// What an instrument tells about itself, as it travels.
struct DeviceRecord {
    Ref<const String> name;
    Ref<const String> path; // where it was published; the attribute "DevicePath" says it first
    Ref<const String> serialNumber;
    Ref<const String> mode;
    Ref<const Array> modes;
    Ref<Dictionary> attributes = make<Dictionary>();
    Ref<const String> lockHolder;
    Ref<const String> serviceVersion;
    YKCalibrationStatus calibration = 0;
    bool softwareMeasure = false;
    bool connected = false;
    bool available = false;
    bool enabled = false;
    bool proxy = false;

    const String* devicePath() const;
};

// What changed from one record to the next, as YKDeviceChange bits.
YKDeviceChangeFlags changes(const DeviceRecord& before, const DeviceRecord& after);

} // namespace corvane

struct __YKDevice final : corvane::Object {
    explicit __YKDevice(corvane::DeviceRecord record = {})
        : Object(corvane::Type::Device)
        , record(std::move(record)) {}
    corvane::Ref<const Object> copy() const override;
    corvane::DeviceRecord snapshot() const;

    corvane::DeviceRecord record;
    YKDeviceChangeFlags changes = 0; // while an observer is being told
    bool hostAskedFor = false;       // since it became a proxy
    // A service process may be clearing its record on one thread while another still publishes it.
    mutable std::mutex mutex;
};

namespace corvane {

using Device = __YKDevice;

} // namespace corvane
