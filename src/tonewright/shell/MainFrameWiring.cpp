#include "shell/MainFrame.h"

#include "assets/AssetsModel.h"
#include "foundation/Customization.h"
#include "shell/LandingsView.h"
#include "shell/OutdatedProfiles.h"
#include "shell/WorkflowSelector.h"
#include "shell/pages/PageGroups.h"
#include "ui_MainFrameForm.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"

// Who hears whom. Pages never call each other. Here is what the window's own parts say; the groups add their pages.

// A signal reaches its receivers in the order in which they were connected. So when a group comes, all is connected
// anew: the order never depends on where the user went first. A signal that is on its way then reaches nobody after the
// window.
void MainFrame::connectWires() {
    for (const QMetaObject::Connection& connection : std::exchange(_connections, {}))
        disconnect(connection);
    for (const Wire& wire : _pages->wires() + ownWires()) // the window shows what the pages have prepared
        _connections += wire.connect();
}

QList<Wire> MainFrame::ownWires() {
    MainFrame* const window = this;
    auto* const assetView = ui->_assetView;
    auto* const assetTree = assetView->treeView();
    auto* const savedTree = ui->_savedWorkflowView->treeView();
    auto* const workflow = _workflowModel.get();
    WorkflowView* const navigator = ui->_workflowFrame;
    const QList<WorkflowButton*> steps = navigator->buttons();

    return {
        // --- The selector and the start page
        {FROM(sgStartWorkflow, _selector), TO(startWorkflow, window)},
        {FROM(sgLoadCalibration, _outdatedProfiles), TO(onLoadCalibration, window)},
        {FROM(sgColorSpaceChanged, _selector), TO(sgColorSpaceChanged, window)},
        {FROM(sgShowAdvancedEditorWorkflow, Customization::instance()), TO(onShowAdvancedEditor, _selector)},
        {FROM(sgEasyModeButtonToggled, _landingsView), TO(onModeChanged, window)},
        {FROM(released, ui->btnSwitchToSavedWorkflow, ui->btnSwitchToPresetWorkflow),
         TO(onSwitchWorkflowSelectorClicked, window)},

        // --- Steps
        {FROM(sgWorkflowButtonPressed, navigator), TO(onWorkflowButtonPressed, window)},
        {FROM(sgNextWorkflowStep, navigator), TO(on__nextButton_clicked, window)},
        {FROM(sgPeviousWorkflowStep, navigator), TO(on__backButton_clicked, window)},
        {FROM(sgHomeButtonClicked, navigator), TO(onHomeButtonClicked, window)},
        {FROM(sgIterativeDisplay, navigator), TO(onIterativeDisplay, window)},
        {FROM(sgIterativeDisplayQA, navigator), TO(onIterativeDisplayQA, window)},
        {FROM(sgIterativeProjector, navigator), TO(onIterativeProjector, window)},
        {FROM(sgWorkflowStepSetGreen, workflow, window), TO(onWorkflowStepSetGreen, navigator)},
        {FROM(sgAnimateUpdate, workflow, assetTree, savedTree, assetView), TO(onAnimateUpdate, navigator)},
        {FROM(toggled, ui->_lockButton), TO(sgLockButtonToggled, window)},

        // --- Workflow files
        {FROM(sgSaveWorkFlow, window), TO(onSaveWorkFlow, workflow)},
        {FROM(sgLoadWorkFlow, window, savedTree), TO(onWorkflowDropped, workflow)},
        {FROM(sgWorkflowDropped, steps), TO(onWorkflowDropped, workflow)},
        {FROM(sgDisplayWorkflowDropped, navigator), TO(onWorkflowDropped, workflow)},
        {FROM(sgInitializePatches, workflow), TO(onInitializePatches, window)},
        {FROM(sgWorkFlowTypeChanged, workflow), TO(onWorkFlowTypeChanged, window)},
        {FROM(sgUpdatePageNumInfo, workflow), TO(onUpdateMetaInfo, navigator->getTestChartButton())},
        {FROM(sgJumpToWorkflowStep, workflow), TO(onWorkflowButtonPressed, window)},

        // --- Assets
        {FROM(sgRebuildAssetView, workflow, window, steps), TO(onRebuildAssetView, assetView)},
        {FROM(sgRefreshAssetView, navigator), TO(onRefreshAssetView, assetView)},
        {FROM(sgRebuildWorkflowSelector, workflow, _assets), TO(onRebuildWorkflowSelector, ui->_savedWorkflowView)},
        {FROM(sgAssetDragged, assetTree), TO(onAssetDragged, navigator)},
        {FROM(sgAssetReleased, assetTree), TO(onAssetReleased, navigator)},
        {FROM(sgFilesChosen, assetTree), TO(onFilesChosen, navigator)},
        {FROM(clicked, assetTree), TO(onFileSelected, ui->_infoDetails)},
        {FROM(sgFilesListed, assetView), TO(onFilesListed, ui->_infoDetails)},
        {FROM(doubleClicked, assetTree), TO(onFileSelectedForLoading, window)},
    };
}
