/*
 * Checks the parameters of printer, display and link profiles, and the ink limits and black curves
 * that belong to them. Parameters are filled through their setters and sent through reread, which
 * turns them into a CxF text and back; then either the getters or the structs behind them are
 * compared. Objects are handed to Ref or Params with adopt, which takes over the reference that a
 * create or copy call returned. Values that make no sense are tried on both ways in, through the
 * setters and through a document whose text was changed. The last tests need no document and check
 * the shape of the black curves by numbers.
 */
#include "Support.h"

#include <cmath>

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

namespace {

// Through a document and back. The new parameters outlive the stream they were read with.
Params reread(const Params& params) {
    _YKUniString* message = nullptr;
    // Begins as a failure, so a call that never sets its status can't pass for a success.
    RFStatus status = YK_FAILURE;
    const Text document = Text::adopt(YKMarshalProfileParamsToCxf3(params.get(), &message, &status));
    EXPECT_EQ(status, YK_OK) << taken(message);
    OpenDocument stream;
    auto read = Params::adopt(YKUnmarshalProfileParamsFromCxf3(stream, document.get(), &message, &status));
    EXPECT_EQ(status, YK_OK) << taken(message);
    return read;
}

// The two lists belong together by index, and preset fills both with the same number of points.
struct Curve {
    std::vector<double> K, L;
};

// Copies the points out of the arrays it is pointed to and frees nothing. If the call fails with a
// count of 0, both lists are simply empty.
Curve preset(double start, double maximum, int type) {
    const double *K = nullptr, *L = nullptr;
    int count = 0;
    EXPECT_EQ(YKBlackGenerationGetPresetBlackCurve(start, maximum, type, &K, &L, &count), YK_OK);
    return {{K, K + count}, {L, L + count}};
}

// The plain settings of a printer: setter, getter, and values on both sides of what is allowed.
struct Setting {
    // One row for a pair of functions of the same shape. The usual value is what untouched
    // parameters answer, the other one is allowed and differs from it, and the refused one must be
    // turned down without changing anything.
    const char* name;
    void (*set)(YKProfileParamsRef, int, RFStatus*);
    int (*get)(YKProfileParamsRef, RFStatus*);
    int usual, other, refused;
};

// The refused values lie outside a range, as 101 for the saturation, or between allowed ones, as
// version 3 between 2 and 4 and a depth of 12 between 8 and 16.
const Setting settings[] = {
    {"version", YKProfilePrinterParamsSetProfileVersion, YKProfilePrinterParamsGetProfileVersion, 4, 2, 3},
    {"space", YKProfilePrinterParamsSetColorSpace, YKProfilePrinterParamsGetColorSpace, YK_CMYK, YK_RGB, -1},
    {"saturation", YKProfilePrinterParamsSetSaturation, YKProfilePrinterParamsGetSaturation, 50, 100, 101},
    {"smoothness", YKProfilePrinterParamsSetSmoothness, YKProfilePrinterParamsGetSmoothness, 50, 0, -1},
    {"contrast", YKProfilePrinterParamsSetContrast, YKProfilePrinterParamsGetContrast, 50, 17, 101},
    {"grey", YKProfilePrinterParamsSetNeutralizeGray, YKProfilePrinterParamsGetNeutralizeGray, 0, 33, -5},
    {"bits", YKProfilePrinterParamsSetTableBitDepth, YKProfilePrinterParamsGetTableBitDepth, 16, 8, 12},
    {"B2A", YKProfilePrinterParamsSetTableSizeBToAWithEnum, YKProfilePrinterParamsGetTableSizeBToAEnum, 2, 5, 0},
    {"adaptation", YKProfilePrinterParamsSetChromaticAdaptation, YKProfilePrinterParamsGetChromaticAdaptation, 2, 5,
     -1},
};

} // namespace

