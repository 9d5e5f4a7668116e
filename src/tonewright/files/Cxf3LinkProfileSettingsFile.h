#pragma once

#include "files/Cxf3PatchSetFile.h"

// The settings of a device link, and with them the workflow's own data where it is the workflow that is kept. Nothing
// but attributes; the workflow turns itself into them and back.
class Cxf3LinkProfileSettingsFile : public Cxf3PatchSetFile1_1 {
public:
    using Cxf3PatchSetFile1_1::Cxf3PatchSetFile1_1;

    static std::unique_ptr<Cxf3LinkProfileSettingsFile> factory(const QString& path);

    // With the attributes given, if any. Writing the file is the caller's.
    template<class LinkWorkflow>
    bool saveProfileSettings(const LinkWorkflow& workflow, bool withWorkflowData, AttributeMap attributes = {}) {
        if (withWorkflowData)
            workflow.getWorkFlowDataAttributeMap(attributes);
        workflow.getAttributeMap(attributes);
        return saveSettings(attributes);
    }

    // After false the workflow is as it was.
    template<class LinkWorkflow>
    bool loadProfileSettings(LinkWorkflow& workflow, bool withWorkflowData) {
        AttributeMap attributes;
        if (!loadSettings(attributes))
            return false;
        workflow.updateFromAttributeMap(attributes);
        if (withWorkflowData)
            workflow.updateWorkFlowDataFromAttributeMap(attributes);
        return true;
    }

private:
    bool saveSettings(const AttributeMap& attributes);
    bool loadSettings(AttributeMap& attributes);
};
