#pragma once

#include "printer/ForwardModel.h"

#include <span>
#include <vector>

// What is known of a printer before its chart is measured: usual inks, the colours of the further ones, and perhaps how
// its tones run. A tone is an ink's share of the way from paper to solid as the eye sees it, 0 to 1.
class ExpectedPrinter {
public:
    ExpectedPrinter(int deviceSpace, std::span<const Triple> extraInkLabs);

    // Takes the tones of each ink that has a ramp of its own among the patches, from the paper to the solid.
    void learnTones(std::span<const ChartPatch> ramps);

    InkAmounts tonesOf(const InkAmounts& amounts) const;
    InkAmounts amountsFor(const InkAmounts& tones) const;
    Triple lab(const InkAmounts& tones) const;

    const int deviceSpace;
    const int channels;

private:
    // Straight pieces that rise all the way, from 0, 0 to 1, 1.
    struct ToneCurve {
        std::vector<double> amounts{0, 1}, tones{0, 1};
    };
    static ToneCurve curveOf(int ink, int deviceSpace, std::span<const ChartPatch> ramps);

    const ForwardModel _inks;
    std::array<ToneCurve, mostChannels> _curves;
};
