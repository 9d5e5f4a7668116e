#pragma once

#include "colour/ColorValue.h"
#include "colour/SpectralRange.h"

#include <refrax/science.h>

struct ViewingLight;

namespace YKCT {

class DensityColorValue;

// A spectrum of reflectance factors (1.0 is 100 %) or of emitted light, sampled at equal steps.
class SpectralColorValue : public ColorValue {
public:
    SpectralColorValue();
    SpectralColorValue(const QVector<double>& samples, eDeviceCalibrationStandard standard);
    SpectralColorValue(const QVector<double>& samples, const SpectralRange& range, eDeviceCalibrationStandard standard);
    SpectralColorValue& operator=(_YKColor* color);
    void copy(const SpectralColorValue& other); // range and standard only
    void init(_YKColor* color);                 // range and standard only

    const SpectralRange& range() const { return _range; }
    eDeviceCalibrationStandard calibrationStandard() const { return _calibrationStandard; }
    void setCalibrationStandard(eDeviceCalibrationStandard standard) { _calibrationStandard = standard; }

    // Samples above 2.0 can only be percentages: the whole spectrum is then taken as such.
    bool normalizeCoordinates(const QVector<double>& samples);
    using ColorValue::setCoordinates;
    bool setCoordinates(const QVector<double>& samples, eDeviceCalibrationStandard standard);
    bool setCoordinates(const QVector<double>& samples, const SpectralRange& range,
                        eDeviceCalibrationStandard standard);

    const QVector<double>& coordinates() const override { return ColorValue::coordinates(); }
    // Appends the samples cut, or extended by their end values, to another range of the same interval.
    bool coordinates(const SpectralRange& range, QVector<double>& out) const;
    bool convertCalibration(eDeviceCalibrationStandard target);

    bool convertTo(SpectralColorValue& out, const SpectralRange& range, eDeviceCalibrationStandard standard) const;
    bool convertTo(XYZColorValue& xyz, YKMeasurementType type) const;
    bool convertTo(LabColorValue& lab, YKIlluminantType illuminant, YKObserverType observer) const;
    bool convertTo(LabColorValue& lab, const ViewingLight& lighting, ChromaticAdaptationType adaptation) const;
    bool convertTo(DensityColorValue& density) const; // of the kind that the density value was made for

    bool convertToSrgb(RgbColorValue& rgb) override;
    bool convertToSRGB(QColor& color);
    bool convertToDisplayRGB(int display, QColor& color);

    // Emitted light.
    bool convertToD50(LabColorValue& lab, XYZColorValue& luminance, const QVector<double>& adaptationMatrix);
    bool colorTemperature(double& kelvin);
    double lux() const;

    // In the standard range, where the engine would take the samples for those of other wavelengths.
    _YKColor* ykUpdate() override;

    QString inputProfile() const override;
    bool setDisplayRGB(_YKTransform*, RgbColorValue&) override { return false; }
    bool setDisplayRGB(int display, QColor& color) override;
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& samples) const override;

private:
    void take(const CorvaneDevice::MeasurementRep& representation) override;
    EngineColor standardColor() const; // in the standard range; null when the samples don't reach it

    SpectralRange _range = standardRange;
    eDeviceCalibrationStandard _calibrationStandard = CalibrationStandard_Unknown;
};

} // namespace YKCT
