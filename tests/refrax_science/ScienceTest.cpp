/*
 * Checks the engine's colour science against published tables, closed formulas and round trips,
 * from colour differences and lights to conversions, colour temperature, rendering and
 * illuminance. A typical test builds a colour or light with the helpers, passes it through one
 * engine call, adopts the result into a handle and compares its coordinates within a tolerance.
 * Bad input is expected to give a null result, a status other than YK_OK, or both. The tests share
 * only constant tables and files they read, so none relies on another having run.
 */
#include "Csv.h"
#include "Engine.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

Ref<_YKIlluminant> light(int type) {
    return Ref<_YKIlluminant>::adopt(YKIlluminantCreateForStandard(type));
}

using Definition = Ref<_YKColorSpaceDefinition>;

// A refused conversion comes back as an empty handle, with the reason in status if the caller
// passed one.
Ref<_YKColor> convert(const Ref<_YKColor>& colour, const Definition& definition, RFStatus* status = nullptr) {
    return Ref<_YKColor>::adopt(YKConvertColorWithColorSpaceDefinition(colour.get(), definition.get(), status));
}

// Starts from Lab for D50 and 2 degrees, then replaces the light and the observer. The observer is
// a code, not an angle: 0 stands for 2 degrees and 1 for 10. The light's handle ends with its
// statement, so the definition has to hold on to the light by itself.
Definition labUnder(int illuminant, int observer) {
    const auto definition = Definition::adopt(YKCreateD502degLabColorSpaceDefinition());
    YKSetColorSpaceDefinitionIlluminant(definition.get(), light(illuminant).get());
    YKSetColorSpaceDefinitionObserverCurve(definition.get(), observer);
    return definition;
}

Definition srgb() {
    return Definition::adopt(YKCreate_sRGB_ColorSpaceDefinition());
}

// Samples from 380 to 730 nm in steps of 10 give 36 values, and index i lies at 380 + 10 * i nm.
// The spectral colours in these tests use the same layout unless they come from inks().
std::vector<double> curve(const Ref<_YKIlluminant>& illuminant) {
    return coordinates(Ref<_YKColor>::adopt(YKComputeIlluminantCurve(illuminant.get(), 380, 730, 10)));
}

// The keys serve twice: they match the names in the data files, and they are passed as they are to
// the engine call that takes a light by name. Rows for a light that isn't listed here are skipped,
// so a new entry widens several tests at once.
const std::map<std::string, int> illuminants = {
    {"A", YK_ILLUMINANT_A},     {"D50", YK_ILLUMINANT_D50}, {"D55", YK_ILLUMINANT_D55}, {"D65", YK_ILLUMINANT_D65},
    {"D75", YK_ILLUMINANT_D75}, {"E", YK_ILLUMINANT_E},     {"F1", YK_ILLUMINANT_F1},   {"F2", YK_ILLUMINANT_F2},
    {"F3", YK_ILLUMINANT_F3},   {"F7", YK_ILLUMINANT_F7},   {"F8", YK_ILLUMINANT_F8},   {"F9", YK_ILLUMINANT_F9},
    {"F10", YK_ILLUMINANT_F10}, {"F11", YK_ILLUMINANT_F11}, {"F12", YK_ILLUMINANT_F12}};

// Real surfaces: paper and four inks, 400 to 700 nm.
std::map<std::string, std::vector<double>> inks() {
    std::map<std::string, std::vector<double>> spectra;
    for (const CsvRow& row : readCsv("ink_reflectance_10nm.csv"))
        for (const char* name : {"paper", "cyan", "magenta", "yellow", "black"})
            spectra[name].push_back(row[name]);
    return spectra;
}

} // namespace

