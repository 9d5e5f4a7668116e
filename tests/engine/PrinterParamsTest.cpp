/*
 * Checks that printer settings, lighting, chart data and brightener data survive the way into the
 * engine's profile parameters and back. Records go in through createPrinterProfileParams() and are
 * read into fresh ones by the populate functions, which return false and keep the record when a
 * value can't be read. Brightener data is also read from a CxF document embedded in a profile,
 * which is built here group by group. Engine objects sit in owning handles, while colour pointers
 * are lent by the value objects they come from. The last test asks the engine for black curves,
 * which the settings tests use as input.
 */
#include "Fixtures.h"

#include "colour/CmykColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/SpectralColorValue.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineObjects.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"

#include <refrax/printer.h>
#include <refrax/text.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Engine = RefraxSDKWrapper;
using Params = EngineHandle<_YKProfileParams>;
using YKCT::Patch;
using YKCT::SpectralColorValue;

// The same factor in all 36 bands, so looking at the first one is enough to recognise the
// spectrum.
SpectralColorValue flat(double factor) {
    return SpectralColorValue(QVector<double>(36, factor), CalibrationStandard_YKGA);
}

// Gives each condition its own spectrum, so that mixed-up conditions show: with the usual 0.5, M0
// gets 0.5 and M2 gets 0.5 + 0.1 * 2 = 0.7.
Patch measuredPatch(std::initializer_list<eIlluminationMode> conditions, double factor = 0.5) {
    Patch patch;
    patch.addTargetColor(YKCT::CmykColorValue(QVector<double>{10, 20, 30, 40}));
    for (const eIlluminationMode condition : conditions)
        patch.addMeasuredColor(condition, new SpectralColorValue(flat(factor + 0.1 * condition)));
    return patch;
}

// The map is a temporary that lives until the end of the statement, long enough to be converted
// before its handle frees it.
QMap<QString, QString> attributesOf(const Params& params) {
    return RefraxUtilities::convertYKNameValueMapToQMap(
        EngineMap(YKProfilePrinterParamsGetCustomAttributes(params.get())).get());
}

} // namespace

