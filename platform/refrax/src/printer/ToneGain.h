#pragma once

#include <array>

// What an amount of ink becomes on paper, from 0 to 1 and 0 to 1: halftone dots grow, and thick layers add little. The
// slope is the square of a polynomial, so that no fit can ever make the curve fall.
class ToneGain {
public:
    static constexpr int freedoms = 4;
    using Bends = std::array<double, freedoms>;

    ToneGain() { setBends({}); } // a straight line
    static ToneGain usual();     // dots that grow by a fifth
    void setBends(const Bends& newBends);
    const Bends& bends() const { return bendings; }

    // Beyond both ends the curve goes straight on.
    double operator()(double amount) const;
    double slope(double amount) const;
    double amountFor(double coverage) const; // 0 to 1
    Bends bendSlopes(double amount) const;   // what more of each bend would change

private:
    static constexpr int degree = 2 * freedoms + 1;
    // Powers of 2 * amount - 1, the constant first. All are 0 at amount 0.
    using Polynomial = std::array<double, degree + 1>;
    static Polynomial integral(const Polynomial& slope);
    static double value(const Polynomial& polynomial, double amount);

    Bends bendings;
    Polynomial rise, curve;
    std::array<Polynomial, freedoms> curveByBend;
};
