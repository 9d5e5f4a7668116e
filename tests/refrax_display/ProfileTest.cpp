/*
 * Checks saved display profiles against displays whose light can be computed. The parameterised
 * test crosses each synthetic display with each wish and looks at the video table, white, greys
 * and the predictions of Little CMS in both directions. The ProfileRoad tests look at single
 * settings and refusals on a shared fixture. Its parameters keep what a test has set, so the steps
 * within a test build on each other and their order matters, while made() measures with a fresh
 * profiler at each call.
 */
#include "ProfileRoad.h"

#include "display/PatchSets.h"
#include "display/VideoTable.h"
#include "refrax_profile/IccCheck.h"

#include <simulation/light.h>

namespace {

// Pairs the calls that set the parameters with the result they should have. The expectations are
// written out by hand and not read back from the parameters, so a change in set needs the matching
// change in white, luminance or tone.
struct Wish {
    std::string name;
    std::function<void(YKProfileParamsRef)> set;
    std::array<double, 2> white{}; // x, y; none: the display's own
    double luminance = 0;          // 0: as bright as the display gets
    // From a grey value between 0 and 1 to its share of the way from black to white.
    std::function<double(double)> tone;

    friend void PrintTo(const Wish& wish, std::ostream* stream) { *stream << wish.name; }
};

double gamma22(double value) {
    return std::pow(value, 2.2);
}

const std::vector<Wish> wishes{
    {"as it comes", [](auto) {}, {}, 0, gamma22},
    {"D50, 40 cd/m2, table, version 2",
     [](auto params) {
         YKProfileDisplayParamsSetWhitePointCIEIlluminant(params, 0);
         YKProfileDisplayParamsSetLuminanceType(params, 1);
         // Far below the 120, 180 and 250 cd/m2 of the synthetic displays, so each of them can
         // reach it.
         YKProfileDisplayParamsSetTargetLuminosity(params, 40);
         YKProfileDisplayParamsSetHitTargetLuminosity(params, true);
         YKProfileDisplayParamsSetProfileVersion(params, 2);
     },
     {0.3457, 0.3585},
     40,
     gamma22},
    {"D65, sRGB, matrix",
     [](auto params) {
         YKProfileDisplayParamsSetWhitePointCIEIlluminant(params, 2);
         YKProfileDisplayParamsSetSRGBGamma(params);
         YKProfileDisplayParamsSetProfileType(params, 1);
     },
     {0.3127, 0.3290},
     0,
     srgbDecoded},
    {"xy, gamma 1.8, matrix, version 2",
     [](auto params) {
         YKProfileDisplayParamsSetWhiteYxy(params, 1, 0.33, 0.34, 3);
         YKProfileDisplayParamsSetGamma(params, 1.8);
         YKProfileDisplayParamsSetProfileType(params, 1);
         YKProfileDisplayParamsSetProfileVersion(params, 2);
     },
     {0.33, 0.34},
     0,
     [](double value) { return std::pow(value, 1.8); }},
};

class DisplayProfiles : public testing::TestWithParam<std::tuple<SyntheticDisplay, Wish>> {};

} // namespace

