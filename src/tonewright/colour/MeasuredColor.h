#pragma once

#include "vocabulary/ColorTypes.h"

#include <memory>
#include <string>
#include <vector>

namespace CorvaneDevice {
class Measurement;
class MeasurementRep;
} // namespace CorvaneDevice

namespace YKCT {

class MeasuredColorValue;
class Patch;

// The measurements of one patch: one per illumination mode, in the order they were added.
class MeasuredColor {
public:
    MeasuredColor() = default;
    MeasuredColor(const MeasuredColor& other);
    virtual ~MeasuredColor();
    void copy(const MeasuredColor& other); // appends copies
    MeasuredColor& operator=(const MeasuredColor& other);

    bool measuredColorValue(eIlluminationMode condition, MeasuredColorValue*& value) const;
    bool measuredColorValue(MeasuredColorValue*& value) const; // the first one
    bool measuredColorByIndex(unsigned long index, MeasuredColorValue*& value) const;
    int count() const { return int(_values.size()); }
    bool isEmpty() const { return _values.empty(); }
    auto begin() const { return _values.begin(); }
    auto end() const { return _values.end(); }

    bool setMeasuredColorValue(MeasuredColorValue* value);     // takes it over, in place of one of the same mode
    MeasuredColor& operator=(const MeasuredColorValue* value); // a copy, in place of one of the same mode

    void setParentPatch(Patch* patch);
    void releaseAllMeasuredColors();

    // From an instrument: one measured value per illumination mode among the measurement's representations.
    bool setMeasuredColorValues(CorvaneDevice::Measurement& measurement);
    static eIlluminationMode illuminationModeForRepresentation(const std::string& mode,
                                                               const CorvaneDevice::MeasurementRep& representation);

private:
    bool setRepresentation(eIlluminationMode condition, const CorvaneDevice::MeasurementRep& representation);

    std::vector<std::unique_ptr<MeasuredColorValue>> _values;
};

} // namespace YKCT
