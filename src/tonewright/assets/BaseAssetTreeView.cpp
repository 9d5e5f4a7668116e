/*
 * The behaviour that the asset trees share: selecting, dragging, renaming, moving and deleting
 * files. A row stands for a file if it has a path under PathRole; headings have none and drop out
 * of selectedPaths(). Renaming spans several events: onRenameFile() opens an editor and sets
 * _renameIndex, then Return leads to onUpdateFileName() or Escape to closeEditor(), and both clear
 * it. While it is valid, keyPressEvent() withholds all other keys from the tree. Changes to files
 * end in sgFilesChanged, on which the owner fills the tree anew.
 */
#include "assets/BaseAssetTreeView.h"

#include "assets/AssetKind.h"
#include "assets/CorvaneStandardItem.h"
#include "colour/ProfilesDirectory.h"
#include "desktop/Utilities.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "records/DisplayProfileUtil.h"
#include "vocabulary/DisplayInfo.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QAction>
#include <QApplication>
#include <QDrag>
#include <QKeyEvent>
#include <QMenu>
#include <QMimeData>
#include <QPainter>
#include <QUrl>

namespace {

// A display whose profile it is keeps it.
bool moveFile(const QString& path, const QString& newPath) {
    // The displays have to be found before the file moves, as afterwards the old path leads to no
    // file.
    QList<int> users;
    if (path.endsWith(".icc", Qt::CaseInsensitive) || path.endsWith(".icm", Qt::CaseInsensitive))
        for (const DisplayInfo& display : RefraxSDKWrapper::getInstance()->getDisplayList())
            if (QFileInfo(ProfilesDirectory::getInstance()->getCurrentProfilePath(display.displayId)) ==
                QFileInfo(path))
                users += display.displayId;
    // QFile::rename() doesn't overwrite: it fails when the new path is taken.
    if (!QFile::rename(path, newPath))
        return false;
    // The file has moved by now, so a display that doesn't accept the profile is only logged and
    // the move still counts as done.
    for (const int display : users)
        if (QString error; !DisplayProfileUtil::installAndActivateProfile(newPath, display, error))
            Logger::display().error(sourceLocation(), error);
    return true;
}

// A sheet with a badge that says how many there are.
QPixmap countedPicture(int count) {
    constexpr QPoint badgeCorner(12, 15);
    QPixmap picture = Pictures::load(QStringLiteral(":/DragIcons/MXF-Icon-48x48.png"));
    // The wider badge has room for two digits: 9 gets the narrow one, 10 the wide one.
    const QPixmap badge =
        Pictures::load(count < 10 ? ":/DragIcons/Drag-Badge-1-2-26x26.png" : ":/DragIcons/Drag-Badge-3-36x26.png");
    QPainter painter(&picture);
    painter.drawPixmap(badgeCorner, badge);
    QFont font = painter.font();
    font.setPixelSize(13);
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(QRect(badgeCorner, Pictures::size(badge)), Qt::AlignCenter, QString::number(count));
    return picture;
}

// Only the last extension is replaced: "a.b.mxf" with "txt" gives "a.b.txt".
QString withSuffix(const QFileInfo& file, const QString& suffix) {
    return file.path() + '/' + file.completeBaseName() + '.' + suffix;
}

} // namespace

BaseAssetTreeView::BaseAssetTreeView(const QString& name, QWidget* parent)
    : QTreeView(parent)
    , _deleteAction(new QAction(tr("Delete File"), this))
    , _renameAction(new QAction(tr("Rename File"), this))
    , _showInFinderAction(new QAction(tr("Show in Folder"), this)) {
    setObjectName(name);
    setHeaderHidden(true);
    setAnimated(true);
    setAttribute(Qt::WA_MacShowFocusRect, false);
    setFocusPolicy(Qt::WheelFocus);
    setDragDropMode(DragOnly);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setSelectionMode(ExtendedSelection);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);

    // keyPressEvent() triggers the actions for the same keys, so a change here has to be made
    // there, too.
    _deleteAction->setShortcuts(QKeySequence::Delete);
    _renameAction->setShortcut(Qt::ALT | Qt::Key_N);
    _showInFinderAction->setShortcut(Qt::ALT | Qt::Key_F);
    connect(_deleteAction, &QAction::triggered, this, &BaseAssetTreeView::onDeleteFile);
    connect(_renameAction, &QAction::triggered, this, &BaseAssetTreeView::onRenameFile);
    connect(_showInFinderAction, &QAction::triggered, this, &BaseAssetTreeView::onShowInFinder);
}

// The actions stay the tree's property; a menu that lives only briefly doesn't delete them.
void BaseAssetTreeView::addFileActions(QMenu& menu) const {
    menu.addActions({_deleteAction, _renameAction, _showInFinderAction});
}

