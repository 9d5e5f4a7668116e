#include "foundation/MessageBox.h"
#include "widgets/AppPreferencesDialog.h"
#include "widgets/ComboPickerDialog.h"
#include "widgets/ImportDeclareAndConvertDialog.h"
#include "widgets/PageFiles.h"
#include "widgets/QOcProxyStyle.h"
#include "widgets/StyleSheetEditor.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QInputMethodEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSettings>
#include <QTemporaryDir>
#include <QTest>
#include <QTextEdit>
#include <QTimer>
#include <gtest/gtest.h>

namespace {

TEST(Preferences, AreStoredWithOkOnly) {
    QSettings().clear();
    AppPreferencesDialog dialog;
    auto* box = dialog.findChild<QCheckBox*>();
    // The default "nothing" tells a value that was never written from a stored false.
    const auto isStored = [] { return QSettings().value("LaunchTrayAtStartup", "nothing").toString(); };

    dialog.show();
    EXPECT_TRUE(box->isChecked());
    // Space clears the box and Escape leaves the dialog, so the change must reach neither the
    // settings nor the next showing.
    QTest::keyClick(box, Qt::Key_Space);
    QTest::keyClick(&dialog, Qt::Key_Escape);
    EXPECT_EQ("nothing", isStored());

    dialog.show();
    EXPECT_TRUE(box->isChecked());
    box->setChecked(false);
    QTest::keyClick(&dialog, Qt::Key_Return);
    EXPECT_EQ(QDialog::Accepted, dialog.result());
    EXPECT_EQ("false", isStored());

    QSettings().setValue("LaunchTrayAtStartup", true); // by the display profile page
    // The same dialog is shown again, so it has to read the settings at each showing and not just
    // when it is created.
    dialog.show();
    EXPECT_TRUE(box->isChecked());
}

// No file manager shows the folders of the application's own.
TEST(FileDialogs, LeadToTheUsersDocuments) {
    const QString documents = QDir::homePath() + "/Documents", charts = documents + "/Charts";
    ASSERT_TRUE(QDir().mkpath(charts));
    const QUrl shortcut = QUrl::fromLocalFile(documents);
    bool isOffered = false;
    // askToOpen returns only after its dialog has closed, so this is queued first. Without the
    // reject the test would hang.
    QTimer::singleShot(0, [&] {
        auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        isOffered = dialog->sidebarUrls().contains(shortcut);
        dialog->reject();
    });
    PageFiles::askToOpen(nullptr, {}, QDir::tempPath(), {});
    EXPECT_TRUE(isOffered);
    EXPECT_FALSE(QFileDialog().sidebarUrls().contains(shortcut)) << "other programs have the same list";

    EXPECT_EQ(ImageFolder::path(), documents);
    // The file itself does not exist; its folder is what counts.
    ImageFolder::keepThatOf(charts + "/Chart.tif");
    EXPECT_EQ(ImageFolder::path(), charts);
    ASSERT_TRUE(QDir(charts).removeRecursively());
    // The remembered folder is gone, so the path falls back to the documents.
    EXPECT_EQ(ImageFolder::path(), documents);
}

// Somebody at a file dialog, who types and presses Return.
class FileNames : public testing::Test {
protected:
    static constexpr int asItIs = -1;