TEST_P(DisplayProfiles, LookAsWantedAndTellTheTruth) {
    const auto& [display, wish] = GetParam();
    const TemporaryFolder folder;
    const Params params = newParams();
    wish.set(params.get());
    const Profiler profiler = newProfiler(params);
    measure(profiler, display);
    // Asserted, because without a profile the checks below would have nothing to judge.
    ASSERT_EQ(YKDiplayProfileObjectBuildProfile(profiler.get()), YK_OK);
    const SavedProfile profile = save(profiler, folder / "Display.icc");
    EXPECT_THAT(IccCheck::faults(readFile(profile.path)), testing::IsEmpty());

    // The table holds one ramp of tableSteps entries after another. Each is checked alone, because
    // the step from the end of one to the start of the next goes down. Equal neighbours pass.
    for (auto ramp = profile.videoTable().begin(); ramp != profile.videoTable().end(); ramp += tableSteps)
        EXPECT_TRUE(std::is_sorted(ramp, ramp + tableSteps));

    // White has the wanted colour and luminance, or else is as bright as the display gets with it.
    const Triple white = profile.shownBy(display, {1, 1, 1}), native = display.xyz({1, 1, 1});
    // A wished white is taken at the luminance that was reached, so the next check judges its
    // colour alone and the luminance is judged after it. Without a wish the display's native white
    // is wanted, and there a loss of brightness counts as well.
    const Triple wanted = wish.white[1] > 0 ? xyzFromChromaticity(wish.white[0], wish.white[1], white[1]) : native;
    EXPECT_LT(deltaE2000(xyzToLab(wanted, wanted), xyzToLab(white, wanted)), 0.5);
    // For 40 cd/m2 this allows 39.6 to 40.4. Otherwise one channel must be driven above 0.99,
    // since with all of them lower the display could still be brighter at the same colour.
    if (wish.luminance > 0) {
        EXPECT_NEAR(white[1], wish.luminance, 0.01 * wish.luminance);
    } else {
        EXPECT_GT(std::ranges::max(profile.drive({1, 1, 1})), 0.99) << "no channel is at its end";
    }

    // Greys are neutral and follow the tone curve. Only next to black the display's own black shows, which no table
    // takes away.
    for (int i = 0; i < 256; ++i) {
        // The display's black is the floor of the curve: on a display with black 0.2 and white
        // 120.2, tone 0 gives 0.2 / 120.2 = 0.0017 and tone 1 gives 1. A curve down to zero would
        // ask for less light than the black emits.
        const double share = std::lerp(display.black[1] / white[1], 1, wish.tone(i / 255.0));
        const Triple neutral = xyzToLab(share * wanted, wanted);
        // Differences are taken relative to the wanted white. Where the display can show the grey,
        // nearest returns that grey and the limit is 0.5; where it cannot, the limit grows by the
        // distance that is unavoidable.
        const auto isOff = [&](const Triple& xyz) { return deltaE2000(neutral, xyzToLab(xyz, wanted)); };
        EXPECT_LT(isOff(profile.shownBy(display, {i / 255.0, i / 255.0, i / 255.0})),
                  isOff(display.nearest(share * wanted)) + 0.5)
            << "grey " << i;
    }

    // Little CMS predicts what is measured, and finds the way back.
    std::mt19937 random(5);
    // The seed is fixed, so each run tests the same colours.
    std::uniform_real_distribution<double> any(0, 1);
    Differences forward, backward;
    for (int i = 0; i < 500; ++i) {
        Triple rgb{any(random), any(random), any(random)};
        // The bits of i choose the channels: 5 is binary 101 and gives {1, 0, 1}, 7 gives white.
        // Random colours would hardly ever hit these ends.
        if (i < 8) // the corners: primaries, white, black
            rgb = {double(i & 1), double(i >> 1 & 1), double(i >> 2)};
        // The light that the display really gives for this colour through the video table. Being
        // shown by the display, it is certainly a colour that the way back can reach.
        const Triple shown = profile.labOf(profile.shownBy(display, rgb));
        forward.add(deltaE2000(shown, profile.labOfRgb(rgb)));
        // The way back is judged by the light of the RGB it finds and not by its numbers, since
        // different numbers may look alike, above all near black.
        backward.add(deltaE2000(shown, profile.labOf(profile.shownBy(display, profile.rgbOfLab(shown)))));
    }
    EXPECT_LT(forward.mean, 0.5);
    EXPECT_LT(forward.largest, 1.5);
    EXPECT_LT(backward.mean, 0.5);
    EXPECT_LT(backward.largest, 1.5);
}

// Three displays and four wishes make 12 tests.
INSTANTIATE_TEST_SUITE_P(All, DisplayProfiles,
                         testing::Combine(testing::ValuesIn(syntheticDisplays()), testing::ValuesIn(wishes)));

namespace {

class ProfileRoad : public testing::Test {
protected:
    // The bluish display. It has no noise, so the same patches always read the same, and its black
    // of 0.3 and white of 180.3 cd/m2 explain the numbers expected below.
    const SyntheticDisplay& display = syntheticDisplays()[1];
    const TemporaryFolder folder;
    const Params params = newParams();

    // A profile of the display with the parameters as they are now.
    SavedProfile made(const std::string& name = "Made.icc") const {
        // A new profiler for each call, since a profiler keeps its own copy of the parameters and
        // would not see later changes to them.
        const Profiler profiler = newProfiler(params);
        measure(profiler, display);
        return save(profiler, folder / name);
    }
};

// The header's date and the checksum over it.
std::string withoutDate(std::string profile) {
    // Two saves at different times differ in these bytes, so they are blanked before files are
    // compared byte by byte. The fills reach up to byte 99, so the text must be at least 100 bytes
    // long. It is a copy, and the caller's stays as it was.
    std::fill_n(profile.begin() + 24, 12, '\0');
    std::fill_n(profile.begin() + 84, 16, '\0');
    return profile;
}

double luminance(const Triple& xyz) {
    return xyz[1];
}

} // namespace

