#pragma once

#include "files/Cxf3MeasurementFile.h"
#include "link/LinkProfileInfo.h"
#include "records/TestChartInfo.h"

// What was read from one of the two profiles of a link.
struct LinkedProfile {
    TestChartInfo chart; // its selected condition is the one that is linked
    bool isCorvaneProfile = false;
    QString cxfText;        // of such a profile: the settings that it was made with
    double contrast = 50.0; // neutral, unless those settings say otherwise
    double saturation = 50.0;
};

// Turns the settings of a link and the charts of its profiles into the colour engine's parameters, and builds it. It
// has copies of all that, so the pages may go on while another thread builds.
class Cxf3LinkProfileFile : public Cxf3MeasurementFile1_1 {
public:
    Cxf3LinkProfileFile(const LinkProfileInfo& info, const std::array<LinkedProfile, 2>& profiles);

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
