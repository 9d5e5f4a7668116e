/*
 * Pairs each kind of engine object with its release call, so that a unique_ptr can own it and give
 * it back on every way out of a function. The overload is picked by the pointer's type, so a new
 * kind of handle needs an overload of its own.
 */
#include "colour/EngineHandles.h"

#include "colour/QtUnicodeUtil.h"

#include <refrax/colour.h>
#include <refrax/printer.h>
#include <refrax/profile.h>
#include <refrax/science.h>
#include <refrax/text.h>

#include <cstdlib>

void EngineRelease::operator()(_YKColor* color) const {
    YKColorRelease(color);
}
void EngineRelease::operator()(_YKUniString* text) const {
    YKUniStringRelease(text);
}
void EngineRelease::operator()(_YKNameValueMap* map) const {
    YKNameValueMapRelease(map);
}
void EngineRelease::operator()(_YKColorSpaceDefinition* space) const {
    YKColorSpaceDefinitionRelease(space);
}
void EngineRelease::operator()(_YKIlluminant* illuminant) const {
    YKIlluminantRelease(illuminant);
}
void EngineRelease::operator()(_YKViewingEnvironment* light) const {
    YKViewingEnvironmentRelease(light);
}
void EngineRelease::operator()(_YKTransform* transform) const {
    YKTransformRelease(transform);
}
void EngineRelease::operator()(_YKProfile* profile) const {
    YKProfileRelease(profile);
}
void EngineRelease::operator()(_YKEditableICCProfile* profile) const {
    YKEditableICCProfileRelease(profile);
}
void EngineRelease::operator()(_YKProfileParams* params) const {
    YKProfilePrinterParamsRelease(params);
}

// The caller owns the result; a temporary one lasts until the end of the full expression, long
// enough for a single engine call.
EngineText engineText(const QString& text) {
    return EngineText(QtUnicodeUtil::createUniStringRef(text));
}

QString fromEngineText(_YKUniString* text) {
    return QtUnicodeUtil::fromUnicodeStringRef(text);
}

EngineColor takeOnlyColor(_YKColor** colors) {
    if (!colors)
        return {};
    // The colour passes to the handle first, then the array around it is freed with std::free(),
    // which doesn't release the colour itself.
    EngineColor color(colors[0]);
    std::free(colors);
    return color;
}
