/*
 * Edits, saves and loads patch sets through the table of the editor page, and in one test through
 * its model alone. Values are set as cell texts, and the table is read back as one string per
 * patch, so the checks cover what the user would see. Files written by a test are loaded again in
 * the same test to prove that nothing is lost on the way. A file that can't be read has to leave
 * both the patches and the colour space as they were.
 */
#include "Pages.h"

#include "colour/CmykColorValue.h"
#include "engine/CxfWrapper.h"
#include "files/cgats/CGATSOptionsDialog.h"
#include "printer/patchsets/PatchSetEditorModel.h"
#include "printer/patchsets/PatchSetEditorView.h"
#include "workflow/WorkflowModel.h"

#include <QLabel>
#include <QLineEdit>
#include <QTableWidget>

using namespace testing;

namespace {

class Editor : public PrinterPagesTest {
protected:
    Editor() { window->selectWorkflow(WorkflowType_PatchSetEditor, TestChartColorSpace_CMYK); }

    PatchSetEditorView& page() const { return *part<PatchSetEditorView>("PatchSetEditorForm"); }
    QTableWidget& table() const { return *part<QTableWidget>("tableWidget"); }
    // The cell must exist already, as item() gives null for one that doesn't. Add a patch before
    // typing.
    void type(int row, int column, const QString& value) const { table().item(row, column)->setText(value); }
    // Starts at column 1, since column 0 only shows the colour of the patch. A CMYK row reads like
    // "100 12.5 0 0".
    std::vector<std::string> rows() const {
        std::vector<std::string> all;
        for (int row = 0; row < table().rowCount(); ++row) {
            QStringList values;
            for (int column = 1; column < table().columnCount(); ++column)
                values += table().item(row, column)->text();
            all.push_back(values.join(' ').toStdString());
        }
        return all;
    }
};

// Patches that differ only in black, so that one number is enough to recognise each.
QList<YKCT::Patch> blacks(std::initializer_list<double> percents) {
    QList<YKCT::Patch> patches;
    for (const double percent : percents) {
        patches += YKCT::Patch();
        patches.last().addTargetColor(YKCT::CmykColorValue(QVector<double>{0, 0, 0, percent}));
    }
    return patches;
}

} // namespace

TEST_F(Editor, TakesOnlyValuesThatTheDeviceHas) {
    const char* const needPatches[] = {"_saveButton", "_btnDeletePatch", "_btnClearPatches"};
    for (const char* const button : needPatches)
        EXPECT_FALSE(part(button)->isEnabled()) << button;
    press("_btnAddPatch");
    for (const char* const button : needPatches)
        EXPECT_TRUE(part(button)->isEnabled()) << button;
    // The colour of a patch without ink, kept to compare with once cyan is at 100.
    const QColor paper = table().item(0, 0)->background().color();
    type(0, 1, "100");
    // A comma is taken as the decimal point and shown as 12.5. Each wrong text after it has to
    // leave this value in place.
    type(0, 2, "12,5");
    for (const char* wrong : {"100.5", "-1", "nan", "cyan", ""})
        type(0, 2, wrong);
    EXPECT_THAT(rows(), ElementsAre("100 12.5 0 0"));
    EXPECT_LT(table().item(0, 0)->background().color().red(), paper.red() - 100);

    press("_btnClearPatches");
    choose("cbColorSpace", TestChartColorSpace_RGB);
    press("_btnAddPatch");
    type(0, 1, "200");
    // A new RGB patch starts at 255 in each channel, as the untouched blue shows, and 256 must not
    // get past that.
    type(0, 2, "256");
    EXPECT_THAT(rows(), ElementsAre("200 255 255"));
}

