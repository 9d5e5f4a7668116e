/*
 * Checks that display measurements, and the workflows around them, survive being saved, opened,
 * dropped on pages and moved between displays, and that they are lost only when the user agrees.
 * One simulated run at the start writes two files, and the tests load these instead of measuring
 * again wherever they can. A test acts on the window or on its own model, both working on the same
 * stored measurements, then looks at options, titles and recorded message boxes. The function
 * answer decides what the simulated user replies, so it has to be set before the step that asks.
 */
#include "Run.h"

#include "assets/AssetTreeView.h"
#include "colour/MeasuredColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "display/measurement/DisplayWorkflowModel.h"
#include "display/options/MultipleDisplaySelectorWidget.h"
#include "patches/ImagePatchSet.h"
#include "records/DisplaySelector.h"
#include "shell/EveryWay.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/ColorSample.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QFile>
#include <QFileDialog>
#include <QGraphicsScene>
#include <QGraphicsView>
#include <QLineEdit>
#include <QPainter>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QTemporaryDir>

// Measurements and whole workflows, saved and opened again.

namespace {

// Holds a second pair of models beside those of the window. They work on the same services, so
// what a test loads through model also appears on the window's pages.
class MeasuredFiles : public RunTest {
protected:
    // One run is enough for all tests.
    static void SetUpTestSuite() {
        // Static, so the directory is removed only when the program ends and the paths in folder
        // stay valid for every test.
        static const QTemporaryDir home;
        folder = home.path() + '/';
        // A static function has no fixture object, so one is made here. The empty TestBody is
        // needed because the base declares it pure virtual. Only constructor and destructor run
        // for it, as GoogleTest calls SetUp just for its own objects.
        struct Run : MeasuredFiles {
            void TestBody() override {}
        } run;
        run.goToMeasurement("btnDisplayProfiling");
        run.start();
        ASSERT_TRUE(goOn());
        ASSERT_TRUE(run.model->isMeasured());
        ASSERT_TRUE(run.model->saveMeasurementsToFile(folder + "Monday.dmxf"));
        ASSERT_TRUE(run.workflow->saveWorkFlow(
            folder + "Studio.dwxf", {{"WorkflowType", "DisplayProfile"}, {"WorkflowStep", "DisplayMeasurement"}}));
    }

    // Files written without line breaks are split between adjoining tags, so a failed comparison
    // points at single elements. Lines that mention a date or time are left out as a whole, since
    // two savings of the same content may differ in them.
    static std::vector<std::string> linesOf(const QString& path) {
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        std::vector<std::string> lines;
        for (const QByteArray& line : file.readAll().replace("><", ">\n<").split('\n'))
            if (!line.contains("Date") && !line.contains("Time"))
                lines.push_back(line.toStdString());
        return lines;
    }

    // What would be saved, and all that the window shows
    std::vector<std::string> state() {
        // isRefused() takes the state before it expects the question about unsaved measurements.
        // So this way of saving, straight through the model, must not count as the user's own.
        EXPECT_TRUE(model->saveMeasurementsToFile(folder + "state.dmxf"));
        std::vector<std::string> all = linesOf(folder + "state.dmxf");
        for (const QWidget* const widget : window->findChildren<QWidget*>()) {
            // A widget without one of these properties contributes an empty text. Pages that
            // aren't shown are left out, so a change there is noticed only if it gets into the
            // saved file.
            QStringList texts{widget->objectName()};
            for (const char* const property : {"text", "currentText", "checked", "isGreen"})
                texts += widget->property(property).toString();
            if (widget->isVisible())
                all.push_back(texts.join(' ').toStdString());
        }
        return all;
    }

