/*
 * Checks the landing page by itself, without the main window: the switch of modes, the choice of a
 * display device, the line about updates and the frame around the widget in focus. The tests click
 * the page's buttons by object name, then compare its widgets and signals with what the settings
 * hold. Those settings are shared objects that outlive a page, so a test sets what it needs first,
 * and what it leaves there is seen by later ones.
 */
#include "shell/LandingsView.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/DeviceSettings.h"
#include "foundation/WorkflowSettings.h"
#include "shell/AutoUpdater.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

namespace {

void click(const QWidget& page, const char* name) {
    page.findChild<QAbstractButton*>(QString::fromLatin1(name))->click();
}

// Pixels of the frame that tells where the keyboard acts.
int frameAround(const QWidget& widget) {
    const QPoint corner = widget.mapTo(widget.window(), QPoint());
    // Takes 4 pixels more on each side, as the frame may lie outside of the widget: one of 100 x
    // 30 gives a picture of 108 x 38. Only pixels of exactly the frame's colour count.
    const QImage picture = widget.window()->grab(QRect(corner, widget.size()).adjusted(-4, -4, 4, 4)).toImage();
    int pixels = 0;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            pixels += picture.pixelColor(x, y) == QColor(150, 205, 255);
    return pixels;
}

} // namespace

TEST(LandingsView, SwitchesBetweenBasicAndAdvancedMode) {
    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    // Starts from the other mode, so that the click on the basic one is a real change.
    settings->setUseEasyMode(false);
    LandingsView page;
    QSignalSpy basic(&page, &LandingsView::sgEasyModeButtonToggled);
    QSignalSpy advanced(&page, &LandingsView::sgProModeButtonToggled);

    click(page, "_easyModeButton");
    EXPECT_TRUE(settings->getUseEasyMode());
    ASSERT_EQ(basic.count(), 1);
    EXPECT_TRUE(basic[0][0].toBool());
    ASSERT_EQ(advanced.count(), 1);
    EXPECT_FALSE(advanced[0][0].toBool());

    click(page, "_proModeButton");
    EXPECT_FALSE(settings->getUseEasyMode());
}

TEST(LandingsView, TakesTheFirstInstrumentThatIsConnected) {
    DeviceSettings* const settings = DeviceSettings::getInstance();
    // A name that is stored already would decide the choice, and the rest of the test would tell
    // nothing.
    ASSERT_FALSE(settings->hasUserSpecifiedDefaultDisplayDeviceName());
    LandingsView page;
    page.show();
    auto* const choice = page.findChild<QComboBox*>("cboDefaultDisplayDevice");
    EXPECT_EQ(choice->currentData().toString(), DeviceSettings::Lucern3_DEVICE_NAME);
    EXPECT_FALSE(settings->hasUserSpecifiedDefaultDisplayDeviceName()); // showing it stores nothing

    // The first device to connect replaces the preselected one; the next one leaves the choice as
    // it is.
    page.onDisplayDeviceConnected("Sondor");
    EXPECT_EQ(choice->currentData().toString(), DeviceSettings::SONDOR_DEVICE_NAME);
    page.onDisplayDeviceConnected("lucern3");
    EXPECT_EQ(choice->currentData().toString(), DeviceSettings::SONDOR_DEVICE_NAME);

    // This has to be another index than the present one, as Qt reports no change for an equal one.
    choice->setCurrentIndex(0);
    EXPECT_EQ(settings->getDefaultDisplayDeviceName(), DeviceSettings::Lucern3_DEVICE_NAME);
}

TEST(LandingsView, TellsWhetherUpdatesAreLookedFor) {
    const auto line = [](const LandingsView& page) {
        return page.findChild<QLabel*>("_lblApplicationInfoTitle")->text();
    };
    LandingsView page;
    EXPECT_TRUE(line(page).startsWith("v1.")) << line(page).toStdString();
    EXPECT_TRUE(line(page).endsWith("ON"));
    click(page, "_checkForUpdatesCkb");
    EXPECT_TRUE(line(page).endsWith("OFF"));
    EXPECT_FALSE(WorkflowSettings::getInstance()->getUpdateAtStartup());

    ChromaforgeSettings::getInstance()->setValue(ChromaforgeSettings::UPDATE_SERVER.key, "http://example.com/feed");
    LandingsView withoutFeed; // one that anybody could have changed on its way isn't read
    EXPECT_TRUE(line(withoutFeed).endsWith("ERROR"));
    // Puts back both shared settings, the feed's address and the look for updates that the click
    // has turned off, for the tests that follow.
    ChromaforgeSettings::getInstance()->remove(ChromaforgeSettings::UPDATE_SERVER.key);
    WorkflowSettings::getInstance()->setUpdateAtStartup(true);
}

TEST(LandingsView, ShowsWhereTheKeyboardActs) {
    LandingsView page;
    page.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&page));
    for (const char* name : {"_appInfoButton", "_easyModeButton", "cboDefaultDisplayDevice"}) {
        auto* const widget = page.findChild<QWidget*>(name);
        // Takes the focus away from the widget first, so that the count of 0 shows that the frame
        // comes with the focus and isn't always there.
        page.setFocus();
        EXPECT_EQ(frameAround(*widget), 0) << name;
        // No Tab key is pressed here, so the window is told by hand that the focus moves by
        // keyboard; Qt hands this attribute on to styles as a state.
        page.setAttribute(Qt::WA_KeyboardFocusChange);
        widget->setFocus(Qt::TabFocusReason);
        EXPECT_GT(frameAround(*widget), widget->width()) << name;
    }
}