TEST(PrinterParams, GiveBackTheSettings) {
    // Only the last space has inks beyond CMYK, and so the settings for single inks.
    for (const TestChartColorSpace space :
         {TestChartColorSpace_RGB, TestChartColorSpace_CMYK, TestChartColorSpace_CMYKPlus3}) {
        ProfileSettingsInfo settings;
        settings.setColorSpace(space);
        settings.setInkLimit(280);
        // Neighbouring settings get different numbers, 61 to 64, so two that are swapped on the
        // way would be noticed.
        settings.setSaturation(61);
        settings.setSmoothness(62);
        settings.setContrast(63);
        settings.setNeutralizeGray(64);
        settings.setPerceptualType(PerceptualType_Saturation);
        settings.setChromaticAdaptationType(ChromaticAdaptationType_CIECAT02);
        settings.setBlackCurveType(BlackCurveType_Light);
        // Maximum 88 and start 22 are given through the curve alone. getBlackStart() and
        // getMaxBlackInk() have to find them in the points read back.
        settings.setBlackCoordinates(Engine::getCurvePoints(88, 22, BlackCurveType_Light));
        settings.setBlackWidth(33);
        settings.setIntelligentBlack(false);
        settings.useMaximumBlack = true;
        settings.setIccVersion(2);
        settings.setBitDepth(8);
        settings.setAToBTableSize(AtoBTableSize_Large);
        settings.setBToATableSize(BtoATableSize_Small);
        settings.setTableType(TableType_OptimizeQuality);
        settings.profileWhitePointType = ProfileWhitePointType_Custom;
        settings.profileWhitePoint = {95.5, 1, -2};
        // A different curve for each ink, so the order of the inks is checked as well.
        const InkCurveType curves[] = {InkCurveType_Max, InkCurveType_LightMinus, InkCurveType_Heavy};
        if (space == TestChartColorSpace_CMYKPlus3) {
            // Inks count from 1 and the array from 0. The amounts are 10, 20, 30 and the
            // likenesses 15, 30, 45, and just the second ink is intelligent.
            for (int ink = 1; ink <= 3; ++ink) {
                settings.setNeutralAmount(ink, 10 * ink);
                settings.setHueLikeness(ink, 15 * ink);
                settings.setIntelligentInk(ink, ink == 2);
                settings.setInkCurveType(ink, curves[ink - 1]);
            }
        }

        const Params params(Engine::createPrinterProfileParams(settings));
        ASSERT_TRUE(params);
        // A fresh record, so a value that is not read can't be mistaken for one set above.
        ProfileSettingsInfo read;
        ASSERT_TRUE(Engine::populatePrinterProfileSettingsWithProfileParams(params.get(), read, true));
        EXPECT_EQ(read.getColorSpace(), space);
        EXPECT_EQ(read.getInkLimit(), 280);
        EXPECT_EQ(read.getSaturation(), 61);
        EXPECT_EQ(read.getSmoothness(), 62);
        EXPECT_EQ(read.getContrast(), 63);
        EXPECT_EQ(read.getNeutralizeGray(), 64);
        EXPECT_EQ(read.getPerceptualType(), PerceptualType_Saturation);
        EXPECT_EQ(read.getChromaticAdaptationType(), ChromaticAdaptationType_CIECAT02);
        EXPECT_EQ(read.getBlackCurveType(), BlackCurveType_Light);
        EXPECT_EQ(read.getBlackCoordinates(), settings.getBlackCoordinates());
        EXPECT_EQ(read.getBlackStart(), 22);
        EXPECT_EQ(read.getMaxBlackInk(), 88);
        EXPECT_EQ(read.getBlackWidth(), 33);
        EXPECT_FALSE(read.getIntelligentBlack());
        EXPECT_TRUE(read.useMaximumBlack);
        EXPECT_EQ(read.getIccVersion(), 2);
        EXPECT_EQ(read.getBitDepth(), 8);
        EXPECT_EQ(read.getAToBTableSize(), AtoBTableSize_Large);
        EXPECT_EQ(read.getBToATableSize(), BtoATableSize_Small);
        EXPECT_EQ(read.getTableType(), TableType_OptimizeQuality);
        EXPECT_EQ(read.profileWhitePointType, ProfileWhitePointType_Custom);
        EXPECT_EQ(read.profileWhitePoint.coordinates(), settings.profileWhitePoint.coordinates());
        // Runs zero times for RGB and CMYK.
        for (int ink = 1; ink <= (space == TestChartColorSpace_CMYKPlus3 ? 3 : 0); ++ink) {
            EXPECT_EQ(read.getNeutralAmount(ink), 10 * ink);
            EXPECT_EQ(read.getHueLikeness(ink), 15 * ink);
            EXPECT_EQ(read.getIntelligentInk(ink), ink == 2);
            EXPECT_EQ(read.getInkCurveType(ink), curves[ink - 1]);
        }
    }
}

TEST(PrinterParams, ReadWhatIsMissingAsUsual) {
    const Params params(YKProfilePrinterParamsCreate()); // neither ink limit nor black generation
    ProfileSettingsInfo settings;
    ASSERT_TRUE(Engine::populatePrinterProfileSettingsWithProfileParams(params.get(), settings, true));
    EXPECT_EQ(settings.getColorSpace(), TestChartColorSpace_CMYK);
    // Four inks at 100 each, which is no limit at all.
    EXPECT_EQ(settings.getInkLimit(), 400);
    EXPECT_EQ(settings.getBlackStart(), 30);
    EXPECT_EQ(settings.getMaxBlackInk(), 100);

    // A curve of one point has no start.
    const double K[] = {70}, L[] = {100};
    const EngineObject<_YKBlackGeneration> black(
        YKBlackGenerationCreate(false, true, 50, K, L, 1, BlackCurveType_Custom));
    YKProfilePrinterParamsSetBlackGeneration(params.get(), black.get());
    ASSERT_TRUE(Engine::populatePrinterProfileSettingsWithProfileParams(params.get(), settings, true));
    // In the engine's curves the start is the L of the second point, which is missing here, so the
    // usual 30 is given. The maximum is the K of the last point, 70.
    EXPECT_EQ(settings.getBlackStart(), 30);
    EXPECT_EQ(settings.getMaxBlackInk(), 70);

    // Nothing is written when anything can't be read.
    LogFile log;
    YKProfilePrinterParamsSetColorSpace(params.get(), YK_UNDEFINED);
    // Serves as a mark: if a failed read wrote to the record, the 12 would be gone.
    settings.setBlackWidth(12);
    EXPECT_FALSE(Engine::populatePrinterProfileSettingsWithProfileParams(params.get(), settings, true));
    EXPECT_FALSE(Engine::populatePrinterProfileSettingsWithProfileParams(nullptr, settings, true));
    EXPECT_EQ(settings.getBlackWidth(), 12);
    // Each call stops at its first failure and logs one line. Null already fails at the question
    // for the ink limit, which comes before the colour space.
    EXPECT_THAT(log.takeLines(), ElementsAre("INFO  Error calling YKProfilePrinterParamsGetColorSpace()",
                                             "INFO  Error calling YKProfilePrinterParamsHasInkLimit()"));
}