    void makeProfile(const QString& name) {
        window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
        typeProfileName(name);
        click("createProfileButton");
        // The name in the path alone is not enough: until the workflow frame is enabled, its
        // buttons for other pages can't be used. The profile's page stays open, so a caller that
        // needs another page goes there itself.
        EXPECT_TRUE(waitFor([&] { return profile().contains(name) && part("_workflowFrame")->isEnabled(); }))
            << boxes.join('\n').toStdString();
    }
    void typeProfileName(const QString& name) {
        auto* const field = part<QLineEdit>("profileNameLineEdit");
        // Replaces the suggested name. Typed keys also send textEdited, which setText does not, so
        // the page can tell the user's name from its own.
        field->selectAll();
        QTest::keyClicks(field, name);
    }

    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    // Declared before workflow, which is given a pointer to it: members are destroyed in reverse,
    // so the model outlives its user.
    const std::unique_ptr<DisplayMeasurementModel> model{services->displayModels.createDisplayMeasurePatchesModel()};
    const std::unique_ptr<DisplayWorkflowModel> workflow{
        services->displayModels.createDisplayWorkflowModel(model.get())};
    static inline QString folder;
};

TEST_F(MeasuredFiles, BringMeasurementsBack) {
    // The file comes from a display's workflow. With a projector's active, the same file has to
    // lead to the projector's step.
    WorkflowModel::setWorkflowType(WorkflowType_ProjectorProfile, TestChartColorSpace_RGB);
    eWorkflowStep step = WorkflowStep_Unknown;
    QObject::connect(model.get(), &DisplayMeasurementModel::sgAnimateUpdate, [&](eWorkflowStep its) { step = its; });
    QSignalSpy title(model.get(), &DisplayMeasurementModel::sgDisplayMeasurementsUpdated);
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    EXPECT_TRUE(model->isMeasured());
    EXPECT_FALSE(options._profileBuilt) << "to be built by the profile's page";
    EXPECT_EQ(step, WorkflowStep_ProjectorMeasurement);
    EXPECT_EQ(title.first().first(), "Monday");

    const QList<YKCT::Patch> before = measurements.getDisplayPatches(DisplayPatchType_Optimization);
    QFile damaged(folder + "Damaged.dmxf");
    ASSERT_TRUE(damaged.open(QFile::WriteOnly) && damaged.write("<CxF>") > 0);
    // Closing writes the buffered bytes out, otherwise the model could find an empty file instead
    // of a broken one.
    damaged.close();
    EXPECT_FALSE(model->loadMeasurements(damaged.fileName()));
    EXPECT_EQ(measurements.getDisplayPatches(DisplayPatchType_Optimization).size(), before.size());
    EXPECT_TRUE(model->isMeasured()) << "the former ones are still there";
}

TEST_F(MeasuredFiles, BringWorkflowsBack) {
    // Differs from the 120 in the file, so the 120 found later can only come from loading.
    options._luminance = 80;
    QSignalSpy dropped(workflow.get(), &DisplayWorkflowModel::sgWorkflowDropped);
    AttributeMap attributes;
    ASSERT_TRUE(workflow->workflowDropped(folder + "Studio.dwxf", attributes));
    EXPECT_EQ(dropped.size(), 1);
    EXPECT_TRUE(model->isMeasured());
    EXPECT_EQ(options._luminance, 120);
    EXPECT_NEAR(options._nativeLuminance, 250, 10) << "by its white";
    EXPECT_FALSE(workflow->workflowDropped(folder + "None.dwxf", attributes));
}

// A workflow may be the first thing that is opened, and the display that it was measured on need not be the first one.
TEST_F(MeasuredFiles, BelongToTheirDisplay) {
    DisplaySelector* const selector = DisplaySelector::getInstance();
    const QList<DisplayInfo> connected = selector->getDisplayList();
    // The selector is shared by all tests, and a failed ASSERT leaves the function early. The
    // guard puts the list back in either case.
    const auto putBack = qScopeGuard([&] {
        selector->setDisplayList(connected);
        options.setDisplay(connected.first());
    });
    // Both entries copy the connected display, but only the second keeps its hardware id. The
    // right one is therefore found by that id alone: going by position in the list would give the
    // other one.
    DisplayInfo first = connected.first(), second = connected.first();
    first.displayName = "Another";
    first.hardwareId = "of another";
    second.displayId = 1;
    second.isPrimary = false;
    selector->setDisplayList({first, second});
    selector->setCurrentDisplayIndex(-1);
    options.setDisplay({});

    emit window->sgLoadWorkFlow(folder + "Studio.dwxf");
    EXPECT_EQ(text("_titleLabel"), "Measurement");
    EXPECT_EQ(text("displayMeasurementTitleLabel"), "Studio");
    EXPECT_EQ(options._displayId, 1);
    while (text("_titleLabel") != "Display Settings")
        click("_backButton");
    QTest::qWait(1); // the page looks for its display
    EXPECT_EQ(options._displayId, 1);
    EXPECT_TRUE(model->isMeasured());
}

// What was read costs half an hour. Whatever would drop it asks, and everything is as it was when the user says no.
TEST_F(MeasuredFiles, AreNotDroppedWithoutAQuestion) {
    goToMeasurement("btnDisplayProfiling");
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    makeProfile("Made");
    ASSERT_TRUE(QFile::copy(profile(), folder + "Made.icc"));
    window->onWorkflowButtonPressed(WorkflowStep_DisplayMeasurement);
    // Measured afresh, so these readings are in no file and there is something to lose. Those
    // loaded from Monday.dmxf would be dropped without a question.
    start();
    ASSERT_TRUE(goOn());
    ASSERT_TRUE(model->isMeasured());
    const auto goTo = [this](const std::string& page) {
        while (text("_titleLabel") != page)
            click("_backButton");
        QTest::qWait(1); // it looks for its display
    };
    const auto choose = [this](const char* list, int row) {
        auto* const combo = part<QComboBox>(list);
        combo->setCurrentIndex(row);
        emit combo->activated(row);
    };
    // Says No where it is offered and otherwise Ok, so a box that merely informs is closed too.
    answer = [](const QMessageBox& box) {
        return box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok;
    };
    const auto asked = [this](const auto& change) {
        boxes.clear();
        change();
        return boxes.filter("have not been saved").size();
    };
    // The change must ask exactly once, and after the No both the saved content and the visible
    // widgets must read as before. A combo box that keeps its new entry, for example, fails here
    // although the measurements survived.
    const auto isRefused = [&](const char* name, const auto& change) {
        SCOPED_TRACE(name);
        const auto before = state();
        EXPECT_EQ(asked(change), 1);
        EXPECT_EQ(state(), before);
    };
    const auto dropOn = [this](const char* page, const char* slot, const QString& file) {
        // Calls the slot by name, as a drop on that page would, when the returned function is run.
        // The arguments are copied into it because dropOn() has returned by then.
        return [=, this] { QMetaObject::invokeMethod(part(page), slot, Q_ARG(QString, file)); };
    };
    isRefused("another run", [&] { click("btnStartMeasurement"); });
    isRefused("measurements", dropOn("DisplayMeasurementForm", "onDisplayMeasurementsDropped", folder + "Monday.dmxf"));
    isRefused("a profile's measurements", dropOn("DisplayMeasurementForm", "onIccProfileDropped", folder + "Made.icc"));
    goTo("Patch Set");
    isRefused("another size", [&] { choose("_defaultOptimizationPatchesComboBox", 2); });
    isRefused("a profile's patches", dropOn("DisplayPatchSetForm", "onIccProfileDropped", folder + "Made.icc"));
    isRefused("a patch set", dropOn("DisplayPatchSetForm", "onDisplayPatchSetDropped", folder + "Monday.dmxf"));
    QImage picture(40, 40, QImage::Format_RGB32);
    // Red rises from 60 to 216 from left to right and green likewise from top to bottom, in steps
    // of 4, so the 1600 pixels all differ and there are plenty of colours to take patches from.
    for (int i = 0; i < 40 * 40; ++i)
        picture.setPixel(i % 40, i / 40, qRgb(60 + 4 * (i % 40), 60 + 4 * (i / 40), 120));
    QStringList pictures{folder + "picture.png"};
    ASSERT_TRUE(picture.save(pictures.first()));
    click("_imgBtn");
    isRefused("a picture's colours", [&] {
        part("DisplayPatchSetForm")->findChild<ImagePatchSetView*>()->on__imgDropAreaWidget_filesDropped(pictures);
    });
    goTo("Display Settings");
    auto* const whites = part<QComboBox>("whitePointComboBox");
    const int luminances = part<QComboBox>("luminanceComboBox")->currentIndex();
    isRefused("another white", [&] { choose("whitePointComboBox", whites->findText("Native")); });
    isRefused("another luminance", [&] { choose("luminanceComboBox", 1); });
    EXPECT_EQ(asked([&] { choose("gammaComboBox", 1); }), 0) << "the video card brings it about";
    EXPECT_TRUE(model->isMeasured());

    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    // With Yes the same change goes through and the measurements are gone. That is why the
    // luminance can be changed next without any question.
    EXPECT_EQ(asked([&] { choose("whitePointComboBox", whites->findText("Native")); }), 1);
    EXPECT_FALSE(model->isMeasured());
    EXPECT_EQ(asked([&] { choose("luminanceComboBox", 1); }), 0) << "there is nothing left to lose";
    choose("luminanceComboBox", luminances); // the next display begins with it
}

TEST_F(MeasuredFiles, AreSavedAsLongAsAFileHoldsThem) {
    goToMeasurement("btnDisplayProfiling");
    start();
    ASSERT_TRUE(goOn());
    const QString own = folder + "Own.dmxf";
    // The save dialog blocks in its own event loop, so the file name is entered from a timer that
    // fires every 10 ms and acts only while a dialog is open.
    QTimer user; // names the file
    QObject::connect(&user, &QTimer::timeout, [&own] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
            dialog->findChild<QWidget*>("fileNameEdit")->setProperty("text", own);
            dialog->accept();
        }
    });
    user.start(10);
    // Shows that the measurements count as saved because of this very file. The answer is No, so
    // true means that nothing was asked. Once the file is renamed the question comes, the No
    // refuses, and the result is false. The file is then put back for the next step.
    const auto expectToNeed = [this](const QString& file) {
        SCOPED_TRACE(file.toStdString());
        answer = [](const QMessageBox&) { return QMessageBox::No; };
        EXPECT_TRUE(mayLoseUnsavedWork());
        ASSERT_TRUE(QFile::rename(file, file + ".away"));
        EXPECT_FALSE(mayLoseUnsavedWork());
        ASSERT_TRUE(QFile::rename(file + ".away", file));
    };
    emit window->sgSaveWorkFlow(folder + "Own.dwxf");
    expectToNeed(folder + "Own.dwxf");
    emit window->sgSaveButtonPressed(WorkflowStep_DisplayMeasurement);
    expectToNeed(own);
    makeProfile("Tuesday");
    window->onWorkflowButtonPressed(WorkflowStep_DisplayMeasurement);
    // Loading makes the loaded file the one that is needed. A profile counts as well, since it
    // carries the measurements it was made of.
    for (const auto& [slot, file] :
         {std::pair("onDisplayMeasurementsDropped", folder + "Monday.dmxf"), {"onIccProfileDropped", profile()}}) {
        QMetaObject::invokeMethod(part("DisplayMeasurementForm"), slot, Q_ARG(QString, file));
        expectToNeed(file);
    }
    const QString copy = WorkspaceUtilities::getDisplayMeasurementsPath() + "Own.dmxf";
    ASSERT_TRUE(QFile::copy(folder + "Monday.dmxf", copy));
    // A file of the same name, copied from Monday.dmxf, is already among the assets, so dropping
    // asks whether to overwrite it. With No the measurements still depend on the dropped file.
    // With Yes the copy holds them, and the dropped file can be deleted.
    const auto dropOwn = [&](QMessageBox::StandardButton overwrites) {
        answer = [=](const QMessageBox& box) {
            return box.text().contains("overwrite") ? overwrites : QMessageBox::Yes;
        };
        QMetaObject::invokeMethod(part("DisplayMeasurementForm"), "onDisplayMeasurementsDropped", Q_ARG(QString, own));
    };
    dropOwn(QMessageBox::No);
    expectToNeed(own);
    dropOwn(QMessageBox::Yes);
    ASSERT_TRUE(QFile::remove(own));
    expectToNeed(copy);
    QFile::remove(copy);
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
}

