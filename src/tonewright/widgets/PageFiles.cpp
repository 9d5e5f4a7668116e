#include "widgets/PageFiles.h"

#include "foundation/ChromaforgeSettings.h"

#include <QDir>
#include <QFileDialog>
#include <QRegularExpression>
#include <QStandardPaths>

namespace {

QString documents() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return QFileInfo(folder).isDir() ? folder : QDir::homePath();
}

// Many dialogs begin in folders of the application's own, which no file manager shows. The documents are one click
// away.
QString run(QFileDialog& dialog) {
    const QList<QUrl> usual = dialog.sidebarUrls();
    const QUrl shortcut = QUrl::fromLocalFile(documents());
    if (!usual.contains(shortcut))
        dialog.setSidebarUrls(usual + QList{shortcut});
    const bool isAccepted = dialog.exec() == QDialog::Accepted;
    if (!usual.contains(shortcut)) { // the toolkit keeps the list for all its programs
        QList<QUrl> kept = dialog.sidebarUrls();
        kept.removeOne(shortcut);
        dialog.setSidebarUrls(kept);
    }
    return isAccepted ? dialog.selectedFiles().value(0) : QString();
}

} // namespace

QString PageFiles::askToSave(QWidget* page, const QString& title, const QString& folder, const QString& name,
                             const QString& suffix, const QString& filter) {
    QFileDialog dialog(page, title, folder, filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix(suffix);
    if (!name.isEmpty())
        dialog.selectFile(name + '.' + suffix);
    return run(dialog);
}

PageFiles::Choice PageFiles::askToSaveAs(QWidget* page, const QString& title, const QString& folder,
                                         const QString& name, const QString& filters, const QString& chosenFilter) {
    QFileDialog dialog(page, title, folder, filters);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    const auto followFilter = [&](const QString& filter) {
        dialog.setDefaultSuffix(QRegularExpression(QStringLiteral(R"(\*\.(\w+))")).match(filter).captured(1));
    };
    dialog.selectNameFilter(chosenFilter);
    followFilter(dialog.selectedNameFilter());
    QObject::connect(&dialog, &QFileDialog::filterSelected, followFilter);
    dialog.selectFile(name + '.' + dialog.defaultSuffix());
    const QString path = run(dialog);
    return {path, dialog.selectedNameFilter()};
}

PageFiles::Choice PageFiles::askToOpenAs(QWidget* page, const QString& title, const QString& folder,
                                         const QString& filters, const QString& chosenFilter) {
    QFileDialog dialog(page, title, folder, filters);
    dialog.setFileMode(QFileDialog::ExistingFile);
    dialog.selectNameFilter(chosenFilter);
    const QString path = run(dialog);
    return {path, dialog.selectedNameFilter()};
}

QString PageFiles::askToOpen(QWidget* page, const QString& title, const QString& folder, const QString& filter) {
    return askToOpenAs(page, title, folder, filter, {}).path;
}

QString ImageFolder::path() {
    const QString last = ChromaforgeSettings::getInstance()->value(key).toString();
    return !last.isEmpty() && QFileInfo(last).isDir() ? last : documents();
}

void ImageFolder::keepThatOf(const QString& file) {
    ChromaforgeSettings::getInstance()->setValue(key, QFileInfo(file).absolutePath());
}
