#pragma once

#include "vocabulary/ColorTypes.h"

#include <QColor>

#include <memory>
#include <vector>

namespace YKCT {

class ColorValue;
class Patch;

// One sample in several colour spaces: the target of a patch, or the content of a measurement. Owns its values, in the
// order they were added.
class Color {
public:
    Color() = default;
    Color(const Color& other);
    virtual ~Color();
    void copy(const Color& other); // appends copies
    Color& operator=(const Color& other);

    bool colorValue(YKColorSpace space, ColorValue*& value) const;
    bool colorValue(ColorValue*& value) const; // the first one
    bool colorValueByIndex(int index, ColorValue*& value) const;
    int count() const { return int(_values.size()); }
    bool isEmpty() const { return _values.empty(); }
    auto begin() const { return _values.begin(); }
    auto end() const { return _values.end(); }

    bool addColorValue(ColorValue* value);     // takes the value over
    bool setColorValue(ColorValue* value);     // the same, in place of one of the same colour space
    Color& operator=(const ColorValue* value); // a copy, in place of one of the same colour space

    void setParentPatch(Patch* patch);
    void releaseAllColors();
    void clearRGB();
    QColor displayRGB(YKColorSpace space, int display);

private:
    std::vector<std::unique_ptr<ColorValue>> _values;
};

} // namespace YKCT
