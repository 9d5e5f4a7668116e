/*
 * Checks what a user asks of a display profile on its way into the engine's parameters and back.
 * Many tests set fields, have getProfileParamsRefCopy() turn them into parameters, and then look
 * at the custom attributes or read the parameters into other options with updateFromProfileRef(),
 * often after a trip through text as in a document. described() puts the compared fields into one
 * text for the round trips. New options start from two shared settings stores, so tests that write
 * there clean up afterwards. One test goes the whole way of measuring, building, saving and
 * reading a profile, and the last covers the colour spaces.
 */
#include "engine/Fixtures.h"

#include "colour/EngineHandles.h"
#include "colour/xyColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/DisplayProfileWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/Exception.h"

#include <refrax/display.h>
#include <refrax/text.h>

#include <cmath>

using namespace testing;

using Options = DisplayProfileOptionsInfo;
using Params = EngineHandle<_YKProfileParams>;

namespace {

// The engine's copy passes into the handle, which the caller then holds. An empty handle means
// that the options couldn't be turned into parameters, and tests check for that by its truth
// value.
Params engineParams(const Options& options, eWorkflowType type = WorkflowType_DisplayProfile) {
    return Params(options.getProfileParamsRefCopy(type));
}

AttributeMap attributes(const Params& params) {
    // The map from the engine sits in a temporary handle, which lives until the end of the full
    // expression and therefore long enough for the conversion.
    return RefraxUtilities::convertYKNameValueMapToQMap(
        EngineMap(YKProfileDisplayParamsGetCustomAttributes(params.get())).get());
}

// Goes past the options class, so a test can plant texts that the options wouldn't write
// themselves. The const covers the handle alone; the engine's object behind it is changed.
void setAttributes(const Params& params, const AttributeMap& texts) {
    const EngineMap map(YKNameValueMapCreate());
    RefraxUtilities::convertQMapToYKNameValueMap(map.get(), texts);
    YKProfileDisplayParamsSetCustomAttributes(params.get(), map.get());
}

// As the parameters arrive from a file or from a profile.
Params fromDocument(const Params& params) {
    // What the text form can't carry is lost here, just as it would be in a stored document.
    // Passing the parameters on directly would hide that.
    return Params(CxfWrapper::unmarshalProfileParamsRef(CxfWrapper::marshalProfileParamsRef(params.get())));
}

// What a display of gamma 2.2 with sRGB primaries and a white of 150 cd/m2 shows for the patch's target.
void showOnDisplay(YKCT::Patch& patch) {
    YKCT::ColorValue* target = nullptr;
    // A failed ASSERT leaves just this function, which has to return void for it. The caller's
    // loop goes on with the next patch.
    ASSERT_TRUE(patch.targetColor(YK_RGB, target));
    // Targets run from 0 to 255. Full drive gives 150, and half of it, 127.5, gives 150 * 0.5^2.2,
    // about 32.6.
    const auto light = [&](int channel) { return 150 * std::pow(target->coordinates()[channel] / 255, 2.2); };
    const double r = light(0), g = light(1), b = light(2);
    // The 0.1 is the light that a display gives off even for black, so black isn't 0 and the
    // contrast stays finite. The factors of Y add up to 1, which makes white 150 + 0.1 cd/m2.
    patch.addMeasuredColor(IlluminationMode_Emissive,
                           new YKCT::XYZColorValue(0.4124 * r + 0.3576 * g + 0.1805 * b + 0.1,
                                                   0.2126 * r + 0.7152 * g + 0.0722 * b + 0.1,
                                                   0.0193 * r + 0.1192 * g + 0.9505 * b + 0.1));
}

QString luminanceTarget(const Params& params) {
    return QString("type %1, %2 cd/m2")
        .arg(YKProfileDisplayParamsGetLuminanceType(params.get()))
        .arg(YKProfileDisplayParamsGetTargetLuminosity(params.get()));
}

const QList<double> spectrum = [] {
    // Rises from 0.50 to 0.85, so no two samples are equal and a shifted or shortened spectrum
    // shows in a comparison. Other tests cut shorter spectra out of it with mid().
    QList<double> samples;
    for (int i = 0; i < 36; ++i)
        samples += 0.5 + i / 100.0;
    return samples;
}();

} // namespace

// --- Defaults and copies

