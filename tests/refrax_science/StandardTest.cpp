/*
 * Checks that YKCalTransform refuses input it cannot convert and leaves the output untouched, and
 * that convertStandard scales samples by the gain curve of the wanted direction, with the result
 * written over its input.
 */
#include "standard/GainCurve.h"

#include <gtest/gtest.h>

#include <vector>

TEST(CalibrationStandards, LeaveAloneWhatTheyCantConvert) {
    const std::vector<double> measured(36, 0.5);
    const struct {
        int count, from, to;
        bool converted;
    } cases[] = {{36, YK_CAL_OWDI, YK_CAL_OWDI, true},
                 {31, YK_CAL_YKGA, YK_CAL_YKGA, true},
                 {36, YK_CAL_OWDI, YK_CAL_YKGA, false},
                 {35, YK_CAL_OWDI, YK_CAL_OWDI, false},
                 {36, 3, 3, false},
                 {36, -1, -1, false}};
    for (const auto& [count, from, to, converted] : cases) {
        // The converted value would be 0.5, so a front of -1 shows that nothing was written.
        std::vector<double> output(36, -1);
        EXPECT_EQ(YKCalTransform(measured.data(), count, from, to, 0, output.data()) != 0, converted);
        EXPECT_EQ(output.front(), converted ? 0.5 : -1) << count << " samples from " << from << " to " << to;
    }
    EXPECT_EQ(YKCalTransform(nullptr, 36, 0, 0, 0, nullptr), 0);
}

TEST(CalibrationStandards, FollowTheirCurvesInPlace) {
    GainCurve there{YK_CAL_OWDI, YK_CAL_YKGA, {}}, back{YK_CAL_YKGA, YK_CAL_OWDI, {}};
    for (int i = 0; i < 36; ++i) {
        there.gains[i] = 1 + i / 64.0;
        back.gains[i] = 1 / there.gains[i];
    }
    const GainCurve curves[] = {there, back};
    for (const std::size_t count : {36, 31}) {
        std::vector<double> samples(count, 1);
        ASSERT_TRUE(convertStandard(curves, samples, YK_CAL_OWDI, YK_CAL_YKGA, samples.data()));
        // 36 samples begin with gains[0] = 1, but 31 begin two entries later, with gains[2] =
        // 1.03125.
        EXPECT_EQ(samples.front(), count == 36 ? 1 : 1 + 2 / 64.0) << "31 samples begin at 400 nm";
        ASSERT_TRUE(convertStandard(curves, samples, YK_CAL_YKGA, YK_CAL_OWDI, samples.data()));
        // Multiplying by a gain and then by its rounded reciprocal may miss 1 by a last digit.
        EXPECT_NEAR(samples.back(), 1, 1e-15);
    }
}
