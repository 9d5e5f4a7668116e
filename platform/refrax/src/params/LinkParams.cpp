/*
 * Makes and fills the parameters of a link between two device colour spaces. Creation sets both
 * spaces, and the setters then write into the link part of the same object. Percentages of one
 * side go through setSide, chart colours through setData and single values of the whole link
 * through setField. In the bodies written out here, arguments are checked before anything is
 * stored, so a refused call leaves the earlier settings as they were.
 */
#include "params/ProfileParams.h"

namespace {

constexpr auto deviceLink = &_YKProfileParams::link;

// Pages hand the settings of input 0, the source, to the setters named "Target", and those of input 1 to the others.
// The data go the straight way.
constexpr auto input0 = &LinkParams::source, input1 = &LinkParams::destination;

// One body serves six setters: side picks the source or the destination, field picks the value in
// it, and the two .* apply from left to right. The value is tested before the write, so 0 and 100
// are stored, while -1 or 101 fails and the old value stays.
void setSide(YKProfileParamsRef params, LinkSide LinkParams::* side, int LinkSide::* field, int value,
             RFStatus* status) {
    guarded(status, [&] {
        require(params && percent.allows(value));
        params->link.*side.*field = value;
    });
}

void setData(YKProfileParamsRef params, LinkSide LinkParams::* side, _YKColor* const* targets,
             _YKColor* const* measured, int count, RFStatus* status) {
    guarded(status, [&] {
        require(params && count > 0);
        // The targets wait in a local until the measured colours are converted too, so a failure
        // in either leaves the side's old pair together. The parentheses below are needed because
        // a plain dot binds tighter than .* does.
        Colours newTargets = shareColours(targets, count);
        (params->link.*side).measured = shareColours(measured, count);
        (params->link.*side).targets = std::move(newTargets);
    });
}

} // namespace

// --- Life

YKProfileParamsRef YKLinkProfileParamsCreate(int destinationSpace, int sourceSpace, RFStatus* status) {
    return guarded<YKProfileParamsRef>(status, nullptr, [&] {
        // The range is tested first, so fixedCoordinateCount is asked only about codes from YK_RGB
        // to YK_8COLOR. A code in between for which it gives 0 is refused as well.
        const auto isDevice = [](int space) {
            return space >= YK_RGB && space <= YK_8COLOR && fixedCoordinateCount(space);
        };
        // Both spaces are checked before the allocation, so a refusal leaves no object to release.
        require(isDevice(destinationSpace) && isDevice(sourceSpace));
        auto* params = new _YKProfileParams(ParamsKind::Link);
        params->link.destination.colorSpace = destinationSpace;
        params->link.source.colorSpace = sourceSpace;
        return params;
    });
}

void YKLinkProfileParamsRelease(YKProfileParamsRef params) {
    releaseHandle(params);
}

// --- Look

void YKLinkProfileParamsSetTargetPerceptualSaturation(YKProfileParamsRef params, int value, RFStatus* status) {
    setSide(params, input0, &LinkSide::saturation, value, status);
}

void YKLinkProfileParamsSetTargetPerceptualContrast(YKProfileParamsRef params, int value, RFStatus* status) {
    setSide(params, input0, &LinkSide::contrast, value, status);
}

void YKLinkProfileParamsSetTargetSmoothing(YKProfileParamsRef params, int value, RFStatus* status) {
    setSide(params, input0, &LinkSide::smoothing, value, status);
}

void YKLinkProfileParamsSetSourcePerceptualSaturation(YKProfileParamsRef params, int value, RFStatus* status) {
    // A saturation of 30 given here lands in link.destination, and link.source keeps its own.
    setSide(params, input1, &LinkSide::saturation, value, status);
}

void YKLinkProfileParamsSetSourcePerceptualContrast(YKProfileParamsRef params, int value, RFStatus* status) {
    setSide(params, input1, &LinkSide::contrast, value, status);
}

void YKLinkProfileParamsSetSourceSmoothing(YKProfileParamsRef params, int value, RFStatus* status) {
    setSide(params, input1, &LinkSide::smoothing, value, status);
}

void YKLinkProfileParamsSetGamutMapping(YKProfileParamsRef params, int mapping, RFStatus* status) {
    setField(params, deviceLink, &LinkParams::gamutMapping, mapping, status);
}

// --- Separation

void YKLinkProfileParamsSetInkLimit(YKProfileParamsRef params, double percent, RFStatus* status) {
    // Inside this function percent is the caller's number and hides the Range of that name which
    // setSide tests against.
    setField(params, deviceLink, &LinkParams::inkLimit, percent, status);
}

void YKLinkProfileParamsSetPreserveColorWithSpreadAndMappingSettings(YKProfileParamsRef params, int component,
                                                                     double colorRange, double toneRange,
                                                                     int solidMapping, RFStatus* status) {
    guarded(status, [&] {
        const PreservedInk ink{colorRange, toneRange, solidMapping};
        // The null check must come first, since the size of inks is read through params. With four
        // inks, components 0 to 3 would pass and 4 would be refused. The ink is built whole
        // beforehand, so its three values are judged and stored together.
        require(params && component >= 0 && component < int(params->link.inks.size()) && makesSense(ink));
        params->link.inks[component] = ink;
    });
}

void YKLinkProfileParamsSetLinkType(YKProfileParamsRef params, int type, RFStatus* status) {
    setField(params, deviceLink, &LinkParams::linkType, type, status);
}

void YKLinkProfileParamsSetBlackGeneration(YKProfileParamsRef params, _YKBlackGeneration* black, RFStatus* status) {
    guarded(status, [&] {
        require(params && black);
        // Only the value inside is taken over; the link doesn't hold on to the handle it came in.
        params->link.black = black->value;
    });
}

// --- The profile

void YKLinkProfileParamsSetProfileVersion(YKProfileParamsRef params, int version, RFStatus* status) {
    setField(params, deviceLink, &LinkParams::profileVersion, version, status);
}

void YKLinkProfileParamsSetTableDimensions(YKProfileParamsRef params, int gridPoints, RFStatus* status) {
    setField(params, deviceLink, &LinkParams::gridPoints, gridPoints, status);
}

// --- The charts

void YKLinkProfileParamsSetSourceData(YKProfileParamsRef params, _YKColor* const* targets, _YKColor* const* measured,
                                      int count, RFStatus* status) {
    // Here the name and the side agree, unlike in the percentage setters: source charts go to
    // link.source, so input0 and input1 must not be carried over to these two functions by their
    // names.
    setData(params, &LinkParams::source, targets, measured, count, status);
}

void YKLinkProfileParamsSetTargetData(YKProfileParamsRef params, _YKColor* const* targets, _YKColor* const* measured,
                                      int count, RFStatus* status) {
    setData(params, &LinkParams::destination, targets, measured, count, status);
}
