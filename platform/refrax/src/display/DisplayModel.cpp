#include "display/DisplayModel.h"

#include "core/Guard.h"

#include <Eigen/Cholesky>

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <set>
#include <vector>

namespace {

// One way to solve equations for all fits here: each further one of Eigen's costs seconds of compiling.
using Eigen::MatrixXd;
using Eigen::VectorXd;
using Solver = Eigen::LDLT<MatrixXd>;

constexpr double usualGamma = 2.2;
constexpr Triple fullDrive{1, 1, 1};

// Chebyshev's polynomials of a drive: from 0 to 1 they stay between -1 and 1.
template<std::size_t count>
std::array<double, count> polynomials(double drive) {
    const double x = 2 * drive - 1;
    std::array<double, count> values{1, x};
    for (std::size_t i = 2; i < count; ++i)
        values[i] = 2 * x * values[i - 1] - values[i - 2];
    return values;
}

// Instruments err by a share of what they read, and in the dark by a share of a little light.
Triple readingScale(const Triple& measured, const Triple& white) {
    constexpr double littleLight = 0.01;
    Triple scale;
    for (int axis = 0; axis < 3; ++axis)
        scale[axis] = std::hypot(measured[axis], littleLight * white[axis]);
    return scale;
}

// The numbers for which the sum of the squared errors is least, after Levenberg and Marquardt.
template<class Errors>
VectorXd leastSquares(VectorXd numbers, const Errors& errorsOf) {
    constexpr int mostRounds = 40;
    constexpr double step = 1e-6, enoughProgress = 1e-9, strongestDamping = 1e9;
    VectorXd errors = errorsOf(numbers);
    double damping = 1e-3;
    for (int round = 0; round < mostRounds; ++round) {
        MatrixXd slopes(errors.size(), numbers.size());
        for (Eigen::Index i = 0; i < numbers.size(); ++i) {
            VectorXd moved = numbers;
            moved[i] += step;
            slopes.col(i) = (errorsOf(moved) - errors) / step;
        }
        MatrixXd normal(numbers.size(), numbers.size());
        for (Eigen::Index i = 0; i < numbers.size(); ++i)
            for (Eigen::Index j = 0; j <= i; ++j)
                normal(i, j) = normal(j, i) = slopes.col(i).dot(slopes.col(j));
        const VectorXd gradient = slopes.transpose() * errors;
        const double before = errors.squaredNorm();
        for (; damping < strongestDamping; damping *= 10) {
            MatrixXd damped = normal;
            damped.diagonal() *= 1 + damping;
            const VectorXd moved = numbers - Solver(damped).solve(gradient);
            const VectorXd movedErrors = errorsOf(moved);
            if (movedErrors.squaredNorm() < before) {
                numbers = moved;
                errors = movedErrors;
                damping /= 10;
                break;
            }
        }
        if (before - errors.squaredNorm() <= enoughProgress * before)
            break;
    }
    return numbers;
}

} // namespace

double DisplayModel::amount(const Triple& drive, int index) const {
    const Channel& channel = light.channels[index];
    const double pulled =
        drive[index] + channel.pull[0] * drive[(index + 1) % 3] + channel.pull[1] * drive[(index + 2) % 3];
    if (pulled <= 0)
        return 0;
    const auto curve = [&](double v) {
        const auto powers = polynomials<std::tuple_size_v<decltype(channel.exponent)>>(v);
        double exponent = 0;
        for (std::size_t i = 0; i < powers.size(); ++i)
            exponent += channel.exponent[i] * powers[i];
        return std::pow((v + toe) / (1 + toe), exponent);
    };
    constexpr double srgbExponent = 2.4;
    const double line = toe / (srgbExponent - 1); // ends where the curve is as steep
    return pulled < line ? curve(line) * pulled / line : curve(pulled);
}

Triple DisplayModel::sum(const Triple& drive) const {
    Triple sum = light.black;
    double least = std::numeric_limits<double>::max();
    for (int channel = 0; channel < 3; ++channel) {
        const double share = amount(drive, channel);
        least = std::min(least, share);
        for (int axis = 0; axis < 3; ++axis)
            sum[axis] += share * light.channels[channel].light[axis];
    }
    for (int axis = 0; axis < 3; ++axis)
        sum[axis] += least * light.common[axis];
    return sum;
}

