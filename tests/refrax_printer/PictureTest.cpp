// How pictures come out of profiles. Little CMS converts them, and the profile's own forward table stands for the
// press.

#include "Printers.h"
#include "Ramps.h"

#include "printer/Hue.h"

using testing::Each;
using testing::Le;

namespace {

constexpr Triple white{255, 255, 255}, black{0, 0, 0};
constexpr int perceptual = INTENT_PERCEPTUAL, relative = INTENT_RELATIVE_COLORIMETRIC, saturation = INTENT_SATURATION;

// So many degrees round the colour circle of sRGB.
Triple pureHue(double degrees) {
    // Full within 60 degrees of the channel's own hue, then falling to nothing at 120. At 30
    // degrees red gives 255, green 127.5 and blue 0. The remainder makes 350 degrees lie 10 from
    // 0.
    const auto channel = [&](double own) {
        return 255 * std::clamp(2 - std::abs(std::remainder(degrees - own, 360)) / 60, 0.0, 1.0);
    };
    return {channel(0), channel(120), channel(240)};
}

// Both ways between sRGB and a printer. Black points are made to meet.
class Conversion {
public:
    // The intent applies to the way there and back. The two transforms that judge the result are
    // always relative, so that results of different intents can be compared.
    Conversion(const BuiltProfile& printer, int intent)
        : _toPrinter(between(_srgb.get(), printer.profile->handle.get(), intent))
        , _back(between(printer.profile->handle.get(), _srgb.get(), intent))
        , _pictureToLab(between(_srgb.get(), _YKProfile::lab()->handle.get(), relative))
        , _press(_YKTransform::toLab(printer.profile, relative)) {}

    // In percent, also of an RGB printer.
    Device inks(const Triple& rgb) const {
        // Little CMS wants RGB from 0 to 1 in floating point but gives inks in percent. So just
        // the values of an RGB printer need the factor of 100.
        Device device(_press->inputs);
        cmsDoTransform(_toPrinter.get(), (1 / 255.0 * rgb).data(), device.data(), 1);
        return scaled(device, isRgb() ? 100 : 1);
    }
    Triple printed(const Triple& rgb) const {
        Triple lab;
        // The library's own transform takes RGB from 0 to 255, so percentages are multiplied by
        // 2.55 again.
        _press->apply(scaled(inks(rgb), isRgb() ? 2.55 : 1).data(), lab.data());
        return lab;
    }
    Triple shownAgain(const Triple& rgb) const {
        Triple shown;
        cmsDoTransform(_back.get(), scaled(inks(rgb), isRgb() ? 0.01 : 1).data(), shown.data(), 1);
        return 255 * shown;
    }
    // Angle between the hue of the picture and the printed one, in the space of hueLinear. The
    // remainder sees to it that 359 and 1 degrees differ by 2, not by 358.
    double hueShift(const Triple& rgb) const {
        Triple lab;
        cmsDoTransform(_pictureToLab.get(), (1 / 255.0 * rgb).data(), lab.data(), 1);
        return std::abs(std::remainder(labToLch(hueLinear(printed(rgb)))[2] - labToLch(hueLinear(lab))[2], 360));
    }

private:
    // Zero bytes together with the float flag is how Little CMS names values of type double.
    static LcmsTransform between(cmsHPROFILE from, cmsHPROFILE to, int intent) {
        return LcmsTransform(cmsCreateTransform(from, cmsFormatterForColorspaceOfProfile(from, 0, true), to,
                                                cmsFormatterForColorspaceOfProfile(to, 0, true), intent,
                                                cmsFLAGS_BLACKPOINTCOMPENSATION));
    }
    static Device scaled(Device device, double factor) {
        for (double& value : device)
            value *= factor;
        return device;
    }
    bool isRgb() const { return _press->inputSpace == YK_RGB; }

