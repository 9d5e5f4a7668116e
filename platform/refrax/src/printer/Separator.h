#pragma once

#include "params/PrinterParams.h"
#include "printer/InkSolver.h"

#include <optional>
#include <vector>

// Separates a colour into inks: it is clipped to the gamut, gets its black by grey component replacement, and inks
// beside CMYK by its hue. What pictures need before that does PictureMapping, what tables need after it InkGrid.
// Colours are as seen on the paper, which is 100, 0, 0 and gets no ink. Threads may ask at once.
class Separator {
public:
    // Ink limit, black and further inks are as the parameters say. The model has to live as long.
    Separator(const ForwardModel& model, const PrinterParams& params);

    // The nearest colour in the gamut, where lightness counts most and chroma least.
    struct Clipped {
        Triple lab;       // can be printed, or lies just outside
        Triple missing;   // from the nearest print to the colour that was asked for
        InkAmounts start; // print about that

        double distance() const { return deltaE76({}, missing); }
    };
    Clipped clip(const Triple& lab) const;

    // The inks for such a colour, and the target that they answer.
    struct Recipe {
        InkSolver::Target target;
        InkAmounts amounts;
    };
    Recipe recipe(const Clipped& clipped) const;

    // A target for a colour that says no more than how errors count and how much there may be of each ink.
    InkSolver::Target boundsFor(const Triple& lab) const { return targetFor(lab, 0); }

    DeviceValues deviceFor(const Clipped& clipped) const { return model.deviceFor(recipe(clipped).amounts); }
    DeviceValues device(const Triple& lab) const { return deviceFor(clip(lab)); }

    // The colour that greys end in: neutral, unless a little tint makes it a lot darker. A little more depth might be
    // had for a lot more ink.
    const Triple& black() const { return _black.lab; }
    // Moves colours next to the greys onto the way to that black, and dull ones no further.
    Triple towardsBlack(const Triple& lab) const;

    const ForwardModel& model;
    const InkSolver solver;

private:
    // An ink beside CMYK.
    struct ExtraInk {
        double hue;    // of its solid, in degrees
        double chroma; // as well
        double hueRange;
        double neutralShare;
        bool onlyByCurve;
        MonotoneCurve share; // over the percentage of its chroma
    };
    // Delta E that one solid of black beside the target is worth: colours come first.
    static constexpr double gently = 0.5, clearly = 2, firmly = 6;

    InkSolver::Target targetFor(const Triple& lab, double blackWeight) const;
    double targetExtra(const ExtraInk& ink, int channel, const Triple& lab) const;
    double allowedBlack(double lightness) const;
    double targetBlack(const Triple& lab, const InkAmounts& blackest) const;
    InkAmounts withMostBlack(const Triple& lab, const InkAmounts& start) const;
    InkAmounts startFor(const InkSolver::Target& target) const;
    void findSamples();

    // --- SeparatorGreys.cpp
    InkSolver::Answer deepest(InkSolver::Target target, double tintPrice) const;
    InkSolver::Answer balancedBlack(double least) const;
    void findDriversBlack();
    void findBlack();
    void findGreys();
    double curveBlack(double lightness) const;
    InkAmounts greyOf(double lightness) const;

    std::optional<MonotoneCurve> _blackCurve; // none for RGB printers
    double _mostBlack = 1;
    double _blackFades = 0;    // at such a chroma
    double _blackLateness = 1; // the more, the fuller a colour has to be to get it back
    double _blackFullness = 1; // of a colour that gets all of it
    bool _allBlackPossible = false, _blackOnlyByCurve = false;
    std::vector<ExtraInk> _extraInks;

    const double _mostTint; // chroma of black
    InkSolver::Answer _black{};
    static constexpr double tintStride = 1;     // L*
    std::vector<Triple> _tints;                 // of the greys from black upwards that have one, a stride apart
    std::vector<InkAmounts> _greys;             // in equal steps of L*, from black to the paper
    std::optional<MonotoneCurve> _blackOfGreys; // by their grey component
    std::vector<InkSolver::Answer> _samples;    // of an RGB printer, their colours as hueLinear has them
};
