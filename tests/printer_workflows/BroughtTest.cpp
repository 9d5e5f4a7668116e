/*
 * Checks that charts, readings and profiles brought in as files keep their patches, readings,
 * title and ink data while a user goes through the pages and tries their controls. makeDocuments
 * saves one chart in several formats and remembers it in made and printed; documents gives an
 * action for bringing in each file. walk brings them one after another, makes every choice from
 * choicesOn on every page and asks lossSince what is missing. The later tests take single cases,
 * most of them about the profile that an optimisation refers to, which the member profile holds
 * and which has to be set before beginAnew drops it.
 */
#include "SharedRecords.h"

#include "colour/LabColorValue.h"
#include "patches/DropAreaWidget.h"
#include "workflow/WorkflowLayouts.h"

#include <QPushButton>

using namespace testing;

namespace {

constexpr auto pro = WorkflowType_PrinterProfilePro, optimization = WorkflowType_PrinterProfileOptimization,
               linearization = WorkflowType_PrinterProfileLinearization, brighteners = WorkflowType_PrinterProfileOBC;

// A user who brings charts and readings from a colleague, tries every control, and says No to every question.
class Brought : public SharedRecords {
protected:
    using Act = std::function<void()>;
    using Named = std::pair<std::string, Act>;

    Brought() {
        // A modal dialog runs its own event loop, in which this timer still fires; rejecting the
        // dialog from here lets the call that opened it return. Without a modal dialog the cast
        // gives null and nothing happens. The timer runs just during walk.
        _closer.callOnTimeout([] {
            if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
                dialog->reject();
        });
    }

    struct Its {
        DeviceColors patches; // in any order
        int readings = 0;
        std::string title, words; // its most ink, and the fifth
    };
    Its its() const {
        const TestChartInfo& there = chart();
        // The words are for instance "260 %", or "260 % Violet" in a colour space beyond CMYK.
        Its all{patches(), 0, there.getTitleString().toStdString(), std::to_string(there.getInkLimit()) + " %"};
        if (there.colorSpace > TestChartColorSpace_CMYK)
            all.words += " " + there.getPlusNColor(1).getName().toStdString();
        // lossSince compares with std::ranges::includes, which needs both sides sorted.
        std::ranges::sort(all.patches);
        for (const YKCT::Patch& patch : there.getTestChartPatches())
            all.readings += isReadRightly(patch);
        return all;
    }
    // The readings are those of the patch's own inks.
    static bool isReadRightly(const YKCT::Patch& patch) {
        YKCT::MeasuredColorValue* reading = nullptr;
        YKCT::ColorValue* value = nullptr;
        // A patch without an M2 reading, or whose reading has no spectrum, counts as not read.
        if (!patch.measuredColor(IlluminationMode_M2, reading) || !reading->colorValue(YK_SPECTRAL, value))
            return false;
        // The reading is compared at one index with what the default Press gives for these inks. A
        // reading that has slipped to a patch with clearly different inks is therefore not
        // counted, though the patch has one.
        const QVector<double> expected = Press().spectrum(valuesOf({patch}).front());
        return std::abs(value->coordinates().value(16) - expected[16]) < 0.002;
    }
    // Names the first loss it finds, or returns an empty string. More patches or more readings
    // than before are no loss, and the order of the patches doesn't matter until the last two
    // checks.
    std::string lossSince(const Its& before) const {
        const Its now = this->its();
        if (!std::ranges::includes(now.patches, before.patches))
            return "other patches";
        if (now.readings < before.readings)
            return "readings lost";
        if (now.title + now.words != before.title + before.words)
            return now.title + ", " + now.words + " in place of " + before.title + ", " + before.words;
        // Here the order counts: the collection "All" has to hold the same patches in the same
        // sequence as the chart.
        if (valuesOf(chart().getPatchCollection("All")) != patches())
            return "another chart would be printed";
        // If the program takes Chart.txf for the chart that is loaded, sheets printed from it
        // could be measured without printing again. The patches then have to stand in the order in
        // which they were printed, or each reading would go to the wrong inks.
        const bool takesSheets =
            MeasurementModel::current().isChartAlreadyLoaded(QFileInfo(folder.filePath("Chart.txf")));
        return takesSheets && !std::ranges::equal(patches(), printed, isAlike) ? "its sheets would be misread" : "";
    }
    // 33.333 and 33.3 differ by 0.033 and are alike; 33.3 and 33.5 aren't.
    static bool isAlike(const QVector<double>& some, const QVector<double>& others) { // files round them
        return std::ranges::equal(some, others, [](double a, double b) { return std::abs(a - b) < 0.1; });
    }

