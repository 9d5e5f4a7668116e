// Input profiles from scanned targets: the engine's front.

#include "core/Colour.h"
#include "core/Guard.h"
#include "core/Text.h"
#include "printer/Parallel.h"
#include "profile/IccProfile.h"
#include "profile/ProfileWriter.h"
#include "scanner/ScanDiagnosis.h"
#include "system/Files.h"

#include <refrax/scanner.h>

#include <algorithm>
#include <filesystem>
#include <map>

// Carries the settings into a build and its findings out. The diagnosis starts afresh with each
// build and fills up as that proceeds, so after a failure the figures not reached still read -1.
// Two builds at once need two of these.
struct _YKProfileInputParams : Handle<_YKProfileInputParams> {
    int version = 2;
    ScanDiagnosis diagnosis; // of the last build
};

// How well the finished profile gives the target back. In gamut is what the scanner didn't clip.
struct _YKInputProfile : Handle<_YKInputProfile> {
    double deltaE = 0, deltaECmc = 0, deltaEInGamut = 0, deltaECmcInGamut = 0;
    // Numbers of patches, not clipped and clipped; together they make up the patches read.
    int inside = 0, outside = 0;
};

namespace {

constexpr int mostPatches = 2000; // the fit takes the cube of their number
constexpr int gridPoints = 33, curvePoints = 4096;

// Pairs reference and scan by index. Arguments of the wrong shape, null entries and wrong colour
// spaces are refused before any values are looked at.
std::vector<ScannedPatch> pairsOf(_YKColor* const* lab, _YKColor* const* rgb, int labCount, int rgbCount) {
    require(lab && rgb && labCount == rgbCount && labCount > 0 && labCount <= mostPatches);
    std::vector<ScannedPatch> patches;
    for (int i = 0; i < labCount; ++i) {
        require(lab[i] && rgb[i] && lab[i]->space == YK_LAB && rgb[i]->space == YK_RGB);
        const ScannedPatch patch{rgb[i]->triple(), lab[i]->triple()};
        // The extra 0.001 forgives rounding in scans averaged to 255. NaN fails both comparisons,
        // so it is refused here and doesn't reach the fit. Bad values get a status of their own,
        // apart from bad arguments.
        require(std::ranges::all_of(patch.rgb, [](double value) { return value >= 0 && value <= 255.001; }) &&
                    std::ranges::all_of(patch.lab, [](double value) { return std::abs(value) < 200; }),
                YK_TARGET_DATA_INVALID);
        patches.push_back(patch);
    }
    return patches;
}

// The input curves space the nodes evenly in lightness, whatever the scanner's gamma.
ProfileTable tableOf(const ScannerModel& model) {
    ProfileTable table(YK_RGB, YK_LAB, gridPoints);
    for (const double gamma : model.gammas()) {
        std::vector<double> samples(curvePoints);
        // Device value to linear light to L* / 100. With a gamma of 2.2, halfway up gives 0.5^2.2
        // = 0.218 of the light, L* 53.8 and so a sample of 0.538.
        for (int i = 0; i < curvePoints; ++i)
            samples[i] = (116 * cie::root(std::pow(i / (curvePoints - 1.0), gamma)) - 16) / 100;
        table.inputCurves.push_back(ToneCurve::sampled(std::move(samples)));
    }
    // Nodes can be worked out in any order: each writes its own entry of the table, and the model
    // is only read.
    inParallel(table.size(), [&](std::size_t node) {
        Triple light;
        table.colourAt(node, light.data());
        // Undoes the curve: a node's coordinate is lightness on a scale of 255. The 0.538 from
        // above stands at 137.1, which gives 137.1 / 2.55 = 53.8 and light 0.218 again. That is
        // already what model.linear returns, so it goes to model.lab directly; another power would
        // apply the gamma twice.
        for (double& channel : light)
            channel = cie::cube((channel / 2.55 + 16) / 116);
        const Triple lab = model.lab(light);
        // Corners of the RGB cube lie beyond what a target shows, and there the model may leave
        // the range the table can store.
        table[node][0] = float(std::clamp(lab[0], 0.0, 100.0));
        table[node][1] = float(std::clamp(lab[1], -128.0, 127.0));
        table[node][2] = float(std::clamp(lab[2], -128.0, 127.0));
    });
    return table;
}

// Its white is the perfect diffuser, not the target's: originals on whiter paper keep their highlights.
std::string profileOf(const ScannerModel& model, int version, const std::string& path) {
    ProfileWriter writer(ProfileClass::Scanner, YK_RGB, YK_LAB, version);
    // The profile is described by its file name without folders and extension: out/studio.icc
    // becomes studio.
    writer.setDescription(std::filesystem::path(path).stem().string());
    writer.setCopyright("Free to use and copy");
    _YKNameValueMap mark; // by which the application knows its own; these builds take no metadata from it
    mark.set("CreatorApp", "Chromaforge");
    writer.setMetadata(mark);
    writer.setWhitePoint(whiteD50);
    const ProfileTable table = tableOf(model);
    // One table serves the three intents. The absolute one follows from the relative and the white
    // point, and with D50 as white the two agree.
    for (const int intent : {YK_INTENT_PERCEPTUAL, YK_INTENT_RELATIVE, YK_INTENT_SATURATION})
        writer.setDeviceToColour(intent, table);
    return writer.bytes();
}

// By the profile as it is written, not by the model.
Ref<_YKInputProfile> statisticsOf(const std::string& bytes, std::span<const ScannedPatch> patches) {
    // Both profiles are temporaries, gone after this statement; Little CMS doesn't need them once
    // the transform exists.
    const LcmsTransform transform(cmsCreateTransform(_YKProfile::fromBytes(bytes)->handle.get(), TYPE_RGB_DBL,
                                                     _YKProfile::lab()->handle.get(), TYPE_Lab_DBL,
                                                     INTENT_RELATIVE_COLORIMETRIC, 0));
    require(bool(transform), YK_FAILURE);

    auto result = Ref<_YKInputProfile>::adopt(new _YKInputProfile);
    result->outside = int(std::ranges::count_if(patches, &ScannedPatch::isClipped));
    result->inside = int(patches.size()) - result->outside;
    for (const ScannedPatch& patch : patches) {
        // TYPE_RGB_DBL expects fractions, while patches hold 0 to 255.
        const Triple rgb = 1 / 255.0 * patch.rgb;
        Triple lab;
        cmsDoTransform(transform.get(), rgb.data(), lab.data(), 1);
        const double plain = deltaE76(patch.lab, lab), cmc = deltaECmc(patch.lab, lab);
        // Adding each share already divided makes the running sum the mean.
        result->deltaE += plain / double(patches.size());
        result->deltaECmc += cmc / double(patches.size());
        if (!patch.isClipped()) {
            // inside can't be zero here, as this patch is one of those it counts. When every patch
            // is clipped, both in-gamut means stay 0.
            result->deltaEInGamut += plain / result->inside;
            result->deltaECmcInGamut += cmc / result->inside;
        }
    }
    return result;
}

// Runs a build from reading to writing. The patches come as a callable so that a failure while
// reading them is caught by the same guarded as the rest. The file is replaced last, so a build
// that fails earlier leaves an existing profile alone.
template<class Patches>
_YKInputProfile* build(Patches readPatches, _YKProfileInputParams* params, _YKUniString* path, RFStatus* status) {
    _YKInputProfile* const profile = guarded<_YKInputProfile*>(status, nullptr, [&] {
        require(params && path);
        params->diagnosis = {};
        const std::vector<ScannedPatch> patches = readPatches();
        // Comes before the model, whose constructor may refuse the patches: the exposure figures
        // then remain to explain why.
        params->diagnosis.judgeExposure(patches);
        const ScannerModel model(patches);
        params->diagnosis.judgeFit(patches, model);
        const std::string bytes = profileOf(model, params->version, path->utf8);
        Ref<_YKInputProfile> statistics = statisticsOf(bytes, patches);
        replaceFile(path->utf8, bytes);
        return statistics.detach();
    });
    // A warning, not a failure: the profile has been written and is still returned. It is answered
    // after guarded has finished with the status.
    if (profile && params->diagnosis.isOverexposed)
        answer(status, YK_SCAN_OVEREXPOSED);
    return profile;
}

// Without params the result is -1, the same number as for a figure that isn't known; the status
// tells the two apart.
double diagnosed(const _YKProfileInputParams* params, double ScanDiagnosis::* figure, RFStatus* status) {
    return params ? answer(status, YK_OK, params->diagnosis.*figure) : answer(status, YK_BAD_PARAMETER, -1.0);
}

// On failure value is left untouched.
bool statistic(const _YKInputProfile* profile, double _YKInputProfile::* figure, double* value, RFStatus* status) {
    if (!profile || !value)
        return answer(status, YK_BAD_PARAMETER, false);
    *value = profile->*figure;
    return answer(status, YK_OK, true);
}

} // namespace

