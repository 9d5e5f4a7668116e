/*
 * Drives the application's window through its workflows and checks that pages go by the files on
 * disk as they are now, after these were renamed, replaced or deleted. The fixture makes pairs of
 * files that differ in one readable value, such as a gamma or a number of patches, so that a
 * result tells which file was used. The first test is a table: in a row, "choose" makes a page
 * read a file, and "use" comes back later and reports as text what is in effect. The other two
 * tests follow a single case step by step. The window, the options and the installed profile are
 * shared, so a step begins its workflow before it relies on them.
 */
#include "Verifying.h"

#include "colour/MeasuredColorValue.h"
#include "colour/YxyColorValue.h"
#include "display/verification/DisplayQAModel.h"
#include "display/verification/DisplayQAReferenceView.h"
#include "engine/CxfWrapper.h"
#include "foundation/SavedFiles.h"
#include "records/DisplayProfileUtil.h"
#include "records/LightingUtilities.h"
#include "shell/Memory.h"
#include "workflow/PageModels.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDialog>
#include <QLineEdit>
#include <QScopeGuard>
#include <QTemporaryDir>

namespace {

// Users rename files, make them anew and delete them while a display's pages keep what they have read of them.
class Remembered : public Verifying {
protected:
    void go(eWorkflowStep step) const {
        window->onWorkflowButtonPressed(step);
        QTest::qWait(1); // a page may look for its display
    }
    void begin(eWorkflowType type) const {
        window->selectWorkflow(type, TestChartColorSpace_Unset);
        QTest::qWait(1);
    }
    static void install(const QString& path) {
        QString error;
        // A fatal assertion leaves just this helper. The caller carries on after a failed
        // installation, though the test is already marked as failed.
        ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(path, 0, error)) << error.toStdString();
    }
    WorkflowButton* button(eWorkflowStep step) const {
        const QList<WorkflowButton*> buttons = window->findChildren<WorkflowButton*>();
        // The projection compares each button by its step(). The result is dereferenced unchecked,
        // so the step must have a button in the window.
        return *std::ranges::find(buttons, step, &WorkflowButton::step);
    }
    // The leading blank is part of the result: it is appended to a profile's content, and the
    // expectations in the table below spell it the same way.
    std::string mark(eWorkflowStep step) const {
        return button(step)->property("isGreen").toBool() ? " done" : " to do";
    }

    // Of one measurement
    QStringList profiles() {
        // Both are static because the measurement is slow to repeat: the first test to call this
        // makes the profiles, later ones get the same paths. The directory has to outlast the
        // single fixture, whose own folder goes with it.
        static const QTemporaryDir kept;
        static QStringList made;
        if (!made.isEmpty())
            return made;
        goToMeasurement("btnDisplayProfiling");
        start();
        EXPECT_TRUE(goOn());
        // One run of readings serves both profiles; just the gamma in the options changes between
        // them. The results are "Gamma 2.2.icc" and "Gamma 1.8.icc".
        for (const double gamma : {2.2, 1.8}) {
            options._gammaType = GammaType_Custom;
            options._gammaValue = gamma;
            const QString former = profile(), name = QStringLiteral("Gamma %1.icc").arg(gamma);
            go(WorkflowStep_IccDisplayProfile);
            part<QLineEdit>("profileNameLineEdit")->setText(name);
            // QLineEdit::setText() clears the modified flag, so it is set by hand to make the name
            // count as typed by the user.
            part<QLineEdit>("profileNameLineEdit")->setModified(true);
            click("createProfileButton");
            // A new path alone isn't enough: the frame must be enabled again too, or the next
            // round would act on a page that is still busy.
            EXPECT_TRUE(waitFor([&] { return profile() != former && part("_workflowFrame")->isEnabled(); }))
                << boxes.join('\n').toStdString();
            // Moves the profile rather than copying it, so none of those made here stays behind
            // where the application put it.
            EXPECT_TRUE(QFile::rename(profile(), kept.filePath(name)));
            made += kept.filePath(name);
        }
        return made;
    }
    QStringList lights() const {
        QStringList files;
        for (const double x : {0.31, 0.345}) {
            YKCT::MeasuredColorValue light(IlluminationMode_Emissive, nullptr);
            // Luminance follows x, so one pair of files serves the rows for the white point and
            // for the luminance: x 0.31 comes with 93, x 0.345 with 103.5.
            light.addColorValue(new YKCT::YxyColorValue(300 * x, x, 0.35));
            files += folder.filePath(QStringLiteral("%1.cxf").arg(x));
            EXPECT_TRUE(LightingUtilities::createIllumiantFileFromPatchMeasurement(light, files.last()));
        }
        return files;
    }
    QStringList presets() const {
        begin(WorkflowType_DisplayProfile);
        QStringList files;
        for (const double luminance : {90, 140}) {
            options._luminanceSourceType = LuminanceSourceType_Custom;
            options._luminance = luminance;
            files += folder.filePath(QStringLiteral("%1.dpxf").arg(luminance));
            const QString text = CxfWrapper::serializeDisplayOptionsToCxf(options, WorkflowType_DisplayProfile);
            // The files are called "90.dpxf" and "140.dpxf" after their luminance, which is also
            // how the preset is later found in the combobox.
            EXPECT_EQ(FileUtility::replaceFile(files.last(), text.toUtf8()), FileUtility::Replaced);
        }
        return files;
    }
    QStringList references() {
        install(profiles().first());
        // The guard asks for profile() when the scope ends, not here, so it removes the copy that
        // is in use by then.
        const auto removeCopy = qScopeGuard([this] { QFile::remove(profile()); });
        QStringList files;
        for (const int grid : {0, 1}) { // of the printing conditions that are there
            begin(WorkflowType_DisplayQA);
            // The reference arrives some time after the workflow begins. Choosing or saving
            // earlier could catch an empty record.
            EXPECT_TRUE(waitFor([this] { return record().referencePatches.size() == 24; }));
            if (grid)
                choose("_standardComboBox", 1);
            // "0.mxf" holds the 24 patches of the reference shown at first, "1.mxf" those of the
            // second entry, which has 72. The count alone tells them apart.
            files += folder.filePath(QStringLiteral("%1.mxf").arg(grid));
            EXPECT_TRUE(pageOf<DisplayQAReferenceView>()->model().saveMeasurements(files.last()));
        }
        return files;
    }

