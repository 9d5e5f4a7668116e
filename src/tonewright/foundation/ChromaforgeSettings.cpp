/*
 * Keeps the application's settings in one object for the whole process and builds the keys for the
 * nodes of a tree. The first getInstance() makes the object; its constructor opens the settings of
 * this firm and product and fills in two defaults. getKey() joins texts for the active workflow
 * type, the given step and, for some types, the colour space. It reads the type and colour space
 * from ActiveWorkflow at each call, so the same step can give another key later.
 */
#include "foundation/ChromaforgeSettings.h"

#include "foundation/Customization.h"
#include "vocabulary/ActiveWorkflow.h"

namespace {

// The parts that the key of a tree node is made of. Their blanks belong to them.
const QMap<eWorkflowType, const char*>& workflowParts() {
    // A value stored under such a key is found again only while these texts stay the same, letter
    // for letter and blank for blank.
    static const QMap<eWorkflowType, const char*> parts{
        {WorkflowType_DisplayProfile, "Display "},        {WorkflowType_ProjectorProfile, "Projector "},
        {WorkflowType_PrinterProfilePro, "Pro "},         {WorkflowType_PrinterProfileOptimization, "Optimization "},
        {WorkflowType_PrinterProfileOBC, "OBC "},         {WorkflowType_PrinterProfileLinearization, "Linearization "},
        {WorkflowType_DisplayQA, "Display QA "},          {WorkflowType_DisplayUniformity, "Display Uniformity "},
        {WorkflowType_ProjectorQA, "Projector QA"},       {WorkflowType_PrinterQA, "Printer QA "},
        {WorkflowType_SwatchbayProof, "HoleySwatch "},    {WorkflowType_DataAnalysis, "DA "},
        {WorkflowType_DeviceLinkProfile, "DeviceLink "},  {WorkflowType_LightingTool, "Lighting "},
        {WorkflowType_PatchSetEditor, "PatchSetEditor "},
    };
    return parts;
}

const QMap<eWorkflowStep, const char*>& stepParts() {
    // Several steps share a text on purpose of the key: within one workflow type,
    // WorkflowStep_IccProfile and WorkflowStep_Swatchbay lead to the same node key.
    static const QMap<eWorkflowStep, const char*> parts{
        {WorkflowStep_Swatchbay, "ICC Profile "},
        {WorkflowStep_IccProfile, "ICC Profile "},
        {WorkflowStep_IccDisplayProfile, "ICC Profile "},
        {WorkflowStep_IccProjectorProfile, "ICC Profile "},
        {WorkflowStep_PatchSet, "Patchsets "},
        {WorkflowStep_DisplayPatchSet, "Patchsets "},
        {WorkflowStep_PatchSetEditor, "Patchsets "},
        {WorkflowStep_TestChart, "Testcharts "},
        {WorkflowStep_Measurement, "Measurements "},
        {WorkflowStep_DisplayMeasurement, "Measurements "},
        {WorkflowStep_ProjectorMeasurement, "Measurements "},
        {WorkflowStep_PrinterQAReference, "reference "},
        {WorkflowStep_Linearization, "results "},
        {WorkflowStep_OBC, "data "},
        {WorkflowStep_LightingParameters, "Lighting Settings "},
        {WorkflowStep_ProfileSettings, "Profile Settings "},
        {WorkflowStep_DisplayProfileSettings, "Profile Settings "},
        {WorkflowStep_ProjectorProfileSettings, "Profile Settings "},
        {WorkflowStep_QAReport, "report "},
        {WorkflowStep_DisplayProfileOptions, "Settings "},
        {WorkflowStep_ProjectorProfileOptions, "Settings "},
        {WorkflowStep_DisplayUniformityMeasurement, "Uniformity Measurements "},
        {WorkflowStep_WorkflowFiles, "Workflow "},
        {WorkflowStep_ProjectorWorkflowFiles, "Workflow "},
        {WorkflowStep_DeviceLinkProfile, "DeviceLink Profile "},
        {WorkflowStep_DeviceLinkProfileSettings, "DeviceLink Profile Settings "},
        {WorkflowStep_DisplayProfileLink, "DisplayLink "},
        {WorkflowStep_RgbPrinterProfileLink, "RgbPrinterLink "},
        {WorkflowStep_CmykPrinterProfileLink, "CmykPrinterLink "},
        {WorkflowStep_5ColorPrinterProfileLink, "5ColorPrinterLink "},
        {WorkflowStep_6ColorPrinterProfileLink, "6ColorPrinterLink "},
        {WorkflowStep_7ColorPrinterProfileLink, "7ColorPrinterLink "},
        {WorkflowStep_8ColorPrinterProfileLink, "8ColorPrinterLink "},
    };
    return parts;
}

// The types listed here have one key for all colour spaces. For the others, such as
// WorkflowType_PrinterProfilePro, each colour space has a key of its own.
const char* colorSpacePart(eWorkflowType type, TestChartColorSpace colorSpace) {
    switch (type) {
    case WorkflowType_DisplayProfile:
    case WorkflowType_ProjectorProfile:
    case WorkflowType_PrinterProfileLinearization:
    case WorkflowType_DisplayQA:
    case WorkflowType_ProjectorQA:
    case WorkflowType_PrinterQA:
    case WorkflowType_SwatchbayProof:
    case WorkflowType_DataAnalysis:
    case WorkflowType_DeviceLinkProfile:
    case WorkflowType_LightingTool:
        return "";
    // A new workflow type ends up here and gets the colour space in its key, unless it is added to
    // the list above.
    default:
        break;
    }
    // The order must follow the values of TestChartColorSpace, counted from 0, because the value
    // is the index.
    constexpr const char* names[] = {"RGB", "CMYK", "5COLOR", "6COLOR", "7COLOR", "8COLOR"};
    // A value below 0, or of 6 and more, gives an empty part instead of a read outside the array.
    return colorSpace >= 0 && colorSpace < int(std::size(names)) ? names[colorSpace] : "";
}

} // namespace

