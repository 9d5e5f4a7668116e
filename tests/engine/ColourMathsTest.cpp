/*
 * Checks the colour calculations of the engine wrapper against known values: differences between
 * colours, the temperature of whites and of spectra, and conversions through the application's
 * profiles. The functions are static, so no fixture is needed. Bad input gives false, 0, -1 or a
 * status text, depending on the function.
 */
#include "Fixtures.h"

#include "colour/LabColorValue.h"
#include "engine/RefraxSDKWrapper.h"

#include <refrax/colour.h>

namespace {

using Engine = RefraxSDKWrapper;
using Lab = QVector<double>;

} // namespace

TEST(ColourMaths, ComputesDifferences) {
    const Lab first{50, 2.6772, -79.7751}, second{50, 0, -82.7485}; // a published pair
    double difference = -1;
    ASSERT_TRUE(Engine::getDeltaE2000(first, second, 1, 1, 1, difference));
    EXPECT_NEAR(difference, 2.0425, 5e-5);
    ASSERT_TRUE(Engine::getDeltaEAB(first, second, difference));
    // The plain distance: the root of 2.6772² + 2.9734² is 4.0011.
    EXPECT_NEAR(difference, 4.0011, 5e-5);
    double weighted = 0;
    // The lightness differs by 10, and its weight of 2 halves that to 5.
    ASSERT_TRUE(Engine::getDeltaE94({50, 0, 0}, {60, 0, 0}, 2, 1, 1, weighted));
    EXPECT_NEAR(weighted, 5, 1e-9);
    ASSERT_TRUE(Engine::getDeltaECMC(first, first, 1, 1, weighted));
    EXPECT_EQ(weighted, 0);
    EXPECT_FALSE(Engine::getDeltaEAB({50, 0}, second, weighted));
}

TEST(ColourMaths, FindsTheTemperatureOfWhites) {
    const struct {
        double x, y, kelvin;
    } cases[] = {
        {0.3127, 0.3290, 6500}, {0.3457, 0.3585, 5000},     {0.4476, 0.4074, 2850},
        {0.2, 0.2, 0},          {0.24258, 0.23802, 100000},
    };
    // Up to 50000 the result must be exact, and beyond that it may be off by 2000. The point 0.2,
    // 0.2 is too far from the white lights to have a temperature and gives 0.
    for (const auto& [x, y, kelvin] : cases)
        EXPECT_NEAR(Engine::pxy2Kelvin(x, y), kelvin, kelvin > 50000 ? 2000 : 0) << x;
}

TEST(ColourMaths, NamesTheStatusOfLight) {
    QString status;
    EXPECT_EQ(Engine::getColorTempFromSpectralEmissive({}, status), -1.0);
    EXPECT_EQ(status, "RF_BAD_PARAMETER");
    const QList<double> equalEnergy = QVector<double>(36, 0.01).toList();
    EXPECT_NEAR(Engine::getColorTempFromSpectralEmissive(equalEnergy, status), 5455, 30);
    EXPECT_EQ(status, "RF_SUCCESS");
    EXPECT_GT(Engine::getLUXFromSpectral(equalEnergy, status), 0);
    // Leaving out the first 5 of 36 values leaves 31, a length that is refused.
    EXPECT_EQ(Engine::getLUXFromSpectral(equalEnergy.mid(5), status), 0); // as some documents hold it
    EXPECT_EQ(status, "RF_BAD_PARAMETER");
    EXPECT_EQ(Engine::statusCodeToQString(126), "Unknown Error");
    EXPECT_EQ(Engine::statusCodeToQString(-1), "Unknown Error");
    EXPECT_EQ(Engine::getColorSpaceName(YK_LAB), "L*a*b*");
    EXPECT_EQ(Engine::getColorSpaceName(11), "-Unknown-");
}

TEST(ColourMaths, SeesColoursThroughTheApplicationsProfiles) {
    const QColor red = Engine::convertLab2RGB(54.29, 80.81, 69.89);
    EXPECT_GE(red.red(), 254);
    EXPECT_LE(red.green(), 1);

    YKCT::LabColorValue lab;
    // The way back: full red gives about the lightness and a* from which red was computed above.
    ASSERT_TRUE(Engine::convertTargetColorToEstimatedLab({255, 0, 0}, lab));
    EXPECT_NEAR(lab.L(), 54.29, 0.3);
    EXPECT_NEAR(lab.a(), 80.81, 0.5);

    LogFile log;
    // Two values are no RGB colour. They are refused without a line in the log.
    EXPECT_FALSE(Engine::convertTargetColorToEstimatedLab({1, 2}, lab));
    EXPECT_TRUE(log.takeLines().isEmpty());
}
