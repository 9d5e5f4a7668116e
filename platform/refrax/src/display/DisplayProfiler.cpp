// A display being profiled: what is wanted of it, what was measured on it, and the profile that follows.

#include "core/Colour.h"
#include "core/Guard.h"
#include "display/DisplayFit.h"
#include "display/DisplayProfile.h"
#include "display/PatchSets.h"
#include "profile/IccProfile.h"

#include <refrax/display.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

// Collects parameters, readings and veil in any order and works out the rest when asked. The model
// is fitted on first need and kept until new readings come; the profile is kept until readings or
// veil change, and saving also compares the parameters it was built for. The functions below wrap
// its methods and turn their failures into a status.
struct _YKDisplayProfileObject : Handle<_YKDisplayProfileObject> {
    DisplayParams params;
    Ref<_YKNameValueMap> metadata;

    void use(const _YKProfileParams& given);
    void add(const DisplayReadings& measured);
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

    DisplayReadings _measurements;
    std::optional<DisplayModel> _model; // of all measurements so far
    std::vector<Triple> _fromViewer;    // readings from the viewer's place
    // Negative until a veil is added; then it stands in for an ambient light that the parameters
    // leave open.
    double _viewerLux = -1;

    std::optional<DisplayProfile> _profile;
    DisplayParams _profileParams; // that it was built for
};

using Object = _YKDisplayProfileObject;

// The profile needn't be dropped here, since `save` compares the parameters. Metadata is no part
// of that comparison: it is only put in at saving, so a change of it needs no new build.
void Object::use(const _YKProfileParams& given) {
    params = given.display;
    metadata = given.dictionary;
}

void Object::add(const DisplayReadings& measured) {
    // A patch measured again replaces its former readings, as long as the drives are exactly
    // equal. Repeats within the new readings all stay, and the fit gets each of them.
    std::erase_if(_measurements, [&](const DisplayReading& former) {
        return std::ranges::find(measured, former.drive, &DisplayReading::drive) != measured.end();
    });
    _measurements.insert(_measurements.end(), measured.begin(), measured.end());
    _model.reset();
    _profile.reset();
}

// Readings add up over several calls, but only the last lux value is kept. The model stays,
// because the veil doesn't enter the fit.
void Object::addVeil(std::vector<Triple> readings, double lux) {
    _fromViewer.insert(_fromViewer.end(), readings.begin(), readings.end());
    _viewerLux = lux;
    _profile.reset();
}

const DisplayModel& Object::display() {
    require(!_measurements.empty(), YK_NOT_INITIALISED);
    // The reference that is returned holds until `add` drops the model.
    if (!_model)
        _model = fitDisplay(_measurements);
    return *_model;
}

DisplayParams Object::completeParams() const {
    DisplayParams complete = params;
    // When neither the parameters nor a veil reading tell the light, the value stays negative.
    if (complete.ambientLux < 0)
        complete.ambientLux = _viewerLux;
    return complete;
}

// From the viewer's place, black looks lighter by what the screen throws back. A reading of white tells the same, but
// also how the screen looks from aside: it only counts when there is none of black.
Triple Object::veil() {
    const Triple black = display().black(), white = display().white();
    // Halfway between black and white parts the readings: with 0.2 and 200 cd/m2 the border is
    // 100.1. A reading of 0.5 is then a dark one and tells of a veil of 0.3.
    const auto isDark = [&](const Triple& reading) { return reading[1] < (black[1] + white[1]) / 2; };
    const bool hasDark = std::ranges::any_of(_fromViewer, isDark);
    Triple sum{};
    int count = 0;
    // If any reading is dark, only dark ones pass; if none is, all pass and are compared with
    // white.
    for (const Triple& reading : _fromViewer)
        if (isDark(reading) == hasDark) {
            ++count;
            for (int axis = 0; axis < 3; ++axis)
                sum[axis] += reading[axis] - (hasDark ? black : white)[axis];
        }
    // Without readings there is no veil, and an average below black counts as none, so the veil
    // never takes light away.
    for (double& value : sum)
        value = count > 0 ? std::max(value / count, 0.0) : 0;
    // The veil lifts black and white alike and so eats contrast. With 0.2 and 200 cd/m2 it may
    // reach 199.6: 399.6 is just twice 199.8.
    require(white[1] + sum[1] >= leastContrast * (black[1] + sum[1]), YK_TARGET_DATA_INVALID);
    return sum;
}

