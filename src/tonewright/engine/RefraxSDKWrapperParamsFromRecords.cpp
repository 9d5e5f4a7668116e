// What the printer pages have chosen, as the colour engine's parameters.

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineCall.h"
#include "engine/InkCurves.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/colour.h>
#include <refrax/printer.h>
#include <refrax/science.h>
#include <refrax/text.h>

#include <vector>

namespace {

using EngineParams = EngineHandle<_YKProfileParams>;
using YKCT::ByFirstColorSpace;
using YKCT::ColorValue;
using YKCT::Patch;

// A failed creation gives an empty handle and a log line; an object that came with a bad status is
// released by params.
EngineParams newParams() {
    RFStatus status = YK_OK;
    EngineParams params(YKProfilePrinterParamsCreate(&status));
    if (!params || status != YK_OK) {
        Logger::general().fail(QStringLiteral("Error calling YKProfilePrinterParamsCreate()"));
        return {};
    }
    return params;
}

EngineMap toEngineMap(const AttributeMap& attributes) {
    EngineMap map(YKNameValueMapCreate());
    RefraxUtilities::convertQMapToYKNameValueMap(map.get(), attributes);
    return map;
}

// Beside the attributes that the parameters have already.
bool addAttributes(_YKProfileParams* params, const AttributeMap& attributes) {
    EngineMap map = toEngineMap(attributes);
    // Reads what is there, appends the new pairs and sets the joined map, so that settings,
    // lighting and chart can add their attributes one after the other. The handle takes over the
    // map it is given and releases it.
    if (EngineMap present{YKProfilePrinterParamsGetCustomAttributes(params)}) {
        YKNameValueMapAppend(present.get(), map.get());
        map = std::move(present);
    }
    RFStatus status = YK_OK;
    YKProfilePrinterParamsSetCustomAttributes(params, map.get(), &status);
    return status == YK_OK;
}

// The engine objects made here are released on return, also when a later step throws; an
// EngineFailure is left to the catch in addProfileSettingsInfo().
void setSeparation(_YKProfileParams* params, const ProfileSettingsInfo& settings, YKColorSpace space) {
    const EngineObject<_YKInkLimit> limit(ENGINE_CALL(YKInkLimitCreate, space, settings.getInkLimit()));
    ENGINE_CALL(YKProfilePrinterParamsSetInkLimit, params, limit.get());

    RFStatus status = YK_OK;
    const EngineObject<_YKBlackGeneration> black(RefraxSDKWrapper::createBlackGen(settings, status));
    checkedResult(black.get(), status, "createBlackGen", std::source_location::current());
    ENGINE_CALL(YKProfilePrinterParamsSetBlackGeneration, params, black.get());

    const int inkCount = RefraxSDKWrapper::setUpInkGeneration(space, params, settings);
    // A space without extra inks gives -1, and there are no names to set then.
    if (inkCount < 1)
        return;
    // owned keeps the strings alive while names holds their bare pointers; inks count from 1, so
    // ink 1 lands in names[0].
    std::vector<EngineText> owned;
    std::vector<_YKUniString*> names;
    for (int ink = 1; ink <= inkCount; ++ink)
        names.push_back(owned.emplace_back(engineText(settings.getPlusNColor(ink).getName())).get());
    YKProfilePrinterParamsSetExtraColorNames(params, names.data(), inkCount, &status);
    checkedResult(true, status, "YKProfilePrinterParamsSetAdditionalColors", std::source_location::current());
}

void setRendering(_YKProfileParams* params, const ProfileSettingsInfo& settings, YKColorSpace space) {
    // The settings may hold fractions; qRound passes on the nearest whole number, so 49.6 becomes
    // 50.
    ENGINE_CALL(YKProfilePrinterParamsSetSaturation, params, qRound(settings.getSaturation()));
    ENGINE_CALL(YKProfilePrinterParamsSetSmoothness, params, qRound(settings.getSmoothness()));
    ENGINE_CALL(YKProfilePrinterParamsSetContrast, params, qRound(settings.getContrast()));
    ENGINE_CALL(YKProfilePrinterParamsSetNeutralizeGray, params, qRound(settings.getNeutralizeGray()));
    ENGINE_CALL(YKProfilePrinterParamsSetTableBitDepth, params, settings.getBitDepth());
    ENGINE_CALL(YKProfilePrinterParamsSetTableSizeAToBWithEnum, params,
                TableSizes::convertAtoBTableSizeToYKTableSize(settings.getAToBTableSize()), space);
    ENGINE_CALL(YKProfilePrinterParamsSetTableSizeBToAWithEnum, params,
                TableSizes::convertBtoATableSizeToYKTableSize(settings.getBToATableSize()));
    ENGINE_CALL(YKProfilePrinterParamsSetColorSpace, params, space);
    ENGINE_CALL(YKProfilePrinterParamsSetChromaticAdaptation, params,
                ChromaticAdaptationTypes::convertToYKType(settings.getChromaticAdaptationType()));
}

// --- Optical brighteners

// The engine colour belongs to the patch.
_YKColor* measuredColor(const Patch& patch, eIlluminationMode condition, const char* noMeasurement,
                        const char* noValue) {
    // The two messages tell apart a patch that was not measured under the condition from one whose
    // measurement gives no value in the printing colour spaces.
    const auto failure = [](const char* what) {
        return EngineFailure(QStringLiteral("RefraxSDKWrapper::createPrinterProfileParams(): ") + what);
    };
    YKCT::MeasuredColorValue* measurement = nullptr;
    if (!patch.measuredColor(condition, measurement))
        throw failure(noMeasurement);
    ColorValue* value = nullptr;
    if (!measurement->colorValue(ByFirstColorSpace(ColorValue::printMeasurementColorSpaces()), value))
        throw failure(noValue);
    return *value;
}

void setGrayPatches(_YKProfileOBCParams* obc, const QList<Patch>& grays) {
    // The three arrays run in step: entry i of each belongs to gray patch i. A gray without a
    // target or a measurement must therefore throw and not be skipped, which would shift the later
    // ones.
    std::vector<_YKColor*> targets, m0, m2;
    for (const Patch& gray : grays) {
        ColorValue* target = nullptr;
        if (!gray.targetColor(target))
            throw EngineFailure(
                QStringLiteral("RefraxSDKWrapper::createPrinterProfileParams(): targetColor() failed."));
        targets.push_back(*target);
        m0.push_back(measuredColor(gray, IlluminationMode_M0, "gray M0 lookup failed.", "gray M0 colorValue failed."));
        m2.push_back(measuredColor(gray, IlluminationMode_M2, "gray M2 lookup failed.", "gray M2 colorValue failed."));
    }
    RFStatus status = YK_OK;
    YKProfileOBCParamsSetGrayPatches(obc, targets.data(), m2.data(), m0.data(), grays.size(), &status);
    if (status != YK_OK)
        throw EngineFailure(QStringLiteral("RefraxSDKWrapper::createPrinterProfileParams(): "
                                           "YKProfileOBCParamsSetGrayPatches() failed. Error=%1")
                                .arg(status));
}

void setChartPatches(_YKProfileOBCParams* obc, const QList<Patch>& patches) {
    // Filled in pairs, one entry per patch in each, because the engine gets the patch count as the
    // length of both.
    std::vector<_YKColor*> m0, m2;
    for (const Patch& patch : patches) {
        m0.push_back(measuredColor(patch, IlluminationMode_M0, "M0 lookup failed.", "M0 colorValue failed."));
        m2.push_back(measuredColor(patch, IlluminationMode_M2, "M2 failed.", "M2 colorValue failed."));
    }
    RFStatus status = YK_OK;
    YKProfileOBCParamsSetMeasuredUVSpectrals(obc, m0.data(), m2.data(), patches.size(), &status);
    if (status != YK_OK)
        throw EngineFailure(QStringLiteral("RefraxSDKWrapper::createPrinterProfileParams():"
                                           "YKProfileOBCParamsSetMeasuredUVSpectrals() failed."));
}

void addOBC(_YKProfileParams* params, const TestChartInfo& chart, const OBCInfo& record) {
    const auto require = [](bool good, const char* text, RFStatus status) {
        // Calls that return nothing pass true for good, leaving status to decide; the creation
        // passes the handle's state, so an empty one fails even with YK_OK.
        if (!good || status != YK_OK)
            throw EngineFailure(QStringLiteral("%1 Error Code: %2").arg(text).arg(status));
    };
    RFStatus status = YK_OK;
    const EngineObject<_YKProfileOBCParams> obc(YKProfileOBCParamsCreate(&status));
    require(bool(obc), "Failed to create OBC Params Ref.", status);

    if (const QList<Patch> grays = record.getGrayPatches(); !grays.isEmpty())
        setGrayPatches(obc.get(), grays);

    // Kept in a variable for the rest of the function, because setChartPatches() hands on bare
    // pointers to colours that belong to these patches.
    QList<Patch> patches = chart.getTestChartPatches();
    // Both conditions are needed. Without them nothing is attached to params, the gray patches set
    // above included, as obc is handed over only at the end.
    if (!YKCT::PatchVec(patches).hasMeasurementConditions({IlluminationMode_M0, IlluminationMode_M2}))
        return;
    setChartPatches(obc.get(), patches);
    YKProfileOBCParamsSetOBCCustomAttributes(obc.get(), toEngineMap(record.getAttributeMap()).get(), &status);
    require(true, "Failed to set obc custom attributes in the obc params ref.", status);
    YKProfilePrinterParamsSetOBCParams(params, obc.get(), &status);
    require(true, "Failed to set obc params ref in the profile params ref.", status);
}

} // namespace