// They were left in a file of their own.
TEST_F(MeasuredFiles, AreNotMissedInAnotherWorkflow) {
    goToMeasurement("btnDisplayProfiling");
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_CMYK);
    const QString grid = folder + "grid.cwxf";
    emit window->sgSaveWorkFlow(grid);
    emit window->sgLoadWorkFlow(grid);
    // The deleted file belonged to the chart's workflow. The display's measurements are in
    // Monday.dmxf, which still exists, so leaving costs nothing and no box may appear.
    ASSERT_TRUE(QFile::remove(grid));
    boxes.clear();
    EXPECT_TRUE(mayLoseUnsavedWork());
    EXPECT_EQ(boxes.join('\n').toStdString(), "");
}

// Its cable was pulled. Nobody has chosen another one by that.
TEST_F(MeasuredFiles, WaitForTheirDisplayToComeBack) {
    DisplaySelector* const selector = DisplaySelector::getInstance();
    const QList<DisplayInfo> connected = selector->getDisplayList();
    const auto putBack = qScopeGuard([&] { selector->setDisplayList(connected); });
    goToMeasurement("btnDisplayProfiling");
    start();
    ASSERT_TRUE(goOn());
    // Puts these displays in place, leaves the settings page and returns to it, since that page
    // looks for its display when it is shown. Each time the measurements and the chosen display id
    // must be unchanged. Returned is how often the user was asked.
    const auto look = [&](const QList<DisplayInfo>& displays) {
        selector->setDisplayList(displays);
        boxes.clear();
        window->onWorkflowButtonPressed(WorkflowStep_DisplayMeasurement);
        window->onWorkflowButtonPressed(WorkflowStep_DisplayProfileOptions);
        QTest::qWait(1); // the page looks for its display
        EXPECT_TRUE(model->isMeasured());
        EXPECT_EQ(options._displayId, connected.first().displayId);
        return boxes.filter("have not been saved").size();
    };
    DisplayInfo another = connected.first();
    another.hardwareId = "of another";
    another.displayId = 1;
    EXPECT_EQ(look({another}), 0);
    answer = [](const QMessageBox& box) {
        return box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok;
    };
    // Here the user picks the other display, which is a real change and therefore asks once. The
    // No keeps the former display, as the next look() confirms.
    part<MultipleDisplaySelectorWidget>("multiDisplayWidget")->setDisplayIndex(another.displayId);
    EXPECT_EQ(boxes.filter("have not been saved").size(), 1);
    EXPECT_EQ(look(connected), 0);
    emit window->sgSaveWorkFlow(folder + "Tuesday.dwxf");
    EXPECT_EQ(look({another}), 0) << "nor does it cost them once they are saved";
    EXPECT_EQ(look(connected), 0);
}

