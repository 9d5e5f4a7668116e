// Questions about ICC profiles.

#include "core/Guard.h"
#include "profile/DeviceProfile.h"
#include "profile/Transform.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <vector>

namespace {

Ref<_YKProfile> openPath(const _YKUniString* path) {
    require(path);
    return _YKProfile::open(path->utf8);
}

// One colour of a tag of XYZ values; fails with a status when the tag is missing.
Triple xyzTag(const _YKProfile& profile, std::uint32_t name) {
    const std::vector<double> numbers = fixedNumbers(profile.rawTag(name), signature("XYZ "));
    // The tag may hold several colours, of which the first is taken; fewer than three numbers
    // count as a missing tag.
    require(numbers.size() >= 3, YK_MISSING_TAG);
    return {numbers[0], numbers[1], numbers[2]};
}

// The deepest black that a device makes: all ink at once is more than paper takes, so the profile itself says how.
std::vector<double> deepestBlack(const Ref<_YKProfile>& profile) {
    // The zeros are already black for RGB. Any other space gets what the profile itself gives for
    // Lab 0, 0, 0.
    std::vector<double> device(fixedCoordinateCount(profile->colorSpace()));
    if (profile->colorSpace() != YK_RGB) {
        constexpr Triple lab{};
        _YKTransform::fromLab(profile, YK_INTENT_RELATIVE)->apply(lab.data(), device.data());
    }
    return device;
}

// Its luminance as a share of white's; 0 when the profile doesn't know it.
double blackShare(const Ref<_YKProfile>& profile) {
    // A profile without a true black ends at none at all, which no device shows.
    constexpr double leastShare = 1e-5;
    Triple lab;
    // Relative intent puts white at a Y of 1, so the Y of black is the share itself: an L* of 10
    // gives ((10 + 16) / 116)³ = 0.0113, a contrast of about 89.
    _YKTransform::toLab(profile, YK_INTENT_RELATIVE)->apply(deepestBlack(profile).data(), lab.data());
    if (const double share = labToXyz(lab)[1]; share > leastShare)
        return share;
    if (!profile->has(signature("bkpt")))
        return 0;
    // The luminances of the two tags are divided instead. A white of zero gives infinity or no
    // number at all; both fail the comparisons below and end as 0, like an unknown black.
    const double share = xyzTag(*profile, signature("bkpt"))[1] / xyzTag(*profile, signature("wtpt"))[1];
    return share > leastShare && share < 1 ? share : 0;
}

// --- Colours of a device, with what its profile says they look like

using DeviceColour = std::vector<double>;

constexpr std::size_t mostSamples = 3000;

// Fewer steps as channels are added, to keep the grid small: 9³ = 729 colours for RGB, 5⁴ = 625
// for CMYK, 3⁷ = 2187 for seven inks. Eight inks would need 3⁸ = 6561, more than mostSamples, and
// get 2⁸ = 256.
int gridSteps(int channels) {
    return channels <= 3 ? 9 : channels == 4 ? 5 : std::pow(3, channels) <= mostSamples ? 3 : 2;
}

// White, the solids, ramps of each channel, then a grid over all channels: whole numbers, each colour once.
std::vector<DeviceColour> sampleColours(int space) {
    const int channels = fixedCoordinateCount(space);
    const double full = fullValue(space), paper = space == YK_RGB || space == YK_GRAY ? full : 0;
    std::vector<DeviceColour> colours;
    const auto add = [&](DeviceColour colour) {
        for (double& value : colour)
            value = std::round(value);
        // Ramps and grid have colours in common, and they compare equal only once they are
        // rounded. The first one keeps its place, so the order white, solids, ramps, grid holds.
        if (std::ranges::find(colours, colour) == colours.end())
            colours.push_back(std::move(colour));
    };

    add(DeviceColour(channels, paper));
    constexpr int rampSteps = 8;
    for (int step = rampSteps; step > 0; --step) // the solids first
        for (int channel = 0; channel < channels; ++channel) {
            DeviceColour colour(channels, paper);
            // Goes from paper to the other end of the channel: at step 8 an ink has 100 and an RGB
            // channel 0, at step 4 they have 50 and, rounded, 128.
            colour[channel] = std::lerp(paper, full - paper, double(step) / rampSteps);
            add(std::move(colour));
        }
    const int steps = gridSteps(channels), nodes = int(std::lround(std::pow(steps, channels)));
    for (int node = 0; node < nodes; ++node) {
        DeviceColour colour(channels);
        // Reads node as a number with the base steps, the last channel being its last digit. In
        // RGB with 9 steps, node 10 has the digits 0, 1, 1 and becomes 0, 32, 32.
        for (int channel = channels - 1, rest = node; channel >= 0; --channel, rest /= steps)
            colour[channel] = full * (rest % steps) / (steps - 1);
        add(std::move(colour));
    }
    return colours;
}

void handOver(const Ref<_YKProfile>& profile, std::span<const DeviceColour> colours, _YKColor*** deviceColors,
              _YKColor*** labColors, int* count) {
    // Absolute intent keeps the tint of the paper, so white need not come out as Lab 100, 0, 0.
    const auto transform = _YKTransform::toLab(profile, YK_INTENT_ABSOLUTE);
    std::vector<Ref<_YKColor>> device, lab;
    // Both lists grow together: the same index in the two arrays means the same colour.
    for (const DeviceColour& colour : colours) {
        Triple seen;
        transform->apply(colour.data(), seen.data());
        device.push_back(Ref<_YKColor>::adopt(newColour(transform->inputSpace, colour)));
        lab.push_back(Ref<_YKColor>::adopt(newColour(YK_LAB, seen)));
    }
    *count = int(colours.size());
    *deviceColors = toColourArray(std::move(device));
    *labColors = toColourArray(std::move(lab));
}

// The out arguments of the functions that give colours, none until they are known.
void clearOutputs(_YKColor*** deviceColors, _YKColor*** labColors, int* count) {
    // Callers do this before anything else that can fail, so that a later failure leaves null
    // arrays and a count of 0.
    require(deviceColors && labColors && count);
    *deviceColors = *labColors = nullptr;
    *count = 0;
}

} // namespace

