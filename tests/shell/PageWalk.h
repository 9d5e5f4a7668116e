/*
 * Gives tests a window of fixed size and leads them through the pages of each workflow that the
 * chosen mode offers. forEachPage() starts a workflow by its button, waits until the page stands
 * still, opens its folded sections, calls the test's function, and goes on by the next button
 * until the last page; then it returns home for the next workflow.
 */
#pragma once

#include "Window.h"

#include "foundation/MessageBox.h"

#include <QPushButton>
#include <functional>

// The window at its first size, and a walk through all pages that its edition has in one of the modes.
class PageWalk : public WindowTest, public testing::WithParamInterface<bool> {
protected:
    PageWalk()
        : WindowTest(GetParam()) {
        hideHints();
        window->showNormal();
        window->resize(1085, 828); // as on a screen that is large enough
    }

    void forEachPage(const std::function<void(const std::string& page)>& look) {
        // Lasts for the whole walk, as a message box without an answer would stop it.
        const MessageBox::ScopedAnswer advice([](QMessageBox&) { return QMessageBox::Ok; });
        settle();
        look("start page");
        const QWidget* const selector = part(GetParam() ? "basicPage" : "workflowPage");
        for (QAbstractButton* const workflow : selector->findChildren<QAbstractButton*>()) {
            const bool begins = GetParam() ? workflow->objectName().endsWith("ProfilingButton")
                                           : workflow->inherits("DemoWorkflowButton");
            // Asks about the button alone: the selector itself may be out of sight, and
            // isVisible() would then be false for buttons that are offered.
            if (!begins || !workflow->isVisibleTo(selector))
                continue;
            workflow->click();
            for (bool goesOn = true; goesOn;) {
                // Has to come before unfold(), which passes over headings that aren't visible yet.
                settle();
                unfold();
                look(workflow->objectName().toStdString() + ", " + text("_titleLabel"));
                // The label reads differently on the last page, which ends the loop.
                goesOn = text("_nextLabel") == "Next";
                if (goesOn)
                    click("_nextButton");
            }
            window->onHomeButtonClicked();
        }
    }

private:
    void unfold() const {
        for (QPushButton* const heading : window->findChildren<QPushButton*>())
            if (heading->styleSheet() == "expandablebutton" && heading->isVisible() && heading->isCheckable() &&
                !heading->isChecked())
                heading->click();
    }

    // Until the left pane's page stands still.
    void settle() const {
        const auto* const pane = part<QStackedWidget>("leftAssetStackWidget");
        const auto isStill = [pane] {
            int shown = 0;
            for (int i = 0; i < pane->count(); ++i)
                shown += pane->widget(i)->isVisible();
            return shown == 1;
        };
        // Gives a slide the time to begin; before that the old page alone is visible and would
        // count as still.
        QTest::qWait(20);
        EXPECT_TRUE(QTest::qWaitFor(isStill));
    }
};