    // --- Documents

    void beginAnew(eWorkflowType type, TestChartColorSpace space) const {
        // Without a dropped profile an optimisation has none chosen, so tests that want that state
        // call selectWorkflow themselves.
        window->selectWorkflow(type, space);
        if (type == optimization)
            emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
    }
    void makeDocuments(eWorkflowType type, TestChartColorSpace space) {
        beginAnew(type, space);
        slide("_numberPatchesTss", type == optimization ? 60 : type == linearization ? 30 : 200); // or the fewest
        // A limit of 260 goes into the files of this workflow, so that walk can tell whether it
        // comes back.
        if (type == pro)
            slide("_inkLimitingTss", 260);
        // Set before the first save, so that the files can carry the name of the fifth ink.
        chart().setPlusNColor(1, {1, "Violet", 30, 40, -60});
        const auto save = [&](const char* name, const char* format) {
            pressAndName("_saveButton", folder.filePath(name), format);
        };
        save("Set.pxf", "Patch set");
        save("Colours.cxf", "Cxf");
        save("Text.txt", "Chromaforge");
        go(WorkflowStep_TestChart);
        save("Chart.txf", "Test chart");
        // Taken right after the chart file is saved, in the order of that file; its() would sort
        // the patches.
        printed = patches();
        measure();
        go(WorkflowStep_Measurement);
        save("Readings.mxf", "Measurement Files");
        save("Numbers.txt", "Chromaforge CGATS Spectral"); // one for each light
        // Comes last, so that it includes the readings.
        made = its();
    }
    // The name of each entry is the file's base name, which is also the title that the chart
    // should have after it is brought in. The actions hold a reference to the navigator and must
    // not be used after the window is replaced.
    std::vector<Named> documents(eWorkflowType type) const {
        const auto file = [this](const char* name) { return folder.filePath(name); };
        const WorkflowView& steps = navigator();
        std::vector<Named> all{
            {"Set", [=, &steps] { emit steps.getPatchSetButton()->sgPatchSetDropped(file("Set.pxf")); }},
            {"Chart", [=, &steps] { emit steps.getTestChartButton()->sgTestChartDropped(file("Chart.txf")); }},
            {"Readings",
             [=, &steps] { emit steps.getMeasurementButton()->sgMeasurementDropped(file("Readings.mxf")); }}};
        // A chart for brighteners is brought without the text of readings, and just the plain
        // profiling workflow takes the two foreign patch lists.
        if (type != brighteners)
            all.push_back({"Numbers_M2", [=, &steps] {
                               emit steps.getMeasurementButton()->sgMeasurementDropped(file("Numbers_M2.txt"));
                           }});
        if (type == pro)
            for (const char* const set : {"Colours.cxf", "Text.txt"})
                all.push_back({QFileInfo(set).baseName().toStdString(),
                               [=, &steps] { emit steps.getPatchSetButton()->sgPatchSetDropped(file(set)); }});
        return all;
    }

    // --- Choices

