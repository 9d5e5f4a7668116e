/*
 * Finds the least value of a small quadratic program under bounds and one limit on the sum. Each
 * round solves the equations of the variables that are not held at a bound, walks towards that
 * solution up to the first limit in the way, and holds that limit from then on. Only when a whole
 * step fits are the held limits tested, and the one that costs most is let go. The set of free
 * variables, the state of the sum and its multiplier carry over from round to round.
 */
#include "printer/QuadraticProgram.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using Vector = QuadraticProgram::Vector;
using FreeVariables = std::array<bool, mostChannels>;

double sumOf(const Vector& x) {
    return std::accumulate(x.begin(), x.end(), 0.0);
}

// H x = side for the free variables, by Cholesky's factorisation; the others stay 0.
class FreeEquations {
public:
    FreeEquations(const QuadraticProgram& program, const FreeVariables& isFree) {
        for (int i = 0; i < program.size; ++i)
            if (isFree[i])
                variables[count++] = i;
        for (int i = 0; i < count; ++i)
            for (int j = 0; j <= i; ++j) {
                double rest = program.hessian[variables[i]][variables[j]];
                for (int k = 0; k < j; ++k)
                    rest -= root[i][k] * root[j][k];
                // The floor keeps the pivot positive where the Hessian is singular or rounding
                // takes the rest below 0. For {{4, 2}, {2, 5}} the root becomes 1/2, then 2 * 1/2
                // = 1, then 1 / sqrt(5 - 1) = 1/2.
                root[i][j] = i == j ? 1 / std::sqrt(std::max(rest, 1e-12)) : rest * root[j][j];
            }
    }

    Vector solve(const Vector& side) const {
        Vector y{}, x{};
        for (int i = 0; i < count; ++i) {
            y[i] = side[variables[i]];
            for (int k = 0; k < i; ++k)
                y[i] -= root[i][k] * y[k];
            y[i] *= root[i][i];
        }
        // Back substitution with the transposed root: root[k][i] has k > i, as only the lower half
        // is ever filled.
        for (int i = count - 1; i >= 0; --i) {
            for (int k = i + 1; k < count; ++k)
                y[i] -= root[k][i] * y[k];
            y[i] *= root[i][i];
            x[variables[i]] = y[i];
        }
        return x;
    }

private:
    std::array<int, mostChannels> variables;
    int count = 0;
    std::array<Vector, mostChannels> root; // its diagonal is inverted
};

// The primal active-set method: steps to the least value on the active constraints take up those that they meet. Then
// the constraint with the most wrong multiplier is dropped, until there is none.
class ActiveSet {
public:
    ActiveSet(const QuadraticProgram& program, const Vector& start)
        : program(program)
        , x(start) {
        // A variable starts as held only if it is at the bound that the descent pushes it against.
        // The sum starts as not full even if it is: the first step that would raise it gets a
        // share of 0 and takes the limit up.
        const Vector slope = descent();
        for (std::size_t i = 0; i < x.size(); ++i)
            isFree[i] = slope[i] > 0 ? x[i] < program.most[i] : x[i] > program.least[i];
    }

    Vector solve() {
        constexpr int mostSteps = 6 * mostChannels;
        // The order of the calls matters, as multipliers mean something only after a whole step.
        // If the rounds run out, x keeps to the limits but need not be the least.
        for (int step = 0; step < mostSteps; ++step)
            if (!meetsConstraint(nextStep()) && !dropsConstraint())
                break;
        return x;
    }

private:
    static constexpr double tiny = 1e-12;
    static constexpr int none = -1;

    Vector descent() const { // the negative gradient
        Vector slope{};
        for (int i = 0; i < program.size; ++i) {
            slope[i] = program.linear[i];
            for (int j = 0; j < program.size; ++j)
                slope[i] -= program.hessian[i][j] * x[j];
        }
        return slope;
    }

    Vector nextStep() {
        const FreeEquations free(program, isFree);
        Vector step = free.solve(descent());
        sumMultiplier = 0;
        if (isSumFull) {
            // Takes out of the step what would change the sum. With H = 1 and a descent of (3, 1),
            // the multiplier is 4 / 2 = 2 and the step (1, -1).
            Vector ones;
            ones.fill(1);
            const Vector less = free.solve(ones);
            sumMultiplier = sumOf(step) / std::max(sumOf(less), tiny);
            for (int i = 0; i < program.size; ++i)
                step[i] -= sumMultiplier * less[i];
        }
        return step;
    }

    bool meetsConstraint(const Vector& step) {
        double share = 1;
        int bound = none;
        for (int i = 0; i < program.size; ++i) {
            // Room and step have the same sign, so their ratio is the share of the step that fits:
            // from 0.8 towards a most of 1, a step of 0.5 has a share of 0.2 / 0.5 = 0.4.
            const double room = (step[i] > 0 ? program.most[i] : program.least[i]) - x[i];
            if (isFree[i] && std::abs(step[i]) > tiny && room / step[i] < share) {
                share = std::max(0.0, room / step[i]);
                bound = i;
            }
        }
        if (!isSumFull && sumOf(step) > tiny && (program.mostSum - sumOf(x)) / sumOf(step) < share) {
            share = std::max(0.0, (program.mostSum - sumOf(x)) / sumOf(step));
            // The sum is met before the bound found above, which therefore stays free: a step
            // takes up one constraint at most.
            bound = none;
            isSumFull = true;
        }
        for (int i = 0; i < program.size; ++i)
            x[i] += share * step[i];
        if (bound != none) {
            // Set exactly, since dropsConstraint compares x with least to tell which bound holds
            // it.
            x[bound] = step[bound] > 0 ? program.most[bound] : program.least[bound];
            isFree[bound] = false;
        }
        return share < 1;
    }

    bool dropsConstraint() {
        double worst = 1e-9;
        int bound = none;
        const Vector slope = descent();
        for (int i = 0; i < program.size; ++i) {
            // The gain from leaving the bound, measured against the multiplier, because with a
            // full sum other variables must make way. At its least, a slope of 3 against a
            // multiplier of 2 gains 1.
            const double inwards = x[i] > program.least[i] ? sumMultiplier - slope[i] : slope[i] - sumMultiplier;
            if (!isFree[i] && program.most[i] > program.least[i] && inwards > worst) {
                worst = inwards;
                bound = i;
            }
        }
        // A negative multiplier means that a smaller sum would be better, so the limit no longer
        // holds anything back.
        if (isSumFull && -sumMultiplier > worst) {
            isSumFull = false;
            return true;
        }
        if (bound != none)
            isFree[bound] = true;
        return bound != none;
    }

    const QuadraticProgram& program;
    Vector x;
    FreeVariables isFree; // not at a bound
    bool isSumFull = false;
    double sumMultiplier = 0;
};

} // namespace

QuadraticProgram::Vector QuadraticProgram::solve(const Vector& start) const {
    return ActiveSet(*this, start).solve();
}
