/*
 * Learns what a model gets wrong at sampled ink coverages and adds a smooth correction to its
 * prints. The constructor picks centres among the samples, fit finds three factors for each
 * centre, and addTo sums the weighted basis functions into a Print along with their derivatives.
 * Centres are kept twice: as a plain list for fitting and for values, and in single precision in
 * groups of eight for addTo. Those groups are filled by fit, so before it addTo changes nothing,
 * while values needs the centres alone.
 */
#include "printer/RadialCorrection.h"

#include "printer/Parallel.h"

#include <Eigen/Dense>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

namespace {

using Eigen::ArrayXd;
using Eigen::MatrixX3d;
using Eigen::MatrixXd;

// One row for each sample or centre.
template<class Rows, class Coverage = std::identity>
MatrixXd coveragesOf(const Rows& rows, int inks, const Coverage& coverage = {}) {
    MatrixXd coverages(rows.size(), inks);
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (int ink = 0; ink < inks; ++ink)
            coverages(Eigen::Index(row), ink) = std::invoke(coverage, rows[row])[ink];
    return coverages;
}

ArrayXd squaredDistances(const MatrixXd& coverages, const InkAmounts& from) {
    ArrayXd distances = ArrayXd::Zero(coverages.rows());
    for (Eigen::Index ink = 0; ink < coverages.cols(); ++ink)
        distances += (coverages.col(ink).array() - from[std::size_t(ink)]).square();
    return distances;
}

ArrayXd basisFunction(const MatrixXd& coverages, const InkAmounts& centre) {
    return 1 / (1 + squaredDistances(coverages, centre));
}

} // namespace

// Farthest-point sampling.
RadialCorrection::RadialCorrection(const std::vector<Sample>& samples, int inks)
    : _inks(inks) {
    constexpr std::size_t mostCentres = 500;
    const MatrixXd coverages = coveragesOf(samples, inks, &Sample::coverage);
    ArrayXd distance = ArrayXd::Constant(coverages.rows(), std::numeric_limits<double>::max());
    // Begins with the first sample, so there has to be one, and goes on with the sample farthest
    // from all centres so far. It ends early when each sample lies within 0.001 of a centre (1e-6
    // is squared), so duplicates never become two centres with equal equations.
    for (Eigen::Index next = 0; _centres.size() < mostCentres && distance[next] > 1e-6;) {
        _centres.push_back(samples[std::size_t(next)].coverage);
        distance = distance.min(squaredDistances(coverages, _centres.back()));
        distance.maxCoeff(&next);
    }
}

// The normal equations, by tiles of a size that suits the processor's cache.
void RadialCorrection::fit(const std::vector<Sample>& samples, int smoothness) {
    constexpr Eigen::Index tile = 64;
    // Grows tenfold with every 25 steps of smoothness: 3e-5 at 0, 0.003 at 50, 0.3 at 100.
    const double regularisation = 3e-3 * std::pow(10, (smoothness - 50) / 25.0);
    const auto count = Eigen::Index(_centres.size()), sampleCount = Eigen::Index(samples.size());
    const MatrixXd coverages = coveragesOf(samples, _inks, &Sample::coverage);
    const MatrixXd centres = coveragesOf(_centres, _inks);
    ArrayXd weights(sampleCount);
    MatrixX3d errors(sampleCount, 3);
    for (Eigen::Index i = 0; i < sampleCount; ++i) {
        const auto& [coverage, error, weight] = samples[std::size_t(i)];
        // The root, because basis and errors both carry it and their products then hold the full
        // weight.
        weights[i] = std::sqrt(weight);
        errors.row(i) = weights[i] * Eigen::RowVector3d(error.data());
    }

    MatrixXd basis(sampleCount, count), normal(count, count);
    MatrixX3d side(count, 3);
    // Each call writes only its own column of basis and normal and its own row of side, so the
    // calls need no lock. Normal starts as the penalty, the basis functions between the centres
    // themselves; the products of the samples come on top below.
    inParallel(_centres.size(), [&](std::size_t centre) {
        const auto column = Eigen::Index(centre);
        basis.col(column) = weights * basisFunction(coverages, _centres[centre]);
        normal.col(column) = regularisation * basisFunction(centres, _centres[centre]);
        side.row(column) = basis.col(column).transpose() * errors;
    });
    // A little on the diagonal keeps the factorisation stable when centres lie close together.
    normal.diagonal().array() += 1e-7;
    const Eigen::Index tiles = (count + tile - 1) / tile;
    inParallel(std::size_t(tiles * tiles), [&](std::size_t number) {
        // 500 centres make 8 tiles a side, the last with 52 rows. Number 10 is row 64, column 128,
        // above the diagonal, and is left out.
        const Eigen::Index row = Eigen::Index(number) / tiles * tile, column = Eigen::Index(number) % tiles * tile;
        const Eigen::Index rows = std::min(tile, count - row), columns = std::min(tile, count - column);
        if (row >= column) // the rest is symmetric
            normal.block(row, column, rows, columns).noalias() +=
                basis.middleCols(row, rows).transpose() * basis.middleCols(column, columns);
    });
    // Reads the lower triangle only; the upper one lacks the products of most tiles.
    const MatrixX3d factors = normal.selfadjointView<Eigen::Lower>().llt().solve(side);

    // Rounded up, so 500 centres take 63 groups. Unused lanes in the last one stay 0, and a factor
    // of 0 adds nothing.
    _groups.assign((_centres.size() + lanes - 1) / lanes, {});
    for (std::size_t centre = 0; centre < _centres.size(); ++centre) {
        Centres& group = _groups[centre / lanes];
        for (int ink = 0; ink < _inks; ++ink)
            group.coverage[ink][centre % lanes] = float(_centres[centre][ink]);
        for (int axis = 0; axis < 3; ++axis)
            group.factor[axis][centre % lanes] = float(factors(Eigen::Index(centre), axis));
    }
}

