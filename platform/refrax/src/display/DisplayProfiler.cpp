// A display being profiled: what is wanted of it, what was measured on it, and the profile that follows.

#include "core/Colour.h"
#include "core/Guard.h"
#include "display/DisplayProfile.h"
#include "display/NearestDrive.h"
#include "display/PatchSets.h"
#include "profile/IccProfile.h"
#include "science/Illuminant.h"

#include <refrax/display.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

struct _YKDisplayProfileObject : Handle<_YKDisplayProfileObject> {
    DisplayParams params;
    Ref<_YKNameValueMap> metadata;

    void use(const _YKProfileParams& given);
    void add(const MeasuredPatches& measured);
    void addVeil(std::vector<Triple> readings, double lux);

    std::vector<Triple> patches(bool second);
    Triple patchFor(const Triple& lab);
    double reachableLuminance();
    void build();
    void save(const std::string& path, std::string_view cxf);

private:
    const DisplayModel& display(); // status 47 before anything is measured
    DisplayParams completeParams() const;
    Triple veil();

    MeasuredPatches measurements;
    std::optional<DisplayModel> model; // of all measurements so far
    std::vector<Triple> fromViewer;    // readings from the viewer's place
    double viewerLux = -1;

    std::optional<DisplayProfile> profile;
    DisplayParams profileParams; // that it was built for
};

namespace {

using Object = _YKDisplayProfileObject;

Triple emissionOf(const _YKColor* colour) {
    require(colour);
    Triple xyz;
    if (colour->space == YK_XYZ)
        xyz = colour->triple();
    else if (colour->space == YK_YXY)
        xyz = yxyToXyz(colour->triple());
    else
        xyz = emissiveXyz(samplesOf(*colour));
    for (double& value : xyz) {
        require(std::isfinite(value), YK_TARGET_DATA_INVALID);
        value = std::max(value, 0.0); // an instrument's noise in the dark
    }
    return xyz;
}

Triple driveOf(const _YKColor* colour) {
    require(colour && colour->space == YK_RGB);
    Triple drive = colour->triple();
    for (double& value : drive) {
        require(value >= 0 && value <= fullValue(YK_RGB));
        value /= fullValue(YK_RGB);
    }
    return drive;
}

bool agree(const Triple& one, const Triple& other, double white) {
    constexpr double tolerance = 0.15, littleLight = 0.01;
    for (int axis = 0; axis < 3; ++axis)
        if (std::abs(one[axis] - other[axis]) > tolerance * (std::max(one[axis], other[axis]) + littleLight * white))
            return false;
    return true;
}

// A colour that was measured several times counts once, with its mean.
MeasuredPatches meanPatches(const std::vector<std::pair<Triple, Triple>>& readings) {
    double white = 0;
    for (const auto& [drive, xyz] : readings)
        white = std::max(white, xyz[1]);
    std::map<Triple, int> counts;
    MeasuredPatches patches;
    for (const auto& [drive, xyz] : readings) {
        Triple& mean = patches[drive];
        const int count = ++counts[drive];
        require(count == 1 || agree(mean, xyz, white), YK_PATCHES_VARY);
        for (int axis = 0; axis < 3; ++axis)
            mean[axis] += (xyz[axis] - mean[axis]) / count;
    }
    return patches;
}

_YKColor** toPatchArray(const std::vector<Triple>& patches, int* count) {
    std::vector<Ref<_YKColor>> colours;
    for (const Triple& patch : patches)
        colours.push_back(Ref<_YKColor>::adopt(newColour(YK_RGB, patch)));
    *count = int(colours.size());
    return toColourArray(std::move(colours));
}

} // namespace

void Object::use(const _YKProfileParams& given) {
    params = given.display;
    metadata = given.dictionary;
}

void Object::add(const MeasuredPatches& measured) {
    for (const auto& [drive, xyz] : measured)
        measurements[drive] = xyz;
    model.reset();
    profile.reset();
}

void Object::addVeil(std::vector<Triple> readings, double lux) {
    fromViewer.insert(fromViewer.end(), readings.begin(), readings.end());
    viewerLux = lux;
    profile.reset();
}

const DisplayModel& Object::display() {
    require(!measurements.empty(), YK_NOT_INITIALISED);
    if (!model)
        model.emplace(measurements);
    return *model;
}

DisplayParams Object::completeParams() const {
    DisplayParams complete = params;
    if (complete.ambientLux < 0)
        complete.ambientLux = viewerLux;
    return complete;
}

// From the viewer's place, black looks lighter by what the screen throws back. A reading of white tells the same, but
// also how the screen looks from aside: it only counts when there is none of black.
Triple Object::veil() {
    const Triple black = display().black(), white = display().white();
    const auto isDark = [&](const Triple& reading) { return reading[1] < (black[1] + white[1]) / 2; };
    const bool hasDark = std::ranges::any_of(fromViewer, isDark);
    Triple sum{};
    int count = 0;
    for (const Triple& reading : fromViewer)
        if (isDark(reading) == hasDark) {
            ++count;
            for (int axis = 0; axis < 3; ++axis)
                sum[axis] += reading[axis] - (hasDark ? black : white)[axis];
        }
    for (double& value : sum)
        value = count > 0 ? std::max(value / count, 0.0) : 0;
    return sum;
}

