#include "printer/MixtureFit.h"

#include <bit>
#include <cmath>

namespace {

using Eigen::MatrixX3d;
using Eigen::MatrixXd;
using Eigen::RowVector3d;
using Eigen::VectorXd;

constexpr int freedoms = ToneGain::coefficientCount;
// Weights of what is likely beforehand (ridges)
constexpr double primaryPrior = 0.05; // held by NeedFewPatches
constexpr double gainPrior = 0.01;

} // namespace

// How much of a patch each primary covers (Demichel's equations), by its weight. Inks that cover nothing or all of it
// leave no choice, so that most patches of many inks have but few primaries.
struct MixtureFit::Areas {
    Areas(const std::vector<ToneGain>& gains, const Patch& patch) {
        int everywhere = 0;
        area[0] = patch.weight;
        primary[0] = 0;
        for (int ink = 0; ink < int(gains.size()); ++ink) {
            const double amount = patch.amounts[ink];
            if (amount == 1)
                everywhere |= 1 << ink;
            if (amount == 0 || amount == 1)
                continue;
            const double coverage = gains[ink](amount);
            inks[inkCount++] = ink;
            for (std::size_t i = 0; i < count; ++i) {
                area[count + i] = coverage * area[i];
                primary[count + i] = primary[i] | 1 << ink;
                area[i] *= 1 - coverage;
            }
            count *= 2;
        }
        for (std::size_t i = 0; i < count; ++i)
            primary[i] |= everywhere;
    }

    // What the primaries leave of the patch's root.
    RowVector3d residual(RowVector3d root, const MatrixX3d& primaries) const {
        for (std::size_t i = 0; i < count; ++i)
            root -= area[i] * primaries.row(primary[i]);
        return root;
    }
    // By the coverage of one of the inks that leave a choice.
    RowVector3d slope(const MatrixX3d& primaries, std::size_t ink) const {
        const std::size_t bit = std::size_t(1) << ink;
        RowVector3d sum = RowVector3d::Zero();
        for (std::size_t i = 0; i < count; ++i)
            if (!(i & bit))
                sum += (area[i] + area[i | bit]) * (primaries.row(primary[i | bit]) - primaries.row(primary[i]));
        return sum;
    }

    std::size_t count = 1, inkCount = 0;
    std::array<double, 1 << mostChannels> area;
    std::array<int, 1 << mostChannels> primary;
    std::array<int, mostChannels> inks; // those that leave a choice
};

// Sums over all patches for a step of the gains. Effects are the derivatives of a patch's root by their coefficients.
struct MixtureFit::GainEquations {
    GainEquations(Eigen::Index coefficients, Eigen::Index primaries)
        : effects(MatrixXd::Zero(coefficients, coefficients))
        , errors(VectorXd::Zero(coefficients))
        , errorsByArea(MatrixX3d::Zero(primaries, 3)) {
        effectsByArea.fill(MatrixXd::Zero(coefficients, primaries));
    }

    void add(const Patch& patch, const MixtureFit& fit) {
        const Areas areas(fit.gains, patch);
        const RowVector3d error = areas.residual(patch.root, fit.primaries);
        for (std::size_t i = 0; i < areas.count; ++i)
            errorsByArea.row(areas.primary[i]) += areas.area[i] * error;
        std::array<Eigen::Matrix<double, freedoms, 3>, mostChannels> ofCoefficients;
        for (std::size_t one = 0; one < areas.inkCount; ++one) {
            const int ink = areas.inks[one], row = ink * freedoms;
            const ToneGain::Coefficients slopes = fit.gains[ink].slopesByCoefficient(patch.amounts[ink]);
            ofCoefficients[one] = Eigen::Vector4d(slopes.data()) * areas.slope(fit.primaries, one);
            errors.segment<freedoms>(row) += ofCoefficients[one] * error.transpose();
            for (std::size_t other = 0; other <= one; ++other)
                effects.block<freedoms, freedoms>(row, areas.inks[other] * freedoms) +=
                    ofCoefficients[one] * ofCoefficients[other].transpose();
            for (int axis = 0; axis < 3; ++axis)
                for (std::size_t i = 0; i < areas.count; ++i)
                    effectsByArea[axis].block<freedoms, 1>(row, areas.primary[i]) +=
                        areas.area[i] * ofCoefficients[one].col(axis);
        }
    }