TEST_F(ProfileRoad, LeavesANativeDisplayAlone) {
    // The table that changes nothing. The first two profiles must match it exactly, as rounding
    // alone would already alter what the display shows.
    const auto straight = linearTable();
    YKProfileDisplayParamsSetNativeGamma(params.get());
    EXPECT_EQ(made().videoTable(), straight);

    // A monitor that carries its calibration itself.
    YKProfileDisplayParamsSetWhitePointCIEIlluminant(params.get(), 0);
    YKProfileDisplayParamsSetHasInternalLUTs(params.get(), true);
    YKProfileDisplayParamsSetApplyLinearVideoLuts(params.get(), true);
    const SavedProfile profile = made();
    EXPECT_EQ(profile.videoTable(), straight);
    // The table is straight, so the values reach the display as they are and display.xyz can be
    // asked without shownBy.
    for (const double value : {0.0, 0.3, 1.0})
        EXPECT_LT(deltaE2000(profile.labOf(display.xyz({value, 0.5, 1})), profile.labOfRgb({value, 0.5, 1})), 0.3);

    // A display that already has the wanted curve: not by a step of 8 bits.
    const Params sameCurve = newParams();
    YKProfileDisplayParamsSetSRGBGamma(sameCurve.get());
    const Profiler profiler = newProfiler(sameCurve);
    measure(profiler, syntheticDisplays()[0]);
    const SavedProfile same = save(profiler, folder / "Same.icc");
    // One step of 8 bits in a table of 16 bits is 65535 / 255 = 257. The table is computed from
    // measurements here, so it need not be exactly straight.
    for (std::size_t i = 0; i < straight.size(); ++i)
        EXPECT_NEAR(same.videoTable()[i], straight[i], 257);
}

// Only its maker knows along which curve a projector's white segment comes in.
TEST_F(ProfileRoad, FindsTheColoursOfProjectorsWithAWhiteSegment) {
    // curve turns the light of the least channel, from 0 to 1, into the light of the segment. In
    // the second case 0.2 gives 0, 0.6 gives 0.5 and 1 gives 1. The curves that end at 0.15 or 0.2
    // leave the white far below twice the light of the colours.
    const struct {
        const char* name;
        double (*curve)(double);
        double room = 0; // its light on the screen
    } projectors[] = {
        {"as the colours", [](double light) { return light; }},
        {"from a fifth of the light on", [](double light) { return std::max(light - 0.2, 0.0) / 0.8; }},
        {"early", [](double light) { return std::pow(light, 0.7); }},
        {"early, and little", [](double light) { return 0.15 * std::pow(light, 0.7); }},
        {"the same in a lit room", [](double light) { return 0.2 * std::pow(light, 0.7); }, 11},
        {"late", [](double light) { return light * light; }},
        {"slowly at both ends", [](double light) { return light * light * (3 - 2 * light); }},
    };
    for (const auto& [name, curve, room] : projectors) {
        SCOPED_TRACE(name);
        SyntheticDisplay projector = projectorLike(syntheticDisplays()[0], curve);
        // Room light falls on every patch, so it is added to the black: 11 raises its luminance
        // from 0.2 to 11.2. The projector is a copy, and the shared display keeps its own black.
        for (double& light : projector.black)
            light += room;
        projector.noise = 0.001;
        const Profiler profiler = newProfiler(params);
        measure(profiler, projector);
        ASSERT_EQ(YKDiplayProfileObjectBuildProfile(profiler.get()), YK_OK);
        const SavedProfile profile = save(profiler, folder / "Projector.icc");
        Differences differences;
        // A grid of 9 x 9 x 9 colours in steps of 0.125, with i read as a number of base 9: 100
        // gives the digits 1, 2, 1 and so {0.125, 0.25, 0.125}.
        for (int i = 0; i < 729; ++i) {
            const Triple rgb = 0.125 * Triple{double(i % 9), double(i / 9 % 9), double(i / 81)};
            const Triple wanted = profile.labOf(profile.shownBy(projector, rgb));
            // Goes from the shown colour to RGB and shows that again. A wrong guess of the
            // segment's curve would ask for too much or too little light here.
            differences.add(deltaE2000(wanted, profile.labOf(profile.shownBy(projector, profile.rgbOfLab(wanted)))));
        }
        EXPECT_LT(differences.mean, 0.6);
        EXPECT_LT(differences.largest, 2);
    }
}