    // The caller goes on to open the dialog after this returns, so the queued function holds
    // copies of its arguments. One type can be chosen before typing and another afterwards, since
    // the order decides which suffix wins.
    void answer(const QString& name, int type = asItIs, int laterType = asItIs) const {
        QTimer::singleShot(0, qApp, [=] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            auto* const field = dialog->findChild<QLineEdit*>("fileNameEdit");
            auto* const types = dialog->findChild<QComboBox*>("fileTypeCombo");
            // A negative row leaves the type alone. Any other must exist in the list, as the arrow
            // keys could never reach it and the loop would not end.
            const auto choose = [types](int row) {
                while (row >= 0 && types->currentIndex() != row)
                    QTest::keyClick(types, types->currentIndex() < row ? Qt::Key_Down : Qt::Key_Up);
            };
            choose(type);
            field->selectAll();
            // Committing the text as an input method does enters it in one piece, with umlauts,
            // quotes and line breaks that single key strokes would not deliver.
            QInputMethodEvent typing;
            typing.setCommitString(name);
            QCoreApplication::sendEvent(field, &typing);
            choose(laterType);
            QTest::keyClick(field, Qt::Key_Return);
            // The dialog stays open when the name is refused or the user won't replace a file.
            // Rejecting it lets the caller return with an empty path.
            if (dialog->isVisible())
                dialog->reject();
        });
    }
    // Returns the name relative to the folder, or an empty string when nothing was chosen. It also
    // checks on the way that the filter returned fits the suffix: for "CHART.PDF" it has to
    // contain "pdf".
    std::string saved(const QString& name, int type = asItIs, int laterType = asItIs) {
        answer(name, type, laterType);
        const auto [path, filter] = PageFiles::askToSaveAs(nullptr, {}, folder.path(), "Chart", types.join('\n'));
        EXPECT_TRUE(path.isEmpty() || filter.contains(QFileInfo(path).suffix().toLower())) << filter.toStdString();
        return path.mid(folder.path().size() + 1).toStdString();
    }
    std::string opened(const QString& name) const {
        answer(name);
        return PageFiles::askToOpen(nullptr, {}, folder.path(), "Workflows (*.pwxf)")
            .mid(folder.path().size() + 1)
            .toStdString();
    }
    // Opening for writing creates an empty file. A failed assertion leaves just this function, and
    // the test goes on.
    void make(const QString& name) const { ASSERT_TRUE(QFile(folder.filePath(name)).open(QFile::WriteOnly)); }

    // The order matters: the tests choose a type by its row, so 1 is PDF.
    const QStringList types{"TIFF Files (*.tif *.tiff)", "Adobe PDF Files (*.pdf)", "EPS Files (*.eps)"};
    const QTemporaryDir folder;
    QStringList messages;
    QMessageBox::StandardButton reply = QMessageBox::No;
    // A box that offers No is a question and gets reply; any other gets Ok. The function uses
    // messages and reply, so this member comes after them and is destroyed before them.
    const MessageBox::ScopedAnswer user{[this](QMessageBox& box) {
        messages += box.text();
        return box.standardButtons() & QMessageBox::No ? reply : QMessageBox::Ok;
    }};
};

