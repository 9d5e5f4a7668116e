#pragma once

#include "colour/Patch.h"

#include <array>
#include <map>
#include <optional>
#include <vector>

namespace YKCT {

using Cmyk = std::array<double, 4>; // percent

std::optional<Cmyk> cmykTarget(const Patch& patch);

// Finds the patches of a list by their CMYK targets, in logarithmic time. Two targets are equivalent when every ink
// differs by less than the tolerance.
class CmykTargetIndex {
public:
    static constexpr double Tolerance = 0.1; // percent

    explicit CmykTargetIndex(const QList<Patch>& patches);
    explicit CmykTargetIndex(const std::vector<Cmyk>& targets);

    // Of the first equivalent target; -1 when there is none, or the patch has no CMYK target.
    int indexOf(const Patch& patch) const;

private:
    struct Entry {
        Cmyk inks;
        int index;
    };
    void add(const Cmyk& inks, int index);

    std::map<Cmyk, std::vector<Entry>> _cells; // by inks rounded to whole percent; each in the order of the list
};

} // namespace YKCT
