// The patch sets that printers are linearized and profiled with.

#include "core/Guard.h"
#include "params/PrinterParams.h"
#include "patches/PatchChoice.h"
#include "patches/PatchSet.h"
#include "patches/PublicCharts.h"
#include "printer/MeasuredChart.h"

#include <refrax/chart.h>

#include <algorithm>

namespace {

// What a target code stands for. The count of a Grid has to be a cube, and that of a Published
// chart no larger than its table of inks; AnySize leaves it at 0 because the caller brings one.
struct TargetType {
    enum Kind { Chosen, Grid, Published, AnySize };
    Kind kind;
    int space;
    int count = 0;
    const std::uint8_t* inks = nullptr; // of published charts
};

// By their codes.
constexpr TargetType targetTypes[] = {
    {TargetType::Chosen, YK_CMYK, 50},
    {TargetType::Chosen, YK_RGB, 50},
    {TargetType::Grid, YK_RGB, 7 * 7 * 7},
    {TargetType::Grid, YK_RGB, 9 * 9 * 9},
    {TargetType::Grid, YK_RGB, 12 * 12 * 12},
    {TargetType::Chosen, YK_CMYK, 328},
    {TargetType::Chosen, YK_CMYK, 530},
    {TargetType::Chosen, YK_CMYK, 917},
    {TargetType::Chosen, YK_CMYK, 1379},
    {TargetType::Chosen, YK_CMYK, 2989},
    {TargetType::Published, YK_CMYK, 1485, tables::it8_7_4.data()},
    {TargetType::Published, YK_CMYK, 928, tables::it8_7_3.data()},
    {TargetType::Published, YK_CMYK, 1617, tables::it8_7_4.data()},
    {TargetType::AnySize, YK_5COLOR},
    {TargetType::AnySize, YK_6COLOR},
    {TargetType::AnySize, YK_7COLOR},
    {TargetType::AnySize, YK_8COLOR},
    {TargetType::AnySize, YK_CMYK},
    {TargetType::AnySize, YK_RGB},
};

// The code is an index into the table, so new types belong at its end, or the codes of others
// would shift.
const TargetType& targetType(int code) {
    require(code >= 0 && code < int(std::size(targetTypes)));
    return targetTypes[code];
}

std::vector<DeviceValues> rgbGrid(int count) {
    // Rounded because a cube root may come out just below the whole number.
    const int steps = int(std::round(std::cbrt(count)));
    // The remainder picks one digit of the patch number, with blue changing fastest. For 343
    // patches there are 7 levels, 42.5 apart before rounding: patch 50 has the digits 1, 0, 1 and
    // becomes 43, 0, 43.
    const auto level = [=](int step) { return 255.0 * (step % steps) / (steps - 1); };
    std::vector<DeviceValues> patches;
    for (int i = 0; i < count; ++i)
        patches.push_back(rounded({level(i / steps / steps), level(i / steps), level(i)}));
    return patches;
}

std::vector<DeviceValues> published(const TargetType& type) {
    std::vector<DeviceValues> patches(type.count);
    // Four bytes for each patch. The charts of 1485 and 1617 patches read the same table, so the
    // smaller is the beginning of the larger.
    for (int i = 0; i < type.count; ++i)
        std::copy_n(type.inks + 4 * i, 4, patches[i].begin());
    return patches;
}

std::vector<Triple> extraInkLabs(int space, _YKColor* const* inks, int count) {
    // One Lab for each ink beyond the first four, so none for CMYK; for RGB the maximum turns -1
    // into 0.
    require(count == std::max(fixedCoordinateCount(space) - 4, 0));
    std::vector<Triple> labs;
    for (int i = 0; i < count; ++i) {
        require(inks && inks[i] && inks[i]->space == YK_LAB);
        labs.push_back(inks[i]->triple());
        // NaN fails this comparison too, so it doesn't reach the printer model.
        require(std::ranges::all_of(labs.back(), [](double value) { return std::abs(value) < 1000; }));
    }
    return labs;
}

// The patches for a call with a count of its own, spread over the measured tones if there are ramps.
_YKColor** ofAnySize(int code, const _YKInkLimit* limit, _YKColor* const* extraInks, int extraCount, double ratio,
                     int wanted, int* count, const MeasuredChart* ramps) {
    constexpr int fewest = 50, most = 6000;
    const TargetType& type = targetType(code);
    require(type.kind == TargetType::AnySize && limit && wanted >= fewest && wanted <= most && percent.allows(ratio));
    ExpectedPrinter printer(type.space, extraInkLabs(type.space, extraInks, extraCount));
    if (ramps) {
        // Tones are learned only from a chart of the same space with more than seven patches for
        // each channel, so at least 29 in CMYK. This has to happen before choosePatches, which
        // places its candidates by the printer's tones.
        require(ramps->deviceSpace == type.space && int(ramps->patches.size()) > 7 * printer.channels);
        printer.learnTones(ramps->patches);
    }
    return toPatchSet(type.space, choosePatches(printer, {wanted, limit->value.ink, ratio}), count);
}

// The inks of each ramp, one bit for each. In RGB they are what is taken away from white.
std::vector<unsigned> linearizationRamps(int space) {
    std::vector<unsigned> ramps;
    for (int ink = 0; ink < fixedCoordinateCount(space); ++ink)
        ramps.push_back(1u << ink);
    // Overprints of the first three inks: first with second, first with third, second with third,
    // and all three. CMYK so has eight ramps.
    ramps.insert(ramps.end(), {0b011, 0b101, 0b110, 0b111});
    return ramps;
}

} // namespace

