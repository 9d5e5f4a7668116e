#include "printer/settings/CreateProfileWorkflowModel.h"

#include "engine/CxfWrapper.h"
#include "foundation/FileUtility.h"
#include "records/ProfileSettingsInfo.h"
#include "workflow/WorkflowModel.h"

bool CreateProfileWorkflowModel::workflowDropped(const QString& path, PrinterQAInfo& quality,
                                                 AttributeMap& attributes) {
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3OBCProfileFile::readFactory(path, release);
    if (!document || !document->loadWorkflow(_records, attributes, quality))
        return false;
    emit sgUpdateIndependentTitleString(document->getTitle());
    emit sgUpdateView();
    return true;
}

bool CreateProfileWorkflowModel::saveWorkflow(const QString& path, const AttributeMap& attributes) {
    AttributeMap all = attributes;
    all[WorkflowModel::PROFILE_FILE_NAME] = _records.settings.profileFileName;
    return Cxf3OBCProfileFile::factory(path, CxfRelease_1_1)->saveWorkflow(_records, all);
}

// As a document of release 1.0, which is read above.
bool CreateProfileWorkflowModel::savePrinterQAWorkflow(const QString& path, PrinterQAInfo& quality,
                                                       const AttributeMap& attributes) {
    const QString text = CxfWrapper::serializePrinterQAWorkflowToCxf(quality, attributes);
    return !text.isEmpty() && FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced;
}

#include "moc_CreateProfileWorkflowModel.cpp"
