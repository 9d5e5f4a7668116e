/*
 * Wraps the engine's objects in unique_ptrs that call the matching release function, so that they
 * are freed on every way out of a scope.
 */
#pragma once

#include <refrax/colour.h>
#include <refrax/matching.h>

#include <memory>

namespace calvera {

template<auto release>
struct Releasing {
    void operator()(auto* object) const { release(object); }
};
template<class Object, auto release>
using EngineHandle = std::unique_ptr<Object, Releasing<release>>;

using EngineColor = EngineHandle<_YKColor, YKColorRelease>;
using MatchingParams = EngineHandle<_YKDisplayMatchingParams, YKDisplayMatchingParamsRelease>;

} // namespace calvera
