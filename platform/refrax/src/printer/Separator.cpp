#include "printer/Separator.h"

#include "core/Colour.h"
#include "printer/Hue.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int black = 3, processInks = 4;
constexpr int greySteps = 200;
constexpr double tolerance = 0.5; // Delta E that still counts as the same colour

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
    , solver(model, params.inkLimit ? params.inkLimit->ink / 100 : model.channels) {
    if (model.deviceSpace != YK_RGB) {
        const BlackGeneration rule = blackRule(params);
        blackCurve.emplace(rule.L, rule.K);
        mostBlack = std::ranges::max(rule.K) / 100;
        allBlackPossible = rule.useMaximumBlack;
        blackOnlyAsWished = !rule.intelligentBlack;
        // In the middle black fades at a chroma of 40; at 100 it never does.
        blackRange = std::max(10.0, 40 * rule.width / std::max(100 - rule.width, 0.01));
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

double Separator::wishedBlack(const Triple& lab) const {
    const double darkness = 100 * (100 - lab[0]) / (100 - darkestGrey);
    const double wished = std::clamp((*blackCurve)(darkness) / 100, 0.0, 1.0);
    const double greyness = bell(std::hypot(lab[1], lab[2]), blackRange);
    // The most that is possible begins where the curve does, and is soon more than any colour can take.
    return allBlackPossible ? mostBlack * std::pow(wished / mostBlack, 0.2) : wished * greyness;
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
    InkSolver::Wish wish;
    wish.lab = lab;
    wish.importance = {1, 0.6, 1.5}; // rather pale than of another hue
    if (blackCurve) {
        wish.amounts[black] = wishedBlack(lab);
        wish.insistence[black] = 1;
        wish.most[black] = blackOnlyAsWished ? wish.amounts[black] : mostBlack;
    }
    for (std::size_t i = 0; i < extraInks.size(); ++i) {
        const int channel = processInks + int(i);
        wish.amounts[channel] = wishedExtra(extraInks[i], channel, lab);
        wish.insistence[channel] = 1;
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
        const auto grey = solver.solve(wishFor({std::lerp(100, darkestGrey, double(step) / greySteps), 0, 0}), amounts);
        greys.push_back({step == 0 ? InkAmounts() : grey.amounts, grey.lab});
        amounts = grey.amounts;
    }
}

const Separator::Print& Separator::greyNear(double lightness) const {
    const double place = (100 - lightness) / (100 - darkestGrey) * greySteps;
    return greys[std::size_t(std::clamp(place + 0.5, 0.0, double(greySteps)))];
}

InkSolver::Answer Separator::nearest(const Triple& lab, const InkAmounts& start) const {
    const InkSolver::Wish wish = wishFor(lab);
    const auto solvedFrom = [&](InkAmounts amounts) {
        for (int i = 0; i < model.channels; ++i)
            amounts[i] = std::min(amounts[i], wish.most[i]);
        return solver.solve(wish, amounts);
    };
    if (extraInks.empty())
        return solvedFrom(start);
    // Beginning with what is wished of the extra inks leads past mixtures of the others.
    const InkSolver::Answer answer = solvedFrom(solver.allowed(wish.amounts));
    if (deltaE76(answer.lab, lab) < tolerance)
        return answer;
    const InkSolver::Answer other = solvedFrom(start);
    return deltaE76(other.lab, lab) < deltaE76(answer.lab, lab) ? other : answer;
}

bool Separator::canPrint(const Triple& lab) const {
    return deltaE76(nearest(lab, greyNear(lab[0]).amounts).lab, lab) < tolerance;
}

Separator::Print Separator::print(const Triple& lab) const {
    constexpr double bareChroma = 0.05;
    const double chroma = std::hypot(lab[1], lab[2]);
    if (lab[0] > 99.99 && chroma < bareChroma)
        return greys.front();
    InkSolver::Answer answer = nearest(lab, greyNear(lab[0]).amounts);
    if (deltaE76(answer.lab, lab) > tolerance) {
        // As colourful as it gets, and then of the hue that people see.
        const double reached = std::hypot(answer.lab[1], answer.lab[2]);
        answer = nearest(faded(lab, std::min(reached / std::max(chroma, bareChroma), 1.0)), answer.amounts);
    }
    return {answer.amounts, answer.lab};
}

DeviceValues Separator::device(const Triple& labOnPaper) const {
    return deviceOf(print(labOnPaper).amounts, model.deviceSpace);
}
