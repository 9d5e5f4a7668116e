#include "shell/MainFrame.h"

#include "assets/AssetsModel.h"
#include "foundation/Customization.h"
#include "shell/LandingsView.h"
#include "shell/PageGroup.h"
#include "shell/WorkflowSelector.h"
#include "ui_MainFrameForm.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"

// Who hears whom. Pages never call each other. Here is what the window's own parts say; the groups add their pages.

void MainFrame::registerListeners(const WindowParts& parts) {
    const auto connectAll = [](const QList<Wire>& wires) {
        for (const Wire& wire : wires)
            wire.connect();
    };
    for (const auto& group : _groups) // first, since the window shows what they have prepared
        connectAll(group->wires(parts));
    connectAll(ownWires(parts));
}

QList<Wire> MainFrame::ownWires(const WindowParts& parts) const {
    auto* const window = parts.window;
    auto* const assetView = parts.assetView;
    auto* const assetTree = parts.assetTree;
    auto* const savedTree = ui->_savedWorkflowView->treeView();
    auto* const workflow = _workflowModel.get();
    const WorkflowView& navigator = *parts.navigator;
    const QList<WorkflowButton*> steps{
        navigator.getPrinterQAReferenceButton(),
        navigator.getPrinterQAReportButton(),
        navigator.getPatchSetButton(),
        navigator.getTestChartButton(),
        navigator.getMeasurementButton(),
        navigator.getLinearizationButton(),
        navigator.getOBCParametersButton(),
        navigator.getLightingParametersButton(),
        navigator.getProfileSettingsButton(),
        navigator.getIccProfileButton(),
        navigator.getDisplayProfileOptionsButton(),
        navigator.getDisplayProfileSettingsButton(),
        navigator.getDisplayPatchSetButton(),
        navigator.getDisplayMeasurementsButton(),
        navigator.getIccDisplayProfileButton(),
        navigator.getSourceProfileButton(),
        navigator.getDestinationProfileButton(),
        navigator.getDeviceLinkProfileButton(),
        navigator.getDeviceLinkProfileSettingsButton(),
    };
    const QList<WorkflowButton*> otherSteps{navigator.getPatchSetEditorButton(),
                                            navigator.getDisplayQAReferenceButton()};
    const QList<WorkflowButton*> chartSteps{navigator.getDefineMeasurementButton(), navigator.getDefineChartButton()};

    return {
        // --- The selector and the start page
        {FROM(sgStartWorkflow, _selector), TO(startWorkflow, window)},
        {FROM(sgColorSpaceChanged, _selector), TO(sgColorSpaceChanged, window)},
        {FROM(sgShowAdvancedEditorWorkflow, Customization::instance()), TO(onShowAdvancedEditor, _selector)},
        {FROM(sgEasyModeButtonToggled, _landingsView), TO(onModeChanged, window)},
        {FROM(released, ui->btnSwitchToSavedWorkflow, ui->btnSwitchToPresetWorkflow),
         TO(onSwitchWorkflowSelectorClicked, window)},

        // --- Steps
        {FROM(sgWorkflowButtonPressed, parts.navigator), TO(onWorkflowButtonPressed, window)},
        {FROM(sgNextWorkflowStep, parts.navigator), TO(on__nextButton_clicked, window)},
        {FROM(sgPeviousWorkflowStep, parts.navigator), TO(on__backButton_clicked, window)},
        {FROM(sgHomeButtonClicked, parts.navigator), TO(onHomeButtonClicked, window)},
        {FROM(sgIterativeDisplay, parts.navigator), TO(onIterativeDisplay, window)},
        {FROM(sgIterativeDisplayQA, parts.navigator), TO(onIterativeDisplayQA, window)},
        {FROM(sgIterativeProjector, parts.navigator), TO(onIterativeProjector, window)},
        {FROM(sgWorkflowStepSetGreen, workflow, window), TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgAnimateUpdate, workflow, assetTree, savedTree, assetView), TO(onAnimateUpdate, parts.navigator)},
        {FROM(toggled, ui->_lockButton), TO(sgLockButtonToggled, parts.window)},

        // --- Workflow files
        {FROM(sgSaveWorkFlow, window), TO(onSaveWorkFlow, workflow)},
        {FROM(sgLoadWorkFlow, window, assetTree, savedTree), TO(onWorkflowDropped, workflow)},
        {FROM(sgWorkflowDropped, steps, chartSteps), TO(onWorkflowDropped, workflow)},
        {FROM(sgDisplayWorkflowDropped, parts.navigator), TO(onWorkflowDropped, workflow)},
        {FROM(sgInitializePatches, workflow), TO(onInitializePatches, window)},
        {FROM(sgWorkFlowTypeChanged, workflow), TO(onWorkFlowTypeChanged, window)},
        {FROM(sgUpdatePageNumInfo, workflow), TO(onUpdateMetaInfo, navigator.getTestChartButton())},
        {FROM(sgJumpToWorkflowStep, workflow), TO(onWorkflowButtonPressed, window)},

        // --- Assets
        {FROM(sgRebuildAssetView, workflow, window, steps, otherSteps), TO(onRebuildAssetView, assetView)},
        {FROM(sgRefreshAssetView, parts.navigator), TO(onRefreshAssetView, assetView)},
        {FROM(sgRebuildWorkflowSelector, workflow, parts.assets),
         TO(onRebuildWorkflowSelector, ui->_savedWorkflowView)},
        {FROM(sgAssetDragged, assetTree), TO(onAssetDragged, parts.navigator)},
        {FROM(sgAssetReleased, assetTree), TO(onAssetReleased, parts.navigator)},
        {FROM(clicked, assetTree), TO(onFileSelected, ui->_infoDetails)},
        {FROM(sgFilesChanged, assetTree), TO(onFilesChanged, ui->_infoDetails)},
        {FROM(doubleClicked, assetTree), TO(onFileSelectedForLoading, window)},
    };
}
