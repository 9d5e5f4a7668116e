#pragma once

#include "printer/Driver.h"
#include "printer/ToneGain.h"

#include <Eigen/Dense>

// Learns the dot gains and the Neugebauer primaries of a printer from patches. The primaries follow from the gains by
// ridge regression, the gains from what that leaves by Gauss-Newton steps (variable projection).
class MixtureFit {
public:
    explicit MixtureFit(int inks);
    // The colour is the square root of XYZ, which adds up by area.
    void add(const InkAmounts& amounts, const Eigen::RowVector3d& root, double weight);
    void run();

    std::vector<ToneGain> gains;
    Eigen::MatrixX3d primaries; // roots of XYZ; bit 0 of a row's number is the first ink

private:
    struct Patch {
        InkAmounts amounts;
        Eigen::RowVector3d root; // by weight
        double weight;
    };
    struct Areas;
    struct GainEquations;
    void fitPrimaries();
    void improveGains();

    std::vector<Patch> _patches;
    Eigen::LLT<Eigen::MatrixXd> _normal; // of the primaries
};
