/*
 * Holds the names under which workflows and steps stand in saved documents, and finds the value
 * for a name again. Two build functions fill two constant maps once, during static initialisation,
 * and both lookups search those maps backwards, from name to value. The names are therefore a file
 * format: changing one makes documents that hold the old name read as Unknown. Workflow names are
 * unique, while some step names belong to two steps, so a step does not always survive being
 * written and read.
 */
#include "vocabulary/WorkflowEnums.h"

// Both maps are filled before main(), but the order relative to static objects in other source
// files is not fixed. An initialiser elsewhere must not read them; it can call the build
// functions, which depend on no other static object of this program.
const QMap<eWorkflowType, QString> WorkflowEnums::workflowTypeString = buildWorkflowTypeStrings();
const QMap<eWorkflowStep, QString> WorkflowEnums::workflowStepString = buildWorkflowStepStrings();

// Several types have no entry, among them the easy display and projector profiles, the scanner
// profiles, and the Trellan and Pindle workflows. For such a type QMap::value() gives an empty
// string, and no name leads back to it. A type that must be recognised from a document needs a
// line here.
QMap<eWorkflowType, QString> buildWorkflowTypeStrings() {
    return {
        {WorkflowType_Unknown, QStringLiteral("Unknown")},
        {WorkflowType_DisplayProfile, QStringLiteral("DisplayProfile")},
        {WorkflowType_ProjectorProfile, QStringLiteral("ProjectorProfile")},
        {WorkflowType_PrinterProfileEasy, QStringLiteral("PrinterProfileEasy")},
        {WorkflowType_PrinterProfilePro, QStringLiteral("PrinterProfilePro")},
        {WorkflowType_PrinterProfileOptimization, QStringLiteral("PrinterProfileOptimization")},
        {WorkflowType_PrinterProfileOBC, QStringLiteral("PrinterProfileOBC")},
        {WorkflowType_PrinterProfileLinearization, QStringLiteral("PrinterProfileLinearization")},
        {WorkflowType_DisplayQA, QStringLiteral("DisplayQA")},
        {WorkflowType_DisplayUniformity, QStringLiteral("DisplayUniformity")},
        {WorkflowType_ProjectorQA, QStringLiteral("ProjectorQA")},
        {WorkflowType_PrinterQA, QStringLiteral("PrinterQA")},
        {WorkflowType_SwatchbayProof, QStringLiteral("SwatchbayProof")},
        {WorkflowType_DataAnalysis, QStringLiteral("DataAnalysis")},
        {WorkflowType_MeasureChart, QStringLiteral("MeasureChart")},
        {WorkflowType_MeasureReferenceChart, QStringLiteral("MeasureReferenceChart")},
        {WorkflowType_DeviceLinkProfile, QStringLiteral("DeviceLinkProfile")},
        {WorkflowType_LoadCalibration, QStringLiteral("LoadCalibration")},
    };
}

