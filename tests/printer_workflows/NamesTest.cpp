/*
 * Walks through the workflows page by page, presses the save buttons it finds and checks that
 * awkward file names survive saving and reopening. A click blocks in a modal dialog, so a
 * zero-interval timer works inside that dialog's event loop: it types the current name and notes
 * the title and the expected path in members. The saving loop sets the name before the click and
 * reads those members after it. Message boxes are answered separately and their texts collected.
 */
#include "printer_settings/Workshop.h"

#include "assets/AssetTreeView.h"
#include "workflow/WorkspaceUtilities.h"

#include <QImageReader>
#include <QRegularExpression>
#include <QXmlStreamReader>

#include <set>

using namespace testing;

namespace {

// Order matters: the first name decides whether a dialog has been tried already, and the last must
// repeat an earlier one to meet an existing file. The dots tempt code to see a suffix, as "5" in
// "v1.5".
const QStringList everydayNames{
    "Job 28.12.2026",
    "Dr. Meier",
    "v1.5",
    QStringLiteral("Größe \"matt\" – 50% Grün, 'neu' %1 & Co."),
    QString(200, 'n'),
    "v1.5", // again
};

// As programs read it that know nothing of ours.
AssertionResult isReadable(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return AssertionFailure() << "there is no " << path.toStdString();
    const QString suffix = QFileInfo(path).suffix();
    // Bytes that are not UTF-8 become replacement characters of three bytes, so a lone Latin-1 "ü"
    // turns 1 byte into 3 and the sizes differ.
    if (suffix == "txt" || suffix == "html")
        return AssertionResult(file.size() > 0 && QString::fromUtf8(file.readAll()).toUtf8().size() == file.size());
    if (suffix == "pdf")
        return AssertionResult(file.read(5) == "%PDF-");
    if (suffix == "eps")
        return AssertionResult(file.read(4) == "%!PS");
    if (suffix == "tif")
        return AssertionResult(QImageReader(&file, "tiff").canRead());
    QXmlStreamReader reader(&file);
    while (!reader.atEnd())
        reader.readNext();
    return AssertionResult(!reader.hasError()) << path.toStdString() << ": " << reader.errorString().toStdString();
}

// Somebody who saves whatever can be saved, under each of the names, and opens it again without typing a suffix.
class Names : public Workshop {
protected:
    Names() {
        hand.callOnTimeout([this] {
            auto* const asked = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            auto* const dialog = qobject_cast<QFileDialog*>(asked);
            if (!dialog)
                return asked ? asked->accept() : void(); // options
            title = dialog->windowTitle();
            const QString type = dialog->selectedNameFilter();
            // With "Text (*.txt)" this cuts out ".txt", so "v1.5" is expected as "v1.5.txt": the
            // suffix is added, not put in place of ".5".
            file = dialog->directory().filePath(name + type.mid(type.indexOf("*.") + 1).remove(')').trimmed());
            auto* const field = dialog->findChild<QLineEdit*>("fileNameEdit");
            field->setText(name);
            QTest::keyClick(field, Qt::Key_Return);
            if (dialog->isVisible()) {
                ADD_FAILURE() << title.toStdString() << " refuses " << name.toStdString();
                // Without this the dialog would stay open and the click that opened it would not
                // return.
                dialog->reject();
            }
        });
        hand.start(0);
        WorkflowSettings::getInstance()->setLastSelectedFilter({}); // an earlier test's
    }

    void useAllNames(QAbstractButton& save, QAbstractButton* load) {
        for (const QString& next : everydayNames) {
            name = next;
            title.clear();
            said.clear();
            save.click();
            if (title.isEmpty() || said.filter("Unable").size() > 0) // there is nothing to save
                return;
            // Only the first name asks this. A title and folder seen before end the round after
            // one save, so a dialog shared by several pages goes through the full list once.
            if (next == everydayNames.first() && !places.insert(title + ": " + QFileInfo(file).dir().dirName()).second)
                return;
            // Those of several pages or lights have a number or the light in their names.
            const QFileInfo wanted(file);
            // completeBaseName() cuts at the last dot only: "v1.5.txt" gives "v1.5", where
            // baseName() would give "v1".
            const QStringList files = wanted.dir().entryList(QDir::Files).filter(wanted.completeBaseName());
            EXPECT_FALSE(files.isEmpty()) << file.toStdString();
            for (const QString& saved : files)
                EXPECT_TRUE(isReadable(wanted.dir().filePath(saved))) << saved.toStdString();
        }
        // By now said holds the last round alone, in which "v1.5" comes again. None would mean a
        // silent overwrite, two that the user is asked twice.
        EXPECT_EQ(said.filter("already exists").size(), 1) << title.toStdString();
        for (const QString& next : load ? everydayNames : QStringList()) {
            name = next;
            said.clear();
            load->click();
            EXPECT_EQ(said.filter(QRegularExpression("rror|nable|annot")), QStringList()) << name.toStdString();
        }
    }

    void useEveryButton() {
        for (QAbstractButton* const button : window->findChildren<QAbstractButton*>()) {
            const bool isPages = button->objectName() == "_saveButton";
            if ((isPages || button->text().startsWith("Save")) && button->isVisible() && button->isEnabled())
                useAllNames(*button, isPages ? part<QAbstractButton>("_importButton") : nullptr);
        }
    }

    QString name, title, file;
    QStringList said;
    std::set<QString> places;
    const MessageBox::ScopedAnswer agreeing{[this](QMessageBox& box) {
        said += box.text();
        return box.standardButtons() & QMessageBox::Yes ? QMessageBox::Yes : QMessageBox::Ok;
    }};
    QTimer hand;
};

} // namespace

TEST_F(Names, AreKeptByEverythingThatIsSaved) {
    const auto measurement = [](int name) {
        return WorkspaceUtilities::getMeasurementPath(TestChartColorSpace_CMYK) + everydayNames[name] + ".mxf";
    };
    auto* const assets = part<AssetTreeView>("assetTreeView");
    for (int number = WorkflowType_Unknown; number <= WorkflowType_AdvancedEditor; ++number) {
        const auto type = eWorkflowType(number);
        if (!window->makePages(type))
            continue;
        window->selectWorkflow(type, TestChartColorSpace_CMYK);
        if (type == WorkflowType_PrinterProfilePro || type == WorkflowType_PrinterProfileOBC) {
            slide("_numberPatchesTss", 200);
            measure();
        } else if (type == WorkflowType_DataAnalysis) {
            emit assets->sgFilesChosen(WorkflowStep_DataSetA, {measurement(0)});
            emit assets->sgFilesChosen(WorkflowStep_DataSetB, {measurement(1)});
        } else if (type == WorkflowType_PatchSetEditor) {
            emit assets->sgFilesChosen(WorkflowStep_PatchSetEditor, {measurement(0)});
        }
        for (bool goesOn = true; goesOn;) {
            QCoreApplication::processEvents();
            if (type == WorkflowType_PrinterProfileOBC && text("_titleLabel") == "OBC")
                createGrays();
            useEveryButton();
            // Read after the buttons have been used, so the last page is saved too before the loop
            // ends.
            goesOn = text("_nextLabel") == "Next";
            if (goesOn)
                click("_nextButton");
        }
        window->onHomeButtonClicked();
    }
    // useAllNames() returns quietly when no dialog comes, so this count of different title and
    // folder pairs keeps the test from passing with too little tried.
    EXPECT_GE(places.size(), 28U) << "some dialogs didn't come";
}
