/*
 * Converts between the colours of the public functions and the numbers that the fit works with.
 * Patches must be RGB and are scaled to drives from 0 to 1; measurements come as XYZ, Yxy or a
 * spectrum and end as XYZ. The first unfit colour stops the whole conversion.
 */
#include "display/DisplayReadings.h"

#include "core/Colour.h"
#include "core/Guard.h"
#include "profile/IccProfile.h"
#include "science/Illuminant.h"

#include <algorithm>

namespace {

Triple driveOf(const _YKColor* colour) {
    require(colour && colour->space == YK_RGB);
    Triple drive = colour->triple();
    for (double& value : drive) {
        // Drives outside the range are refused, not clipped; NaN fails the comparison as well.
        require(value >= 0 && value <= fullValue(YK_RGB));
        value /= fullValue(YK_RGB);
    }
    return drive;
}

} // namespace

Triple emissionOf(const _YKColor* measured) {
    constexpr double brightest = 1e6; // far beyond any display
    require(measured);
    Triple xyz;
    if (measured->space == YK_XYZ)
        xyz = measured->triple();
    else if (measured->space == YK_YXY)
        xyz = yxyToXyz(measured->triple());
    else
        xyz = emissiveXyz(samplesOf(*measured));
    for (double& value : xyz) {
        // Checked before negative values are raised to 0, so that a hugely negative one is refused
        // and not taken for noise.
        require(std::abs(value) < brightest, YK_TARGET_DATA_INVALID);
        value = std::max(value, 0.0); // an instrument's noise in the dark
    }
    return xyz;
}

DisplayReadings readingsOf(_YKColor* const* patches, _YKColor* const* measured, int count) {
    require(patches && measured && count > 0);
    DisplayReadings readings;
    for (int i = 0; i < count; ++i)
        readings.push_back({driveOf(patches[i]), emissionOf(measured[i])});
    return readings;
}

_YKColor** toPatchArray(const std::vector<Triple>& patches, int* count) {
    std::vector<Ref<_YKColor>> colours;
    for (const Triple& patch : patches)
        colours.push_back(Ref<_YKColor>::adopt(newColour(YK_RGB, patch)));
    *count = int(colours.size());
    // The references own the colours until here, so a failure on the way frees those already made.
    return toColourArray(std::move(colours));
}