TEST(DisplayOptions, PassOverStoredSettingsWithoutSense) {
    auto* store = ChromaforgeSettings::getInstance();
    const QStringList keys{"DisplayGammaValue", "DisplayGammaType", "DisplayProfileType", "DisplayProfileVersion",
                           "DisplayChromaticAdaptation"};
    for (const QString& key : keys)
        store->setValue(key, 100);
    // Has to be constructed after the store was filled, as the settings are read on construction.
    // 100 makes no sense as a gamma or as one of the other four choices, so each must fall back to
    // its default.
    const Options options;
    const DisplayProfileOptions usual;
    const auto settingsOf = [](const DisplayProfileOptions& its) {
        // Ties references and not values, so the objects must live as long as the result. Two such
        // tuples compare five settings at once.
        return std::tie(its._gammaValue, its._gammaType, its._profileType, its._profileVersion,
                        its._chromaticAdaptation);
    };
    EXPECT_EQ(settingsOf(options), settingsOf(usual));
    // The store is shared by the whole run. Keys left behind would reach the options of later
    // tests.
    for (const QString& key : keys)
        store->remove(key);
}

TEST(DisplayOptions, StartWithWhatWasChosenLast) {
    auto* store = ChromaforgeSettings::getInstance();
    auto* workflow = WorkflowSettings::getInstance();
    // Built before the stores are written to, so it shows the values that apply when nothing was
    // chosen yet.
    const Options untouched;
    EXPECT_EQ(untouched._cieIlluminant, CIEIlluminant_D65);
    EXPECT_EQ(untouched._luminance, 120.0);
    // The default is the float 0.3 widened to double, about 0.300000012, which isn't equal to the
    // double 0.3.
    EXPECT_EQ(untouched._customBlackLuminance, double(0.3F));
    EXPECT_EQ(untouched.colorSpace()->primaries(), RGBPrimaries_AdobeRGB);

    store->setValue("White Point Index", 7);
    store->setValue("DisplayGammaValue", 1.8);
    // The projector has keys of its own. Their values differ from those of the display, so mixing
    // up the two shows: 1.8 is expected after construction and 2.4 after the reset for a
    // projector.
    store->setValue("ProjectorGammaValue", 2.4);
    store->setValue("ProjectorProfileType", 0);
    workflow->setLuminanceTypeSelected(Luminance_Custom);
    workflow->setLuminanceValueSelected(160);
    workflow->setLuminanceSourceSelected(LuminanceSourceType_Custom);

    Options options;
    EXPECT_EQ(options._cieIlluminant, CIEIlluminant_D65);
    EXPECT_EQ(options._gammaValue, 1.8);
    EXPECT_EQ(options.targetLuminance(), 160);
    EXPECT_EQ(options._luminanceSourceType, LuminanceSourceType_Custom);

    // A reset starts over with the settings of the given workflow. Nothing of the 160 cd/m2 chosen
    // for the display may remain: a projector starts with its native white and luminance and
    // doesn't try to hit a target.
    options.reset(WorkflowType_ProjectorProfile);
    EXPECT_TRUE(options.isNativeWhitePoint() && options.isNativeLuminance());
    EXPECT_FALSE(options._hitTargetLuminance);
    EXPECT_EQ(options._gammaValue, 2.4);
    EXPECT_EQ(options._profileType, DisplayProfileType_Table);
    EXPECT_EQ(options.targetLuminance(), -1); // not measured yet

    // A verification asks for what was profiled, but takes no settings of its own.
    options.reset(WorkflowType_DisplayQA);
    EXPECT_TRUE(options.isNativeWhitePoint() && options.isNativeLuminance());
    // The store still holds 1.8 and 2.4 at this point, so 2.2 shows that neither was taken.
    EXPECT_EQ(options._gammaValue, 2.2);

    for (const char* key : {"White Point Index", "DisplayGammaValue", "ProjectorGammaValue", "ProjectorProfileType"})
        store->remove(key);
    // These choices are overwritten with -1 instead of being removed by key. Left as they are, 160
    // cd/m2 would be the starting value in later tests.
    workflow->setLuminanceTypeSelected(-1);
    workflow->setLuminanceValueSelected(-1);
    workflow->setLuminanceSourceSelected(-1);
}

TEST(DisplayOptions, AreCopiedWithTheirWhitePointWorkedOut) {
    Options options;
    options._whitePointType = WhitePointType_Temperature;
    // 6504 K is the correlated colour temperature of D65, whose chromaticity is x 0.3127 and y
    // 0.3290. The copy must arrive at these numbers although no coordinates were set.
    options._colorTemperature = 6504;
    // The slash and the colon are dropped from the name, which leaves abc.
    options.setProfileName("a/b:c");
    options._calibrationMatrix = "Generic Type 9"; // of the display, not of the options
    const Options copy(options);
    EXPECT_EQ(copy._profileName, "abc");
    EXPECT_EQ(copy._calibrationMatrix, "");
    EXPECT_NEAR(copy._whitePointYxy.value(1), 0.3127, 0.0005);
    EXPECT_NEAR(copy._whitePointYxy.value(2), 0.3290, 0.0005);

    options._whitePointType = WhitePointType_Native;
    Options assigned;
    // Kept apart from the declaration so that the assignment operator runs; in one line it would
    // be the copy constructor again, which was checked above.
    assigned = options;
    // A native white has no chromaticity that could be worked out beforehand. The list stays
    // empty, and code that reads it has to expect that.
    EXPECT_TRUE(assigned._whitePointYxy.isEmpty());
    EXPECT_TRUE(engineParams(assigned)); // bears that
}