TEST(Differences, MeetPublishedFigures) {
    // Builds a Lab colour from three columns that share a suffix: "_ref" reads L_ref, a_ref and
    // b_ref.
    const auto lab = [](const CsvRow& row, const char* suffix) {
        const auto column = [&](const char* axis) { return row[axis + std::string(suffix)]; };
        return colour(YK_LAB, {column("L"), column("a"), column("b")});
    };
    for (const CsvRow& row : readCsv("ciede2000_pairs.csv")) {
        const auto first = lab(row, "1"), second = lab(row, "2");
        EXPECT_NEAR(YKCalculateDeltaE2000(first.get(), second.get(), 1, 1, 1), row["dE00"], 1e-4) << row.text("pair");
        // This formula is symmetric, so swapping the two colours must give the same figure.
        EXPECT_NEAR(YKCalculateDeltaE2000(second.get(), first.get(), 1, 1, 1), row["dE00"], 1e-4) << row.text("pair");
    }
    int checked = 0;
    for (const CsvRow& row : readCsv("delta_e_samples.csv")) {
        const auto reference = lab(row, "_ref"), sample = lab(row, "_sample");
        const std::string& formula = row.text("formula");
        const std::string& parameters = row.text("parameters");
        double difference = 0;
        if (formula == "CIE76")
            difference = YKCalculateDeltaE(reference.get(), sample.get());
        else if (formula == "CMC")
            difference = YKCalculateDeltaECMC(reference.get(), sample.get(), parameters.starts_with("l=2") ? 2 : 1, 1);
        else if (parameters.starts_with("kL=1")) // the engine has the constants of graphic arts
            difference = YKCalculateDeltaE94WithLch(reference.get(), sample.get(), 1, 1, 1);
        else
            continue;
        // Some figures are printed with three decimals.
        const double tolerance = row["L_ref"] == 100 ? 1e-6 : 6e-4;
        EXPECT_NEAR(difference, row["dE"], tolerance) << formula << " " << parameters;
        ++checked;
    }
    // Rows that match no branch are skipped silently. The count makes sure that a renamed formula
    // or a changed file doesn't leave the loop with nothing to compare.
    EXPECT_EQ(checked, 11);
}

TEST(Light, HasThePublishedWhites) {
    for (const CsvRow& row : readCsv("white_points.csv")) {
        const auto known = illuminants.find(row.text("illuminant"));
        if (known == illuminants.end())
            continue;
        SCOPED_TRACE(known->first);
        const auto illuminant = light(known->second);
        const auto yxy = Ref<_YKColor>::adopt(YKComputeIlluminantYxy(illuminant.get()));
        expectNear(coordinates(yxy), {1, row["x_2"], row["y_2"]}, 1e-4);
        // The tolerance is relative: 0.2 percent is about 13 K at 6500 K and 6 K at 2856 K.
        EXPECT_NEAR(YKIlluminantGetCCT(illuminant.get()), row["cct_K"], row["cct_K"] * 0.002);

        // The white for 10 degrees is the colour whose Lab is 100, 0, 0.
        const double x = row["x_10"], y = row["y_10"];
        const auto white = colour(YK_YXY, {1, x, y});
        expectNear(coordinates(convert(white, labUnder(known->second, 1))), {100, 0, 0}, 0.1);
    }
    // Daylight asked for by its nominal temperature.
    for (const auto& [kelvin, x, y] : {std::tuple(5003., 0.3457, 0.3585), {6504., 0.3127, 0.3290}}) {
        const auto daylight = Ref<_YKIlluminant>::adopt(YKIlluminantCreateForDaylight(kelvin));
        const auto yxy = Ref<_YKColor>::adopt(YKComputeIlluminantYxy(daylight.get()));
        expectNear(coordinates(yxy), {1, x, y}, 2e-4);
    }
    for (const int type : {0, 5, 6, 8, 19, -1}) {
        RFStatus status = 0;
        EXPECT_EQ(YKIlluminantCreateForStandard(type, &status), nullptr);
        EXPECT_NE(status, YK_OK);
    }
    // The daylight formula holds from 4000 to 25000 K, so 3999 and 25001 lie just outside. NaN
    // compares false with both limits and has to be refused all the same.
    for (const double kelvin : {-1., 3999., 25001., std::nan("")}) {
        RFStatus status = 0;
        EXPECT_EQ(YKIlluminantCreateForDaylight(kelvin, &status), nullptr);
        EXPECT_NE(status, YK_OK);
    }
}