// It goes to four pages. The display must not get the former profile's tone curve, whatever the file was dropped on.
TEST_F(MeasuredFiles, AreAskedAboutOnceForAllPagesThatTakeAProfile) {
    goToMeasurement("btnDisplayProfiling");
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    options._gammaType = GammaType_Custom;
    options._gammaValue = 1.8;
    makeProfile("Soft");
    const QString soft = profile();
    window->onHomeButtonClicked();

    goToMeasurement("btnDisplayProfiling");
    start();
    ASSERT_TRUE(goOn());
    const double gamma = options._gammaValue;
    // Makes sure that the new workflow isn't at 1.8 already, or the last comparison would hold
    // without the profile being read.
    ASSERT_GT(gamma, 2);
    window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
    // Two ways to hand over the profile, a drop on the workflow button and a choice in the asset
    // tree. However many pages take the file, only one question may come, and after a No none of
    // them may have changed.
    const std::function<void()> ways[] = {
        [&] {
            for (WorkflowButton* const button : window->findChildren<WorkflowButton*>())
                if (button->step() == WorkflowStep_IccDisplayProfile)
                    emit button->sgIccProfileDropped(soft);
        },
        [&] { emit window->findChild<AssetTreeView*>()->sgFilesChosen(WorkflowStep_IccDisplayProfile, {soft}); },
    };
    for (const auto& drop : ways) {
        SCOPED_TRACE(&drop - ways);
        const auto before = state();
        boxes.clear();
        answer = [](const QMessageBox&) { return QMessageBox::No; };
        drop();
        EXPECT_EQ(boxes.size(), 1) << boxes.join('\n').toStdString();
        EXPECT_EQ(state(), before);
    }
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    boxes.clear();
    ways[0]();
    EXPECT_EQ(boxes.filter("have not been saved").size(), 1);
    EXPECT_NEAR(options._gammaValue, 1.8, 1e-6);
    for (const char* const title : {"displayProfileOptionsTitleLabel", "displayProfileSettingsTitleLabel"}) {
        // Searches all widgets, hidden ones too, since at most one of the two pages can be on
        // show.
        for (const QWidget* const widget : QApplication::allWidgets()) {
            const bool isOther = widget->objectName() != title;
            EXPECT_TRUE(isOther || widget->property("text") == "Soft") << title;
        }
    }
}

