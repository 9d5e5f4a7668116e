/*
 * Builds small pictures with known pixels in memory and writes them as PNG or JPEG for the preview
 * tests. striped fills a Picture that the tests may still alter, for instance its height, space or
 * profile, before a writer takes its fields as they are.
 */
#pragma once

#include "refrax_profile/Fixtures.h"

#include "profile/Picture.h"

#include <png.h>
#include <turbojpeg.h>

// A picture of stripes, each as wide as its share of the whole.
struct Stripe {
    int width;
    std::array<std::uint8_t, 4> pixel;
};

// One row is built and repeated 40 times: stripes of 30 and 20 in RGB make 50 pixels, 150 bytes a
// row and 6000 in all. A pixel gives its first samples and the rest is ignored, so grey uses one
// value. The space can't have more than four.
inline Picture striped(int space, const std::vector<Stripe>& stripes, const std::string& profile = {}) {
    Picture picture;
    picture.height = 40;
    picture.space = space;
    picture.samples = fixedCoordinateCount(space);
    picture.profile = profile;
    std::vector<std::uint8_t> row;
    for (const Stripe& stripe : stripes) {
        picture.width += stripe.width;
        for (int i = 0; i < stripe.width; ++i)
            row.insert(row.end(), stripe.pixel.begin(), stripe.pixel.begin() + picture.samples);
    }
    for (int y = 0; y < picture.height; ++y)
        picture.pixels.insert(picture.pixels.end(), row.begin(), row.end());
    return picture;
}

// The format alone decides how the samples are read; picture.space isn't consulted, so a
// four-sample picture can be written as RGBA. It must fit the samples per pixel. A stride of 0
// means rows without padding.
inline void savePng(const Picture& picture, int format, const std::string& path) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    image.format = png_uint_32(format);
    ASSERT_TRUE(png_image_write_to_file(&image, path.c_str(), 0, picture.pixels.data(), 0, nullptr));
}

// Quality 100 without chroma subsampling keeps the stripes close to their values. CMYK samples are
// passed on unchanged, so a caller who wants them inverted does that first.
inline void saveJpeg(const Picture& picture, const std::string& path) {
    // A null buffer makes TurboJPEG allocate one, which is why it goes back through tjFree after
    // the file is written.
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    const int format = picture.space == YK_CMYK ? TJPF_CMYK : picture.space == YK_GRAY ? TJPF_GRAY : TJPF_RGB;
    const int subsampling = picture.space == YK_GRAY ? TJSAMP_GRAY : TJSAMP_444;
    const tjhandle encoder = tjInitCompress();
    ASSERT_EQ(tjCompress2(encoder, picture.pixels.data(), picture.width, 0, picture.height, format, &bytes, &size,
                          subsampling, 100, 0),
              0);
    replaceFile(path, {reinterpret_cast<const char*>(bytes), size});
    tjFree(bytes);
    tjDestroy(encoder);
}