// --- What is highlighted

QString BaseAssetTreeView::pathOf(const QModelIndex& row) {
    return row.data(CorvaneStandardItem::PathRole).toString();
}

QStringList BaseAssetTreeView::selectedPaths() const {
    QStringList paths;
    for (const QModelIndex& row : selectedIndexes())
        if (const QString path = pathOf(row); !path.isEmpty())
            paths.append(path);
    return paths;
}

// Only measurements are of use together: they can be averaged.
QItemSelectionModel::SelectionFlags BaseAssetTreeView::selectionCommand(const QModelIndex& index,
                                                                        const QEvent* event) const {
    const QStringList selected = selectedPaths();
    // With nothing selected all_of() is true, so a first measurement is selected as usual. With
    // a.mxf selected, a Ctrl click on b.mxf adds it, but one on c.icc leaves only c.icc selected.
    // An invalid index, beside the rows, is left to Qt.
    const bool together = isMeasurement(pathOf(index)) && std::all_of(selected.begin(), selected.end(), isMeasurement);
    return together || !index.isValid() ? QTreeView::selectionCommand(index, event)
                                        : QItemSelectionModel::ClearAndSelect;
}

// --- Mouse and keys

void BaseAssetTreeView::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton)
        _dragStartPosition = event->pos();
    QTreeView::mousePressEvent(event);
}

void BaseAssetTreeView::mouseMoveEvent(QMouseEvent* event) {
    const int distance = (event->pos() - _dragStartPosition).manhattanLength();
    // The row is looked up where the button went down, not where the pointer is now, which may
    // already be another row. Qt's own handling of moves isn't called, so moving doesn't extend
    // the selection.
    if ((event->buttons() & Qt::LeftButton) && distance >= QApplication::startDragDistance())
        drag(indexAt(_dragStartPosition));
}

void BaseAssetTreeView::drag(const QModelIndex& row) {
    const QString path = pathOf(row);
    const AssetKind* const kind = AssetKind::of(path);
    // Headings and files of unknown kinds can't be dragged.
    if (!kind)
        return;
    QStringList paths = selectedPaths();
    // A file outside the selection is dragged alone, and printer verification takes one file at a
    // time.
    if (!paths.contains(path) || WorkflowModel::getWorkflowType() == WorkflowType_PrinterQA)
        paths = QStringList{path};

    QList<QUrl> addresses;
    for (const QString& file : std::as_const(paths)) {
        addresses.append(QUrl());
        // DecodedMode takes a percent sign in a file name literally. The address has a path but no
        // scheme, so receivers have to read path().
        addresses.last().setPath(file, QUrl::DecodedMode);
    }
    auto* const files = new QMimeData;
    files->setUrls(addresses);
    auto* const drag = new QDrag(this); // deletes itself
    drag->setMimeData(files);
    drag->setPixmap(paths.size() > 1 ? countedPicture(paths.size()) : Pictures::load(kind->dragPicture));

    emit sgAssetDragged(path);
    // Returns only when the drag is over, so the two signals enclose it. The second one comes
    // after a cancelled drag, too.
    drag->exec(Qt::CopyAction);
    // The pointer left unseen, and the move that began the drag marks the row beneath it only now.
    QCoreApplication::postEvent(viewport(), new QEvent(QEvent::Leave));
    emit sgAssetReleased();
}

void BaseAssetTreeView::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    // While a name is being edited, Delete mustn't reach the action below, or it would ask to
    // delete the file.
    if (_renameIndex.isValid()) {
        if (key == Qt::Key_Return || key == Qt::Key_Enter)
            onUpdateFileName();
        return;
    }
    if (key == Qt::Key_Backspace || key == Qt::Key_Delete)
        return _deleteAction->trigger();
    // Other keys with Alt end here without effect; AssetTreeView answers them when they are
    // released.
    if (event->modifiers() != Qt::AltModifier)
        return QTreeView::keyPressEvent(event);
    if (key == Qt::Key_N)
        _renameAction->trigger();
    else if (key == Qt::Key_F)
        _showInFinderAction->trigger();
}

// --- Files

void BaseAssetTreeView::warn(const QString& text, const QString& path) {
    MessageBox::information(this, tr("Warning"), text.arg(QFileInfo(path).fileName()));
}

void BaseAssetTreeView::onRenameFile() {
    const QModelIndexList rows = selectedIndexes();
    if (rows.size() != 1)
        return;
    // A row without a path has no file to rename, so the warning names the row's text instead.
    if (pathOf(rows.constFirst()).isEmpty())
        return warn(tr("Unable to save %1"), rows.constFirst().data().toString());
    _renameIndex = rows.constFirst();
    openPersistentEditor(_renameIndex);
    indexWidget(_renameIndex)->setFocus(Qt::ActiveWindowFocusReason);
}

