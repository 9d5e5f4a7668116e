/*
 * Drives a real asset tree with files made on disk and checks what it lists, offers, reports and
 * changes. The fixture empties the application data folder, joins model and view and records the
 * files chosen. A test makes its files, calls open to set the workflow and have the tree rebuilt,
 * then acts by mouse, key or menu and reads the outcome from the rows, the selection, the recorded
 * choices or the folder itself. Workflow type, hot folder and current directory are state beyond
 * the fixture, so what a test sets there can reach the next one.
 */
#include "Files.h"

#include "assets/AssetView.h"
#include "assets/AssetsModel.h"
#include "colour/ProfilesDirectory.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayProfileUtil.h"
#include "support/SimulatedInstruments.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QDrag>
#include <QFileDialog>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPushButton>
#include <QRegularExpression>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QUrl>
#include <QVBoxLayout>

using namespace testing;
using W = WorkspaceUtilities;

namespace {

// Serves both as the default of open and as the colour space of the folders that printer files are
// made in. The two have to agree, as printers' files are listed by colour space.
constexpr TestChartColorSpace CMYK = TestChartColorSpace_CMYK;

// The files of a workflow as its user meets them.
class AssetTree : public Test {
protected:
    // The folders are emptied before the model is handed to the view, so nothing of an earlier
    // test can get into the first listing.
    AssetTree() {
        clearSavedFiles();
        (new QVBoxLayout(&view))->addWidget(&tree);
        // Rows have a place to be clicked only in a view that is laid out and shown. The height
        // also matters to StaysWhereTheUserLooks, whose 200 files must not fit into it.
        view.resize(300, 900);
        view.show();
        view.setAssetsModel(&assets);
        // One signal gives one entry, however many files it carries: step 8 with two files becomes
        // "8: first | second". With the tree as context, the connection ends when the tree does.
        QObject::connect(&tree, &AssetTreeView::sgFilesChosen, &tree,
                         [this](eWorkflowStep step, const QStringList& paths) {
                             chosen << QStringLiteral("%1: ").arg(step) + paths.join(" | ");
                         });
    }

    // Takes a plain number, so that tables of cases can hold one. The signal carries the type but
    // no colour space, so both are set before it is emitted. Calling it again with the same values
    // is how tests ask for a second listing.
    void open(int type, TestChartColorSpace space = CMYK) {
        WorkflowModel::setWorkflowType(eWorkflowType(type), space);
        emit assets.sgRebuildAssetView(eWorkflowType(type));
    }

    // The rows from top to bottom; files are indented.
    QStringList rows() const {
        // Reads the model and not the view, so files under a folded heading are included. The
        // expected lists begin with "" because the first heading has no text.
        QStringList texts;
        const QAbstractItemModel& model = *tree.model();
        for (int i = 0; i < model.rowCount(); ++i) {
            const QModelIndex heading = model.index(i, 0);
            texts << heading.data().toString();
            for (int j = 0; j < model.rowCount(heading); ++j)
                texts << "  " + model.index(j, 0, heading).data().toString();
        }
        return texts;
    }

    // In contrast to rows, this asks the view, as being unfolded is no property of the model.
    QStringList unfolded() const {
        QStringList texts;
        for (int i = 0; i < tree.model()->rowCount(); ++i)
            if (const QModelIndex heading = tree.model()->index(i, 0); tree.isExpanded(heading))
                texts << heading.data().toString();
        return texts;
    }

    // Takes a full path or the text shown. The first match from the top wins, so files that share
    // a shown name must be looked up by path. A miss marks the test as failed but doesn't end it,
    // and the caller goes on with an invalid index.
    QModelIndex row(const QString& path) const {
        const QAbstractItemModel& model = *tree.model();
        for (int i = 0; i < model.rowCount(); ++i)
            for (int j = 0; j < model.rowCount(model.index(i, 0)); ++j)
                if (const QModelIndex file = model.index(j, 0, model.index(i, 0));
                    AssetView::pathOf(file) == path || file.data() == path)
                    return file;
        ADD_FAILURE() << path.toStdString() << " isn't listed";
        return {};
    }

    QPoint positionOf(const QString& path) {
        tree.setAnimated(false); // or clicks would have to wait
        // A row under a folded heading has no rectangle and one scrolled away lies outside the
        // viewport, so both steps come before visualRect. The result counts from the viewport's
        // corner, which is why mouse events go to the viewport and not to the tree.
        tree.expand(row(path).parent());
        tree.scrollTo(row(path));
        return tree.visualRect(row(path)).center();
    }

    void click(const QString& path, Qt::KeyboardModifiers keys = {}) {
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, keys, positionOf(path));
    }

