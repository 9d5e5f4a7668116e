#include "Printers.h"

#include "printer/Hue.h"
#include "printer/MeasuredChart.h"
#include "printer/PictureMapping.h"

using testing::Each;
using testing::Gt;
using testing::Lt;

namespace {

constexpr int magenta = 1, black = 3, orange = 4, green = 5;

class Separations : public testing::Test {
protected:
    static ForwardModel modelOf(int space) {
        return modelOf(measure(TestPrinter{space}, inkChart(space, space == YK_CMYK ? 500 : 900)));
    }
    static ForwardModel modelOf(const MeasuredPatches& patches) {
        const MeasuredChart chart(shareColours(patches.targets.data(), patches.targets.size()),
                                  shareColours(patches.measured.data(), patches.measured.size()), {});
        return ForwardModel(chart.deviceSpace, chart.patches);
    }
    static const ForwardModel& press() {
        static const ForwardModel model = modelOf(YK_CMYK);
        return model;
    }
    static DeviceValues separated(const Separation& separation, const Triple& lab) {
        return Separator(press(), printerParams(YK_CMYK, separation)->printer).device(lab);
    }
};

} // namespace

TEST_F(Separations, FollowTheBlackCurve) {
    const Triple grey{50, 0, 0}, shadow{20, 0, 0};
    double before = 0;
    for (const int curve : {0, 1, 2, 3, 4, 5}) { // then black makes greys alone
        const double now = separated({.curve = curve}, grey)[black];
        EXPECT_GT(now, before + 2) << curve;
        before = now;
    }
    // Nothing before the start, and then no more than the most.
    EXPECT_LT(separated({.blackStart = 60}, grey)[black], 1e-4);
    EXPECT_GT(separated({.blackStart = 60}, shadow)[black], 20);
    EXPECT_LE(separated({.mostBlack = 70}, {0, 0, 0})[black], 70);

    // All the black that there may be leaves little to the others.
    const DeviceValues greyByBlack = separated({.maximumBlack = true}, grey);
    EXPECT_THAT(std::span(greyByBlack).first(black), Each(Lt(3)));

    // The width says how far colours have black in them.
    const Triple brown{45, 15, 20};
    EXPECT_LT(separated({.width = 0}, brown)[black], 3);
    EXPECT_GT(separated({.width = 100}, brown)[black], separated({}, brown)[black] + 3);
    // Also in the upper half, where colours have as much of it as greys already.
    const Separation wide{.curve = 4, .blackStart = 30, .width = 100}, usual{.curve = 4, .blackStart = 30};
    EXPECT_GT(separated(wide, brown)[black], separated(usual, brown)[black] + 3);
}

TEST_F(Separations, ExceedTheCurveOnlyIntelligently) {
    // Without black, the other inks alone don't reach that far down.
    const Triple nearBlack{20, 0, 0};
    const Separation late{.inkLimit = 150, .curve = 0, .blackStart = 90};
    Separation strict = late;
    strict.intelligent = false;
    const ForwardModel& model = press();
    EXPECT_NEAR(model.labOnPaper(separated(late, nearBlack))[0], nearBlack[0], 0.5);
    EXPECT_LT(separated(strict, nearBlack)[black], separated(late, nearBlack)[black] - 5);
}

// This press has a brown black: with so little ink, its darkest neutral has an L* of 29.5.
TEST_F(Separations, FindADeepBlack) {
    const ForwardModel uncoated = modelOf(publishedPatches("fogra29"));
    const Triple black = Separator(uncoated, printerParams(YK_CMYK, {.inkLimit = 240})->printer).black();
    EXPECT_LT(black[0], 29.5 + 3.5);
    EXPECT_LT(std::hypot(black[1], black[2]), 0.92);
}

// Toner that spreads a lot: from half of it on, more black changes nothing.
TEST_F(Separations, FindTheWayOutOfBlack) {
    const ForwardModel laser = modelOf(measure(TestPrinter{YK_CMYK, {.dotGain = 0.5}}, inkChart(YK_CMYK, 500)));
    const Params params = printerParams(YK_CMYK, {.maximumBlack = true});
    const Separator separator(laser, params->printer);
    for (const double lightness : {25, 30, 40})
        EXPECT_NEAR(laser.labOnPaper(separator.device({lightness, 0, 0}))[0], lightness, 0.5);
}

