#include "display/DisplayFit.h"

#include "core/Guard.h"
#include "display/DisplayChecks.h"

#include <Eigen/Cholesky>

#include <algorithm>
#include <bit>
#include <cmath>
#include <complex>
#include <future>
#include <limits>
#include <numbers>
#include <optional>

namespace {

// One way to solve equations for all fits here: each further one of Eigen's costs seconds of compiling.
using Eigen::MatrixXd;
using Eigen::VectorXd;
using Solver = Eigen::LDLT<MatrixXd>;

constexpr double harmlessError = 0.03, grossError = 1; // of a reading, as a share of it
constexpr double littleLight = 0.01;                   // as a share of white

// --- Readings and their errors

struct Sample : DisplayReading {
    double time = 0; // from 0 for the first of a run to 1 for its last
    Triple scale{};  // of its errors
    bool believed = true;
};
using Samples = std::vector<Sample>;

// Nearly the brightest reading of each axis: the very brightest may be wrong.
Triple roughWhite(const DisplayReadings& readings) {
    Triple white;
    for (int axis = 0; axis < 3; ++axis) {
        std::vector<double> values;
        for (const DisplayReading& reading : readings)
            values.push_back(reading.xyz[axis]);
        std::ranges::sort(values, std::greater());
        white[axis] = values[std::min(mostMisread(values.size()), values.size() - 1)];
    }
    return white;
}

// Instruments err by a share of what they read, and in the dark by a share of a little light.
Samples samplesOf(const DisplayReadings& readings, const Triple& white) {
    Samples samples;
    for (const DisplayReading& reading : readings) {
        Sample sample{reading, double(samples.size()) / double(readings.size() - 1)};
        for (int axis = 0; axis < 3; ++axis)
            sample.scale[axis] = std::hypot(reading.xyz[axis], littleLight * white[axis]);
        samples.push_back(sample);
    }
    // Sums round differently in another order, and the same readings are to give the same profile.
    std::ranges::stable_sort(samples, std::less<DisplayReading>());
    return samples;
}

Triple errorOf(const Sample& sample, const Triple& expected) {
    Triple error;
    for (int axis = 0; axis < 3; ++axis)
        error[axis] = (expected[axis] - sample.xyz[axis]) / sample.scale[axis];
    return error;
}

double length(const Triple& error) {
    return std::sqrt(error[0] * error[0] + error[1] * error[1] + error[2] * error[2]);
}

// The Geman-McClure loss: errors far below `reach` count as in least squares, those far beyond it all alike.
Triple softened(const Triple& error, double reach) {
    const double ratio = length(error) / reach;
    return 1 / std::sqrt(1 + ratio * ratio) * error;
}

// Readings are believed unless they lie several times as far from the model as most do, and further than
// `harmless`. True when that changes anything.
bool judge(Samples& samples, const DisplayModel& model, double harmless) {
    constexpr double timesUsual = 6;
    std::vector<double> errors;
    for (const Sample& sample : samples)
        errors.push_back(length(errorOf(sample, model.xyz(sample.drive))));
    const double limit = std::max(timesUsual * median(errors), harmless);
    bool changed = false;
    for (std::size_t i = 0; i < samples.size(); ++i)
        changed |= std::exchange(samples[i].believed, errors[i] < limit) != (errors[i] < limit);
    return changed;
}

// --- Black, the channels and their tone curves

// The numbers for which the sum of the squared errors is least, after Levenberg and Marquardt.
template<class Errors>
VectorXd leastSquares(VectorXd numbers, const Errors& errorsOf) {
    constexpr int mostRounds = 40;
    constexpr double step = 1e-6, enoughProgress = 1e-4, strongestDamping = 1e9;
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

// Of the readings of one patch: the darkest.
Triple dimmest(const Samples& samples, const Triple& drive) {
    Triple least;
    least.fill(std::numeric_limits<double>::max());
    for (const Sample& sample : samples)
        if (sample.drive == drive && sample.xyz[1] < least[1])
            least = sample.xyz;
    return least;
}

constexpr double plainlyMore = 1.1; // light than the channels' own, which only a white segment gives

// Whether white is plainly brighter than a channel and the two others together. One of these patches may be misread.
bool showsSegment(const Samples& samples) {
    const auto luminance = [&](const Triple& drive) { return dimmest(samples, drive)[1]; };
    // Each reading has the light of the room in it, too. Black itself may be misread, so the darkest one tells.
    const double black = std::ranges::min(samples, {}, [](const Sample& sample) { return sample.xyz[1]; }).xyz[1];
    const double white = luminance({1, 1, 1}) - black;
    int brighter = 0;
    for (int channel = 0; channel < 3; ++channel) {
        Triple alone{}, others{1, 1, 1};
        std::swap(alone[channel], others[channel]);
        brighter += white > plainlyMore * (luminance(alone) + luminance(others) - 2 * black);
    }
    return brighter >= 2;
}

// With a given tone curve, black and the channels follow from linear equations: iteratively reweighted least squares.
DisplayModel firstGuess(DisplayModel model, double gamma, const Samples& samples, const Triple& white) {
    constexpr int rounds = 8;
    constexpr double reach = 0.2, leastShare = 1e-12; // below it, patches repeat what others tell
    for (DisplayModel::Channel& channel : model.light.channels)
        channel.exponent[0] = gamma;
    for (int round = 0; round < rounds; ++round) {
        MatrixXd influences = MatrixXd::Zero(4, 4);
        std::array<VectorXd, 3> products;
        products.fill(VectorXd::Zero(4));
        for (const Sample& sample : samples) {
            VectorXd amounts = VectorXd::Ones(4);
            for (int channel = 0; channel < 3; ++channel)
                amounts[1 + channel] = model.amount(model.levelOf(sample.drive), channel);
            // Errors count against the light that is due: a reading that is wrongly dark would outweigh all others.
            const double due = std::hypot(amounts.tail(3).mean(), littleLight) * white[1];
            const double doubt =
                round == 0 ? 0 : length(errorOf(sample, model.sum(model.levelOf(sample.drive)))) / reach;
            const double weight = 1 / (std::max(sample.xyz[1], due) * std::hypot(1, doubt));
            amounts *= weight;
            influences += amounts * amounts.transpose();
            for (int axis = 0; axis < 3; ++axis)
                products[axis] += weight * sample.xyz[axis] * amounts;
        }
        const Solver solver(influences);
        require(solver.vectorD().minCoeff() > leastShare * solver.vectorD().maxCoeff(), YK_TARGET_DATA_INVALID);
        for (int axis = 0; axis < 3; ++axis) {
            const VectorXd lights = solver.solve(products[axis]);
            model.light.black[axis] = lights[0];
            for (int i = 0; i < 3; ++i)
                model.light.channels[i].light[axis] = lights[1 + i];
        }
    }

    // A white segment shows in every reading of white. No search finds it from nothing.
    constexpr double usualLateness = 0.2;
    const Triple sum = model.sum({1, 1, 1}), whole = dimmest(samples, {1, 1, 1});
    if (whole[1] > plainlyMore * sum[1]) {
        std::ranges::transform(whole, sum, model.light.common.begin(), std::minus());
        model.light.lateness = usualLateness;
    }
    return model;
}

// Up and down during a run, by 1 from the lowest to the highest.
struct Swing {
    double speed = 0, phase = 0;

    double at(double time) const { return std::cos(speed * time - phase) / 2; }
};

// What keeps bright patches darker than the sum of their channels: nothing, the panel, the instrument as a whole, or
// each of its sensors by itself.
enum class Limited { None, Panel, Instrument, Sensors };

// All numbers of a model's light, fitted together. Those that most displays don't need have to earn their place.
struct LightFit {
    DisplayModel model;
    bool clips = false;      // else it loses no drives at the bright end
    bool hasSegment = false; // a white one, whose curve only its maker knows. Else many a mishap would look like one
    Limited limited = Limited::None;
    std::optional<double> since{}; // none: nothing has changed during the run. Else when it did, or how
    Swing swing{};
    LightChange change{};
    std::array<Limit, 3> instrument{}; // of the light that it can read, as X, Y and Z; without sensors only Y counts
    double cost = 0;

    static constexpr double gradually = -1, swinging = -2;

    void improve(const Samples& samples, const Triple& white, double reach);
    VectorXd errors(const Samples& samples, const Triple& white, double reach) const;

private:
    struct Unknowns {
        DisplayModel::Light light;
        LightChange change;
        std::array<Limit, 3> instrument;
    };
    using Row = std::array<double, sizeof(Unknowns) / sizeof(double)>;

    void use(const VectorXd& numbers);
    double shareOfChange(double time) const;
};

double LightFit::shareOfChange(double time) const {
    if (since == swinging)
        return swing.at(time);
    return since == gradually ? time : since && time >= *since;
}

void LightFit::use(const VectorXd& numbers) {
    Row row;
    std::ranges::copy(numbers, row.begin());
    Unknowns unknowns = std::bit_cast<Unknowns>(row);
    if (!clips)
        unknowns.light.above = {};
    if (!hasSegment)
        unknowns.light.steeper = unknowns.light.flatter = 0;
    if (limited != Limited::Panel) {
        unknowns.light.power = {};
        unknowns.light.usage = {};
    }
    const bool isInstruments = limited == Limited::Instrument || limited == Limited::Sensors;
    instrument = isInstruments ? unknowns.instrument : std::array<Limit, 3>{};
    model.light = unknowns.light;
    change = since ? unknowns.change : LightChange{};
}

VectorXd LightFit::errors(const Samples& samples, const Triple& white, double reach) const {
    std::vector<double> errors;
    for (const Sample& sample : samples) {
        const double changed = shareOfChange(sample.time);
        Triple expected = model.sum(model.levelOf(sample.drive));
        if (limited == Limited::Instrument)
            expected = instrument[1].left(expected[1] / white[1], model.suddenness) * expected;
        for (int axis = 0; axis < 3 && limited == Limited::Sensors; ++axis)
            expected[axis] *= instrument[axis].left(expected[axis] / white[axis], model.suddenness);
        for (int axis = 0; axis < 3; ++axis)
            expected[axis] += changed * (change.backlight[axis] * expected[axis] + change.stray * white[axis]);
        std::ranges::copy(softened(errorOf(sample, expected), reach), std::back_inserter(errors));
    }
    for (const DisplayModel::Channel& channel : model.light.channels) {
        for (std::size_t i = 1; i < channel.exponent.size(); ++i)
            errors.push_back(0.01 * double(i) * channel.exponent[i]);
        for (const double pull : channel.pull)
            errors.push_back(0.3 * pull);
    }
    // Either there is none, or it is plain to see and costs no more.
    const auto costOnce = [&](double cost) { errors.push_back(cost / std::hypot(1, cost / 0.03)); };
    for (int axis = 0; axis < 3; ++axis)
        costOnce(10 * model.light.common[axis] / white[axis]);
    costOnce(0.1 * model.light.steeper);
    costOnce(0.1 * model.light.flatter);
    errors.push_back(0.01 * model.light.lateness);
    for (const double usage : model.light.usage)
        errors.push_back(0.1 * usage);
    // More drive never gives less light.
    errors.push_back(std::max(std::abs(model.light.power.lost) - 1, 0.0));
    return VectorXd::Map(errors.data(), Eigen::Index(errors.size()));
}

void LightFit::improve(const Samples& samples, const Triple& white, double reach) {
    const auto errorsOf = [&](const VectorXd& numbers) {
        use(numbers);
        return errors(samples, white, reach);
    };
    const Row start = std::bit_cast<Row>(Unknowns{model.light, change, instrument});
    cost = errorsOf(leastSquares(VectorXd::Map(start.data(), start.size()), errorsOf)).squaredNorm();
}

// From far to near (graduated non-convexity): first the picture as a whole, then without what doesn't belong to it.
constexpr double reaches[] = {0.5, 0.15, 0.05};

// From a tone curve that is far off, all dark readings would look like bad ones.
DisplayModel bestGuess(const DisplayModel& shaped, const Samples& samples, const Triple& white) {
    std::vector<LightFit> guesses;
    for (const double gamma : {1.4, 1.8, 2.0, 2.2, 2.4, 2.8})
        guesses.push_back({firstGuess(shaped, gamma, samples, white)});
    const auto cost = [&](const LightFit& guess) { return guess.errors(samples, white, reaches[1]).squaredNorm(); };
    return std::ranges::min_element(guesses, {}, cost)->model;
}

// Tone curves are powers from 0 on or begin with a line like that of sRGB, and the panel may clip. A search doesn't
// find from one of these shapes to another, so each gets its own.
LightFit fitLight(const Samples& samples, const Triple& white, Limited limited = Limited::None, double suddenness = 1) {
    constexpr Limit usualLimit{1.1, 0.8};
    constexpr double srgbToe = 0.055, videoBlack = 16.0 / 255, videoWhite = 20.0 / 255;
    // A shape with more to it always fits a little better, so it has to fit much better.
    constexpr struct {
        double below, above, handicap;
    } shapes[] = {{0, 0, 1}, {0, videoWhite / 2, 1.15}, {0, 1.1 * videoWhite, 1.15}, {videoBlack, videoWhite, 1.25}};
    constexpr double noiseAtLeast = 1e-6; // what a reading costs: of two perfect fits the simpler one counts
    const bool hasSegment = showsSegment(samples);
    LightFit best{};
    double least = std::numeric_limits<double>::max();
    for (const auto& shape : shapes)
        for (const double toe : {0.0, srgbToe}) {
            DisplayModel shaped;
            shaped.toe = toe;
            shaped.suddenness = suddenness;
            shaped.below = shape.below;
            shaped.light.above.fill(shape.above);
            LightFit fit{bestGuess(shaped, samples, white), shape.above > 0, hasSegment, limited};
            fit.model.light.power = usualLimit;
            fit.instrument.fill(usualLimit);
            for (const double reach : reaches)
                fit.improve(samples, white, reach);
            const double cost = shape.handicap * (fit.cost + noiseAtLeast * double(samples.size()));
            if (cost < least) {
                least = cost;
                best = fit;
            }
        }
    return best;
}

// Panels of 6 bits that don't dither show the nearest of their steps, the one below, or cut the last bits off. Where
// that explains much of what a fit has left, the readings are of those steps.
DisplayReadings ofPanelSteps(const DisplayReadings& readings, const LightFit& unrounded, const Triple& white) {
    constexpr double steps = 63, much = 0.2;
    constexpr double (*ways[])(double) = {[](double value) { return std::round(steps * value / 255); },
                                          [](double value) { return std::floor(steps * value / 255); },
                                          [](double value) { return std::floor(value / 4); }};
    DisplayReadings likeliest = readings;
    double least = (1 - much) * unrounded.cost;
    for (const auto stepOf : ways) {
        DisplayReadings rounded = readings;
        for (DisplayReading& reading : rounded)
            for (double& drive : reading.drive)
                drive = stepOf(std::round(255 * drive)) / steps;
        LightFit fit = unrounded;
        fit.clips = false; // large steps can look like it
        fit.model.below = 0;
        for (const double reach : reaches)
            fit.improve(samplesOf(rounded, white), white, reach);
        if (fit.cost < least) {
            least = fit.cost;
            likeliest = std::move(rounded);
        }
    }
    return likeliest;
}

constexpr double bright = 0.15; // as a share of white

// Whether bright patches shine as the sum of their channels. One or two may merely be misread, but not white.
bool addsUp(const LightFit& fit, const Samples& samples, const Triple& white) {
    int misread = 0;
    bool isWhiteRight = false;
    for (const Sample& sample : samples) {
        const Triple expected = fit.model.sum(fit.model.levelOf(sample.drive));
        const bool isRight = length(errorOf(sample, expected)) < harmlessError;
        isWhiteRight |= isRight && sample.drive == Triple{1, 1, 1};
        misread += !isRight && expected[1] > bright * white[1];
    }
    return isWhiteRight && misread <= 2 && fit.model.light.common[1] > -harmlessError * white[1];
}

// Whether another fit costs so much less by chance. Noise shows in the dark, where no limit acts, and hardly in the
// luminances of bright patches: there everything has to be right.
bool isNoise(double less, const LightFit& fit, const Samples& samples, const Triple& white) {
    constexpr double byChance = 0.25;
    double noise = 0;
    for (const Sample& sample : samples) {
        const Triple expected = fit.model.sum(fit.model.levelOf(sample.drive)), error = errorOf(sample, expected);
        if (expected[1] < bright * white[1])
            noise += std::pow(length(softened(error, reaches[2])), 2);
        else if (std::abs(error[1]) > harmlessError)
            return false;
    }
    return less < byChance * noise;
}

// Where bright patches are too dark, the panel dims itself or the instrument doesn't follow. A panel dims by its power,
// of which blue takes as much as green. An instrument fails by the light that it sees, and that is mostly green.
LightFit limitedLight(const LightFit& unlimited, const Samples& samples, const Triple& white) {
    constexpr double oneReading = reaches[2] * reaches[2]; // what one costs that doesn't fit
    constexpr double softly = 8, suddenly = 40;
    std::vector<std::future<LightFit>> fits; // at the same time: each takes a while
    for (const Limited limited : {Limited::Panel, Limited::Instrument, Limited::Sensors})
        for (const double suddenness : {softly, suddenly})
            fits.push_back(std::async(std::launch::async,
                                      [=, &samples] { return fitLight(samples, white, limited, suddenness); }));
    const auto best = [&](std::size_t pair) {
        const LightFit soft = fits[2 * pair].get(), sudden = fits[2 * pair + 1].get();
        return soft.cost < sudden.cost ? soft : sudden;
    };
    const LightFit panel = best(0), whole = best(1), sensors = best(2);
    const LightFit& instrument = whole.cost < sensors.cost ? whole : sensors;
    // Where readings are noisy, more numbers always find something to explain.
    const double little = std::max(oneReading, unlimited.cost / 10);
    if (panel.cost + oneReading / 2 > unlimited.cost && instrument.cost + little > unlimited.cost)
        return unlimited;
    const double less = panel.cost - instrument.cost;
    require(less < oneReading / 20 || isNoise(less, panel, samples, white), YK_TARGET_DATA_INVALID);
    return panel;
}

// The reading from which on a change explains most. A few readings at either end are merely wrong ones.
double likeliestMoment(LightFit fit, const Samples& samples, const Triple& white, double reach) {
    const std::size_t margin = 2 * mostMisread(samples.size());
    std::pair best(std::numeric_limits<double>::max(), 0.5);
    for (std::size_t reading = margin; reading + margin < samples.size(); ++reading) {
        fit.since = (double(reading) - 0.5) / double(samples.size() - 1);
        best = std::min(best, {fit.errors(samples, white, reach).squaredNorm(), *fit.since});
    }
    return best.second;
}

// The strongest swing in the luminances that a model leaves unexplained: the peak of their periodogram.
Swing likeliestSwing(const DisplayModel& model, const Samples& samples, double reach) {
    constexpr double fewestReadings = 6; // of one swing: in a quicker beat the patches themselves take turns
    constexpr double step = 0.05;
    std::vector<double> errors;
    for (const Sample& sample : samples)
        errors.push_back(softened(errorOf(sample, model.sum(model.levelOf(sample.drive))), reach)[1]);
    Swing best;
    double strongest = 0;
    for (double swings = 1; swings * fewestReadings < double(samples.size()); swings += step) {
        const double speed = 2 * std::numbers::pi * swings;
        std::complex<double> sum;
        for (std::size_t i = 0; i < samples.size(); ++i)
            sum -= errors[i] * std::polar(1.0, speed * samples[i].time);
        if (std::abs(sum) > strongest) {
            strongest = std::abs(sum);
            best = {speed, std::arg(sum)};
        }
    }
    return best;
}

// How the light has changed during the run: gradually, up and down, or at once (change-point detection). Not at all,
// unless that explains much of what the steady fit has left.
LightChange changeDuring(const LightFit& steady, const Samples& samples, const Triple& white) {
    constexpr double much = 0.6;
    LightFit best = steady;
    best.cost *= much;
    for (const double since : {LightFit::gradually, LightFit::swinging, 0.2, 0.45, 0.75}) {
        LightFit fit = steady;
        fit.since = since;
        for (const double reach : reaches) {
            if (since == LightFit::swinging)
                fit.swing = likeliestSwing(fit.model, samples, reach);
            else if (since != LightFit::gradually && reach != reaches[0])
                fit.since = likeliestMoment(fit, samples, white, reach);
            fit.improve(samples, white, reach);
        }
        if (fit.cost < best.cost)
            best = fit;
    }
    return best.change;
}

// --- Corrections

// Ridge regression. How much the readings scatter and how large corrections are nobody tells: the figures count under
// which these very readings are likeliest (the marginal likelihood).
DisplayModel withCorrections(DisplayModel model, const Samples& samples, const Triple& white) {
    constexpr int terms = DisplayModel::terms, ownTerms = DisplayModel::ownTerms;
    constexpr Eigen::Index ofBlack = 3 * terms, size = ofBlack + 1;
    constexpr double littleBlack = 0.01; // unit of the correction of black, as a share of white

    struct Errors { // of X, Y or Z, and what the corrections do to them
        MatrixXd influences = MatrixXd::Zero(size, size);
        VectorXd products = VectorXd::Zero(size);
        double sum = 0;
    };
    std::array<Errors, 3> errors;
    for (const Sample& sample : samples) {
        const Triple level = model.levelOf(sample.drive), known = model.sum(level), &scale = sample.scale;
        std::array<VectorXd, 3> influence;
        influence.fill(VectorXd(size));
        for (int channel = 0; channel < 3; ++channel) {
            const double share = model.amount(level, channel);
            const DisplayModel::Terms values = DisplayModel::termsOf(level, channel);
            for (int axis = 0; axis < 3; ++axis)
                influence[axis].segment<terms>(channel * terms) =
                    share * model.light.channels[channel].light[axis] / scale[axis] * VectorXd::Map(&values[0], terms);
        }
        for (int axis = 0; axis < 3; ++axis) {
            influence[axis][ofBlack] = littleBlack * white[axis] / scale[axis];
            const double error = (sample.xyz[axis] - known[axis]) / scale[axis];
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
            likelihood -= double(samples.size()) * std::log(noise) + sizes.array().log().sum() +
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
                sizes[i] =
                    i % terms < ownTerms ? own / std::pow(1 + i % terms, 2) : others / DisplayModel::degree(i % terms);
            for (const double noise : {0.0001, 0.0003, 0.001, 0.002, 0.003, 0.005, 0.01, 0.02})
                consider(noise, sizes);
        }
    require(solution[0].size() > 0, YK_TARGET_DATA_INVALID); // under none of them are they likely at all

    for (int axis = 0; axis < 3; ++axis) {
        double& black = model.light.black[axis];
        black = std::max(black + littleBlack * white[axis] * solution[axis][ofBlack], 0.0);
        for (int channel = 0; channel < 3; ++channel)
            std::copy_n(&solution[axis][channel * terms], terms, model.corrections[channel][axis].begin());
    }
    return model;
}

Samples believed(Samples samples) {
    std::erase_if(samples, [](const Sample& sample) { return !sample.believed; });
    return samples;
}

// Fits and judges in turn. What only the corrections explain is believed once they have learnt it from its neighbours.
DisplayModel fitBelieved(LightFit fit, Samples& samples, const Triple& white, double harmlessAtFirst) {
    constexpr int mostRounds = 3;
    constexpr double unlimited = 1e3;
    DisplayModel model = fit.model;
    judge(samples, model, harmlessAtFirst);
    for (int round = 0; round < mostRounds; ++round) {
        const Samples good = believed(samples);
        fit.improve(good, white, unlimited);
        model = withCorrections(fit.model, good, white);
        if (!judge(samples, model, harmlessError))
            break;
    }
    return model;
}

// More than mishaps explain: it may be the model that is wrong.
bool doubtsTooMuch(const Samples& samples) {
    const Samples good = believed(samples);
    return samples.size() - good.size() > mostMisread(samples.size()) ||
           std::ranges::find(good, Triple{1, 1, 1}, &Sample::drive) == good.end();
}

} // namespace

DisplayModel fitDisplay(const DisplayReadings& given) {
    requireEnough(given);
    const Triple white = roughWhite(given);
    require(std::ranges::min(white) > 0, YK_TARGET_DATA_INVALID);
    Samples samples = samplesOf(given, white);
    LightFit fit = fitLight(samples, white);
    const DisplayReadings readings = ofPanelSteps(given, fit, white);
    if (readings != given) {
        samples = samplesOf(readings, white);
        fit = fitLight(samples, white);
    }
    if (!addsUp(fit, samples, white))
        fit = limitedLight(fit, samples, white);
    requireSteady(changeDuring(fit, samples, white));

    DisplayModel model = fitBelieved(fit, samples, white, harmlessError);
    // Where light doesn't simply add up, as in many projectors, all greys look like bad readings at first.
    if (doubtsTooMuch(samples))
        model = fitBelieved(fit, samples, white, grossError);
    requireAgreement(model, readings);
    requireDisplay(model);
    return model;
}
