// Spot colours in company: patches around each of them show a profile how to hit it.

#include "core/Guard.h"
#include "core/Text.h"
#include "patches/PatchSet.h"
#include "profile/Transform.h"

#include <refrax/chart.h>

#include <algorithm>
#include <set>

namespace {

// Neighbours stand in a cube around the spot, one step lighter or darker, redder or greener, yellower or bluer.
constexpr Triple step{3, 4, 4};

enum Size { None, Small, Medium, Large }; // 0, 5, 17 and 25 patches for each spot

bool belongs(int lightness, int a, int b, Size size) {
    switch (size) {
    case Small: // every other corner
        return lightness * a * b == 1;
    case Medium: // the same lightness, and all corners
        return lightness == 0 || a * b != 0;
    default: // all but straight above and below
        return a || b;
    }
}

std::vector<Triple> neighbours(Size size) {
    std::vector<Triple> offsets;
    for (const int lightness : {-1, 0, 1})
        for (const int a : {-1, 0, 1})
            for (const int b : {-1, 0, 1})
                if ((lightness || a || b) && belongs(lightness, a, b, size))
                    offsets.push_back({lightness * step[0], a * step[1], b * step[2]});
    return offsets;
}

class Clusters {
public:
    explicit Clusters(const _YKTransform& toDevice)
        : toDevice(toDevice) {}

    void add(const Triple& spot, std::span<const Triple> offsets) {
        patches.push_back(deviceOf(spot));
        known.insert(patches.back());
        for (const Triple& offset : offsets)
            patches.push_back(newNeighbour(spot, offset));
    }

    std::vector<DeviceValues> patches;

private:
    DeviceValues deviceOf(const Triple& lab) const {
        DeviceValues device{};
        toDevice.apply(lab.data(), device.data());
        return rounded(device);
    }

    // At the end of what the device can do many colours become the same: the other side has room then.
    DeviceValues newNeighbour(const Triple& spot, const Triple& offset) {
        DeviceValues device;
        for (const double way : {1, -2, 2, -3, 3, -4, 4, -5, 5}) {
            device = deviceOf({spot[0] + way * offset[0], spot[1] + way * offset[1], spot[2] + way * offset[2]});
            if (known.insert(device).second)
                break;
        }
        return device;
    }

    const _YKTransform& toDevice;
    std::set<DeviceValues> known;
};

} // namespace

_YKColor** YKSpotClusterCreateSpecifiedCount(_YKUniString* profile, _YKUniString* labProfile,
                                             _YKColor* const* labColors, int labCount, int* count, int size,
                                             RFStatus* status) {
    if (count)
        *count = 0;
    return guarded<_YKColor**>(status, nullptr, [&]() -> _YKColor** {
        require(profile && labProfile && labColors && labCount >= 0 && count && size >= None && size <= Large);
        const std::array ways{_YKProfile::open(labProfile->utf8), _YKProfile::open(profile->utf8)};
        const _YKTransform toDevice(ways, INTENT_ABSOLUTE_COLORIMETRIC);
        require(toDevice.inputSpace == YK_LAB, spaceMismatch);
        if (size == None)
            return nullptr;
        const std::vector<Triple> offsets = neighbours(Size(size));
        Clusters clusters(toDevice);
        for (const _YKColor* colour : std::span(labColors, labCount)) {
            require(colour && colour->space == YK_LAB);
            clusters.add(colour->triple(), offsets);
        }
        _YKColor** patches = toPatchSet(toDevice.outputSpace, clusters.patches);
        *count = int(clusters.patches.size());
        return patches;
    });
}
