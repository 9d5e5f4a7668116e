/*
 * Checks the patch sets that the library proposes for printing: generated ones, fixed ones, ramps
 * for linearization and a small second chart. The helpers call the library and turn its colour
 * arrays into plain vectors of device values, releasing the arrays on the way. One shared check
 * holds the rules for a usable set, such as whole values, present solids and a kept ink limit. The
 * other tests ask what a set is good for, by printing it with a model printer and judging the
 * profile or the colours that come out.
 */
#include "Printers.h"

#include <refrax/chart.h>

#include <set>

using testing::Contains;

namespace {

// Types whose number of patches the caller chooses. For more than four inks the colour space
// itself serves as the type.
constexpr int cmykOfAnySize = 17, rgbOfAnySize = 18;

// Copies the device values and then releases the array, so the pointer mustn't be used afterwards.
// A refused request with a count of 0 gives an empty vector.
std::vector<Device> taken(_YKColor** colours, int count) {
    std::vector<Device> devices;
    for (int i = 0; i < count; ++i)
        devices.emplace_back(colours[i]->coordinates().begin(), colours[i]->coordinates().end());
    YKReleaseChart(colours, count);
    return devices;
}

Ref<_YKInkLimit> inkLimit(int space, double percent) {
    return Ref<_YKInkLimit>::adopt(YKInkLimitCreate(space, percent));
}

std::vector<Device> fixedSet(int type, int space, double limit) {
    int count = -1;
    // The ink limit is a temporary that lives until the end of this statement, long enough for the
    // call.
    _YKColor** colours = YKChartCreate(type, inkLimit(space, limit).get(), &count);
    return taken(colours, count);
}

// With ramps the patches are placed by how the measured printer behaves, without them by the type
// and inks alone.
std::vector<Device> generated(int space, int wanted, double limit, double ratio = 50,
                              const MeasuredPatches* ramps = nullptr) {
    const int type = space == YK_RGB ? rgbOfAnySize : space == YK_CMYK ? cmykOfAnySize : space;
    constexpr Triple further[] = {{65, 58, 88}, {60, -75, 5}, {25, 35, -65}, {48, 70, 45}};
    Colors inks;
    // Just the inks after the first four need a colour. RGB and CMYK add none, and YK_6COLOR takes
    // the first two of the list.
    for (int ink = 4; ink < fixedCoordinateCount(space); ++ink)
        inks.add(YK_LAB, further[ink - 4]);
    const auto most = inkLimit(space, limit);
    int count = -1;
    _YKColor** colours =
        ramps ? YKChartCreateAdvWithLinearization(type, most.get(), inks.data(), inks.size(), ratio, wanted, &count,
                                                  ramps->targets.data(), ramps->measured.data(), ramps->targets.size())
              : YKChartCreateAdv(type, most.get(), inks.data(), inks.size(), 3, ratio, wanted, &count);
    return taken(colours, count);
}

std::vector<Device> linearization(int space, int steps) {
    int count = -1;
    _YKColor** colours = YKLinearizationPatchesCreate(space, steps, &count);
    return taken(colours, count);
}

void expectSound(const std::vector<Device>& set, int space, std::size_t count, double limit) {
    ASSERT_EQ(set.size(), count);
    const Device paper(fixedCoordinateCount(space), space == YK_RGB ? 255 : 0);
    const std::size_t papers = std::ranges::count(set, paper);
    EXPECT_GE(papers, 1u);
    // Paper may occur several times, but any other patch just once. With 50 patches of which 3 are
    // paper, 48 different ones must remain.
    EXPECT_EQ(std::set(set.begin(), set.end()).size(), count - papers + 1);
    for (std::size_t ink = 0; ink < paper.size(); ++ink) {
        Device solid = paper;
        // Turns one channel to its other end: an ink from 0 to 100, an RGB value from 255 to 0.
        solid[ink] = fullValue(space) - solid[ink];
        EXPECT_THAT(set, Contains(solid));
    }
    // Values have to be whole, so a limit of 260.5 allows a sum of 260 at most. RGB values aren't
    // amounts of ink and have no limit.
    EXPECT_TRUE(std::ranges::all_of(set, [&](const Device& device) {
        const auto whole = [&](double v) { return v == std::round(v) && v >= 0 && v <= fullValue(space); };
        return std::ranges::all_of(device, whole) &&
               (space == YK_RGB || std::accumulate(device.begin(), device.end(), 0.0) <= limit);
    }));
}

// Builds a profile from the chart as the model prints it, then compares what the profile says with
// what the model prints for 3000 colours that don't come from the chart.
double meanError(const TestPrinter& printer, const std::vector<Device>& chart) {
    const BuiltProfile profile = build(measure(printer, chart), printerParams(printer.space));
    Random random;
    std::vector<Device> probes(3000);
    std::ranges::generate(probes, [&] { return random.device(printer.space, 300); });
    const std::vector<Triple> said = profile.labs(probes);
    Errors errors;
    for (std::size_t i = 0; i < probes.size(); ++i)
        errors.add(printer.lab(probes[i]), said[i]);
    return errors.mean();
}

} // namespace

