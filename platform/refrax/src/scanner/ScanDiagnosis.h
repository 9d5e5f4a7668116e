#pragma once

#include "scanner/ScannerModel.h"

// What tells a bad scan, a bad crop or a wrong reference. -1: not known.
struct ScanDiagnosis {
    double highlightClipPercent = -1, shadowClipPercent = -1; // of the neutral patches
    double neutralRampBumps = -1;
    double initialDeltaE = -1, maximumInitialDeltaE = -1; // of curves and matrix alone
    double averageGamma = -1;
    bool isOverexposed = false;

    void judgeExposure(std::span<const ScannedPatch> patches); // also of a scan that no model can be made of
    void judgeFit(std::span<const ScannedPatch> patches, const ScannerModel& model);
};
