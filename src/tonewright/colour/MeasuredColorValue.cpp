/*
 * Collects the colours, lux and colour temperature of one measurement and derives sRGB or L*a*b*
 * from them. The conversions look for a stored colour space to start from, in a fixed order of
 * preference, and differ in what they do when a source fails. For averages, sum adds further
 * measurements into this one and divide then scales the result. The parent patch is handed down to
 * the colours, but copying drops it.
 */
#include "colour/MeasuredColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/LabColorValue.h"
#include "colour/Patch.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"

#include <algorithm>

namespace YKCT {
namespace {

// The value of a colour space as its class; null when there is none.
template<class T>
T* valueIn(const Color& color, YKColorSpace space) {
    ColorValue* value = nullptr;
    return color.colorValue(space, value) ? dynamic_cast<T*>(value) : nullptr;
}

// A L*a*b* value for the default light and observer.
bool isDefaultLab(const ColorValue* value) {
    // The cast gives null both for a null pointer and for a value of another class, so either is
    // turned down before the light is looked at.
    const auto* lab = dynamic_cast<const LabColorValue*>(value);
    return lab && lab->illuminant() == YK_ILLUMINANT_D50 && lab->observer() == 0;
}

} // namespace

MeasuredColorValue::MeasuredColorValue() = default;

MeasuredColorValue::MeasuredColorValue(eIlluminationMode condition, Patch* patch)
    : _condition(condition)
    , _parentPatch(patch) {}

// A QObject cannot be copied, so the base starts afresh and copy takes over only the measurement
// data.
MeasuredColorValue::MeasuredColorValue(const MeasuredColorValue& other)
    : QObject() {
    copy(other);
}

MeasuredColorValue::~MeasuredColorValue() = default;

void MeasuredColorValue::copy(const MeasuredColorValue& other) {
    _condition = other._condition;
    _lux = other._lux;
    _colorTemperature = other._colorTemperature;
    _color = other._color;
    // Must follow the assignment of _color, so that the copied colours lose their patch too.
    // Whoever takes the copy has to set the new one.
    setParentPatch(nullptr);
}

MeasuredColorValue& MeasuredColorValue::operator=(const MeasuredColorValue& other) {
    copy(other);
    return *this;
}

void MeasuredColorValue::init() {
    // Copying a default-constructed value resets every field at once: mode Unset, no colours, no
    // lux or temperature, no patch.
    copy(MeasuredColorValue());
}

QString MeasuredColorValue::mConditionString() const {
    switch (_condition) {
    case IlluminationMode_M0:
        return tr("M0");
    case IlluminationMode_M1:
        return tr("M1");
    case IlluminationMode_M2:
        return tr("M2");
    case IlluminationMode_Ambient:
        return tr("Ambient");
    case IlluminationMode_Emissive:
        return tr("Emissive");
    default:
        return tr("Unknown");
    }
}

bool MeasuredColorValue::addColorValue(ColorValue* value) {
    if (!_color.addColorValue(value))
        return false;
    // Only a value that _color has accepted gets the patch.
    value->setParentPatch(_parentPatch);
    return true;
}

// A negative index or one past the end gives false and leaves value untouched.
bool MeasuredColorValue::colorValueByIndex(int index, ColorValue*& value) const {
    return index >= 0 && index < _color.count() && _color.colorValueByIndex(index, value);
}

int MeasuredColorValue::colorValueCount(YKColorSpace space) const {
    return int(std::count_if(_color.begin(), _color.end(),
                             [space](const auto& value) { return value->colorSpace() == space; }));
}

void MeasuredColorValue::setParentPatch(Patch* patch) {
    _parentPatch = patch;
    _color.setParentPatch(patch);
}

Patch* MeasuredColorValue::parentPatch() const {
    return _parentPatch;
}

bool MeasuredColorValue::lux(double& lux) const {
    // The exact comparison works because the marker is stored as it is and never calculated. On
    // failure the caller's variable keeps its content.
    if (_lux == DEFAULT_DOUBLE_VALUE) {
        logError(QStringLiteral("MeasuredColorValue::lux(): Value not defined."));
        return false;
    }
    lux = _lux;
    return true;
}

bool MeasuredColorValue::colorTemperature(double& kelvin) const {
    if (_colorTemperature == DEFAULT_DOUBLE_VALUE) {
        logError(QStringLiteral("MeasuredColorValue::colorTemperature(): Value not defined."));
        return false;
    }
    // A temperature that was set is still refused under M0, M1, M2 or an unset mode; lux has no
    // such condition.
    if (_condition != IlluminationMode_Ambient && _condition != IlluminationMode_Emissive) {
        logError(QStringLiteral("MeasuredColorValue::colorTemperature(): Measurement condition must be ambient or "
                                "emissive. Found %1.")
                     .arg(_condition));
        return false;
    }
    kelvin = _colorTemperature;
    return true;
}

// Colours are paired by position, so both measurements must hold theirs in a matching order. Lux
// and colour temperature take no part.
bool MeasuredColorValue::sum(const MeasuredColorValue* other) {
    if (_color.count() != other->_color.count()) {
        logError(QStringLiteral("MeasuredColorValue::sum(): sizes are different: this=%1, mc=%2")
                     .arg(_color.count())
                     .arg(other->_color.count()));
        return false;
    }
    const auto canAdd = [](const auto& mine, const auto& theirs) { return mine->canAdd(*theirs); };
    // A first pass that only asks, so that a mismatch in the last pair cannot leave the earlier
    // ones already added. It relies on the equal counts checked above, as std::equal gets no end
    // for the second range.
    if (!std::equal(_color.begin(), _color.end(), other->_color.begin(), canAdd))
        return false;
    auto theirs = other->_color.begin();
    for (const auto& mine : _color)
        *mine += **theirs++;
    return true;
}

// count is the number of measurements summed, this one included: a coordinate of 40 plus 44 from a
// second measurement is 84, and divided by 2 it is 42.
bool MeasuredColorValue::divide(int count) {
    for (const auto& value : _color)
        *value /= count;
    return true;
}

bool MeasuredColorValue::convertToSrgb(RgbColorValue& rgb) {
    // A stored spectrum settles the matter: if its conversion fails, the L*a*b* value is not
    // tried.
    if (auto* spectrum = valueIn<SpectralColorValue>(_color, YK_SPECTRAL)) {
        if (spectrum->convertToSrgb(rgb))
            return true;
        logError(QStringLiteral(" MeasuredColorValue::convertTo(sRGB): spectral-to-srgb failed."));
        return false;
    }
    if (auto* lab = valueIn<LabColorValue>(_color, YK_LAB)) {
        if (lab->convertToSrgb(rgb))
            return true;
        logError(QStringLiteral(" MeasuredColorValue::convertTo(sRGB): lab-to-srgb failed."));
        return false;
    }
    logError(QStringLiteral(" MeasuredColorValue::convertTo(sRGB): No spectral or lab values found."));
    return false;
}

// Tries XYZ, then the spectrum, and moves on when a source is absent or its conversion fails.
bool MeasuredColorValue::convertToCustomLab(LabColorValue& lab, const ViewingLight& lighting,
                                            ChromaticAdaptationType adaptation) {
    auto* xyz = valueIn<XYZColorValue>(_color, YK_XYZ);
    if (xyz && xyz->convertTo(lab, lighting, adaptation))
        return true;
    const auto* spectrum = valueIn<SpectralColorValue>(_color, YK_SPECTRAL);
    if (spectrum && spectrum->convertTo(lab, lighting, adaptation))
        return true;
    const auto* stored = valueIn<LabColorValue>(_color, YK_LAB);
    if (!stored)
        return false;
    // The last resort is copied as it stands, with its own light and observer; lighting and
    // adaptation have no influence on it.
    lab = *stored;
    return true;
}

bool MeasuredColorValue::convertToDefaultLab(LabColorValue& lab) {
    auto* xyz = valueIn<XYZColorValue>(_color, YK_XYZ);
    if (xyz && xyz->convertTo(lab, YK_ILLUMINANT_D50, 0))
        return true;
    const auto* spectrum = valueIn<SpectralColorValue>(_color, YK_SPECTRAL);
    if (spectrum && spectrum->convertTo(lab, YK_ILLUMINANT_D50, 0))
        return true;
    ColorValue* stored = nullptr;
    // Unlike convertToCustomLab, this accepts a stored L*a*b* value only for D50 and observer 0,
    // since the caller relies on that reference. The filter has also established the class, which
    // the static_cast below depends on.
    if (!colorValue(isDefaultLab, stored))
        return false;
    lab = static_cast<const LabColorValue&>(*stored);
    return true;
}

} // namespace YKCT