TEST(PatchSets, HaveTheAskedCountKeepTheLimitAndComeAgain) {
    // The counts include 50 and 6000, the ends of the allowed range. A limit of 100 percent leaves
    // room for a single solid, which the set must still contain.
    struct {
        int space, count;
        double limit;
    } const cases[] = {{YK_RGB, 50, 300},    {YK_RGB, 6000, 300},   {YK_CMYK, 50, 400},    {YK_CMYK, 2033, 260.5},
                       {YK_CMYK, 6000, 100}, {YK_5COLOR, 401, 500}, {YK_6COLOR, 799, 140}, {YK_7COLOR, 600, 333},
                       {YK_8COLOR, 50, 800}, {YK_8COLOR, 6000, 120}};
    for (const auto& [space, count, limit] : cases) {
        SCOPED_TRACE(testing::Message() << space << ": " << count);
        const auto set = generated(space, count, limit);
        expectSound(set, space, count, limit);
        // The same request has to give the same patches in the same order, or measurements
        // couldn't be matched to a chart that is made again.
        EXPECT_EQ(set, generated(space, count, limit));
    }
}

TEST(PatchSets, OfFixedSize) {
    const int counts[] = {50, 50, 343, 729, 1728, 328, 530, 917, 1379, 2989};
    for (int type = 0; type < 10; ++type) {
        SCOPED_TRACE(type);
        // Types 1 to 4 are for RGB; 0 and 5 to 9 are for CMYK.
        const int space = type >= 1 && type <= 4 ? YK_RGB : YK_CMYK;
        expectSound(fixedSet(type, space, 280), space, counts[type], 280);
    }
}

TEST(PatchSets, PublishedOnesAreAsPublishedWhateverTheLimit) {
    std::vector<Device> standard;
    for (const PatchLab& patch : offsetChart())
        standard.push_back(patch.device);
    EXPECT_EQ(fixedSet(12, YK_CMYK, 200), standard);
    // The shorter set is the beginning of the longer one.
    standard.resize(1485);
    EXPECT_EQ(fixedSet(10, YK_CMYK, 200), standard);
    const auto older = fixedSet(11, YK_CMYK, 200);
    EXPECT_EQ(older.size(), 928u);
    // This set repeats patches: 928 - 836 = 92 of them are copies.
    EXPECT_EQ(std::set(older.begin(), older.end()).size(), 836u);
}

