/*
 * Tests that patches, measurements and options of a display come back unchanged from a workflow
 * file, a settings text or an ICC profile, and that a failed load or save leaves the earlier data
 * as it was. The fixture fills options and measurements as the data to write; save puts them on
 * disk and load reads them into the separate loadedOptions and loaded, which the tests then
 * compare with the originals. Those targets live on between calls within one test, so a refused
 * load can be checked for having touched nothing. The later tests bypass one or both helpers and
 * go through the CxF and profile wrappers.
 */
#include "files/Charts.h"
#include "foundation/FullDisk.h"

#include "engine/CxfWrapper.h"
#include "engine/DisplayProfileWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/LogStream.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/TestChartInfo.h"

#include <QFile>
#include <QRegularExpression>

#include <functional>

using YKCT::MeasuredColorValue;

namespace {

// A display of gamma 2.2 with a little stray light; cd/m2.
Numbers shown(const Numbers& rgb) {
    // One row per channel and one column each for X, Y and Z at full drive. White (255, 255, 255)
    // gives Y = 25.5 + 85.8 + 8.7 + 0.2 = 120.2, while black keeps only the 0.2 it starts with.
    constexpr double primaries[3][3] = {{49.5, 25.5, 2.3}, {42.9, 85.8, 14.3}, {21.7, 8.7, 114.0}};
    Numbers xyz{0.2, 0.2, 0.25};
    for (int channel = 0; channel < 3; ++channel) {
        for (int i = 0; i < 3; ++i)
            xyz[i] += primaries[channel][i] * std::pow(rgb[channel] / 255.0, 2.2);
    }
    return xyz;
}

// Adds an emissive XYZ reading to each patch, computed from its RGB target, so the patches need an
// RGB target before they come here. The same RGB always gives the same reading.
void measure(QList<YKCT::Patch>& patches) {
    for (YKCT::Patch& patch : patches) {
        const Numbers xyz = shown(target(patch, YK_RGB));
        patch.addMeasuredColor(IlluminationMode_Emissive, new YKCT::XYZColorValue(xyz[0], xyz[1], xyz[2]));
    }
}

// Holds two sides of the same data: options and measurements are what gets written, loadedOptions
// and loaded are what gets read. GoogleTest builds a new fixture for each test, so changes to
// either side don't reach the next one.
class DisplayDocument : public testing::Test {
protected:
    DisplayDocument() {
        // The title, the picture's path and the file name all contain letters outside ASCII, so
        // the round trip covers text encoding too.
        options._title = "Größe 東京";
        options._whitePointType = WhitePointType_xy;
        // The order is Y, x, y, which is why the tests look for 0.31 and 0.33 at positions 1 and 2
        // of getWhitePointYxy.
        options.setWhitePoint(1.0, 0.31, 0.33);
        options._luminanceSourceType = LuminanceSourceType_Custom;
        options._luminance = 137.0;
        options._gammaValue = 1.8;
        options._gammaType = GammaType_Custom;
        options._displayChartType = DisplayChartType_Medium;
        options._extractedImagePath = RememberedFile(QStringLiteral("/pictures/Ähre.tif"));

        // Each set gets its own size, 7, 8, 9 and 10 patches for types 0 to 3, so a mix-up between
        // sets shows in the count alone.
        for (const int type : {0, 1, 2, 3}) {
            QList<YKCT::Patch> patches = rgbPatches(7 + type);
            for (YKCT::Patch& patch : patches) {
                patch.setLocation({});
                // Sets 2 and 3 carry a Lab target beside their RGB one. In set 2 the patch with
                // index 3 gets (53, 1.5, -2), so the values tell both the patch and its set.
                if (type >= 2)
                    patch.addTargetColor(new YKCT::LabColorValue(50.0 + patch.index(), 1.5, -type));
                // Only set 2 has a spectral target as well, making three kinds of target on one
                // patch.
                if (type == 2)
                    patch.addTargetColor(new YKCT::SpectralColorValue(spectrumOf(patch.index(), IlluminationMode_M2),
                                                                      CalibrationStandard_YKGA));
            }
            // Set 3 stays unmeasured, so a complete document also holds a set that has targets
            // alone.
            if (type != 3)
                measure(patches);
            measurements.setDisplayPatches(eDisplayPatchType(type), patches);
        }
        flare.addColorValue(new YKCT::XYZColorValue(0.31, 0.32, 0.35));
        measurements.setFlareMeasurements({&flare});
    }