TEST_F(FileNames, EndInTheSuffixOfTheChosenType) {
    enum { Tiff, Pdf, Eps };
    // A suffix counts as one only if it belongs to a known type. "Job 28.12.2026" therefore gets
    // ".tif" added after its year, while "Dr. Meier.tif" has its ending exchanged when EPS is
    // chosen later.
    const struct {
        const char* typed;
        int type, laterType;
        const char* file;
    } rows[] = {
        {"Job 28.12.2026", Tiff, asItIs, "Job 28.12.2026.tif"},
        {"Job 28.12.2026", Tiff, Pdf, "Job 28.12.2026.pdf"},
        {"Dr. Meier", Pdf, asItIs, "Dr. Meier.pdf"},
        {"Dr. Meier.tif", Tiff, Eps, "Dr. Meier.eps"},
        {"v1.5", Eps, Tiff, "v1.5.tif"},
        {"Scan.tiff", Tiff, asItIs, "Scan.tiff"},
        {"CHART.PDF", Pdf, asItIs, "CHART.PDF"},
        {"End.", Tiff, asItIs, "End..tif"},
        {"Photo.tif", Pdf, asItIs, "Photo.tif"}, // the later word counts: the dialog shows the type that was typed
        {"12\" matt, 100 % \"Gr\u00fcn\"", Pdf, Eps, "12\" matt, 100 % \"Gr\u00fcn\".eps"},
        {"two\nlines", Tiff, asItIs, "two lines.tif"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(saved(QString::fromUtf8(row.typed), row.type, row.laterType), row.file);
    // None of these names may lead to a question or a warning.
    EXPECT_EQ(messages, QStringList());
}

TEST_F(FileNames, AreRefusedWithTheReason) {
    // The last name has 200 letters of two bytes each in UTF-8, which makes 400 bytes, beyond the
    // 255 that file systems commonly allow. The same number of plain letters passes below, with
    // 204 bytes including the suffix.
    const std::pair<QString, const char*> rows[] = {
        {".tif", "at least one letter"},
        {".hidden", "begin with a dot"},
        {"Job 3/4", "slash"},
        {QString(200, QChar(0xfc)), "too long"},
    };
    for (const auto& [name, reason] : rows) {
        messages.clear();
        EXPECT_EQ(saved(name), "");
        // value(0) gives an empty string if no message came, so the check fails instead of reading
        // past the end.
        EXPECT_TRUE(messages.value(0).contains(reason)) << reason;
    }
    messages.clear();
    EXPECT_EQ(saved(QString(200, 'n')), std::string(200, 'n') + ".tif");
    EXPECT_EQ(messages, QStringList());
}

TEST_F(FileNames, ThatAreTakenAreAskedAbout) {
    make("Report 1.5.pdf");
    // The user's reply is still No, so the dialog stays open and is then rejected.
    EXPECT_EQ(saved("Report 1.5", 1), "");
    reply = QMessageBox::Yes;
    EXPECT_EQ(saved("Report 1.5", 1), "Report 1.5.pdf");
    // The question names the file with its suffix, although it was typed without, and it is asked
    // at both attempts.
    EXPECT_EQ(messages, QStringList(2, "Report 1.5.pdf already exists.\nDo you want to replace it?"));
}

TEST_F(FileNames, AreFoundAsTheyWereTyped) {
    for (const char* const name : {"w1.pwxf", "Job 28.12.2026.pwxf", "12\" matt.pwxf", "OLD.PWXF"})
        make(QString::fromUtf8(name));
    // The suffix may be left out, even after a name with dots, and the file is found whatever the
    // case of its own suffix.
    EXPECT_EQ(opened("w1"), "w1.pwxf");
    EXPECT_EQ(opened("w1.pwxf"), "w1.pwxf");
    EXPECT_EQ(opened("Job 28.12.2026"), "Job 28.12.2026.pwxf");
    EXPECT_EQ(opened("12\" matt"), "12\" matt.pwxf");
    EXPECT_EQ(opened("OLD"), "OLD.PWXF");
    EXPECT_EQ(messages, QStringList());
    EXPECT_EQ(opened("w2"), "");
    // The message repeats the name as typed, without a suffix.
    EXPECT_EQ(messages, QStringList("There is no file \"w2\" here."));
}

class ImportDialog : public testing::Test {
protected:
    QStringList conversions() const {
        QStringList texts;
        for (int i = 0; i < importAs->count(); ++i)
            texts += importAs->itemText(i);
        return texts;
    }
    const ImportDeclareAndConvertDialog::Choices choices = {{CalibrationStandard_Unknown, "Unknown"},
                                                            {CalibrationStandard_YKGA, "YKGA"},
                                                            {CalibrationStandard_YKDI, "YKDI"},
                                                            {CalibrationStandard_NIST, "NIST"}};
    ImportDeclareAndConvertDialog dialog;
    // Both boxes are looked up in the dialog, so they are declared after it.
    QComboBox* declareAs = dialog.findChild<QComboBox*>("_declareAsCbx");
    QComboBox* importAs = dialog.findChild<QComboBox*>("_importAsCbx");
};

TEST_F(ImportDialog, OffersTheConversionsOfTheDeclaredCalibration) {
    dialog.setMode(ImportDialogMode_Import, "Measurement file");
    EXPECT_EQ("Measurement file:", dialog.findChild<QLabel*>("_inputLbl")->text());
    dialog.setImportAsCalibration(CalibrationStandard_YKGA);
    dialog.setDeclareAsCalibration(CalibrationStandard_YKDI); // too early
    EXPECT_EQ(CalibrationStandard_Unknown, dialog.getDeclareAsCalibration());

    // The choices have to be there before a calibration can be declared; the attempt above had
    // nothing to select from.
    dialog.setDeclareChoices(choices);
    dialog.setDeclareAsCalibration(CalibrationStandard_YKDI);
    EXPECT_EQ(QStringList({"YKGA (recommended)", "OWDI ", "YKDI (no conversion)"}), conversions());
    EXPECT_EQ(CalibrationStandard_YKGA, dialog.getImportAsCalibration());

    // The user knows better.
    dialog.show();
    // NIST follows YKDI in the choices, so one step down selects it. The conversions are then
    // rebuilt and leave just NIST itself.
    QTest::keyClick(declareAs, Qt::Key_Down);
    EXPECT_EQ(CalibrationStandard_NIST, dialog.getDeclareAsCalibration());
    EXPECT_EQ(QStringList("NIST (no conversion)"), conversions());
}

TEST_F(ImportDialog, OnlyDeclares) {
    dialog.setDeclareChoices(choices);
    dialog.setMode(ImportDialogMode_Declare, {});
    // With nothing to convert to, the second box is out of the way.
    EXPECT_TRUE(importAs->isHidden());
    EXPECT_EQ("Declare and Convert Measurements", dialog.windowTitle());
}

TEST(ComboPicker, CountsChoicesInTheOrderTheyCame) {
    ComboPickerDialog dialog;
    EXPECT_EQ(-1, dialog.getChoice());
    dialog.loadChoices({"Spectral", "Lab"});
    // A second load adds to the first: Spectral is 0, Lab 1 and RGB 2. The selection stays at 0,
    // and the End key goes to the last one.
    dialog.loadChoices({"RGB"});
    EXPECT_EQ(0, dialog.getChoice());
    dialog.show();
    QTest::keyClick(dialog.findChild<QComboBox*>(), Qt::Key_End);
    EXPECT_EQ(2, dialog.getChoice());
}

TEST(StyleSheetEditor, RestylesTheRunningApplication) {
    // The editor takes over the application's style sheet when it is created, so this has to come
    // first.
    qApp->setStyleSheet("QLabel { color: red }");
    StyleSheetEditor editor;
    auto* text = editor.findChild<QTextEdit*>();
    EXPECT_EQ("QLabel { color: red }", text->toPlainText());
    text->clear();
    editor.findChild<QPushButton*>("applyButton")->click();
    EXPECT_EQ("", qApp->styleSheet());
}

TEST(ProxyStyle, ChangesSixHintsOnly) {
    const QOcProxyStyle style;
    QList<int> changed;
    for (int hint = 0; hint <= int(QStyle::SH_SpinBox_StepModifier); ++hint) {
        const auto styleHint = static_cast<QStyle::StyleHint>(hint);
        // A hint shows up here only if its value differs from the base style's, so the list can be
        // shorter than the six allowed ones but must contain no other.
        if (style.styleHint(styleHint) != style.baseStyle()->styleHint(styleHint))
            changed += hint;
    }
    for (const int hint : changed)
        EXPECT_TRUE(
            QList<int>({16, 25, 33, 41, QStyle::SH_ComboBox_AllowWheelScrolling, QStyle::SH_FocusFrame_AboveWidget})
                .contains(hint))
            << hint;
    // These two are checked by value, because the comparison above could not tell whether the base
    // style happens to answer the same.
    EXPECT_EQ(0, style.styleHint(QStyle::SH_UnderlineShortcut));
    EXPECT_EQ(0, style.styleHint(QStyle::SH_ComboBox_AllowWheelScrolling));
}

// Or it would go on looking as if the pointer were over it.
TEST(ProxyStyle, ABoxLosesThePointerToItsList) {
    QOcProxyStyle style;
    QComboBox box;
    box.addItems({"CMYK", "RGB"});
    style.polish(box.view()->window());
    box.show();
    // No real pointer is involved, so the state is set by hand; opening the list has to clear it.
    box.setAttribute(Qt::WA_UnderMouse);
    box.showPopup();
    EXPECT_FALSE(box.underMouse());
    box.hidePopup();
}

TEST(ProxyStyle, TextFieldsHoldOneLine) {
    QOcProxyStyle style;
    // Line breaks at the ends vanish, tabs between words become one space and control characters
    // are dropped, but ordinary spaces at the ends stay. The third text is written in two pieces
    // because "\x01b" would be read as the single character 0x1B.
    const std::pair<const char*, const char*> cases[] = {{"Job 12\n", "Job 12!"},
                                                         {"\r\nJob\t\t12", "Job 12!"},
                                                         {"Jo\x01"
                                                          "b \x7F",
                                                          "Job !"},
                                                         {" Größe ", " Größe !"}};
    for (const auto& [copied, kept] : cases) {
        QLineEdit field;
        // The style is not the application's here, so each new field has to be handed to it before
        // the paste.
        style.polish(&field);
        QGuiApplication::clipboard()->setText(copied);
        field.paste();
        // The added mark makes the end of the text visible and shows that the field still takes
        // keys.
        QTest::keyClicks(&field, "!");
        EXPECT_EQ(field.text(), kept);
    }
}

} // namespace
