/*
 * Tests colour values by their colour space, and measurements by applying the same test to the
 * values they hold.
 */
#include "colour/PatchFilters.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"

namespace YKCT {

ByFirstColorSpace::ByFirstColorSpace(YKColorSpace space)
    : _colorSpaces{space} {}

ByFirstColorSpace::ByFirstColorSpace(const QVector<YKColorSpace>& spaces) {
    for (const YKColorSpace space : spaces) {
        // Keeps the first of equal entries: L*a*b*, XYZ, L*a*b* becomes L*a*b*, XYZ.
        if (!_colorSpaces.contains(space))
            _colorSpaces.append(space);
    }
}

bool ByFirstColorSpace::operator()(const ColorValue* value) const {
    return _colorSpaces.contains(value->colorSpace());
}

ByMeasuredColorSpace::ByMeasuredColorSpace(YKColorSpace space)
    : _accepts(space) {}

ByMeasuredColorSpace::ByMeasuredColorSpace(const QVector<YKColorSpace>& spaces)
    : _accepts(spaces) {}

bool ByMeasuredColorSpace::operator()(const MeasuredColorValue* measurement) const {
    // Only receives the match; whether there is one decides.
    ColorValue* value = nullptr;
    return measurement->colorValue(_accepts, value);
}

} // namespace YKCT
