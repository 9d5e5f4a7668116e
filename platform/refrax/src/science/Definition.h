#pragma once

#include "science/Illuminant.h"

// What colours are to become: Lab against a light's white, sRGB, or one of the densities.
struct _YKColorSpaceDefinition : Handle<_YKColorSpaceDefinition> {
    _YKColorSpaceDefinition(int space, Ref<_YKIlluminant> illuminant)
        : space(space)
        , illuminant(std::move(illuminant)) {}

    const int space;
    Ref<_YKIlluminant> illuminant;
    Observer observer = Observer::Degrees2;
};