    // Writes through a new file object each time, as load reads through one, so nothing but the
    // file itself carries data from one to the other.
    bool save(const QString& path, bool withMeasurements = true) {
        return Cxf3DisplayMeasurementFile(&log).saveWorkflow(options, measurements, {{"WorkflowStep", "trending"}},
                                                             path, withMeasurements);
    }

    // The step decides how much is taken from the file. Results go into the shared members, which
    // are not reset here: a test that needs a fresh start must do that itself.
    bool load(const QString& path, eWorkflowStep step = WorkflowStep_WorkflowFiles) {
        return Cxf3DisplayMeasurementFile(&log).loadWorkflow(path, loadedOptions, loaded, attributes, step);
    }

    // Compares whole sets, loaded against original. After a load that should fail, it shows that
    // loaded still holds what it held before, provided the test filled it first.
    void expectSamePatches(std::initializer_list<int> types) {
        for (const int type : types)
            EXPECT_TRUE(samePatches(loaded.getDisplayPatches(eDisplayPatchType(type)),
                                    measurements.getDisplayPatches(eDisplayPatchType(type))))
                << "set " << type;
    }

    const CurrentWorkflow workflow{WorkflowType_DisplayProfile};
    const QTemporaryDir folder;
    // Built from folder, so it must stay declared after it: members are initialised in the order
    // of their declaration.
    const QString path = folder.filePath("Zürich.dwxf");
    LogStream log{"test"};
    DisplayProfileOptionsInfo options, loadedOptions;
    DisplayMeasurementInfo measurements, loaded;
    MeasuredColorValue flare{IlluminationMode_Emissive, nullptr};
    AttributeMap attributes;
};

} // namespace

// Makes three round trips over the same path: everything measured, one patch of a set without its
// measurement, and a save that leaves measurements out.
TEST_F(DisplayDocument, BringsAWholeWorkflowBack) {
    ASSERT_TRUE(save(path));
    ASSERT_TRUE(load(path));
    expectSamePatches({0, 1, 2, 3});
    YKCT::ColorValue* value = nullptr;
    // This set has both an RGB and a Lab target, and the call names no colour space, so it also
    // checks which of the two is preferred after loading.
    ASSERT_TRUE(loaded.getDisplayPatches(DisplayPatchType_ImageExtracted).first().targetColor(value));
    EXPECT_EQ(value->colorSpace(), YK_LAB) << "it looks like the picture's colour, not like what the display was sent";
    ASSERT_EQ(loaded.getFlareMeasurements().size(), 1);
    ASSERT_TRUE(loaded.getFlareMeasurements().first()->colorValue(YK_XYZ, value));
    EXPECT_TRUE(sameNumbers(value->coordinates(), {0.31, 0.32, 0.35}));

    EXPECT_EQ(loadedOptions._whitePointType, WhitePointType_xy);
    EXPECT_NEAR(loadedOptions.getWhitePointYxy()[1], 0.31, 1e-6);
    EXPECT_NEAR(loadedOptions.getWhitePointYxy()[2], 0.33, 1e-6);
    EXPECT_NEAR(loadedOptions._luminance, 137.0, 1e-6);
    EXPECT_NEAR(loadedOptions._gammaValue, 1.8, 1e-6);
    EXPECT_EQ(loadedOptions._displayChartType, DisplayChartType_Medium);
    EXPECT_EQ(loadedOptions._extractedImagePath.path(), options._extractedImagePath.path());
    EXPECT_EQ(attributes.value("WorkflowStep"), "trending");

    // Only what was measured throughout has measurements; a file of patches has none at all.
    measurements.getDisplayPatches(DisplayPatchType_Optimization).last().clearMeasurements();
    // Seven of the eight Optimization patches still have a measurement here. The set must come
    // back with all eight patches but count as unmeasured, while the Default set keeps its
    // readings.
    ASSERT_TRUE(save(path));
    ASSERT_TRUE(load(path));
    EXPECT_TRUE(loaded.hasMeasuredColor(DisplayPatchType_Default));
    EXPECT_EQ(loaded.getDisplayPatches(DisplayPatchType_Optimization).size(), 8);
    EXPECT_FALSE(loaded.hasMeasuredColor(DisplayPatchType_Optimization));
    // The file is overwritten and loaded into the same objects, so the checks below also show that
    // a load clears measurements and flare left by the previous one.
    ASSERT_TRUE(save(path, false));
    ASSERT_TRUE(load(path));
    EXPECT_EQ(loaded.getDisplayPatches(DisplayPatchType_SpotColor).size(), 9);
    EXPECT_FALSE(loaded.hasMeasuredColor(DisplayPatchType_Default));
    EXPECT_FALSE(loaded.hasFlareMeasurements());
}