    const DisplayQAReferenceInfo& record() const { return pageOf<DisplayQAReferenceView>()->model().record(); }
    void measure() const {
        click("_nextButton");
        startRun();
        EXPECT_TRUE(goOn());
    }

    const QTemporaryDir folder;
    // Collects the texts of boxes that merely inform. The handler in the first test fills it and
    // each row of the table is checked with it.
    std::vector<std::string> messages;
};

TEST_F(Remembered, FilesAreUsedAsTheyAreByNow) {
    answer = [this](const QMessageBox& box) {
        if (box.standardButtons() & QMessageBox::No) // losing what was read, but no copies among the assets
            return box.text().contains("have not been saved") ? QMessageBox::Yes : QMessageBox::No;
        messages.push_back(box.text().toStdString());
        return QMessageBox::Ok;
    };
    QTimer user; // is asked for the calibration standard, which a reference doesn't name
    // A modal dialog runs an event loop of its own and holds up the test's code, but timers still
    // fire in it. That is how the dialog gets accepted.
    QObject::connect(&user, &QTimer::timeout, [] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
            dialog->accept();
    });
    user.start(10);

    const QStringList made = profiles();
    const QString installed = WorkspaceUtilities::getUserProfilePath(), anywhere = folder.path() + "/chosen/",
                  lightFolder = WorkspaceUtilities::getAmbientMeasurementsPath();
    QDir().mkpath(anywhere);
    const auto chooseLight = [&](const char* kinds, const char* lights) {
        // Captures by value because the returned function outlives this call; references to the
        // two names would dangle.
        return [=, this](const QString& path) {
            begin(WorkflowType_DisplayProfile);
            // Announced before the lists are searched: findText() gives -1 for a file that isn't
            // listed yet, and nothing would be chosen.
            emit SavedFiles::instance()->changed();
            choose(kinds, part<QComboBox>(kinds)->findText("Saved..."));
            // completeBaseName() cuts at the last dot, so "0.345.cxf" gives "0.345", where
            // baseName() would give "0".
            choose(lights, part<QComboBox>(lights)->findText(QFileInfo(path).completeBaseName()));
        };
    };
    const auto showTargets = [&] {
        // Leaves the options page and enters it again, so the targets are read after the page had
        // the chance to look at its file. A light with x 0.31 and luminance 93, used for both,
        // would give "0.310000 93.000000".
        go(WorkflowStep_DisplayProfileSettings);
        go(WorkflowStep_DisplayProfileOptions);
        return std::to_string(options.getWhitePointYxy().value(1)) + ' ' + std::to_string(options._luminance);
    };
    const auto choosePreset = [&](const QString& path) {
        begin(WorkflowType_DisplayProfileEasy);
        emit SavedFiles::instance()->changed();
        choose("presetCombobox", part<QComboBox>("presetCombobox")->findText(QFileInfo(path).completeBaseName()));
    };
    const auto showPreset = [&] {
        // Has to come before the look at the combobox, as it is what enters the page again. An
        // index below 0 means that no preset is selected.
        const std::string targets = showTargets();
        return part<QComboBox>("presetCombobox")->currentIndex() < 0 ? targets + " of no preset" : targets;
    };
    const auto chooseProfile = [&](const QString& path) {
        install(path);
        begin(WorkflowType_DisplayProfile);
        emit button(WorkflowStep_IccDisplayProfile)->sgIccProfileDropped(path);
        provided<DisplayProfilePage>()->recallProfile(path); // as the display has it, nothing is left to do
    };
    const auto pageProfile = [&] {
        const QString path = provided<DisplayProfilePage>()->profilePath();
        return Memory::contentOf(path) + mark(WorkflowStep_IccDisplayProfile);
    };
    const auto saveAndLeave = [&](const char* name) {
        emit window->sgSaveWorkFlow(folder.filePath(name));
        // Another workflow takes over, so that what is seen after loading comes from the saved
        // file and not from pages left open.
        begin(WorkflowType_DisplayQA);
    };

    // The files are made while the table is built, and presets() and references() switch workflows
    // as they do so. This does no harm, since every "choose" begins the workflow it needs.
    const Memory memories[] = {
        {.name = "the light that gives the white point",
         .files = lights(),
         .folder = lightFolder,
         .choose = chooseLight("whitePointComboBox", "cbWhitePointMeasurements"),
         .use = showTargets},
        {.name = "the light that gives the luminance",
         .files = lights(),
         .folder = lightFolder,
         .choose = chooseLight("luminanceComboBox", "cbLuminanceMeasurements"),
         .use = showTargets},
        {.name = "the light, in a workflow's file",
         .files = lights(),
         .folder = lightFolder,
         .choose =
             [&](const QString& path) {
                 // Builds the function and calls it at once, so this row differs from the first by
                 // the saving and loading alone.
                 chooseLight("whitePointComboBox", "cbWhitePointMeasurements")(path);
                 saveAndLeave("light.dwxf");
             },
         .use =
             [&] {
                 emit window->sgLoadWorkFlow(folder.filePath("light.dwxf"));
                 return showTargets();
             }},
        {.name = "a basic workflow's preset",
         .files = presets(),
         .folder = WorkspaceUtilities::getDisplayProfileOptionsPath(),
         .choose = choosePreset,
         .use = showPreset,
         .whenDeleted = "90.000000 of no preset"},
        {.name = "a basic workflow's preset, when the workflow begins again",
         .files = presets(),
         .folder = WorkspaceUtilities::getDisplayProfileOptionsPath(),
         .choose =
             [&](const QString& path) {
                 choosePreset(path);
                 // Moves to another workflow, so that "use" begins the basic one afresh instead of
                 // returning to a page that still shows the preset.
                 begin(WorkflowType_DisplayQA);
             },
         .use =
             [&] {
                 begin(WorkflowType_DisplayProfileEasy);
                 return showPreset();
             },
         .whenDeleted = " of no preset"},
        {.name = "the profile page's own",
         .files = made,
         .folder = installed,
         .choose = chooseProfile,
         .use =
             [&] {
                 // Steps off the profile page and back, within the same workflow, so the page has
                 // to look at its profile again.
                 go(WorkflowStep_DisplayMeasurement);
                 go(WorkflowStep_IccDisplayProfile);
                 return pageProfile();
             },
         .whenMadeAnew = " to do",
         .whenDeleted = " to do"},
        {.name = "the profile that a workflow's file belongs to",
         .files = made,
         .folder = installed,
         .choose =
             [&](const QString& path) {
                 chooseProfile(path);
                 saveAndLeave("profiled.dwxf");
             },
         .use =
             [&] {
                 emit window->sgLoadWorkFlow(folder.filePath("profiled.dwxf"));
                 return pageProfile();
             },
         .whenMadeAnew = " to do",
         .whenDeleted = " to do"},
        {.name = "the profile that a display is verified with",
         .files = made,
         .folder = installed,
         .choose =
             [&](const QString& path) {
                 install(path);
                 begin(WorkflowType_DisplayQA);
                 // The measurement needs its patches, so it waits for the 24 of the reference
                 // shown at first.
                 EXPECT_TRUE(waitFor([this] { return record().referencePatches.size() == 24; }));
                 measure();
             },
         .use =
             [&] {
                 go(WorkflowStep_DisplayQAReference);
                 // The count of readings follows the profile's content. Readings belong to the
                 // profile they were made with, so a file made anew or deleted leaves " 0".
                 return Memory::contentOf(record().displayProfile.path()) + ' ' +
                        std::to_string(record().measuredPatches.size());
             },
         .whenMadeAnew = " 0",
         .whenDeleted = " 0"},
        {.name = "the profile of a display whose evenness was measured",
         .files = made,
         .folder = installed,
         .choose =
             [&](const QString& path) {
                 install(path);
                 begin(WorkflowType_DisplayUniformity);
                 measure();
             },
         .use =
             [&] {
                 go(WorkflowStep_DisplayUniformity);
                 const QString name = shown("displayProfileLabel")->property("text").toString();
                 // The label shows a bare file name, which is looked up in the folder of installed
                 // profiles to get at the content.
                 return Memory::contentOf(installed + name) + mark(WorkflowStep_DisplayUniformityMeasurement);
             },
         .whenMadeAnew = " to do",
         .whenDeleted = " to do"},
        {.name = "the reference that a display is verified against",
         .files = references(),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 install(made[0]);
                 begin(WorkflowType_DisplayQA);
                 // The profile stays the same for both files here; it is the dropped reference
                 // that varies, and "use" reports its 24 or 72 patches.
                 pageOf<DisplayQAReferenceView>()->onMeasurementDropped(path);
             },
         .use =
             [&] {
                 go(WorkflowStep_DisplayQAMeasurement);
                 go(WorkflowStep_DisplayQAReference);
                 return std::to_string(record().referencePatches.size());
             }},
    };
    for (const Memory& memory : memories)
        memory.expectTheRightContent(messages);
}

