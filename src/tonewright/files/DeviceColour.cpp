/*
 * Picks the class of a colour by the length of the list alone, without looking at the values; an
 * empty list gives null like any other unsupported length, so callers have to check.
 */
#include "files/DeviceColour.h"

#include "colour/PlusColorValues.h"
#include "colour/RgbColorValue.h"

using namespace YKCT;

std::unique_ptr<ColorValue> makeDeviceColour(const QVector<double>& values) {
    switch (values.size()) {
    case 3:
        return std::make_unique<RgbColorValue>(values);
    case 4:
        return std::make_unique<CmykColorValue>(values);
    case 5:
        return std::make_unique<FiveColorValue>(values);
    case 6:
        return std::make_unique<SixColorValue>(values);
    case 7:
        return std::make_unique<SevenColorValue>(values);
    case 8:
        return std::make_unique<EightColorValue>(values);
    default:
        return nullptr;
    }
}
