/*
 * Checks the colour conversions against tabulated and hand-worked numbers. Reference values come
 * from CSV tables by column name, and monitorOf turns a row of primaries into a complete monitor
 * description for the matrix checks. Several tests feed the result of one conversion into the
 * next, so an early error also shows in later expectations.
 */
#include "refrax_science/Csv.h"

#include <monbridge/colourmaths.h>

#include <gmock/gmock.h>

#include <cmath>

using namespace testing;

namespace {

// Throws for a name that is not in the table, so a misspelt illuminant fails its test instead of
// comparing with nothing.
CsvRow whitePoint(const std::string& name) {
    for (const CsvRow& row : readCsv("white_points.csv"))
        if (row.text("illuminant") == name)
            return row;
    throw std::runtime_error(name);
}

auto near(const std::vector<double>& expected, double tolerance) {
    return Pointwise(DoubleNear(tolerance), expected);
}

dMonitorColors monitorOf(const CsvRow& space) {
    dMonitorColors monitor{};
    monitor.red = {0, space["x_r"], space["y_r"], 0};
    monitor.green = {0, space["x_g"], space["y_g"], 0};
    monitor.blue = {0, space["x_b"], space["y_b"], 0};
    monitor.white = {120, space["x_w"], space["y_w"], 0};
    // The inner call has to come first, since its result is what the matrix is worked out from.
    FindControlXYZ2ControlMatrix(FindMonitorXYZFromDefaults(&monitor));
    return monitor;
}

} // namespace

TEST(ColourMaths, IlluminantsHaveTheirPublishedWhitesAndTemperatures) {
    for (const char* name : {"A", "D50", "D65", "F11"}) {
        SCOPED_TRACE(name);
        std::vector<double> spectrum;
        for (const CsvRow& row : readCsv("illuminants_5nm.csv"))
            spectrum.push_back(row[name]);
        double XYZ[3];
        dYxy white;
        // Gets a bare pointer and no length, so the table must have as many rows as the function
        // reads.
        Spec5_2XYZ(spectrum.data(), XYZ);
        XYZ2Yxy(XYZ, &white);
        const CsvRow published = whitePoint(name);
        EXPECT_NEAR(white.x, published["x_2"], 1e-4);
        EXPECT_NEAR(white.y, published["y_2"], 1e-4);
        EXPECT_NEAR(Pxy2Kelvin(white.x, white.y), published["cct_K"], 6);
    }
}

TEST(ColourMaths, DaylightAndIsotherms) {
    double x = 0, y = 0;
    for (const char* name : {"D50", "D55", "D65", "D75"}) {
        const CsvRow published = whitePoint(name);
        ASSERT_EQ(Kelvin2xy(published["cct_K"], &x, &y), 0);
        EXPECT_NEAR(x, published["x_2"], 2e-4) << name;
        EXPECT_NEAR(y, published["y_2"], 2e-4) << name;
    }
    EXPECT_EQ(Kelvin2xy(3999, &x, &y), -1);
    EXPECT_EQ(Kelvin2xy(25000, &x, &y), -1);

    for (const CsvRow& line : readCsv("robertson_isotherms.csv")) {
        // At 0 mired the expected temperature below would be a division by zero.
        if (line["mired"] == 0 || line["mired"] == 600)
            continue;
        // Steps off the tabulated point along its own isotherm, 0.002 in u and slope times that in
        // v, so the temperature must stay the same. The sum converts u, v to x, y.
        const double u = line["u"] + 0.002, v = line["v"] + 0.002 * line["slope"], sum = 2 * u - 8 * v + 4;
        // A line of slope 10 or more would move v by at least 0.02.
        if (std::abs(line["slope"]) < 10) {
            // 100 mired stand for 10000 K. The tolerance leaves room for a result rounded to tens.
            EXPECT_NEAR(Pxy2Kelvin(3 * u / sum, 2 * v / sum), 1e6 / line["mired"], 5.001);
        }
    }
    EXPECT_EQ(Pxy2Kelvin(0.3127, 0.3290), 6500);
    EXPECT_EQ(Pxy2Kelvin(0.7, 0.3), 0);
}

