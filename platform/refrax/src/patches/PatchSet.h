#pragma once

#include "printer/ForwardModel.h"
#include "profile/IccProfile.h"

#include <span>
#include <vector>

// Patches are printed with 8 bits and named with whole percents: a finer value would be measured under a wrong name.
DeviceValues rounded(DeviceValues device);

// Device colours as callers get them. Each has a place on one square page.
_YKColor** toPatchSet(int deviceSpace, std::span<const DeviceValues> patches);
