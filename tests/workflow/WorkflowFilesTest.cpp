/*
 * Saves workflows to files and drops them back onto the model, checking both what is restored and
 * what a bad file must leave untouched. The model reaches the display records through the provided
 * DisplayPages, which write and read them with Cxf3DisplayMeasurementFile. Outcomes come back by
 * signal into saved, loaded and shown, and message boxes end up in told, so a test presets or
 * clears these before the call it checks. Googletest runs suites whose names end in DeathTest
 * ahead of the others.
 */
#include "Program.h"
#include "files/Charts.h"
#include "foundation/NextRun.h"

#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/LogStream.h"
#include "foundation/MessageBox.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/PrinterQAInfo.h"
#include "workflow/DisplayWorkflow.h"
#include "workflow/PageModels.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <gmock/gmock.h>

using namespace testing;

namespace {

// The records of a display workflow, saved and loaded as their pages do it.
struct DisplayPages : DisplayWorkflowFiles {
    // Saving and loading use the same two records, so after a drop a test reads the result
    // straight from options and measurements.
    bool saveWorkFlow(const QString& path, const AttributeMap& attributes) override {
        return Cxf3DisplayMeasurementFile(&log).saveWorkflow(options, measurements, attributes, path, true);
    }
    bool workflowDropped(const QString& path, AttributeMap& attributes) override {
        return Cxf3DisplayMeasurementFile(&log).loadWorkflow(path, options, measurements, attributes,
                                                             WorkflowStep_WorkflowFiles);
    }

    LogStream log{"test"};
    DisplayProfileOptionsInfo options;
    DisplayMeasurementInfo measurements;
};

// The workflow model with the navigator, which tells the user what went wrong.
class WorkflowFilesDeathTest : public Test {
protected:
    WorkflowFilesDeathTest() {
        view.setWorkflowModel(&model);
        // Children of a hidden window never count as visible, so the isVisible check on the patch
        // set button needs the view shown.
        view.show();
        QObject::connect(&model, &WorkflowModel::sgWorkflowSaved, [this](bool success) { saved = success; });
        QObject::connect(&model, &WorkflowModel::sgWorkflowLoaded, [this](bool success) { loaded = success; });
        QObject::connect(&model, &WorkflowModel::sgJumpToWorkflowStep, [this](eWorkflowStep step) { shown = step; });
    }

    // WorkFlow and WorkflowModel each hold a type of their own, so both are set here. The step
    // follows, and the view is refreshed last, when everything is in place.
    void choose(eWorkflowType type, TestChartColorSpace space, eWorkflowStep step) {
        WorkFlow::newWorkFlow(type);
        WorkflowModel::setWorkflowType(type, space);
        model.setActiveWorkflowStep(step);
        model.updateView();
    }

    QString write(const char* name, const QByteArray& content) const {
        const QString path = folder.filePath(name);
        QFile file(path);
        // Comparing the count catches a partial write, which would otherwise pass for one of the
        // deliberately damaged files.
        EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(content) == content.size());
        return path;
    }

    static QByteArray read(const QString& path) {
        QFile file(path);
        // A file that can't be opened reads as empty.
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

    const QTemporaryDir folder;
    // Order matters from here on: pages must exist before it is provided, and quality before the
    // model that takes it. Members are destroyed in reverse, so the view goes before its model.
    DisplayPages pages;
    PrinterQAInfo quality;
    const Provision<DisplayWorkflowFiles> files{pages};
    WorkflowModel model{quality};
    WorkflowView view;
    bool saved = false, loaded = false;
    int shown = -1;
    QStringList told;
    // Has every message box answered with Ok, so none blocks the test, and keeps its text in told.
    const MessageBox::ScopedAnswer user{[this](QMessageBox& box) { return told.append(box.text()), QMessageBox::Ok; }};
};

// Umlauts, spaces and characters beyond Latin-1 would suffer from a local 8-bit encoding, the
// percent and number signs from being read as part of a URL.
const QString path = QStringLiteral("Größe 50% #2 東京.dwxf");

} // namespace

