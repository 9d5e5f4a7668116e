#pragma once

#include <refrax/types.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

constexpr RFStatus unknownPictureFormat = 59;

// A picture of 8-bit samples, pixel by pixel.
struct Picture {
    int width = 0, height = 0;
    int samples = 0; // of one pixel, with those beyond its colour (transparency)
    int space = YK_RGB;
    double dotsPerInch = 0; // written where it is known
    std::vector<std::uint8_t> pixels;
    std::string profile; // the embedded ICC profile, empty without one

    std::size_t pixelCount() const { return std::size_t(width) * std::size_t(height); }
    std::size_t rowSize() const { return std::size_t(width) * std::size_t(samples); }

    // TIFF with grey, RGB or ink samples; status 46 for other depths than 8 bits.
    static Picture readTiff(const std::string& path);
    void saveTiff(const std::string& path) const;
};

// The ICC profile that a TIFF, JPEG or PNG file carries; empty without one.
std::string embeddedProfile(const std::string& path);
// Puts a profile into a copy of a TIFF file, which may take the file's own place. Pixels stay as they are.
void embedProfile(const std::string& image, std::string_view profile, const std::string& output);
