#pragma once

#include "printer/Driver.h"
#include "science/ColourMath.h"

#include <vector>

// What inks print (Lab on the paper), with its derivatives by each ink.
struct Print {
    Triple lab;
    std::array<Triple, mostChannels> slopes;
};

// Radial basis functions over the coverages of the inks (inverse quadrics of width 1) for the errors that another model
// leaves, fitted by ridge regression.
class RadialCorrection {
public:
    struct Sample {
        InkAmounts coverage;
        Triple error; // Lab
        double weight;
    };
    // Spreads the centres over the samples.
    RadialCorrection(const std::vector<Sample>& samples, int inks);
    // Smoothness is the regularisation: 0 follows every sample, 100 trusts none by itself.
    void fit(const std::vector<Sample>& samples, int smoothness);

    void addTo(Print& print, const InkAmounts& coverage) const;
    // The value of each basis function.
    std::vector<double> values(const InkAmounts& coverage) const;

private:
    // Eight centres side by side, to be counted at once.
    static constexpr int lanes = 8;
    using Lanes [[gnu::vector_size(lanes * sizeof(float))]] = float;
    struct Centres {
        std::array<Lanes, mostChannels> coverage;
        std::array<Lanes, 3> factor; // of its basis function in L*, a* and b*
    };
    template<int inks>
    void addToInks(Print& print, const InkAmounts& coverage) const;

    const int _inks;
    std::vector<InkAmounts> _centres;
    std::vector<Centres> _groups;
};
