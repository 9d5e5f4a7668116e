/*
 * Builds, reads back and evaluates the values that divide a print among its inks: the ink limit,
 * the black curve and the curves of a further ink. A create function gathers a plain struct,
 * newHandle checks it and seals it in a handle, and the getters of fields and curves read that
 * constant value through valueOf, pointCount and copyPoints. Black curves come from the caller or
 * from setPresetCurve. Interpolation needs no handle: it runs a MonotoneCurve through whatever
 * points it is given.
 */
#include "params/Separation.h"

#include "core/Guard.h"

#include <cmath>

namespace {

constexpr int customCurve = 8;

// The share of black grows with this power of the darkness, by type from Light- to Max.
constexpr std::array presetExponents{3.6, 2.8, 2.2, 1.7, 1.3, 1.0, 0.75, 0.5};

template<class Handle, class Value>
Handle* newHandle(Value value) {
    // The value is const once it is in its handle, so this is the one place where ranges and
    // matching curve lengths are checked.
    require(makesSense(value));
    return new Handle(std::move(value));
}

template<class Handle, class Result, class Value>
Result valueOf(const Handle* handle, Result Value::* field, RFStatus* status) {
    return guarded(status, Result(), [&] {
        require(handle);
        return handle->value.*field;
    });
}

// One count answers for both curves of a handle, because fitsTogether refuses curves of different
// lengths.
template<class Handle, class Value>
int pointCount(const Handle* handle, std::vector<double> Value::* curve, RFStatus* status) {
    return guarded(status, 0, [&] {
        require(handle);
        return int((handle->value.*curve).size());
    });
}

// The caller provides the room: each array must hold as many numbers as pointCount reports, since
// no size is passed in.
template<class Handle, class Value>
void copyPoints(const Handle* handle, std::vector<double> Value::* first, double* firstOut,
                std::vector<double> Value::* second, double* secondOut, RFStatus* status) {
    guarded(status, [&] {
        require(handle && firstOut && secondOut);
        std::ranges::copy(handle->value.*first, firstOut);
        std::ranges::copy(handle->value.*second, secondOut);
    });
}

std::vector<double> numbers(const double* array, int count) {
    // A count of 0 gives an empty vector, but the array must not be null even then.
    require(array && count >= 0);
    return {array, array + count};
}

} // namespace

// --- Curves

void setPresetCurve(BlackGeneration& black, double blackStart, double maximumBlack) {
    // The table has entries for types 0 to 7. Type 8 passes the range check of BlackGeneration but
    // would read past the end here.
    require(black.curveType >= 0 && black.curveType < int(presetExponents.size()));
    require(percent.allows(blackStart) && percent.allows(maximumBlack));
    const double exponent = presetExponents[black.curveType];
    black.L = {0, blackStart};
    black.K = {0, 0};
    // Four points follow the two at zero black, six in all. With a start of 20, a maximum of 90
    // and type 3 (exponent 1.7), the half way point gets L = 20 + 0.5 * 80 = 60 and K = 90 *
    // 0.5^1.7, about 27.7.
    for (const double way : {0.25, 0.5, 0.75, 1.0}) {
        black.L.push_back(blackStart + way * (100 - blackStart));
        black.K.push_back(maximumBlack * std::pow(way, exponent));
    }
}

