/*
 * These tests try the ways in which a user can lose work that is in no file, and count the
 * warnings about it. Every message box goes through one handler, which notes whether it is such a
 * warning and answers it as the test has set. Many tests call mayLoseUnsavedWork() directly: with
 * the answer at No, it is true only if there was nothing to ask. Files are renamed or deleted in
 * between, since readings count as saved only while a file that holds them exists.
 */
#include "printer_settings/Workshop.h"
#include "workflow/Program.h"

#include "printer/measurement/MeasureReferenceChartWorkflow.h"
#include "printer/measurement/MeasurementWidgetForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkspaceUtilities.h"

#include <QHeaderView>
#include <QTableWidget>

using namespace testing;

namespace {

// Someone who has worked for an hour, and clicks on.
class Leaving : public Workshop {
protected:
    // The verification workflow takes its patches from a control wedge, so the number of patches
    // is set only for the others.
    void begin(eWorkflowType type, TestChartColorSpace space = TestChartColorSpace_CMYK) const {
        window->selectWorkflow(type, space);
        if (type != WorkflowType_PrinterQA)
            slide("_numberPatchesTss", 400);
    }
    // Leaves readings that count as being in no file. The page's signal is sent by hand because
    // measure() does not go through its buttons. The page is kept, so that tests can later send
    // sgMeasurementsStored from it as the counterpart.
    void measureUnsaved() {
        measure();
        go(WorkflowStep_Measurement);
        measuringPage = window->findChild<MeasurementWidgetForm*>();
        emit measuringPage->sgMeasurementTaken(true);
    }
    int questions() const { return std::ranges::count(asked, true); }

    MeasurementWidgetForm* measuringPage = nullptr;
    QMessageBox::StandardButton answer = QMessageBox::No;
    std::vector<bool> asked; // each box: whether about what is in no file
    // Warnings are recognised by their wording, so questions() stays at 0 if that text changes.
    // They get the chosen answer; any other box gets No where it has that button, and Ok
    // otherwise. A test that wants an overwrite or a copy agreed to puts a ScopedAnswer of its own
    // around that step.
    const MessageBox::ScopedAnswer hasty{[this](QMessageBox& box) {
        asked.push_back(box.text().contains("not been saved"));
        return asked.back() ? answer : box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok;
    }};
};

} // namespace

