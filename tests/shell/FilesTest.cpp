/*
 * Saves and opens workflow files through the main window, then checks the page title, the settings
 * or the asset tree. A modal dialog blocks the call that opens it, so its answer is arranged
 * beforehand. Some tests also rename, alter or create files on disk, to see how the window copes
 * with what it didn't write itself.
 */
#include "Window.h"
#include "support/TestedWorkflow.h"

#include "assets/BaseAssetTreeView.h"
#include "assets/WorkflowAssetTreeView.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFileDialog>
#include <QTimer>

namespace {

// Types a name into the next file dialog.
void answerFileDialog(const QString& name) {
    // Call this before the dialog opens: the timer fires in the dialog's event loop. The name is
    // captured by value, because this function has returned by then.
    QTimer::singleShot(0, [name] {
        auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        dialog->selectFile(name);
        // accept() is protected in QFileDialog, but as a slot it can be invoked by its name.
        QMetaObject::invokeMethod(dialog, "accept");
    });
}

// The row of a file, wherever it is in the tree.
QModelIndex rowOf(const QAbstractItemView& tree, const QString& file) {
    // Stops at the first hit. Without one, value(0) gives an invalid index, which the tests detect
    // with isValid().
    return tree.model()
        ->match(tree.model()->index(0, 0), Qt::DisplayRole, file, 1, Qt::MatchExactly | Qt::MatchRecursive)
        .value(0);
}

} // namespace

// What the user types has no suffix. The file is found all the same, and opening it brings back the workflow with its
// settings, not with the defaults of a new one.
TEST_F(WindowTest, SavesAWorkflowAndOpensItAgain) {
    DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    click("btnDisplayProfiling");
    click("_nextButton");
    options._gammaType = GammaType_Custom;
    options._gammaValue = 1.8;
    options._profileType = DisplayProfileType_Table;
    answerFileDialog("first");
    window->onSaveWorkFlowButtonClicked();
    EXPECT_TRUE(QFile::exists(WorkspaceUtilities::getDisplayWorkflowPath() + "first.dwxf"));

    window->onHomeButtonClicked();
    click("btnDisplayProfiling");
    EXPECT_EQ(text("_titleLabel"), "Display Settings");
    // Differs from the saved 1.8, and the defaults are switched on below. So the checks at the end
    // can't be met by values that were merely left over.
    options._gammaValue = 2.2;
    click("_nextButton");
    // A click toggles the box, so it is clicked only while it's unchecked.
    if (!part<QCheckBox>("useDefaultsCheckBox")->isChecked())
        click("useDefaultsCheckBox");

    auto* const assets = part<BaseAssetTreeView>("assetTreeView");
    const QModelIndex row = rowOf(*assets, "first.dwxf");
    ASSERT_TRUE(row.isValid());
    emit assets->doubleClicked(row);
    EXPECT_EQ(text("_titleLabel"), "Profile Settings"); // where it was saved
    EXPECT_DOUBLE_EQ(options._gammaValue, 1.8);
    EXPECT_EQ(part<QComboBox>("cbProfileType")->currentData(), DisplayProfileType_Table);
    EXPECT_FALSE(part<QCheckBox>("useDefaultsCheckBox")->isChecked());
}

TEST_F(WindowTest, SavesARenamedWorkflowUnderItsNewName) {
    click("btnDisplayProfiling");
    answerFileDialog("draft");
    window->onSaveWorkFlowButtonClicked();
    const QString folder = WorkspaceUtilities::getDisplayWorkflowPath();
    // Renamed while the workflow is open, so the window last saved it under a name that is gone.
    ASSERT_TRUE(QFile::rename(folder + "draft.dwxf", folder + "final.dwxf"));
    std::string proposed;
    // Reads the proposed name and cancels, so nothing is saved the second time. The reference to
    // proposed holds because the dialog is answered before the call below returns.
    QTimer::singleShot(0, [&] {
        auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        proposed = dialog->findChild<QWidget*>("fileNameEdit")->property("text").toString().toStdString();
        dialog->reject();
    });
    window->onSaveWorkFlowButtonClicked();
    EXPECT_THAT(proposed, testing::StartsWith("final"));
}

