#pragma once

#include "printer/ForwardModel.h"

// Finds inks for colours. Where several mixtures print the same colour, the one nearest to a wish is taken.
class InkSolver {
public:
    // At most that much ink may lie on one spot: 1 stands for one solid.
    InkSolver(const ForwardModel& model, double inkLimit)
        : inkLimit(inkLimit)
        , model(model) {}

    struct Wish {
        Triple lab{};               // on the paper
        Triple importance{1, 1, 1}; // of errors in L*, chroma and hue
        InkAmounts amounts{};       // as the separation would have them
        InkAmounts insistence{};    // Delta E that one solid more or less is worth
        InkAmounts least{};         // together below the ink limit
        InkAmounts most{1, 1, 1, 1, 1, 1, 1, 1};
    };
    struct Answer {
        InkAmounts amounts;
        Triple lab; // what they print
    };
    Answer solve(const Wish& wish, const InkAmounts& start) const;
    // One step of that way, which is enough where the start is nearly right.
    InkAmounts improved(const Wish& wish, const InkAmounts& start) const;

    const double inkLimit;
    const ForwardModel& model;

private:
    struct Found {
        Answer answer;
        double cost;
    };
    Found search(const Wish& wish, const InkAmounts& start) const;
    InkAmounts allowed(InkAmounts amounts, const Wish& wish) const;
};
