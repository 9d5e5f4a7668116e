/*
 * Learns the spectrum of each primary of a printer by least squares, predicts the spectra of ink
 * amounts from these, and searches for the inks that come close to a wanted one. It works on
 * square roots of reflectance throughout, since these add up by area shares, so what nearest is
 * given must be roots, too. The forward model supplies the shares for fitting and for prediction;
 * it is held by reference and must outlive the object.
 */
#include "link/SpectralModel.h"

#include "science/Illuminant.h"

#include <Eigen/Dense>

#include <algorithm>

namespace {

constexpr int bands = refrax::emissiveCount;
using Roots = Eigen::Matrix<double, bands, 1>;

// Below 420 and above 700 nm the eye sees next to nothing, under any light.
constexpr int firstSeen = 4, seenBands = 29;

} // namespace

SpectralModel::SpectralModel(const ForwardModel& model, const MeasuredChart& chart, const Colours& spectra,
                             bool onPaper)
    : _model(model)
    , _primaries(model.primaryAreas({}).size()) {
    constexpr double ridge = 1e-4, leastPaper = 0.1;
    const auto count = Eigen::Index(_primaries.size());
    // The ridge keeps the matrix positive definite, as llt needs it, even if no patch shows some
    // primary; the roots of such a one come out as 0.
    Eigen::MatrixXd normal = ridge * Eigen::MatrixXd::Identity(count, count);
    Eigen::MatrixXd sides = Eigen::MatrixXd::Zero(count, bands);
    for (std::size_t i = 0; i < spectra.size(); ++i) {
        if (chart.patches[i].weight == 0)
            continue;
        const std::vector<double> all = model.primaryAreas(model.inksFor(chart.patches[i].device));
        const Eigen::Map<const Eigen::VectorXd> shares(all.data(), count);
        const Spectrum measured = surfaceSpectrum(samplesOf(*spectra[i]));
        normal.noalias() += shares * shares.transpose();
        // The root of a negative reading would be NaN and spread through the sums of its band.
        sides.noalias() += shares * Roots(measured.data()).cwiseMax(0).cwiseSqrt().transpose();
    }
    const Eigen::MatrixXd primaries = normal.llt().solve(sides);
    // Primary 0 is the paper: a root of 0.4 on paper of 0.8 becomes 0.5, just as 0.16 / 0.64 is
    // 0.25. The floor keeps the divisor away from 0.
    for (Eigen::Index primary = 0; primary < count; ++primary)
        for (int band = 0; band < bands; ++band)
            _primaries[primary][band] =
                primaries(primary, band) / (onPaper ? std::max(primaries(0, band), leastPaper) : 1);
}

Spectrum SpectralModel::roots(const InkAmounts& amounts) const {
    const std::vector<double> shares = _model.primaryAreas(_model.driver().inksOf(amounts));
    Spectrum sum{};
    for (std::size_t primary = 0; primary < shares.size(); ++primary)
        for (int band = 0; shares[primary] != 0 && band < bands; ++band)
            sum[band] += shares[primary] * _primaries[primary][band];
    return sum;
}

// Gauss-Newton steps, each found ink by ink within the bounds (projected Gauss-Seidel). Where the spectrum says little,
// the inks stay near the start.
InkAmounts SpectralModel::nearest(const Spectrum& wanted, InkAmounts inks) const {
    constexpr int steps = 3, sweeps = 100;
    constexpr double nudge = 1e-3, steadiness = 2e-3;
    const auto seen = [](const Spectrum& all) { return Eigen::Matrix<double, seenBands, 1>(all.data() + firstSeen); };
    const InkAmounts start = inks;
    for (int step = 0; step < steps; ++step) {
        const auto now = seen(roots(inks));
        Eigen::Matrix<double, seenBands, mostChannels> slopes = decltype(slopes)::Zero();
        for (int ink = 0; ink < _model.channels; ++ink) {
            InkAmounts more = inks;
            more[ink] += nudge;
            slopes.col(ink) = (seen(roots(more)) - now) / nudge;
        }
        const Eigen::Matrix<double, mostChannels, mostChannels> normal = slopes.transpose().lazyProduct(slopes);
        Eigen::Matrix<double, mostChannels, 1> downhill = slopes.transpose() * (seen(wanted) - now);
        for (int sweep = 0; sweep < sweeps; ++sweep)
            for (int ink = 0; ink < _model.channels; ++ink) {
                // The pull is towards the very first inks, not those of the last step. It also
                // keeps the divisor above 0 for an ink that changes nothing in the spectrum.
                const double way =
                    (downhill[ink] + steadiness * (start[ink] - inks[ink])) / (normal(ink, ink) + steadiness);
                const double next = std::clamp(inks[ink] + way, 0.0, 1.0);
                // Takes off the step as clamped, so that the next ink sees what is really left:
                // from 0.9 with a way of 0.2, only 0.1 counts.
                downhill -= (next - inks[ink]) * normal.col(ink);
                inks[ink] = next;
            }
    }
    return inks;
}