// What was measured through the curves of one aim isn't what others make of the display.
TEST(DisplayOptions, TellResultsOnlyOfTheirOwnAims) {
    const std::function<void(Options&)> changes[] = {
        [](Options& options) { options._luminance = 80; },
        [](Options& options) { options._cieIlluminant = CIEIlluminant_D50; },
        [](Options& options) { options._contrastRatioType = ContrastRatioType_CustomBlackPoint; },
        [](Options& options) {
            options._contrastRatioType = ContrastRatioType_IccPcs;
            options._contrastRatio = 287;
        }};
    for (const auto& change : changes) {
        Options options;
        // Ties the results to the aims of this moment. Parameters made later pass them on as long
        // as the aims still match, and zeros otherwise. A new gamma doesn't part them, while a new
        // luminance, white point or contrast does.
        options.setResults({114, 120, 131}, {0.1, 0.2, 0.3});
        options._gammaValue = 1.8; // begins and ends where others do
        EXPECT_EQ(attributes(engineParams(options))["MeasuredWhiteResult"], "114|120|131");
        change(options);
        EXPECT_EQ(attributes(engineParams(options))["MeasuredWhiteResult"], "0|0|0");
        // After this call the stored reading itself is gone, not just the text that is passed on.
        options.getDisplayProfileObject(WorkflowType_DisplayProfile);
        EXPECT_EQ(options._measuredBlack.Y(), 0);
    }
}

// --- To the engine

TEST(DisplayOptions, BecomeAttributesOfTheEnginesParameters) {
    Options options;
    // Six significant digits are written, so 108.9058 appears as 108.906 in the attribute.
    options._measuredWhite = YKCT::XYZColorValue(95.0456, 100, 108.9058);
    // Selected before the primary is set, because a standard space refuses primaries of one's own.
    // Green and blue aren't set here and come out as 0.3|0.6 and 0.15|0.06, the values of sRGB.
    options.setRGBColorSpace(RGBPrimaries_Custom_xy);
    options.setRedPrimary(0.68, 0.32);
    options._displayChartType = DisplayChartType_Large;
    options._extractedImagePath = RememberedFile(QStringLiteral("/bilder/Grün.tif"));
    // What is written in both modes. The two maps below add what belongs to one of them, so an
    // entry that turns up in the wrong mode fails the comparison.
    const AttributeMap common{{"ExtractedImageFilePath", "/bilder/Grün.tif"},
                              {"MeasuredBlackResult", "0|0|0"},
                              {"MeasuredWhiteResult", "95.0456|100|108.906"},
                              {"RGBPrimaries", "7|0.68|0.32|0.3|0.6|0.15|0.06"},
                              {"StandardChartType", "2"}};
    AttributeMap adjusted = common;
    adjusted.insert("ContrastRatioType", "0");
    adjusted.insert("Glarestop", "False");
    EXPECT_EQ(attributes(engineParams(options)), adjusted);

    // With linear tables the engine is told that the contrast is native, and Glarestop isn't
    // written. What the user really aimed at travels in MonitorTargets instead.
    AttributeMap linear = common;
    linear.insert("ContrastRatioType", "Native");
    linear.insert("MonitorCalibration", "ab12");
    options._useLinearVideoLuts = true;
    options._monitorCalibration = "ab12";
    AttributeMap written = attributes(engineParams(options));
    // MonitorTargets holds a whole document as its text, too long to be spelled out here. It is
    // taken out of the map so that the rest can be compared exactly.
    EXPECT_TRUE(written.take("MonitorTargets").contains("CxF"));
    EXPECT_EQ(written, linear);
}

// A luminance that is chosen after a native one is aimed at again.
TEST(DisplayOptions, AimAtTheLuminance) {
    // Both rounds use the same object. The first one writes a target of 0 and a hit flag of 0, and
    // neither may stick: the second round has to come up with 120 and 1 again.
    Options options;
    for (const auto& [source, target, hit] : {std::tuple(LuminanceSourceType_Native, "type 2, 0 cd/m2", "0"),
                                              std::tuple(LuminanceSourceType_Custom, "type 1, 120 cd/m2", "1")}) {
        options._luminanceSourceType = source;
        const Params params = engineParams(options);
        EXPECT_EQ(luminanceTarget(params), target);
        EXPECT_TRUE(CxfWrapper::marshalProfileParamsRef(params.get())
                        .contains(QString("\"HitTargetLuminosity\" Value=\"%1\"").arg(hit)));
    }
}

