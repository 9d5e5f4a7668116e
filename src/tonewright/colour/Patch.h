#pragma once

#include "colour/Color.h"
#include "colour/IlluminationModeList.h"
#include "colour/MeasuredColor.h"
#include "colour/PatchFilters.h"
#include "colour/PatchLocation.h"

#include <QList>
#include <QMetaType>
#include <QObject>

#include <concepts>

namespace YKCT {

// One patch of a chart, a patch set or a display sequence. A value: every copy is deep, and the colours a patch holds
// know the patch they belong to.
//
// Lists are copied freely, but share their patches until detach(), which each change of a list calls by itself. What
// const functions hand out belongs to all of them, and can be changed; a look at a colour already fills its caches. So
// whoever changes values found in such a list, or reads it in another thread, calls detach() first.
class Patch : public QObject {
    Q_OBJECT

public:
    Patch();
    Patch(const Patch& other);
    ~Patch() override;
    void copy(const Patch& other);
    Patch& operator=(const Patch& other);
    void init() { _index = -1; }

    int index() const { return _index; } // in its list or chart, -1 without one
    void setIndex(int index) { _index = index; }
    PatchLocation& location() { return _location; }
    const PatchLocation& location() const { return _location; }
    void setLocation(const PatchLocation& location) { _location = location; }

    // Targets
    const Color& targets() const { return _targets; }
    bool targetColor(YKColorSpace space, ColorValue*& value) const { return _targets.colorValue(space, value); }
    bool targetColor(ColorValue*& value) const { return _targets.colorValue(value); }
    bool targetColorByIndex(unsigned long index, ColorValue*& value) const;
    bool setTargetColor(ColorValue* value);       // a copy, in place of the target of the same colour space
    bool addTargetColor(ColorValue* value);       // takes the value over
    bool addTargetColor(const ColorValue& value); // a copy
    void clearTargets() { _targets.releaseAllColors(); }
    int deviceDependentCount() const;

    // Measurements
    const MeasuredColor& measurements() const { return _measurements; }
    bool measuredColor(eIlluminationMode condition, MeasuredColorValue*& value) const;
    bool measuredColorByIndex(unsigned long index, MeasuredColorValue*& value) const;
    // The first measured value that the filter accepts.
    template<std::predicate<const MeasuredColorValue*> Filter>
    bool measuredColor(Filter accepts, MeasuredColorValue*& value) const {
        for (const auto& held : _measurements) {
            if (!accepts(held.get()))
                continue;
            value = held.get();
            return true;
        }
        return false;
    }
    bool setMeasuredColor(const MeasuredColor& measurements); // copies, in place of all
    // These take the value over, in place of the measurement of the same illumination mode.
    bool setMeasuredColor(MeasuredColorValue* value);
    bool addMeasuredColor(MeasuredColorValue* value); // true also for null, which changes nothing
    bool addMeasuredColor(eIlluminationMode condition, ColorValue* value);
    // Takes the value over into the measurement of that mode, in place of its value of the same colour space.
    bool setMeasuredColor(eIlluminationMode condition, ColorValue* value);
    void clearMeasurements() { _measurements.releaseAllMeasuredColors(); }
    IlluminationModeList mConditionList() const;
    QString mConditionString() const;

    void createAllRGB();                   // the colours of all values on all screens, before a grid is drawn
    void triggerPatchViewerDialog() const; // this may be gone afterwards

private:
    Color _targets;
    MeasuredColor _measurements;
    PatchLocation _location;
    int _index = -1;
};

using PatchList_t = QList<Patch>;

} // namespace YKCT

Q_DECLARE_METATYPE(YKCT::Patch)
