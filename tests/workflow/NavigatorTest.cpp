/*
 * Walks through the workflows in a navigator view and checks titles, buttons, arrows, marks, the
 * moving pointer and the drag mask. The view only asks for a step by signal; the fixture answers
 * as the main window would, by setting the step in the model, rebuilding the steps and clicking
 * the step virtually. Tests therefore begin with choose(), which switches the workflow and forgets
 * earlier requests, and then compare `shown` and `timesHome`. Pointer, mask and hint are animated,
 * so their tests wait before they look at the result.
 */
#include "Program.h"
#include "support/SimulatedInstruments.h"

#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "records/PrinterQAInfo.h"
#include "widgets/ClickableWidget.h"
#include "widgets/DragIntroWidget.h"
#include "widgets/WidgetMask.h"
#include "widgets/WidgetTopLabel.h"
#include "workflow/PageModels.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

#include <QLabel>
#include <QPushButton>
#include <QTest>
#include <gmock/gmock.h>

using namespace testing;

namespace {

// Has to stand before `workflows`, whose initializer reads it: both are set in the order of their
// definition.
const bool isNorvik = Customization::isNorvik();

// The navigator in its window, with what the main window does when a step is asked for.
class Navigator : public Test {
protected:
    Navigator() {
        // The settings object is shared by the tests, so the mode is set anew for each of them.
        WorkflowSettings::getInstance()->setUseEasyMode(false);
        view.setWorkflowModel(&model);
        view.setFixedHeight(150);
        // Some tests drop at fixed points such as (900, 100), which depend on this size.
        view.resize(1085, 150);
        // A visible hint would lie over the steps and catch what is meant for them.
        hint->setHintSetting(false);
        QObject::connect(&view, &WorkflowView::sgWorkflowButtonPressed, &view, [this](eWorkflowStep step) {
            shown.append(step);
            model.setActiveWorkflowStep(step);
            view.buildWorkflowSteps();
            view.virtualClick(step);
        });
        QObject::connect(&view, &WorkflowView::sgHomeButtonClicked, &view, [this] { ++timesHome; });
        window.resize(1085, 150);
        window.show();
    }

    // Clears the notes last, so that requests made during the switch itself don't count.
    void choose(eWorkflowType type) {
        WorkflowModel::setWorkflowType(type, TestChartColorSpace_RGB);
        model.updateView();
        shown.clear();
        timesHome = 0;
    }

    QString title() const { return view.findChild<QLabel*>("_titleLabel")->text(); }

    template<class Widget = WorkflowButton>
    Widget* child(const char* name) const {
        return view.findChild<Widget*>(name);
    }

    QStringList markedSteps() const {
        QStringList names;
        for (const auto* button : view.findChildren<WorkflowButton*>())
            if (button->isChecked())
                names.append(button->objectName());
        return names;
    }

    // Keeps the order of the given names, so the result can be compared with a list written in
    // that order. Each name must belong to an existing child.
    QStringList visible(const QStringList& names) const {
        QStringList found;
        for (const QString& name : names)
            if (view.findChild<QWidget*>(name)->isVisible())
                found.append(name);
        return found;
    }

    // A button's own geometry refers to its direct parent. Mapping to `on`, which must be an
    // ancestor, makes places comparable across the layout.
    static QRect placeOf(const QWidget* widget, const QWidget* on) {
        return {widget->mapTo(on, QPoint()), widget->size()};
    }

