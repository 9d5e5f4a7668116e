/*
 * Gives the window tests their fixture and helpers. Constructing a WindowTest sets the mode, makes
 * the services, builds a window on their models and shows it; the tests then reach widgets by
 * object name through part, on which the helpers for clicks, texts and visibility rest. Settings
 * are shared by the whole process, so what one test changes there still holds in the next.
 */
#pragma once

#include "foundation/ChromaforgeSettings.h"
#include "foundation/WorkflowSettings.h"
#include "shell/MainFrame.h"
#include "shell/Program.h"

#include <QStackedWidget>
#include <QTest>
#include <gmock/gmock.h>

// Pages are made when their workflow first begins.
inline void makeAllPages(MainFrame& window) {
    for (int type = WorkflowType_Unknown; type <= WorkflowType_AdvancedEditor; ++type)
        window.makePages(eWorkflowType(type));
}

// They lie over the pages.
inline void hideHints() {
    for (const char* const hint : {"Show Drag Intro", "ShowOptimizeGuiHint", "ShowScannerGuiHint"})
        ChromaforgeSettings::getInstance()->setValue(QLatin1String(hint), false);
}

// The application's window as the user finds it.
class WindowTest : public testing::Test {
protected:
    explicit WindowTest(bool isEasy = false) {
        WorkflowSettings::getInstance()->setUseEasyMode(isEasy);
        services = std::make_unique<Program::Services>();
        window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
        window->show();
    }

    template<class Part = QWidget>
    Part* part(const char* name) const {
        // A wrong name ends the test with that name in the message instead of a null pointer.
        Part* const found = window->findChild<Part*>(QString::fromLatin1(name));
        if (!found)
            throw std::runtime_error(std::string("no ") + name);
        return found;
    }
    bool isShown(const char* name) const { return part(name)->isVisible(); }
    void click(const char* name) const { QTest::mouseClick(part(name), Qt::LeftButton); }
    std::string text(const char* label) const { return part(label)->property("text").toString().toStdString(); }

    // Pages of the left pane slide in.
    bool comesToFront(const char* page) const {
        return QTest::qWaitFor(
            [&] { return part<QStackedWidget>("leftAssetStackWidget")->currentWidget() == part(page); });
    }

    // Declared before the window and so destroyed after it: the window is built on the models of
    // these services.
    std::unique_ptr<Program::Services> services;
    std::unique_ptr<MainFrame> window;
};
