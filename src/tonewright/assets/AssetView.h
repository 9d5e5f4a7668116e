#pragma once

#include "assets/AssetTreeView.h"
#include "assets/BaseAssetView.h"

// The files that the current workflow can use, by kind. Which kinds are unfolded is remembered for each workflow.
class AssetView : public BaseAssetView {
    Q_OBJECT

public:
    explicit AssetView(QWidget* parent = nullptr);

    AssetTreeView* treeView() const { return _assetTreeView; }
    void setAssetsModel(AssetsModel* assets) override;

signals:
    void sgFilesListed(); // anew: some may have come, gone or changed

public slots:
    void onRebuildAssetView(eWorkflowType type);
    // Unfolds the kinds of files of these steps, and no others.
    void onRefreshAssetView(eWorkflowType type, eWorkflowStep step) { showSteps(type, {step}); }
    void showSteps(eWorkflowType type, const QList<eWorkflowStep>& steps);

private:
    AssetView(QWidget* parent, AssetTreeView* treeView);
    void unfold(eWorkflowType type, const QList<eWorkflowStep>& steps);
    void onNodeExpanded(const QModelIndex& row); // or folded up
    static QList<eWorkflowStep> getExpandedAssetNodes();

    AssetTreeView* const _assetTreeView;
    eWorkflowType _shownType = WorkflowType_Unknown;
};
