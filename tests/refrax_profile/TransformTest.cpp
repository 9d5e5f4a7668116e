/*
 * Holds the engine's transforms against Little CMS, which serves as the reference, and then
 * against values that can be worked out by hand. Profiles come from the fixtures as bytes; some
 * tests save them and go through the public calls that take paths, others build the engine's
 * transform objects directly from the bytes. Device values travel in the engine's scales, 0 to 255
 * for RGB and 0 to 100 for inks, so the reference has to be converted before the two can be
 * compared. The last tests cover densities as input, refusals with their status codes, and use
 * from two threads.
 */
#include "Fixtures.h"

#include <random>
#include <thread>

namespace {

// What Little CMS itself makes of a colour, in its own scales.
std::vector<double> plainLcms(const std::string& source, const std::string& destination, int intent,
                              std::vector<double> colour) {
    // The wrappers own the handles, so they are closed on every way out of the function.
    const LcmsProfile from(cmsOpenProfileFromMem(source.data(), cmsUInt32Number(source.size())));
    const LcmsProfile to(cmsOpenProfileFromMem(destination.data(), cmsUInt32Number(destination.size())));
    // Zero bytes together with the floating flag is how Little CMS names doubles. The cache of the
    // last pixel is switched off.
    const LcmsTransform transform(cmsCreateTransform(
        from.get(), cmsFormatterForColorspaceOfProfile(from.get(), 0, true), to.get(),
        cmsFormatterForColorspaceOfProfile(to.get(), 0, true), cmsUInt32Number(intent), cmsFLAGS_NOCACHE));
    // Little CMS takes RGB doubles from 0 to 1 but inks from 0 to 100, as the engine does. So
    // 127.5 goes in as 0.5, while an ink of 50 stays 50.
    if (cmsGetColorSpace(from.get()) == cmsSigRgbData)
        for (double& value : colour)
            value /= 255;
    // Little CMS writes as many values as the destination has channels without being told the
    // room. Eight is enough for the widest space tested here; the rest is cut off afterwards.
    std::vector<double> result(8);
    cmsDoTransform(transform.get(), colour.data(), result.data(), 1);
    result.resize(cmsChannelsOf(cmsGetColorSpace(to.get())));
    const bool rgb = cmsGetColorSpace(to.get()) == cmsSigRgbData;
    // Brings RGB back to the engine's 255 and cuts whatever lies outside the scale: 1.02 becomes
    // 260.1 and then 255, an ink of -0.3 becomes 0.
    for (double& value : result)
        value = std::clamp(value * (rgb ? 255 : 1), 0.0, rgb ? 255.0 : 100.0);
    return result;
}

} // namespace

// Matrix, curve and table profiles of three to eight channels into each other, with every intent.
TEST(Transform, EqualsLittleCms) {
    std::vector<std::string> profiles{displayProfile(2, ToneCurve::gamma(2.2)), displayProfile(4, ToneCurve::srgb()),
                                      displayProfile(2, ToneCurve::sampled({0, 0.1, 0.5, 1}))};
    // Odd space numbers get a version 2 profile and even ones version 4, so that both versions
    // meet in the pairs below.
    for (const int space : deviceSpaces)
        profiles.push_back(tableProfile(space, space % 2 ? 2 : 4));

    // A fixed seed, so that a failure comes back with the same colours.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> share;
    const TemporaryFolder folder;
    for (std::size_t from = 0; from < profiles.size(); ++from)
        for (std::size_t to = 0; to < profiles.size(); ++to)
            for (int intent = 0; intent <= 3; ++intent) {
                SCOPED_TRACE(testing::Message() << "profiles " << from << ", " << to << ", intent " << intent);
                // Both names are written anew in each round. The transform is therefore always
                // made from the files of its own round.
                const std::string source = folder.save("from.icc", profiles[from]),
                                  target = folder.save("to.icc", profiles[to]);
                // Starts as a value that is no success, so that the check below also proves that
                // the engine sets it.
                RFStatus status = -1;
                const auto transform = Ref<_YKTransform>::adopt(
                    YKTransformCreateHandleFromTwoProfiles(source.c_str(), target.c_str(), intent, &status));
                ASSERT_EQ(status, YK_OK);
                std::vector<double> device(transform->inputs);
                // One random colour for each pair and intent, spread over the full scale of the
                // source space.
                for (double& value : device)
                    value = fullValue(transform->inputSpace) * share(random);
                const auto result = Ref<_YKColor>::adopt(
                    YKTransformDoTransform(transform.get(), colour(transform->inputSpace, device).get(), &status));
                ASSERT_EQ(status, YK_OK);
                EXPECT_EQ(YKColorGetColorSpace(result.get()), transform->outputSpace);
                expectNear(coordinates(result), plainLcms(profiles[from], profiles[to], intent, device), 1.0 / 256);
            }
}

