#include "printer/InkSolver.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace {

using Row = std::array<double, mostChannels>;
using Square = std::array<Row, mostChannels>;

// What an error costs near one mixture of inks x: half of x * curvature * x, less slope * x. And what x may be.
struct Valley {
    int inks;
    Row most;
    double mostSum;
    Square curvature{};
    Row slope{};
};

double dot(const Triple& a, const Triple& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

// Cholesky's way to curvature * x = side for the inks that are free; the others stay 0.
class FreeInks {
public:
    FreeInks(const Valley& valley, const std::array<bool, mostChannels>& isFree) {
        for (int ink = 0; ink < valley.inks; ++ink)
            if (isFree[ink])
                inks[count++] = ink;
        for (int i = 0; i < count; ++i)
            for (int j = 0; j <= i; ++j) {
                double rest = valley.curvature[inks[i]][inks[j]];
                for (int k = 0; k < j; ++k)
                    rest -= root[i][k] * root[j][k];
                root[i][j] = i == j ? 1 / std::sqrt(std::max(rest, 1e-12)) : rest * root[j][j];
            }
    }

    Row solve(const Row& side) const {
        Row way{}, x{};
        for (int i = 0; i < count; ++i) {
            way[i] = side[inks[i]];
            for (int k = 0; k < i; ++k)
                way[i] -= root[i][k] * way[k];
            way[i] *= root[i][i];
        }
        for (int i = count - 1; i >= 0; --i) {
            for (int k = i + 1; k < count; ++k)
                way[i] -= root[k][i] * way[k];
            way[i] *= root[i][i];
            x[inks[i]] = way[i];
        }
        return x;
    }

private:
    std::array<int, mostChannels> inks;
    int count = 0;
    Square root; // its diagonal is inverted
};

// The way down to the lowest point that is allowed. It goes along the walls that it meets, and leaves those that would
// hold it back.
class Descent {
public:
    Descent(const Valley& valley, const Row& start)
        : valley(valley)
        , x(start) {
        isFree.fill(true);
    }

    Row lowestPoint() {
        constexpr int mostSteps = 6 * mostChannels;
        for (int step = 0; step < mostSteps; ++step)
            if (!meetsWall(straightWay()) && !leavesWall())
                break;
        return x;
    }

private:
    static constexpr double tiny = 1e-12;

    Row downhill() const {
        Row gradient{};
        for (int i = 0; i < valley.inks; ++i) {
            gradient[i] = valley.slope[i];
            for (int j = 0; j < valley.inks; ++j)
                gradient[i] -= valley.curvature[i][j] * x[j];
        }
        return gradient;
    }

    // To the lowest point of what is free.
    Row straightWay() {
        const FreeInks free(valley, isFree);
        Row way = free.solve(downhill());
        pressure = 0;
        if (isFull) {
            Row ones;
            ones.fill(1);
            const Row less = free.solve(ones);
            pressure = sum(way) / std::max(sum(less), tiny);
            for (int i = 0; i < valley.inks; ++i)
                way[i] -= pressure * less[i];
        }
        return way;
    }

    bool meetsWall(const Row& way) {
        double share = 1;
        int wall = none;
        for (int i = 0; i < valley.inks; ++i) {
            const double room = (way[i] > 0 ? valley.most[i] : 0) - x[i];
            if (isFree[i] && std::abs(way[i]) > tiny && room / way[i] < share) {
                share = std::max(0.0, room / way[i]);
                wall = i;
            }
        }
        if (!isFull && sum(way) > tiny && (valley.mostSum - sum(x)) / sum(way) < share) {
            share = std::max(0.0, (valley.mostSum - sum(x)) / sum(way));
            wall = none;
            isFull = true;
        }
        for (int i = 0; i < valley.inks; ++i)
            x[i] += share * way[i];
        if (wall != none) {
            x[wall] = way[wall] > 0 ? valley.most[wall] : 0;
            isFree[wall] = false;
        }
        return share < 1;
    }

    bool leavesWall() {
        double strongest = 1e-9;
        int wall = none;
        const Row push = downhill();
        for (int i = 0; i < valley.inks; ++i) {
            const double inwards = x[i] > 0 ? pressure - push[i] : push[i] - pressure;
            if (!isFree[i] && valley.most[i] > 0 && inwards > strongest) {
                strongest = inwards;
                wall = i;
            }
        }
        if (isFull && -pressure > strongest) {
            isFull = false;
            return true;
        }
        if (wall != none)
            isFree[wall] = true;
        return wall != none;
    }

    static double sum(const Row& row) { return std::accumulate(row.begin(), row.end(), 0.0); }

    static constexpr int none = -1;
    const Valley& valley;
    Row x;
    std::array<bool, mostChannels> isFree;
    bool isFull = false; // as much ink as there may be
    double pressure = 0; // against that limit
};

double largestDifference(const Row& one, const Row& other) {
    double largest = 0;
    for (std::size_t i = 0; i < one.size(); ++i)
        largest = std::max(largest, std::abs(one[i] - other[i]));
    return largest;
}

// Errors as they count for a wish: those of the hue apart from those along it.
class Errors {
public:
    explicit Errors(const InkSolver::Wish& wish)
        : importance(wish.importance) {
        if (const double chroma = std::hypot(wish.lab[1], wish.lab[2]); chroma > 0) {
            alongA = wish.lab[1] / chroma;
            alongB = wish.lab[2] / chroma;
        }
    }
    Triple operator()(const Triple& lab) const {
        return {importance[0] * lab[0], importance[1] * (alongA * lab[1] + alongB * lab[2]),
                importance[2] * (alongA * lab[2] - alongB * lab[1])};
    }

private:
    const Triple importance;
    double alongA = 1, alongB = 0;
};

// Near a mixture the printed colour changes evenly with each ink.
Valley valleyAt(const InkSolver::Wish& wish, const Row& amounts, const Triple& error,
                const std::array<Triple, mostChannels>& slopes, int inks, double inkLimit) {
    constexpr double steadiness = 1e-6; // where inks can take each other's place
    Valley valley{inks, wish.most, inkLimit};
    for (int i = 0; i < inks; ++i) {
        const double insistence = wish.insistence[i] * wish.insistence[i];
        valley.slope[i] = dot(slopes[i], error) + insistence * wish.amounts[i] + steadiness * amounts[i];
        valley.curvature[i][i] = insistence + steadiness;
        for (int j = 0; j < inks; ++j) {
            const double together = dot(slopes[i], slopes[j]);
            valley.slope[i] += together * amounts[j];
            valley.curvature[i][j] += together;
        }
    }
    return valley;
}

} // namespace

