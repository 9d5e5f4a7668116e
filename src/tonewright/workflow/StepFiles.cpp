/*
 * Finds the steps of a workflow that take a given file. kindOf() reduces the path to a kind,
 * uses() filters the table in all() by layout, workflow type and kind, and meantStep() and takes()
 * draw their answers from the rows that are left. Files of whole workflows bypass that table:
 * WorkflowFiles::areOf() knows them by their suffix and is asked first. The order of the rows
 * matters, since uses() keeps it and meantStep() lets the last row with a text win.
 */
#include "workflow/StepFiles.h"

#include "engine/RefraxSDKWrapper.h"
#include "workflow/WorkflowLayouts.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QCoreApplication>
#include <algorithm>

namespace {

using Types = QList<eWorkflowType>;

constexpr eWorkflowType Pro = WorkflowType_PrinterProfilePro;
constexpr eWorkflowType Optimization = WorkflowType_PrinterProfileOptimization;
constexpr eWorkflowType Linearization = WorkflowType_PrinterProfileLinearization;
constexpr eWorkflowType PrinterQA = WorkflowType_PrinterQA;
constexpr eWorkflowType MeasureChart = WorkflowType_MeasureChart;
constexpr eWorkflowType MeasureReference = WorkflowType_MeasureReferenceChart;

// A kind rather than a literal suffix: suffixOf() returns it for whatever hasProfileExtension()
// accepts, so a row that lists it covers all of those extensions.
const QString icc = QStringLiteral("icc");
// Of optimisations: most of their steps take none.
const QString profileToOptimize = QStringLiteral("optimized icc");
// Of device links: profiles that can only be their source, and their own.
const QString inputProfile = QStringLiteral("input icc");
const QString linkProfile = QStringLiteral("link icc");
// Of printer quality
const QString referenceMeasurement = QStringLiteral("reference mxf");

} // namespace