DisplayModel::Terms DisplayModel::termsOf(const Triple& drive, int channel) {
    Terms terms;
    auto next = std::ranges::copy(polynomials<ownTerms>(drive[channel]), terms.begin()).out;
    const double a = drive[channel], b = drive[(channel + 1) % 3], c = drive[(channel + 2) % 3];
    for (const double term : {b, c, a * b, a * c, b * b, b * c, c * c, a * a * b, a * a * c, a * b * b, a * b * c,
                              a * c * c, b * b * b, b * b * c, b * c * c, c * c * c})
        *next++ = term;
    return terms;
}

int DisplayModel::degree(int term) {
    constexpr int linear = 2, square = 5;
    return term < ownTerms + linear ? 1 : term < ownTerms + linear + square ? 2 : 3;
}

Triple DisplayModel::xyz(const Triple& drive) const {
    Triple xyz = sum(drive);
    for (int channel = 0; channel < 3; ++channel) {
        const double share = amount(drive, channel);
        const Terms terms = termsOf(drive, channel);
        for (int axis = 0; axis < 3; ++axis) {
            const Terms& correction = corrections[channel][axis];
            double factor = 0;
            for (std::size_t i = 0; i < terms.size(); ++i)
                factor += correction[i] * terms[i];
            xyz[axis] += factor * share * light.channels[channel].light[axis];
        }
    }
    return xyz;
}

DisplayModel::DisplayModel(const MeasuredPatches& patches) {
    const auto white = patches.find(fullDrive);
    require(white != patches.end(), YK_NO_WHITE_PATCH);
    require(std::ranges::min(white->second) > 0, YK_TARGET_DATA_INVALID);
    constexpr double drift = 1.05; // a colour that is lighter by more is none of the instrument's errors
    require(std::ranges::all_of(patches, [&](const auto& patch) { return patch.second[1] < drift * white->second[1]; }),
            YK_WHITE_DARKER_THAN_PATCHES);
    constexpr std::size_t fewestPoints = 5; // of a tone curve
    for (int channel = 0; channel < 3; ++channel) {
        std::set<double> drives;
        for (const auto& [drive, xyz] : patches)
            drives.insert(drive[channel]);
        require(drives.size() >= fewestPoints, YK_TARGET_DATA_INVALID);
    }
    fitLight(patches);
    fitCorrections(patches);
}

void DisplayModel::fitLight(const MeasuredPatches& patches) {
    const Triple white = patches.at(fullDrive);

    // With a usual tone curve, black and the channels follow at once.
    MatrixXd influences = MatrixXd::Zero(4, 4);
    std::array<VectorXd, 3> products;
    products.fill(VectorXd::Zero(4));
    for (const auto& [drive, xyz] : patches) {
        const double scale = readingScale(xyz, white)[1];
        VectorXd amounts = VectorXd::Constant(4, 1 / scale);
        for (int channel = 0; channel < 3; ++channel)
            amounts[1 + channel] *= std::pow(drive[channel], usualGamma);
        influences += amounts * amounts.transpose();
        for (int axis = 0; axis < 3; ++axis)
            products[axis] += xyz[axis] / scale * amounts;
    }
    constexpr double leastShare = 1e-12; // below it, patches repeat what others tell
    const Solver solver(influences);
    require(solver.vectorD().minCoeff() > leastShare * solver.vectorD().maxCoeff(), YK_TARGET_DATA_INVALID);
    light = {};
    for (int axis = 0; axis < 3; ++axis) {
        const VectorXd lights = solver.solve(products[axis]);
        light.black[axis] = lights[0];
        for (int i = 0; i < 3; ++i)
            light.channels[i].light[axis] = lights[1 + i];
    }
    for (Channel& channel : light.channels)
        channel.exponent[0] = usualGamma;

    // From there, all numbers are fitted together. Those that most displays don't need have to earn their place.
    using Numbers = std::array<double, sizeof(Light) / sizeof(double)>;
    const auto use = [&](const VectorXd& row) {
        Numbers numbers;
        std::ranges::copy(row, numbers.begin());
        light = std::bit_cast<Light>(numbers);
    };
    const auto errorsOf = [&](const VectorXd& row) {
        use(row);
        std::vector<double> errors;
        for (const auto& [drive, measured] : patches) {
            const Triple scale = readingScale(measured, white), xyz = sum(drive);
            for (int axis = 0; axis < 3; ++axis)
                errors.push_back((xyz[axis] - measured[axis]) / scale[axis]);
        }
        for (const Channel& channel : light.channels) {
            for (std::size_t i = 1; i < channel.exponent.size(); ++i)
                errors.push_back(0.01 * double(i) * channel.exponent[i]);
            for (const double pull : channel.pull)
                errors.push_back(0.3 * pull);
        }
        for (int axis = 0; axis < 3; ++axis) {
            // Either there is none, or it is plain to see and costs no more.
            const double cost = 10 * light.common[axis] / white[axis];
            errors.push_back(cost / std::hypot(1, cost / 0.03));
        }
        return VectorXd(VectorXd::Map(errors.data(), Eigen::Index(errors.size())));
    };

    // Tone curves are powers from 0 on, or begin with a line like that of sRGB.
    constexpr double srgbToe = 0.055;
    const auto start = std::bit_cast<Numbers>(light);
    double least = std::numeric_limits<double>::max();
    std::pair<double, VectorXd> best;
    for (const double each : {0.0, srgbToe}) {
        toe = each;
        VectorXd numbers = leastSquares(VectorXd::Map(start.data(), start.size()), errorsOf);
        if (const double error = errorsOf(numbers).squaredNorm(); error < least) {
            least = error;
            best = {toe, std::move(numbers)};
        }
    }
    toe = best.first;
    use(best.second);
}

