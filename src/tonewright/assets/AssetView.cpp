/*
 * Shows the current workflow's categories as rows of the tree, with their files beneath, and
 * remembers which are unfolded. When the tree reports changed files, the assets model emits
 * sgRebuildAssetView, and onRebuildAssetView() makes all rows anew, restores the unfolded ones
 * from the settings and announces the new list. In the other direction onNodeExpanded() stores
 * each folding by the category's step.
 */
#include "assets/AssetView.h"

#include "assets/AssetCategory.h"
#include "assets/AssetsModel.h"
#include "assets/CorvaneStandardItem.h"
#include "foundation/ChromaforgeSettings.h"
#include "workflow/StepFiles.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkflowModel.h"

#include <QSignalBlocker>
#include <algorithm>

namespace {

constexpr int FirstCategory = 1; // below the empty line

// Simple workflows always show what they are about.
bool isAlwaysUnfolded(eWorkflowType type) {
    return type == WorkflowType_MeasureChart || type == WorkflowType_MeasureReferenceChart ||
           type == WorkflowType_PatchSetEditor;
}

CorvaneStandardItem* makeRow(const AssetCategory& category, eWorkflowType type) {
    auto* const row = new CorvaneStandardItem(category.text, false);
    const QStringList paths = category.files();
    const StringsFactory& texts = *StringsFactory::getInstance();
    // value(0) gives an empty path when the category has no files, where at(0) would fail.
    const bool areWorkflows = WorkflowFiles::areOf(type, paths.value(0));
    const QString hint = !category.hint.isEmpty() ? category.hint
                         : areWorkflows           ? texts.dragToLoadWorkflowHint
                                                  : texts.dragToLoadDataHint;
    row->appendRows(CorvaneStandardItem::rowsOf(paths, QIcon(category.picture), hint));
    return row;
}

} // namespace

AssetView::AssetView(QWidget* parent)
    : AssetView(parent, new AssetTreeView) {}

AssetView::AssetView(QWidget* parent, AssetTreeView* treeView)
    : BaseAssetView(parent, treeView)
    , _assetTreeView(treeView) {
    connect(treeView, &QTreeView::expanded, this, &AssetView::onNodeExpanded);
    // One slot is enough for both signals, since it asks the tree for the row's new state.
    connect(treeView, &QTreeView::collapsed, this, &AssetView::onNodeExpanded);
}

void AssetView::setAssetsModel(AssetsModel* assets) {
    connect(treeView(), &AssetTreeView::sgFilesChanged, assets,
            [assets] { emit assets->sgRebuildAssetView(WorkflowModel::getWorkflowType()); });
    connect(assets, &AssetsModel::sgRebuildAssetView, this, &AssetView::onRebuildAssetView);
}

void AssetView::onRebuildAssetView(eWorkflowType type) {
    const auto categories = AssetCategory::of(type);
    // Without categories the rows stay as they are and lose only their fold marks.
    treeView()->setRootIsDecorated(categories.has_value());
    if (!categories)
        return;
    QList<CorvaneStandardItem*> rows;
    for (const AssetCategory& category : *categories)
        rows.append(makeRow(category, type));
    // Stores the new type and compares the old one. The tree goes to the top only when the
    // workflow changes, not when a file was renamed or deleted.
    if (std::exchange(_shownType, type) != type)
        treeView()->scrollToTop();
    showRows(rows, [&] { unfold(type, getExpandedAssetNodes()); });
    emit sgFilesListed();
}

// --- What is unfolded

QList<eWorkflowStep> AssetView::getExpandedAssetNodes() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    QList<eWorkflowStep> steps;
    if (type == WorkflowType_Unknown)
        return steps;
    for (const AssetCategory& category : AssetCategory::of(type).value_or(QList<AssetCategory>()))
        if (category.step != WorkflowStep_Unknown &&
            (isAlwaysUnfolded(type) || ChromaforgeSettings::getInstance()->isNodeExpanded(category.step)))
            steps.append(category.step);
    return steps;
}

void AssetView::showSteps(eWorkflowType type, const QList<eWorkflowStep>& steps) {
    {
        // Otherwise each collapsed() would reach onNodeExpanded() and overwrite the remembered
        // state. The block ends before unfold(), so what is unfolded there is noticed.
        const QSignalBlocker blocker(treeView()); // it isn't the user who folds them up
        treeView()->collapseAll();
    }
    unfold(type, steps);
}

void AssetView::unfold(eWorkflowType type, const QList<eWorkflowStep>& steps) {
    const QList<AssetCategory> categories = AssetCategory::of(type).value_or(QList<AssetCategory>());
    for (const eWorkflowStep step : steps) {
        const auto found = std::find_if(categories.begin(), categories.end(),
                                        [step](const AssetCategory& category) { return category.step == step; });
        // The third category has position 2 and thus row 3. A step without a category falls back
        // to position 0, the first category.
        const int row = found == categories.end() ? 0 : int(found - categories.begin());
        treeView()->expand(treeView()->model()->index(FirstCategory + row, 0));
    }
}

void AssetView::onNodeExpanded(const QModelIndex& row) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    // These workflows unfold their rows at every rebuild, whatever the settings say, so there is
    // nothing to remember.
    if (type == WorkflowType_Unknown || isAlwaysUnfolded(type))
        return;
    const QString text = row.data().toString();
    // The row knows only its text, so the category is found by that.
    for (const AssetCategory& category : AssetCategory::of(type).value_or(QList<AssetCategory>()))
        if (category.text == text && category.step != WorkflowStep_Unknown)
            ChromaforgeSettings::getInstance()->setNodeExpanded(category.step, treeView()->isExpanded(row));
}
