/*
 * Turns a click, a menu entry or Alt+W on a saved workflow into signals that load it. All three
 * ways meet in onLoadWorkflow(), which takes the file from the selection, checks that it still
 * exists, announces the steps that get new data and then asks for the loading. The workflow's type
 * isn't read from the file but from the row, where whoever filled the tree has stored it.
 */
#include "assets/WorkflowAssetTreeView.h"

#include "assets/CorvaneStandardItem.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"

#include <QAction>
#include <QContextMenuEvent>
#include <QFileInfo>
#include <QMenu>
#include <QScrollBar>

namespace {

// Qt merges a widget's own style sheet with the application's, and properties not named here would
// still come from there. That is why the last rules name background, radius, margin and width once
// more.
constexpr char scrollBarStyle[] =
    "QScrollBar:vertical {background-image: url(:/scroll-background-vertical.png); width: 18px; padding-top: 20px; "
    "padding-bottom: 20px;} "
    "QScrollBar::handle:vertical {border-image: url(:/scroll-selector-vertical.png) 9 0 9 0; min-height: 20px; "
    "min-width: 18px; border-top: 9px transparent; border-bottom: 9px transparent; } "
    "QScrollBar::add-line:vertical {background-image: url(:/scroll-button-bottom.png); height: "
    "28px;subcontrol-position: bottom; subcontrol-origin: border;} "
    "QScrollBar::sub-line:vertical {background-image: url(:/scroll-button-top.png); height: 28px; "
    "subcontrol-position: top; subcontrol-origin: border;} "
    "QScrollBar::add-page:vertical {background: none;} QScrollBar::sub-page:vertical {background: none;}"
    // The application's other scroll bars are flat and have no arrows.
    "QScrollBar::handle:vertical {background-color: transparent; border-radius: 0px; margin: 0px;}"
    "QScrollBar::add-line:vertical, QScrollBar::sub-line:vertical {width: 18px;}";

// The steps that get new data with a workflow.
QList<eWorkflowStep> stepsOf(eWorkflowType type) {
    switch (type) {
    case WorkflowType_DisplayProfile:
        return {WorkflowStep_IccDisplayProfile};
    case WorkflowType_ProjectorProfile:
        return {WorkflowStep_IccProjectorProfile};
    case WorkflowType_PrinterQA:
        return {WorkflowStep_Measurement, WorkflowStep_PrinterQAReference};
    case WorkflowType_MeasureChart:
    case WorkflowType_MeasureReferenceChart:
        return {WorkflowStep_DefineChart};
    case WorkflowType_DeviceLinkProfile:
        return {WorkflowStep_SelectSourceProfile};
    default:
        return {WorkflowStep_IccProfile};
    }
}

} // namespace

WorkflowAssetTreeView::WorkflowAssetTreeView(QWidget* parent)
    : BaseAssetTreeView("workflowAssetTreeView", parent)
    , _loadWorkflowAction(new QAction(tr("Select as workflow"), this)) {
    _loadWorkflowAction->setShortcut(Qt::ALT | Qt::Key_W);
    connect(_loadWorkflowAction, &QAction::triggered, this, &WorkflowAssetTreeView::onLoadWorkflow);
    verticalScrollBar()->setStyleSheet(scrollBarStyle);
}

void WorkflowAssetTreeView::keyPressEvent(QKeyEvent* event) {
    // The modifiers must match exactly: Alt+Shift+W goes on to the base class.
    if (event->modifiers() == Qt::AltModifier && event->key() == Qt::Key_W)
        return _loadWorkflowAction->trigger();
    BaseAssetTreeView::keyPressEvent(event);
}

void WorkflowAssetTreeView::contextMenuEvent(QContextMenuEvent* event) {
    static const QStringList kinds{"pwxf", "dwxf", "pjxf"};
    const QStringList paths = selectedPaths();
    // Headings have no path, so they get no menu. The suffix is compared in lower case, and
    // "Proof.PWXF" counts as "pwxf".
    if (paths.isEmpty() || !kinds.contains(QFileInfo(paths.constFirst()).suffix().toLower()))
        return;
    QMenu menu(this);
    menu.addAction(_loadWorkflowAction);
    addFileActions(menu);
    menu.exec(event->globalPos());
}

void WorkflowAssetTreeView::onLoadWorkflow() {
    const QStringList paths = selectedPaths();
    if (paths.isEmpty())
        return;
    const QString& path = paths.constFirst();
    // The row may be older than the last change on the disk.
    if (!QFile::exists(path)) {
        const QString text = tr("Cannot load the selected workflow file: %1").arg(QFileInfo(path).fileName());
        MessageBox::information(this, Customization::instance()->productName(), text);
        return;
    }
    // The type is read before the first signal, because a slot may rebuild the rows. A printer QA
    // row, for example, announces the measurement, then the reference, and only then is its path
    // sent.
    const int type = selectedIndexes().constFirst().data(CorvaneStandardItem::WorkflowRole).toInt();
    for (const eWorkflowStep step : stepsOf(eWorkflowType(type)))
        emit sgAnimateUpdate(step);
    emit sgLoadWorkFlow(path);
}
