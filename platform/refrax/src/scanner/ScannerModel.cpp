/*
 * Learns from patches with known references how scanned RGB turns into Lab. The constructor fits
 * the gammas first, since the matrix is solved on channels that linear has already straightened,
 * and repeats both while it weeds out damaged patches. The residuals come last because they are
 * what plainLab leaves over. After that, lab adds a correction to plainLab's answer, weighted by
 * how near the colour lies to the patches learnt from.
 */
#include "scanner/ScannerModel.h"

#include "core/Guard.h"

#include <Eigen/Cholesky>

#include <algorithm>
#include <limits>

namespace {

constexpr std::size_t fewestPatches = 12, fewestNeutrals = 3;
constexpr double infinity = std::numeric_limits<double>::infinity();

// How fast the cube root of CIELAB rises with a tristimulus value of the patch. Blacks weigh most by far, so one that
// was scanned lighter than any scanner would make it counts as that light.
double slopeOfRoot(double ratio, const ScannedPatch& patch) {
    // The derivative of the cube root of t is 1 / (3 * t^(2/3)), which grows without bound towards
    // zero; cie::epsilon caps it. A black whose darkest channel reads 102 counts as at least 0.4^3
    // / 2 = 0.032, so its slope is at most about 3.3.
    const double atLeast = std::pow(std::ranges::min(patch.rgb) / 255, 3) / 2;
    return 1 / (3 * std::pow(std::max({ratio, atLeast, cie::epsilon}), 2.0 / 3));
}

// The exponent with which Y is most nearly a straight line over the channel: weighted least squares for each, the
// weights turning errors of Y into errors of lightness.
double fitGamma(std::span<const ScannedPatch> greys, int channel) {
    double best = 1, leastError = infinity;
    // Plain search in steps of 0.01: for a fixed gamma the best line has a closed form, so trying
    // them one by one is cheap and can't get stuck in a local minimum.
    for (double gamma = 0.5; gamma < 4; gamma += 0.01) {
        double sum = 0, sumX = 0, sumY = 0, sumXX = 0, sumXY = 0, sumYY = 0;
        for (const ScannedPatch& grey : greys) {
            const double x = std::pow(grey.rgb[channel] / 255, gamma), y = labToXyz(grey.lab)[1];
            const double weight = std::pow(slopeOfRoot(y, grey), 2);
            sum += weight;
            sumX += weight * x;
            sumY += weight * y;
            sumXX += weight * x * x;
            sumXY += weight * x * y;
            sumYY += weight * y * y;
        }
        // Sums about the weighted means. The best slope would be together / spread, and what that
        // line leaves unexplained is the variation of Y less together squared / spread, so the
        // line itself needn't be worked out.
        const double spread = sumXX - sumX * sumX / sum, together = sumXY - sumX * sumY / sum;
        const double error = sumYY - sumY * sumY / sum - together * together / spread;
        // If the greys read alike in this channel, spread is zero and error is meaningless; such a
        // gamma is passed over. When none qualifies, 1 remains.
        if (spread > 0 && error < leastError) {
            leastError = error;
            best = gamma;
        }
    }
    return best;
}

// Matérn, of smoothness 5/2
double kernel(const Triple& a, const Triple& b, double reach) {
    const double l = a[0] - b[0], redGreen = a[1] - b[1], yellowBlue = a[2] - b[2];
    // The kernel is 1 at no distance, about 0.52 at one reach and 0.14 at two.
    const double distance = std::sqrt(5 * (l * l + redGreen * redGreen + yellowBlue * yellowBlue)) / reach;
    return (1 + distance + distance * distance / 3) * std::exp(-distance);
}

} // namespace

bool ScannedPatch::isBlownOut() const {
    // From 254.5 a value rounds to 255. One channel is enough, as its true value could lie
    // anywhere above.
    return std::ranges::max(rgb) >= 254.5;
}

bool ScannedPatch::isBlocked() const {
    return std::ranges::min(rgb) <= 0.5;
}