TEST(PrinterParams, RecogniseInkCurves) {
    // All the points have to fit a known curve: 24 and 64 are recognised, 20 and 60 are not.
    const double steep[] = {0, 0, 1, 1}, known[] = {0, 24, 64, 100}, unknown[] = {0, 20, 60, 100};
    EXPECT_EQ(Engine::getInkCurveType(steep, known, 4), InkCurveType_LightMinus);
    EXPECT_EQ(Engine::getInkCurveType(steep, unknown, 4), -1);
    // The arrays have four values, so a count of 5 has to be refused before the fifth is read.
    EXPECT_EQ(Engine::getInkCurveType(steep, known, 5), -1);
    EXPECT_EQ(Engine::setUpInkGeneration(YK_CMYK, nullptr, ProfileSettingsInfo()), -1);
}

TEST(PrinterParams, GiveBackTheLight) {
    ViewingIlluminant measured(flat(0.7));
    measured.setName("Büro");
    // A standard light, daylight by temperature and a measured spectrum. All fields are compared
    // for each, so those that don't belong to its kind must come back unchanged too.
    for (const ViewingIlluminant& light : {ViewingIlluminant(YK_ILLUMINANT_D65), ViewingIlluminant(6250.0), measured}) {
        LightingInfo lighting, read;
        lighting.viewingIlluminant = light;
        const Params params(Engine::createPrinterProfileParams(lighting));
        ASSERT_TRUE(params);
        ASSERT_TRUE(Engine::populatePrinterLightingInfoWithProfileParams(params.get(), read));
        EXPECT_EQ(read.viewingIlluminant.getType(), light.getType());
        EXPECT_EQ(read.viewingIlluminant.getName(), light.getName());
        EXPECT_EQ(read.viewingIlluminant.getStandardIlluminant(), light.getStandardIlluminant());
        EXPECT_EQ(read.viewingIlluminant.getColorTempDayLight(), light.getColorTempDayLight());
        EXPECT_EQ(read.viewingIlluminant.spectrum().coordinates(), light.spectrum().coordinates());
    }

    LogFile log;
    // A record in which no light was chosen gives no parameters. The inner step logs the reason
    // and the outer one the call that failed.
    EXPECT_EQ(Engine::createPrinterProfileParams(LightingInfo()), nullptr);
    EXPECT_THAT(log.takeLines(),
                ElementsAre("ERROR  Unknown illuminant type", "ERROR  Error calling createViewingEnvRef()"));

    // A light that only other programs write
    const EngineIlluminant tungsten(YKIlluminantCreateForTungsten(2856));
    const EngineHandle<_YKViewingEnvironment> environment(YKViewingEnvironmentCreateWithIlluminant(tungsten.get()));
    const Params params(YKProfilePrinterParamsCreate());
    YKProfilePrinterParamsSetViewIlluminant(params.get(), environment.get());
    LightingInfo kept;
    // Set to a light of its own first, so the last check can tell that the failed read left it
    // alone.
    kept.reset(YK_ILLUMINANT_E);
    EXPECT_FALSE(Engine::populatePrinterLightingInfoWithProfileParams(params.get(), kept));
    EXPECT_THAT(log.takeLines(), ElementsAre("INFO  Unsupported illuminant type - 6"));
    EXPECT_EQ(kept.viewingIlluminant.getStandardIlluminant(), YK_ILLUMINANT_E);
}

