#include "patches/PatchSet.h"

#include "core/Colour.h"

#include <algorithm>
#include <cmath>

DeviceValues rounded(DeviceValues device) {
    std::ranges::transform(device, device.begin(), [](double value) { return std::round(value); });
    return device;
}

_YKColor** toPatchSet(int deviceSpace, std::span<const DeviceValues> patches) {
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
    return toColourArray(std::move(colours));
}
