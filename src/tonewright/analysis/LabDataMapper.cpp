/*
 * Turns a patch into three L*a*b* or XYZ numbers for the selected measurement condition. Values
 * held in the patch are preferred where they fit; otherwise they are computed from its spectrum.
 * An empty vector means that there is no usable colour, so callers must test for it before they
 * index.
 */
#include "analysis/LabDataMapper.h"

#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "foundation/Logger.h"

#include <algorithm>
#include <cmath>

namespace {

// Rejects a wrong count as well as NaN and infinity, so {50, NaN, 0} becomes an empty vector and
// does not spoil later sums.
QVector<double> threeNumbers(const YKCT::ColorValue& color) {
    const QVector<double>& coordinates = color.coordinates();
    const bool isSound =
        coordinates.size() == 3 && std::ranges::all_of(coordinates, [](double each) { return std::isfinite(each); });
    return isSound ? coordinates : QVector<double>();
}

// Accepts null, so the result of value() can be passed in untested.
YKCT::SpectralColorValue* asSpectrum(YKCT::ColorValue* value) {
    YKCT::SpectralColorValue* spectrum = nullptr;
    return value && value->toSpectral(spectrum) ? spectrum : nullptr;
}

// The deepest black of a print reflects some light. Without any, nothing was read.
bool isDark(const YKCT::SpectralColorValue& spectrum) {
    return std::ranges::all_of(spectrum.coordinates(), [](double sample) { return sample == 0; });
}

} // namespace

// An unsupported type is logged and the earlier illuminant stays in force.
bool LabDataMapper::setIlluminant(YKIlluminantType illuminant) {
    if (illuminant != YK_ILLUMINANT_D50 && illuminant != YK_ILLUMINANT_D65)
        return Logger::general().fail(QStringLiteral("Illuminant type %1 is not supported.").arg(illuminant));
    _illuminant = illuminant;
    return true;
}

// 0 stands for 2° and 1 for 10°. Other values leave the observer as it was.
bool LabDataMapper::setObserver(YKObserverType observer) {
    if (observer != 0 && observer != 1)
        return Logger::general().fail(QStringLiteral("Observer angle %1 is not supported.").arg(observer));
    _observer = observer;
    return true;
}

// Null if the patch was not measured under the current condition, or if that measurement lacks the
// colour space.
YKCT::ColorValue* LabDataMapper::value(const YKCT::Patch& patch, YKColorSpace space) const {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    return patch.measuredColor(_measurementCondition, measurement) && measurement->colorValue(space, value) ? value
                                                                                                            : nullptr;
}

// L*a*b* values in files are for D50 and 2 degrees. Under another light they count only where there is no spectrum.
QVector<double> LabDataMapper::lab(const YKCT::Patch& patch) const {
    const YKCT::ColorValue* const held = value(patch, YK_LAB);
    const YKCT::SpectralColorValue* const spectrum = asSpectrum(value(patch, YK_SPECTRAL));
    // Comes before the held values are looked at, so an all-zero spectrum also discards an L*a*b*
    // value stored beside it. Emissive measurements are exempt, and zeros count as a reading
    // there.
    if (spectrum && _measurementCondition != IlluminationMode_Emissive && isDark(*spectrum))
        return {};
    // With both kinds present, D50 and 2° take the held value, while D65 or 10° computes from the
    // spectrum.
    if (held && (!spectrum || (_illuminant == YK_ILLUMINANT_D50 && _observer == 0)))
        return threeNumbers(*held);
    YKCT::LabColorValue lab;
    return spectrum && spectrum->convertTo(lab, _illuminant, _observer) ? threeNumbers(lab) : QVector<double>();
}

// True where lab() returns the held value whatever illuminant and observer are set.
bool LabDataMapper::isBoundToD50(const YKCT::Patch& patch) const {
    return value(patch, YK_LAB) && !value(patch, YK_SPECTRAL);
}

// A held XYZ value wins whatever the type. The type matters only for the conversion from a
// spectrum, and the illuminant and observer set on this object play no part.
QVector<double> LabDataMapper::xyz(const YKCT::Patch& patch, YKMeasurementType type) const {
    if (const YKCT::ColorValue* const held = value(patch, YK_XYZ))
        return threeNumbers(*held);
    const YKCT::SpectralColorValue* const spectrum = asSpectrum(value(patch, YK_SPECTRAL));
    YKCT::XYZColorValue xyz;
    return spectrum && spectrum->convertTo(xyz, type) ? threeNumbers(xyz) : QVector<double>();
}
