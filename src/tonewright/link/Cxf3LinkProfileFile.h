#pragma once

#include "files/Cxf3MeasurementFile.h"
#include "link/LinkProfileInfo.h"
#include "records/TestChartInfo.h"

class LightingInfo;
class ProfileSettingsInfo;

// What was read from one of the two profiles of a link.
struct LinkedProfile {
    TestChartInfo chart; // its selected condition is the one that is linked
    bool isCorvaneProfile = false;
    QString cxfText;        // of such a profile: the settings that it was made with
    double contrast = 50.0; // neutral, unless those settings say otherwise
    double saturation = 50.0;
};

// The document of a device link. This class is for release 1.0, which builds nothing.
class Cxf3LinkProfileFile : public Cxf3MeasurementFile1_1 {
public:
    using Cxf3MeasurementFile1_1::Cxf3MeasurementFile1_1;

    // Null for a release that isn't ours.
    static std::unique_ptr<Cxf3LinkProfileFile> factory(const QString& path, eCxfReleasedVersion release);

    // The profile of a printer, as every document of this family can build it.
    virtual bool saveProfile(TestChartInfo& chart, const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                             _YKProgressControlHandle* progress);
};

// Turns the settings of a link and the charts of its profiles into the colour engine's parameters, and builds it. It
// has copies of all that, so the pages may go on while another thread builds.
class Cxf3LinkProfileFile1_1 : public Cxf3LinkProfileFile {
public:
    explicit Cxf3LinkProfileFile1_1(const LinkProfileInfo& info = {},
                                    const std::array<LinkedProfile, 2>& profiles = {});

    bool saveProfile(TestChartInfo& chart, const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                     _YKProgressControlHandle* progress) override;

    // True also when the user stopped the build, which the status tells. Only a finished link leaves a file.
    bool buildLinkProfile(const QString& path, RFStatus& status, _YKProgressControlHandle* progress);

private:
    // These throw when the engine refuses something.
    EngineHandle<_YKProfileParams> linkParams() const;
    void setPreservedColors(_YKProfileParams* params) const;
    void setBlackGeneration(_YKProfileParams* params) const;
    void setPatches(_YKProfileParams* params, eLinkInput input);
    EngineMap metadata() const;

    const LinkProfileInfo _info;
    std::array<LinkedProfile, 2> _profiles;
};
