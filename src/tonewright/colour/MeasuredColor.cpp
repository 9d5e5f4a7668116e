/*
 * Owns the measured values of a patch and looks them up by illumination mode or by position.
 * Setting a value replaces the held one of the same mode, otherwise it is appended, so positions
 * follow the order of arrival. Pointers handed out stay owned here and die with a replacement or a
 * release.
 */
#include "colour/MeasuredColor.h"

#include "colour/MeasuredColorValue.h"

namespace YKCT {

MeasuredColor::MeasuredColor(const MeasuredColor& other) {
    copy(other);
}

MeasuredColor::~MeasuredColor() = default;

void MeasuredColor::copy(const MeasuredColor& other) {
    _values.reserve(_values.size() + other._values.size());
    for (const auto& value : other._values)
        _values.push_back(std::make_unique<MeasuredColorValue>(*value));
}

MeasuredColor& MeasuredColor::operator=(const MeasuredColor& other) {
    // Without this test the release below would empty the source before it is copied.
    if (this == &other)
        return *this;
    releaseAllMeasuredColors();
    copy(other);
    return *this;
}

// On a miss value is left untouched, whereas measuredColorByIndex sets it to null.
bool MeasuredColor::measuredColorValue(eIlluminationMode condition, MeasuredColorValue*& value) const {
    for (const auto& held : _values) {
        if (held->measurementCondition() != condition)
            continue;
        value = held.get();
        return true;
    }
    return false;
}

bool MeasuredColor::measuredColorValue(MeasuredColorValue*& value) const {
    return measuredColorByIndex(0, value);
}

bool MeasuredColor::measuredColorByIndex(unsigned long index, MeasuredColorValue*& value) const {
    const bool exists = index < _values.size();
    value = exists ? _values[index].get() : nullptr;
    return exists;
}

bool MeasuredColor::setMeasuredColorValue(MeasuredColorValue* value) {
    if (!value)
        return false;
    for (auto& held : _values) {
        if (held->measurementCondition() != value->measurementCondition())
            continue;
        // Handing in the value already held must do nothing: reset would delete the very object it
        // is to keep.
        if (held.get() != value)
            held.reset(value);
        return true;
    }
    _values.emplace_back(value);
    return true;
}

MeasuredColor& MeasuredColor::operator=(const MeasuredColorValue* value) {
    setMeasuredColorValue(new MeasuredColorValue(*value));
    return *this;
}

// Reaches only the values held now; copies and new instrument readings start without a patch.
void MeasuredColor::setParentPatch(Patch* patch) {
    for (const auto& value : _values)
        value->setParentPatch(patch);
}

void MeasuredColor::releaseAllMeasuredColors() {
    _values.clear();
}

} // namespace YKCT
