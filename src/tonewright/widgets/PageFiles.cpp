/*
 * Runs the dialogs for saving and opening, and judges a name's suffix by the chosen type instead
 * of by the last dot. Each request builds a dialog, proposes a name if it is for saving, and waits
 * in ask() until the user is done. Confirming leads to accept(), which turns the typed text into a
 * full path and keeps it for ask(), or leaves the dialog open when there is none. The folder for
 * pictures is a separate matter and lives in the settings.
 */
#include "widgets/PageFiles.h"

#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QStandardPaths>

#include <algorithm>
#include <utility>

namespace {

// The home folder stands in where the documents folder is missing.
QString documents() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return QFileInfo(folder).isDir() ? folder : QDir::homePath();
}

// The suffixes that a type in a dialog's list names, as "TIFF Files (*.tif *.tiff)" does.
QStringList suffixesOf(const QString& type) {
    // For the example above this gives "tif" and "tiff", in that order. The first is the one that
    // names get by default. A type such as "*.*" names none.
    static const QRegularExpression pattern(QStringLiteral(R"(\*\.(\w+))"));
    QStringList suffixes;
    for (const QRegularExpressionMatch& match : pattern.globalMatch(type))
        suffixes += match.captured(1);
    return suffixes;
}

// Gives the suffix as the type writes it: "Scan.TIF" yields "tif". The dot is part of the
// comparison, so "Scantif" has no suffix.
QString suffixOf(const QString& name, const QString& type) {
    const QStringList suffixes = suffixesOf(type);
    const auto found = std::ranges::find_if(
        suffixes, [&name](const QString& suffix) { return name.endsWith('.' + suffix, Qt::CaseInsensitive); });
    return found == suffixes.end() ? QString() : *found;
}

// The toolkit takes whatever follows a name's last dot for its suffix, and quotes for the ends of several names. Here
// the suffix is that of the chosen type, and all else is the name.
class FileDialog : public QFileDialog {
public:
    FileDialog(AcceptMode mode, QWidget* page, const QString& title, const QString& folder, const QString& types,
               const QString& type)
        : QFileDialog(page, title, folder, types) {
        setAcceptMode(mode);
        if (mode == AcceptOpen)
            setFileMode(ExistingFile);
        else
            setOption(DontUseNativeDialog); // the desktop's own asks about replacing before the name has its suffix
        selectNameFilter(type);
        // Read back because the type asked for may be empty or not in the list, while chooseType()
        // has to know the one in force.
        _type = selectedNameFilter();
        // The toolkit's own widget, found by its object name. The desktop's dialog has none, and
        // the toolkit's handling then stands. For saving, that dialog is ruled out above, and
        // propose() relies on the field being there.
        _name = findChild<QLineEdit*>(QStringLiteral("fileNameEdit"));
        if (!_name)
            return;
        if (mode == AcceptOpen) {
            // Slots run in the order of their connection, so this one comes after those that the
            // toolkit connected in its constructor and has the last word on the button.
            connect(_name, &QLineEdit::textChanged, this, &FileDialog::offerToOpen);
            return;
        }
        auto* const list = findChild<QComboBox*>(QStringLiteral("fileTypeCombo"));
        disconnect(list, &QComboBox::activated, this, nullptr); // would replace what follows the last dot
        connect(list, &QComboBox::activated, this, [this, list](int row) { chooseType(list->itemText(row)); });
        // textEdited comes from typing only, so the setText() in chooseType() doesn't lead back
        // here.
        connect(_name, &QLineEdit::textEdited, this, &FileDialog::followSuffix);
    }

    void propose(QString name) {
        if (!name.isEmpty())
            _name->setText(FileUtility::withSuffix(FileUtility::getInstance()->legalFileName(name),
                                                   suffixesOf(selectedNameFilter()).value(0)));
    }

