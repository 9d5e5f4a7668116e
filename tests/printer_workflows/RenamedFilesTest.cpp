/*
 * Drives the application's window to check that pages show the present names of files after these
 * are renamed, and that reopened or imported data is described by its own values. The fixture
 * renames a file on disk and emits SavedFiles::changed, then gathers the visible texts of a page
 * into one string, in which a test looks for the new name and for the absence of the old one.
 * Names that the user typed for the next profile are held apart from names of existing files. Some
 * tests also save a workflow, leave it and load it again.
 */
#include "SharedRecords.h"

#include "assets/AssetTreeView.h"
#include "assets/CorvaneStandardItem.h"
#include "foundation/SavedFiles.h"

#include <QScrollArea>
#include <QTableWidget>

using namespace testing;

namespace {

constexpr auto RGB = TestChartColorSpace_RGB, CMYK = TestChartColorSpace_CMYK;

// Users rename files while pages name them.
class Renamed : public SharedRecords {
protected:
    // All that the page says; the browser of files is beside it.
    std::string saidBy(const QWidget& page) const {
        // Collects texts and tool tips of visible widgets. Cells of a table are items and not
        // widgets, so findChildren() misses them and they are read separately. That needs an item
        // in column 1 of each row.
        QStringList texts;
        for (const QWidget* const part : page.findChildren<QWidget*>()) {
            if (part->isVisible())
                texts += part->property("text").toString() + ' ' + part->toolTip();
            if (const auto* const list = qobject_cast<const QTableWidget*>(part))
                for (int row = 0; row < list->rowCount(); ++row)
                    texts += list->item(row, 1)->text();
        }
        return texts.join('\n').toStdString();
    }
    // Limited to what is inside the scroll area, so a name in the file browser can't satisfy or
    // spoil a check.
    std::string saidByPage() const { return saidBy(*part<QScrollArea>("_scrollArea")->widget()); }

    static QString rename(const QString& path, const QString& name) {
        // The new name stays in the same folder. A leftover file of that name is removed first,
        // because QFile::rename() doesn't overwrite. The signal comes after the rename, so that
        // listeners find the file under its new name, and the new path is returned because the old
        // one is no longer valid.
        const QString other = QFileInfo(path).path() + '/' + name;
        QFile::remove(other);
        EXPECT_TRUE(QFile::rename(path, other)) << qPrintable(path);
        emit SavedFiles::instance()->changed();
        return other;
    }
    QString make(TestChartColorSpace space, const QString& name) const {
        begin(WorkflowType_PrinterProfilePro, space);
        measure();
        return rename(buildSmall(), name);
    }
    QString fileName() const { return control<QLineEdit>("profileNameLineEdit")->text(); }
    void typeName(const QString& name) const {
        auto* const field = control<QLineEdit>("profileNameLineEdit");
        // setText() doesn't emit editingFinished, which Qt sends when a user leaves the field or
        // presses Return, so it is emitted by hand.
        field->setText(name);
        emit field->editingFinished();
    }
};

} // namespace

TEST_F(Renamed, APrintersProfileHasOneNameOnItsPage) {
    const QString made = make(RGB, "Former.icc");
    EXPECT_THAT(saidByPage(), AllOf(HasSubstr("Former.icc"), Not(HasSubstr("Profile 1"))));
    EXPECT_EQ(fileName(), "Former.icc");

    // From here the field holds a name for the next profile, and renaming the present one must
    // change the page's text but not this field.
    typeName("Next");
    const QString present = rename(made, "Present.icc");
    EXPECT_THAT(saidByPage(), AllOf(HasSubstr("Present.icc"), Not(HasSubstr("Former"))));
    EXPECT_EQ(fileName(), "Next");

    // Choosing an existing profile does replace the typed name, by the file's name without its
    // suffix.
    emit navigator().getIccProfileButton()->sgIccProfileDropped(present);
    EXPECT_EQ(fileName(), "Present");
    emit window->sgSaveWorkFlow(folder.filePath("job.pwxf"));
    start(WorkflowType_PrinterQA);
    // The rename happens after the workflow was saved and left, so its file was written while the
    // profile was still called Present.icc. After loading, page and field must both give the new
    // name.
    rename(present, "Latest.icc");
    emit window->sgLoadWorkFlow(folder.filePath("job.pwxf"));
    go(WorkflowStep_IccProfile);
    EXPECT_THAT(saidByPage(), AllOf(HasSubstr("Latest.icc"), Not(HasSubstr("Present"))));
    EXPECT_EQ(fileName(), "Latest.icc");
}