    // Must stay before the transforms, which are made from it while the members are initialised.
    const LcmsProfile _srgb{cmsCreate_sRGBProfile()};
    const LcmsTransform _toPrinter, _back, _pictureToLab;
    const Ref<_YKTransform> _press;
};

// The most by which a ramp that gets darker turns lighter again.
double lightnessBack(const Conversion& conversion, const std::vector<Triple>& colours) {
    // Compares each colour with the darkest before it. For L* of 60, 50, 50.4 and 40 the result is
    // 0.4. Since the darkest is updated first, the result never gets negative.
    double darkest = 100, back = 0;
    for (const Triple& rgb : colours) {
        const double lightness = conversion.printed(rgb)[0];
        darkest = std::min(darkest, lightness);
        back = std::max(back, lightness - darkest);
    }
    return back;
}

struct HueRamps {
    double turns = 0, chroma = 0; // on average
    double lightnessBack = 0;     // at worst
};

// Goes round the colour circle in steps of 10 degrees. The inks are watched from each pure hue to
// black; the lightness also from white to the hue, as both halves get darker.
HueRamps hueRamps(const Conversion& conversion) {
    constexpr int hues = 36;
    HueRamps found;
    for (int i = 0; i < hues; ++i) {
        const Triple hue = pureHue(360.0 * i / hues);
        std::vector<Device> plates;
        for (const Triple& rgb : ramp(hue, black))
            plates.push_back(conversion.inks(rgb));
        found.turns += double(turnsOf(plates)) / hues;
        found.chroma += chromaOf(conversion.printed(hue)) / hues;
        found.lightnessBack = std::max({found.lightnessBack, lightnessBack(conversion, ramp(hue, black)),
                                        lightnessBack(conversion, ramp(white, hue))});
    }
    return found;
}

// The largest shift along the ramp counts, not the average, since one wrong stretch spoils a sky
// or a face.
double hueShift(const Conversion& conversion, const Triple& from, const Triple& to) {
    double most = 0;
    for (const Triple& rgb : ramp(from, to))
        most = std::max(most, conversion.hueShift(rgb));
    return most;
}

// As the application proposes it.
Params usualParams(double inkLimit) {
    return printerParams(YK_CMYK, {.inkLimit = inkLimit, .curve = 4, .blackStart = 30});
}

struct Condition {
    const char* name;
    double inkLimit;
    int version, bits = 16;
};

class PrintingConditions : public testing::TestWithParam<Condition> {};

} // namespace

// Coated paper, uncoated paper with a brown black, and newsprint.
INSTANTIATE_TEST_SUITE_P(, PrintingConditions,
                         testing::Values(Condition{"fogra51", 300, 4}, Condition{"fogra29", 280, 2},
                                         Condition{"fogra42", 240, 4}, Condition{"fogra29", 300, 4, 8}),
                         [](const auto& info) {
                             // One paper occurs twice, and names of tests must differ, so the
                             // variant with 8 bits gets an ending.
                             return info.param.name + std::string(info.param.bits == 8 ? "_8bit" : "");
                         });

// Builds a profile from published measurements and sends through it what shows flaws in pictures:
// pure hues down to black, clean yellow, sea greens, sky, skin and blue, and greys. The limits are
// the same for all papers.
TEST_P(PrintingConditions, PrintPicturesWell) {
    const Params params = usualParams(GetParam().inkLimit);
    YKProfilePrinterParamsSetProfileVersion(params.get(), GetParam().version);
    YKProfilePrinterParamsSetTableBitDepth(params.get(), GetParam().bits);
    const BuiltProfile profile = build(publishedPatches(GetParam().name), params);
    // The intents serve as indices here, as perceptual is 0 and relative is 1 in Little CMS.
    std::array<double, 3> chroma; // by intent
    for (const int intent : {perceptual, relative}) {
        SCOPED_TRACE(intent);
        const Conversion conversion(profile, intent);
        const HueRamps ramps = hueRamps(conversion);
        EXPECT_LE(ramps.turns, 4);
        EXPECT_LE(ramps.lightnessBack, 0.7);
        chroma[intent] = ramps.chroma;

        const Device yellow = conversion.inks({255, 255, 0});
        EXPECT_LE(yellow[0], 7);
        EXPECT_GE(yellow[2], 85);
        EXPECT_EQ(yellow[3], 0);
        EXPECT_LT(conversion.inks({54, 0, 102})[2], 1) << "a yellow spot in dark violet, next to the ink limit";
        const double cyanChroma = chromaOf(conversion.printed({0, 255, 255}));
        // The greens below are measured against this cyan, so it must itself be a real colour and
        // not almost grey.
        EXPECT_GT(cyanChroma, 25);
        // Between green and cyan the printer's gamut is narrow. No colour on the way may look much
        // duller than the cyan at its end.
        for (const Triple& seaGreen : ramp<Triple>({0, 255, 0}, {0, 255, 255}, 32))
            EXPECT_GT(chromaOf(conversion.printed(seaGreen)), 0.85 * cyanChroma) << seaGreen[2];
        EXPECT_LE(hueShift(conversion, {200, 225, 250}, {30, 100, 200}), 8) << "sky";
        EXPECT_LE(hueShift(conversion, {255, 224, 200}, {90, 55, 40}), 8) << "skin";
        EXPECT_LE(hueShift(conversion, {225, 225, 255}, {0, 0, 255}), 15) << "blue";

        std::vector<Device> greys;
        for (const Triple& grey : ramp(white, black)) {
            // The reference holds until the next round, when the vector may move its content.
            const Device& inks = greys.emplace_back(conversion.inks(grey));
            const auto [least, most] = std::minmax({inks[0], inks[1], inks[2]});
            // Grey may come from black or from the three inks, but these have to stay roughly in
            // balance, even where their sum is small.
            EXPECT_LE(most - least, 30) << grey[0];
            EXPECT_LT(chromaOf(conversion.printed(grey)), 1) << grey[0];
        }
        EXPECT_THAT(greys.front(), Each(Le(0.001)));
        EXPECT_LE(largestStep(greys), 2);
    }
    // The perceptual intent may cost at most 5 percent of the chroma, and the saturation intent
    // has to give more than the relative one.
    EXPECT_GT(chroma[perceptual], 0.95 * chroma[relative]);
    EXPECT_GT(hueRamps(Conversion(profile, saturation)).chroma, chroma[relative]);

    // Black stays black on the way back, and from the profile to itself.
    const Conversion pictures(profile, perceptual);
    EXPECT_THAT(pictures.shownAgain(black), Each(Le(10)));
    // Goes from the inks of black to Lab and back to inks with the perceptual intent, then
    // compares the lightness of both as the press would print them.
    const Device again = profile.device(profile.lab(pictures.inks(black), perceptual), perceptual);
    EXPECT_NEAR(profile.lab(again, relative)[0], pictures.printed(black)[0], 1);
}