std::vector<Triple> Object::patches(bool second) {
    constexpr int usualSteps = 19, usualGridPoints = 5;
    // A parameter of 0 stands for the usual number, here and for the grid points.
    const std::vector<Triple> first = firstPatches(params.initialSteps ? params.initialSteps : usualSteps);
    if (!second)
        return first;
    const int gridPoints = params.gridPoints ? params.gridPoints : usualGridPoints;
    // Without readings that tell of a calibration the grid stays as it is: whether they will do, the build says.
    std::optional<CalibratedDisplay> calibrated;
    // The status is dropped on purpose: on failure `calibrated` stays empty and the grid's colours
    // pass unchanged.
    guardedStatus([&] { calibrated.emplace(display(), completeParams()); });
    return secondPatches(gridPoints, first,
                         [&](const Triple& rgb) { return calibrated ? calibrated->drive(rgb) : rgb; });
}

Triple Object::patchFor(const Triple& lab) {
    const Triple xyz = labToXyz(lab);
    // Before any reading the display is taken for an sRGB one. Lab refers to D50 and sRGB to D65,
    // hence the adaptation.
    if (_measurements.empty()) {
        const Triple rgb = xyzToSrgb(adaptation(whiteD50, whiteD65) * xyz);
        return wholeNumbers(1 / fullValue(YK_RGB) * rgb);
    }
    const Triple white = GreyTarget(completeParams(), display()).white();
    const Matrix3 toD50 = adaptation(white, whiteD50, YKChromaticAdaptation(params.adaptation));
    // Lab is relative to the white that the calibration aims at: divided by its luminance and
    // adapted, that white itself becomes 100, 0, 0. So a wanted Lab white leads to the target's
    // white, not to the brightest one of the display.
    const auto colourOf = [&](const Triple& shown) { return xyzToLab(toD50 * (1 / white[1] * shown)); };
    return wholeNumbers(display().driveFor(lab, colourOf, {0.5, 0.5, 0.5}));
}

double Object::reachableLuminance() {
    const auto chromaticity = params.whiteChromaticity();
    // A wanted chromaticity costs light, because some channels can't run at full drive; without
    // one the display's own white is the limit.
    return chromaticity ? brightestWhite(display(), *chromaticity)[1] : display().white()[1];
}

void Object::build() {
    const DisplayParams wanted = completeParams();
    // The parameters are noted last. If the build fails, either the former profile remains with
    // its own parameters or there is none, so `save` can't take an outdated one for current.
    _profile.emplace(CalibratedDisplay(display(), wanted), wanted, veil());
    _profileParams = wanted;
}

// What was changed since the profile was built counts as well.
void Object::save(const std::string& path, std::string_view cxf) {
    if (!_profile || _profileParams != completeParams())
        build();
    _profile->save(path, metadata.get(), cxf);
}

_YKDisplayProfileObject* YKDisplayProfileObjectRefCreate(YKProfileParamsRef params, RFStatus* error) {
    return guarded<Object*>(error, nullptr, [&] {
        require(params);
        auto object = Ref<Object>::adopt(new Object);
        object->use(*params);
        // The caller owns the object from here on and gives it back with
        // YKDisplayProfileObjectRefRelease.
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
    // Set before anything can fail, so that a null result comes with a count of 0.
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
        // This count is the function's own copy. Callers get one patch for each colour, in the
        // same order, and so know the number.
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
        require(object);
        // All pairs are converted before the object changes, so one bad colour leaves the former
        // readings untouched.
        object->add(readingsOf(targets, measurements, count));
    });
}

RFStatus YKDiplayProfileObjectAddFlareMeasurements(_YKDisplayProfileObject* object, _YKColor* const* measurements,
                                                   int count, double ambientLux) {
    return guardedStatus([&] {
        require(object && measurements && count > 0);
        std::vector<Triple> readings;
        // Converted in full first, as with the patches: a reading that is refused adds nothing.
        std::transform(measurements, measurements + count, std::back_inserter(readings), emissionOf);
        object->addVeil(readings, ambientLux);
    });
}

RFStatus YKDiplayProfileObjectBuildProfile(_YKDisplayProfileObject* object) {
    return guardedStatus([&] {
        require(object);
        // Builds anew even if nothing has changed; a later save then takes this profile unless
        // something changes in between.
        object->build();
    });
}

RFStatus YKDisplayProfileObjectSaveProfile(_YKDisplayProfileObject* object, _YKUniString* cxfText, _YKUniString* path) {
    return guardedStatus([&] {
        require(object && path);
        // Without a text an empty one goes on, and the profile gets no such part.
        object->save(path->utf8, cxfText ? std::string_view(cxfText->utf8) : "");
    });
}

void YKDisplayProfileObjectRefRelease(_YKDisplayProfileObject* object) {
    releaseHandle(object);
}
