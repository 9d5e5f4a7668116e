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
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSettings>
#include <QTest>
#include <QTextEdit>
#include <QTimer>
#include <gtest/gtest.h>

namespace {

TEST(Preferences, AreStoredWithOkOnly) {
    QSettings().clear();
    AppPreferencesDialog dialog;
    auto* box = dialog.findChild<QCheckBox*>();
    const auto isStored = [] { return QSettings().value("LaunchTrayAtStartup", "nothing").toString(); };

    dialog.show();
    EXPECT_TRUE(box->isChecked());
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
    dialog.show();
    EXPECT_TRUE(box->isChecked());
}

// No file manager shows the folders of the application's own.
TEST(FileDialogs, LeadToTheUsersDocuments) {
    const QString documents = QDir::homePath() + "/Documents", charts = documents + "/Charts";
    ASSERT_TRUE(QDir().mkpath(charts));
    const QUrl shortcut = QUrl::fromLocalFile(documents);
    bool isOffered = false;
    QTimer::singleShot(0, [&] {
        auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        isOffered = dialog->sidebarUrls().contains(shortcut);
        dialog->reject();
    });
    PageFiles::askToOpen(nullptr, {}, QDir::tempPath(), {});
    EXPECT_TRUE(isOffered);
    EXPECT_FALSE(QFileDialog().sidebarUrls().contains(shortcut)) << "other programs have the same list";

    EXPECT_EQ(ImageFolder::path(), documents);
    ImageFolder::keepThatOf(charts + "/Chart.tif");
    EXPECT_EQ(ImageFolder::path(), charts);
    ASSERT_TRUE(QDir(charts).removeRecursively());
    EXPECT_EQ(ImageFolder::path(), documents);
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
    QComboBox* declareAs = dialog.findChild<QComboBox*>("_declareAsCbx");
    QComboBox* importAs = dialog.findChild<QComboBox*>("_importAsCbx");
};

TEST_F(ImportDialog, OffersTheConversionsOfTheDeclaredCalibration) {
    dialog.setMode(ImportDialogMode_Import, "Measurement file");
    EXPECT_EQ("Measurement file:", dialog.findChild<QLabel*>("_inputLbl")->text());
    dialog.setImportAsCalibration(CalibrationStandard_YKGA);
    dialog.setDeclareAsCalibration(CalibrationStandard_YKDI); // too early
    EXPECT_EQ(CalibrationStandard_Unknown, dialog.getDeclareAsCalibration());

    dialog.setDeclareChoices(choices);
    dialog.setDeclareAsCalibration(CalibrationStandard_YKDI);
    EXPECT_EQ(QStringList({"YKGA (recommended)", "OWDI ", "YKDI (no conversion)"}), conversions());
    EXPECT_EQ(CalibrationStandard_YKGA, dialog.getImportAsCalibration());

    // The user knows better.
    dialog.show();
    QTest::keyClick(declareAs, Qt::Key_Down);
    EXPECT_EQ(CalibrationStandard_NIST, dialog.getDeclareAsCalibration());
    EXPECT_EQ(QStringList("NIST (no conversion)"), conversions());
}

TEST_F(ImportDialog, OnlyDeclares) {
    dialog.setDeclareChoices(choices);
    dialog.setMode(ImportDialogMode_Declare, {});
    EXPECT_TRUE(importAs->isHidden());
    EXPECT_EQ("Declare and Convert Measurements", dialog.windowTitle());
}

TEST(ComboPicker, CountsChoicesInTheOrderTheyCame) {
    ComboPickerDialog dialog;
    EXPECT_EQ(-1, dialog.getChoice());
    dialog.loadChoices({"Spectral", "Lab"});
    dialog.loadChoices({"RGB"});
    EXPECT_EQ(0, dialog.getChoice());
    dialog.show();
    QTest::keyClick(dialog.findChild<QComboBox*>(), Qt::Key_End);
    EXPECT_EQ(2, dialog.getChoice());
}

TEST(StyleSheetEditor, RestylesTheRunningApplication) {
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
        if (style.styleHint(styleHint) != style.baseStyle()->styleHint(styleHint))
            changed += hint;
    }
    for (const int hint : changed)
        EXPECT_TRUE(
            QList<int>({16, 25, 33, 41, QStyle::SH_ComboBox_AllowWheelScrolling, QStyle::SH_FocusFrame_AboveWidget})
                .contains(hint))
            << hint;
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
    box.setAttribute(Qt::WA_UnderMouse);
    box.showPopup();
    EXPECT_FALSE(box.underMouse());
    box.hidePopup();
}

TEST(ProxyStyle, TextFieldsHoldOneLine) {
    QOcProxyStyle style;
    const std::pair<const char*, const char*> cases[] = {{"Job 12\n", "Job 12!"},
                                                         {"\r\nJob\t\t12", "Job 12!"},
                                                         {"Jo\x01"
                                                          "b \x7F",
                                                          "Job !"},
                                                         {" Größe ", " Größe !"}};
    for (const auto& [copied, kept] : cases) {
        QLineEdit field;
        style.polish(&field);
        QGuiApplication::clipboard()->setText(copied);
        field.paste();
        QTest::keyClicks(&field, "!");
        EXPECT_EQ(field.text(), kept);
    }
}

} // namespace
