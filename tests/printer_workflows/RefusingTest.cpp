/*
 * Checks that data in no file survives when the user answers "No" or hands over a useless file.
 * Both tests follow one pattern: build up unsaved data, take a snapshot as a map of strings, act,
 * take a second snapshot and expect no differences. The snapshot joins the shared state, the
 * visible widgets and hashes of the user's files. Message boxes are answered while the action
 * runs, and their texts land in a member that is read afterwards. Profiles and files to load are
 * made first, as some workflows get their charts from them.
 */
#include "SharedRecords.h"

#include "assets/AssetTreeView.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/cgats/CGATSWrapper.h"
#include "printer/measurement/MeasurementWidgetForm.h"
#include "workflow/Program.h"
#include "workflow/StepFiles.h"
#include "workflow/WorkflowLayouts.h"

#include <QCryptographicHash>
#include <QDirIterator>
#include <QLabel>
#include <QMetaProperty>
#include <QTableWidget>

using namespace testing;

namespace {

// Somebody with readings in no file, who answers "No" whenever these would be lost.
class Refusing : public SharedRecords {
protected:
    using Names = std::map<std::string, std::string>;

    Refusing() {
        hideHints(); // they come when they like
        // A modal dialog would hold up the test for good. The timer repeats, so one that opens
        // later is rejected too, within about 3 seconds.
        closer.callOnTimeout([] {
            if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
                dialog->reject();
        });
        closer.start(3000);
    }

    // Leaves the workflow with data in no file, standing on the given page. In the editor that is
    // a new patch with 10 typed in; elsewhere a chart is loaded where needed, measured, and
    // announced on the measurement page before moving to the step.
    void begin(eWorkflowType type, eWorkflowStep step) {
        window->selectWorkflow(type, TestChartColorSpace_CMYK);
        if (type == WorkflowType_PatchSetEditor) {
            press("_btnAddPatch");
            part<QTableWidget>("tableWidget")->item(0, 1)->setText("10");
        } else {
            loadChart(type);
            measureAll(type);
            go(WorkflowStep_Measurement);
            emit window->findChild<MeasurementWidgetForm*>()->sgMeasurementTaken(true);
            go(step);
        }
        QTest::qWait(150); // what pages say of themselves a little later
    }
    void load(eWorkflowStep step, const QStringList& paths) const { emit tree().sgFilesChosen(step, paths); }
    // Other workflows than these two are given nothing here. The first needs profile to be set,
    // the second needs other.rmxf in the folder.
    void loadChart(eWorkflowType type) const {
        if (type == WorkflowType_PrinterProfileOptimization) {
            load(WorkflowStep_PatchSet, {profile});
            slide("_numberPatchesTss", 60);
        } else if (type == WorkflowType_MeasureReferenceChart) {
            load(WorkflowStep_DefineChart, {folder.filePath("other.rmxf")});
        }
    }
    // Without an instance of the chart to be measured, measure() does the work. Otherwise every
    // patch of the shown chart gets the same reading, and the model is finalized only after the
    // patches and the calibration standard are in place.
    void measureAll(eWorkflowType type) const {
        if (!WorkFlow::getMeasurePrintChartInstance())
            return measure();
        for (YKCT::Patch& patch : shownChart().getTestChartPatches())
            read(patch, {}, {10, 20, 30, 0});
        shownChart().setMeasurementCalibration(CalibrationStandard_YKGA, type);
        MeasurementModel::current().finalizeMeasurement();
    }