// --- Parts of the parameters

bool RefraxSDKWrapper::addProfileSettingsInfo(_YKProfileParams* given, const ProfileSettingsInfo& settings) {
    // Takes charge of given for the time of the work. On failure the handle releases it, so a
    // caller that gets false must neither use nor release the pointer; after true the caller still
    // has to.
    EngineParams params(given);
    if (!params)
        return Logger::general().fail(QStringLiteral("Error calling YKProfilePrinterParamsCreate()"));
    const YKColorSpace space = TestChartColorSpaces::convertToYKColorSpace(settings.getColorSpace());
    const int version = settings.getIccVersion();
    try {
        // Versions 2 and 4 are passed on and any other becomes 0: 4 stays 4, while 3 becomes 0.
        ENGINE_CALL(YKProfilePrinterParamsSetProfileVersion, given, version == 2 || version == 4 ? version : 0);
        setSeparation(given, settings, space);
        setRendering(given, settings, space);
        const AttributeMap attributes = settings.getAttributeMap();
        if (!attributes.isEmpty() && !addAttributes(given, attributes))
            throw EngineFailure(QStringLiteral("Failed to set custom attributes into the profile params."));
        ENGINE_CALL(YKProfilePrinterParamsSetEnableCxfData, given, settings.isCxfDataEnabled());
    } catch (const EngineFailure& failure) {
        // Only EngineFailure is turned into a logged failure; another exception passes through,
        // and params still releases the object then.
        return Logger::general().fail(failure.text(), failure.where);
    }
    params.release(); // the caller's again
    return true;
}