TEST_F(ProfileRoad, SavesWhatWasChangedAfterTheBuild) {
    const Profiler profiler = newProfiler(params);
    measure(profiler, display);
    ASSERT_EQ(YKDiplayProfileObjectBuildProfile(profiler.get()), YK_OK);
    const SavedProfile before = save(profiler, folder / "Made.icc");

    YKProfileDisplayParamsSetGamma(params.get(), 1.8);
    // Both saves use one path, but before has held its table since it was read, so the comparison
    // is still with the first file.
    EXPECT_EQ(save(profiler, folder / "Made.icc").videoTable(), before.videoTable()) << "the object has a copy";
    // Neither measuring nor building is repeated: the save that follows must apply the new gamma
    // to the readings already given.
    EXPECT_EQ(YKDisplayProfileObjectModifyParameters(profiler.get(), params.get()), YK_OK);
    const SavedProfile after = save(profiler, folder / "Made.icc");
    EXPECT_NE(after.videoTable(), before.videoTable());
    EXPECT_EQ(withoutDate(readFile(after.path)), withoutDate(readFile(made().path))) << "as if asked for at once";
}

TEST_F(ProfileRoad, TakesPatchesInAnyOrder) {
    const Profiler profiler = newProfiler(params);
    // The readings are kept, so the second profiler gets the very same numbers and can differ only
    // through the order of the sets.
    const std::vector<Readings> sets = measure(profiler, display);
    const Profiler backwards = newProfiler(params);
    EXPECT_EQ(sets[1].giveTo(backwards), YK_OK);
    EXPECT_EQ(sets[0].giveTo(backwards), YK_OK);
    // Both files have the same name, since the profile's description follows it. Each is read
    // before the other save can replace it.
    EXPECT_EQ(withoutDate(readFile(save(profiler, folder / "Made.icc").path)),
              withoutDate(readFile(save(backwards, folder / "Made.icc").path)));
}

TEST_F(ProfileRoad, TakesSpectra) {
    const simulation::Display panel;
    const Profiler profiler = newProfiler(params);
    std::vector<_YKColor*> targets, measured;
    for (const Triple& patch : patchesOf(profiler, false)) { // the first set alone will do
        targets.push_back(newColour(YK_RGB, patch));
        // Spectra in place of XYZ, which Readings cannot hold, so the lists are built and released
        // here.
        measured.push_back(newColour(YK_SPECTRAL, panel.emission(patch)));
    }
    EXPECT_EQ(YKDiplayProfileObjectSetPatches(profiler.get(), targets.data(), measured.data(), int(targets.size())),
              YK_OK);
    std::ranges::for_each(targets, YKColorRelease);
    std::ranges::for_each(measured, YKColorRelease);
    const SavedProfile profile = save(profiler, folder / "Made.icc");
    for (const Triple& rgb : {Triple{1, 1, 1}, Triple{0.2, 0.5, 0.9}, Triple{0.9, 0.1, 0.4}, Triple{0, 0, 0}}) {
        // drive ends at 1 but the panel takes levels up to 255, hence the factor.
        const Triple shown = simulation::xyz(panel.emission(255 * profile.drive(rgb)));
        EXPECT_LT(deltaE2000(profile.labOf(shown), profile.labOfRgb(rgb)), 0.2);
    }
}

