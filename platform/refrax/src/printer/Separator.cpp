#include "printer/Separator.h"

#include "core/Colour.h"
#include "printer/Hue.h"
#include "printer/Inks.h"

#include <algorithm>
#include <cmath>

namespace {

// Drivers of RGB printers see to the ink themselves.
double inkLimitOf(const ForwardModel& model, const PrinterParams& params) {
    return params.inkLimit && model.deviceSpace != YK_RGB ? params.inkLimit->ink / 100 : model.channels;
}

BlackGeneration blackRule(const PrinterParams& params) {
    BlackGeneration rule;
    rule.intelligentBlack = true;
    if (params.black)
        rule = *params.black;
    if (rule.K.empty())
        setPresetCurve(rule, 0, 100);
    return rule;
}

// From nothing in greys to all of the ink where half of its chroma is reached.
InkGeneration usualExtraInk() {
    return {.preserveGamut = true, .first = {0, 1, 1}, .second = {0, 56, 100}};
}

// How errors in L*, chroma and hue count. With lightness first, what gets darker in a picture gets darker in print, and
// colours beyond a cusp gather at the cusp. Yellow and magenta may turn to the printer's own, which are all that is
// clean; blue and green soon look like other colours. Two places give up more of their lightness: light cyans and
// sea greens, which lie so far above a printer's cusp that they would be nearly grey, and dark blues, which would be
// black all at once. Held by PrintPicturesWell, the weight of blue hues by KeepStrongColoursApart, dark blues by none.
Triple colourWeightsAt(const Triple& lab) {
    constexpr double cyanHue = 192, cyanRange = 30, greyChroma = 15, dark = 15, darkChroma = 8;
    const double chroma = std::max(chromaOf(lab), 1.0);
    const double green = std::max(-lab[1], 0.0) / chroma, blue = std::max(-lab[2], 0.0) / chroma;
    const double beside = std::remainder(labToLch(lab)[2] - cyanHue, 360);
    // Flat on top and over before green, or the way there would get lighter again.
    const double cyan = 0.25 * gaussian(beside * beside, cyanRange * cyanRange) * (1 - gaussian(chroma, greyChroma)),
                 darkBlue = 0.4 * blue * blue * gaussian(lab[0], dark) * (1 - gaussian(chroma, darkChroma));
    return {(1 - cyan) * (1 - darkBlue), 0.46 + cyan, 0.55 + 0.6 * green * green + 0.7 * blue * blue};
}

} // namespace

Separator::Separator(const ForwardModel& model, const PrinterParams& params)
    : model(model)
    , solver(model, inkLimitOf(model, params))
    , _mostTint(params.tableBits == 8 ? 0.7 : 0.86) { // tables of 8 bits add some; held by PrintPicturesWell
    if (model.deviceSpace != YK_RGB) {
        const BlackGeneration rule = blackRule(params);
        _blackCurve.emplace(rule.L, rule.K);
        _mostBlack = std::ranges::max(rule.K) / 100;
        _allBlackPossible = rule.useMaximumBlack;
        _blackOnlyByCurve = !rule.intelligentBlack;
        _blackLateness = std::max(std::lerp(8, 1, rule.width / 50), 1.0);
        // Held by AreSmoothWithNarrowTables and UseFurtherInksForTheirColours
        _blackFullness = std::lerp(0.88, 0.6, std::max(rule.width / 50 - 1, 0.0));
        // In the middle black fades at a chroma of 40; at 100 it never does.
        _blackFades = std::max(10.0, 40 * rule.width / std::max(100 - rule.width, 0.01));
    }
    for (int channel = processInks; channel < model.channels; ++channel) {
        const InkGeneration rule = params.extraInks[channel - processInks].value_or(usualExtraInk());
        InkAmounts solid{};
        solid[channel] = 1;
        const Triple lch = labToLch(model.print(solid).lab);
        _extraInks.push_back({.hue = lch[2],
                              .chroma = std::max(lch[1], 1.0),
                              .hueRange = 60 * std::pow(0.25, rule.hueLikeness / 100),
                              .neutralShare = rule.neutralAmount / 100,
                              .onlyByCurve = !rule.preserveGamut,
                              .share = MonotoneCurve(rule.second, rule.first)});
    }
    if (!_blackCurve) {
        findSamples();
        findDriversBlack();
        return;
    }
    findBlack();
    findGreys();
}