// The nearest mixture that keeps to the limits, more or less.
InkAmounts InkSolver::allowed(InkAmounts amounts, const InkAmounts& most) const {
    for (std::size_t i = 0; i < amounts.size(); ++i)
        amounts[i] = std::min(amounts[i], most[i]);
    const double sum = std::accumulate(amounts.begin(), amounts.end(), 0.0);
    if (sum > inkLimit)
        for (double& amount : amounts)
            amount *= inkLimit / sum;
    return amounts;
}

// Gauss and Newton's way. Where a step leads too far, half of it is tried.
InkSolver::Answer InkSolver::solve(const Wish& wish, const InkAmounts& start) const {
    constexpr int mostSteps = 20;
    // Where inks can take each other's place, the way to the wished mixture may lead past worse ones.
    const int freeSteps = model.channels > 3 ? 4 : 0;
    constexpr double sameAmount = 1e-4, sameCost = 1e-9;
    const Errors weighed(wish);
    InkAmounts next = allowed(start, wish.most), ahead = next;
    Answer best{next, {}};
    double least = std::numeric_limits<double>::max(), share = 1;
    for (int step = 0; step < mostSteps; ++step) {
        const ForwardModel::Print print = model.print(next);
        const Triple error =
            weighed({wish.lab[0] - print.lab[0], wish.lab[1] - print.lab[1], wish.lab[2] - print.lab[2]});
        double cost = dot(error, error);
        for (int i = 0; i < model.channels; ++i)
            cost += std::pow(wish.insistence[i] * (wish.amounts[i] - next[i]), 2);
        const bool isBetter = cost <= least + sameCost;
        if (isBetter) {
            least = cost;
            best = {next, print.lab};
        }
        if (isBetter || step < freeSteps) {
            std::array<Triple, mostChannels> slopes;
            for (int i = 0; i < model.channels; ++i)
                slopes[i] = weighed(print.slopes[i]);
            next = Descent(valleyAt(wish, next, error, slopes, model.channels, inkLimit), next).lowestPoint();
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
    return best;
}
