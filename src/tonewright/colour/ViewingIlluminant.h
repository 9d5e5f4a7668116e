#pragma once

#include "colour/SpectralColorValue.h"
#include "vocabulary/IlluminantTypes.h"

// The light that prints are viewed under: a standard illuminant, daylight of a temperature, or a measured spectrum.
class ViewingIlluminant {
public:
    ViewingIlluminant() = default;
    explicit ViewingIlluminant(double kelvin);
    explicit ViewingIlluminant(YKIlluminantType standardIlluminant);
    explicit ViewingIlluminant(const YKCT::SpectralColorValue& spectrum);

    eIlluminantType getType() const { return _type; }
    const QString& getName() const { return _name; }
    void setName(const QString& name) { _name = name; }
    YKIlluminantType getStandardIlluminant() const; // -1 for another kind of light
    double getColorTempDayLight() const;            // -1.0 for another kind of light
    const YKCT::SpectralColorValue& spectrum() const { return _spectrum; }

    void setNameForStandardIlluminant();
    void calculateSpectrals(); // of a standard illuminant or daylight

private:
    QString _name;
    YKIlluminantType _standardIlluminant = -1;
    double _daylightTemperature = 0.0;
    YKCT::SpectralColorValue _spectrum;
    eIlluminantType _type = IlluminantType_None;
};

// What a colour needs to know of a workflow's lighting.
struct ViewingLight {
    ViewingIlluminant viewingIlluminant;
};
