/*
 * Writes an ICC profile for a made-up display with Little CMS and offers two sets of primaries for
 * it, which differ only in their green.
 */
#pragma once

#include <QString>
#include <lcms2.h>

// A display with these primaries, a D65 white and a plain gamma.
inline QString makeDisplayProfile(const QString& path, const cmsCIExyYTRIPLE& primaries, double gamma) {
    const cmsCIExyY white{0.3127, 0.3290, 1.0};
    cmsToneCurve* curve = cmsBuildGamma(nullptr, gamma);
    // One curve serves all three channels, so it is freed once.
    cmsToneCurve* curves[] = {curve, curve, curve};
    cmsHPROFILE profile = cmsCreateRGBProfile(&white, &primaries, curves);
    cmsSaveProfileToFile(profile, path.toUtf8().constData());
    cmsCloseProfile(profile);
    cmsFreeToneCurve(curve);
    return path;
}

inline constexpr cmsCIExyYTRIPLE narrow{{0.64, 0.33, 1}, {0.30, 0.60, 1}, {0.15, 0.06, 1}};
inline constexpr cmsCIExyYTRIPLE wide{{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}};