// Destroyed at the end of the process, so that the last changes reach the file.
ChromaforgeSettings* ChromaforgeSettings::getInstance() {
    // Made at the first call, and only once even when several threads call together. Callers get a
    // pointer to it but must not delete it.
    static ChromaforgeSettings instance;
    return &instance;
}

ChromaforgeSettings::ChromaforgeSettings()
    : QSettings(settingsFormat(), UserScope, Customization::instance()->firmName(),
                Customization::instance()->productName()) {
    initSettings();
}

void ChromaforgeSettings::initSettings() {
    // Runs at each start, but writes a fallback only where the key is missing, so a stored choice
    // is kept. The list holds Setting<int> alone; a setting of another type needs its own check.
    for (const Setting<int>& setting : {DEVICE_SELECTION_INDEX, SCANNER_TARGET_TYPE}) {
        if (!contains(setting.key))
            write(setting, setting.fallback);
    }
}

void ChromaforgeSettings::setCalibrationMatrixDownloaded(bool downloaded) {
    write(SETTINGS_KEY_CALIBRATION_MATRIX_DOWNLOADED, downloaded);
}

QString ChromaforgeSettings::getKey(eWorkflowStep step) const {
    const eWorkflowType type = ActiveWorkflow::type;
    // The QString in the middle is needed, since two plain char pointers can't be added.
    // WorkflowType_PrinterProfilePro with WorkflowStep_TestChart and colour space 0 gives "Pro
    // Testcharts RGB node". WorkflowType_DisplayProfile with WorkflowStep_IccProfile has no colour
    // part and gives "Display ICC Profile  node", where both blanks before "node" belong to the
    // key. A type or step that its table lacks adds nothing.
    return workflowParts().value(type, "") + QString(stepParts().value(step, "")) +
           colorSpacePart(type, ActiveWorkflow::colorSpace) + QStringLiteral(" node");
}

#include "moc_ChromaforgeSettings.cpp"