    std::vector<Named> choicesOn(eWorkflowStep step) const {
        // The first choice does nothing, so that a loss caused by opening the page isn't blamed on
        // a control.
        std::vector<Named> all{{"a look", [] {}}};
        for (QWidget* const control : controls(*pages))
            all.push_back({control->objectName().toStdString(), [=] {
                               use(control, 41);
                               // A checkable button folds a section away; left closed, it would
                               // hide the controls that come after it in the list.
                               const auto* const heading = qobject_cast<QPushButton*>(control);
                               if (heading && heading->isCheckable())
                                   use(control, 0); // its section opens again
                           }});
        // The rest applies to the patch page of an optimisation, which takes profiles and spot
        // colours.
        if (ActiveWorkflow::type != optimization || step != WorkflowStep_PatchSet)
            return all;
        all.push_back(
            {"the profile again", [&] { emit navigator().getPatchSetButton()->sgIccProfileDropped(profile); }});
        all.push_back({"a spot colour", [&] {
                           YKCT::SpectralColorValue spot(Press().spectrum({20, 70, 40, 0}), CalibrationStandard_YKGA);
                           QVector<_YKColor*> dropped{spot};
                           emit part<DropAreaWidget>("_spotDropAreaWidget")->colorsDropped(dropped);
                       }});
        // Follows the spot colour, as it changes the number of patches around it.
        all.push_back({"more around it", [&] { slide("_spotColorSlider", 2); }});
        return all;
    }
    void walk(eWorkflowType type, TestChartColorSpace space = TestChartColorSpace_CMYK) {
        // Kept to be put back at the end, because the ink outlives this test.
        const PlusNColor usual = chart().getPlusNColor(1);
        makeDocuments(type, space);
        go(WorkflowStep_PatchSet);
        pages = part("_patchSetView")->parentWidget(); // which has one at a time
        _closer.start(3);
        for (const auto& [document, bring] : documents(type)) {
            beginAnew(type, space); // with another chart
            // Another ink than the Violet in the files: if it is still there after bring, the
            // file's own ink was not taken over.
            chart().setPlusNColor(1, {1, "Green", 60, -60, 30});
            bring();
            Its before = its();
            // The size is compared with made, while the loss checks below start from what the file
            // gave, so a format that rounds or lacks something isn't reported again at each
            // choice.
            EXPECT_EQ(before.patches.size(), made.patches.size()) << document << PrintToString(messages);
            EXPECT_EQ(before.title, document);
            if (type == pro) { // texts of others state no limit
                EXPECT_EQ(before.words, made.words) << document;
            }
            for (const eWorkflowStep step : WorkflowLayout::find(type)->steps) {
                go(step);
                for (const auto& [choice, choose] : choicesOn(step)) {
                    choose();
                    if (const std::string loss = lossSince(before); !loss.empty()) {
                        // After a loss the document is brought anew and recorded again; otherwise
                        // every later choice would report the same loss.
                        ADD_FAILURE() << document << ", then " << choice << " on page " << step << ": " << loss;
                        bring();
                        before = its();
                    }
                    // The choice may have led to another page, and the next one needs the controls
                    // of this page.
                    go(step);
                }
            }
        }
        _closer.stop();
        chart().setPlusNColor(1, usual); // the next run would begin with this one
    }

    const QWidget* pages = nullptr;
    DeviceColors printed;
    QString profile;
    Its made;

private:
    QTimer _closer; // of the dialogs with files
};

} // namespace

TEST_F(Brought, AChartOfFiveInksStays) {
    // With a fifth ink its name belongs to the words that have to stay, beside the limit.
    walk(pro, TestChartColorSpace_CMYKPlus1);
}

TEST_F(Brought, AChartStays) {
    walk(pro);
}

TEST_F(Brought, AnOptimisationStays) {
    begin(pro, TestChartColorSpace_CMYK);
    measure();
    // walk needs the profile from the start, as beginAnew drops it for each document.
    profile = buildSmall();
    walk(optimization);
}

// Such a set names no profile.
TEST_F(Brought, AnySetServesToOptimiseAProfile) {
    begin(pro, TestChartColorSpace_CMYK);
    pressAndName("_saveButton", folder.filePath("Set.pxf"));
    // Two profiles of the same chart from different presses: another has readings with more dot
    // gain, profile has the usual ones and is the one to be optimised.
    measure({{.dotGain = 0.2}});
    const QString another = buildSmall();
    measure();
    profile = buildSmall();
    beginAnew(optimization, TestChartColorSpace_CMYK);
    emit navigator().getPatchSetButton()->sgPatchSetDropped(folder.filePath("Set.pxf"));
    measure();
    const Its before = its();
    EXPECT_EQ(before.readings, 400);
    EXPECT_FALSE(buildSmall().isEmpty());
    // QFile::copy doesn't overwrite, so the file is removed first. The path stays the same while
    // the contents become those of the other profile, as if it had been built again.
    ASSERT_TRUE(QFile::remove(profile) && QFile::copy(another, profile)); // it was made anew
    emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
    EXPECT_EQ(lossSince(before), "");
    // The profile is remembered as it is now on disk, so dropping it again has to renew that
    // record and not just compare paths.
    EXPECT_EQ(chart().lookAtOptimizeProfile(), RememberedFile::State::Same);
    EXPECT_EQ(profiles().getLastProfileCreatedFileName(), "") << "that was an optimisation of the former one";
    EXPECT_FALSE(buildSmall().isEmpty());
    EXPECT_THAT(messages, IsEmpty());
}