// A projector's steps bear the names of the display's.
QMap<eWorkflowStep, QString> buildWorkflowStepStrings() {
    // Some names differ from their enumerators in spelling or case, such as "monitorpatchset" and
    // "QA Report". They have to stay exactly so, since the lookup compares whole strings with
    // regard to case. Steps without an entry, such as WorkflowStep_ProjectorPatchSet,
    // WorkflowStep_LoadCalibration and the links for five to eight colours, cannot be found by
    // name.
    return {
        {WorkflowStep_Unknown, QStringLiteral("Unknown")},
        {WorkflowStep_LandingPage, QStringLiteral("LandingsPage")},
        {WorkflowStep_ApplicationSettings, QStringLiteral("ChromaforgeSettings")},
        {WorkflowStep_Swatchbay, QStringLiteral("Swatchbay")},
        {WorkflowStep_EasyModePrinterSelect, QStringLiteral("EasyModePrinterSelect")},
        {WorkflowStep_PatchSet, QStringLiteral("PatchSet")},
        {WorkflowStep_TestChart, QStringLiteral("TestChart")},
        {WorkflowStep_Measurement, QStringLiteral("Measurement")},
        {WorkflowStep_PrinterQAReference, QStringLiteral("PrinterQAReference")},
        {WorkflowStep_Linearization, QStringLiteral("Linearization")},
        {WorkflowStep_OBC, QStringLiteral("OBC")},
        {WorkflowStep_LightingParameters, QStringLiteral("LightingParameters")},
        {WorkflowStep_ProfileSettings, QStringLiteral("ProfileSettings")},
        {WorkflowStep_IccProfile, QStringLiteral("IccProfile")},
        {WorkflowStep_QAReport, QStringLiteral("QA Report")},
        {WorkflowStep_DisplayProfileOptions, QStringLiteral("DisplayProfileOptions")},
        {WorkflowStep_DisplayProfileSettings, QStringLiteral("DisplayProfileSettings")},
        {WorkflowStep_DisplayPatchSet, QStringLiteral("monitorpatchset")},
        {WorkflowStep_DisplayMeasurement, QStringLiteral("DisplayMeasurement")},
        {WorkflowStep_IccDisplayProfile, QStringLiteral("IccDisplayProfile")},
        {WorkflowStep_ProjectorProfileOptions, QStringLiteral("DisplayProfileOptions")},
        {WorkflowStep_ProjectorProfileSettings, QStringLiteral("DisplayProfileSettings")},
        {WorkflowStep_ProjectorMeasurement, QStringLiteral("DisplayMeasurement")},
        {WorkflowStep_IccProjectorProfile, QStringLiteral("IccDisplayProfile")},
        {WorkflowStep_DisplayQAReference, QStringLiteral("DisplayQAReference")},
        {WorkflowStep_DisplayQAMeasurement, QStringLiteral("DisplayQAMeasurement")},
        {WorkflowStep_Trending, QStringLiteral("trending")},
        {WorkflowStep_DisplayUniformity, QStringLiteral("DisplayUniformity")},
        {WorkflowStep_DisplayUniformityMeasurement, QStringLiteral("DisplayUniformityMeasurement")},
        {WorkflowStep_DisplayUniformityResults, QStringLiteral("DisplayUniformityResults")},
        {WorkflowStep_ProjectorQAReference, QStringLiteral("DisplayQAReference")},
        {WorkflowStep_ProjectorQAMeasurement, QStringLiteral("DisplayQAMeasurement")},
        {WorkflowStep_DataSetA, QStringLiteral("DataSetA")},
        {WorkflowStep_DataSetB, QStringLiteral("DataSetB")},
        {WorkflowStep_Comparison, QStringLiteral("Comparison")},
        {WorkflowStep_DeviceLinkProfile, QStringLiteral("DeviceLinkProfile")},
        {WorkflowStep_DeviceLinkProfileSettings, QStringLiteral("DeviceLinkProfileSettings")},
        {WorkflowStep_SelectDestinationProfile, QStringLiteral("SelectDestinationProfile")},
        {WorkflowStep_SelectSourceProfile, QStringLiteral("SelectSourceProfile")},
        {WorkflowStep_DisplayProfileLink, QStringLiteral("DisplayProfileLink")},
        {WorkflowStep_RgbPrinterProfileLink, QStringLiteral("RgbPrinterProfileLink")},
        {WorkflowStep_CmykPrinterProfileLink, QStringLiteral("CmykPrinterProfileLink")},
        {WorkflowStep_ScannerLoadTarget, QStringLiteral("scannerloadtargetform")},
        {WorkflowStep_ScannerReference, QStringLiteral("scannerreferenceform")},
        {WorkflowStep_ScannerTarget, QStringLiteral("ScannerTarget")},
        {WorkflowStep_IccScannerProfile, QStringLiteral("IccScannerProfile")},
        {WorkflowStep_DefineChart, QStringLiteral("DefineChart")},
    };
}

// QMap::key() walks in ascending order of the values.
eWorkflowType WorkflowEnums::workflowType(const QString& name) {
    // The stored "Unknown" and a name that is not in the map give the same result, so a caller
    // cannot tell them apart. A named type comes back unchanged: 10 is written as "DisplayQA", and
    // "DisplayQA" gives 10.
    return workflowTypeString.key(name, WorkflowType_Unknown);
}

// Six names are shared by a display step and a projector step, and the display step wins because
// its number is lower. "DisplayMeasurement" belongs to 19 and 24 and gives 19;
// "DisplayQAReference" belongs to 26 and 34 and gives 26. Whoever needs the projector step must
// work it out from the workflow type.
eWorkflowStep WorkflowEnums::workflowStep(const QString& name) {
    return workflowStepString.key(name, WorkflowStep_Unknown);
}
