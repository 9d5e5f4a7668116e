// The separator's black, and the greys on the way there. All other colours lean on them.

#include "printer/Hue.h"
#include "printer/Inks.h"
#include "printer/Separator.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double mostApart = 0.29; // cyan, magenta and yellow of black; held by PrintPicturesWell

} // namespace

// The darkest mixture within the bounds of a target, if the square of its distance from its tint costs so much L*.
InkSolver::Answer Separator::deepest(InkSolver::Target target, double tintPrice) const {
    constexpr double below = 30; // so far away that every L* is worth about the same
    const InkSolver::Answer darkest = solver.solve(target, target.most);
    Triple aim = hueLinear({darkest.lab[0], target.lab[1], target.lab[2]});
    aim[0] -= below;
    target.lab = labOfHueLinear(aim);
    target.colourWeights = {1 / std::sqrt(2 * below), std::sqrt(tintPrice), std::sqrt(tintPrice)};
    return solver.solve(target, darkest.amounts);
}

// The driver has its own idea of black, and dark greys have to take on its tint. From a light one downwards, each is as
// neutral as the inks allow. Black is the last, unless a little lightness spares a lot of tint.
void Separator::findDriversBlack() {
    constexpr double lightest = 30, mostLost = 1.5, tintPrice = 2; // L*, the price for each Delta E
    constexpr double leastGain = 0.5, hardlyTinted = 0.1;
    const InkSolver::Answer darkest{{1, 1, 1}, model.print({1, 1, 1}).lab};
    std::vector<InkSolver::Answer> greys{solver.solve({.lab = {lightest, 0, 0}}, startFor({.lab = {lightest, 0, 0}}))};
    for (double lightness = lightest; lightness > darkest.lab[0]; lightness -= tintStride)
        greys.push_back(solver.solve({.lab = {lightness, 0, 0}, .colourWeights = {20, 1, 1}}, greys.back().amounts));
    greys.push_back(darkest);
    std::ranges::reverse(greys);

    const auto end = std::ranges::find_if(
        greys, [&](const InkSolver::Answer& grey) { return grey.lab[0] > darkest.lab[0] + mostLost; });
    const auto costOf = [](const InkSolver::Answer& grey) { return grey.lab[0] + tintPrice * chromaOf(grey.lab); };
    auto grey = std::ranges::min_element(greys.begin(), end, {}, costOf);
    if (costOf(*grey) > costOf(greys.front()) - leastGain)
        grey = greys.begin();
    _black = *grey;
    _tints = {black()};
    for (; grey != greys.end() && chromaOf(grey->lab) > hardlyTinted; ++grey)
        if (grey->lab[0] > black()[0] + tintStride * (double(_tints.size()) - 0.5))
            _tints.push_back(grey->lab);
}

// The darkest neutral whose cyan, magenta and yellow are at least so much. They stay near each other, or black would
// turn colourful as soon as the press wavers.
InkSolver::Answer Separator::balancedBlack(double least) const {
    InkSolver::Target target{.most = {}};
    std::fill_n(target.least.begin(), blackInk, least);
    std::fill_n(target.most.begin(), blackInk, std::min(least + mostApart, 1.0));
    target.most[blackInk] = _mostBlack;
    // A tint has to make it a lot darker. If it gets too strong, as much of it as there may be is kept.
    constexpr double cheap = 1, dear = 50; // held by AreSmoothWithNarrowTables and FindADeepBlack
    InkSolver::Answer answer = deepest(target, cheap);
    if (const double chroma = chromaOf(answer.lab); chroma > _mostTint) {
        const double kept = _mostTint / chroma;
        target.lab = {0, kept * answer.lab[1], kept * answer.lab[2]};
        answer = deepest(target, dear);
    }
    return answer;
}

