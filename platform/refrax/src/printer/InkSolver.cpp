#include "printer/InkSolver.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using Row = std::array<double, mostChannels>;
using Square = std::array<Row, mostChannels>;

// A parabola over the inks, sum of half * x' curvature x - slope x, and what x may be.
struct Valley {
    int inks;
    Square curvature{};
    Row slope{};
    Row least, most;
    double mostSum;
};

// The free inks' part of curvature * x = side; the others stay 0. Cholesky's way.
Row solved(const Valley& valley, const std::array<bool, mostChannels>& isFree, const Row& side) {
    Square root{};
    Row x{};
    for (int i = 0; i < valley.inks; ++i) {
        if (!isFree[i])
            continue;
        for (int j = 0; j <= i; ++j) {
            if (!isFree[j])
                continue;
            double rest = valley.curvature[i][j];
            for (int k = 0; k < j; ++k)
                rest -= root[i][k] * root[j][k];
            root[i][j] = i == j ? std::sqrt(std::max(rest, 1e-12)) : rest / root[j][j];
        }
        x[i] = side[i];
        for (int k = 0; k < i; ++k)
            x[i] -= root[i][k] * x[k];
        x[i] /= root[i][i];
    }
    for (int i = valley.inks - 1; i >= 0; --i) {
        if (!isFree[i])
            continue;
        for (int k = i + 1; k < valley.inks; ++k)
            x[i] -= root[k][i] * x[k];
        x[i] /= root[i][i];
    }
    return x;
}

// The lowest point that is allowed, from one that is. Walks along the walls it meets and leaves those that hold it back.
Row lowestPoint(const Valley& valley, Row x) {
    constexpr double tiny = 1e-12;
    std::array<bool, mostChannels> isFree;
    isFree.fill(true);
    bool fullSum = false;
    for (int steps = 0; steps < 6 * mostChannels; ++steps) {
        Row downhill{}; // minus the gradient
        for (int i = 0; i < valley.inks; ++i) {
            downhill[i] = valley.slope[i];
            for (int j = 0; j < valley.inks; ++j)
                downhill[i] -= valley.curvature[i][j] * x[j];
        }
        Row way = solved(valley, isFree, downhill);
        double pressure = 0; // against the limit of the sum
        if (fullSum) {
            Row ones;
            ones.fill(1);
            const Row less = solved(valley, isFree, ones);
            double waySum = 0, lessSum = 0;
            for (int i = 0; i < valley.inks; ++i) {
                waySum += way[i];
                lessSum += less[i];
            }
            pressure = lessSum > tiny ? waySum / lessSum : 0;
            for (int i = 0; i < valley.inks; ++i)
                way[i] -= pressure * less[i];
        }

        double share = 1, longest = 0;
        int wall = -1;
        double sum = 0, waySum = 0;
        for (int i = 0; i < valley.inks; ++i) {
            sum += x[i];
            waySum += way[i];
            longest = std::max(longest, std::abs(way[i]));
            const double room = way[i] > 0 ? valley.most[i] - x[i] : valley.least[i] - x[i];
            if (isFree[i] && std::abs(way[i]) > tiny && room / way[i] < share) {
                share = std::max(0.0, room / way[i]);
                wall = i;
            }
        }
        if (!fullSum && waySum > tiny && (valley.mostSum - sum) / waySum < share) {
            share = std::max(0.0, (valley.mostSum - sum) / waySum);
            wall = valley.inks;
        }
        for (int i = 0; i < valley.inks; ++i)
            x[i] += share * way[i];
        if (wall == valley.inks) {
            fullSum = true;
            continue;
        }
        if (wall >= 0) {
            x[wall] = way[wall] > 0 ? valley.most[wall] : valley.least[wall];
            isFree[wall] = false;
            continue;
        }

        // Nothing blocks any more: which wall would rather be left?
        double strongest = 1e-9;
        int leave = -1;
        for (int i = 0; i < valley.inks; ++i) {
            if (isFree[i])
                continue;
            double push = valley.slope[i] - pressure;
            for (int j = 0; j < valley.inks; ++j)
                push -= valley.curvature[i][j] * x[j];
            if (x[i] >= valley.most[i])
                push = -push;
            if (valley.least[i] < valley.most[i] && push > strongest) {
                strongest = push;
                leave = i;
            }
        }
        if (fullSum && -pressure > strongest) {
            fullSum = false;
            continue;
        }
        if (leave < 0)
            break;
        isFree[leave] = true;
    }
    return x;
}

} // namespace

