/*
 * Runs the check of a display's uniformity through three pages, for selecting, measuring and
 * viewing results, which share one model. The measurement page also gets a full-screen widget
 * whose only step is the patch grid. Unsaved measurements are judged and discarded through that
 * same model.
 */
#include "shell/pages/UniformityPages.h"

#include "assets/AssetView.h"
#include "display/measurement/FullScreenStackedWidget.h"
#include "display/verification/DisplayUniformityMeasurementView.h"
#include "display/verification/DisplayUniformityPageView.h"
#include "display/verification/DisplayUniformityResultsView.h"
#include "display/verification/DisplayUniformitySelectView.h"
#include "display/verification/UniformityColorSource.h"
#include "foundation/Logger.h"
#include "widgets/ScreenPatchesPainter.h"
#include "workflow/WorkflowView.h"

// Each member here uses earlier ones: the grid page needs the model and painter, the full-screen
// widget needs the grid page, and the measurement view needs the widget. The class must declare
// them in this order, since that decides the order of initialization.
UniformityPages::UniformityPages(const WindowParts&)
    : _model(std::make_unique<DisplayUniformityModel>())
    , _painter(ScreenPatchesPainter::factory(&Logger::display()))
    , _gridPage(std::make_unique<DisplayUniformityPageView>(*_model, _painter.get()))
    , _run(std::make_unique<FullScreenStackedWidget>(std::vector<DisplayStepView*>{_gridPage.get()}))
    , _selectView(std::make_unique<DisplayUniformitySelectView>(*_model))
    , _measurementView(std::make_unique<DisplayUniformityMeasurementView>(*_model, *_run))
    , _resultsView(std::make_unique<DisplayUniformityResultsView>(*_model)) {}

UniformityPages::~UniformityPages() = default;

UniformityColorSource* UniformityPages::makeUniformityColorSource() const {
    // Each call makes a new object and no pointer to it is kept here, so deleting it falls to the
    // receiving side.
    return new UniformityColorSource;
}

PageGroup::Unsaved UniformityPages::unsavedWork() const {
    return _model->isUnsaved() ? Unsaved::Measurements : Unsaved::Nothing;
}

void UniformityPages::forgetUnsavedWork() {
    // Without this check, measurements that are already saved would be cleared from the pages as
    // well.
    if (_model->isUnsaved())
        _model->resetUniformityPatches();
}

QList<StepPage> UniformityPages::steps() const {
    return {
        {{WorkflowStep_DisplayUniformity},
         QT_TRANSLATE_NOOP("MainFrame", "Select Display"),
         _selectView.get(),
         PageData::None},
        {{WorkflowStep_DisplayUniformityMeasurement},
         QT_TRANSLATE_NOOP("MainFrame", "Display Uniformity Measurement"),
         _measurementView.get(),
         PageData::None},
        {{WorkflowStep_DisplayUniformityResults},
         QT_TRANSLATE_NOOP("MainFrame", "Display Uniformity Results"),
         _resultsView.get(),
         PageData::None},
    };
}

QList<WorkflowStart> UniformityPages::workflows() const {
    // Clears the patches at every start, whatever the initialize argument says, so unsaved
    // measurements have to be dealt with before this runs.
    const auto prepare = [this](eWorkflowType, TestChartColorSpace, bool) { _model->resetUniformityPatches(); };
    return {{{WorkflowType_DisplayUniformity}, WorkflowStep_DisplayUniformity, prepare}};
}

// The measuring and results pages can both ask for the asset view to be rebuilt; the selection
// page only reports its step as done.
QList<Wire> UniformityPages::wires(const WindowParts& parts) {
    return {
        {FROM(sgWorkflowStepSetGreen, _selectView, _measurementView, _resultsView),
         TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgRebuildAssetView, _measurementView, _resultsView), TO(onRebuildAssetView, parts.assetView)},
    };
}