std::vector<Triple> Object::patches(bool second) {
    constexpr int usualSteps = 19, usualGridPoints = 5;
    const std::vector<Triple> first = firstPatches(params.initialSteps ? params.initialSteps : usualSteps);
    if (!second)
        return first;
    const int gridPoints = params.gridPoints ? params.gridPoints : usualGridPoints;
    if (measurements.empty())
        return secondPatches(gridPoints, first, std::identity());
    const CalibratedDisplay calibrated(display(), completeParams());
    return secondPatches(gridPoints, first, [&](const Triple& rgb) { return calibrated.drive(rgb); });
}

Triple Object::patchFor(const Triple& lab) {
    const Triple xyz = labToXyz(lab);
    if (measurements.empty()) {
        const Triple rgb = xyzToSrgb(adaptation(whiteD50, whiteD65) * xyz);
        return wholeNumbers(1 / fullValue(YK_RGB) * rgb);
    }
    const Triple white = GreyTarget(completeParams(), display()).white();
    const Matrix3 toD50 = adaptation(white, whiteD50, YKChromaticAdaptation(params.adaptation));
    const auto colourOf = [&](const Triple& drive) { return xyzToLab(toD50 * (1 / white[1] * display().xyz(drive))); };
    return wholeNumbers(nearestDrive(colourOf, lab, {0.5, 0.5, 0.5}));
}

double Object::reachableLuminance() {
    const auto chromaticity = params.whiteChromaticity();
    return chromaticity ? brightestWhite(display(), *chromaticity)[1] : display().white()[1];
}

void Object::build() {
    const DisplayParams wanted = completeParams();
    profile.emplace(CalibratedDisplay(display(), wanted), wanted, veil());
    profileParams = wanted;
}

// What was changed since the profile was built counts as well.
void Object::save(const std::string& path, std::string_view cxf) {
    if (!profile || profileParams != completeParams())
        build();
    profile->save(path, metadata.get(), cxf);
}

_YKDisplayProfileObject* YKDisplayProfileObjectRefCreate(YKProfileParamsRef params, RFStatus* error) {
    return guarded<Object*>(error, nullptr, [&] {
        require(params);
        auto object = Ref<Object>::adopt(new Object);
        object->use(*params);
        return object.detach();
    });
}

RFStatus YKDisplayProfileObjectModifyParameters(_YKDisplayProfileObject* object, YKProfileParamsRef params) {
    return guardedStatus([&] {
        require(object && params);
        object->use(*params);
    });
}

_YKColor** YKDisplayProfileObjectGetTargetPreview(_YKDisplayProfileObject* object, int* count, bool secondSet,
                                                  RFStatus* error) {
    if (count)
        *count = 0;
    return guarded<_YKColor**>(error, nullptr, [&] {
        require(object && count);
        return toPatchArray(object->patches(secondSet), count);
    });
}

_YKColor** YKDisplayProfileObjectGetTargetForColors(_YKDisplayProfileObject* object, _YKColor* const* labColors,
                                                    int count, RFStatus* error) {
    return guarded<_YKColor**>(error, nullptr, [&] {
        require(object);
        std::vector<Triple> patches;
        for (const auto& colour : shareColours(labColors, count)) {
            require(colour->space == YK_LAB);
            patches.push_back(object->patchFor(colour->triple()));
        }
        return toPatchArray(patches, &count);
    });
}

RFStatus YKDisplayProfileObjectGetTargetLuminance(_YKDisplayProfileObject* object, double wanted, double* reachable) {
    return guardedStatus([&] {
        require(object && reachable);
        *reachable = std::min(wanted, object->reachableLuminance());
    });
}

RFStatus YKDiplayProfileObjectSetPatches(_YKDisplayProfileObject* object, _YKColor* const* targets,
                                         _YKColor* const* measurements, int count) {
    return guardedStatus([&] {
        require(object && targets && measurements && count > 0);
        std::vector<std::pair<Triple, Triple>> readings;
        for (int i = 0; i < count; ++i)
            readings.emplace_back(driveOf(targets[i]), emissionOf(measurements[i]));
        object->add(meanPatches(readings));
    });
}

RFStatus YKDiplayProfileObjectAddFlareMeasurements(_YKDisplayProfileObject* object, _YKColor* const* measurements,
                                                   int count, double ambientLux) {
    return guardedStatus([&] {
        require(object && measurements && count > 0);
        std::vector<Triple> readings;
        std::transform(measurements, measurements + count, std::back_inserter(readings), emissionOf);
        object->addVeil(readings, ambientLux);
    });
}

RFStatus YKDiplayProfileObjectBuildProfile(_YKDisplayProfileObject* object) {
    return guardedStatus([&] {
        require(object);
        object->build();
    });
}

RFStatus YKDisplayProfileObjectSaveProfile(_YKDisplayProfileObject* object, _YKUniString* cxfText, _YKUniString* path) {
    return guardedStatus([&] {
        require(object && path);
        object->save(path->utf8, cxfText ? std::string_view(cxfText->utf8) : "");
    });
}

void YKDisplayProfileObjectRefRelease(_YKDisplayProfileObject* object) {
    releaseHandle(object);
}
