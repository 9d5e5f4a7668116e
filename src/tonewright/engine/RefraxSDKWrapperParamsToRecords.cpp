// The colour engine's parameters of a printer profile, back in the records of the printer pages.

#include "engine/EngineCall.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "records/LightingInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/printer.h>
#include <refrax/science.h>

#include <array>
#include <optional>
#include <vector>

namespace {

// Black generation as plain values, so nothing in it refers to the engine object that readBlack()
// takes it from. The start and the maximum are not stored but derived from the curve.
struct Black {
    QList<BlackCoordinate> curve;
    BlackCurveType curveType;
    int width;
    bool useMaximum;
    bool intelligent;

    // A preset curve has its start as the darkness of its second point, its maximum as the black of its last one.
    int start() const { return curve.size() > 1 ? int(curve[1].getLPoint()) : 30; }
    // With the points K 0 / L 90, K 20 / L 60 and K 85 / L 10, start() is 60 and maximum() is 85.
    // One point is enough here while start() needs two; an empty curve gives 30 and 100.
    int maximum() const { return curve.isEmpty() ? 100 : int(curve.last().getKPoint()); }
};

// The points of an extra ink's curve are not kept, only the curve type worked out from them.
struct ExtraInk {
    double neutralAmount;
    double hueLikeness;
    bool preserveGamut;
    InkCurveType curveType;
};

// An empty result means that the parameters carry no limit, which is not a failure; writeTo() then
// sets none.
std::optional<double> readInkLimit(_YKProfileParams* params) {
    if (!ENGINE_CALL(YKProfilePrinterParamsHasInkLimit, params))
        return {};
    const EngineObject<_YKInkLimit> limit(ENGINE_CALL(YKProfilePrinterParamsInkLimitCopy, params));
    return ENGINE_CALL(YKInkLimitGetInkValue, limit.get());
}

QList<BlackCoordinate> readBlackCurve(_YKBlackGeneration* black) {
    const int count = ENGINE_CALL(YKBlackGenerationGetCurveNumberOfPoints, black);
    // The engine gets bare pointers without a length, so both buffers need room for the count
    // asked for just before. With a count of 0 the loop does not run and the curve is empty.
    std::vector<double> K(count), L(count);
    ENGINE_CALL(YKBlackGenerationGetCurvePoints, black, K.data(), L.data());
    QList<BlackCoordinate> curve;
    for (int i = 0; i < count; ++i)
        curve.append({K[i], L[i]});
    return curve;
}

std::optional<Black> readBlack(_YKProfileParams* params) {
    if (!ENGINE_CALL(YKProfilePrinterParamsHasBlackGeneration, params))
        return {};
    const EngineObject<_YKBlackGeneration> owned(ENGINE_CALL(YKProfilePrinterParamsBlackGenerationCopy, params));
    _YKBlackGeneration* const black = owned.get();
    // The cast folds two checks into one: a negative value such as -1 turns into 4294967295 and
    // exceeds the last allowed type just as too large a value does. The type is only checked here;
    // Black has no field for it.
    if (unsigned(BlackTypes::convertFromYKBlackType(ENGINE_CALL(YKBlackGenerationGetBlackType, black))) >
        BlackType_UCRGCR)
        throw EngineFailure(QStringLiteral("Unhandled black type"));
    return Black{
        .curve = readBlackCurve(black),
        .curveType = BlackCurveTypes::convertFromYKBlackCurveType(ENGINE_CALL(YKBlackGenerationGetCurveType, black)),
        .width = int(ENGINE_CALL(YKBlackGenerationGetBlackWidth, black)),
        .useMaximum = ENGINE_CALL(YKBlackGenerationGetUseMaximumBlack, black),
        .intelligent = ENGINE_CALL(YKBlackGenerationGetIsIntelligentBlackEnabled, black),
    };
}

// Inks count from 1 here, as in the engine's calls. An ink without a generation of its own gives
// an empty result, and writeTo() skips it.
std::optional<ExtraInk> readExtraInk(_YKProfileParams* params, int ink) {
    if (!ENGINE_CALL(YKProfilePrinterParamsHasExtraColorInkGeneration, params, ink))
        return {};
    const EngineObject<_YKInkGeneration> owned(
        ENGINE_CALL(YKProfilePrinterParamsExtraColorInkGenerationCopy, params, ink));
    _YKInkGeneration* const generation = owned.get();
    const int count = ENGINE_CALL(YKInkGenerationGetCurveNumberOfPoints, generation);
    // The buffers are sized by the count, as in readBlackCurve(). The points serve only
    // getInkCurveType() below, so they stay in bare vectors.
    std::vector<double> first(count), second(count);
    ENGINE_CALL(YKInkGenerationGetCurvePoints, generation, first.data(), second.data());
    return ExtraInk{
        .neutralAmount = ENGINE_CALL(YKInkGenerationGetNeutralAmount, generation),
        .hueLikeness = ENGINE_CALL(YKInkGenerationGetHueLikeness, generation),
        .preserveGamut = ENGINE_CALL(YKInkGenerationGetPreserveGamut, generation),
        .curveType = InkCurveType(RefraxSDKWrapper::getInkCurveType(first.data(), second.data(), count)),
    };
}

TestChartColorSpace readColorSpace(_YKProfileParams* params) {
    const YKColorSpace space = ENGINE_CALL(YKProfilePrinterParamsGetColorSpace, params);
    // The undefined space is taken as a failure of the call, so it does not reach the conversion.
    if (space == YK_UNDEFINED)
        throw EngineFailure(QStringLiteral("Error calling YKProfilePrinterParamsGetColorSpace()"));
    return TestChartColorSpaces::convertFromYKColorSpace(space);
}

// All that parameters say, read before anything is written.
struct PrinterParams {
    // The params pointer is used only during construction and is not kept. If one of the readers
    // throws, no object comes into being, so writeTo() cannot run on half-read values.
    explicit PrinterParams(_YKProfileParams* params)
        : inkLimit(readInkLimit(params))
        , black(readBlack(params))
        , saturation(ENGINE_CALL(YKProfilePrinterParamsGetSaturation, params))
        , smoothness(ENGINE_CALL(YKProfilePrinterParamsGetSmoothness, params))
        , contrast(ENGINE_CALL(YKProfilePrinterParamsGetContrast, params))
        , neutralizeGray(ENGINE_CALL(YKProfilePrinterParamsGetNeutralizeGray, params))
        , bitDepth(ENGINE_CALL(YKProfilePrinterParamsGetTableBitDepth, params))
        , aToBTableSize(ENGINE_CALL(YKProfilePrinterParamsGetTableSizeAToBEnum, params))
        , bToATableSize(ENGINE_CALL(YKProfilePrinterParamsGetTableSizeBToAEnum, params))
        , adaptation(ENGINE_CALL(YKProfilePrinterParamsGetChromaticAdaptation, params))
        , geometry(ENGINE_CALL(YKProfilePrinterParamsGetGeometry, params))
        , iccVersion(ENGINE_CALL(YKProfilePrinterParamsGetProfileVersion, params))
        , colorSpace(readColorSpace(params)) {
        // The array counts from 0 and the engine from 1: extraInks[0] holds ink 1.
        for (int ink = 0; ink < PlusNColorInfo::InkCount; ++ink)
            extraInks[ink] = readExtraInk(params, ink + 1);
        // Having no custom attributes is not a failure: when the map tests false, attributes stays
        // empty.
        if (const EngineMap map{YKProfilePrinterParamsGetCustomAttributes(params)})
            attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    }