TEST(PrinterParams, CarryTheChartAndItsBrighteners) {
    ProfileSettingsInfo settings;
    settings.setColorSpace(TestChartColorSpace_CMYK);
    LightingInfo lighting;
    lighting.reset(YK_ILLUMINANT_D50);
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_CMYK;
    chart.setTitleString("Chart");
    OBCInfo obc;
    obc.setN8Index(7);
    // Takes the records by reference, so each call uses chart and obc as they are at that moment.
    // The steps below change them between calls.
    const auto create = [&](const QMap<QString, QString>& attributes = {}) {
        return Params(Engine::createPrinterProfileParams(settings, lighting, chart, obc, attributes));
    };

    chart.setTestChartPatches({measuredPatch({IlluminationMode_M1})}, YKCT::PatchCollection::PATCHES_ALL);
    Params params = create({{"TitleString", "Workflow"}, {"Own", "1"}});
    ASSERT_TRUE(params);
    // The caller's attribute goes before the title set in the chart.
    EXPECT_EQ(attributesOf(params)["TitleString"], "Workflow");
    EXPECT_EQ(attributesOf(params)["Own"], "1");
    EXPECT_EQ(attributesOf(params)["TableType"], "Custom"); // of the settings
    // The chart has M1 measurements alone. Brightener parameters need M0 and M2, so none are made,
    // although obc has an N8 index.
    EXPECT_EQ(YKProfilePrinterParamsGetOBCParams(params.get()), nullptr);

    const Patch patch = measuredPatch({IlluminationMode_M0, IlluminationMode_M2});
    // Three chart patches but two gray ones, so the count of 2 below can only come from the gray
    // patches.
    chart.setTestChartPatches({patch, patch, patch}, YKCT::PatchCollection::PATCHES_ALL);
    obc.setGrayPatches({patch, patch});
    params = create();
    _YKProfileOBCParams* const brighteners = YKProfilePrinterParamsGetOBCParams(params.get());
    ASSERT_TRUE(brighteners);
    EngineColorArray targets, m0, m2;
    YKProfileOBCParamsGetGrayPatches(brighteners, &targets.colors, &m0.colors, &m2.colors, &targets.count);
    // The engine gives one count for all three arrays, but each EngineColorArray goes by its own,
    // so the other two need it as well.
    m0.count = m2.count = targets.count;
    ASSERT_EQ(targets.count, 2);
    EXPECT_EQ(Engine::getColorCords(*targets.begin()), QList<double>({10, 20, 30, 40}));
    EXPECT_EQ(Engine::getColorCords(*m0.begin())[0], 0.5);
    EXPECT_EQ(Engine::getColorCords(*m2.begin())[0], 0.7);

    LogFile log;
    // The chart still has both conditions but this gray patch lacks M2. Then creation fails as a
    // whole instead of leaving the brighteners out.
    obc.setGrayPatches({measuredPatch({IlluminationMode_M0})});
    EXPECT_FALSE(create());
    EXPECT_THAT(log.takeLines(),
                ElementsAre("INFO  RefraxSDKWrapper::createPrinterProfileParams(): gray M2 lookup failed."));
}

