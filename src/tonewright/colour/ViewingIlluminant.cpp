/*
 * Sets up a light in one of three ways and keeps its spectrum with it. For a standard illuminant
 * or daylight the colour engine computes the curve during construction, while a measured spectrum
 * is stored as given. The type decides which getter has a real answer and whether a curve can be
 * computed at all.
 */
#include "colour/ViewingIlluminant.h"

#include "colour/EngineHandles.h"

#include <QObject>

ViewingIlluminant::ViewingIlluminant(double kelvin)
    : _standardIlluminant(YK_ILLUMINANT_DAYLIGHT)
    , _daylightTemperature(kelvin)
    , _type(IlluminantType_Daylight) {
    calculateSpectrals();
}

ViewingIlluminant::ViewingIlluminant(YKIlluminantType standardIlluminant)
    : _standardIlluminant(standardIlluminant)
    , _type(IlluminantType_Standard) {
    setNameForStandardIlluminant();
    calculateSpectrals();
}

ViewingIlluminant::ViewingIlluminant(const YKCT::SpectralColorValue& spectrum)
    : _standardIlluminant(YK_ILLUMINANT_CUSTOM)
    , _spectrum(spectrum)
    , _type(IlluminantType_Saved) {}

YKIlluminantType ViewingIlluminant::getStandardIlluminant() const {
    return _type == IlluminantType_Standard ? _standardIlluminant : -1;
}

double ViewingIlluminant::getColorTempDayLight() const {
    return _type == IlluminantType_Daylight ? _daylightTemperature : -1.0;
}

void ViewingIlluminant::setNameForStandardIlluminant() {
    _name = IlluminantTypes::getStandardIlluminantTypeMap().value(_standardIlluminant, QObject::tr("Unknown"));
}

void ViewingIlluminant::calculateSpectrals() {
    // A measured spectrum must not be overwritten, and a light without a type has nothing to
    // compute from.
    if (_type != IlluminantType_Standard && _type != IlluminantType_Daylight)
        return;
    RFStatus status = YK_OK;
    const EngineIlluminant illuminant(_type == IlluminantType_Daylight
                                          ? YKIlluminantCreateForDaylight(_daylightTemperature, &status)
                                          : YKIlluminantCreateForStandard(_standardIlluminant, &status));
    if (!illuminant || status != YK_OK)
        return;
    // From 380 to 730 nm in steps of 10 makes 36 samples, the same sampling as standardRange.
    const EngineColor curve(YKComputeIlluminantCurve(illuminant.get(), 380.0, 730.0, 10.0, &status));
    // On failure the former spectrum stays, which during construction is the default one.
    if (curve && status == YK_OK)
        _spectrum = curve.get();
}
