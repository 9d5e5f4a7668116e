/*
 * Offers two one-page workflows, Load Calibration and the Advanced Calibration Editor, each
 * starting at its own page, without a Back button or page data. When loading ends, the window's
 * outdatedProfiles object hears of it. Destruction ends loading and releases the monitor.
 */
#include "shell/pages/MonitorPages.h"

#include "display/control/AdvancedEditorView.h"
#include "display/control/LoadCalibrationView.h"
#include "display/control/MonitorControllers.h"
#include "shell/OutdatedProfiles.h"

MonitorPages::MonitorPages(const WindowParts&)
    : _loadView(std::make_unique<LoadCalibrationView>())
    , _editorView(std::make_unique<AdvancedEditorView>()) {}

MonitorPages::~MonitorPages() {
    // This needs both the monitor and the view: it comes before releaseMonitor(), and in the
    // destructor's body, since members are destroyed only after the body has run.
    _loadView->endLoading(); // which notes how the monitor is left; a monitor that is released can't tell
    MonitorControllers::releaseMonitor();
}

QList<StepPage> MonitorPages::steps() const {
    return {
        {.steps = {WorkflowStep_LoadCalibration},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Load Calibration"),
         .page = _loadView.get(),
         .data = PageData::None,
         .hasBack = false},
        {.steps = {WorkflowStep_AdvancedEditor},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Advanced Calibration Editor"),
         .page = _editorView.get(),
         .data = PageData::None,
         .hasBack = false},
    };
}

QList<WorkflowStart> MonitorPages::workflows() const {
    return {{{WorkflowType_LoadCalibration}, WorkflowStep_LoadCalibration},
            {{WorkflowType_AdvancedEditor}, WorkflowStep_AdvancedEditor}};
}

QList<Wire> MonitorPages::wires(const WindowParts& parts) {
    return {{FROM(sgLoadingEnded, _loadView), TO(onLoadingEnded, parts.outdatedProfiles)}};
}
