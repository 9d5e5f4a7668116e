#include "printer/Separator.h"

#include "core/Colour.h"
#include "printer/Hue.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int black = 3, processInks = 4;
constexpr int greySteps = 200;
constexpr double tolerance = 0.5; // Delta E that still counts as the same colour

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

double bell(double distance, double width) {
    return std::exp(-distance * distance / (2 * width * width));
}

} // namespace

Separator::Separator(const ForwardModel& model, const PrinterParams& params)
    : model(model)
    , solver(model, inkLimitOf(model, params)) {
    if (model.deviceSpace != YK_RGB) {
        const BlackGeneration rule = blackRule(params);
        blackCurve.emplace(rule.L, rule.K);
        mostBlack = std::ranges::max(rule.K) / 100;
        allBlackPossible = rule.useMaximumBlack;
        blackOnlyAsWished = !rule.intelligentBlack;
        // In the middle black fades at a chroma of 40; at 100 it never does.
        blackFades = std::max(10.0, 40 * rule.width / std::max(100 - rule.width, 0.01));
    }
    for (int channel = processInks; channel < model.channels; ++channel) {
        const InkGeneration rule = params.extraInks[channel - processInks].value_or(usualExtraInk());
        InkAmounts solid{};
        solid[channel] = 1;
        const Triple lch = labToLch(model.print(solid).lab);
        extraInks.push_back({.hue = lch[2],
                             .chroma = std::max(lch[1], 1.0),
                             .hueRange = 60 * std::pow(0.25, rule.hueLikeness / 100),
                             .neutralShare = rule.neutralAmount / 100,
                             .onlyAsWished = !rule.preserveGamut,
                             .share = MonotoneCurve(rule.second, rule.first)});
    }
    findGreys();
}

// Of a neutral as dark as the colour.
double Separator::curveBlack(double lightness) const {
    const double darkness = 100 * (100 - lightness) / (100 - darkestGrey);
    const double wished = std::clamp((*blackCurve)(darkness) / 100, 0.0, 1.0);
    // The most that is possible begins where the curve does, and is soon more than any colour can take.
    return allBlackPossible && wished > 0 ? mostBlack * std::pow(wished / mostBlack, 0.2) : wished;
}

double Separator::wishedExtra(const ExtraInk& ink, int channel, const Triple& lab) const {
    constexpr double hueBegins = 15; // chroma from which the hue counts in full
    const auto [lightness, chroma, hue] = labToLch(lab);
    const double colourful = std::min(chroma / ink.chroma, 1.0);
    const double share = ink.share(100 * colourful) * std::lerp(ink.neutralShare, 1.0, colourful);
    const double likeness =
        std::lerp(1.0, bell(std::remainder(hue - ink.hue, 360), ink.hueRange), std::min(chroma / hueBegins, 1.0));
    return model.amount(channel, share * likeness * model.mostCoverage(channel, lab));
}

InkSolver::Wish Separator::wishFor(const Triple& lab) const {
    constexpr double blackInsistence = 1, extraInsistence = 10; // Delta E: colours come first
    InkSolver::Wish wish;
    wish.lab = lab;
    wish.importance = {1, 0.6, 1.5}; // rather pale than of another hue
    if (blackCurve) {
        wish.insistence[black] = blackInsistence;
        wish.most[black] = blackOnlyAsWished ? curveBlack(lab[0]) : mostBlack;
    }
    for (std::size_t i = 0; i < extraInks.size(); ++i) {
        const int channel = processInks + int(i);
        wish.amounts[channel] = wishedExtra(extraInks[i], channel, lab);
        wish.insistence[channel] = extraInsistence;
        if (extraInks[i].onlyAsWished)
            wish.most[channel] = wish.amounts[channel];
    }
    return wish;
}

