/*
 * Moves colours to where a printer can follow before inks are sought for them. A GreyCurve is
 * tabulated once from the separator's neutrals and gives the lightness for both mappings.
 * PictureMapping also tabulates how much chroma printer and pictures reach, by hue and by the grey
 * that a line meets. For each colour it then scales the light, takes the lightness from the curve,
 * finds the colour's line and shortens its chroma along that. All tables are made in the
 * constructors, so mapping a colour only reads them.
 */
#include "printer/Rendering.h"

#include "printer/Hue.h"
#include "printer/Parallel.h"

#include <lcms2.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr double middleGrey = 50;
constexpr double slant = 50; // chroma at which a colour is twice as far from the middle grey as the grey of its line

double bell(double distance, double width) {
    return std::exp(-distance * distance / (2 * width * width));
}

double lightnessOf(double light) {
    return 116 * cie::root(light) - 16;
}

double lightOf(double lightness) {
    return cie::cube((lightness + 16) / 116);
}

double lightnessOnLine(double grey, double chroma) {
    // At a chroma of 50, the line of grey 65 is at 50 + 15 * 2 = 80; at 25 it is at 72.5. Less
    // chroma thus means closer to the middle.
    return middleGrey + (grey - middleGrey) * (1 + chroma / slant);
}

double chromaOf(const Triple& lab) {
    return std::hypot(lab[1], lab[2]);
}

// The light of the darkest colour that pictures have in a profile's perceptual tables.
double pictureBlack(const PrinterParams& params) {
    return params.profileVersion == 4 ? cmsPERCEPTUAL_BLACK_Y : 0;
}

// What makes a grey on the paper neutral by itself, or a share of that.
Triple tintOfNeutral(const Triple& paper, double share) {
    Triple tint;
    for (int axis = 0; axis < 3; ++axis)
        tint[axis] = std::lerp(1, whiteD50[axis] * paper[1] / paper[axis], share);
    return tint;
}

} // namespace

// --- Greys

GreyCurve::GreyCurve(const Separator& separator, const std::function<double(double)>& wanted) {
    // Less than a fiftieth of a solid between two of 256 greys: tables bend between their points.
    constexpr double mostInk = 0.04 / stepsPerUnit;
    constexpr double stride = 0.1;
    const auto& greys = separator.neutrals();
    // Places are indices into the neutrals, taken as even steps of lightness from 100 down to the
    // darkest. There have to be at least two, as places are divided by the end.
    const double end = double(greys.size() - 1), depth = 100 - separator.darkest();
    const auto inksAt = [&](double place) {
        const std::size_t before = std::size_t(place), after = std::min(before + 1, greys.size() - 1);
        InkAmounts inks;
        for (std::size_t i = 0; i < inks.size(); ++i)
            inks[i] = std::lerp(greys[before].amounts[i], greys[after].amounts[i], place - double(before));
        return inks;
    };
    const auto mostRise = [](const InkAmounts& from, const InkAmounts& to) {
        double most = 0;
        for (std::size_t i = 0; i < to.size(); ++i)
            most = std::max(most, std::abs(to[i] - from[i]));
        return most;
    };
    double place = 0;
    for (int step = int(printed.size()) - 1; step >= 0; --step) {
        // With a darkest of 10, a wanted lightness of 55 is (100 - 55) / 90, half of the way to
        // the end.
        const double goal = std::clamp((100 - wanted(double(step) / stepsPerUnit)) / depth, 0.0, 1.0) * end;
        const InkAmounts before = inksAt(place);
        // Place never goes back, so the curve never gets lighter on the way down. Where the inks
        // would rise by more than mostInk it stops short of the goal, and later steps catch up if
        // they can.
        while (place < goal && mostRise(before, inksAt(std::min(place + stride, goal))) <= mostInk)
            place = std::min(place + stride, goal);
        printed[step] = 100 - place / end * depth;
    }
}

double GreyCurve::operator()(double lightness) const {
    const double place = std::clamp(lightness, 0.0, 100.0) * stepsPerUnit;
    // 33.3 is place 66.6, so 0.6 of the way from entry 66 to 67. At 100 both are the last entry.
    const std::size_t below = std::size_t(place), above = std::min(below + 1, printed.size() - 1);
    return std::lerp(printed[below], printed[above], place - double(below));
}

Triple ExactMapping::operator()(const Triple& lab) const {
    constexpr double greyChroma = 5;
    // Greys take the whole change, a chroma of 5 about 61% of it and a chroma of 15 about 1%, so
    // there is no edge between greys and colours.
    return {lab[0] + bell(chromaOf(lab), greyChroma) * (greys(lab[0]) - lab[0]), lab[1], lab[2]};
}

// --- Pictures

