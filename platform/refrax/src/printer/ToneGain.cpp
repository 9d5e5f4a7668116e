#include "printer/ToneGain.h"

#include <algorithm>
#include <cmath>

ToneGain ToneGain::usual() {
    ToneGain gain;
    gain.setCoefficients({-0.35});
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

void ToneGain::setCoefficients(const Coefficients& coefficients) {
    _coefficients = coefficients;
    std::array<double, coefficientCount + 1> root{1};
    std::ranges::copy(_coefficients, root.begin() + 1);

    _derivative = {};
    for (int i = 0; i <= coefficientCount; ++i)
        for (int j = 0; j <= coefficientCount; ++j)
            _derivative[i + j] += root[i] * root[j];
    const double whole = value(integral(_derivative), 1);
    for (double& factor : _derivative)
        factor /= whole;
    _curve = integral(_derivative);

    for (int coefficient = 0; coefficient < coefficientCount; ++coefficient) {
        Polynomial more{};
        for (int i = 0; i <= coefficientCount; ++i)
            more[i + coefficient + 1] = 2 * root[i] / whole;
        more = integral(more);
        const double end = value(more, 1); // the curve still has to end at 1
        for (int power = 0; power <= degree; ++power)
            _curveByCoefficient[coefficient][power] = more[power] - end * _curve[power];
    }
}

double ToneGain::operator()(double amount) const {
    const double inside = std::clamp(amount, 0.0, 1.0);
    return value(_curve, inside) + (amount - inside) * slope(inside);
}

double ToneGain::slope(double amount) const {
    return value(_derivative, std::clamp(amount, 0.0, 1.0));
}

// Newton's way, and where that leads out of what is known, half of it.
double ToneGain::amountFor(double coverage) const {
    constexpr double exact = 1e-12;
    double less = 0, more = 1;
    if (coverage <= 0 || coverage >= 1)
        return coverage <= 0 ? less : more;
    double amount = coverage;
    while (more - less > exact) {
        const double excess = value(_curve, amount) - coverage, next = amount - excess / value(_derivative, amount);
        (excess < 0 ? less : more) = amount;
        if (std::abs(next - amount) < exact)
            return next;
        amount = next > less && next < more ? next : (less + more) / 2;
    }
    return amount;
}

ToneGain::Coefficients ToneGain::slopesByCoefficient(double amount) const {
    Coefficients slopes;
    std::ranges::transform(_curveByCoefficient, slopes.begin(),
                           [=](const Polynomial& polynomial) { return value(polynomial, amount); });
    return slopes;
}