    // What the menu offers besides the three things that go with every file; "no menu" when there is none.
    QStringList menu(const QString& choice = {}) {
        QStringList texts{"no menu"};
        // A menu may run its own event loop inside sendEvent, so the look at it is queued before
        // the event is sent. If there is no such loop, processEvents below runs it while the
        // captured locals still exist.
        QTimer::singleShot(0, &tree, [&] {
            auto* const popup = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!popup)
                return;
            texts.clear();
            // This hides the fixture's list of the same name inside the lambda. It stays null when
            // no entry has the wanted text, and then nothing is triggered.
            QAction* chosen = nullptr;
            for (QAction* const action : popup->actions()) {
                texts << action->text();
                chosen = action->text() == choice ? action : chosen;
            }
            // The three common entries must be the last ones and in this order. They are cut off
            // afterwards, so callers compare only what differs from file to file.
            EXPECT_EQ(texts.mid(texts.size() - 3), QStringList({"Delete File", "Rename File", "Show in Folder"}));
            texts = texts.mid(0, texts.size() - 3);
            // Closed before the action runs, so that whatever the action opens doesn't meet a
            // popup that still holds mouse and keyboard.
            popup->close();
            if (chosen)
                chosen->trigger();
        });
        // The spot is the same for each file, so the menu has to go by the selection and not by
        // the row under the pointer. That is why a click comes first and why "no menu" is expected
        // without one.
        QContextMenuEvent event(QContextMenuEvent::Mouse, {5, 5}, tree.mapToGlobal(QPoint(5, 5)));
        QCoreApplication::sendEvent(tree.viewport(), &event);
        QCoreApplication::processEvents();
        return texts;
    }

    // For which step which files were chosen since the last call: "7: path | path"
    QStringList told() { return std::exchange(chosen, {}); }

    void pressAlt(Qt::Key key) {
        QTest::keyPress(&tree, key, Qt::AltModifier);
        QTest::keyRelease(&tree, key, Qt::AltModifier);
    }

    // In the editor of the picked file's name, as a user types; without Return it stays open.
    void typeName(const QString& name, bool confirm = true) {
        // Alt+N opens the editor on the current row, and indexWidget returns an open editor. If
        // there is none, the assertion leaves this function only; the calling test continues and
        // fails at its next checks.
        pressAlt(Qt::Key_N);
        auto* const editor = qobject_cast<QLineEdit*>(tree.indexWidget(tree.currentIndex()));
        ASSERT_TRUE(editor);
        editor->selectAll();
        // Typing an empty text would send no key and leave the old name selected, so an empty name
        // has to be set by clearing.
        name.isEmpty() ? editor->clear() : QTest::keyClicks(editor, name);
        if (confirm)
            QTest::keyClick(editor, Qt::Key_Return);
        // Qt's own delegates commit after Return by a posted call. Delivering it here lets the
        // caller look at the folder straight away.
        QCoreApplication::sendPostedEvents();
    }

    // The order counts: tree refers into view and has to follow it, and assets, declared first, is
    // destroyed after the view that uses it.
    AssetsModel assets;
    AssetView view;
    AssetTreeView& tree = *view.treeView();
    QStringList chosen;
};

// Sorted by name, so the result can be compared with a written list whatever order the file system
// has. Folders and hidden files are left out.
QStringList filesIn(const QString& folder) {
    return QDir(folder).entryList(QDir::Files, QDir::Name);
}

} // namespace