    // All that workflows share, what the window shows, and the user's files.
    Names everything() const {
        Names all = state();
        int count = 0;
        for (QWidget* const part : window->findChildren<QWidget*>()) {
            // The number goes up for hidden widgets too, so if one of them appears, the keys after
            // it stay the same. It also keeps apart widgets without a name or with the same one.
            const std::string name = part->objectName().toStdString() + '#' + std::to_string(++count);
            if (!part->isVisible())
                continue;
            // Qt marks one property of its input widgets as the user's, such as the text of a line
            // edit. Labels have none and are read by their text. A widget without one gives an
            // empty string, but its entry still tells that it is visible.
            const QMetaProperty shown = part->metaObject()->userProperty();
            const auto* const label = qobject_cast<QLabel*>(part);
            const auto* const slider = qobject_cast<RowanStyleSliderWidget*>(part);
            all["shown " + name] = (label    ? label->text()
                                    : slider ? QString::number(slider->data())
                                             : shown.read(part).toString())
                                       .toStdString() +
                                   (part->isEnabled() ? "" : " (disabled)");
            if (const QVariant isDone = part->property("isGreen"); isDone.isValid())
                all["done " + name] = isDone.toString().toStdString();
        }
        QDirIterator files(QDir::homePath(), {"*.?xf", "*.??xf", "*.ic?"}, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            QFile file(files.next());
            // Hashes compare the content, so a file rewritten with the same bytes counts as
            // unchanged, and a failure prints a short line instead of a whole file.
            if (file.open(QFile::ReadOnly))
                all["file " + file.fileName().toStdString()] =
                    QCryptographicHash::hash(file.readAll(), QCryptographicHash::Sha1).toHex().toStdString();
        }
        return all;
    }
    // An empty result means that both are equal. A slider going from 400 to 500 adds a line ending
    // in ": 400 -> 500". The first loop walks over after alone, so entries that vanished take a
    // second one.
    static std::vector<std::string> differences(const Names& before, const Names& after) {
        std::vector<std::string> names;
        for (const auto& [name, value] : after)
            if (const auto former = before.find(name); former == before.end())
                names.push_back(name + " is new: " + value);
            else if (former->second != value)
                names.push_back(name + ": " + former->second + " -> " + value);
        for (const auto& [name, value] : before)
            if (!after.contains(name))
                names.push_back(name + " is gone");
        return names;
    }

    AssetTreeView& tree() const { return *window->findChild<AssetTreeView*>(); }

    QString profile;
    QTimer closer; // of dialogs that nobody answers
    int questions = 0;
    const MessageBox::ScopedAnswer cautious{[this](QMessageBox& box) {
        // Adds 1 for a match and 0 otherwise, so other boxes are recorded but not counted. Those
        // that offer no "No" get Ok.
        questions += box.text().contains("not been saved");
        messages.push_back(box.text().toStdString());
        return box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok;
    }};
};

} // namespace

