/*
 * Reads a picture file into plain 8-bit samples. The first bytes decide the way: JPEG and PNG are
 * checked, loaded whole and decoded from memory, and anything else is tried as TIFF. Both decoders
 * get their pixel memory from blank, which refuses unreasonable sizes before allocating. TIFF and
 * PNG pictures then lose the samples that don't belong to their colour space, and JPEG and PNG
 * pictures get their embedded profile last.
 */
#include "preview/PictureFile.h"

#include "core/Colour.h"
#include "core/Guard.h"
#include "system/Files.h"

#include <picturecheck/picturecheck.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <memory>

#include <png.h>
#include <turbojpeg.h>

namespace {

// The PNG mark is the longer one with 8 bytes, so its size decides how much readPicture reads to
// tell the formats apart.
constexpr std::string_view jpegStart = "\xFF\xD8", pngStart = "\x89PNG\r\n\x1A\n";

// What no screen or printer needs is a damaged file that claims all memory.
constexpr int longestSide = 1 << 16;
// The limit on the sides alone would let 2^32 pixels through. With this one, a picture 65536 wide
// may be 4096 high.
constexpr std::size_t mostPixels = std::size_t(1) << 28;

// The sizes are unsigned, so a negative one from a decoder turns into a huge one and is refused as
// well.
Picture blank(std::size_t width, std::size_t height, int space, int samples) {
    require(width > 0 && height > 0 && width <= longestSide && height <= longestSide && width * height <= mostPixels,
            unknownPictureFormat);
    Picture picture;
    picture.width = int(width);
    picture.height = int(height);
    picture.space = space;
    picture.samples = samples;
    picture.pixels.resize(picture.rowSize() * height);
    return picture;
}

// --- JPEG

Picture decodedJpeg(std::string_view file) {
    // The pointer frees the decoder on every way out, also when a requirement below fails.
    const std::unique_ptr<void, decltype(&tjDestroy)> decoder(tjInitDecompress(), tjDestroy);
    require(bool(decoder), YK_FAILURE);
    const auto* bytes = reinterpret_cast<const unsigned char*>(file.data());
    int width = 0, height = 0, subsampling = 0, encoding = 0;
    require(tjDecompressHeader3(decoder.get(), bytes, file.size(), &width, &height, &subsampling, &encoding) == 0,
            unknownPictureFormat);
    const bool hasInks = encoding == TJCS_CMYK || encoding == TJCS_YCCK, isGrey = encoding == TJCS_GRAY;
    // The library turns YCCK into CMYK by itself, but it makes no RGB of inks, so these keep their
    // four samples.
    const int format = hasInks ? TJPF_CMYK : isGrey ? TJPF_GRAY : TJPF_RGB;
    Picture picture = blank(width, height, hasInks ? YK_CMYK : isGrey ? YK_GRAY : YK_RGB, tjPixelSize[format]);
    // A picture that ends too early is shown as far as it goes.
    const bool complete =
        tjDecompress2(decoder.get(), bytes, file.size(), picture.pixels.data(), width, 0, height, format, 0) == 0;
    // The call also reports failure for mere warnings. Then the rows decoded so far are kept;
    // other errors reject the file.
    require(complete || tjGetErrorCode(decoder.get()) == TJERR_WARNING, fileReadError);
    if (hasInks) // they are stored as light
        for (std::uint8_t& sample : picture.pixels)
            sample = std::uint8_t(255 - sample);
    return picture;
}

// --- PNG

struct PngReader {
    // Without a png struct libpng makes no info struct either, so checking info covers both. The
    // members are set up in the order of their declaration, and info needs png.
    explicit PngReader(std::string_view file)
        : rest(file)
        , png(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, fail, ignore))
        , info(png_create_info_struct(png)) {
        require(info, YK_FAILURE);
        png_set_read_fn(png, this, read);
    }
    ~PngReader() { png_destroy_read_struct(&png, &info, nullptr); }
    // libpng holds the address of this object for reading, so it must not be copied.
    PngReader(const PngReader&) = delete;
    PngReader& operator=(const PngReader&) = delete;

