/*
 * Turns a scan's patches into figures that explain a poor result. judgeExposure works from the
 * patches alone, while judgeFit needs a finished model and measures how far its curves and matrix
 * miss the references.
 */
#include "scanner/ScanDiagnosis.h"

#include <algorithm>

namespace {

double level(const ScannedPatch& patch) {
    return (patch.rgb[0] + patch.rgb[1] + patch.rgb[2]) / 3;
}

// From white down, without greys so close to the one before that noise could change their order.
std::vector<ScannedPatch> rampOf(const std::vector<ScannedPatch>& neutrals) {
    constexpr double smallestStep = 2;
    std::vector<ScannedPatch> ramp;
    // Read backwards because neutralsOf sorts from dark to light. The step is measured from the
    // last grey kept: of L* 95, 94 and 92.5, the 94 is dropped and 92.5 stays.
    for (auto grey = neutrals.rbegin(); grey != neutrals.rend(); ++grey)
        if (ramp.empty() || ramp.back().lab[0] - grey->lab[0] >= smallestStep)
            ramp.push_back(*grey);
    return ramp;
}

} // namespace

void ScanDiagnosis::judgeExposure(std::span<const ScannedPatch> patches) {
    const std::vector<ScannedPatch> neutrals = neutralsOf(patches);
    if (neutrals.empty())
        return;
    const double percentEach = 100 / double(neutrals.size());
    highlightClipPercent = percentEach * double(std::ranges::count_if(neutrals, &ScannedPatch::isBlownOut));
    shadowClipPercent = percentEach * double(std::ranges::count_if(neutrals, &ScannedPatch::isBlocked));

    const std::vector<ScannedPatch> ramp = rampOf(neutrals);
    neutralRampBumps = 0;
    // A bump is a darker reference that scanned more than half a level lighter than the one
    // before.
    for (std::size_t step = 1; step < ramp.size(); ++step)
        neutralRampBumps += level(ramp[step]) > level(ramp[step - 1]) + 0.5;

    int light = 0, atTheTop = 0;
    for (const ScannedPatch& patch : patches) {
        light += patch.lab[0] > 50;
        atTheTop += patch.lab[0] > 50 && std::ranges::max(patch.rgb) >= 254;
    }
    // Neighbours in the ramp differ by at least 2 in L*, so nearly equal readings mean the scanner
    // no longer tells them apart.
    const bool whitesMerge = ramp.size() > 1 && std::abs(level(ramp[0]) - level(ramp[1])) < 0.5;
    // With 50 light patches, two at the top are enough: 2 > 1.
    isOverexposed = atTheTop > 0.02 * light || whitesMerge;
}

void ScanDiagnosis::judgeFit(std::span<const ScannedPatch> patches, const ScannerModel& model) {
    double sum = 0;
    int count = 0;
    for (const ScannedPatch& patch : patches) {
        if (patch.isClipped())
            continue;
        const double difference = deltaE76(patch.lab, model.plainLab(model.linear(patch.rgb)));
        maximumInitialDeltaE = std::max(maximumInitialDeltaE, difference);
        sum += difference;
        ++count;
    }
    // For the patches the model was built from, count can't be zero: its constructor refuses fewer
    // than twelve unclipped ones.
    initialDeltaE = sum / count;
    averageGamma = (model.gammas()[0] + model.gammas()[1] + model.gammas()[2]) / 3;
}
