#pragma once

#include "vocabulary/ColorTypes.h"

namespace YKCT {

class ColorValue;
class MeasuredColorValue;

// Accepts colour values of the listed colour spaces.
class ByFirstColorSpace {
public:
    explicit ByFirstColorSpace(YKColorSpace space);
    explicit ByFirstColorSpace(const QVector<YKColorSpace>& spaces);
    bool operator()(const ColorValue* value) const;

    const QVector<YKColorSpace>& colorSpaces() const { return _colorSpaces; }

private:
    QVector<YKColorSpace> _colorSpaces; // each once
};

// Accepts any colour value.
struct AnyValue {
    bool operator()(const ColorValue*) const { return true; }
};

// Accepts measurements that hold a colour value of one of the listed colour spaces.
class ByMeasuredColorSpace {
public:
    explicit ByMeasuredColorSpace(YKColorSpace space);
    explicit ByMeasuredColorSpace(const QVector<YKColorSpace>& spaces);
    bool operator()(const MeasuredColorValue* measurement) const;

private:
    ByFirstColorSpace _accepts;
};

} // namespace YKCT