std::vector<ScannedPatch> neutralsOf(std::span<const ScannedPatch> patches) {
    constexpr double greatestChroma = 5; // photographic greys are never quite grey
    std::vector<ScannedPatch> neutrals;
    std::ranges::copy_if(patches, std::back_inserter(neutrals),
                         [](const ScannedPatch& patch) { return labToLch(patch.lab)[1] <= greatestChroma; });
    std::ranges::stable_sort(neutrals, {}, [](const ScannedPatch& patch) { return patch.lab[0]; });
    return neutrals;
}

ScannerModel::ScannerModel(std::span<const ScannedPatch> patches) {
    std::vector<ScannedPatch> usable(patches.begin(), patches.end());
    std::erase_if(usable, [](const ScannedPatch& patch) { return patch.isClipped(); });

    // Trimmed least squares: one scratch on a black patch would bend the whole model.
    constexpr double damaged = 30; // delta E
    // One patch in twenty may go: none of 19, one of 24, thirteen of 264. They go one at a time
    // with a new fit in between, because a damaged patch drags the model and makes good ones look
    // bad.
    for (std::size_t mayGo = usable.size() / 20;; --mayGo) {
        fitGammas(usable);
        fitMatrix(usable);
        const auto error = [this](const ScannedPatch& patch) {
            return deltaE76(patch.lab, plainLab(linear(patch.rgb)));
        };
        const auto worst = std::ranges::max_element(usable, {}, error);
        // usable can't be empty here, since fitGammas has just insisted on twelve patches. Leaving
        // before the erase keeps gammas and matrix in step with the patches that fitResiduals
        // gets.
        if (mayGo == 0 || error(*worst) < damaged)
            break;
        usable.erase(worst);
    }
    fitResiduals(usable);
}

void ScannerModel::fitGammas(std::span<const ScannedPatch> patches) {
    const std::vector<ScannedPatch> greys = neutralsOf(patches);
    require(patches.size() >= fewestPatches && greys.size() >= fewestNeutrals, YK_TARGET_DATA_INVALID);
    for (int channel = 0; channel < 3; ++channel)
        _gammas[channel] = fitGamma(greys, channel);
}

// Least squares in CIELAB, linearised around each reference.
void ScannerModel::fitMatrix(std::span<const ScannedPatch> patches) {
    // For X, Y and Z in turn: a factor for each of the three channels, then the offset. Twelve
    // patches give 36 equations for these 12 unknowns.
    constexpr int terms = 4, unknowns = 3 * terms;
    Eigen::MatrixXd design = Eigen::MatrixXd::Zero(3 * Eigen::Index(patches.size()), unknowns);
    Eigen::VectorXd wanted = Eigen::VectorXd::Zero(design.rows());
    // Rows are L*, a* and b*, columns the roots of X, Y and Z: L* = 116 fY - 16, a* = 500 (fX -
    // fY), b* = 200 (fY - fZ). The -16 drops out of differences.
    constexpr double labOfRoots[3][3] = {{0, 116, 0}, {500, -500, 0}, {0, 200, -200}};
    Eigen::Index row = 0;
    for (const ScannedPatch& patch : patches) {
        const Triple xyz = labToXyz(patch.lab), light = linear(patch.rgb);
        for (const auto& factors : labOfRoots) {
            for (int axis = 0; axis < 3; ++axis) {
                const double slope = factors[axis] * slopeOfRoot(xyz[axis] / whiteD50[axis], patch) / whiteD50[axis];
                for (int term = 0; term < terms; ++term)
                    design(row, terms * axis + term) = slope * (term < 3 ? light[term] : 1);
                // Both sides carry the same slope, so a row's error is slope times the miss in
                // XYZ, which is nearly the miss in Lab.
                wanted[row] += slope * xyz[axis];
            }
            ++row;
        }
    }
    const Eigen::LLT<Eigen::MatrixXd> normal(design.transpose() * design);
    // A scan in shades of grey ends here.
    require(normal.info() == Eigen::Success && normal.rcond() > 1e-9, YK_TARGET_DATA_INVALID);
    const Eigen::VectorXd solution = normal.solve(design.transpose() * wanted);
    for (int axis = 0; axis < 3; ++axis) {
        for (int channel = 0; channel < 3; ++channel)
            _matrix.m[3 * axis + channel] = solution[terms * axis + channel];
        _offset[axis] = solution[terms * axis + 3];
    }
}

