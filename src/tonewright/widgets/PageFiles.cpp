#include "widgets/PageFiles.h"

#include <QFileDialog>
#include <QRegularExpression>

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
