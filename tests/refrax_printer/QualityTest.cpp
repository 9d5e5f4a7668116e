/*
 * Builds profiles from simulated or published charts and judges them by what they lead to in
 * print. compareUnseen checks both directions: the Lab a profile foretells for device values, and
 * the Lab that the press gives for the profile's own separation of a colour. expectGoodGreys and
 * lossBehindTheEdge look at gradients, where jumps and reversals would show. Intent 3 is compared
 * with the press as it is, while those two see prints relative to the paper. The tests differ
 * mainly in what they do to the chart: noise, misread patches, gaps, a matte surface or more inks.
 */
#include "Printers.h"
#include "Ramps.h"

#include "refrax_profile/IccCheck.h"

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Takes the device values of the published chart without their measurements, which the simulated
// press supplies instead. resize cuts off what goes beyond 1600; a shorter file would be padded
// with devices that have no channels, so it needs at least that many rows.
std::vector<Device> usualChart() {
    std::vector<Device> chart;
    for (const PatchLab& patch : offsetChart())
        chart.push_back(patch.device);
    chart.resize(1600);
    return chart;
}

// Greys as a picture has them, from white to black.
std::vector<Triple> greyRamp() {
    std::vector<Triple> ramp;
    for (int level = 255; level >= 0; --level)
        ramp.push_back({100 * level / 255.0, 0, 0});
    return ramp;
}

double inkSum(const Device& device, int space) {
    const double sum = std::accumulate(device.begin(), device.end(), 0.0);
    return space == YK_RGB ? 0 : sum;
}

// What comes out of the press, seen against its paper.
Triple printedOnPaper(const TestPrinter& printer, const Device& device) {
    // Bare paper is 255 in each RGB channel, but no ink elsewhere. With its XYZ as the white, the
    // paper itself becomes 100, 0, 0, as a relative intent assumes.
    const Triple paper = labToXyz(printer.lab(Device(device.size(), printer.space == YK_RGB ? 255 : 0)));
    return xyzToLab(labToXyz(printer.lab(device)), paper);
}

// From the bare paper on, greys out of the press have no colour, get ever darker, and take up ink smoothly.
void expectGoodGreys(const BuiltProfile& profile, const TestPrinter& printer, int intent, double darkest = 9) {
    const std::vector<Device> greys = profile.devices(greyRamp(), intent);
    // White in the picture must leave the paper bare to the last digit, as the least ink would
    // print as scattered dots.
    EXPECT_THAT(greys.front(), Each(printer.space == YK_RGB ? 255 : 0));
    // Starts above the 100 of the paper, so that the first grey passes the comparison.
    double chroma = 0, lightness = 101;
    for (std::size_t i = 0; i < greys.size(); ++i) {
        const Triple lab = printedOnPaper(printer, greys[i]);
        chroma = std::max(chroma, std::hypot(lab[1], lab[2]));
        // Each grey is compared with the one before it, and 0.02 leaves room for rounding in the
        // tables.
        EXPECT_LE(lab[0], lightness + 0.02) << i;
        lightness = lab[0];
    }
    EXPECT_LT(chroma, 1);
    // Over 256 greys, no channel may jump by more than 2 percent of ink, or 5.1 of 255 in RGB.
    EXPECT_LE(largestStep(greys), 0.02 * fullValue(printer.space));
    // After the loop this is the last grey, asked for as lightness 0. No press gets there, so it
    // shows how deep the profile's black is.
    EXPECT_LT(lightness, darkest);
}

// Where colours leave what the printer has, nothing may show it: more colour in a picture is never less in print. The
// chroma that is lost on any way outwards.
double lossBehindTheEdge(const BuiltProfile& profile, const TestPrinter& printer) {
    double loss = 0;
    // Follows 6 lightnesses times 24 hues outwards in 50 steps of chroma, from 0 to 98, well past
    // what the press can print.
    for (double lightness = 30; lightness <= 80; lightness += 10)
        for (double hue = 0; hue < 360; hue += 15) {
            std::vector<Triple> outwards;
            for (double chroma = 0; chroma < 100; chroma += 2)
                outwards.push_back(lchToLab({lightness, chroma, hue}));
            double most = 0;
            for (const Device& device : profile.devices(outwards, 1)) {
                const Triple lab = printedOnPaper(printer, device);
                most = std::max(most, std::hypot(lab[1], lab[2]));
                // Measures the fall from the highest chroma so far on this way. Printed chromas of
                // 60, 62, 61 and 58 make a loss of 4. Since most is raised first, the difference
                // can't be negative.
                loss = std::max(loss, most - std::hypot(lab[1], lab[2]));
            }
        }
    return loss;
}

