#include "camera/Thumbnail.h"

#include "core/Guard.h"
#include "printer/Parallel.h"
#include "profile/Picture.h"

#include <tiffio.h>

#include <algorithm>
#include <filesystem>
#include <memory>

namespace {

constexpr std::uint32_t longestSide = 1000, longestSideOfScan = 32767;

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

// Quietly, and without mapping the file: it is read in bands.
Tiff open(const std::string& path, std::size_t fileSize) {
    constexpr auto ignore = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };
    constexpr std::size_t harmless = std::size_t(64) << 20;
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   TIFFOpenOptionsFree);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), ignore, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), ignore, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), tmsize_t(harmless + fileSize));
    return {TIFFOpenExt(path.c_str(), "rm", options.get()), TIFFClose};
}

// The scan's colours in 8 bits, rows as they are stored. It may have changed since it was opened before.
struct ColourReader {
    ColourReader(const std::string& path, std::size_t fileSize)
        : tiff(open(path, fileSize)) {
        char reason[1024];
        require(tiff && TIFFRGBAImageBegin(&image, tiff.get(), true, reason), YK_TARGET_DATA_INVALID);
        image.req_orientation = image.orientation;
    }
    ~ColourReader() { TIFFRGBAImageEnd(&image); }
    ColourReader(const ColourReader&) = delete;
    ColourReader& operator=(const ColourReader&) = delete;

    Tiff tiff;
    TIFFRGBAImage image;
};

} // namespace

Thumbnail Thumbnail::read(const std::string& path) {
    std::error_code error;
    const std::size_t fileSize = std::filesystem::file_size(path, error); // of regular files only
    require(!error, YK_TARGET_DATA_INVALID);
    const ColourReader whole(path, fileSize);
    const std::uint32_t width = whole.image.width, height = whole.image.height, side = std::max(width, height);
    require(side > 0 && side <= longestSideOfScan && canUnpackTo(fileSize, std::size_t(width) * height * 3),
            YK_TARGET_DATA_INVALID);

    Thumbnail small;
    const int step = small.reduction = int((side + longestSide - 1) / longestSide);
    small.width = int(width) / step;
    small.height = int(height) / step;
    require(small.width > 1 && small.height > 1, YK_TARGET_DATA_INVALID);
    small.pixels.resize(std::size_t(small.width) * small.height);

    // Large scans are read on all processors, but not those in large pieces: they would be unpacked again for every
    // band, and fill the memory.
    constexpr int large = 4;
    constexpr tmsize_t smallPiece = 1 << 22;
    const bool isShared =
        step >= large && !TIFFIsTiled(whole.tiff.get()) && TIFFStripSize(whole.tiff.get()) <= smallPiece;
    const int linesOfBand = std::max(1, (isShared ? 32 : 256) / step);
    const std::size_t bands = (small.height + linesOfBand - 1) / linesOfBand;
    const double share = 1.0 / (step * step);
    const auto reduceBand = [&](std::size_t number) {
        const int first = int(number) * linesOfBand, last = std::min(first + linesOfBand, small.height);
        ColourReader reader(path, fileSize);
        std::vector<std::uint32_t> band(std::size_t(width) * (last - first) * step);
        reader.image.row_offset = first * step;
        require(TIFFRGBAImageGet(&reader.image, band.data(), width, (last - first) * step), YK_TARGET_DATA_INVALID);
        for (int row = 0; row < (last - first) * step; ++row) {
            const std::uint32_t* from = &band[std::size_t(row) * width];
            Triple* const line = &small.pixels[std::size_t(first + row / step) * small.width];
            for (int x = 0; x < small.width; ++x) {
                std::uint32_t red = 0, green = 0, blue = 0;
                for (int i = 0; i < step; ++i, ++from) {
                    red += TIFFGetR(*from);
                    green += TIFFGetG(*from);
                    blue += TIFFGetB(*from);
                }
                line[x] = {line[x][0] + share * red, line[x][1] + share * green, line[x][2] + share * blue};
            }
        }
    };
    if (isShared)
        inParallel(bands, reduceBand);
    else
        for (std::size_t band = 0; band < bands; ++band)
            reduceBand(band);
    return small;
}

Triple Thumbnail::at(Point place) const {
    const double x = std::clamp(place.real() - 0.5, 0.0, width - 1.001);
    const double y = std::clamp(place.imag() - 0.5, 0.0, height - 1.001);
    const int left = int(x), top = int(y);
    Triple colour;
    for (int channel = 0; channel < 3; ++channel)
        colour[channel] =
            std::lerp(std::lerp(at(left, top)[channel], at(left + 1, top)[channel], x - left),
                      std::lerp(at(left, top + 1)[channel], at(left + 1, top + 1)[channel], x - left), y - top);
    return colour;
}

Triple Thumbnail::around(Point centre, double radius) const {
    constexpr int side = 5, count = side * side;
    std::array<std::array<double, count>, 3> channels;
    for (int i = 0; i < count; ++i) {
        const Triple colour = at(centre + radius / 2 * Point(i % side - 2, i / side - 2));
        for (int channel = 0; channel < 3; ++channel)
            channels[channel][i] = colour[channel];
    }
    for (auto& values : channels)
        std::ranges::nth_element(values, values.begin() + count / 2);
    return {channels[0][count / 2], channels[1][count / 2], channels[2][count / 2]};
}
