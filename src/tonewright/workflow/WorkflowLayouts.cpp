/*
 * Holds the navigator's fixed data as constant tables and answers questions about them: which
 * button stands for a step, which steps and links a workflow shows, and how long steps are
 * animated after a change. Each table is built when it is first asked for and is then handed out
 * by reference or pointer. A workflow type leads through find() to its layout, and the layout's
 * step numbers lead through isFor() to rows of the button table. Step numbers that share a button
 * are folded together by sharedStep(), which has() applies to both sides, and
 * displayMeasurementStep() goes the other way for measurements.
 */
#include "workflow/WorkflowLayouts.h"

#include "ui_WorkflowViewForm.h"

#include <QCoreApplication>
#include <algorithm>

using F = Ui::WorkflowViewForm;

// The order of rows counts where a step has two of them: the one limited to certain workflows has
// to stand before the general one. WorkflowStep_Measurement in WorkflowType_MeasureChart fits
// "_btnDefineMeasurement" first, while in WorkflowType_PrinterQA that row is passed over and
// "_measurementButton" fits. With the two swapped, the general row would fit everywhere and the
// limited one would not be reached. Lighting and QA Report are arranged the same way.
const QList<WorkflowStepButton>& WorkflowStepButton::all() {
    // QT_TRANSLATE_NOOP only marks a text for the translators and leaves it as it is, so whoever
    // shows it has to translate it with the context "WorkflowView". The list is built once, so a
    // translation made here would stay in the language of that moment. The text is also the key of
    // the lookup: "Patch Set" and "Patch set" are two entries. Traits are bits to be joined, so
    // Check | Done | Badge is 1 + 2 + 4 = 7, and Plain stands alone because it is 0.
    static const QList<WorkflowStepButton> steps{
        {WorkflowStep_EasyModePrinterSelect, "_easyModePrinterSelectButton",
         QT_TRANSLATE_NOOP("WorkflowView", "Printer"), ":/PrinterIconSmall.png", Check},
        {WorkflowStep_PatchSet, "_patchSetButton", QT_TRANSLATE_NOOP("WorkflowView", "Patch Set"), "IconPatchSet.png",
         Check | Done | Badge},
        {WorkflowStep_TestChart, "_testChartButton", QT_TRANSLATE_NOOP("WorkflowView", "Test Chart"),
         ":/IconTestChart.png", Check | Badge},
        {WorkflowStep_Measurement,
         "_btnDefineMeasurement",
         QT_TRANSLATE_NOOP("WorkflowView", "Measurement"),
         ":/IconMeasurementData.png",
         Check,
         {WorkflowType_MeasureChart, WorkflowType_MeasureReferenceChart}},
        {WorkflowStep_Measurement, "_measurementButton", QT_TRANSLATE_NOOP("WorkflowView", "Measurement"),
         ":/IconMeasurementData.png", Check},
        {WorkflowStep_PrinterQAReference, "_printerQAReferenceButton", QT_TRANSLATE_NOOP("WorkflowView", "Reference"),
         ":/z5g2style/workflowbuttons/PrinterQA-reference-75x75.png", Check | Done | Badge},
        {WorkflowStep_Linearization, "_linearizationButton", QT_TRANSLATE_NOOP("WorkflowView", "Linearization"),
         ":/Linearization-icons-75x75.png", Check},
        {WorkflowStep_OBC, "_obcButton", QT_TRANSLATE_NOOP("WorkflowView", "OBC"), ":/IconOBCParameters.png",
         Check | Done},
        {WorkflowStep_LightingParameters,
         "_lightingWorkflowButton",
         QT_TRANSLATE_NOOP("WorkflowView", "Lighting"),
         ":/z5g2style/workflowbuttons/Lighting-settings-75x75.png",
         OnlyShown,
         {WorkflowType_LightingTool}},
        {WorkflowStep_LightingParameters, "_lightingButton", QT_TRANSLATE_NOOP("WorkflowView", "Lighting"),
         ":/z5g2style/workflowbuttons/Lighting-settings-75x75.png", Check | Done | Badge},
        {WorkflowStep_ProfileSettings, "_profileSettingsButton", QT_TRANSLATE_NOOP("WorkflowView", "Profile Settings"),
         ":/z5g2style/workflowbuttons/Profile-settings-75x75.png", Check | Done},
        {WorkflowStep_IccProfile, "_iccProfileButton", QT_TRANSLATE_NOOP("WorkflowView", "ICC Profile"),
         "Profile-icon-75x75.png", Check | Badge},
        {WorkflowStep_QAReport,
         "_displayQAReportButton",
         QT_TRANSLATE_NOOP("WorkflowView", "QA Report"),
         "QAreport-icon-75x75.png",
         Plain,
         {WorkflowType_DisplayQA, WorkflowType_ProjectorQA}},
        {WorkflowStep_QAReport, "_qaReportButton", QT_TRANSLATE_NOOP("WorkflowView", "QA Report"),
         ":/z5g2style/workflowbuttons/QAreport-icon-75x75.png", Check | Done},
        {WorkflowStep_DisplayProfileOptions, "_displayProfileOptionsButton",
         QT_TRANSLATE_NOOP("WorkflowView", "Display Settings"), "Display-Profiling-Opt-75x75.png",
         Check | Done | Badge},
        {WorkflowStep_DisplayProfileSettings, "_displayProfileSettingsButton",
         QT_TRANSLATE_NOOP("WorkflowView", "Profile Settings"), "Profile-settings-75x75.png", Check | Done | Badge},
        {WorkflowStep_DisplayPatchSet, "_displayPatchSetButton", QT_TRANSLATE_NOOP("WorkflowView", "Patch set"),
         "IconPatchSet.png", Check | Done | Badge},
        {WorkflowStep_DisplayMeasurement, "_displayPatchesMeasurementButton",
         QT_TRANSLATE_NOOP("WorkflowView", "Measurement"), "Display-Measurement-75x75.png", Check | Badge},
        {WorkflowStep_IccDisplayProfile, "_iccDisplayProfileButton", QT_TRANSLATE_NOOP("WorkflowView", "ICC Profile"),
         "Profile-icon-75x75.png", Check | Badge},
        {WorkflowStep_DisplayQAReference, "_displayQAReferenceButton", QT_TRANSLATE_NOOP("WorkflowView", "Reference"),
         "PrinterQA-reference-75x75.png", Check | Done | Badge},
        {WorkflowStep_Trending, "_displayQATrendsButton", QT_TRANSLATE_NOOP("WorkflowView", "Trending"),
         "Trending-icon-75x75.png", Check | Done},
        {WorkflowStep_DisplayUniformity, "_displayUniformitySelectButton", QT_TRANSLATE_NOOP("WorkflowView", "Select"),
         "PhotoButtonDisplayHover.png", Check},
        {WorkflowStep_DisplayUniformityMeasurement, "_displayUniformityMeasurementButton",
         QT_TRANSLATE_NOOP("WorkflowView", "Measurement"), "Display-Measurement-75x75.png", Check},
        {WorkflowStep_DisplayUniformityResults, "_displayUniformityResultsButton",
         QT_TRANSLATE_NOOP("WorkflowView", "Results"), "IconQAReport.png", Done},
        {WorkflowStep_LoadCalibration, "loadCalibrationButton", QT_TRANSLATE_NOOP("WorkflowView", "Load"),
         ":/Norvik/Save&Load_C_75x75png.png", OnlyShown},
        {WorkflowStep_AdvancedEditor, "btnAdvancedEditor2", QT_TRANSLATE_NOOP("WorkflowView", "Edit"),
         ":/Norvik/Save&Load_C_75x75png.png", OnlyShown},
        {WorkflowStep_Swatchbay, "_holeySwatchButton", QT_TRANSLATE_NOOP("WorkflowView", "Swatchbay"),
         ":/IconHoleySwatch.png", Plain},
        {WorkflowStep_DataSetA, "_dataSetAButton", QT_TRANSLATE_NOOP("WorkflowView", "Data Set A"),
         ":/Data-Comparision-Aicon-75x75.png", Check | Badge},
        {WorkflowStep_DataSetB, "_dataSetBButton", QT_TRANSLATE_NOOP("WorkflowView", "Data Set B"),
         ":/Data-Comparision-Bicon-75x75.png", Check | Badge},
        {WorkflowStep_Comparison, "_comparisonButton", QT_TRANSLATE_NOOP("WorkflowView", "Comparison"),
         ":/z5g2style/workflowbuttons/Data-Comparision-icon-75x75.png", Plain},
        {WorkflowStep_ProfileManagement, "_manageProfilesButton", QT_TRANSLATE_NOOP("WorkflowView", "Manage "),
         ":/Trellan/tools.png", Check | OnlyShown},
        {WorkflowStep_SelectSourceProfile, "_btnSourceProfile", QT_TRANSLATE_NOOP("WorkflowView", "Source"),
         ":/z5g2style/workflowbuttons/Profile-icon-75x75.png", Check | Badge},
        {WorkflowStep_SelectDestinationProfile, "_btnDestinationProfile",
         QT_TRANSLATE_NOOP("WorkflowView", "Destination"), ":/z5g2style/workflowbuttons/Profile-icon-75x75.png",
         Check | Badge},
        {WorkflowStep_DeviceLinkProfileSettings, "_btnLinkProfileSettings",
         QT_TRANSLATE_NOOP("WorkflowView", "Profile Settings"),
         ":/z5g2style/workflowbuttons/Profile-settings-75x75.png", Check | Done},
        {WorkflowStep_DeviceLinkProfile, "_btnICCLinkProfile", QT_TRANSLATE_NOOP("WorkflowView", "Device Link"),
         ":/z5g2style/workflowbuttons/Profile-icon-75x75.png", Check | Badge},
        {WorkflowStep_DefineChart, "_btnDefineChart", QT_TRANSLATE_NOOP("WorkflowView", "Define Chart"),
         ":/z5g2style/workflowbuttons/IconPatchSet.png", Plain},
        {WorkflowStep_ScannerLoadTarget, "_scannerLoadTargetButton", QT_TRANSLATE_NOOP("WorkflowView", "Load Target"),
         ":/Scanner/Scanner-Target-75x75.png", Check},
        {WorkflowStep_ScannerReference, "_scannerReferenceButton", QT_TRANSLATE_NOOP("WorkflowView", "Reference"),
         ":/Scanner/Scanner-reference-75x75.png", Check},
        {WorkflowStep_IccScannerProfile, "_iccScannerProfileButton", QT_TRANSLATE_NOOP("WorkflowView", "ICC Profile"),
         ":/z5g2style/workflowbuttons/Profile-icon-75x75.png", Check},
        {WorkflowStep_PatchSetEditor, "_btnPatchSetEditor", QT_TRANSLATE_NOOP("WorkflowView", "Editor"),
         ":/z5g2style/workflowbuttons/IconPatchSet.png", Badge | OnlyShown},
    };
    // The list is static and constant, so references to its rows stay valid after the call and
    // nobody has to free them.
    return steps;
}