// The readings that were made for the former light are given up.
TEST_F(Remembered, ANewRunAimsAtTheLightAsItIsByNow) {
    const QStringList files = lights();
    const QString booth = WorkspaceUtilities::getAmbientMeasurementsPath() + "Booth.cxf";
    ASSERT_TRUE(QFile::copy(files[0], booth));
    goToMeasurement("btnDisplayProfiling");
    go(WorkflowStep_DisplayProfileOptions);
    choose("whitePointComboBox", part<QComboBox>("whitePointComboBox")->findText("Saved..."));
    choose("cbWhitePointMeasurements", part<QComboBox>("cbWhitePointMeasurements")->findText("Booth"));
    go(WorkflowStep_DisplayMeasurement);
    start();
    ASSERT_TRUE(goOn());
    const auto white = [this] { return options.getWhitePointYxy().value(1); };
    EXPECT_NEAR(white(), 0.31, 1e-6);
    // QFile::copy() doesn't overwrite, so the old file must go first. The name stays "Booth.cxf"
    // while x changes from 0.31 to 0.345.
    ASSERT_TRUE(QFile::remove(booth) && QFile::copy(files[1], booth));
    for (const eWorkflowStep step : {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayMeasurement})
        go(step);
    EXPECT_NEAR(white(), 0.31, 1e-6) << "what was measured";
    start();
    ASSERT_TRUE(page());
    // Cancelling the new run must leave the former readings, and therefore the white point they
    // were made for, in place.
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_NEAR(white(), 0.31, 1e-6) << "it is still there";
    // The start button has to be back before it can be used for the second attempt.
    ASSERT_TRUE(waitFor([this] { return isShown("btnStartMeasurement"); }));
    start();
    ASSERT_TRUE(page() && goOn());
    // This time the run is confirmed, so the target is taken from the file as it is now. The
    // tolerance is far below the 0.035 between the two lights.
    EXPECT_NEAR(white(), 0.345, 1e-6);
}

// The user renames it among the assets, beside the page.
TEST_F(Remembered, AReferenceIsChosenAfterTheProfileGotAnotherName) {
    install(profiles().first());
    const auto removeCopy = qScopeGuard([this] { QFile::remove(profile()); });
    begin(WorkflowType_DisplayQA);
    ASSERT_TRUE(waitFor([this] { return record().referencePatches.size() == 24; }));
    // Renamed on disk behind the page's back; the signal that follows tells the application about
    // it.
    ASSERT_TRUE(QFile::rename(profile(), WorkspaceUtilities::getUserProfilePath() + "Desk.icc"));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(shown("displayProfileLabel")->property("text").toString(), "Desk.icc");
    // Emptied here so that the last check sees just the boxes that choosing the reference brings
    // up.
    boxes.clear();
    choose("_standardComboBox", 1);
    // Going from 24 to 72 patches shows that the second reference was really loaded, which the
    // absence of a message alone wouldn't prove.
    EXPECT_EQ(record().referencePatches.size(), 72);
    EXPECT_EQ(boxes, QStringList());
}

} // namespace
