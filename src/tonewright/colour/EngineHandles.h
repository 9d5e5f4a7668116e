#pragma once

#include <refrax/types.h>

#include <memory>

class QString;

// Owners for what the colour engine creates: each gives its object back with the engine's own release call.
struct EngineRelease {
    void operator()(_YKColor* color) const;
    void operator()(_YKUniString* text) const;
    void operator()(_YKNameValueMap* map) const;
    void operator()(_YKColorSpaceDefinition* definition) const;
    void operator()(_YKIlluminant* illuminant) const;
    void operator()(_YKViewingEnvironment* environment) const;
    void operator()(_YKTransform* transform) const;
    void operator()(_YKProfile* profile) const;
    void operator()(_YKEditableICCProfile* profile) const;
    void operator()(_YKProfileParams* params) const;
};

template<class T>
using EngineHandle = std::unique_ptr<T, EngineRelease>;

using EngineColor = EngineHandle<_YKColor>;
using EngineText = EngineHandle<_YKUniString>;
using EngineMap = EngineHandle<_YKNameValueMap>;
using EngineSpaceDefinition = EngineHandle<_YKColorSpaceDefinition>;
using EngineIlluminant = EngineHandle<_YKIlluminant>;
using EngineTransform = EngineHandle<_YKTransform>;
using EngineProfile = EngineHandle<_YKProfile>;

EngineText engineText(const QString& text);
QString fromEngineText(_YKUniString* text); // empty for null

// Most conversions of the engine answer an array. Takes the only colour of an array of one; null for null.
EngineColor takeOnlyColor(_YKColor** colors);