// The step is compared as it is, without sharedStep(). The table has no rows for the projector's
// numbers, so WorkflowStep_ProjectorMeasurement fits nothing here until it has been turned into
// WorkflowStep_DisplayMeasurement.
bool WorkflowStepButton::isFor(eWorkflowStep wanted, eWorkflowType type) const {
    // An empty list of types means no limit. Without that test, a row that names no workflow would
    // fit none instead of all.
    return step == wanted && (types.isEmpty() || types.contains(type));
}

// The entries are pointers to members of the form's class, not widgets. They need a form object to
// be applied to, and they lead to a widget only once that form has been set up.
const QList<WorkflowLink>& WorkflowLink::all() {
    // A layout names its links by the button alone, and this table is what joins the button to its
    // label. A button that is newly used in a layout's links therefore needs a row here, too.
    static const QList<WorkflowLink> links{
        {&F::_iterativeProcessButton, &F::_iterativeLabel}, {&F::_linkToHoleySwatchButton, &F::_linkToHoleySwatchLabel},
        {&F::_displayQAButton, &F::_displayQALabel},        {&F::_displayButton, &F::_displayLabel},
        {&F::_projectorButton, &F::_projectorLabel},
    };
    return links;
}

// Several types may share one layout, as WorkflowType_TrellanCalibration and the two Pindle types
// do. A type that stands in no row, such as WorkflowType_Unknown, gives null, so the result has to
// be tested before it is used.
const WorkflowLayout* WorkflowLayout::find(eWorkflowType type) {
    // Values are given by position, so a row that changes one of the last fields must spell out
    // those before it. "{}, false" means no links and no mark on the first step; "{}, true, true"
    // keeps the mark, which is the default, only to reach isLocked. Steps of projector workflows
    // are written with the display's numbers, since those are the ones that the button table has.
    // A new workflow needs a row here, and each of its steps a row in WorkflowStepButton::all()
    // that fits its type.
    static const QList<WorkflowLayout> layouts{
        {{WorkflowType_DisplayProfile},
         QT_TRANSLATE_NOOP("WorkflowView", "Display Profiling Workflow"),
         ":/Display-icon-16x16.png",
         {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayProfileSettings, WorkflowStep_DisplayPatchSet,
          WorkflowStep_DisplayMeasurement, WorkflowStep_IccDisplayProfile},
         {&F::_displayQAButton}},
        {{WorkflowType_ProjectorProfile},
         QT_TRANSLATE_NOOP("WorkflowView", "Projector Profiling Workflow"),
         ":/Projector-icon-16x16.png",
         {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayProfileSettings, WorkflowStep_DisplayPatchSet,
          WorkflowStep_DisplayMeasurement, WorkflowStep_IccDisplayProfile}},
        {{WorkflowType_DisplayProfileEasy},
         QT_TRANSLATE_NOOP("WorkflowView", "Display Profiling Workflow"),
         ":/Display-icon-16x16.png",
         {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayMeasurement, WorkflowStep_IccDisplayProfile}},
        {{WorkflowType_ProjectorProfileEasy},
         QT_TRANSLATE_NOOP("WorkflowView", "Projector Profiling Workflow"),
         ":/Projector-icon-16x16.png",
         {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayMeasurement, WorkflowStep_IccDisplayProfile}},
        {{WorkflowType_DisplayQA},
         QT_TRANSLATE_NOOP("WorkflowView", "Display QA Workflow"),
         ":/DisplayQA-icon-16x16.png",
         {WorkflowStep_DisplayQAReference, WorkflowStep_DisplayMeasurement, WorkflowStep_QAReport,
          WorkflowStep_Trending},
         {&F::_displayButton, &F::_projectorButton}},
        {{WorkflowType_ProjectorQA},
         QT_TRANSLATE_NOOP("WorkflowView", "Projector QA Workflow"),
         ":/Projector-icon-16x16.png",
         {WorkflowStep_DisplayQAReference, WorkflowStep_DisplayMeasurement, WorkflowStep_QAReport,
          WorkflowStep_Trending},
         {&F::_displayButton, &F::_projectorButton}},
        {{WorkflowType_DisplayUniformity},
         QT_TRANSLATE_NOOP("WorkflowView", "Display Uniformity Workflow"),
         ":/DisplayQA-icon-16x16.png",
         {WorkflowStep_DisplayUniformity, WorkflowStep_DisplayUniformityMeasurement,
          WorkflowStep_DisplayUniformityResults}},
        {{WorkflowType_LoadCalibration},
         QT_TRANSLATE_NOOP("WorkflowView", "Load Calibration Workflow"),
         ":/Norvik/Save_Load_C_16x16.png",
         {WorkflowStep_LoadCalibration},
         {},
         false},
        {{WorkflowType_AdvancedEditor},
         QT_TRANSLATE_NOOP("WorkflowView", "Advanced Calibration Editor Workflow"),
         ":/Norvik/Save_Load_C_16x16.png",
         {WorkflowStep_AdvancedEditor},
         {},
         false},
        {{WorkflowType_PrinterProfileEasy},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow"),
         nullptr,
         {WorkflowStep_EasyModePrinterSelect, WorkflowStep_Measurement, WorkflowStep_LightingParameters,
          WorkflowStep_IccProfile}},
        {{WorkflowType_TrellanCalibration, WorkflowType_PindlePostScriptPrinter, WorkflowType_PindlePrinter},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow"),
         nullptr,
         {WorkflowStep_EasyModePrinterSelect, WorkflowStep_Measurement, WorkflowStep_IccProfile}},
        {{WorkflowType_PrinterProfilePro},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow"),
         nullptr,
         {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement, WorkflowStep_LightingParameters,
          WorkflowStep_ProfileSettings, WorkflowStep_IccProfile},
         {&F::_iterativeProcessButton, &F::_linkToHoleySwatchButton}},
        {{WorkflowType_PrinterProfileOptimization},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profile Optimization Workflow"),
         nullptr,
         {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement, WorkflowStep_IccProfile}},
        {{WorkflowType_PrinterProfileOBC},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Profiling Workflow - Optical Brightener Correction (OBC)"),
         nullptr,
         {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement, WorkflowStep_OBC,
          WorkflowStep_LightingParameters, WorkflowStep_ProfileSettings, WorkflowStep_IccProfile},
         {&F::_iterativeProcessButton, &F::_linkToHoleySwatchButton}},
        {{WorkflowType_PrinterProfileLinearization},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer Linearization Workflow"),
         nullptr,
         {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement, WorkflowStep_Linearization},
         {&F::_iterativeProcessButton}},
        {{WorkflowType_PrinterQA},
         QT_TRANSLATE_NOOP("WorkflowView", "Printer QA Workflow"),
         ":/PrinterQA-icon-16x16.png",
         {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement, WorkflowStep_PrinterQAReference,
          WorkflowStep_QAReport}},
        {{WorkflowType_SwatchbayProof},
         QT_TRANSLATE_NOOP("WorkflowView", "Swatchbay Proof Workflow"),
         ":/Swatchbay-PROOF-icon-16x16.png",
         {WorkflowStep_Swatchbay},
         {},
         true,
         true},
        {{WorkflowType_DataAnalysis},
         QT_TRANSLATE_NOOP("WorkflowView", "Data Analysis Workflow"),
         ":/Data-Comparision-icon-16x16.png",
         {WorkflowStep_DataSetA, WorkflowStep_DataSetB, WorkflowStep_Comparison}},
        {{WorkflowType_ScannerProfile, WorkflowType_ScannerProfileSecond},
         QT_TRANSLATE_NOOP("WorkflowView", "Scanner Profiling Workflow"),
         ":/Swatchbay-PROOF-icon-16x16.png",
         {WorkflowStep_ScannerLoadTarget, WorkflowStep_ScannerReference, WorkflowStep_IccScannerProfile},
         {},
         false},
        {{WorkflowType_MeasureChart},
         QT_TRANSLATE_NOOP("WorkflowView", "Measure Chart Workflow"),
         nullptr,
         {WorkflowStep_DefineChart, WorkflowStep_Measurement}},
        {{WorkflowType_MeasureReferenceChart},
         QT_TRANSLATE_NOOP("WorkflowView", "Measure Reference Chart Workflow"),
         nullptr,
         {WorkflowStep_DefineChart, WorkflowStep_Measurement}},
        {{WorkflowType_DeviceLinkProfile},
         QT_TRANSLATE_NOOP("WorkflowView", "Device Link Profiling Workflow"),
         nullptr,
         {WorkflowStep_SelectSourceProfile, WorkflowStep_SelectDestinationProfile,
          WorkflowStep_DeviceLinkProfileSettings, WorkflowStep_DeviceLinkProfile}},
        {{WorkflowType_ProfileManagement}, nullptr, nullptr, {WorkflowStep_ProfileManagement}, {}, false, true},
        {{WorkflowType_LightingTool},
         QT_TRANSLATE_NOOP("WorkflowView", "Lighting Workflow"),
         ":/Lighting-Param-icon-16x16.png",
         {WorkflowStep_LightingParameters},
         {},
         false},
        {{WorkflowType_PatchSetEditor},
         QT_TRANSLATE_NOOP("WorkflowView", "Patch Set Editor Workflow"),
         ":/Printer-CMYK-icon-16x16.png",
         {WorkflowStep_PatchSetEditor},
         {},
         false},
    };
    // Each type is listed in one row only, so the order of layouts decides nothing here, unlike
    // the order of buttons. A type entered twice would silently get the earlier row.
    const auto layout = std::find_if(layouts.begin(), layouts.end(),
                                     [type](const WorkflowLayout& its) { return its.types.contains(type); });
    // The pointer leads into the static list, which doesn't change after it is built. It can be
    // kept, and it must not be deleted.
    return layout == layouts.end() ? nullptr : &*layout;
}

