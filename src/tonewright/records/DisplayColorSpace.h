#pragma once

#include "records/DisplayEnums.h"

#include <refrax/matching.h>

#include <QMap>
#include <QObject>
#include <QPair>

#include <memory>

namespace YKCT {
class xyColorValue;
}

// Which primaries a display is made to show.
enum eRGBPrimaries : int {
    RGBPrimaries_None = -1,
    RGBPrimaries_AdobeRGB = 0,
    RGBPrimaries_sRGB = 1,
    RGBPrimaries_Rec601 = 2,
    RGBPrimaries_Rec709 = 3,
    RGBPrimaries_DCI_P3 = 4,
    RGBPrimaries_SMPTE_C = 5,
    RGBPrimaries_Native = 6,
    RGBPrimaries_Custom_xy = 7,
    RGBPrimaries_Custom_uv = 8, // entered as u'v', kept as xy like the others
    RGBPrimaries_NTSC = 9,
    RGBPrimaries_PAL_SECAM = 10,
};

// A choice of primaries; a custom one holds the primaries themselves.
class RGBPrimaries {
public:
    using xy = QPair<double, double>;

    explicit RGBPrimaries(eRGBPrimaries code)
        : _code(code) {}

    static const QMap<eRGBPrimaries, QString>& primariesMap(); // those that the edition offers

    eRGBPrimaries code() const { return _code; }
    bool isCustom() const { return _code == RGBPrimaries_Custom_xy || _code == RGBPrimaries_Custom_uv; }
    // False, and nothing happens, unless the choice is a custom one.
    bool customColor(xy& red, xy& green, xy& blue) const;
    bool setCustomColor(const xy& red, const xy& green, const xy& blue);

private:
    eRGBPrimaries _code;
    xy _red;
    xy _green;
    xy _blue;
};

// The RGB colour space that a display is profiled for: what the colour engine matches the display to, and the white
// point and tone curve that go with it.
class DisplayColorSpace {
public:
    // Throws an Exception when the engine refuses the colour space.
    static std::unique_ptr<DisplayColorSpace> factory(eRGBPrimaries primaries);

    eRGBPrimaries primaries() const { return _primaries.code(); }
    RGBPrimaries& rgbPrimaries() { return _primaries; }
    const RGBPrimaries& rgbPrimaries() const { return _primaries; }
    bool isCustom() const { return _primaries.isCustom(); }
    bool isNative() const { return primaries() == RGBPrimaries_Native; }
    _YKDisplayMatchingParams* matchingParams() const { return _params.get(); }

    // The standard ones of the colour space. False, with the argument left alone, when it has none.
    bool whitepoint(eCIEIlluminant& illuminant) const;
    bool whitepoint(YKCT::xyColorValue& white) const;
    bool gammaStandard(double& gamma) const;
    bool isGammaSRGB() const { return primaries() == RGBPrimaries_sRGB; }

    static constexpr float PAL_SECAM_GAMMA = 2.8F;

private:
    struct ParamsRelease {
        void operator()(_YKDisplayMatchingParams* params) const { YKDisplayMatchingParamsRelease(params); }
    };

    explicit DisplayColorSpace(eRGBPrimaries primaries);

    RGBPrimaries _primaries;
    std::unique_ptr<_YKDisplayMatchingParams, ParamsRelease> _params;
};
