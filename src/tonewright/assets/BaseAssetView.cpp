/*
 * Fills a tree view from a model that this page owns, and carries the user's selection and scroll
 * position across each refill. showRows() notes both before it clears the model, adds the new
 * rows, then lets the caller unfold them through a callback and scrolls back at the end.
 */
#include "assets/BaseAssetView.h"

#include "assets/BaseAssetTreeView.h"
#include "assets/CorvaneStandardItem.h"

#include <QScrollBar>
#include <QSignalBlocker>

BaseAssetView::BaseAssetView(QWidget* parent, BaseAssetTreeView* treeView)
    : QWidget(parent)
    , _treeView(treeView) {
    setObjectName("_assetView");
    treeView->setParent(this); // until a layout takes it
    treeView->setModel(&_itemModel);
    connect(treeView->selectionModel(), &QItemSelectionModel::selectionChanged, treeView,
            &BaseAssetTreeView::onUpdateFileName);
}

void BaseAssetView::deselect() {
    _treeView->clearSelection();
}

QString BaseAssetView::pathOf(const QModelIndex& row) {
    return BaseAssetTreeView::pathOf(row);
}

void BaseAssetView::showRows(const QList<CorvaneStandardItem*>& rows, const std::function<void()>& unfold) {
    const QStringList selected = _treeView->selectedPaths();
    const int position = _treeView->verticalScrollBar()->value();
    _itemModel.clear();
    if (rows.isEmpty())
        return;
    _itemModel.appendRow(new CorvaneStandardItem(QString(), false));
    for (CorvaneStandardItem* const row : rows)
        _itemModel.appendRow(row);

    // The old indexes went with the cleared model, so rows are found again by path. One hit is
    // enough for each path.
    for (const QString& path : selected)
        for (const QModelIndex& row : _itemModel.match(_itemModel.index(0, 0), CorvaneStandardItem::PathRole, path, 1,
                                                       Qt::MatchExactly | Qt::MatchRecursive))
            _treeView->selectionModel()->select(row, QItemSelectionModel::Select);
    const QSignalBlocker blocker(_treeView); // it isn't the user who unfolds
    _treeView->setAnimated(false);
    unfold();
    _treeView->setAnimated(true);
    // The view lays out its rows lazily. Without this call the scroll bar would still have its
    // former range and could cut the position short.
    _treeView->doItemsLayout();
    _treeView->verticalScrollBar()->setValue(position);
}
