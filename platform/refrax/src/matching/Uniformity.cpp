// Even light over a whole screen: every place is dimmed, channel by channel, to what the darkest one gives.

#include "core/Guard.h"
#include "display/DisplayReadings.h"
#include "matching/MatchingParams.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

struct _YKDisplayUniformObject : Handle<_YKDisplayUniformObject> {
    using Place = std::array<double, 2>; // across and down, from 0 to 1

    DisplayReadings centre;
    std::map<Place, DisplayReadings> cells;
    Chromaticity white = xyzToChromaticity(whiteD65);
    bool customWhite = false;

    Triple scaling(const Place& place) const;

private:
    Matrix3 channelsOfXyz() const;
    Triple gain(const DisplayReadings& cell) const;
    Triple gainAt(const Place& place) const;
    Triple wantedGain() const;
};

namespace {

using Object = _YKDisplayUniformObject;

constexpr Object::Place middle{0.5, 0.5};

std::optional<Triple> readAt(const DisplayReadings& readings, const Triple& drive) {
    const auto found = std::ranges::find(readings, drive, &DisplayReading::drive);
    return found != readings.end() ? std::optional(found->xyz) : std::nullopt;
}

// The patch with the most of all three channels.
const DisplayReading& whitest(const DisplayReadings& readings) {
    return *std::ranges::max_element(readings, {}, [](const auto& each) { return std::ranges::min(each.drive); });
}

// No screen differs from its centre by more: such a reading was taken beside the patch, or of another one.
Triple ratios(const Triple& light, const Triple& centre) {
    constexpr Range believable{1.0 / 3, 3};
    const Triple ratios{light[0] / centre[0], light[1] / centre[1], light[2] / centre[2]};
    require(believable.allows({ratios.begin(), ratios.end()}), YK_TARGET_DATA_INVALID);
    return ratios;
}

// The two lines of the grid around a position, and their weights; beyond the outermost, that one alone.
std::array<std::pair<double, double>, 2> linesAround(const std::set<double>& lines, double position) {
    position = std::clamp(position, *lines.begin(), *lines.rbegin());
    const double after = *lines.lower_bound(position), before = *std::prev(lines.upper_bound(position));
    const double weight = after > before ? (position - before) / (after - before) : 0;
    return {{{before, 1 - weight}, {after, weight}}};
}

} // namespace

// By the centre's own primaries where they were measured, else by usual ones.
Matrix3 Object::channelsOfXyz() const {
    Matrix3 lights;
    for (int channel = 0; channel < 3; ++channel) {
        Triple alone{};
        alone[channel] = 1;
        const std::optional<Triple> xyz = readAt(centre, alone);
        if (!xyz)
            return srgbToXyz.inverse();
        for (int axis = 0; axis < 3; ++axis)
            lights.m[3 * axis + channel] = (*xyz)[axis];
    }
    return lights.inverse();
}

// The light of each channel in a cell, against the centre's for the same patch.
Triple Object::gain(const DisplayReadings& cell) const {
    const DisplayReading& patch = whitest(cell);
    const std::optional<Triple> inCentre = readAt(centre, patch.drive);
    require(inCentre && std::ranges::min(patch.drive) > 0, YK_NO_WHITE_PATCH);
    const Matrix3 channelsOf = channelsOfXyz();
    return ratios(channelsOf * patch.xyz, channelsOf * *inCentre);
}

// Bilinear between the cells. A crossing of the grid that wasn't measured takes after the nearest place that was.
Triple Object::gainAt(const Place& place) const {
    std::map<Place, Triple> gains{{middle, {1, 1, 1}}};
    std::set<double> columns, rows;
    for (const auto& [where, readings] : cells) {
        gains[where] = gain(readings);
        columns.insert(where[0]);
        rows.insert(where[1]);
    }
    Triple sum{};
    for (const auto& [column, across] : linesAround(columns, place[0]))
        for (const auto& [row, down] : linesAround(rows, place[1])) {
            const auto distance = [&](const auto& known) {
                return std::hypot(known.first[0] - column, known.first[1] - row);
            };
            const Triple& nearest = std::ranges::min_element(gains, {}, distance)->second;
            for (int channel = 0; channel < 3; ++channel)
                sum[channel] += across * down * nearest[channel];
        }
    return sum;
}

// What every place is to give, against the centre as it is: the wanted white, as bright as all places get with it.
Triple Object::wantedGain() const {
    constexpr double leastKept = 0.7; // of the centre's luminance: one dark corner shall not dim all the rest
    const Matrix3 channelsOf = channelsOfXyz();
    const Triple native = whitest(centre).xyz;
    const Triple colour = ratios(
        channelsOf * (customWhite ? xyzFromChromaticity(white[0], white[1], native[1]) : native), channelsOf * native);
    const auto reachedWith = [&](const Triple& gain) {
        return std::min({gain[0] / colour[0], gain[1] / colour[1], gain[2] / colour[2]});
    };
    const double inCentre = reachedWith({1, 1, 1});
    double everywhere = inCentre;
    for (const auto& [place, readings] : cells)
        everywhere = std::min(everywhere, reachedWith(gain(readings)));
    return std::max(everywhere, std::min(leastKept, inCentre)) * colour;
}

Triple Object::scaling(const Place& place) const {
    require(!centre.empty() && !cells.empty(), YK_NOT_INITIALISED);
    const Triple wanted = wantedGain(), given = gainAt(place);
    Triple factors;
    for (int channel = 0; channel < 3; ++channel)
        factors[channel] = std::min(wanted[channel] / given[channel], 1.0);
    return factors;
}

Object* YKDisplayUniformObjectRefCreate(RFStatus* error) {
    return guarded<Object*>(error, nullptr, [] { return new Object; });
}

void YKDisplayUniformObjectRefRelease(Object* object) {
    releaseHandle(object);
}

RFStatus YKDisplayUniformityObjectSetPrimaryTarget(Object* object, _YKColor* const* rgb, _YKColor* const* xyz,
                                                   int count, double, double) {
    return guardedStatus([&] {
        require(object);
        object->centre = readingsOf(rgb, xyz, count);
    });
}

RFStatus YKDisplayUniformityObjectSetSecondaryPatches(Object* object, _YKColor* const* rgb, _YKColor* const* xyz,
                                                      int count, double column, double row) {
    return guardedStatus([&] {
        require(object && Range{0, 1}.allows({column, row}));
        object->cells.insert_or_assign({column, row}, readingsOf(rgb, xyz, count));
    });
}

void YKDisplayUniformityObjectSetWhiteChromaticity(Object* object, _YKColor* xy, RFStatus* error) {
    guarded(error, [&] {
        require(object);
        object->white = chromaticityOf(xy);
    });
}

void YKDisplayUniformityObjectSetWhitePointType(Object* object, bool custom, RFStatus* error) {
    guarded(error, [&] {
        require(object);
        object->customWhite = custom;
    });
}

_YKColor* YKDisplayUniformityObjectGetScalingValues(Object* object, double column, double row, RFStatus* error) {
    return guarded<_YKColor*>(error, nullptr, [&] {
        require(object && std::isfinite(column) && std::isfinite(row));
        return newColour(YK_RGB, object->scaling({column, row}));
    });
}