// A custom light made of a standard one's curve is that light; its own curve comes back as it was given.
TEST(Light, MayBeMeasured) {
    for (const int type : {YK_ILLUMINANT_D65, YK_ILLUMINANT_F11}) {
        const auto samples = curve(light(type));
        // Computed curves are scaled to 100 at 560 nm, which is index (560 - 380) / 10 = 18. That
        // scaling is what makes the curves comparable below.
        EXPECT_NEAR(samples[18], 100, 1e-9); // 560 nm
        auto scaled = samples;
        for (double& sample : scaled)
            sample *= 1e-5; // the scale of a radiance
        const auto measured = Ref<_YKIlluminant>::adopt(YKIlluminantCreateForCustom(colour(YK_SPECTRAL, scaled).get()));
        YKIlluminantSetName(measured.get(), text("Booth").get());
        // The stored curve is compared exactly, still at the tiny scale it was given in. The
        // computed curve on the next line is scaled to 100 at 560 nm again, so it matches the
        // samples of the standard light.
        EXPECT_EQ(coordinates(Ref<_YKColor>::adopt(YKIlluminantGetIlluminantCurve(measured.get()))), scaled);
        expectNear(curve(measured), samples, 1e-9);
        const auto expected = Ref<_YKColor>::adopt(YKComputeIlluminantYxy(light(type).get()));
        const auto yxy = Ref<_YKColor>::adopt(YKComputeIlluminantYxy(measured.get()));
        expectNear(coordinates(yxy), coordinates(expected), 2e-3);
        EXPECT_EQ(YKIlluminantGetType(measured.get()), YK_ILLUMINANT_CUSTOM);

        // The name has to survive two steps: into the viewing environment, and out again with the
        // copy of the light.
        const auto booth = Ref<_YKViewingEnvironment>::adopt(YKViewingEnvironmentCreateWithIlluminant(measured.get()));
        const auto seen = Ref<_YKIlluminant>::adopt(YKViewingEnvironmentCreateIlluminantCopy(booth.get()));
        EXPECT_STREQ(YKUniStringToUtf8(Ref<_YKUniString>::adopt(YKIlluminantGetName(seen.get())).get()), "Booth");
    }
    RFStatus status = 0;
    // Start and end are the same wavelength, so the range itself is in order and only its place is
    // wrong: one is negative, the other far too large for an int.
    for (const double far : {-10., 1e18})
        EXPECT_EQ(YKComputeIlluminantCurve(light(YK_ILLUMINANT_D50).get(), far, far, 10, &status), nullptr);
    // A curve of zeros can't be scaled to 100 at 560 nm, so no light can be made of it.
    const auto darkness = colour(YK_SPECTRAL, std::vector<double>(36));
    EXPECT_EQ(YKIlluminantCreateForCustom(darkness.get(), &status), nullptr);
    EXPECT_NE(status, YK_OK);
}

// Works out XYZ from the printed weights by hand and compares it with the engine's Lab, turned
// back into XYZ. Weights are grouped by light and observer angle, one table for each pair.
TEST(Spectra, AgreeWithThePrintedWeightingTables) {
    std::map<std::pair<std::string, int>, std::vector<CsvRow>> tables;
    for (const CsvRow& row : readCsv("astm_e308_weights_10nm.csv"))
        if (row.text("table") == "5" && illuminants.contains(row.text("illuminant")))
            tables[{row.text("illuminant"), int(row["observer_deg"])}].push_back(row);
    // Without this check, a missing table would only make the loop shorter and the test would
    // still pass.
    ASSERT_EQ(tables.size(), 16u);

    for (const auto& [key, weights] : tables)
        for (const auto& [ink, samples] : inks()) {
            SCOPED_TRACE(key.first + "/" + std::to_string(key.second) + " " + ink);
            std::vector<double> xyz(3), white(3);
            for (const CsvRow& row : weights) {
                // The tables reach beyond the ink samples, so the end values are repeated
                // outwards: 380 nm gives -2 and is clamped to 0, 780 nm gives 38 and is clamped to
                // 30.
                const int index = std::clamp((int(row["wavelength_nm"]) - 400) / 10, 0, int(samples.size()) - 1);
                for (const auto& [axis, column] : {std::pair(0, "W_x"), {1, "W_y"}, {2, "W_z"}}) {
                    xyz[axis] += row[column] * samples[index];
                    // The sums of the weights are the XYZ of a perfect reflector, which is the
                    // white that Lab is relative to. No separate white point is needed.
                    white[axis] += row[column];
                }
            }
            const auto lab = Ref<_YKColor>::adopt(
                YKConvertSpectralToLabWithIlluminant(samples.data(), key.first.c_str(), key.second, 400, 700, 10));
            const auto values = coordinates(lab);
            ASSERT_EQ(values.size(), 3u);
            // Back to XYZ against the table's white, on its scale of 0 to 100.
            const double y = (values[0] + 16) / 116;
            // The inverse of the Lab curve. Above 6/29, which is L = 8, it is a cube; below, it is
            // a straight line with slope 3 * (6/29)^2 = 108/841. Both give 216/24389 where they
            // meet. For L = 100 the root is 1, and Y comes out as the white's own.
            const auto power = [](double root) {
                return root > 6.0 / 29 ? root * root * root : (root - 4.0 / 29) * 108 / 841;
            };
            expectNear(
                {power(y + values[1] / 500) * white[0], power(y) * white[1], power(y - values[2] / 200) * white[2]},
                xyz, 0.07);
        }
}