// Because numbers that share a button count as equal, the answer doesn't tell them apart: the
// layout of WorkflowType_DisplayProfile also says yes to WorkflowStep_ProjectorMeasurement.
// Whoever needs the exact number has to look at the workflow's type as well.
bool WorkflowLayout::has(eWorkflowStep step) const {
    // Both sides are folded, so it doesn't matter which of the shared numbers the table or the
    // caller uses. For WorkflowStep_ProjectorPatchSet in WorkflowType_ProjectorProfile, the wanted
    // step becomes WorkflowStep_DisplayPatchSet, which the layout lists.
    return std::ranges::any_of(steps, [step](eWorkflowStep its) { return sharedStep(its) == sharedStep(step); });
}

// A row is looked up by the step that changed, and its runs name that step together with those
// before it. A step without a row, such as WorkflowStep_PatchSet, has nothing listed that it is
// built on.
const QList<WorkflowAnimation>& WorkflowAnimation::all() {
    // The longest run in each row is 1600 milliseconds, and the changed step has it; earlier steps
    // get less. For WorkflowStep_Measurement these are 960, 1280 and 1600, so the ends follow one
    // another by 320 when all start together. Rows aren't bound to one workflow: the one for
    // WorkflowStep_IccProfile names WorkflowStep_OBC, which WorkflowType_PrinterProfilePro lacks,
    // and also the two QA steps of WorkflowType_PrinterQA. A run may thus name a step that the
    // present layout doesn't have.
    static const QList<WorkflowAnimation> animations{
        {{WorkflowStep_TestChart}, {{WorkflowStep_PatchSet, 1200}, {WorkflowStep_TestChart, 1600}}},
        {{WorkflowStep_Measurement},
         {{WorkflowStep_PatchSet, 960}, {WorkflowStep_TestChart, 1280}, {WorkflowStep_Measurement, 1600}}},
        {{WorkflowStep_Linearization, WorkflowStep_OBC},
         {{WorkflowStep_PatchSet, 1120},
          {WorkflowStep_TestChart, 1280},
          {WorkflowStep_Measurement, 1440},
          {WorkflowStep_Linearization, 1600},
          {WorkflowStep_OBC, 1600}}},
        {{WorkflowStep_IccProfile},
         {{WorkflowStep_PatchSet, 640},
          {WorkflowStep_TestChart, 800},
          {WorkflowStep_Measurement, 960},
          {WorkflowStep_OBC, 1120},
          {WorkflowStep_LightingParameters, 1280},
          {WorkflowStep_ProfileSettings, 1440},
          {WorkflowStep_IccProfile, 1600},
          {WorkflowStep_PrinterQAReference, 1440},
          {WorkflowStep_QAReport, 1600}}},
        {{WorkflowStep_IccDisplayProfile},
         {{WorkflowStep_DisplayProfileOptions, 960},
          {WorkflowStep_DisplayProfileSettings, 1120},
          {WorkflowStep_DisplayPatchSet, 1280},
          {WorkflowStep_DisplayMeasurement, 1440},
          {WorkflowStep_IccDisplayProfile, 1600}}},
        {{WorkflowStep_DeviceLinkProfile},
         {{WorkflowStep_SelectSourceProfile, 960},
          {WorkflowStep_SelectDestinationProfile, 1120},
          {WorkflowStep_DeviceLinkProfileSettings, 1280},
          {WorkflowStep_DeviceLinkProfile, 1600}}},
    };
    return animations;
}

