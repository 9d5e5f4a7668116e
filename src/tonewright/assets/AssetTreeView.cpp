#include "assets/AssetTreeView.h"

#include "assets/AssetAction.h"
#include "assets/AssetKind.h"
#include "workflow/WorkflowModel.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <algorithm>

AssetTreeView::AssetTreeView(QWidget* parent)
    : BaseAssetTreeView("assetTreeView", parent) {}

void AssetTreeView::contextMenuEvent(QContextMenuEvent* event) {
    const auto actions = AssetAction::offered(WorkflowModel::getWorkflowType(), selectedPaths());
    if (!actions)
        return;
    QMenu menu(this);
    for (const AssetAction* const action : *actions)
        menu.addAction(tr(action->text), Qt::ALT | action->key, this, [this, action] { load(*action); });
    addFileActions(menu);
    menu.exec(event->globalPos());
}

// A key that is held down repeats its release, too.
void AssetTreeView::keyReleaseEvent(QKeyEvent* event) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (event->modifiers() == Qt::AltModifier && type != WorkflowType_Unknown && !event->isAutoRepeat())
        if (const AssetAction* const action = AssetAction::withKey(type, event->key()))
            load(*action);
    QWidget::keyReleaseEvent(event);
}

void AssetTreeView::load(const AssetAction& action) {
    const QStringList paths = selectedPaths();
    if (paths.isEmpty())
        return;
    const bool isOne = paths.size() == 1;
    const QString kind = AssetKind::suffixOf(paths.constFirst());
    const auto found = std::find_if(action.pages.begin(), action.pages.end(),
                                    [&kind](const AssetPage* candidate) { return candidate->kinds.contains(kind); });
    const bool isTaken = found != action.pages.end();
    const AssetPage& page = isTaken ? **found : *action.pages.constFirst();
    if (!isOne && page.several == AssetPage::None)
        return;

    const auto announce = [&] {
        for (const eWorkflowStep step : page.steps)
            emit sgAnimateUpdate(step);
    };
    if (isTaken && !page.announcesAlways)
        announce();
    if (!isOne && page.several == AssetPage::Together)
        emit sgLoadInMeasurementPage(paths);
    else if (isTaken)
        emit(this->*page.load)(paths.constFirst());
    if (page.announcesAlways)
        announce();
}
