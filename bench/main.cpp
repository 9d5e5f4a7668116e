#include "Resources.h"
#include "support/PlainRooms.h"

#include <QApplication>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

// For benchmarks of pages and records: a home of their own, nothing on the screen.
int main(int argc, char** argv) {
    const QTemporaryDir home;
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        qputenv(variable, home.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    const PlainRooms rooms;
    initResources();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