TEST(Spectra, ShowThePerfectWhiteAsWhite) {
    // 81 values are enough for the longest range below, 380 to 780 nm in steps of 5. The shorter
    // ranges read 36 and 31 of them from the front.
    const std::vector<double> white(81, 1);
    for (const auto& [name, type] : illuminants)
        for (const auto& [degrees, observer] : {std::pair(2, 0), {10, 1}}) {
            SCOPED_TRACE(name);
            for (const auto& [first, last, interval] : {std::tuple(380, 730, 10), {400, 700, 10}, {380, 780, 5}}) {
                const auto lab = Ref<_YKColor>::adopt(
                    YKConvertSpectralToLabWithIlluminant(white.data(), name.c_str(), degrees, first, last, interval));
                expectNear(coordinates(lab), {100, 0, 0}, 1e-9);
            }
            const auto spectrum = colour(YK_SPECTRAL, std::vector<double>(36, 1));
            expectNear(coordinates(convert(spectrum, labUnder(type, observer))), {100, 0, 0}, 1e-9);
        }
    // With 1 as the third argument the result is relative to the D50 white. The illuminance test
    // passes 0 and gets an absolute luminance instead.
    const auto xyz = Ref<_YKColor>::adopt(YKConvertSpectralToXyz(white.data(), 0, 1, 36));
    expectNear(coordinates(xyz), {0.9642, 1, 0.8249}, 1e-12);

    const struct {
        const char* illuminant;
        int degrees, first, last, interval;
    } refused[] = {{"D51", 2, 380, 730, 10}, {"D50", 4, 380, 730, 10}, {"D50", 2, 380, 730, 0},
                   {"D50", 2, 730, 380, 10}, {"D50", 2, 380, 735, 10}, {nullptr, 2, 380, 730, 10}};
    for (const auto& [illuminant, degrees, first, last, interval] : refused) {
        RFStatus status = 0;
        EXPECT_EQ(
            YKConvertSpectralToLabWithIlluminant(white.data(), illuminant, degrees, first, last, interval, &status),
            nullptr);
        EXPECT_NE(status, YK_OK);
    }
}

