/*
 * Checks the current workflow and what hangs on it: measurement conditions, chart color spaces,
 * loading a monitor calibration, the chart shared by the page models and the condition dialog. The
 * WorkFlow tests work on one shared instance, so they replace it with newWorkFlow before they
 * expect anything of it. Dialogs block their caller, so an InDialog has to be set up before the
 * call that may open one; its timer then fires inside the dialog's own event loop. Message boxes
 * are answered by a MessageBox::ScopedAnswer instead.
 */
#include "engine/Fixtures.h"
#include "files/Charts.h"
#include "support/SimulatedInstruments.h"

#include "foundation/MessageBox.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"
#include "widgets/SelectMeasurementConditionDialog.h"
#include "workflow/DisplayWorkflow.h"
#include "workflow/LoadCalibrationWorkflow.h"
#include "workflow/ModelFactory.h"
#include "workflow/PageModels.h"
#include "workflow/ResolveMismatchDialog.h"

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>
#include <QTimer>

using namespace testing;

namespace {

constexpr auto setA = MConditionChoice_A, setB = MConditionChoice_B;
constexpr auto M0 = IlluminationMode_M0, M1 = IlluminationMode_M1, M2 = IlluminationMode_M2;

// Lets the user do something in the next dialog that appears; false when none did.
class InDialog {
public:
    // Polls every millisecond, but only while an event loop runs, which is the dialog's own once
    // it blocks the test. The handler keeps this object's address; the QTimer member rules out
    // copying and moving it.
    explicit InDialog(std::function<void(QDialog&)> act) {
        QObject::connect(&_timer, &QTimer::timeout, [this, act = std::move(act)] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            // No modal dialog yet, so the timer keeps running and looks again.
            if (!dialog)
                return;
            // Stopped before act runs: act may process events itself, and another timeout would
            // then handle the same dialog twice.
            _timer.stop();
            _appeared = true;
            act(*dialog);
            // Ends a dialog that act left open; otherwise exec would not return and the test would
            // hang.
            dialog->close();
        });
        _timer.start(1);
    }
    // Meaningful only after the call that might open the dialog has returned.
    operator bool() const { return _appeared; }

private:
    QTimer _timer;
    bool _appeared = false;
};

// The dialog must contain a button box that has this standard button.
void press(QDialog& dialog, QDialogButtonBox::StandardButton button) {
    dialog.findChild<QDialogButtonBox*>()->button(button)->click();
}

} // namespace

TEST(WorkFlow, IsOneAtATime) {
    // An earlier test may have left a workflow behind, and getInstance throws only when there is
    // none.
    WorkFlow::end();
    EXPECT_THROW(WorkFlow::getInstance(), Exception);

    WorkFlow::newWorkFlow(WorkflowType_DisplayQA)->setCalibration(CalibrationChoice_A, CalibrationStandard_NIST);
    ASSERT_NE(WorkFlow::getDisplayInstance(), nullptr);
    LogFile log;
    // Asking for the wrong kind of workflow gives null and a line in the log, whereas asking with
    // no workflow at all throws.
    EXPECT_EQ(WorkFlow::getLoadCalibrationInstance(), nullptr);
    EXPECT_THAT(log.takeLines(), ElementsAre("ERROR  LoadCalibrationWorkflow error."));

    WorkFlow::newWorkFlow(WorkflowType_DataAnalysis);
    // The NIST standard set on the former workflow isn't carried over to the new one.
    EXPECT_EQ(WorkFlow::getInstance()->calibration(CalibrationChoice_A), CalibrationStandard_Unset);
    EXPECT_EQ(WorkFlow::getInstance()->_labelB, "Data set B");
}

