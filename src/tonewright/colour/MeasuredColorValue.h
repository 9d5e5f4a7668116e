/*
 * Declares the record of one measurement: a set of colours in different colour spaces plus
 * optional lux and colour temperature, all under one illumination mode. It is filled by hand or
 * from an instrument's representations, can be averaged with others and then converted. The
 * colours belong to the record, and lookups lend out plain pointers to them.
 */
#pragma once

#include "colour/Color.h"

#include <QMap>
#include <QObject>
#include <QPointer>

#include <concepts>
#include <string>

struct ViewingLight;

namespace CorvaneDevice {
class Measurement;
class MeasurementRep;
} // namespace CorvaneDevice

namespace YKCT {

class LabColorValue;
class RgbColorValue;

// Everything measured of one patch under one illumination mode.
class MeasuredColorValue : public QObject {
public:
    // Neither lux nor a colour temperature can be negative, so the marker does not collide with a
    // reading.
    static constexpr double DEFAULT_DOUBLE_VALUE = -1.0; // not measured

    MeasuredColorValue();
    MeasuredColorValue(eIlluminationMode condition, Patch* patch);
    MeasuredColorValue(const MeasuredColorValue& other);
    ~MeasuredColorValue() override;
    void copy(const MeasuredColorValue& other);
    MeasuredColorValue& operator=(const MeasuredColorValue& other);
    void init();
    void reset() { init(); }

    eIlluminationMode measurementCondition() const { return _condition; }
    // MeasuredColor finds its values by this mode. Changing it on a value held there to a mode
    // that is already present would leave two, of which a search finds only the first.
    void setMeasurementCondition(eIlluminationMode condition) { _condition = condition; }
    QString mConditionString() const;

    Color& color() { return _color; }
    const Color& color() const { return _color; }
    bool addColorValue(ColorValue* value); // takes the value over
    bool colorValue(YKColorSpace space, ColorValue*& value) const { return _color.colorValue(space, value); }
    bool colorValueByIndex(int index, ColorValue*& value) const;
    int colorValueCount(YKColorSpace space) const;
    // The first value that the filter accepts.
    template<std::predicate<const ColorValue*> Filter>
    bool colorValue(Filter accepts, ColorValue*& value) const {
        // Goes through the values in the order of _color. If none is accepted, value keeps what it
        // had.
        for (const auto& held : _color) {
            if (!accepts(held.get()))
                continue;
            value = held.get();
            return true;
        }
        return false;
    }

    void setParentPatch(Patch* patch);
    Patch* parentPatch() const;

    // Of ambient and emissive measurements; false when not measured.
    bool lux(double& lux) const;
    bool colorTemperature(double& kelvin) const;
    void setLux(double lux) { _lux = lux; }
    void setColorTemperature(double kelvin) { _colorTemperature = kelvin; }

    // Averaging: either all colour values are added or none.
    bool sum(const MeasuredColorValue* other);
    // Completes an average after the calls of sum.
    bool divide(int count);

    bool convertToSrgb(RgbColorValue& rgb);
    // Falls back on the stored L*a*b* value of whatever light.
    bool convertToCustomLab(LabColorValue& lab, const ViewingLight& lighting, ChromaticAdaptationType adaptation);
    bool convertToDefaultLab(LabColorValue& lab); // D50, 2 degrees

    // From an instrument.
    bool setColorValue(const CorvaneDevice::MeasurementRep& representation);
    bool addColorValues(const CorvaneDevice::Measurement& measurement);
    static const QMap<std::string, YKColorSpace>& getColorSpaceMap();

private:
    eIlluminationMode _condition = IlluminationMode_Unset;
    Color _color;
    // Does not own the patch; a QPointer turns null by itself when the patch is destroyed.
    QPointer<Patch> _parentPatch;
    double _lux = DEFAULT_DOUBLE_VALUE;
    double _colorTemperature = DEFAULT_DOUBLE_VALUE;
};

} // namespace YKCT