    PrinterQAInfo quality;
    WorkflowModel model{quality};
    QWidget window;
    // A child of `window` and a member at once: declared after it, the view is destroyed first and
    // takes itself off the window, which would otherwise delete it too. It also has to go before
    // the model it points to.
    WorkflowView view{&window};
    DragIntroWidget* const hint = view.findChild<DragIntroWidget*>();
    QList<int> shown;
    int timesHome = 0;
};

// What one workflow type should show: its steps in the order of goNext(), and the extra buttons
// visible beside them.
struct Workflow {
    int type;
    const char* title;
    QList<int> steps;
    QStringList links;
};

// The links stand in the order in which the test asks for them. Workflows without steps to walk
// through, such as 14 and 25 to 28, have a test of their own.
const QList<Workflow> workflows{
    {1, "Display Profiling Workflow", {16, 17, 18, 19, 20}, {"_displayQAButton"}},
    {2, "Projector Profiling Workflow", {16, 17, 18, 24, 20}, {}},
    {3, "Display Profiling Workflow", {16, 19, 20}, {}},
    {4, "Projector Profiling Workflow", {16, 24, 20}, {}},
    {5, "Printer Profiling Workflow", {5, 8, 12, 14}, {}},
    {6, "Printer Profiling Workflow", {6, 7, 8, 12, 13, 14}, {"_iterativeProcessButton", "_linkToHoleySwatchButton"}},
    {7, "Printer Profile Optimization Workflow", {6, 7, 8, 14}, {}},
    {8,
     "Printer Profiling Workflow - Optical Brightener Correction (OBC)",
     {6, 7, 8, 11, 12, 13, 14},
     {"_iterativeProcessButton", "_linkToHoleySwatchButton"}},
    {9, "Printer Linearization Workflow", {6, 7, 8, 10}, {"_iterativeProcessButton"}},
    {10,
     "Display QA Workflow",
     {26, 27, 15, 28},
     isNorvik ? QStringList{"_displayButton"} : QStringList{"_displayButton", "_projectorButton"}},
    {11, "Display Uniformity Workflow", {29, 30, 31}, {}},
    {12, "Projector QA Workflow", {26, 35, 15, 28}, {"_displayButton", "_projectorButton"}},
    {13, "Printer QA Workflow", {6, 7, 8, 9, 15}, {}},
    {15, "Data Analysis Workflow", {36, 37, 38}, {}},
    {16, "Scanner Profiling Workflow", {53, 54, 56}, {}},
    {17, "Scanner Profiling Workflow", {53, 54, 56}, {}},
    {18, "Measure Chart Workflow", {57, 8}, {}},
    {19, "Measure Reference Chart Workflow", {57, 8}, {}},
    {20, "Device Link Profiling Workflow", {45, 44, 43, 42}, {}},
    {21, "Printer Profiling Workflow", {5, 8, 14}, {}},
};

} // namespace

TEST_F(Navigator, LeadsThroughEveryWorkflowAndBack) {
    for (const Workflow& workflow : workflows) {
        SCOPED_TRACE(workflow.type);
        choose(eWorkflowType(workflow.type));
        EXPECT_EQ(title(), workflow.title);
        EXPECT_EQ(visible({"_iterativeProcessButton", "_linkToHoleySwatchButton", "_displayQAButton", "_displayButton",
                           "_projectorButton"}),
                  workflow.links);
        // An arrow before every step but the first
        int arrows = 0;
        // Arrows have no name to go by, so they are told by their looks: a visible label without
        // text whose picture is narrower than 20.
        for (const auto* label : view.findChildren<QLabel*>())
            arrows += label->isVisible() && label->text().isEmpty() && label->pixmap(Qt::ReturnByValue).width() < 20 &&
                      label->objectName() != "_iconLabel";
        EXPECT_EQ(arrows, workflow.steps.size() - 1);
        for (const auto* button : view.findChildren<WorkflowButton*>())
            EXPECT_FALSE(button->isVisible() && button->icon().pixmap(75).isNull())
                << button->objectName().toStdString();

        // Asks for the first step too, so `shown` begins with it.
        view.goFirst(true);
        while (view.canGoNext())
            view.goNext();
        EXPECT_EQ(shown, workflow.steps);
        // Beyond the last step lies the home page.
        view.goNext();
        EXPECT_EQ(timesHome, 1);

        shown.clear();
        while (view.canGoPrevious())
            view.goPrevious();
        // The way back starts on the last step, so that one isn't asked for again: 16, 17, 18, 19,
        // 20 gives 19, 18, 17, 16.
        QList<int> back = workflow.steps.mid(0, workflow.steps.size() - 1);
        std::reverse(back.begin(), back.end());
        EXPECT_EQ(shown, back);
        view.goPrevious();
        // The second visit home, counted since choose(): one past the last step, one before the
        // first.
        EXPECT_EQ(timesHome, 2);
    }
}

TEST_F(Navigator, ShowsSingleStepsThatLeadNowhere) {
    for (const auto& [type, title, step] :
         {std::tuple(14, "Swatchbay Proof Workflow", "_holeySwatchButton"),
          std::tuple(25, "Lighting Workflow", "_lightingWorkflowButton"),
          std::tuple(26, "Patch Set Editor Workflow", "_btnPatchSetEditor"),
          std::tuple(27, "Load Calibration Workflow", "loadCalibrationButton"),
          std::tuple(28, "Advanced Calibration Editor Workflow", "btnAdvancedEditor2")}) {
        SCOPED_TRACE(type);
        choose(eWorkflowType(type));
        EXPECT_EQ(this->title(), title);
        EXPECT_TRUE(child(step)->isVisible());
        // Only the step of type 14 is marked as current; the others are visible but unmarked.
        EXPECT_EQ(markedSteps(), type == 14 ? QStringList{step} : QStringList());
        child(step)->click();
        EXPECT_THAT(shown, IsEmpty());
        EXPECT_FALSE(view.canGoNext());
        view.goNext();
        EXPECT_EQ(timesHome, 1);
    }
    choose(eWorkflowType(29));
    EXPECT_FALSE(child("btnAdvancedEditor2")->isVisible());
    view.goFirst(true);
    view.goPrevious();
    EXPECT_EQ(timesHome, 1);
}

