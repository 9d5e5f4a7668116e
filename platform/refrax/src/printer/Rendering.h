#pragma once

// What becomes of colours before they are separated.

#include "printer/Separator.h"

#include <functional>

// The lightness that greys are printed with. It follows the wanted one from the paper down, but only as fast as the
// inks may rise: near black a little lightness takes a lot of them.
class GreyCurve {
public:
    GreyCurve(const Separator& separator, const std::function<double(double)>& wanted);
    double operator()(double lightness) const;

private:
    static constexpr int stepsPerUnit = 2;
    std::array<double, 100 * stepsPerUnit + 1> printed;
};

// Colours stay as they are, as far as the printer has them. Only the darkest greys give way to smooth inks.
class ExactMapping {
public:
    explicit ExactMapping(const Separator& separator)
        : greys(separator, std::identity()) {}
    Triple operator()(const Triple& labOnPaper) const;

private:
    GreyCurve greys;
};

// Fits the colours of pictures into what the printer has, so that all stay different from each other: white becomes the
// paper, black the darkest grey, and colours give way the more the further they lie outside. Saturation, contrast and
// neutral greys are as the parameters say.
class PictureMapping {
public:
    PictureMapping(const Separator& separator, const PrinterParams& params);
    Triple operator()(const Triple& pictureLab) const; // Lab on the paper
    Triple vivid(const Triple& pictureLab) const;      // for drawings, where strong colours count more than true ones

private:
    // Colours become paler on lines that meet the greys, and come a little closer to the middle one on their way. These
    // are the largest chromas on one line.
    struct Reach {
        double printer = 0, pictures = 0;
    };
    static constexpr int hues = 40, lines = 24; // by the grey that a line meets, from black to white
    Reach reach(double grey, double hue) const;
    // The untouched share is that of the printer's chroma within which colours keep theirs.
    Triple mapped(const Triple& pictureLab, double colourfulness, double untouched) const;
    Reach findReach(const Separator& separator, double grey, double hue) const;

    const double colourfulness;
    const double blackScale, blackOffset; // of the light: black of pictures becomes the printer's
    const Triple neutralTint;             // on the paper
    const GreyCurve greys;
    std::vector<Reach> reaches; // line after line
};