TEST(PatchSets, WrongWishesAreRefused) {
    const auto limit = inkLimit(YK_CMYK, 300);
    // Besides unknown types there is one of fixed size, 5. The counts lie just outside 50 to 6000,
    // and NAN is there because it slips through a check made of plain comparisons.
    struct {
        int type, count;
        double ratio;
    } const cases[] = {{19, 800, 50}, {-1, 800, 50},  {5, 800, 50},   {13, 800, 50}, // an ink is missing
                       {17, 49, 50},  {17, 6001, 50}, {17, 800, 101}, {17, 800, NAN}};
    for (const auto& [type, wanted, ratio] : cases) {
        // Both start with values that a refusal must overwrite, so the test sees that the call
        // sets them.
        int count = -1;
        RFStatus status = YK_OK;
        EXPECT_FALSE(YKChartCreateAdv(type, limit.get(), nullptr, 0, 3, ratio, wanted, &count, &status));
        EXPECT_EQ(std::pair(count, status), std::pair(0, RFStatus(YK_BAD_PARAMETER)));
    }
    // This call has no way to say how many patches are wanted, so a type of free size gives
    // nothing. Below, a ramp needs two steps, and Lab isn't a space of inks.
    EXPECT_TRUE(fixedSet(cmykOfAnySize, YK_CMYK, 300).empty());
    EXPECT_TRUE(linearization(YK_CMYK, 1).empty());
    EXPECT_TRUE(linearization(YK_LAB, 28).empty());
}

// The higher the ratio, the lighter the set: its average L* has to rise by more than 3 with each
// half of the range.
TEST(PatchSets, FollowTheDarkLightRatio) {
    const auto lightness = [](double ratio) {
        double sum = 0;
        for (const Device& device : generated(YK_CMYK, 800, 320, ratio))
            sum += TestPrinter().lab(device)[0];
        return sum / 800;
    };
    EXPECT_LT(lightness(0) + 3, lightness(50));
    EXPECT_LT(lightness(50) + 3, lightness(100));
}

TEST(PatchSets, OfEightInksAreNotMostlyBlack) {
    const auto isBlack = [](const Device& device) { return TestPrinter{YK_8COLOR}.lab(device)[0] < 35; };
    // Many inks on top of each other are nearly always dark, so without care most patches would
    // look alike. At most 1099 of the 2000 may be that dark.
    EXPECT_LT(std::ranges::count_if(generated(YK_8COLOR, 2000, 800), isBlack), 1100);
}

TEST(PatchSets, LinearizationRampsShareOneWhite) {
    for (const auto& [space, ramps] : {std::pair{YK_RGB, 7}, {YK_CMYK, 8}, {YK_6COLOR, 10}})
        for (const int steps : {2, 28, 100})
            expectSound(linearization(space, steps), space, ramps * (steps - 1) + 1, 300);
}

TEST(PatchSets, LinearizedOnesWasteLittleOnBlockedShadows) {
    MeasuredPatches ramps; // nothing changes beyond half of an ink
    for (const Device& device : linearization(YK_CMYK, 28)) {
        Device blocked = device;
        // An ink of 30 prints like 60, and anything from 50 on like the solid.
        for (double& ink : blocked)
            ink = std::min(2 * ink, 100.0);
        ramps.targets.add(YK_CMYK, device);
        ramps.measured.add(YK_SPECTRAL, TestPrinter().reflectance(blocked));
    }
    const auto wasted = [](const std::vector<Device>& set) {
        // Cyan between 50 and 100 prints like the solid here and teaches nothing. The solid itself
        // doesn't count, since each set must have it.
        return std::ranges::count_if(set, [](const Device& device) { return device[0] > 50 && device[0] < 100; });
    };
    const auto set = generated(YK_CMYK, 800, 400, 50, &ramps);
    expectSound(set, YK_CMYK, 800, 400);
    EXPECT_LT(2 * wasted(set), wasted(generated(YK_CMYK, 800, 400)));
}