TEST(PrinterParams, KeepPlainSettings) {
    const Params params = Params::adopt(YKProfilePrinterParamsCreate());
    RFStatus status = YK_OK;
    for (const Setting& setting : settings) {
        SCOPED_TRACE(setting.name);
        // Has to come before the first set, while the parameters still hold what they were created
        // with.
        EXPECT_EQ(setting.get(params.get(), &status), setting.usual);
        setting.set(params.get(), setting.other, &status);
        EXPECT_EQ(status, YK_OK);
        // Comes after the allowed value on purpose. The comparison after the reread expects the
        // allowed one, so a refused value that was stored all the same would be found there.
        setting.set(params.get(), setting.refused, &status);
        EXPECT_EQ(status, YK_BAD_PARAMETER);
        setting.set(nullptr, setting.other, &status);
        EXPECT_EQ(status, YK_BAD_PARAMETER);
    }
    // The A to B size isn't in the table, since its setter takes a colour space as well and so has
    // another shape.
    YKProfilePrinterParamsSetTableSizeAToBWithEnum(params.get(), 4, YK_RGB, &status);
    const Params read = reread(params);
    for (const Setting& setting : settings)
        EXPECT_EQ(setting.get(read.get(), &status), setting.other) << setting.name;
    EXPECT_EQ(YKProfilePrinterParamsGetTableSizeAToBEnum(read.get()), 4);
    // Never set here: 45 is what new parameters answer, and it has to survive the document too.
    EXPECT_EQ(YKProfilePrinterParamsGetGeometry(read.get()), 45);

    YKProfilePrinterParamsSetProfileVersion(params.get(), 0, &status); // a choice that was never made
    EXPECT_EQ(YKProfilePrinterParamsGetProfileVersion(params.get()), 2);
}

TEST(PrinterParams, KeepTheirSeparation) {
    const Params params = Params::adopt(YKProfilePrinterParamsCreate());
    // New parameters have neither of the two, which is something else than having them with
    // default values.
    EXPECT_FALSE(YKProfilePrinterParamsHasInkLimit(params.get()));
    EXPECT_FALSE(YKProfilePrinterParamsHasBlackGeneration(params.get()));
    // Two curves of four points each. The fractions and the uneven steps would show any rounding
    // or any point that is made anew.
    const std::vector<double> K{0, 0, 35.5, 90}, L{0, 30, 60, 100}, first{0, 0, 1, 1}, second{0, 11, 56, 100};
    const auto limit = Ref<_YKInkLimit>::adopt(YKInkLimitCreate(YK_CMYK, 320));
    // 8 lies just beyond the preset types 0 to 7, and the points given along with it have to be
    // kept as they are.
    const auto black =
        Ref<_YKBlackGeneration>::adopt(YKBlackGenerationCreate(true, false, 70, K.data(), L.data(), int(K.size()), 8));
    const auto ink =
        Ref<_YKInkGeneration>::adopt(YKInkGenerationCreate(12.5, 80, true, first.data(), second.data(), 4));
    YKProfilePrinterParamsSetInkLimit(params.get(), limit.get());
    YKProfilePrinterParamsSetBlackGeneration(params.get(), black.get());
    RFStatus status = YK_OK;
    // Extra inks are set by index. Index 2 is accepted and 5 is refused; further down index 1 has
    // to be still empty, so the place of an ink must be kept even with none before it.
    YKProfilePrinterParamsSetExtraColorInkGeneration(params.get(), ink.get(), 2, &status);
    EXPECT_EQ(status, YK_OK);
    YKProfilePrinterParamsSetExtraColorInkGeneration(params.get(), ink.get(), 5, &status);
    EXPECT_EQ(status, YK_BAD_PARAMETER);

    Params read = reread(params);
    // The copies are taken before the parameters are dropped, and looked at only afterwards.
    const auto readLimit = Ref<_YKInkLimit>::adopt(YKProfilePrinterParamsInkLimitCopy(read.get()));
    const auto readBlack = Ref<_YKBlackGeneration>::adopt(YKProfilePrinterParamsBlackGenerationCopy(read.get()));
    const auto readInk = Ref<_YKInkGeneration>::adopt(YKProfilePrinterParamsExtraColorInkGenerationCopy(read.get(), 2));
    EXPECT_FALSE(YKProfilePrinterParamsHasExtraColorInkGeneration(read.get(), 1));
    read = {}; // copies stay

    EXPECT_EQ(YKInkLimitGetInkValue(readLimit.get()), 320);
    EXPECT_EQ(YKBlackGenerationGetBlackType(readBlack.get()), 0);
    EXPECT_TRUE(YKBlackGenerationGetUseMaximumBlack(readBlack.get()));
    EXPECT_FALSE(YKBlackGenerationGetIsIntelligentBlackEnabled(readBlack.get()));
    EXPECT_EQ(YKBlackGenerationGetBlackWidth(readBlack.get()), 70);
    EXPECT_EQ(YKBlackGenerationGetCurveType(readBlack.get()), 8);
    std::vector<double> a(4), b(4);
    // The call below writes into the two vectors without being told their size. The count
    // therefore has to be right before it is made, or it could write past their four places.
    ASSERT_EQ(YKBlackGenerationGetCurveNumberOfPoints(readBlack.get()), 4);
    YKBlackGenerationGetCurvePoints(readBlack.get(), a.data(), b.data());
    EXPECT_EQ(a, K);
    EXPECT_EQ(b, L);
    EXPECT_EQ(YKInkGenerationGetNeutralAmount(readInk.get()), 12.5);
    EXPECT_EQ(YKInkGenerationGetHueLikeness(readInk.get()), 80);
    EXPECT_TRUE(YKInkGenerationGetPreserveGamut(readInk.get()));
    // The same holds for the curve of the ink: check the count first, then reuse the two vectors.
    ASSERT_EQ(YKInkGenerationGetCurveNumberOfPoints(readInk.get()), 4);
    YKInkGenerationGetCurvePoints(readInk.get(), a.data(), b.data());
    EXPECT_EQ(a, first);
    EXPECT_EQ(b, second);
}