// Makes files that belong in the lists next to some that don't: a hidden one, one with a foreign
// suffix and, below, a folder with a fitting suffix. A.DPXF shows that the case of the suffix
// doesn't matter.
TEST_F(AssetTree, ListsWhatAWorkflowCanUse) {
    for (const char* const name : {"b.dpxf", "A.DPXF", ".hidden.dpxf", "notes.txt"})
        make(W::getDisplayProfileOptionsPath() + name);
    QDir(W::getDisplayProfileOptionsPath()).mkdir("folder.dpxf");
    make(W::getDisplayProfileSettingsPath() + "Office.dpsf");
    // Made once but expected under both the display and the projector workflow, which share their
    // patch sets. Wedge.mxf below is shared by the two QA workflows in the same way.
    make(W::getDisplayPatchSetPath() + "Grays.dptf");
    make(W::getDisplayMeasurementsPath() + "Monday.dmxf");
    make(W::getDisplayWorkflowPath() + "Studio.dwxf");
    make(W::getProjectorProfileOptionsPath() + "Hall.ppxf");
    make(W::getProjectorProfileSettingsPath() + "Hall.ppsf");
    make(W::getProjectorMeasurementsPath() + "Hall.pmxf");
    make(W::getProjectorWorkflowPath() + "Hall.pjxf");
    make(W::getDisplayQAReferenceMeasurementPath() + "Wedge.mxf");

    const ProfileFolder hotFolder;
    const ProfileFolder::Content display{cmsSigDisplayClass, cmsSigRgbData};
    // CreatorApp marks this display profile as made by another program. It is expected from the
    // hot folder, while its copy in the user's folder, Own Foreign.icc, is not. Printer.icc has
    // the default content and is expected from neither.
    hotFolder.save("Foreign.icc", {cmsSigDisplayClass, cmsSigRgbData, {{"CreatorApp", "Somebody"}}});
    hotFolder.save("Printer.icc", {});
    for (const char* const name : {"Foreign.icc", "Printer.icc"})
        QFile::copy(hotFolder / name, W::getUserProfilePath() + "Own " + name);
    const QString own = W::getUserProfilePath() + "Own Display.icc";
    // Moved and not copied, or Display.icc would be listed from the hot folder as well.
    QFile::rename(hotFolder.save("Display.icc", display), own);
    // The user's own folder is passed in too. Even so, Own Display.icc has to appear once and Own
    // Foreign.icc not at all.
    WorkflowSettings::getInstance()->setHotFolder({hotFolder / "", W::getUserProfilePath()});

    open(WorkflowType_DisplayProfile);
    EXPECT_EQ(rows(), QStringList({"", "Display Settings", "  A.DPXF", "  b.dpxf", "Profile Settings", "  Office.dpsf",
                                   "Patch Sets", "  Grays.dptf", "Measurements", "  Monday.dmxf", "ICC Profiles",
                                   "  Foreign.icc", "  Own Display.icc", "Saved Workflows", "  Studio.dwxf"}));
    EXPECT_EQ(AssetView::pathOf(row("Own Display.icc")), own);
    EXPECT_EQ(row("Studio.dwxf").data(Qt::ToolTipRole),
              "Drag the file Studio.dwxf to any workflow button below or double click on it to load the workflow ");
    // Headings can't be selected, so a selection consists of files.
    EXPECT_FALSE(row("Studio.dwxf").parent().flags() & Qt::ItemIsSelectable);

    open(WorkflowType_ProjectorProfile);
    EXPECT_EQ(rows(), QStringList({"", "Projector Settings", "  Hall.ppxf", "Profile Settings", "  Hall.ppsf",
                                   "Patch Sets", "  Grays.dptf", "Measurements", "  Hall.pmxf", "ICC Profiles",
                                   "  Foreign.icc", "  Own Display.icc", "Saved Workflows", "  Hall.pjxf"}));
    for (const eWorkflowType type : {WorkflowType_DisplayQA, WorkflowType_ProjectorQA}) {
        open(type);
        EXPECT_EQ(rows(), QStringList({"", "Reference Patch Sets", "  Wedge.mxf"}));
    }
    // The settings are shared by the whole program. Left as they were, they would have later tests
    // list the profiles of these folders.
    WorkflowSettings::getInstance()->setHotFolder({});
}

// Checks the headings and their order for each workflow. The fixture has emptied the folders, so a
// kind has to be listed even when it has no files.
TEST_F(AssetTree, HasTheKindsOfFilesOfEveryWorkflow) {
    const QString links = "RGB Printer Profiles, CMYK Printer Profiles, 5 Color Printer Profiles, "
                          "6 Color Printer Profiles, 7 Color Printer Profiles, 8 Color Printer Profiles, "
                          "Profile Settings, Device Link Profiles, Saved Workflows";
    // A QMap hands out its keys in ascending order, whatever the order here. So 11 is opened after
    // 9, and its empty text also proves that the headings of 9 are gone.
    const QMap<int, QString> kinds{
        {6, "Patch Sets, Test Charts, Measurement Data, Measure Reference, Lighting Settings, Profile Settings, "
            "ICC Profiles, Saved Workflows"},
        {7, "Patch Sets, Test Charts, Measurement Data, ICC Profiles, Saved Workflows"},
        {8, "Patch Sets, Test Charts, Measurement Data, Measure Reference, OBC Data, Lighting Settings, "
            "Profile Settings, ICC Profiles, Saved Workflows"},
        {9, "Linearization Patch Sets, Linearization Test Charts, Linearization Measurements, Linearization Results, "
            "Saved Workflows"},
        {13, "Wedge Layout, QA Measurement Data, Reference measurements, QA Reports, Saved Workflows"},
        {14, "ICC Profiles"},
        {15, "Measurement Data, Measure Chart, Measure Reference, ICC Profiles"},
        {18, "Measure Chart, Saved Workflows"},
        {19, "Measure Reference, Saved Workflows"},
        {20, links},
        {26, "Patch Sets, Test Charts, Measurement Data, ICC Profiles"},
        {11, ""}, // nothing to choose from
        {WorkflowType_LightingTool, ""},
    };
    // A word character at the very start drops the first row, which is empty, and the files, which
    // begin with two spaces.
    const auto headings = [this] { return rows().filter(QRegularExpression("^\\w")).join(", "); };
    for (const int type : kinds.keys()) {
        open(type);
        EXPECT_EQ(headings(), kinds[type]) << type;
    }
    // Fills the tree with known headings first. Opening the easy workflow must then leave them
    // standing and not empty the tree, as 11 does.
    open(WorkflowType_DeviceLinkProfile);
    open(WorkflowType_PrinterProfileEasy); // has no files of its own
    EXPECT_EQ(headings(), links);
    EXPECT_FALSE(tree.rootIsDecorated());
}

