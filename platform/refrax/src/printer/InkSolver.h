#pragma once

#include "printer/ForwardModel.h"

// Finds the inks for a colour: a least-squares problem with bounds and an ink limit, solved by Gauss-Newton steps, each
// of which is a quadratic program.
class InkSolver {
public:
    // At most that much ink may lie on one spot: 1 stands for one solid.
    InkSolver(const ForwardModel& model, double inkLimit)
        : inkLimit(inkLimit)
        , model(model) {}

    // Where several mixtures print the same colour, the weights of the amounts decide.
    struct Target {
        Triple lab{};                  // on the paper
        Triple colourWeights{1, 1, 1}; // of errors in L*, chroma and hue
        InkAmounts amounts{};          // as the separation would have them
        InkAmounts amountWeights{};    // Delta E that one solid more or less is worth
        InkAmounts least{};            // together below the ink limit
        InkAmounts most{1, 1, 1, 1, 1, 1, 1, 1};
    };
    struct Answer {
        InkAmounts amounts;
        Triple lab; // what they print
    };
    Answer solve(const Target& target, const InkAmounts& start) const;
    // One damped step, which is enough where the start is nearly right.
    InkAmounts improved(const Target& target, const InkAmounts& start) const;

    const double inkLimit;
    const ForwardModel& model;

private:
    struct Found {
        Answer answer;
        double cost;
    };
    Found search(const Target& target, const InkAmounts& start) const;
    InkAmounts allowed(InkAmounts amounts, const Target& target) const;
};
