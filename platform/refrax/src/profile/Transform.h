#pragma once

#include "core/Colour.h"
#include "profile/IccProfile.h"
#include "science/ColourMath.h"

#include <span>

// A way from one profile's colours to another's. It holds no state: threads may share one.
struct _YKTransform : Handle<_YKTransform> {
    // Intents as ICC numbers them: 0 perceptual, 1 relative, 2 saturation, 3 absolute colorimetric. Lasts longer than
    // the profiles.
    _YKTransform(std::span<const Ref<_YKProfile>> profiles, int intent);
    // To and from the Lab colours of a profile, against D50.
    static Ref<_YKTransform> toLab(const Ref<_YKProfile>& profile, int intent);
    static Ref<_YKTransform> fromLab(const Ref<_YKProfile>& profile, int intent);

    // Colours one after the other, in the engine's scales; the results are clipped to what their space holds.
    void apply(const double* input, double* output, std::size_t count = 1) const;

    int inputSpace, outputSpace;
    int inputs, outputs;

private:
    LcmsTransform handle;
};
