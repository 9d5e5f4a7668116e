#pragma once

// A flatbed scanner and the targets that it is profiled with. All colours are our own, made of three photographic dyes:
// they stand for no real target.

#include <simulation/spectrum.h>

#include <cstdint>
#include <string>
#include <vector>

namespace simulation {

using Place = std::array<double, 2>; // x to the right, y downward

// Photographic paper with these densities of cyan, magenta and yellow dye, 0 to 2.2.
Spectrum photograph(const Triple& densities);
// L*a*b* as a reference file would give it.
Triple labOf(const Spectrum& reflectance);

// Measured in pixels of a scan at 200 ppi.
struct ScannerTarget {
    enum Kind { IT8, HCT, Chart24, Chart140 };
    struct Patch {
        std::string name;
        Place centre, size;
        Spectrum reflectance;
    };

    // Another batch has other colours in the same places.
    explicit ScannerTarget(Kind kind, int batch = 0);
    std::string reference() const; // the text of its file

    Kind kind;
    Place size{};
    Spectrum ground{};
    std::vector<Patch> patches, marks;
    // Top left, top right, bottom left, bottom right: the crop marks, or without any the outer corners of the patches
    std::array<Place, 4> corners{};
};

// How a target lies on the glass.
struct Placement {
    double scale = 1;   // pixels for one of the target's
    double degrees = 0; // clockwise
    int border = 20;    // pixels of lid around it; less than none cuts into the target
    bool isMirrored = false;
    int dust = 0;          // specks
    double unevenness = 0; // the share of light that is lost from the left edge to the right
};

struct Scan {
    int width = 0, height = 0, bits = 8;
    double pixelsPerInch = 0;
    std::vector<std::uint16_t> samples; // RGB, 0 to 65535 whatever the bits
    std::array<Place, 4> corners{};     // where those of the target came to lie

    bool saveTiff(const std::string& path) const; // uncompressed
};

struct Scanner {
    double gamma = 2.2;
    double crosstalk = 0.05; // of each other channel
    double noise = 1;        // standard deviation, in steps of 8 bits
    double exposure = 1;
    int bits = 8;

    Triple rgb(const Spectrum& reflectance) const; // 0 to 255, without noise
    Scan scan(const ScannerTarget& target, const Placement& placement = {}) const;
};

} // namespace simulation
