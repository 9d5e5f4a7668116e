/*
 * Translates an instrument's own modes into kinds of reading and builds the colour and measurement
 * objects. Both constructors that create an object adopt it first and then fill it through the
 * setters.
 */
#include "Measurement.h"

#include "Vocabulary.h"

namespace CorvaneDevice {

const char* const MeasurementModeUnknown = "Unknown";
const char* const MeasurementModeReflective = "Reflective";
const char* const MeasurementModeEmissive = "Emissive";
const char* const MeasurementModeAmbient = "Ambient";
const char* const MeasurementModeOBC = "OBC";

const char* measurementModeForMode(const std::string& deviceMode) {
    if (deviceMode == DeviceModeSingleReflectance || deviceMode == DeviceModeScanningReflectance)
        return MeasurementModeReflective;
    if (deviceMode == DeviceModeSingleEmission)
        return MeasurementModeEmissive;
    // A mode not listed here gives Unknown, not an error. OBC is not returned for any mode.
    return deviceMode == DeviceModeSingleAmbientLight ? MeasurementModeAmbient : MeasurementModeUnknown;
}

ColorRepresentation::ColorRepresentation(const std::string& colorSpace, std::span<const double> values)
    : Object(adopt(YKMeasurementColorCreate())) {
    setColorSpace(colorSpace);
    setValues(values);
}

std::vector<double> ColorRepresentation::values() const {
    // The vector must have its full size before the call, which writes into its memory.
    std::vector<double> values(YKMeasurementColorGetNumberOfValues(get()));
    YKMeasurementColorGetDoubleValues(get(), values.data(), YKIndex(values.size()));
    return values;
}

void ColorRepresentation::setValues(std::span<const double> values) {
    const auto texts = adopt(YKArrayCreate());
    // The numbers are stored as texts, in the order given, and values reads them back as doubles.
    for (const double value : values)
        YKArrayAppendValue(texts.get(), adopt(YKStringCreateWithDouble(value)).get());
    YKMeasurementColorSetValues(get(), texts.get());
}

Measurement::Measurement(const std::string& mode)
    : Object(adopt(YKMeasurementCreate())) {
    setMode(mode);
}

} // namespace CorvaneDevice