TEST(DisplayOptions, HandOverSavedMeasurements) {
    Options options;
    options._luminanceSourceType = LuminanceSourceType_Saved;
    options._luminanceFile = {"/lights/Büro.cxf", {}};
    options._luminance = 160;
    options._whitePointType = WhitePointType_Native;
    // The engine fills in the path, the colour and the luminance through pointers. The first two
    // go straight into handles, so that each call leaves nothing to clean up for the caller.
    const auto handedOver = [&] {
        _YKUniString* file = nullptr;
        _YKColor* color = nullptr;
        double luminance = 0;
        const Params params = engineParams(options);
        YKProfileDisplayParamsGetMeasuredLuminance(params.get(), &file, &color, &luminance);
        const EngineText path(file);
        const EngineColor light(color);
        return RefraxSDKWrapper::getColorCords(light.get());
    };
    // No values of the saved light are known yet, so a colour is made up of the chosen luminance
    // and a fixed chromaticity: Y 160, x 0.313, y 0.329.
    EXPECT_EQ(handedOver(), (QList<double>{160, 0.313, 0.329}));
    // 31 values are accepted as a spectrum and handed over as they are, in place of the made-up
    // colour.
    options._luminanceFileValues = spectrum.mid(0, 31);
    EXPECT_EQ(handedOver(), options._luminanceFileValues);

    LogFile log("DisplayLogger.txt");
    // 30 values are neither a known spectrum nor the three coordinates of a colour. The whole
    // conversion fails then and gives an empty handle, not parameters that lack the light.
    options._luminanceFileValues = spectrum.mid(0, 30);
    EXPECT_FALSE(engineParams(options));
    EXPECT_THAT(log.takeLines(),
                ElementsAre(QString("ERROR  Unhandled number of cordinates for ambient measurements : 30"),
                            QString("ERROR  Failed to set luminance to the profile params. setLuminance() returned "
                                    "error code: 0")));
    // The luminance gets a usable source first, so the failure below can come only from the white
    // point type.
    options._luminanceSourceType = LuminanceSourceType_Standard;
    options._whitePointType = eWhitePointType(7);
    EXPECT_FALSE(engineParams(options));
    EXPECT_THAT(log.takeLines(), Contains(QString("ERROR  Unknown Whitepoint type")));
}

TEST(DisplayOptions, KeepTheEnginesObjectUpToDate) {
    Options options;
    _YKDisplayProfileObject* object = options.getDisplayProfileObject(WorkflowType_DisplayProfile);
    ASSERT_TRUE(object);
    options._gammaValue = 1.8;
    // A changed option updates the object in place, and the address stays the same between these
    // two calls. The options keep the object; callers borrow it.
    EXPECT_EQ(options.getDisplayProfileObject(WorkflowType_DisplayProfile), object);
    options._profileBuilt = true;
    // Starting over with a new object has to take back the note that a profile was built, since
    // that belonged to the former one.
    options.initDisplayProfileObject();
    EXPECT_FALSE(options._profileBuilt);
}

// --- and back

namespace {

// What a document has to bring back, as one text that a failed test shows.
QString described(const Options& o) {
    const auto numbers = [](const QList<double>& values) {
        QStringList texts;
        // Five digits are one less than the attributes carry, so their rounding doesn't show up as
        // a difference.
        for (const double value : values)
            texts += QString::number(value, 'g', 5);
        return texts.join(' ');
    };
    const auto xyz = [&](const YKCT::XYZColorValue& value) { return numbers({value.X(), value.Y(), value.Z()}); };
    const auto file = [](const RememberedFile& file) { return file.path() + ' ' + file.sum(); };
    const auto [redX, redY] = o.getRedPrimary();
    // The round trips below notice the loss of a field only if it stands in this list. A new
    // option needs an entry here and a case that gives it an unusual value.
    const QStringList parts{
        QString("white %1 %2 %3 %4")
            .arg(o._whitePointType)
            .arg(o._cieIlluminant)
            .arg(o._colorTemperature)
            .arg(o._whiteMeasureMode),
        numbers(o._whitePointYxy),
        numbers(o._whitePointUV),
        file(o._whitePointFile),
        numbers(o._whitePointFileValues),
        QString("luminance %1 %2 %3 %4")
            .arg(o._luminanceSourceType)
            .arg(o._luminance)
            .arg(o._lux)
            .arg(o._luminanceMeasureMode),
        file(o._luminanceFile),
        numbers(o._luminanceFileValues),
        QString("contrast %1 %2 %3 %4")
            .arg(o._contrastRatioType)
            .arg(o._contrastRatio)
            .arg(o._customBlackLuminance)
            .arg(o._measuredBlackLuminance),
        file(o._contrastRatioProfile),
        QString("gamma %1 %2").arg(o._gammaType).arg(o._gammaValue),
        QString("switches %1 %2 %3").arg(o._flareCorrect).arg(o._ambientSmartControl).arg(o._useLinearVideoLuts),
        QString("profile %1 %2 %3").arg(o._profileVersion).arg(o._chromaticAdaptation).arg(o._profileType),
        QString("patches %1 ").arg(o._displayChartType) + o._extractedImagePath.path(),
        "measured " + xyz(o._measuredWhite) + ", " + xyz(o._measuredBlack),
        QString("primaries %1 ").arg(o.colorSpace()->primaries()) + numbers({redX, redY})};
    return parts.join('\n');
}

} // namespace