PictureMapping::PictureMapping(const Separator& separator, const PrinterParams& params)
    : colourfulness(1 + 0.6 * (params.saturation - 50) / 100)
    , blackScale((1 - lightOf(separator.darkest())) / (1 - pictureBlack(params)))
    , blackOffset(1 - blackScale)
    , neutralTint(tintOfNeutral(separator.model.paper, params.neutralizeGray / 100.0))
    , greys(separator,
            [&](double lightness) {
                // An S-curve that leaves 0, 0.5 and 1 in place. At a contrast of 100 a share of
                // 0.75 becomes 0.806 and 0.25 becomes 0.194. This uses blackScale and blackOffset
                // while greys is being built, so they have to be declared before it.
                const double share = lightness / 100, contrast = (params.contrast - 50) / 50.0;
                const double bent = share + contrast * 0.6 * share * (1 - share) * (2 * share - 1);
                return lightnessOf(blackOffset + blackScale * lightOf(100 * bent));
            })
    , reaches(hues * (lines + 1)) {
    inParallel(lines + 1, [&](std::size_t line) {
        for (int hue = 0; hue < hues; ++hue)
            reaches[line * hues + hue] = findReach(separator, 100.0 * double(line) / lines, 360.0 * hue / hues);
    });
}

PictureMapping::Reach PictureMapping::findReach(const Separator& separator, double grey, double hue) const {
    constexpr double stride = 10, most = 200;
    constexpr int halvings = 5;
    static const Matrix3 rgbOfXyz = srgbToXyz.inverse() * adaptation(whiteD50, whiteD65);
    const auto mostChroma = [&](const auto& includes) {
        const auto isInside = [&](double chroma) {
            return includes(labOfHueTrue(lchToLab({lightnessOnLine(grey, chroma), chroma, hue})));
        };
        // Looks for the first exit, not the farthest point inside, since a line may leave and come
        // in again. Five halvings of a stride of 10 leave an error of about 0.3.
        double outside = stride; // where the line leaves for the first time
        while (outside < most && isInside(outside))
            outside += stride;
        double inside = outside - stride;
        for (int i = 0; i < halvings; ++i) {
            const double middle = (inside + outside) / 2;
            (isInside(middle) ? inside : outside) = middle;
        }
        return inside;
    };
    const double black = lightOf(separator.darkest());
    return {mostChroma([&](const Triple& lab) { return separator.canPrint(lab); }), mostChroma([&](const Triple& lab) {
                // Takes the printer's black out again, so that the sRGB cube is measured as it
                // lies on the paper after scaling.
                Triple light = labToXyz(lab);
                for (int axis = 0; axis < 3; ++axis)
                    light[axis] = (light[axis] - black * whiteD50[axis]) / (1 - black);
                return std::ranges::all_of(rgbOfXyz * light,
                                           [](double channel) { return channel >= 0 && channel <= 1; });
            })};
}

PictureMapping::Reach PictureMapping::reach(double grey, double hue) const {
    const double line = std::clamp(grey / 100, 0.0, 1.0) * lines, turn = hue / 360 * hues;
    const int below = std::min(int(line), lines - 1), before = int(turn);
    Reach sum;
    for (const int above : {0, 1})
        for (const int after : {0, 1}) {
            const double weight = std::abs(1 - above - (line - below)) * std::abs(1 - after - (turn - before));
            const Reach& corner = reaches[(below + above) * hues + (before + after) % hues];
            sum.printer += weight * corner.printer;
            sum.pictures += weight * corner.pictures;
        }
    return sum;
}

Triple PictureMapping::operator()(const Triple& pictureLab) const {
    return mapped(pictureLab, colourfulness, 0.8);
}

Triple PictureMapping::vivid(const Triple& pictureLab) const {
    return mapped(pictureLab, 1.15 * colourfulness, 0.95);
}

Triple PictureMapping::mapped(const Triple& pictureLab, double colourfulness, double untouched) const {
    const double lightness = std::clamp(pictureLab[0], 0.0, 100.0);
    // Hardly fades before the light tones: still 0.94 at a lightness of 50, but 0 at 100.
    const double tinted = 1 - std::pow(lightness / 100, 4); // the paper itself stays as it is
    Triple light = labToXyz(pictureLab);
    for (int axis = 0; axis < 3; ++axis)
        light[axis] = std::lerp(1, neutralTint[axis], tinted) *
                      std::max(blackOffset * whiteD50[axis] + blackScale * light[axis], 0.0);
    Triple lab = xyzToLab(light);
    // The curve already contains contrast and black, so it starts from the picture's lightness,
    // not from the scaled light.
    lab[0] = greys(lightness);

    auto [l, chroma, hue] = labToLch(hueTrue(lab));
    chroma *= colourfulness;
    // The inverse of lightnessOnLine. It has to use the chroma after colourfulness, which is the
    // one shortened below.
    const double grey = middleGrey + (l - middleGrey) / (1 + chroma / slant);
    const auto [printer, pictures] = reach(grey, hue);
    // Beyond the untouched part chroma grows slower and slower, and ends where the printer does.
    const double room = (1 - untouched) * printer + 1e-6, beyond = (chroma - untouched * printer) / room;
    if (beyond > 0) {
        const double end = std::max((pictures - untouched * printer) / room, 1.0);
        // The slope is 1 where this begins, so no edge shows, and beyond = end gives exactly the
        // printer's reach. With 0.8 untouched, a printer's 60 and pictures' 100, a chroma of 72
        // becomes about 57.5 and 100 becomes 60. If pictures reach no further than the printer,
        // end is 1 and chroma stays.
        chroma = untouched * printer + room * beyond / (1 + beyond * (end - 1) / end);
    }
    return labOfHueTrue(lchToLab({lightnessOnLine(grey, chroma), chroma, hue}));
}