// The results are themselves numbers that go through the default branch, so folding a step twice
// gives the same as folding it once. A new case must keep to this and lead straight to the number
// used in the tables, not to another one that is folded.
eWorkflowStep sharedStep(eWorkflowStep step) {
    switch (step) {
    case WorkflowStep_ProjectorProfileOptions:
        return WorkflowStep_DisplayProfileOptions;
    case WorkflowStep_ProjectorProfileSettings:
        return WorkflowStep_DisplayProfileSettings;
    case WorkflowStep_ProjectorPatchSet:
        return WorkflowStep_DisplayPatchSet;
    // Three numbers end in one here, so the way back can't be found from the step alone. That is
    // why displayMeasurementStep() asks for the workflow.
    case WorkflowStep_ProjectorMeasurement:
    case WorkflowStep_DisplayQAMeasurement:
    case WorkflowStep_ProjectorQAMeasurement:
        return WorkflowStep_DisplayMeasurement;
    case WorkflowStep_IccProjectorProfile:
        return WorkflowStep_IccDisplayProfile;
    case WorkflowStep_ProjectorQAReference:
        return WorkflowStep_DisplayQAReference;
    // Steps with a button of their own, the printer's among them, keep their number. So any step
    // can be passed without asking first whether it is shared.
    default:
        return step;
    }
}

// For the six types named here the answer depends on the type alone and the step passed in is
// ignored. WorkflowType_ProjectorQA with WorkflowStep_DisplayMeasurement gives
// WorkflowStep_ProjectorQAMeasurement, which sharedStep() turns back into
// WorkflowStep_DisplayMeasurement. But WorkflowStep_IccDisplayProfile would give a measurement as
// well, so this is only to be asked about the shared measurement button.
eWorkflowStep displayMeasurementStep(eWorkflowType type, eWorkflowStep step) {
    switch (type) {
    // The easy workflow has fewer steps but measures under the same number as the full one, here
    // and for projectors below.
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
    // WorkflowType_DisplayUniformity comes here, too: its layout has a measurement step of its
    // own, which shares no button and needs no translation.
    default:
        return step;
    }
}