    // Empty when the user gives up. Many dialogs begin in folders of the application's own, which no file manager
    // shows. The documents are one click away.
    QString ask() {
        const QList<QUrl> usual = sidebarUrls();
        const QUrl shortcut = QUrl::fromLocalFile(documents());
        if (!usual.contains(shortcut))
            setSidebarUrls(usual + QList{shortcut});
        const bool isAccepted = exec() == Accepted;
        if (!usual.contains(shortcut)) { // the toolkit keeps the list for all its programs
            // The list is read again instead of put back as it was, so that places which the user
            // has added or removed meanwhile stay so.
            QList<QUrl> kept = sidebarUrls();
            kept.removeOne(shortcut);
            setSidebarUrls(kept);
        }
        if (!isAccepted)
            return {};
        // The path is empty when accept() left the matter to the toolkit, which then knows the
        // file.
        return _path.isEmpty() ? selectedFiles().value(0) : _path;
    }

protected:
    // Without a field or a name, or with the name of a folder, the toolkit's own handling applies.
    // Otherwise QFileDialog::accept() is passed over, as it would judge the name by its own rules.
    // An empty path keeps the dialog open; when saving, complete() has already told the user why
    // or got a no for an answer.
    void accept() override {
        const QFileInfo typed = typedFile();
        if (!_name || _name->text().isEmpty() || typed.isDir())
            return QFileDialog::accept();
        _path = acceptMode() == AcceptOpen ? existing(typed) : complete(typed);
        if (!_path.isEmpty())
            QDialog::accept();
        else if (acceptMode() == AcceptOpen)
            MessageBox::information(this, windowTitle(), tr("There is no file \"%1\" here.").arg(_name->text()));
    }

private:
    QFileInfo typedFile() const {
        const QFileInfo marked(selectedFiles().value(0)); // in the list; the field has only its name
        if (acceptMode() == AcceptOpen && marked.isFile())
            return marked;
        QString name = _name ? _name->text() : QString();
        if (name.startsWith(QLatin1String("~/")))
            name.replace(0, 1, QDir::homePath());
        // A name that is an absolute path makes QFileInfo disregard the directory.
        return QFileInfo(directory(), name);
    }

    // --- Saving

    void chooseType(const QString& type) {
        QString name = _name->text();
        // The exchange records the new type and hands the former one to suffixOf(). From TIFF to
        // PNG, "Chart 1.5.tif" loses its last three characters and becomes "Chart 1.5.png", while
        // "Chart 1.5" has no known suffix and stays.
        if (const QString former = suffixOf(name, std::exchange(_type, type)); !former.isEmpty())
            name = name.chopped(former.size()) + suffixesOf(type).value(0);
        // The name was read before and is written after, since selecting a type can make the
        // toolkit edit the field.
        selectNameFilter(type);
        _name->setText(name);
    }

    // Whoever types another type's suffix chooses that type.
    void followSuffix() {
        const QStringList types = nameFilters();
        const auto named = [this](const QString& type) { return !suffixOf(_name->text(), type).isEmpty(); };
        // The selected type is asked first, so it stays when several types share a suffix.
        // Otherwise the first in the list that fits is taken, and an ending that no type names, as
        // in "Chart 1.5", changes nothing.
        if (const auto other = std::ranges::find_if(types, named); !named(selectedNameFilter()) && other != types.end())
            chooseType(*other);
    }

