/*
 * Sorts CMYK targets into cells of one percent per ink and finds the first equivalent one by
 * searching only the cells that the tolerance can reach. Both constructors feed add() in list
 * order, and indexOf() relies on that order.
 */
#include "colour/CmykTargetIndex.h"

#include "colour/ColorValue.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace YKCT {

namespace {

// The cell of the inks after each was moved by the tolerance: up where its bit is set, else down.
Cmyk cellAtCorner(Cmyk inks, unsigned corner) {
    constexpr double tolerance = CmykTargetIndex::Tolerance;
    // An ink of 49.45 goes down to 49.35 and cell 49, or up to 49.55 and cell 50.
    for (size_t ink = 0; ink < inks.size(); ++ink)
        inks[ink] = std::round(inks[ink] + (corner >> ink & 1 ? tolerance : -tolerance));
    return inks;
}

} // namespace

std::optional<Cmyk> cmykTarget(const Patch& patch) {
    ColorValue* target = nullptr;
    if (!patch.targetColor(YK_CMYK, target))
        return {};
    const QVector<double>& inks = target->coordinates();
    // NaN must stay out, since it has no place in the order of a map's keys.
    if (inks.size() != 4 || !std::ranges::all_of(inks, [](double ink) { return std::isfinite(ink); }))
        return {};
    return Cmyk{inks[0], inks[1], inks[2], inks[3]};
}

CmykTargetIndex::CmykTargetIndex(const QList<Patch>& patches) {
    // Patches without a usable target are skipped but still counted, so the index is the position
    // in the list.
    for (int index = 0; index < patches.size(); ++index)
        if (const auto inks = cmykTarget(patches[index]))
            add(*inks, index);
}

// Nothing is filtered here: the caller must pass finite inks.
CmykTargetIndex::CmykTargetIndex(const std::vector<Cmyk>& targets) {
    for (size_t index = 0; index < targets.size(); ++index)
        add(targets[index], int(index));
}

void CmykTargetIndex::add(const Cmyk& inks, int index) {
    Cmyk cell;
    std::ranges::transform(inks, cell.begin(), [](double ink) { return std::round(ink); });
    _cells[cell].push_back({inks, index});
}

int CmykTargetIndex::indexOf(const Patch& patch) const {
    const auto inks = cmykTarget(patch);
    if (!inks)
        return -1;
    const auto isEquivalent = [&](const Entry& entry) {
        return std::ranges::equal(entry.inks, *inks, [](double a, double b) { return std::abs(a - b) < Tolerance; });
    };
    // A set, because most corners usually coincide: an ink of 50 gives cell 50 both ways. Only
    // inks near a half add cells, up to 16 for four inks.
    std::set<Cmyk> withinReach;
    for (unsigned corner = 0; corner < 16; ++corner)
        withinReach.insert(cellAtCorner(*inks, corner));

    // The cells come in order of their inks, not of the list, so the lowest index has to be picked
    // across them.
    int first = -1;
    for (const Cmyk& place : withinReach) {
        const auto cell = _cells.find(place);
        if (cell == _cells.end())
            continue;
        // Entries in a cell are in list order, so the first match has its lowest index.
        const auto entry = std::ranges::find_if(cell->second, isEquivalent);
        if (entry != cell->second.end() && (first < 0 || entry->index < first))
            first = entry->index;
    }
    return first;
}

} // namespace YKCT
