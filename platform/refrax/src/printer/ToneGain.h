#pragma once

#include <array>

// The dot gain of an ink: from the amount that is asked for to the share of the paper that it covers, both 0 to 1. The
// curve's derivative is the square of a polynomial, so that no fit can ever make it fall.
class ToneGain {
public:
    static constexpr int coefficientCount = 4;
    using Coefficients = std::array<double, coefficientCount>; // of that polynomial; the constant one is 1

    ToneGain() { setCoefficients({}); } // a straight line
    static ToneGain usual();            // dots that grow by a fifth
    void setCoefficients(const Coefficients& coefficients);
    const Coefficients& coefficients() const { return _coefficients; }

    // Beyond both ends the curve goes straight on.
    double operator()(double amount) const;
    double slope(double amount) const;
    double amountFor(double coverage) const;               // 0 to 1
    Coefficients slopesByCoefficient(double amount) const; // what more of each would change

private:
    static constexpr int degree = 2 * coefficientCount + 1;
    // Powers of 2 * amount - 1, the constant first. All are 0 at amount 0.
    using Polynomial = std::array<double, degree + 1>;
    static Polynomial integral(const Polynomial& slope);
    static double value(const Polynomial& polynomial, double amount);

    Coefficients _coefficients;
    Polynomial _derivative, _curve;
    std::array<Polynomial, coefficientCount> _curveByCoefficient;
};