// Density is the negative decimal logarithm of the weighted mean reflectance. Flat spectra test it
// without knowing the weights, since any weighted mean of equal values is that value; the inks
// then test the weights themselves.
TEST(Densities, MeetThePrintedProducts) {
    const struct {
        _YKColorSpaceDefinition* (*create)();
        const char* blue;
        const char* green;
        const char* red;
    } kinds[] = {
        {YKCreate_ISO_Density_Visual_ColorSpaceDefinition, "visual", "visual", "visual"},
        {YKCreate_ISO_Density_Type1_ColorSpaceDefinition, "type1", "type1", "type1"},
        {YKCreate_ISO_Density_Type2_ColorSpaceDefinition, "type2", "type2", "type2"},
        {YKCreate_ISO_Density_Status_A_ColorSpaceDefinition, "status_a_blue", "status_a_green", "status_a_red"},
        {YKCreate_ISO_Density_Status_M_ColorSpaceDefinition, "status_m_blue", "status_m_green", "status_m_red"},
        {YKCreate_ISO_Density_Status_T_ColorSpaceDefinition, nullptr, nullptr, nullptr}, // printed by nobody
        {YKCreate_ISO_Density_Status_E_ColorSpaceDefinition, nullptr, nullptr, nullptr},
    };
    const auto printed = readCsv("density_products_log10_10nm.csv");
    const auto spectra = inks();
    for (const auto& kind : kinds) {
        const auto definition = Definition::adopt(kind.create());
        // A reflectance of 0.1 is density 1 through every filter, because -log10(0.1) = 1.
        expectNear(coordinates(convert(colour(YK_SPECTRAL, std::vector<double>(36, 0.1)), definition)), {1, 1, 1},
                   1e-9);
        // More light than a perfect white would give a negative density, about -0.08 for 1.2. The
        // result is held at exactly 0.
        expectNear(coordinates(convert(colour(YK_SPECTRAL, std::vector<double>(36, 1.2)), definition)), {0, 0, 0}, 0);
        // A negative reflectance, as noise in a dark sample can give, has no logarithm. The
        // density stops at exactly 5.
        expectNear(coordinates(convert(colour(YK_SPECTRAL, std::vector<double>(36, -0.001)), definition)), {5, 5, 5},
                   0);
        // Kinds without printed weights have passed the flat spectra by now and have no table to
        // be compared with.
        if (!kind.blue)
            continue;
        for (const auto& [ink, samples] : spectra) {
            SCOPED_TRACE(std::string(kind.blue) + " " + ink);
            std::vector<double> expected;
            for (const char* filter : {kind.blue, kind.green, kind.red}) {
                double sum = 0, reflected = 0;
                for (const CsvRow& row : printed) {
                    // The table holds logarithms, so a printed 3 stands for a weight of 1000. An
                    // empty cell means no weight at all; reading it as the logarithm 0 would give
                    // it a weight of 1.
                    const double product = row.has(filter) ? std::pow(10, row[filter]) : 0;
                    const int index = std::clamp((int(row["wavelength_nm"]) - 400) / 10, 0, int(samples.size()) - 1);
                    sum += product;
                    reflected += product * samples[index];
                }
                // Dividing by the sum of the weights removes their scale. A hundredth of the light
                // reflected gives density 2.
                expected.push_back(-std::log10(reflected / sum));
            }
            expectNear(coordinates(convert(colour(YK_SPECTRAL, samples), definition)), expected, 1e-3);
        }
    }
    // The red filter sees cyan, in this order: blue, green, red.
    const auto statusT = Definition::adopt(YKCreate_ISO_Density_Status_T_ColorSpaceDefinition());
    const auto cyan = coordinates(convert(colour(YK_SPECTRAL, spectra.at("cyan")), statusT));
    EXPECT_GT(cyan[2], 2 * cyan[0]);

    RFStatus status = 0;
    const auto statusI = Definition::adopt(YKCreate_ISO_Density_Status_I_ColorSpaceDefinition());
    // The definition can be made although converting to it isn't supported, so the refusal is
    // expected from the conversion and not from here.
    ASSERT_TRUE(statusI);
    EXPECT_FALSE(convert(colour(YK_SPECTRAL, std::vector<double>(36, 0.1)), statusI, &status));
    EXPECT_EQ(status, YK_NOT_SUPPORTED);
}