// --- Building

_YKProfileInputParams* YKProfileInputParamsCreate(RFStatus* status) {
    return guarded<_YKProfileInputParams*>(status, nullptr, [] { return new _YKProfileInputParams; });
}

void YKProfileInputParamsRelease(_YKProfileInputParams* params) {
    releaseHandle(params);
}

void YKProfileInputParamsSetProfileVersion(_YKProfileInputParams* params, int version, RFStatus* status) {
    guarded(status, [&] {
        require(params && (version == 0 || version == 2 || version == 4));
        // 0 asks for the default and becomes 2; 2 and 4 stay as they are.
        params->version = std::max(version, 2);
    });
}

// All kinds of target are built alike: what matters of a patch is told by its reference.
_YKInputProfile* YKProfileScannerCreate(int, _YKColor* const* lab, _YKColor* const* rgb, int labCount, int rgbCount,
                                        _YKProfileInputParams* params, _YKUniString* path, RFStatus* status) {
    return build([&] { return pairsOf(lab, rgb, labCount, rgbCount); }, params, path, status);
}

// Takes the two lists in different orders and matches them by position. Positions come as pairs of
// numbers, so both arrays hold two entries for each patch.
_YKInputProfile* YKProfileScannerGenericCreate(_YKColor* const* lab, _YKColor* const* rgb, int labCount, int rgbCount,
                                               const int* labPositions, const int* rgbPositions,
                                               _YKProfileInputParams* params, _YKUniString* path, RFStatus* status) {
    const auto pairedByPlace = [&] {
        // lab is left to pairsOf, which checks it before use. So is a count of zero or less, for
        // which the loops here do nothing.
        require(rgb && labPositions && rgbPositions && labCount == rgbCount && labCount <= mostPatches);
        // A multimap, because several patches may share a place.
        std::multimap<std::pair<int, int>, _YKColor*> scanned;
        for (int i = 0; i < rgbCount; ++i)
            scanned.insert({{rgbPositions[2 * i], rgbPositions[2 * i + 1]}, rgb[i]});
        std::vector<_YKColor*> ordered;
        for (int i = 0; i < labCount; ++i) {
            // A match is taken out once used. Two scans at (3, 4) go to the first and second
            // reference there in the order they came, and a third reference finds nothing and is
            // refused. As the counts are equal, no scan is left over at the end.
            const auto [first, end] = scanned.equal_range({labPositions[2 * i], labPositions[2 * i + 1]});
            require(first != end, YK_TARGET_DATA_INVALID);
            ordered.push_back(scanned.extract(first).mapped());
        }
        return pairsOf(lab, ordered.data(), labCount, rgbCount);
    };
    return build(pairedByPlace, params, path, status);
}

