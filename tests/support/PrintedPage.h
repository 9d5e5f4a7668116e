/*
 * Loads a whole page into memory on construction and then answers questions about colours and
 * distances on it. Millimetres become pixels through the size of a dot, which comes from the
 * file's horizontal resolution and is used in both directions. at() reads one pixel, and the other
 * two questions are built on comparing its results.
 */
#pragma once

#include <tiffio.h>

#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

// A TIFF file as libtiff reads it, asked in millimetres from its top left corner.
class PrintedPage {
public:
    explicit PrintedPage(const std::string& path) {
        TIFF* tiff = TIFFOpen(path.c_str(), "r");
        if (!tiff)
            throw std::runtime_error("no page " + path);
        TIFFGetField(tiff, TIFFTAG_IMAGEWIDTH, &_width);
        TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &_height);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLESPERPIXEL, &_samples);
        TIFFGetField(tiff, TIFFTAG_XRESOLUTION, &dotsPerInch);
        // One byte for each sample, with the samples of a pixel side by side, so the file needs 8
        // bits a sample.
        _pixels.resize(std::size_t(_width) * _height * _samples);
        for (std::uint32_t row = 0; row < _height; ++row)
            TIFFReadScanline(tiff, &_pixels[std::size_t(row) * _width * _samples], row);
        TIFFClose(tiff);
    }

    double width() const { return _width * dot(); }
    double height() const { return _height * dot(); }
    double dot() const { return 25.4 / dotsPerInch; }

    // The point has to lie on the page. At 300 dpi, x = 10 falls on column 118, since 10 / (25.4 /
    // 300) is 118.1 and the fraction is dropped.
    std::vector<int> at(double x, double y) const {
        const std::uint8_t* pixel = &_pixels.at((std::size_t(y / dot()) * _width + std::size_t(x / dot())) * _samples);
        return {pixel, pixel + _samples};
    }

    // How far the colour at a point reaches, to both sides together.
    double run(double x, double y, int dx, int dy) const {
        // The point's own dot counts once, then each side is followed until the colour changes: 3
        // dots before and 4 after make 8. dx and dy give the direction, 1 and 0 for a horizontal
        // run; with both 0 the loop wouldn't end.
        const std::vector<int> colour = at(x, y);
        int dots = 1;
        for (const int side : {-1, 1})
            for (int step = side; at(x + step * dx * dot(), y + step * dy * dot()) == colour; step += side)
                ++dots;
        return dots * dot();
    }

    // Compares 25 points, five by five, half the reach apart: for 2 mm at -2, -1, 0, 1 and 2. The
    // reach has to be above 0, or the steps wouldn't advance.
    bool isFlatAround(double x, double y, double reach) const {
        const std::vector<int> colour = at(x, y);
        for (double dy = -reach; dy <= reach; dy += reach / 2)
            for (double dx = -reach; dx <= reach; dx += reach / 2)
                if (at(x + dx, y + dy) != colour)
                    return false;
        return true;
    }

    float dotsPerInch = 0;

private:
    std::uint32_t _width = 0, _height = 0;
    std::uint16_t _samples = 0;
    std::vector<std::uint8_t> _pixels;
};
