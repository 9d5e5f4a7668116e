#pragma once

#include "colour/Patch.h"
#include "records/ProfileEnums.h"

#include <refrax/science.h>

#include <array>
#include <optional>

// What can be said in numbers about a patch under one light. From a spectrum all of it; L*a*b* and XYZ that were
// measured as such stay as they are.
struct PatchValues {
    using Triple = std::array<double, 3>;

    struct Densities {
        double visual; // for the two types that have only one density: that one
        Triple cmy;    // through the red, green and blue filter
    };

    // Illuminant and observer count for L*a*b* from a spectrum; XYZ is always that of D50 and 2 degrees.
    static PatchValues of(const YKCT::Patch& patch, eIlluminationMode condition, YKIlluminantType illuminant,
                          YKObserverType observer);
    static std::optional<Densities> densitiesOf(const YKCT::Patch& patch, eIlluminationMode condition,
                                                DensityOffsetType type);

    QVector<double> spectrum; // 380 to 730 nm; empty for none
    std::optional<Triple> lab, lch;
    std::optional<Triple> xyz, xyY; // white paper has a Y of nearly 100
    QColor onScreen;
};