void YKInputProfileRelease(_YKInputProfile* profile) {
    releaseHandle(profile);
}

// --- What the build found

double YKProfileInputParamsGetHighlightClipPercent(_YKProfileInputParams* params, RFStatus* status) {
    return diagnosed(params, &ScanDiagnosis::highlightClipPercent, status);
}

double YKProfileInputParamsGetShadowClipPercent(_YKProfileInputParams* params, RFStatus* status) {
    return diagnosed(params, &ScanDiagnosis::shadowClipPercent, status);
}

double YKProfileInputParamsGetNeutralRampBumps(_YKProfileInputParams* params, RFStatus* status) {
    return diagnosed(params, &ScanDiagnosis::neutralRampBumps, status);
}

double YKProfileInputParamsGetInitialDeltaE(_YKProfileInputParams* params, RFStatus* status) {
    return diagnosed(params, &ScanDiagnosis::initialDeltaE, status);
}

double YKProfileInputParamsGetMaximumInitialDeltaE(_YKProfileInputParams* params, RFStatus* status) {
    return diagnosed(params, &ScanDiagnosis::maximumInitialDeltaE, status);
}

double YKProfileInputParamsGetAverageGamma(_YKProfileInputParams* params, RFStatus* status) {
    return diagnosed(params, &ScanDiagnosis::averageGamma, status);
}

bool YKInputProfileGetAverageDeltaEAll(_YKInputProfile* profile, double* value, RFStatus* status) {
    return statistic(profile, &_YKInputProfile::deltaE, value, status);
}

bool YKInputProfileGetAverageDeltaECMC(_YKInputProfile* profile, double* value, RFStatus* status) {
    return statistic(profile, &_YKInputProfile::deltaECmc, value, status);
}

bool YKInputProfileGetAverageDeltaEInGamut(_YKInputProfile* profile, double* value, RFStatus* status) {
    return statistic(profile, &_YKInputProfile::deltaEInGamut, value, status);
}

bool YKInputProfileGetAverageDeltaECMCInGamut(_YKInputProfile* profile, double* value, RFStatus* status) {
    return statistic(profile, &_YKInputProfile::deltaECmcInGamut, value, status);
}

bool YKInputProfileGetPercentInAndOutGamut(_YKInputProfile* profile, double* inside, double* outside,
                                           RFStatus* status) {
    // Checked together before anything is written, so a failed call changes neither number.
    if (!profile || !inside || !outside)
        return answer(status, YK_BAD_PARAMETER, false);
    *inside = profile->inside;
    *outside = profile->outside;
    return answer(status, YK_OK, true);
}
