#include "printer/InkSolver.h"

#include "printer/Hue.h"
#include "printer/Inks.h"
#include "printer/QuadraticProgram.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

double dot(const Triple& a, const Triple& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

double largestDifference(const InkAmounts& one, const InkAmounts& other) {
    double largest = 0;
    for (std::size_t i = 0; i < one.size(); ++i)
        largest = std::max(largest, std::abs(one[i] - other[i]));
    return largest;
}

// Colour errors, weighted by lightness, chroma and hue.
class Errors {
public:
    explicit Errors(const InkSolver::Target& target)
        : sought(hueLinear(target.lab)) {
        constexpr double hueBegins = 10; // next to grey, one way is as good as another
        const double chroma = chromaOf(sought), a = chroma > 0 ? sought[1] / chroma : 1,
                     b = chroma > 0 ? sought[2] / chroma : 0;
        const auto [lightness, along, hue] = target.colourWeights;
        const double across = std::lerp(hue, along, gaussian(chroma, hueBegins));
        weights = {{lightness, 0, 0, 0, along * a, along * b, 0, -across * b, across * a}};
    }
    Triple of(const Triple& lab) const {
        const Triple colour = hueLinear(lab);
        return weights * Triple{sought[0] - colour[0], sought[1] - colour[1], sought[2] - colour[2]};
    }
    std::array<Triple, mostChannels> slopesOf(const Print& print, int inks) const {
        const Matrix3 weighed = weights * hueLinearSlopes(print.lab);
        std::array<Triple, mostChannels> slopes;
        for (int i = 0; i < inks; ++i)
            slopes[i] = weighed * print.slopes[i];
        return slopes;
    }

private:
    const Triple sought;
    Matrix3 weights;
};

// The target near some amounts, where the printed colour changes evenly with each ink (Gauss and Newton's
// linearisation). Damping shortens the step (Levenberg).
QuadraticProgram linearised(const InkSolver::Target& target, const InkAmounts& amounts, const Triple& error,
                            const std::array<Triple, mostChannels>& slopes, int inks, double inkLimit, double damping) {
    QuadraticProgram program{inks, target.least, target.most, inkLimit};
    for (int i = 0; i < inks; ++i) {
        const double weight = target.amountWeights[i] * target.amountWeights[i];
        program.linear[i] = dot(slopes[i], error) + weight * target.amounts[i] + damping * amounts[i];
        program.hessian[i][i] = weight + damping;
        for (int j = 0; j < inks; ++j) {
            const double together = dot(slopes[i], slopes[j]);
            program.linear[i] += together * amounts[j];
            program.hessian[i][j] += together;
        }
    }
    return program;
}

} // namespace

// The nearest mixture that keeps to the limits, more or less.
InkAmounts InkSolver::allowed(InkAmounts amounts, const Target& target) const {
    for (std::size_t i = 0; i < amounts.size(); ++i)
        amounts[i] = std::clamp(amounts[i], target.least[i], target.most[i]);
    const double sum = totalInk(amounts), least = totalInk(target.least);
    for (std::size_t i = 0; sum > inkLimit && i < amounts.size(); ++i)
        amounts[i] = std::lerp(target.least[i], amounts[i], (inkLimit - least) / (sum - least));
    return amounts;
}

// Where another ink becomes the least, the hidden black of a driver turns a corner, and a search may get stuck there.
// So each ink that could as well be the least is tried as that.
InkSolver::Answer InkSolver::solve(const Target& target, const InkAmounts& start) const {
    constexpr double corner = 0.04;
    Found best = search(target, start);
    if (!model.hasHiddenBlack())
        return best.answer;
    const std::array<double, 3> inks{best.answer.amounts[0], best.answer.amounts[1], best.answer.amounts[2]};
    const double least = std::ranges::min(inks);
    const auto couldBeLeast = [=](double amount) { return amount < least + corner; };
    for (std::size_t ink = 0; std::ranges::count_if(inks, couldBeLeast) > 1 && ink < inks.size(); ++ink)
        if (couldBeLeast(inks[ink])) {
            InkAmounts beside{inks[0], inks[1], inks[2]};
            beside[ink] = least - corner;
            best =
                std::min(best, search(target, beside), [](const Found& a, const Found& b) { return a.cost < b.cost; });
        }
    return best.answer;
}

// Gauss-Newton with step halving.
InkSolver::Found InkSolver::search(const Target& target, const InkAmounts& start) const {
    constexpr int mostSteps = 20;
    // Where inks can take each other's place, the way to the target may lead past worse ones.
    const int freeSteps = model.channels > 3 ? 4 : 0;
    constexpr double sameAmount = 3e-4, sameCost = 1e-9;
    constexpr double damping = 1e-6; // where inks can take each other's place
    const Errors errors(target);
    InkAmounts next = allowed(start, target), ahead = next;
    Answer best{next, {}};
    double least = std::numeric_limits<double>::max(), share = 1;
    for (int step = 0; step < mostSteps; ++step) {
        const Print print = model.print(next);
        const Triple error = errors.of(print.lab);
        double cost = dot(error, error);
        for (int i = 0; i < model.channels; ++i)
            cost += std::pow(target.amountWeights[i] * (target.amounts[i] - next[i]), 2);
        const bool isBetter = cost <= least + sameCost;
        if (isBetter) {
            least = cost;
            best = {next, print.lab};
        }
        if (isBetter || step < freeSteps) {
            const auto slopes = errors.slopesOf(print, model.channels);
            next = linearised(target, next, error, slopes, model.channels, inkLimit, damping).solve(next);
            if (isBetter) {
                ahead = next;
                share = 1;
            }
        } else {
            share /= 2;
            for (int i = 0; i < model.channels; ++i)
                next[i] = std::lerp(best.amounts[i], ahead[i], share);
        }
        if (largestDifference(next, best.amounts) < sameAmount)
            break;
    }
    return {best, least};
}

InkAmounts InkSolver::improved(const Target& target, const InkAmounts& start) const {
    constexpr double damping = 25; // nobody looks where the step has led; held by AreSmoothWithNarrowTables
    const Errors errors(target);
    const InkAmounts amounts = allowed(start, target);
    const Print print = model.print(amounts);
    const auto slopes = errors.slopesOf(print, model.channels);
    return linearised(target, amounts, errors.of(print.lab), slopes, model.channels, inkLimit, damping).solve(amounts);
}
