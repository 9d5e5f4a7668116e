#pragma once

#include "link/LinkProfileInfo.h"

// What the settings page offers and draws, without its widgets.
struct LinkProfileSettings {
    // An input of unknown colour space counts as RGB, and makes the destination count so. "Own" profiles carry the
    // measurements and settings that they were made with.
    static QMap<eLinkBlackGenerationType, QString>
    buildLinkBlackGenerationStrings(bool isSourceRGB, bool isDestinationRGB, bool isSourceOwn, bool isDestinationOwn);
    static QMap<eSolidInkMapping, QString> buildSolidInkMappingSettings(bool isBlack);

    // The custom black generation, as black over L*; empty when the settings describe none.
    static QList<BlackCoordinate> blackCurve(const LinkProfileInfo& info);
};