YKProfileRef YKProfileFromPathCreate(_YKUniString* path, RFStatus* status) {
    return guarded<YKProfileRef>(status, nullptr, [&] { return openPath(path).detach(); });
}

void YKProfileRelease(YKProfileRef profile) {
    releaseHandle(profile);
}

int YKProfileGetColorSpace(YKProfileRef profile, RFStatus* status) {
    return guarded<int>(status, YK_UNDEFINED, [&] {
        require(profile);
        return profile->colorSpace();
    });
}

_YKUniString* YKProfileGetDeviceClass(YKProfileRef profile, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        require(profile);
        std::string letters;
        putNumber(letters, profile->deviceClass(), 4);
        return newText(std::move(letters));
    });
}

unsigned int YKProfileGetVersion(YKProfileRef profile, RFStatus* status) {
    return guarded<unsigned int>(status, 0, [&] {
        require(profile);
        // As the header packs it: 0x04300000 is version 4.3.
        return cmsGetEncodedICCversion(profile->handle.get());
    });
}

_YKUniString* YKProfileGetDescription(YKProfileRef profile, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        require(profile);
        return newText(profile->description());
    });
}

_YKNameValueMap* YKProfileGetMetaDataMap(YKProfileRef profile, RFStatus* status) {
    return guarded<_YKNameValueMap*>(status, nullptr, [&] {
        require(profile);
        // Given out without detach because it stays the profile's own; the caller has no reference
        // to release.
        _YKNameValueMap* map = profile->metadata();
        require(map, YK_MISSING_TAG);
        return map;
    });
}