// Lightness counts little against neutrality there, and every ink has to be worth it: at last a lot more of them makes
// hardly a difference.
void Separator::findGreys() {
    InkSolver::Wish deepest{.importance = {0.1, 1, 1}};
    deepest.insistence.fill(0.6);
    if (blackCurve) {
        deepest.amounts[black] = deepest.most[black] = mostBlack;
        deepest.insistence[black] = 3;
    }
    InkAmounts amounts{};
    darkestGrey = solver.solve(deepest, amounts).lab[0];
    for (int step = 0; step <= greySteps; ++step) {
        const double lightness = std::lerp(100, darkestGrey, double(step) / greySteps);
        InkSolver::Wish wish = wishFor({lightness, 0, 0});
        double share = 0;
        if (blackCurve) {
            const auto [least, most] = blackRange(wish, amounts);
            const double range = most.amounts[black] - least.amounts[black];
            wish.amounts[black] = curveBlack(lightness);
            share = range > 0 ? std::clamp((wish.amounts[black] - least.amounts[black]) / range, 0.0, 1.0) : 0;
        }
        const auto grey = solver.solve(wish, amounts);
        greys.push_back({step == 0 ? InkAmounts() : grey.amounts, grey.lab});
        blackShares.push_back(share);
        amounts = grey.amounts;
    }
}

// The mixtures with as little and as much black as a colour can have.
std::pair<InkSolver::Answer, InkSolver::Answer> Separator::blackRange(InkSolver::Wish wish, InkAmounts start) const {
    const auto with = [&](double amount) {
        wish.amounts[black] = start[black] = amount;
        return solver.solve(wish, start);
    };
    const InkSolver::Answer least = with(0);
    return {least, with(mostBlack)};
}

const Separator::Print& Separator::greyNear(double lightness) const {
    const double place = (100 - lightness) / (100 - darkestGrey) * greySteps;
    return greys[std::size_t(std::clamp(place + 0.5, 0.0, double(greySteps)))];
}

double Separator::blackShare(const Triple& lab) const {
    const double place = std::clamp((100 - lab[0]) / (100 - darkestGrey), 0.0, 1.0) * greySteps;
    const std::size_t before = std::size_t(place), after = std::min<std::size_t>(before + 1, greySteps);
    return std::lerp(blackShares[before], blackShares[after], place - double(before)) *
           bell(std::hypot(lab[1], lab[2]), blackFades);
}

// Every colour has the share of its possible black that the grey of its lightness has: where one of the other inks
// ends, black comes to its end together with them, and no ink changes its course.
InkSolver::Answer Separator::solveFrom(InkAmounts start, InkSolver::Wish wish) const {
    if (!blackCurve)
        return solver.solve(wish, start);
    const auto [least, most] = blackRange(wish, start);
    const double share = blackShare(wish.lab);
    for (int i = 0; i < model.channels; ++i)
        start[i] = std::lerp(least.amounts[i], most.amounts[i], share);
    wish.amounts[black] = start[black];
    return solver.solve(wish, start);
}

InkSolver::Answer Separator::nearest(const Triple& lab) const {
    const InkSolver::Wish wish = wishFor(lab);
    // What is wished of the extra inks leads past mixtures of the others.
    if (!extraInks.empty())
        return solveFrom(wish.amounts, wish);
    // From black there is no way back to dark colours, so the search begins with a lighter grey.
    return solveFrom(greyNear(std::lerp(50, lab[0], 0.6)).amounts, wish);
}

bool Separator::canPrint(const Triple& lab) const {
    const InkSolver::Wish wish = wishFor(lab); // however much black it takes
    const InkAmounts& start = extraInks.empty() ? greyNear(lab[0]).amounts : wish.amounts;
    return deltaE76(solver.solve(wish, start).lab, lab) < tolerance;
}

Separator::Print Separator::print(const Triple& lab) const {
    constexpr double bareChroma = 0.05;
    const double chroma = std::hypot(lab[1], lab[2]);
    if (lab[0] > 99.99 && chroma < bareChroma)
        return greys.front();
    InkSolver::Answer answer = nearest(lab);
    if (deltaE76(answer.lab, lab) > tolerance) {
        // What is left of its chroma has to have the hue that people see.
        const double reached = std::hypot(answer.lab[1], answer.lab[2]);
        const Triple paler = faded(lab, std::min(reached / std::max(chroma, bareChroma), 1.0));
        const double seenHue = hueAngle(paler[1], paler[2]);
        const Triple seen = lchToLab({lab[0], chroma, seenHue});
        const InkSolver::Answer better = solveFrom(answer.amounts, wishFor(seen));
        if (deltaE76(better.lab, seen) < deltaE76(answer.lab, seen) + tolerance)
            answer = better;
    }
    return {answer.amounts, answer.lab};
}

DeviceValues Separator::device(const Triple& labOnPaper) const {
    return deviceOf(print(labOnPaper).amounts, model.deviceSpace);
}
