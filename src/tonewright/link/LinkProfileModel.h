#pragma once

#include "profile/HotFolderProfilePage.h"

class LinkProfileWorkflow;

// Names, builds and keeps the link of a workflow. Without one it has no name and is never ready.
class LinkProfileModel : public HotFolderProfileModel {
    Q_OBJECT

public:
    explicit LinkProfileModel(LinkProfileWorkflow* workflow = nullptr)
        : _workflow(workflow) {}

    LinkProfileWorkflow* workflow() const { return _workflow; }

    void resetProfileName() override { setProfileName(tr("Default")); }
    void setProfileName(const QString& name) override;
    QString getProfileName() override; // fit for a file

    QString missingData() override;
    bool haveSourcesChanged() override;
    void createProfile(const QString& name) override;

    // A link has no chart of its own.
    int getNumberOfPatches() override { return 0; }
    bool getHasMeasuredColor() override { return false; }
    QList<YKCT::Patch> getTestChartPatches() override { return {}; }

private:
    LinkProfileWorkflow* const _workflow;
};