// Each way is tried three times: the user stays, has saved, or goes on all the same.
TEST_F(Leaving, ReadingsAreGivenUpOnPurposeOnly) {
    begin(WorkflowType_PrinterProfilePro);
    // This first measurement only supplies the measurement file and the profile that some of the
    // ways below drop onto the window.
    measure();
    const QString readings = folder.filePath("other.mxf");
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(readings));
    const QString profile = buildSmall();
    ASSERT_FALSE(profile.isEmpty());
    auto* const page = window->findChild<PrinterIccProfileView*>();
    constexpr auto pro = WorkflowType_PrinterProfilePro, quality = WorkflowType_PrinterQA;
    const auto onPatchSet = [this](const std::function<void()>& act) {
        // The action is captured by copy, because the function passed in is a temporary that is
        // gone by the time the way is tried.
        return [=, this] {
            go(WorkflowStep_PatchSet);
            act();
        };
    };
    const struct {
        const char* name;
        eWorkflowType workflow;
        std::function<void()> go;
    } ways[] = {
        {"the number of patches", pro, onPatchSet([&] { slide("_numberPatchesTss", 500); })},
        {"the weighting", pro, onPatchSet([&] { slide("_darkLightRatioTss", 20); })},
        {"the ink limit", pro, onPatchSet([&] { slide("_inkLimitingTss", 260); })},
        {"the order of patches", pro, onPatchSet([&] { press("_scrambleCheckBox"); })},
        {"a patch set", pro, [&] { emit navigator().getPatchSetButton()->sgIccProfileDropped(profile); }},
        {"a test chart", pro, [&] { emit navigator().getTestChartButton()->sgIccProfileDropped(profile); }},
        {"a measurement", pro, [&] { emit navigator().getMeasurementButton()->sgMeasurementDropped(readings); }},
        {"a profile's readings", pro, [&] { emit navigator().getMeasurementButton()->sgIccProfileDropped(profile); }},
        {"a profile", pro, [&] { emit navigator().getIccProfileButton()->sgIccProfileDropped(profile); }},
        {"the 2nd iteration", pro,
         [&] { emit page->sgStartIterativeProfileWithProfileName(profile, WorkflowType_PrinterProfileOptimization); }},
        {"the proof", pro,
         [&] { emit page->sgStartIterativeProfileWithProfileName(profile, WorkflowType_SwatchbayProof); }},
        {"another wedge", quality, onPatchSet([&] {
             choose("_controlWedgeComboBox",
                    part<QComboBox>("_controlWedgeComboBox")->findData(int(ControlWedgeType_IDEAlliance2009)));
         })},
        {"another workflow", quality, [&] { window->startWorkflow(pro, TestChartColorSpace_CMYK); }},
        {"the start page", pro, [&] { window->onHomeButtonClicked(); }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.name);
        begin(way.workflow);
        measureUnsaved();
        const DeviceColors chartPatches = patches();

        asked.clear();
        // Staying: there is exactly one question, and after No the readings, the patches and the
        // workflow are all still there.
        answer = QMessageBox::No;
        way.go();
        EXPECT_EQ(questions(), 1);
        EXPECT_TRUE(chart().hasMeasuredColor());
        EXPECT_EQ(patches(), chartPatches);
        EXPECT_EQ(ActiveWorkflow::type, way.workflow);

        // Saved: once the page reports the readings as stored, the same way is open without a
        // question.
        emit measuringPage->sgMeasurementsStored();
        asked.clear();
        way.go();
        EXPECT_EQ(questions(), 0);

        // The way that was just taken may have led elsewhere, so workflow and readings are set up
        // again.
        begin(way.workflow);
        measureUnsaved();
        asked.clear();
        answer = QMessageBox::Yes;
        // The way is taken twice but may ask only once, because the first Yes has already given up
        // the readings.
        way.go();
        way.go();
        EXPECT_EQ(questions(), 1) << "there is nothing left to ask about";
    }
}

TEST_F(Leaving, AsksBeforeTextFilesOfOtherNamesAreOverwritten) {
    begin(WorkflowType_PrinterProfilePro);
    measureUnsaved();
    // The user types "Paper", but the text format writes Paper_M0.txt and Paper_M2.txt, so a check
    // of the typed name alone would not notice this file.
    const QString former = write("Paper_M0.txt", "an hour's work");
    const auto save = [&] { pressAndName("_saveButton", folder.filePath("Paper"), "Chromaforge CGATS Spectral"); };
    save();
    // All boxes are counted here, not just warnings about unsaved work: this one is about
    // overwriting, and the handler refuses it.
    EXPECT_EQ(asked.size(), 1);
    // Still the 14 characters written above. The file for the other light must be absent too, so a
    // refusal leaves no half of the export behind.
    EXPECT_EQ(QFileInfo(former).size(), 14);
    EXPECT_FALSE(QFile::exists(folder.filePath("Paper_M2.txt")));
    QFile::remove(former);
    asked.clear();
    save();
    EXPECT_THAT(asked, IsEmpty());
    EXPECT_TRUE(QFile::exists(folder.filePath("Paper_M2.txt")));
}

TEST_F(Leaving, OnlyAFirstProfileIsACopyOfItsReadings) {
    QString profile;
    for (const eWorkflowType type : {WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOptimization}) {
        window->selectWorkflow(type, TestChartColorSpace_CMYK);
        // The first round has no profile yet and makes one, which the second round then optimises.
        const bool optimises = !profile.isEmpty();
        if (optimises)
            emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
        slide("_numberPatchesTss", optimises ? 60 : 400);
        measureUnsaved();
        profile = buildSmall();
        ASSERT_FALSE(profile.isEmpty());
        asked.clear();
        window->startWorkflow(WorkflowType_DataAnalysis, TestChartColorSpace_CMYK);
        // The flag serves as the expected number: 0 questions after the first profile, 1 after the
        // optimised one, although both were built from the readings just taken.
        EXPECT_EQ(questions(), optimises);
    }
}