TEST_F(Renamed, TheBrowserStillTellsOfTheSelectedFile) {
    const QString made = make(RGB, "Former.icc");
    emit window->sgRebuildAssetView(WorkflowType_PrinterProfilePro);
    auto* const tree = part<AssetTreeView>("assetTreeView");
    // The row is found by its full path, searching through nested folders and stopping at the
    // first hit.
    const auto rows = tree->model()->match(tree->model()->index(0, 0), CorvaneStandardItem::PathRole, made, 1,
                                           Qt::MatchExactly | Qt::MatchRecursive);
    ASSERT_EQ(rows.size(), 1);
    tree->setCurrentIndex(rows.first());
    // Setting the current index doesn't emit clicked, which a real click would, so both are done.
    emit tree->clicked(rows.first());
    EXPECT_THAT(saidBy(*part("_infoDetails")), HasSubstr("Former.icc"));
    tree->onRenameFile();
    // Renaming opens an editor inside the tree's row. The cast gives null if there is none, and
    // the assertion stops the test before it is used.
    auto* const field = qobject_cast<QLineEdit*>(tree->indexWidget(tree->currentIndex()));
    ASSERT_TRUE(field);
    field->setText("Present");
    QTest::keyClick(field, Qt::Key_Return);
    // The page may follow a little later than the key press, hence the wait. The check for "ICC
    // Version" then shows that the details are still filled in and not just renamed.
    EXPECT_TRUE(QTest::qWaitFor([&] { return saidByPage().find("Present.icc") != std::string::npos; }));
    EXPECT_THAT(saidBy(*part("_infoDetails")), AllOf(HasSubstr("Present.icc"), HasSubstr("ICC Version")));
}

TEST_F(Renamed, ALinksPageNamesItAndWhatItLinks) {
    // The destination is a byte for byte copy of the source, so the page can tell the two apart by
    // name only.
    const QString source = make(CMYK, "Source.icc"), destination = folder.filePath("Destination.icc");
    ASSERT_TRUE(QFile::copy(source, destination));
    window->selectWorkflow(WorkflowType_DeviceLinkProfile, CMYK);
    emit navigator().getSourceProfileButton()->sgSourceProfileDropped(source);
    emit navigator().getDestinationProfileButton()->sgDestinationProfileDropped(destination);
    go(WorkflowStep_DeviceLinkProfileSettings);
    choose("cbTableSize", 0);
    go(WorkflowStep_DeviceLinkProfile);
    typeName("First");
    control<QAbstractButton>("createProfileButton")->click();
    const LinkProfileModel& links = WorkFlow::getLinkProfileInstance()->linkProfileModel();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !links.isProfileCreationInProgress(); }, patience));
    EXPECT_EQ(fileName(), "First.icc");

    // Typed before the renames: the field now speaks of the next link, so it has to keep "Second"
    // while the page follows the files.
    typeName("Second");
    rename(links.getLastProfileCreatedFileName(), "Renamed.icc");
    // The source is renamed after the link was made, so the page must follow the link and its
    // source separately.
    rename(source, "Origin.icc");
    EXPECT_THAT(saidByPage(),
                AllOf(HasSubstr("Device Link Profile: Renamed.icc"), HasSubstr("Source Profile: Origin.icc"),
                      Not(HasSubstr("First")), Not(HasSubstr("Source.icc"))));
    EXPECT_EQ(fileName(), "Second");
}

