#pragma once

#include "colour/EngineHandles.h"
#include "vocabulary/ColorTypes.h"

#include <QColor>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QVector>

namespace CorvaneDevice {
class MeasurementRep;
}

namespace YKCT {

class CmykColorValue;
class DeviceDependentColorValue;
class LabColorValue;
class Patch;
class PatchLocation;
class RgbColorValue;
class SpectralColorValue;
class XYZColorValue;
class YxyColorValue;

// What kind of device a profile is for. The status tells whether the profile could say it.
ProfileDeviceType profileDeviceType(YKProfileRef profile, RFStatus& status);

// One colour in one colour space: coordinates, their way into the colour engine and back, and the colour they show on
// each display. Copied by the thousand: no parent, no signals, and an engine colour only while somebody needs one.
// Copies are independent, and any thread may have its own. A value that two threads know isn't safe even to read: it
// keeps what it has converted.
class ColorValue : public QObject {
public:
    static constexpr double NOT_A_COORDINATE = -10000.0; // what a missing coordinate reads as
    static constexpr double DEFAULT_DOUBLE_VALUE = -1.0;

    explicit ColorValue(YKColorSpace space);
    ColorValue(YKColorSpace space, const double* coordinates, unsigned long count);
    ColorValue(YKColorSpace space, const QVector<double>& coordinates);
    explicit ColorValue(_YKColor* color); // adopts the handle
    ColorValue(const ColorValue& other);
    ~ColorValue() override;

    // Copies carry neither the engine colour nor the owning patch.
    void copy(const ColorValue& other);
    ColorValue& operator=(const ColorValue& other);
    // From an engine colour, which stays the caller's.
    void copy(_YKColor* color);
    ColorValue& operator=(_YKColor* color);
    void init(_YKColor* color); // adopts the handle
    // From an instrument: the representation's numbers become the coordinates.
    ColorValue& operator=(const CorvaneDevice::MeasurementRep& representation);

    YKColorSpace colorSpace() const { return _colorSpace; }
    virtual const QVector<double>& coordinates() const { return _coordinates; }
    virtual bool setCoordinates(const QVector<double>& coordinates);
    virtual bool hasCoordinates() const { return !_coordinates.isEmpty(); }
    virtual void description(QString& text) const;

    virtual bool withinTolerance(const ColorValue* other, double tolerance) const;
    virtual bool isWhite() const { return false; }
    virtual bool match(_YKColor* color);
    virtual bool convertToSrgb(RgbColorValue& rgb);

    // Rendering. The input profile describes this colour space; a display index of -1 means the current display.
    virtual QString inputProfile() const = 0;
    virtual bool setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) = 0;
    virtual bool setDisplayRGB(int display, QColor& color);
    virtual bool updateRGB(int display, QColor& color);
    QColor displayRGB(int display); // cached per display
    // For every screen, before the first drawing. Other threads than the windows' know no screens and leave that be.
    void createAllRGB();
    _YKTransform* rgbTransform(int display);
    void clearRGB() { _displayColors.clear(); }
    static QList<int> displays(); // those that screens are on
    static void forgetDisplays(); // for when their profiles change: all colours on them are made anew when asked for

    virtual bool checkColorSpace(YKColorSpace space) = 0;
    bool checkColorSpace(_YKColor* color);
    virtual bool checkCoordinates(const QVector<double>& coordinates) const = 0;

    // The engine colour belongs to the value and lives until the value is converted again or destroyed.
    virtual void update();
    virtual _YKColor* ykUpdate();
    operator _YKColor*() { return ykUpdate(); }

    void setParentPatch(Patch* patch);
    Patch* parentPatch() const;
    const PatchLocation& patchLocation() const; // of the owning patch, or an unset one

    // Arithmetic for averaging.
    ColorValue& operator+=(const ColorValue& other);
    ColorValue& operator/=(double divisor);
    bool canAdd(const ColorValue& other) const; // logs what doesn't fit

    // The value itself seen as its class; nothing is converted.
    bool toXYZ(XYZColorValue*& value);
    bool toLab(LabColorValue*& value);
    bool toYxy(YxyColorValue*& value);
    bool toRgb(RgbColorValue*& value);
    bool toCmyk(CmykColorValue*& value);
    bool toSpectral(SpectralColorValue*& value);
    bool toDeviceDependent(DeviceDependentColorValue*& value);
    bool isDeviceDependentColorSpace() const;

    // New values, owned by the caller; null when there is no class for the colour space.
    static ColorValue* colorValueFactory(_YKColor* color);
    static ColorValue* colorValueFactory(const ColorValue* value);
    static ColorValue* colorValueFactory(YKColorSpace space);
    static ColorValue* colorValueFactory(const QColor& color, DevDependentColorSpace_e space);
    static ColorValue* factoryHelper(YKColorSpace space, const ColorValue* source);

    static int currentDisplay(); // where the window is that is active or was last, else the primary screen
    static void clearTransform(int display);
    static void clearTransforms(const QVector<YKColorSpace>& spaces);
    static int colorSpaceCoordinateCount(YKColorSpace space);

    static TestChartColorSpace getProfileColorSpace(const QString& path);
    static ProfileDeviceType getProfileDeviceType(const QString& path);
    // The transform belongs to the caller.
    static _YKTransform* createHandleFromTwoProfiles(const QString& source, const QString& destination,
                                                     RFStatus& status);

    // The colour spaces kept of a measurement, in order of preference.
    static const QVector<YKColorSpace>& printMeasurementColorSpaces();
    static const QVector<YKColorSpace>& displayMeasurementColorSpaces();
    static const QVector<YKColorSpace>& printAndDisplayMeasurementColorSpaces();

protected:
    virtual void take(const CorvaneDevice::MeasurementRep& representation);
    double coordinate(int index) const { return _coordinates.value(index, NOT_A_COORDINATE); }
    void setCoordinate(int index, double value); // does nothing when there is no such coordinate
    void replaceCoordinates(const QVector<double>& coordinates);
    bool transformTo(RgbColorValue& rgb, _YKTransform* transform);
    _YKColor* makeEngineColor(const QVector<double>& coordinates); // in place of the one before

private:
    static const PatchLocation _noLocation;

    YKColorSpace _colorSpace;
    QVector<double> _coordinates;
    EngineColor _engineColor;
    QPointer<Patch> _parentPatch;
    QMap<int, QColor> _displayColors;
    int _displayAge = 0; // of the profiles that these colours are for
};

} // namespace YKCT
