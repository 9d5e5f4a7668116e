#pragma once

#include "core/Guard.h"
#include "core/Text.h"
#include "params/LinkParams.h"
#include "params/PrinterParams.h"

#include <refrax/display.h>

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

enum class ParamsKind : std::int32_t { Printer = 1, Display = 2, Link = 3 };

constexpr Range displayGammas{0.5, 5}; // beyond them a screen is all black or all white

// What a display profile is asked for. Codes are those of the public functions.
struct DisplayParams {
    // --- The light around the display
    double ambientLux = -1; // below 0: not measured
    bool adaptToAmbient = false;

    // --- Luminance of white
    int luminanceType = 2; // native
    double luminance = 0;  // cd/m2
    bool hitLuminance = false;
    std::string luminanceFile;
    std::vector<double> luminanceColour; // what the file held: Y, x, y or a spectrum

    // --- Black: by ratio, or by its luminance when that is above 0
    double contrastRatio = 0; // 0 or below: native
    double blackLuminance = 0;

    // --- White point
    int whiteType = YK_WHITE_NATIVE;
    std::array<double, 3> whiteYxy{1, 0.3127, 0.3290};
    double whiteTemperature = 6500;
    int whiteIlluminant = 2; // D65
    std::string whiteFile;
    std::vector<double> whiteColour; // as luminanceColour

    // --- Tone curve
    int gammaType = YK_GAMMA_POWER;
    bool nativeGamma = false;
    std::array<double, 5> gamma{2.2, 1, 0, 0, 0}; // g, a, b, c, d; only g counts for type 0

    // --- Patches: steps of the ramps, points of the grid's axes. 0: the usual number
    int initialSteps = 0;
    int gridPoints = 0;

    // --- The profile
    int profileVersion = 4;
    int adaptation = 2;  // Bradford
    int profileType = 0; // table
    int displayType = YK_DISPLAY_MONITOR;
    bool internalTables = false;
    bool linearVideoTables = false;
    bool writesMonitor = false;
    std::array<int, 4> monitor{}; // manufacturer, model, serial number, date

    bool operator==(const DisplayParams&) const = default;

    // x and y of the wanted white; none for the display's own.
    std::optional<std::array<double, 2>> whiteChromaticity() const;

    // Measured colours are Y, x, y or a spectrum of a usual instrument, tone curves rise, and fewer patches than a few
    // tell nothing.
    bool fitsTogether() const;

    // Hands every value over with the name under which documents keep it, and what it may be.
    static void eachField(auto& params, auto&& visit) {
        visit("Ambient", params.ambientLux, anyNumber);
        visit("UseCIECAM02", params.adaptToAmbient);
        visit("LuminanceType", params.luminanceType, Range{0, 5});
        visit("TargetLuminosity", params.luminance, anyNumber);
        visit("HitTargetLuminosity", params.hitLuminance);
        visit("LuminanceFile", params.luminanceFile);
        visit("LuminanceColor", params.luminanceColour, anyNumber);
        visit("ContrastRatio", params.contrastRatio, anyNumber);
        visit("BlackLuminance", params.blackLuminance, anyNumber);
        visit("WhitePointType", params.whiteType, Range{0, 7});
        visit("WhiteYxy", params.whiteYxy);
        visit("WhitePointDaylightTemp", params.whiteTemperature, Range{4000, 25000});
        visit("WhitePointCIEIlluminant", params.whiteIlluminant, Range{0, 3});
        visit("WhitePointFile", params.whiteFile);
        visit("WhitePointColor", params.whiteColour, anyNumber);
        visit("GammaType", params.gammaType, Range{0, 2});
        visit("NativeGamma", params.nativeGamma);
        visit("Gamma", params.gamma);
        visit("NumInitialPatchSet", params.initialSteps, Range{0, 64});
        visit("NumIterativeGridPoints", params.gridPoints, Range{0, 11});
        visit("ProfileVersion", params.profileVersion, OneOf{2, 4});
        visit("ChromaticAdaptation", params.adaptation, Range{2, 5});
        visit("ProfileType", params.profileType, Range{0, 1});
        visit("DisplayType", params.displayType, Range{0, 1});
        visit("HasInternalLUTs", params.internalTables);
        visit("ApplyLinearVideoLuts", params.linearVideoTables);
        visit("Write_mmod_Tag", params.writesMonitor);
        visit("mmod_TagInfo", params.monitor);
    }

private:
    static constexpr Range anyNumber{-1e9, 1e9};
};

// The first field of every parameter object, which callers look at.
struct ParamsHead {
    ParamsKind kind;
};

// What a build is asked for. One type serves printers, displays and links: callers hand one kind to functions of
// another, and documents fill whatever object they are given.
struct _YKProfileParams : ParamsHead, Handle<_YKProfileParams> {
    explicit _YKProfileParams(ParamsKind kind)
        : ParamsHead{kind} {}

    // Shared with the caller: entries that it adds later belong to the parameters. Null until somebody sets them.
    Ref<_YKNameValueMap> attributes; // kept in documents
    Ref<_YKNameValueMap> dictionary; // metadata of the profile to build

    DisplayParams display;
    PrinterParams printer;
    LinkParams link;
};

// One value of a part, for the public setters and getters. A value without sense is refused.
template<class Part, class Value>
void setField(YKProfileParamsRef params, Part _YKProfileParams::* part, Value Part::* field,
              std::type_identity_t<Value> value, RFStatus* status) {
    guarded(status, [&] {
        require(params);
        std::swap(params->*part.*field, value);
        if (makesSense(params->*part))
            return;
        std::swap(params->*part.*field, value);
        fail(YK_BAD_PARAMETER);
    });
}

template<class Part, class Value>
Value parameter(YKProfileParamsRef params, Part _YKProfileParams::* part, Value Part::* field, RFStatus* status) {
    return guarded(status, Value(), [&] {
        require(params);
        return params->*part.*field;
    });
}

// A map of the parameters: kept by reference, lent as a new reference (null without one).
void setMap(YKProfileParamsRef params, Ref<_YKNameValueMap> _YKProfileParams::* field, _YKNameValueMap* map,
            RFStatus* status);
_YKNameValueMap* sharedMap(YKProfileParamsRef params, Ref<_YKNameValueMap> _YKProfileParams::* field, RFStatus* status);