TEST_F(Editor, TabLeadsOnAndAddsPatches) {
    press("_btnAddPatch");
    // Events are processed after each key, so that a row added by one Tab is there for the next.
    const auto tabs = [&](int count) {
        while (count-- > 0) {
            QTest::keyClick(&table(), Qt::Key_Tab);
            QCoreApplication::processEvents();
        }
        return std::pair(table().currentRow(), table().currentColumn());
    };
    // From the first value: three steps reach column 4, the fourth adds a patch and goes to its
    // first value, past the colour column.
    EXPECT_EQ(tabs(4), std::pair(1, 1));
    table().setCurrentCell(0, 4);
    EXPECT_EQ(tabs(1), std::pair(1, 1));
    // The Tab from the end of row 0 found a row below it and must not add a third.
    EXPECT_EQ(table().rowCount(), 2);
}

TEST_F(Editor, SavesWhatTheTableShowsInEveryFormat) {
    for (int row = 0; row < 4; ++row) {
        press("_btnAddPatch");
        type(row, 3, QString::number(10 * row + 0.5));
    }
    // The patch added last is the current one, and there is nothing below it.
    EXPECT_FALSE(part("_btnMoveDown")->isEnabled());
    // The third column goes from 0.5, 10.5, 20.5, 30.5 to 0.5, 10.5, 30.5, 20.5; deleting the
    // first row leaves the expected three. They are out of order on purpose, so that a format that
    // sorted them would be noticed.
    press("_btnMoveUp");
    table().setCurrentCell(0, 1);
    press("_btnDeletePatch");
    const auto expected = ElementsAre("0 0 10.5 0", "0 0 30.5 0", "0 0 20.5 0");
    ASSERT_THAT(rows(), expected);

    const std::tuple<const char*, const char*, const char*> formats[] = {{"a.pxf", "Patch set", "Patch sets"},
                                                                         {"b.cxf", "Cxf", "Cxf"},
                                                                         {"c.txt", "Chromaforge", "CGATS"},
                                                                         {"d.txt", "Gamutsmith5", "CGATS"},
                                                                         {"e.txt", "TDT", "TDT"}};
    for (const auto& [name, saveFilter, openFilter] : formats)
        pressAndName("_saveButton", folder.filePath(name), saveFilter);
    for (const auto& [name, saveFilter, openFilter] : formats) {
        // Without this an import that did nothing would pass, as the table would still show the
        // right rows.
        press("_btnClearPatches");
        ASSERT_THAT(rows(), IsEmpty());
        pressAndName("_importButton", folder.filePath(name), openFilter);
        EXPECT_THAT(rows(), expected) << name;
    }
    // Files bring their colour space along.
    for (const char* name : {"a.pxf", "c.txt"}) {
        choose("cbColorSpace", TestChartColorSpace_RGB);
        page().onPatchSetDropped(folder.filePath(name));
        EXPECT_THAT(rows(), expected) << name;
        EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_CMYK);
    }
    for (const char* name : {"x.pxf", "x.cxf", "x.txt", "x.xml"}) {
        // Drops the message of the round before, which would otherwise satisfy the next check.
        messages.clear();
        page().onPatchSetDropped(write(name, "abc"));
        EXPECT_THAT(messages, Contains("Cannot load patch set file")) << name;
        EXPECT_THAT(rows(), expected) << name;
    }
}

TEST_F(Editor, ATextWithoutInksKeepsNoPatches) {
    press("_btnAddPatch");
    type(0, 3, "50");
    // Replaces the dialog for the CGATS options: it switches off the ink values and accepts. The
    // hook is static and outlasts the test, so the former one is put back right after saving.
    const auto runDialog = std::exchange(CxfWrapper::runDialog, [](QDialog& dialog) {
        static_cast<CGATSOptionsDialog&>(dialog).options.writeInkColorValues = false;
        return int(QDialog::Accepted);
    });
    pressAndName("_saveButton", folder.filePath("bare.txt"), "Custom");
    CxfWrapper::runDialog = runDialog;
    EXPECT_THAT(messages, ElementsAre(HasSubstr("bare.txt can't bring the patches back")));
}