TEST_F(WindowTest, RefusesWorkflowsThatItHasNoPagesFor) {
    click("btnDisplayProfiling");
    answerFileDialog("good");
    window->onSaveWorkFlowButtonClicked();
    QFile good(WorkspaceUtilities::getDisplayWorkflowPath() + "good.dwxf");
    ASSERT_TRUE(good.open(QIODevice::ReadOnly));
    // With the quotes, only a whole string in the file is replaced, not a longer one that contains
    // the step's name. The result is still a display workflow, but with a step from elsewhere.
    const auto quoted = [](const QString& name) { return '"' + name.toUtf8() + '"'; };
    const QByteArray foreignStep =
        good.readAll().replace(quoted(WorkflowModel::workflowStepString(WorkflowStep_DisplayProfileOptions)),
                               quoted(WorkflowModel::workflowStepString(WorkflowStep_TestChart)));
    ASSERT_EQ(FileUtility::replaceFile(good.fileName(), foreignStep), FileUtility::Replaced);

    QStringList boxes;
    // Answers message boxes for the rest of the test and collects their texts, so that a second
    // box would be noticed as well.
    const MessageBox::ScopedAnswer answers([&](QMessageBox& box) {
        boxes += box.text();
        return QMessageBox::Ok;
    });
    // Leaves the first page, so that the title at the end shows whether the refused file has moved
    // the user away from the second.
    click("_nextButton");
    emit window->sgLoadWorkFlow(good.fileName());
    EXPECT_EQ(boxes, QStringList("Error loading workflow"));
    EXPECT_EQ(text("_titleLabel"), "Profile Settings");
}

TEST_F(WindowTest, OpensNothingWithoutAFileName) {
    click("btnDisplayProfiling");
    // Cancels the dialog, which leaves no file name to open.
    QTimer::singleShot(0, [] { qobject_cast<QDialog*>(QApplication::activeModalWidget())->reject(); });
    window->onLoadWorkFlowButtonClicked();
    EXPECT_EQ(text("_titleLabel"), "Display Settings");
    // An invalid index stands for a double click that hits no row.
    emit part<BaseAssetTreeView>("assetTreeView")->doubleClicked({});
    EXPECT_EQ(text("_titleLabel"), "Display Settings");
}

TEST_F(WindowTest, OpensAWorkflowFirstThingAfterTheStart) {
    click("btnDisplayProfiling");
    // Moves away from the initial choice. A new window wouldn't show D55 by itself, so finding it
    // at the end means that it came from the file.
    QTest::keyClick(part("whitePointComboBox"), Qt::Key_Up);
    ASSERT_EQ(part<QComboBox>("whitePointComboBox")->currentText(), "CIE Illuminant D55");
    answerFileDialog("daylight");
    window->onSaveWorkFlowButtonClicked();

    // Puts the type back to unknown before a new window takes the place of the old one. No
    // workflow is selected in it before the file is opened.
    TestedWorkflow::type = WorkflowType_Unknown;
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    window->show();
    emit part<WorkflowAssetTreeView>("workflowAssetTreeView")
        ->sgLoadWorkFlow(WorkspaceUtilities::getDisplayWorkflowPath() + "daylight.dwxf");
    EXPECT_EQ(text("_titleLabel"), "Display Settings");
    EXPECT_EQ(part<QComboBox>("whitePointComboBox")->currentText(), "CIE Illuminant D55");
}

TEST_F(WindowTest, ListsAWorkflowFileThatWasDroppedAndKept) {
    // Covers two types with different folders and suffixes; the folder for chart measurements also
    // depends on the colour space.
    for (const auto& [type, step] : {std::pair(WorkflowType_DisplayProfile, "_iccDisplayProfileButton"),
                                     std::pair(WorkflowType_MeasureChart, "_btnDefineChart")}) {
        window->selectWorkflow(type, TestChartColorSpace_RGB);
        const QString folder = type == WorkflowType_DisplayProfile
                                   ? WorkspaceUtilities::getDisplayWorkflowPath()
                                   : WorkspaceUtilities::getMeasureChartWorkflowPath(TestChartColorSpace_RGB);
        const QString name = type == WorkflowType_DisplayProfile ? "kept.dwxf" : "kept.cwxf";
        // The content is no workflow at all. The file has to be listed all the same once the
        // button asks for a rebuild.
        ASSERT_EQ(FileUtility::replaceFile(folder + name, "copied"), FileUtility::Replaced);
        emit part<WorkflowButton>(step)->sgRebuildAssetView(type);
        EXPECT_TRUE(rowOf(*part<BaseAssetTreeView>("assetTreeView"), name).isValid()) << step;
    }
}