    void writeTo(ProfileSettingsInfo& settings, bool withWhitePoint) const;

    std::optional<double> inkLimit;
    std::optional<Black> black;
    std::array<std::optional<ExtraInk>, PlusNColorInfo::InkCount> extraInks;
    int saturation, smoothness, contrast, neutralizeGray;
    int bitDepth;
    // Held as the engine's values; writeTo() translates them, with a separate converter for each
    // direction.
    YKTableSize aToBTableSize, bToATableSize;
    int adaptation;
    double geometry;
    int iccVersion;
    TestChartColorSpace colorSpace;
    AttributeMap attributes;
};

void PrinterParams::writeTo(ProfileSettingsInfo& settings, bool withWhitePoint) const {
    // Must come first, as it would undo whatever was set before it. What the parameters do not
    // carry keeps its state from here.
    settings.reset(withWhitePoint);
    // Goes before the ink limit, because the colour space brings a limit of its own that the one
    // from the parameters has to replace.
    settings.setColorSpace(colorSpace);
    if (inkLimit)
        settings.setInkLimit(*inkLimit); // without one, the colour space's own limit stands

    // Set even without black generation, so that the list is then explicitly empty; the other
    // black settings are left alone in that case.
    settings.setBlackCoordinates(black ? black->curve : QList<BlackCoordinate>());
    if (black) {
        settings.setBlackCurveType(black->curveType);
        settings.setBlackStart(black->start());
        settings.setMaxBlackInk(black->maximum());
        settings.setBlackWidth(black->width);
        settings.useMaximumBlack = black->useMaximum;
        settings.setIntelligentBlack(black->intelligent);
    }
    // The settings count inks from 1 like the engine, so only the array index is shifted back: ink
    // 1 is extraInks[0].
    for (int ink = 1; ink <= PlusNColorInfo::InkCount; ++ink) {
        const std::optional<ExtraInk>& extra = extraInks[ink - 1];
        if (!extra)
            continue;
        settings.setNeutralAmount(ink, extra->neutralAmount);
        settings.setHueLikeness(ink, extra->hueLikeness);
        settings.setIntelligentInk(ink, extra->preserveGamut);
        settings.setInkCurveType(ink, extra->curveType);
    }

    settings.setSaturation(saturation);
    settings.setSmoothness(smoothness);
    settings.setContrast(contrast);
    settings.setNeutralizeGray(neutralizeGray);
    settings.setBitDepth(bitDepth);
    settings.setAToBTableSize(TableSizes::convertAtoBTableSizeFromYKTableSize(aToBTableSize));
    settings.setBToATableSize(TableSizes::convertBtoATableSizeFromYKTableSize(bToATableSize));
    settings.setChromaticAdaptationType(ChromaticAdaptationTypes::convertFromYKType(adaptation));
    settings.setIccVersion(iccVersion);
    settings.setGeometry(geometry);
    // Runs last, so the attributes are applied on top of the settings made above. It gets the same
    // withWhitePoint as reset().
    settings.updateFromAttributeMap(attributes, withWhitePoint);
}

ViewingIlluminant readIlluminant(_YKIlluminant* illuminant) {
    const YKIlluminantType type = ENGINE_CALL(YKIlluminantGetType, illuminant);
    switch (type) {
    // The error result needs its own case, or it would fall into the default and become an
    // illuminant of type -1.
    case -1:
        throw EngineFailure(QStringLiteral("Error calling YKIlluminantGetType()"));
    case YK_ILLUMINANT_CUSTOM: {
        const EngineColor curve(ENGINE_CALL(YKIlluminantGetIlluminantCurve, illuminant));
        YKCT::SpectralColorValue spectrum;
        spectrum = curve.get();
        ViewingIlluminant light(spectrum);
        // The temporary EngineText lives until the end of the statement, so its pointer still
        // holds while fromEngineText() reads it.
        light.setName(fromEngineText(EngineText(YKIlluminantGetName(illuminant)).get()));
        return light;
    }
    // Daylight is told by its colour temperature, not by its type: 5000 K and 6500 K both arrive
    // here and give different illuminants.
    case YK_ILLUMINANT_DAYLIGHT:
        return ViewingIlluminant(ENGINE_CALL(YKIlluminantGetCCT, illuminant));
    case YK_ILLUMINANT_TUNGSTEN:
    case YK_ILLUMINANT_STUDIO_TUNGSTEN:
        throw EngineFailure(QStringLiteral("Unsupported illuminant type - %1").arg(type));
    default:
        return ViewingIlluminant(type);
    }
}

} // namespace

