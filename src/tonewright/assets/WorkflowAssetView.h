#pragma once

#include "assets/BaseAssetView.h"
#include "assets/WorkflowAssetTreeView.h"

// All saved workflows, in a folder for each section that the edition offers.
class WorkflowAssetView : public BaseAssetView {
    Q_OBJECT

public:
    explicit WorkflowAssetView(QWidget* parent = nullptr);

    WorkflowAssetTreeView* treeView() const { return _workflowTreeView; }
    void setAssetsModel(AssetsModel* assets) override;

public slots:
    void onRebuildWorkflowSelector(bool show);

private:
    WorkflowAssetView(QWidget* parent, WorkflowAssetTreeView* treeView);
    void onWorkFlowSelected(const QModelIndex& row);

    WorkflowAssetTreeView* const _workflowTreeView;
};
