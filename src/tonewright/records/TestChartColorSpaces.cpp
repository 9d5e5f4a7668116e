/*
 * Converts between the chart's colour spaces and the engine's through one array, whose order has
 * to follow the enum's numbers from 0; a space outside it gives 0 coordinates, YK_UNDEFINED or
 * Unset.
 */
#include "records/TestChartColorSpaces.h"

#include <algorithm>
#include <iterator>

namespace {

// By chart colour space.
constexpr YKColorSpace engineSpaces[] = {YK_RGB, YK_CMYK, YK_5COLOR, YK_6COLOR, YK_7COLOR, YK_8COLOR};

bool isKnown(TestChartColorSpace space) {
    return space >= 0 && space < int(std::size(engineSpaces));
}

} // namespace

int TestChartColorSpaces::getCoordinateCount(TestChartColorSpace space) {
    // RGB at 0 has 3 coordinates, CMYK at 1 has 4, eight colours at 5 have 8.
    return isKnown(space) ? space + 3 : 0;
}

YKColorSpace TestChartColorSpaces::convertToYKColorSpace(TestChartColorSpace space) {
    return isKnown(space) ? engineSpaces[space] : YKColorSpace(YK_UNDEFINED);
}

TestChartColorSpace TestChartColorSpaces::convertFromYKColorSpace(YKColorSpace space) {
    const auto found = std::find(std::begin(engineSpaces), std::end(engineSpaces), space);
    return found == std::end(engineSpaces) ? TestChartColorSpace_Unset
                                           : TestChartColorSpace(found - std::begin(engineSpaces));
}