TEST(Conversions, LeadBackToWhereTheyBegan) {
    // The values are picked for the branches they reach. L = 2 and the XYZ near zero fall on the
    // straight part of the Lab curve, below L = 8. With a and b both negative the hue is about 212
    // degrees, and an angle taken from b / a alone would lead back to (57, 36).
    const std::tuple<int, int, std::vector<double>> cases[] = {{YK_LAB, YK_XYZ, {53, 72, -52}},
                                                               {YK_LAB, YK_XYZ, {2, 1, -3}},
                                                               {YK_LAB, YK_LCH, {60, -57, -36}},
                                                               {YK_XYZ, YK_YXY, {0.2, 0.3, 0.25}},
                                                               {YK_XYZ, YK_LAB, {1e-5, 2e-5, 0}}};
    for (const auto& [from, to, values] : cases) {
        const auto there = Ref<_YKColor>::adopt(YKConvertColor(colour(from, values).get(), to));
        expectNear(coordinates(Ref<_YKColor>::adopt(YKConvertColor(there.get(), from))), values, 1e-9);
    }
    const auto d65 = colour(YK_XYZ, {0.95046, 1, 1.08906});
    expectNear(coordinates(Ref<_YKColor>::adopt(YKConvertColor(d65.get(), YK_CHROMATICITY_XY))), {0.3127, 0.3290},
               1e-4);
    // These are the u' and v' of 1976: 4X / (X + 15Y + 3Z) = 3.80184 / 19.21764 = 0.1978, and 9Y
    // over the same sum is 0.4683.
    expectNear(coordinates(Ref<_YKColor>::adopt(YKConvertColor(d65.get(), YK_CHROMATICITY_UV))), {0.1978, 0.4683},
               1e-4);
    const auto d50 = colour(YK_XYZ, {0.9642, 1, 0.8249});
    // Luv is relative to D50 here, so only the D50 white lands on 100, 0, 0.
    expectNear(coordinates(Ref<_YKColor>::adopt(YKConvertColor(d50.get(), YK_LUV))), {100, 0, 0}, 1e-9);
    RFStatus status = 0;
    // Ink amounts have no colour until a profile says which, and this call takes none.
    EXPECT_EQ(YKConvertColor(colour(YK_CMYK, {0, 0, 0, 0}).get(), YK_LAB, &status), nullptr);
    EXPECT_NE(status, YK_OK);
}

TEST(Conversions, ToScreenColours) {
    const std::vector<double> white{255, 255, 255}; // exactly: callers cut decimals off
    EXPECT_EQ(coordinates(convert(colour(YK_LAB, {100, 0, 0}), srgb())), white);
    EXPECT_EQ(coordinates(convert(colour(YK_XYZ, {0.9642, 1, 0.8249}), srgb())), white);
    EXPECT_EQ(coordinates(convert(colour(YK_SPECTRAL, std::vector<double>(36, 1)), srgb())), white);
    // L = 53.389 is a luminance of (69.389 / 116)^3 = 0.214, which the sRGB curve turns into one
    // half of full drive, or 127.5.
    expectNear(coordinates(convert(colour(YK_LAB, {53.389, 0, 0}), srgb())), {127.5, 127.5, 127.5}, 0.1);

    // A display's white is drawn white, whatever its colour and brightness.
    const auto measured = colour(YK_XYZ, {190, 200, 150});
    YKColorSetEmmisive(measured.get(), true);
    // The array behind this pointer ends with the statement, so the colour has to copy the three
    // numbers.
    YKColorSetWhitePoint(measured.get(), Triple{190, 200, 150}.data());
    EXPECT_EQ(coordinates(convert(measured, srgb())), white);
    // Light of a display with the primaries of sRGB, at full drive.
    for (const auto& [yxy, rgb] : {std::pair(std::vector{21.26, 0.64, 0.33}, std::vector{255., 0., 0.}),
                                   {{71.52, 0.30, 0.60}, {0, 255, 0}},
                                   {{7.22, 0.15, 0.06}, {0, 0, 255}}}) {
        const auto primary = colour(YK_YXY, yxy);
        YKColorSetEmmisive(primary.get(), true);
        YKColorSetWhitePoint(primary.get(), Triple{100 * whiteD65[0], 100, 100 * whiteD65[2]}.data());
        expectNear(coordinates(convert(primary, srgb())), rgb, 0.1);
    }
    // The colour now has a white of zero, and nothing can be measured relative to that, so the
    // conversion must fail instead of returning infinities.
    YKColorSetWhitePoint(measured.get(), Triple{}.data());
    RFStatus status = 0;
    EXPECT_FALSE(convert(measured, srgb(), &status));
    EXPECT_NE(status, YK_OK);
}