TEST_F(ProfileRoad, PutsEverythingInside) {
    const auto metadata = Ref<_YKNameValueMap>::adopt(YKNameValueMapCreate());
    YKNameValueMapAddValue(metadata.get(), text("CreatorApp").get(), text("Chromaforge").get());
    YKProfileDisplayParamsSetDictTagMap(params.get(), metadata.get());
    YKProfileDisplayParamsSetWrite_mmod_Tag(params.get(), true);
    YKProfileDisplayParamsSet_mmod_TagInfo(params.get(), 1, 2, -3, 4);
    const Profiler profiler = newProfiler(params);
    measure(profiler, display);
    // The umlauts in the path and in the document must both survive as UTF-8. The description is
    // expected to be the file's name without folder and extension.
    const std::string path = save(profiler, folder / "Büro links.icc", "<cc:CxF>ü</cc:CxF>").path;

    EXPECT_THAT(IccCheck::faults(readFile(path)), testing::IsEmpty());
    EXPECT_EQ(Ref<_YKUniString>::adopt(YKProfileGetCxfDataBuffer(text(path.c_str()).get()))->utf8,
              "<cc:CxF>ü</cc:CxF>");
    const auto profile = _YKProfile::open(path);
    EXPECT_EQ(profile->description(), "Büro links");
    EXPECT_EQ(*profile->metadata()->find("CreatorApp"), "Chromaforge");
    const std::string monitor = profile->rawTag(signature("mmod"));
    // Reads the third of the four numbers, 8 bytes behind typeSize. The negative one shows that
    // its 32 bits are kept: -3 comes back as 4294967293.
    EXPECT_EQ(numberAt(monitor, typeSize + 8), std::uint32_t(-3));

    double ratio = 0;
    RFStatus status = -1;
    EXPECT_TRUE(YKProfileGetContrastRatio(text(path.c_str()).get(), &ratio, &status));
    // About 180.3 / 0.3 = 601.
    EXPECT_NEAR(ratio, display.xyz({1, 1, 1})[1] / display.black[1], 10);
}

TEST_F(ProfileRoad, RaisesBlackOnlyAsFarAsWanted) {
    const auto blackOf = [&](const SavedProfile& profile) { return profile.shownBy(display, {0, 0, 0}); };
    // Compared as exactly equal: without a wish for black the table has to start at 0, and any
    // drive above it would add light.
    EXPECT_DOUBLE_EQ(blackOf(made())[1], display.black[1]);
    // Asks for less contrast than the display's 601, so black has to rise to about 180.3 / 200 =
    // 0.9 cd/m2.
    YKProfileDisplayParamsSetContrastRatio(params.get(), 200);
    const SavedProfile profile = made();
    const Triple black = blackOf(profile), white = profile.shownBy(display, {1, 1, 1});
    EXPECT_NEAR(white[1] / black[1], 200, 2);
    // Compares black with the profile's white dimmed to the same luminance, so the colour alone
    // counts.
    EXPECT_LT(deltaE2000(xyzToLab(black, white), xyzToLab(black[1] / white[1] * white, white)), 1) << "neutral";
    // The contrast of 200 is still set and would give 0.9, so this also shows that a wished
    // luminance goes before it.
    YKProfileDisplayParamsSetBlackLuminance(params.get(), 1.5);
    EXPECT_NEAR(blackOf(made())[1], 1.5, 0.02);
    YKProfileDisplayParamsSetBlackLuminance(params.get(), 0.01); // darker than the display gets
    EXPECT_DOUBLE_EQ(blackOf(made())[1], display.black[1]);
}

TEST_F(ProfileRoad, SeesTheRoomsLight) {
    constexpr Triple grey{0.5, 0.5, 0.5};
    const auto shownGrey = [&](const SavedProfile& profile) { return luminance(profile.shownBy(display, grey)); };
    const double usual = shownGrey(made());
    // Stays on for the rest of the test. Alone it may change nothing; the light has to be given as
    // well.
    YKProfileDisplayParamsSetUseCIECAM02(params.get(), true);
    EXPECT_NEAR(shownGrey(made()), usual, 0.01 * usual) << "nobody measured the light";
    YKProfileDisplayParamsSetAmbient(params.get(), 500);
    EXPECT_NEAR(shownGrey(made()), usual, 0.01 * usual);
    // In dim light the grey must lose at least a fifth of its luminance, while 500 before left it
    // within one percent.
    YKProfileDisplayParamsSetAmbient(params.get(), 5);
    const SavedProfile dark = made();
    EXPECT_LT(shownGrey(dark), 0.8 * usual);
    EXPECT_NEAR(luminance(dark.shownBy(display, {1, 1, 1})), luminance(display.xyz({1, 1, 1})), 1) << "white stays";
    // Pictures keep their looks: what a lit room shows as this grey has to be darker here.
    const Triple lab{50, 0, 0};
    // Compares the two intents for the same Lab: the perceptual one must choose a green lower by
    // at least 0.02. The next check makes sure that its way there and back still agree, so L
    // returns as 50.
    EXPECT_LT(dark.rgbOfLab(lab, INTENT_PERCEPTUAL)[1], dark.rgbOfLab(lab)[1] - 0.02);
    EXPECT_NEAR(dark.labOfRgb(dark.rgbOfLab(lab, INTENT_PERCEPTUAL), INTENT_PERCEPTUAL)[0], 50, 0.5);
}