void YKProfileGetChromaticAdaptation(YKProfileRef profile, double matrix[9], RFStatus* status) {
    guarded(status, [&] {
        require(profile && matrix);
        constexpr Matrix3 none;
        const std::vector<double> numbers = fixedNumbers(profile->rawTag(signature("chad")), signature("sf32"));
        // With fewer than nine numbers the caller gets a default Matrix3 and no error.
        std::copy_n(numbers.size() >= none.m.size() ? numbers.data() : none.m.data(), none.m.size(), matrix);
    });
}

void YKProfileGetExtraColorData(YKProfileRef profile, _YKColor*** deviceColors, _YKColor*** labColors, int* count,
                                RFStatus* status) {
    guarded(status, [&] {
        clearOutputs(deviceColors, labColors, count);
        require(profile);
        const int space = profile->colorSpace(), inks = fixedCoordinateCount(space);
        std::vector<DeviceColour> extraInks;
        // Each ink from the fifth on, alone at full strength: six inks give 0, 0, 0, 0, 100, 0 and
        // 0, 0, 0, 0, 0, 100. Other spaces have none, which is a success with a count of 0.
        for (int ink = 4; ink < inks && space >= YK_5COLOR && space <= YK_8COLOR; ++ink)
            extraInks.emplace_back(inks)[ink] = fullValue(space);
        if (!extraInks.empty())
            handOver(Ref<_YKProfile>::share(profile), extraInks, deviceColors, labColors, count);
    });
}

YKProfileCreationTime YKProfileGetCreationTime(_YKUniString* path, RFStatus* status) {
    return guarded<YKProfileCreationTime>(status, {}, [&] {
        std::tm time;
        require(cmsGetHeaderCreationDateTime(openPath(path)->handle.get(), &time), notAProfile);
        // std::tm counts years from 1900 and months from 0.
        return YKProfileCreationTime{time.tm_year + 1900, time.tm_mon + 1, time.tm_mday,
                                     time.tm_hour,        time.tm_min,     time.tm_sec};
    });
}

void YKProfileGetWhiteXYZ(_YKUniString* path, double xyz[3], RFStatus* status) {
    guarded(status, [&] {
        require(xyz);
        // Comes from the luminance tag, not from the white point that blackShare divides by.
        std::ranges::copy(xyzTag(*openPath(path), signature("lumi")), xyz);
    });
}

bool YKProfileGetContrastRatio(_YKUniString* path, double* ratio, RFStatus* status) {
    return guarded<bool>(status, false, [&] {
        require(ratio);
        const auto profile = openPath(path);
        require(profile->deviceClass() == cmsSigDisplayClass || profile->deviceClass() == cmsSigOutputClass);
        const double share = blackShare(profile);
        // A share of 0 stands for a black that the profile doesn't tell, and must not reach the
        // division. A share of 0.001 gives a ratio of 1000; leastShare keeps every ratio below
        // 100000.
        require(share > 0, YK_MISSING_TAG);
        *ratio = 1 / share;
        return true;
    });
}

_YKUniString* YKProfileGetCxfDataBuffer(_YKUniString* path, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        std::string document = openPath(path)->cxf();
        require(!document.empty(), YK_MISSING_TAG);
        return newText(std::move(document));
    });
}

void YKProfileGetColorDataFromAtoB(_YKUniString* path, _YKColor*** deviceColors, _YKColor*** labColors, int* count,
                                   RFStatus* status) {
    guarded(status, [&] {
        clearOutputs(deviceColors, labColors, count);
        const auto profile = openPath(path);
        const int space = profile->colorSpace();
        // The paper and full values of sampleColours make sense for device spaces only, so Lab,
        // XYZ and spaces without a number of coordinates are refused.
        require(fixedCoordinateCount(space) && space != YK_LAB && space != YK_XYZ);
        handOver(profile, sampleColours(space), deviceColors, labColors, count);
    });
}

int YKIsTagInProfile(_YKUniString* path, unsigned int signature, RFStatus* status) {
    return guarded<int>(status, 0, [&] { return int(openPath(path)->has(signature)); });
}

void YKDeviceProfileRelease(_YKDeviceProfile* profile) {
    releaseHandle(profile);
}