TEST(WorkFlow, AsksAboutConditionsThatDiffer) {
    WorkFlow& workflow = *WorkFlow::newWorkFlow(WorkflowType_PrinterProfilePro);
    // Set A offers a single condition and set B three, which decides how the dialog shows each of
    // them: A as a label, B as a list to choose from.
    workflow.setMeasurementConditionChoices(setA, {M1});
    workflow.setMeasurementConditionChoices(setB, {M0, M1, M2});
    QList<int> chosen;
    QObject::connect(&workflow, &WorkFlow::sgUpdateIllumination, [&](eIlluminationMode mode) { chosen.append(mode); });

    workflow.setMeasurementCondition(setA, M1);
    {
        // No condition is none to differ from.
        const InDialog never([](QDialog&) {});
        // Should a dialog open here against expectation, the InDialog closes it, so the test fails
        // instead of waiting forever.
        workflow.setMeasurementCondition(setB, IlluminationMode_Unset);
        EXPECT_FALSE(never);
    }
    QString remedy;
    const InDialog accept([&](QDialog& dialog) {
        remedy = dialog.findChild<QLabel*>("remedyDescription")->text();
        EXPECT_TRUE(dialog.findChild<QLabel*>("singleChoiceA")->isVisible());
        EXPECT_EQ(dialog.findChild<QComboBox*>("multiChoiceB")->currentText(), "M2 (UV Excluded)");
        // The list follows the choices given for B, M0, M1, M2, so index 1 is M1, the condition A
        // already has. It started at M2, the one asked for below.
        dialog.findChild<QComboBox*>("multiChoiceB")->setCurrentIndex(1);
        press(dialog, QDialogButtonBox::Ok);
    });
    // Blocks until the handler above has pressed Ok. The result is the M1 picked in the dialog,
    // not the M2 passed in here.
    workflow.setMeasurementCondition(setB, M2);
    EXPECT_TRUE(accept);
    EXPECT_EQ(remedy, "\nFor best results, select the matching reference measurement condition.");
    EXPECT_EQ(workflow.measurementCondition(setB), M1);
    EXPECT_EQ(chosen, QList<int>({M1}));
    EXPECT_TRUE(workflow._mconditionChanged);
    EXPECT_EQ(workflow._mismatchText, "");

    // What is recorded stays until it is erased; for a moment nobody is asked again.
    workflow.setMeasurementCondition(setB, M0);
    // M0 was asked for, but the recorded M1 wins until forgetMeasurementCondition clears it.
    EXPECT_EQ(workflow.measurementCondition(setB), M1);
    workflow.forgetMeasurementCondition(setB);
    const InDialog never([](QDialog&) {});
    workflow.setMeasurementCondition(setB, M0);
    EXPECT_FALSE(never);
    // This time M0 against M1 is accepted without a dialog, and the mismatch is only noted as
    // text.
    EXPECT_NE(workflow._mismatchText, "");
    EXPECT_EQ(workflow._conditionNameB, "M0");
}

