#include "assets/CorvaneStandardItem.h"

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