// Tests unpack this with structured bindings, so swapping the fields would swap the errors without
// a complaint.
struct Comparison {
    Errors predicted, printedAgain;
};

// Colours that were not in the chart: as the profile foretells them, and as they come back out of the press.
Comparison compareUnseen(const BuiltProfile& profile, const TestPrinter& printer, Random& random, int count,
                         double inkLimit) {
    std::vector<Device> unseen;
    std::vector<Triple> truth;
    for (int i = 0; i < count; ++i) {
        unseen.push_back(random.device(printer.space, inkLimit));
        truth.push_back(printer.lab(unseen.back()));
    }
    Comparison errors;
    const std::vector<Triple> labs = profile.labs(unseen);
    // Intent 3, as labs uses too, because truth holds the colours of the press without regard to
    // its paper.
    const std::vector<Device> separated = profile.devices(truth, 3);
    for (std::size_t i = 0; i < unseen.size(); ++i) {
        errors.predicted.add(truth[i], labs[i]);
        errors.printedAgain.add(truth[i], printer.lab(separated[i]));
    }
    return errors;
}

} // namespace

TEST(PrinterProfile, TellsWhatWasNeverMeasured) {
    const TestPrinter printer;
    constexpr double inkLimit = 300;
    const BuiltProfile profile = build(measure(printer, usualChart()), printerParams(YK_CMYK, {.inkLimit = inkLimit}));

    EXPECT_THAT(IccCheck::faults(profile.bytes), IsEmpty());

    Random random;
    // Not const, since percentile95 sorts the errors.
    auto [predicted, printedAgain] = compareUnseen(profile, printer, random, 500, inkLimit);
    EXPECT_LT(predicted.mean(), 0.3);
    EXPECT_LT(predicted.percentile95(), 0.7);
    EXPECT_LT(printedAgain.mean(), 0.4);

    EXPECT_LT(lossBehindTheEdge(profile, printer), 3);

    for (const int intent : {0, 1, 2}) {
        SCOPED_TRACE(intent);
        std::vector<Triple> anything;
        for (int i = 0; i < 20000; ++i)
            anything.push_back({100 * random.share(), 250 * random.share() - 125, 250 * random.share() - 125});
        double most = 0;
        for (const Device& device : profile.devices(anything, intent))
            most = std::max(most, inkSum(device, YK_CMYK));
        // Leaves one percent for interpolation and rounding: 303 for a limit of 300.
        EXPECT_LE(most, 1.01 * inkLimit);

        expectGoodGreys(profile, printer, intent);
    }
}

TEST(PrinterProfile, AgreesWithARealPress) {
    const std::vector<PatchLab> chart = offsetChart();
    MeasuredPatches patches;
    std::vector<PatchLab> heldOut;
    for (std::size_t i = 0; i < chart.size(); ++i)
        if (i % 5 == 3)
            heldOut.push_back(chart[i]);
        else
            patches.add(YK_CMYK, chart[i].device, chart[i].lab);
    const BuiltProfile profile = build(patches, printerParams(YK_CMYK));
    Errors errors;
    for (const PatchLab& patch : heldOut)
        errors.add(patch.lab, profile.lab(patch.device));
    EXPECT_LT(errors.mean(), 0.3);
    EXPECT_LT(errors.percentile95(), 0.7);
    // There is no simulated press to print these greys on, so just the smoothness of their inks is
    // checked.
    for (const int intent : {0, 1, 2})
        EXPECT_LE(largestStep(profile.devices(greyRamp(), intent)), 2) << intent;
}

