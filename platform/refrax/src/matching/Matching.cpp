// A monitor being matched to a colour space: what was measured on its bare panel, and the tables that follow.

#include "core/Guard.h"
#include "display/DisplayFit.h"
#include "display/PatchSets.h"
#include "matching/MonitorTables.h"

#include <optional>

// Hands out two rounds of patches, takes readings and builds tables from them; the full order is
// nextPatches, use, nextPatches, use, build, tables. The params are shared with the caller, so
// changes to them count at the next build, and build writes measured values back into them.
struct _YKDisplayMatchingObject : Handle<_YKDisplayMatchingObject> {
    explicit _YKDisplayMatchingObject(_YKDisplayMatchingParams* params)
        : _params(Ref<_YKDisplayMatchingParams>::share(params)) {}

    std::vector<Triple> nextPatches();
    void use(DisplayReadings readings);
    void build();
    const MonitorTables& tables() const; // status 47 before a build has succeeded

private:
    std::vector<Triple> wantedGreys() const;

    Ref<_YKDisplayMatchingParams> _params;
    int _rounds = 0; // of patches handed out
    DisplayReadings _readings;
    std::optional<MonitorTables> _tables;
};

using Object = _YKDisplayMatchingObject;

// An empty list means that no patches are left. The round counts as soon as it is asked for, so a
// second call without readings ends the sequence as well.
std::vector<Triple> Object::nextPatches() {
    constexpr int rampSteps = 11;
    const int round = _rounds++;
    if (round == 0)
        return firstPatches(rampSteps);
    return round == 1 && !_readings.empty() ? wantedGreys() : std::vector<Triple>();
}

// As the readings so far would have them; closer together next to white, where a panel may clip.
std::vector<Triple> Object::wantedGreys() const {
    // The first patches are all measured again, so readings that tell nothing are no reason to give up yet.
    std::optional<MonitorTables> tables;
    // The status of a failed fit is dropped on purpose: tables stays empty then, and the greys go
    // out as they are instead of as drive values.
    guardedStatus([&] { tables.emplace(fitDisplay(_readings), _params->aims); });
    std::vector<Triple> patches;
    for (const double value : {0.04, 0.08, 0.16, 0.26, 0.36, 0.46, 0.56, 0.66, 0.76, 0.86, 0.93, 0.97, 1.0}) {
        const Triple grey{value, value, value};
        patches.push_back(wholeNumbers(tables ? tables->drive(grey) : grey));
    }
    return patches;
}

// Replaces the earlier readings instead of adding to them. The tables go too, as they belong to
// the old ones, so tables() fails until the next build.
void Object::use(DisplayReadings readings) {
    _readings = std::move(readings);
    _tables.reset();
}

void Object::build() {
    // Comes first, so that a build that fails leaves no tables from an earlier one.
    _tables.reset();
    require(!_readings.empty(), YK_NOT_INITIALISED);
    const DisplayModel panel = fitDisplay(_readings);
    MatchingAims& aims = _params->aims;
    _tables.emplace(panel, aims);

    // What is native is known now.
    const std::array<double, 9> lights = panel.primaries().m;
    // A primary is a column of the matrix: green takes elements 1, 4 and 7. The native flags stay
    // on, so another build takes these values from its own fit again.
    for (int channel = 0; aims.nativePrimaries && channel < 3; ++channel)
        aims.primaries[channel] = xyzToChromaticity({lights[channel], lights[3 + channel], lights[6 + channel]});
    if (aims.nativeWhite)
        aims.white = xyzToChromaticity(panel.white());
}

const MonitorTables& Object::tables() const {
    require(_tables.has_value(), YK_NOT_INITIALISED);
    return *_tables;
}

namespace {

RFStatus copyTable(Object* object, MonitorTable MonitorTables::* which, const std::array<double*, 3>& channels,
                   int count) {
    return guardedStatus([&] {
        require(object && channels[0] && channels[1] && channels[2] && count > 1);
        // Fetched before anything is written: without a build, the caller's arrays stay untouched.
        const MonitorTable& table = object->tables().*which;
        for (int i = 0; i < count; ++i) {
            // Samples run evenly from 0 to 1 with both ends: a count of 5 gives 0, 0.25, 0.5, 0.75
            // and 1. A count of 1 would divide by 0, hence the check above.
            const double input = double(i) / (count - 1);
            const Triple entry = table({input, input, input});
            for (int channel = 0; channel < 3; ++channel)
                channels[channel][i] = entry[channel];
        }
    });
}

} // namespace

Object* YKDisplayMatchingObjectRefCreate(_YKDisplayMatchingParams* params, RFStatus* status) {
    return guarded<Object*>(status, nullptr, [&] {
        require(params);
        return new Object(params);
    });
}

_YKColor** YKDisplayMatchingObjectGetNextTarget(Object* object, int* count, RFStatus* status) {
    // Cleared ahead of the checks, so that a call with a null object still leaves a count of 0.
    if (count)
        *count = 0;
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(object && count);
        return toPatchArray(object->nextPatches(), count);
    });
}

RFStatus YKDisplayMatchingObjectSetPatches(Object* object, _YKColor* const* targets, _YKColor* const* measurements,
                                           int count) {
    return guardedStatus([&] {
        require(object);
        // The readings are made before use is called; if that fails, the former readings and
        // tables remain.
        object->use(readingsOf(targets, measurements, count));
    });
}

RFStatus YKDisplayMatchingObjectBuildMatchingTransforms(Object* object) {
    return guardedStatus([&] {
        require(object);
        object->build();
    });
}

RFStatus YKDisplayMatchingGetPreLuts(Object* object, double* red, double* green, double* blue, int count) {
    return copyTable(object, &MonitorTables::pre, {red, green, blue}, count);
}

RFStatus YKDisplayMatchingGetPostLuts(Object* object, double* red, double* green, double* blue, int count) {
    return copyTable(object, &MonitorTables::post, {red, green, blue}, count);
}

RFStatus YKDisplayMatchingGetMatrix(Object* object, double matrix[9]) {
    return guardedStatus([&] {
        require(object && matrix);
        std::ranges::copy(object->tables().matrix.m, matrix);
    });
}

void YKDisplayMatchingObjectRefRelease(Object* object) {
    releaseHandle(object);
}
