#pragma once

#include <refrax/types.h>

#include <QVector>

#include <array>
#include <limits>
#include <source_location>

// The checks that the colour values share. Each logs what it refuses, in the words of the value's class.
namespace YKCT {

struct CoordinateRange {
    double min = -std::numeric_limits<double>::infinity();
    double max = std::numeric_limits<double>::infinity();
    bool holds(double value) const { return value >= min && value <= max; }
};

inline constexpr CoordinateRange anyNumber{};
inline constexpr CoordinateRange notNegative{0.0};

bool checkTriple(const char* className, const QVector<double>& coordinates,
                 const std::array<CoordinateRange, 3>& ranges,
                 std::source_location place = std::source_location::current());
bool checkChromaticity(const QVector<double>& coordinates, double firstMax, double secondMax,
                       std::source_location place = std::source_location::current());
// The space's name is the one used in the message.
bool checkSpace(bool accepted, const char* className, const char* spaceName, YKColorSpace found,
                std::source_location place = std::source_location::current());
bool checkChromaticitySpace(bool accepted, const char* spaceName, YKColorSpace found,
                            std::source_location place = std::source_location::current());

} // namespace YKCT