TEST_F(Navigator, MarksTheStepShownAndTheStepsDone) {
    choose(WorkflowType_ProjectorQA);
    EXPECT_EQ(markedSteps(), QStringList("_displayQAReferenceButton"));
    // The mark moves by way of the fixture: the click asks for the step, and the answer clicks it
    // virtually.
    child("_displayQAReportButton")->click();
    EXPECT_EQ(markedSteps(), QStringList("_displayQAReportButton"));
    // This step has no place in the workflow, so the old mark must go without a new one.
    view.virtualClick(WorkflowStep_OBC);
    EXPECT_EQ(markedSteps(), QStringList());

    const auto isDone = [this](const char* name) { return child(name)->property("isGreen").toBool(); };
    // Several steps share a button: 19, 24 and 35 all colour the measurement button, while step 8
    // colours two.
    for (const auto& [step, name] :
         {std::pair(19, "_displayPatchesMeasurementButton"), std::pair(24, "_displayPatchesMeasurementButton"),
          std::pair(35, "_displayPatchesMeasurementButton"), std::pair(25, "_iccDisplayProfileButton"),
          std::pair(21, "_displayProfileOptionsButton"), std::pair(8, "_btnDefineMeasurement"),
          std::pair(8, "_measurementButton")}) {
        // The button may still be green from the step before, so the first pass also shows that it
        // can be cleared.
        for (const bool done : {false, true}) {
            view.onWorkflowStepSetGreen(eWorkflowStep(step), done);
            EXPECT_EQ(isDone(name), done) << name;
        }
    }
}

TEST_F(Navigator, PointsToTheCurrentStep) {
    WorkflowSettings::getInstance()->setUseEasyMode(true);
    choose(WorkflowType_DisplayProfile);
    view.turnEasyMode(true);
    EXPECT_EQ(shown, QList<int>({16}));

    const auto* pointer = child<WidgetTopLabel>("widgetTop");
    // The pointer counts as arrived when its centre is less than 8 units beside the step's and its
    // frame encloses the step's centre.
    const auto isPointingTo = [&](const char* step) {
        const QRect button = placeOf(child(step), &view);
        const QRect frame = pointer->geometry();
        return pointer->isVisible() && std::abs(frame.center().x() - button.center().x()) < 8 &&
               frame.contains(button.center()) && view.childAt(button.center()) == child(step); // behind the step
    };
    // The pointer slides to its place, so this is asked repeatedly instead of once.
    EXPECT_TRUE(waitFor([&] { return isPointingTo("_displayProfileOptionsButton"); }));
    view.virtualClick(WorkflowStep_DisplayMeasurement);
    EXPECT_TRUE(waitFor([&] { return isPointingTo("_displayPatchesMeasurementButton"); }));

    // The other steps lie under two areas that lead back and on, except where a step is clicked.
    QStringList asked;
    QObject::connect(&view, &WorkflowView::sgPeviousWorkflowStep, &view, [&] { asked.append("back"); });
    QObject::connect(&view, &WorkflowView::sgNextWorkflowStep, &view, [&] { asked.append("on"); });
    // The areas are looked up by position next, so the movement must be over.
    QTest::qWait(600);
    shown.clear();
    for (const auto& [step, outside] :
         {std::pair("_displayProfileOptionsButton", 3), std::pair("_iccDisplayProfileButton", view.width() - 3)}) {
        const QPoint centre = placeOf(child(step), &view).center();
        // Three units from the view's edge a click leads back or on; on the step's centre the same
        // kind of area must lead to that step.
        for (const QPoint& point : {QPoint(outside, centre.y()), centre}) {
            QWidget* const area = view.childAt(point);
            // Ends the test if nothing suitable is found, as the next line uses the area.
            ASSERT_NE(dynamic_cast<ClickableWidget*>(area), nullptr) << step;
            QTest::mouseClick(area, Qt::LeftButton, {}, area->mapFrom(&view, point));
        }
    }
    EXPECT_EQ(shown, QList<int>({WorkflowStep_DisplayProfileOptions, WorkflowStep_IccDisplayProfile}));
    EXPECT_EQ(asked, QStringList({"back", "on"}));

    // Outside the basic mode only the monitor maker's edition points.
    WorkflowSettings::getInstance()->setUseEasyMode(false);
    view.turnEasyMode(false);
    // With the basic mode off, the areas are gone and the step itself lies on top again.
    EXPECT_NE(dynamic_cast<WorkflowButton*>(view.childAt(placeOf(child("_iccDisplayProfileButton"), &view).center())),
              nullptr);
    QTest::qWait(600);
    EXPECT_EQ(isPointingTo("_displayProfileOptionsButton"), isNorvik);
    choose(WorkflowType_ProjectorProfile); // wider captions move the steps
    QTest::qWait(600);
    EXPECT_EQ(isPointingTo("_displayProfileOptionsButton"), isNorvik);
}