// Black should be about as rich as the shadows before it. If it were poorer, inks would have to be taken back on the
// way; if much richer, they would have to leap. Prices are in L* for a solid, or for its square. Held by FindADeepBlack
// (what may be lost) and TakeFurtherInksSmoothly (the price of riches).
void Separator::findBlack() {
    constexpr double poorerPrice = 2, richerPrice = 40, lessBlackPrice = 1, tintPrice = 10;
    constexpr double stride = 0.02, shadowDarkness = 0.85, leastRichness = 0.25, mostLost = 2.5;
    std::vector<InkSolver::Answer> blacks;
    for (double least = 0; least + mostApart < 1 + stride && blackInk * least < solver.inkLimit; least += stride)
        blacks.push_back(balancedBlack(least));
    const auto plainCost = [&](const InkSolver::Answer& black) {
        return black.lab[0] + tintPrice * std::max(chromaOf(black.lab) - _mostTint, 0.0) -
               lessBlackPrice * black.amounts[blackInk];
    };
    _black = std::ranges::min(blacks, {}, plainCost);
    const InkSolver::Target unbalanced{.most = {1, 1, 1, _mostBlack}};
    const double lightest = std::max(deepest(unbalanced, tintPrice).lab[0] + mostLost, black()[0]);
    std::erase_if(blacks, [&](const InkSolver::Answer& black) { return black.lab[0] > lightest; });

    InkSolver::Target shadow = targetFor({std::lerp(100, black()[0], shadowDarkness), 0, 0}, firmly);
    shadow.amounts[blackInk] = curveBlack(shadow.lab[0]);
    const double richness = std::max(commonInk(solver.solve(shadow, _black.amounts).amounts), leastRichness);
    _black = std::ranges::min(blacks, {}, [&](const InkSolver::Answer& black) {
        const double more = commonInk(black.amounts) - richness;
        return plainCost(black) + more * (more > 0 ? richerPrice * more : -poorerPrice);
    });
    constexpr double tintEnds = 15; // L* above black
    for (double above = 0; above < tintEnds; above += tintStride)
        _tints.push_back((1 - above / tintEnds) * black());
}

Triple Separator::towardsBlack(const Triple& lab) const {
    constexpr double greyChroma = 10; // held by AreSmoothWithNarrowTables
    constexpr double dullChroma = 18; // dull colours aren't darker than black either; held by TakeFurtherInksSmoothly
    const double chroma = chromaOf(lab), above = lab[0] - black()[0], grey = gaussian(chroma, greyChroma);
    const auto tintAt = [this](std::size_t stride) { return stride < _tints.size() ? _tints[stride] : Triple{}; };
    const double strides = std::max(above, 0.0) / tintStride;
    const Triple tint = between(tintAt(std::size_t(strides)), tintAt(std::size_t(strides) + 1), std::fmod(strides, 1));
    return {lab[0] - gaussian(chroma, dullChroma) * std::min(above, 0.0), lab[1] + grey * tint[1],
            lab[2] + grey * tint[2]};
}

// Of a neutral as dark as the colour. The curve ends with what black has.
double Separator::curveBlack(double lightness) const {
    const double darkness = 100 * (100 - lightness) / (100 - black()[0]);
    const double share = std::clamp((*_blackCurve)(darkness) / 100, 0.0, 1.0);
    // The most that is possible begins where the curve does, and is soon more than any colour can take.
    return share > 0 ? _black.amounts[blackInk] *
                           (1 - std::pow(1 - std::min(share / _mostBlack, 1.0), _allBlackPossible ? 5 : 1))
                     : 0;
}

// From black upwards. Beneath much black the other inks hardly show, and would swing about for nothing: each grey keeps
// near the last, and where the curve would have them leap, black gives way.
void Separator::findGreys() {
    constexpr int steps = 50;
    constexpr double steadiness = 4; // Delta E for a solid; held by AreSmoothWithNarrowTables
    constexpr double fastest = 0.04; // solids for one L*
    const double stride = (100 - black()[0]) / steps;
    const auto colourAt = [&](int step) { return towardsBlack({black()[0] + step * stride, 0, 0}); };
    _greys = {_black.amounts};
    for (int step = 1; step <= steps; ++step) {
        const InkAmounts last = _greys.back();
        InkSolver::Target target = targetFor(colourAt(step), firmly);
        const double hidden = target.amounts[blackInk] = curveBlack(target.lab[0]);
        for (int ink = 0; ink < blackInk; ++ink) {
            target.amounts[ink] = last[ink];
            target.amountWeights[ink] = steadiness * hidden;
            target.least[ink] = hidden > 0 ? std::max(last[ink] - fastest * stride / hidden, 0.0) : 0;
        }
        // Where more black changes nothing, the search would find no way back to less.
        InkAmounts start = last;
        start[blackInk] = std::min(start[blackInk], model.amount(blackInk, model.mostCoverage(blackInk, target.lab)));
        _greys.push_back(solver.solve(target, start).amounts);
    }

    std::vector<double> components{0}, blacks{0};
    InkAmounts blackest{};
    for (int step = steps - 1; step >= 0; --step) {
        blackest = withMostBlack(colourAt(step), blackest);
        components.push_back(std::max(greyComponent(blackest), components.back()));
        blacks.push_back(_greys[step][blackInk]);
    }
    _blackOfGreys.emplace(components, blacks);
}

InkAmounts Separator::greyOf(double lightness) const {
    const double place =
        std::clamp((lightness - black()[0]) / (100 - black()[0]), 0.0, 1.0) * double(_greys.size() - 1);
    const std::size_t below = std::size_t(place), above = std::min(below + 1, _greys.size() - 1);
    return between(_greys[below], _greys[above], place - double(below));
}
