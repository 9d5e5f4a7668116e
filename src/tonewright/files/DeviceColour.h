#pragma once

#include "colour/ColorValue.h"

#include <memory>

// RGB, CMYK or CMYK with up to four further inks, by the number of values, which are taken as they are. Null for any
// other number.
std::unique_ptr<YKCT::ColorValue> makeDeviceColour(const QVector<double>& values);