// Each workflow starts folded up, and what is unfolded in it has to come back at the next listing.
// Types 10 and 12 have a heading of the same name: 12 still starts folded after 10 was unfolded,
// so the memory is kept for each type.
TEST_F(AssetTree, RemembersWhatIsUnfolded) {
    const auto toggle = [this](const char* heading) {
        // Searches the top level only, for a heading that starts with the text. If none is found,
        // value gives an invalid index, nothing unfolds and the next check fails.
        const QModelIndex index = tree.model()->match(tree.model()->index(0, 0), Qt::DisplayRole, heading).value(0);
        tree.setExpanded(index, !tree.isExpanded(index));
    };
    for (const auto& [type, heading] :
         std::initializer_list<std::pair<int, const char*>>{{1, "Measurements"},
                                                            {2, "Saved Workflows"},
                                                            {8, "OBC Data"},
                                                            {10, "Reference Patch Sets"},
                                                            {12, "Reference Patch Sets"},
                                                            {20, "Device Link Profiles"}}) {
        open(type);
        EXPECT_EQ(unfolded(), QStringList()) << type;
        toggle(heading);
        open(type);
        EXPECT_EQ(unfolded(), QStringList(heading)) << type;
    }
    // Folding up everything else for a step isn't the user's wish for the next time.
    open(WorkflowType_DisplayProfile);
    // Showing the files for one step folds up Measurements, which the first pair above had
    // unfolded. The next open brings Measurements back and keeps ICC Profiles.
    view.onRefreshAssetView(WorkflowType_DisplayProfile, WorkflowStep_IccDisplayProfile);
    EXPECT_EQ(unfolded(), QStringList("ICC Profiles"));
    open(WorkflowType_DisplayProfile);
    EXPECT_EQ(unfolded(), QStringList({"Measurements", "ICC Profiles"}));

    // Printers' files are apart by colour space, and so is this.
    open(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    // Unfolded for RGB only. The same workflow in CMYK has to come up folded, and going back to
    // RGB has to find the heading unfolded again.
    toggle("Test Charts");
    open(WorkflowType_PrinterProfilePro, CMYK);
    EXPECT_EQ(unfolded(), QStringList());
    open(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    EXPECT_EQ(unfolded(), QStringList("Test Charts"));

    open(WorkflowType_MeasureChart);
    toggle("Measure Chart");
    open(WorkflowType_MeasureChart);
    EXPECT_EQ(unfolded(), QStringList({"Measure Chart", "Saved Workflows"})); // always
}

// Goes through picking a file, reading its menu, triggering the last entry and checking which step
// was told. For a.txf in workflow 6 the menu has two entries, the test chart is triggered and "7:
// " with the path is expected.
TEST_F(AssetTree, OffersWhatAWorkflowCanDoWithAFile) {
    const QString patchSet = "Select as Patch Set", chart = "Select as Test Chart",
                  measurement = "Select as Measurement";
    // The table makes its files while it is built, so they all exist before the first open.
    // Projector case a.dptf reuses the display's file. The name with an umlaut, a percent sign and
    // a hash has to come through unchanged, and the two files called same.mxf can be told apart by
    // their paths only.
    const struct {
        int type;
        QString file;
        QStringList offered;
        int step; // of the last one
    } cases[] = {
        {1, make(W::getDisplayProfileOptionsPath() + "a.dpxf"), {"Select as Display Settings"}, 16},
        {1, make(W::getDisplayPatchSetPath() + "a.dptf"), {measurement}, 18},
        {1, make(W::getDisplayMeasurementsPath() + "a.dmxf"), {measurement}, 19},
        {1, make(W::getDisplayWorkflowPath() + "a.dwxf"), {"Select as Display Workflow"}, 20},
        {2, make(W::getProjectorProfileOptionsPath() + "a.ppxf"), {"Select as Projector Settings"}, 16},
        {2, W::getDisplayPatchSetPath() + "a.dptf", {measurement}, 18},
        {10, make(W::getDisplayQAReferenceMeasurementPath() + "a.mxf"), {"Select as Reference"}, 26},
        {6, make(W::getTestChartPath(CMYK) + "a.txf"), {patchSet, chart}, 7},
        {6, make(W::getMeasurementPath(CMYK) + "Größe 50% #2.MXF"), {patchSet, chart, measurement}, 8},
        {7, make(W::getOptPatchSetPath(CMYK) + "a.pxf"), {patchSet}, 6},
        {13, make(W::getWedgeLayoutPath(CMYK) + "a.txf"), {"Select as Wedge Layout"}, 7},
        {13, make(W::getReferenceMeasurementPath(CMYK) + "same.mxf"), {"Select as Reference"}, 9},
        {13, make(W::getQAMeasurementPath(CMYK) + "same.mxf"), {chart, measurement}, 8},
        {15,
         make(W::getMeasureChartMeasurementPath(CMYK) + "a.cmxf"),
         {"Select as Data Set A", "Select as Data Set B"},
         37},
        {20, make(W::getDeviceLinkProfileWorkflowPath() + "a.lwxf"), {"Load Device Link Profile Workflow"}, 42},
    };
    for (const auto& [type, file, offered, step] : cases) {
        open(type);
        // Without a picked file there must be no menu, which also proves that the case before left
        // no selection.
        EXPECT_EQ(menu(), QStringList("no menu"));
        click(file);
        EXPECT_EQ(menu(offered.constLast()), offered) << type << file.toStdString();
        EXPECT_EQ(told(), QStringList(QStringLiteral("%1: ").arg(step) + file)) << type;
        // A selection survives a new listing. Without this, the next case of the same workflow
        // would begin with a file picked and get a menu.
        view.deselect();
    }
}

// Both files have the same suffix and lie in the same folder, so only the device class inside the
// profile can decide what is offered.
TEST_F(AssetTree, TellsPrintersProfilesFromDeviceLinks) {
    const ProfileFolder profiles;
    QFile::rename(profiles.save("Link.icc", {cmsSigLinkClass}), W::getUserProfilePath() + "Link.icc");
    QFile::rename(profiles.save("Paper.icc", {}), W::getUserProfilePath() + "Paper.icc");
    open(WorkflowType_DeviceLinkProfile);
    click("Link.icc");
    EXPECT_EQ(menu("Select as Device Link Profile"), QStringList("Select as Device Link Profile"));
    EXPECT_EQ(told(), QStringList("42: " + W::getUserProfilePath() + "Link.icc"));
    click("Paper.icc");
    EXPECT_EQ(menu(), QStringList({"Select as Source Profile", "Select as Destination Profile"}));
}

TEST_F(AssetTree, LoadsWithTheAltKey) {
    const QString measurement = make(W::getDisplayMeasurementsPath() + "a.dmxf");
    open(WorkflowType_DisplayProfile);
    // Nothing is picked yet, so the key has no file to load and must tell nothing.
    pressAlt(Qt::Key_M);
    EXPECT_EQ(told(), QStringList());

    click(measurement);
    pressAlt(Qt::Key_M);
    EXPECT_EQ(told(), QStringList("19: " + measurement));
    pressAlt(Qt::Key_D); // that page doesn't take such a file
    pressAlt(Qt::Key_Q);
    // The last argument marks the event as auto-repeat. While a key is held down, such releases
    // keep coming, and they must not load the file again.
    QKeyEvent heldDown(QEvent::KeyRelease, Qt::Key_M, Qt::AltModifier, {}, true);
    QCoreApplication::sendEvent(&tree, &heldDown);
    EXPECT_EQ(told(), QStringList());

    const ProfileFolder profiles;
    QFile::rename(profiles.save("Own.icc", {cmsSigDisplayClass, cmsSigRgbData}), W::getUserProfilePath() + "Own.icc");
    // Own.icc was added after the first listing, so it takes another one before the profile can be
    // clicked.
    open(WorkflowType_DisplayProfile);
    click("Own.icc");
    // Qt reports key 0 for a key it can't identify. Even with Alt and a picked file it must load
    // nothing.
    QKeyEvent unknown(QEvent::KeyRelease, 0, Qt::AltModifier);
    QCoreApplication::sendEvent(&tree, &unknown);
    EXPECT_EQ(told(), QStringList());
}

TEST_F(AssetTree, TakesSeveralMeasurementsTogetherButNothingElse) {
    const QString first = make(W::getMeasurementPath(CMYK) + "a.mxf"),
                  second = make(W::getMeasurementPath(CMYK) + "b.mxf");
    const QString chart = make(W::getTestChartPath(CMYK) + "c.txf");
    open(WorkflowType_PrinterProfilePro);
    click(chart);
    // Ctrl would normally add to the selection. A chart and a measurement can't be taken together,
    // so the file clicked last replaces the other.
    click(first, Qt::ControlModifier);
    EXPECT_EQ(tree.selectedPaths(), QStringList(first));
    // Shift extends from the file clicked before, which gives a.mxf and b.mxf. Both are then told
    // in a single signal, hence one entry with two paths.
    click(second, Qt::ShiftModifier);
    EXPECT_EQ(menu("Average and Load Measurements"), QStringList("Average and Load Measurements"));
    EXPECT_EQ(told(), QStringList("8: " + first + " | " + second));
    click(chart, Qt::ControlModifier);
    EXPECT_EQ(tree.selectedPaths(), QStringList(chart));
}

TEST_F(AssetTree, DragsTheFilesThatArePicked) {
    const QString settings = make(W::getDisplayProfileOptionsPath() + "Größe 50% #2.dpxf");
    const QString reference = make(W::getReferenceMeasurementPath(CMYK) + "same.mxf");
    const QString first = make(W::getMeasurementPath(CMYK) + "a.mxf"),
                  second = make(W::getMeasurementPath(CMYK) + "b.mxf");
    QStringList paths;
    QSize picture;
    QString lit;
    int released = 0;
    QObject::connect(&tree, &AssetTreeView::sgAssetReleased, &tree, [&] { ++released; });
    // The signal comes while the drag is still a child of the tree, so this is the moment to look
    // at what it carries. The last child is taken, as an earlier drag may not have been deleted
    // yet.
    QObject::connect(&tree, &AssetTreeView::sgAssetDragged, &tree, [&](const QString& path) {
        lit = path;
        const auto* const drag = tree.findChildren<QDrag*>().constLast();
        // Percent signs and hashes have a meaning in URLs: "50% #2" travels as "50%25%20%232".
        // Only full decoding gives a text that can be compared with the path on disk.
        for (const QUrl& address : drag->mimeData()->urls())
            paths << address.path(QUrl::FullyDecoded);
        // Divided by the pixel ratio, so the expected size is the same on screens of any density.
        picture = drag->pixmap().size() / drag->pixmap().devicePixelRatio();
    });
    const auto drag = [&](const QString& path, int distance) {
        paths.clear();
        const QPoint start = positionOf(path), end = start + QPoint(0, distance);
        QTest::mousePress(tree.viewport(), Qt::LeftButton, {}, start);
        // A move has no button of its own, but the left one must be given as held down, or the
        // tree would see mere hovering.
        QMouseEvent move(QEvent::MouseMove, end, tree.viewport()->mapToGlobal(end), Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(tree.viewport(), &move);
        QTest::mouseRelease(tree.viewport(), Qt::LeftButton, {}, end);
        return paths;
    };

    open(WorkflowType_DisplayProfile);
    // Two pixels are less than the distance at which Qt starts a drag, so this is still a click.
    // Forty are enough.
    EXPECT_EQ(drag(settings, 2), QStringList());
    EXPECT_EQ(drag(settings, 40), QStringList(settings));
    EXPECT_EQ(lit, settings);
    EXPECT_EQ(picture, QSize(32, 32));
    EXPECT_EQ(released, 1);

    open(WorkflowType_PrinterQA);
    EXPECT_EQ(drag(reference, 40), QStringList(reference));

    open(WorkflowType_PrinterProfilePro);
    click(first);
    click(second, Qt::ControlModifier);
    // Pressing on one of two picked files drags both, while the signal names the one under the
    // pointer. The picture for several files is larger than that for one.
    EXPECT_EQ(drag(first, 40), QStringList({first, second}));
    EXPECT_EQ(lit, first);
    EXPECT_EQ(picture, QSize(48, 48));
}

TEST_F(AssetTree, RenamesInPlace) {
    const QString folder = W::getMeasurementPath(CMYK);
    // The first name in files has to be what a.mxf has become, as the checks below use constFirst.
    // So a typed name must sort before other.mxf.
    const struct {
        const char* typed;
        QStringList files;
        const char* message;
    } cases[] = {
        {"b", {"b.mxf", "b.txt", "other.mxf"}, ""},
        {"Papermxf", {"Papermxf.mxf", "Papermxf.txt", "other.mxf"}, ""},
        {"b.MXF", {"b.MXF", "b.txt", "other.mxf"}, ""},
        {"", {"a.mxf", "a.txt", "other.mxf"}, ""},
        {"Job 28.12.2026", {"Job 28.12.2026.mxf", "Job 28.12.2026.txt", "other.mxf"}, ""},
        {"a", {"a.mxf", "a.txt", "other.mxf"}, ""},
        {"other", {"a.mxf", "a.txt", "other.mxf"}, "other.mxf already exists."},
        {"../b", {"a.mxf", "a.txt", "other.mxf"}, "A file name can't have a slash (/)."},
    };
    for (const auto& [typed, files, message] : cases) {
        // Each case starts afresh. The path is asked for again below instead of using folder,
        // because that folder has just been removed and QFile creates none.
        clearSavedFiles();
        for (const char* const name : {"a.mxf", "a.txt", "other.mxf"})
            make(W::getMeasurementPath(CMYK) + name);
        open(WorkflowType_PrinterProfilePro);
        QString shown;
        // Answers message boxes for as long as it lives. If no box appears, shown stays empty,
        // which is what the cases with an empty message expect.
        const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
            shown = box.text();
            return QMessageBox::Ok;
        });
        click("a.mxf");
        typeName(typed);
        EXPECT_EQ(filesIn(folder), files) << typed;
        EXPECT_EQ(shown, message) << typed;
        // The selection has to follow the file to its new name, and after a refused one stay on
        // the old.
        EXPECT_EQ(tree.selectedPaths(), QStringList(folder + files.constFirst())) << typed;
        EXPECT_EQ(row(folder + files.constFirst()).data(), files.constFirst()) << typed;
    }
}

TEST_F(AssetTree, StaysWhereTheUserLooks) {
    // Numbers of three digits each sort by name as they do by value, so 250 lies well below the
    // first screenful.
    for (int i = 100; i < 300; ++i)
        make(W::getDisplayProfileOptionsPath() + QStringLiteral("%1.dpxf").arg(i));
    open(WorkflowType_DisplayProfile);
    click("250.dpxf");
    const int position = tree.verticalScrollBar()->value();
    // Makes sure that the tree has really scrolled. Otherwise the comparison below could hold with
    // both positions at zero.
    EXPECT_GT(position, 50);
    // A new file of another kind, so the second listing differs from the first and isn't a mere
    // repetition.
    make(W::getDisplayProfileSettingsPath() + "new.dpsf");
    open(WorkflowType_DisplayProfile);
    // Views put off part of their layout and scrolling to the event loop, so the position is final
    // only after this.
    QCoreApplication::processEvents();
    EXPECT_EQ(tree.verticalScrollBar()->value(), position);
    EXPECT_EQ(tree.selectedPaths(), QStringList(W::getDisplayProfileOptionsPath() + "250.dpxf"));
}

// Initialised before main runs, so the simulated monitor is in place before the first test starts.
const auto* const display = SimulatedInstruments::install("[Monitor]\n");

TEST_F(AssetTree, LeavesADisplayItsRenamedProfile) {
    ProfilesDirectory* const profiles = ProfilesDirectory::getInstance();
    const QString path = W::getUserProfilePath() + "Mine.icc";
    const ProfileFolder folder;
    ASSERT_TRUE(QFile::copy(folder.save("Mine.icc", {cmsSigDisplayClass, cmsSigRgbData}), path));
    QString error;
    // Without an active profile on display 0 the rest would prove nothing, so a failure ends the
    // test here.
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(path, 0, error)) << qPrintable(error);
    open(WorkflowType_DisplayProfile);
    click("Mine.icc");
    typeName("Office");
    // The display has to go on using the profile under its new name and not keep pointing to a
    // file that is gone. Only the name is compared, not the folder.
    EXPECT_EQ(QFileInfo(profiles->getCurrentProfilePath(0)).fileName(), "Office.icc");
}

