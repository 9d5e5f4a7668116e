/*
 * Puts together the criteria by which proofs and displays are judged. forWedge() picks a standard
 * by the type of the control wedge, and forDisplays() takes its thresholds from the settings. Each
 * standard is a list of tolerances with a line, a kind, a threshold, a way of rounding and patch
 * filters. All of them pass through standard(), which appends lines that only inform, most of
 * these from shares(), and completes the descriptions.
 */
#include "analysis/QualityStandards.h"

#include "foundation/ChromaforgeSettings.h"
#include "records/ControlWedges.h"

#include <cmath>

using namespace PatchSubsets;

namespace {

// In place of a threshold: the line is measured but has no limit, and the report prints a dash for
// its tolerance.
constexpr std::nullopt_t Unjudged = std::nullopt;

// Every kind but AverageDeltaE gets the key of the maximum, so call it with these two kinds only.
// The keys name stored settings; with another spelling, the values that users have kept are no
// longer found.
const char* keyOfDisplayThreshold(eStandardTolerance kind) {
    return kind == AverageDeltaE ? "DisplayQAAverageDeltaEThreshold" : "DisplayQAMaxDeltaEThreshold";
}

// A whole one, as its slider shows it.
double displayThreshold(eStandardTolerance kind, double usual) {
    // The usual value counts only as long as nothing is stored. A stored 1.4 is applied as 1, and
    // 2.5 as 3.
    return std::round(ChromaforgeSettings::getInstance()->value(keyOfDisplayThreshold(kind), usual).toDouble());
}

PatchFilter paper() {
    return targetSet({{0, 0, 0, 0}});
}

// The four solids, black included. The lines for C, M and Y alone in japan1617() choose their
// patches by row lists instead.
PatchFilter primaries() {
    return targetSet({{100, 0, 0, 0}, {0, 100, 0, 0}, {0, 0, 100, 0}, {0, 0, 0, 100}});
}

// Descriptions have a placeholder for the delta sign, so that no translation brings the Greek letter in its place.
StandardCriteria standard(const QString& name, std::vector<Tolerance> judged, const std::vector<Tolerance>& others) {
    // The judged lines come first and keep their order. "Average %1E, all patches" becomes
    // "Average ∆E, all patches"; an empty description stays empty.
    judged.insert(judged.end(), others.begin(), others.end());
    for (Tolerance& tolerance : judged)
        tolerance.description.replace(QLatin1String("%1"), QStringLiteral("∆"));
    return {name, judged};
}

} // namespace

std::optional<StandardCriteria> QualityStandards::forWedge(ControlWedgeType wedge) {
    switch (wedge) {
    case ControlWedgeType_IDEAlliance2009:
    case ControlWedgeType_IDEAlliance2013Sondor:
    case ControlWedgeType_IDEAlliance2013Feedra:
    case ControlWedgeType_TC2011Feedra:
    case ControlWedgeType_IT8_7_4Feedra:
    case ControlWedgeType_P2P25XaFeedra:
        // Tighter than the limits for the wedges of the next group in all three values: 3 against
        // 4, 5 against 6, and 1.5 against 2.5.
        return iso126477(tr("IDE Alliance"), {.outerGamut = 3, .maximum = 5, .primariesHue = 1.5});
    case ControlWedgeType_UgraFograV3AED:
    case ControlWedgeType_UgraFograV3ED:
    case ControlWedgeType_UgraFograV3LFP:
        return iso126477(tr("ISO 12647-7"), {.outerGamut = 4, .maximum = 6, .primariesHue = 2.5});
    case ControlWedgeType_JapanColorStripSondor:
    case ControlWedgeType_JapanColorStripGantrel:
        return japan54();
    case ControlWedgeType_JapanColorProofGantrel:
    case ControlWedgeType_JapanColorProofFeedra:
        return japan1617(wedge);
    // A wedge type that is added to the enumeration lands here, without a standard, until it gets
    // a case of its own.
    default:
        return {};
    }
}

// clang-format off

