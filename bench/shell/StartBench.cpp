#include "foundation/MessageBox.h"
#include "shell/MainFrame.h"
#include "shell/Program.h"

#include <QApplication>
#include <QMainWindow>
#include <QTemporaryDir>
#include <QTimer>
#include <benchmark/benchmark.h>

#include <sys/resource.h>

#include <ctime>
#include <memory>

// Processor time from the start of the program to a window that can be used, what the program takes while nobody
// touches it, and from the choice of a workflow to its first page. None can be repeated in one process, so each is
// measured once.
namespace {

double processorSeconds() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time); // since the process began
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

std::unique_ptr<Program::Services> services;
std::unique_ptr<MainFrame> window;

void wait(int milliseconds) {
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

double peakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) / 1024;
}

// The measure of the next: what the toolkit alone takes until a window without anything in it can be used.
void emptyWindow(benchmark::State& state) {
    for ([[maybe_unused]] auto _ : state) {
        QMainWindow empty;
        empty.resize(1280, 800);
        empty.show();
        QApplication::processEvents();
        state.SetIterationTime(processorSeconds());
    }
    state.counters["peak MB"] = peakMegabytes();
}
BENCHMARK(emptyWindow)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void startToWindow(benchmark::State& state) {
    for ([[maybe_unused]] auto _ : state) {
        Program::installUpperRooms();
        Program::dress();
        services = std::make_unique<Program::Services>();
        window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
        window->show();
        QApplication::processEvents();
        state.SetIterationTime(processorSeconds());
    }
    state.counters["peak MB"] = peakMegabytes();
}
BENCHMARK(startToWindow)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void idleSecond(benchmark::State& state) {
    wait(2000); // whatever follows the start
    for ([[maybe_unused]] auto _ : state) {
        const double before = processorSeconds();
        wait(10000);
        state.SetIterationTime((processorSeconds() - before) / 10);
    }
}
BENCHMARK(idleSecond)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// Argument: the workflow. Its pages are made now; the later ones share some with the earlier.
void firstVisit(benchmark::State& state) {
    const MessageBox::ScopedAnswer nobodyThere([](QMessageBox&) { return QMessageBox::Ok; });
    for ([[maybe_unused]] auto _ : state) {
        const double before = processorSeconds();
        window->selectWorkflow(eWorkflowType(state.range(0)), TestChartColorSpace_CMYK);
        QApplication::processEvents();
        state.SetIterationTime(processorSeconds() - before);
    }
}
BENCHMARK(firstVisit)
    ->Arg(WorkflowType_DisplayProfile)
    ->Arg(WorkflowType_PrinterProfilePro)
    ->Arg(WorkflowType_PrinterQA)
    ->Arg(WorkflowType_DeviceLinkProfile)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv) {
    const QTemporaryDir home;
    for (const char* const variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        qputenv(variable, home.path().toUtf8());
    benchmark::Initialize(&argc, argv);
    Program::setAttributes();
    QApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    window.reset();
    services.reset();
}