// Files of one name get their folder in brackets. Once Right/Photo.icc is called Office.icc,
// nothing is left to confuse and both names stand alone. The renamed file has to stay in its own
// folder.
TEST_F(AssetTree, TellsFilesOfOneNameApart) {
    const ProfileFolder made;
    const QString profiles = W::getUserProfilePath();
    for (const char* const place : {"Left/", "Right/"}) {
        ASSERT_TRUE(QDir(profiles).mkpath(place));
        ASSERT_TRUE(
            QFile::copy(made.save("Photo.icc", {cmsSigDisplayClass, cmsSigRgbData}), profiles + place + "Photo.icc"));
    }
    open(WorkflowType_DisplayProfile);
    EXPECT_THAT(rows(), IsSupersetOf({"  Photo.icc (Left)", "  Photo.icc (Right)"}));
    click("Photo.icc (Right)");
    typeName("Office");
    EXPECT_THAT(rows(), IsSupersetOf({"  Photo.icc", "  Office.icc"}));
    EXPECT_TRUE(QFile::exists(profiles + "Right/Office.icc"));
    // Removed here, so that no later test finds these profiles in its list.
    for (const char* const place : {"Left", "Right"})
        QDir(profiles + place).removeRecursively();
}

// Shows how an open editor ends: a new listing or Escape drops the typed name, while a click on
// another file takes it.
TEST_F(AssetTree, EndsRenamingWhenSomethingElseHappens) {
    const QString folder = W::getDisplayProfileOptionsPath();
    make(folder + "a.dpxf");
    make(folder + "b.dpxf");
    open(WorkflowType_DisplayProfile);
    click("a.dpxf");
    typeName("c", false);
    emit assets.sgRebuildAssetView(WorkflowType_DisplayProfile);
    click("b.dpxf");
    // The name "c" was typed but never confirmed, so neither file may have changed.
    EXPECT_EQ(filesIn(folder), QStringList({"a.dpxf", "b.dpxf"}));

    click("a.dpxf");
    typeName("c", false);
    QTest::keyClick(tree.indexWidget(tree.currentIndex()), Qt::Key_Escape);
    click("b.dpxf");
    EXPECT_EQ(filesIn(folder), QStringList({"a.dpxf", "b.dpxf"}));
    EXPECT_EQ(row(folder + "a.dpxf").data(), "a.dpxf");

    click("a.dpxf");
    typeName("c", false);
    click("b.dpxf"); // confirms
    EXPECT_EQ(filesIn(folder), QStringList({"b.dpxf", "c.dpxf"}));
    // The rename has the files listed anew, yet the selection must be on the file that was clicked
    // and not on the renamed one.
    EXPECT_EQ(tree.selectedPaths(), QStringList(folder + "b.dpxf"));
    EXPECT_EQ(rows().mid(1, 3), QStringList({"Display Settings", "  b.dpxf", "  c.dpxf"}));
}