// Whatever was aimed at, in whatever way it was said
TEST_F(DisplayDocument, KeepsEveryKindOfTarget) {
    using Options = DisplayProfileOptionsInfo;
    // Each entry changes only what differs from the starting point set in the loop. That is why
    // the illuminant entry needs no white point type: the loop has already chosen it.
    const std::pair<const char*, std::function<void(Options&)>> choices[] = {
        {"u'v'",
         [](Options& o) {
             o._whitePointType = WhitePointType_uv;
             o.setWhitePoint(0.21, 0.47);
         }},
        {"temperature",
         [](Options& o) {
             o._whitePointType = WhitePointType_Temperature;
             o._colorTemperature = 5800;
         }},
        {"illuminant", [](Options& o) { o._cieIlluminant = CIEIlluminant_D50; }},
        {"native",
         [](Options& o) {
             o._whitePointType = WhitePointType_Native;
             o._luminanceSourceType = LuminanceSourceType_Native;
         }},
        {"custom contrast",
         [](Options& o) {
             o._contrastRatioType = ContrastRatioType_Custom;
             o._contrastRatio = 400;
         }},
        {"black point",
         [](Options& o) {
             o._contrastRatioType = ContrastRatioType_CustomBlackPoint;
             o._customBlackLuminance = 0.75;
         }},
        {"sRGB", [](Options& o) { o._gammaType = GammaType_sRGB; }},
        {"profile",
         [](Options& o) {
             o._profileVersion = IccProfileVersion_2;
             o._profileType = DisplayProfileType_Table;
             o._chromaticAdaptation = ChromaticAdaptationType_CIECAT02;
             o._flareCorrect = true;
             o._lux = 320.0;
         }},
    };
    for (const auto& [name, choose] : choices) {
        SCOPED_TRACE(name);
        // Starts over for each entry, so that one choice, such as a custom contrast, doesn't carry
        // over into the next.
        options.reset(WorkflowType_DisplayProfile);
        options._whitePointType = WhitePointType_CIEIlluminant;
        options._luminanceSourceType = LuminanceSourceType_Standard;
        choose(options);
        // Without this, a value the file failed to bring back could still match because the
        // previous pass had left it there.
        loadedOptions.reset(WorkflowType_DisplayProfile);
        ASSERT_TRUE(save(path));
        ASSERT_TRUE(load(path));
        EXPECT_EQ(loadedOptions._whitePointType, options._whitePointType);
        EXPECT_EQ(loadedOptions._luminanceSourceType, options._luminanceSourceType);
        const QList<double> found = loadedOptions.getWhitePointYxy(), wanted = options.getWhitePointYxy();
        ASSERT_EQ(found.size(), wanted.size());
        // A u'v' white point is compared in the coordinates it was given in. For the others Yxy is
        // compared, unless there is no white point at all; the size check above has then already
        // shown that both lists are empty.
        if (options._whitePointType == WhitePointType_uv) {
            EXPECT_NEAR(loadedOptions.getWhitePointUV()[0], 0.21, 1e-6);
            EXPECT_NEAR(loadedOptions.getWhitePointUV()[1], 0.47, 1e-6);
        } else if (!wanted.isEmpty()) {
            EXPECT_NEAR(found[1], wanted[1], 1e-6);
            EXPECT_NEAR(found[2], wanted[2], 1e-6);
        }
        EXPECT_EQ(loadedOptions._contrastRatioType, options._contrastRatioType);
        EXPECT_EQ(loadedOptions._contrastRatio, options._contrastRatio);
        EXPECT_NEAR(loadedOptions._customBlackLuminance, options._customBlackLuminance, 1e-6);
        EXPECT_EQ(loadedOptions._gammaType, options._gammaType);
        EXPECT_EQ(loadedOptions._profileVersion, options._profileVersion);
        EXPECT_EQ(loadedOptions._profileType, options._profileType);
        EXPECT_EQ(loadedOptions._chromaticAdaptation, options._chromaticAdaptation);
        EXPECT_EQ(loadedOptions._flareCorrect, options._flareCorrect);
        EXPECT_NEAR(loadedOptions._lux, options._lux, 1e-6);
    }
}