TEST_F(Separations, KeepToTheInkLimit) {
    Random random;
    for (const double limit : {150.0, 240.0, 400.0}) {
        const Params params = printerParams(YK_CMYK, {.inkLimit = limit});
        const Separator separator(press(), params->printer);
        for (int i = 0; i < 500; ++i) {
            const DeviceValues inks =
                separator.device({100 * random.share(), 200 * random.share() - 100, 200 * random.share() - 100});
            EXPECT_LE(std::accumulate(inks.begin(), inks.end(), 0.0), limit + 1e-6);
        }
    }
}

TEST_F(Separations, UseFurtherInksForTheirColours) {
    const ForwardModel model = modelOf(YK_6COLOR);
    const Params params = printerParams(YK_6COLOR, {.inkLimit = 350});
    const Separator separator(model, params->printer);
    DeviceValues solid{};
    solid[orange] = 100;
    const Triple orangeLab = model.labOnPaper(solid);
    const DeviceValues pure = separator.device(orangeLab),
                       tan = separator.device({60, orangeLab[1] / 4, orangeLab[2] / 4});
    EXPECT_GT(pure[orange], 90);
    EXPECT_LT(pure[green], 2);
    EXPECT_GT(tan[orange], 3);
    EXPECT_LT(tan[orange], 50);
    const DeviceValues grey = separator.device({50, 0, 0});
    EXPECT_LT(grey[orange] + grey[green], 0.5);
    const DeviceValues darkGreen = separator.device({30, -32, 17}); // black makes it dark, not the opposite ink
    EXPECT_LT(darkGreen[magenta], 3);

    // A curve that begins at once also gives greys their share, and they stay grey.
    const double first[] = {1, 1}, second[] = {0, 100};
    _YKInkGeneration* most = YKInkGenerationCreate(100, 50, true, first, second, 2);
    for (const int ink : {1, 2})
        YKProfilePrinterParamsSetExtraColorInkGeneration(params.get(), most, ink);
    YKInkGenerationRelease(most);
    const Separator generous(model, params->printer);
    for (const double lightness : {35, 50, 70}) {
        const DeviceValues inks = generous.device({lightness, 0, 0});
        EXPECT_GT(inks[orange], 10) << lightness;
        EXPECT_LT(chromaOf(model.labOnPaper(inks)), 3) << lightness;
    }
}

TEST_F(Separations, FitPicturesAsTheControlsSay) {
    const Params params = printerParams(YK_CMYK);
    const Separator separator(press(), params->printer);
    const auto mapped = [&](int PrinterParams::* control, int value, const Triple& lab) {
        PrinterParams changed = params->printer;
        changed.*control = value;
        return PictureMapping(separator, changed)(lab).lab;
    };
    const Triple skin{65, 15, 18}, light{75, 0, 0}, dark{30, 0, 0};
    const auto chroma = [](const Triple& lab) { return std::hypot(lab[1], lab[2]); };
    EXPECT_GT(chroma(mapped(&PrinterParams::saturation, 80, skin)), chroma(skin) * 1.1);
    EXPECT_LT(chroma(mapped(&PrinterParams::saturation, 20, skin)), chroma(skin) * 0.9);
    EXPECT_GT(mapped(&PrinterParams::contrast, 80, light)[0], mapped(&PrinterParams::contrast, 50, light)[0] + 1);
    EXPECT_LT(mapped(&PrinterParams::contrast, 80, dark)[0], mapped(&PrinterParams::contrast, 50, dark)[0] - 1);

    // Greys follow the paper, or are neutral by themselves; the paper stays as it is.
    const auto measured = [&](const Triple& onPaper) { return xyzToLab(labToXyz(onPaper, press().paper)); };
    for (const double lightness : {20.0, 50.0, 75.0}) {
        const Triple grey{lightness, 0, 0};
        EXPECT_LT(chroma(mapped(&PrinterParams::neutralizeGray, 0, grey)), 0.3);
        EXPECT_LT(chroma(measured(mapped(&PrinterParams::neutralizeGray, 100, grey))), 1);
    }
    EXPECT_LT(chroma(mapped(&PrinterParams::neutralizeGray, 100, {100, 0, 0})), 1e-6);
}
