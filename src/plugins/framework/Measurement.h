/*
 * Wraps the library's colour, measurement and measurement set objects in typed handles that take
 * and give standard strings and vectors. A reading is built from the inside out: colours are added
 * to a Measurement, and that to a MutableMeasurementSet. The handles keep no state of their own,
 * so each getter asks the object underneath.
 */
#pragma once

#include "Object.h"

#include <span>

namespace CorvaneDevice {

#pragma GCC visibility push(default)
// Default visibility lets code outside the library link to these names even where the rest is
// hidden.
extern const char* const MeasurementModeUnknown;
extern const char* const MeasurementModeReflective;
extern const char* const MeasurementModeEmissive;
extern const char* const MeasurementModeAmbient;
extern const char* const MeasurementModeOBC;
#pragma GCC visibility pop

// What kind of reading an instrument takes in that mode of its own.
const char* measurementModeForMode(const std::string& deviceMode);

// One colour in one colour space.
class ColorRepresentation : public Object<YKMeasurementColorRef> {
public:
    // Creates a new colour, whereas the constructor below wraps one that exists. Without values it
    // gets an empty list.
    explicit ColorRepresentation(const std::string& colorSpace, std::span<const double> values = {});
    explicit ColorRepresentation(YKMeasurementColorRef color)
        : Object(color) {}

    std::string colorSpace() const { return textOf(YKMeasurementColorGetColorSpace(get())); }
    void setColorSpace(const std::string& name) { YKMeasurementColorSetColorSpace(get(), String(name)); }
    std::string attributeForKey(const std::string& key) const {
        return textOf(YKMeasurementColorGetAttribute(get(), String(key)));
    }
    // Value first, key second; the library's function takes them the other way round.
    void setAttributeForKey(const std::string& value, const std::string& key) {
        YKMeasurementColorSetAttribute(get(), String(key), String(value));
    }
    // The result is a copy: changes to it reach the colour only through setValues.
    std::vector<double> values() const;
    void setValues(std::span<const double> values);
};

// One reading, in as many colour spaces as the instrument gives.
class Measurement : public Object<YKMeasurementRef> {
public:
    explicit Measurement(const std::string& mode);
    explicit Measurement(YKMeasurementRef measurement)
        : Object(measurement) {}

    std::string mode() const { return textOf(YKMeasurementGetMode(get())); }
    void setMode(const std::string& mode) { YKMeasurementSetMode(get(), String(mode)); }
    void addColorRepresentation(const ColorRepresentation& color) { YKMeasurementAddColor(get(), color.get()); }
    // The index is passed on without a check here.
    ColorRepresentation colorRepresentationAtIndex(int index) const {
        return ColorRepresentation(YKMeasurementGetColorAtIndex(get(), index));
    }
    ColorRepresentation colorRepsentationForColorSpace(const std::string& name) const {
        return ColorRepresentation(YKMeasurementGetColorForColorSpace(get(), String(name)));
    }
};

class MeasurementSet : public Object<YKMeasurementSetRef> {
public:
    explicit MeasurementSet(const Object& held)
        : Object(held) {}

    Measurement measurementAtIndex(int index) const {
        return Measurement(YKMeasurementSetGetMeasurementAtIndex(get(), index));
    }
};

// The set that DevicePlugin::measure fills. It starts as a new set, and handleMeasure puts it into
// the response only when measure returns ErrorNone.
class MutableMeasurementSet : public MeasurementSet {
public:
    MutableMeasurementSet()
        : MeasurementSet(adopt(YKMeasurementSetCreate())) {}

    void addMeasurement(const Measurement& measurement) { YKMeasurementSetAddMeasurement(get(), measurement.get()); }
};

} // namespace CorvaneDevice
