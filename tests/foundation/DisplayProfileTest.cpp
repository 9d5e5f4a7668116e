/*
 * Takes the display profile wrapper through its whole course: target patches are fetched from the
 * engine, given simulated measurements and handed back, and a profile is built, saved and read
 * again. The fixture holds the profile object that the tests work on and releases it at the end.
 * Because the simulated display follows a known formula, the engine's answer for a grey can be
 * calculated beforehand. Two small records stand in for a loaded workflow and share the fixture's
 * object by reference. Refusals are recognised by the last line of the display log, so a log check
 * has to follow directly on the call it belongs to.
 */
#include "colour/EngineHandles.h"
#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/RgbColorValue.h"
#include "colour/XYZColorValue.h"
#include "engine/CxfIO.h"
#include "engine/DisplayProfileWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/LogStream.h"

#include <refrax/cxf3.h>
#include <refrax/display.h>

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include <cmath>

namespace {

// What a display of gamma 2.2 with sRGB primaries and a white of 120 cd/m2 shows for the patch's target.
void measure(YKCT::Patch& patch) {
    YKCT::ColorValue* target = nullptr;
    // A failed assertion leaves this function only; the caller's loop goes on with its next patch.
    ASSERT_TRUE(patch.targetColor(YK_RGB, target));
    // Channel 255 gives the full 120, channel 186 about 59.9, which is half of it.
    const auto light = [&](int channel) { return 120 * std::pow(target->coordinates()[channel] / 255, 2.2); };
    const double r = light(0), g = light(1), b = light(2);
    // White (255, 255, 255) becomes X 114.16, Y 120.1 and Z 130.78. The 0.1 is added to all three,
    // so that black isn't exactly zero.
    patch.setMeasuredColor(IlluminationMode_Emissive,
                           new YKCT::XYZColorValue(0.4124 * r + 0.3576 * g + 0.1805 * b + 0.1,
                                                   0.2126 * r + 0.7152 * g + 0.0722 * b + 0.1,
                                                   0.0193 * r + 0.1192 * g + 0.9505 * b + 0.1));
}

class DisplayProfile : public testing::Test {
protected:
    // The body runs before the members are destroyed, so the object is released while the
    // parameters it was made from still exist.
    ~DisplayProfile() override { DisplayProfileWrapper::releaseDisplayProfileObject(object); }

    // Whether the display log's last line ends with the text.
    static bool logged(const QByteArray& text) {
        QFile log(FileUtility::getInstance()->getLoggerPath() + "TonewrightDisplayLogger.txt");
        // The line feed is part of the comparison, so a text followed by anything else on its line
        // doesn't count. A log that can't be opened counts as not logged.
        return log.open(QIODevice::ReadOnly) && log.readAll().endsWith(text + '\n');
    }

    // Has to be declared before the object, whose initialiser uses it.
    EngineHandle<_YKProfileParams> params{YKProfileDisplayParamsCreate()};
    _YKDisplayProfileObject* object = DisplayProfileWrapper::createDisplayProfileObject(params.get());
};

// The two records of a loaded workflow, as far as its measurements are concerned.
struct LoadedOptions {
    void initDisplayProfileObject() {
        DisplayProfileWrapper::releaseDisplayProfileObject(object);
        // Without this the next request would hand out the released object instead of making a new
        // one.
        object = nullptr;
    }
    // Makes new parameters at each call and keeps no pointer to them, so they are left to the
    // caller, who puts them into a handle.
    _YKProfileParams* getProfileParamsRefCopy(eWorkflowType) { return YKProfileDisplayParamsCreate(); }
    _YKDisplayProfileObject* getDisplayProfileObject(eWorkflowType type) {
        const EngineHandle<_YKProfileParams> params(getProfileParamsRefCopy(type));
        if (!object)
            object = DisplayProfileWrapper::createDisplayProfileObject(params.get());
        return object;
    }
    // A reference to the fixture's pointer: a reset or a new object made here is seen there too,
    // and the fixture's destructor releases the current one.
    _YKDisplayProfileObject*& object;
};

struct LoadedMeasurements {
    // The type is used directly as an index, so it has to lie between 0 and 3.
    bool hasMeasuredColor(eDisplayPatchType type) const { return !sets[type].isEmpty(); }
    QList<YKCT::Patch>& getDisplayPatches(eDisplayPatchType type) { return sets[type]; }
    bool hasFlareMeasurements() const { return false; }
    QVector<YKCT::MeasuredColorValue*> getFlareMeasurements() const { return {}; }
    QList<YKCT::Patch> sets[4];
};

} // namespace

