/*
 * Holds the table of ink curves and translates both ways between a choice and its points. The
 * order of the table must match the values of InkCurveType, since of() uses the type as an index
 * and getInkCurveType() answers the index it found.
 */
#include "engine/InkCurves.h"

#include "engine/RefraxSDKWrapper.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double lightFirst[] = {0, 0, 1, 1};
constexpr double mediumFirst[] = {0, 1, 1};
constexpr double heavyFirst[] = {0.5, 1, 1};
constexpr double maxFirst[] = {1, 1};
constexpr double lightMinusSecond[] = {0, 24, 64, 100};
constexpr double lightSecond[] = {0, 11, 56, 100};
constexpr double mediumSecond[] = {0, 56, 100};
constexpr double maxSecond[] = {0, 100};

constexpr InkCurve curves[] = {
    {lightFirst, lightMinusSecond}, {lightFirst, lightSecond}, {mediumFirst, mediumSecond},
    {heavyFirst, mediumSecond},     {maxFirst, maxSecond},
};

bool near(std::span<const double> curve, const double* points, double tolerance) {
    return std::equal(curve.begin(), curve.end(), points,
                      [=](double a, double b) { return std::abs(a - b) < tolerance; });
}

} // namespace

const InkCurve& InkCurve::of(InkCurveType type) {
    return curves[type >= InkCurveType_LightMinus && type <= InkCurveType_Max ? type : InkCurveType_Medium];
}

int RefraxSDKWrapper::getInkCurveType(const double* first, const double* second, int count) {
    // Curves of three points differ in their first values, all others in their second ones.
    const auto matches = [=](const InkCurve& curve) {
        // The size is compared first, because near() reads as many points as the table's curve
        // has. Three points with the first values 0.5, 1, 1 miss mediumFirst by 0.5 and give index
        // 3.
        return int(curve.first.size()) == count &&
               (count == 3 ? near(curve.first, first, 0.0001) : near(curve.second, second, 0.01));
    };
    const auto curve = std::find_if(std::begin(curves), std::end(curves), matches);
    return curve == std::end(curves) ? -1 : int(curve - std::begin(curves));
}
