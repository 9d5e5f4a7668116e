/*
 * Wraps a framework measurement and, while being built, wraps the colours in it. Lookups by index
 * or by colour space name then search that list, while the mode, the single lookup and the list of
 * colour spaces ask the framework object, which must still be held.
 */
#pragma once

#include "binding/MeasurementRep.h"

#include <algorithm>

namespace CorvaneDevice {

// One reading of an instrument: the representations of one colour, or of one patch under several lights.
class Measurement : public Type {
public:
    // The base class is built first and throws for a null measurement, so the loop has a valid
    // object to ask.
    explicit Measurement(YKMeasurementRef measurement, bool adopt = false)
        : Type(measurement, adopt) {
        for (YKIndex i = 0; i < YKMeasurementGetColorCount(measurement); ++i) {
            // Null colours are skipped, so later ones move up and an index here can be lower than
            // the framework's.
            if (const YKMeasurementColorRef color = YKMeasurementGetColorAtIndex(measurement, i))
                _representations.emplace_back(color);
        }
    }

    std::string mode() const { return text(YKMeasurementGetMode(measurement())); }

    // The first one in that colour space; there must be one.
    MeasurementRep representationForColorspace(const std::string& name) const {
        // When the framework returns null, the constructor of the representation throws.
        return MeasurementRep(YKMeasurementGetColorForColorSpace(measurement(), constant(name)));
    }
    std::vector<MeasurementRep> representationsForColorspace(const std::string& name) const {
        // Called only for its check: after deallocate() the list is still filled, but this throws.
        measurement();
        std::vector<MeasurementRep> found;
        std::copy_if(_representations.begin(), _representations.end(), std::back_inserter(found),
                     [&](const MeasurementRep& representation) { return representation.colorspace() == name; });
        return found;
    }
    // The reference points into this measurement and must not outlive it.
    const MeasurementRep& representationAtIndex(std::size_t index) const {
        if (index >= _representations.size())
            throw DeviceException("Out of bounds");
        return _representations[index];
    }
    // Each name once.
    std::vector<std::string> availableColorspaceRepresentations() const {
        const Owned<YKArrayRef> all(YKMeasurementCopyColorSpaces(measurement()));
        if (!all)
            throw DeviceException("NULL value");
        std::vector<std::string> names;
        for (YKIndex i = 0; i < YKArrayGetCount(all.get()); ++i) {
            const std::string name = text(static_cast<YKStringRef>(YKArrayGetValueAtIndex(all.get(), i)));
            // A linear search instead of a set keeps the names in the order in which they first
            // appear.
            if (std::find(names.begin(), names.end(), name) == names.end())
                names.push_back(name);
        }
        return names;
    }

private:
    YKMeasurementRef measurement(const Where& where = Where::current()) const {
        return object<YKMeasurementRef>(where);
    }

    std::vector<MeasurementRep> _representations;
};

} // namespace CorvaneDevice