// The display has a profile by now, and its readings are as right as the first ones.
TEST_F(MeasuredFiles, LookRightWhateverProfileTheDisplayHas) {
    goToMeasurement("btnDisplayProfiling");
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    click("_nextButton");
    const QString former = profile();
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return profile() != former && part("_workflowFrame")->isEnabled(); }));
    click("_backButton");
    int samples = 0;
    for (QGraphicsItem* const item : part<QGraphicsView>("_colorChartView")->scene()->items()) {
        // Each sample is painted into an image of its own, and two pixels on its diagonal are
        // read. With a side of 30 these are 10, 10 for the target and 20, 20 for the measured
        // colour.
        const int side = int(item->boundingRect().width()) - 10;
        QImage image(side, side, QImage::Format_RGB32);
        QPainter painter(&image);
        item->paint(&painter, nullptr, nullptr);
        const QColor target = image.pixelColor(side / 3, side / 3),
                     measured = image.pixelColor(side * 2 / 3, side * 2 / 3);
        const int greatest =
            std::max({std::abs(target.red() - measured.red()), std::abs(target.green() - measured.green()),
                      std::abs(target.blue() - measured.blue())});
        EXPECT_LT(greatest, 20) << target.name().toStdString() << " was read as " << measured.name().toStdString();
        ++samples;
    }
    // A chart without samples would pass the loop unnoticed.
    EXPECT_GT(samples, 50);
}

TEST_F(MeasuredFiles, KeepTheNameThatTheirProfileWasGiven) {
    goToMeasurement("btnDisplayProfiling");
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
    typeProfileName("Retouching");
    for (const eWorkflowStep step : {WorkflowStep_DisplayProfileOptions, WorkflowStep_IccDisplayProfile}) {
        window->onWorkflowButtonPressed(step);
        QTest::qWait(1); // the first page looks for its display
    }
    EXPECT_THAT(text("profileNameLineEdit"), testing::StartsWith("Retouching"));
}

// Another unit of the same kind is as much another display as any.
TEST_F(MeasuredFiles, AreForNoOtherDisplay) {
    DisplaySelector* const selector = DisplaySelector::getInstance();
    const QList<DisplayInfo> connected = selector->getDisplayList();
    const auto putBack = qScopeGuard([&] {
        selector->setDisplayList(connected);
        selector->setCurrentDisplayIndex(connected.first().displayId);
        options.setDisplay(connected.first());
    });
    // Only the hardware id differs, the display id stays the same. A comparison of display ids
    // alone would take this one for the display that was measured.
    DisplayInfo another = connected.first();
    another.hardwareId = "of another";
    selector->setDisplayList({another});
    const auto installed = [&] {
        return ProfilesDirectory::getInstance()->getCurrentProfilePath(connected.first().displayId);
    };
    const QString former = installed();
    boxes.clear();

    emit window->sgLoadWorkFlow(folder + "Studio.dwxf");
    EXPECT_TRUE(model->isMeasured());
    ASSERT_EQ(boxes.size(), 1);
    EXPECT_TRUE(boxes.first().contains("is not connected"));
    while (text("_titleLabel") != "Display Settings")
        click("_backButton");
    QTest::qWait(1); // no display takes its place by itself
    EXPECT_EQ(options._displayId, absentDisplay);
    while (text("_titleLabel") != "Measurement")
        click("_nextButton");
    click("btnStartMeasurement");
    EXPECT_TRUE(boxes.last().contains("no longer connected"));
    EXPECT_TRUE(model->isMeasured());
    // Neither loading nor the refused start may have changed the profile of the display that is
    // there now.
    EXPECT_EQ(installed(), former);

    selector->setDisplayList(connected);
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    EXPECT_EQ(options._displayId, connected.first().displayId) << "measurements without a workflow know it as well";
}