TEST(PrinterParams, KeepEveryLight) {
    Colors lamp;
    lamp.add(YK_SPECTRAL, spectrum(9));
    // The three ways to make a light: a standard one by its number, daylight by its temperature of
    // 6200, and a custom one from a measured spectrum. Each object is adopted when its turn comes
    // in the loop.
    const std::pair<_YKIlluminant*, int> lights[] = {
        {YKIlluminantCreateForStandard(YK_ILLUMINANT_F11), YK_ILLUMINANT_F11},
        {YKIlluminantCreateForDaylight(6200), YK_ILLUMINANT_DAYLIGHT},
        {YKIlluminantCreateForCustom(lamp.data()[0]), YK_ILLUMINANT_CUSTOM},
    };
    for (const auto& [created, type] : lights) {
        const auto light = Ref<_YKIlluminant>::adopt(created);
        // The name is set before the environment is made from the light, so it goes along whether
        // the environment shares the light or copies it.
        YKIlluminantSetName(light.get(), text("Kabine Süd").get());
        const auto environment =
            Ref<_YKViewingEnvironment>::adopt(YKViewingEnvironmentCreateWithIlluminant(light.get()));
        const Params params = Params::adopt(YKProfilePrinterParamsCreate());
        EXPECT_FALSE(YKProfilePrinterParamsHasViewIlluminant(params.get()));
        YKProfilePrinterParamsSetViewIlluminant(params.get(), environment.get());

        const Params readParams = reread(params);
        ASSERT_TRUE(YKProfilePrinterParamsHasViewIlluminant(readParams.get()));
        const auto readEnvironment =
            Ref<_YKViewingEnvironment>::adopt(YKProfilePrinterParamsViewIlluminantCopy(readParams.get()));
        const auto read = Ref<_YKIlluminant>::adopt(YKViewingEnvironmentCreateIlluminantCopy(readEnvironment.get()));
        EXPECT_EQ(YKIlluminantGetType(read.get()), type);
        EXPECT_EQ(taken(YKIlluminantGetName(read.get())), "Kabine Süd");
        // Temperature and white point are compared exactly, not nearly: the numbers in the
        // document must be written with enough digits to give the same double again.
        EXPECT_EQ(YKIlluminantGetCCT(read.get()), YKIlluminantGetCCT(light.get()));
        EXPECT_EQ(read->white(), light->white());
    }
}