TEST_F(ProfileRoad, AddsTheVeilOfTheScreen) {
    const Profiler profiler = newProfiler(params);
    measure(profiler, display);
    // The first summands are the display's black, the second ones the veil of {1.9, 2, 1.6} that
    // lies over the screen.
    const Triple reading{0.28 + 1.9, 0.3 + 2, 0.36 + 1.6}; // black, from the viewer's place
    _YKColor* flare = newColour(YK_XYZ, reading);
    EXPECT_EQ(YKDiplayProfileObjectAddFlareMeasurements(profiler.get(), &flare, 1, 100), YK_OK);
    YKColorRelease(flare);
    const SavedProfile profile = save(profiler, folder / "Made.icc");
    for (const double value : {0.0, 0.1, 0.5, 1.0}) {
        Triple seen = profile.shownBy(display, {value, value, value});
        // Reading minus black leaves the veil, which is the same for each grey: black is seen as
        // 0.3 + 2 = 2.3 cd/m2. The profile has to predict this sum although its patches were read
        // without the veil.
        for (int axis = 0; axis < 3; ++axis)
            seen[axis] += reading[axis] - display.black[axis];
        EXPECT_LT(deltaE2000(profile.labOf(seen), profile.labOfRgb({value, value, value})), 0.3);
    }
}

TEST_F(ProfileRoad, RefusesWhatTellsNothing) {
    Instrument instrument(display);
    const std::vector<Triple> all = firstPatches(11);
    const Readings good = read(instrument, all);
    // Gives each case its own profiler, so no readings remain from the one before. A refusal may
    // come with the patches or at the build; the first one is returned.
    const auto statusWith = [&](const Readings& readings) {
        const Profiler profiler = newProfiler(params);
        const RFStatus given = readings.giveTo(profiler);
        return given != YK_OK ? given : YKDiplayProfileObjectBuildProfile(profiler.get());
    };
    EXPECT_EQ(statusWith(good), YK_OK);
    EXPECT_EQ(statusWith(read(instrument, {all.begin() + 2, all.end() - 1})), YK_NO_WHITE_PATCH);
    EXPECT_EQ(statusWith(read(instrument, {all.begin(), all.begin() + 8})), YK_TARGET_DATA_INVALID) << "no greys";

    Readings bad = good;
    // Entry 1 and the last one are both white. At 10 they are darker than other patches; with one
    // at 100 below, the two readings of white contradict each other.
    bad.xyz[1] = bad.xyz.back() = {10, 10, 10};
    EXPECT_EQ(statusWith(bad), YK_WHITE_DARKER_THAN_PATCHES);
    bad.xyz[1] = {100, 100, 100};
    EXPECT_EQ(statusWith(bad), YK_PATCHES_VARY);
    bad = good;
    bad.xyz[3][1] = NAN;
    EXPECT_EQ(statusWith(bad), YK_TARGET_DATA_INVALID);
    // One above the highest level, 255.
    EXPECT_EQ(statusWith({{{256, 0, 0}}, {{1, 1, 1}}}), YK_BAD_PARAMETER);

    const Profiler profiler = newProfiler(params);
    const auto saveTo = [&](const std::string& path) {
        return YKDisplayProfileObjectSaveProfile(profiler.get(), nullptr, text(path.c_str()).get());
    };
    // No readings have been given yet, so neither building nor saving has anything to work on. The
    // calls have to stay ahead of measure.
    EXPECT_EQ(YKDiplayProfileObjectBuildProfile(profiler.get()), YK_NOT_INITIALISED);
    EXPECT_EQ(saveTo(folder / "a.icc"), YK_NOT_INITIALISED);
    measure(profiler, display);
    // The folder "none" was never made, so the profile can be computed but not written.
    EXPECT_EQ(saveTo(folder / "none/a.icc"), fileWriteError);
    EXPECT_EQ(YKDisplayProfileObjectModifyParameters(profiler.get(), nullptr), YK_BAD_PARAMETER);
    EXPECT_EQ(YKDiplayProfileObjectBuildProfile(nullptr), YK_BAD_PARAMETER);
}
