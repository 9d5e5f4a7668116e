#include "workflow/WorkflowLayouts.h"

#include <QCoreApplication>
#include <algorithm>

using F = WorkflowForm;

const QList<WorkflowLink>& WorkflowLink::all() {
    static const QList<WorkflowLink> links{
        {&F::_iterativeProcessButton, &F::_iterativeLabel}, {&F::_linkToHoleySwatchButton, &F::_linkToHoleySwatchLabel},
        {&F::_displayQAButton, &F::_displayQALabel},        {&F::_displayButton, &F::_displayLabel},
        {&F::_projectorButton, &F::_projectorLabel},
    };
    return links;
}

const WorkflowLayout* WorkflowLayout::find(eWorkflowType type) {
    static const QList<WorkflowLayout> layouts{
        {{WorkflowType_DisplayProfile},
         QT_TRANSLATE_NOOP("WorkflowView", "Display Profiling Workflow"),
         ":/Display-icon-16x16.png",
         &F::_displayWorkflowWidget,
         {&F::_displayProfileOptionsButton, &F::_displayProfileSettingsButton, &F::_displayPatchSetButton,
          &F::_displayPatchesMeasurementButton, &F::_iccDisplayProfileButton},
         {&F::_displayQAButton}},
        {{WorkflowType_ProjectorProfile},
         QT_TRANSLATE_NOOP("WorkflowView", "Projector Profiling Workflow"),
         ":/Projector-icon-16x16.png",
         &F::_displayWorkflowWidget,
         {&F::_displayProfileOptionsButton, &F::_displayProfileSettingsButton, &F::_displayPatchSetButton,
          &F::_displayPatchesMeasurementButton, &F::_iccDisplayProfileButton},
         {}},
        {{WorkflowType_DisplayProfileEasy},
         QT_TRANSLATE_NOOP("WorkflowView", "Display Profiling Workflow"),
         ":/Display-icon-16x16.png",
         &F::_displayWorkflowWidget,
         {&F::_displayProfileOptionsButton, &F::_displayPatchesMeasurementButton, &F::_iccDisplayProfileButton},
         {}},
        {{WorkflowType_ProjectorProfileEasy},
         QT_TRANSLATE_NOOP("WorkflowView", "Projector Profiling Workflow"),
         ":/Projector-icon-16x16.png",
         &F::_displayWorkflowWidget,
         {&F::_displayProfileOptionsButton, &F::_displayPatchesMeasurementButton, &F::_iccDisplayProfileButton},
         {}},
        {{WorkflowType_DisplayQA},
         QT_TRANSLATE_NOOP("WorkflowView", "Display QA Workflow"),
         ":/DisplayQA-icon-16x16.png",
         &F::_displayWorkflowWidget,
         {&F::_displayQAReferenceButton, &F::_displayPatchesMeasurementButton, &F::_displayQAReportButton,
          &F::_displayQATrendsButton},
         {&F::_displayButton, &F::_projectorButton}},
        {{WorkflowType_ProjectorQA},
         QT_TRANSLATE_NOOP("WorkflowView", "Projector QA Workflow"),
         ":/Projector-icon-16x16.png",
         &F::_displayWorkflowWidget,
         {&F::_displayQAReferenceButton, &F::_displayPatchesMeasurementButton, &F::_displayQAReportButton,
          &F::_displayQATrendsButton},
         {&F::_displayButton, &F::_projectorButton}},
        {{WorkflowType_DisplayUniformity},
         QT_TRANSLATE_NOOP("WorkflowView", "Display Uniformity Workflow"),
         ":/DisplayQA-icon-16x16.png",
         &F::_displayUniformityWorkflowWidget,
         {&F::_displayUniformitySelectButton, &F::_displayUniformityMeasurementButton,
          &F::_displayUniformityResultsButton},
         {}},
        {{WorkflowType_LoadCalibration},
         QT_TRANSLATE_NOOP("WorkflowView", "Load Calibration Workflow"),
         ":/Norvik/Save_Load_C_16x16.png",
         &F::_loadCalibrationWorkflowWidget,
         {&F::loadCalibrationButton},
         {},
         false},
        {{WorkflowType_AdvancedEditor},
         QT_TRANSLATE_NOOP("WorkflowView", "Advanced Calibration Editor Workflow"),
         ":/Norvik/Save_Load_C_16x16.png",
         &F::_advancedEditorWorkflowWidget,
         {&F::btnAdvancedEditor2},
         {},
         false},
        {{WorkflowType_PrinterProfileEasy},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow"),
         nullptr,
         &F::_printerWorkflowWidget,
         {&F::_easyModePrinterSelectButton, &F::_measurementButton, &F::_lightingButton, &F::_iccProfileButton},
         {}},
        {{WorkflowType_TrellanCalibration, WorkflowType_PindlePostScriptPrinter, WorkflowType_PindlePrinter},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow"),
         nullptr,
         &F::_printerWorkflowWidget,
         {&F::_easyModePrinterSelectButton, &F::_measurementButton, &F::_iccProfileButton},
         {}},
        {{WorkflowType_PrinterProfilePro},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow"),
         nullptr,
         &F::_printerWorkflowWidget,
         {&F::_patchSetButton, &F::_testChartButton, &F::_measurementButton, &F::_lightingButton,
          &F::_profileSettingsButton, &F::_iccProfileButton},
         {&F::_iterativeProcessButton, &F::_linkToHoleySwatchButton}},
        {{WorkflowType_PrinterProfileOptimization},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profile Optimization Workflow"),
         nullptr,
         &F::_printerWorkflowWidget,
         {&F::_patchSetButton, &F::_testChartButton, &F::_measurementButton, &F::_iccProfileButton},
         {}},
        {{WorkflowType_PrinterProfileOBC},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow - Optical Brightener Correction (OBC)"),
         nullptr,
         &F::_printerWorkflowWidget,
         {&F::_patchSetButton, &F::_testChartButton, &F::_measurementButton, &F::_obcButton, &F::_lightingButton,
          &F::_profileSettingsButton, &F::_iccProfileButton},
         {&F::_iterativeProcessButton, &F::_linkToHoleySwatchButton}},
        {{WorkflowType_PrinterProfileLinearization},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Linearization Workflow"),
         nullptr,
         &F::_printerWorkflowWidget,
         {&F::_patchSetButton, &F::_testChartButton, &F::_measurementButton, &F::_linearizationButton},
         {&F::_iterativeProcessButton}},
        {{WorkflowType_PrinterQA},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer QA Workflow"),
         ":/PrinterQA-icon-16x16.png",
         &F::_printerWorkflowWidget,
         {&F::_patchSetButton, &F::_testChartButton, &F::_measurementButton, &F::_printerQAReferenceButton,
          &F::_qaReportButton},
         {}},
        {{WorkflowType_SwatchbayProof},
         QT_TRANSLATE_NOOP("WorkflowView", "Swatchbay Proof Workflow"),
         ":/Swatchbay-PROOF-icon-16x16.png",
         &F::_holeySwatchWorkflowWidget,
         {&F::_holeySwatchButton},
         {},
         true,
         true},
        {{WorkflowType_DataAnalysis},
         QT_TRANSLATE_NOOP("WorkflowView", "Data Analysis Workflow"),
         ":/Data-Comparision-icon-16x16.png",
         &F::_dataAnalysisWorkflowWidget,
         {&F::_dataSetAButton, &F::_dataSetBButton, &F::_comparisonButton},
         {}},
        {{WorkflowType_ScannerProfile, WorkflowType_ScannerProfileSecond},
         QT_TRANSLATE_NOOP("WorkflowView", "Scanner Profiling Workflow"),
         ":/Swatchbay-PROOF-icon-16x16.png",
         &F::_scannerProfileWorkflowWidget,
         {&F::_scannerLoadTargetButton, &F::_scannerReferenceButton, &F::_iccScannerProfileButton},
         {},
         false},
        {{WorkflowType_MeasureChart},
         QT_TRANSLATE_NOOP("WorkflowView", "Measure Chart Workflow"),
         nullptr,
         &F::_printerMeasureChartWidget,
         {&F::_btnDefineChart, &F::_btnDefineMeasurement},
         {}},
        {{WorkflowType_MeasureReferenceChart},
         QT_TRANSLATE_NOOP("WorkflowView", "Measure Reference Chart Workflow"),
         nullptr,
         &F::_printerMeasureChartWidget,
         {&F::_btnDefineChart, &F::_btnDefineMeasurement},
         {}},
        {{WorkflowType_DeviceLinkProfile},
         QT_TRANSLATE_NOOP("WorkflowView", "Device Link Profiling Workflow"),
         nullptr,
         &F::_linkProfileWorkflowWidget,
         {&F::_btnSourceProfile, &F::_btnDestinationProfile, &F::_btnLinkProfileSettings, &F::_btnICCLinkProfile},
         {}},
        {{WorkflowType_ProfileManagement},
         nullptr,
         nullptr,
         &F::_trellanProfilesWidget,
         {&F::_manageProfilesButton},
         {},
         false,
         true},
        {{WorkflowType_LightingTool},
         QT_TRANSLATE_NOOP("WorkflowView", "Lighting Workflow"),
         ":/Lighting-Param-icon-16x16.png",
         &F::_lightingWorkflowWidget,
         {&F::_lightingWorkflowButton},
         {},
         false},
        {{WorkflowType_PatchSetEditor},
         QT_TRANSLATE_NOOP("WorkflowView", "Patch Set Editor Workflow"),
         ":/Printer-CMYK-icon-16x16.png",
         &F::_patchSetEditorWidget,
         {&F::_btnPatchSetEditor},
         {},
         false},
    };
    const auto layout = std::find_if(layouts.begin(), layouts.end(),
                                     [type](const WorkflowLayout& its) { return its.types.contains(type); });
    return layout == layouts.end() ? nullptr : &*layout;
}