const QList<StepFiles>& StepFiles::all() {
    // PrinterQA is left out because it has test chart rows of its own. Where it does share a row,
    // as for measurements, it is added there.
    static const Types printing{WorkflowType_PrinterProfileEasy,
                                Pro,
                                Optimization,
                                WorkflowType_PrinterProfileOBC,
                                Linearization,
                                WorkflowType_TrellanCalibration,
                                WorkflowType_PindlePostScriptPrinter,
                                WorkflowType_PindlePrinter};
    static const Types displays{WorkflowType_DisplayProfile, WorkflowType_DisplayProfileEasy};
    // Kept apart from the displays because the two have different menu texts for their options
    // step. The other rows join both lists.
    static const Types projectors{WorkflowType_ProjectorProfile, WorkflowType_ProjectorProfileEasy};
    // Shared by data sets A and B, so that the menu offers the same kinds for both. Text and cxf
    // files are taken by these steps too, but through rows without a menu text.
    static const QStringList comparable{"mxf", "icc", "cmxf", "rmxf"};
    // A step may have several rows. One with a text puts its kinds into the menu; one without a
    // text still lets the step take them, but never makes it the meant step. A txf file in
    // PrinterQA, for instance, matches the wedge layout row and then a row that adds only a key.
    // Moving a row with a text can change which step meantStep() finds. An empty list of types
    // admits each workflow whose layout has the step.
    static const QList<StepFiles> rows{
        // --- Printers
        {printing,
         WorkflowStep_PatchSet,
         {"pxf", "txf", "mxf", "rmxf", icc, profileToOptimize},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Patch Set"),
         Qt::Key_P},
        {printing, WorkflowStep_PatchSet, {"oxf", "txt"}},
        {printing,
         WorkflowStep_TestChart,
         {"txf", "mxf", "rmxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Test Chart"),
         Qt::Key_T},
        {printing, WorkflowStep_TestChart, {"oxf", "cmxf"}},
        {{PrinterQA},
         WorkflowStep_TestChart,
         {"txf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Wedge Layout"),
         Qt::Key_L},
        {{PrinterQA},
         WorkflowStep_TestChart,
         {"mxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Test Chart"),
         Qt::Key_T},
        {{PrinterQA}, WorkflowStep_TestChart, {"txf"}, nullptr, Qt::Key_T},
        {printing + Types{PrinterQA},
         WorkflowStep_Measurement,
         {"mxf", "rmxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"),
         Qt::Key_M},
        {printing + Types{PrinterQA},
         WorkflowStep_Measurement,
         {"mxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Average and Load Measurements"),
         Qt::Key_A,
         true},
        {printing + Types{PrinterQA}, WorkflowStep_Measurement, {"oxf", "cmxf", "rxf", "cxf"}},
        {{Pro, Linearization}, WorkflowStep_Measurement, {"txt"}}, // measurements of other programs
        {{},
         WorkflowStep_Linearization,
         {"rxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Linearization"),
         Qt::Key_R},
        {{}, WorkflowStep_OBC, {"oxf"}, QT_TRANSLATE_NOOP("AssetTreeView", "Select as OBC data"), Qt::Key_O},
        {{}, WorkflowStep_OBC, {icc}},
        {{},
         WorkflowStep_LightingParameters,
         {"lxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Lighting"),
         Qt::Key_L},
        {{},
         WorkflowStep_ProfileSettings,
         {"sxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Profile Settings"),
         Qt::Key_S},
        {{}, WorkflowStep_IccProfile, {icc}, QT_TRANSLATE_NOOP("AssetTreeView", "Select as ICC Profile"), Qt::Key_I},
        {{}, WorkflowStep_IccProfile, {profileToOptimize}, nullptr, Qt::Key_I},
        {{}, WorkflowStep_Swatchbay, {icc}, QT_TRANSLATE_NOOP("AssetTreeView", "Select as ICC Profile"), Qt::Key_C},
        {{},
         WorkflowStep_PrinterQAReference,
         {referenceMeasurement},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Reference"),
         Qt::Key_R},
        {{}, WorkflowStep_PrinterQAReference, {"mxf"}},

        // --- Charts without a profile
        {{MeasureChart},
         WorkflowStep_DefineChart,
         {"cmxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Define Chart"),
         Qt::Key_D},
        {{MeasureReference},
         WorkflowStep_DefineChart,
         {"rmxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Define Reference"),
         Qt::Key_R},
        {{MeasureChart}, WorkflowStep_DefineChart, {"rmxf"}},
        {{MeasureReference}, WorkflowStep_DefineChart, {"cmxf"}},
        {{MeasureChart, MeasureReference},
         WorkflowStep_Measurement,
         {"cmxf", "rmxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"),
         Qt::Key_M},
        {{MeasureChart, MeasureReference}, WorkflowStep_Measurement, {"mxf", "rxf", "cxf"}},
        {{}, WorkflowStep_DataSetA, comparable, QT_TRANSLATE_NOOP("AssetTreeView", "Select as Data Set A"), Qt::Key_A},
        {{}, WorkflowStep_DataSetB, comparable, QT_TRANSLATE_NOOP("AssetTreeView", "Select as Data Set B"), Qt::Key_B},
        {{}, WorkflowStep_DataSetA, {"txt", "cxf"}},
        {{}, WorkflowStep_DataSetB, {"txt", "cxf"}},
        {{},
         WorkflowStep_PatchSetEditor,
         {"pxf", "txf", "mxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Open in Patch Set Editor"),
         Qt::Key_P},
        {{}, WorkflowStep_PatchSetEditor, {"txt"}},

        // --- Displays
        {displays,
         WorkflowStep_DisplayProfileOptions,
         {"dpxf", "ppxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Display Settings"),
         Qt::Key_D},
        {projectors,
         WorkflowStep_DisplayProfileOptions,
         {"dpxf", "ppxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Projector Settings"),
         Qt::Key_D},
        {displays + projectors,
         WorkflowStep_DisplayProfileSettings,
         {"dpsf", "ppsf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Profile Settings"),
         Qt::Key_P},
        {displays + projectors,
         WorkflowStep_DisplayPatchSet,
         {"dptf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"),
         Qt::Key_M},
        {displays + projectors, WorkflowStep_DisplayPatchSet, {icc}},
        {displays + projectors,
         WorkflowStep_DisplayMeasurement,
         {"dmxf", "pmxf", icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measurement"),
         Qt::Key_M},
        {displays + projectors,
         WorkflowStep_IccDisplayProfile,
         {icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as ICC Profile"),
         Qt::Key_I},
        {{},
         WorkflowStep_DisplayQAReference,
         {"mxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Reference"),
         Qt::Key_R},

        // --- Device links
        {{},
         WorkflowStep_SelectSourceProfile,
         {icc, inputProfile},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Source Profile"),
         Qt::Key_S},
        {{},
         WorkflowStep_SelectDestinationProfile,
         {icc},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Destination Profile"),
         Qt::Key_D},
        {{},
         WorkflowStep_DeviceLinkProfileSettings,
         {"lsxf"},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Device Link Profile Settings"),
         Qt::Key_P},
        {{},
         WorkflowStep_DeviceLinkProfile,
         {linkProfile},
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Device Link Profile"),
         Qt::Key_R},
    };
    return rows;
}

QString StepFiles::kindOf(eWorkflowType type, const QString& path) {
    const QString suffix = suffixOf(path);
    // A measurement below the CMYK reference folder gets a kind that only the reference row with a
    // menu text lists, so it is no longer offered as test chart or measurement. An mxf file from
    // elsewhere keeps its suffix and fits those rows, besides the reference row without a text.
    // The comparison is one of plain text, so the path must be spelled as WorkspaceUtilities
    // spells the folder.
    if (type == PrinterQA && suffix == QLatin1String("mxf"))
        return path.startsWith(WorkspaceUtilities::getReferenceMeasurementPath(TestChartColorSpace_CMYK))
                   ? referenceMeasurement
                   : suffix;
    // Only the rows for the patch set and the ICC profile list this kind. Returning plain "icc"
    // here would open the measurement, lighting and settings rows to profiles in an optimization
    // as well.
    if (type == Optimization && suffix == icc)
        return profileToOptimize;
    if (type != WorkflowType_DeviceLinkProfile || suffix != icc)
        return suffix;
    // The engine is asked only for profiles in a device link workflow; the other cases have
    // returned by now and are settled by the path alone.
    const int device = RefraxSDKWrapper::getProfileDeviceType(path);
    if (device == ProfileDeviceType_DeviceLink)
        return linkProfile;
    // Either of the two flags makes the profile fit for the source only, since the destination row
    // lists "icc" but not "input icc". Other devices keep "icc", which both rows list.
    return device & (ProfileDeviceType_Display | ProfileDeviceType_Scanner) ? inputProfile : suffix;
}

QString StepFiles::suffixOf(const QString& path) {
    // "Chart.MXF" gives "mxf". Without a dot, lastIndexOf() returns -1 and the whole path comes
    // back in small letters; "dir.v2/chart" gives "v2/chart". Neither result is a kind in the
    // table, so such files find no use.
    return WorkspaceUtilities::hasProfileExtension(path) ? icc : path.mid(path.lastIndexOf('.') + 1).toLower();
}

QList<StepFiles> StepFiles::uses(eWorkflowType type, const QString& path) {
    const WorkflowLayout* const layout = WorkflowLayout::find(type);
    if (!layout)
        return {};
    // This comes before the table, so a workflow file has exactly one use: the last step of the
    // layout, with Alt+W. Its empty types and kinds are not filtered again. The result of of()
    // needs no check, as areOf() is true only if there is an entry.
    if (WorkflowFiles::areOf(type, path))
        return {{{}, layout->steps.last(), {}, WorkflowFiles::of(type)->text, Qt::Key_W}};
    const QString kind = kindOf(type, path);
    QList<StepFiles> uses;
    // All three conditions must hold. Kinds are compared exactly, which works because suffixOf()
    // has already made the letters small.
    std::ranges::copy_if(all(), std::back_inserter(uses), [&](const StepFiles& row) {
        return layout->has(row.step) && (row.types.isEmpty() || row.types.contains(type)) && row.kinds.contains(kind);
    });
    return uses;
}

eWorkflowStep StepFiles::meantStep(eWorkflowType type, const QString& path) {
    eWorkflowStep meant = WorkflowStep_Unknown;
    // A later row with a text replaces an earlier one, and a row without a text keeps what was
    // found. If a cmxf file in MeasureChart matches both the define chart and the measurement row,
    // measurement is the answer. Unknown remains if no row has a text.
    for (const StepFiles& use : uses(type, path))
        meant = use.text ? use.step : meant;
    return meant;
}

bool StepFiles::takes(eWorkflowType type, eWorkflowStep step, const QString& path) {
    // Workflow files need their own test: uses() names just the last step for them, while here
    // every step accepts them. For other files the asked step goes through sharedStep() first,
    // because the table names the displays' steps for projectors too.
    return WorkflowFiles::areOf(type, path) ||
           std::ranges::any_of(uses(type, path), [step](const StepFiles& use) { return use.step == sharedStep(step); });
}

// --- Workflow files

const WorkflowFiles* WorkflowFiles::of(eWorkflowType type) {
    // Each type stands in one entry at most, so the search below has a single answer. The suffix
    // includes the dot, which both the file dialog's filter and areOf() rely on.
    static const QList<WorkflowFiles> all{
        {{WorkflowType_DisplayProfile},
         ".dwxf",
         QT_TRANSLATE_NOOP("MainFrame", "Display Workflow Files (*%1)"),
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Display Workflow"),
         WorkflowStep_IccDisplayProfile,
         &WorkspaceUtilities::getDisplayWorkflowPath},
        {{WorkflowType_ProjectorProfile},
         ".pjxf",
         QT_TRANSLATE_NOOP("MainFrame", "Projector Workflow Files (*%1)"),
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Projector Workflow"),
         WorkflowStep_IccProjectorProfile,
         &WorkspaceUtilities::getProjectorWorkflowPath},
        {{Pro, Optimization, WorkflowType_PrinterProfileOBC, Linearization, PrinterQA},
         ".pwxf",
         QT_TRANSLATE_NOOP("MainFrame", "Printer Workflow Files (*%1)"),
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Printer Workflow"),
         WorkflowStep_IccProfile,
         [] {
             // Read when the folder is asked for, not when the table is built. It therefore
             // follows the workflow and colour space of the model at that moment, whichever of the
             // entry's types was passed to of().
             return WorkspaceUtilities::getPrinterWorkflowPath(WorkflowModel::getWorkflowType(),
                                                               WorkflowModel::getColorSpace());
         }},
        {{MeasureChart},
         ".cwxf",
         QT_TRANSLATE_NOOP("MainFrame", "Measure Chart Workflow Files (*%1)"),
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measure Chart Workflow"),
         WorkflowStep_IccProfile,
         [] { return WorkspaceUtilities::getMeasureChartWorkflowPath(WorkflowModel::getColorSpace()); }},
        {{MeasureReference},
         ".rwxf",
         QT_TRANSLATE_NOOP("MainFrame", "Measure Reference Workflow Files (*%1)"),
         QT_TRANSLATE_NOOP("AssetTreeView", "Select as Measure Reference Workflow"),
         WorkflowStep_IccProfile,
         [] { return WorkspaceUtilities::getMeasureReferenceWorkflowPath(WorkflowModel::getColorSpace()); }},
        {{WorkflowType_DeviceLinkProfile},
         ".lwxf",
         QT_TRANSLATE_NOOP("MainFrame", "Device Link Profiling Workflow Files (*%1)"),
         QT_TRANSLATE_NOOP("AssetTreeView", "Load Device Link Profile Workflow"),
         WorkflowStep_DeviceLinkProfile,
         &WorkspaceUtilities::getDeviceLinkProfileWorkflowPath},
    };
    const auto files = std::ranges::find_if(all, [type](const WorkflowFiles& its) { return its.types.contains(type); });
    // The pointer leads into the static list, so it stays valid and the caller must not delete it.
    // Easy workflows, among others, have no entry and get null.
    return files == all.end() ? nullptr : &*files;
}

bool WorkflowFiles::areOf(eWorkflowType type, const QString& path) {
    const WorkflowFiles* const files = of(type);
    // "Job.PWXF" belongs to Pro as well as to PrinterQA: the suffix doesn't tell which of the
    // types in an entry the file was saved by. A type without an entry gives false for any path.
    return files && path.endsWith(QLatin1String(files->suffix), Qt::CaseInsensitive);
}
