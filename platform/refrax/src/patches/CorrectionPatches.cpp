// The second of two small charts: the colours that people are strictest with, as the first chart says they are printed.

#include "core/Guard.h"
#include "params/PrinterParams.h"
#include "patches/PatchSet.h"
#include "printer/MeasuredChart.h"
#include "printer/Separator.h"

#include <refrax/chart.h>

#include <algorithm>

namespace {

// Lab as seen on the paper.
// clang-format off
constexpr Triple criticalColours[] = {
    // Greys
    {100, 0, 0}, {94, 0, 0}, {87, 0, 0}, {80, 0, 0}, {72, 0, 0}, {64, 0, 0}, {56, 0, 0}, {48, 0, 0}, {40, 0, 0},
    {32, 0, 0}, {24, 0, 0}, {16, 0, 0},
    // Warm and cool greys
    {75, 3, 8}, {75, -3, -8}, {50, 7, 0}, {50, -7, 0}, {28, 3, 7}, {28, -2, -8},
    // Skin and hair
    {86, 8, 11}, {77, 13, 15}, {68, 17, 19}, {66, 11, 25}, {56, 18, 24}, {45, 15, 20}, {34, 13, 15}, {72, 5, 32},
    // Sky and water
    {84, -6, -13}, {70, -7, -24}, {55, -4, -33}, {38, 3, -38}, {66, -27, -12}, {44, -18, -20},
    // Foliage
    {78, -14, 32}, {66, -25, 48}, {54, -33, 32}, {44, -16, 26}, {31, -18, 14},
    // Sand, wood and brick
    {84, 2, 22}, {52, 10, 38}, {42, 31, 24},
    // Fruit and flowers
    {86, 0, 66}, {76, 15, 62}, {64, 36, 55}, {48, 58, 35}, {33, 38, 9}, {55, 46, 8}, {76, 25, -3}, {50, 44, -18},
    {60, 14, -24}, {33, 24, -27},
};
// clang-format on

// Colours beyond the gamut may meet on its edge. A patch printed twice teaches nothing: the later one moves inwards.
DeviceValues newPatchFor(Triple lab, const Separator& separator, const std::vector<DeviceValues>& others) {
    constexpr Triple middleGrey{55, 0, 0};
    constexpr int tries = 40;
    DeviceValues device = rounded(separator.device(lab));
    for (int i = 0; i < tries && std::ranges::find(others, device) != others.end(); ++i) {
        for (int axis = 0; axis < 3; ++axis)
            lab[axis] = std::lerp(lab[axis], middleGrey[axis], 0.05);
        device = rounded(separator.device(lab));
    }
    return device;
}

} // namespace

_YKColor** YKColorCorrectionValuesLabCreate(int* count, RFStatus* status) {
    return countedColours(count, status, [&] {
        Colours colours;
        for (const Triple& lab : criticalColours)
            colours.push_back(Ref<_YKColor>::adopt(newColour(YK_LAB, lab)));
        _YKColor** array = toColourArray(std::move(colours));
        *count = int(std::size(criticalColours));
        return array;
    });
}

_YKColor** YKOptimizedTargetCreate(int rgb, _YKColor* const* labColors, int labCount, _YKColor* const* targets,
                                   _YKColor* const* spectra, int measuredCount, int* count, _YKBlackGeneration* black,
                                   RFStatus* status) {
    return countedColours(count, status, [&] {
        PrinterParams params;
        params.colorSpace = rgb ? YK_RGB : YK_CMYK;
        if (black)
            params.black = black->value;
        const MeasuredChart chart(shareColours(targets, measuredCount), shareColours(spectra, measuredCount), params);
        require(chart.deviceSpace == params.colorSpace && labCount > 0);
        chart.requireUsable();
        const ForwardModel model(chart.deviceSpace, chart.patches);
        const Separator separator(model, params);
        std::vector<DeviceValues> patches;
        for (const Ref<_YKColor>& colour : shareColours(labColors, labCount)) {
            require(colour->space == YK_LAB);
            patches.push_back(newPatchFor(colour->triple(), separator, patches));
        }
        return toPatchSet(chart.deviceSpace, patches, count);
    });
}
