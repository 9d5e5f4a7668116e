/*
 * Reduces a TIFF scan to a small RGB picture and tells what colour lies at a place in it.
 * Thumbnail::read checks the file, settles how many scan pixels make one thumbnail pixel and takes
 * one of two ways: plain uncompressed RGB goes to reducePlain, which reads rows in parallel, and
 * the rest through libtiff's RGBA conversion, band by band. Both fill the same pixels with
 * averages from 0 to 255. The lookups work on these alone and don't return to the file.
 */
#include "camera/Thumbnail.h"

#include "core/Guard.h"
#include "printer/Parallel.h"

#include <picturecheck/picturecheck.h>

#include <tiffio.h>

#include <algorithm>
#include <memory>

namespace {

// The second limit bounds the sums too: a side of 32767 gives a step of 33, and 33 * 33 * 255 =
// 277695 fits easily in 32 bits.
constexpr std::uint32_t longestSide = 1000, longestSideOfScan = 32767;

template<class Value>
Value field(TIFF* tiff, std::uint32_t tag) {
    Value value{};
    TIFFGetFieldDefaulted(tiff, tag, &value);
    return value;
}

// As scanners write them: RGB that can be read row by row, from any row on.
bool isPlain(TIFF* tiff) {
    constexpr tmsize_t smallStrip = 1 << 22;
    return field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_RGB &&
           field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL) == 3 &&
           field<std::uint16_t>(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG &&
           field<std::uint16_t>(tiff, TIFFTAG_COMPRESSION) == COMPRESSION_NONE && !TIFFIsTiled(tiff) &&
           TIFFStripSize(tiff) <= smallStrip;
}

// Rounded like TIFFRGBAImage does it: a 257th.
constexpr std::uint32_t inEightBits(std::uint16_t sample) {
    // 128 is raised to 256, less 1 is 255, so 0; 129 gives 256, so 1; 65535 gives 65663 - 256 =
    // 65407, so 255.
    const std::uint32_t raised = sample + 128u;
    return (raised - (raised >> 8)) >> 8;
}
constexpr std::uint32_t inEightBits(std::uint8_t sample) {
    return sample;
}

// On all processors when there is much to do.
template<class Sample>
void reducePlain(const std::string& path, std::size_t width, Thumbnail& small) {
    const int step = small.reduction, shares = step > 3 ? 32 : 1;
    const double part = 1.0 / (step * step);
    inParallel(std::size_t(shares), [&](std::size_t share) {
        // A TIFF handle has a reading position and buffers of its own, so each share opens the
        // file again. The shares write to separate lines of small and need no lock.
        const picturecheck::Tiff tiff = picturecheck::openTiff(path, "rm");
        std::vector<Sample> row(3 * width);
        require(tiff && TIFFScanlineSize(tiff.get()) == tmsize_t(row.size() * sizeof(Sample)), YK_TARGET_DATA_INVALID);
        // One share ends where the next begins: of 900 lines the first takes 0 to 27, the last 871
        // to 899.
        const int end = small.height * int(share + 1) / shares;
        for (int line = small.height * int(share) / shares; line < end; ++line) {
            std::vector<std::uint32_t> sums(row.size());
            for (int y = line * step; y < (line + 1) * step; ++y) {
                require(TIFFReadScanline(tiff.get(), row.data(), std::uint32_t(y)) == 1, YK_TARGET_DATA_INVALID);
                for (std::size_t i = 0; i < sums.size(); ++i)
                    sums[i] += inEightBits(row[i]);
            }
            const std::uint32_t* from = sums.data();
            for (int x = 0; x < small.width; ++x) {
                std::array<std::uint32_t, 3> sum{};
                for (int i = 0; i < step; ++i, from += 3)
                    for (int channel = 0; channel < 3; ++channel)
                        sum[channel] += from[channel];
                small.pixels[std::size_t(line) * small.width + x] = {part * sum[0], part * sum[1], part * sum[2]};
            }
        }
    });
}

} // namespace

Thumbnail Thumbnail::read(const std::string& path) {
    const picturecheck::Tiff tiff = picturecheck::openTiff(path, "rm"); // not mapped: it is read in bands
    TIFFRGBAImage image;
    char reason[1024];
    require(tiff && TIFFRGBAImageBegin(&image, tiff.get(), true, reason), YK_TARGET_DATA_INVALID);
    // Declared after tiff and so destroyed before it: the image has to be ended while the file is
    // still open.
    const std::unique_ptr<TIFFRGBAImage, decltype(&TIFFRGBAImageEnd)> end(&image, TIFFRGBAImageEnd);
    const std::uint32_t side = std::max(image.width, image.height);
    require(side > 0 && side <= longestSideOfScan, YK_TARGET_DATA_INVALID);
    image.req_orientation = image.orientation; // rows as they are stored

    Thumbnail small;
    // Rounded up: a side of 1000 keeps step 1, 1001 needs 2, and 3508 needs 4, which leaves 877.
    const int step = small.reduction = int((side + longestSide - 1) / longestSide);
    small.width = int(image.width) / step;
    small.height = int(image.height) / step;
    // The bilinear lookup reads a right and a lower neighbour, so one pixel each way is too few.
    require(small.width > 1 && small.height > 1, YK_TARGET_DATA_INVALID);
    small.pixels.resize(std::size_t(small.width) * small.height);

    if (isPlain(tiff.get())) {
        (image.bitspersample == 16 ? reducePlain<std::uint16_t> : reducePlain<std::uint8_t>)(path, image.width, small);
        return small;
    }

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
    // Pixel centres lie at halves, so 1.0 is midway between pixels 0 and 1. The upper limit keeps
    // left + 1 inside: at width 1000, x ends at 998.999 and left at 998.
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
    // Each channel gets its own median, the 13th of 25 values, so the result may be a colour that
    // no single point has.
    for (auto& values : channels)
        std::ranges::nth_element(values, values.begin() + count / 2);
    return {channels[0][count / 2], channels[1][count / 2], channels[2][count / 2]};
}
