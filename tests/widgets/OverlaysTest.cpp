/*
 * Puts hints and a mask over a plain white page and checks how they fade, what they remember and
 * what they hand on. The fades run in the event loop, so the tests wait with qWait before they
 * look at visibility, geometry or single pixels. Counting paint events tells whether an overlay
 * still animates when it should rest. The fixture empties the settings first, because a hint's
 * choice outlives the widget there.
 */
#include "Painting.h"

#include "widgets/DragIntroWidget.h"
#include "widgets/HeadsUpHelpWidget.h"
#include "widgets/WidgetMask.h"

#include <QCheckBox>
#include <QDropEvent>
#include <QLabel>
#include <QMimeData>
#include <QPushButton>
#include <QSettings>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace {

constexpr int FadeMilliseconds = 500; // a fade, with room to spare

class Overlay : public testing::Test {
protected:
    Overlay() {
        page.resize(700, 400);
        page.setStyleSheet("background: white");
        QSettings().clear();
    }
    QWidget page;
};

TEST_F(Overlay, FadesInAndOutAndThenRests) {
    DragIntroWidget hint(&page);
    QSignalSpy update(&hint, &DragIntroWidget::sgDragIntroWidgetUpdate);
    page.show();

    hint.showIntro();
    QTest::qWait(FadeMilliseconds);
    EXPECT_TRUE(hint.isVisible());
    EXPECT_EQ(painted(page).pixelColor(3, 100), QColor(43, 43, 43)); // whatever is beneath
    // A fade timer that kept running would leave the picture the same and show up only here, as
    // repaints.
    EXPECT_EQ(0, paintsWithin(hint, 1000));

    QTest::mouseClick(hint.findChild<QPushButton*>("_closeButton"), Qt::LeftButton);
    QTest::qWait(FadeMilliseconds);
    EXPECT_FALSE(hint.isVisible());

    QList<QVariantList> expected = {{true}, {true}, {false}}; // begins, shown, gone
    EXPECT_EQ(expected, update);
}

TEST_F(Overlay, RemembersWhetherToShowAtTheNextStart) {
    HeadsUpHelpWidget hint(&page);
    auto* box = hint.findChild<QCheckBox*>();
    box->setChecked(false);
    EXPECT_TRUE(hint.getHintSetting()); // no key, no memory
    EXPECT_TRUE(QSettings().allKeys().isEmpty());

    hint.settingsKey = "ShowScannerGuiHint";
    hint.showIntro();
    // The box was unchecked above, so showIntro() must have set it from the setting, which counts
    // as true while nothing is stored.
    EXPECT_TRUE(box->isChecked());
    QTest::keyClick(box, Qt::Key_Space);
    EXPECT_FALSE(QSettings().value("ShowScannerGuiHint").toBool());

    // Shares nothing with the first hint but the key, so the answer must come from QSettings.
    HeadsUpHelpWidget nextStart(&page);
    nextStart.settingsKey = "ShowScannerGuiHint";
    EXPECT_FALSE(nextStart.getHintSetting());
}

// Hardly visible text must not flash up at the end of the fade.
TEST_F(Overlay, TextFadesWithTheGround) {
    DragIntroWidget hint(&page);
    hint.resize(700, 150);
    page.show();
    hint.setOpacity(0);
    auto* label = hint.findChild<QLabel*>("_titleLabel");
    const QImage invisible = painted(*label);
    hint.setOpacity(1);
    const QImage faint = painted(*label);
    int difference = 0;
    // Looks for the largest grey difference of any pixel; 2 of 255 levels can't be seen as a
    // flash.
    for (int x = 0; x < faint.width(); ++x)
        for (int y = 0; y < faint.height(); ++y)
            difference = std::max(difference, std::abs(qGray(faint.pixel(x, y)) - qGray(invisible.pixel(x, y))));
    EXPECT_LE(difference, 2);
}

TEST_F(Overlay, MaskTakesRoomOnlyWhileShown) {
    page.show();
    WidgetMask mask(&page); // made while the page is on screen
    // With an empty geometry the mask can't catch clicks or drops meant for the page.
    EXPECT_TRUE(mask.geometry().isEmpty());

    mask.showMask({100, 100, 200, 200});
    QTest::qWait(FadeMilliseconds);
    EXPECT_TRUE(mask.isVisible());
    // The point lies 20 units inside the mask's corner, where the page alone would be 255.
    EXPECT_EQ(QColor(105, 105, 105), painted(page).pixelColor(120, 120));
    EXPECT_EQ(0, paintsWithin(mask, 300));
    // The turning wheel needs repaints, so the count that was 0 at rest must now rise.
    mask.setShowWaitCursor(true);
    EXPECT_GT(paintsWithin(mask, 300), 1);

    mask.hideMask();
    QTest::qWait(FadeMilliseconds);
    EXPECT_TRUE(mask.geometry().isEmpty());

    mask.showMask({100, 100, 200, 200});
    mask.hideMask(); // turns the fade round
    QTest::qWait(FadeMilliseconds);
    EXPECT_TRUE(mask.geometry().isEmpty());
}

TEST_F(Overlay, WheelIsWhiteAheadOfItsTail) {
    WidgetMask mask(&page);
    mask.timesup();
    // After one tick 2 is the head; brightness falls backwards from it, so 3, just ahead, is the
    // faint end of the tail.
    EXPECT_EQ(QColor(255, 255, 255), mask.colorBaseOnTick(2));
    EXPECT_EQ(QColor(240, 240, 240), mask.colorBaseOnTick(1));
    EXPECT_EQ(QColor(16, 16, 16), mask.colorBaseOnTick(3));
}

TEST_F(Overlay, MaskHandsDropsOn) {
    WidgetMask mask(&page);
    QDropEvent* dropped = nullptr;
    QObject::connect(&mask, &WidgetMask::sgDropFile, [&](QDropEvent* event) { dropped = event; });
    const QMimeData anything;
    QDragEnterEvent enter({1, 1}, Qt::CopyAction, &anything, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&mask, &enter);
    // In a real drag Qt delivers no drop to a widget that refused the enter event; sendEvent would
    // deliver it regardless.
    EXPECT_TRUE(enter.isAccepted());
    QDropEvent drop({1, 1}, Qt::CopyAction, &anything, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&mask, &drop);
    EXPECT_EQ(&drop, dropped);
}

} // namespace
