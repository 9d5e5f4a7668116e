#pragma once

// Writing ICC profiles. Colours go in as the engine keeps them everywhere (RGB to 255, inks to 100, Lab, XYZ as
// fractions); how a profile version encodes them is the writer's business.

#include "profile/TagFile.h"
#include "science/ColourMath.h"

#include <refrax/profile.h>

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A curve from 0 to 1 and 0 to 1. Without samples it is the formula (g, a, b, c, d): (a x + b)^g from d on, c x below.
struct ToneCurve {
    std::vector<double> samples; // evenly spaced
    std::array<double, 5> formula{1, 1, 0, 0, 0};

    static ToneCurve sampled(std::vector<double> samples) { return {std::move(samples)}; }
    static ToneCurve gamma(double exponent) { return {{}, {exponent, 1, 0, 0, 0}}; }
    static ToneCurve srgb() { return {{}, {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045}}; }

    double operator()(double x) const;
};

// A regular grid that leads from the colours of one space to those of another. Threads may fill different nodes at the
// same time.
class ProfileTable {
public:
    // Values are kept with 8 or 16 bits.
    ProfileTable(int inputSpace, int outputSpace, int gridPoints, int bits = 16);

    // The input colour that a node stands for. The last coordinate changes fastest. Of Lab, L* 100 is the last grid
    // point and, with an odd number of them, neutral is the middle one (by 0.002; with 8 bits by half a unit).
    void colourAt(std::size_t node, double* colour) const;
    // One coordinate of it, for loops over the axes.
    double coordinateAt(int coordinate, int gridPoint) const;

    std::size_t size() const { return nodeCount; }
    std::span<float> operator[](std::size_t node) { return {values.data() + node * outputs, std::size_t(outputs)}; }
    std::span<const float> operator[](std::size_t node) const {
        return {values.data() + node * outputs, std::size_t(outputs)};
    }

    const int inputSpace, outputSpace, gridPoints;
    const int bits;
    const int inputs, outputs;

    // One curve for each channel of a device side; none: straight lines. With input curves a node stands for the value
    // that the curve leads to, as a share of the axis.
    std::vector<ToneCurve> inputCurves, outputCurves;

private:
    std::size_t nodeCount;
    std::vector<float> values;
};

enum class ProfileClass { Scanner, Display, Printer, Link, ColorSpace };

class ProfileWriter {
public:
    // The connection space is YK_LAB or YK_XYZ; of a link it is the destination's device space. Profiles with primaries
    // and tone curves need YK_XYZ. The version is 2 or 4.
    ProfileWriter(ProfileClass profileClass, int deviceSpace, int connectionSpace, int version);

    void setDescription(std::string_view utf8);
    void setCopyright(std::string_view utf8);
    void setCreationTime(const YKProfileCreationTime& utc); // unset: now

    void setWhitePoint(const Triple& xyz);      // wtpt, fractions
    void setBlackPoint(const Triple& xyz);      // bkpt, fractions
    void setLuminance(const Triple& xyz);       // lumi, cd/m2
    void setAdaptation(const Matrix3& toD50);   // chad
    void setPrimaries(const Matrix3& rgbToXyz); // rXYZ, gXYZ, bXYZ: from linear RGB (0 to 1) to XYZ against D50
    void setToneCurves(const std::array<ToneCurve, 3>& curves); // rTRC, gTRC, bTRC

    // Intents as ICC numbers them: 0 perceptual, 1 colorimetric, 2 saturation. Equal tables are stored once.
    void setDeviceToColour(int intent, const ProfileTable& table); // A2B0 to A2B2; the one table of a link is intent 0
    void setColourToDevice(int intent, const ProfileTable& table); // B2A0 to B2A2
    void setGamut(const ProfileTable& table);                      // gamt: from Lab to YK_GRAY, 0 inside the gamut
    enum class InkSide { Device, LinkDestination };                // clrt, clot
    void setInks(std::span<const std::string> names, std::span<const Triple> labColours,
                 InkSide side = InkSide::Device);
    void setSequence(std::span<const std::string> descriptions); // pseq: the profiles that a link was made of

    void setVideoTable(std::span<const std::uint16_t> ramps);      // vcgt: red, green and blue, equally long
    void setMonitor(const std::array<std::uint32_t, 4>& identity); // mmod: manufacturer, model, serial number, date
    void setMetadata(const _YKNameValueMap& entries);              // meta
    void setCxf(std::string_view document);                        // 'CxF '

    std::string bytes() const;
    // Written beside the path, then renamed: the old file stays until the new one is complete.
    void save(const std::string& path) const;

private:
    std::string curveTag(const ToneCurve& curve) const;

    const bool version4;
    TagFile file;
};