// Its steps have the names of a display's, but a projector has neither that maker nor those adjustments.
TEST_F(MeasuredFiles, OpenAProjectorAsOne) {
    AttributeMap attributes;
    ASSERT_TRUE(workflow->workflowDropped(folder + "Studio.dwxf", attributes));
    ASSERT_TRUE(workflow->saveWorkFlow(folder + "Hall.pjxf",
                                       {{"WorkflowType", "ProjectorProfile"}, {"WorkflowStep", "DisplayMeasurement"}}));
    emit window->sgLoadWorkFlow(folder + "Hall.pjxf");
    EXPECT_EQ(ActiveWorkflow::objectType, WorkflowType_ProjectorProfile);
    EXPECT_TRUE(part<QAbstractButton>("_displayPatchesMeasurementButton")->isChecked());
    EXPECT_EQ(text("_titleLabel"), "Measurement");
    click("_backButton");
    EXPECT_EQ(text("_titleLabel"), "Patch Set");
    click("_nextButton");
    click("_nextButton");
    EXPECT_EQ(text("_titleLabel"), "ICC Profile");
}

// Saved at every step, opened after another workflow, and looked at
TEST_F(MeasuredFiles, BringEveryStepBackAsItWas) {
    const auto choose = [this](const char* name, int index) {
        auto* const list = part<QComboBox>(name);
        list->setCurrentIndex(index);
        emit list->activated(index);
        // Pages may listen to either signal of a user's choice, and setCurrentIndex sends neither.
        emit list->textActivated(list->currentText());
    };
    answer = [](const QMessageBox& box) { // whether a file is to be kept among the assets
        return box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok;
    };
    // Maps the name of each visible step to whether its button is green, so two states can be
    // compared as a whole. Asking for a step without a visible button gives false.
    const auto marks = [this] {
        std::map<std::string, bool> marks;
        for (const WorkflowButton* const button : window->findChildren<WorkflowButton*>())
            if (button->isVisible())
                marks[WorkflowModel::workflowStepString(button->step()).toStdString()] =
                    button->property("isGreen").toBool();
        return marks;
    };
    const auto makeProfile = [&] {
        // Counts on over both workflows, so no two profiles made here get the same name.
        static int count = 0;
        part<QLineEdit>("profileNameLineEdit")->setText(QStringLiteral("Profile %1").arg(++count));
        click("createProfileButton");
        EXPECT_TRUE(waitFor([&] { return marks()["IccDisplayProfile"]; })) << boxes.join('\n').toStdString();
    };
    // In the order of the workflow. The work of the earlier stops is kept, so the last round saves
    // settings, patches, measurements and a profile together.
    const std::pair<eWorkflowStep, std::function<void()>> stops[] = {
        {WorkflowStep_DisplayProfileOptions, [&] { choose("luminanceComboBox", 2); }},
        {WorkflowStep_DisplayProfileSettings, [&] { choose("cbProfileVersion", 0); }},
        {WorkflowStep_DisplayPatchSet, [&] { choose("_defaultOptimizationPatchesComboBox", 1); }},
        {WorkflowStep_DisplayMeasurement,
         [&] {
             QMetaObject::invokeMethod(part("DisplayMeasurementForm"), "onLoadInDisplayMeasurementPage",
                                       Q_ARG(QString, folder + "Monday.dmxf"));
         }},
        {WorkflowStep_IccDisplayProfile, makeProfile},
    };
    const auto lookAtAll = [&] {
        for (const auto& [step, work] : stops)
            window->onWorkflowButtonPressed(step);
    };
    const std::pair<eWorkflowType, QString> workflows[] = {{WorkflowType_DisplayProfile, ".dwxf"},
                                                           {WorkflowType_ProjectorProfile, ".pjxf"}};
    for (const auto& [type, suffix] : workflows) {
        SCOPED_TRACE(suffix.toStdString());
        window->selectWorkflow(type, TestChartColorSpace_RGB);
        for (const auto& [step, work] : stops) {
            SCOPED_TRACE(WorkflowModel::workflowStepString(step).toStdString());
            window->onWorkflowButtonPressed(step);
            QTest::qWait(1); // the first page looks for its display
            work();
            // Visiting a page may itself fill in something. All pages are visited before the first
            // save, so the visits after opening should add nothing new and the two files can be
            // compared line by line.
            lookAtAll();
            window->onWorkflowButtonPressed(step);
            emit window->sgSaveWorkFlow(folder + "before" + suffix);
            const auto before = marks();
            window->selectWorkflow(WorkflowType_DisplayQA, TestChartColorSpace_RGB);
            // A stray value: if opening left it in place, it would show up as a difference in the
            // second save.
            options._luminance = 77;
            emit window->sgLoadWorkFlow(folder + "before" + suffix);
            EXPECT_EQ(ActiveWorkflow::type, type);
            EXPECT_EQ(marks(), before) << "right after opening";
            lookAtAll();
            window->onWorkflowButtonPressed(step);
            EXPECT_EQ(marks(), before) << "after a look at each page";
            emit window->sgSaveWorkFlow(folder + "after" + suffix);
            EXPECT_EQ(linesOf(folder + "after" + suffix), linesOf(folder + "before" + suffix));
        }
        EXPECT_TRUE(marks()["IccDisplayProfile"]);
    }
    // The display gets another profile. So the workflow's own is to be made again.
    goToMeasurement("btnDisplayProfiling");
    QMetaObject::invokeMethod(part("DisplayMeasurementForm"), "onLoadInDisplayMeasurementPage",
                              Q_ARG(QString, folder + "Monday.dmxf"));
    click("_nextButton");
    makeProfile();
    // Last written at the final stop of the display's workflow, so it holds measurements and a
    // finished profile. The measurements are still good, but the display now uses the profile made
    // just above.
    emit window->sgLoadWorkFlow(folder + "after.dwxf");
    EXPECT_TRUE(marks()["DisplayMeasurement"]);
    EXPECT_FALSE(marks()["IccDisplayProfile"]);
}