// How much the readings scatter and how large corrections are nobody tells: the figures count under which these very
// readings are likeliest.
void DisplayModel::fitCorrections(const MeasuredPatches& patches) {
    constexpr Eigen::Index ofBlack = 3 * terms, size = ofBlack + 1;
    constexpr double littleBlack = 0.01; // unit of the correction of black, as a share of white
    const Triple white = patches.at(fullDrive);

    struct Errors { // of X, Y or Z, and what the corrections do to them
        MatrixXd influences = MatrixXd::Zero(size, size);
        VectorXd products = VectorXd::Zero(size);
        double sum = 0;
    };
    std::array<Errors, 3> errors;
    for (const auto& [drive, measured] : patches) {
        const Triple scale = readingScale(measured, white), known = sum(drive);
        std::array<VectorXd, 3> influence;
        influence.fill(VectorXd(size));
        for (int channel = 0; channel < 3; ++channel) {
            const double share = amount(drive, channel);
            const Terms values = termsOf(drive, channel);
            for (int axis = 0; axis < 3; ++axis)
                influence[axis].segment<terms>(channel * terms) =
                    share * light.channels[channel].light[axis] / scale[axis] * VectorXd::Map(&values[0], terms);
        }
        for (int axis = 0; axis < 3; ++axis) {
            influence[axis][ofBlack] = littleBlack * white[axis] / scale[axis];
            const double error = (measured[axis] - known[axis]) / scale[axis];
            errors[axis].influences += influence[axis] * influence[axis].transpose();
            errors[axis].products += error * influence[axis];
            errors[axis].sum += error * error;
        }
    }

    double likeliest = -std::numeric_limits<double>::max();
    std::array<VectorXd, 3> solution;
    const auto consider = [&](double noise, const VectorXd& sizes) {
        double likelihood = 0;
        std::array<VectorXd, 3> numbers;
        for (int axis = 0; axis < 3; ++axis) {
            MatrixXd system = errors[axis].influences / (noise * noise);
            system.diagonal() += sizes.array().square().inverse().matrix();
            const Solver factor(system);
            numbers[axis] = factor.solve(errors[axis].products) / (noise * noise);
            likelihood -= double(patches.size()) * std::log(noise) + sizes.array().log().sum() +
                          factor.vectorD().array().log().sum() / 2 +
                          (errors[axis].sum - errors[axis].products.dot(numbers[axis])) / (2 * noise * noise);
        }
        if (likelihood > likeliest) {
            likeliest = likelihood;
            solution = numbers;
        }
    };
    for (const double own : {0.0003, 0.001, 0.003, 0.01, 0.03, 0.1})
        for (const double others : {0.0001, 0.0003, 0.001, 0.003, 0.01, 0.03}) {
            VectorXd sizes = VectorXd::Constant(size, own);
            for (int i = 0; i < ofBlack; ++i)
                sizes[i] = i % terms < ownTerms ? own / std::pow(1 + i % terms, 2) : others / degree(i % terms);
            for (const double noise : {0.0001, 0.0003, 0.001, 0.002, 0.003, 0.005, 0.01, 0.02})
                consider(noise, sizes);
        }

    for (int axis = 0; axis < 3; ++axis) {
        light.black[axis] = std::max(light.black[axis] + littleBlack * white[axis] * solution[axis][ofBlack], 0.0);
        for (int channel = 0; channel < 3; ++channel)
            std::copy_n(&solution[axis][channel * terms], terms, corrections[channel][axis].begin());
    }
}
