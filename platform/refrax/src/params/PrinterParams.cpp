/*
 * Carries the public functions that fill and read the printer half of a parameter handle. Plain
 * numbers and flags go through setField and parameter, with the member pointer printer telling
 * them which half to use. Optional parts are copied by value through setPart, hasPart and
 * copyPart, while the viewing light and the brightener are held through Ref. Failures are reported
 * in status by way of guarded, require and answer. A copy of an optional part can be had only once
 * that part is set.
 */
#include "params/ProfileParams.h"

namespace {

// Picks the printer half of the handle, so that the same setField and parameter templates can
// serve display fields too.
constexpr auto printer = &_YKProfileParams::printer;
constexpr double usualGeometry = 45; // lit from 45 degrees, seen from above

// Inks count from 1 in the public functions and from 0 in the array: ink 1 is extraInks[0], ink 4
// is extraInks[3], and 0 or 5 is refused before it can become an index. What comes back is the
// slot itself, empty or not, so a caller can assign to it. Call it inside guarded, since it relies
// on require.
std::optional<InkGeneration>& extraInk(YKProfileParamsRef params, int ink) {
    require(params && ink >= 1 && ink <= int(params->printer.extraInks.size()));
    return params->printer.extraInks[ink - 1];
}

// Parts that may be missing: setting them, asking for them, and a copy behind a handle of its own.
template<class Handle, class Value>
void setPart(YKProfileParamsRef params, std::optional<Value> PrinterParams::* field, const Handle* handle,
             RFStatus* status) {
    guarded(status, [&] {
        // A null handle is refused, not read as a wish to clear the part, so nothing here empties
        // a part once it is set.
        require(params && handle);
        params->printer.*field = handle->value;
    });
}

template<class Value>
bool hasPart(YKProfileParamsRef params, std::optional<Value> PrinterParams::* field, RFStatus* status) {
    return guarded(status, false, [&] {
        require(params);
        // The inner brackets are needed: without them has_value() would bind to field before .*
        // does.
        return (params->printer.*field).has_value();
    });
}

// Handle comes first because no argument reveals it: callers name it, as in copyPart<_YKInkLimit>,
// and Value is deduced from field.
template<class Handle, class Value>
Handle* copyPart(YKProfileParamsRef params, std::optional<Value> PrinterParams::* field, RFStatus* status) {
    return guarded<Handle*>(status, nullptr, [&] {
        // An empty part is refused along with a null params, because the next line dereferences
        // the optional. Ask hasPart first where absence is a normal case.
        require(params && params->printer.*field);
        return new Handle(*(params->printer.*field));
    });
}

} // namespace

// --- Life

YKProfileParamsRef YKProfilePrinterParamsCreate(RFStatus* status) {
    return guarded<YKProfileParamsRef>(status, nullptr, [] { return new _YKProfileParams(ParamsKind::Printer); });
}

void YKProfilePrinterParamsRelease(YKProfileParamsRef params) {
    releaseHandle(params);
}

// --- Separation

void YKProfilePrinterParamsSetColorSpace(YKProfileParamsRef params, int colorSpace, RFStatus* status) {
    setField(params, printer, &PrinterParams::colorSpace, colorSpace, status);
}

// Null params answer YK_UNDEFINED with YK_BAD_PARAMETER, so the returned number does not pass for
// a real colour space even when status is ignored.
int YKProfilePrinterParamsGetColorSpace(YKProfileParamsRef params, RFStatus* status) {
    return params ? parameter(params, printer, &PrinterParams::colorSpace, status)
                  : answer(status, YK_BAD_PARAMETER, int(YK_UNDEFINED));
}

void YKProfilePrinterParamsSetInkLimit(YKProfileParamsRef params, _YKInkLimit* limit, RFStatus* status) {
    setPart(params, &PrinterParams::inkLimit, limit, status);
}

bool YKProfilePrinterParamsHasInkLimit(YKProfileParamsRef params, RFStatus* status) {
    return hasPart(params, &PrinterParams::inkLimit, status);
}

_YKInkLimit* YKProfilePrinterParamsInkLimitCopy(YKProfileParamsRef params, RFStatus* status) {
    return copyPart<_YKInkLimit>(params, &PrinterParams::inkLimit, status);
}

