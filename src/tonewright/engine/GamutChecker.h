#pragma once

#include "engine/EngineObjects.h"

class QString;

// Tells whether colours lie inside a profile's gamut.
class GamutChecker {
public:
    bool setProfile(const QString& path);
    // False also while there is no profile to ask.
    bool isOutOfGamut(_YKColor* color) const;

private:
    EngineObject<_YKGamutBoundary3D> _boundary; // none: not active
};
