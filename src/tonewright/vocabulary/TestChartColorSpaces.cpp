/*
 * Maps chart colour spaces to their names, their number of device coordinates and the colour
 * engine's codes. The numbers of the enum run from 0 without gaps, and both the engine array and
 * the coordinate count rely on that. A new space therefore has to be added at the same place in
 * the enum and in the array, and in both name maps.
 */
#include "vocabulary/TestChartColorSpaces.h"

#include <QObject>

#include <algorithm>
#include <iterator>

namespace {

// By chart colour space.
constexpr YKColorSpace engineSpaces[] = {YK_RGB, YK_CMYK, YK_5COLOR, YK_6COLOR, YK_7COLOR, YK_8COLOR};

// Guards the array access below: TestChartColorSpace_Unset is -1 and fails the first test, and a
// number of 6 or more fails the second.
bool isKnown(TestChartColorSpace space) {
    return space >= 0 && space < int(std::size(engineSpaces));
}

} // namespace

// Unlike the printer names below, these are not translated, so documents hold the same text in
// every language.
const QMap<TestChartColorSpace, QString>& TestChartColorSpaces::colorSpaces() {
    static const QMap<TestChartColorSpace, QString> names{
        {TestChartColorSpace_Unset, "Please select..."},
        {TestChartColorSpace_RGB, "RGB"},
        {TestChartColorSpace_CMYK, "CMYK"},
        {TestChartColorSpace_CMYKPlus1, "CMYK + 1"},
        {TestChartColorSpace_CMYKPlus2, "CMYK + 2"},
        {TestChartColorSpace_CMYKPlus3, "CMYK + 3"},
        {TestChartColorSpace_CMYKPlus4, "CMYK + 4"},
    };
    return names;
}

QMap<TestChartColorSpace, QString> TestChartColorSpaces::getColorSpaceStrings() {
    static const QMap<TestChartColorSpace, QString> names{
        {TestChartColorSpace_RGB, QObject::tr("RGB Printer")},
        {TestChartColorSpace_CMYK, QObject::tr("CMYK Printer")},
        {TestChartColorSpace_CMYKPlus1, QObject::tr("CMYK+1 Printer")},
        {TestChartColorSpace_CMYKPlus2, QObject::tr("CMYK+2 Printer")},
        {TestChartColorSpace_CMYKPlus3, QObject::tr("CMYK+3 Printer")},
        {TestChartColorSpace_CMYKPlus4, QObject::tr("CMYK+4 Printer")},
    };
    return names;
}

// Each step in the enum adds one ink: RGB is 0 and gives 3, CMYK is 1 and gives 4, CMYKPlus4 is 5
// and gives 8.
int TestChartColorSpaces::getCoordinateCount(TestChartColorSpace space) {
    return isKnown(space) ? space + 3 : 0;
}

YKColorSpace TestChartColorSpaces::convertToYKColorSpace(TestChartColorSpace space) {
    return isKnown(space) ? engineSpaces[space] : YKColorSpace(YK_UNDEFINED);
}

// Undoes convertToYKColorSpace(): YK_6COLOR stands at index 3, which is
// TestChartColorSpace_CMYKPlus2. A code outside the array becomes Unset.
TestChartColorSpace TestChartColorSpaces::convertFromYKColorSpace(YKColorSpace space) {
    const auto found = std::find(std::begin(engineSpaces), std::end(engineSpaces), space);
    return found == std::end(engineSpaces) ? TestChartColorSpace_Unset
                                           : TestChartColorSpace(found - std::begin(engineSpaces));
}
