/*
 * Builds a device link from its settings and the charts of two profiles. buildLinkProfile() runs
 * the whole path: linkParams() turns the settings into engine parameters, setPatches() adds the
 * colours of each chart, metadata() gathers what the link carries, and then the engine creates it.
 * A step that fails throws, so the create call is reached only with complete parameters. Printer
 * profiles go through saveProfile() instead, which the 1.0 document refuses and the 1.1 document
 * passes on to Cxf3ProfileFile.
 */
#include "link/Cxf3LinkProfileFile.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineCall.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "files/Cxf3ProfileFile.h"

#include <refrax/link.h>
#include <refrax/printer.h>
#include <refrax/text.h>

#include <algorithm>

namespace {

using BlackGeneration = EngineObject<_YKBlackGeneration>;

// Reads the black settings out of the profile's own CxF text. The result is a copy, so it outlives
// params, which is freed at the return.
BlackGeneration blackOfProfile(const LinkedProfile& profile) {
    const EngineHandle<_YKProfileParams> params(CxfWrapper::unmarshalProfileParamsRef(profile.cxfText));
    return BlackGeneration(ENGINE_CALL(YKProfilePrinterParamsBlackGenerationCopy, params.get()));
}

BlackGeneration blackThatSavesInk() {
    return BlackGeneration(
        ENGINE_CALL(YKBlackGenerationCreate, true, true, 100.0, nullptr, nullptr, 0, BlackCurveType_Max));
}

// The engine picks the curve's points from start, maximum and type. K and L point into its data,
// so they are passed on and not freed here.
BlackGeneration customBlack(const LinkProfileInfo& info) {
    const int curve = BlackCurveTypes::convertToYKBlackCurveType(info.blackCurveType());
    const double *K = nullptr, *L = nullptr; // the engine's own
    int count = 0;
    if (YKBlackGenerationGetPresetBlackCurve(info.blackStart, info.maxBlack, curve, &K, &L, &count) != YK_OK)
        throw EngineFailure(QStringLiteral("Failed to obtain black curve points"));
    return BlackGeneration(ENGINE_CALL(YKBlackGenerationCreate, info.maximumBlack, info.intelligentBlack,
                                       info.blackWidth, K, L, count, curve));
}

} // namespace

// A 1.1 document made here has default settings and empty charts. That will do for saveProfile(),
// but buildLinkProfile() would fail on the undefined colour spaces.
std::unique_ptr<Cxf3LinkProfileFile> Cxf3LinkProfileFile::factory(const QString& path, eCxfReleasedVersion release) {
    std::unique_ptr<Cxf3LinkProfileFile> document;
    if (release == CxfRelease_1_0)
        document = std::make_unique<Cxf3LinkProfileFile>(defaultLog());
    else if (release == CxfRelease_1_1)
        document = std::make_unique<Cxf3LinkProfileFile1_1>();
    if (document)
        document->_fileName = path;
    return document;
}

bool Cxf3LinkProfileFile::saveProfile(TestChartInfo&, const ProfileSettingsInfo&, const LightingInfo&,
                                      _YKProgressControlHandle*) {
    return fail(QStringLiteral("Cxf3LinkProfileFile::saveProfile(%1): creating v1.0 profiles is not supported.")
                    .arg(_fileName));
}

bool Cxf3LinkProfileFile1_1::saveProfile(TestChartInfo& chart, const ProfileSettingsInfo& settings,
                                         const LightingInfo& lighting, _YKProgressControlHandle* progress) {
    RFStatus status = YK_OK;
    return Cxf3ProfileFile::factory(_fileName, CxfRelease_1_1)
        ->saveOBCProfile(chart, settings, lighting, progress, &status);
}

// Copies of a QList share one buffer until one of them is changed, so detach() separates the
// patches now instead of at some later write.
Cxf3LinkProfileFile1_1::Cxf3LinkProfileFile1_1(const LinkProfileInfo& info,
                                               const std::array<LinkedProfile, 2>& profiles)
    : Cxf3LinkProfileFile(defaultLog())
    , _info(info)
    , _profiles(profiles) {
    // Patches of our own: their engine colours have to last while the pages convert theirs.
    for (LinkedProfile& profile : _profiles)
        profile.chart.getTestChartPatches().detach();
}

