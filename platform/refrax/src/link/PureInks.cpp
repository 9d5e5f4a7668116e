/*
 * Keeps single inks, overprints of two and black free of other inks when one printer's amounts
 * become another's. The constructor settles the rules by component; then black answers for a
 * single amount, while keepIn works on a table whose nodes are all filled. It first gives new inks
 * to the nodes that hold nothing foreign, and then passes a share of that change on to the nodes
 * around them. Components take their turns on the same table, so a later one starts from what the
 * earlier ones left.
 */
#include "link/PureInks.h"

#include "printer/Inks.h"
#include "printer/Parallel.h"
#include "profile/IccProfile.h"

#include <map>

namespace {

constexpr std::size_t blackComponent = 3;
constexpr InkAmounts solids[] = {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}, {0, 0, 0, 1}, {0, 1, 1}, {1, 0, 1}, {1, 1, 0}};
// Overprints come before the single inks at their edges, which so have the last word.
constexpr std::size_t order[] = {blackComponent, 4, 5, 6, 0, 1, 2};

// Black of an RGB device is all three together.
InkAmounts solidOf(std::size_t component, int space) {
    return component == blackComponent && space == YK_RGB ? InkAmounts{1, 1, 1} : solids[component];
}

// 1 for the solid only.
double toneOf(std::size_t component, const InkAmounts& inks, int space) {
    if (component == blackComponent)
        return inks[space == YK_RGB ? 0 : blackInk];
    // Inks multiply: 0.5 and 0.8 give a tone of 0.4, and an overprint that lacks one of its inks
    // has tone 0.
    double tone = 1;
    for (int ink = 0; ink < blackInk; ++ink)
        tone *= solids[component][ink] > 0 ? inks[ink] : 1;
    return tone;
}

// The first axis counts most: positions 1, 2 and 3 on 17 points give (1 * 17 + 2) * 17 + 3 = 326.
// The inks must lie on grid points, as lround is there for rounding errors only.
std::size_t nodeOf(const ProfileTable& table, const InkAmounts& sourceInks) {
    const DeviceValues device = deviceOf(sourceInks, table.inputSpace);
    std::size_t node = 0;
    for (int axis = 0; axis < table.inputs; ++axis)
        node = node * table.gridPoints +
               std::size_t(std::lround(device[axis] / fullValue(table.inputSpace) * (table.gridPoints - 1)));
    return node;
}

// By a share of the way from one to another.
template<class Values>
Values moved(Values values, const Values& from, const Values& to, double share) {
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] += share * (to[i] - from[i]);
    return values;
}

// Clamps first, then shrinks all inks alike, so that their proportions stay. A total of twice the
// limit halves them; one within it gives a share of 1.
InkAmounts withinLimit(InkAmounts inks, double inkLimit) {
    for (double& ink : inks)
        ink = std::clamp(ink, 0.0, 1.0);
    return between({}, inks, inkLimit / std::max(totalInk(inks), inkLimit));
}

} // namespace

InkAmounts sourceInksAt(const ProfileTable& table, std::size_t node) {
    DeviceValues device{};
    table.colourAt(node, device.data());
    return amountsOf(device, table.inputSpace);
}

InkAmounts inksAt(const ProfileTable& table, std::size_t node) {
    DeviceValues device{};
    std::ranges::copy(table[node], device.begin());
    return amountsOf(device, table.outputSpace);
}

void setInks(ProfileTable& table, std::size_t node, const InkAmounts& inks) {
    std::ranges::copy_n(deviceOf(inks, table.outputSpace).begin(), table.outputs, table[node].begin());
}

PureInks::PureInks(const LinkColours& colours, const InkSolver& destination, const LinkParams& params)
    : _colours(colours)
    , _destination(destination)
    , _sourceSpace(params.source.colorSpace)
    , _keepsBlack(params.keepsBlack())
    , _rules(params.inks) {
    // Black that is kept needs a rule even if the parameters have none, since printed reads it
    // without asking whether it is there.
    if (_keepsBlack && !_rules[blackComponent])
        _rules[blackComponent] = PreservedInk{.solidMapping = YK_SOLID_FULL};
}

double PureInks::black(double sourceBlack) const {
    return printed(blackComponent, {0, 0, 0, sourceBlack})[blackInk];
}

// Foreign inks drop to 0 and the component's own stay. A grey in RGB is made of all three, so
// there only their common part is pure.
InkAmounts PureInks::withoutOthers(Component component, InkAmounts inks) const {
    if (component == blackComponent && _sourceSpace == YK_RGB)
        return between({}, solidOf(component, YK_RGB), commonInk(inks));
    for (std::size_t ink = 0; ink < inks.size(); ++ink)
        inks[ink] *= solids[component][ink];
    return inks;
}

// The largest foreign amount: for component 0, inks of 0.8, 0.1 and 0.3 give 0.3. Own inks are
// multiplied by exactly 1, so callers can find pure nodes by comparing with 0.
double PureInks::impurity(Component component, const InkAmounts& inks) const {
    const InkAmounts pure = withoutOthers(component, inks);
    double most = 0;
    for (std::size_t ink = 0; ink < inks.size(); ++ink)
        most = std::max(most, std::abs(inks[ink] - pure[ink]));
    return most;
}