// Nobody measures half an hour for a white that no light has, nor is told to try again.
TEST_F(MeasuredFiles, AreNeitherMadeNorUsedForAnImpossibleWhite) {
    goToMeasurement("btnDisplayProfiling");
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    // Copies only the DisplayProfileOptions part of options. The cast at the end assigns back to
    // that same part and leaves the rest untouched.
    const DisplayProfileOptions former = options;
    options._whitePointType = WhitePointType_xy;
    // x and y add up to 1.1, which leaves -0.1 for z, and no light has a negative share.
    options.setWhitePoint(1.0, 0.7, 0.4);
    boxes.clear();
    start();
    EXPECT_FALSE(page());
    EXPECT_THAT(boxes.join('\n').toStdString(), testing::HasSubstr("white point"));
    window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
    EXPECT_FALSE(part("createProfileButton")->isEnabled());
    EXPECT_THAT(text("label_5"), testing::HasSubstr("white point"));
    static_cast<DisplayProfileOptions&>(options) = former;
}

// A profile is made of loaded measurements, without the instrument.
TEST_F(MeasuredFiles, MakeAProfile) {
    goToMeasurement("btnDisplayProfiling");
    const QString former = profile();
    answer = [](const QMessageBox& box) { // whether the file is to be kept among the assets
        return box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok;
    };
    QMetaObject::invokeMethod(part("DisplayMeasurementForm"), "onLoadInDisplayMeasurementPage",
                              Q_ARG(QString, folder + "Monday.dmxf"));
    EXPECT_EQ(text("displayMeasurementTitleLabel"), "Monday");
    EXPECT_EQ(text("btnStartMeasurement"), "Remeasure");
    click("_nextButton");
    click("createProfileButton");
    EXPECT_TRUE(waitFor([&] { return profile() != former; })) << boxes.join('\n').toStdString();
    EXPECT_EQ(text("lblAchievedLuminance"), "n/a") << "the display may have changed since";
    EXPECT_TRUE(part("_displayQAButton")->isEnabled());
    window->onHomeButtonClicked();
    goToMeasurement("btnDisplayProfiling");
    EXPECT_FALSE(part("_displayQAButton")->isEnabled()) << "the new workflow has no profile yet";
}