// The setter of the grey patches takes M2 before M0, everything else has M0 first.
TEST(BrightenerParams, TellM0FromM2) {
    // The four spectra all differ, so M0 and M2 can't be mixed up anywhere without a comparison
    // failing.
    const Colors targets{{YK_RGB, {1, 1, 1}}, {YK_RGB, {9, 9, 9}}};
    const Colors m0{{YK_SPECTRAL, spectrum(1)}, {YK_SPECTRAL, spectrum(2)}};
    const Colors m2{{YK_SPECTRAL, spectrum(3)}, {YK_SPECTRAL, spectrum(4)}};
    const auto obc = Ref<_YKProfileOBCParams>::adopt(YKProfileOBCParamsCreate());
    // Targets, then M2, then M0. The getter further down gives M0 before M2, so the two calls
    // can't be written alike.
    YKProfileOBCParamsSetGrayPatches(obc.get(), targets.data(), m2.data(), m0.data(), 2);
    YKProfileOBCParamsSetMeasuredUVSpectrals(obc.get(), m0.data(), m2.data(), 2);
    YKProfileOBCParamsSetOBCCustomAttributes(obc.get(), map({{"GlossLevel", "2"}, {"TitleString", "OBC"}}).get());
    const Params params = Params::adopt(YKProfilePrinterParamsCreate());
    // Parameters that were never given any brightener parameters answer null, not an empty object.
    EXPECT_EQ(YKProfilePrinterParamsGetOBCParams(params.get()), nullptr);
    YKProfilePrinterParamsSetCustomAttributes(params.get(), map({{"TitleString", "Chart"}}).get());
    YKProfilePrinterParamsSetOBCParams(params.get(), obc.get());

    const Params readParams = reread(params);
    // Not adopted, other than the results of create and copy calls: it is treated as lent by
    // readParams and used only while that lives.
    _YKProfileOBCParams* read = YKProfilePrinterParamsGetOBCParams(readParams.get());
    ASSERT_NE(read, nullptr);
    _YKColor **readTargets = nullptr, **readM0 = nullptr, **readM2 = nullptr;
    int count = 0;
    // Used after both getters. It releases the two arrays each time, because the next getter puts
    // new ones into the same variables.
    const auto expectMeasured = [&] {
        expectEqual(readM0, count, m0);
        expectEqual(readM2, count, m2);
        YKReleaseChart(readM0, count);
        YKReleaseChart(readM2, count);
    };
    YKProfileOBCParamsGetGrayPatches(read, &readTargets, &readM0, &readM2, &count);
    // The targets exist only for the grey patches, so they are compared and released apart from
    // the measured colours.
    expectEqual(readTargets, count, targets);
    YKReleaseChart(readTargets, count);
    expectMeasured();
    YKProfileOBCParamsGetMeasuredUVSpectrals(read, &readM0, &readM2, &count);
    expectMeasured();

    // Its attributes come back among the parameters', without pushing theirs aside.
    const Map attributes = Map::adopt(YKProfilePrinterParamsGetCustomAttributes(readParams.get()));
    // Both sides have a TitleString. The parameters' own value Chart wins over OBC, and
    // GlossLevel, which only the other side has, is added behind it.
    EXPECT_THAT(entries(attributes.get()), ElementsAre("TitleString=Chart", "GlossLevel=2"));
}

// Source and target mean different things in different setters. The two setters of saturation
// cross over, as the value for the target ends up in link.source; the setters of the data don't.
TEST(LinkParams, KeepBothSidesApart) {
    const Params params = Params::adopt(YKLinkProfileParamsCreate(YK_RGB, YK_CMYK));
    const Colors inks{{YK_CMYK, {1, 2, 3, 4}}}, rgb{{YK_RGB, {1, 2, 3}}}, lab{{YK_LAB, {50, 1, 2}}};
    YKLinkProfileParamsSetTargetPerceptualSaturation(params.get(), 11); // input 0, the source
    YKLinkProfileParamsSetSourcePerceptualSaturation(params.get(), 22);
    YKLinkProfileParamsSetSourceData(params.get(), inks.data(), lab.data(), 1);
    YKLinkProfileParamsSetTargetData(params.get(), rgb.data(), lab.data(), 1);
    // Sets a colour range of 40 and a tone range of 50 for one ink, found again at inks[3]. The
    // inks that weren't mentioned stay without a value, which isn't the same as a range of 0.
    YKLinkProfileParamsSetPreserveColorWithSpreadAndMappingSettings(params.get(), 3, 40, 50, 3);
    YKLinkProfileParamsSetTableDimensions(params.get(), 17);
    RFStatus status = YK_OK;
    YKLinkProfileParamsSetGamutMapping(params.get(), -1, &status);
    EXPECT_EQ(status, YK_BAD_PARAMETER);

    const Params read = reread(params);
    EXPECT_EQ(read->kind, ParamsKind::Link);
    const LinkParams& link = read->link;
    // The source comes back as YK_CMYK, which is the second argument of the create call and the
    // space of the source data. Look at this before changing the order of either.
    EXPECT_EQ(link.source.colorSpace, YK_CMYK);
    EXPECT_EQ(link.source.saturation, 11);
    EXPECT_EQ(link.source.targets.front()->space, YK_CMYK);
    EXPECT_EQ(link.destination.colorSpace, YK_RGB);
    EXPECT_EQ(link.destination.saturation, 22);
    EXPECT_EQ(link.destination.targets.front()->space, YK_RGB);
    // Must stop the test if it fails, since the lines below reach into the value.
    ASSERT_TRUE(link.inks[3].has_value());
    EXPECT_EQ(link.inks[3]->colorRange, 40);
    EXPECT_EQ(link.inks[3]->toneRange, 50);
    EXPECT_FALSE(link.inks[0].has_value());
    EXPECT_EQ(link.gridPoints, 17);
}

