#pragma once

#include "colour/ColorValue.h"

namespace YKCT {

// Base of the values that mean nothing without a device profile.
class DeviceDependentColorValue : public ColorValue {
public:
    using ColorValue::ColorValue;

    bool isWhite() const override = 0;
    bool convertToSrgb(RgbColorValue& rgb) override;
    using ColorValue::setDisplayRGB;
    bool setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) override;
};

} // namespace YKCT