// What the relative intent clips to one colour, the perceptual one keeps apart.
TEST(PrintedPictures, KeepStrongColoursApart) {
    const Params params = usualParams(300);
    YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), 1);
    const BuiltProfile profile = build(publishedPatches("fogra51"), params);
    // The difference in chroma between a strong magenta and a weaker one. It's about 0 when both
    // are clipped to the same place on the edge of the gamut.
    const auto apart = [&](int intent) {
        const Conversion conversion(profile, intent);
        return chromaOf(conversion.printed({225, 20, 225})) - chromaOf(conversion.printed({205, 85, 205}));
    };
    EXPECT_GT(apart(perceptual), apart(relative) + 2);
}

// Tables of 8 bits are all steps when looked at closely, and the plates mustn't show them.
TEST(PrintedPictures, AreSmoothWithNarrowTables) {
    const Params params = usualParams(300);
    params->printer.tableBits = 8;
    const BuiltProfile profile = build(publishedPatches("fogra51"), params);
    for (const int intent : {perceptual, relative}) {
        const HueRamps ramps = hueRamps(Conversion(profile, intent));
        EXPECT_LE(ramps.turns, 4) << intent;
        EXPECT_LE(ramps.lightnessBack, 0.7) << intent;
    }
}

// The driver alone decides what its darkest colours are like. Greys take on as much of that tint as they must: hardly
// more than the most neutral that it prints as dark.
TEST(PrintedPictures, ReachTheBlackOfADriver) {
    const TestPrinter printer{YK_RGB};
    MeasuredPatches patches;
    for (const Device& device : rgbChart(7)) {
        Triple lab = printer.lab(device);
        // Adds to b* 2 at L* 0 and 1 at L* 20; from 40 on nothing changes. So the blackest colours
        // of this printer aren't neutral.
        lab[2] += 2 * std::max(1 - lab[0] / 40, 0.0); // brownish
        patches.add(YK_RGB, device, lab);
    }
    const BuiltProfile profile = build(patches, printerParams(YK_RGB));

    constexpr int steps = 16; // L* from 0 on
    // For each whole step of L* the smallest chroma that the printer has there. Steps in which no
    // colour falls keep 100.
    std::array<double, steps> least;
    least.fill(100);
    // Scaled to 0.3, the chart has values up to 76.5, so its points lie densely among the dark
    // colours.
    for (const Device& device : rgbChart(21))
        if (const Triple lab = profile.lab({0.3 * device[0], 0.3 * device[1], 0.3 * device[2]}, relative);
            lab[0] < steps)
            least[std::size_t(lab[0])] = std::min(least[std::size_t(lab[0])], chromaOf(lab));
    // Looks one L* darker than the grey itself, where the tint is stronger, and adds 0.5. An L* of
    // 8.4 is judged by the step of 7. It never looks below the printer's black, where the steps
    // are empty and would allow anything. From L* 17 on, just the 0.5 remains.
    const auto mostTint = [&](double lightness) {
        const std::size_t darker = std::size_t(std::max(lightness - 1, profile.lab({0, 0, 0}, relative)[0]));
        return 0.5 + (darker < steps ? least[darker] : 0);
    };

    for (const int intent : {perceptual, relative}) {
        SCOPED_TRACE(intent);
        const Conversion conversion(profile, intent);
        // Black has to come out as the darkest that the driver can print, not as a more neutral
        // but lighter colour.
        EXPECT_LT(conversion.printed(black)[0], profile.lab({0, 0, 0}, relative)[0] + 0.5);
        for (const Triple& grey : ramp(white, black)) {
            const Triple lab = conversion.printed(grey);
            EXPECT_LT(chromaOf(lab), mostTint(lab[0])) << grey[0];
        }
        EXPECT_LE(hueRamps(conversion).lightnessBack, 0.7);
    }
}