TEST_F(Leaving, AProfileThatIsMadeAnewWithoutItsReadingsWasTheirOnlyCopy) {
    begin(WorkflowType_PrinterProfilePro);
    measureUnsaved();
    const QString profile = buildSmall();
    press("_enableCxfChk");
    {
        // The handler of the fixture would refuse to overwrite the profile. This one agrees, and
        // ends with the block so that the warning below is counted again.
        const MessageBox::ScopedAnswer overwrites(QMessageBox::Yes);
        control<QLineEdit>("profileNameLineEdit")->setText(QFileInfo(profile).completeBaseName());
        // Setting the text from code does not make a line edit send this signal.
        emit control<QLineEdit>("profileNameLineEdit")->editingFinished();
        press("createProfileButton");
        // The same path shows that the former profile was replaced and not joined by a second one.
        ASSERT_EQ(finishBuild(), profile);
    }
    asked.clear();
    window->onHomeButtonClicked();
    EXPECT_EQ(questions(), 1);
}

TEST_F(Leaving, AnyProfileWithTheReadingsIsACopyOfThem) {
    begin(WorkflowType_PrinterProfilePro);
    measureUnsaved();
    // Both profiles are built before the loop begins. When the first is deleted, the second still
    // holds the readings, so the next round must pass without a question too.
    for (const QString& profile : {buildSmall(), buildSmall()}) {
        asked.clear();
        EXPECT_TRUE(mayLoseUnsavedWork());
        EXPECT_EQ(questions(), 0);
        ASSERT_TRUE(QFile::remove(profile));
    }
    EXPECT_FALSE(mayLoseUnsavedWork());
    // The list was last cleared before the final profile was removed, so this one question belongs
    // to the call above.
    EXPECT_EQ(questions(), 1);
}

// The program that watches the folder may take it while nobody looks any more.
TEST_F(Leaving, AProfileInAHotFolderIsNoCopyOfThem) {
    begin(WorkflowType_PrinterProfilePro);
    measureUnsaved();
    settings().setAToBTableSize(AtoBTableSize_Small);
    settings().setBToATableSize(BtoATableSize_Small);
    auto& hotFolders = static_cast<HotFolderProfileModel&>(profiles());
    hotFolders.addNewHotFolder(folder.path());
    go(WorkflowStep_IccProfile);
    // In the first round the profile goes to the hot folder only, in the second to the user's
    // folder as well. Only that second copy makes it all right to leave.
    for (const bool isElsewhereToo : {false, true}) {
        WorkflowSettings::getInstance()->setSaveToSystemFodler(false);
        WorkflowSettings::getInstance()->setSaveToUserFodler(isElsewhereToo);
        control<QAbstractButton>("createProfileButton")->click();
        EXPECT_EQ(QFileInfo(finishBuild()).path() == folder.path(), !isElsewhereToo);
        EXPECT_EQ(mayLoseUnsavedWork(), isElsewhereToo);
        // Clears the hot folder for the next round. If it holds no profile, value(0) gives an
        // empty entry and the removal fails the test.
        ASSERT_TRUE(QFile::remove(QDir(folder.path()).entryInfoList({"*.icc"}).value(0).filePath()));
    }
    hotFolders.removeNewHotFolder(folder.path());
}

