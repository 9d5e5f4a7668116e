/*
 * Builds the tree of saved workflows from a table of sections, each with its colour spaces and
 * folders. For every rebuild, makeSection() creates the headings, and addWorkflows() lists the
 * files on the disk and marks each row with its workflow type. WorkflowAssetTreeView reads that
 * mark when a row is pressed. The finished rows go to showRows() of the base class, together with
 * a callback that restores which headings were folded.
 */
#include "assets/WorkflowAssetView.h"

#include "assets/AssetsModel.h"
#include "assets/CorvaneStandardItem.h"
#include "foundation/Customization.h"
#include "widgets/FileLists.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>

namespace {

using W = WorkspaceUtilities;

constexpr char folderPicture[] = ":/z5g2style/LandingPage/Workflow-Folder-icon-16x16.png";
constexpr char displayPicture[] = ":/z5g2style/LandingPage/Display-icon-16x16.png";
constexpr char projectorPicture[] = ":/z5g2style/LandingPage/Projector-icon-16x16.png";
constexpr char printerPicture[] = ":/z5g2style/LandingPage/Printer-icon-16x16.png";

// The type picks the directory to search and is also stored on each row; the extension picks the
// files in it.
struct Folder {
    eWorkflowType type;
    const char* extension;
    const char* text = nullptr; // none: the files stand in the section itself
};

// The texts are only marked for translation here, as no translator is installed yet when these
// constants are initialised. makeFolder() translates them, in the same context.
const Folder profiling{WorkflowType_PrinterProfilePro, ".pwxf", QT_TRANSLATE_NOOP("WorkflowAssetView", "Profiling")};
const Folder linearization{WorkflowType_PrinterProfileLinearization, ".pwxf",
                           QT_TRANSLATE_NOOP("WorkflowAssetView", "CMYK Linearization")};
const Folder obc{WorkflowType_PrinterProfileOBC, ".pwxf", QT_TRANSLATE_NOOP("WorkflowAssetView", "OBC")};
const Folder optimization{WorkflowType_PrinterProfileOptimization, ".pwxf",
                          QT_TRANSLATE_NOOP("WorkflowAssetView", "Optimization")};
const Folder measureChart{WorkflowType_MeasureChart, ".cwxf", QT_TRANSLATE_NOOP("WorkflowAssetView", "Measure Chart")};
const Folder measureReference{WorkflowType_MeasureReferenceChart, ".rwxf",
                              QT_TRANSLATE_NOOP("WorkflowAssetView", "Measure Reference")};

struct Section {
    bool (Customization::*isOffered)();
    const char* text;
    const char* picture;
    QList<TestChartColorSpace> spaces; // whose files are listed, one after the other
    QList<Folder> folders;
};
// The rows appear in this order. The shared folders are copied into the table, so they have to be
// defined above it.
const Section sections[] = {
    {&Customization::showDisplaySection,
     QT_TRANSLATE_NOOP("WorkflowAssetView", "Display profiling"),
     displayPicture,
     {TestChartColorSpace_Unset},
     {{WorkflowType_DisplayProfile, ".dwxf"}}},
    {&Customization::showProjectorSection,
     QT_TRANSLATE_NOOP("WorkflowAssetView", "Projector profiling"),
     projectorPicture,
     {TestChartColorSpace_Unset},
     {{WorkflowType_ProjectorProfile, ".pjxf"}}},
    {&Customization::showRGBPrinterSection,
     QT_TRANSLATE_NOOP("WorkflowAssetView", "RGB printer"),
     printerPicture,
     {TestChartColorSpace_RGB},
     {profiling, obc, optimization, measureChart, measureReference}},
    {&Customization::showCMYKNPrinterSection,
     QT_TRANSLATE_NOOP("WorkflowAssetView", "CMYK+(n) printer"),
     printerPicture,
     {TestChartColorSpace_CMYK, TestChartColorSpace_CMYKPlus1, TestChartColorSpace_CMYKPlus2,
      TestChartColorSpace_CMYKPlus3, TestChartColorSpace_CMYKPlus4},
     {profiling, linearization, obc, optimization, measureChart, measureReference}},
    {&Customization::showPrinterQASection,
     QT_TRANSLATE_NOOP("WorkflowAssetView", "Printer Quality"),
     printerPicture,
     {TestChartColorSpace_CMYK},
     {{WorkflowType_PrinterQA, ".pwxf"}}},
    {&Customization::showDeviceLinkSection,
     QT_TRANSLATE_NOOP("WorkflowAssetView", "Device Link"),
     printerPicture,
     {TestChartColorSpace_Unset},
     {{WorkflowType_DeviceLinkProfile, ".lwxf"}}},
};

// Display, projector and device link workflows don't depend on the colour space. Their sections
// still list one, Unset, so that the loop in addWorkflows() runs once. The file's name is put
// right behind the result, which therefore has to end with a slash.
QString pathOf(eWorkflowType type, TestChartColorSpace space) {
    switch (type) {
    case WorkflowType_DisplayProfile:
        return W::getDisplayWorkflowPath();
    case WorkflowType_ProjectorProfile:
        return W::getProjectorWorkflowPath();
    case WorkflowType_MeasureChart:
        return W::getMeasureChartWorkflowPath(space);
    case WorkflowType_MeasureReferenceChart:
        return W::getMeasureReferenceWorkflowPath(space);
    case WorkflowType_DeviceLinkProfile:
        return W::getDeviceLinkProfileWorkflowPath();
    default:
        return W::getPrinterWorkflowPath(type, space);
    }
}

CorvaneStandardItem* makeFolder(const char* text) {
    auto* const row = new CorvaneStandardItem(WorkflowAssetView::tr(text), true);
    row->setIcon(QIcon(folderPicture));
    return row;
}

void addWorkflows(QStandardItem& parent, const Folder& folder, const Section& section) {
    const QIcon icon(section.picture);
    const QString hint = StringsFactory::getInstance()->clickToLoadWorkflowHint;
    QStringList paths;
    for (const TestChartColorSpace space : section.spaces) {
        const QString path = pathOf(folder.type, space);
        for (const QString& name : AssetsModel::getNames(path, folder.extension))
            paths += path + name;
    }
    // The rows are made only after the files of all spaces are gathered. Thus a "Matte.pwxf" for
    // CMYK and another for CMYK plus one colour are compared with each other and get labels that
    // differ.
    for (QStandardItem* const row : CorvaneStandardItem::rowsOf(paths, icon, hint)) {
        row->setData(folder.type, CorvaneStandardItem::WorkflowRole);
        parent.appendRow(row);
    }
}

// Two sections have folders of the same names.
QString nameOf(const QModelIndex& heading) {
    // "Profiling" becomes "RGB printer/Profiling" or "CMYK+(n) printer/Profiling". A section has
    // no parent, so its name starts with the slash: "/RGB printer".
    return heading.parent().data().toString() + '/' + heading.data().toString();
}

CorvaneStandardItem* makeSection(const Section& section) {
    CorvaneStandardItem* const row = makeFolder(section.text);
    for (const Folder& folder : section.folders) {
        QStandardItem* parent = row;
        // A folder is added even if no files turn up for it. Without a text, the files go straight
        // below the section.
        if (folder.text)
            row->appendRow(parent = makeFolder(folder.text));
        addWorkflows(*parent, folder, section);
    }
    return row;
}

} // namespace