_YKColor** YKChartCreate(int code, _YKInkLimit* limit, int* count, RFStatus* status) {
    return countedColours(count, status, [&] {
        const TargetType& type = targetType(code);
        // The limit must be given for every kind accepted here, though only chosen patches are
        // fitted to it; grids and published charts come out unchanged.
        require(type.kind != TargetType::AnySize && limit);
        const auto patches = type.kind == TargetType::Grid ? rgbGrid(type.count)
                             : type.kind == TargetType::Published
                                 ? published(type)
                                 : choosePatches(ExpectedPrinter(type.space, {}), {type.count, limit->value.ink});
        return toPatchSet(type.space, patches, count);
    });
}

_YKColor** YKChartCreateAdv(int code, _YKInkLimit* limit, _YKColor* const* extraInks, int extraCount, int,
                            double darkLightRatio, int wantedCount, int* count, RFStatus* status) {
    return countedColours(count, status, [&] {
        return ofAnySize(code, limit, extraInks, extraCount, darkLightRatio, wantedCount, count, nullptr);
    });
}

_YKColor** YKChartCreateAdvWithLinearization(int code, _YKInkLimit* limit, _YKColor* const* extraInks, int extraCount,
                                             double darkLightRatio, int wantedCount, int* count,
                                             _YKColor* const* targets, _YKColor* const* spectra, int measuredCount,
                                             RFStatus* status) {
    return countedColours(count, status, [&] {
        // One count is used for both arrays, so neither may be shorter. The chart has to outlive
        // the call below, which gets only its address.
        const MeasuredChart ramps(shareColours(targets, measuredCount), shareColours(spectra, measuredCount), {});
        return ofAnySize(code, limit, extraInks, extraCount, darkLightRatio, wantedCount, count, &ramps);
    });
}

_YKColor** YKLinearizationPatchesCreate(int space, int steps, int* count, RFStatus* status) {
    return countedColours(count, status, [&] {
        constexpr int mostSteps = 101; // whole percents
        // The range test relies on the codes from five to eight colours being consecutive.
        require(space == YK_RGB || space == YK_CMYK || (space >= YK_5COLOR && space <= YK_8COLOR));
        // Two steps are the fewest, as steps - 1 is a divisor below.
        require(steps >= 2 && steps <= mostSteps);
        // Paper stands once at the front and the ramps start at step 1, so they don't repeat it.
        // CMYK with 11 steps gets 1 + 8 * 10 = 81 patches.
        std::vector<DeviceValues> patches{deviceOf({}, space)};
        for (const unsigned inks : linearizationRamps(space))
            for (int step = 1; step < steps; ++step) {
                InkAmounts amounts{};
                for (int ink = 0; ink < mostChannels; ++ink)
                    amounts[ink] = inks >> ink & 1 ? double(step) / (steps - 1) : 0;
                patches.push_back(rounded(deviceOf(amounts, space)));
            }
        return toPatchSet(space, patches, count);
    });
}