// The lines that only inform, and mean the same in every standard that has them.
std::vector<Tolerance> QualityStandards::shares(const std::vector<eDataAnalysisLine>& lines) {
    const QString lowest = tr("Of the lowest 90%:"), highest = tr("Of the highest 10%:");
    // None of these has a threshold. The deviations have no description either, as the report
    // doesn't list them.
    std::vector<Tolerance> all{
        {AverageLowest90,  AverageDeltaELowest90,  lowest,  tr("Average %1E of the lowest 90%")},
        {AverageHighest10, AverageDeltaEHighest10, highest, tr("Average %1E of the highest 10%")},
        {SigmaLine1,       StdDevDeltaE,           tr("All patches:"), {}},
        {SigmaLowest90,    StdDevDeltaELowest90,   lowest,  {}},
        {SigmaHighest10,   StdDevDeltaEHighest10,  highest, {}},
        {MaximumLine2,     MaximumDeltaELowest90,  lowest,  tr("Maximum %1E of the lowest 90%")},
    };
    // An empty list keeps all six. A standard that uses one of these lines for something else has
    // to name those it wants: japan54() has its primaries on MaximumLine2, so it must not get the
    // one from here too.
    if (!lines.empty())
        std::erase_if(all, [&](const Tolerance& each) { return std::ranges::count(lines, each.line) == 0; });
    return all;
}

// A display whose gamma or white has drifted visibly is beyond an average of 1.
StandardCriteria QualityStandards::forDisplays() {
    constexpr auto asShown = Tolerance::AsShown;
    // The defaults of 1 and 50 hold until the user keeps other thresholds. They are read anew at
    // each call, so criteria made earlier don't follow a change.
    return standard(tr("Display Quality"), {
        {AverageLine1, AverageDeltaE, tr("All patches:"), tr("Average %1E, all patches"),
         displayThreshold(AverageDeltaE, 1), asShown},
        {MaximumLine1, MaximumDeltaE, tr("All patches:"), tr("Maximum %1E, all patches"),
         displayThreshold(MaximumDeltaE, 50), asShown},
    }, shares({}));
}

// Rounded before it is stored, and the same number is returned, so that a control can show what
// will be applied: 1.6 is kept and answered as 2.
double QualityStandards::keepDisplayThreshold(eStandardTolerance kind, double threshold) {
    ChromaforgeSettings::getInstance()->setValue(keyOfDisplayThreshold(kind), std::round(threshold));
    return std::round(threshold);
}

StandardCriteria QualityStandards::iso126477(const QString& name, const ProofLimits& limits) {
    // Color differences are compared as whole numbers, hue differences exactly.
    constexpr auto whole = Tolerance::ToWhole, exact = Tolerance::Exact;
    // Only the outer gamut, the overall maximum and the hue of the primaries depend on the caller;
    // the other limits are the same for both groups of wedges.
    return standard(name, {
        {AverageLine1, AverageDeltaE, tr("All patches:"), tr("Average %1E, all patches"), 3, whole},
        {AverageLine2, PaperDeltaE, tr("Paper:"), tr("%1E, Paper White"), 3, whole, {paper()}},
        {AverageLine3, MaximumDeltaEPrimaries, tr("Primaries (maximum):"), tr("Maximum %1E, Primaries"),
         5, whole, {primaries()}},
        {AverageLine4, AverageDeltaEOuterGamut, tr("Outer gamut:"), tr("Average %1E, Outer Gamut"),
         limits.outerGamut, whole, {outerGamut()}},
        {MaximumLine1, MaximumDeltaE, tr("All patches:"), tr("Maximum %1E, all patches"), limits.maximum, whole},
        {DeltaHLine1, AverageDeltaHGrays, tr("Colored grays:"), tr("Average %1H, colored gray patches"),
         1.5, exact, {coloredGrays()}},
        {DeltaHLine2, MaximumDeltaHPrimaries, tr("Primaries (maximum):"), tr("Maximum %1H, Primaries"),
         limits.primariesHue, exact, {primaries()}},
    }, shares({}));
}

