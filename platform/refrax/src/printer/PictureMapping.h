#pragma once

#include "printer/Separator.h"

// Perceptual gamut mapping: white becomes the paper, black the printer's, and chroma is compressed towards grey, so
// that all colours of pictures stay different from each other. Saturation, contrast and neutral greys are as the
// parameters say.
class PictureMapping {
public:
    PictureMapping(const Separator& separator, const PrinterParams& params);
    Separator::Clipped operator()(const Triple& pictureLab) const;
    Separator::Clipped
    vivid(const Triple& pictureLab) const; // for drawings, where strong colours count more than true ones
    // For colours of which it is known how near they are to the edge of their own gamut: 0 grey, 1 at the edge.
    Separator::Clipped fitted(const Triple& pictureLab, double fullness) const;

    // The way back for a printed colour, as far as black goes: the printer's becomes that of pictures.
    Triple pictureOf(const Triple& labOnPaper) const;

    const double blackOfPictures; // L*

private:
    Triple toned(const Triple& pictureLab, double colourfulness) const; // Lab on the paper

    const Separator& _separator;
    const double _colourfulness, _contrast;
    const Triple _neutralTint; // on the paper
};

// Black-point compensation: the light of all colours is scaled so that white stays and one neutral black (L*) becomes
// another.
Triple withOtherBlack(const Triple& lab, double black, double otherBlack);
