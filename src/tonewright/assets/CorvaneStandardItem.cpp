#include "assets/CorvaneStandardItem.h"

#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>

CorvaneStandardItem::CorvaneStandardItem(const QString& heading, bool selectable)
    : QStandardItem(heading) {
    setEnabled(!heading.isEmpty()); // or nobody could open it by keyboard
    setSelectable(selectable);
    setEditable(false);
}

CorvaneStandardItem::CorvaneStandardItem(const QIcon& icon, const QString& path, const QString& hint)
    : QStandardItem(icon, QFileInfo(path).fileName()) {
    setEditable(false);
    setToolTip(hint.arg(text()));
    if (path.contains('/')) // a bare name would mean the folder that the program was started in
        setData(path, PathRole);
}

QList<QStandardItem*> CorvaneStandardItem::rowsOf(const QStringList& paths, const QIcon& icon, const QString& hint) {
    const QStringList labels = WorkspaceUtilities::distinctNames(paths);
    QList<QStandardItem*> rows;
    for (int i = 0; i < paths.size(); ++i) {
        rows += new CorvaneStandardItem(icon, paths[i], hint);
        if (labels[i] != rows.last()->text())
            rows.last()->setData(labels[i], LabelRole);
    }
    return rows;
}

// The name alone is what is edited.
QVariant CorvaneStandardItem::data(int role) const {
    const QVariant label = role == Qt::DisplayRole ? QStandardItem::data(LabelRole) : QVariant();
    return label.isValid() ? label : QStandardItem::data(role);
}
