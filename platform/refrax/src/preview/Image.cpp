// Pictures as callers hold them.

#include "preview/Image.h"

#include "core/Colour.h"
#include "core/Guard.h"
#include "core/Text.h"
#include "preview/PictureFile.h"

#include <refrax/preview.h>

#include <algorithm>
#include <cmath>

namespace {

// How much of each old pixel goes into a new one, along one direction.
struct Share {
    // The weights belong to this old pixel and those that follow it. They add up to 1, apart from
    // rounding.
    int first;
    std::vector<float> weights;
};

// From 5 pixels to 2 the step is 2.5: the first new pixel takes 0.4, 0.4 and 0.2 of pixels 0 to 2,
// the second 0.2, 0.4 and 0.4 of pixels 2 to 4. When enlarging, a new pixel may lie within a
// single old one and takes it whole.
std::vector<Share> sharesAlong(int oldSize, int newSize) {
    std::vector<Share> shares;
    for (int i = 0; i < newSize; ++i) {
        // The end is held at the old size, so that rounding can't lead to a pixel past the last.
        const double step = double(oldSize) / newSize, begin = i * step, end = std::min(begin + step, double(oldSize));
        Share share{int(begin), {}};
        for (int old = share.first; old < end; ++old)
            share.weights.push_back(float((std::min(end, old + 1.0) - std::max(begin, double(old))) / step));
        shares.push_back(std::move(share));
    }
    return shares;
}

} // namespace

Picture resized(const Picture& picture, int width, int height) {
    require(width > 0 && height > 0);
    // The copy brings along the space, the samples and the profile. Its width must be set before
    // rowSize is asked for the new size.
    Picture result = picture;
    result.width = width;
    result.height = height;
    result.pixels.resize(result.rowSize() * height);
    const std::vector<Share> columns = sharesAlong(picture.width, width), rows = sharesAlong(picture.height, height);
    const std::size_t samples = picture.samples;
    // One row of the old width, gathered from the old rows that a new row covers. It stays in
    // floats, so that rounding to a byte happens once, at the very end.
    std::vector<float> sums(picture.rowSize());
    for (int y = 0; y < height; ++y) {
        std::ranges::fill(sums, 0);
        for (std::size_t row = 0; row < rows[y].weights.size(); ++row) {
            const std::uint8_t* from = &picture.pixels[(rows[y].first + row) * picture.rowSize()];
            for (std::size_t i = 0; i < sums.size(); ++i)
                sums[i] += rows[y].weights[row] * from[i];
        }
        std::uint8_t* to = &result.pixels[y * result.rowSize()];
        for (const Share& share : columns)
            for (std::size_t sample = 0; sample < samples; ++sample) {
                float value = 0;
                for (std::size_t column = 0; column < share.weights.size(); ++column)
                    value += share.weights[column] * sums[(share.first + column) * samples + sample];
                *to++ = std::uint8_t(std::lround(value));
            }
    }
    return result;
}

_YKRefraxImage* YKRefraxImageCreateFromFile(_YKUniString* path, int, RFStatus* status) {
    return guarded<_YKRefraxImage*>(status, nullptr, [&] {
        require(path);
        return new _YKRefraxImage(readPicture(path->utf8));
    });
}

// All samples start at 0. The caller owns the handle and gives it back with YKRefraxImageClear.
_YKRefraxImage* YKRefraxImageCreateAndSetup(int width, int height, int samplesPerPixel, int colorSpace, int,
                                            RFStatus* status) {
    return guarded<_YKRefraxImage*>(status, nullptr, [&] {
        constexpr int mostSamples = 8, longestSide = 1 << 16;
        require(width > 0 && width <= longestSide && height > 0 && height <= longestSide && samplesPerPixel > 0 &&
                samplesPerPixel <= mostSamples);
        Picture picture;
        picture.width = width;
        picture.height = height;
        picture.samples = samplesPerPixel;
        picture.space = colorSpace;
        picture.pixels.resize(picture.rowSize() * height);
        return new _YKRefraxImage(std::move(picture));
    });
}

// Releases the handle; it doesn't blank the pixels.
void YKRefraxImageClear(_YKRefraxImage* image) {
    releaseHandle(image);
}

int YKRefraxImageGetWidth(_YKRefraxImage* image) {
    return image ? image->picture.width : 0;
}

int YKRefraxImageGetHeight(_YKRefraxImage* image) {
    return image ? image->picture.height : 0;
}

int YKRefraxImageGetSamplesPerPixel(_YKRefraxImage* image) {
    return image ? image->picture.samples : 0;
}

int YKRefraxImageGetColorSpace(_YKRefraxImage* image) {
    return image ? image->picture.space : int(YK_UNDEFINED);
}

int YKRefraxImageGetICCProfileSize(_YKRefraxImage* image) {
    return image ? int(image->picture.profile.size()) : 0;
}

// Height comes before width here, unlike in YKRefraxImageCreateAndSetup. Sizes below 1 become 1,
// which resized demands. The new picture is finished before it replaces the old one, so a failure
// leaves the image as it was.
void YKRefraxImageResize(_YKRefraxImage* image, int, int height, int width) {
    guarded(nullptr, [&] {
        require(image);
        image->picture = resized(image->picture, std::max(width, 1), std::max(height, 1));
    });
}

// The pointer leads into the image's own memory. It must not be used after the image is resized,
// given a new picture or cleared. A row outside the picture gives null.
unsigned char* YKRefraxImageGetRowPointer(_YKRefraxImage* image, int row) {
    return image && row >= 0 && row < image->picture.height ? &image->picture.pixels[row * image->picture.rowSize()]
                                                            : nullptr;
}
