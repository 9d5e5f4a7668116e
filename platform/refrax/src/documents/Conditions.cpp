// Under what light, with what filter and by which kind of instrument a group was measured: the engine's numbers on one
// side, the texts of CxF3 on the other.

#include "documents/Conditions.h"

#include "documents/Stream.h"

#include <array>

namespace {

// The size is fixed at three rows for all tables below; a table with a fourth needs another type.
template<class Text>
using Codes = std::array<std::pair<int, Text>, 3>;

// Both directions read this table: textFor for the setters, codeFor for the getters. A value
// without a row here is refused either way.
constexpr Codes<cc::DeviceIlluminations::number> illuminations{{
    {0, cc::DeviceIlluminations::M0_Incandescent},
    {1, cc::DeviceIlluminations::M1_Daylight},
    {2, cc::DeviceIlluminations::M2_UVExcluded},
}};
// The numbers have gaps and don't start at 0, so rows are searched by number and not taken by
// index. A filter of 3 or 4 is refused.
constexpr Codes<cc::DeviceFilters::number> filters{{
    {1, cc::DeviceFilters::None},
    {2, cc::DeviceFilters::UVExcluded},
    {5, cc::DeviceFilters::UVD65},
}};
constexpr Codes<cc::DeviceClasses::number> deviceClasses{{
    {0, cc::DeviceClasses::Other},
    {1, cc::DeviceClasses::Spot},
    {2, cc::DeviceClasses::Scanning},
}};

template<class Text>
Text textFor(const Codes<Text>& codes, int code) {
    const auto found = std::ranges::find(codes, code, &std::pair<int, Text>::first);
    // A number without a row comes from the caller, so this fails as a wrong argument does, with
    // the default status of require.
    require(found != codes.end());
    return found->second;
}

template<class Text>
int codeFor(const Codes<Text>& codes, Text text) {
    const auto found = std::ranges::find(codes, text, &std::pair<int, Text>::second);
    // Here the document is at issue, not the caller: it holds a value that the public numbers
    // can't express, hence a status of its own.
    require(found != codes.end(), noDocumentData);
    return found->first;
}

// The instrument that a condition names, if any.
const cc::Device& deviceOf(YKStreamHandle stream, const _YKUniString* condition) {
    // The const document gives out const elements, so that a question can't change the document.
    // An unknown condition throws.
    return std::as_const(Stream::of(stream).document).condition(textOf(condition)).get_Device();
}

} // namespace

// The number is translated before the value is set, so an unknown one leaves the old illumination
// in place.
void setIllumination(cc::MeasurementSpec& measurement, int illumination) {
    measurement.get_Device().get_DeviceIllumination().setenum_DeviceIllumination(textFor(illuminations, illumination));
}

void setFilter(cc::MeasurementSpec& measurement, int filter) {
    measurement.get_Device().get_DeviceFilter().setenum_DeviceFilterType(textFor(filters, filter));
}

void YKCxf3AddMeasurementCondition(YKStreamHandle stream, _YKUniString* condition, RFStatus* status) {
    // Adding a condition that exists already changes nothing, as addCondition then returns the one
    // it finds.
    guarded(status, [&] { Stream::of(stream).document.addCondition(textOf(condition)); });
}

void YKCxf3AddMeasuredColors(YKStreamHandle stream, _YKUniString* group, _YKUniString* condition,
                             _YKColor* const* colors, int count, _YKUniString** message, RFStatus* status) {
    explained(message, status, [&] {
        const std::string_view id = textOf(condition);
        // To addColours an empty condition means that none was given, and it would choose a shared
        // one by itself. Here the caller has to name it.
        require(!id.empty());
        // The condition is created if it is new, and a group of the same name is replaced. The
        // empty braces stand for the inks, which measurements don't have.
        Stream::of(stream).document.addColours(textOf(group), shareColours(colors, count), {}, id);
    });
}

void YKCxf3GetMeasurementID(YKStreamHandle stream, _YKUniString* group, _YKUniString** id, RFStatus* status) {
    guarded(status, [&] {
        require(id);
        *id = newText(Stream::of(stream).document.conditionOf(textOf(group)));
    });
}

// --- Light, filter, instrument

void YKCxf3SetMeasurementIllumination(YKStreamHandle stream, _YKUniString* condition, int illumination,
                                      RFStatus* status) {
    // The condition must have been added before; this doesn't create one, but fails with
    // unknownCondition.
    guarded(status, [&] { setIllumination(Stream::of(stream).document.condition(textOf(condition)), illumination); });
}

// The number is written only after the whole lookup succeeded, so a failure returns false and
// leaves the caller's variable as it was.
bool YKCxf3GetMeasurementIllumination(YKStreamHandle stream, _YKUniString* id, int* illumination, RFStatus* status) {
    return guarded(status, false, [&] {
        require(illumination);
        const cc::Device& device = deviceOf(stream, id);
        *illumination = codeFor(illuminations, device.get_DeviceIllumination().getenum_DeviceIllumination());
        return true;
    });
}

void YKCxf3SetMeasurementFilterType(YKStreamHandle stream, _YKUniString* condition, int filter, RFStatus* status) {
    guarded(status, [&] { setFilter(Stream::of(stream).document.condition(textOf(condition)), filter); });
}

bool YKCxf3GetMeasurementFilterType(YKStreamHandle stream, _YKUniString* id, int* filter, RFStatus* status) {
    return guarded(status, false, [&] {
        // The pointer is tested before the document is read, so a null one fails whatever the
        // condition is.
        require(filter);
        *filter = codeFor(filters, deviceOf(stream, id).get_DeviceFilter().getenum_DeviceFilterType());
        return true;
    });
}

// Whether the colours came off a surface is known since they were added: the type only has to agree.
void YKCxf3SetMeasurementType(YKStreamHandle stream, _YKUniString* condition, int type, int deviceClass,
                              RFStatus* status) {
    guarded(status, [&] {
        // The type is checked for its range and not stored; what gets written is the device class.
        require(type == 0 || type == 1);
        Stream::of(stream)
            .document.condition(textOf(condition))
            .get_Device()
            .setenum_DeviceClass(textFor(deviceClasses, deviceClass));
    });
}

// --- Calibration standards

void YKCxf3GetCalibrationStandard(YKStreamHandle stream, _YKUniString* group, _YKUniString** name, RFStatus* status) {
    guarded(status, [&] {
        require(name);
        const Document& document = Stream::of(stream).document;
        // A chart asked for as "Measurements" is looked up under that name, then as "Measurement",
        // then as "UVMeasurement". If the last is absent too, calibrationStandard fails for the
        // unknown group. Other names are taken as they are.
        std::string_view asked = textOf(group);
        // The measurements of a chart, whichever way they were saved.
        if (asked == "Measurements" && !document.findGroup(asked))
            asked = document.findGroup("Measurement") ? "Measurement" : "UVMeasurement";
        *name = newText(document.calibrationStandard(asked));
    });
}

void YKCxf3SetCalibrationStandard(YKStreamHandle stream, _YKUniString* group, int kind, _YKUniString* name,
                                  RFStatus* status) {
    guarded(status, [&] {
        require(kind >= 0 && kind <= 2);
        // Kind 0 removes the standard, since an empty name does so in setCalibrationStandard. Kind
        // 1 has a fixed name, and only kind 2 reads the caller's, which otherwise may be anything.
        const std::string_view standard = kind == 0 ? "" : kind == 1 ? "YKGA" : textOf(name);
        Stream::of(stream).document.setCalibrationStandard(textOf(group), standard);
    });
}