TEST(Brighteners, AreFoundInAProfile) {
    const Patch patch = measuredPatch({IlluminationMode_M0, IlluminationMode_M2});
    YKCT::ColorValue* target = nullptr;
    ASSERT_TRUE(patch.targetColor(target));
    // Kept in variables because the engine colours below are only lent by them. They have to live
    // until the document has been filled.
    SpectralColorValue m0Value = flat(0.6), m2Value = flat(0.4);
    _YKColor *const ink = *target, *const m0 = m0Value, *const m2 = m2Value;
    // A null condition marks a group of plain ink values, the others are measurements. Chart and
    // gray patches have groups of their own, and processForOBC() has to find them by these names.
    const struct {
        const char* group;
        const char* condition;
        _YKColor* color;
    } groups[] = {
        {"Target", nullptr, ink},
        {"M0_Measurement", "M0_Measurement_spec", m0},
        {"M2_Measurement", "M2_Measurement_spec", m2},
        {"GrayTarget", nullptr, ink},
        {"M0_Gray", "M0_Gray_spec", m0},
        {"M2_Gray", "M2_Gray_spec", m2},
    };
    const CxfStream document;
    // The handle it returns lives until the end of the call it is used in, so the name is still
    // valid while the engine reads it.
    const auto name = [](const char* text) { return engineText(text); };
    for (const auto& [group, condition, color] : groups) {
        if (condition) {
            // Comes before the colours, which refer to the condition by its name.
            YKCxf3AddMeasurementCondition(document.handle(), name(condition).get());
            YKCxf3AddMeasuredColors(document.handle(), name(group).get(), name(condition).get(), &color, 1, nullptr);
        } else {
            YKCxf3AddColors(document.handle(), name(group).get(), &color, 1, nullptr, nullptr);
        }
    }
    const EngineMap attributes(YKNameValueMapCreate());
    // Attributes are text in the document. The record has to turn them into the number 12 and the
    // enum for matte.
    RefraxUtilities::convertQMapToYKNameValueMap(attributes.get(), {{"N8Index", "12"}, {"GlossLevel", "Matte"}});
    YKCxf3AddCustomAttributes(document.handle(), attributes.get());
    RFStatus status = YK_OK;
    const ProfileFolder folder;
    // Writes the document out anew on each call, so a change made to it between two reads takes
    // effect.
    const auto read = [&](OBCInfo& record) {
        const QString text = document.text(status);
        return Engine::processForOBC(folder.save("obc.icc", {.document = text.toUtf8()}), record);
    };

    OBCInfo record;
    LogFile log;
    EXPECT_FALSE(read(record)); // a document of the previous release has no such groups
    EXPECT_THAT(log.takeLines(), ElementsAre("INFO  Failed to get OBC Params Reference (must not be an OBC profile; "
                                             "Error Code: 0"));
    // All that changes between the read that fails and the one that works, so it is the
    // application's name and version that decide whether the groups are looked for.
    YKCxf3SetAppVersion(document.handle(), name("Chromaforge").get(), name("1.1.0").get());
    ASSERT_TRUE(read(record));
    EXPECT_EQ(record.getN8Index(), 12);
    EXPECT_EQ(record.getGlossLevel(), GlossLevel_Matte);
    ASSERT_EQ(record.getGrayPatches().size(), 1);
    YKCT::MeasuredColorValue* measured = nullptr;
    YKCT::ColorValue* value = nullptr;
    ASSERT_TRUE(record.getGrayPatches().first().measuredColor(IlluminationMode_M2, measured));
    ASSERT_TRUE(measured->colorValue(YK_SPECTRAL, value));
    // 0.4 is the M2 value. The M0 one is 0.6, so exchanged conditions would show.
    EXPECT_NEAR(value->coordinates()[0], 0.4, 1e-9);
}

TEST(BlackCurves, ComeFromTheEngine) {
    LogFile log;
    const QList<BlackCoordinate> curve = Engine::getCurvePoints(90, 25, BlackCurveType_Medium);
    // ASSERT, since the second and the last point are used next.
    ASSERT_GT(curve.size(), 2);
    // The second point holds the start as its L and the last one the maximum as its K. Settings
    // read back from parameters depend on this layout.
    EXPECT_EQ(curve[1].getLPoint(), 25);
    EXPECT_EQ(curve.last().getKPoint(), 90);
    // A custom curve consists of the user's own points, so the engine has none to offer.
    EXPECT_THAT(Engine::getCurvePoints(90, 25, BlackCurveType_Custom), IsEmpty());
    EXPECT_THAT(log.takeLines(), ElementsAre("ERROR  Failed to obtain black curve points"));

    // The curve stays at 0 up to L 50 and then climbs to 100 at L 100. So 25 gives 0 and 100 gives
    // 100, and the -1 put in before shows whether both results were written.
    const double K[] = {0, 0, 100}, L[] = {0, 50, 100};
    double asked[] = {25, 100}, black[] = {-1, -1};
    Engine::getCurvePlotPoints(K, L, 3, asked, black, 2);
    EXPECT_EQ(black[0], 0);
    EXPECT_EQ(black[1], 100);
}