InkAmounts InkSolver::allowed(InkAmounts amounts) const {
    const double sum = std::accumulate(amounts.begin(), amounts.end(), 0.0);
    if (sum > inkLimit)
        for (double& amount : amounts)
            amount *= inkLimit / sum;
    return amounts;
}

InkSolver::Answer InkSolver::solve(const Wish& wish, const InkAmounts& start) const {
    constexpr int mostSteps = 20;
    constexpr double near = 1e-5;
    // Errors are counted towards and across the wanted hue.
    const double chroma = std::hypot(wish.lab[1], wish.lab[2]);
    const double alongA = chroma > 0 ? wish.lab[1] / chroma : 1, alongB = chroma > 0 ? wish.lab[2] / chroma : 0;
    const auto weighed = [&](const Triple& lab) {
        return Triple{wish.importance[0] * lab[0], wish.importance[1] * (alongA * lab[1] + alongB * lab[2]),
                      wish.importance[2] * (alongA * lab[2] - alongB * lab[1])};
    };

    Valley valley{model.channels, {}, {}, {}, wish.most, inkLimit};
    InkAmounts amounts = start, best = start;
    Triple bestLab{};
    double least = 1e30;
    for (int step = 0;; ++step) {
        const ForwardModel::Print print = model.print(amounts);
        const Triple error =
            weighed({wish.lab[0] - print.lab[0], wish.lab[1] - print.lab[1], wish.lab[2] - print.lab[2]});
        double cost = error[0] * error[0] + error[1] * error[1] + error[2] * error[2];
        for (int i = 0; i < valley.inks; ++i)
            cost += std::pow(wish.insistence[i] * (wish.amounts[i] - amounts[i]), 2);
        if (cost < least) {
            least = cost;
            best = amounts;
            bestLab = print.lab;
        } else if (cost > least + 1e-9) {
            // Too far: half the way back.
            double moved = 0;
            for (int i = 0; i < valley.inks; ++i) {
                amounts[i] = (amounts[i] + best[i]) / 2;
                moved = std::max(moved, std::abs(amounts[i] - best[i]));
            }
            if (step == mostSteps || moved < near)
                return {best, bestLab};
            continue;
        }
        if (step == mostSteps)
            break;

        std::array<Triple, mostChannels> slopes;
        for (int i = 0; i < valley.inks; ++i)
            slopes[i] = weighed(print.slopes[i]);
        for (int i = 0; i < valley.inks; ++i) {
            const double own = wish.insistence[i] * wish.insistence[i];
            valley.slope[i] = own * wish.amounts[i];
            for (int axis = 0; axis < 3; ++axis)
                valley.slope[i] += slopes[i][axis] * error[axis];
            for (int j = 0; j < valley.inks; ++j) {
                valley.curvature[i][j] = i == j ? own + 1e-6 : 0;
                for (int axis = 0; axis < 3; ++axis)
                    valley.curvature[i][j] += slopes[i][axis] * slopes[j][axis];
            }
        }
        for (int i = 0; i < valley.inks; ++i)
            for (int j = 0; j < valley.inks; ++j)
                valley.slope[i] += (valley.curvature[i][j] - (i == j ? wish.insistence[i] * wish.insistence[i] : 0)) *
                                   amounts[j];
        const InkAmounts next = lowestPoint(valley, amounts);
        double moved = 0;
        for (int i = 0; i < valley.inks; ++i)
            moved = std::max(moved, std::abs(next[i] - amounts[i]));
        amounts = next;
        if (moved < near)
            break;
    }
    return {best, bestLab};
}