bool RefraxSDKWrapper::populatePrinterProfileSettingsWithProfileParams(_YKProfileParams* params,
                                                                       ProfileSettingsInfo& settings,
                                                                       bool withWhitePoint) {
    // The temporary PrinterParams is complete before writeTo() is entered, so a failure while
    // reading leaves the settings untouched.
    return completed(QStringLiteral("Unknown error in populatePrinterProfileSettingsWithProfileParams()"),
                     [&] { PrinterParams(params).writeTo(settings, withWhitePoint); });
}

bool RefraxSDKWrapper::populatePrinterLightingInfoWithProfileParams(_YKProfileParams* params, LightingInfo& lighting) {
    return completed(QStringLiteral("Unknown error in populatePrinterLightingInfoWithProfileParams()"), [&] {
        // Parameters without a viewing illuminant are not an error: the lambda just returns and
        // the lighting stays as it was.
        if (!ENGINE_CALL(YKProfilePrinterParamsHasViewIlluminant, params))
            return;
        const EngineHandle<_YKViewingEnvironment> environment(
            ENGINE_CALL(YKProfilePrinterParamsViewIlluminantCopy, params));
        const EngineIlluminant illuminant(ENGINE_CALL(YKViewingEnvironmentCreateIlluminantCopy, environment.get()));
        // readIlluminant() may throw, for tungsten for instance. It does so before the assignment,
        // so the old illuminant and its measurement then both stay.
        lighting.viewingIlluminant = readIlluminant(illuminant.get());
        // Cleared together with the change of illuminant, so that no measurement of the former
        // light stays beside the new one.
        lighting.measurement = {};
    });
}
