/*
 * Operates small button widgets as a user would and compares pictures of them from before and
 * after, or counts the signals they send. A picture taken at rest is the reference: a test expects
 * the widget either to leave that picture or to come back to it exactly. The glossy button also
 * animates, so its tests wait for it to settle and then count its repaints, which would give away
 * a timer that is still running.
 */
#include "Painting.h"

#include "widgets/ClickableWidget.h"
#include "widgets/DemoWorkflowButton.h"
#include "widgets/LockLabel.h"
#include "widgets/QRowanCheckableButton.h"
#include "widgets/YKGlossyButton.h"
#include "widgets/iPhotoButton.h"

#include <QSignalSpy>
#include <gtest/gtest.h>

namespace {

bool isSame(const QImage& a, const QImage& b, const QRect& area) {
    return a.copy(area) == b.copy(area);
}

class GlossyButton : public testing::Test {
protected:
    // The button must be shown and at rest before a test takes its reference picture, or the
    // opening animation would count as a difference.
    GlossyButton() {
        button.resize(90, 90);
        button.show();
        QTest::qWait(400); // the mark has grown
    }
    const QRect corner{62, 62, 28, 28};
    const QRect bar{10, 68, 60, 8};
    YKGlossyButton button;
};

TEST_F(GlossyButton, IsMarkedUntilItIsGreen) {
    const QImage plain = painted(button);
    button.setUseCheck(true);
    // The mark appears gradually, so the corner is polled until it differs rather than looked at
    // once.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !isSame(plain, painted(button), corner); }));
    button.setIsGreen(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return plain == painted(button); }));
    QTest::qWait(400); // the last steps of the way are too small to be seen
    EXPECT_EQ(0, paintsWithin(button, 300));
}

TEST_F(GlossyButton, ShowsProgressBetween0And100) {
    const QImage plain = painted(button);
    button.onUpdateProgressValue(100);
    const QImage full = painted(button);
    EXPECT_FALSE(isSame(plain, full, bar));
    button.onUpdateProgressValue(101);
    EXPECT_EQ(full, painted(button));
    // Half of the 60 pixels of the bar are filled at 50, from x = 10 to 40. The strip from 14 to
    // 33 therefore looks as it does at 100, and the one from 44 to 63 does not.
    button.onUpdateProgressValue(50);
    EXPECT_TRUE(isSame(full, painted(button), {14, 68, 20, 8}));
    EXPECT_FALSE(isSame(full, painted(button), {44, 68, 20, 8}));
    button.onUpdateProgressValue(-1);
    EXPECT_EQ(plain, painted(button));
}

TEST_F(GlossyButton, TurnsItsWheelsOnlyWhileTheyAreWanted) {
    button.setShowMetaInfo(true);
    button.onUpdateMetaInfo("CMYK");
    const QImage plain = painted(button);
    button.onRunProgressTimer(true);
    button.onUpdateMetaInfo("85%");
    EXPECT_GT(paintsWithin(button, 350), 1);
    button.onRunProgressTimer(false); // takes the badge's text with it, and brings the former one back
    QTest::qWait(20);
    EXPECT_EQ(plain, painted(button));

    button.showUpdateAnimation(200);
    EXPECT_FALSE(isSame(plain, painted(button), corner));
    QTest::qWait(600);
    EXPECT_EQ(plain, painted(button));
    // An equal picture alone does not prove rest, since an animation could go on painting the same
    // thing.
    EXPECT_EQ(0, paintsWithin(button, 300));
}

TEST(Switch, MovesItsKnobByMouseAndKeyboard) {
    QRowanCheckableButton button;
    button.resize(35, 16);
    const QImage off = painted(button);
    QSignalSpy toggled(&button, &QAbstractButton::toggled);
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_TRUE(button.isChecked());
    EXPECT_NE(off, painted(button));
    QTest::keyClick(&button, Qt::Key_Space);
    EXPECT_EQ(off, painted(button));
    // One signal is for the click and one for the Space key that undoes it.
    EXPECT_EQ(2, toggled.size());
    button.setUseLockIcon(false);
    EXPECT_NE(off, painted(button));
}

TEST(PhotoButton, TogglesWithEachClick) {
    iPhotoButton button(nullptr, ":/blackReticle.png", ":/redReticle.png", "Help", true);
    button.resize(60, 50);
    // The label's style sheet tells the state, and it is read afresh at each call.
    const auto isHighlighted = [&] { return button.findChild<QLabel*>("lblImg")->styleSheet() == "imgReleased"; };
    QSignalSpy clicked(&button, &iPhotoButton::sgClicked);

    QTest::mouseClick(&button, Qt::RightButton);
    EXPECT_TRUE(clicked.isEmpty());
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_TRUE(isHighlighted());
    button.fireMouseReleaseEvent();
    EXPECT_FALSE(isHighlighted());
    EXPECT_EQ(2, clicked.size());

    // setToggled(false) takes the highlight away at once, whereas setToggle(false) keeps later
    // clicks from putting it on.
    QTest::mouseClick(&button, Qt::LeftButton);
    button.setToggled(false);
    EXPECT_FALSE(isHighlighted());
    button.setToggle(false);
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_FALSE(isHighlighted());
}

TEST(LaunchButton, IsOneRowHighAndKeepsItsName) {
    DemoWorkflowButton unnamed;
    EXPECT_EQ("DemoWorkflowButton", unnamed.objectName());
    unnamed.setButtonText("Two\nlines");
    unnamed.adjustSize();
    // The line break in the text must not make the button higher.
    EXPECT_EQ(21, unnamed.height());
    QSignalSpy clicked(&unnamed, &QAbstractButton::clicked);
    QTest::mouseClick(&unnamed, Qt::LeftButton, {}, {20, 10}); // on the label
    QTest::keyClick(&unnamed, Qt::Key_Space);
    EXPECT_EQ(2, clicked.size());
}

// Left and right clicks both count here, unlike with iPhotoButton, which ignores the right button.
TEST(ClickableWidget, TellsClicksOfAnyButton) {
    ClickableWidget widget;
    QSignalSpy clicked(&widget, &ClickableWidget::sgClicked);
    QTest::mouseClick(&widget, Qt::LeftButton);
    QTest::mouseClick(&widget, Qt::RightButton);
    EXPECT_EQ(2, clicked.size());
}

TEST(LockLabel, ShowsALockOnlyWhenLocked) {
    LockLabel label;
    label.resize(60, 60);
    const QImage empty = painted(label);
    label.locked = true;
    const QImage locked = painted(label);
    EXPECT_NE(empty, locked);
    // The text is added while the label is locked, so the difference is due to the text alone.
    label.text = "M";
    EXPECT_NE(locked, painted(label));
}

} // namespace