TEST_F(AssetTree, SavesAFileUnderANewName) {
    const QString path = make(W::getDisplayProfileOptionsPath() + "a.dpxf");
    // The free name is the taken one with a second suffix, b.dpxf.dpxf, and has to be used just as
    // it was entered.
    const QString taken = make(W::getDisplayProfileOptionsPath() + "b.dpxf"), free = taken + ".dpxf";
    open(WorkflowType_DisplayProfile);
    click(path);
    QString shown;
    const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
        shown = box.text();
        return QMessageBox::Ok;
    });
    for (const QString& chosen : {taken, free}) {
        // The dialog blocks inside onSaveAsFile, so what the user does in it has to be queued
        // before the call.
        QTimer::singleShot(0, &tree, [&chosen] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            // Otherwise the dialog itself would ask about the existing file, and its answer would
            // come before the tree's own refusal.
            dialog->setOption(QFileDialog::DontConfirmOverwrite);
            dialog->selectFile(chosen);
            // QFileDialog makes accept protected, while it is public in QDialog. The call is
            // virtual and still reaches the file dialog.
            static_cast<QDialog*>(dialog)->accept();
        });
        tree.onSaveAsFile();
    }
    // Only the taken name may bring up a message. The free one has to be saved and listed beside
    // the file already there.
    EXPECT_EQ(shown, "Unable to save a.dpxf");
    EXPECT_EQ(rows().mid(1, 3), QStringList({"Display Settings", "  b.dpxf", "  b.dpxf.dpxf"}));
}