TEST_F(Leaving, ReadingsFromAFileAreSavedAsLongAsItHoldsThem) {
    begin(WorkflowType_PrinterProfilePro);
    measureUnsaved();
    const QString own = folder.filePath("Monday.mxf");
    pressAndName("_saveButton", own);
    const QString workflow = folder.filePath("Monday.pwxf");
    emit window->sgSaveWorkFlow(workflow);
    const QString profile = buildSmall();
    auto *const measurement = navigator().getMeasurementButton(), *const icc = navigator().getIccProfileButton();
    // Each pair names a file and a way in which the readings come to be in it. The last one goes
    // in the other direction: new readings are saved into an existing workflow file.
    const std::pair<QString, std::function<void()>> ways[] = {
        {own, [&] { emit measurement->sgMeasurementDropped(own); }},
        {profile, [&] { emit icc->sgIccProfileDropped(profile); }},
        {profile, [&] { emit measurement->sgIccProfileDropped(profile); }},
        {workflow, [&] { emit window->sgLoadWorkFlow(workflow); }},
        {workflow,
         [&] {
             measureUnsaved();
             emit window->sgSaveWorkFlow(workflow);
         }},
    };
    for (const auto& [file, open] : ways) {
        SCOPED_TRACE(file.toStdString());
        open();
        asked.clear();
        EXPECT_TRUE(mayLoseUnsavedWork());
        // The other files with these readings stay where they are, yet moving this one away is
        // enough to bring back the question.
        ASSERT_TRUE(QFile::rename(file, file + ".away"));
        EXPECT_FALSE(mayLoseUnsavedWork());
        // Covers both calls since the list was cleared, so it also shows that the first one asked
        // nothing.
        EXPECT_EQ(questions(), 1);
        // Later ways use the same files again, so each is put back under its name.
        ASSERT_TRUE(QFile::rename(file + ".away", file));
    }
    {
        // From here on, files are dropped and the offer to copy them is accepted. The original can
        // then disappear without a warning, because the copy still holds the readings.
        const MessageBox::ScopedAnswer copiesIt(QMessageBox::Yes);
        EXPECT_TRUE(DroppedFiles::fromDesktop({workflow}).dropOn(navigator().getPatchSetButton()));
    }
    ASSERT_TRUE(QFile::remove(workflow)); // with the stick that it was on
    EXPECT_TRUE(mayLoseUnsavedWork());
    const QString lent = folder.filePath("Lent.icc");
    ASSERT_TRUE(QFile::copy(profile, lent));
    {
        const MessageBox::ScopedAnswer copiesIt(QMessageBox::Yes);
        emit icc->sgIccProfileDropped(lent);
    }
    ASSERT_TRUE(QFile::remove(lent));
    EXPECT_TRUE(mayLoseUnsavedWork());
    {
        const MessageBox::ScopedAnswer copiesIt(QMessageBox::Yes);
        emit measurement->sgMeasurementDropped(own);
    }
    ASSERT_TRUE(QFile::remove(own));
    EXPECT_TRUE(mayLoseUnsavedWork());
    // The copy keeps the name of its original. With it the last file that counted is gone, and the
    // question returns.
    ASSERT_TRUE(QFile::remove(WorkspaceUtilities::getMeasurementPath(TestChartColorSpace_CMYK) + "Monday.mxf"));
    EXPECT_FALSE(mayLoseUnsavedWork());
}

TEST_F(Leaving, ReadingsFromAReferenceAreSavedAsLongAsItIsThere) {
    begin(WorkflowType_PrinterProfilePro);
    measure();
    const QString reference = folder.filePath("Reference.rmxf");
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(reference));
    window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_CMYK);
    auto* const workflow = WorkFlow::getMeasureReferenceChartInstance();
    // Here the readings come straight from the reference file, and so depend on it alone.
    ASSERT_EQ(workflow->loadMeasurementFile(reference), MeasureReferenceChartWorkflow::Imported);
    EXPECT_TRUE(mayLoseUnsavedWork());
    ASSERT_TRUE(QFile::remove(reference));
    EXPECT_FALSE(mayLoseUnsavedWork());
}

