#pragma once

// Colours as the objects of a CxF3 document hold them.

#include "core/Colour.h"

#include <cxf3/cxf.h>

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// The ColorSpecification of colours that were not measured, or nobody knows how.
constexpr const char* unknownSpecification = "Unknown";
constexpr const char* lightSpecification = "UnknownLight"; // the same for light

// One value of an object.
struct StoredColour {
    Ref<_YKColor> colour;
    std::string specification;   // identifier of its ColorSpecification
    bool isDevice;               // what a printer or a screen gets, not what it looks like
    bool isOfOtherLight = false; // a Lab value for another light than D50, or another observer
};

// The values that the engine has a colour space for, in their order. The first colour has the object's maps, such as
// the place on the chart.
using StoredObject = std::vector<StoredColour>;

// A document's ColorSpecification elements, by identifier: spectra leave it to them how far apart their samples lie.
class Specifications {
public:
    Specifications() = default;
    explicit Specifications(const cc::ColorSpecificationCollection& all);

    // Where that many samples lie; the first one's place may be known (0: it isn't).
    SpectralSampling sampling(const std::string& id, double first, int count) const;
    void completeSpectrum(StoredColour& stored) const; // one that was just read
    bool isOfOtherLight(const StoredColour& stored) const;

private:
    const cc::ColorSpecification* find(const std::string& id) const;
    std::unordered_map<std::string, const cc::ColorSpecification*> byId;
};

StoredObject readObject(const cc::Object& object);
// Names of the inks beside CMYK that the object has values for.
std::vector<std::string> readInkNames(const cc::Object& object);

bool isDeviceSpace(int space);
// Status 19 for colours that documents have no place for.
void requireStorable(const _YKColor& colour);

// Fills new objects.
struct ObjectWriter {
    Specifications specifications{};
    lmx::c_datetime date = currentTime();
    std::size_t number = 0; // of the last object

    // "patch" counts the objects of the group.
    void write(const StoredObject& stored, std::string_view group, std::size_t patch,
               const std::vector<std::string>& inks, cc::Object& object);

    static lmx::c_datetime currentTime();
};
