/*
 * Creates and changes the definitions that tell a conversion its target space, light and observer.
 * The creators share newDefinition and differ in space and light; the setters may then replace
 * illuminant and observer, while the space stays fixed. A definition is given back through its
 * release function.
 */
#include "science/Definition.h"

#include "core/Guard.h"

namespace {

// The creators have no status to fill, so a null result is their one sign of failure.
_YKColorSpaceDefinition* newDefinition(int space, YKIlluminantType light = YK_ILLUMINANT_D50) {
    return guarded<_YKColorSpaceDefinition*>(
        nullptr, nullptr, [&] { return new _YKColorSpaceDefinition(space, _YKIlluminant::standard(light)); });
}

} // namespace

_YKColorSpaceDefinition* YKCreateD502degLabColorSpaceDefinition() {
    return newDefinition(YK_LAB);
}

// Conversions to sRGB take their D65 white from a constant, so another illuminant set here doesn't
// change them.
_YKColorSpaceDefinition* YKCreate_sRGB_ColorSpaceDefinition() {
    return newDefinition(YK_RGB, YK_ILLUMINANT_D65);
}

_YKColorSpaceDefinition* YKCreate_ISO_Density_Visual_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_VISUAL);
}

_YKColorSpaceDefinition* YKCreate_ISO_Density_Type1_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_TYPE1);
}

_YKColorSpaceDefinition* YKCreate_ISO_Density_Type2_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_TYPE2);
}

_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_A_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_A);
}

_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_M_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_M);
}

_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_T_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_T);
}

_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_E_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_E);
}

// The definition can be made, but toDensity answers it with YK_NOT_SUPPORTED.
_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_I_ColorSpaceDefinition() {
    return newDefinition(YK_DENSITY_I);
}

void YKSetColorSpaceDefinitionIlluminant(_YKColorSpaceDefinition* definition, _YKIlluminant* illuminant,
                                         RFStatus* status) {
    guarded(status, [&] {
        require(definition && illuminant);
        // Takes a share of its own: the caller still has to release the illuminant it passed in.
        definition->illuminant = Ref<_YKIlluminant>::share(illuminant);
    });
}

void YKSetColorSpaceDefinitionObserverCurve(_YKColorSpaceDefinition* definition, int observer, RFStatus* status) {
    guarded(status, [&] {
        require(definition && (observer == 0 || observer == 1));
        // The range check above keeps numbers without an enumerator out of this cast.
        definition->observer = Observer(observer);
    });
}

void YKColorSpaceDefinitionRelease(_YKColorSpaceDefinition* definition) {
    releaseHandle(definition);
}