// Some drivers strengthen colours and cut off what gets too strong, so that many values print the same. The profile has
// to see that, and to keep to the values that go on evenly from those inside.
TEST(PrintedPictures, HaveNoRingsWhereADriverClips) {
    const TestPrinter printer{YK_RGB};
    const auto fromMean = [](const Device& device) { return (device[0] + device[1] + device[2]) / 3; };
    const auto fromDarkest = [](const Device& device) { return std::ranges::min(device); };
    // The drivers differ in the grey from which they push colours away, the mean of the channels
    // or the smallest one.
    const std::pair<double (*)(const Device&), double> drivers[] = {{fromMean, 1.35}, {fromDarkest, 1.25}};
    for (const auto& [greyOf, strength] : drivers) {
        SCOPED_TRACE(strength);
        const auto printed = [&](Device device) {
            const double grey = greyOf(device);
            for (double& value : device)
                value = std::clamp(std::lerp(grey, value, strength), 0.0, 255.0);
            return printer.lab(device);
        };
        MeasuredPatches patches;
        for (const Device& device : rgbChart(8))
            patches.add(YK_RGB, device, printed(device));
        const BuiltProfile profile = build(patches, printerParams(YK_RGB));
        Errors foretold;
        // This chart has other steps than the one of the profile, so the profile is also asked
        // between its patches, where the clipping begins.
        for (const Device& device : rgbChart(11))
            foretold.add(printed(device), profile.lab(device));
        EXPECT_LT(foretold.mean(), 0.2);

        for (const int intent : {perceptual, relative}) {
            SCOPED_TRACE(intent);
            const Conversion conversion(profile, intent);
            const HueRamps ramps = hueRamps(conversion);
            EXPECT_LE(ramps.turns, 3);
            EXPECT_LE(ramps.lightnessBack, 0.7);
        }
    }
}

// A green ink makes greens pure, and black makes them dark. Otherwise cyan and yellow would give way and come back.
TEST(PrintedPictures, TakeFurtherInksSmoothly) {
    const Params params = printerParams(YK_6COLOR, {.inkLimit = 300, .curve = 4, .blackStart = 30});
    const BuiltProfile profile = build(measure(TestPrinter{YK_6COLOR}, inkChart(YK_6COLOR, 900)), params);
    for (const int intent : {perceptual, relative}) {
        const HueRamps ramps = hueRamps(Conversion(profile, intent));
        EXPECT_LE(ramps.turns, 4.5) << intent;
        EXPECT_LE(ramps.lightnessBack, 0.7) << intent;
    }
}

TEST(PrintedPictures, GetSmootherWhenAsked) {
    // Adds up how much the inks bend along 18 ramps from pure hues to black. Smoothness is the
    // only thing that differs between the two calls below.
    const auto unrest = [](int smoothness) {
        const Params params = usualParams(300);
        YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), 1);
        YKProfilePrinterParamsSetSmoothness(params.get(), smoothness);
        const BuiltProfile profile = build(measure(TestPrinter(), inkChart(YK_CMYK, 300)), params);
        const Conversion conversion(profile, relative);
        double bends = 0;
        for (double hue = 0; hue < 360; hue += 20) {
            const std::vector<Triple> colours = ramp(pureHue(hue), black, 32);
            for (std::size_t i = 2; i < colours.size(); ++i)
                for (int ink = 0; ink < 4; ++ink)
                    bends += std::abs(conversion.inks(colours[i])[ink] - 2 * conversion.inks(colours[i - 1])[ink] +
                                      conversion.inks(colours[i - 2])[ink]);
        }
        return bends;
    };
    EXPECT_LT(unrest(100), 0.95 * unrest(0));
}