TEST(Conversions, AdaptFromOneLightToAnother) {
    const auto lab = Definition::adopt(YKCreateD502degLabColorSpaceDefinition());
    const auto white = colour(YK_SPECTRAL, std::vector<double>(36, 1));
    const auto samples = inks().at("magenta");
    const auto magenta = colour(YK_SPECTRAL, samples);
    const auto underD50 = coordinates(convert(magenta, lab));
    for (const int transform : {YK_ADAPT_BRADFORD, YK_ADAPT_SHARP, YK_ADAPT_CMCCAT2000, YK_ADAPT_CIECAT02}) {
        // Wraps a single colour as an array of one, since the engine call takes and returns
        // arrays. firstOf keeps the resulting colour and releases the array.
        const auto adapted = [&](const Ref<_YKColor>& seen) {
            _YKColor* const one = seen.get();
            return coordinates(firstOf(YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(
                &one, 1, light(YK_ILLUMINANT_A).get(), lab.get(), transform)));
        };
        // Whatever the transform, the white of the old light has to become the white of the new
        // one.
        expectNear(adapted(white), {100, 0, 0}, 1e-9);
        // A surface keeps much of its colour, which it doesn't without adaptation.
        expectNear(adapted(magenta), underD50, 20);
        // An exact match would mean that light A had been ignored and the surface simply computed
        // under D50.
        EXPECT_NE(adapted(magenta), underD50);
    }
    _YKColor* const one = white.get();
    for (const int unset : {-1, 0, 6}) {
        RFStatus status = 0;
        EXPECT_EQ(YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(&one, 1, light(YK_ILLUMINANT_A).get(),
                                                                                lab.get(), unset, &status),
                  nullptr);
        EXPECT_EQ(status, YK_BAD_PARAMETER);
    }
}

TEST(Conversions, OfDisplayMeasurements) {
    const Matrix3 matrix = adaptation(whiteD65, whiteD50); // what a display profile stores
    const auto scaled = [](double luminance) {
        const Triple xyz = luminance * whiteD65;
        return colour(YK_XYZ, {xyz[0], xyz[1], xyz[2]});
    };
    // Both have the chromaticity of D65, and the grey has a tenth of the white's luminance.
    // Dividing by the white leaves 1 and 0.1, and the matrix moves neutral D65 to neutral D50. The
    // grey's L is then 116 * 0.4642 - 16 = 37.8, with a and b at zero.
    const auto white = scaled(120), grey = scaled(12);
    _YKColor* const colours[] = {white.get(), grey.get()};
    _YKColor** lab = YKConvertDisplayMeasurmentsToD50Lab(colours, 2, white.get(), matrix.m.data());
    ASSERT_NE(lab, nullptr);
    expectNear(coordinates(Ref<_YKColor>::share(lab[0])), {100, 0, 0}, 1e-9);
    expectNear(coordinates(Ref<_YKColor>::share(lab[1])), {116 * std::cbrt(0.1) - 16, 0, 0}, 1e-9);
    // The array is released with its count of two, and only after both entries have been read.
    YKReleaseChart(lab, 2);
}

TEST(Temperature, MeetsPublishedFigures) {
    // Turns u and v of 1960 into x and y, then passes x, y and z as XYZ; only their proportions
    // matter for the temperature. For D65, u = 0.1978 and v = 0.3122 give d = 1.898, x = 0.3126
    // and y = 0.3290.
    const auto temperature = [](double u, double v) {
        const double d = 2 * u - 8 * v + 4, x = 3 * u / d, y = 2 * v / d;
        return YKGetColorTempFromXYZ(Triple{x, y, 1 - x - y}.data());
    };
    for (const CsvRow& row : readCsv("cct_samples.csv"))
        EXPECT_NEAR(temperature(row["u"], row["v"]), row["cct_K"], 0.1);
    // Mired is a million divided by kelvin, so the limit of 50 keeps the rows up to 20000 K,
    // inside the range that ends at 25000. Comparing in mired keeps one tolerance usable for them
    // all: 0.05 is 20 K at 20000 K but only 0.2 K at 2000 K.
    for (const CsvRow& row : readCsv("robertson_isotherms.csv"))
        if (row["mired"] >= 50) { // the figures have five decimals
            EXPECT_NEAR(1e6 / temperature(row["u"], row["v"]), row["mired"], 0.05);
        }
    EXPECT_NEAR(YKGetColorTempFromXYZ(Triple{0.3127, 0.3290, 0.3583}.data()), 6504, 5);
    EXPECT_NEAR(YKGetColorTempFromXYZ(Triple{0.44758, 0.40745, 0.14497}.data()), 2856, 5);
    // Whites far from any black body still get the nearest one, within the range.
    EXPECT_EQ(temperature(0.10, 0.20), 25000);
    EXPECT_EQ(temperature(0.50, 0.35), 1000);
    RFStatus status = 0;
    // Zeros have no chromaticity, so only the status is checked and the returned number is
    // ignored.
    YKGetColorTempFromXYZ(Triple{}.data(), &status);
    EXPECT_NE(status, YK_OK);

    // A flat reflectance keeps the colour of the light it is seen under, whatever its level, so
    // the answer is the temperature of D50 itself.
    const auto d50 = std::vector<double>(36, 0.5);
    EXPECT_NEAR(YKGetColorTempFromSpectralReflectance(d50.data()), 5002, 5);
    const auto tungsten = Ref<_YKIlluminant>::adopt(YKIlluminantCreateForTungsten(3200));
    EXPECT_NEAR(YKGetColorTempFromSpectralEmissive(colour(YK_SPECTRAL, curve(tungsten)).get()), 3200, 5);
}