// Where a solid is to stay one, the tones below it are led there: the further down, the wider the tone range.
Triple PureInks::colourFor(Component component, const InkAmounts& sourceInks, double tone) const {
    constexpr double leastRange = 0.4;
    const PreservedInk& rule = *_rules[component];
    const Triple lab = _colours(sourceInks);
    // With a toneRange of 0, a tone of 0.8 is led by 1 - 0.2 / 0.4 = 0.5, and tones up to 0.6 not
    // at all. With 100, the share is the tone itself.
    const double led = 1 - (1 - tone) / std::lerp(leastRange, 1, rule.toneRange / 100);
    if (rule.solidMapping == YK_SOLID_MANAGED || led <= 0)
        return lab;
    const Triple from = _colours(solidOf(component, _sourceSpace));
    const Triple to = _destination.model.print(solidOf(component, _destination.model.deviceSpace)).lab;
    return moved(lab, from, to, led);
}

InkAmounts PureInks::printed(Component component, const InkAmounts& sourceInks) const {
    constexpr double textFades = 0.25; // below its tone range
    const ForwardModel& model = _destination.model;
    const PreservedInk& rule = *_rules[component];
    const InkAmounts solid = solidOf(component, model.deviceSpace);
    const double tone = toneOf(component, sourceInks, _sourceSpace);
    if (sourceInks == InkAmounts())
        return {};
    if (tone == 1 && rule.solidMapping != YK_SOLID_MANAGED)
        return withinLimit(solid, _destination.inkLimit);
    const Triple lab = colourFor(component, sourceInks, tone);
    if (component != blackComponent) {
        // At the edge of an overprint, another one may want the same ink alone.
        InkSolver::Target target{.lab = lab, .most = solid};
        for (const Component other : order)
            if (_rules[other] && other != blackComponent && impurity(other, sourceInks) == 0)
                target.most = withoutOthers(other, target.most);
        return _destination.solve(target, between({}, solid, 0.5)).amounts;
    }
    // Relies on the print getting darker with more ink. After 20 halvings the bracket is about a
    // millionth wide; if even the solid is too light, more stays at 1.
    double less = 0, more = 1;
    for (int halvings = 0; halvings < 20; ++halvings) {
        const double middle = (less + more) / 2;
        (model.print(between({}, solid, middle)).lab[0] > lab[0] ? less : more) = middle;
    }
    // With a toneRange of 50, smoothStep gets 1 at a tone of 0.5 and 0 at 0.25. In between, the
    // amount passes from the source's own tone to the one matched by lightness.
    const double asText =
        rule.solidMapping == YK_SOLID_TEXT ? smoothStep(1 - (rule.toneRange / 100 - tone) / textFades) : 0;
    return between({}, solid, std::lerp(more, tone, asText));
}

void PureInks::keepIn(ProfileTable& table) const {
    for (const Component component : order)
        if (_rules[component])
            keepIn(table, component);
}

void PureInks::keepIn(ProfileTable& table, Component component) const {
    constexpr double leastRange = 0.3; // a shorter way would show as an edge
    constexpr double amountWeight = 8;
    // In RGB, a step towards a colour takes from the grey, too.
    const bool isGrey = component == blackComponent && _sourceSpace == YK_RGB;
    const double range = std::lerp(isGrey ? 1.5 * leastRange : leastRange, 1, _rules[component]->colorRange / 100);
    struct Change {
        InkAmounts from, to;
    };
    // Gathered before anything is written, because the loop below replaces the pure nodes while
    // their neighbours still need the inks from before. After that the map is only read, so
    // threads can share it.
    std::map<std::size_t, Change> changes; // by pure node
    for (std::size_t node = 0; node < table.size(); ++node)
        if (const InkAmounts source = sourceInksAt(table, node); impurity(component, source) == 0)
            changes[node] = {inksAt(table, node), printed(component, source)};
    inParallel(table.size(), [&](std::size_t node) {
        const InkAmounts source = sourceInksAt(table, node);
        const double distance = impurity(component, source) / range;
        if (distance >= 1)
            return;
        // Taking the foreign inks away leads to another node of the grid, one with impurity 0, so
        // the map has it.
        const Change& change = changes.at(nodeOf(table, withoutOthers(component, source)));
        if (distance == 0)
            return setInks(table, node, change.to);
        const double share = smoothStep(1 - distance);
        const InkAmounts before = inksAt(table, node);
        InkSolver::Target target{.amounts =
                                     withinLimit(moved(before, change.from, change.to, share), _destination.inkLimit)};
        if (component != blackComponent || _keepsBlack)
            return setInks(table, node, target.amounts);
        // Black alone is far from what a grey had before, too far for colours to stay by themselves.
        const auto colourOf = [&](const InkAmounts& inks) { return _destination.model.print(inks).lab; };
        target.lab = moved(colourOf(before), colourOf(change.from), colourOf(change.to), share);
        target.amountWeights.fill(amountWeight);
        setInks(table, node, _destination.solve(target, target.amounts).amounts);
    });
}
