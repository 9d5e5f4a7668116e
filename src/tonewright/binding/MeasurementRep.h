/*
 * Wraps one colour of a measurement and turns the framework's strings, numbers and arrays into
 * standard C++ types. Accessors reach the framework object through color(), which throws once the
 * object has been given up.
 */
#pragma once

#include "binding/Type.h"

#include <corvanedevice/measurement.h>

#include <vector>

namespace CorvaneDevice {

struct SpectralRange {
    double first, last, interval; // nm
};

// One representation of a measured colour: "Spectral", "XYZ", "yxY", "Lab" or "LUX".
class MeasurementRep : public Type {
public:
    // Passing false makes the base retain the colour, so it outlives the measurement it was taken
    // from.
    explicit MeasurementRep(YKMeasurementColorRef color, const Where& where = Where::current())
        : Type(color, false, where) {}

    std::string colorspace() const { return text(YKMeasurementColorGetColorSpace(color())); }

    // Empty when the framework can't deliver them.
    std::vector<double> values() const {
        std::vector<double> numbers(YKMeasurementColorGetNumberOfValues(color()));
        // The buffer starts out as zeros; clearing it after a failed read keeps those zeros from
        // passing as readings.
        if (!YKMeasurementColorGetDoubleValues(color(), numbers.data(), YKIndex(numbers.size())))
            numbers.clear();
        return numbers;
    }

    std::string attributeForKey(const std::string& key) const { return text(attribute(key)); }
    // Attributes are stored as strings, so the framework parses the number here.
    int intAttributeForKey(const std::string& key) const { return YKStringGetIntValue(attribute(key)); }
    float floatAttributeForKey(const std::string& key) const { return float(YKStringGetDoubleValue(attribute(key))); }

    SpectralRange spectralRange() const {
        const Owned<YKArrayRef> ends(YKMeasurementColorCopySpectralRange(color()));
        if (!ends)
            throw DeviceException("NULL value");
        if (YKArrayGetCount(ends.get()) != 2)
            throw DeviceException("Invalid number of indexes in spectral range");
        const auto end = [&](YKIndex index) {
            return YKStringGetDoubleValue(static_cast<YKStringRef>(YKArrayGetValueAtIndex(ends.get(), index)));
        };
        // The array holds just the two ends, and the step is always 10. Ends of "400" and "700"
        // give {400, 700, 10}.
        return {end(0), end(1), 10.0};
    }

private:
    // The default argument is evaluated at the call, so an exception names the line of the
    // accessor that called.
    YKMeasurementColorRef color(const Where& where = Where::current()) const {
        return object<YKMeasurementColorRef>(where);
    }
    YKStringRef attribute(const std::string& key) const {
        return YKMeasurementColorGetAttribute(color(), constant(key));
    }
};

} // namespace CorvaneDevice
