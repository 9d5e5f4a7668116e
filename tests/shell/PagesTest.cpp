/*
 * Writes down what each page of each workflow shows, and uses this to compare pages made on demand
 * with pages made beforehand. A second test presses the load and save buttons on the way and
 * expects an answer from each. Both rely on the same walk, and on the fixture's automatic answer
 * to message boxes, which also counts them in messages.
 */
#include "Window.h"

#include "foundation/MessageBox.h"

#include <QDialog>
#include <QScrollArea>
#include <QTimer>

#include <functional>

namespace {

class Pages : public WindowTest {
protected:
    Pages() { hideHints(); }

    // What the user sees of a page: each part with what it says and whether it can be used.
    std::string shownPage() const {
        QString shown = part("_titleLabel")->property("text").toString();
        const QWidget* const page = part<QScrollArea>("_scrollArea")->widget();
        // Without a page in the scroll area only the title is written down.
        for (const QWidget* const control : page ? page->findChildren<QWidget*>() : QList<QWidget*>()) {
            if (!control->isVisible())
                continue;
            shown += '\n' + control->objectName() + (control->isEnabled() ? "" : " (disabled)");
            // One list serves all kinds of controls: a property that a control lacks reads as an
            // empty text, so it adds just a space.
            for (const char* const property : {"text", "currentText", "value", "checked"})
                shown += ' ' + control->property(property).toString();
        }
        return shown.toStdString();
    }

    // Every step of every workflow.
    void forEachPage(const std::function<void(eWorkflowType type)>& look) const {
        // Goes through the numbers between the two ends, some of which may have no pages; those
        // are skipped.
        for (int number = WorkflowType_Unknown; number <= WorkflowType_AdvancedEditor; ++number) {
            const auto type = eWorkflowType(number);
            if (!window->makePages(type))
                continue;
            window->selectWorkflow(type, TestChartColorSpace_CMYK);
            for (bool goesOn = true; goesOn;) {
                QCoreApplication::processEvents();
                EXPECT_TRUE(isShown("_titleWidget")) << "no page in workflow " << type;
                look(type);
                goesOn = text("_nextLabel") == "Next";
                if (goesOn)
                    click("_nextButton");
            }
            window->onHomeButtonClicked();
        }
    }
    std::vector<std::string> allPages() const {
        std::vector<std::string> pages;
        forEachPage([&](eWorkflowType type) { pages.push_back(std::to_string(type) + ' ' + shownPage()); });
        return pages;
    }

    int messages = 0;
    const MessageBox::ScopedAnswer user{[this](QMessageBox&) {
        ++messages;
        return QMessageBox::Ok;
    }};
};

} // namespace

TEST_F(Pages, AreTheSameWheneverTheyWereMade) {
    const auto madeWhenNeeded = allPages();
    // A new window, since the first one has its pages already. The old one is destroyed only after
    // the new one is made.
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    window->show();
    makeAllPages(*window);
    const auto madeBefore = allPages();
    // Stops here if the counts differ, as the loop below uses one index for both lists.
    ASSERT_EQ(madeBefore.size(), madeWhenNeeded.size());
    for (size_t i = 0; i < madeBefore.size(); ++i)
        EXPECT_EQ(madeBefore[i], madeWhenNeeded[i]);
}

// With a dialog, or with a message that there is nothing to save.
TEST_F(Pages, AnswerTheButtonsThatLoadAndSaveTheirData) {
    QTimer impatience;
    // A modal dialog keeps click() from returning, but its own event loop still runs this timer.
    // Rejecting the dialog there lets the test go on, and it counts as an answer like a message
    // box.
    impatience.callOnTimeout([this] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
            dialog->reject();
            ++messages;
        }
    });
    impatience.start(0);
    forEachPage([&](eWorkflowType type) {
        for (const char* const button : {"_importButton", "_saveButton"}) {
            if (!isShown(button) || !part(button)->isEnabled())
                continue;
            // Forgets the answers to earlier buttons and to messages that came with the page,
            // which would otherwise pass for this one's.
            messages = 0;
            click(button);
            // Waits up to a second, for answers that come after click() has returned.
            EXPECT_TRUE(QTest::qWaitFor([this] { return messages > 0; }, 1000))
                << button << " of " << text("_titleLabel") << " in workflow " << type;
        }
    });
}
