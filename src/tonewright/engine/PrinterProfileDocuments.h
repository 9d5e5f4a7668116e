#pragma once

#include "vocabulary/Provided.h"

#include <refrax/types.h>

class LightingInfo;
class OBCInfo;
class ProfileSettingsInfo;
class QString;
class TestChartInfo;

// The CxF3 documents that build printer profiles stand in a room above this one. Where nobody provides them, no profile
// can be built, and the status says so. The answer is true also for a build that the user stopped (status 53). What a
// function throws counts as a failed build.
class PrinterProfileDocuments {
public:
    virtual bool saveProfile(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings,
                             const LightingInfo& lighting, _YKProgressControlHandle* progress, RFStatus* status) = 0;

protected:
    ~PrinterProfileDocuments() = default;
};

// The same with the correction for optical brighteners.
class OBCProfileDocuments {
public:
    virtual bool saveOBCProfile(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings,
                                const LightingInfo& lighting, const OBCInfo& obc, _YKProgressControlHandle* progress,
                                RFStatus* status) = 0;

protected:
    ~OBCProfileDocuments() = default;
};
