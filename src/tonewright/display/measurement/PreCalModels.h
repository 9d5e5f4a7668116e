#pragma once

#include "colour/MeasuredColorValue.h"
#include "colour/Patch.h"

class DisplayProfileOptionsInfo;

namespace YKCT {
class XYZColorValue;
}

// What the pages share that help to adjust a monitor.

// The contrast is too high when the colour next to white is as bright as white: the highlights are clipped.
class PreCalConstrastModel {
public:
    void setWhite(double Y) { _white = Y; }
    void setNearWhite(double Y) { _nearWhite = Y; }
    bool isClipped() const { return _nearWhite > 0.98 * _white; }

private:
    double _white = 0;
    double _nearWhite = 0;
};

// How bright a monitor can be once its white has the colour that is wanted.
class PreCalBrightnessModel {
public:
    explicit PreCalBrightnessModel(DisplayProfileOptionsInfo& options);

    QList<YKCT::Patch> getPrimaryPatches() const; // to be measured
    void setPrimariesMeasurements(const QList<YKCT::Patch>& measured) { _measured = measured; }
    bool getTargetLuminance(const YKCT::MeasuredColorValue& white, double* luminance) const;

private:
    DisplayProfileOptionsInfo& _options;
    QList<YKCT::Patch> _measured;
};

// How far a monitor's white is from the one that is wanted, and which gains to turn.
class PreCalWhitePointModel {
public:
    struct Gains {
        double red = 1;
        double green = 1;
        double blue = 1;
    };

    explicit PreCalWhitePointModel(DisplayProfileOptionsInfo& options);

    double distance(const YKCT::XYZColorValue& white) const; // in u'v'
    Gains advice(const YKCT::XYZColorValue& white) const;    // each channel's light, measured over wanted

private:
    DisplayProfileOptionsInfo& _options;
};