TEST_F(Leaving, ALinearizationIsOneMoreCopyOfItsReadings) {
    begin(WorkflowType_PrinterProfileLinearization);
    measureUnsaved();
    const QString own = folder.filePath("Ramps.mxf");
    pressAndName("_saveButton", own);
    go(WorkflowStep_Linearization);
    press("_btnCreate");
    const QString folderOfThem = WorkspaceUtilities::getLinearizationResultsPath(TestChartColorSpace_CMYK);
    // Sorting by time puts the newest file first, which is the one that has just been created.
    const QString linearization = QDir(folderOfThem).entryInfoList({"*.rxf"}, QDir::Files, QDir::Time)[0].filePath();
    // Either file is enough: first only the linearization is left, then only the measurement file,
    // and the question comes once both are gone.
    ASSERT_TRUE(QFile::rename(own, own + ".away"));
    EXPECT_TRUE(mayLoseUnsavedWork());
    ASSERT_TRUE(QFile::rename(own + ".away", own));
    ASSERT_TRUE(QFile::remove(linearization));
    EXPECT_TRUE(mayLoseUnsavedWork()) << "the measurement file has them";
    ASSERT_TRUE(QFile::remove(own));
    EXPECT_FALSE(mayLoseUnsavedWork());
}

TEST_F(Leaving, ATextWithoutSpectraIsNoCopyOfThem) {
    // The order matters. The text with CIELab values leaves the readings unsaved, so leaving asks
    // once, and the No keeps them for the second round. The spectral text then stores them, and
    // nothing is asked.
    const std::pair<const char*, int> formats[] = {{"Chromaforge CGATS CIELab", 1}, {"Chromaforge CGATS Spectral", 0}};
    begin(WorkflowType_PrinterProfilePro);
    measureUnsaved();
    for (const auto& [format, expected] : formats) {
        SCOPED_TRACE(format);
        pressAndName("_saveButton", folder.filePath(format), format);
        asked.clear();
        window->startWorkflow(WorkflowType_DataAnalysis, TestChartColorSpace_CMYK);
        EXPECT_EQ(questions(), expected);
    }
}

// A measurement file has no room for them.
TEST_F(Leaving, GraysMatchedByEyeAreGivenUpOnPurposeOnly) {
    begin(WorkflowType_PrinterProfileOBC);
    measureUnsaved();
    createGrays();
    chooseText("_N8ComboBox", "C");
    // Marks the readings as stored, so that the question below can only be about the greys.
    emit measuringPage->sgMeasurementsStored();
    asked.clear();
    window->onHomeButtonClicked();
    EXPECT_EQ(questions(), 1);
    const QString file = folder.filePath("mine.oxf");
    pressAndName("_saveButton", file);
    EXPECT_TRUE(mayLoseUnsavedWork());
    ASSERT_TRUE(QFile::rename(file, file + ".away"));
    EXPECT_FALSE(mayLoseUnsavedWork()) << "no file has them any more";
    ASSERT_TRUE(QFile::rename(file + ".away", file));

    measureUnsaved();
    // Dropping the file may replace the new readings, which is agreed to here. The answer then
    // goes back to No, so that a later question would be noticed.
    answer = QMessageBox::Yes;
    emit navigator().getOBCParametersButton()->sgMeasurementDropped(file);
    answer = QMessageBox::No;
    asked.clear();
    window->onHomeButtonClicked();
    EXPECT_EQ(questions(), 0) << "they are from a file";

    window->selectWorkflow(WorkflowType_PrinterProfileOBC, TestChartColorSpace_CMYK);
    answer = QMessageBox::Yes;
    emit navigator().getOBCParametersButton()->sgMeasurementDropped(file);
    const QString profile = buildSmall();
    ASSERT_FALSE(profile.isEmpty());
    press("_enableCxfChk");
    go(WorkflowStep_OBC);
    // Changes a match after the profile was built, so that the greys differ from the profile's
    // until it is dropped.
    chooseText("_N8ComboBox", "B");
    emit navigator().getIccProfileButton()->sgIccProfileDropped(profile);
    EXPECT_TRUE(chart().hasMeasuredColor());
    // With No as the answer, the call below can be true only if it asks nothing.
    answer = QMessageBox::No;
    asked.clear();
    EXPECT_TRUE(mayLoseUnsavedWork());
    EXPECT_EQ(questions(), 0) << "they are from a profile";
}