TEST(WorkFlow, TakesOnlyChartsOfItsColorSpace) {
    const CurrentWorkflow current(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    WorkFlow& workflow = *WorkFlow::newWorkFlow(WorkflowType_PrinterProfilePro);
    QStringList told;
    int answer = QMessageBox::No;
    // The lambda holds answer by reference, so assigning to it later changes what the user
    // replies. The comma expression records the text first and then returns the answer.
    const MessageBox::ScopedAnswer user([&](QMessageBox& box) { return told.append(box.text()), answer; });

    TestChartInfo chart;
    chart.setTestChartPatches(rgbPatches(4), YKCT::PatchCollection::PATCHES_CORE);
    EXPECT_TRUE(workflow.isColorspaceOk(chart)); // its patches tell
    EXPECT_EQ(chart.colorSpace, TestChartColorSpace_RGB);
    EXPECT_THAT(told, IsEmpty());

    TestChartInfo unknown;
    // Without patches nothing reveals the color space, so the user decides: No refuses the chart
    // with an exception, Yes gives it the RGB of the workflow.
    EXPECT_THROW(workflow.isColorspaceOk(unknown), Exception);
    answer = QMessageBox::Yes;
    EXPECT_TRUE(workflow.isColorspaceOk(unknown));
    EXPECT_EQ(unknown.colorSpace, TestChartColorSpace_RGB);

    chart.colorSpace = TestChartColorSpace_CMYKPlus1;
    // A known but different color space is refused even though the answer is still Yes; the box
    // only informs.
    EXPECT_THROW(workflow.isColorspaceOk(chart), Exception);
    EXPECT_EQ(told.last(), "Chart not loaded.\n\nChart colorspace (CMYK + 1) does not match the current workflow "
                           "colorspace (RGB).");
}

TEST(WorkFlow, LoadsAStoredCalibrationIntoTheMonitor) {
    // Plays both the source and the calibrations it hands out. It keeps the folder and name it is
    // given, reports success and returns whatever profile path the test has set.
    struct Monitor : MonitorCalibrations, MonitorCalibrationsSource {
        MonitorCalibrations* ofSelectedDisplay() override { return this; }
        bool setCalibrationPath(const QString& path) override { return folder = path, true; }
        bool loadCalibration(const QString& calibration) override { return name = calibration, true; }
        bool profileName(QString& path) override { return path = profile, true; }
        QString fingerprintOf(const QString&) override { return "1a:50:50"; }
        QString folder, name, profile;
    };
    Monitor monitor;
    WorkFlow::newWorkFlow(WorkflowType_LoadCalibration);
    LoadCalibrationWorkflow& workflow = *WorkFlow::getLoadCalibrationInstance();
    const QTemporaryDir folder;
    const QString file = folder.filePath("Büro.icc.xml");
    // The temporary QFile closes at the end of the statement and leaves an empty file behind; the
    // simulated monitor doesn't read it.
    ASSERT_TRUE(QFile(file).open(QFile::WriteOnly));

    LogFile log("DisplayLogger.txt");
    // Nobody provides a monitor yet, so the selection fails with a log entry and no exception.
    workflow.onSelectFile(file);
    EXPECT_FALSE(workflow.isCalibrationLoaded);
    EXPECT_THAT(log.takeLines(), ElementsAre("ERROR  No display controller."));

    const Provision<MonitorCalibrationsSource> provision(monitor);
    const ProfileFolder profiles;
    // The name fits, but the profile names another creator. The calibration loads all the same,
    // while profileExists stays false.
    monitor.profile = profiles.save("Büro.icc", {cmsSigDisplayClass, cmsSigRgbData, {{"CreatorApp", "Somebody"}}});
    workflow.onSelectFile(file);
    EXPECT_TRUE(workflow.isCalibrationLoaded && !workflow.profileExists) << "only the name is the same";
    profiles.save("Büro.icc", {cmsSigDisplayClass, cmsSigRgbData}); // of an earlier version
    workflow.onSelectFile(file);
    EXPECT_TRUE(workflow.isCalibrationLoaded && workflow.profileExists);
    // The temporary folder may be reached through a symbolic link, hence the canonical path. The
    // name loses only its last suffix: "Büro.icc.xml" becomes "Büro.icc".
    EXPECT_EQ(monitor.folder, QFileInfo(folder.path()).canonicalFilePath());
    EXPECT_EQ(monitor.name, "Büro.icc");

    DisplayInfo display;
    display.displayName = "Studio";
    display.displayId = 7; // no such display
    // Selecting a display clears both flags, which the last file had set, and puts the display's
    // name into the shared options.
    workflow.onSelectDisplay(display);
    EXPECT_FALSE(workflow.isCalibrationLoaded || workflow.profileExists);
    EXPECT_EQ(DisplayProfileOptionsInfo::getInstance()->_displayName, "Studio");

    int errors = 0;
    const MessageBox::ScopedAnswer user([&](QMessageBox&) { return ++errors, QMessageBox::Ok; });
    workflow.onSelectFile(file);
    // The argument tells of failure, not success: false shows no box, true shows one.
    workflow.onLoadCalibrationFinished(false);
    EXPECT_EQ(errors, 0);
    workflow.onLoadCalibrationFinished(true);
    EXPECT_EQ(errors, 1);
}

TEST(ModelFactory, SharesOneChartWithAllPages) {
    ModelFactory factory;
    // The limit is set through one page model and read through another, so 240 arrives only if
    // both refer to the same chart.
    factory.testChart().setInkLimit(240);
    EXPECT_EQ(factory.profileSettings().getInkLimit(), 240);
    EXPECT_EQ(factory.testChart().plusNColorInfo(), &factory.extraInks());
}

TEST(MeasurementCondition, IsAlwaysChosen) {
    // Stands for a caller that is busy. The dialog must show an arrow while it is open and bring
    // the wait cursor back afterwards.
    QApplication::setOverrideCursor(Qt::WaitCursor);
    SelectMeasurementConditionDialog dialog;
    const InDialog choose([](QDialog& shown) {
        EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::ArrowCursor);
        shown.findChildren<QRadioButton*>().last()->click();
        // Escape doesn't undo the choice: M2, the last button, is still selected after exec, not
        // the initial M0.
        QTest::keyClick(&shown, Qt::Key_Escape);
    });
    EXPECT_EQ(dialog.selectedCondition, M0);
    dialog.exec();
    EXPECT_TRUE(choose);
    EXPECT_EQ(dialog.selectedCondition, M2);
    EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::WaitCursor);
    // Override cursors are stacked for the whole application, so the one set above would outlast
    // this test.
    QApplication::restoreOverrideCursor();
}
