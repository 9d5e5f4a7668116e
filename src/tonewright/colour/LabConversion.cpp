/*
 * Converts colours to L*a*b* for conditions that the caller chooses: a standard illuminant and
 * observer, the light that prints are viewed under, or the white and adaptation matrix of a
 * display. The first two start from the engine's D50, 2 degree definition of the space and change
 * it before converting. Each step depends on the one before, so the first failure ends the
 * function, and lab is assigned only at the very end. Handles release what was created on each of
 * these ways out.
 */
#include "colour/LabConversion.h"

#include "colour/ColorToolsLogger.h"
#include "colour/LabColorValue.h"
#include "colour/XYZColorValue.h"

#include "colour/ViewingIlluminant.h"
#include "vocabulary/ChromaticAdaptationTypes.h"

namespace YKCT {
namespace {

// Always false, so a failing step can log and return in one statement. A null className keeps the
// log quiet. The default argument is evaluated where the function is called, so the log gets the
// place of the failed step and not this one.
bool refused(const char* className, const char* text, std::source_location place = std::source_location::current()) {
    if (className)
        logError(QStringLiteral("%1::convertTo(): %2").arg(QLatin1String(className), QLatin1String(text)), place);
    return false;
}

// The light that prints are viewed under; null, and a line in the log, when the engine can't make it.
EngineIlluminant illuminantOf(const ViewingIlluminant& light, const char* className) {
    RFStatus status = YK_OK;
    EngineIlluminant illuminant;
    // Set to the name of the call in each case, so that one check after the switch can report them
    // all.
    const char* fault = nullptr;
    switch (light.getType()) {
    case IlluminantType_Standard:
        illuminant.reset(YKIlluminantCreateForStandard(light.getStandardIlluminant(), &status));
        fault = "YKIlluminantCreateForStandard() failed";
        break;
    case IlluminantType_Daylight:
        illuminant.reset(YKIlluminantCreateForDaylight(light.getColorTempDayLight(), &status));
        fault = "YKIlluminantCreateForDaylight() failed";
        break;
    case IlluminantType_Saved:
        // The temporary spectral value lives until the call has returned.
        illuminant.reset(YKIlluminantCreateForCustom(SpectralColorValue(light.spectrum()), &status));
        fault = "YKIlluminantCreateForCustom() failed";
        break;
    default:
        logError(QStringLiteral("Unknown illuminant type"));
        return {};
    }
    // Null and a bad status are both failures; returning an empty handle also releases an
    // illuminant that came with an error.
    if (!illuminant || status != YK_OK) {
        refused(className, fault);
        return {};
    }
    // Just a saved light is given a name, its own. If naming fails, the illuminant is dropped and
    // the caller gets null.
    if (light.getType() != IlluminantType_Saved)
        return illuminant;

    YKIlluminantSetName(illuminant.get(), engineText(light.getName()).get(), &status);
    if (status == YK_OK)
        return illuminant;
    logError({});
    return {};
}

} // namespace

bool convertToLab(_YKColor* color, YKIlluminantType illuminantType, YKObserverType observer, LabColorValue& lab,
                  const char* className) {
    // A complete definition to begin with; the illuminant and the observer curve are then
    // replaced, and both have to be in place before the conversion reads them.
    const EngineSpaceDefinition space(YKCreateD502degLabColorSpaceDefinition());
    if (!space)
        return refused(className, "YKCreateD502degLabColorSpaceDefinition() failed.");
    RFStatus status = YK_OK;
    const EngineIlluminant illuminant(YKIlluminantCreateForStandard(illuminantType, &status));
    if (!illuminant || status != YK_OK)
        return refused(className, "YKIlluminantCreateForStandard() failed.");
    YKSetColorSpaceDefinitionIlluminant(space.get(), illuminant.get(), &status);
    if (status != YK_OK)
        return refused(className, "YKSetColorSpaceDefinitionIlluminant() failed.");
    YKSetColorSpaceDefinitionObserverCurve(space.get(), observer, &status);
    if (status != YK_OK)
        return refused(className, "YKSetColorSpaceDefinitionObserverCurve() failed.");
    const EngineColor result(YKConvertColorWithColorSpaceDefinition(color, space.get(), &status));
    if (!result || status != YK_OK)
        return refused(className, "YKConvertColorWithColorSpaceDefinition() failed.");
    // The assignment resets lab's own conditions to D50 and observer 0, whatever was asked for
    // here.
    lab = result.get();
    return true;
}

bool convertToLab(const EngineColor& color, const ViewingLight& lighting, ChromaticAdaptationType adaptation,
                  LabColorValue& lab, const char* className) {
    const EngineSpaceDefinition space(YKCreateD502degLabColorSpaceDefinition());
    if (!space)
        return refused(className, "YKCreateD502degLabColorSpaceDefinition() failed.");
    const EngineIlluminant illuminant = illuminantOf(lighting.viewingIlluminant, className);
    // No refused() here, since illuminantOf() has already written to the log.
    if (!illuminant)
        return false;
    RFStatus status = YK_OK;
    YKSetColorSpaceDefinitionObserverCurve(space.get(), 0, &status);
    if (status != YK_OK)
        return refused(className, "YKSetColorSpaceDefinitionObserverCurve() failed.");
    // Callers may pass a newly created colour without checking it; a null one is reported here as
    // a failed creation.
    if (!color)
        return refused(className, "YKColorCreate() failed.");

    // The engine takes an array of colours, and the address of one pointer serves as an array of
    // one. The colour still belongs to the caller's handle.
    _YKColor* source = color.get();
    // The answer is an array as well: takeOnlyColor() frees it and keeps its one colour.
    const EngineColor result = takeOnlyColor(YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(
        &source, 1, illuminant.get(), space.get(), ChromaticAdaptationTypes::convertToYKType(adaptation), &status));
    if (!result || status != YK_OK)
        return refused(className, "YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation() failed.");
    lab = result.get();
    return true;
}

bool convertDisplayMeasurementToLab(ColorValue& measurement, XYZColorValue& white,
                                    const QVector<double>& adaptationMatrix, LabColorValue& lab) {
    // A matrix of 3 by 3. The engine gets a bare pointer without a length, so the size has to be
    // checked before the call.
    if (adaptationMatrix.size() != 9)
        return false;
    RFStatus status = YK_OK;
    _YKColor* source = measurement;
    const EngineColor result =
        takeOnlyColor(YKConvertDisplayMeasurmentsToD50Lab(&source, 1, white, adaptationMatrix.constData(), &status));
    // Failures here aren't logged; the return value is the one sign of them.
    if (!result || status != YK_OK)
        return false;
    lab = result.get();
    return true;
}

} // namespace YKCT
