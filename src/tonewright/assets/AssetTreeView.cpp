/*
 * Offers the selected files to the steps of the current workflow, by menu or by Alt and a key.
 * Both ways look up the uses and end in sgFilesChosen; nothing is loaded here.
 */
#include "assets/AssetTreeView.h"

#include "workflow/StepFiles.h"
#include "workflow/WorkflowModel.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <algorithm>

namespace {

// The first path alone decides, and the list mustn't be empty; both callers check that before.
QList<StepFiles> usesOf(const QStringList& paths) {
    return StepFiles::uses(WorkflowModel::getWorkflowType(), paths.constFirst());
}

} // namespace

AssetTreeView::AssetTreeView(QWidget* parent)
    : BaseAssetTreeView("assetTreeView", parent) {}

void AssetTreeView::contextMenuEvent(QContextMenuEvent* event) {
    const QStringList paths = selectedPaths();
    if (paths.isEmpty())
        return;
    const QList<StepFiles> uses = usesOf(paths);
    // Several files get the uses meant for several, if there are any; otherwise the menu shows the
    // uses for one.
    const bool areTogether = paths.size() > 1 && std::ranges::any_of(uses, &StepFiles::isForSeveral);
    QMenu menu(this);
    for (const StepFiles& use : uses)
        if (use.text && use.isForSeveral == areTogether)
            menu.addAction(tr(use.text), Qt::ALT | use.key, this,
                           [this, step = use.step, paths] { emit sgFilesChosen(step, paths); });
    addFileActions(menu);
    menu.exec(event->globalPos());
}

// A key that is held down repeats its release, too.
void AssetTreeView::keyReleaseEvent(QKeyEvent* event) {
    const QStringList paths = selectedPaths();
    const bool isKnown = event->key() > 0; // some uses have no key
    if (event->modifiers() == Qt::AltModifier && isKnown && !event->isAutoRepeat() && !paths.isEmpty()) {
        const QList<StepFiles> uses = usesOf(paths);
        const auto use = std::ranges::find(uses, event->key(), &StepFiles::key);
        if (use != uses.end())
            emit sgFilesChosen(use->step, paths);
    }
    QWidget::keyReleaseEvent(event);
}
