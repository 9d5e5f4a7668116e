/*
 * Holds measurement results in three layers, sets of measurements and measurements of colors in
 * different color spaces, and offers them through C functions that put up with null handles. The
 * handles are const, so setters go through edit() to change the object behind them. Children are
 * shared by reference and not copied when they are added.
 */
#include "Measurement.h"

#include <corvanedevice/measurement.h>
#include <corvanedevice/objects.h>

using namespace corvane;

namespace {

template<class T>
const T* at(const std::vector<Ref<const T>>& list, YKIndex index) {
    return index >= 0 && index < static_cast<YKIndex>(list.size()) ? list[index].get() : nullptr;
}

} // namespace

// The attribute entries are copied, so setting one on the copy leaves the original alone. The
// color space and the array of values are shared, but the setters replace them as a whole and so
// affect one color only.
Ref<const Object> __YKMeasurementColor::copy() const {
    auto result = make<MeasurementColor>();
    result->space = space;
    result->values = values;
    result->attributes->entries = attributes->entries;
    return result;
}

// The list is copied but its colors are shared: a color added to the copy is missing in the
// original, while a change to a color shows in both.
Ref<const Object> __YKMeasurement::copy() const {
    auto result = make<Measurement>();
    result->mode = mode;
    result->colors = colors;
    return result;
}

// As shallow as the copy of a measurement: the sets have separate lists of the same measurements.
Ref<const Object> __YKMeasurementSet::copy() const {
    auto result = make<MeasurementSet>();
    result->measurements = measurements;
    return result;
}

// --- Sets

YKMeasurementSetRef YKMeasurementSetCreate() {
    return make<MeasurementSet>().detach();
}

void YKMeasurementSetAddMeasurement(YKMeasurementSetRef set, YKMeasurementRef measurement) {
    if (set && measurement)
        edit(set)->measurements.emplace_back(measurement);
}

YKIndex YKMeasurementSetGetCount(YKMeasurementSetRef set) {
    return set ? static_cast<YKIndex>(set->measurements.size()) : 0;
}

YKMeasurementRef YKMeasurementSetGetMeasurementAtIndex(YKMeasurementSetRef set, YKIndex index) {
    return set ? at(set->measurements, index) : nullptr;
}

// --- Measurements

YKMeasurementRef YKMeasurementCreate() {
    return make<Measurement>().detach();
}

// Null takes the mode away, and YKMeasurementGetMode() then answers "Unknown".
void YKMeasurementSetMode(YKMeasurementRef measurement, YKStringRef mode) {
    if (measurement)
        edit(measurement)->mode = Ref<const String>(mode);
}

YKStringRef YKMeasurementGetMode(YKMeasurementRef measurement) {
    if (!measurement)
        return nullptr;
    return measurement->mode ? measurement->mode.get() : YKConstStringCreateWithCString("Unknown");
}

void YKMeasurementAddColor(YKMeasurementRef measurement, YKMeasurementColorRef color) {
    if (measurement && color)
        edit(measurement)->colors.emplace_back(color);
}

YKIndex YKMeasurementGetColorCount(YKMeasurementRef measurement) {
    return measurement ? static_cast<YKIndex>(measurement->colors.size()) : 0;
}

YKMeasurementColorRef YKMeasurementGetColorAtIndex(YKMeasurementRef measurement, YKIndex index) {
    return measurement ? at(measurement->colors, index) : nullptr;
}

// The first match wins. If two colors have the same space, the second can be reached only by its
// index. The result is borrowed from the measurement.
YKMeasurementColorRef YKMeasurementGetColorForColorSpace(YKMeasurementRef measurement, YKStringRef colorSpace) {
    if (!measurement || !colorSpace)
        return nullptr;
    for (const auto& color : measurement->colors)
        if (view(color->space.get()) == colorSpace->view())
            return color.get();
    return nullptr;
}

YKArrayRef YKMeasurementCopyColorSpaces(YKMeasurementRef measurement) {
    auto names = make<Array>();
    if (measurement)
        for (const auto& color : measurement->colors)
            names->values.push_back(color->space ? color->space : text(""));
    return names.detach();
}

// A color space that isn't found gives null, as YKMeasurementColorCopyValues() passes a null color
// on as null.
YKArrayRef YKMeasurementCopyColorValuesForColorSpace(YKMeasurementRef measurement, YKStringRef colorSpace) {
    return YKMeasurementColorCopyValues(YKMeasurementGetColorForColorSpace(measurement, colorSpace));
}

// --- Representations

YKMeasurementColorRef YKMeasurementColorCreate() {
    return make<MeasurementColor>().detach();
}

void YKMeasurementColorSetColorSpace(YKMeasurementColorRef color, YKStringRef colorSpace) {
    if (color)
        edit(color)->space = Ref<const String>(colorSpace);
}

YKStringRef YKMeasurementColorGetColorSpace(YKMeasurementColorRef color) {
    return color ? color->space.get() : nullptr;
}

// Keeps the caller's array itself. A copy is made only on the way out, in
// YKMeasurementColorCopyValues().
void YKMeasurementColorSetValues(YKMeasurementColorRef color, YKArrayRef values) {
    if (color)
        edit(color)->values = Ref<const Array>(values);
}

YKArrayRef YKMeasurementColorCopyValues(YKMeasurementColorRef color) {
    if (!color)
        return nullptr;
    // A color without values gives an empty array, so null means that there was no color. The
    // caller owns the result in both cases.
    return color->values ? static_cast<const Array*>(color->values->copy().detach()) : YKArrayCreate();
}

YKIndex YKMeasurementColorGetNumberOfValues(YKMeasurementColorRef color) {
    return color ? YKArrayGetCount(color->values.get()) : 0;
}

// All or nothing: with three values, a count of 2 fills the first two, while a count of 4 returns
// false and leaves the buffer untouched. A count of 0 succeeds.
bool YKMeasurementColorGetDoubleValues(YKMeasurementColorRef color, double* values, YKIndex count) {
    if (!color || !values || count < 0 || count > YKMeasurementColorGetNumberOfValues(color))
        return false;
    for (YKIndex i = 0; i < count; ++i)
        values[i] = YKStringGetDoubleValue(textOf(color->values->values[i].get()));
    return true;
}

void YKMeasurementColorSetAttribute(YKMeasurementColorRef color, YKStringRef key, YKStringRef value) {
    // No edit() is needed: the color only refers to its attributes, and that reference stays the
    // same.
    if (color && key)
        color->attributes->set(key, value);
}

YKStringRef YKMeasurementColorGetAttribute(YKMeasurementColorRef color, YKStringRef key) {
    return color && key ? asString(color->attributes->value(key->view())) : nullptr;
}

// Splits the "Range" attribute at its first comma and returns both halves as texts, not numbers:
// "380,730" gives "380" and "730", and "380,730,10" gives "380" and "730,10". Without a comma the
// result is null. Spaces are kept.
YKArrayRef YKMeasurementColorCopySpectralRange(YKMeasurementColorRef color) {
    const std::string_view range = color ? view(asString(color->attributes->value("Range"))) : std::string_view();
    const std::size_t comma = range.find(',');
    if (comma == range.npos)
        return nullptr;
    return texts({std::string(range.substr(0, comma)), std::string(range.substr(comma + 1))}).detach();
}