TEST_F(DisplayProfile, IsMadeOfWhatWasMeasured) {
    ASSERT_TRUE(object);
    QList<YKCT::Patch> patches;
    ASSERT_TRUE(DisplayProfileWrapper::getDisplayTargetPreview(object, false, patches));
    ASSERT_GT(patches.size(), 10);
    for (YKCT::Patch& patch : patches)
        measure(patch);
    ASSERT_TRUE(DisplayProfileWrapper::setDisplayMeasurements(object, nullptr, patches));
    ASSERT_TRUE(DisplayProfileWrapper::buildDisplayProfile(object));

    // Half the white's light: an engine that knows the display answers its device value.
    YKCT::Patch grey;
    // L* 76.07 means ((76.07 + 16) / 116)^3 = 0.500 of the white's Y.
    grey.addTargetColor(YKCT::LabColorValue(76.07, 0, 0));
    QList<YKCT::Patch> wanted{grey};
    const QList<YKCT::Patch> better = DisplayProfileWrapper::getOptimizedTargetForMeasuredColors(object, wanted);
    ASSERT_EQ(better.size(), 1);
    YKCT::ColorValue* target = nullptr;
    ASSERT_TRUE(better[0].targetColor(YK_RGB, target));
    // The expected value is about 186.1, so a green between 180.1 and 192.1 passes.
    EXPECT_NEAR(target->coordinates()[1], 255 * std::pow(0.5, 1 / 2.2), 6);

    const QTemporaryDir folder;
    const QString path = folder.filePath("Größe.icc");
    LogStream log("test");
    // Puts a comment with characters beyond ASCII before each closing tag. The document stays
    // well-formed, and the comparison below shows whether its encoding survives the way into the
    // profile and back.
    const QString document = CxfIO(&log).getCxfStream().replace("</", "<!-- ∆ Büro --></");
    ASSERT_TRUE(DisplayProfileWrapper::saveDisplayProfile(object, document, path));
    // Reads the file through the engine's library, not through the wrapper that wrote it. The
    // check that follows doesn't end the test when it fails, so the stream is closed in either
    // case.
    const YKStreamHandle stream = YKCxf3ProfileOpenStream(engineText(path).get());
    EXPECT_EQ(fromEngineText(EngineText(YKCxf3ProfileGetCxfData(stream)).get()), document);
    YKCxf3CloseStream(stream);
}

TEST_F(DisplayProfile, TakesALoadedWorkflowsMeasurements) {
    LoadedOptions options{object};
    LoadedMeasurements measurements;
    // Having nothing to load is no failure. The fixture's object is gone afterwards because
    // loading begins anew through the options.
    EXPECT_TRUE(DisplayProfileWrapper::loadData(options, measurements, WorkflowType_DisplayProfile));
    EXPECT_FALSE(object); // nothing asked for it

    QList<YKCT::Patch>& complete = measurements.sets[1];
    // The request makes a new object, as the last load left none, and the targets go straight into
    // the set that is loaded next.
    DisplayProfileWrapper::getDisplayTargetPreview(options.getDisplayProfileObject(WorkflowType_DisplayProfile), false,
                                                   complete);
    for (YKCT::Patch& patch : complete)
        measure(patch);
    EXPECT_TRUE(DisplayProfileWrapper::loadData(options, measurements, WorkflowType_DisplayProfile));

    // One bad set spoils the answer, but the good one behind it is there.
    measurements.sets[0].append(YKCT::Patch());
    EXPECT_FALSE(DisplayProfileWrapper::loadData(options, measurements, WorkflowType_DisplayProfile));
    EXPECT_TRUE(DisplayProfileWrapper::buildDisplayProfile(object));
}

TEST_F(DisplayProfile, TellsWhatIsMissing) {
    EXPECT_FALSE(DisplayProfileWrapper::createDisplayProfileObject(nullptr));
    EXPECT_TRUE(logged("Cannot init display profile object with NULL params reference."));

    QList<YKCT::Patch> patches;
    // From here each step mends what the former call complained of: first the list is empty, then
    // its patch has no RGB target, then it has one but no measurement.
    EXPECT_FALSE(DisplayProfileWrapper::setDisplayMeasurements(object, nullptr, patches));
    EXPECT_TRUE(logged("Bad Parameters."));
    patches.append(YKCT::Patch());
    EXPECT_FALSE(DisplayProfileWrapper::setDisplayMeasurements(object, nullptr, patches));
    EXPECT_TRUE(logged("No RGB data available in patch list patches"));
    patches[0].addTargetColor(YKCT::RgbColorValue(1, 2, 3));
    EXPECT_FALSE(DisplayProfileWrapper::setDisplayMeasurements(object, nullptr, patches));
    EXPECT_TRUE(logged("No XYZ or Spectral data available in measurement patches"));

    YKCT::MeasuredColorValue measured(IlluminationMode_Emissive, nullptr);
    // A Lab value is there, but it counts neither as XYZ nor as spectral.
    measured.addColorValue(new YKCT::LabColorValue(1, 2, 3));
    EXPECT_FALSE(DisplayProfileWrapper::setFlareMeasurements(object, nullptr, {&measured}, -1));
    EXPECT_TRUE(logged("Not XYZ or Spectral flare measurement found"));
    EXPECT_FALSE(DisplayProfileWrapper::saveDisplayProfile(nullptr, "", ""));
    EXPECT_TRUE(logged("Bad Parameters. NULL Display profile object."));
}
