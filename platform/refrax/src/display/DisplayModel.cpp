/*
 * Predicts the light of a display from its drives and finds drives for wanted light. Drives become
 * levels from 0 to 1; each channel's curve turns them into shares of its light, which are dimmed
 * and added to black together with the common light, and corrections come on top. The methods read
 * the model's numbers and change none, so these must be in place first. The way back is a search
 * that runs through the same steps, beginning at the levels.
 */
#include "display/DisplayModel.h"

#include "display/NearestDrive.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace {

// Chebyshev's polynomials of a drive: from 0 to 1 they stay between -1 and 1.
template<std::size_t count>
std::array<double, count> polynomials(double drive) {
    const double x = 2 * drive - 1;
    std::array<double, count> values{1, x};
    // Each value needs the two before it, so count must be at least 2. A drive of 0.75 has x = 0.5
    // and gives 1, 0.5 and 2 * 0.5 * 0.5 - 1 = -0.5.
    for (std::size_t i = 2; i < count; ++i)
        values[i] = 2 * x * values[i - 1] - values[i - 2];
    return values;
}

} // namespace

// Far beyond the limit the inner power falls like 1 / ratio, so with all lost, amount times share
// levels off. At the limit, with a suddenness of 1 and half lost, 1 - 0.5 * (1 - 1 / 2) = 0.75 is
// left.
double Limit::left(double amount, double suddenness) const {
    constexpr double farBeyond = 100;
    const double ratio = std::clamp(std::abs(nearness) * amount, 0.0, farBeyond);
    return 1 - std::abs(lost) * (1 - std::pow(1 + std::pow(ratio, suddenness), -1 / suddenness));
}

Triple DisplayModel::levelOf(const Triple& drive) const {
    Triple level;
    // The divisor stays positive as long as `below` is under 0.75, the least that `highest`
    // returns.
    for (int channel = 0; channel < 3; ++channel)
        level[channel] = std::clamp((drive[channel] - below) / (highest(channel) - below), 0.0, 1.0);
    return level;
}

double DisplayModel::highest(int channel) const {
    constexpr double mostLost = 0.25;
    return 1 - std::min(std::abs(light.above[channel]), mostLost);
}

double DisplayModel::amount(const Triple& level, int index) const {
    const Channel& channel = light.channels[index];
    const double pulled =
        level[index] + channel.pull[0] * level[(index + 1) % 3] + channel.pull[1] * level[(index + 2) % 3];
    if (pulled <= 0)
        return 0;
    const auto curve = [&](double v) {
        const auto powers = polynomials<std::tuple_size_v<decltype(channel.exponent)>>(v);
        const double exponent = std::inner_product(powers.begin(), powers.end(), channel.exponent.begin(), 0.0);
        return std::pow((v + toe) / (1 + toe), exponent);
    };
    constexpr double srgbExponent = 2.4;
    // Line and curve have the same slope where v + toe = 2.4 * v: a toe of 0.055 gives 0.055 / 1.4
    // = 0.039. With other exponents they still meet there, but with a bend. Without a toe the line
    // has no length, and the division by it isn't reached.
    const double line = toe / (srgbExponent - 1); // ends where the curve is as steep
    return pulled < line ? curve(line) * pulled / line : curve(pulled);
}

double DisplayModel::dimmingAt(const Triple& level) const {
    if (light.power.lost == 0)
        return 1;
    double power = 0;
    // With a usage of 0 each channel weighs a third, so full white without pull has a power of 1
    // and a single full channel 1/3.
    for (int channel = 0; channel < 3; ++channel)
        power += std::max(1 + light.usage[channel], 0.0) / 3 * amount(level, channel);
    return light.power.left(power, suddenness);
}

Triple DisplayModel::sum(const Triple& level) const {
    Triple sum = light.black;
    double least = std::numeric_limits<double>::max();
    const double dimming = dimmingAt(level);
    for (int channel = 0; channel < 3; ++channel) {
        const double share = dimming * amount(level, channel);
        least = std::min(least, share);
        for (int axis = 0; axis < 3; ++axis)
            sum[axis] += share * light.channels[channel].light[axis];
    }
    const double start = std::clamp(light.lateness, 0.0, 0.9);
    constexpr double leastExponent = 1.3; // what comes in even earlier, no table can follow in the dark
    double segment = least;
    // Without start and steepness the two powers would cancel out, so `least` stays as it is. A
    // start of 0.5 turns a least share of 0.5 into ((0.73 - 0.5) / 0.5) ^ 2.2 = 0.18. The inner
    // maximum keeps negative numbers out of the power, which would give NaN.
    if (start > 0 || light.steeper != 0)
        segment = std::pow(std::max(std::pow(least, 1 / usualGamma) - start, 0.0) / (1 - start),
                           std::max(usualGamma + light.steeper, leastExponent));
    if (light.flatter > 0)
        segment = 1 - std::pow(std::max(1 - segment, 0.0), 1 + light.flatter);
    for (int axis = 0; axis < 3; ++axis)
        sum[axis] += segment * light.common[axis];
    return sum;
}

DisplayModel::Terms DisplayModel::termsOf(const Triple& level, int channel) {
    Terms terms;
    auto next = std::ranges::copy(polynomials<ownTerms>(level[channel]), terms.begin()).out;
    const double a = level[channel], b = level[(channel + 1) % 3], c = level[(channel + 2) % 3];
    // The order matters to `degree`: after the own terms come 2 linear ones, 5 squares and 9
    // cubes, 16 in all.
    for (const double term : {b, c, a * b, a * c, b * b, b * c, c * c, a * a * b, a * a * c, a * b * b, a * b * c,
                              a * c * c, b * b * b, b * b * c, b * c * c, c * c * c})
        *next++ = term;
    return terms;
}

int DisplayModel::degree(int term) {
    constexpr int linear = 2, square = 5;
    return term < ownTerms + linear ? 1 : term < ownTerms + linear + square ? 2 : 3;
}

Triple DisplayModel::corrected(const Triple& level) const {
    Triple xyz = sum(level);
    for (int channel = 0; channel < 3; ++channel) {
        const double share = amount(level, channel);
        const Terms terms = termsOf(level, channel);
        for (int axis = 0; axis < 3; ++axis) {
            const Terms& correction = corrections[channel][axis];
            double factor = 0;
            for (std::size_t i = 0; i < terms.size(); ++i)
                factor += correction[i] * terms[i];
            // Scaled by the channel's share, the correction vanishes where the channel gives no
            // light, so black stays as it was read into the model.
            xyz[axis] += factor * share * light.channels[channel].light[axis];
        }
    }
    return xyz;
}

Matrix3 DisplayModel::primaries() const {
    const Triple dark = xyz({});
    Matrix3 lights;
    for (int channel = 0; channel < 3; ++channel) {
        Triple alone{};
        alone[channel] = 1;
        const Triple shown = xyz(alone);
        for (int axis = 0; axis < 3; ++axis)
            lights.m[3 * axis + channel] = shown[axis] - dark[axis];
    }
    return lights;
}

// The search stays among the levels: beyond them nothing changes, so nothing would show the way back.
Triple DisplayModel::driveFor(const Triple& wanted, const std::function<Triple(const Triple&)>& colourOf,
                              const Triple& start) const {
    const auto colourAt = [&](const Triple& level) { return colourOf(corrected(level)); };
    // The start is turned into levels and the result back into drives, since `corrected` takes
    // levels.
    Triple drive = nearestDrive(colourAt, wanted, levelOf(start));
    for (int channel = 0; channel < 3; ++channel)
        drive[channel] = std::lerp(below, highest(channel), drive[channel]);
    return drive;
}