// Two files of one name in different folders of the same workflow: only the picked one may go.
// Further down, a report of the same name also lies in the current directory and must stay
// untouched.
TEST_F(AssetTree, DeletesTheFileThatWasMeant) {
    const QString reference = make(W::getReferenceMeasurementPath(CMYK) + "same.mxf");
    const QString measurement = make(W::getQAMeasurementPath(CMYK) + "same.mxf");
    make(W::getQAReportPath(CMYK) + "Report.html");
    const QTemporaryDir elsewhere;
    const QString startedIn = QDir::currentPath();
    QDir::setCurrent(elsewhere.path());
    make("Report.html");

    QStringList asked;
    // Captured by reference, so the reply can change from No to Yes between two key presses.
    auto answer = QMessageBox::No;
    const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
        asked << box.text();
        EXPECT_EQ(box.defaultButton(), box.button(QMessageBox::No)) << "Enter deletes nothing";
        return answer;
    });
    open(WorkflowType_PrinterQA);
    click(reference);
    QTest::keyClick(&tree, Qt::Key_Delete);
    EXPECT_TRUE(QFile::exists(reference));
    answer = QMessageBox::Yes;
    QTest::keyClick(&tree, Qt::Key_Backspace);
    EXPECT_FALSE(QFile::exists(reference));
    EXPECT_TRUE(QFile::exists(measurement));
    // The remaining row is the measurement of the same name.
    EXPECT_EQ(rows().filter("same.mxf").size(), 1);
    EXPECT_EQ(asked, QStringList({"Do you really want to delete same.mxf?", "Do you really want to delete same.mxf?"}));

    // Reports are only listed: the name alone would mean the folder that the program was started in.
    asked.clear();
    click("Report.html");
    tree.onDeleteFile();
    EXPECT_EQ(asked, QStringList());
    tree.onRenameFile();
    EXPECT_EQ(asked, QStringList("Unable to save Report.html"));
    EXPECT_TRUE(QFile::exists("Report.html"));
    // Set back before the temporary folder is removed at the end of the test, as some systems
    // don't delete a directory in use.
    QDir::setCurrent(startedIn);
}
