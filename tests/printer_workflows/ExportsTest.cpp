/*
 * Readings are saved in each format that a workflow's save dialog offers, then imported into a
 * newly begun chart and compared as text with what was saved. Only formats whose page reports the
 * readings as stored take part, and their number is checked for each workflow. The test first
 * makes a reference file and a profile, which beginChart() needs for two of the workflows.
 */
#include "SharedRecords.h"

#include "printer/measurement/MeasurementViewBase.h"

#include <QDir>
#include <QSignalSpy>

namespace {

// A user who saves readings in every format that a workflow offers, and opens the files there again.
class Exports : public SharedRecords {
protected:
    Exports() {
        _acceptor.callOnTimeout([] { // of the formats' options
            auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            // File dialogs are left alone, because formats() and pressAndName() deal with those
            // themselves.
            if (dialog && !qobject_cast<QFileDialog*>(dialog))
                dialog->accept();
        });
        _acceptor.start(5);
    }

    void beginChart(eWorkflowType type, TestChartColorSpace space) const {
        window->selectWorkflow(type, space);
        if (type == WorkflowType_MeasureReferenceChart)
            emit navigator().getDefineChartButton()->sgDefineChartDropped(reference);
        if (type == WorkflowType_PrinterProfileOptimization)
            emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
        // This compares enum values, so it depends on the order in which the workflow types are
        // declared.
        if (type <= WorkflowType_PrinterProfileOBC)
            slide("_numberPatchesTss", 60); // or the fewest
    }
    void beginMeasured(eWorkflowType type, TestChartColorSpace space) const {
        beginChart(type, space);
        int ink = 0;
        // The list is evaluated from left to right, so the second ink sees the raised counter: the
        // patches get (1, 0), (2, 1), (3, 1) and so on. The pairs repeat after 200 patches.
        for (YKCT::Patch& patch : shownChart().getTestChartPatches())
            read(patch, {}, {double(++ink % 100), double(ink / 2 % 100), 0, 0});
        shownChart().setMeasurementCalibration(CalibrationStandard_YKGA, type);
        MeasurementModel::current().finalizeMeasurement();
        go(WorkflowStep_Measurement);
    }
    QStringList formats() const {
        QStringList names;
        // Queued before the button is pressed, since the press returns only when the dialog is
        // closed. That is also why names can be captured by reference.
        QTimer::singleShot(0, window.get(), [&] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            names = dialog->nameFilters();
            dialog->reject();
        });
        press("_saveButton");
        return names;
    }
    // Whether the page then says that the readings are in the files.
    bool saves(const QString& path, const QString& format) const {
        for (auto* const view : window->findChildren<MeasurementViewBase*>())
            if (view->isVisible()) {
                const QSignalSpy stored(view, &MeasurementViewBase::sgMeasurementsStored);
                // The name filter is cut at its first bracket, so "Text (*.txt)" becomes "Text ".
                pressAndName("_saveButton", path, format.section('(', 0, 0));
                return stored.count() == 1;
            }
        throw std::runtime_error("no measuring page");
    }

    QString profile, reference;

private:
    QTimer _acceptor;
};

} // namespace

TEST_F(Exports, ThatCountAsStoredComeBack) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK, 400);
    measure();
    reference = folder.filePath("reference.rmxf");
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(reference));
    profile = buildSmall();
    constexpr auto CMYK = TestChartColorSpace_CMYK, RGB = TestChartColorSpace_RGB;
    const struct {
        eWorkflowType type;
        TestChartColorSpace space;
        int stored; // of its formats
    } workflows[] = {
        {WorkflowType_PrinterProfilePro, CMYK, 6},
        {WorkflowType_PrinterProfileOBC, CMYK, 3},
        {WorkflowType_PrinterProfileOptimization, CMYK, 6},
        {WorkflowType_PrinterProfileLinearization, CMYK, 6},
        {WorkflowType_PrinterQA, CMYK, 6},
        {WorkflowType_MeasureChart, RGB, 3},
        {WorkflowType_MeasureReferenceChart, CMYK, 5},
    };
    int count = 0;
    for (const auto& [type, space, stored] : workflows) {
        beginMeasured(type, space);
        int storedFormats = 0;
        for (const QString& format : formats()) {
            SCOPED_TRACE(testing::Message() << type << ", " << format.toStdString());
            // The imports of the format before have replaced the chart, so each format starts from
            // new readings.
            beginMeasured(type, space);
            const std::string truth = readings(shownChart());
            const QString name = QStringLiteral("export%1").arg(++count);
            if (!saves(folder.filePath(name), format))
                continue;
            ++storedFormats;
            std::string found;
            // The pattern finds export1.txt and export1_M0.txt but not export10.txt. The files
            // come sorted by name, and their readings, joined in that order, must equal the whole.
            for (const QString& file : QDir(folder.path()).entryList({name + "[._]*"})) { // one for each light
                beginChart(type, space);
                go(type == WorkflowType_MeasureReferenceChart ? WorkflowStep_DefineChart : WorkflowStep_Measurement);
                pressAndName("_importButton", folder.filePath(file));
                found += readings(shownChart());
            }
            EXPECT_EQ(found, truth);
        }
        // Without this count, a workflow whose formats all failed to store would pass, as nothing
        // would have been compared.
        EXPECT_EQ(storedFormats, stored) << type;
    }
}
