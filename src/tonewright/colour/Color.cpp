/*
 * Manages the list of values that a colour owns. Copies are made by ColorValue's factory, and raw
 * pointers handed to the add and set methods belong to the colour once they return true. Pointers
 * handed out stay owned here and end with the value's replacement or release.
 */
#include "colour/Color.h"

#include "colour/ColorToolsLogger.h"
#include "colour/ColorValue.h"

#include <algorithm>

namespace YKCT {

Color::Color(const Color& other) {
    copy(other);
}

Color::~Color() = default;

void Color::copy(const Color& other) {
    _values.reserve(_values.size() + other._values.size());
    // A value that the factory can't copy is left out, so the copy can be shorter than its source.
    for (const auto& value : other._values) {
        if (ColorValue* copied = ColorValue::colorValueFactory(value.get()))
            _values.emplace_back(copied);
    }
}

Color& Color::operator=(const Color& other) {
    if (this == &other)
        return *this;
    // copy() appends, so the old values must go first; without the test above, self-assignment
    // would empty the source.
    releaseAllColors();
    copy(other);
    return *this;
}

bool Color::colorValue(YKColorSpace space, ColorValue*& value) const {
    const auto found =
        std::find_if(_values.begin(), _values.end(), [space](const auto& held) { return held->colorSpace() == space; });
    // The caller's pointer is left as it was here, whereas colorValueByIndex() sets it to null.
    if (found == _values.end())
        return false;
    value = found->get();
    return true;
}

bool Color::colorValue(ColorValue*& value) const {
    return colorValueByIndex(0, value);
}

bool Color::colorValueByIndex(int index, ColorValue*& value) const {
    const bool exists = index >= 0 && index < count();
    value = exists ? _values[std::size_t(index)].get() : nullptr;
    return exists;
}

bool Color::addColorValue(ColorValue* value) {
    if (!value)
        return false;
    _values.emplace_back(value);
    return true;
}

bool Color::setColorValue(ColorValue* value) {
    if (!value)
        return false;
    // Replacing in place keeps the order, and with it which value counts as the first one.
    for (auto& held : _values) {
        if (held->colorSpace() != value->colorSpace())
            continue;
        // Resetting to the pointer already held would delete the value and keep a dangling
        // pointer.
        if (held.get() != value)
            held.reset(value);
        return true;
    }
    return addColorValue(value);
}

Color& Color::operator=(const ColorValue* value) {
    // Null gives a null copy, which is refused, so the colour stays unchanged.
    setColorValue(ColorValue::colorValueFactory(value));
    return *this;
}

void Color::setParentPatch(Patch* patch) {
    for (const auto& value : _values)
        value->setParentPatch(patch);
}

void Color::releaseAllColors() {
    _values.clear();
}

void Color::clearRGB() {
    for (const auto& value : _values)
        value->clearRGB();
}

QColor Color::displayRGB(YKColorSpace space, int display) {
    ColorValue* value = nullptr;
    // Falls back to the first value when the space isn't there; white is left for a colour without
    // values.
    if (colorValue(space, value) || colorValue(value))
        return value->displayRGB(display);
    logError(QStringLiteral("Color::displayRGB(): No color values."));
    return Qt::white;
}

} // namespace YKCT
