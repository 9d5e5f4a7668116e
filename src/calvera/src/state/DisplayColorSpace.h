#pragma once

#include <calvera/calibrator.h>
#include <calvera/colorvalues.h>

#include <array>
#include <source_location>
#include <vector>

namespace calvera {

enum eChannel : int { RED, GREEN, BLUE };
inline constexpr std::array channels{RED, GREEN, BLUE};
inline constexpr std::array channelNames{"Red", "Green", "Blue"};

// What a monitor is calibrated to. Of the spaces that the engine knows it holds no primaries: the engine has them.
class DisplayColorSpace {
public:
    using eDisplayColorSpace = ColorCalibrator::eDisplayColorSpace;
    using eCIEIlluminant = ColorCalibrator::eCIEIlluminant;
    enum eWhitePointKind : int { WHITE_NOT_CHOSEN = -1, WHITE_XY = 0, WHITE_ILLUMINANT = 2, WHITE_NATIVE = 3 };

    static bool exists(eDisplayColorSpace space);
    static eDisplayColorSpace type(const QString& name);
    static int ykColorSpace(eDisplayColorSpace space); // -1: described by its primaries
    static bool isNonRefrax(eDisplayColorSpace space) { return exists(space) && ykColorSpace(space) < 0; }

    explicit DisplayColorSpace(eDisplayColorSpace space); // one that exists
    QString name() const;

    bool setPrimary(eChannel channel, double x, double y);
    bool setWhitePoint(double x, double y);
    bool setWhitePointIlluminant(eCIEIlluminant illuminant);
    bool setWhitePointIlluminant(const QString& name);
    bool setWhitePointNative();
    bool isWhitePointNative() const { return whitePointKind == WHITE_NATIVE; }
    bool whitePointName(QString& name) const; // of an illuminant
    bool setGamma(double exponent);
    bool setsRGBGamma();
    bool setLuminance(double candelas);
    bool setNativeLuminance();
    // A tone curve in place of the gamma: one exponent, or a value for each step of the tables behind the matrix. No
    // monitor of this edition takes one.
    bool setTransferFunction(double exponent);
    bool setTransferFunction(const std::vector<double>& curve);
    bool isCustom() const { return colorSpace == ColorCalibrator::SPACE_CUSTOM; }
    bool typeNotCustom(std::source_location where = std::source_location::current()) const; // says so in the log

    eDisplayColorSpace colorSpace;
    std::array<CVAL::xyColorValue, 3> primaries = {CVAL::xyColorValue(), CVAL::xyColorValue(), CVAL::xyColorValue()};
    CVAL::xyColorValue whitePoint;
    eCIEIlluminant whitePointIlluminant = ColorCalibrator::CIE_UNKNOWN;
    eWhitePointKind whitePointKind = WHITE_NOT_CHOSEN;
    bool sRGBGamma = false;
    double gamma = 0;
    bool nativeLuminance = false;
    double luminance = 0;  // cd/m2
    double brightness = 0; // the monitor's control that gives it, 0 to 100
    double transferValue = 0;
    std::vector<double> transferCurve;

private:
    bool initWhitePoint(int engineSpace);
};

} // namespace calvera
