#pragma once

#include "profile/IccProfile.h"
#include "science/ColourMath.h"

#include <vector>

// All colours of a device: a body in Lab, known by its skin. Ways and directions lead from its middle.
class ColourSolid {
public:
    // Absolute colours, by the profile's way from device to colour. Status 128 for a device whose colours fill no
    // space, such as a grey one.
    explicit ColourSolid(const Ref<_YKProfile>& profile);

    const Triple& middle() const { return centre; }
    // The way to the outermost colour in a direction.
    Triple skin(const Triple& direction) const;
    // Inside, or no farther from the skin than the tolerance (Delta E).
    bool contains(const Triple& lab, double tolerance) const;
    // Ways to the colours along the edges of the device space, its corners first. Where the body has a corner or a
    // ridge, they run along it.
    const std::vector<Triple>& edges() const { return edgeWays; }
    std::size_t cornerCount() const { return corners; }

private:
    // A triangle of the skin: how much of each of its corners a direction is made of. Shares of 0 or more mean that the
    // direction hits it, a sum of 1 that the place lies on it.
    using Facet = Matrix3;
    struct Hit {
        double reach = 0; // in lengths of the direction
        const Facet* facet = nullptr;
    };
    void build(const std::vector<Triple>& colours, int steps);
    void addFacet(const Triple& a, const Triple& b, const Triple& c);
    Hit farthest(const Triple& direction) const;

    Triple centre;
    std::vector<Triple> edgeWays;
    std::size_t corners;
    std::vector<Facet> facets;
    std::vector<std::vector<int>> facetsBySector; // of the directions
};
