/*
 * Evaluates and inverts a curve from 0 to 1 whose slope is a squared polynomial. setBends does the
 * costly part once: it squares, integrates and scales, and works out how the curve answers to each
 * bend. The other methods only evaluate what it stored.
 */
#include "printer/ToneGain.h"

#include <algorithm>
#include <cmath>

// Half the amount then covers about 0.67; the slope falls from about 1.75 to 0.41.
ToneGain ToneGain::usual() {
    ToneGain gain;
    gain.setBends({-0.35});
    return gain;
}

double ToneGain::value(const Polynomial& polynomial, double amount) {
    const double x = 2 * amount - 1;
    double sum = 0;
    for (auto factor = polynomial.rbegin(); factor != polynomial.rend(); ++factor)
        sum = sum * x + *factor;
    return sum;
}

ToneGain::Polynomial ToneGain::integral(const Polynomial& slope) {
    Polynomial sum{};
    for (int power = 1; power <= degree; ++power)
        sum[power] = slope[power - 1] / (2 * power);
    sum[0] = -value(sum, 0);
    return sum;
}

void ToneGain::setBends(const Bends& newBends) {
    bendings = newBends;
    std::array<double, freedoms + 1> root{1};
    std::ranges::copy(bendings, root.begin() + 1);

    rise = {};
    for (int i = 0; i <= freedoms; ++i)
        for (int j = 0; j <= freedoms; ++j)
            rise[i + j] += root[i] * root[j];
    // Never 0, as the root's constant is 1 and its square can't cancel out.
    const double whole = value(integral(rise), 1);
    for (double& factor : rise)
        factor /= whole;
    curve = integral(rise);

    // The derivative of a square is twice the root times the power that belongs to the bend.
    for (int bend = 0; bend < freedoms; ++bend) {
        Polynomial more{};
        for (int i = 0; i <= freedoms; ++i)
            more[i + bend + 1] = 2 * root[i] / whole;
        more = integral(more);
        const double end = value(more, 1); // the curve still has to end at 1
        for (int power = 0; power <= degree; ++power)
            curveByBend[bend][power] = more[power] - end * curve[power];
    }
}

// With the usual bend, 1.1 gives 1 plus 0.1 times the end slope, about 1.04.
double ToneGain::operator()(double amount) const {
    const double inside = std::clamp(amount, 0.0, 1.0);
    return value(curve, inside) + (amount - inside) * slope(inside);
}

double ToneGain::slope(double amount) const {
    return value(rise, std::clamp(amount, 0.0, 1.0));
}

// Newton's way, and where that leads out of what is known, half of it.
double ToneGain::amountFor(double coverage) const {
    constexpr double exact = 1e-12;
    double less = 0, more = 1;
    if (coverage <= 0 || coverage >= 1)
        return coverage <= 0 ? less : more;
    double amount = coverage;
    while (more - less > exact) {
        const double excess = value(curve, amount) - coverage, next = amount - excess / value(rise, amount);
        (excess < 0 ? less : more) = amount;
        if (std::abs(next - amount) < exact)
            return next;
        // Where the slope is 0 the step isn't finite, fails this test and is replaced by the
        // middle.
        amount = next > less && next < more ? next : (less + more) / 2;
    }
    return amount;
}

ToneGain::Bends ToneGain::bendSlopes(double amount) const {
    Bends slopes;
    std::ranges::transform(curveByBend, slopes.begin(),
                           [=](const Polynomial& polynomial) { return value(polynomial, amount); });
    return slopes;
}
