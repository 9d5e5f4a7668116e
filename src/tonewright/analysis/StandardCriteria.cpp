/*
 * Works out every tolerance of a standard from one comparison and judges the standard by the worst
 * of them. judge() has each Tolerance collect the differences of the rows that its filters accept
 * and reduce them to one statistic, kept in measured. verdict() and pass() only read measured, so
 * compute() must have run before them.
 */
#include "analysis/StandardCriteria.h"

#include "analysis/MeasurementDetailModel.h"
#include "foundation/Logger.h"

#include <algorithm>
#include <cmath>

using Statistics::Result;
using Statistics::Values;

namespace {

Values differences(const MeasurementDetailModel& comparison, const Tolerance& tolerance,
                   const PatchFilter& further = {}) {
    // Relies on the ∆H kinds being one unbroken run of numbers, 16 to 19.
    const bool isHue = tolerance.kind >= AverageDeltaHGrays && tolerance.kind <= MaximumDeltaHGrays;
    Values values;
    for (int row = 0; row < comparison.rowCount(); ++row) {
        const auto accepts = [&](const PatchFilter& filter) { return filter(row, comparison.patch(row, DataSet_A)); };
        const auto value = isHue ? comparison.deltaH(row) : comparison.deltaE(row);
        // A row without a value is left out, so it doesn't count as a patch either. An empty
        // filter list accepts every row.
        if (value && std::ranges::all_of(tolerance.filters, accepts) && (!further || accepts(further)))
            values.push_back(*value);
    }
    return values;
}

// The largest average wins while the counts add up: averages of 2.1, 3.4 and 1.0 over two patches
// each give 3.4 of 6.
Result worstSolid(const MeasurementDetailModel& comparison, const Tolerance& tolerance) {
    Result worst;
    for (const YKCT::Cmyk& solid : {YKCT::Cmyk{100, 0, 0, 0}, {0, 100, 0, 0}, {0, 0, 100, 0}}) {
        const Result mean = Statistics::mean(differences(comparison, tolerance, PatchSubsets::targetSet({solid})));
        worst = {std::max(worst.value, mean.value), worst.count + mean.count};
    }
    return worst;
}

Result statistic(eStandardTolerance kind, const Values& values) {
    using namespace Statistics;
    switch (kind) {
    case AverageDeltaE:
    case PaperDeltaE:
    case AverageDeltaEIso12642:
    case AverageDeltaEOuterGamut:
    case AverageDeltaHGrays:
        return mean(values);
    case AverageDeltaELowest90:
        return mean(lowest90(values));
    case AverageDeltaEHighest10:
        return mean(highest10(values));
    case MaximumDeltaE:
    case MaximumDeltaEPrimaries:
    case MaximumDeltaEIso12642:
    case MaximumDeltaHPrimaries:
    case MaximumDeltaHGrays:
        return maximum(values);
    case MaximumDeltaELowest95:
        return atRank(values, 0.95);
    case MaximumDeltaELowest90:
        return atRank(values, 0.9);
    case StdDevDeltaE:
        return standardDeviation(values);
    case StdDevDeltaELowest90:
        return standardDeviation(lowest90(values));
    case StdDevDeltaEHighest10:
        return standardDeviation(highest10(values));
    // The count stays 0, so verdict() says None. The two CMY kinds don't get here, as compute()
    // sends them to worstSolid().
    default:
        return {};
    }
}

} // namespace

// --- One tolerance

void Tolerance::compute(const MeasurementDetailModel& comparison) {
    const bool isOfSolids = kind == MaximumDeltaEPrimariesCMY || kind == MaximumDeltaHPrimariesCMY;
    measured = isOfSolids ? worstSolid(comparison, *this) : statistic(kind, differences(comparison, *this));
}

bool Tolerance::pass() const {
    const double limit = threshold.value_or(0);
    const double tenths = std::trunc(10 * limit);
    // A threshold of 2.5 has 25 tenths against 20 for its whole part, so tenths are compared: 2.54
    // becomes 25 and passes, 2.56 becomes 26 and fails. With a threshold of 3 both are 30, and the
    // last line compares whole numbers.
    if (rounding == LikeThreshold && tenths != 10 * std::trunc(limit))
        return std::trunc(10 * measured.value + 0.5) <= tenths;
    if (rounding == AsShown)
        return QString::number(measured.value, 'f', 2).toDouble() <= limit;
    return (rounding == Exact ? measured.value : std::trunc(measured.value + 0.5)) <= limit;
}

Verdict Tolerance::verdict() const {
    // Asked before pass(), which takes a missing threshold for 0.
    if (!threshold || measured.count == 0)
        return Verdict::None;
    return pass() ? Verdict::Pass : Verdict::Fail;
}

// --- A standard

const Tolerance* StandardCriteria::getTolerance(eStandardTolerance kind) const {
    // The first match counts. The pointer leads into the vector and is lost when that is changed
    // in size.
    const auto found = std::ranges::find(tolerances, kind, &Tolerance::kind);
    return found == tolerances.end() ? nullptr : &*found;
}

const Tolerance* StandardCriteria::onLine(eDataAnalysisLine line) const {
    const auto found = std::ranges::find(tolerances, line, &Tolerance::line);
    return found == tolerances.end() ? nullptr : &*found;
}

void StandardCriteria::setTolerance(eStandardTolerance kind, double threshold) {
    const auto found = std::ranges::find(tolerances, kind, &Tolerance::kind);
    if (found == tolerances.end())
        Logger::general().fail(QStringLiteral("StandardCriteria::setTolerance(): unknown tolerance %1.").arg(kind));
    else if (found->threshold)
        found->threshold = threshold;
}

Verdict StandardCriteria::judge(const MeasurementDetailModel& comparison) {
    Verdict worst = Verdict::None;
    for (Tolerance& tolerance : tolerances) {
        tolerance.compute(comparison);
        // Relies on the order None, Pass, Fail in the enum: one Fail outweighs all passes.
        worst = std::max(worst, tolerance.verdict());
    }
    // Stands after the loop, so that every tolerance has its result even when the whole gets no
    // verdict.
    for (int row = 0; row < comparison.rowCount(); ++row)
        if (!comparison.deltaE(row) && !blankRows.contains(row))
            return Verdict::None;
    return worst;
}