void YKProfilePrinterParamsSetBlackGeneration(YKProfileParamsRef params, _YKBlackGeneration* black, RFStatus* status) {
    setPart(params, &PrinterParams::black, black, status);
}

bool YKProfilePrinterParamsHasBlackGeneration(YKProfileParamsRef params, RFStatus* status) {
    return hasPart(params, &PrinterParams::black, status);
}

_YKBlackGeneration* YKProfilePrinterParamsBlackGenerationCopy(YKProfileParamsRef params, RFStatus* status) {
    return copyPart<_YKBlackGeneration>(params, &PrinterParams::black, status);
}

void YKProfilePrinterParamsSetExtraColorInkGeneration(YKProfileParamsRef params, _YKInkGeneration* generation, int ink,
                                                      RFStatus* status) {
    guarded(status, [&] {
        // Tested here because extraInk looks only at params and ink, and the next line reads
        // through generation.
        require(generation);
        extraInk(params, ink) = generation->value;
    });
}

bool YKProfilePrinterParamsHasExtraColorInkGeneration(YKProfileParamsRef params, int ink, RFStatus* status) {
    // An ink out of range and an ink without settings both give false; only status tells them
    // apart.
    return guarded(status, false, [&] { return extraInk(params, ink).has_value(); });
}

_YKInkGeneration* YKProfilePrinterParamsExtraColorInkGenerationCopy(YKProfileParamsRef params, int ink,
                                                                    RFStatus* status) {
    return guarded<_YKInkGeneration*>(status, nullptr, [&] {
        // Bound by reference, so the settings are copied just once, into the new handle.
        const auto& generation = extraInk(params, ink);
        require(generation.has_value());
        return new _YKInkGeneration(*generation);
    });
}

void YKProfilePrinterParamsSetExtraColorNames(YKProfileParamsRef params, _YKUniString* const* names, int count,
                                              RFStatus* status) {
    guarded(status, [&] {
        // A null list is fine when count is 0, which leaves the printer without names. A negative
        // count has to be stopped here, as it would turn into a huge size in the span below.
        require(params && count >= 0 && (names || count == 0));
        // Collected apart and moved in at the end: if the third of four names is null, the names
        // set earlier stay as they were.
        std::vector<std::string> inks;
        for (const _YKUniString* name : std::span(names, count)) {
            require(name);
            inks.push_back(name->utf8);
        }
        params->printer.extraInkNames = std::move(inks);
    });
}

// --- Look

void YKProfilePrinterParamsSetSaturation(YKProfileParamsRef params, int value, RFStatus* status) {
    setField(params, printer, &PrinterParams::saturation, value, status);
}

int YKProfilePrinterParamsGetSaturation(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::saturation, status);
}

void YKProfilePrinterParamsSetSmoothness(YKProfileParamsRef params, int value, RFStatus* status) {
    setField(params, printer, &PrinterParams::smoothness, value, status);
}

int YKProfilePrinterParamsGetSmoothness(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::smoothness, status);
}

void YKProfilePrinterParamsSetContrast(YKProfileParamsRef params, int value, RFStatus* status) {
    setField(params, printer, &PrinterParams::contrast, value, status);
}

int YKProfilePrinterParamsGetContrast(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::contrast, status);
}

void YKProfilePrinterParamsSetNeutralizeGray(YKProfileParamsRef params, int value, RFStatus* status) {
    setField(params, printer, &PrinterParams::neutralizeGray, value, status);
}

int YKProfilePrinterParamsGetNeutralizeGray(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::neutralizeGray, status);
}

// --- The profile

void YKProfilePrinterParamsSetProfileVersion(YKProfileParamsRef params, int version, RFStatus* status) {
    // 0 is what pages send for a choice that was never made.
    setField(params, printer, &PrinterParams::profileVersion, version == 0 ? 2 : version, status);
}

// Gives 4 when no version was ever set, but 2 after a 0 was passed to the setter.
int YKProfilePrinterParamsGetProfileVersion(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::profileVersion, status);
}

void YKProfilePrinterParamsSetTableBitDepth(YKProfileParamsRef params, int bits, RFStatus* status) {
    setField(params, printer, &PrinterParams::tableBits, bits, status);
}

