/*
 * Builds the list of file categories that the asset tree shows for a workflow. Each category
 * carries a closure that lists its files only when it is called, so building the table reads no
 * folder, and each call sees the files as they are then. AssetCategory::of() chooses the table by
 * workflow type; the types that it doesn't name itself go to printerCategories(), whose tables
 * also depend on the colour space. The order within a table matters, because AssetView turns a
 * category's position into its row in the tree.
 */
#include "assets/AssetCategory.h"

#include "assets/AssetsModel.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QCoreApplication>

namespace {

using Files = std::function<QStringList()>;
using W = WorkspaceUtilities;

// Gives the free functions below a tr() that looks texts up in the translation context
// "AssetView". With another context the existing translations of these texts would no longer be
// found.
struct Texts {
    Q_DECLARE_TR_FUNCTIONS(AssetView)
};

// Full paths of the files in a folder. The folder is put before each name without a separator, so
// it has to end with a slash: "/data/" and "a.mxf" give "/data/a.mxf". An empty folder gives an
// empty list, as getNames() then finds nothing.
QStringList list(const QString& folder, const char* extension) {
    QStringList paths = AssetsModel::getNames(folder, extension);
    for (QString& path : paths)
        path.prepend(folder);
    return paths;
}

// The closure keeps the function, not its result, so the folder is asked for anew at each listing.
// It copies only the pointer to the extension, which therefore has to outlive it, as string
// literals do.
Files in(QString (*folder)(), const char* extension) {
    return [=] { return list(folder(), extension); };
}

// The same for folders that are kept apart by colour space. The space is fixed when the closure is
// made; only the folder and its files are looked up later.
Files in(QString (*folder)(TestChartColorSpace), const char* extension, TestChartColorSpace space) {
    return [=] { return list(folder(space), extension); };
}

// These come as complete paths and need no folder before them. Passing false for onlyOwn lifts the
// restriction that the other tables keep; the device link table does so.
Files profiles(ProfileDeviceType type, bool onlyOwn = true) {
    return [=] { return W::getProfilePaths({type}, onlyOwn); };
}

using Categories = QList<AssetCategory>;

// AssetCategory holds its picture as a bare pointer, so these names need static storage to stay
// valid as long as the categories do.
constexpr char displayPicture[] = ":/Display-icon-16x16.png";
constexpr char projectorPicture[] = ":/Projector-icon-16x16.png";
constexpr char printerPicture[] = ":/Printer-RGB-icon-16x16.png";
constexpr char patchSetPicture[] = ":/Patchset-icon-16x16.png";
constexpr char chartPicture[] = ":/Testchart-icon-16x16.png";
constexpr char measurementPicture[] = ":/Measurements-icon-16x16.png";
constexpr char settingsPicture[] = ":/Profile-settings-icon-16x16.png";
constexpr char profilePicture[] = ":/Profile-icon-16x16.png";

// Each step occurs once in this table, so a step leads to exactly one row when AssetView looks for
// the one to unfold.
Categories displayCategories() {
    const StringsFactory& texts = *StringsFactory::getInstance();
    return {
        {texts.displaySettingsString, in(&W::getDisplayProfileOptionsPath, ".dpxf"), ":/DragIcons/DPXF-Icon-16x16.png",
         WorkflowStep_DisplayProfileOptions},
        {texts.displayProfileSettingsString, in(&W::getDisplayProfileSettingsPath, ".dpsf"),
         ":/DragIcons/DPSF-Icon-16x16.png", WorkflowStep_DisplayProfileSettings},
        {texts.displayPatchSetsString, in(&W::getDisplayPatchSetPath, ".dptf"), measurementPicture,
         WorkflowStep_DisplayPatchSet},
        {texts.displayMeasurementsString, in(&W::getDisplayMeasurementsPath, ".dmxf"),
         ":/DragIcons/DMXF-Icon-16x16.png", WorkflowStep_DisplayMeasurement},
        {texts.iccProfilesString, profiles(ProfileDeviceType_Display), profilePicture, WorkflowStep_IccDisplayProfile},
        {texts.savedWorkflowsString, in(&W::getDisplayWorkflowPath, ".dwxf"), displayPicture,
         WorkflowStep_WorkflowFiles},
    };
}

// Patch sets and ICC profiles come from the same sources as in the display workflow, but under the
// projector's own steps, by which their rows are found and their folding is remembered.
Categories projectorCategories() {
    const StringsFactory& texts = *StringsFactory::getInstance();
    return {
        {texts.projectorSettingsString, in(&W::getProjectorProfileOptionsPath, ".ppxf"),
         ":/DragIcons/PPXF-Icon-16x16.png", WorkflowStep_ProjectorProfileOptions},
        {texts.projectorProfileSettingsString, in(&W::getProjectorProfileSettingsPath, ".ppsf"),
         ":/DragIcons/PPSF-Icon-16x16.png", WorkflowStep_ProjectorProfileSettings},
        {texts.displayPatchSetsString, in(&W::getDisplayPatchSetPath, ".dptf"), measurementPicture,
         WorkflowStep_ProjectorPatchSet},
        {texts.projectorMeasurementsString, in(&W::getProjectorMeasurementsPath, ".pmxf"),
         ":/DragIcons/PMXF-Icon-16x16.png", WorkflowStep_ProjectorMeasurement},
        {texts.iccProfilesString, profiles(ProfileDeviceType_Display), profilePicture,
         WorkflowStep_IccProjectorProfile},
        {texts.savedWorkflowsString, in(&W::getProjectorWorkflowPath, ".pjxf"), projectorPicture,
         WorkflowStep_WorkflowFiles},
    };
}

// Printer profiles are split by number of inks, one category for each device type. The saved
// workflows at the end have no step, so their folding is neither remembered nor restored.
Categories deviceLinkCategories() {
    const StringsFactory& texts = *StringsFactory::getInstance();
    // A link joins profiles from elsewhere as well, so all profile lists here are made with
    // onlyOwn off.
    const auto all = [](ProfileDeviceType type) { return profiles(type, false); };
    return {
        {texts.rgbPrinterProfilesString, all(ProfileDeviceType_PrinterRGB), profilePicture,
         WorkflowStep_RgbPrinterProfileLink},
        {texts.cmykPrinterProfilesString, all(ProfileDeviceType_PrinterCMYK), profilePicture,
         WorkflowStep_CmykPrinterProfileLink},
        {texts.fiveColorPrinterProfilesString, all(ProfileDeviceType_PrinterCMYKPlus1), profilePicture,
         WorkflowStep_5ColorPrinterProfileLink},
        {texts.sixColorPrinterProfilesString, all(ProfileDeviceType_PrinterCMYKPlus2), profilePicture,
         WorkflowStep_6ColorPrinterProfileLink},
        {texts.sevenColorPrinterProfilesString, all(ProfileDeviceType_PrinterCMYKPlus3), profilePicture,
         WorkflowStep_7ColorPrinterProfileLink},
        {texts.eightColorPrinterProfilesString, all(ProfileDeviceType_PrinterCMYKPlus4), profilePicture,
         WorkflowStep_8ColorPrinterProfileLink},
        {texts.linkProfileSettingsString, in(&W::getDeviceLinkProfileSettingsPath, ".lsxf"), settingsPicture,
         WorkflowStep_DeviceLinkProfileSettings},
        {texts.deviceLinkProfilesString, all(ProfileDeviceType_DeviceLink), profilePicture,
         WorkflowStep_DeviceLinkProfile},
        {texts.savedWorkflowsString, in(&W::getDeviceLinkProfileWorkflowPath, ".lwxf"), printerPicture},
    };
}

// The workflows that print, or look at what was printed, keep their files apart by colour space.
Categories printerCategories(eWorkflowType type) {
    const StringsFactory& texts = *StringsFactory::getInstance();
    // Read once for the whole table. The closures keep this value, so a later change of the colour
    // space shows only in a table that is built anew.
    const TestChartColorSpace space = WorkflowModel::getColorSpace();

    // The categories from here on serve several of the cases below. Making them all, whatever the
    // type, costs little, as no files are listed yet.
    const AssetCategory patchSets{texts.patchSetsString, in(&W::getPatchSetPath, ".pxf", space), patchSetPicture,
                                  WorkflowStep_PatchSet};
    const AssetCategory testCharts{texts.testChartsString, in(&W::getTestChartPath, ".txf", space), chartPicture,
                                   WorkflowStep_TestChart};
    const AssetCategory measurements{texts.measurementDataString, in(&W::getMeasurementPath, ".mxf", space),
                                     measurementPicture, WorkflowStep_Measurement};
    // This category and the references have no step of their own. The workflows that measure such
    // charts give them one with at().
    const AssetCategory charts{texts.measureChartString, in(&W::getMeasureChartMeasurementPath, ".cmxf", space),
                               chartPicture};
    const AssetCategory references{texts.measureReferenceString,
                                   in(&W::getMeasureReferenceMeasurementPath, ".rmxf", space), chartPicture};
    // Unlike the file list, the device type is worked out right here, from the workflow and the
    // colour space.
    const AssetCategory iccProfiles{texts.iccProfilesString, profiles(W::getProfileDeviceType(type, space)),
                                    profilePicture, WorkflowStep_IccProfile};
    // This folder depends on the workflow and the colour space, which in() has no form for. The
    // inner closure copies both, because it is called after this function has returned; the outer
    // one runs only within it and may use references.
    const auto workflows = [&] {
        return AssetCategory{texts.savedWorkflowsString,
                             [=] { return list(W::getPrinterWorkflowPath(type, space), ".pwxf"); }, printerPicture,
                             WorkflowStep_ProjectorWorkflowFiles};
    };
    // Takes the category by value, so the shared constant keeps its step and only the copy gets
    // the new one.
    const auto at = [](AssetCategory category, eWorkflowStep step) {
        category.step = step;
        return category;
    };

    // An unknown workflow is treated like WorkflowType_PrinterProfilePro, so the tree has
    // something to list before a workflow is chosen.
    switch (type) {
    case WorkflowType_Unknown:
    case WorkflowType_PrinterProfilePro:
    case WorkflowType_PrinterProfileOBC: {
        Categories categories{
            patchSets,
            testCharts,
            measurements,
            references,
            {Texts::tr("Lighting Settings"), in(&W::getLightingParametersPath, ".lxf"),
             ":/Lighting-Param-icon-16x16.png", WorkflowStep_LightingParameters},
            {Texts::tr("Profile Settings"), in(&W::getProfileSettingsPath, ".sxf", space), settingsPicture,
             WorkflowStep_ProfileSettings},
            iccProfiles,
            workflows(),
        };
        // Index 4 is behind the references (patch sets 0, test charts 1, measurements 2,
        // references 3) and before the lighting settings. It has to follow when rows are added or
        // removed above.
        if (type == WorkflowType_PrinterProfileOBC)
            categories.insert(4, {Texts::tr("OBC Data"), in(&W::getOBCParametersPath, ".oxf", space),
                                  ":/UV-settings-icon-16x16.png", WorkflowStep_OBC});
        return categories;
    }
    // Patch sets, charts and measurements have folders of their own here but use the same steps as
    // the profiling workflows.
    case WorkflowType_PrinterProfileOptimization:
        return {
            {texts.patchSetsString, in(&W::getOptPatchSetPath, ".pxf", space), patchSetPicture, WorkflowStep_PatchSet},
            {texts.testChartsString, in(&W::getOptTestChartPath, ".txf", space), chartPicture, WorkflowStep_TestChart},
            {texts.measurementDataString, in(&W::getOptMeasurementPath, ".mxf", space), measurementPicture,
             WorkflowStep_Measurement},
            iccProfiles,
            workflows(),
        };
    // Patch sets and charts follow the current colour space, while measurements and results are
    // always those of CMYK.
    case WorkflowType_PrinterProfileLinearization:
        return {
            {Texts::tr("Linearization Patch Sets"), in(&W::getLinearizationPatchSetPath, ".pxf", space),
             patchSetPicture, WorkflowStep_PatchSet},
            {Texts::tr("Linearization Test Charts"), in(&W::getLinearizationTestChartPath, ".txf", space), chartPicture,
             WorkflowStep_TestChart},
            {Texts::tr("Linearization Measurements"),
             in(&W::getLinearizationMeasurementPath, ".mxf", TestChartColorSpace_CMYK), measurementPicture,
             WorkflowStep_Measurement},
            {Texts::tr("Linearization Results"), in(&W::getLinearizationResultsPath, ".rxf", TestChartColorSpace_CMYK),
             ":/DragIcons/RXF-Icon-16x16.png", WorkflowStep_Linearization},
            workflows(),
        };
    // Measurements and references are always those of CMYK; layouts, reports and workflows follow
    // the colour space. Reports are listed whatever their extension, and their step is written out
    // only because the hint comes after it.
    case WorkflowType_PrinterQA:
        return {
            {texts.wedgeLayoutString, in(&W::getWedgeLayoutPath, ".txf", space), chartPicture, WorkflowStep_TestChart},
            {Texts::tr("QA ") + texts.measurementDataString,
             in(&W::getQAMeasurementPath, ".mxf", TestChartColorSpace_CMYK), measurementPicture,
             WorkflowStep_Measurement},
            {Texts::tr("Reference measurements"), in(&W::getReferenceMeasurementPath, ".mxf", TestChartColorSpace_CMYK),
             measurementPicture, WorkflowStep_PrinterQAReference},
            {Texts::tr("QA Reports"), [space] { return AssetsModel::getNames(W::getQAReportPath(space)); },
             profilePicture, WorkflowStep_Unknown, "%1"},
            workflows(),
        };
    case WorkflowType_SwatchbayProof:
        return {iccProfiles};
    case WorkflowType_DataAnalysis:
        return {measurements, charts, references, iccProfiles};
    case WorkflowType_MeasureChart:
        // Here the measured charts are what the workflow's measurement step works with, so they
        // take that step.
        return {at(charts, WorkflowStep_Measurement),
                {texts.savedWorkflowsString, in(&W::getMeasureChartWorkflowPath, ".cwxf", space), printerPicture,
                 WorkflowStep_ProjectorWorkflowFiles}};
    case WorkflowType_MeasureReferenceChart:
        return {at(references, WorkflowStep_Measurement),
                {texts.savedWorkflowsString, in(&W::getMeasureReferenceWorkflowPath, ".rwxf", space), printerPicture,
                 WorkflowStep_ProjectorWorkflowFiles}};
    // Only the patch sets keep a step. This workflow unfolds each category that has one, so the
    // patch sets open by themselves and the other three stay folded.
    case WorkflowType_PatchSetEditor:
        return {at(patchSets, WorkflowStep_PatchSetEditor), at(testCharts, WorkflowStep_Unknown),
                at(measurements, WorkflowStep_Unknown), at(iccProfiles, WorkflowStep_Unknown)};
    // An empty table stands for a type without categories; of() turns it into nothing.
    default:
        return {};
    }
}

} // namespace

