/*
 * Chains ICC profiles into a single Little CMS transform and runs colours through it. The
 * constructor settles the spaces and channel counts at both ends, and apply relies on them to
 * rescale a colour to the library's units, convert it, and bring the result back into the engine's
 * scales and limits. The C functions at the end check their arguments inside guarded and hand out
 * handles that the caller gives back with YKTransformRelease.
 */
#include "profile/Transform.h"

#include "core/Guard.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr std::size_t mostChannels = 8;

struct Range {
    double lowest, highest;
};

// Limits are in the engine's scales, so a value has to be scaled before it is compared with them.
// For XYZ the top is 1 + 32767/32768, about 1.99997, the largest number ICC's 16-bit XYZ encoding
// holds.
constexpr Range rangeOf(int space, int coordinate) {
    switch (space) {
    case YK_LAB:
        return coordinate == 0 ? Range{0, 100} : Range{-512, 512}; // wide displays go beyond the 128 of prints
    case YK_XYZ:
        return {0, 1 + 32767.0 / 32768};
    default:
        return {0, fullValue(space)};
    }
}

// Little CMS takes inks as percent, RGB and grey as fractions.
constexpr double scaleOf(int space) {
    return space == YK_RGB || space == YK_GRAY ? fullValue(space) : 1;
}

// Not a number comes from damaged curves and counts as the lowest value.
double clipped(double value, Range range) {
    // The comparison is put this way round because NaN fails it and so falls to the lowest value.
    // std::clamp would hand NaN straight through.
    return value > range.lowest ? std::min(value, range.highest) : range.lowest;
}

// Tables and matrices of 16 bits miss whole steps by a hair, and users of device colours cut the fraction off: white
// would become 254.
double snapped(double value) {
    // 254.998 is 0.002 from 255, less than 1/256 = 0.0039, and becomes 255; 254.99 is 0.01 away
    // and stays as it is.
    constexpr double hair = 1.0 / 256;
    const double whole = std::floor(value + 0.5);
    return std::abs(value - whole) < hair ? whole : value;
}

// What a filter doesn't get through stands for its ink: red for cyan, green for magenta, blue for yellow.
std::array<double, 4> inksOfDensities(const _YKColor& densities) {
    // Density is the negative decimal logarithm of the light let through: 0 gives no ink, 1 gives
    // 100 * (1 - 0.1) = 90 percent, 2 gives 99. Percent is also what scaleOf leaves untouched for
    // inks.
    const auto ink = [&](int filter) { return 100 * (1 - std::pow(10, -densities[filter])); };
    return {ink(2), ink(1), ink(0), 0};
}

} // namespace

_YKTransform::_YKTransform(std::span<const Ref<_YKProfile>> profiles, int intent) {
    require(!profiles.empty() && intent >= 0 && intent <= 3);
    std::vector<cmsHPROFILE> handles;
    for (const auto& profile : profiles)
        handles.push_back(profile->handle.get());
    const cmsHPROFILE first = handles.front(), last = handles.back();
    // A device link names its input in the colour space field and its output in the PCS field. The
    // output formatter further down has to follow the same choice, or the buffer layout wouldn't
    // match outputSpace.
    const bool endsInLink = cmsGetDeviceClass(last) == cmsSigLinkClass;
    inputSpace = engineSpace(cmsGetColorSpace(first));
    outputSpace = engineSpace(endsInLink ? cmsGetPCS(last) : cmsGetColorSpace(last));
    inputs = fixedCoordinateCount(inputSpace);
    outputs = fixedCoordinateCount(outputSpace);
    require(inputs && outputs, iccError);

    // The viewer is fully adapted: on a display, paper white is seen against the display's own white.
    std::vector<cmsUInt32Number> intents(handles.size(), cmsUInt32Number(intent));
    // The extended call reads these arrays in parallel, one entry for each profile. No black point
    // compensation is asked for; the adaptation state matters to the absolute intent.
    std::vector<cmsBool> blackPoint(handles.size(), false);
    std::vector<cmsFloat64Number> adaptation(handles.size(), 1);
    const auto outputFormat = endsInLink ? cmsFormatterForPCSOfProfile : cmsFormatterForColorspaceOfProfile;
    // A size of 0 bytes together with the float flag is how Little CMS spells doubles. Without its
    // one-pixel cache the transform keeps nothing between calls.
    handle.reset(cmsCreateExtendedTransform(
        nullptr, cmsUInt32Number(handles.size()), handles.data(), blackPoint.data(), intents.data(), adaptation.data(),
        nullptr, 0, cmsFormatterForColorspaceOfProfile(first, 0, true), outputFormat(last, 0, true), cmsFLAGS_NOCACHE));
    require(bool(handle), iccError);
}