// A set or a measurement of an optimisation names its profile.
TEST_F(Brought, AProfileThatIsntThereTakesNoOthersPlace) {
    begin(pro, TestChartColorSpace_CMYK);
    measure({{.dotGain = 0.2}});
    const QString gone = buildSmall();
    measure();
    const QString present = profile = buildSmall();
    // The documents are made with the profile that will be removed, so they name that one.
    // Afterwards profile is the present one, which beginAnew then chooses for each document.
    profile = gone;
    makeDocuments(optimization, TestChartColorSpace_CMYK);
    ASSERT_TRUE(QFile::remove(gone));
    profile = present;
    for (const auto& [document, bring] : documents(optimization)) {
        beginAnew(optimization, TestChartColorSpace_CMYK);
        messages.clear();
        bring();
        // The file names a profile that is gone; the one already chosen has to stay, without a
        // message.
        EXPECT_EQ(chart().getOptimizeProfile(), present) << document;
        EXPECT_EQ(its().title, document);
        EXPECT_EQ(its().patches.size(), made.patches.size()) << document;
        EXPECT_THAT(messages, IsEmpty()) << document;
    }
    for (const auto& [document, bring] : documents(optimization)) {
        // selectWorkflow instead of beginAnew, so no profile is dropped and the document comes to
        // an optimisation that has none.
        window->selectWorkflow(optimization, TestChartColorSpace_CMYK); // and none is chosen yet
        bring();
        choose("cbSourceProfiles", 0); // nor now
        EXPECT_EQ(its().title, document);
        EXPECT_THAT(messages, IsEmpty()) << document;
    }
    // The state after the last document, Numbers_M2. Choosing the profile afterwards has to
    // complete the data without touching the chart or its readings.
    const Its before = its();
    EXPECT_FALSE(profiles().isDataComplete()); // the text names no profile
    emit navigator().getPatchSetButton()->sgIccProfileDropped(present);
    EXPECT_EQ(lossSince(before), "");
    EXPECT_FALSE(buildSmall().isEmpty());
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Brought, ReadingsOfOtherInksComeWithoutTheChosenProfile) {
    begin(pro, TestChartColorSpace_CMYK);
    measure();
    go(WorkflowStep_Measurement);
    // The format writes a file for each light, so the name given here becomes Inks_M2.txt for the
    // one imported below.
    pressAndName("_saveButton", folder.filePath("Inks.txt"), "Chromaforge CGATS Spectral");
    begin(pro, TestChartColorSpace_RGB);
    measure();
    profile = buildSmall();
    beginAnew(optimization, TestChartColorSpace_RGB);
    // Clicks the button by its text and returns what the box then has as its result, so the import
    // goes on as if the user had chosen it.
    const MessageBox::ScopedAnswer changesWorkflow([](QMessageBox& box) {
        for (QAbstractButton* const button : box.buttons())
            if (button->text() == "Change Workflow")
                button->click();
        return box.result();
    });
    go(WorkflowStep_Measurement);
    pressAndName("_importButton", folder.filePath("Inks_M2.txt"));
    // The inks of the file win over the RGB of the workflow. An RGB profile can't be optimised
    // with CMYK readings, so the choice is dropped and has to be made again.
    EXPECT_EQ(ActiveWorkflow::colorSpace, TestChartColorSpace_CMYK);
    EXPECT_TRUE(chart().hasMeasuredColor());
    EXPECT_THAT(profiles().missingData().toStdString(), HasSubstr("Select the profile to optimize"));
}

