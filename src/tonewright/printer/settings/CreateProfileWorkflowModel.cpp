/*
 * Opens a dropped file by trying it as a control wedge measurement first and as a profile document
 * second, and saves either kind. Loading writes into the shared records and into the caller's
 * quality info and attributes.
 */
#include "printer/settings/CreateProfileWorkflowModel.h"

#include "files/Cxf3ControlWedgeMeasurementFile.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "workflow/WorkflowModel.h"

bool CreateProfileWorkflowModel::workflowDropped(const QString& path, PrinterQAInfo& quality,
                                                 AttributeMap& attributes) {
    const auto wedge = Cxf3ControlWedgeMeasurementFile1_1::readFactory(path);
    // A wedge file that doesn't load falls through to the second attempt. One that does starts a
    // new profile in the records and emits neither signal.
    if (wedge && wedge->loadWorkflow(quality, _records.chart, attributes)) {
        _records.beginProfile();
        return true;
    }
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3OBCProfileFile::readFactory(path, release);
    if (!document || !document->loadWorkflow(_records, attributes, quality))
        return false;
    // Files of the time when nobody noted it may hold anybody's.
    if (AttributeText::toFlag(attributes.value(TestChartInfo::PATCHES_GENERATED)))
        _records.chart.setPatchesBrought(false);
    emit sgUpdateIndependentTitleString(document->getTitle());
    emit sgUpdateView();
    return true;
}

bool CreateProfileWorkflowModel::saveWorkflow(const QString& path, const AttributeMap& attributes) {
    // The caller's attributes stay untouched. The two entries set on the copy replace any of the
    // same name, and the second holds the opposite of arePatchesBrought, as workflowDropped
    // expects it.
    AttributeMap all = attributes;
    all[WorkflowModel::PROFILE_FILE_NAME] = _records.settings.profileFileName;
    all[TestChartInfo::PATCHES_GENERATED] = AttributeText::flag(!_records.chart.arePatchesBrought());
    return Cxf3OBCProfileFile::factory(path, CxfRelease_1_1)->saveWorkflow(_records, all);
}

bool CreateProfileWorkflowModel::savePrinterQAWorkflow(const QString& path, PrinterQAInfo& quality,
                                                       const AttributeMap& attributes) {
    return Cxf3ControlWedgeMeasurementFile1_1::factory(path)->saveWorkflow(quality, _records.chart, attributes);
}

#include "moc_CreateProfileWorkflowModel.cpp"
