#pragma once

#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"

#include <functional>

namespace CorvaneDevice {
class Measurement;
}
class DisplayMeasurementInfo;
namespace YKCT {
class MeasuredColorValue;
class Patch;
} // namespace YKCT

// What display instruments measure. Some give a spectrum only, others only XYZ: the rest follows from it.
namespace Readings {

// Adds the reading to the value, and XYZ if it is a spectrum. False, and a line in the log, when that fails.
bool add(const CorvaneDevice::Measurement& measurement, YKCT::MeasuredColorValue& value);

// Null when there is none.
const YKCT::XYZColorValue* xyz(const YKCT::MeasuredColorValue& value);
const YKCT::YxyColorValue* yxy(const YKCT::MeasuredColorValue& value);

// What was measured of the patch that was shown with these channels; null when there is none.
const YKCT::XYZColorValue* of(const QList<YKCT::Patch>& patches, const QColor& shown);
const YKCT::XYZColorValue* ofGrey(const QList<YKCT::Patch>& patches, int level);

double gamma(const QList<YKCT::Patch>& patches); // of the display; 0 when there are no greys

// What a display has to be sent to show a reading, if it has an even tone curve and mixes its own primaries, which are
// among the readings, and perhaps a white segment. Null when they aren't.
std::function<QColor(const YKCT::XYZColorValue& reading)> mixture(const QList<YKCT::Patch>& patches);

// Each of them from the other one, where it is missing. False when there is neither.
bool complete(YKCT::MeasuredColorValue& value);

// What the room adds to every colour for somebody in front of the display, though not for an instrument on the glass.
// None unless it was measured.
YKCT::XYZColorValue veil(const DisplayMeasurementInfo& measurements);

double illuminance(const YKCT::MeasuredColorValue& value); // in lux; 0 for none

} // namespace Readings