Ref<_YKTransform> _YKTransform::toLab(const Ref<_YKProfile>& profile, int intent) {
    return Ref<_YKTransform>::adopt(new _YKTransform(std::array{profile, _YKProfile::lab()}, intent));
}

Ref<_YKTransform> _YKTransform::fromLab(const Ref<_YKProfile>& profile, int intent) {
    return Ref<_YKTransform>::adopt(new _YKTransform(std::array{_YKProfile::lab(), profile}, intent));
}

void _YKTransform::apply(const double* input, double* output, std::size_t count) const {
    const double inputScale = scaleOf(inputSpace), outputScale = scaleOf(outputSpace);
    const bool toDevice = outputSpace != YK_LAB && outputSpace != YK_XYZ;
    // The strides differ when the spaces do: from RGB to CMYK, input moves on by three and output
    // by four.
    for (; count > 0; --count, input += inputs, output += outputs) {
        std::array<double, mostChannels> scaled;
        for (int i = 0; i < inputs; ++i)
            scaled[i] = input[i] / inputScale;
        cmsDoTransform(handle.get(), scaled.data(), output, 1);
        for (int i = 0; i < outputs; ++i) {
            // Scaling comes first because the limits are in engine units, and clipping before
            // snapping keeps NaN out of the rounding.
            const double value = clipped(output[i] * outputScale, rangeOf(outputSpace, i));
            // Lab and XYZ keep their fractions: snapping would pull an XYZ value of 0.998 up to 1.
            output[i] = toDevice ? snapped(value) : value;
        }
    }
}

_YKTransform* YKTransformCreateHandleFromTwoProfiles(const char* sourcePath, const char* destinationPath, int intent,
                                                     RFStatus* status) {
    return guarded<_YKTransform*>(status, nullptr, [&] {
        require(sourcePath && destinationPath);
        return new _YKTransform(std::array{_YKProfile::open(sourcePath), _YKProfile::open(destinationPath)}, intent);
    });
}

_YKTransform* YKTransformCreate(const YKProfileRef* profiles, int count, int intent, RFStatus* status) {
    return guarded<_YKTransform*>(status, nullptr, [&] {
        require(profiles && count > 0);
        std::vector<Ref<_YKProfile>> shared;
        for (const YKProfileRef profile : std::span(profiles, count)) {
            require(profile);
            shared.push_back(Ref<_YKProfile>::share(profile));
        }
        return new _YKTransform(shared, intent);
    });
}

_YKColor* YKTransformDoTransform(_YKTransform* transform, _YKColor* color, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(transform && color);
        std::array<double, mostChannels> result;
        // Densities are accepted where the chain starts in CMYK, and are turned into ink
        // percentages first. The range test needs the density constants to lie together between
        // YK_DENSITY_VISUAL and YK_DENSITY_I.
        if (color->space == transform->inputSpace)
            transform->apply(color->coordinates().data(), result.data());
        else if (transform->inputSpace == YK_CMYK && color->space >= YK_DENSITY_VISUAL && color->space <= YK_DENSITY_I)
            transform->apply(inksOfDensities(*color).data(), result.data());
        else
            fail(spaceMismatch);
        // apply fills the first outputs entries; the rest of result is uninitialised and must stay
        // out of the colour.
        return newColour(transform->outputSpace, std::span(result).first(transform->outputs));
    });
}

void YKTransformRelease(_YKTransform* transform) {
    releaseHandle(transform);
}