bool Cxf3LinkProfileFile1_1::buildLinkProfile(const QString& path, RFStatus& status,
                                              _YKProgressControlHandle* progress) {
    status = YK_BAD_PARAMETER; // until the engine has its say
    const auto build = [&] {
        const auto params = linkParams();
        setPatches(params.get(), LinkInput_Source);
        setPatches(params.get(), LinkInput_Destination);
        // The object is let go at once, as the result is the file at path. The parameters must
        // live until this call returns.
        const EngineObject<_YKDeviceProfile> link(
            YKLinkProfileCreateAdv(params.get(), engineText(path).get(), metadata().get(), progress, &status));
    };
    // If build throws before the create call, the status is still YK_BAD_PARAMETER and can't pass
    // for success.
    return completed(QStringLiteral("Unknown Error createProfile"), build, Logger::link()) &&
           (status == YK_OK || status == YK_STOPPED);
}

EngineHandle<_YKProfileParams> Cxf3LinkProfileFile1_1::linkParams() const {
    const auto& [source, destination] = _info.inputs;
    if (source.colorSpace == YK_UNDEFINED || destination.colorSpace == YK_UNDEFINED)
        throw EngineFailure(QStringLiteral("Error getting colorspace."));
    // Owned from the start, so that a setter that throws further down doesn't leak the parameters.
    // The destination's colour space comes first.
    EngineHandle<_YKProfileParams> owner(
        ENGINE_CALL(YKLinkProfileParamsCreate, destination.colorSpace, source.colorSpace));
    _YKProfileParams* const params = owner.get();

    // Indexed by colorMapping: 2 gives YK_LINK_ABSOLUTE, and a number outside 0 to 3 gives -1.
    const QList<int> mappings{YK_LINK_BLACK_POINT, YK_LINK_PERCEPTUAL, YK_LINK_ABSOLUTE, YK_LINK_RELATIVE};
    ENGINE_CALL(YKLinkProfileParamsSetProfileVersion, params, _info.profileVersion == IccProfileVersion_2 ? 2 : 4);
    ENGINE_CALL(YKLinkProfileParamsSetGamutMapping, params, mappings.value(_info.colorMapping, -1));
    ENGINE_CALL(YKLinkProfileParamsSetTableDimensions, params, _info.tableDimensions());

    // To these setters our source is the "target".
    ENGINE_CALL(YKLinkProfileParamsSetTargetPerceptualSaturation, params, _profiles[LinkInput_Source].saturation);
    ENGINE_CALL(YKLinkProfileParamsSetTargetPerceptualContrast, params, _profiles[LinkInput_Source].contrast);
    ENGINE_CALL(YKLinkProfileParamsSetTargetSmoothing, params, source.smoothing);
    ENGINE_CALL(YKLinkProfileParamsSetSourcePerceptualSaturation, params, _profiles[LinkInput_Destination].saturation);
    ENGINE_CALL(YKLinkProfileParamsSetSourcePerceptualContrast, params, _profiles[LinkInput_Destination].contrast);
    ENGINE_CALL(YKLinkProfileParamsSetSourceSmoothing, params, destination.smoothing);

    // With a 7-colour source, a CMYK destination and no measured ink, totalInkCoverageLimit() is
    // 700 but the destination's own maximum 400, so a setting of 450 goes out as 400. A setting of
    // 0 becomes 140. Neither upper bound can fall below 140, which std::clamp relies on.
    if (_info.hasBlack(LinkInput_Destination)) // as the page shows it: to the engine, 0 is no limit at all
        ENGINE_CALL(YKLinkProfileParamsSetInkLimit, params,
                    std::clamp(_info.totalInkCoverage, LinkProfileInfo::leastCoverage,
                               std::min(_info.maximumCoverage(LinkInput_Destination), _info.totalInkCoverageLimit())));
    setPreservedColors(params);
    setBlackGeneration(params);
    return owner;
}