std::vector<double> RadialCorrection::values(const InkAmounts& coverage) const {
    std::vector<double> values;
    for (const InkAmounts& centre : _centres) {
        double distance = 0;
        for (int ink = 0; ink < _inks; ++ink)
            distance += (coverage[ink] - centre[ink]) * (coverage[ink] - centre[ink]);
        values.push_back(1 / (1 + distance));
    }
    return values;
}

template<int inks>
[[gnu::always_inline]] inline void RadialCorrection::addToInks(Print& print, const InkAmounts& coverage) const {
    // Adds to what print already holds, so the other model has to fill it first.
    std::array<Lanes, 3> lab{};
    std::array<std::array<Lanes, 3>, inks> slopes{};
    for (const Centres& centres : _groups) {
        std::array<Lanes, inks> difference;
        Lanes distance{};
        for (int ink = 0; ink < inks; ++ink) {
            difference[ink] = float(coverage[ink]) - centres.coverage[ink];
            distance += difference[ink] * difference[ink];
        }
        const Lanes basis = 1 / (1 + distance);
        for (int axis = 0; axis < 3; ++axis) {
            // The derivative of f / (1 + d²) by an ink is -2 f * difference / (1 + d²)²; the -2
            // waits until the end. With f = 4 and a single difference of 0.5, the basis is 0.8,
            // the value 3.2, the slope 2.56 and the derivative -2 * 2.56 * 0.5 = -2.56.
            const Lanes value = centres.factor[axis] * basis, slope = value * basis;
            lab[axis] += value;
            for (int ink = 0; ink < inks; ++ink)
                slopes[ink][axis] += slope * difference[ink];
        }
    }
    const auto total = [](const Lanes& numbers) {
        double sum = 0;
        for (int i = 0; i < lanes; ++i)
            sum += numbers[i];
        return sum;
    };
    for (int axis = 0; axis < 3; ++axis) {
        print.lab[axis] += total(lab[axis]);
        for (int ink = 0; ink < inks; ++ink)
            print.slopes[ink][axis] -= 2 * total(slopes[ink][axis]);
    }
}

// A third of the time that a profile takes is spent here. (Under the thread sanitizer, clones end the program.)
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
[[gnu::target_clones("avx2", "default")]]
#endif
void RadialCorrection::addTo(Print& print, const InkAmounts& coverage) const {
    // A fixed number of inks lets the inner loops unroll. The template has to be inlined here, or
    // it would not be compiled for the wider instructions of the clone. Other counts, such as 3,
    // run over 8 inks, which is right as long as the coverages of unused inks are 0, as they are
    // in the centres.
    switch (_inks) {
    case 4:
        return addToInks<4>(print, coverage);
    case 5:
        return addToInks<5>(print, coverage);
    case 6:
        return addToInks<6>(print, coverage);
    case 7:
        return addToInks<7>(print, coverage);
    default:
        return addToInks<8>(print, coverage);
    }
}