TEST(Rendering, MeetsPublishedFigures) {
    const std::pair<int, double> cases[] = {{YK_ILLUMINANT_A, 100},  {YK_ILLUMINANT_D65, 100}, {YK_ILLUMINANT_F1, 76},
                                            {YK_ILLUMINANT_F2, 64},  {YK_ILLUMINANT_F3, 57},   {YK_ILLUMINANT_F7, 90},
                                            {YK_ILLUMINANT_F8, 95},  {YK_ILLUMINANT_F9, 90},   {YK_ILLUMINANT_F10, 81},
                                            {YK_ILLUMINANT_F11, 83}, {YK_ILLUMINANT_F12, 83}};
    for (const auto& [type, index] : cases) {
        int rounded = 0;
        char text[] = "x";
        // The index compares a light with a reference of the same temperature. Light A and D65 are
        // such references themselves and so score 100.
        const double exact = YKGetCRIFromSpectral(curve(light(type)).data(), &rounded, text);
        EXPECT_NEAR(exact, index, 1) << type;
        EXPECT_EQ(rounded, std::lround(exact));
        EXPECT_STREQ(text, "");
    }
    RFStatus status = 0;
    // The two outputs may be null when the caller wants only the index. A dark spectrum has no
    // colour to compare, so it has to be reported in the status.
    YKGetCRIFromSpectral(std::vector<double>(36).data(), nullptr, nullptr, &status);
    EXPECT_NE(status, YK_OK);
}

TEST(Illuminance, OfAnEvenLight) {
    const std::vector<double> samples(36, 0.001);
    const double lux = YKGetLUXFromSpectral(samples.data());
    // For light that is even in all directions, illuminance is pi times luminance. The luminance
    // is 683 * 0.001 * 106.9 = 73.0, which makes about 229 lux.
    EXPECT_NEAR(lux, std::numbers::pi * 683 * 0.001 * 106.9, 1); // V(lambda) has an area of 106.9 nm
    EXPECT_EQ(YKGetLUXFromEmissiveSpectral31Or36(samples.data(), 1, 36), lux);
    // 31 samples span 300 nm instead of 350. The eye is almost blind at the ends that are left
    // out, so the result barely changes.
    EXPECT_NEAR(YKGetLUXFromEmissiveSpectral31Or36(samples.data(), 1, 31), lux, 0.1);
    const auto xyz = Ref<_YKColor>::adopt(YKConvertSpectralToXyz(samples.data(), 0, 0, 36));
    // Ties the two calls together: Y is the absolute luminance here, and pi times that is the lux
    // value.
    EXPECT_NEAR(coordinates(xyz)[1] * std::numbers::pi, lux, 1e-9);
    RFStatus status = 0;
    // Only 31 and 36 samples have a known layout, so a count of 35 is refused.
    YKGetLUXFromEmissiveSpectral31Or36(samples.data(), 1, 35, &status);
    EXPECT_NE(status, YK_OK);
}