TEST(DisplayOptions, ComeBackFromADocumentUnchanged) {
    const ProfileFolder profiles;
    // The file must exist, because a contrast taken from a printer profile isn't kept without one.
    // It is saved before the table, as one of the cases refers to the path.
    const QString printerProfile = profiles.save("press.icc", {});
    using Change = std::function<void(Options&)>;
    // Each change is applied to two objects below, so it must do the same both times and not
    // depend on what it did before.
    const std::pair<const char*, Change> cases[] = {
        {"defaults", [](Options&) {}},
        {"everything else",
         [](Options& o) {
             o._whitePointType = WhitePointType_xy;
             o.setWhitePoint(1, 0.31, 0.33);
             o._luminanceSourceType = LuminanceSourceType_Custom;
             o._luminance = 93.5;
             o._lux = 55.5;
             o._gammaType = GammaType_Custom;
             o._gammaValue = 2.35;
             o._flareCorrect = o._ambientSmartControl = true;
             o._profileVersion = IccProfileVersion_2;
             o._chromaticAdaptation = ChromaticAdaptationType_Sharp;
             o._profileType = DisplayProfileType_Table;
             o._displayChartType = DisplayChartType_Medium;
             o._extractedImagePath = RememberedFile(QStringLiteral("/bilder/Grün.tif"));
             o._measuredWhite = YKCT::XYZColorValue(95, 100, 108.5);
             o._measuredBlack = YKCT::XYZColorValue(0.2, 0.21, 0.3);
             o.setRGBColorSpace(RGBPrimaries_Custom_uv);
             o.setRedPrimary(0.68, 0.32);
         }},
        {"u'v' white point",
         [](Options& o) {
             o._whitePointType = WhitePointType_uv;
             o.setWhitePoint(0.21, 0.47);
             // Reading brings back both forms of the white point, so the case sets both. The
             // denominator is 6 * 0.21 - 16 * 0.47 + 12 = 5.74, which gives x = 1.89 / 5.74 =
             // 0.3293 and y = 1.88 / 5.74 = 0.3275.
             o.setWhitePoint(1, 9 * 0.21 / (6 * 0.21 - 16 * 0.47 + 12), 4 * 0.47 / (6 * 0.21 - 16 * 0.47 + 12));
         }},
        {"white and luminance of saved measurements",
         [](Options& o) {
             o._whitePointType = WhitePointType_Saved;
             o._whitePointFile = {"/lights/Büro.cxf", "a1"};
             o._whitePointFileValues = spectrum;
             o._luminanceSourceType = LuminanceSourceType_Saved;
             o._luminanceFile = {"/lights/b.cxf", "b2"};
             // Three values stand for Y, x and y instead of a spectrum. With the 36 samples of the
             // white above, this one case covers both forms in which a saved light can be held.
             o._luminanceFileValues = {80, 0.31, 0.32};
         }},
        {"white and luminance measured now",
         [](Options& o) {
             o._whitePointType = WhitePointType_Measured;
             o._whiteMeasureMode = MeasureMode_Paper;
             o.setWhitePoint(80, 0.33, 0.34);
             o._luminanceSourceType = LuminanceSourceType_Measured;
             o._luminanceMeasureMode = MeasureMode_SecondDisplay;
         }},
        {"daylight, luminance of the white",
         [](Options& o) {
             o._whitePointType = WhitePointType_Temperature;
             o._colorTemperature = 5800;
             o._luminanceSourceType = LuminanceSourceType_FromWhite;
             o._gammaType = GammaType_sRGB;
         }},
        {"native",
         [](Options& o) {
             o._whitePointType = WhitePointType_Native;
             o._luminanceSourceType = LuminanceSourceType_Native;
             o.setRGBColorSpace(RGBPrimaries_Native);
         }},
        {"custom contrast",
         [](Options& o) {
             o._contrastRatioType = ContrastRatioType_Custom;
             o._contrastRatio = 400;
         }},
        {"contrast of the ICC",
         [](Options& o) {
             o._contrastRatioType = ContrastRatioType_IccPcs;
             o._contrastRatio = 287;
         }},
        {"contrast of a press",
         [&](Options& o) {
             o._contrastRatioType = ContrastRatioType_PrinterProfile;
             o._contrastRatioProfile = RememberedFile(printerProfile);
         }},
        {"custom black",
         [](Options& o) {
             o._contrastRatioType = ContrastRatioType_CustomBlackPoint;
             o._customBlackLuminance = 0.45;
         }},
        {"measured black",
         [](Options& o) {
             o._contrastRatioType = ContrastRatioType_MeasuredBlackPoint;
             o._measuredBlackLuminance = 0.55;
         }},
    };
    for (const auto& [name, change] : cases) {
        Options options;
        change(options);
        Options read;
        ASSERT_TRUE(
            read.updateFromProfileRef(fromDocument(engineParams(options)).get(), WorkflowStep_DisplayMeasurement))
            << name;
        // A copy knows the chromaticity of every white point, and so do options that were read.
        Options expected;
        // The change is made here as well before the copy, so that a field which copying leaves
        // out still has the value of the case.
        change(expected);
        expected.copyFromAnotherInstance(options);
        // The expected value is borrowed from the result here, so this case says nothing about the
        // chromaticity itself, just about the file and its samples.
        if (options._whitePointType == WhitePointType_Saved)
            expected._whitePointYxy = read._whitePointYxy; // worked out of the spectrum
        EXPECT_EQ(described(read), described(expected)) << name;
    }
}