TEST(PatchSets, LinearizedOnesSurviveAMisreadPatch) {
    const auto chart = linearization(YK_CMYK, 28);
    // Counts the generated patches in five ranges of cyan after one patch of the cyan ramp was
    // read wrongly. No value means that all were read well, and 0 means the paper.
    const auto spread = [&](std::optional<int> misread, const Triple& lab) { // patches by cyan
        MeasuredPatches ramps;
        for (const Device& device : chart) {
            const bool isMisread = misread && device == Device{double(*misread), 0, 0, 0};
            ramps.add(YK_CMYK, device, isMisread ? lab : TestPrinter().lab(device));
        }
        std::array<int, 5> counts{};
        // The divisor is a bit more than a fifth of 100, so that the solid falls into the last
        // range: 100 / 20.5 is 4.9, which becomes 4.
        for (const Device& device : generated(YK_CMYK, 800, 400, 50, &ramps))
            ++counts[std::size_t(device[0] / 20.5)];
        return counts;
    };
    const auto sound = spread({}, {});
    std::set<int> steps;
    for (const Device& device : chart)
        if (device[1] + device[2] + device[3] == 0 && device[0] > 0)
            steps.insert(int(device[0]));
    // The tenth of the cyan tones, which the set has sorted.
    const int middle = *std::next(steps.begin(), 9);
    for (const int misread : {0, middle, 100})
        for (const Triple& lab : {Triple{0, 0, 0}, Triple{20, 60, 40}}) { // unread, or another patch's colour
            const auto counts = spread(misread, lab);
            for (std::size_t part = 0; part < counts.size(); ++part)
                EXPECT_NEAR(counts[part], sound[part], 0.25 * sound[part]) << misread << ", part " << part;
        }
}

TEST(PatchSets, GiveABetterProfileThanALargerGrid) {
    std::vector<Device> grid;
    // Counts through the grid like a number with digits: cyan changes fastest, in steps of 20, and
    // black slowest, through 0, 33, 67 and 100. That makes 864 patches against the 800 of the
    // generated set.
    for (int i = 0; i < 6 * 6 * 6 * 4; ++i)
        grid.push_back({20.0 * (i % 6), 20.0 * (i / 6 % 6), 20.0 * (i / 36 % 6), std::round(100.0 / 3 * (i / 216))});
    for (const auto& [space, plain] : {std::pair{YK_CMYK, grid}, {YK_RGB, rgbChart(10)}}) {
        const TestPrinter printer{space};
        const double ours = meanError(printer, generated(space, 800, 300)), theirs = meanError(printer, plain);
        RecordProperty("meanErrors" + std::to_string(space), std::to_string(ours) + " " + std::to_string(theirs));
        EXPECT_LT(ours, theirs);
    }
}

// From a first chart of 50 patches the library picks 50 more that should print as given Lab values
// on this printer. The comparison is relative to the paper, for which the first patch of the new
// chart serves.
TEST(PatchSets, ASecondSmallChartHitsTheCriticalColours) {
    int wanted = 0;
    _YKColor** labs = YKColorCorrectionValuesLabCreate(&wanted);
    ASSERT_EQ(wanted, 50);
    for (const int space : {YK_RGB, YK_CMYK}) {
        const TestPrinter printer{space, {.dotGain = 0.24}};
        MeasuredPatches first;
        // The comparison is used as the type: 1 is the RGB set and 0 the CMYK set, both with 50
        // patches.
        for (const Device& device : fixedSet(space == YK_RGB, space, space == YK_RGB ? 300 : 400)) {
            first.targets.add(space, device);
            first.measured.add(YK_SPECTRAL, printer.reflectance(device));
        }
        int count = 0;
        _YKColor** colours = YKOptimizedTargetCreate(space == YK_RGB, labs, wanted, first.targets.data(),
                                                     first.measured.data(), first.targets.size(), &count, nullptr);
        const auto second = taken(colours, count);
        ASSERT_EQ(std::set(second.begin(), second.end()).size(), 50u);
        const Triple paper = labToXyz(printer.lab(second.front()));
        Errors errors;
        for (int i = 0; i < count; ++i)
            errors.add(labs[i]->triple(), xyzToLab(labToXyz(printer.lab(second[i])), paper));
        EXPECT_LT(errors.mean(), 2) << space;
    }
    YKReleaseChart(labs, wanted);
}