// A tree that was filled anew meanwhile has neither the row nor the editor any more, and the file keeps its name.
void BaseAssetTreeView::onUpdateFileName() {
    // Cleared first, so that closeEditor() doesn't take the closing for an Escape and the tree
    // gets its keys back.
    const QPersistentModelIndex row = std::exchange(_renameIndex, {});
    if (!row.isValid())
        return;
    commitData(indexWidget(row)); // Return comes here before the editor hands over its text
    closePersistentEditor(row);

    const QString path = pathOf(row);
    const QString renamedPath = rename(path, row.data(Qt::EditRole).toString());
    // rename() may have shown a message, and the row may have gone meanwhile. The text is set from
    // the path that was answered, so a refused name gives way to the old one.
    if (row.isValid()) {
        model()->setData(row, QFileInfo(renamedPath).fileName());
        model()->setData(row, renamedPath, CorvaneStandardItem::PathRole);
    }
    if (renamedPath != path)
        emit sgFilesChanged();
}

// Escape leaves the file its name, also in the tree: the editor hands over its text when it loses the focus.
void BaseAssetTreeView::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    if (hint != QAbstractItemDelegate::RevertModelCache || !_renameIndex.isValid())
        return QTreeView::closeEditor(editor, hint);
    // The editor may have put its text into the row, but the path under PathRole is untouched and
    // gives the name back.
    const QPersistentModelIndex row = std::exchange(_renameIndex, {});
    closePersistentEditor(row);
    setFocus();
    model()->setData(row, QFileInfo(pathOf(row)).fileName());
}

// Answers the file's path afterwards.
QString BaseAssetTreeView::rename(const QString& path, QString name) {
    const QFileInfo file(path);
    if (!name.isEmpty())
        name = FileUtility::withSuffix(name, file.suffix()); // no tree would list the file without it
    // No name or the same name is no error and ends without a message.
    if (name.isEmpty() || name == file.fileName())
        return path;
    if (!file.exists()) {
        warn(tr("Unable to save %1"), path);
        return path;
    }
    const QFileInfo renamed(file.path() + '/' + name);
    // The name itself is examined first; whether it is taken matters only if it is allowed.
    QString objection = FileUtility::objectionTo(name);
    if (objection.isEmpty() && renamed.exists())
        objection = tr("%1 already exists.").arg(name);
    if (!objection.isEmpty()) {
        MessageBox::information(this, tr("Warning"), objection);
        return path;
    }
    if (!moveFile(path, renamed.filePath())) {
        warn(tr("Unable to rename %1"), path);
        return path;
    }
    // Renaming a.mxf to b.mxf takes a.txt along as b.txt. The result is ignored, since often there
    // is no such file.
    if (isMeasurement(name)) // may have a text file beside it
        QFile::rename(withSuffix(file, "txt"), withSuffix(renamed, "txt"));
    return renamed.filePath();
}

// Moves the file to the chosen path, so nothing remains under the old one. An icc profile in use
// stays assigned to its display, as moveFile() sees to that.
void BaseAssetTreeView::onSaveAsFile() {
    const QStringList paths = selectedPaths();
    if (paths.size() != 1)
        return;
    const QString& path = paths.constFirst();
    const QFileInfo file(path);
    const QString chosen = PageFiles::askToSave(this, tr("Save As"), file.path(), file.completeBaseName(),
                                                QStringLiteral("*.%1").arg(file.suffix()));
    if (chosen.isEmpty() || chosen == path)
        return;
    if (moveFile(path, chosen))
        emit sgFilesChanged();
    else
        warn(tr("Unable to save %1"), path);
}

void BaseAssetTreeView::onDeleteFile() {
    const QStringList paths = selectedPaths();
    for (const QString& path : paths) {
        const QString question = tr("Do you really want to delete %1?").arg(QFileInfo(path).fileName());
        // The order of the conditions matters: a file that is already gone raises no question, and
        // only a confirmed deletion that fails gives a warning. Each file is asked about
        // separately, with No as the default.
        if (QFile::exists(path) &&
            MessageBox::question(this, tr("Delete File"), question, QMessageBox::Yes | QMessageBox::No,
                                 QMessageBox::No) == QMessageBox::Yes &&
            !QFile::remove(path))
            warn(tr("Unable to delete %1"), path);
    }
    // Sent even if every question was answered with No; it also clears rows whose files had
    // vanished before.
    if (!paths.isEmpty())
        emit sgFilesChanged();
}

void BaseAssetTreeView::onShowInFinder() {
    const QStringList paths = selectedPaths();
    // Opens the folder, not the file; with several files selected, it is the first one's.
    if (!paths.isEmpty())
        Utilities::openFile(QFileInfo(paths.constFirst()).path());
}
