/*
 * Times how long the asset tree takes to rebuild and repaint when many display patch sets are
 * saved. The program's entry point makes a temporary home, starts Qt without a screen, loads
 * strings and style, and selects the display workflow before it runs the benchmark. The benchmark
 * then fills the patch set folder with files, shows a view on the assets model, and in each round
 * sends the rebuild signal and lets Qt handle the events that follow.
 */
#include "Resources.h"
#include "assets/AssetView.h"
#include "assets/AssetsModel.h"
#include "foundation/ChromaforgeSettings.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QFile>
#include <QTemporaryDir>
#include <QVBoxLayout>
#include <benchmark/benchmark.h>

namespace {

// What the user waits for after every save, with that many saved patch sets on screen.
void rebuildTree(benchmark::State& state) {
    // Opening for writing is enough to create an empty file. Both runs share one home, so the
    // second run opens the first 100 files again and ends with 10,000 in total, not 10,100.
    for (int i = 0; i < state.range(0); ++i)
        QFile(WorkspaceUtilities::getDisplayPatchSetPath() + QStringLiteral("Patches %1.dptf").arg(i))
            .open(QFile::WriteOnly);
    AssetsModel assets;
    AssetView view;
    (new QVBoxLayout(&view))->addWidget(view.treeView());
    view.resize(264, 900);
    view.setAssetsModel(&assets);
    view.show();
    for (auto _ : state) {
        emit assets.sgRebuildAssetView(WorkflowType_DisplayProfile);
        // Layout and painting that were only posted by the signal run here, and so count towards
        // the round.
        QCoreApplication::processEvents();
    }
}
BENCHMARK(rebuildTree)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace

// The variables must be set before the application object exists, because Qt chooses its platform
// on construction. The home is declared first and so is removed last, after the application is
// gone.
int main(int argc, char** argv) {
    const QTemporaryDir home;
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        qputenv(variable, home.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    initResources();
    StringsFactory::getInstance()->initStrings();
    QFile style(":/stylesheet.qss");
    style.open(QFile::ReadOnly);
    qApp->setStyleSheet(QString::fromLatin1(style.readAll()));
    WorkflowModel::setWorkflowType(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
    // Set before a view is built, so the patch sets appear as rows and not behind a closed node.
    ChromaforgeSettings::getInstance()->setNodeExpanded(WorkflowStep_DisplayPatchSet, true);

    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
