#include "desktop/Utilities.h"

#include "colour/DensityColorValue.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"

#include <algorithm>
#include <map>

namespace {

// Full light on a display or no ink on paper.
bool isPaperTarget(const QVector<double>& coordinates) {
    const auto all = [&](auto condition) { return std::all_of(coordinates.cbegin(), coordinates.cend(), condition); };
    if (coordinates.size() == 3)
        return all([](double value) { return value > 254.9999; });
    if (coordinates.size() >= 4 && coordinates.size() <= 8)
        return all([](double value) { return value <= 1e-9; });
    return false;
}

// L* of the patch's first measured spectrum; 0 without one.
double measuredLightness(const YKCT::Patch& patch) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    YKCT::SpectralColorValue* spectrum = nullptr;
    YKCT::LabColorValue lab;
    const bool measured = patch.measuredColor(YKCT::ByMeasuredColorSpace(YK_SPECTRAL), measurement) &&
                          measurement->colorValue(YK_SPECTRAL, value) && value->toSpectral(spectrum) &&
                          spectrum->convertTo(lab, YK_ILLUMINANT_D50, 0);
    return measured ? lab.L() : 0;
}

// X, Y and Z of all that was measured of the patch; 0 when it wasn't read. Any ink takes away some of them, but yellow
// hardly changes lightness.
double measuredLight(const YKCT::Patch& patch) {
    constexpr double least = 1e-3; // files write 0 where nothing was read
    double light = 0;
    for (const auto& measurement : patch.measurements()) {
        YKCT::LabColorValue lab;
        YKCT::XYZColorValue xyz;
        if (measurement->convertToDefaultLab(lab) && lab.convertTo(xyz))
            light += xyz.X() + xyz.Y() + xyz.Z();
    }
    return light > least ? light : 0;
}

} // namespace

bool Utilities::getPaperDensity(YKCT::Patch& patch, eIlluminationMode mode, YKCT::DensityColorValue& density) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    YKCT::SpectralColorValue* spectrum = nullptr;
    return patch.measuredColor(mode, measurement) && measurement->colorValue(YK_SPECTRAL, value) &&
           value->toSpectral(spectrum) && spectrum->convertTo(density);
}

bool Utilities::findPaperPatch(YKCT::Patch& paper, QList<YKCT::Patch>& patches) {
    if (patches.isEmpty()) {
        paper = YKCT::Patch();
        return false;
    }
    std::multimap<double, const YKCT::Patch*, std::greater<>> papers; // by their light
    for (const YKCT::Patch& patch : std::as_const(patches)) {
        const YKCT::ColorValue* const target = printedTarget(patch);
        if (!target)
            break;
        if (isPaperTarget(target->coordinates()))
            papers.emplace(measuredLight(patch), &patch);
    }
    if (!papers.empty()) { // the middle one, as any other may be misread; of two the lighter one
        const int measured = int(papers.size() - papers.count(0));
        paper = *std::next(papers.begin(), std::max(measured - 1, 0) / 2)->second;
        return true;
    }

    const YKCT::Patch* lightest = nullptr;
    double highest = 0;
    for (const YKCT::Patch& patch : std::as_const(patches)) {
        const double lightness = measuredLightness(patch);
        if (lightness > highest) {
            highest = lightness;
            lightest = &patch;
        }
    }
    if (lightest)
        paper = *lightest;
    return lightest;
}