// The spectrum of the light chosen before must not stay under the new light's name.
TEST(DisplayOptions, ForgetTheFormerSavedLight) {
    Options saved;
    saved._whitePointType = WhitePointType_Saved;
    saved._whitePointFile = {"/lights/new.cxf", {}};
    // Gives a chromaticity but no samples, so the parameters carry the new file's name without a
    // spectrum. That is the case in which the old samples could survive.
    saved.setWhitePoint(80, 0.33, 0.34);
    Options options;
    options._whitePointFile = {"/lights/old.cxf", "of the old one"};
    options._whitePointFileValues = spectrum;
    ASSERT_TRUE(options.updateFromProfileRef(fromDocument(engineParams(saved)).get(), WorkflowStep_DisplayMeasurement));
    EXPECT_EQ(options._whitePointFile, saved._whitePointFile);
    EXPECT_TRUE(options._whitePointFileValues.isEmpty());
    EXPECT_DOUBLE_EQ(options.getWhitePointYxy().value(1), 0.33);
}

// The whole road: a display is measured, its profile built and saved, and dropped onto the pages again.
TEST(DisplayOptions, ComeBackFromAProfileUnchanged) {
    constexpr eWorkflowType type = WorkflowType_DisplayProfile;
    Options options;
    options._whitePointType = WhitePointType_uv;
    options.setWhitePoint(0.1978, 0.4683);
    options._gammaType = GammaType_Custom;
    options._gammaValue = 2.0;
    options._extractedImagePath = RememberedFile(QStringLiteral("/bilder/Grün.tif"));

    DisplayMeasurementInfo measurements;
    for (const auto set : {DisplayPatchType_Default, DisplayPatchType_Optimization}) {
        QList<YKCT::Patch>& patches = measurements.getDisplayPatches(set);
        // The engine writes the targets straight into the list held by the measurements, as
        // patches is a reference. A copy would leave loadData() with nothing to work on.
        ASSERT_TRUE(DisplayProfileWrapper::getDisplayTargetPreview(options.getDisplayProfileObject(type),
                                                                   set == DisplayPatchType_Optimization, patches));
        for (YKCT::Patch& patch : patches)
            showOnDisplay(patch);
    }
    // The next steps depend on their order: the measurements are loaded into the engine's object,
    // the profile is built from them, and only a built one can be saved.
    ASSERT_TRUE(DisplayProfileWrapper::loadData(options, measurements, type));
    _YKDisplayProfileObject* object = options.getDisplayProfileObject(type);
    ASSERT_TRUE(DisplayProfileWrapper::buildDisplayProfile(object));
    // The folder is deleted with this object at the end of the test, so the profile can be read
    // from it until then.
    const QTemporaryDir folder;
    const QString path = folder.filePath("display.icc");
    // The parameters are serialised along with the measurements and saved with the profile.
    // Reading them back from the file is what makes the comparison below possible.
    ASSERT_TRUE(DisplayProfileWrapper::saveDisplayProfile(
        object, CxfWrapper::serializeDisplayInfoToCxf(measurements, engineParams(options).get()), path));

    Options read;
    ASSERT_TRUE(read.updateFromProfileRef(Params(CxfWrapper::deSerializeDisplayProfileParamsFromProfile(path)).get(),
                                          WorkflowStep_DisplayMeasurement));
    options._whitePointYxy = read._whitePointYxy; // worked out of u' and v'
    EXPECT_EQ(described(read), described(options));
    EXPECT_TRUE(RefraxSDKWrapper::isProfileCreatedByChromaforge(path));
}

