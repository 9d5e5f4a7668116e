/*
 * Works out which black generation and solid ink choices to offer for a pair of profiles, and
 * turns black settings into a curve that can be plotted. The functions keep no state, so a result
 * depends on the arguments and on what the engine answers. Choices come back as maps from enum
 * value to translated label. The curve takes two passes through the engine: first the preset's
 * control points, then 200 plotted samples.
 */
#include "link/LinkProfileSettings.h"

#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"

#include <vector>

QMap<eLinkBlackGenerationType, QString> LinkProfileSettings::buildLinkBlackGenerationStrings(bool isSourceRGB,
                                                                                             bool isDestinationRGB,
                                                                                             bool isSourceOwn,
                                                                                             bool isDestinationOwn) {
    // A row is offered when its condition holds. An RGB destination leaves Color, plus Spectral if
    // both profiles are own; any other destination has at least Save Ink, so the map is never
    // empty.
    const struct {
        eLinkBlackGenerationType type;
        bool isOffered;
        QString name;
    } types[] = {
        {LinkType_Color, isDestinationRGB, QObject::tr("Color")},
        {LinkType_DestinationBlack, !isDestinationRGB && isDestinationOwn,
         QObject::tr("Color, Use Destination Black Generation (default)")},
        {LinkType_SourceBlack, !isDestinationRGB && !isSourceRGB, QObject::tr("Color, Use Source Black Generation")},
        {LinkType_SaveInk, !isDestinationRGB, QObject::tr("Color, Save Ink")},
        {LinkType_CustomBlack, !isDestinationRGB, QObject::tr("Color, Custom Black Generation")},
        {LinkType_Spectral, isSourceOwn && isDestinationOwn, QObject::tr("Spectral")},
    };
    QMap<eLinkBlackGenerationType, QString> names;
    // The map sorts by enum value, so the order of the rows above doesn't decide the order in the
    // list.
    for (const auto& [type, isOffered, name] : types)
        if (isOffered)
            names[type] = name;
    return names;
}

QMap<eSolidInkMapping, QString> LinkProfileSettings::buildSolidInkMappingSettings(bool isBlack) {
    QMap<eSolidInkMapping, QString> names{{SolidInkMapping_ColorManaged, QObject::tr("Use Color Managed Solid")},
                                          {SolidInkMapping_Force100, QObject::tr("Force 100% Solid")}};
    if (isBlack)
        names[SolidInkMapping_PreserveText] = QObject::tr("Preserve Text");
    return names;
}

QList<BlackCoordinate> LinkProfileSettings::blackCurve(const LinkProfileInfo& info) {
    QList<BlackCoordinate> preset =
        RefraxSDKWrapper::getCurvePoints(info.maxBlack, info.blackStart, info.blackCurveType());
    if (info.blackStart == 0 && !preset.isEmpty())
        preset.removeFirst(); // black begins at white, where the next point stands
    if (preset.isEmpty())
        return {};
    // The conversion writes through bare pointers, so both arrays get their full size first.
    std::vector<double> K(preset.size()), L(preset.size());
    const int count = RefraxUtilities::convertBlackCoordinateListToArray(preset, K.data(), L.data());

    constexpr int plotCount = 200;
    double plotL[plotCount], plotK[plotCount] = {};
    for (int i = 0; i < plotCount; ++i)
        plotL[i] = i / 2;
    RefraxSDKWrapper::getCurvePlotPoints(K.data(), L.data(), count, plotL, plotK, plotCount);
    QList<BlackCoordinate> curve;
    for (int i = 0; i < plotCount; ++i)
        curve.append({plotK[i], 100 - plotL[i]}); // the engine counts from paper to darkest
    return curve;
}