// Settings files hold untouched objects, too.
TEST(DisplayParams, SurviveADocument) {
    const Params untouched = Params::adopt(YKProfileDisplayParamsCreate());
    // Compares the whole struct with a new one, so defaults have to be written and read as
    // carefully as values that were set.
    EXPECT_EQ(reread(untouched)->display, DisplayParams());

    const Params params = Params::adopt(YKProfileDisplayParamsCreate());
    YKProfileDisplayParamsSetWhitePointDaylightTemp(params.get(), 5800);
    YKProfileDisplayParamsSetCustomGamma(params.get(), 2.1, 1, 0.01, 0, 0.003);
    YKProfileDisplayParamsSetAmbient(params.get(), 33.25);
    // The path and the colour are temporaries that end with this statement, long before the
    // parameters are written out.
    YKProfileDisplayParamsSetMeasuredLuminance(params.get(), text("/home/jörg/weiß.cxf").get(),
                                               Colors{{YK_YXY, {118.25, 0.31, 0.33}}}.data()[0], 118.25);
    YKProfileDisplayParamsSet_mmod_TagInfo(params.get(), 1, -2, 3, 4);
    const Params read = reread(params);
    EXPECT_EQ(read->kind, ParamsKind::Display);
    // Covers everything set above in one comparison, along with whatever was left alone.
    EXPECT_EQ(read->display, params->display);
    const Map attributes = Map::adopt(YKProfileDisplayParamsGetCustomAttributes(read.get()));
    EXPECT_NE(attributes.get(), nullptr); // an empty map, never none
}

// Callers make parameters of one kind and fill them with what a document holds.
TEST(Params, TakeTheKindOfTheDocument) {
    OpenDocument document;
    const Params display = Params::adopt(YKProfileDisplayParamsCreate());
    YKProfileDisplayParamsSetGamma(display.get(), 1.8);
    const Params params = Params::adopt(YKProfilePrinterParamsCreate());
    // The document holds no display parameters yet, so this has to fail. It also shows that the
    // later success comes from what is added in between.
    YKCxf3GetDisplayProfileParams(document, params.get(), &document.status);
    EXPECT_NE(document.status, YK_OK);
    YKCxf3AddProfileParams(document, display.get());
    YKCxf3GetDisplayProfileParams(document, params.get(), &document.status);
    EXPECT_EQ(document.status, YK_OK);
    // Created for a printer, the same object now is of the display kind. Callers keep their
    // pointer, and must look at the kind after the call instead of trusting what they created.
    EXPECT_EQ(params->kind, ParamsKind::Display);
    EXPECT_EQ(YKProfileDisplayParamsGetGamma(params.get()), 1.8);
}

TEST(Params, RefuseValuesWithoutSense) {
    OpenDocument document;
    YKCxf3AddProfileParams(document, Params::adopt(YKProfilePrinterParamsCreate()).get());
    YKCxf3AddProfileParams(document, Params::adopt(YKProfileDisplayParamsCreate()).get());
    // A document with printer and display parameters serves as the pattern. Each case changes a
    // single passage of it, so a refusal can only come from that change.
    const std::string good = document.written();
    for (const auto& [from, to] :
         {std::pair{"Name=\"ProfileType\" Value=\"0\"", "Name=\"ProfileType\" Value=\"77\""},
          {"Name=\"Ambient\" Value=\"-1\"", "Name=\"Ambient\" Value=\"nan\""},
          {"Name=\"NumInitialPatchSet\" Value=\"0\"", "Name=\"NumInitialPatchSet\" Value=\"99999999\""},
          {"Kind=\"Display\"", "Kind=\"Scanner\""}}) {
        std::string forged = good;
        // If the document were written differently one day, the search text would no longer fit
        // and the case would test an unchanged document. This stops the test instead.
        ASSERT_NE(forged.find(from), forged.npos) << from;
        forged.replace(forged.find(from), std::string(from).size(), to);
        OpenDocument read(forged);
        const Params params = Params::adopt(YKProfileDisplayParamsCreate());
        YKCxf3GetDisplayProfileParams(read, params.get(), &read.status);
        EXPECT_NE(read.status, YK_OK) << to;
    }
}

