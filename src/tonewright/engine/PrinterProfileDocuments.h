#pragma once

#include <refrax/types.h>

#include <functional>

class LightingInfo;
class OBCInfo;
class ProfileSettingsInfo;
class QString;
class TestChartInfo;

// The CxF3 documents that build printer profiles stand in a room above this one. They put the functions that build
// here; as long as there is none, no profile can be built, and the status says so. The answer is true also for a build
// that the user stopped (status 53). What a function throws counts as a failed build.
struct PrinterProfileDocuments {
    using SaveProfile =
        std::function<bool(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings,
                           const LightingInfo& lighting, _YKProgressControlHandle* progress, RFStatus* status)>;
    using SaveOBCProfile = std::function<bool(
        const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings, const LightingInfo& lighting,
        const OBCInfo& obc, _YKProgressControlHandle* progress, RFStatus* status)>;

    static SaveProfile saveProfile;
    static SaveOBCProfile saveOBCProfile;
};
