#pragma once

#include "link/LinkProfileWorkflow.h"
#include "shell/PageGroup.h"

class LinkProfileSettingsView;
class LinkProfileView;
class SelectProfilesView;

// The four pages that make a device link. Their data are the workflow's, which they are handed for as long as it is at
// work.
class LinkPages : public PageGroup, public LinkWorkflowPages {
public:
    explicit LinkPages(const WindowParts& parts);
    ~LinkPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;
    bool isBuilding() const override;

    void setWorkflow(LinkProfileWorkflow* workflow) override;
    SelectProfilesView* getSelectProfilesView(eLinkInput input) const;

private:
    LinkProfileWorkflow* _workflow = nullptr;
    LinkProfileModel _idleModel; // while there is none
    const std::unique_ptr<SelectProfilesView> _sourceView;
    const std::unique_ptr<SelectProfilesView> _destinationView;
    const std::unique_ptr<LinkProfileSettingsView> _settingsView;
    const std::unique_ptr<LinkProfileView> _linkView;
    const Provision<LinkWorkflowPages> _provision{*this};
    const Provision<LinkProfilePage> _profilePage;
};