// Only preserved colours are passed on. The mapping is added to YK_SOLID_MANAGED, so
// eSolidInkMapping must keep the order of the engine's constants: SolidInkMapping_Force100 goes
// out as YK_SOLID_MANAGED + 1.
void Cxf3LinkProfileFile1_1::setPreservedColors(_YKProfileParams* params) const {
    // Magenta, our 1, goes out as 2, and yellow, our 2, as 1. The index is also the position in
    // purity, so both follow eComponentColor.
    constexpr int engineComponents[] = {0, 2, 1, 3, 4, 5, 6}; // it counts yellow before magenta
    for (size_t color = 0; color < _info.purity.size(); ++color)
        if (const LinkProfileInfo::Purity& purity = _info.purity[color]; purity.preserve)
            ENGINE_CALL(YKLinkProfileParamsSetPreserveColorWithSpreadAndMappingSettings, params,
                        engineComponents[color], purity.toneRange, purity.colorRange,
                        int(YK_SOLID_MANAGED) + purity.solidInkMapping);
}

// Color, SourceBlack and Spectral need only a link type, so black stays empty for them and its
// setter is skipped. DestinationBlack, SaveInk and CustomBlack all ask for a new black and differ
// in where its settings come from. A stored number that matches no case acts like LinkType_Color.
void Cxf3LinkProfileFile1_1::setBlackGeneration(_YKProfileParams* params) const {
    YKLinkType type = YK_LINK_NEW_BLACK;
    BlackGeneration black;
    switch (_info.linkBlackGenType) {
    case LinkType_Color:
        break;
    case LinkType_DestinationBlack:
        black = blackOfProfile(_profiles[LinkInput_Destination]);
        break;
    case LinkType_SourceBlack:
        type = YK_LINK_KEEP_BLACK;
        break;
    case LinkType_SaveInk:
        black = blackThatSavesInk();
        break;
    case LinkType_CustomBlack:
        black = customBlack(_info);
        break;
    case LinkType_Spectral:
        type = YK_LINK_SPECTRAL;
        break;
    }
    ENGINE_CALL(YKLinkProfileParamsSetLinkType, params, type);
    if (black)
        ENGINE_CALL(YKLinkProfileParamsSetBlackGeneration, params, black.get());
}

void Cxf3LinkProfileFile1_1::setPatches(_YKProfileParams* params, eLinkInput input) {
    TestChartInfo& chart = _profiles[input].chart;
    QList<YKCT::Patch>& patches = chart.getTestChartPatches();
    QVector<_YKColor*> targets, measured;
    // Starts as a failure: an empty chart, or colours that can't be converted, skip the engine
    // call and end in the exception below.
    RFStatus status = YK_BAD_PARAMETER;
    const bool isSource = input == LinkInput_Source;
    // Here the engine's names agree with ours, unlike in the setters for contrast, saturation and
    // smoothing. The one count serves both lists, so each needs an entry for every patch.
    if (!patches.isEmpty() && YKCT::PatchVec(patches).ykTargets(_info.inputs[input].colorSpace, targets) &&
        measuredColors(patches, chart.selectedMeasurementCondition, measured))
        (isSource ? YKLinkProfileParamsSetSourceData : YKLinkProfileParamsSetTargetData)(
            params, targets.constData(), measured.constData(), patches.size(), &status);
    if (status != YK_OK)
        throw EngineFailure(QStringLiteral("Failed to set %1 data from %2 into link params.")
                                .arg(isSource ? "source" : "destination", _info.inputs[input].profile.path()));
}

// All that is needed to set the workflow up again from the link.
EngineMap Cxf3LinkProfileFile1_1::metadata() const {
    EngineMap map(ENGINE_CALL(YKNameValueMapCreate));
    AttributeMap settings;
    _info.getAttributeMap(settings);
    // The settings don't name the profiles, so their sums are added here and their paths below.
    settings["DeviceLinkSourceProfileNameSum"] = _info.inputs[LinkInput_Source].profile.sum();
    settings["DeviceLinkDestinationProfileNameSum"] = _info.inputs[LinkInput_Destination].profile.sum();
    RefraxUtilities::convertQMapToYKNameValueMap(map.get(), settings);
    // Shared by both calls: the second runs only if the first succeeded, so a failure of either
    // one throws.
    RFStatus status = YK_OK;
    RefraxSDKWrapper::attachChromaforgeMetadata(map.get(), status);
    if (status == YK_OK)
        RefraxSDKWrapper::attachDeviceLinkMetadata(map.get(), _info.inputs[LinkInput_Source].profile.path(),
                                                   _info.inputs[LinkInput_Destination].profile.path(), status);
    if (status != YK_OK)
        throw EngineFailure(QStringLiteral("Error attaching meta data"));
    return map;
}