// Settings are for any display: how this one was calibrated doesn't show in them.
TEST_F(DisplayDocument, WritesSettingsForAnyDisplay) {
    // Taken before the flag below is set, so that the two texts differ in nothing else but their
    // creation dates.
    const QString settings = CxfWrapper::serializeDisplayOptionsToCxf(options, WorkflowType_DisplayProfile);
    ASSERT_FALSE(settings.isEmpty());
    options._useLinearVideoLuts = true;
    // The two texts may be written in different seconds, so their dates are cut out before
    // comparing. The pattern stops at the next angle bracket and so takes no more than the date
    // element.
    const auto withoutDates = [](QString text) {
        return text.remove(QRegularExpression("<cc:CreationDate>[^<]*</cc:CreationDate>"));
    };
    EXPECT_EQ(withoutDates(CxfWrapper::serializeDisplayOptionsToCxf(options, WorkflowType_DisplayProfile)),
              withoutDates(settings));
    // Leaving the flag out of the text must not be done by changing the caller's options.
    EXPECT_TRUE(options._useLinearVideoLuts);

    const EngineHandle<_YKProfileParams> params(CxfWrapper::deSerializeDisplayProfileParamsFromCxf(settings));
    ASSERT_TRUE(params);
    ASSERT_TRUE(loadedOptions.updateFromProfileRef(params.get(), WorkflowStep_DisplayProfileOptions));
    EXPECT_NEAR(loadedOptions._luminance, 137.0, 1e-6);
}

// Loads one file for two different steps. The patch set step brings patches and chart type but no
// measurements, flare or luminance; the measurement step brings the measured sets as well.
TEST_F(DisplayDocument, TakesWhatThePageAsksFor) {
    ASSERT_TRUE(save(path));
    ASSERT_TRUE(load(path, WorkflowStep_DisplayPatchSet));
    EXPECT_EQ(loaded.getDisplayPatches(DisplayPatchType_Default).size(), 7);
    EXPECT_FALSE(loaded.hasMeasuredColor(DisplayPatchType_Default));
    EXPECT_FALSE(loaded.hasFlareMeasurements());
    EXPECT_EQ(loadedOptions._displayChartType, DisplayChartType_Medium);
    // Works only as long as loadedOptions starts out with a luminance other than the 137 in the
    // file.
    EXPECT_NE(loadedOptions._luminance, 137.0);

    ASSERT_TRUE(load(path, WorkflowStep_DisplayMeasurement));
    expectSamePatches({0, 1, 2, 3});
}

// What a display profile is built from comes back out of the profile.
TEST_F(DisplayDocument, TravelsInsideAProfile) {
    // Drops the fixture's custom settings before the profile object is set up from the options.
    options.reset(WorkflowType_DisplayProfile);
    options.initDisplayProfileObject();
    // For each set the engine names the targets, which are then measured and handed back to it.
    // The Default set is complete before the Optimization targets are asked for. The same patches
    // also go into measurements, so that the text stored in the profile matches what it was built
    // from; sets 2 and 3 remain those of the fixture.
    for (const auto type : {DisplayPatchType_Default, DisplayPatchType_Optimization}) {
        _YKDisplayProfileObject* const object = options.getDisplayProfileObject(WorkflowType_DisplayProfile);
        QList<YKCT::Patch> targets;
        ASSERT_TRUE(DisplayProfileWrapper::getDisplayTargetPreview(object, type, targets));
        ASSERT_GT(targets.size(), 3);
        measure(targets);
        measurements.setDisplayPatches(type, targets);
        ASSERT_TRUE(DisplayProfileWrapper::setDisplayMeasurements(object, nullptr, targets));
    }
    _YKDisplayProfileObject* const object = options.getDisplayProfileObject(WorkflowType_DisplayProfile);
    ASSERT_TRUE(DisplayProfileWrapper::buildDisplayProfile(object));
    const EngineHandle<_YKProfileParams> params(options.getProfileParamsRefCopy(WorkflowType_DisplayProfile));
    QString text;
    ASSERT_TRUE(Cxf3DisplayMeasurementFile(&log).serializeDisplayInfo(measurements, params.get(), text, true));
    const QString profile = folder.filePath("Büro.icc");
    ASSERT_TRUE(DisplayProfileWrapper::saveDisplayProfile(object, text, profile));

    ASSERT_TRUE(Cxf3DisplayMeasurementFile(&log).loadDisplayInfoFromProfile(profile, loadedOptions, loaded,
                                                                            WorkflowStep_DisplayMeasurement));
    expectSamePatches({0, 1, 2, 3});
    EXPECT_EQ(loadedOptions._whitePointType, options._whitePointType);
    EXPECT_EQ(loadedOptions._luminance, options._luminance);
}

