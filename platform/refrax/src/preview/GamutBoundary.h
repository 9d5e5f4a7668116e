#pragma once

#include "core/Handle.h"
#include "preview/ColourSolid.h"

#include <array>

// The colours of a profile's device, as a body to look at.
struct _YKGamutBoundary3D : Handle<_YKGamutBoundary3D> {
    explicit _YKGamutBoundary3D(const Ref<_YKProfile>& profile);

    const ColourSolid solid;
    std::vector<Triple> vertices; // Lab
    std::vector<std::array<int, 3>> faces;
};