    MatrixXd effects; // times effects; the lower half
    VectorXd errors;  // times effects
    // Both times the areas of the primaries, effects by axis
    MatrixX3d errorsByArea;
    std::array<MatrixXd, 3> effectsByArea;
};

MixtureFit::MixtureFit(int inks)
    : gains(inks, ToneGain::usual())
    , primaries(Eigen::Index(1) << inks, 3) {
    constexpr double usualInk = 0.6; // what it leaves of the root, before anything is known
    for (Eigen::Index primary = 0; primary < primaries.rows(); ++primary)
        primaries.row(primary).setConstant(std::pow(usualInk, std::popcount(std::size_t(primary))));
}

void MixtureFit::add(const InkAmounts& amounts, const RowVector3d& root, double weight) {
    _patches.push_back({amounts, weight * root, weight});
}

void MixtureFit::run() {
    constexpr int rounds = 6;
    fitPrimaries();
    for (int round = 1; round < rounds; ++round) {
        improveGains();
        fitPrimaries();
    }
}

// What is likely beforehand: of inks over each other, each one lets its share of the light through.
void MixtureFit::fitPrimaries() {
    for (Eigen::Index primary = 1; primary < primaries.rows(); ++primary)
        if (const Eigen::Index rest = primary & (primary - 1); rest != 0)
            primaries.row(primary) = primaries.row(rest).cwiseProduct(primaries.row(primary ^ rest));
    MatrixXd normal = MatrixXd::Zero(primaries.rows(), primaries.rows()); // its lower half
    MatrixX3d side = MatrixX3d::Zero(primaries.rows(), 3);
    for (const Patch& patch : _patches) {
        const Areas areas(gains, patch);
        for (std::size_t i = 0; i < areas.count; ++i) {
            for (std::size_t j = i; j < areas.count; ++j)
                normal(areas.primary[j], areas.primary[i]) += areas.area[i] * areas.area[j];
            side.row(areas.primary[i]) += areas.area[i] * patch.root;
        }
    }
    side -= normal.selfadjointView<Eigen::Lower>() * primaries;
    normal.diagonal().array() += primaryPrior;
    _normal.compute(normal);
    primaries += _normal.solve(side);
}

// A Gauss-Newton step along what the primaries can't make up for.
void MixtureFit::improveGains() {
    GainEquations sums(Eigen::Index(gains.size()) * freedoms, primaries.rows());
    for (const Patch& patch : _patches)
        sums.add(patch, *this);
    for (int axis = 0; axis < 3; ++axis) {
        const MatrixXd madeUp = _normal.solve(sums.effectsByArea[axis].transpose());
        sums.effects -= sums.effectsByArea[axis] * madeUp + primaryPrior * madeUp.transpose() * madeUp;
        sums.errors -= madeUp.transpose() * sums.errorsByArea.col(axis);
    }
    sums.effects.diagonal().array() += gainPrior;
    for (std::size_t ink = 0; ink < gains.size(); ++ink)
        for (int i = 0; i < freedoms; ++i)
            sums.errors[Eigen::Index(ink) * freedoms + i] +=
                gainPrior * (ToneGain::usual().coefficients()[i] - gains[ink].coefficients()[i]);
    const VectorXd change = sums.effects.selfadjointView<Eigen::Lower>().ldlt().solve(sums.errors);
    for (std::size_t ink = 0; ink < gains.size(); ++ink) {
        ToneGain::Coefficients changed = gains[ink].coefficients();
        for (int i = 0; i < freedoms; ++i)
            changed[i] += change[Eigen::Index(ink) * freedoms + i];
        gains[ink].setCoefficients(changed);
    }
}