// Slopes after Fritsch and Butland: the harmonic mean of both sides, flat at a turning point.
MonotoneCurve::MonotoneCurve(std::span<const double> x, std::span<const double> y) {
    require(!x.empty() && x.size() == y.size());
    for (std::size_t i = 0; i < x.size(); ++i)
        points.push_back({x[i], y[i], 0});
    // The sort must be stable: among points with equal x the order given by the caller decides
    // which of them survives the next step.
    std::ranges::stable_sort(points, {}, &Point::x);
    // Where two points stand above each other the curve jumps to the later one.
    const auto last = std::unique(points.rbegin(), points.rend(), [](auto& a, auto& b) { return a.x == b.x; });
    // Run backwards, unique keeps the last of equal points and packs the survivors at the back, so
    // the leftovers to erase are in front. Of (0, 0), (50, 20), (50, 80) the points (0, 0) and
    // (50, 80) remain. From here on x rises strictly, which the divisions by a width rely on.
    points.erase(points.begin(), last.base());

    double before = 0;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const double after = (points[i + 1].y - points[i].y) / (points[i + 1].x - points[i].x);
        // Slopes of 1 and 3 on the two sides give 2 * 1 * 3 / 4 = 1.5. The test for a positive
        // product also keeps out sums of zero, as from 2 and -2 or two flat pieces.
        points[i].slope = i == 0 ? after : before * after > 0 ? 2 * before * after / (before + after) : 0;
        before = after;
    }
    // The last point takes the slope of the last piece, or 0 if it is the only point.
    points.back().slope = before;
}

double MonotoneCurve::operator()(double x) const {
    // Finds the first point beyond x, so an x that hits a point starts the piece to its right and
    // returns exactly that point's height.
    const auto next = std::ranges::upper_bound(points, x, {}, &Point::x);
    if (next == points.begin())
        return next->y;
    const Point& from = *std::prev(next);
    if (next == points.end())
        return from.y;
    // A cubic Hermite piece. Through (0, 0), (10, 10), (20, 40) the first two slopes are 1 and
    // 1.5, so x = 5 gives 5 + 10 * 0.25 * (0.5 - 0.75) = 4.375.
    const double width = next->x - from.x, t = (x - from.x) / width, s = 1 - t;
    return s * s * (1 + 2 * t) * from.y + t * t * (3 - 2 * t) * next->y +
           width * t * s * (s * from.slope - t * next->slope);
}

// --- Ink limit

_YKInkLimit* YKInkLimitCreate(int colorSpace, double percent, RFStatus* status) {
    return guarded<_YKInkLimit*>(status, nullptr,
                                 [&] { return newHandle<_YKInkLimit>(InkLimit{colorSpace, percent}); });
}

double YKInkLimitGetInkValue(_YKInkLimit* limit, RFStatus* status) {
    return valueOf(limit, &InkLimit::ink, status);
}

void YKInkLimitRelease(_YKInkLimit* limit) {
    releaseHandle(limit);
}

// --- Black generation

_YKBlackGeneration* YKBlackGenerationCreate(bool useMaximumBlack, bool intelligentBlack, double width, const double* K,
                                            const double* L, int count, int curveType, RFStatus* status) {
    return guarded<_YKBlackGeneration*>(status, nullptr, [&] {
        BlackGeneration black{useMaximumBlack, intelligentBlack, width, {}, {}, {}};
        // A type of -1 asks for the default type. Other values are stored as they are and checked
        // later, also when the caller brings its own points.
        black.curveType = curveType == -1 ? BlackGeneration().curveType : curveType;
        if (count > 0) {
            black.K = numbers(K, count);
            black.L = numbers(L, count);
        } else {
            // Without points the type must be a preset, and its curve runs over the whole range of
            // darkness up to full black.
            setPresetCurve(black, 0, 100);
        }
        return newHandle<_YKBlackGeneration>(std::move(black));
    });
}

// Curves are all there is: black under colour removal, never the automatic kinds.
int YKBlackGenerationGetBlackType(_YKBlackGeneration* black, RFStatus* status) {
    return answer(status, black ? YK_OK : YK_BAD_PARAMETER, 0);
}

bool YKBlackGenerationGetUseMaximumBlack(_YKBlackGeneration* black, RFStatus* status) {
    return valueOf(black, &BlackGeneration::useMaximumBlack, status);
}

bool YKBlackGenerationGetIsIntelligentBlackEnabled(_YKBlackGeneration* black, RFStatus* status) {
    return valueOf(black, &BlackGeneration::intelligentBlack, status);
}

