#include "printer/PictureMapping.h"

#include "printer/Hue.h"

#include <lcms2.h>

#include <algorithm>
#include <cmath>

namespace {

double lightnessOf(double light) {
    return 116 * cie::root(light) - 16;
}

double lightOf(double lightness) {
    return cie::cube((lightness + 16) / 116);
}

// What makes a grey on the paper neutral by itself, or a share of that.
Triple tintOfNeutral(const Triple& paper, double share) {
    Triple tint;
    for (int axis = 0; axis < 3; ++axis)
        tint[axis] = std::lerp(1, whiteD50[axis] * paper[1] / paper[axis], share);
    return tint;
}

// How far a colour is on its way from the grey of its lightness to the edge of sRGB, which stands for all pictures.
double fullnessInPictures(const Triple& lab) {
    static const Matrix3 rgbOfXyz = srgbToXyz.inverse() * adaptation(whiteD50, whiteD65);
    constexpr double tiny = 1e-6;
    const Triple light = labToXyz(lab);
    const auto [least, most] = std::ranges::minmax(rgbOfXyz * light);
    return std::max((light[1] - least) / std::max(light[1], tiny), (most - light[1]) / std::max(1 - light[1], tiny));
}

} // namespace

Triple withOtherBlack(const Triple& lab, double black, double otherBlack) {
    const double scale = (1 - lightOf(otherBlack)) / (1 - lightOf(black));
    Triple light = labToXyz(lab);
    for (int axis = 0; axis < 3; ++axis)
        light[axis] = std::lerp(whiteD50[axis], light[axis], scale);
    return xyzToLab(light);
}

PictureMapping::PictureMapping(const Separator& separator, const PrinterParams& params)
    : blackOfPictures(params.profileVersion == 4 ? lightnessOf(cmsPERCEPTUAL_BLACK_Y) : 0)
    , _separator(separator)
    , _colourfulness(1 + 0.6 * (params.saturation - 50) / 100)
    , _contrast(0.6 * (params.contrast - 50) / 50)
    , _neutralTint(tintOfNeutral(separator.model.paper, params.neutralizeGray / 100.0)) {}

Triple PictureMapping::toned(const Triple& pictureLab, double colourfulness) const {
    const double black = _separator.black()[0];
    const double share = std::clamp((pictureLab[0] - blackOfPictures) / (100 - blackOfPictures), 0.0, 1.0);
    const double bent = share + _contrast * share * (1 - share) * (2 * share - 1);
    Triple light = labToXyz(withOtherBlack(withChroma(pictureLab, colourfulness), blackOfPictures, black));
    const double tinted = 1 - std::pow(share, 4); // the paper itself stays as it is
    for (int axis = 0; axis < 3; ++axis)
        light[axis] *= std::lerp(1, _neutralTint[axis], tinted);
    Triple lab = xyzToLab(light);
    lab[0] = withOtherBlack({std::lerp(blackOfPictures, 100, bent), 0, 0}, blackOfPictures, black)[0];
    return _separator.towardsBlack(lab);
}

// A soft knee without a map of the gamut: a colour is clipped to a gamut that is the narrower the further the colour is
// from the edge of its own. So the edge meets the edge, the printer's cusps take those of the pictures, and where the
// printer has all that the pictures have, nothing changes.
Separator::Clipped PictureMapping::fitted(const Triple& pictureLab, double fullness) const {
    constexpr double narrowest = 0.4, softness = 1.3, edge = 0.05; // held by KeepStrongColoursApart
    constexpr double greyChroma = 5;
    const double narrowed = narrowest * (1 - gaussian(chromaOf(pictureLab), greyChroma)) *
                            std::pow(std::clamp(1 - fullness, 0.0, 1.0), softness);
    Separator::Clipped clipped = _separator.clip(withChroma(toned(pictureLab, _colourfulness), 1 / (1 - narrowed)));
    clipped.lab = withChroma(clipped.lab, 1 - narrowed);
    clipped.missing = std::max(1 - narrowed / edge, 0.0) * clipped.missing; // further inside, all can be printed
    return clipped;
}

Separator::Clipped PictureMapping::operator()(const Triple& pictureLab) const {
    return fitted(pictureLab, fullnessInPictures(withOtherBlack(pictureLab, blackOfPictures, 0)));
}

Separator::Clipped PictureMapping::vivid(const Triple& pictureLab) const {
    constexpr double stronger = 1.25; // held by PrintPicturesWell
    return _separator.clip(toned(pictureLab, stronger * _colourfulness));
}

Triple PictureMapping::pictureOf(const Triple& labOnPaper) const {
    const Triple tint = _separator.towardsBlack({std::max(labOnPaper[0], _separator.black()[0]), 0, 0});
    return withOtherBlack({labOnPaper[0], labOnPaper[1] - tint[1], labOnPaper[2] - tint[2]}, _separator.black()[0],
                          blackOfPictures);
}