// A display with tables of its own: the engine needn't know its targets, but whoever opens the file does.
TEST(DisplayOptions, KeepTheTargetsOfADisplayWithTables) {
    Options options;
    options._useLinearVideoLuts = true;
    options._monitorCalibration = "ab12";
    options._whitePointType = WhitePointType_CIEIlluminant;
    // These aims differ from the defaults, D50 from D65, 90 from 120 and 1.8 from 2.2, so one that
    // got lost on the way can't pass for one that was kept.
    options._cieIlluminant = CIEIlluminant_D50;
    options._luminance = 90;
    options._gammaType = GammaType_Custom;
    options._gammaValue = 1.8;
    options._contrastRatioType = ContrastRatioType_IccPcs;
    options._contrastRatio = 287;
    const Params params = fromDocument(engineParams(options));
    Options read;
    ASSERT_TRUE(read.updateFromProfileRef(params.get(), WorkflowStep_WorkflowFiles));
    EXPECT_TRUE(read._useLinearVideoLuts);
    EXPECT_EQ(read._monitorCalibration, "ab12");
    options._whitePointYxy = read._whitePointYxy; // worked out of the illuminant
    EXPECT_EQ(described(read), described(options));
    EXPECT_TRUE(read.fitsMeasurements());
    // With tables of the display's own, a gamma other than the measured one no longer fits. The
    // next test makes a similar change without such tables, and there the measurements stay
    // usable.
    read._gammaValue = 2.2;
    EXPECT_FALSE(read.fitsMeasurements());
}

// What the video card does can be done otherwise; but it can't make a display brighter.
TEST(DisplayOptions, KnowWhatTheVideoCardCanDo) {
    Options options;
    options._luminance = 120;
    options._nativeLuminance = 140;
    // Notes the present aims as the measured ones, so it has to come before the changes whose
    // effect is checked.
    options.setMeasured();
    options._gammaValue = 1.8;
    // Dimming from 120 to 80 is within reach of a display that gives 140. The 160 tried next lies
    // above that, and no table can add light.
    options._luminance = 80;
    EXPECT_TRUE(options.fitsMeasurements());
    options._luminance = 160;
    EXPECT_FALSE(options.fitsMeasurements());
    // The 160 is still set but no longer counts, as a native luminance asks for nothing the
    // display can't give.
    options._luminanceSourceType = LuminanceSourceType_Native;
    EXPECT_TRUE(options.fitsMeasurements());
}

TEST(DisplayOptions, TakeWhatTheStepNeeds) {
    Options options;
    options._gammaValue = 1.8;
    options._profileVersion = IccProfileVersion_2;
    options._displayChartType = DisplayChartType_Large;
    const Params params = engineParams(options);
    const struct {
        eWorkflowStep step;
        double gamma;
        eIccProfileVersion version;
        eDisplayChartType chart;
    } cases[] = {
        {WorkflowStep_DisplayProfileOptions, 1.8, IccProfileVersion_4, DisplayChartType_Small},
        {WorkflowStep_DisplayProfileSettings, 2.2, IccProfileVersion_2, DisplayChartType_Small},
        {WorkflowStep_DisplayPatchSet, 2.2, IccProfileVersion_4, DisplayChartType_Large},
        {WorkflowStep_ProjectorProfileOptions, 1.8, IccProfileVersion_2, DisplayChartType_Large},
    };
    // What a step doesn't take stays at the defaults, gamma 2.2, version 4 and the small chart.
    // The three display steps take one of the values each, while the one for projector options
    // takes all three.
    for (const auto& expected : cases) {
        Options read;
        EXPECT_TRUE(read.updateFromProfileRef(params.get(), expected.step));
        EXPECT_EQ(read._gammaValue, expected.gamma);
        EXPECT_EQ(read._profileVersion, expected.version);
        EXPECT_EQ(read._displayChartType, expected.chart);
    }
    EXPECT_FALSE(options.updateFromProfileRef(nullptr, WorkflowStep_DisplayPatchSet));
}