// Instruments slip now and then, and prints have scratches.
TEST(PrinterProfile, PassesByMisreadPatches) {
    const TestPrinter printer;
    const std::vector<Device> chart = inkChart(YK_CMYK, 600);
    MeasuredPatches patches;
    for (std::size_t i = 0; i < chart.size(); ++i)
        patches.add(YK_CMYK, chart[i], printer.lab(chart[i % 100 == 50 ? i - 17 : i]));
    const BuiltProfile profile = build(patches, printerParams(YK_CMYK));
    Random random;
    // The 400 goes beyond the limit of 300 in the profile, which is fine as only the prediction is
    // looked at.
    EXPECT_LT(compareUnseen(profile, printer, random, 300, 400).predicted.mean(), 0.2);

    // Two in a small chart. The patch next to white was read as black.
    const TestPrinter photoPrinter{YK_RGB};
    std::vector<Device> photoChart = rgbChart(7);
    MeasuredPatches photoPatches;
    // White is the last patch, so the one before it is {255, 255, 213}; it gets the reading of
    // patch 0, black.
    for (std::size_t i = 0; i < photoChart.size(); ++i)
        photoPatches.add(YK_RGB, photoChart[i], photoPrinter.lab(photoChart[i + 2 == photoChart.size() ? 0 : i]));
    // Cyan is in the chart already, so it now has a right reading and that of red. Their average
    // would be wrong too.
    photoPatches.add(YK_RGB, {0, 255, 255}, photoPrinter.lab({255, 0, 0})); // the only one that was printed twice
    const BuiltProfile photoProfile = build(photoPatches, printerParams(YK_RGB));
    EXPECT_LT(compareUnseen(photoProfile, photoPrinter, random, 300, 300).predicted.mean(), 0.2);
    expectGoodGreys(photoProfile, photoPrinter, 1);

    // Black, which has few neighbours in its corner, read as ever paler greys.
    for (const double lightness : {50, 70, 100}) {
        SCOPED_TRACE(lightness);
        MeasuredPatches withoutBlack;
        // Device(3) is three zeros, the black patch. With braces it would be a single channel of
        // value 3.
        for (const Device& device : rgbChart(6))
            withoutBlack.add(YK_RGB, device, device == Device(3) ? Triple{lightness, 0, 0} : photoPrinter.lab(device));
        const Device black = build(withoutBlack, printerParams(YK_RGB)).device({0, 0, 0});
        EXPECT_LT(photoPrinter.lab(black)[0], 9);
    }

    // One of two papers, whichever comes first, was read as a yellow so pale that it seems the lighter one.
    photoChart.push_back(photoChart.back());
    for (const std::size_t misread : {photoChart.size() - 1, photoChart.size() - 2}) {
        SCOPED_TRACE(misread);
        MeasuredPatches twoPapers;
        for (std::size_t i = 0; i < photoChart.size(); ++i) {
            Triple lab = photoPrinter.lab(i == misread ? Device{255, 255, 204} : photoChart[i]);
            // The raise makes the yellow lighter than the true paper. Picking the lightest patch
            // as paper would then tint the whites and greys that expectGoodGreys checks.
            lab[0] += i == misread ? 0.6 : 0;
            twoPapers.add(YK_RGB, photoChart[i], lab);
        }
        expectGoodGreys(build(twoPapers, printerParams(YK_RGB)), photoPrinter, 1);
    }

    // Patches that weren't read at all, the paper among them.
    const TestPrinter packagePrinter{YK_6COLOR};
    std::vector<Device> packageChart = inkChart(YK_6COLOR, 600);
    packageChart.push_back(packageChart.front());
    MeasuredPatches packagePatches;
    // A patch without a reading arrives as Lab 0, 0, 0, like a perfect black. Index 0, 29 up to
    // 580 are hit, 21 in all, with the first paper among them. The second paper at index 600 keeps
    // its reading.
    for (std::size_t i = 0; i < packageChart.size(); ++i)
        packagePatches.add(YK_6COLOR, packageChart[i], i % 29 ? packagePrinter.lab(packageChart[i]) : Triple{});
    const Params params = printerParams(YK_6COLOR);
    YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), 1);
    EXPECT_LT(compareUnseen(build(packagePatches, params), packagePrinter, random, 300, 300).predicted.mean(), 0.5);
}

TEST(PrinterProfile, FitsMattePaper) {
    const TestPrinter printer{.matte = 0.016};
    const BuiltProfile profile = build(measure(printer, usualChart()), printerParams(YK_CMYK));
    // The surface reflection limits how dark black can get, so 19 is allowed in place of 9.
    for (const int intent : {0, 1, 2})
        expectGoodGreys(profile, printer, intent, 19);
}

