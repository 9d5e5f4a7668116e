/*
 * Makes measured patches by calculation. patchOf and chartOf supply ink mixtures as targets, and
 * Press::print adds to each a spectrum for every condition asked for.
 */
#pragma once

#include "colour/CmykColorValue.h"
#include "colour/CmykTargetIndex.h"
#include "colour/LabColorValue.h"
#include "colour/SpectralColorValue.h"

#include <cmath>

using Patches = QList<YKCT::Patch>;

inline YKCT::Patch patchOf(const YKCT::Cmyk& inks, const QVector<double>& lab = {}) {
    YKCT::Patch patch;
    patch.addTargetColor(YKCT::CmykColorValue(inks.data(), inks.size()));
    if (!lab.isEmpty())
        patch.addMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(lab));
    return patch;
}

// So many different mixtures of inks.
inline Patches chartOf(int count, int first = 0) {
    Patches patches;
    // The index is read in base 21, one digit per ink in steps of 5: 22 gives 5, 5, 0, 0. Mixtures
    // repeat after 9261.
    for (int i = first; i < first + count; ++i)
        patches += patchOf({i % 21 * 5.0, i / 21 % 21 * 5.0, i / 441 % 21 * 5.0, 0});
    return patches;
}

// A press of four bell-shaped inks. Its paper glows under M0.
struct Press {
    double magenta = 1; // of its usual density
    double paper = 0.9;

    Patches print(Patches patches, const QList<eIlluminationMode>& conditions = {IlluminationMode_M0}) const {
        // Works on its own copy of the list. Each patch must have a CMYK target, which is
        // dereferenced here.
        for (YKCT::Patch& patch : patches)
            for (const eIlluminationMode condition : conditions)
                patch.addMeasuredColor(condition,
                                       new YKCT::SpectralColorValue(spectrum(*YKCT::cmykTarget(patch), condition),
                                                                    CalibrationStandard_YKGA));
        return patches;
    }

    QVector<double> spectrum(const YKCT::Cmyk& inks, eIlluminationMode condition) const {
        QVector<double> samples;
        // These bounds give 36 samples.
        for (int nm = 380; nm <= 730; nm += 10) {
            const auto bell = [nm](double peak, double width) { return std::exp(-std::pow((nm - peak) / width, 2)); };
            const double density =
                inks[0] * bell(640, 80) + magenta * inks[1] * bell(540, 50) + inks[2] * bell(430, 60) + inks[3];
            const double glow = condition == IlluminationMode_M0 ? 0.08 * bell(440, 25) : 0;
            // Without ink the last factor is 1 and the paper remains. Black at 100 gives 0.01 +
            // 0.99 * 10^-1.3, about 6% of it.
            samples += (paper + glow) * (0.01 + 0.99 * std::pow(10, -0.013 * density));
        }
        return samples;
    }
};