    // Empty when there can't be such a file, or when the present one is to stay.
    QString complete(const QFileInfo& typed) {
        // Needed again for names that didn't come from typing, such as a proposed or pasted one.
        // It may change the type but not the name, which lacks the former type's suffix in that
        // case, so typed remains valid.
        followSuffix();
        static const QRegularExpression lineBreaks(QStringLiteral("\\p{Cc}+")); // pasted
        QString name = typed.fileName().replace(lineBreaks, QStringLiteral(" ")).trimmed();
        // "Chart 1.5" becomes "Chart 1.5.tif" here, while "Chart.TIF" keeps its own spelling.
        if (suffixOf(name, selectedNameFilter()).isEmpty())
            name += '.' + suffixesOf(selectedNameFilter()).value(0);
        const QFileInfo file(typed.dir(), name);
        // The folder is looked at first, because a slash in a name reads as one: "Cyan/Blue"
        // without a folder "Cyan" gets the message about "Cyan".
        const QString objection = typed.dir().exists()
                                      ? FileUtility::objectionTo(name)
                                      : tr("There is no folder \"%1\". A file name can't have a slash (/).")
                                            .arg(_name->text().section('/', 0, -2));
        if (!objection.isEmpty()) {
            MessageBox::information(this, windowTitle(), objection);
            return {};
        }
        const auto mayReplace = [&] {
            return testOption(DontConfirmOverwrite) ||
                   MessageBox::question(this, windowTitle(),
                                        tr("%1 already exists.\nDo you want to replace it?").arg(name),
                                        QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
        };
        // The question comes only for a file that exists, and about the name with its suffix, the
        // one that will really be written.
        return !file.exists() || mayReplace() ? file.absoluteFilePath() : QString();
    }

    // --- Opening

    // Empty when there is none, with or without one of the type's suffixes.
    QString existing(const QFileInfo& typed) const {
        const QString type = selectedNameFilter();
        // A full name with a suffix of the type wins. Then come files that only lack the suffix in
        // what was typed, so "Chart 1.5" finds "Chart 1.5.tif", whose complete base name reaches
        // to the last dot. A file named just "Chart 1.5" comes last.
        if (typed.isFile() && !suffixOf(typed.fileName(), type).isEmpty())
            return typed.absoluteFilePath();
        for (const QString& suffix : suffixesOf(type)) {
            for (const QFileInfo& file : typed.dir().entryInfoList({"*." + suffix}, QDir::Files))
                if (file.completeBaseName() == typed.fileName())
                    return file.absoluteFilePath();
        }
        return typed.isFile() ? typed.absoluteFilePath() : QString();
    }

    // Only ever enables the button, for names that lack their suffix. Disabling it is left to the
    // toolkit.
    void offerToOpen() {
        if (!existing(typedFile()).isEmpty())
            findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Open)->setEnabled(true);
    }

    QLineEdit* _name = nullptr; // none in the desktop's own dialog
    QString _type;
    QString _path;
};

} // namespace

QString PageFiles::askToSave(QWidget* page, const QString& title, const QString& folder, const QString& name,
                             const QString& filter) {
    return askToSaveAs(page, title, folder, name, filter).path;
}

PageFiles::Choice PageFiles::askToSaveAs(QWidget* page, const QString& title, const QString& folder,
                                         const QString& name, const QString& filters, const QString& chosenFilter) {
    FileDialog dialog(QFileDialog::AcceptSave, page, title, folder, filters, chosenFilter);
    dialog.propose(name);
    const QString path = dialog.ask();
    // The filter is returned even when the user gave up; only an empty path tells that.
    return {path, dialog.selectedNameFilter()};
}

PageFiles::Choice PageFiles::askToOpenAs(QWidget* page, const QString& title, const QString& folder,
                                         const QString& filters, const QString& chosenFilter) {
    FileDialog dialog(QFileDialog::AcceptOpen, page, title, folder, filters, chosenFilter);
    const QString path = dialog.ask();
    return {path, dialog.selectedNameFilter()};
}

QString PageFiles::askToOpen(QWidget* page, const QString& title, const QString& folder, const QString& filter) {
    return askToOpenAs(page, title, folder, filter, {}).path;
}

// A folder that has been removed since counts as none.
QString ImageFolder::path() {
    const QString last = ChromaforgeSettings::getInstance()->value(key).toString();
    return !last.isEmpty() && QFileInfo(last).isDir() ? last : documents();
}

void ImageFolder::keepThatOf(const QString& file) {
    ChromaforgeSettings::getInstance()->setValue(key, QFileInfo(file).absolutePath());
}