TEST_F(Navigator, AsksBeforeAMeasuredProfileIsLeftUnmade) {
    // A page whose state the test sets by hand. Making a profile is only counted and doesn't set
    // isSaved, so the page goes on looking unsaved.
    struct : ProfilePage {
        IccProfileModel* profileModel() const override { return nullptr; }
        bool isDataComplete() const override { return isMeasured; }
        bool isProfileSaved() const override { return isSaved; }
        void onCreateAndSaveProfile() override { ++made; }
        QString profilePath() override { return {}; }
        void recallProfile(const QString&) override {}
        void recallName(const QString&) override {}
        bool isMeasured = false, isSaved = false;
        int made = 0;
    } page;
    const Provision<DisplayProfilePage> provision(page);

    int questions = 0;
    int answer = QMessageBox::No;
    // Counts the question and gives the current answer. Both are captured by reference, so
    // assigning `answer` changes the next reply.
    const MessageBox::ScopedAnswer user([&](QMessageBox&) { return ++questions, answer; });
    const auto leave = [&](eWorkflowType type) {
        choose(type);
        return view.finalizeBasicWorkflow();
    };
    EXPECT_TRUE(leave(WorkflowType_DisplayProfileEasy));
    page.isMeasured = true;
    // Measured but not saved, yet no question: only the easy workflows ask.
    EXPECT_TRUE(leave(WorkflowType_DisplayProfile));
    EXPECT_EQ(questions, 0);
    // "No" gives the profile up and lets the user go; "Cancel" below keeps him here.
    EXPECT_TRUE(leave(WorkflowType_DisplayProfileEasy));
    EXPECT_EQ(questions, 1);
    answer = QMessageBox::Cancel;
    EXPECT_FALSE(leave(WorkflowType_DisplayProfileEasy));
    EXPECT_EQ(page.made, 0);
    answer = QMessageBox::Yes;
    // "Yes" starts the making, but the workflow isn't left while the profile is still unsaved.
    EXPECT_FALSE(leave(WorkflowType_ProjectorProfileEasy));
    EXPECT_EQ(page.made, 1);
    page.isSaved = true;
    EXPECT_TRUE(leave(WorkflowType_ProjectorProfileEasy));
    // The saved profile was left without a question, so the count stays at the three answered
    // before.
    EXPECT_EQ(questions, 3);
}

// --- Dragged assets

TEST_F(Navigator, ShowsWhichStepsTakeAnAsset) {
    // Names the visible steps that the mask leaves free while such a file is dragged. A step
    // counts as covered if the mask is found at its centre. The drag is ended again, so the next
    // call starts without a mask.
    const auto takers = [this](eWorkflowType type, const char* file) {
        choose(type);
        view.onAssetDragged(QStringLiteral("/data/a.") + file);
        QStringList names;
        for (const auto* button : view.findChildren<WorkflowButton*>())
            if (button->isVisible() &&
                dynamic_cast<WidgetMask*>(view.childAt(placeOf(button, &view).center())) == nullptr)
                names.append(button->objectName());
        view.onAssetReleased();
        return names;
    };
    EXPECT_EQ(takers(WorkflowType_DisplayProfile, "dptf"), QStringList("_displayPatchSetButton"));
    EXPECT_EQ(takers(WorkflowType_DisplayProfile, "icc").size(), 5);
    // A workflow file may fall on any of the five steps, unlike a patch set, which has one place
    // to go.
    EXPECT_EQ(takers(WorkflowType_DisplayProfile, "dwxf").size(), 5);
    EXPECT_EQ(takers(WorkflowType_PrinterQA, "txf"), QStringList("_testChartButton"));
    EXPECT_EQ(takers(WorkflowType_PrinterQA, "icc"), QStringList("_measurementButton"));
    EXPECT_EQ(takers(WorkflowType_PrinterProfilePro, "txf"), QStringList({"_patchSetButton", "_testChartButton"}));
    EXPECT_EQ(takers(WorkflowType_PrinterProfileOptimization, "icc"),
              QStringList({"_patchSetButton", "_iccProfileButton"}));
    EXPECT_EQ(takers(WorkflowType_DeviceLinkProfile, "icc"),
              QStringList({"_btnSourceProfile", "_btnDestinationProfile"}));
    EXPECT_EQ(takers(WorkflowType_DeviceLinkProfile, "lwxf").size(), 4);
    EXPECT_EQ(takers(WorkflowType_DisplayProfile, "lxf"), QStringList());
}

