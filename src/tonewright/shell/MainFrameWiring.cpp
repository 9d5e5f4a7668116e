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
            for (QObject* const sender : wire.senders)
                for (QObject* const receiver : wire.receivers)
                    connect(sender, wire.signal, receiver, wire.slot);
    };
    for (const auto& group : _groups) // first, since the window shows what they have prepared
        connectAll(group->wires(parts));
    connectAll(ownWires(parts));
}

QList<Wire> MainFrame::ownWires(const WindowParts& parts) const {
    QObject* const window = parts.window;
    QObject* const assetView = parts.assetView;
    QObject* const assetTree = parts.assetTree;
    QObject* const savedTree = ui->_savedWorkflowView->treeView();
    QObject* const workflow = _workflowModel.get();
    const WorkflowView& navigator = *parts.navigator;
    const QObjectList steps{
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
    const QObjectList otherSteps{navigator.getPatchSetEditorButton(), navigator.getDisplayQAReferenceButton()};
    const QObjectList chartSteps{navigator.getDefineMeasurementButton(), navigator.getDefineChartButton()};

    return {
        // --- The selector and the start page
        {{_selector},
         SIGNAL(sgStartWorkflow(eWorkflowType, TestChartColorSpace)),
         {window},
         SLOT(startWorkflow(eWorkflowType, TestChartColorSpace))},
        {{_selector},
         SIGNAL(sgColorSpaceChanged(TestChartColorSpace)),
         {window},
         SIGNAL(sgColorSpaceChanged(TestChartColorSpace))},
        {{Customization::instance()},
         SIGNAL(sgShowAdvancedEditorWorkflow(bool&)),
         {_selector},
         SLOT(onShowAdvancedEditor(bool&))},
        {{_landingsView.get()}, SIGNAL(sgEasyModeButtonToggled(bool)), {window}, SLOT(onModeChanged())},
        {{ui->btnSwitchToSavedWorkflow, ui->btnSwitchToPresetWorkflow},
         SIGNAL(released()),
         {window},
         SLOT(onSwitchWorkflowSelectorClicked())},

        // --- Steps
        {{parts.navigator},
         SIGNAL(sgWorkflowButtonPressed(eWorkflowStep)),
         {window},
         SLOT(onWorkflowButtonPressed(eWorkflowStep))},
        {{parts.navigator}, SIGNAL(sgNextWorkflowStep()), {window}, SLOT(on__nextButton_clicked())},
        {{parts.navigator}, SIGNAL(sgPeviousWorkflowStep()), {window}, SLOT(on__backButton_clicked())},
        {{parts.navigator}, SIGNAL(sgHomeButtonClicked()), {window}, SLOT(onHomeButtonClicked())},
        {{parts.navigator}, SIGNAL(sgIterativeDisplay()), {window}, SLOT(onIterativeDisplay())},
        {{parts.navigator}, SIGNAL(sgIterativeDisplayQA()), {window}, SLOT(onIterativeDisplayQA())},
        {{parts.navigator}, SIGNAL(sgIterativeProjector()), {window}, SLOT(onIterativeProjector())},
        {{workflow, window},
         SIGNAL(sgWorkflowStepSetGreen(eWorkflowStep, bool)),
         {parts.navigator},
         SLOT(onWorkflowStepSetGreen(eWorkflowStep, bool))},
        {{workflow, assetTree, savedTree, assetView},
         SIGNAL(sgAnimateUpdate(eWorkflowStep)),
         {parts.navigator},
         SLOT(onAnimateUpdate(eWorkflowStep))},

        // --- Workflow files
        {{window}, SIGNAL(sgSaveWorkFlow(QString)), {workflow}, SLOT(onSaveWorkFlow(QString))},
        {{window, assetTree, savedTree}, SIGNAL(sgLoadWorkFlow(QString)), {workflow}, SLOT(onWorkflowDropped(QString))},
        {steps + chartSteps, SIGNAL(sgWorkflowDropped(QString)), {workflow}, SLOT(onWorkflowDropped(QString))},
        {{parts.navigator}, SIGNAL(sgDisplayWorkflowDropped(QString)), {workflow}, SLOT(onWorkflowDropped(QString))},
        {{workflow}, SIGNAL(sgInitializePatches(bool)), {window}, SLOT(onInitializePatches(bool))},
        {{workflow},
         SIGNAL(sgWorkFlowTypeChanged(eWorkflowType, TestChartColorSpace)),
         {window},
         SLOT(onWorkFlowTypeChanged(eWorkflowType, TestChartColorSpace))},
        {{workflow},
         SIGNAL(sgJumpToWorkflowStep(eWorkflowStep)),
         {window},
         SLOT(onWorkflowButtonPressed(eWorkflowStep))},

        // --- Assets
        {QObjectList{workflow, window} + steps + otherSteps,
         SIGNAL(sgRebuildAssetView(eWorkflowType)),
         {assetView},
         SLOT(onRebuildAssetView(eWorkflowType))},
        {{parts.navigator},
         SIGNAL(sgRefreshAssetView(eWorkflowType, eWorkflowStep)),
         {assetView},
         SLOT(onRefreshAssetView(eWorkflowType, eWorkflowStep))},
        {{workflow, parts.assets},
         SIGNAL(sgRebuildWorkflowSelector(bool)),
         {ui->_savedWorkflowView},
         SLOT(onRebuildWorkflowSelector(bool))},
        {{assetTree}, SIGNAL(sgAssetDragged(AssetType)), {parts.navigator}, SLOT(onAssetDragged(AssetType))},
        {{assetTree}, SIGNAL(sgAssetReleased()), {parts.navigator}, SLOT(onAssetReleased())},
        {{assetTree}, SIGNAL(clicked(QModelIndex)), {ui->_infoDetails}, SLOT(onFileSelected(QModelIndex))},
        {{assetTree}, SIGNAL(sgFilesChanged()), {ui->_infoDetails}, SLOT(onFilesChanged())},
        {{assetTree}, SIGNAL(doubleClicked(QModelIndex)), {window}, SLOT(onFileSelectedForLoading(QModelIndex))},
    };
}