double YKBlackGenerationGetBlackWidth(_YKBlackGeneration* black, RFStatus* status) {
    return valueOf(black, &BlackGeneration::width, status);
}

int YKBlackGenerationGetCurveType(_YKBlackGeneration* black, RFStatus* status) {
    return valueOf(black, &BlackGeneration::curveType, status);
}

int YKBlackGenerationGetCurveNumberOfPoints(_YKBlackGeneration* black, RFStatus* status) {
    return pointCount(black, &BlackGeneration::K, status);
}

void YKBlackGenerationGetCurvePoints(_YKBlackGeneration* black, double* K, double* L, RFStatus* status) {
    copyPoints(black, &BlackGeneration::K, K, &BlackGeneration::L, L, status);
}

void YKBlackGenerationRelease(_YKBlackGeneration* black) {
    releaseHandle(black);
}

RFStatus YKBlackGenerationGetPresetBlackCurve(double blackStart, double maximumBlack, int curveType, const double** K,
                                              const double** L, int* count) {
    return guardedStatus([&] {
        // The outputs are cleared before the type and the percentages are checked, so a refused
        // call leaves null pointers and a count of 0.
        require(K && L && count);
        *K = *L = nullptr;
        *count = 0;
        // The caller gets pointers into this buffer and must not free them. They hold until the
        // same thread calls again or ends, so a curve that is needed longer has to be copied.
        thread_local BlackGeneration preset;
        preset.curveType = curveType;
        // Here -1 does not stand for the default type as it does in YKBlackGenerationCreate; it is
        // refused.
        setPresetCurve(preset, blackStart, maximumBlack);
        *K = preset.K.data();
        *L = preset.L.data();
        *count = int(preset.K.size());
    });
}

void YKBlackGenerationGetCurveInterpolation(const double* K, const double* L, int count, const double* askedL,
                                            double* resultK, int askedCount, RFStatus* status) {
    guarded(status, [&] {
        // Darkness is the x axis, hence L before K. At least one point is needed, and they may
        // come in any order.
        const MonotoneCurve curve(numbers(L, count), numbers(K, count));
        require(resultK);
        // The asked values are copied first, so resultK may be the same array as askedL.
        std::ranges::transform(numbers(askedL, askedCount), resultK, curve);
    });
}

// --- Further inks

_YKInkGeneration* YKInkGenerationCreate(double neutralAmount, double hueLikeness, bool preserveGamut,
                                        const double* first, const double* second, int count, RFStatus* status) {
    return guarded<_YKInkGeneration*>(status, nullptr, [&] {
        // There is no preset to fall back on: both arrays must be given, though a count of 0 makes
        // empty curves.
        return newHandle<_YKInkGeneration>(
            InkGeneration{neutralAmount, hueLikeness, preserveGamut, numbers(first, count), numbers(second, count)});
    });
}

double YKInkGenerationGetNeutralAmount(_YKInkGeneration* generation, RFStatus* status) {
    return valueOf(generation, &InkGeneration::neutralAmount, status);
}

double YKInkGenerationGetHueLikeness(_YKInkGeneration* generation, RFStatus* status) {
    return valueOf(generation, &InkGeneration::hueLikeness, status);
}

bool YKInkGenerationGetPreserveGamut(_YKInkGeneration* generation, RFStatus* status) {
    return valueOf(generation, &InkGeneration::preserveGamut, status);
}

int YKInkGenerationGetCurveNumberOfPoints(_YKInkGeneration* generation, RFStatus* status) {
    return pointCount(generation, &InkGeneration::first, status);
}

void YKInkGenerationGetCurvePoints(_YKInkGeneration* generation, double* first, double* second, RFStatus* status) {
    copyPoints(generation, &InkGeneration::first, first, &InkGeneration::second, second, status);
}

void YKInkGenerationRelease(_YKInkGeneration* generation) {
    releaseHandle(generation);
}