TEST_F(Refusing, NoLeavesEveryRecordFileAndPageAsItWas) {
    constexpr auto pro = WorkflowType_PrinterProfilePro, brightened = WorkflowType_PrinterProfileOBC,
                   quality = WorkflowType_PrinterQA, plain = WorkflowType_MeasureChart,
                   reference = WorkflowType_MeasureReferenceChart,
                   optimization = WorkflowType_PrinterProfileOptimization,
                   linearization = WorkflowType_PrinterProfileLinearization, easy = WorkflowType_PrinterProfileEasy,
                   editor = WorkflowType_PatchSetEditor;
    constexpr auto patchSet = WorkflowStep_PatchSet, testChart = WorkflowStep_TestChart,
                   measurement = WorkflowStep_Measurement, profileStep = WorkflowStep_IccProfile,
                   define = WorkflowStep_DefineChart, editing = WorkflowStep_PatchSetEditor;
    window->selectWorkflow(pro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    measure();
    profile = buildSmall();
    ASSERT_FALSE(profile.isEmpty());
    const auto saved = [&](const char* name) { return folder.filePath(name); };
    for (const char* const name : {"other.mxf", "other.oxf", "other.rmxf", "other.cmxf"})
        ASSERT_TRUE(MeasurementModel::current().saveMeasurements(saved(name)));
    emit window->sgSaveWorkFlow(saved("other.pwxf"));
    ASSERT_TRUE(MeasurementModel::current().saveCGATSMeasurements(saved("other.txt"), {}, chart()));
    const QString text = saved("other_M2.txt");
    ASSERT_TRUE(QFile::exists(text));
    const QString picture = write("picture.png", "not looked at yet");

    auto* const page = window->findChild<PrinterIccProfileView*>();
    window->selectWorkflow(brightened, TestChartColorSpace_CMYK);
    measure();
    createGrays();
    chooseText("_N8ComboBox", "C");
    const QString brightenedProfile = buildSmall();
    ASSERT_FALSE(brightenedProfile.isEmpty());

    // Returns the action instead of carrying it out, as the current index counts only after
    // begin(). The choice must differ from it, or nothing would be asked: index 3 leads to 0, and
    // 0 leads to 1.
    const auto chooseOther = [this](const char* list) {
        return [=, this] {
            const auto* const its = part<QComboBox>(list);
            choose(list, its->currentIndex() > 0 ? 0 : 1);
        };
    };
    // Each row has a way to lose the data, the workflow and page it starts from, and the action.
    // The actions capture by reference, so they must run while the locals above exist. The rows
    // share one window, so one that wrongly goes through can disturb those after it.
    const struct {
        const char* name;
        eWorkflowType workflow;
        eWorkflowStep step;
        std::function<void()> go;
    } ways[] = {
        {"the number of patches", pro, patchSet, [&] { slide("_numberPatchesTss", 500); }},
        {"the weighting", pro, patchSet, [&] { slide("_darkLightRatioTss", 20); }},
        {"the ink limit", pro, patchSet, [&] { slide("_inkLimitingTss", 260); }},
        {"the order of patches", pro, patchSet, [&] { press("_scrambleCheckBox"); }},
        {"a patch set", pro, patchSet, [&] { load(WorkflowStep_PatchSet, {saved("other.mxf")}); }},
        {"a profile's patch set", pro, patchSet, [&] { load(WorkflowStep_PatchSet, {profile}); }},
        {"a patch set by its button", pro, patchSet, [&] { pressAndName("_importButton", saved("other.mxf")); }},
        {"a picture", pro, patchSet, [&] { pressAndName("_loadImgBtn", picture); }},
        {"spot colours", pro, patchSet, [&] { pressAndName("_loadSpotBtn", saved("other.mxf")); }},
        {"a profile to optimise", optimization, patchSet, [&] { load(WorkflowStep_PatchSet, {brightenedProfile}); }},
        {"one of the list", optimization, patchSet,
         [&] { choose("cbSourceProfiles", part<QComboBox>("cbSourceProfiles")->currentIndex() == 1 ? 2 : 1); }},
        {"the number of steps", linearization, patchSet, [&] { slide("_numberPatchesTss", 20); }},
        {"a test chart", pro, testChart, [&] { load(WorkflowStep_TestChart, {saved("other.mxf")}); }},
        {"a profile's chart", pro, testChart, [&] { load(WorkflowStep_TestChart, {profile}); }},
        {"a measurement", pro, measurement, [&] { load(WorkflowStep_Measurement, {saved("other.mxf")}); }},
        {"a text", pro, measurement, [&] { pressAndName("_importButton", text); }},
        {"several measurements", pro, measurement,
         [&] { load(WorkflowStep_Measurement, {saved("other.mxf"), saved("other.mxf")}); }},
        {"a profile's readings", pro, measurement, [&] { load(WorkflowStep_Measurement, {profile}); }},
        {"a profile", pro, profileStep, [&] { load(WorkflowStep_IccProfile, {profile}); }},
        {"the 2nd iteration", pro, profileStep,
         [&] { emit page->sgStartIterativeProfileWithProfileName(profile, optimization); }},
        {"the proof", pro, profileStep,
         [&] { emit page->sgStartIterativeProfileWithProfileName(profile, WorkflowType_SwatchbayProof); }},
        {"greys", brightened, WorkflowStep_OBC, [&] { load(WorkflowStep_OBC, {saved("other.oxf")}); }},
        {"a profile's greys", brightened, WorkflowStep_OBC,
         [&] { emit navigator().getOBCParametersButton()->sgIccProfileDropped(brightenedProfile); }},
        {"another wedge", quality, patchSet, chooseOther("_controlWedgeComboBox")},
        {"a wedge's layout", quality, testChart, [&] { load(WorkflowStep_TestChart, {saved("other.mxf")}); }},
        {"a wedge's readings", quality, measurement, [&] { load(WorkflowStep_Measurement, {saved("other.mxf")}); }},
        {"another size", easy, WorkflowStep_EasyModePrinterSelect, chooseOther("_testChartSizeComboBox")},
        {"a chart to measure", plain, define, [&] { load(WorkflowStep_DefineChart, {saved("other.cmxf")}); }},
        {"plain readings", plain, measurement, [&] { load(WorkflowStep_Measurement, {saved("other.cmxf")}); }},
        {"a reference", reference, define, [&] { load(WorkflowStep_DefineChart, {saved("other.rmxf")}); }},
        {"an imported reference", reference, define, [&] { pressAndName("_importButton", text, "Gamutsmith5"); }},
        {"the editor's inks", editor, editing, [&] { choose("cbColorSpace", TestChartColorSpace_RGB); }},
        {"a patch set to edit", editor, editing, [&] { load(WorkflowStep_PatchSetEditor, {saved("other.mxf")}); }},
        {"a profile's, to edit", editor, editing, [&] { load(WorkflowStep_PatchSetEditor, {profile}); }},
        {"the start page after editing", editor, editing, [&] { window->onHomeButtonClicked(); }},
        {"another workflow", quality, measurement, [&] { window->startWorkflow(pro, TestChartColorSpace_CMYK); }},
        {"a workflow's file", pro, patchSet, [&] { emit window->sgLoadWorkFlow(saved("other.pwxf")); }},
        {"the start page", pro, measurement, [&] { window->onHomeButtonClicked(); }},
        {"the end", pro, measurement, [&] { window->close(); }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.name);
        begin(way.workflow, way.step);
        const Names before = everything();
        // Cleared only now, since begin() replaces the unsaved data of the row before and may
        // bring up boxes of its own.
        messages.clear();
        questions = 0;
        way.go();
        QTest::qWait(150);
        // None would mean that data is dropped unasked, two that the user has to answer twice.
        EXPECT_EQ(questions, 1) << PrintToString(messages);
        EXPECT_THAT(differences(before, everything()), IsEmpty());
    }
}

// Whatever step takes such a file: one that is damaged, one that holds something else, and a profile without readings.
TEST_F(Refusing, FilesThatAreNoUseChangeNothingAndTheUserHearsOfIt) {
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    measure();
    const QString light = folder.filePath("light.lxf");
    go(WorkflowStep_LightingParameters);
    pressAndName("_saveButton", light);
    profile = buildSmall();
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(folder.filePath("other.rmxf")));
    // Must come between the two builds: the first profile carries the readings and serves as good
    // input, the second lacks them.
    settings().setCxfDataEnabled(false);
    const QString bareProfile = buildSmall();
    QSet<QString> suffixes;
    // The last word of a kind is its suffix: "Text txt" would give "txt". The set drops suffixes
    // that several steps share.
    for (const StepFiles& row : StepFiles::all())
        for (const QString& kind : row.kinds)
            suffixes += kind.section(' ', -1);

    // Something that could get lost
    const auto begin = [&](eWorkflowType type) {
        window->selectWorkflow(type, TestChartColorSpace_CMYK);
        const WorkflowLayout& layout = *WorkflowLayout::find(type);
        // The easy workflow and those without a measurement step get no readings here. Their
        // visible steps are given the good profile instead.
        if (layout.has(WorkflowStep_Measurement) && type != WorkflowType_PrinterProfileEasy) {
            loadChart(type);
            measureAll(type);
        } else {
            for (WorkflowButton* const step : navigator().buttons())
                if (step->isVisible())
                    step->take({profile});
        }
        QTest::qWait(150);
    };
    const auto refuse = [&](WorkflowButton* step, const QString& path) {
        // Steps that do not take the file are passed over without a check, so a suffix is tried
        // only where it is accepted.
        if (!step->isVisible() || !step->takes(path))
            return;
        const std::string trace =
            std::to_string(ActiveWorkflow::type) + ' ' + step->objectName().toStdString() + ' ' + path.toStdString();
        SCOPED_TRACE(trace);
        // The file to drop is written by now, as arguments are made before the call, so it cannot
        // show up as a difference.
        const Names before = everything();
        messages.clear();
        RefraxSDKWrapper::getInstance()->onEnableProfileErrorDialogs();
        DroppedFiles::fromDesktop({path}).dropOn(step);
        QCoreApplication::processEvents();
        EXPECT_THAT(messages, Not(IsEmpty()));
        EXPECT_THAT(differences(before, everything()), IsEmpty()) << PrintToString(messages);
    };
    for (const eWorkflowType type :
         {WorkflowType_PrinterProfileEasy, WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOptimization,
          WorkflowType_PrinterProfileOBC, WorkflowType_PrinterProfileLinearization, WorkflowType_PrinterQA,
          WorkflowType_SwatchbayProof, WorkflowType_DataAnalysis, WorkflowType_MeasureChart,
          WorkflowType_MeasureReferenceChart, WorkflowType_DeviceLinkProfile, WorkflowType_LightingTool,
          WorkflowType_PatchSetEditor, WorkflowType_DisplayQA}) {
        // Called once for a type, not for each file: the drops that follow rely on the earlier
        // ones having changed nothing.
        begin(type);
        const bool needsReadings = type != WorkflowType_SwatchbayProof && type != WorkflowType_DeviceLinkProfile;
        for (WorkflowButton* const step : navigator().buttons()) {
            if (needsReadings)
                refuse(step, bareProfile);
            for (const QString& suffix : std::as_const(suffixes)) {
                // The tag is never closed, so this is no XML, and it is far too short for a
                // profile.
                refuse(step, write("Damaged." + suffix, "<no"));
                const QString other = folder.filePath("Other." + suffix);
                // copy() does not overwrite. Once the file is there it has the same content, so a
                // later failure changes nothing.
                QFile::copy(light, other);
                // Under its own suffix the lighting file would be good and rightly taken.
                if (suffix != "lxf")
                    refuse(step, other);
            }
        }
    }
}