// The tree is made before the base class is constructed, since both the base and this class need
// the pointer. The base gives it a parent, which then owns it.
WorkflowAssetView::WorkflowAssetView(QWidget* parent)
    : WorkflowAssetView(parent, new WorkflowAssetTreeView) {}

WorkflowAssetView::WorkflowAssetView(QWidget* parent, WorkflowAssetTreeView* treeView)
    : BaseAssetView(parent, treeView)
    , _workflowTreeView(treeView) {
    // This has to be pressed, not clicked: onWorkFlowSelected() asks which button is down, and
    // after the release none would be.
    connect(treeView, &QTreeView::pressed, this, &WorkflowAssetView::onWorkFlowSelected);
}

void WorkflowAssetView::setAssetsModel(AssetsModel* assets) {
    // A change made in the tree is announced through the model's signal, so that it reaches
    // whoever listens there. The model is also the context of the connection, which ends when the
    // model is destroyed.
    connect(treeView(), &WorkflowAssetTreeView::sgFilesChanged, assets,
            [assets] { emit assets->sgRebuildWorkflowSelector(true); });
    keepFileListsFilled(*treeView(), [this] { onRebuildWorkflowSelector(false); });
    onRebuildWorkflowSelector(false);
}

void WorkflowAssetView::onRebuildWorkflowSelector(bool) {
    QList<CorvaneStandardItem*> rows;
    for (const Section& section : sections) {
        if (!(Customization::instance()->*section.isOffered)())
            continue;
        if (&section != sections)
            rows.append(new CorvaneStandardItem(QString(), false)); // an empty line between sections
        rows.append(makeSection(section));
    }
    // An invalid value matches the rows that have no path, and -1 asks for all of them. It is
    // called twice: for the old rows before showRows(), and for the new ones within it.
    const auto headings = [this] {
        const QAbstractItemModel& model = *treeView()->model();
        return model.match(model.index(0, 0), CorvaneStandardItem::PathRole, {}, -1, Qt::MatchRecursive);
    };
    // Names are kept because the indexes don't survive the rebuild. Rows without children, such as
    // empty lines and empty folders, are left out, so a folder that gets its first file is shown
    // open.
    QStringList folded;
    for (const QModelIndex& heading : headings())
        if (heading.model()->hasChildren(heading) && !treeView()->isExpanded(heading))
            folded += nameOf(heading);
    // With no section on offer, showRows() returns before it calls this.
    showRows(rows, [&] {
        treeView()->expandAll();
        for (const QModelIndex& heading : headings())
            if (folded.contains(nameOf(heading)))
                treeView()->collapse(heading);
    });
}

void WorkflowAssetView::onWorkFlowSelected(const QModelIndex&) {
    if (QApplication::mouseButtons() == Qt::LeftButton) // the right one opens the menu
        treeView()->onLoadWorkflow();
}
