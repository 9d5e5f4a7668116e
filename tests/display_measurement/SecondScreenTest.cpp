/*
 * Shows the display instruction page on a second screen that exists only for the test. The fixture
 * attaches an instrument to the page; the tests check the page's geometry and what happens once
 * the screen is removed.
 */
#include "SecondScreen.h"
#include "Run.h"

#include "display/measurement/DisplayDeviceFactory.h"

#include <QSignalSpy>

#ifdef HAS_SECOND_SCREEN

namespace {

class OnTheSecondScreen : public RunTest {
protected:
    OnTheSecondScreen() {
        goToMeasurement("btnDisplayProfiling");
        options._displayId = 1;
        shown = pages->DisplayInstructionPage();
        shown->showPage(PageAction_Forward);
        shown->attachInstrument();
    }
    ~OnTheSecondScreen() override {
        shown->detachInstrument();
        shown->hidePage();
        options._displayId = 0;
    }

    std::unique_ptr<SecondScreen> second = std::make_unique<SecondScreen>();
    const std::unique_ptr<DisplayDeviceFactory> pages =
        std::make_unique<DisplayDeviceFactory>(&services->displayModels);
    DisplayStepView* shown = nullptr;
};

TEST_F(OnTheSecondScreen, ThePageCoversIt) {
    EXPECT_EQ(shown->geometry(), SecondScreen::geometry);
}

TEST_F(OnTheSecondScreen, TheRunEndsWithItAndAnotherDoesNotBegin) {
    QSignalSpy stopped(shown, &DisplayStepView::sgStopped);
    second.reset();
    ASSERT_TRUE(waitFor([&] { return !stopped.isEmpty(); }));
    // Without its screen the page has to stop again when it is shown, so the spy ends with two
    // signals and the same message comes twice.
    shown->hidePage();
    shown->showPage(PageAction_Forward);
    ASSERT_TRUE(waitFor([&] { return stopped.size() == 2; }));
    const QString gone = "The display is no longer connected.";
    EXPECT_EQ(boxes, QStringList({gone, gone}));
}

} // namespace

#endif
