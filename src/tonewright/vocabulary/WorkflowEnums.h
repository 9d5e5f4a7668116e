/*
 * Numbers the workflows of the application and the steps they are made of, and declares the maps
 * that give these numbers their names in documents. Since numbers and names are both stored, a new
 * value takes an unused number, and existing ones are neither changed nor reused. A value added
 * here also needs a line in the matching build function if its name is to be written and read. The
 * lookups go from name to value and fall back on the Unknown of each enum.
 */
#pragma once

#include <QMap>
#include <QString>

// The workflows of the application. The numbers and the names in WorkflowEnums stand in saved workflow documents.
enum eWorkflowType : int {
    // Zero also serves as the answer for a name that is not found, and as the state of
    // ActiveWorkflow before a workflow is set.
    WorkflowType_Unknown = 0,
    WorkflowType_DisplayProfile = 1,
    WorkflowType_ProjectorProfile = 2,
    // The easy display and projector profiles have numbers but no names, unlike the easy printer
    // profile, which has both.
    WorkflowType_DisplayProfileEasy = 3,
    WorkflowType_ProjectorProfileEasy = 4,
    WorkflowType_PrinterProfileEasy = 5,
    WorkflowType_PrinterProfilePro = 6,
    WorkflowType_PrinterProfileOptimization = 7,
    WorkflowType_PrinterProfileOBC = 8,
    WorkflowType_PrinterProfileLinearization = 9,
    WorkflowType_DisplayQA = 10,
    WorkflowType_DisplayUniformity = 11,
    WorkflowType_ProjectorQA = 12,
    WorkflowType_PrinterQA = 13,
    WorkflowType_SwatchbayProof = 14,
    WorkflowType_DataAnalysis = 15,
    WorkflowType_ScannerProfile = 16,
    WorkflowType_ScannerProfileSecond = 17,
    WorkflowType_MeasureChart = 18,
    WorkflowType_MeasureReferenceChart = 19,
    WorkflowType_DeviceLinkProfile = 20,
    // This and the two Pindle types count as basic printer workflows, together with
    // WorkflowType_PrinterProfileEasy; see isBasicPrinterWorkflow().
    WorkflowType_TrellanCalibration = 21,
    WorkflowType_PindlePostScriptPrinter = 22,
    WorkflowType_PindlePrinter = 23,
    WorkflowType_ProfileManagement = 24,
    WorkflowType_LightingTool = 25,
    WorkflowType_PatchSetEditor = 26,
    WorkflowType_LoadCalibration = 27,
    WorkflowType_AdvancedEditor = 28,
};

// The pages of the workflows. Projector workflows have steps of their own that show the display's pages.
enum eWorkflowStep : int {
    // The number 1 is not used by any step, so the values cannot serve as positions in a gapless
    // list.
    WorkflowStep_Unknown = 0,
    WorkflowStep_LandingPage = 2,
    WorkflowStep_ApplicationSettings = 3,
    WorkflowStep_Swatchbay = 4,
    WorkflowStep_EasyModePrinterSelect = 5,
    WorkflowStep_PatchSet = 6,
    WorkflowStep_TestChart = 7,
    WorkflowStep_Measurement = 8,
    WorkflowStep_PrinterQAReference = 9,
    WorkflowStep_Linearization = 10,
    WorkflowStep_OBC = 11,
    WorkflowStep_LightingParameters = 12,
    WorkflowStep_ProfileSettings = 13,
    WorkflowStep_IccProfile = 14,
    WorkflowStep_QAReport = 15,
    WorkflowStep_DisplayProfileOptions = 16,
    WorkflowStep_DisplayProfileSettings = 17,
    WorkflowStep_DisplayPatchSet = 18,
    WorkflowStep_DisplayMeasurement = 19,
    WorkflowStep_IccDisplayProfile = 20,
    // Written under the name of WorkflowStep_DisplayProfileOptions, so reading that name gives 16
    // and not 21. The same holds for the projector's settings, measurement, profile and
    // verification steps, but not for its patch set, which has no name.
    WorkflowStep_ProjectorProfileOptions = 21,
    WorkflowStep_ProjectorProfileSettings = 22,
    WorkflowStep_ProjectorPatchSet = 23,
    WorkflowStep_ProjectorMeasurement = 24,
    WorkflowStep_IccProjectorProfile = 25,
    WorkflowStep_DisplayQAReference = 26,
    WorkflowStep_DisplayQAMeasurement = 27,
    WorkflowStep_Trending = 28,
    WorkflowStep_DisplayUniformity = 29,
    WorkflowStep_DisplayUniformityMeasurement = 30,
    WorkflowStep_DisplayUniformityResults = 31,
    WorkflowStep_LoadCalibration = 32,
    WorkflowStep_AdvancedEditor = 33,
    WorkflowStep_ProjectorQAReference = 34,
    WorkflowStep_ProjectorQAMeasurement = 35,
    WorkflowStep_DataSetA = 36,
    WorkflowStep_DataSetB = 37,
    WorkflowStep_Comparison = 38,
    WorkflowStep_WorkflowFiles = 39,
    WorkflowStep_ProjectorWorkflowFiles = 40,
    WorkflowStep_ProfileManagement = 41,
    WorkflowStep_DeviceLinkProfile = 42,
    WorkflowStep_DeviceLinkProfileSettings = 43,
    WorkflowStep_SelectDestinationProfile = 44,
    WorkflowStep_SelectSourceProfile = 45,
    WorkflowStep_DisplayProfileLink = 46,
    WorkflowStep_RgbPrinterProfileLink = 47,
    WorkflowStep_CmykPrinterProfileLink = 48,
    // From here to the link for eight colours the steps have no names, while the RGB and CMYK
    // links before them do.
    WorkflowStep_5ColorPrinterProfileLink = 49,
    WorkflowStep_6ColorPrinterProfileLink = 50,
    WorkflowStep_7ColorPrinterProfileLink = 51,
    WorkflowStep_8ColorPrinterProfileLink = 52,
    WorkflowStep_ScannerLoadTarget = 53,
    WorkflowStep_ScannerReference = 54,
    WorkflowStep_ScannerTarget = 55,
    WorkflowStep_IccScannerProfile = 56,
    WorkflowStep_DefineChart = 57,
    WorkflowStep_PatchSetEditor = 58,
};

// The names of workflows and steps in saved documents; not every value has one.
struct WorkflowEnums {
    // These are filled during static initialisation, so they can be read from main() onwards, but
    // not reliably from static initialisers in other source files.
    static const QMap<eWorkflowType, QString> workflowTypeString;
    static const QMap<eWorkflowStep, QString> workflowStepString;

    // The lowest value with exactly that name, or 0 for a name that none has.
    static eWorkflowType workflowType(const QString& name);
    static eWorkflowStep workflowStep(const QString& name);
};

// Each call builds a new map, so WorkflowEnums is the cheaper source for ordinary lookups.
QMap<eWorkflowType, QString> buildWorkflowTypeStrings();
QMap<eWorkflowStep, QString> buildWorkflowStepStrings();

// Projector profiling, easy or not, and projector verification.
constexpr bool isProjectorWorkflow(eWorkflowType type) {
    // Tells projectors from displays by type alone: 2, 4 and 12 are true, while their display
    // counterparts 1, 3 and 10 are false. A new projector workflow must be added here by hand.
    return type == WorkflowType_ProjectorProfile || type == WorkflowType_ProjectorProfileEasy ||
           type == WorkflowType_ProjectorQA;
}
