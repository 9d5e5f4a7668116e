/*
 * Measures how long the settings page takes to show a new preview after a slider moves. A real
 * page is built on a model, its preview opened and a channel chosen; then each pass moves the
 * slider by one, runs the event loop until the picture has changed, and paints.
 */
#include "printer/settings/PrinterProfileSettingsModel.h"
#include "printer/settings/PrinterProfileSettingsView.h"
#include "widgets/FittedPicture.h"
#include "widgets/RowanStyleSliderWidget.h"
#include "workflow/ModelFactory.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <benchmark/benchmark.h>

namespace {

// From a moved slider to the painted preview; the time on the clock includes the page's pause. Argument: the channel.
void followSlider(benchmark::State& state) {
    ModelFactory records;
    PrinterProfileSettingsModel model(records.profileSettings(), records.testChart(), records.lighting());
    model.setWorkflowType(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    PrinterProfileSettingsView page(&model);
    page.resize(1400, 900);
    page.show();
    page.findChild<QAbstractButton*>("_previewBtn")->click();
    page.findChild<QComboBox*>("cbChannel")->setCurrentIndex(int(state.range(0)));

    auto* const slider = page.findChild<RowanStyleSliderWidget*>("tssSaturation");
    // The cast is unchecked, so the widget of this name has to be a FittedPicture.
    const auto* const preview = static_cast<FittedPicture*>(page.findChild<QWidget*>("_previewLabel"));
    const auto follow = [&] {
        const qint64 former = preview->picture().cacheKey();
        slider->setData(slider->data() + 1);
        slider->notify();
        // The cache key changes when the picture is replaced. Nothing else ends this loop, so
        // every step of the slider must lead to a new picture.
        while (preview->picture().cacheKey() == former)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        page.repaint();
    };
    follow(); // the first one opens the picture
    for ([[maybe_unused]] auto _ : state)
        follow();
}
BENCHMARK(followSlider)->Arg(0)->Arg(4)->Iterations(10)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

} // namespace