TEST_F(Navigator, HandsWhatFallsBesideAStepToTheRightOne) {
    QStringList taken;
    for (auto* button : view.findChildren<WorkflowButton*>())
        QObject::connect(button, &WorkflowButton::sgIccProfileDropped, &view,
                         [&taken, button] { taken.append(button->objectName()); });
    // Lets the file fall on whatever lies at this place of the view, with the point converted to
    // that widget's own coordinates.
    const auto drop = [&](const QPoint& place) {
        QWidget* const widget = view.childAt(place);
        DroppedFiles::fromAssets({"/data/Studio.icc"}).dropOn(widget, widget->mapFrom(&view, place));
    };

    choose(WorkflowType_PrinterProfileOptimization);
    view.onAssetDragged("/data/Studio.icc");
    drop({900, 100}); // on the mask
    // Two steps take an .icc in this workflow; what falls on the mask goes to the patch set.
    EXPECT_EQ(taken, QStringList("_patchSetButton"));
    view.onAssetReleased();

    // What was dragged before, and in another workflow, doesn't count any more.
    choose(WorkflowType_DisplayProfile);
    view.virtualClick(WorkflowStep_DisplayPatchSet);
    QTest::qWait(600);
    // No drag was announced in this workflow, so the drop must reach the step without help from
    // the mask or memories of the last drag.
    drop(placeOf(child("_displayPatchSetButton"), &view).center());
    view.onAssetDragged("/data/Studio.icc");
    drop(placeOf(child("_displayPatchSetButton"), &view).center());
    EXPECT_EQ(taken.mid(1), QStringList({"_displayPatchSetButton", "_displayPatchSetButton"}));
}

TEST_F(Navigator, SurvivesAWorkflowThatFallsOnTheMask) {
    choose(WorkflowType_DisplayProfile);
    for (auto* button : view.findChildren<WorkflowButton*>())
        QObject::connect(button, &WorkflowButton::sgWorkflowDropped, &view,
                         [this] { choose(WorkflowType_ProjectorProfile); });
    view.onAssetDragged("/data/Grays.dptf");
    DroppedFiles::fromAssets({"/data/Studio.dwxf"}).dropOn(view.childAt(900, 100), {900, 100});
    // The test doesn't return to an event loop, so objects given to deleteLater() are deleted
    // here; afterwards one mask must be left, neither the old one besides nor none.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_EQ(title(), "Projector Profiling Workflow");
    EXPECT_EQ(view.findChildren<WidgetMask*>().size(), 1);
}

TEST_F(Navigator, ExplainsDraggingOnce) {
    hint->setHintSetting(true);
    // Hiding and showing the view is the occasion on which the hint may appear.
    const auto showAgain = [&] {
        view.hide();
        view.show();
        return hint->isVisible();
    };
    choose(WorkflowType_DisplayProfile);
    EXPECT_FALSE(showAgain()); // no step yet
    model.setActiveWorkflowStep(WorkflowStep_DisplayProfileOptions);
    // The active step stays set, so it is the easy workflow alone that keeps the hint away.
    choose(WorkflowType_DisplayProfileEasy);
    EXPECT_FALSE(showAgain());
    choose(WorkflowType_DisplayProfile);
    ASSERT_TRUE(showAgain());
    view.resize(1200, 150);
    // The hint must grow with the view, or steps at the right would stick out from under it.
    EXPECT_EQ(hint->geometry(), view.rect());
    view.onHideIntroWidget();
    // The hint fades out, so it is still visible for a moment after the call.
    EXPECT_TRUE(waitFor([&] { return !hint->isVisible(); }));
    EXPECT_FALSE(showAgain());
}