// Users cut off the fraction of what they draw: every whole value has to come back whole.
TEST(Transform, KeepsWholeRgbValues) {
    const auto display = _YKProfile::fromBytes(displayProfile(4, ToneCurve::srgb()));
    // The same profile at both ends has to cancel out, here with the absolute intent.
    const auto same = Ref<_YKTransform>::adopt(new _YKTransform(std::array{display, display}, 3));
    for (int value = 0; value <= 255; ++value) {
        const Triple grey{double(value), double(value), double(value)};
        Triple result;
        same->apply(grey.data(), result.data());
        // Compared without tolerance on purpose: 254.9999 would be cut to 254.
        EXPECT_EQ(result, grey);
    }
    // White from Lab must reach the very top of all three channels, although its way there leads
    // through the profile's matrix and curves only once.
    const Triple white{100, 0, 0};
    Triple rgb;
    _YKTransform::fromLab(display, 3)->apply(white.data(), rgb.data());
    EXPECT_EQ(rgb, (Triple{255, 255, 255}));
}

// Prints end at 128, the colours of displays don't: their gamuts would look cut off.
TEST(Transform, ReachesTheColoursOfWideDisplays) {
    const Matrix3 rec2020 = rgbToXyzMatrix({{{0.708, 0.292}, {0.170, 0.797}, {0.131, 0.046}}}, {0.3127, 0.3290});
    const auto display = _YKProfile::fromBytes(displayProfile(4, ToneCurve::gamma(1), rec2020));
    const auto toLab = _YKTransform::toLab(display, 3);
    for (const Triple& rgb : {Triple{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}) {
        // With a gamma of 1 the matrix alone gives the colour's XYZ. It is relative to D65 and has
        // to be adapted to D50, the white of profile Lab, before it can be compared. The engine
        // gets the same colour as 255 times the primary.
        const Triple expected = xyzToLab(adaptation(whiteD65, whiteD50) * (rec2020 * rgb)), device = 255 * rgb;
        Triple lab;
        toLab->apply(device.data(), lab.data());
        EXPECT_LT(deltaE76(lab, expected), 0.1) << lab[1] << ", " << lab[2];
    }
}

// Paper keeps its tint in an absolute transform, and loses it in a relative one.
TEST(Transform, KnowsTheColourOfThePaper) {
    const auto printer = _YKProfile::fromBytes(tableProfile(YK_CMYK));
    const std::vector<double> noInk(4);
    std::vector<double> lab(3);
    // Intent 1 is relative: bare paper becomes the white of Lab, whatever its own colour.
    _YKTransform::toLab(printer, 1)->apply(noInk.data(), lab.data());
    expectNear(lab, {100, 0, 0}, 0.01);
    // Intent 3 is absolute and gives the paper as measured. With a Y of 0.84 its L* is about 93,
    // well away from the 100 above.
    const Triple paper = xyzToLab({0.8, 0.84, 0.66});
    _YKTransform::toLab(printer, 3)->apply(noInk.data(), lab.data());
    expectNear(lab, {paper.begin(), paper.end()}, 0.02);
}

// A transform whose source is CMYK also accepts a colour in densities and turns it into inks
// first.
TEST(Transform, TakesDensitiesAsInks) {
    const auto printer = _YKProfile::fromBytes(tableProfile(YK_CMYK)), lab = _YKProfile::lab();
    // Plain handles without ownership; the two references above have to live until the transform
    // is made.
    const YKProfileRef profiles[] = {printer.get(), lab.get()};
    const auto transform = Ref<_YKTransform>::adopt(YKTransformCreate(profiles, 2, 1));
    // Sends one colour through the transform and gives back its coordinates. No status is asked
    // for, which the call has to allow.
    const auto seen = [&](int space, const std::vector<double>& values) {
        return coordinates(
            Ref<_YKColor>::adopt(YKTransformDoTransform(transform.get(), colour(space, values).get(), nullptr)));
    };
    // No density at all is bare paper. A density of 1 lets a tenth of the light back, so it counts
    // as 100 * (1 - 0.1) = 90 percent of ink. The third density belongs to the first ink.
    expectNear(seen(YK_DENSITY_T, {0, 0, 0}), seen(YK_CMYK, {0, 0, 0, 0}), 1e-6);
    expectNear(seen(YK_DENSITY_T, {0, 0, 1}), seen(YK_CMYK, {90, 0, 0, 0}), 1e-6);
}

TEST(Transform, RefusesWhatItCantDo) {
    const TemporaryFolder folder;
    const std::string display = folder.save("display.icc", displayProfile(4, ToneCurve::srgb()));
    const std::string garbage = folder.save("garbage.icc", std::string(5000, 'x'));
    // No path, a path to nothing, a folder, and a file that is long enough but holds no profile.
    // Which error each one gives is left open; it only must not be success.
    for (const char* other : {(const char*)nullptr, "/missing.icc", "/", garbage.c_str()})
        EXPECT_NE(statusOf([&](RFStatus* status) {
                      EXPECT_EQ(YKTransformCreateHandleFromTwoProfiles(display.c_str(), other, 3, status), nullptr);
                  }),
                  YK_OK);
    const auto transform =
        Ref<_YKTransform>::adopt(YKTransformCreateHandleFromTwoProfiles(display.c_str(), display.c_str(), 3));
    // Checks that a refusal gives no colour, and hands on its status for the exact comparison.
    const auto refuses = [&](_YKTransform* used, _YKColor* input) {
        return statusOf([&](RFStatus* status) { EXPECT_EQ(YKTransformDoTransform(used, input, status), nullptr); });
    };
    const auto cmyk = colour(YK_CMYK, {0, 0, 0, 0}), rgb = colour(YK_RGB, {0, 0, 0});
    EXPECT_EQ(refuses(transform.get(), nullptr), YK_BAD_PARAMETER);
    EXPECT_EQ(refuses(nullptr, rgb.get()), YK_BAD_PARAMETER);
    // A colour that exists but is in the wrong space has a status of its own, so callers can tell
    // it from a null handle.
    EXPECT_EQ(refuses(transform.get(), cmyk.get()), spaceMismatch);
    EXPECT_EQ(statusOf([&](RFStatus* status) {
                  // The array is there, but both handles in it are null.
                  const YKProfileRef none[2]{};
                  EXPECT_EQ(YKTransformCreate(none, 2, 3, status), nullptr);
              }),
              YK_BAD_PARAMETER);
    // Releasing nothing has to be harmless.
    YKTransformRelease(nullptr);
    YKProfileRelease(nullptr);
}

// Two threads, each with objects of its own, come to the same results as one.
TEST(Transform, WorksInTwoThreads) {
    const std::string cmyk = tableProfile(YK_CMYK), rgb = displayProfile(2, ToneCurve::gamma(2.2));
    // Builds the profiles and the transform anew in every round, so that the threads share only
    // the two strings, which they just read. The remainder of i leads through all four intents,
    // fifteen rounds each.
    const auto work = [&] {
        Triple sum{};
        for (int i = 0; i < 60; ++i) {
            const _YKTransform transform(std::array{_YKProfile::fromBytes(cmyk), _YKProfile::fromBytes(rgb)}, i % 4);
            for (int ink = 0; ink <= 100; ink += 10) {
                const double inks[] = {double(ink), 50, i / 3.0, 0};
                Triple result;
                transform.apply(inks, result.data());
                for (int channel = 0; channel < 3; ++channel)
                    sum[channel] += result[channel];
            }
        }
        return sum;
    };
    // Worked out before the threads start. Every run adds the same numbers in the same order, so
    // the sums can be compared exactly.
    const Triple expected = work();
    Triple first{}, second{};
    std::thread one([&] { first = work(); }), two([&] { second = work(); });
    // Both threads have to end before their sums are read.
    one.join();
    two.join();
    EXPECT_EQ(first, expected);
    EXPECT_EQ(second, expected);
}