const QList<WorkflowStepButton>& WorkflowStepButton::all() {
    constexpr bool on = true, off = false;
    constexpr const char* none = nullptr;
    static const QList<WorkflowStepButton> steps{
        // the mark, done, the badge
        {&F::_easyModePrinterSelectButton, WorkflowStep_EasyModePrinterSelect, on, off, off},
        {&F::_patchSetButton, WorkflowStep_PatchSet, on, on, on, "IconPatchSet.png"},
        {&F::_testChartButton, WorkflowStep_TestChart, on, off, on},
        {&F::_measurementButton, WorkflowStep_Measurement, on, off, off},
        {&F::_printerQAReferenceButton, WorkflowStep_PrinterQAReference, on, on, on},
        {&F::_linearizationButton, WorkflowStep_Linearization, on, off, off},
        {&F::_obcButton, WorkflowStep_OBC, on, on, off},
        {&F::_lightingButton, WorkflowStep_LightingParameters, on, on, on},
        {&F::_profileSettingsButton, WorkflowStep_ProfileSettings, on, on, off},
        {&F::_iccProfileButton, WorkflowStep_IccProfile, on, off, on, "Profile-icon-75x75.png"},
        {&F::_qaReportButton, WorkflowStep_QAReport, on, on, off},

        {&F::_displayProfileOptionsButton, WorkflowStep_DisplayProfileOptions, on, on, on},
        {&F::_displayProfileSettingsButton, WorkflowStep_DisplayProfileSettings, on, on, on,
         "Profile-settings-75x75.png"},
        {&F::_displayPatchSetButton, WorkflowStep_DisplayPatchSet, on, on, on, "IconPatchSet.png"},
        {&F::_displayPatchesMeasurementButton, WorkflowStep_DisplayMeasurement, on, off, on},
        {&F::_iccDisplayProfileButton, WorkflowStep_IccDisplayProfile, on, off, on, "Profile-icon-75x75.png"},
        {&F::_displayQAReferenceButton, WorkflowStep_DisplayQAReference, on, on, on, "PrinterQA-reference-75x75.png"},
        {&F::_displayQAReportButton, WorkflowStep_QAReport, off, off, off, "QAreport-icon-75x75.png"},
        {&F::_displayQATrendsButton, WorkflowStep_Trending, on, on, off, "Trending-icon-75x75.png"},
        {&F::_displayUniformitySelectButton, WorkflowStep_DisplayUniformity, on, off, off,
         "PhotoButtonDisplayHover.png"},
        {&F::_displayUniformityMeasurementButton, WorkflowStep_DisplayUniformityMeasurement, on, off, off,
         "Display-Measurement-75x75.png"},
        {&F::_displayUniformityResultsButton, WorkflowStep_DisplayUniformityResults, off, on, off, "IconQAReport.png"},
        {&F::loadCalibrationButton, WorkflowStep_Unknown, off, off, off, none, false},
        {&F::btnAdvancedEditor2, WorkflowStep_Unknown, off, off, off, none, false},

        {&F::_holeySwatchButton, WorkflowStep_Swatchbay, off, off, off},
        {&F::_dataSetAButton, WorkflowStep_DataSetA, on, off, on},
        {&F::_dataSetBButton, WorkflowStep_DataSetB, on, off, on},
        {&F::_comparisonButton, WorkflowStep_Comparison, off, off, off},
        {&F::_manageProfilesButton, WorkflowStep_ProfileManagement, on, off, off, none, false},
        {&F::_btnSourceProfile, WorkflowStep_SelectSourceProfile, on, off, on},
        {&F::_btnDestinationProfile, WorkflowStep_SelectDestinationProfile, on, off, on},
        {&F::_btnLinkProfileSettings, WorkflowStep_DeviceLinkProfileSettings, on, on, off},
        {&F::_btnICCLinkProfile, WorkflowStep_DeviceLinkProfile, on, off, on},
        {&F::_btnDefineChart, WorkflowStep_DefineChart, off, off, off},
        {&F::_btnDefineMeasurement, WorkflowStep_Measurement, on, off, off},
        {&F::_scannerLoadTargetButton, WorkflowStep_ScannerLoadTarget, on, off, off},
        {&F::_scannerReferenceButton, WorkflowStep_ScannerReference, on, off, off},
        {&F::_iccScannerProfileButton, WorkflowStep_IccScannerProfile, on, off, off},
        {&F::_lightingWorkflowButton, WorkflowStep_LightingParameters, off, off, off, none, false},
        {&F::_btnPatchSetEditor, WorkflowStep_PatchSetEditor, off, off, on, none, false},
    };
    return steps;
}

