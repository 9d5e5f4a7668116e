/*
 * Drives the window mostly by key presses and checks where the focus goes and whether a focus
 * frame shows it. press() sends a key to the widget in focus; tabTo() and orderOf() repeat it with
 * Tab from wherever the step before left the focus, so the steps of a test depend on their order.
 * Keys need an active window, which the fixture waits for before a test begins.
 */
#include "Window.h"

#include <QFocusFrame>

using testing::ElementsAre;

namespace {

constexpr int ManyWidgets = 100;

// Works without a mouse.
class KeyboardTest : public WindowTest {
protected:
    KeyboardTest() { EXPECT_TRUE(QTest::qWaitForWindowActive(window.get())); }

    static QWidget* press(Qt::Key key) {
        QTest::keyClick(QApplication::focusWidget(), key);
        return QApplication::focusWidget();
    }

    // Whether the Tab key leads there, and a frame shows it.
    bool tabTo(const char* name) const {
        QWidget* const aim = part(name);
        // The bound ends the search when the focus doesn't get to the widget. The first arrival
        // decides, even if the frame is then missing or around another widget.
        for (int i = 0; i < ManyWidgets; ++i)
            if (press(Qt::Key_Tab) == aim) {
                const auto* const frame = window->findChild<QFocusFrame*>();
                return frame && frame->isVisible() && frame->widget() == aim;
            }
        return false;
    }

    // Of these, in the order in which the Tab key comes to them.
    std::vector<std::string> orderOf(const std::vector<const char*>& names) const {
        std::vector<std::string> order;
        QTest::qWait(20);
        const QWidget* const first = press(Qt::Key_Tab);
        const QWidget* at = first;
        // The round ends when the focus is back at its first widget. At the start that is so
        // already, hence the exception for i == 0. The list begins with whatever follows the
        // widget that had the focus before, so the expected order depends on that place, too.
        for (int i = 0; i < ManyWidgets && (i == 0 || at != first); ++i, at = press(Qt::Key_Tab))
            for (const char* const name : names)
                if (at == part(name))
                    order.emplace_back(name);
        return order;
    }
};

} // namespace

TEST_F(KeyboardTest, LeadsThroughAWorkflow) {
    ASSERT_TRUE(tabTo("btnDisplayProfiling"));
    press(Qt::Key_Return);
    EXPECT_EQ(text("_titleLabel"), "Display Settings");
    ASSERT_TRUE(tabTo("_nextButton"));
    press(Qt::Key_Return);
    press(Qt::Key_Space); // it is still there
    EXPECT_EQ(text("_titleLabel"), "Patch Set");
    EXPECT_TRUE(window->findChild<QFocusFrame*>()->isVisible());
    ASSERT_TRUE(tabTo("_displayProfileSettingsButton"));
    press(Qt::Key_Return);
    EXPECT_EQ(text("_titleLabel"), "Profile Settings");
    click("_nextButton");
    EXPECT_FALSE(window->findChild<QFocusFrame*>()->isVisible()); // for whoever works by mouse again
}

TEST_F(KeyboardTest, ComesToEverythingWhereItStands) {
    click("btnDisplayProfiling");
    ASSERT_TRUE(comesToFront("assetsPage"));
    EXPECT_THAT(orderOf({"_nextButton", "_saveButton", "_importButton", "gammaComboBox", "whitePointComboBox",
                         "_displayPatchSetButton", "assetTreeView"}),
                ElementsAre("whitePointComboBox", "gammaComboBox", "_importButton", "_saveButton", "_nextButton",
                            "_displayPatchSetButton", "assetTreeView"));
}
