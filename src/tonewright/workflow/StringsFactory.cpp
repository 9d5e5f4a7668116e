/*
 * Holds the shared texts of the interface in one object. tr() translates at the moment it is
 * called, so the fields keep the language in which initStrings() last ran; after a change of
 * language it has to run again.
 */
#include "workflow/StringsFactory.h"

StringsFactory* StringsFactory::_instance = nullptr;

StringsFactory* StringsFactory::getInstance() {
    // Made at the first call; later calls return the same object until it is deleted.
    if (!_instance)
        _instance = new StringsFactory;
    return _instance;
}

StringsFactory::~StringsFactory() {
    // Without this, getInstance() would go on returning the deleted object instead of making a new
    // one.
    _instance = nullptr;
}

void StringsFactory::initStrings() {
    patchSetsString = tr("Patch Sets");
    testChartsString = tr("Test Charts");
    measurementDataString = tr("Measurement Data");
    measureChartString = tr("Measure Chart");
    measureReferenceString = tr("Measure Reference");
    iccProfilesString = tr("ICC Profiles");
    displayProfilesString = tr("Display Profiles");
    rgbPrinterProfilesString = tr("RGB Printer Profiles");
    cmykPrinterProfilesString = tr("CMYK Printer Profiles");
    fiveColorPrinterProfilesString = tr("5 Color Printer Profiles");
    sixColorPrinterProfilesString = tr("6 Color Printer Profiles");
    sevenColorPrinterProfilesString = tr("7 Color Printer Profiles");
    eightColorPrinterProfilesString = tr("8 Color Printer Profiles");
    linkProfileSettingsString = tr("Profile Settings");
    deviceLinkProfilesString = tr("Device Link Profiles");
    savedWorkflowsString = tr("Saved Workflows");
    displaySettingsString = tr("Display Settings");
    // The same source text in the same context as for links and projectors, so one translation
    // serves all three.
    displayProfileSettingsString = tr("Profile Settings");
    displayPatchSetsString = tr("Patch Sets");
    displayMeasurementsString = tr("Measurements");
    referencePatchSetsString = tr("Reference Patch Sets");
    uniformityMeasurementsString = tr("Uniformity Measurements");
    controlWedgeString = tr("Control Wedge");
    wedgeLayoutString = tr("Wedge Layout");
    projectorSettingsString = tr("Projector Settings");
    projectorProfileSettingsString = tr("Profile Settings");
    projectorMeasurementsString = tr("Measurements");
    // Not passed to tr(), so it reads the same in every language.
    measurementConditionString = QStringLiteral("45 : 0");
    // The %1 stays in the stored text until the file's name is put in, so translations must keep
    // it.
    dragToLoadDataHint =
        tr("Drag the file %1 to the desired workflow button below or double click on it to load the data ");
    dragToLoadWorkflowHint =
        tr("Drag the file %1 to any workflow button below or double click on it to load the workflow ");
    clickToLoadWorkflowHint = tr("Click on the file %1 to load the workflow data");
    noneString = tr("None");
}