// There are three outcomes: a filled list, an empty list, and nothing at all. Callers have to tell
// the last two apart, because AssetView rebuilds its rows for an empty list but leaves them alone
// for nothing.
std::optional<QList<AssetCategory>> AssetCategory::of(eWorkflowType type) {
    switch (type) {
    case WorkflowType_DisplayProfile:
        return displayCategories();
    case WorkflowType_ProjectorProfile:
        return projectorCategories();
    // Both kinds of verification use the same reference folder and step.
    case WorkflowType_DisplayQA:
    case WorkflowType_ProjectorQA:
        return Categories{{StringsFactory::getInstance()->referencePatchSetsString,
                           in(&W::getDisplayQAReferenceMeasurementPath, ".mxf"), patchSetPicture,
                           WorkflowStep_DisplayQAReference}};
    case WorkflowType_DeviceLinkProfile:
        return deviceLinkCategories();
    case WorkflowType_DisplayUniformity:
    case WorkflowType_LightingTool:
    case WorkflowType_LoadCalibration:
    case WorkflowType_AdvancedEditor:
        // Deliberately a list without entries, not nothing: the tree is rebuilt without categories
        // instead of keeping those of the workflow before.
        return Categories();
    default:
        break;
    }
    const Categories categories = printerCategories(type);
    return categories.isEmpty() ? std::nullopt : std::optional(categories);
}
