/*
 * Turns what was measured on a patch into plain numbers for display. of() takes the first reading
 * it finds, in the order spectrum, L*a*b*, XYZ, and derives the rest from that; what can't be
 * derived stays empty. densitiesOf() works from a spectrum alone. Both fetch readings through
 * measured().
 */
#include "printer/viewer/PatchValues.h"

#include "colour/DensityColorValue.h"
#include "colour/LabColorValue.h"
#include "colour/LchColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"

using namespace YKCT;

namespace {

// Null if the condition has no reading, the reading lacks that colour space, or the value is of
// another class. The first call must succeed before reading may be used.
template<class Value>
Value* measured(const Patch& patch, eIlluminationMode condition, YKColorSpace space) {
    MeasuredColorValue* reading = nullptr;
    ColorValue* value = nullptr;
    return patch.measuredColor(condition, reading) && reading->colorValue(space, value) ? dynamic_cast<Value*>(value)
                                                                                        : nullptr;
}

void takeLab(PatchValues& values, LabColorValue& lab) {
    values.lab = {lab.L(), lab.a(), lab.b()};
    values.onScreen = lab.displayRGB(-1);
    if (LchColorValue lch; lab.convertTo(lch))
        values.lch = {lch.L(), lch.c(), lch.h()};
}

void takeXYZ(PatchValues& values, const XYZColorValue& xyz) {
    constexpr double Percent = 100;
    // Only the components are scaled; x and y are ratios. X 0.4, Y 0.5, Z 0.1 give xyz 40, 50, 10
    // and xyY 0.4, 0.5, 50.
    values.xyz = {Percent * xyz.X(), Percent * xyz.Y(), Percent * xyz.Z()};
    // An ideal black sums to 0 and has no chromaticity, so xyY stays empty while xyz is set.
    if (const double sum = xyz.X() + xyz.Y() + xyz.Z(); sum > 0)
        values.xyY = {xyz.X() / sum, xyz.Y() / sum, Percent * xyz.Y()};
}

} // namespace

PatchValues PatchValues::of(const Patch& patch, eIlluminationMode condition, YKIlluminantType illuminant,
                            YKObserverType observer) {
    PatchValues values;
    XYZColorValue xyz;
    if (const auto* const spectrum = measured<SpectralColorValue>(patch, condition, YK_SPECTRAL)) {
        spectrum->coordinates(standardRange, values.spectrum);
        if (LabColorValue lab; spectrum->convertTo(lab, illuminant, observer))
            takeLab(values, lab);
        if (spectrum->convertTo(xyz, YK_MEASURED_REFLECTION))
            takeXYZ(values, xyz);
    } else if (auto* const lab = measured<LabColorValue>(patch, condition, YK_LAB)) {
        takeLab(values, *lab);
        if (lab->convertTo(xyz))
            takeXYZ(values, xyz);
    } else if (const auto* const stored = measured<XYZColorValue>(patch, condition, YK_XYZ)) {
        // Nothing is converted back from XYZ, so lab, lch and onScreen stay unset.
        takeXYZ(values, *stored);
    }
    return values;
}

std::optional<PatchValues::Densities> PatchValues::densitiesOf(const Patch& patch, eIlluminationMode condition,
                                                               DensityOffsetType type) {
    const auto* const spectrum = measured<SpectralColorValue>(patch, condition, YK_SPECTRAL);
    DensityColorValue visual(YK_DENSITY_VISUAL), filtered(DensityOffsetTypes::convertToYKType(type));
    if (!spectrum || !spectrum->convertTo(visual) || !spectrum->convertTo(filtered))
        return std::nullopt;
    // The order of the enum decides: from Type1 on there is one density, taken from the blue
    // channel, and cmy is all zeros.
    if (type >= DensityOffsetType_Type1)
        return Densities{filtered.blue(), {}};
    return Densities{visual.blue(), {filtered.red(), filtered.green(), filtered.blue()}};
}