double Separator::targetExtra(const ExtraInk& ink, int channel, const Triple& lab) const {
    constexpr double hueBegins = 15; // chroma from which the hue counts in full; held by TakeFurtherInksSmoothly
    const auto [lightness, chroma, hue] = labToLch(lab);
    const double colourful = std::min(chroma / ink.chroma, 1.0);
    // If greys had more of several such inks, no other could take their colour away again.
    constexpr double mostOfGrey = 0.5; // held by UseFurtherInksForTheirColours
    const double share = std::min(ink.share(100 * colourful) * std::lerp(ink.neutralShare, 1.0, colourful),
                                  std::lerp(mostOfGrey, 1.0, colourful));
    const double likeness =
        std::lerp(1.0, gaussian(std::remainder(hue - ink.hue, 360), ink.hueRange), std::min(chroma / hueBegins, 1.0));
    // It makes colours pure, but black makes them dark: as that comes in, this ink needn't grow.
    const double most = model.mostCoverage(channel, lab), pure = std::min(model.pureCoverage(channel, lab), most);
    const double colour = std::min({chroma / hueBegins, ink.chroma / hueBegins, 1.0});
    return model.amount(channel, share * likeness * std::lerp(most, pure, colour));
}

// Intelligent black may exceed the curve, but never puts specks into light tones before the curve has begun.
double Separator::allowedBlack(double lightness) const {
    constexpr double lightTones = 84, perLightness = 0.015; // held by ExceedTheCurveOnlyIntelligently
    constexpr double ofCurve = 20;
    if (_blackOnlyByCurve)
        return curveBlack(lightness);
    return std::min(std::max(ofCurve * curveBlack(lightness), perLightness * (lightTones - lightness)), _mostBlack);
}

// As much black as there may be.
InkSolver::Target Separator::targetFor(const Triple& lab, double blackWeight) const {
    constexpr double extraWeight = 15; // held by TakeFurtherInksSmoothly
    InkSolver::Target target{.lab = lab, .colourWeights = colourWeightsAt(lab)};
    if (_blackCurve) {
        target.amounts[blackInk] = target.most[blackInk] = allowedBlack(lab[0]);
        target.amountWeights[blackInk] = blackWeight;
    }
    for (std::size_t i = 0; i < _extraInks.size(); ++i) {
        const int channel = processInks + int(i);
        target.amounts[channel] = targetExtra(_extraInks[i], channel, lab);
        target.amountWeights[channel] = extraWeight;
        if (_extraInks[i].onlyByCurve)
            target.most[channel] = target.amounts[channel];
    }
    return target;
}

InkAmounts Separator::withMostBlack(const Triple& lab, const InkAmounts& start) const {
    return solver.solve(targetFor(lab, clearly), start).amounts;
}

// Grey component replacement. A colour gets the black of the grey with the same component, less of it with its chroma.
// But where an ink is full there is no choice, and a colour needs all the black that it can take: the fuller its inks,
// the more it gets of that, so that black never has to leap in at the edge of the gamut.
double Separator::targetBlack(const Triple& lab, const InkAmounts& blackest) const {
    constexpr double tiny = 0.01, suddenness = 10; // held by AreSmoothWithNarrowTables
    const double most = blackest[blackInk], common = commonInk(blackest), ofCurve = curveBlack(lab[0]);
    const double asGrey =
        std::min((*_blackOfGreys)(greyComponent(blackest)), ofCurve) * gaussian(chromaOf(lab), _blackFades);
    InkAmounts colours = blackest;
    colours[blackInk] = 0;
    // Further inks share the work of those beside them.
    const double further = std::accumulate(colours.begin() + processInks, colours.end(), 0.0),
                 strongest = std::max({colours[0], colours[1], colours[2]}) + further;
    const double ofOne = (strongest - common) / std::max(1 - common, tiny);
    const double ofAll = (totalInk(colours) - 3 * common) / std::max(solver.inkLimit - most - 3 * common, tiny);
    // Before the curve has begun, even full colours get none.
    const double begun = 1 - std::pow(1 - ofCurve / std::max(_black.amounts[blackInk], tiny), suddenness);
    return std::lerp(asGrey, std::min(most, _black.amounts[blackInk]),
                     begun * std::pow(smoothStep(std::max(ofOne, ofAll) / _blackFullness), _blackLateness));
}