TEST_F(WorkflowFilesDeathTest, ReachTheNextRun) {
    QList<YKCT::Patch> patches = rgbPatches(9);
    for (YKCT::Patch& patch : patches) {
        patch.setLocation({});
        // The index serves as X, so each patch has its own color: the one with index 3 gets 3, 50,
        // 60. Mixed up or lost patches then show in the comparison below.
        patch.addMeasuredColor(IlluminationMode_Emissive, new YKCT::XYZColorValue(patch.index(), 50, 60));
    }
    run([&] {
        choose(WorkflowType_ProjectorProfile, TestChartColorSpace_RGB, WorkflowStep_DisplayProfileSettings);
        // Values for the second run to find in the file.
        pages.options._luminanceSourceType = LuminanceSourceType_Custom;
        pages.options._luminance = 137;
        pages.measurements.setDisplayPatches(DisplayPatchType_Default, patches);
        model.onSaveWorkFlow(WorkspaceUtilities::getDisplayWorkflowPath() + path);
        EXPECT_TRUE(saved);
    });
    run([&] {
        // Starts from a different type, color space and step, so the checks after the drop hold
        // only if the file changed all three.
        choose(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK, WorkflowStep_OBC);
        model.onWorkflowDropped(WorkspaceUtilities::getDisplayWorkflowPath() + path);
        EXPECT_TRUE(loaded);
        EXPECT_EQ(WorkflowModel::getWorkflowType(), WorkflowType_ProjectorProfile);
        EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_RGB);
        // The step is both announced by signal and set in the model, and it is the one that was
        // active when saving.
        EXPECT_EQ(shown, WorkflowStep_DisplayProfileSettings);
        EXPECT_EQ(model.getActiveWorkflowStep(), WorkflowStep_DisplayProfileSettings);
        EXPECT_NE(WorkFlow::getDisplayInstance(), nullptr);
        EXPECT_EQ(pages.options._luminance, 137);
        EXPECT_TRUE(samePatches(pages.measurements.getDisplayPatches(DisplayPatchType_Default), patches));
        // The navigator has followed the change from a printer's workflow to a projector's.
        EXPECT_TRUE(view.getDisplayPatchSetButton()->isVisible());
        EXPECT_THAT(told, IsEmpty());
    });
}

