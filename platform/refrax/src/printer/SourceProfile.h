#pragma once

#include "documents/Document.h"
#include "printer/ForwardModel.h"
#include "profile/IccProfile.h"

#include <memory>

struct _YKCxf3ProcessFileParams;

// A printer profile that is to be improved: what it was made from, and how. Profiles of other makers have their tables
// for a chart.
class SourceProfile {
public:
    // The roles say which of the document's measurements count; null for the only ones.
    SourceProfile(const std::string& path, const _YKCxf3ProcessFileParams* roles);

    Colours targets, measured;
    Ref<_YKProfileParams> params;

    // The source's document together with new patches, so that the better profile can be improved again. Patches that
    // it has already are replaced, unless the new reading counts for nothing. Readings under a light that it doesn't
    // have can't join its own: they stay outside. Empty where the source has none.
    std::string documentWith(const Colours& newTargets, const Colours& newMeasured, std::span<const ChartPatch> read,
                             const _YKProfileOBCParams* brightener);

private:
    void readChart(const _YKCxf3ProcessFileParams* roles);
    void sampleTables(const std::string& path);

    const Ref<_YKProfile> profile;
    std::unique_ptr<Document> document; // null in profiles of other makers
    std::string measuredGroup, ultravioletGroup, uncorrectedGroup;
    bool isUnderOtherLight = false; // than the new patches
};