void Separator::findSamples() {
    constexpr int steps = 10;
    for (int number = 0; number < steps * steps * steps; ++number) {
        InkAmounts amounts{};
        for (int ink = 0, rest = number; ink < model.channels; ++ink, rest /= steps)
            amounts[ink] = (rest % steps + 0.5) / steps;
        _samples.push_back({amounts, hueLinear(model.print(amounts).lab)});
    }
}

InkAmounts Separator::startFor(const InkSolver::Target& target) const {
    // Drivers clip and fold their colours, and a search from afar gets lost in that.
    if (!_blackCurve) {
        const Triple colour = hueLinear(target.lab);
        const auto distance = [&](const InkSolver::Answer& sample) {
            const double l = sample.lab[0] - colour[0], a = sample.lab[1] - colour[1], b = sample.lab[2] - colour[2];
            return l * l + target.colourWeights[1] * target.colourWeights[2] * (a * a + b * b);
        };
        return std::ranges::min(_samples, {}, distance).amounts;
    }
    // From black there is no way back to dark colours, so the search begins with a lighter grey.
    constexpr double some = 0.3;
    InkAmounts start = target.amounts;
    std::fill_n(start.begin(), blackInk, some);
    start[blackInk] *= some * std::clamp(1 - target.lab[0] / 100, 0.0, 1.0);
    return start;
}

Separator::Clipped Separator::clip(const Triple& lab) const {
    // Delta E of the way out: that holds the inks at their ends when neighbours pull at them. Held by
    // KeepStrongColoursApart.
    constexpr double kept = 2;
    InkSolver::Target target = targetFor(lab, gently);
    InkSolver::Answer nearest = solver.solve(target, startFor(target));
    constexpr double firmer = 16; // for each Delta E
    // From afar, the least gain would seem worth changing one ink for another all at once.
    if (const double distance = deltaE76(lab, nearest.lab); distance > kept && !_extraInks.empty()) {
        for (int ink = processInks; ink < model.channels; ++ink)
            target.amountWeights[ink] += firmer * (distance - kept);
        nearest = solver.solve(target, nearest.amounts);
    }
    Clipped clipped{lab, {lab[0] - nearest.lab[0], lab[1] - nearest.lab[1], lab[2] - nearest.lab[2]}, nearest.amounts};
    if (clipped.distance() > kept)
        clipped.lab = labOfHueLinear(between(hueLinear(nearest.lab), hueLinear(lab), kept / clipped.distance()));
    return clipped;
}

Separator::Recipe Separator::recipe(const Clipped& clipped) const {
    constexpr double bareChroma = 0.05, greyWeight = 4;
    constexpr double greyChroma = 5; // held by AreSmoothWithNarrowTables
    InkSolver::Target target = targetFor(clipped.lab, firmly);
    if (clipped.lab[0] > 99.99 && chromaOf(clipped.lab) < bareChroma)
        return {target, {}};
    InkAmounts start = clipped.start;
    if (_blackCurve) {
        // Next to the greys their inks show the way.
        const InkAmounts blackest = withMostBlack(clipped.lab, start), grey = greyOf(clipped.lab[0]);
        const double greyness = gaussian(chromaOf(clipped.lab), greyChroma);
        target.amounts[blackInk] = std::lerp(targetBlack(clipped.lab, blackest), grey[blackInk], greyness);
        std::copy_n(grey.begin(), blackInk, target.amounts.begin());
        std::fill_n(target.amountWeights.begin(), blackInk, greyWeight * greyness * grey[blackInk]);
        start = between(blackest, grey, greyness);
    }
    return {target, solver.solve(target, start).amounts};
}