const QList<WorkflowAnimation>& WorkflowAnimation::all() {
    static const QList<WorkflowAnimation> animations{
        {{WorkflowStep_TestChart}, {{&F::_patchSetButton, 1200}, {&F::_testChartButton, 1600}}},
        {{WorkflowStep_Measurement},
         {{&F::_patchSetButton, 960}, {&F::_testChartButton, 1280}, {&F::_measurementButton, 1600}}},
        {{WorkflowStep_Linearization, WorkflowStep_OBC},
         {{&F::_patchSetButton, 1120},
          {&F::_testChartButton, 1280},
          {&F::_measurementButton, 1440},
          {&F::_linearizationButton, 1600},
          {&F::_obcButton, 1600}}},
        {{WorkflowStep_IccProfile},
         {{&F::_patchSetButton, 640},
          {&F::_testChartButton, 800},
          {&F::_measurementButton, 960},
          {&F::_obcButton, 1120},
          {&F::_lightingButton, 1280},
          {&F::_profileSettingsButton, 1440},
          {&F::_iccProfileButton, 1600},
          {&F::_printerQAReferenceButton, 1440},
          {&F::_qaReportButton, 1600}}},
        {{WorkflowStep_IccDisplayProfile},
         {{&F::_displayProfileOptionsButton, 960},
          {&F::_displayProfileSettingsButton, 1120},
          {&F::_displayPatchSetButton, 1280},
          {&F::_displayPatchesMeasurementButton, 1440},
          {&F::_iccDisplayProfileButton, 1600}}},
        {{WorkflowStep_DeviceLinkProfile},
         {{&F::_btnSourceProfile, 960},
          {&F::_btnDestinationProfile, 1120},
          {&F::_btnLinkProfileSettings, 1280},
          {&F::_btnICCLinkProfile, 1600}}},
    };
    return animations;
}

