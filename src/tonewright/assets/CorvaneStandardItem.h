#pragma once

#include <QStandardItem>

// A row of an asset tree: a heading, or a file that knows where it lies. Two files of one name stay apart by that.
class CorvaneStandardItem : public QStandardItem {
public:
    static constexpr int PathRole = Qt::UserRole + 1;
    static constexpr int LabelRole = Qt::UserRole + 2;    // shown in place of the name, which others have, too
    static constexpr int WorkflowRole = Qt::UserRole + 3; // of saved workflows, an eWorkflowType

    CorvaneStandardItem(const QString& heading, bool selectable);
    // %1 in the hint stands for the file's name.
    CorvaneStandardItem(const QIcon& icon, const QString& path, const QString& hint);
    // A row for each, which the user can tell from the others.
    static QList<QStandardItem*> rowsOf(const QStringList& paths, const QIcon& icon, const QString& hint);

    QVariant data(int role) const override;
};
