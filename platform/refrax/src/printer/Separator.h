#pragma once

// From colours to inks. What pictures need before that is in Rendering.h.

#include "params/PrinterParams.h"
#include "printer/InkSolver.h"

#include <optional>
#include <vector>

class Separator {
public:
    // Ink limit, black and further inks are as the parameters say. The model has to live as long.
    Separator(const ForwardModel& model, const PrinterParams& params);

    // The device values for a colour as seen on the paper (which is 100, 0, 0 and gets no ink). Colours that the
    // printer hasn't got lead to the nearest one of their hue. Always the same answer; threads may ask at once.
    DeviceValues device(const Triple& labOnPaper) const;

    struct Print {
        InkAmounts amounts;
        Triple lab; // that they give, on the paper
    };
    Print print(const Triple& labOnPaper) const;
    bool canPrint(const Triple& labOnPaper) const;

    double inkLimit() const { return solver.inkLimit; } // 1 stands for one solid
    // L* of the darkest neutral. A little more might be had for a lot more ink.
    double darkest() const { return darkestGrey; }
    // Neutrals in equal steps of L*, from the paper to the darkest.
    const std::vector<Print>& neutrals() const { return greys; }

    const ForwardModel& model;

private:
    // An ink beside CMYK.
    struct ExtraInk {
        double hue;    // of its solid, in degrees
        double chroma; // as well
        double hueRange;
        double neutralShare;
        bool onlyAsWished;
        MonotoneCurve share; // over the percentage of its chroma
    };

    void findGreys();
    const Print& greyNear(double lightness) const;
    double curveBlack(double lightness) const;
    double blackShare(const Triple& lab) const;
    std::pair<InkSolver::Answer, InkSolver::Answer> blackRange(InkSolver::Wish wish, InkAmounts start) const;
    double wishedExtra(const ExtraInk& ink, int channel, const Triple& lab) const;
    InkSolver::Wish wishFor(const Triple& lab) const;
    InkSolver::Answer solveFrom(InkAmounts start, InkSolver::Wish wish) const;
    InkSolver::Answer nearest(const Triple& lab) const;

    InkSolver solver;
    std::optional<MonotoneCurve> blackCurve; // none for RGB printers
    double mostBlack = 1;
    double blackFades = 0; // at such a chroma
    bool allBlackPossible = false, blackOnlyAsWished = false;
    std::vector<ExtraInk> extraInks;
    double darkestGrey = 0;
    std::vector<Print> greys;
    std::vector<double> blackShares; // of what would be possible in each of them
};