TEST_F(MeasuredFiles, ADoubleClickBringsAProfilesTargetsToo) {
    const auto begin = [this](eWorkflowStep step) {
        window->selectWorkflow(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
        QTest::qWait(1); // the first page looks for its display
        window->onWorkflowButtonPressed(step);
    };
    // Opens the settings page before reading, so it also changes where the window is. Callers that
    // need another page go there again.
    const auto white = [this] {
        window->onWorkflowButtonPressed(WorkflowStep_DisplayProfileOptions);
        return part<QComboBox>("whitePointComboBox")->currentText().toStdString();
    };
    begin(WorkflowStep_DisplayMeasurement);
    QMetaObject::invokeMethod(part("DisplayMeasurementForm"), "onLoadInDisplayMeasurementPage",
                              Q_ARG(QString, folder + "Monday.dmxf"));
    const std::string measured = white();
    makeProfile("Sunset");

    begin(WorkflowStep_DisplayProfileOptions);
    // Moves the white to another entry, so that getting the former one back can only be the work
    // of the profile.
    QTest::keyClick(part("whitePointComboBox"), Qt::Key_Up);
    ASSERT_NE(white(), measured);
    window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
    auto* const tree = window->findChild<AssetTreeView*>();
    const QModelIndex first = tree->model()->index(0, 0);
    // The file may lie at any depth of the tree, so the match goes down recursively. Without a
    // match, value(0) gives an invalid index.
    emit tree->doubleClicked(
        tree->model()->match(first, Qt::DisplayRole, "Sunset.icc", 1, Qt::MatchExactly | Qt::MatchRecursive).value(0));
    EXPECT_EQ(white(), measured);
}

TEST_F(MeasuredFiles, ComeToTheirPagesByEveryWay) {
    std::vector<std::string> messages;
    answer = [&](const QMessageBox& box) {
        if (box.standardButtons() & QMessageBox::No) // whether a file is to be kept among the assets
            return QMessageBox::No;
        // What remains are messages, which are collected in the list that EveryWay was given.
        messages.push_back(box.text().toStdString());
        return QMessageBox::Ok;
    };
    const auto save = [this](eWorkflowStep step, const QString& name) {
        window->onWorkflowButtonPressed(step);
        // Posted before the click, because the click returns only when the file dialog is closed.
        // The event runs inside the dialog's own loop.
        QTimer::singleShot(0, window.get(), [name] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            dialog->findChild<QWidget*>("fileNameEdit")->setProperty("text", name);
            // QFileDialog declares accept protected, while QDialog has it public, and the call is
            // virtual.
            static_cast<QDialog*>(dialog)->accept();
        });
        click("_saveButton");
    };
    QTimer acceptor; // references don't name their calibration standard, and the user is asked
    acceptor.callOnTimeout([] {
        auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        // File dialogs are left to save(), which has to enter a name first.
        if (dialog && !qobject_cast<QFileDialog*>(dialog))
            dialog->accept();
    });
    acceptor.start(10);
    EveryWay user(*window, messages);
    const std::pair<eWorkflowType, std::set<std::string>> kinds[] = {
        {WorkflowType_DisplayProfile, {"dpxf", "dpsf", "dptf", "dmxf", "icc", "dwxf"}},
        {WorkflowType_ProjectorProfile, {"ppxf", "ppsf", "dptf", "pmxf", "icc", "pjxf"}},
        {WorkflowType_DisplayQA, {"mxf"}},
        {WorkflowType_ProjectorQA, {"mxf"}},
    };
    for (const auto& [type, expected] : kinds) {
        const QString name = type == WorkflowType_DisplayProfile ? "Office" : "Hall";
        window->selectWorkflow(type, TestChartColorSpace_Unset);
        QTest::qWait(1); // the first page looks for its display
        if (type == WorkflowType_DisplayQA)
            save(WorkflowStep_DisplayQAReference, name);
        // The QA workflows aren't given measurements or settings here, so one kind of file is
        // expected and the rest of the loop is skipped.
        if (type == WorkflowType_DisplayQA || type == WorkflowType_ProjectorQA) {
            const EveryWay::Mark kind{WorkflowStep_DisplayQAReference, "Custom"};
            EXPECT_EQ(user.go(type, TestChartColorSpace_Unset, {{kind.step, kind}}), expected);
            continue;
        }
        window->onWorkflowButtonPressed(WorkflowStep_DisplayMeasurement);
        QMetaObject::invokeMethod(part("DisplayMeasurementForm"), "onLoadInDisplayMeasurementPage",
                                  Q_ARG(QString, folder + "Monday.dmxf"));
        for (const eWorkflowStep step : {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayProfileSettings,
                                         WorkflowStep_DisplayPatchSet, WorkflowStep_DisplayMeasurement})
            save(step, name);
        const WorkflowFiles& files = *WorkflowFiles::of(type);
        emit window->sgSaveWorkFlow(files.folder() + name + files.suffix);
        if (type == WorkflowType_DisplayProfile) { // a projector's asset browser lists it, too
            const QString former = profile();
            window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
            click("createProfileButton");
            ASSERT_TRUE(waitFor([&] { return profile() != former && part("_workflowFrame")->isEnabled(); }));
        }
        messages.clear(); // that there are measurements
        EXPECT_EQ(user.go(type, TestChartColorSpace_Unset), expected);
    }

    window->selectWorkflow(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
    QTest::keyClick(part("whitePointComboBox"), Qt::Key_Up);
    save(WorkflowStep_DisplayProfileOptions, "Evening");
    user.fromDesktop =
        QStringList{WorkspaceUtilities::getDisplayProfileOptionsPath() + "Evening.dpxf", folder + "Monday.dmxf"};
    const EveryWay::Mark white{WorkflowStep_DisplayProfileOptions,
                               part<QComboBox>("whitePointComboBox")->currentText()};
    // Evening.dpxf was saved with the entry above. Going back down means that only opening the
    // file can bring that white into the basic workflows.
    QTest::keyClick(part("whitePointComboBox"), Qt::Key_Down); // what basic workflows begin with
    for (const eWorkflowType basic : {WorkflowType_DisplayProfileEasy, WorkflowType_ProjectorProfileEasy})
        user.go(basic, TestChartColorSpace_Unset, {{white.step, white}});
}

} // namespace
