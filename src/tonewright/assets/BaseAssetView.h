#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QStandardItemModel>
#include <QWidget>
#include <functional>

class AssetsModel;
class BaseAssetTreeView;
class CorvaneStandardItem;

// A page of the left pane: a tree, and the rows that it shows.
class BaseAssetView : public QWidget {
    Q_OBJECT

public:
    virtual void setAssetsModel(AssetsModel* assets) = 0;
    void deselect();
    static QString pathOf(const QModelIndex& row); // the file's; empty for headings

signals:
    void sgAnimateUpdate(eWorkflowStep step);

protected:
    BaseAssetView(QWidget* parent, BaseAssetTreeView* treeView);

    // Shows these rows in place of the old ones, below an empty line. The user keeps sight of the same place, and what
    // was highlighted stays so if it is still there.
    void showRows(const QList<CorvaneStandardItem*>& rows, const std::function<void()>& unfold);

private:
    BaseAssetTreeView* const _treeView;
    QStandardItemModel _itemModel;
};