StandardCriteria QualityStandards::japan54() {
    constexpr auto japan = Tolerance::LikeThreshold;
    // The paper is measured without a limit. Only three of the shared lines are asked for, since
    // MaximumLine2 is taken by the primaries.
    return standard(tr("Japan Color - 54"), {
        {AverageLine1, AverageDeltaE, tr("All patches:"), tr("Average %1E, All patches"), 3, japan},
        {AverageLine2, PaperDeltaE, tr("Paper:"), tr("Average %1E, Paper"), Unjudged, japan, {paper()}},
        {MaximumLine1, MaximumDeltaE, tr("All patches:"), tr("Maximum %1E, All patches"), 6, japan},
        {MaximumLine2, MaximumDeltaEPrimaries, tr("Primaries:"), tr("Maximum %1E, Primaries"), 5, japan, {primaries()}},
    }, shares({AverageLowest90, AverageHighest10, SigmaLine1}));
}

StandardCriteria QualityStandards::japan1617(ControlWedgeType wedge) {
    constexpr auto japan = Tolerance::LikeThreshold, exact = Tolerance::Exact;
    const auto rows = [wedge](eIgnoreRowList kind) { return ControlWedges::ignoreRowList(wedge, kind); };
    // The rows ignored everywhere are always joined with those of the given kind: with row 3 in
    // the common list and row 7 in that of the paper, both are left out. For IgnoreRowList_All the
    // union is just the common list.
    const auto without = [&](eIgnoreRowList kind) { return indexMask(rows(IgnoreRowList_All) + rows(kind)); };
    const PatchFilter iso = without(IgnoreRowList_NonIso);
    // Only the Feedra wedge has its paper list applied to the outer gamut. For the other this mask
    // takes out the common rows, which the mask before it already does, and so changes nothing.
    const PatchFilter outerPaper =
        without(wedge == ControlWedgeType_JapanColorProofFeedra ? IgnoreRowList_Paper : IgnoreRowList_All);
    // Fixed steps of the gray balance without black, instead of the rule in coloredGrays(). Inside
    // this method the name hides the function grays().
    const PatchFilter grays =
        targetSet({{8, 6, 6, 0}, {15, 11, 11, 0}, {23, 18, 17, 0}, {32, 25, 25, 0}, {60, 52, 52, 0}, {100, 100, 100, 0}});

    // Each line has a mask that leaves out at least the common rows. That is why nothing is taken
    // from shares(), whose lines have no filter; the deviation is written out here with its mask.
    StandardCriteria criteria = standard(tr("Japan Color - 1617+22"), {
        {AverageLine2, PaperDeltaE, tr("Paper:"), tr("Average %1E, Paper"),
         3, japan, {without(IgnoreRowList_Paper), paper()}},
        {AverageLine3, AverageDeltaEIso12642, tr("ISO12642-2:"), tr("Average %1E, ISO12642-2"),
         3, japan, {iso, iso12642()}},
        {AverageLine4, AverageDeltaEOuterGamut, tr("Outer gamut:"), tr("Average %1E, Outer Gamut"),
         4, japan, {iso, outerPaper, outerGamut()}},
        {SigmaLine1, StdDevDeltaE, tr("All patches:"), {},
         Unjudged, exact, {without(IgnoreRowList_All)}},
        {MaximumLine1, MaximumDeltaEPrimariesCMY, tr("Primaries (CMY):"), tr("Maximum %1E, Primaries (CMY)"),
         6, japan, {without(IgnoreRowList_Primary)}},
        {MaximumLine2, MaximumDeltaEIso12642, tr("ISO12642-2:"), tr("Maximum %1E, ISO12646-2"),
         6, japan, {iso, iso12642()}},
        {MaximumLine3, MaximumDeltaELowest95, tr("Of the 95% lowest:"), tr("Maximum %1E of the lowest 95%"),
         6, japan, {iso}},
        {DeltaHLine1, MaximumDeltaHPrimariesCMY, tr("Primaries (CMY):"), tr("Maximum %1H, Primaries (CMY)"),
         4, exact, {without(IgnoreRowList_Primary)}},
        {DeltaHLine2, MaximumDeltaHGrays, tr("Grays:"), tr("Maximum %1H, Grays"),
         1.5, exact, {without(IgnoreRowList_Gray), grays}},
    }, {});
    // The same rows are marked as blank for the report, which then neither lists them nor demands
    // a color of them.
    criteria.blankRows = rows(IgnoreRowList_All);
    return criteria;
}

// clang-format on
