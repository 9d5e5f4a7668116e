/*
 * Makes evenly spread mixtures of inks, rounds device colours and wraps them as colour objects for
 * callers. Mixtures have amounts from 0 to 1, while rounded and toPatchSet work with device
 * values, so callers scale in between.
 */
#include "patches/PatchSet.h"

#include "core/Colour.h"

#include <algorithm>
#include <cmath>

namespace {

// Mirrors the digits of a number behind the point: 6 is 110 in base 2 and gives 0 / 2 + 1 / 4 + 1
// / 8 = 0.375.
double radicalInverse(int number, int base) {
    double result = 0, share = 1;
    for (; number > 0; number /= base)
        result += (share /= base) * (number % base);
    return result;
}

} // namespace

InkAmounts spreadMixture(int number, int channels) {
    constexpr int bases[mostChannels] = {2, 3, 5, 7, 11, 13, 17, 19};
    // With four channels absent is 0.2: a value below it gives no ink, one above 0.85 a solid, and
    // 0.5 gives 0.3 / 0.65 = 0.46.
    const double absent = std::max(0.15, 1 - 3.2 / channels), solid = 0.15;
    InkAmounts amounts{};
    for (int channel = 0; channel < channels; ++channel)
        amounts[channel] =
            std::clamp((radicalInverse(number, bases[channel]) - absent) / (1 - absent - solid), 0.0, 1.0);
    return amounts;
}

DeviceValues rounded(DeviceValues device) {
    std::ranges::transform(device, device.begin(), [](double value) { return std::round(value); });
    return device;
}

_YKColor** toPatchSet(int deviceSpace, std::span<const DeviceValues> patches, int* count) {
    // Ten patches take four columns, so the last one stands in row 2, column 1, counted from 0.
    const std::size_t columns = std::size_t(std::ceil(std::sqrt(double(patches.size()))));
    std::vector<Ref<_YKColor>> colours;
    for (std::size_t i = 0; i < patches.size(); ++i) {
        const auto device = std::span(patches[i]).first(fixedCoordinateCount(deviceSpace));
        colours.push_back(Ref<_YKColor>::adopt(newColour(deviceSpace, device)));
        auto place = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
        place->set("Row", std::to_string(i / columns));
        place->set("Column", std::to_string(i % columns));
        place->set("Page", "1");
        place->set("SampleID", std::to_string(i + 1));
        place->set("SampleName", "");
        colours.back()->setUserMap("Location", place.detach());
    }
    _YKColor** array = toColourArray(std::move(colours));
    if (count)
        *count = int(patches.size());
    return array;
}
