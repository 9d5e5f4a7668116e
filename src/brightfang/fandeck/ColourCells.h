#pragma once

#include "DeviceFormat.h"

namespace cc {
class Object;
}

namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat {

// Those of the object's measured and device colours that the instrument's file has columns for, in their order.
void AppendColourCells(std::vector<Cell>& cells, const cc::Object& object);

} // namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat
