#include "camera/Thumbnail.h"

#include "core/Guard.h"

#include <picturecheck/picturecheck.h>

#include <tiffio.h>

#include <algorithm>
#include <memory>

namespace {

constexpr std::uint32_t longestSide = 1000, longestSideOfScan = 32767;

} // namespace

Thumbnail Thumbnail::read(const std::string& path) {
    const picturecheck::Tiff tiff = picturecheck::openTiff(path, "rm"); // not mapped: it is read in bands
    TIFFRGBAImage image;
    char reason[1024];
    require(tiff && TIFFRGBAImageBegin(&image, tiff.get(), true, reason), YK_TARGET_DATA_INVALID);
    const std::unique_ptr<TIFFRGBAImage, decltype(&TIFFRGBAImageEnd)> end(&image, TIFFRGBAImageEnd);
    const std::uint32_t side = std::max(image.width, image.height);
    require(side > 0 && side <= longestSideOfScan, YK_TARGET_DATA_INVALID);
    image.req_orientation = image.orientation; // rows as they are stored

    Thumbnail small;
    const int step = small.reduction = int((side + longestSide - 1) / longestSide);
    small.width = int(image.width) / step;
    small.height = int(image.height) / step;
    require(small.width > 1 && small.height > 1, YK_TARGET_DATA_INVALID);
    small.pixels.resize(std::size_t(small.width) * small.height);

    constexpr int bandRows = 256;
    const double share = 1.0 / (step * step);
    std::vector<std::uint32_t> band(std::size_t(image.width) * bandRows);
    for (int top = 0; top < small.height * step; top += bandRows) {
        const int rows = std::min(bandRows, small.height * step - top);
        image.row_offset = top;
        require(TIFFRGBAImageGet(&image, band.data(), image.width, rows), YK_TARGET_DATA_INVALID);
        for (int row = 0; row < rows; ++row) {
            const std::uint32_t* from = &band[std::size_t(row) * image.width];
            Triple* const line = &small.pixels[std::size_t((top + row) / step) * small.width];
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
    }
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
