/*
 * Times one measured row from the press of a simulated instrument's button until the window has
 * handled it. The entry point prepares a temporary home and a file that describes the simulated
 * instruments, then starts the program's own services. The benchmark opens the main window, puts a
 * large chart into the current measurement, enters the measurement step and takes the instrument
 * through calibration. After that each round writes a command to the instrument's pipe and runs
 * the event loop until the row has been reported.
 */
#include "foundation/Delay.h"
#include "foundation/WorkflowSettings.h"
#include "printer/charts/TestChartModel.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/MeasurementViewBase.h"
#include "shell/MainFrame.h"
#include "shell/Program.h"

#include <QApplication>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

namespace {

// Sends the action and handles events until the condition holds. It sleeps between events, so the
// condition must come about through something that wakes the event loop.
void pressUntil(const QByteArray& action, const std::function<bool()>& isDone) {
    QFile pipe(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/corvane-sim/Sondor");
    // Opens only a pipe that is already there, and doesn't create a plain file in its place.
    // Without buffering the command goes out at once; otherwise it could stay in the buffer while
    // the loop below waits for its effect.
    pipe.open(QFile::WriteOnly | QFile::ExistingOnly | QFile::Unbuffered);
    // A line is one command, so "tile\npress" sends two.
    pipe.write(action + '\n');
    while (!isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// From the hand-held instrument's button to the painted window, with 6,000 patches; the simulation's own work and the
// turning of pages included. Argument: paper.
void measureRow(benchmark::State& state) {
    Program::Services services;
    MainFrame window(services.printerModels, services.displayModels);
    window.show();
    window.selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    // A reference into the current measurement, taken after the workflow is selected. The patches
    // and the layout below are changed in place, before the measurement step is entered.
    TestChartInfo& chart = MeasurementModel::current().testChartInfo();
    TestChartWrapper generator;
    TestChartModel layout(&generator, chart);
    generator.generatePatchSet(chart.getTestChartType(), 50, 6000, &chart);
    chart.measurementMode = MeasurementMode_SingleScan;
    layout.setPaperFormat(PaperFormat(state.range(0)));
    layout.saveTestChart(MeasurementModel::testChartFolder() + "large.txf", "*.txf");
    window.onWorkflowButtonPressed(WorkflowStep_Measurement);

    const auto* const instrument = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor");
    // The instrument may ask for calibration or be ready for rows already; either ends the wait.
    while (instrument->currentStep() != CorvaneDevice::Step_CalibrationNeeded &&
           instrument->currentStep() != CorvaneDevice::Step_MeasureRows)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // The calibration status decides what is put under the instrument: the sheet if it is 1,
    // otherwise the tile followed by a press.
    pressUntil(instrument->calibrationStatus() == 1 ? "sheet" : "tile\npress",
               [&] { return instrument->currentStep() == CorvaneDevice::Step_MeasureRows; });

    int rows = 0;
    QObject::connect(window.findChild<MeasurementViewBase*>(), &MeasurementViewBase::sgMeasurementTaken,
                     [&] { ++rows; });
    const auto nextRow = [&](const QByteArray& action) {
        // The count is copied when the button is pressed and compared with the live one: with 5
        // rows so far, the wait ends at 6.
        pressUntil(action, [&, before = rows] { return rows > before; });
        // Handles what the new row has posted, such as repaints, so that it belongs to this row's
        // time.
        QCoreApplication::processEvents();
    };
    // The first row is taken outside the loop, so loading the sheet isn't timed. The rounds then
    // press without naming a row.
    nextRow("sheet\npress page=1 row=1"); // the simulation reads its sheet
    for ([[maybe_unused]] auto _ : state)
        nextRow("press");
    state.counters["on a page"] = chart.getNumberRows() * chart.getNumberColumns();
}
BENCHMARK(measureRow)->Arg(PaperFormat_A4)->Arg(PaperFormat_A2)->Iterations(60)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv) {
    const QTemporaryDir home;
    // The runtime directory is moved as well, because pressUntil looks for the instrument's pipe
    // there.
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR"})
        qputenv(variable, home.path().toUtf8());
    QFile instruments(home.filePath("instruments.ini"));
    // The file stays open until the program ends, so it is written without a buffer; its text must
    // be on disk before the simulation reads it.
    instruments.open(QFile::WriteOnly | QFile::Unbuffered);
    instruments.write("[General]\nTransport=local\nSpeed=0\nOperator=manual\nSheet=Corvane\n[Sondor]\n");
    qputenv("YK_SIMULATED_INSTRUMENTS", instruments.fileName().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    Program::installUpperRooms();
    Program::dress();
    WorkflowSettings::getInstance()->setUseEasyMode(false);
    // Holds the scale of delays at 0 for as long as this object lives, which is until all
    // benchmarks are done.
    const Delay::ScopedScale noWaits(0);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
