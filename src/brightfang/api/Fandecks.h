#pragma once

#include "Call.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

// A fandeck as the instrument lists it.
struct FandeckRecord {
    std::string name;
    std::uint8_t state = LowLevel::Disabled;
    std::string version, fileId, sku, fileReference;
    std::uint32_t length = 0;
};

// Not exported, but a call of its own: it selects the instrument and reports its failure to the error callbacks.
BQ_ResultType BQ_GetFandeckVersion(BQ_deviceHandleType deviceHandle, std::vector<FandeckRecord>& fandecks);

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