QList<StepMember> stepsThatTake(AssetType asset, eWorkflowType type) {
    if (asset == AssetType_Profile && type == WorkflowType_PrinterProfileOptimization)
        return {&F::_patchSetButton};
    if (asset == AssetType_TestChart && type == WorkflowType_PrinterQA)
        return {&F::_testChartButton};

    static const QMap<AssetType, QList<StepMember>> takers{
        {AssetType_LinkSourceProfile, {&F::_btnSourceProfile}},
        {AssetType_LinkPrinterProfile, {&F::_btnSourceProfile, &F::_btnDestinationProfile}},
        {AssetType_LinkProfile, {&F::_btnICCLinkProfile}},
        {AssetType_Profile,
         {&F::_patchSetButton,
          &F::_testChartButton,
          &F::_measurementButton,
          &F::_obcButton,
          &F::_lightingButton,
          &F::_profileSettingsButton,
          &F::_displayProfileOptionsButton,
          &F::_displayProfileSettingsButton,
          &F::_displayPatchSetButton,
          &F::_displayPatchesMeasurementButton,
          &F::_iccProfileButton,
          &F::_iccDisplayProfileButton,
          &F::_printerQAReferenceButton,
          &F::_qaReportButton,
          &F::_holeySwatchButton,
          &F::_dataSetAButton,
          &F::_dataSetBButton,
          &F::_btnPatchSetEditor,
          &F::_btnDefineChart,
          &F::_btnDefineMeasurement}},
        {AssetType_PatchSet, {&F::_patchSetButton, &F::_btnPatchSetEditor}},
        {AssetType_TestChart, {&F::_patchSetButton, &F::_testChartButton, &F::_btnPatchSetEditor}},
        {AssetType_Measurement,
         {&F::_patchSetButton, &F::_testChartButton, &F::_measurementButton, &F::_displayQAReferenceButton,
          &F::_dataSetAButton, &F::_dataSetBButton, &F::_btnDefineChart, &F::_btnDefineMeasurement,
          &F::_btnPatchSetEditor}},
        {AssetType_ReferenceMeasurement, {&F::_printerQAReferenceButton}},
        {AssetType_LinearizationResults, {&F::_linearizationButton}},
        {AssetType_OBCParameters, {&F::_patchSetButton, &F::_testChartButton, &F::_measurementButton, &F::_obcButton}},
        {AssetType_LightingParameters, {&F::_lightingButton}},
        {AssetType_ProfileSettings, {&F::_profileSettingsButton}},
        {AssetType_LinkProfileSettings, {&F::_btnLinkProfileSettings}},
        {AssetType_DisplayProfileOptions, {&F::_displayProfileOptionsButton}},
        {AssetType_DisplayProfileSettings, {&F::_displayProfileSettingsButton}},
        {AssetType_DisplayPatchSet, {&F::_displayPatchSetButton}},
        {AssetType_DisplayMeasurement, {&F::_displayPatchesMeasurementButton}},
    };
    return takers.value(asset);
}