TEST_F(Editor, TheTitleIsThatOfTheSet) {
    const auto title = [&] { return page().findChild<QLabel*>("_titleLabel")->text(); };
    press("_btnAddPatch");
    // The suffix also serves as the filter that picks the format, "pxf" or "cxf".
    for (const char* const name : {"First.pxf", "Second.cxf"})
        pressAndName("_saveButton", folder.filePath(name), QFileInfo(name).suffix());
    for (const char* const name : {"First", "Second"}) {
        page().onPatchSetDropped(folder.filePath(name + QString(*name == 'F' ? ".pxf" : ".cxf")));
        EXPECT_EQ(title(), name);
    }
    // Another colour space starts another set, so the title of the loaded file has to go.
    choose("cbColorSpace", TestChartColorSpace_RGB);
    EXPECT_EQ(title(), "");
}

TEST_F(Editor, EditsPatchesOfAllGroupsOnce) {
    PatchSetEditorModel model;
    model.chart().colorSpace = TestChartColorSpace_CMYK;
    model.chart().setCorePatches(blacks({1, 2, 3}));
    model.chart().setImagePatches(blacks({4, 5}));
    model.chart().setSpotColorPatches(blacks({6}));
    // The chart goes through a file first, so that the groups tested are those the loader makes.
    ASSERT_TRUE(model.savePatchSet(folder.filePath("Groups.pxf"), "*.pxf"));
    ASSERT_TRUE(model.loadPatchSetFile(folder.filePath("Groups.pxf"), {}));
    ASSERT_EQ(model.chart().getNumberImageExtractPatches(), 2);
    // Rows count on through the groups: 0 to 2 are core patches, so row 3 is the first image
    // patch, and its black goes from 4 to 44.
    model.setValue(3, 3, 44);
    EXPECT_EQ(valuesOf(model.chart().getTestChartPatches()), valuesOf(blacks({1, 2, 3, 44, 5, 6})));
    ASSERT_TRUE(model.loadPatchSetFile(folder.filePath("Groups.pxf"), {}));
    // Has to empty the image and spot colour groups too, or their three patches would be left.
    model.setPatches({});
    EXPECT_EQ(model.patchCount(), 0);
}

TEST_F(Editor, KeepsItsPatchesWhenTheWindowComesBack) {
    choose("cbColorSpace", TestChartColorSpace_CMYKPlus1);
    press("_btnAddPatch");
    // Coming back shows the page again, which must not start it afresh and lose the patch.
    window->showMinimized();
    QCoreApplication::processEvents();
    window->showNormal();
    QCoreApplication::processEvents();
    part<QLineEdit>("_plusNColorNameLineEdit")->setText("Tangerine");
    press("_applyButton");
    // Column 0 is the colour and 1 to 4 are CMYK, so the extra ink has column 5. Naming it must
    // keep the patch with its five values.
    EXPECT_EQ(table().horizontalHeaderItem(5)->text(), "Tangerine");
    EXPECT_THAT(rows(), ElementsAre("0 0 0 0 0"));
    window->onHomeButtonClicked();
    window->selectWorkflow(WorkflowType_PatchSetEditor, TestChartColorSpace_CMYK);
    EXPECT_THAT(rows(), IsEmpty());
}

TEST_F(Editor, TakesTheColourSpaceOfAnXmlChart) {
    const QByteArray xml =
        "<root colorSpace='RGB'><pages><targetPage totalPatches='2' index='1' Priority='Row' Rows='1' Columns='2'>"
        "<patchSpec deviceValues='255 0 0'/><patchSpec deviceValues='0 0 128'/></targetPage></pages></root>";
    // Takes one value from the second patch, so an RGB patch has only two. Although the file names
    // its colour space before the patches, the failed load must leave CMYK in place.
    page().onPatchSetDropped(write("Cut.xml", QByteArray(xml).replace("0 0 128", "0 0")));
    EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_CMYK);
    page().onPatchSetDropped(write("Chart.xml", xml));
    EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_RGB);
    EXPECT_THAT(rows(), ElementsAre("255 0 0", "0 0 128"));
    // Exactly one message, from the cut file; the whole one loads without any.
    EXPECT_THAT(messages, ElementsAre("Cannot load patch set file"));
}
