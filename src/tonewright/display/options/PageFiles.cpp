/*
 * Runs a page's modal save and open dialogs and returns the chosen path, or an empty string when
 * the user cancels.
 */
#include "display/options/PageFiles.h"

#include <QFileDialog>

namespace {

QString run(QFileDialog& dialog) {
    return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

} // namespace

QString PageFiles::askToSave(QWidget* page, const QString& title, const QString& folder, const QString& name,
                             const QString& suffix, const QString& filter) {
    QFileDialog dialog(page, title, folder, filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix(suffix);
    // Proposes the name with its suffix: "white" and "icc" give white.icc. The default suffix
    // serves names that are typed without one.
    dialog.selectFile(name + '.' + suffix);
    return run(dialog);
}

QString PageFiles::askToOpen(QWidget* page, const QString& title, const QString& folder, const QString& filter) {
    QFileDialog dialog(page, title, folder, filter);
    dialog.setFileMode(QFileDialog::ExistingFile);
    return run(dialog);
}