// Documents of other releases, and damaged ones
TEST(DisplayOptions, ReadOddAttributes) {
    // The reader turns its field into text, so numbers and enumerations fit into one table. A
    // contrast type may be given by name or by number; an unknown name falls back to 1. TRUE
    // switches Glarestop on, but yes doesn't.
    const struct {
        const char *key, *text;
        std::function<QString(const Options&)> read;
        const char* expected;
    } cases[] = {
        {"ContrastRatioType", "MeasuredBlackPoint", [](auto& o) { return QString::number(o._contrastRatioType); }, "5"},
        {"ContrastRatioType", "2", [](auto& o) { return QString::number(o._contrastRatioType); }, "2"},
        {"ContrastRatioType", "3", [](auto& o) { return QString::number(o._contrastRatioType); }, "1"}, // no profile
        {"ContrastRatioType", "Unknown", [](auto& o) { return QString::number(o._contrastRatioType); }, "1"},
        {"Glarestop", "TRUE", [](auto& o) { return QString::number(o._flareCorrect); }, "1"},
        {"Glarestop", "yes", [](auto& o) { return QString::number(o._flareCorrect); }, "0"},
        {"MeasuredWhiteResult", "1|2|3", [](auto& o) { return QString::number(o._measuredWhite.Y()); }, "0"},
        {"RGBPrimaries", "", [](auto& o) { return QString::number(o.colorSpace()->primaries()); }, "1"},
    };
    const Params params = engineParams(Options());
    for (const auto& expected : cases) {
        setAttributes(params, {{expected.key, expected.text}});
        // New options for each row, since a rejected text leaves the former value standing and
        // could otherwise pass with that of the row before.
        Options read;
        EXPECT_TRUE(read.updateFromProfileRef(params.get(), WorkflowStep_DisplayMeasurement));
        EXPECT_EQ(expected.read(read), expected.expected) << expected.key << ' ' << expected.text;
    }

    // Nothing changes when anything can't be read.
    Options options;
    // The parameters hold the default gamma 2.2. If the reader stored it before it came upon the
    // bad primaries, the 1.8 would be gone and the comparison below would show it.
    options._gammaValue = 1.8;
    const QString before = described(options);
    // Custom primaries need six coordinates after the type, and here are just two. This makes the
    // reading fail as a whole, unlike the empty text in the table above, which is passed over.
    setAttributes(params, {{"RGBPrimaries", "7|0.6|0.3"}});
    EXPECT_FALSE(options.updateFromProfileRef(params.get(), WorkflowStep_DisplayMeasurement));
    EXPECT_EQ(described(options), before);
}

// --- Colour spaces

TEST(DisplayColorSpaces, KnowTheirWhiteAndToneCurve) {
    // A dash stands for a method that returned false. sRGB has none for its gamma, as its tone
    // curve is no pure power. 2.20000004768372 is the float 2.2 widened to double and printed with
    // 15 digits, so the expected texts depend on that precision.
    const struct {
        eRGBPrimaries primaries;
        const char* known; // illuminant, white, gamma
    } cases[] = {
        {RGBPrimaries_AdobeRGB, "2, 0.3127 0.329, 2.20000004768372"},
        {RGBPrimaries_sRGB, "2, 0.3127 0.329, -"},
        {RGBPrimaries_DCI_P3, "-, 0.314 0.351, 2.59999990463257"},
        {RGBPrimaries_NTSC, "-, 0.31 0.316, 2.20000004768372"},
        {RGBPrimaries_PAL_SECAM, "2, 0.3127 0.329, 2.79999995231628"},
        {RGBPrimaries_Native, "-, -, 2.20000004768372"},
        {RGBPrimaries_Custom_xy, "-, -, 2.20000004768372"},
    };
    for (const auto& expected : cases) {
        const auto space = DisplayColorSpace::factory(expected.primaries);
        eCIEIlluminant illuminant{};
        YKCT::xyColorValue white;
        double gamma = 0;
        // Each query fills its variable and tells by its result whether there is a value. The
        // condition is evaluated first, so the variable is read only after it was filled.
        const QStringList known{space->whitepoint(illuminant) ? QString::number(illuminant) : "-",
                                space->whitepoint(white) ? QString("%1 %2").arg(white.x()).arg(white.y()) : "-",
                                space->gammaStandard(gamma) ? QString::number(gamma, 'g', 15) : "-"};
        EXPECT_EQ(known.join(", "), expected.known) << expected.primaries;
    }
    using xy = RGBPrimaries::xy;
    RGBPrimaries custom(RGBPrimaries_Custom_uv), standard(RGBPrimaries_sRGB);
    xy red, green, blue;
    // The && makes sure that the primaries are set before they are asked for, and leaves the three
    // variables filled for the lines below. Green must come back as 0.2 and 0.7, unconverted,
    // although the space is given in u' and v'.
    EXPECT_TRUE(custom.setCustomColor({0.7, 0.3}, {0.2, 0.7}, {0.1, 0.1}) && custom.customColor(red, green, blue));
    EXPECT_EQ(green, xy(0.2, 0.7));
    // The primaries of a standard space are fixed, so it neither accepts others nor hands out its
    // own as custom ones.
    EXPECT_FALSE(standard.setCustomColor(red, green, blue) || standard.customColor(red, green, blue));
}