TEST_F(Renamed, ComparedMeasurementsAndReferencesHaveTheirPresentNames) {
    const MismatchAcceptor acceptor;
    begin(WorkflowType_PrinterProfilePro, CMYK, 400);
    QStringList files;
    for (const double dotGain : {0.1, 0.2}) {
        measure({{.dotGain = dotGain}});
        files += folder.filePath(QStringLiteral("Print %1.mxf").arg(dotGain));
        ASSERT_TRUE(MeasurementModel::current().saveMeasurements(files.last()));
    }
    window->selectWorkflow(WorkflowType_DataAnalysis, CMYK);
    emit navigator().getDataSetAButton()->sgDataA_Dropped(files[0]);
    emit navigator().getDataSetBButton()->sgDataB_Dropped(files[1]);
    go(WorkflowStep_Comparison);
    EXPECT_THAT(saidByPage(), AllOf(HasSubstr("Print 0.1.mxf"), HasSubstr("Print 0.2.mxf")));
    rename(files[0], "Present.mxf");
    // The comparison page is checked first, as it was open during the rename; the page of the
    // first data set is entered afterwards.
    for (const eWorkflowStep step : {WorkflowStep_Comparison, WorkflowStep_DataSetA}) {
        go(step);
        EXPECT_THAT(saidByPage(), AllOf(HasSubstr("Present.mxf"), Not(HasSubstr("Print 0.1"))));
    }

    start(WorkflowType_PrinterQA);
    go(WorkflowStep_PatchSet);
    choose("_controlWedgeComboBox",
           part<QComboBox>("_controlWedgeComboBox")->findData(int(ControlWedgeType_UgraFograV3AED)));
    // The reference is measured with a dot gain of 0.1 and saved, then the print itself with 0.2,
    // so the report compares two different sets of readings.
    measure({{.dotGain = 0.1}});
    const QString aim = folder.filePath("Aim.mxf");
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(aim));
    measure({{.dotGain = 0.2}});
    emit navigator().getPrinterQAReferenceButton()->sgMeasurementDropped(aim);
    go(WorkflowStep_QAReport);
    EXPECT_THAT(saidByPage(), HasSubstr("Aim.mxf"));
    // There is no go() between the rename and the check, so the open report has to change by
    // itself.
    rename(aim, "Standard.mxf");
    EXPECT_THAT(saidByPage(), AllOf(HasSubstr("Standard.mxf"), Not(HasSubstr("Aim"))));
}

// Which began with the name of the last profile that was looked at
TEST_F(Renamed, TheLightingToolBeginsWithItsOwnLight) {
    const QString profile = make(RGB, "Paper.icc");
    // The page must show Paper first; otherwise its absence in the lighting tool would prove
    // nothing.
    emit navigator().getIccProfileButton()->sgIccProfileDropped(profile);
    go(WorkflowStep_LightingParameters);
    EXPECT_THAT(saidByPage(), HasSubstr("Paper"));
    window->selectWorkflow(WorkflowType_LightingTool, RGB);
    EXPECT_THAT(saidByPage(), AllOf(HasSubstr("Default Lighting"), Not(HasSubstr("Paper"))));
}

TEST_F(Renamed, AReopenedPrintSaysHowItsReferenceWasMeasured) {
    start(WorkflowType_PrinterQA);
    go(WorkflowStep_PrinterQAReference);
    // Picks an entry other than the first, so a reopened print that fell back to the first would
    // be noticed.
    choose("_referenceMeasurementComboBox", 1);
    const auto standard = [&] { return control("_calibrationLbl")->property("text").toString().toStdString(); };
    const std::string former = standard();
    EXPECT_THAT(former, HasSubstr("Reference"));
    emit window->sgSaveWorkFlow(folder.filePath("print.pwxf"));
    // Leaves the print for another workflow, so that the text compared at the end comes from
    // loading.
    start(WorkflowType_PrinterProfilePro);
    emit window->sgLoadWorkFlow(folder.filePath("print.pwxf"));
    go(WorkflowStep_PrinterQAReference);
    EXPECT_EQ(standard(), former);
}

TEST_F(Renamed, AChartThatWasBroughtHasAsManyPatchesAsItHas) {
    begin(WorkflowType_PrinterProfilePro, RGB, 400);
    measure();
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(folder.filePath("small.mxf")));
    // Reads the number from the slider as the user sees it, not from the chart behind it.
    const auto count = [&] { return part<RowanStyleSliderWidget>("_numberPatchesTss")->data(); };
    const float own = count();
    // Another workflow, whose slider has had no part in the chart that was measured. Dropping the
    // measurement brings that chart along, and the slider must show its number: the same as the
    // chart reports and the same as in the workflow it came from.
    window->selectWorkflow(WorkflowType_PrinterProfileOBC, RGB);
    go(WorkflowStep_Measurement);
    emit navigator().getMeasurementButton()->sgMeasurementDropped(folder.filePath("small.mxf"));
    go(WorkflowStep_PatchSet);
    EXPECT_EQ(count(), chart().getNumberOfCorePatches());
    EXPECT_EQ(count(), own);
}
