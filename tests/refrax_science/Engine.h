/*
 * Wraps the engine's C calls for the tests: colours and strings are made as handles that release
 * them, and coordinates come back as vectors that expectNear compares.
 */
#pragma once

#include "science/Definition.h"

#include <refrax/refrax.h>

#include <gtest/gtest.h>

// Handles that release themselves.
inline Ref<_YKUniString> text(const char* utf8) {
    return Ref<_YKUniString>::adopt(YKUniStringCreate(utf8));
}

inline Ref<_YKColor> colour(int space, const std::vector<double>& coordinates) {
    RFStatus status = -1;
    auto colour = Ref<_YKColor>::adopt(YKColorCreate(coordinates.data(), int(coordinates.size()), space, 0, &status));
    EXPECT_EQ(status, YK_OK);
    return colour;
}

// The first colour of an engine-made array.
inline Ref<_YKColor> firstOf(_YKColor** colours) {
    // The handle is taken before the array is released, or the colour could go with it.
    const auto first = colours ? Ref<_YKColor>::share(colours[0]) : Ref<_YKColor>();
    YKReleaseChart(colours, 1);
    return first;
}

inline std::vector<double> coordinates(const Ref<_YKColor>& colour) {
    // A failed conversion yields an empty vector, so expectNear reports a size mismatch and no
    // null colour is read.
    if (!colour)
        return {};
    std::vector<double> values(YKColorGetNumberOfCoordinates(colour.get()));
    YKColorGetCoordinates(colour.get(), values.data());
    return values;
}

inline void expectNear(const std::vector<double>& actual, const std::vector<double>& expected, double tolerance) {
    ASSERT_EQ(actual.size(), expected.size());
    for (std::size_t i = 0; i < actual.size(); ++i)
        EXPECT_NEAR(actual[i], expected[i], tolerance) << "coordinate " << i;
}
