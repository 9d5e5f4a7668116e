#include "Printers.h"

using testing::DoubleNear;
using testing::Pointwise;

namespace {

constexpr int rows = 19, columns = 4;

class Brighteners : public testing::Test {
protected:
    void measureChart(double brightener) {
        printer.press.brightener = brightener;
        const auto add = [&](const Device& device, const Device& read) {
            targets.add(YK_CMYK, device);
            m0.add(YK_SPECTRAL, printer.reflectance(read, true));
            m2.add(YK_SPECTRAL, printer.reflectance(read, false));
        };
        for (const Device& device : inkChart(YK_CMYK, 600))
            add(device, device);
        add(Device(4), {0, 0, 0, 100});                           // a second patch of paper, misread
        for (const double reflectance : {0.57, 0.35, 0.19, 0.09}) // N8 to N3.5
            greys.add(YK_SPECTRAL, std::vector<double>(36, reflectance));
    }

    // The corrected chart for a choice of greys, whose spectra come as one colour each or as two.
    std::vector<std::vector<double>> corrected(const Colors& greySpectra, const std::vector<int>& indices) {
        int count = 0;
        RFStatus status = -1;
        _YKColor** spectra =
            YKOpticalBrightenerSpectralValuesCreate(m0.data(), m2.data(), m0.size(), rows * columns, greySpectra.data(),
                                                    &count, indices.data(), int(indices.size()), &status);
        EXPECT_EQ(status, YK_OK);
        EXPECT_EQ(count, m0.size());
        std::vector<std::vector<double>> values;
        for (int i = 0; i < count; ++i)
            values.push_back(valuesOf(spectra[i]));
        YKReleaseChart(spectra, count);
        return values;
    }

    static std::vector<double> valuesOf(const _YKColor* colour) {
        return {colour->coordinates().begin(), colour->coordinates().end()};
    }

    TestPrinter printer;
    Colors targets, m0, m2, greys;
};

Triple labOf(std::span<const double, 36> spectrum) {
    return standardWeights(YK_ILLUMINANT_D50).lab(spectrum);
}

} // namespace

TEST_F(Brighteners, AreFoundWithAChartOfGreys) {
    measureChart(1);
    int count = 0;
    RFStatus status = -1;
    _YKColor** combined = nullptr;
    _YKColor** chart = YKOpticalBrightenerValuesCreate(m0.data(), m2.data(), m0.size(), targets.data(), greys.size(),
                                                       greys.data(), &count, &combined, &status);
    ASSERT_EQ(status, YK_OK);
    ASSERT_EQ(count, rows * columns);
    Colors joined, inPairs;
    for (int i = 0; i < count; ++i) {
        const std::vector<double> both = valuesOf(combined[i]);
        joined.add(YK_SPECTRAL, both);
        // Loaded from a file, the two come the other way round.
        for (const int half : {1, 0})
            inPairs.add(YK_SPECTRAL, std::span(both).subspan(half * 36, 36));

        // What the patch really looks like under the light that it was made for.
        const Device device = valuesOf(chart[i]);
        const auto plain = printer.reflectance(device, false), shining = printer.reflectance(device, true);
        std::array<double, 36> seen;
        for (int sample = 0; sample < 36; ++sample) {
            seen[sample] = std::lerp(plain[sample], shining[sample], i % rows / 9.0);
            EXPECT_NEAR(both[sample], plain[sample], 0.012);
            EXPECT_NEAR(both[36 + sample], shining[sample], 0.012);
        }
        const Triple grey = labOf(std::span<const double, 36>(valuesOf(greys.data()[i / rows])));
        EXPECT_LT(deltaE2000(grey, labOf(seen)), 1.5) << i;
    }
    YKReleaseChart(combined, count);
    YKReleaseChart(chart, count);

    // Somebody finds the fifth row to match in every column: a little more than half of the instrument's ultraviolet.
    constexpr int row = 5;
    const std::vector<int> chosen{row, rows + row, 2 * rows + row, 3 * rows + row};
    const auto spectra = corrected(joined, chosen);
    for (int i = 0; i < m0.size(); ++i)
        for (int sample = 0; sample < 36; ++sample)
            ASSERT_NEAR(spectra[i][sample], std::lerp((*m2.data()[i])[sample], (*m0.data()[i])[sample], row / 9.0),
                        1e-9);
    EXPECT_EQ(corrected(inPairs, chosen), spectra);

    // One choice counts for all lightnesses, none means the instrument's light.
    EXPECT_EQ(corrected(joined, {-1, rows + row, -1, -1}), spectra);
    for (int i = 0; const auto& spectrum : corrected(joined, {-1, -1, -1, -1}))
        EXPECT_THAT(spectrum, Pointwise(DoubleNear(1e-12), valuesOf(m0.data()[i++])));
}

// In a booth the greys that were printed for its light look right, in each column. From one row to the next they differ
// by less than a third of a Delta E.
TEST_F(Brighteners, ShowWhichRowIsTrue) {
    measureChart(1);
    int count = 0;
    RFStatus status = -1;
    _YKColor** combined = nullptr;
    _YKColor** chart = YKOpticalBrightenerValuesCreate(m0.data(), m2.data(), m0.size(), targets.data(), greys.size(),
                                                       greys.data(), &count, &combined, &status);
    ASSERT_EQ(status, YK_OK);
    int wrong = 0;
    for (int booth = 0; booth < rows; ++booth)
        for (int column = 0; column < columns; ++column) {
            const Triple grey = labOf(std::span<const double, 36>(valuesOf(greys.data()[column])));
            std::vector<double> differences;
            for (int row = 0; row < rows; ++row) {
                Device device = valuesOf(chart[column * rows + row]);
                for (double& ink : device)
                    ink = std::round(ink * 2.55) / 2.55; // as a picture holds it
                const auto plain = printer.reflectance(device, false), shining = printer.reflectance(device, true);
                std::array<double, 36> seen;
                for (int sample = 0; sample < 36; ++sample)
                    seen[sample] = std::lerp(plain[sample], shining[sample], booth / 9.0);
                differences.push_back(deltaE2000(grey, labOf(seen)));
            }
            const auto chosen = std::ranges::min_element(differences) - differences.begin();
            EXPECT_NEAR(double(chosen), booth, 1) << "column " << column;
            wrong += chosen != booth;
        }
    EXPECT_LT(wrong, rows * columns / 4);
    YKReleaseChart(combined, count);
    YKReleaseChart(chart, count);
}

TEST_F(Brighteners, ThatAreMissingChangeNothing) {
    measureChart(0);
    Colors some;
    for (int i = 0; i < rows * columns; ++i)
        some.add(YK_SPECTRAL, std::vector<double>(72, 0.3));
    for (int i = 0; const auto& spectrum : corrected(some, {18, 19, 50, 70}))
        EXPECT_THAT(spectrum, Pointwise(DoubleNear(1e-12), valuesOf(m2.data()[i++])));

    // Without a gloss level there are no greys to compare with.
    int count = -1;
    RFStatus status = -1;
    _YKColor** combined = nullptr;
    EXPECT_FALSE(YKOpticalBrightenerValuesCreate(m0.data(), m2.data(), m0.size(), targets.data(), 0, nullptr, &count,
                                                 &combined, &status));
    EXPECT_EQ(status, YK_BAD_PARAMETER);
    EXPECT_EQ(count, 0);
}
