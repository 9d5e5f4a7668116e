/*
 * Adds to the common asset tree the means to load the selected workflow, by menu, key or slot,
 * with one signal that carries the path.
 */
#pragma once

#include "assets/BaseAssetTreeView.h"

// The saved workflows. A click opens one.
class WorkflowAssetTreeView : public BaseAssetTreeView {
    Q_OBJECT

public:
    explicit WorkflowAssetTreeView(QWidget* parent = nullptr);

public slots:
    void onLoadWorkflow();

signals:
    void sgLoadWorkFlow(const QString& path);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QAction* const _loadWorkflowAction;
};
