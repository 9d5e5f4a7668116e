#pragma once

#include "science/ColourMath.h"

#include <complex>
#include <string>
#include <vector>

// x to the right and y downward; a pixel reaches from its whole numbers to the next. Complex, for turning and scaling.
using Point = std::complex<double>;

// A scan reduced to 1000 pixels or fewer a side by averaging squares: enough to find a chart, and with less noise.
struct Thumbnail {
    int width = 0, height = 0;
    int reduction = 1;          // pixels of the scan for one of these, each way
    std::vector<Triple> pixels; // RGB, 0 to 255

    // Status 80 for what is no TIFF file, or not the one that it claims to be.
    static Thumbnail read(const std::string& path);

    const Triple& at(int x, int y) const { return pixels[std::size_t(y) * width + x]; }
    Triple at(Point place) const;                     // bilinear; beyond the edge as at the edge
    Triple around(Point centre, double radius) const; // the median of a square, which dust doesn't move
};