TEST_F(WorkflowFilesDeathTest, OfNoUseLeaveTheFormerWorkflowAlone) {
    choose(WorkflowType_DisplayProfile, TestChartColorSpace_RGB, WorkflowStep_DisplayPatchSet);
    pages.measurements.setDisplayPatches(DisplayPatchType_Default, rgbPatches(5));
    pages.options._luminance = 111;
    const QString good = folder.filePath("good.dwxf");
    model.onSaveWorkFlow(good);
    ASSERT_TRUE(saved);
    const QByteArray document = read(good);
    // Changed after saving: the file holds 111, the pages now 222. If a refused file were loaded
    // even in part, 111 could show up below.
    pages.options._luminance = 222;
    // Kept to see that a failed load leaves the very same object in place, not just one of the
    // same type.
    const WorkFlow* const former = WorkFlow::getInstance();

    QByteArray newer = document;
    // The type may stand as the text of an element or as a quoted attribute value, so both
    // spellings are replaced. The assertion makes sure that at least one was found.
    newer.replace("DisplayProfile<", "HologramProfile<").replace("\"DisplayProfile\"", "\"HologramProfile\"");
    ASSERT_NE(newer, document);
    // Here the type is a known one, but it belongs to a printer and not in a display workflow's
    // file. The copy is needed because replace changes the array it is called on.
    const QByteArray printers = QByteArray(newer).replace("HologramProfile", "PrinterProfilePro");
    for (const QString& file : {
             // The whole list is built before the first pass, so the files exist by then, except
             // the missing one, of which there is only a path.
             write("empty.dwxf", ""),
             write("text.dwxf", "no document"),
             write("half.dwxf", document.left(document.size() / 2)),
             write("foreign.dwxf", "<?xml version=\"1.0\"?><svg xmlns=\"http://www.w3.org/2000/svg\"/>"),
             write("newer.dwxf", newer),
             write("printer.dwxf", printers),
             write("empty.cwxf", ""),
             write("text.cwxf", "no document"),
             write("text.pwxf", "no document"),
             write("text.lwxf", "no document"),
             folder.filePath("missing.rwxf"),
         }) {
        SCOPED_TRACE(file.toStdString());
        // Set to true so that only a signal of failure can turn it false; silence would fail the
        // test.
        loaded = true;
        told.clear();
        model.onWorkflowDropped(file);
        EXPECT_FALSE(loaded);
        // Other messages may come first, so only the last one counts. With none at all, value
        // returns an empty string and the check fails without an index out of range.
        EXPECT_EQ(told.value(told.size() - 1), "Error loading workflow");
        EXPECT_EQ(WorkflowModel::getWorkflowType(), WorkflowType_DisplayProfile);
        EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_RGB);
        EXPECT_EQ(model.getActiveWorkflowStep(), WorkflowStep_DisplayPatchSet);
        EXPECT_EQ(WorkFlow::getInstance(), former);
        EXPECT_EQ(pages.options._luminance, 222);
        EXPECT_EQ(pages.measurements.getDisplayPatches(DisplayPatchType_Default).size(), 5);
        // A load that is given up must not leave a wait cursor behind.
        EXPECT_EQ(QApplication::overrideCursor(), nullptr);
    }

    // One that doesn't say its type is none for a printer's workflow.
    const QByteArray untold = QByteArray(document).replace("WorkflowType", "FormerlyType");
    // Without this, a name that never occurs in the document would leave it intact, and the test
    // would try a good file.
    ASSERT_NE(untold, document);
    choose(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK, WorkflowStep_PatchSet);
    model.onWorkflowDropped(write("untold.dwxf", untold));
    EXPECT_FALSE(loaded);
    EXPECT_EQ(WorkflowModel::getWorkflowType(), WorkflowType_PrinterProfilePro);
    EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_CMYK);
    // Still the value of the pages, not the 111 in the file.
    EXPECT_EQ(pages.options._luminance, 222);

    // It isn't offered for keeping where it was dropped.
    choose(WorkflowType_DisplayProfile, TestChartColorSpace_RGB, WorkflowStep_DisplayPatchSet);
    WorkflowButton step;
    // Dropping on the button takes the whole path: the button emits its signal, and the model
    // loads the file before dropOn returns.
    QObject::connect(&step, &WorkflowButton::sgWorkflowDropped, &model, &WorkflowModel::onWorkflowDropped);
    told.clear();
    // The drop is accepted although the file is broken, and the user sees exactly one message.
    EXPECT_TRUE(DroppedFiles::fromDesktop({write("broken.dwxf", "<no")}).dropOn(&step));
    EXPECT_THAT(told, ElementsAre("Error loading workflow"));

    // Other files are none of its business.
    told.clear();
    loaded = true;
    // The file was never written, yet nothing is reported: a name with this suffix is passed over
    // without a failure or a message.
    model.onWorkflowDropped(folder.filePath("good.txt"));
    EXPECT_TRUE(loaded);
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(WorkflowFilesDeathTest, ThatCantBeWrittenAreNotSaved) {
    choose(WorkflowType_DisplayProfile, TestChartColorSpace_RGB, WorkflowStep_DisplayPatchSet);
    pages.measurements.setDisplayPatches(DisplayPatchType_Default, rgbPatches(5));
    // Something stands where the folder should be: it can't be made, like one on a read-only disk.
    const QString place = WorkspaceUtilities::getSecFilePath() + "ProjectorWorkflows";
    // The opened file is created and stays on disk, and a directory can't be made under a name
    // that a file already has.
    ASSERT_TRUE(QFile(place).open(QFile::WriteOnly));
    saved = true;
    model.onSaveWorkFlow(WorkspaceUtilities::getProjectorWorkflowPath() + "a.pjxf");
    EXPECT_FALSE(saved);
    EXPECT_THAT(told, ElementsAre("Error saving workflow"));
    // This lies outside the fixture's temporary folder, which cleans up after itself. Left behind,
    // it would keep the projector folder from being made later.
    QFile::remove(place);

    // Nor are workflows that nobody here can save.
    choose(WorkflowType_DeviceLinkProfile, TestChartColorSpace_CMYK, WorkflowStep_SelectSourceProfile);
    saved = true;
    // The fixture provides files for display workflows only, so nobody takes this one. That must
    // be signalled as a failure, which turns the preset true into false.
    model.onSaveWorkFlow(folder.filePath("a.lwxf"));
    EXPECT_FALSE(saved);
}
