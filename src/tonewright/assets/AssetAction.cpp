/*
 * Tables that say what can be done with asset files in each workflow, and the two lookups in them.
 * A page joins file kinds and workflow steps to a member of AssetTreeView, an action joins a text
 * and a key to one or more pages, and the tables at the end join workflows to actions. offered()
 * searches menus by workflow and files, withKey() searches keys by workflow and key. The tables
 * refer to pages and actions by address, which holds because these are constants that live as long
 * as the program. They are filled at program start, so static initialisers elsewhere must not call
 * the lookups.
 */
#include "assets/AssetAction.h"

#include "assets/AssetKind.h"
#include "assets/AssetTreeView.h"
#include "engine/RefraxSDKWrapper.h"
#include "workflow/WorkspaceUtilities.h"

#include <algorithm>

namespace {

using T = AssetTreeView;

// --- Pages

const AssetPage patchSetPage{
    {"pxf", "txf", "mxf", "oxf", "icc", "rmxf"}, {WorkflowStep_PatchSet}, &T::sgLoadInPatchSetPage};
// Used by two actions, the wedge layout and the test chart, which differ only in text and key.
const AssetPage testChartPage{
    {"txf", "mxf", "rmxf", "oxf", "icc"}, {WorkflowStep_TestChart}, &T::sgLoadInTestChartPage};
// Loading a measurement and averaging several both lead to this page.
const AssetPage measurementPage{
    {"mxf", "rmxf", "oxf", "icc"}, {WorkflowStep_Measurement}, &T::sgLoadInMeasurementPage, AssetPage::Together};
const AssetPage obcPage{{"oxf"}, {WorkflowStep_OBC}, &T::sgLoadInOBCPage};
const AssetPage linearizationPage{{"rxf"}, {WorkflowStep_Linearization}, &T::sgLoadInLinearizationResultsPage};
const AssetPage referencePage{{"mxf"}, {WorkflowStep_PrinterQAReference}, &T::sgLoadInReferencePage};
const AssetPage lightingPage{{"lxf", "icc"}, {WorkflowStep_LightingParameters}, &T::sgLoadInLightingParametersPage};
const AssetPage profileSettingsPage{{"sxf", "icc"}, {WorkflowStep_ProfileSettings}, &T::sgLoadInProfileSettingsPage};
const AssetPage printerProfilePage{{"icc"}, {WorkflowStep_IccProfile}, &T::sgLoadInPrinterProfilePage};
const AssetPage proofCardPage{{"icc"}, {WorkflowStep_Swatchbay}, &T::sgLoadInHoleySwatchProfilePage};
const AssetPage patchSetEditorPage{
    {"pxf", "txf", "mxf", "icc"}, {WorkflowStep_PatchSetEditor}, &T::sgLoadInPatchSetEditorPage};

// Shared by both data set pages and the data analysis row in menus, so that menu and pages agree
// on the kinds. It is copied into them as they are built and must therefore be defined before
// them.
const QStringList comparable{"mxf", "icc", "cmxf", "rmxf"};
const AssetPage dataSetAPage{comparable, {WorkflowStep_DataSetA}, &T::sgLoadInDataSetAPage, AssetPage::None};
const AssetPage dataSetBPage{comparable, {WorkflowStep_DataSetB}, &T::sgLoadInDataSetBPage, AssetPage::None};

// The chart pages and the reference chart pages below go through the same members at the same
// steps; only the file kind, cmxf or rmxf, keeps them apart.
const AssetPage chartPage{{"cmxf"}, {WorkflowStep_DefineChart}, &T::sgLoadInDefineChartPage};
const AssetPage chartMeasurementPage{{"cmxf"}, {WorkflowStep_Measurement}, &T::sgLoadInDefineChartMeasurementPage};
const AssetPage referenceChartPage{{"rmxf"}, {WorkflowStep_DefineChart}, &T::sgLoadInDefineChartPage};
const AssetPage referenceChartMeasurementPage{
    {"rmxf"}, {WorkflowStep_Measurement}, &T::sgLoadInDefineChartMeasurementPage};

const AssetPage displayOptionsPage{{"dpxf", "icc"},
                                   {WorkflowStep_DisplayProfileOptions},
                                   &T::sgLoadInDisplayProfileOptionsPage,
                                   AssetPage::First,
                                   true};
const AssetPage displaySettingsPage{{"dpsf", "icc"},
                                    {WorkflowStep_DisplayProfileSettings},
                                    &T::sgLoadInDisplayProfileSettingsPage,
                                    AssetPage::First,
                                    true};
// Lists three steps for one file, where most pages name a single one.
const AssetPage displayMeasurementPage{
    {"dmxf", "icc"},
    {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayPatchSet, WorkflowStep_DisplayMeasurement},
    &T::sgLoadInDisplayMeasurementPage,
    AssetPage::First,
    true};
const AssetPage displayPatchSetPage{{"dptf"}, {WorkflowStep_DisplayPatchSet}, &T::sgLoadInDisplayPatchSetPage};
const AssetPage displayProfilePage{{"icc"}, {WorkflowStep_IccDisplayProfile}, &T::sgLoadInDisplayProfilePage};

// The projector pages have kinds and steps of their own but load through the members of the
// display pages, so a change to such a member concerns both workflows.
const AssetPage projectorOptionsPage{
    {"ppxf", "icc"}, {WorkflowStep_ProjectorProfileOptions}, &T::sgLoadInDisplayProfileOptionsPage};
const AssetPage projectorSettingsPage{
    {"ppsf", "icc"}, {WorkflowStep_ProjectorProfileSettings}, &T::sgLoadInDisplayProfileSettingsPage};
const AssetPage projectorMeasurementPage{
    {"pmxf"}, {WorkflowStep_ProjectorMeasurement}, &T::sgLoadInDisplayMeasurementPage};
// Apart from the page above because an icc file goes with two steps here and a pmxf file with one.
// The projectorMeasurement action names both pages.
const AssetPage measuredProjectorPage{{"icc"},
                                      {WorkflowStep_ProjectorProfileOptions, WorkflowStep_ProjectorMeasurement},
                                      &T::sgLoadInDisplayMeasurementPage};

const AssetPage sourceProfilePage{{"icc"}, {WorkflowStep_SelectSourceProfile}, &T::sgLoadInSourceProfilePage};
const AssetPage destinationProfilePage{
    {"icc"}, {WorkflowStep_SelectDestinationProfile}, &T::sgLoadInDestinationProfilePage};
const AssetPage linkSettingsPage{
    {"lsxf"}, {WorkflowStep_DeviceLinkProfileSettings}, &T::sgLoadInDeviceLinkProfileSettingsPage};
const AssetPage linkProfilePage{{"icc"},
                                {WorkflowStep_SelectSourceProfile, WorkflowStep_SelectDestinationProfile,
                                 WorkflowStep_DeviceLinkProfileSettings, WorkflowStep_DeviceLinkProfile},
                                &T::sgLoadInDeviceLinkProfilePage};

// All workflow files load through one member, whatever their kind; the page adds only the kind and
// the step.
const AssetPage printerWorkflows{{"pwxf"}, {WorkflowStep_IccProfile}, &T::sgLoadWorkFlow};
const AssetPage displayWorkflows{{"dwxf"}, {WorkflowStep_IccDisplayProfile}, &T::sgLoadWorkFlow};
const AssetPage projectorWorkflows{{"pjxf"}, {WorkflowStep_IccProjectorProfile}, &T::sgLoadWorkFlow};
const AssetPage chartWorkflows{{"cwxf", "rwxf"}, {WorkflowStep_Measurement}, &T::sgLoadWorkFlow};
const AssetPage linkWorkflows{{"lwxf"}, {WorkflowStep_DeviceLinkProfile}, &T::sgLoadWorkFlow};

// --- Actions

const AssetAction controlWedge{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Control Wedge"), Qt::Key_C, {&patchSetPage}};
// The texts are only marked for translation here, in the context AssetTreeView. Whoever shows them
// must translate them in that same context, or the lookup finds nothing.
const AssetAction wedgeLayout{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Wedge Layout"), Qt::Key_L, {&testChartPage}};
const AssetAction patchSet{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Patch Set"), Qt::Key_P, {&patchSetPage}};
// Loads into the same page as a patch set; just the text and the key are different.
const AssetAction qaReference{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Reference"), Qt::Key_R, {&patchSetPage}};
const AssetAction testChart{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Test Chart"), Qt::Key_T, {&testChartPage}};
const AssetAction measurement{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"), Qt::Key_M, {&measurementPage}};
const AssetAction averageMeasurements{
    QT_TRANSLATE_NOOP("AssetTreeView", "Average and Load Measurements"), Qt::Key_A, {&measurementPage}};
const AssetAction obc{QT_TRANSLATE_NOOP("AssetTreeView", "Select as OBC data"), Qt::Key_O, {&obcPage}};
// R also belongs to the reference actions. That is no conflict, because withKey() looks only at
// the actions of one workflow: a key has to be unique within a row of keys, not among all actions.
const AssetAction linearization{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Linearization"), Qt::Key_R, {&linearizationPage}};
const AssetAction lighting{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Lighting"), Qt::Key_L, {&lightingPage}};
const AssetAction printerQAReference{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Reference"), Qt::Key_R, {&referencePage}};
const AssetAction profileSettings{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Profile Settings"), Qt::Key_S, {&profileSettingsPage}};
const AssetAction printerProfile{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as ICC Profile"), Qt::Key_I, {&printerProfilePage}};
const AssetAction printerWorkflow{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Printer Workflow"), Qt::Key_W, {&printerWorkflows}};
const AssetAction holeySwatchProfile{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as ICC Profile"), Qt::Key_C, {&proofCardPage}};
const AssetAction patchSetEditor{
    QT_TRANSLATE_NOOP("AssetTreeView", "Open in Patch Set Editor"), Qt::Key_P, {&patchSetEditorPage}};
const AssetAction dataSetA{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Data Set A"), Qt::Key_A, {&dataSetAPage}};
const AssetAction dataSetB{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Data Set B"), Qt::Key_B, {&dataSetBPage}};

const AssetAction displaySettings{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Display Settings"), Qt::Key_D, {&displayOptionsPage}};
const AssetAction displayProfileSettings{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Profile Settings"), Qt::Key_P, {&displaySettingsPage}};
// Has the text and key of displayMeasurement but leads to the patch set page. The menu picks
// between them by file kind, dptf or dmxf; by key only displayMeasurement can be reached, as this
// one isn't in keys.
const AssetAction displayPatchSet{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"), Qt::Key_M, {&displayPatchSetPage}};
const AssetAction displayMeasurement{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"), Qt::Key_M, {&displayMeasurementPage}};
// Serves the projector workflow as well, in its menu and by its key.
const AssetAction displayProfile{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as ICC Profile"), Qt::Key_I, {&displayProfilePage}};
const AssetAction displayWorkflow{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Display Workflow"), Qt::Key_W, {&displayWorkflows}};
const AssetAction projectorSettings{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Projector Settings"), Qt::Key_D, {&projectorOptionsPage}};
const AssetAction projectorProfileSettings{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Profile Settings"), Qt::Key_P, {&projectorSettingsPage}};
// Two pages, since pmxf and icc files go with different steps.
const AssetAction projectorMeasurement{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"),
                                       Qt::Key_M,
                                       {&projectorMeasurementPage, &measuredProjectorPage}};
const AssetAction projectorWorkflow{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Projector Workflow"), Qt::Key_W, {&projectorWorkflows}};

const AssetAction defineChart{QT_TRANSLATE_NOOP("AssetTreeView", "Select as Define Chart"), Qt::Key_D, {&chartPage}};
// Takes the same cmxf files as defineChart, so the menu offers the two side by side.
const AssetAction defineChartMeasurement{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"), Qt::Key_M, {&chartMeasurementPage}};
const AssetAction measureChartWorkflow{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measure Chart Workflow"), Qt::Key_W, {&chartWorkflows}};
const AssetAction defineReference{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Define Reference"), Qt::Key_R, {&referenceChartPage}};
const AssetAction defineReferenceMeasurement{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"), Qt::Key_M, {&referenceChartMeasurementPage}};
// Shares its page with measureChartWorkflow; that page lists both cwxf and rwxf, and the rows in
// menus keep the two apart.
const AssetAction measureReferenceWorkflow{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measure Reference Workflow"), Qt::Key_W, {&chartWorkflows}};

const AssetAction sourceProfile{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Source Profile"), Qt::Key_S, {&sourceProfilePage}};
const AssetAction destinationProfile{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Destination Profile"), Qt::Key_D, {&destinationProfilePage}};
const AssetAction deviceLinkSettings{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Device Link Profile Settings"), Qt::Key_P, {&linkSettingsPage}};
// Offered in place of the source and destination actions when isDeviceLink() holds for the file.
const AssetAction deviceLinkProfile{
    QT_TRANSLATE_NOOP("AssetTreeView", "Select as Device Link Profile"), Qt::Key_R, {&linkProfilePage}};
const AssetAction deviceLinkWorkflow{
    QT_TRANSLATE_NOOP("AssetTreeView", "Load Device Link Profile Workflow"), Qt::Key_W, {&linkWorkflows}};

// --- Menus and keys

using Types = QList<eWorkflowType>;

constexpr eWorkflowType DisplayProfile = WorkflowType_DisplayProfile;
constexpr eWorkflowType ProjectorProfile = WorkflowType_ProjectorProfile;
constexpr eWorkflowType Optimization = WorkflowType_PrinterProfileOptimization;
constexpr eWorkflowType PrinterQA = WorkflowType_PrinterQA;
constexpr eWorkflowType DeviceLink = WorkflowType_DeviceLinkProfile;

const Types displayQA{WorkflowType_DisplayQA, WorkflowType_ProjectorQA};
const Types printing{WorkflowType_PrinterProfilePro, Optimization, WorkflowType_PrinterProfileOBC,
                     WorkflowType_PrinterProfileLinearization};
// Built from the two lists above, which must be defined first. It includes the QA workflows, so a
// row meant for one of these alone has to stand before the printing rows in menus.
const Types printingAndQA = printing + displayQA + Types{PrinterQA};

// True for exactly one file whose path begins with that of the CMYK reference measurements. The
// paths are compared as text, so both must be written the same way.
bool isSingleReference(const QStringList& paths) {
    return paths.size() == 1 &&
           paths.constFirst().startsWith(WorkspaceUtilities::getReferenceMeasurementPath(TestChartColorSpace_CMYK));
}

// For a single file the row with this condition is passed over, and the next mxf row applies.
bool areSeveral(const QStringList& paths) {
    return paths.size() > 1;
}

// Looks at the first file only and needs at least one, which offered() has made sure of. It is
// called last, after workflow and kind have matched, and so only for icc files in the device link
// workflow.
bool isDeviceLink(const QStringList& paths) {
    return RefraxSDKWrapper::getProfileDeviceType(paths.constFirst()) == ProfileDeviceType_DeviceLink;
}

// The first row that fits counts. A workflow without rows offers nothing but what every file can do.
struct MenuRow {
    // An empty list fits no workflow here, whereas in keys it fits all of them.
    Types types;
    QStringList kinds; // none: all
    AssetAction::List actions;
    // Null means that workflow and kind are enough.
    bool (*condition)(const QStringList& paths) = nullptr;
};
// Special rows must precede general ones. In PrinterQA one mxf file from the reference folder gets
// Select as Reference; several get only the averaging; any other single one falls through to patch
// set, test chart and measurement. In display and projector QA the reference row comes before the
// averaging and takes every mxf file. The last DeviceLink row has neither kinds nor actions: it
// catches all other files and gives an empty list, where without it the result would be nullopt.
const MenuRow menus[] = {
    {{DisplayProfile}, {"dpxf"}, {&displaySettings}},
    {{DisplayProfile}, {"dpsf"}, {&displayProfileSettings}},
    {{DisplayProfile}, {"dptf"}, {&displayPatchSet}},
    {{DisplayProfile}, {"dmxf"}, {&displayMeasurement}},
    {{DisplayProfile}, {"icc"}, {&displaySettings, &displayProfileSettings, &displayMeasurement, &displayProfile}},
    {{DisplayProfile}, {"dwxf"}, {&displayWorkflow}},

    {{ProjectorProfile}, {"ppxf"}, {&projectorSettings}},
    {{ProjectorProfile}, {"ppsf"}, {&projectorProfileSettings}},
    {{ProjectorProfile}, {"pmxf"}, {&projectorMeasurement}},
    {{ProjectorProfile},
     {"icc"},
     {&projectorSettings, &projectorProfileSettings, &projectorMeasurement, &displayProfile}},
    {{ProjectorProfile}, {"pjxf"}, {&projectorWorkflow}},

    {{PrinterQA}, {"pxf"}, {&controlWedge}},
    {{PrinterQA}, {"txf"}, {&wedgeLayout}},
    {{PrinterQA}, {"mxf"}, {&printerQAReference}, &isSingleReference},
    {displayQA, {"mxf"}, {&qaReference}},
    {printingAndQA, {"mxf"}, {&averageMeasurements}, &areSeveral},
    {{Optimization}, {"icc"}, {&patchSet}},
    {printingAndQA, {"pxf"}, {&patchSet}},
    {printingAndQA, {"txf"}, {&patchSet, &testChart}},
    {printingAndQA, {"mxf", "rmxf"}, {&patchSet, &testChart, &measurement}},
    {printingAndQA, {"lxf"}, {&lighting}},
    {printingAndQA, {"rxf"}, {&linearization}},
    {printingAndQA, {"oxf"}, {&obc}},
    {printingAndQA, {"sxf"}, {&profileSettings}},
    {printingAndQA, {"icc"}, {&patchSet, &testChart, &measurement, &lighting, &profileSettings, &printerProfile}},
    {printingAndQA, {"pwxf"}, {&printerWorkflow}},

    {{WorkflowType_SwatchbayProof}, {"icc"}, {&holeySwatchProfile}},
    {{WorkflowType_DataAnalysis}, comparable, {&dataSetA, &dataSetB}},
    {{WorkflowType_MeasureChart}, {"cmxf"}, {&defineChart, &defineChartMeasurement}},
    {{WorkflowType_MeasureChart}, {"cwxf"}, {&measureChartWorkflow}},
    {{WorkflowType_MeasureReferenceChart}, {"rmxf"}, {&defineReference, &defineReferenceMeasurement}},
    {{WorkflowType_MeasureReferenceChart}, {"rwxf"}, {&measureReferenceWorkflow}},
    {{WorkflowType_PatchSetEditor}, {"icc", "mxf", "txf", "pxf"}, {&patchSetEditor}},

    {{DeviceLink}, {"lsxf"}, {&deviceLinkSettings}},
    {{DeviceLink}, {"lwxf"}, {&deviceLinkWorkflow}},
    {{DeviceLink}, {"icc"}, {&deviceLinkProfile}, &isDeviceLink},
    {{DeviceLink}, {"icc"}, {&sourceProfile, &destinationProfile}},
    {{DeviceLink}, {}, {}},
};

// The last row is for all other workflows.
const std::pair<Types, AssetAction::List> keys[] = {
    {{DisplayProfile},
     {&displaySettings, &displayProfileSettings, &displayMeasurement, &displayProfile, &displayWorkflow}},
    {{ProjectorProfile},
     {&projectorSettings, &projectorProfileSettings, &projectorMeasurement, &displayProfile, &projectorWorkflow}},
    {displayQA, {&qaReference}},
    {{PrinterQA}, {&patchSet, &testChart, &measurement, &printerQAReference}},
    {{WorkflowType_SwatchbayProof}, {&holeySwatchProfile}},
    {{WorkflowType_DataAnalysis}, {&dataSetA, &dataSetB}},
    {{DeviceLink}, {&sourceProfile, &destinationProfile}},
    {{WorkflowType_PatchSetEditor}, {&patchSetEditor}},
    {{},
     {&patchSet, &testChart, &measurement, &averageMeasurements, &obc, &linearization, &lighting, &profileSettings,
      &printerProfile}},
};

} // namespace

// Tells two outcomes without actions apart. An empty list comes from a workflow that has no rows,
// or from a row without actions. Nullopt means an unknown workflow, no files, or a workflow whose
// rows don't fit these files.
std::optional<AssetAction::List> AssetAction::offered(eWorkflowType type, const QStringList& paths) {
    if (type == WorkflowType_Unknown || paths.isEmpty())
        return {};
    // The first file stands for the whole selection; the kinds of the others aren't looked at.
    const QString kind = AssetKind::suffixOf(paths.constFirst());
    bool knowsWorkflow = false;
    for (const MenuRow& row : menus) {
        if (!row.types.contains(type))
            continue;
        // Set before kind and condition are tested, so it says that the workflow has rows, not
        // that one of them fits.
        knowsWorkflow = true;
        if ((row.kinds.isEmpty() || row.kinds.contains(kind)) && (!row.condition || row.condition(paths)))
            return row.actions;
    }
    return knowsWorkflow ? std::nullopt : std::optional(List());
}

// Gives the action for a key in a workflow, or null. The same key can mean different things: R is
// the reference in PrinterQA but the linearization in a printer profile workflow. An action is
// found only if it stands in the row of its workflow, even if the menu offers it.
const AssetAction* AssetAction::withKey(eWorkflowType type, int key) {
    // Always finds a row, because the last one has no types and fits everything; that is why the
    // result is used without a check. That row must stay, and stay last, since rows after it would
    // not be reached.
    const auto* const row = std::find_if(std::begin(keys), std::end(keys), [type](const auto& candidate) {
        return candidate.first.isEmpty() || candidate.first.contains(type);
    });
    const auto action = std::find_if(row->second.begin(), row->second.end(),
                                     [key](const AssetAction* candidate) { return candidate->key == key; });
    return action == row->second.end() ? nullptr : *action;
}
