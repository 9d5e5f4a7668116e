#pragma once

#include <cxf3/cxf.h>

// The light and the filter of a measurement, in the numbers of the public functions.
void setIllumination(cc::MeasurementSpec& measurement, int illumination);
void setFilter(cc::MeasurementSpec& measurement, int filter);
