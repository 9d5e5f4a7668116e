/*
 * Checks the tree of saved workflows: its sections, loading by click or key, and keeping up with
 * files renamed or deleted. The fixture empties the folders and passes the model's rebuild signal
 * on to the view. Tests make their files before setAssetsModel, or hide and show the view to have
 * changes noticed. Loading is reported by sgLoadWorkFlow, gathered in loaded, and the steps to
 * animate are gathered in steps.
 */
#include "Files.h"

#include "assets/AssetsModel.h"
#include "assets/WorkflowAssetView.h"
#include "foundation/Edition.h"
#include "foundation/MessageBox.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QVBoxLayout>
#include <QWindow>

using namespace testing;
using W = WorkspaceUtilities;

namespace {

class SavedWorkflows : public Test {
protected:
    SavedWorkflows() {
        clearSavedFiles();
        (new QVBoxLayout(&view))->addWidget(&tree);
        view.resize(300, 900);
        view.show();
        // Connected before a test hands over the model, so that the first rebuild isn't missed.
        QObject::connect(&assets, &AssetsModel::sgRebuildWorkflowSelector, &view,
                         &WorkflowAssetView::onRebuildWorkflowSelector);
        QObject::connect(&tree, &WorkflowAssetTreeView::sgAnimateUpdate, &view,
                         [this](eWorkflowStep step) { steps << step; });
    }

    // All rows, indented, as long as they are unfolded.
    QStringList rows(const QModelIndex& parent = {}, const QString& indent = {}) const {
        QStringList texts;
        for (int i = 0; i < tree.model()->rowCount(parent); ++i) {
            const QModelIndex row = tree.model()->index(i, 0, parent);
            texts << indent + row.data().toString();
            // A folded section thus appears as its heading alone, which is how tests see that it
            // stayed folded.
            if (tree.isExpanded(row))
                texts << rows(row, indent + "  ");
        }
        return texts;
    }

    void press(const QString& name, Qt::MouseButton button) {
        // Searches all levels for the exact text and takes the first hit. Names found twice need
        // their folder in brackets, as the tree shows them.
        const QModelIndexList found = tree.model()->match(tree.model()->index(0, 0), Qt::DisplayRole, name, 1,
                                                          Qt::MatchExactly | Qt::MatchRecursive);
        ASSERT_FALSE(found.isEmpty()) << name.toStdString();
        // The context menu may hold up the click until it closes, so closing it is queued first.
        if (button == Qt::RightButton)
            QTimer::singleShot(0, &view, [] { QApplication::activePopupWidget()->close(); });
        // Sent to the window, so that Qt finds the widget under the pointer, as with a real click.
        const QPoint position = tree.viewport()->mapTo(&view, tree.visualRect(found[0]).center());
        QTest::mouseClick(view.windowHandle(), button, {}, position);
    }

    // The order counts: tree refers into view, and loaded listens to tree.
    AssetsModel assets;
    WorkflowAssetView view;
    WorkflowAssetTreeView& tree = *view.treeView();
    QSignalSpy loaded{&tree, &WorkflowAssetTreeView::sgLoadWorkFlow};
    QList<int> steps;
};

} // namespace

