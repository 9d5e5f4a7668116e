#include "Window.h"

#include "foundation/MessageBox.h"

#include <QScrollArea>

#include <map>

namespace {

class Pages : public WindowTest {
protected:
    // What the user sees of a page: each part with what it says and whether it can be used.
    QString shownPage() const {
        QString shown = part("_titleLabel")->property("text").toString();
        const QWidget* const page = part<QScrollArea>("_scrollArea")->widget();
        for (const QWidget* const control : page ? page->findChildren<QWidget*>() : QList<QWidget*>()) {
            if (!control->isVisible())
                continue;
            shown += '\n' + control->objectName() + (control->isEnabled() ? "" : " (disabled)");
            for (const char* const property : {"text", "currentText", "value", "checked"})
                shown += ' ' + control->property(property).toString();
        }
        return shown;
    }

    // Every step of every workflow.
    std::map<eWorkflowType, QStringList> walk() const {
        std::map<eWorkflowType, QStringList> pages;
        for (int number = WorkflowType_Unknown; number <= WorkflowType_AdvancedEditor; ++number) {
            const auto type = eWorkflowType(number);
            if (!window->makePages(type))
                continue;
            window->selectWorkflow(type, TestChartColorSpace_CMYK);
            for (bool goesOn = true; goesOn; pages[type] += shownPage()) {
                QCoreApplication::processEvents();
                EXPECT_TRUE(isShown("_titleWidget")) << "no page in workflow " << type;
                goesOn = text("_nextLabel") == "Next";
                if (goesOn)
                    click("_nextButton");
            }
            window->onHomeButtonClicked();
        }
        return pages;
    }

    const MessageBox::ScopedAnswer user{[](QMessageBox&) { return QMessageBox::Ok; }};
};

} // namespace

TEST_F(Pages, AreTheSameWheneverTheyWereMade) {
    const auto madeWhenNeeded = walk();
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    window->show();
    makeAllPages(*window);
    EXPECT_EQ(walk(), madeWhenNeeded);
}