_YKBlackGeneration* RefraxSDKWrapper::createBlackGen(const ProfileSettingsInfo& settings, RFStatus& status) {
    // The cast makes a negative type a huge number, so one comparison rejects values below and
    // above the range: -1 becomes 4294967295. status is set by hand because the engine is not
    // asked.
    if (unsigned(settings.getBlackType()) > BlackType_UCRGCR) {
        status = YK_NOT_INITIALISED;
        return nullptr;
    }
    const QList<BlackCoordinate> curve = settings.getBlackCoordinates();
    // Two parallel arrays with room for each curve point; the engine is told to read as many
    // entries as the conversion reports in count.
    std::vector<double> K(curve.size()), L(curve.size());
    const int count = RefraxUtilities::convertBlackCoordinateListToArray(curve, K.data(), L.data());
    // The caller owns the result and has to test both it and status, as setSeparation() does.
    return YKBlackGenerationCreate(settings.useMaximumBlack, settings.getIntelligentBlack(), settings.getBlackWidth(),
                                   K.data(), L.data(), count,
                                   BlackCurveTypes::convertToYKBlackCurveType(settings.getBlackCurveType()), &status);
}

int RefraxSDKWrapper::setUpInkGeneration(YKColorSpace space, _YKProfileParams* params,
                                         const ProfileSettingsInfo& settings) {
    // -1 stands for a space without extra inks and for a failed engine call alike; a count above 0
    // means that all inks were set.
    if (space < YK_5COLOR || space > YK_8COLOR)
        return -1;
    const auto failed = [](RFStatus status, const char* call) {
        Logger::general().fail(QStringLiteral("Error %1 in %2()").arg(status).arg(call));
        return -1;
    };
    // Counts the inks beyond the first four, given that the enumerators follow each other:
    // YK_5COLOR gives 1 and YK_8COLOR gives 4.
    const int inkCount = space - YK_5COLOR + 1;
    for (int ink = 1; ink <= inkCount; ++ink) {
        const PlusNColor color = settings.getPlusNColor(ink);
        const InkCurve& curve = InkCurve::of(color.inkCurveType);
        RFStatus status = YK_OK;
        // The engine gets one length, that of first, so second must be at least as long.
        const EngineObject<_YKInkGeneration> generation(
            YKInkGenerationCreate(color.neutralAmount, color.hueLikeness, color.intelligentInk, curve.first.data(),
                                  curve.second.data(), int(curve.first.size()), &status));
        if (!generation || status != YK_OK)
            return failed(status, "YKInkGenerationCreate");
        // A failure at a later ink leaves those already set in params.
        YKProfilePrinterParamsSetExtraColorInkGeneration(params, generation.get(), ink, &status);
        if (status != YK_OK)
            return failed(status, "YKProfilePrinterParamsSetExtraColorInkGeneration");
    }
    return inkCount;
}