TEST_F(SavedWorkflows, HaveTheSectionsOfTheEdition) {
    make(W::getDisplayWorkflowPath() + "Office.dwxf");
    make(W::getProjectorWorkflowPath() + "Hall.pjxf");
    make(W::getPrinterWorkflowPath(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2) + "Paper.pwxf");
    make(W::getPrinterWorkflowPath(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK) + "Paper.pwxf");
    make(W::getMeasureChartWorkflowPath(TestChartColorSpace_RGB) + "Chart.cwxf");
    make(W::getPrinterQAWorkflowPath(TestChartColorSpace_CMYK) + "Press.pwxf");
    make(W::getDeviceLinkProfileWorkflowPath() + "Link.lwxf");
    view.setAssetsModel(&assets);

    QStringList expected{"", "Display profiling", "  Office.dwxf", "", "Projector profiling", "  Hall.pjxf"};
    // The Norvik edition has only the display and projector sections, although files of the other
    // kinds exist.
    if (!Edition::isNorvik())
        expected << QStringList{"",
                                "RGB printer",
                                "  Profiling",
                                "  OBC",
                                "  Optimization",
                                "  Measure Chart",
                                "    Chart.cwxf",
                                "  Measure Reference",
                                "",
                                "CMYK+(n) printer",
                                "  Profiling",
                                "    Paper.pwxf (ColorSpaceCMYK/PrinterProfileWorkflows)",
                                "    Paper.pwxf (ColorSpaceCMYK+2/PrinterProfileWorkflows)",
                                "  CMYK Linearization",
                                "  OBC",
                                "  Optimization",
                                "  Measure Chart",
                                "  Measure Reference",
                                "",
                                "Printer Quality",
                                "  Press.pwxf",
                                "",
                                "Device Link",
                                "  Link.lwxf"};
    EXPECT_EQ(rows(), expected);
    // The rows clicked below don't exist in that edition.
    if (Edition::isNorvik())
        return;

    press("Paper.pwxf (ColorSpaceCMYK+2/PrinterProfileWorkflows)", Qt::LeftButton);
    EXPECT_EQ(loaded.takeFirst().constFirst(),
              W::getPrinterWorkflowPath(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2) + "Paper.pwxf");
    // Leaves only what the next click adds.
    steps.clear();
    press("Press.pwxf", Qt::LeftButton);
    EXPECT_EQ(steps, QList<int>({WorkflowStep_Measurement, WorkflowStep_PrinterQAReference}));
}

TEST_F(SavedWorkflows, OpenWithAClick) {
    const QString office = make(W::getDisplayWorkflowPath() + "Office.dwxf");
    view.setAssetsModel(&assets);
    press("Display profiling", Qt::LeftButton);
    press("Office.dwxf", Qt::RightButton);
    // Neither a click on a heading nor a right click on a file loads anything, but the latter
    // picks the file, so Alt+W can load it.
    EXPECT_EQ(loaded.size(), 0);
    QTest::keyClick(&tree, Qt::Key_W, Qt::AltModifier);
    EXPECT_EQ(loaded.size(), 1);
    press("Office.dwxf", Qt::LeftButton);
    ASSERT_EQ(loaded.size(), 2);
    EXPECT_EQ(loaded[1][0], office);
    EXPECT_EQ(steps.size(), 2);

    QString shown;
    const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
        shown = box.text();
        return QMessageBox::Yes;
    });
    // The row is still there, as nothing has had the tree rebuilt. Clicking it has to give a
    // message and no further signal.
    QFile::remove(office);
    press("Office.dwxf", Qt::LeftButton);
    EXPECT_EQ(shown, "Cannot load the selected workflow file: Office.dwxf");
    EXPECT_EQ(loaded.size(), 2);
}

// Within a workflow, its own tree deletes them. What is folded up stays so.
TEST_F(SavedWorkflows, AreLookedForWheneverTheStartPageAppears) {
    make(W::getDisplayWorkflowPath() + "Office.dwxf");
    const QString hall = make(W::getProjectorWorkflowPath() + "Hall.pjxf");
    view.setAssetsModel(&assets);
    press("Display profiling", Qt::LeftButton);
    // Row 1 is Display profiling, as row 0 is empty.
    tree.collapse(tree.model()->index(1, 0));
    view.hide();
    // Renamed while the view is hidden, so only showing it again can bring in the new name. The
    // folded section must not open on that occasion.
    QFile::rename(hall, W::getProjectorWorkflowPath() + "Theatre.pjxf");
    view.show();
    EXPECT_EQ(rows().mid(0, 5), QStringList({"", "Display profiling", "", "Projector profiling", "  Theatre.pjxf"}));
}

TEST_F(SavedWorkflows, DisappearWhenDeleted) {
    make(W::getDisplayWorkflowPath() + "Office.dwxf");
    make(W::getDisplayWorkflowPath() + "Studio.dwxf");
    view.setAssetsModel(&assets);
    // The right click picks the file and its menu is closed again, so the Delete key has something
    // to act on.
    press("Office.dwxf", Qt::RightButton);
    const MessageBox::ScopedAnswer user(QMessageBox::Yes);
    QTest::keyClick(&tree, Qt::Key_Delete);
    EXPECT_EQ(rows().mid(1, 2), QStringList({"Display profiling", "  Studio.dwxf"}));
}