// A load that fails must return false and leave patches, flare and options as they were, whether
// the file is cut short, of another kind, or well formed with a part missing or a value that can't
// be accepted.
TEST_F(DisplayDocument, CostsNothingWhenItIsDamaged) {
    ASSERT_TRUE(save(path));
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    // Keeps the intact bytes, from which each damaged version below is made afresh, so damages
    // don't add up.
    const QByteArray whole = file.readAll();
    file.close();
    // Replaces the whole content and closes the file so that load can open it. The lambda has to
    // return void, because ASSERT_TRUE leaves it with a plain return.
    const auto write = [&](const QByteArray& content) {
        ASSERT_TRUE(file.open(QIODevice::WriteOnly | QIODevice::Truncate));
        file.write(content);
        file.close();
    };

    // Gives the targets known contents to be preserved. The 99 differs from the 137 in the file,
    // so a load that copied options before it failed would be noticed.
    loaded = measurements;
    loadedOptions._luminance = 99.0;
    QString chart; // of a printer
    TestChartInfo printed;
    printed.colorSpace = TestChartColorSpace_RGB;
    printed.setTestChartPatches(rgbPatches(20, {IlluminationMode_M2}), YKCT::PatchCollection::PATCHES_ALL);
    // A well-formed document in the same format, so it has to be refused for what it contains, not
    // for how it is written.
    chart = CxfWrapper::serializeTestChartInfoToCxf(printed, CxFileType_Measurement);
    ASSERT_FALSE(chart.isEmpty());
    for (const QByteArray& damaged :
         {whole.left(whole.size() / 2), QByteArray(), QByteArray("<html></html>"), chart.toUtf8()}) {
        write(damaged);
        EXPECT_FALSE(load(path)) << damaged.left(200).toStdString();
        expectSamePatches({0, 1, 2, 3});
        EXPECT_EQ(loaded.getFlareMeasurements(), measurements.getFlareMeasurements());
        EXPECT_EQ(loadedOptions._luminance, 99.0);
    }

    // Settings under the name of a patch set
    write(CxfWrapper::serializeDisplayOptionsToCxf(options, WorkflowType_DisplayProfile).toUtf8());
    // The text was made from the options alone and holds no patches, so neither step that needs
    // them may accept it.
    for (const auto step : {WorkflowStep_DisplayPatchSet, WorkflowStep_DisplayMeasurement})
        EXPECT_FALSE(load(path, step));
    expectSamePatches({0, 1, 2, 3});
    EXPECT_EQ(loadedOptions._luminance, 99.0);

    // Where one colour is lost, every later one would be paired with another's.
    const auto without = [&](const QByteArray& group) {
        const QByteArray end = "</cc:Object>";
        // The quote before the group name matters: it keeps a search for Measurement from stopping
        // at OptMeasurement. The cut runs from the opening tag to the end of the 12-byte closing
        // tag, so with begin at 100 and the closing tag at 250 it removes 250 + 12 - 100 = 162
        // bytes.
        const int begin = whole.indexOf("<cc:Object ObjectType=\"" + group + '"');
        return QByteArray(whole).remove(begin, whole.indexOf(end, begin) + end.size() - begin);
    };
    // Replaces every match in the text. The word boundaries in the patterns below make 1.8 match
    // as a whole number, but not inside 11.8 or 1.85.
    const auto with = [&](const char* pattern, const char* replacement) {
        return QString::fromUtf8(whole).replace(QRegularExpression(pattern), replacement).toUtf8();
    };
    // Three versions lose a whole object, one gets absurd Y values, and the rest turn the
    // fixture's gamma of 1.8 or luminance of 137 into values that must be refused.
    for (const QByteArray& damaged :
         {without("OptTarget"), without("OptMeasurement"), without("Measurement"), with("<cc:Y>[^<]*", "<cc:Y>1e30"),
          with(R"(\b1\.8\b)", "100"), with(R"(\b1\.8\b)", "4"), with(R"(\b137\b)", "0.01")}) {
        // Makes sure the damage took effect. If the writer changed its number format or its tags,
        // a pattern could match nothing, and the intact file would be loaded instead.
        ASSERT_NE(damaged, whole);
        write(damaged);
        EXPECT_FALSE(load(path));
        expectSamePatches({0, 1, 2, 3});
        EXPECT_EQ(loadedOptions._luminance, 99.0);
    }
}

// A save that fails over an existing file must report it and leave the old content loadable.
TEST_F(DisplayDocument, KeepsTheOldFileWhenTheDiskIsFull) {
    ASSERT_TRUE(save(path));
    // Stays in force until the end of the test, so the load below runs under it too.
    const FullDisk disk(2000);
    // Makes the second document differ from the first: reading 137 afterwards proves that the old
    // file is still there, where 80 would mean it had been replaced.
    options._luminance = 80.0;
    EXPECT_FALSE(save(path));
    ASSERT_TRUE(load(path));
    EXPECT_NEAR(loadedOptions._luminance, 137.0, 1e-6);
}
