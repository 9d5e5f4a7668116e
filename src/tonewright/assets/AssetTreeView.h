#pragma once

#include "assets/BaseAssetTreeView.h"

// The files that the current workflow can use. A menu and the Alt key hand them to the steps that take them; the tree
// itself opens none.
class AssetTreeView : public BaseAssetTreeView {
    Q_OBJECT

public:
    explicit AssetTreeView(QWidget* parent = nullptr);

signals:
    void sgFilesChosen(eWorkflowStep step, const QStringList& paths);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
};
