/*
 * Runs the display workflow on a simulated desk where curves can't be loaded, for displays and
 * projectors, each with the full and the basic interface. Targets that need a calibration must be
 * refused with a single message. Native ones must lead to a profile that describes the display's
 * own gamma. The fixture builds on RunTest, which supplies the window, the options and the message
 * boxes.
 */
#include "display_measurement/Run.h"

#include "display/measurement/DisplayUtility.h"

#include <simulation/world.h>

#include <QLabel>
#include <lcms2.h>

// Where no program can load curves, a display can only be profiled as it is.

namespace {

// Listed as the first base of the fixture, so the simulated world is set before RunTest's
// constructor runs.
struct Desk {
    Desk() {
        simulation::world().monitor.reset(); // that one has curves anywhere
        simulation::world().settings.display.gamma = gamma;
    }
    static constexpr double gamma = 2.4;
};

struct Road {
    const char* name;
    bool isBasic;
    const char* workflowButton;

    // GoogleTest finds this by its argument and prints the road's name instead of its bytes.
    friend void PrintTo(const Road& road, std::ostream* stream) { *stream << road.name; }
};

class Rampless : public Desk, public RunTest, public testing::WithParamInterface<Road> {
protected:
    Rampless()
        : RunTest(GetParam().isBasic) {}

    // Hidden labels don't count, because a text on another page of the window isn't told to
    // anybody.
    bool says(const QString& words) const {
        const QList<QLabel*> labels = window->findChildren<QLabel*>();
        return std::ranges::any_of(
            labels, [&](const QLabel* label) { return label->isVisible() && label->text().contains(words); });
    }
    // The refusal must come before any page opens, in one box that names the way out. The same
    // options raise no objection for a display calibrated in its own tables, so the targets
    // themselves are not at fault.
    void expectRefusal() {
        boxes.clear();
        start();
        EXPECT_FALSE(page());
        ASSERT_EQ(boxes.size(), 1);
        EXPECT_THAT(boxes[0].toStdString(), testing::StartsWith("Here no program can calibrate this display"));
        EXPECT_THAT(boxes[0].toStdString(), testing::EndsWith("choose:\nWhite Point: Native"));
        EXPECT_EQ(DisplayUtility::objectionTo(options, true).toStdString(), "") << "calibrated in its own tables";
    }
};

TEST_P(Rampless, IsProfiledAsItIsOrNotMeasured) {
    goToMeasurement(GetParam().workflowButton);
    options._luminanceSourceType = LuminanceSourceType_Native;
    // A white point of D50 would need a correction, even with the luminance left alone.
    options._whitePointType = WhitePointType_CIEIlluminant;
    options._cieIlluminant = CIEIlluminant_D50;
    expectRefusal();

    options._whitePointType = WhitePointType_Native;
    boxes.clear();
    start();
    EXPECT_THAT(boxes.join('\n').toStdString(), testing::HasSubstr("so it is profiled as it is, with its own gamma."));
    boxes.clear();
    ASSERT_TRUE(goOn()) << instruction().toStdString();
    // Remembered so that the wait below can tell the new profile from the one in use before.
    const QString former = profile();
    click("_nextButton");
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return profile() != former && isShown("resultsButton"); }));
    EXPECT_TRUE(says("The profile is saved. Please make sure"));
    EXPECT_TRUE(says("Tone curve: the display has kept its own, gamma 2.4."));
    EXPECT_FALSE(says("uses it now"));
    click("baButton");
    click("beforeButton");
    click("afterButton");
    EXPECT_EQ(boxes.join('\n').toStdString(), "");

    const cmsHPROFILE made = cmsOpenProfileFromFile(profile().toUtf8().constData(), "r");
    // cmsEstimateGamma returns -1 for a curve that is too far from a pure power, so this also
    // fails for a curve of another shape. The tag belongs to the profile and is not freed here.
    EXPECT_NEAR(cmsEstimateGamma(static_cast<cmsToneCurve*>(cmsReadTag(made, cmsSigGreenTRCTag)), 0.1), gamma, 0.03);
    cmsCloseProfile(made);

    // With other targets nothing comes of these readings, but they stay.
    options._whitePointType = WhitePointType_CIEIlluminant;
    click("_backButton");
    expectRefusal();
    // The refusal has not thrown the readings away, yet the next page must not offer to make a
    // profile from them for these targets.
    EXPECT_TRUE(services->displayMeasurements.hasMeasuredColor(DisplayPatchType_Optimization));
    click("_nextButton");
    EXPECT_FALSE(part("createProfileButton")->isEnabled());
}

INSTANTIATE_TEST_SUITE_P(Roads, Rampless,
                         testing::Values(Road{"display", false, "btnDisplayProfiling"},
                                         Road{"display, basic", true, "_displayProfilingButton"},
                                         Road{"projector", false, "btnProjectorProfiling"},
                                         Road{"projector, basic", true, "_projectorProfilingButton"}));

} // namespace