// Into another folder, or it is dropped once more.
TEST_F(Brought, AProfileThatIsMovedKeepsItsChart) {
    begin(pro, TestChartColorSpace_CMYK);
    measure();
    profile = buildSmall();
    beginAnew(optimization, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 60);
    measure();
    const MismatchAcceptor acceptor;
    WorkFlow::getInstance()->useDialog(WorkflowDialogType_ResolveMismatch, false);
    // The readings are now used as M0 while the profile was built from M2, which gives a warning
    // that has to survive both drops below.
    MeasurementModel::current().setSelectedMeasurementCondition(IlluminationMode_M0); // the profile is for M2
    const auto warning = [] { return WorkFlow::getInstance()->_mismatchText.toStdString(); };
    EXPECT_THAT(warning(), HasSubstr("Mismatch"));
    const Its before = its();
    const QString moved = folder.filePath("Moved.icc");
    // The first round leaves the file where it is and just drops it again; the second one moves
    // it. Both times the chart has to refer to the new place, with its patches and readings
    // unchanged.
    for (const QString& place : {profile, moved}) {
        QFile::rename(profile, place);
        emit navigator().getPatchSetButton()->sgIccProfileDropped(place);
        EXPECT_EQ(chart().getOptimizeProfile(), place);
        EXPECT_EQ(lossSince(before), "");
        EXPECT_THAT(warning(), HasSubstr("Mismatch"));
    }
    EXPECT_FALSE(buildSmall().isEmpty());
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Brought, AWarningAboutLightsGoesWithTheProfileThatItIsAbout) {
    begin(pro, TestChartColorSpace_CMYK);
    pressAndName("_saveButton", folder.filePath("Set.pxf"));
    measure();
    profile = buildSmall();
    const MismatchAcceptor acceptor;
    MeasurementModel::current().setSelectedMeasurementCondition(IlluminationMode_M0);
    // Built from the same readings after the switch to M0, so it fits the condition chosen below,
    // while profile is for M2.
    const QString ofM0 = buildSmall();
    beginAnew(optimization, TestChartColorSpace_CMYK);
    emit navigator().getPatchSetButton()->sgPatchSetDropped(folder.filePath("Set.pxf"));
    measure();
    go(WorkflowStep_Measurement);
    MeasurementModel::current().setSelectedMeasurementCondition(IlluminationMode_M0);
    // control throws for a label that isn't visible, so this line also checks that the warning is
    // shown for the M2 profile.
    const QWidget* const warning = control("illuminationReasonLbl");
    emit navigator().getPatchSetButton()->sgIccProfileDropped(ofM0);
    EXPECT_FALSE(warning->isVisible());
}

// They are printed and measured together.
TEST_F(Brought, PatchesBesideThoseOfAFileGoWithoutItsReadings) {
    begin(pro, TestChartColorSpace_CMYK);
    measure();
    profile = buildSmall();
    go(WorkflowStep_Measurement);
    pressAndName("_saveButton", folder.filePath("Readings.mxf"), "Measurement Files");
    // Makes the same change twice on freshly brought readings. Refused, it must leave all as it
    // was; accepted, it keeps the patches of the file but no reading, because old readings can't
    // stand beside patches that are still to be measured.
    const auto add = [&](auto change) {
        emit navigator().getMeasurementButton()->sgMeasurementDropped(folder.filePath("Readings.mxf"));
        const Its before = its();
        change(); // and No to the question
        EXPECT_EQ(lossSince(before), "");
        // Ends with the lambda, so the next call of add begins with No again.
        const MessageBox::ScopedAnswer willing{[](QMessageBox&) { return QMessageBox::Yes; }};
        change();
        EXPECT_EQ(its().readings, 0);
        EXPECT_TRUE(std::ranges::includes(its().patches, before.patches));
    };
    go(WorkflowStep_PatchSet);
    add([&] { press("_scrambleCheckBox"); });
    beginAnew(optimization, TestChartColorSpace_CMYK);
    add([&] {
        YKCT::SpectralColorValue spot(Press().spectrum({20, 70, 40, 0}), CalibrationStandard_YKGA);
        QVector<_YKColor*> dropped{spot};
        emit part<DropAreaWidget>("_spotDropAreaWidget")->colorsDropped(dropped);
    });
    const MessageBox::ScopedAnswer willing{[](QMessageBox&) { return QMessageBox::Yes; }};
    slide("_numberPatchesTss", 60);
    // A new number of patches makes a new chart, which is titled after the profile and no longer
    // after the file: "Profile 3.icc" gives "Optimization of Profile 3".
    EXPECT_EQ(its().title, "Optimization of " + QFileInfo(profile).completeBaseName().toStdString());
}

TEST_F(Brought, ALinearizationStays) {
    // Its chart is set to 30 patches and has no ink limit of its own to compare.
    walk(linearization);
}

TEST_F(Brought, AChartForBrightenersStays) {
    // Brings three documents, the set, the chart and the readings.
    walk(brighteners);
}
