/*
 * Clicks, types and moves the pointer in the real main window and checks what the user would then
 * see: pages, labels, buttons, hints and help. The fixture has a window ready for its tests; the
 * two plain TESTs make their own, since they need to do something before it exists or after it is
 * gone. Slides, fades and help take time, so such results are waited for while events are handled,
 * whereas labels and buttons are read straight after a click.
 */
#include "Window.h"

#include "colour/ColorToolsLogger.h"
#include "foundation/FileUtility.h"
#include "foundation/LogStream.h"
#include "foundation/MessageBox.h"

#include <QAbstractButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSlider>
#include <QSplitter>
#include <QStackedWidget>
#include <QTextEdit>

#include <set>

using namespace testing;

namespace {

// Outside the handler because Qt takes a plain function, which can't capture anything.
std::vector<std::string> warnings;

// Messages without the word are swallowed for as long as this is installed. Case doesn't matter:
// "QObject::connect" and "Connecting" both match.
void keepConnectWarnings(QtMsgType, const QMessageLogContext&, const QString& text) {
    if (text.contains("connect", Qt::CaseInsensitive))
        warnings.push_back(text.toStdString());
}

// A file that can't be opened reads as empty, so a test that expects text in it fails and one that
// expects none passes.
QByteArray logText(const char* name) {
    QFile file(FileUtility::getInstance()->getLoggerPath() + "Tonewright" + name);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

TEST(Window, FindsBothEndsOfEveryWire) {
    Program::Services services;
    const auto former = qInstallMessageHandler(keepConnectWarnings);
    {
        // The inner block ends the window while the handler is still installed, so complaints from
        // its destruction count as well.
        MainFrame window(services.printerModels, services.displayModels);
        makeAllPages(window);
    }
    qInstallMessageHandler(former);
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(WindowTest, OpensOnTheStartPage) {
    EXPECT_TRUE(isShown("workflowPage"));
    for (const char* const part : {"_titleWidget", "_workflowFrame", "_workflowActionFrame"})
        EXPECT_FALSE(isShown(part)) << part;
    EXPECT_TRUE(isShown("btnDisplayProfiling"));
    EXPECT_FALSE(isShown("printerSectionWidget")); // not in this edition
}

TEST_F(WindowTest, LeadsThroughAWorkflowAndHome) {
    click("btnDisplayProfiling");
    EXPECT_EQ(text("_titleLabel"), "Display Settings");
    EXPECT_EQ(text("_backLabel"), "Home");
    EXPECT_TRUE(isShown("_importButton"));
    EXPECT_TRUE(comesToFront("assetsPage"));

    std::vector<std::string> titles;
    // The label says something else on the last page, which ends the loop. The first title was
    // checked above, so five pages give four titles.
    while (text("_nextLabel") == "Next") {
        click("_nextButton");
        titles.push_back(text("_titleLabel"));
    }
    EXPECT_THAT(titles, testing::ElementsAre("Profile Settings", "Patch Set", "Measurement", "ICC Profile"));
    EXPECT_EQ(text("_backLabel"), "Previous");
    EXPECT_FALSE(isShown("_importButton")); // a profile is made here, not loaded

    click("_nextButton"); // home
    EXPECT_FALSE(isShown("_workflowFrame"));
    EXPECT_TRUE(comesToFront("workflowPage"));
}

TEST_F(WindowTest, OffersToSaveWhereThereIsSomething) {
    click("btnDisplayProfiling");
    while (text("_titleLabel") != "Measurement") {
        EXPECT_TRUE(part("_saveButton")->isEnabled()) << text("_titleLabel");
        click("_nextButton");
    }
    EXPECT_FALSE(part("_saveButton")->isEnabled()); // nothing is measured yet
    click("_backButton");
    EXPECT_TRUE(part("_saveButton")->isEnabled());
}

// A slide that is still under way must not leave the start page without its selector.
TEST_F(WindowTest, KeepsTheSelectorWhenTheUserIsInAHurry) {
    click("btnDisplayProfiling");
    window->onHomeButtonClicked();
    // comesToFront is content as soon as the page is in front, so a late slide that takes it away
    // again has to get its time first.
    QTest::qWait(600);
    EXPECT_TRUE(comesToFront("workflowPage"));
    EXPECT_TRUE(isShown("btnDisplayProfiling"));
}

TEST_F(WindowTest, KeepsTheSelectorWhenItIsPushedAside) {
    QWidget* const handle = part<QSplitter>("splitter")->handle(1);
    QTest::mousePress(handle, Qt::LeftButton);
    const QPoint far(-2000, 0);
    // A move has no button of its own but lists the left one as held, which makes it a drag. The
    // target lies 2000 pixels to the left of the handle's own corner, far more than the pane could
    // give.
    QMouseEvent pull(QEvent::MouseMove, far, handle->mapToGlobal(far), Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(handle, &pull);
    QTest::mouseRelease(handle, Qt::LeftButton);
    // The visible region is clipped by the parents, so a pane pushed out of sight would have no
    // width here even if it kept its own size.
    EXPECT_GT(part("leftMainWidget")->visibleRegion().boundingRect().width(), 20);
}

TEST_F(WindowTest, ShowsHelpBesideThePage) {
    click("btnDisplayProfiling");
    ASSERT_TRUE(comesToFront("assetsPage"));
    QTest::keyClick(window.get(), Qt::Key_F1);
    EXPECT_TRUE(comesToFront("helpPage"));
    QTest::qWait(50);
    QTest::keyClick(window.get(), Qt::Key_F1);
    EXPECT_TRUE(comesToFront("assetsPage"));
}

// The last page of a workflow has its only button where the hint would lie.
TEST_F(WindowTest, TheHintAboutAssetsWaitsForAPageWithRoom) {
    ChromaforgeSettings::getInstance()->setValue("Show Drag Intro", true);
    window->showNormal();
    window->resize(1085, 828);
    // Gives false when the hint isn't in the wanted state within two seconds. When none is wanted
    // and none is there it returns at once, hence the extra wait further down.
    const auto comes = [&](eWorkflowStep step, bool isExpected) {
        window->onWorkflowButtonPressed(step);
        return QTest::qWaitFor([&] { return isShown("DragIntroForm") == isExpected; }, 2000);
    };
    window->selectWorkflow(WorkflowType_DisplayProfile, TestChartColorSpace_RGB);
    EXPECT_TRUE(comes(WorkflowStep_DisplayProfileSettings, true));
    EXPECT_TRUE(comes(WorkflowStep_IccDisplayProfile, false));
    QTest::qWait(500); // the end of a fade would bring it back
    EXPECT_FALSE(isShown("DragIntroForm"));
    EXPECT_TRUE(comes(WorkflowStep_DisplayMeasurement, true));
    // The settings outlive this test, and the hint would lie over the pages of the next ones.
    hideHints();
}

TEST_F(WindowTest, ExplainsWhatIsUnderThePointer) {
    hideHints();
    click("btnDisplayProfiling");
    ASSERT_TRUE(comesToFront("assetsPage"));
    QCoreApplication::processEvents();
    const auto explains = [this](const char* title) {
        return QTest::qWaitFor([&] {
            return part("_helpDockWidget")->findChild<QTextEdit*>()->toPlainText().startsWith(QLatin1String(title));
        });
    };
    EXPECT_TRUE(explains("Display settings"));
    QWidget* const widget = part("primariesComboBox");
    widget->parentWidget()->setMouseTracking(false); // as many are: they pass no movements on
    QTest::mouseMove(widget);
    EXPECT_TRUE(explains("RGB primaries"));
    QTest::mouseMove(part("gammaTss")->findChild<QSlider*>());
    EXPECT_TRUE(explains("Gamma"));
    QTest::mouseMove(part("_scrollArea"), {5, 5}); // where there is nothing
    EXPECT_TRUE(explains("Display settings"));
}

// Whoever needs a window of the system's own for a widget gets them for all that it stands in.
TEST_F(WindowTest, ExplainsWidgetsThatHaveWindowsOfTheirOwn) {
    click("btnDisplayProfiling");
    ASSERT_TRUE(comesToFront("assetsPage"));
    QWidget* const widget = part("primariesComboBox");
    widget->winId();
    const QString topic = widget->whatsThis();
    // Without a topic the first move finds nothing to explain, so that the second, sent to the
    // widget's own window, is the one put to the test.
    widget->setWhatsThis({});
    QTest::mouseMove(widget); // the test's platform tells the main window
    QCoreApplication::processEvents();
    widget->setWhatsThis(topic);
    QTest::mouseMove(widget->windowHandle()); // and others this one only
    EXPECT_TRUE(QTest::qWaitFor([this] {
        return part("_helpDockWidget")->findChild<QTextEdit*>()->toPlainText().startsWith("RGB primaries");
    }));
}

TEST_F(WindowTest, HasHelpOnEveryStepAndWidget) {
    makeAllPages(*window);
    std::set<std::string> topicsWithoutPage;
    const QString folder = QCoreApplication::applicationDirPath() + "/Help/en/";
    // A topic is the name of its page without the ending: "abc" needs Help/en/abc.htm beside the
    // test program. The set names a topic once, however many widgets share it.
    for (const QWidget* const widget : QApplication::allWidgets())
        if (!widget->whatsThis().isEmpty() && !QFile::exists(folder + widget->whatsThis() + ".htm"))
            topicsWithoutPage.insert(widget->whatsThis().toStdString());
    EXPECT_THAT(topicsWithoutPage, IsEmpty());

    auto* const pane = part("_helpDockWidget")->findChild<QTextEdit*>();
    const auto takeHelp = [pane] {
        const std::string text = pane->toPlainText().toStdString();
        pane->clear(); // so that no step has its help from another
        return text;
    };
    // A question asked on the way is answered with No, as nobody is there to press a button.
    const MessageBox::ScopedAnswer user([](QMessageBox&) { return QMessageBox::No; });
    const std::string atStart = takeHelp();
    EXPECT_THAT(atStart, StartsWith("Where to begin"));
    int steps = 0;
    for (int type = WorkflowType_DisplayProfile; type <= WorkflowType_AdvancedEditor; ++type) {
        window->startWorkflow(eWorkflowType(type), TestChartColorSpace_CMYK);
        // Where the title stays hidden there is no page to walk through, and the workflow is
        // passed over without counting a step.
        for (bool isLast = !isShown("_titleWidget"); !isLast; ++steps) {
            EXPECT_THAT(takeHelp(), AllOf(Not(IsEmpty()), Not(HasSubstr("not found"))))
                << type << ' ' << text("_titleLabel");
            isLast = text("_nextLabel") != "Next";
            if (!isLast)
                part<QAbstractButton>("_nextButton")->click();
        }
        window->onHomeButtonClicked();
        EXPECT_EQ(takeHelp(), atStart) << type;
    }
    // Guards against loops that pass because they visited next to nothing.
    EXPECT_GT(steps, 50);
}

// On a small screen it would otherwise come back larger than that.
TEST_F(WindowTest, IsMaximizedAgainAfterFullScreen) {
    window->showMaximized();
    window->onMaxButtonClicked();
    EXPECT_TRUE(window->isFullScreen());
    window->onMaxButtonClicked();
    EXPECT_FALSE(window->isFullScreen());
    EXPECT_TRUE(window->isMaximized());
}

TEST_F(WindowTest, LocksItselfWhileSomethingIsMeasured) {
    click("btnDisplayProfiling");
    window->onLockUI(true);
    // The loop's variable hides the fixture's part, which therefore needs this-> below.
    for (const char* const part : {"_workflowFrame", "_assetView", "statusBar", "_workflowActionFrame"})
        EXPECT_FALSE(this->part(part)->isEnabled()) << part;
    window->onLockUI(false);
    EXPECT_TRUE(part("_workflowFrame")->isEnabled());
}

TEST(Window, CopiesLogChannelsToFilesWhileItIsThere) {
    Program::Services services;
    // The stream is fetched before the window and used after it; the window decides merely whether
    // its messages reach the file.
    LogStream* const display = YKCT::ColorToolsLogger::getStream(1);
    {
        const MainFrame window(services.printerModels, services.displayModels);
        display->message("heard in the window");
    }
    display->message("heard by nobody");
    EXPECT_TRUE(logText("DisplayLogger.txt").contains("heard in the window"));
    EXPECT_FALSE(logText("DisplayLogger.txt").contains("heard by nobody"));
}

namespace {

// In the basic mode, or in the advanced one.
struct FirstSize : WindowTest, testing::WithParamInterface<bool> {
    // The parameter is set before the fixture is made, so it can choose the mode that the window
    // is built in.
    FirstSize()
        : WindowTest(GetParam()) {}
};

} // namespace

INSTANTIATE_TEST_SUITE_P(, FirstSize, testing::Bool());

TEST_P(FirstSize, NoDisplayPageIsWiderThanTheWindow) {
    window->showNormal();
    window->resize(1085, 828); // as on a screen that is large enough
    const MessageBox::ScopedAnswer advice([](QMessageBox&) { return QMessageBox::Ok; }); // for projectors
    using Buttons = std::vector<const char*>;
    for (const char* const workflow : GetParam() ? Buttons{"_displayProfilingButton", "_projectorProfilingButton"}
                                                 : Buttons{"btnDisplayProfiling", "btnProjectorProfiling",
                                                           "btnLoadCalibration", "btnAdvancedEditor"}) {
        click(workflow);
        for (bool goesOn = true; goesOn;) {
            // Lets the layout settle, since the scroll bar's range is that of the last layout. A
            // maximum of 0 then means that the contents fit the width.
            QCoreApplication::processEvents();
            ASSERT_TRUE(isShown("_titleLabel")) << workflow;
            EXPECT_EQ(part<QScrollArea>("_scrollArea")->horizontalScrollBar()->maximum(), 0)
                << workflow << ": " << text("_titleLabel");
            // Read before the click, which changes the label, so the last page is checked and its
            // button pressed as well.
            goesOn = text("_nextLabel") == "Next";
            click("_nextButton");
        }
        window->onHomeButtonClicked();
    }
}
