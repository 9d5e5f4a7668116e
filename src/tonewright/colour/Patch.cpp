/*
 * Keeps a patch's targets and measurements tied to it while they are copied, replaced or added.
 * Lookups pass through to the two containers and hand out pointers to values that stay in them.
 * Code that brings values in also sets their parent patch, because assigning to a container or
 * adding to it is a separate step from linking.
 */
#include "colour/Patch.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PatchViewer.h"

#include <algorithm>

namespace YKCT {

Patch::Patch() = default;

// QObject cannot be copied, so the base starts afresh: parent, connections and object name stay
// behind with the other patch.
Patch::Patch(const Patch& other)
    : QObject() {
    copy(other);
}

Patch::~Patch() = default;

void Patch::copy(const Patch& other) {
    _index = other._index;
    _location = other._location;
    _targets = other._targets;
    _measurements = other._measurements;
    // The copied values must name this patch; a link to the source would dangle once that is
    // destroyed.
    _targets.setParentPatch(this);
    _measurements.setParentPatch(this);
}

Patch& Patch::operator=(const Patch& other) {
    copy(other);
    return *this;
}

bool Patch::targetColorByIndex(unsigned long index, ColorValue*& value) const {
    return _targets.colorValueByIndex(int(index), value);
}

bool Patch::setTargetColor(ColorValue* value) {
    if (!value)
        return false;
    value->setParentPatch(this); // first: it may be the very target that is replaced
    _targets = value;
    // The assignment stored a copy, which needs its own link. The caller still owns the value
    // passed in.
    _targets.setParentPatch(this);
    return true;
}

bool Patch::addTargetColor(ColorValue* value) {
    if (!_targets.addColorValue(value))
        return false;
    value->setParentPatch(this);
    return true;
}

bool Patch::addTargetColor(const ColorValue& value) {
    return addTargetColor(ColorValue::colorValueFactory(&value));
}

int Patch::deviceDependentCount() const {
    return int(std::count_if(_targets.begin(), _targets.end(), [](const auto& value) {
        DeviceDependentColorValue* deviceValue = nullptr;
        return value->toDeviceDependent(deviceValue);
    }));
}

bool Patch::measuredColor(eIlluminationMode condition, MeasuredColorValue*& value) const {
    return _measurements.measuredColorValue(condition, value);
}

bool Patch::measuredColorByIndex(unsigned long index, MeasuredColorValue*& value) const {
    return _measurements.measuredColorByIndex(index, value);
}

bool Patch::setMeasuredColor(const MeasuredColor& measurements) {
    _measurements = measurements;
    _measurements.setParentPatch(this);
    return true;
}

bool Patch::setMeasuredColor(MeasuredColorValue* value) {
    if (!_measurements.setMeasuredColorValue(value))
        return false;
    value->setParentPatch(this);
    return true;
}

bool Patch::addMeasuredColor(MeasuredColorValue* value) {
    setMeasuredColor(value);
    return true;
}

bool Patch::addMeasuredColor(eIlluminationMode condition, ColorValue* value) {
    if (!value)
        return false;
    // Owned here until release() hands it on. The new measurement replaces the whole one of that
    // mode, other colour spaces included.
    auto measurement = std::make_unique<MeasuredColorValue>(condition, this);
    measurement->addColorValue(value);
    return setMeasuredColor(measurement.release());
}

bool Patch::setMeasuredColor(eIlluminationMode condition, ColorValue* value) {
    MeasuredColorValue* measurement = nullptr;
    // Without a measurement of this mode, one is made; null ends there with false. Otherwise the
    // rest of the measurement survives: giving L*a*b* to an M0 that holds a spectrum keeps the
    // spectrum.
    if (!value || !measuredColor(condition, measurement))
        return addMeasuredColor(condition, value);
    measurement->color().setColorValue(value);
    value->setParentPatch(this);
    return true;
}

IlluminationModeList Patch::mConditionList() const {
    IlluminationModeList conditions;
    for (const auto& measurement : _measurements)
        conditions.append(measurement->measurementCondition());
    return conditions;
}

QString Patch::mConditionString() const {
    return mConditionList().toString(IllumStringFormat_Short);
}

void Patch::createAllRGB() {
    for (const auto& value : _targets)
        value->createAllRGB();
    for (const auto& measurement : _measurements) {
        for (const auto& value : measurement->color())
            value->createAllRGB();
    }
}

void Patch::triggerPatchViewerDialog() const {
    auto* const viewer = provided<PatchViewer>();
    // An index of -1 means there is no list position to show. Use no member after the call.
    if (viewer && _index >= 0)
        viewer->onShowPatchViewerDialog(_index);
}

} // namespace YKCT