// Builds the illuminant by its type and wraps it in a viewing environment that the caller owns.
// Every failure gives a null pointer, but status can still be YK_OK, as with an unknown type, so
// the pointer is what callers must test.
_YKViewingEnvironment* RefraxSDKWrapper::createViewingEnvRef(const LightingInfo& lighting, RFStatus& status) {
    const auto failed = [&](const char* what) {
        Logger::general().fail(QStringLiteral("Failed to %1. Error code %2").arg(what, statusCodeToQString(status)));
        return nullptr;
    };
    const ViewingIlluminant& light = lighting.viewingIlluminant;
    EngineIlluminant illuminant;
    switch (light.getType()) {
    case IlluminantType_Standard:
        illuminant.reset(YKIlluminantCreateForStandard(light.getStandardIlluminant(), &status));
        break;
    case IlluminantType_Daylight:
        illuminant.reset(YKIlluminantCreateForDaylight(light.getColorTempDayLight(), &status));
        break;
    case IlluminantType_Saved: {
        YKCT::SpectralColorValue spectrum = light.spectrum();
        illuminant.reset(YKIlluminantCreateForCustom(spectrum, &status));
        // The name is set only on an illuminant that exists. If naming fails, status carries that
        // to the common check after the switch, and the whole call fails.
        if (illuminant && status == YK_OK)
            YKIlluminantSetName(illuminant.get(), engineText(light.getName()).get(), &status);
        break;
    }
    default:
        Logger::general().fail(QStringLiteral("Unknown illuminant type"));
        return nullptr;
    }
    if (!illuminant || status != YK_OK)
        return failed("construct illuminant ref");
    EngineHandle<_YKViewingEnvironment> environment(
        YKViewingEnvironmentCreateWithIlluminant(illuminant.get(), &status));
    if (!environment || status != YK_OK)
        return failed("create the viewing env");
    return environment.release();
}

bool RefraxSDKWrapper::addViewingEnvToProfileParams(_YKProfileParams* params, const LightingInfo& lighting) {
    RFStatus status = YK_OK;
    const EngineHandle<_YKViewingEnvironment> environment(createViewingEnvRef(lighting, status));
    if (!environment)
        return Logger::general().fail(QStringLiteral("Error calling createViewingEnvRef()"));
    YKProfilePrinterParamsSetViewIlluminant(params, environment.get(), &status);
    if (status != YK_OK)
        return Logger::general().fail(QStringLiteral("Error calling YKProfilePrinterParamsSetViewIlluminant()"));
    // The lighting's attributes go in beside the light itself. If they fail, the environment has
    // already been set, so the callers here discard the parameters and do not use them half
    // filled.
    return addAttributes(params, lighting.getAttributeMap()) ||
           Logger::general().fail(QStringLiteral("Error calling YKProfilePrinterParamsSetCustomAttributes()"));
}

