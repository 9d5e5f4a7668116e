#pragma once

#include "engine/ProgressChannel.h"
#include "link/Cxf3LinkProfileFile.h"
#include "link/LinkProfileModel.h"
#include "workflow/WorkFlow.h"

#include <functional>

class GamutDescription;

// The pages outlive the workflows that they show.
class LinkWorkflowPages {
public:
    virtual void setWorkflow(LinkProfileWorkflow* workflow) = 0; // null before the former one goes

protected:
    ~LinkWorkflowPages() = default;
};

// Makes a profile that leads from one printing condition straight to another. Holds the two profiles and the settings
// for its pages. A new workflow begins with the settings of the last one, but without its profiles.
class LinkProfileWorkflow : public WorkFlow {
    Q_OBJECT

public:
    explicit LinkProfileWorkflow(eWorkflowType type);
    ~LinkProfileWorkflow() override; // stops a build and waits for it

    LinkProfileInfo& info() { return _info; }
    LinkProfileModel& linkProfileModel() { return *_model; }

    // --- The two profiles
    static bool isPrinterProfile(const QString& path);
    // Tells the user what is wrong with a printer's profile; refuses others silently. After false nothing has changed.
    bool loadProfile(eLinkInput input, const QString& path);
    static bool canLoad(const QString& path); // asked where a second profile depends on it
    // Goes on with profiles that have got another name, and takes anew what was made anew: false, since no link is of
    // these.
    bool followProfiles();
    const QString& profileName(eLinkInput input) const { return _info.inputs[input].profile.path(); }
    bool hasProfile(eLinkInput input) const; // and its file is still there
    bool areProfilesOthers = false;          // than those that the link in the workflow's file was made of
    TestChartInfo& testChartInfo(eLinkInput input) { return _profiles[input].chart; }
    static eMConditionChoice mconditionChoice(eLinkInput input) { return eMConditionChoice(input); }
    void chooseMeasurementCondition(eLinkInput input, eIlluminationMode mode); // in place of the one recorded

    // --- The link types that they offer, and the one in force: the record's, or else the first
    QMap<eLinkBlackGenerationType, QString> linkTypes() const;
    eLinkBlackGenerationType shownLinkType() const;

    // --- Files. After false the workflow's settings are as they were.
    bool saveSettings(const QString& path) const { return save(path, false, {}); }
    bool loadSettings(const QString& path);
    bool saveWorkflow(const QString& path, AttributeMap attributes) override { return save(path, true, attributes); }
    bool loadWorkflow(const QString& path, AttributeMap& attributes) override;

    // --- Building. The function is for the thread, and true also when the user stopped it.
    std::function<bool(RFStatus& status)> prepareBuild(const QString& path);
    int progress() const { return _progress.progress(0); } // percent; -1 when no build runs
    void cancelProfile() { _progress.stop(); }

    void setActiveWorkflowStep(eWorkflowStep step) override { _info.workflowStep = step; }
    void setMeasurementCondition(eMConditionChoice set, eIlluminationMode mode) override;

    // By eLinkInput. The selection pages fill them, and both show both; what is left goes with the workflow.
    std::array<std::unique_ptr<GamutDescription>, 2> gamuts;
    std::array<bool, 2> showsGamut{true, true};

signals:
    void sgUpdateView();
    void sgClearLinkProfileResults();

protected:
    void initPrivate() override;
    void init() override;
    void destroy() override;

private:
    struct Content;

    static QString read(const QString& path, eIlluminationMode knownCondition, Content& content);
    bool takeProfile(eLinkInput input, const QString& path, eIlluminationMode condition);
    bool save(const QString& path, bool withWorkflowData, const AttributeMap& more) const;
    bool areProfilesThere();

    LinkProfileInfo _info;
    std::array<LinkedProfile, 2> _profiles;
    ProgressChannel _progress;
    const std::unique_ptr<LinkProfileModel> _model; // its thread uses the progress, so it goes first
};