    std::string_view rest;
    png_structp png;
    png_infop info;

private:
    static void read(png_structp png, png_bytep bytes, std::size_t size) {
        std::string_view& rest = static_cast<PngReader*>(png_get_io_ptr(png))->rest;
        // png_error doesn't return, so the copy below never runs past the end of the file.
        if (size > rest.size())
            png_error(png, "end of file");
        std::memcpy(bytes, rest.data(), size);
        rest.remove_prefix(size);
    }
    // The jump leads to the latest setjmp, whose function must still be running. So libpng calls
    // that can fail belong inside decode or readRows.
    [[noreturn]] static void fail(png_structp png, png_const_charp) { png_longjmp(png, 1); }
    static void ignore(png_structp, png_const_charp) {}
};

// libpng leaves through a jump when it fails: nothing in here may need a destructor.
bool decode(png_structp png, png_infop info) {
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_user_limits(png, longestSide, longestSide);
    png_read_info(png, info);
    png_set_expand(png); // palettes, few bits and the transparent colour
    png_set_scale_16(png);
    png_set_interlace_handling(png);
    // From here on the info describes the rows after the conversions above, and decodedPng relies
    // on that for channels and row size.
    png_read_update_info(png, info);
    return true;
}

bool readRows(png_structp png, png_bytepp rows) {
    // The jump target set in decode ended with that function, so this one needs its own.
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_read_image(png, rows);
    return true;
}

Picture decodedPng(std::string_view file) {
    const PngReader reader(file);
    require(decode(reader.png, reader.info), unknownPictureFormat);
    // One or two channels are grey, three or four RGB; the even counts include opacity.
    const int samples = png_get_channels(reader.png, reader.info);
    Picture picture = blank(png_get_image_width(reader.png, reader.info), png_get_image_height(reader.png, reader.info),
                            samples <= 2 ? YK_GRAY : YK_RGB, samples);
    // libpng writes this many bytes through each row pointer, so a row of another size would spill
    // over or leave gaps.
    require(png_get_rowbytes(reader.png, reader.info) == picture.rowSize(), unknownPictureFormat);
    // The list is made out here because it has a destructor, which a jump out of readRows would
    // skip.
    std::vector<png_bytep> rows;
    for (int row = 0; row < picture.height; ++row)
        rows.push_back(&picture.pixels[row * picture.rowSize()]);
    require(readRows(reader.png, rows.data()), fileReadError);
    return picture;
}

// --- Samples beside the colour

// The one that follows the colour may say how much of it there is; the rest is white. Others, such as masks, aren't
// printed.
Picture withoutExtraSamples(Picture picture, bool hasOpacity) {
    const int samples = fixedCoordinateCount(picture.space);
    if (samples == picture.samples)
        return picture;
    Picture plain = blank(picture.width, picture.height, picture.space, samples);
    for (std::size_t pixel = 0; pixel < picture.pixelCount(); ++pixel) {
        const std::uint8_t* from = &picture.pixels[pixel * picture.samples];
        // Opacity mixes the sample with white, and 127 is added to round to the nearest. A sample
        // of 100 with opacity 51 becomes (5100 + 52020 + 127) / 255 = 224.
        const int opacity = hasOpacity ? from[samples] : 255;
        std::transform(from, from + samples, &plain.pixels[pixel * samples], [&](int sample) {
            return std::uint8_t((opacity * sample + (255 - opacity) * 255 + 127) / 255);
        });
    }
    plain.profile = std::move(picture.profile);
    return plain;
}

} // namespace

Picture readPicture(const std::string& path) {
    std::string beginning(pngStart.size(), '\0');
    // Cut to the bytes really read, so a shorter file can't match the PNG mark.
    beginning.resize(std::fread(beginning.data(), 1, beginning.size(), OpenFile(path).get()));
    const bool isJpeg = beginning.starts_with(jpegStart);
    if (!isJpeg && beginning != pngStart)
        return withoutExtraSamples(Picture::readTiff(path), false);
    // The check comes before the file is loaded and decoded, and a file that fails it goes no
    // further.
    require(picturecheck::isSound(path), unknownPictureFormat);
    const std::string file = readFile(path);
    Picture picture = isJpeg ? decodedJpeg(file) : withoutExtraSamples(decodedPng(file), true);
    // The decoders leave the profile empty, so it is taken from the file here.
    picture.profile = embeddedProfile(path);
    return picture;
}