// --- Ink

TEST(InkLimit, FitsTheInks) {
    // The limit is the sum over all channels, each with at most 100: 400 for CMYK, 300 for RGB,
    // 800 for eight colours. Below 100 nothing is accepted, so 99 and 401 mark the first refused
    // values on both sides. Lab has no inks to limit.
    for (const auto& [space, ink, isValid] : {std::tuple{YK_CMYK, 99.0, false},
                                              {YK_CMYK, 100.0, true},
                                              {YK_CMYK, 400.0, true},
                                              {YK_CMYK, 401.0, false},
                                              {YK_RGB, 300.0, true},
                                              {YK_8COLOR, 800.0, true},
                                              {YK_LAB, 200.0, false}}) {
        RFStatus status = YK_OK;
        const auto limit = Ref<_YKInkLimit>::adopt(YKInkLimitCreate(space, ink, &status));
        // A refused limit is null and has a status as well; both have to agree.
        EXPECT_EQ(bool(limit), isValid) << space << " " << ink;
        EXPECT_EQ(status == YK_OK, isValid);
    }
}

TEST(BlackCurve, BeginsAtItsStartAndEndsAtItsMaximum) {
    // With start 30 and maximum 90 the range above the start is cut into four equal steps: (100 -
    // 30) / 4 = 17.5 along L and 90 / 4 = 22.5 along K. Before them stands a first point at 0,
    // which keeps K at 0 up to the start.
    const Curve curve = preset(30, 90, 5); // Heavy: straight
    EXPECT_THAT(curve.L, Pointwise(DoubleNear(1e-9), {0.0, 30.0, 47.5, 65.0, 82.5, 100.0}));
    EXPECT_THAT(curve.K, Pointwise(DoubleNear(1e-9), {0.0, 0.0, 22.5, 45.0, 67.5, 90.0}));
    // Index 3 is the second of the four steps, where the presets can be told apart; at both ends
    // they would be equal. The loop ends at 6, because type + 1 then reaches 7, the last preset.
    for (int type = 0; type < 7; ++type) // more black from type to type
        EXPECT_LT(preset(0, 100, type).K[3], preset(0, 100, type + 1).K[3]);
    const double *K = nullptr, *L = nullptr;
    int count = 0;
    // 8 is no preset. The call fails and reports no points.
    EXPECT_NE(YKBlackGenerationGetPresetBlackCurve(30, 90, 8, &K, &L, &count), YK_OK);
    EXPECT_EQ(count, 0);

    // Without points a type stands for its preset.
    const auto medium =
        Ref<_YKBlackGeneration>::adopt(YKBlackGenerationCreate(false, true, 50, nullptr, nullptr, -1, -1));
    // Neither points nor a type were given, only null and -1. That comes out as type 3, with the
    // points of the preset from 0 to 100.
    EXPECT_EQ(YKBlackGenerationGetCurveType(medium.get()), 3);
    EXPECT_EQ(medium->value.K, preset(0, 100, 3).K);
}

// A smooth curve through the points could swing below a point before it or above the one after it.
// Black that falls while the curve should rise would be seen in print, so this is checked for all
// presets.
TEST(BlackCurve, NeverFallsBetweenItsPoints) {
    for (const double start : {0.0, 30.0})
        for (int type = 0; type < 8; ++type) {
            const Curve curve = preset(start, 80, type);
            std::vector<double> asked(200), black(200);
            // Spreads 200 places evenly from 0 to 100 with both ends included, as 199 * 100 / 199
            // is 100.
            for (int i = 0; i < 200; ++i)
                asked[i] = i * 100.0 / 199;
            YKBlackGenerationGetCurveInterpolation(curve.K.data(), curve.L.data(), int(curve.K.size()), asked.data(),
                                                   black.data(), 200);
            // The ends must be met exactly, not nearly: nothing at the beginning and the maximum
            // of 80 at the end.
            EXPECT_EQ(black.front(), 0);
            EXPECT_EQ(black.back(), 80);
            // Equal neighbours are allowed, which the flat part before the start needs.
            EXPECT_TRUE(std::ranges::is_sorted(black)) << "type " << type << " from " << start;
            // Up to the start there must be no black at all, not even a tiny amount from the
            // interpolation. From 30 these are the 60 places up to i = 59, at about 29.65; from 0
            // it is just the first.
            for (int i = 0; i < 200 && asked[i] <= start; ++i)
                EXPECT_EQ(black[i], 0);
        }
}
