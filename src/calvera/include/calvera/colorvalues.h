#pragma once

#include <calvera/export.h>

#include <QColor>
#include <QList>
#include <QVector>
#include <vector>

struct _YKColor;

// The colours that cross the library's boundary. They have nothing to do with the application's own.
namespace CVAL {

class CALVERA_EXPORT ColorValue {
public:
    static constexpr double NOT_A_COORDINATE = -10000; // what a value answers for one that it doesn't hold
    static constexpr double ZERO_THRESHOLD = 0.001;    // the smallest divisor of conversions

    explicit ColorValue(int colorSpace, const std::vector<double>& coordinates = {});
    ColorValue(const ColorValue& other);
    ColorValue& operator=(const ColorValue& other);
    virtual ~ColorValue();

    // Takes the coordinates of an engine colour of the same space.
    ColorValue& operator=(_YKColor* color);
    // An engine colour that stays this value's, until the next one is asked for. Null after an error.
    virtual _YKColor* ykUpdate();
    operator _YKColor*() { return ykUpdate(); }
    void ykRelease();

    int colorSpace() const { return _colorSpace; }
    const std::vector<double>& coordinates() const { return _coordinates; }

protected:
    double at(std::size_t index) const { return index < _coordinates.size() ? _coordinates[index] : NOT_A_COORDINATE; }
    void set(std::size_t index, double value);
    bool setAll(std::vector<double> coordinates);

private:
    std::vector<double> _coordinates;
    int _colorSpace;
    _YKColor* _ykColor = nullptr;
};

// 0 to 255
class CALVERA_EXPORT RgbColorValue : public ColorValue {
public:
    explicit RgbColorValue(const std::vector<double>& coordinates = {});
    explicit RgbColorValue(const QColor& color);
    using ColorValue::operator=;
    RgbColorValue& operator=(const QColor& color);
    operator QColor() const;

    double R() const { return at(0); }
    double G() const { return at(1); }
    double B() const { return at(2); }
    bool setValue(double r, double g, double b) { return setAll({r, g, b}); }
};

class CALVERA_EXPORT xyColorValue : public ColorValue {
public:
    explicit xyColorValue(const std::vector<double>& coordinates = {0, 0});
    using ColorValue::operator=;

    double x() const { return at(0); }
    double y() const { return at(1); }
    void setx(double value) { set(0, value); }
    void sety(double value) { set(1, value); }
    bool setValue(double x, double y) { return setAll({x, y}); }
};

class YxyColorValue;

class CALVERA_EXPORT XYZColorValue : public ColorValue {
public:
    explicit XYZColorValue(const std::vector<double>& coordinates = {0, 0, 0});
    using ColorValue::operator=;

    double X() const { return at(0); }
    double Y() const { return at(1); }
    double Z() const { return at(2); }
    void setX(double value) { set(0, value); }
    void setY(double value) { set(1, value); }
    void setZ(double value) { set(2, value); }
    bool setValue(double X, double Y, double Z) { return setAll({X, Y, Z}); }
    bool convertTo(YxyColorValue& converted) const;
};

// Y in cd/m2
class CALVERA_EXPORT YxyColorValue : public ColorValue {
public:
    explicit YxyColorValue(const std::vector<double>& coordinates = {0, 0, 0});
    using ColorValue::operator=;

    double Y() const { return at(0); }
    double x() const { return at(1); }
    double y() const { return at(2); }
    void setY(double value) { set(0, value); }
    void setx(double value) { set(1, value); }
    void sety(double value) { set(2, value); }
    bool setValue(double Y, double x, double y) { return setAll({Y, x, y}); }
    bool convertTo(XYZColorValue& converted) const;
    // The colour of daylight, or of a glowing body.
    bool fromTemperature(double kelvin, bool tungsten);
};

// For readings of the same colour: what lies between them, and how far they are apart.
CALVERA_EXPORT YxyColorValue averageYxy(const YxyColorValue& a, const YxyColorValue& b);
CALVERA_EXPORT double deltaYxy(const YxyColorValue& a, const YxyColorValue& b);

struct CALVERA_EXPORT CalibrationPatch {
    RgbColorValue target;
    YxyColorValue measurement;
};

// Appends one new engine colour for each patch; the caller releases them, also after a failure.
class CALVERA_EXPORT PatchVec {
public:
    explicit PatchVec(const QList<CalibrationPatch>& patches)
        : _patches(patches) {}

    bool ykTargets(QVector<_YKColor*>& colors) const;
    bool ykMeasurements(QVector<_YKColor*>& colors) const;

private:
    const QList<CalibrationPatch>& _patches;
};

} // namespace CVAL