TEST_F(Leaving, ATextOfAnOptimisationGoesOnWithIt) {
    begin(WorkflowType_PrinterProfilePro);
    measure();
    const QString profile = buildSmall();
    window->selectWorkflow(WorkflowType_PrinterProfileOptimization, TestChartColorSpace_CMYK);
    emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
    slide("_numberPatchesTss", 60);
    measureUnsaved();
    const DeviceColors printed = patches();
    pressAndName("_saveButton", folder.filePath("more.txt"), "Chromaforge CGATS Spectral");
    asked.clear();
    go(WorkflowStep_PatchSet);
    // The readings are in the text file by now, so the patch set may change without a question.
    // Dropping the file afterwards has to bring back the printed patches in place of these.
    slide("_numberPatchesTss", 80);
    EXPECT_EQ(questions(), 0);
    emit navigator().getMeasurementButton()->sgMeasurementDropped(folder.filePath("more_M2.txt"));
    ASSERT_EQ(patches().size(), printed.size());
    // The optimisation must still know which profile it improves, and be able to build from the
    // readings that came back.
    EXPECT_EQ(chart().getOptimizeProfile(), profile);
    EXPECT_FALSE(buildSmall().isEmpty());
}

// --- The editor of patch sets

TEST_F(Leaving, TypedPatchesAreGivenUpOnPurposeOnly) {
    window->selectWorkflow(WorkflowType_PatchSetEditor, TestChartColorSpace_CMYK);
    auto* const table = part<QTableWidget>("tableWidget");
    for (int row = 0; row < 3; ++row) {
        press("_btnAddPatch");
        table->item(row, 1)->setText(QString::number(10 * row));
    }
    // The answer stays at No throughout, so each way must ask once and leave all three rows in the
    // table.
    const std::function<void()> ways[] = {[&] { window->onHomeButtonClicked(); },
                                          [&] { choose("cbColorSpace", TestChartColorSpace_RGB); },
                                          [&] { window->close(); }};
    for (const auto& leave : ways) {
        asked.clear();
        leave();
        EXPECT_EQ(questions(), 1);
        EXPECT_EQ(table->rowCount(), 3);
    }
    go(WorkflowStep_PatchSetEditor); // a click on the page's own step
    EXPECT_EQ(table->rowCount(), 3);

    pressAndName("_saveButton", folder.filePath("typed.pxf"));
    asked.clear();
    window->onHomeButtonClicked();
    EXPECT_EQ(questions(), 0);
    window->selectWorkflow(WorkflowType_PatchSetEditor, TestChartColorSpace_CMYK);
    // After saving, leaving is free, and coming back starts with an empty table.
    EXPECT_EQ(table->rowCount(), 0);
}

TEST_F(Leaving, ARowIsChosenByItsNumber) {
    window->selectWorkflow(WorkflowType_PatchSetEditor, TestChartColorSpace_CMYK);
    auto* const table = part<QTableWidget>("tableWidget");
    for (int row = 0; row < 3; ++row) {
        press("_btnAddPatch");
        table->item(row, 1)->setText(QString::number(10 * row));
    }
    const QHeaderView* const numbers = table->verticalHeader();
    // The click goes to the header's viewport, 5 pixels inside the section of row 1, counted from
    // 0. Of the values 0, 10 and 20 the middle one is deleted, so row 1 then holds 20.
    QTest::mouseClick(numbers->viewport(), Qt::LeftButton, {}, {5, numbers->sectionViewportPosition(1) + 5});
    press("_btnDeletePatch");
    ASSERT_EQ(table->rowCount(), 2);
    EXPECT_EQ(table->item(1, 1)->text(), "20");
}

TEST_F(Leaving, TheInkThatWasEditedLastKeepsItsName) {
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus4);
    control<QAbstractButton>("_8Button")->click();
    // Typing leaves the cursor in the field, with no Enter to finish the edit. Name and lightness
    // must both have been kept when the next page is opened.
    QTest::keyClicks(control<QLineEdit>("_plusNColorNameLineEdit"), "Violet");
    control<RowanStyleSliderWidget>("_LSlider")->setData(33);
    click("_nextButton");
    // Button 8 belongs to extra ink 4, as the four inks of CMYK come first.
    EXPECT_EQ(chart().getPlusNColor(4).getName(), "Violet");
    EXPECT_EQ(chart().getPlusNColor(4).labValue.L(), 33);
}
