#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QPersistentModelIndex>
#include <QTreeView>

class QAction;
class QMenu;

// A tree of saved files. They can be dragged to a step of the workflow, renamed in place, deleted and shown in the
// desktop's file manager. What is highlighted is what all this acts on; of measurements that may be several.
class BaseAssetTreeView : public QTreeView {
    Q_OBJECT

public:
    static QString pathOf(const QModelIndex& row); // empty for headings
    QStringList selectedPaths() const;

public slots:
    void onUpdateFileName(); // ends the renaming in place
    void onShowInFinder();
    void onDeleteFile();
    void onRenameFile();
    void onSaveAsFile();

signals:
    void sgAssetDragged(const QString& path);
    void sgAssetReleased();
    void sgAnimateUpdate(eWorkflowStep step); // the step gets new data
    void sgFilesChanged();                    // on the disk

protected:
    BaseAssetTreeView(const QString& name, QWidget* parent);

    void addFileActions(QMenu& menu) const;

    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index, const QEvent* event) const override;

private:
    void drag(const QModelIndex& row);
    QString rename(const QString& path, QString name);
    void warn(const QString& text, const QString& path); // %1 stands for the file's name

    QAction* const _deleteAction;
    QAction* const _renameAction;
    QAction* const _showInFinderAction;
    QPersistentModelIndex _renameIndex; // valid while a name is edited
    QPoint _dragStartPosition;
};