TEST(ColourMaths, LabThereAndBackAndItsDifferences) {
    const double first[] = {50, 20, -30}, second[] = {62, 23, -26};
    double XYZ[3], Lab[3], LHC[3], again[3];
    dYxy white, one, other;
    XYZ2Yxy(d65XYZ, &white);
    XYZ2Yxy(LAB2XYZ(second, XYZ, d65XYZ), &other);
    // Comes after the second colour because XYZ is shared and must still hold the first one when
    // again is compared with it.
    XYZ2Yxy(LAB2XYZ(first, XYZ, d65XYZ), &one);
    // ((50 + 16) / 116) cubed is 0.184187.
    EXPECT_NEAR(one.Y, 0.184187, 1e-6);
    Yxy2LAB(&one, &white, Lab);
    EXPECT_THAT(Lab, near({50, 20, -30}, 1e-9));
    LHC2XYZ(CalcLHC(first, LHC), again, d65XYZ);
    EXPECT_THAT(again, near({XYZ, XYZ + 3}, 1e-12));
    // The colours differ by 12, 3 and 4: the root of 144 + 9 + 16 is 13, and without lightness the
    // root of 9 + 16 is 5.
    EXPECT_NEAR(CalcDeltaE(&one, &other, &white), 13, 1e-9);
    EXPECT_NEAR(CalcDeltaC(&one, &other, &white), 5, 1e-9);
    white.Y = 0;
    Yxy2LAB(&one, &white, Lab);
    EXPECT_THAT(Lab, Each(-1));

    const double red[] = {70, 90, 70};
    double RGB[3];
    // This red lies outside sRGB, so the plain matrix result exceeds 1 and Lab2sRGB must clip it.
    EXPECT_GT(XYZ2RGBNoScale(LAB2XYZ(red, XYZ, d65XYZ), RGB)[0], 1);
    Lab2sRGB(red, RGB);
    EXPECT_EQ(RGB[0], 1);
}

TEST(ColourMaths, PrimariesGiveTheMatricesAndIccNumbers) {
    const auto spaces = readCsv("rgb_spaces.csv");
    const dMonitorColors sRGB = monitorOf(spaces.front());
    EXPECT_THAT(sRGB.xyzToControl, near({dXYZ2sRGBMatrix, dXYZ2sRGBMatrix + 9}, 1e-4));
    EXPECT_THAT(sRGB.sumXYZ, near({d65XYZ, d65XYZ + 3}, 1e-8));

    std::int32_t X, Y, Z;
    ICCCalcMediaWhiteXYZ(&X, &Y, &Z, &sRGB);
    EXPECT_THAT((std::array{X, Y, Z}), ElementsAre(62289, 65536, 71372));
    MakeICCXYZRelativeFromYxy(&X, &Y, &Z, {120, 0.3127, 0.3290, 0}, 120);
    // The ICC profile white 0.9642, 1, 0.8249 in units of 1/65536.
    EXPECT_THAT((std::array<double, 3>{double(X), double(Y), double(Z)}), near({0xF6D6, 0x10000, 0xD32D}, 1));

    double untouched = 7;
    // Three columns do not fit one row, so the output must stay as it was.
    EXPECT_EQ(MatMult(d65XYZ, 1, 3, d65XYZ, 1, 3, &untouched), -1);
    EXPECT_EQ(untouched, 7);
}

TEST(ColourMaths, BytesAndSensor) {
    unsigned char bytes[] = {1, 2, 3, 4, 5};
    SwapShortWords(bytes, 5);
    EXPECT_THAT(bytes, ElementsAre(2, 1, 4, 3, 5));
    SwapLongWords(bytes, 5);
    // Works on the bytes as the short swap left them; the odd fifth byte stays in both.
    EXPECT_THAT(bytes, ElementsAre(3, 4, 1, 2, 5));
    // The swapped bytes give 0xFF01, which is -255 as a signed short. This expects a little-endian
    // machine.
    EXPECT_EQ(sToBigEndian(0x01FF), -255);
    EXPECT_EQ(lToBigEndian(0x01020304), 0x04030201);
    EXPECT_THAT((std::array{MakeMod4(0), MakeMod4(1), MakeMod4(5), MakeMod4(8)}), ElementsAre(0, 4, 8, 8));

    double RGB[3];
    Spec5_2ChromaRGB(std::vector(spectrum5Samples, 1.0).data(), RGB);
    EXPECT_THAT(RGB, near({786.864117511, 617.153280846, 463.469987427}, 1e-6));
}
