/*
 * Holds the wishes for a printer profile as plain values, each with a default, so that a fresh
 * object is usable as it stands. Parts that may be absent are optionals or empty Refs. A visitor
 * passed to eachField meets the fields one by one, with their names and, for the numbers, the
 * values allowed.
 */
#pragma once

#include "params/Brightener.h"
#include "params/Separation.h"
#include "science/Illuminant.h"

#include <array>
#include <optional>
#include <string>

// What a printer profile is asked for. Codes are those of the public functions.
struct PrinterParams {
    int profileVersion = 4;
    int colorSpace = YK_CMYK;

    // --- Separation
    std::optional<InkLimit> inkLimit;
    std::optional<BlackGeneration> black;
    // Slot 0 is ink 1 of the public functions and ExtraInk1 below.
    std::array<std::optional<InkGeneration>, 4> extraInks; // the inks beside CMYK
    std::vector<std::string> extraInkNames;

    // --- Look: 50 is neutral
    int saturation = 50;
    int smoothness = 50;
    int contrast = 50;
    int neutralizeGray = 0; // 0: greys follow the paper, 100: they are neutral

    // --- The profile
    int tableBits = 16;
    int tableSizeAToB = 2; // medium
    int tableSizeBToA = 2;
    int adaptation = 2; // Bradford
    bool embedsCxf = true;

    Ref<_YKViewingEnvironment> viewingLight; // none: D50
    Ref<_YKProfileOBCParams> brightener;     // none for usual profiles

    // As params is auto&, one list serves const and changeable objects alike. A new field has to
    // be added here, or visitors pass it by; the names are what documents use, so renaming one
    // changes what they contain.
    static void eachField(auto& params, auto&& visit) {
        visit("ProfileVersion", params.profileVersion, OneOf{2, 4});
        visit("ColorSpace", params.colorSpace, Range{0, YK_UNDEFINED});
        visit("InkLimit", params.inkLimit);
        visit("BlackGeneration", params.black);
        visit("ExtraInk1", params.extraInks[0]);
        visit("ExtraInk2", params.extraInks[1]);
        visit("ExtraInk3", params.extraInks[2]);
        visit("ExtraInk4", params.extraInks[3]);
        visit("ExtraColorNames", params.extraInkNames);
        visit("Saturation", params.saturation, percent);
        visit("Smoothness", params.smoothness, percent);
        visit("Contrast", params.contrast, percent);
        visit("NeutralizeGray", params.neutralizeGray, percent);
        visit("TableBitDepth", params.tableBits, OneOf{8, 16});
        visit("TableSizeAToB", params.tableSizeAToB, Range{1, 5});
        visit("TableSizeBToA", params.tableSizeBToA, Range{1, 5});
        visit("ChromaticAdaptation", params.adaptation, Range{2, 5});
        visit("EnableCxfData", params.embedsCxf);
        visit("ViewIlluminant", params.viewingLight);
        visit("OBC", params.brightener);
    }
};
