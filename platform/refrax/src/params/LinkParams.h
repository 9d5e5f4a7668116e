#pragma once

#include "params/Separation.h"

#include <refrax/link.h>

#include <array>
#include <optional>

// One of the two printers that a device link joins.
struct LinkSide {
    int colorSpace = YK_CMYK;
    int saturation = 50; // 50 is neutral, here and below
    int contrast = 50;
    int smoothing = 50;
    Colours targets, measured; // its chart

    bool fitsTogether() const { return targets.size() == measured.size(); }

    static void eachField(auto& side, auto&& visit) {
        visit("ColorSpace", side.colorSpace, Range{0, YK_UNDEFINED});
        visit("Saturation", side.saturation, percent);
        visit("Contrast", side.contrast, percent);
        visit("Smoothing", side.smoothing, percent);
        visit("Targets", side.targets);
        visit("Measured", side.measured);
    }
};

// An ink, or an overprint of two, that is to stay pure.
struct PreservedInk {
    double colorRange = 0; // percent: how far colours with other inks follow the pure one
    double toneRange = 0;  // and how far down its tints follow a solid that stays one
    int solidMapping = YK_SOLID_MANAGED;

    static void eachField(auto& ink, auto&& visit) {
        visit("ToneRange", ink.colorRange, percent); // documents call each by the other's name
        visit("ColorRange", ink.toneRange, percent);
        visit("SolidMapping", ink.solidMapping, Range{1, 3});
    }
};

// What a device link is asked for. Codes are those of the public functions.
struct LinkParams {
    LinkSide source, destination;
    int profileVersion = 4;
    int gamutMapping = YK_LINK_BLACK_POINT;
    double inkLimit = 0;                             // percent; 0: none
    std::array<std::optional<PreservedInk>, 7> inks; // C, Y, M, K, R, G, B
    int gridPoints = 0;                              // 0: the medium size
    int linkType = YK_LINK_NEW_BLACK;
    std::optional<BlackGeneration> black;

    bool bothHaveInks() const { return source.colorSpace != YK_RGB && destination.colorSpace != YK_RGB; }
    bool keepsBlack() const { return linkType == YK_LINK_KEEP_BLACK && bothHaveInks(); }

    static void eachField(auto& params, auto&& visit) {
        visit("Source", params.source);
        visit("Destination", params.destination);
        visit("ProfileVersion", params.profileVersion, OneOf{2, 4});
        visit("GamutMapping", params.gamutMapping, Range{0, 3});
        visit("InkLimit", params.inkLimit, Range{0, 800});
        visit("PreservedCyan", params.inks[0]);
        visit("PreservedYellow", params.inks[1]);
        visit("PreservedMagenta", params.inks[2]);
        visit("PreservedBlack", params.inks[3]);
        visit("PreservedRed", params.inks[4]);
        visit("PreservedGreen", params.inks[5]);
        visit("PreservedBlue", params.inks[6]);
        visit("TableDimensions", params.gridPoints, Range{0, 255});
        visit("LinkType", params.linkType, Range{0, 2});
        visit("BlackGeneration", params.black);
    }
};