void RefraxSDKWrapper::cleanUpPrinterProfileElements(_YKProfileParams* params, _YKInkLimit* limit,
                                                     _YKBlackGeneration* black, _YKViewingEnvironment* environment,
                                                     _YKColor** first, _YKColor** second, int count) {
    EngineRelease()(params);
    EngineObjectRelease()(limit);
    EngineObjectRelease()(black);
    EngineRelease()(environment);
    for (_YKColor** const colors : {first, second}) {
        // Either array may be null and is then passed over. count holds for both, and only the
        // colours are released, not the arrays themselves.
        for (int i = 0; colors && i < count; ++i)
            YKColorRelease(colors[i]);
    }
}

// --- New parameters

_YKProfileParams* RefraxSDKWrapper::createPrinterProfileParams(const LightingInfo& lighting) {
    EngineParams params = newParams();
    // The && stops at an empty handle. If the lighting cannot be added, params still owns the
    // object and releases it; release() hands it to the caller on success alone.
    return params && addViewingEnvToProfileParams(params.get(), lighting) ? params.release() : nullptr;
}

_YKProfileParams* RefraxSDKWrapper::createPrinterProfileParams(const ProfileSettingsInfo& settings) {
    // Let go before the call because addProfileSettingsInfo() takes charge of the pointer: a
    // handle kept here would release it a second time on failure. For the same reason null is
    // returned below without releasing anything.
    _YKProfileParams* const params = newParams().release();
    return params && addProfileSettingsInfo(params, settings) ? params : nullptr;
}

_YKProfileParams* RefraxSDKWrapper::createPrinterProfileParams(TestChartColorSpace colorSpace,
                                                               const PlusNColorInfo* inks) {
    // Starts from default settings and fills in inks and colour space, for callers that have no
    // other choices to pass.
    ProfileSettingsInfo settings;
    settings.copyPlusNColorInfo(inks);
    settings.setColorSpace(colorSpace);
    return createPrinterProfileParams(settings);
}

_YKProfileParams* RefraxSDKWrapper::createPrinterProfileParams(const ProfileSettingsInfo& settings,
                                                               const LightingInfo& lighting) {
    // Settings come first and the lighting is added to their parameters; an empty handle means
    // that the settings failed and have been cleaned up already.
    EngineParams params(createPrinterProfileParams(settings));
    return params && addViewingEnvToProfileParams(params.get(), lighting) ? params.release() : nullptr;
}

_YKProfileParams* RefraxSDKWrapper::createPrinterProfileParams(const ProfileSettingsInfo& settings,
                                                               const LightingInfo& lighting, const TestChartInfo& chart,
                                                               const QMap<QString, QString>& extraAttributes) {
    EngineParams params(createPrinterProfileParams(settings, lighting));
    if (!params) {
        Logger::general().fail(QStringLiteral("Failed to create profile params ref from profile setting."));
        return nullptr;
    }
    AttributeMap attributes = chart.getAttributeMap();
    // Later maps replace equal keys, so lighting wins over the extra attributes and those over the
    // chart's. With a key set to a in the chart, b in the extras and c in the lighting, c is
    // passed on.
    for (const AttributeMap& map : {extraAttributes, lighting.getAttributeMap()}) {
        for (auto entry = map.begin(); entry != map.end(); ++entry)
            attributes.insert(entry.key(), entry.value());
    }
    if (!addAttributes(params.get(), attributes)) {
        Logger::general().fail(QStringLiteral("Failed to set custom attributes into the profile params."));
        return nullptr;
    }
    CxfWrapper::addNColorNamesToParamsRef(params.get(), chart);
    return params.release();
}

_YKProfileParams* RefraxSDKWrapper::createPrinterProfileParams(const ProfileSettingsInfo& settings,
                                                               const LightingInfo& lighting, const TestChartInfo& chart,
                                                               const OBCInfo& obc,
                                                               const QMap<QString, QString>& attributes) {
    // Declared outside the lambda so that it can be handed out afterwards. If addOBC() throws,
    // created is false and the handle releases the parameters already built.
    EngineParams params;
    const bool created = completed(QStringLiteral("Unknown error in createPrinterProfileParams"), [&] {
        params.reset(createPrinterProfileParams(settings, lighting, chart, attributes));
        if (!params)
            throw EngineFailure(QStringLiteral("Failed to create profile params ref from profile setting."));
        addOBC(params.get(), chart, obc);
    });
    return created ? params.release() : nullptr;
}