eWorkflowStep sharedStep(eWorkflowStep step) {
    switch (step) {
    case WorkflowStep_ProjectorProfileOptions:
        return WorkflowStep_DisplayProfileOptions;
    case WorkflowStep_ProjectorProfileSettings:
        return WorkflowStep_DisplayProfileSettings;
    case WorkflowStep_ProjectorPatchSet:
        return WorkflowStep_DisplayPatchSet;
    case WorkflowStep_ProjectorMeasurement:
    case WorkflowStep_DisplayQAMeasurement:
    case WorkflowStep_ProjectorQAMeasurement:
        return WorkflowStep_DisplayMeasurement;
    case WorkflowStep_IccProjectorProfile:
        return WorkflowStep_IccDisplayProfile;
    case WorkflowStep_ProjectorQAReference:
        return WorkflowStep_DisplayQAReference;
    default:
        return step;
    }
}

eWorkflowStep displayMeasurementStep(eWorkflowType type, eWorkflowStep step) {
    switch (type) {
    case WorkflowType_DisplayProfile:
    case WorkflowType_DisplayProfileEasy:
        return WorkflowStep_DisplayMeasurement;
    case WorkflowType_ProjectorProfile:
    case WorkflowType_ProjectorProfileEasy:
        return WorkflowStep_ProjectorMeasurement;
    case WorkflowType_DisplayQA:
        return WorkflowStep_DisplayQAMeasurement;
    case WorkflowType_ProjectorQA:
        return WorkflowStep_ProjectorQAMeasurement;
    default:
        return step;
    }
}
