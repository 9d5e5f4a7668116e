/*
 * Tests coordinates and colour spaces for the colour value classes and logs each refusal. The
 * coordinate checks look at the count first and then at the ranges, while the space checks are
 * handed a verdict and only report it. Nothing is changed or thrown: the caller gets a bool and
 * decides what to do. The source location travels along so that the log names the caller's line
 * instead of one in here.
 */
#include "colour/CoordinateChecks.h"

#include "colour/ColorToolsLogger.h"

namespace YKCT {

bool checkTriple(const char* className, const QVector<double>& coordinates,
                 const std::array<CoordinateRange, 3>& ranges, std::source_location place) {
    // Must come before the ranges, which read indexes 0 to 2.
    if (coordinates.size() != 3) {
        logError(
            QStringLiteral("%1: Expected 3 coordinates, got %2.").arg(QLatin1String(className)).arg(coordinates.size()),
            place);
        return false;
    }
    // Limits are inclusive, so 0 passes notNegative. NaN fails every range, even anyNumber,
    // because its comparisons are false.
    if (ranges[0].holds(coordinates[0]) && ranges[1].holds(coordinates[1]) && ranges[2].holds(coordinates[2]))
        return true;
    logError(QStringLiteral("%1: bad coordinate value(s) = (%2, %3, %4).")
                 .arg(QLatin1String(className))
                 .arg(coordinates[0])
                 .arg(coordinates[1])
                 .arg(coordinates[2]),
             place);
    return false;
}

// Both ranges start at 0 and the caller sets the upper ends: with a firstMax of 0.8, a first
// coordinate of 0.8 passes and 0.81 is refused.
bool checkChromaticity(const QVector<double>& coordinates, double firstMax, double secondMax,
                       std::source_location place) {
    if (coordinates.size() != 2) {
        logError(QStringLiteral("Expected 2 coordinates, got %1.").arg(coordinates.size()), place);
        return false;
    }
    if (CoordinateRange{0.0, firstMax}.holds(coordinates[0]) && CoordinateRange{0.0, secondMax}.holds(coordinates[1]))
        return true;
    logError(QStringLiteral("Bad coordinate value(s) = (%1, %2).").arg(coordinates[0]).arg(coordinates[1]), place);
    return false;
}

// Hands the verdict back unchanged, so that a caller can test, log and return in one statement.
bool checkSpace(bool accepted, const char* className, const char* spaceName, YKColorSpace found,
                std::source_location place) {
    if (!accepted) {
        logError(QStringLiteral("%1::checkColorSpace(): YKColorRef must be %2 (found colorspace=%3).")
                     .arg(QLatin1String(className), QLatin1String(spaceName))
                     .arg(found),
                 place);
    }
    return accepted;
}

bool checkChromaticitySpace(bool accepted, const char* spaceName, YKColorSpace found, std::source_location place) {
    if (!accepted) {
        logError(
            QStringLiteral("YKColorRef must be %1 (found colorspace=%2).").arg(QLatin1String(spaceName)).arg(found),
            place);
    }
    return accepted;
}

} // namespace YKCT