// Reach and noise are chosen by leave-one-out cross-validation, in its closed form.
void ScannerModel::fitResiduals(std::span<const ScannedPatch> patches) {
    const auto count = Eigen::Index(patches.size());
    Eigen::MatrixXd residuals(count, 3);
    for (Eigen::Index i = 0; i < count; ++i) {
        // Centres are the matrix's own predictions, not the references, because a prediction is
        // what lab has at hand when it looks for neighbours.
        _centres.push_back(plainLab(linear(patches[i].rgb)));
        for (int axis = 0; axis < 3; ++axis)
            residuals(i, axis) = patches[i].lab[axis] - _centres[i][axis];
    }
    _weights.assign(patches.size(), {});
    // The score to beat. If no setting does, the weights stay zero and lab returns the same as
    // plainLab.
    double leastError = residuals.rowwise().norm().sum(); // of learning nothing
    const Eigen::MatrixXd identity = Eigen::MatrixXd::Identity(count, count);
    for (const double reach : {60, 150}) {
        Eigen::MatrixXd covariance(count, count);
        for (Eigen::Index i = 0; i < count; ++i)
            for (Eigen::Index j = 0; j <= i; ++j)
                covariance(i, j) = covariance(j, i) = kernel(_centres[i], _centres[j], reach);
        for (const double noise : {1e-4, 1e-3, 1e-2, 1e-1}) {
            // The noise on the diagonal keeps the matrix invertible even when two patches share a
            // centre, and stops the fit from following each reading exactly.
            const Eigen::MatrixXd inverse = Eigen::LLT<Eigen::MatrixXd>(covariance + noise * identity).solve(identity);
            const Eigen::MatrixXd weights = inverse * residuals;
            // A patch's weight divided by its diagonal entry of the inverse is the error it would
            // have if it were left out, so nothing is refitted. For a single patch with residual r
            // and noise 0.1, that is (r / 1.1) / (1 / 1.1) = r: nothing learnt, the whole residual
            // left.
            const double error = weights.rowwise().norm().cwiseQuotient(inverse.diagonal()).sum();
            // Written as a negation so that a NaN error is refused too.
            if (!(error < leastError))
                continue;
            leastError = error;
            _reach = reach;
            for (Eigen::Index i = 0; i < count; ++i)
                _weights[i] = {weights(i, 0), weights(i, 1), weights(i, 2)};
        }
    }
}

Triple ScannerModel::linear(const Triple& rgb) const {
    return {std::pow(rgb[0] / 255, _gammas[0]), std::pow(rgb[1] / 255, _gammas[1]), std::pow(rgb[2] / 255, _gammas[2])};
}

Triple ScannerModel::plainLab(const Triple& linear) const {
    const Triple xyz = _matrix * linear;
    return xyzToLab({xyz[0] + _offset[0], xyz[1] + _offset[1], xyz[2] + _offset[2]});
}

Triple ScannerModel::lab(const Triple& linear) const {
    const Triple plain = plainLab(linear);
    Triple lab = plain;
    for (std::size_t i = 0; i < _centres.size(); ++i) {
        // Nearness is taken from plain, not from the lab being summed up, or earlier corrections
        // would shift the later ones.
        const double nearness = kernel(plain, _centres[i], _reach);
        for (int axis = 0; axis < 3; ++axis)
            lab[axis] += nearness * _weights[i][axis];
    }
    return lab;
}