int YKProfilePrinterParamsGetTableBitDepth(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::tableBits, status);
}

// What a size means in grid points follows from the parameters' own colour space.
void YKProfilePrinterParamsSetTableSizeAToBWithEnum(YKProfileParamsRef params, int size, int, RFStatus* status) {
    setField(params, printer, &PrinterParams::tableSizeAToB, size, status);
}

// The size is a code from 1 to 5, with 2 for medium, not a number of grid points.
void YKProfilePrinterParamsSetTableSizeBToAWithEnum(YKProfileParamsRef params, int size, RFStatus* status) {
    setField(params, printer, &PrinterParams::tableSizeBToA, size, status);
}

int YKProfilePrinterParamsGetTableSizeAToBEnum(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::tableSizeAToB, status);
}

int YKProfilePrinterParamsGetTableSizeBToAEnum(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::tableSizeBToA, status);
}

void YKProfilePrinterParamsSetChromaticAdaptation(YKProfileParamsRef params, int adaptation, RFStatus* status) {
    setField(params, printer, &PrinterParams::adaptation, adaptation, status);
}

int YKProfilePrinterParamsGetChromaticAdaptation(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, printer, &PrinterParams::adaptation, status);
}

// Not backed by a field: valid params of whatever content give 45, and null gives 0 with
// YK_BAD_PARAMETER.
double YKProfilePrinterParamsGetGeometry(YKProfileParamsRef params, RFStatus* status) {
    return params ? answer(status, YK_OK, usualGeometry) : answer(status, YK_BAD_PARAMETER, 0.0);
}

// The attributes lie beside the printer half, not in it, which is why this takes setMap and a
// member of _YKProfileParams instead of setField.
void YKProfilePrinterParamsSetCustomAttributes(YKProfileParamsRef params, _YKNameValueMap* map, RFStatus* status) {
    setMap(params, &_YKProfileParams::attributes, map, status);
}

_YKNameValueMap* YKProfilePrinterParamsGetCustomAttributes(YKProfileParamsRef params, RFStatus* status) {
    return sharedMap(params, &_YKProfileParams::attributes, status);
}

void YKProfilePrinterParamsSetEnableCxfData(YKProfileParamsRef params, bool enable, RFStatus* status) {
    setField(params, printer, &PrinterParams::embedsCxf, enable, status);
}

// --- The light that prints are seen under, and brighteners

void YKProfilePrinterParamsSetViewIlluminant(YKProfileParamsRef params, _YKViewingEnvironment* environment,
                                             RFStatus* status) {
    guarded(status, [&] {
        require(params && environment);
        // Held through Ref, where ink limit and black generation are copied by value. A light set
        // earlier is replaced.
        params->printer.viewingLight = Ref<_YKViewingEnvironment>::share(environment);
    });
}

bool YKProfilePrinterParamsHasViewIlluminant(YKProfileParamsRef params, RFStatus* status) {
    return guarded(status, false, [&] {
        require(params);
        return bool(params->printer.viewingLight);
    });
}

_YKViewingEnvironment* YKProfilePrinterParamsViewIlluminantCopy(YKProfileParamsRef params, RFStatus* status) {
    return guarded<_YKViewingEnvironment*>(status, nullptr, [&] {
        // With no light set there is nothing to hand out, although the profile then goes by D50.
        // That default is not made into a handle, so the call is refused.
        require(params && params->printer.viewingLight);
        return params->printer.viewingLight.copy();
    });
}

void YKProfilePrinterParamsSetOBCParams(YKProfileParamsRef params, _YKProfileOBCParams* obc, RFStatus* status) {
    guarded(status, [&] {
        require(params && obc);
        params->printer.brightener = Ref<_YKProfileOBCParams>::share(obc);
    });
}

// A missing brightener is no error here, unlike a missing viewing light in the function above:
// only params is required. The pointer comes from get(), not from copy().
_YKProfileOBCParams* YKProfilePrinterParamsGetOBCParams(YKProfileParamsRef params, RFStatus* status) {
    return guarded<_YKProfileOBCParams*>(status, nullptr, [&] {
        require(params);
        return params->printer.brightener.get();
    });
}