// Toner that spreads a lot soon prints the same however much there is of it. No colour may be lost on the way back.
TEST(PrinterProfile, HasNoStrayColoursWithStrongDotGain) {
    const TestPrinter printer{YK_RGB, {.dotGain = 0.4}};
    const auto printed = [&](Device device) {
        // Squares the share of light: 0 and 255 stay, 128 becomes 64. In the chart of eight steps,
        // 36 falls to 5, so the darkest steps print nearly alike and are hard to tell apart on the
        // way back.
        for (double& value : device)
            value *= value / 255;
        return printer.lab(device);
    };
    Random random;
    MeasuredPatches patches;
    for (const Device& device : rgbChart(8)) {
        Triple lab = printed(device);
        for (double& value : lab)
            value += random.noise();
        patches.add(YK_RGB, device, lab);
    }
    const Params params = printerParams(YK_RGB);
    YKProfilePrinterParamsSetSmoothness(params.get(), 100);
    const BuiltProfile profile = build(patches, params);
    std::vector<Triple> truth;
    for (const Device& device : rgbChart(13))
        truth.push_back(printed(device));
    Errors errors;
    const std::vector<Device> separated = profile.devices(truth, 3);
    for (std::size_t i = 0; i < truth.size(); ++i)
        errors.add(truth[i], printed(separated[i]));
    // Looks at the worst colour, because a mean would hide a stray one: an error of 50 among these
    // 2197 colours adds just 0.02 to it.
    EXPECT_LT(std::ranges::max(errors.all), 8);
}

// A chart without dark patches still tells a lot about them.
TEST(PrinterProfile, ThinksOnIntoTheDark) {
    const TestPrinter printer;
    std::vector<Device> chart = usualChart();
    // Removes what prints darker than a lightness of 20. compareUnseen still draws from the whole
    // range up to 300 percent, so the dark colours have to be extrapolated.
    std::erase_if(chart, [&](const Device& device) { return printer.lab(device)[0] < 20; });
    const BuiltProfile profile = build(measure(printer, chart), printerParams(YK_CMYK));
    Random random;
    EXPECT_LT(compareUnseen(profile, printer, random, 300, 300).predicted.mean(), 0.4);
}

// The values below are given by position. patches counts for ink spaces only; RGB takes
// rgbChart(7), which has 343 patches anyway.
struct Kind {
    int space, patches;
    double inkLimit;
    double predicted, printedAgain; // mean errors that are allowed
};

class PrinterKinds : public testing::TestWithParam<Kind> {};

INSTANTIATE_TEST_SUITE_P(, PrinterKinds,
                         testing::Values(Kind{YK_RGB, 343, 300, 0.2, 0.3}, Kind{YK_CMYK, 400, 260, 0.3, 0.5},
                                         Kind{YK_6COLOR, 800, 320, 0.5, 0.9}, Kind{YK_8COLOR, 1000, 350, 0.8, 1}));

TEST_P(PrinterKinds, NeedFewPatches) {
    const auto [space, count, inkLimit, mostPredicted, mostAgain] = GetParam();
    const TestPrinter printer{space};
    const Params params = printerParams(space, {.inkLimit = inkLimit});
    // Here and below, spaces with more inks are told apart by their constants being greater than
    // YK_CMYK.
    if (space > YK_CMYK)
        YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), 1); // it takes long
    const BuiltProfile profile =
        build(measure(printer, space == YK_RGB ? rgbChart(7) : inkChart(space, count)), params);
    EXPECT_THAT(IccCheck::faults(profile.bytes), IsEmpty());
    EXPECT_EQ(profile.profile->colorSpace(), space);
    Random random;
    // Draws with the same limit the profile was built with, so each colour can be separated within
    // it.
    auto [predicted, printedAgain] = compareUnseen(profile, printer, random, 300, inkLimit);
    EXPECT_LT(predicted.mean(), mostPredicted);
    EXPECT_LT(printedAgain.mean(), mostAgain);
    expectGoodGreys(profile, printer, 1);
    if (space <= YK_CMYK) {
        EXPECT_LT(lossBehindTheEdge(profile, printer), 4);
    }
}
