#include "printer/InkSolver.h"

#include "printer/Hue.h"
#include "printer/Inks.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using Row = std::array<double, mostChannels>;
using Square = std::array<Row, mostChannels>;

// What an error costs near one mixture of inks x: half of x * curvature * x, less slope * x. And what x may be.
struct Valley {
    int inks;
    Row least, most;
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
        const Row push = downhill();
        for (std::size_t i = 0; i < x.size(); ++i)
            isFree[i] = push[i] > 0 ? x[i] < valley.most[i] : x[i] > valley.least[i];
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
            pressure = totalInk(way) / std::max(totalInk(less), tiny);
            for (int i = 0; i < valley.inks; ++i)
                way[i] -= pressure * less[i];
        }
        return way;
    }

    bool meetsWall(const Row& way) {
        double share = 1;
        int wall = none;
        for (int i = 0; i < valley.inks; ++i) {
            const double room = (way[i] > 0 ? valley.most[i] : valley.least[i]) - x[i];
            if (isFree[i] && std::abs(way[i]) > tiny && room / way[i] < share) {
                share = std::max(0.0, room / way[i]);
                wall = i;
            }
        }
        if (!isFull && totalInk(way) > tiny && (valley.mostSum - totalInk(x)) / totalInk(way) < share) {
            share = std::max(0.0, (valley.mostSum - totalInk(x)) / totalInk(way));
            wall = none;
            isFull = true;
        }
        for (int i = 0; i < valley.inks; ++i)
            x[i] += share * way[i];
        if (wall != none) {
            x[wall] = way[wall] > 0 ? valley.most[wall] : valley.least[wall];
            isFree[wall] = false;
        }
        return share < 1;
    }

    bool leavesWall() {
        double strongest = 1e-9;
        int wall = none;
        const Row push = downhill();
        for (int i = 0; i < valley.inks; ++i) {
            const double inwards = x[i] > valley.least[i] ? pressure - push[i] : push[i] - pressure;
            if (!isFree[i] && valley.most[i] > valley.least[i] && inwards > strongest) {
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

// Errors as they count for a wish: those of the hue that people see apart from those along it.
class Errors {
public:
    explicit Errors(const InkSolver::Wish& wish)
        : wished(hueTrue(wish.lab)) {
        constexpr double hueBegins = 10; // next to grey, one way is as good as another
        const double chroma = chromaOf(wished), a = chroma > 0 ? wished[1] / chroma : 1,
                     b = chroma > 0 ? wished[2] / chroma : 0;
        const auto [lightness, along, hue] = wish.importance;
        const double across = std::lerp(hue, along, bell(chroma, hueBegins));
        weights = {{lightness, 0, 0, 0, along * a, along * b, 0, -across * b, across * a}};
    }
    Triple of(const Triple& lab) const {
        const Triple colour = hueTrue(lab);
        return weights * Triple{wished[0] - colour[0], wished[1] - colour[1], wished[2] - colour[2]};
    }
    std::array<Triple, mostChannels> slopesOf(const ForwardModel::Print& print, int inks) const {
        const Matrix3 weighed = weights * hueTrueSlopes(print.lab);
        std::array<Triple, mostChannels> slopes;
        for (int i = 0; i < inks; ++i)
            slopes[i] = weighed * print.slopes[i];
        return slopes;
    }

private:
    const Triple wished;
    Matrix3 weights;
};

// Near a mixture the printed colour changes evenly with each ink. Steadiness shortens the step (Levenberg).
Valley valleyAt(const InkSolver::Wish& wish, const Row& amounts, const Triple& error,
                const std::array<Triple, mostChannels>& slopes, int inks, double inkLimit, double steadiness) {
    Valley valley{inks, wish.least, wish.most, inkLimit};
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
InkAmounts InkSolver::allowed(InkAmounts amounts, const Wish& wish) const {
    for (std::size_t i = 0; i < amounts.size(); ++i)
        amounts[i] = std::clamp(amounts[i], wish.least[i], wish.most[i]);
    const double sum = totalInk(amounts), least = totalInk(wish.least);
    for (std::size_t i = 0; sum > inkLimit && i < amounts.size(); ++i)
        amounts[i] = std::lerp(wish.least[i], amounts[i], (inkLimit - least) / (sum - least));
    return amounts;
}

// Where another ink becomes the least, the hidden black of a driver turns a corner, and a search may get stuck there.
// So each ink that could as well be the least is tried as that.
InkSolver::Answer InkSolver::solve(const Wish& wish, const InkAmounts& start) const {
    constexpr double corner = 0.04;
    Found best = search(wish, start);
    if (!model.hasHiddenBlack())
        return best.answer;
    const std::array<double, 3> inks{best.answer.amounts[0], best.answer.amounts[1], best.answer.amounts[2]};
    const double least = std::ranges::min(inks);
    const auto couldBeLeast = [=](double amount) { return amount < least + corner; };
    for (std::size_t ink = 0; std::ranges::count_if(inks, couldBeLeast) > 1 && ink < inks.size(); ++ink)
        if (couldBeLeast(inks[ink])) {
            InkAmounts beside{inks[0], inks[1], inks[2]};
            beside[ink] = least - corner;
            best = std::min(best, search(wish, beside), [](const Found& a, const Found& b) { return a.cost < b.cost; });
        }
    return best.answer;
}

// Gauss and Newton's way. Where a step leads too far, half of it is tried.
InkSolver::Found InkSolver::search(const Wish& wish, const InkAmounts& start) const {
    constexpr int mostSteps = 20;
    // Where inks can take each other's place, the way to the wished mixture may lead past worse ones.
    const int freeSteps = model.channels > 3 ? 4 : 0;
    constexpr double sameAmount = 3e-4, sameCost = 1e-9;
    constexpr double steadiness = 1e-6; // where inks can take each other's place
    const Errors errors(wish);
    InkAmounts next = allowed(start, wish), ahead = next;
    Answer best{next, {}};
    double least = std::numeric_limits<double>::max(), share = 1;
    for (int step = 0; step < mostSteps; ++step) {
        const ForwardModel::Print print = model.print(next);
        const Triple error = errors.of(print.lab);
        double cost = dot(error, error);
        for (int i = 0; i < model.channels; ++i)
            cost += std::pow(wish.insistence[i] * (wish.amounts[i] - next[i]), 2);
        const bool isBetter = cost <= least + sameCost;
        if (isBetter) {
            least = cost;
            best = {next, print.lab};
        }
        if (isBetter || step < freeSteps) {
            const auto slopes = errors.slopesOf(print, model.channels);
            next =
                Descent(valleyAt(wish, next, error, slopes, model.channels, inkLimit, steadiness), next).lowestPoint();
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

InkAmounts InkSolver::improved(const Wish& wish, const InkAmounts& start) const {
    constexpr double caution = 25; // nobody looks where the step has led
    const Errors errors(wish);
    const InkAmounts amounts = allowed(start, wish);
    const ForwardModel::Print print = model.print(amounts);
    const auto slopes = errors.slopesOf(print, model.channels);
    return Descent(valleyAt(wish, amounts, errors.of(print.lab), slopes, model.channels, inkLimit, caution), amounts)
        .lowestPoint();
}
