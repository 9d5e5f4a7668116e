/*
 * Reads TIFF pictures of 8 bits per sample into memory, writes them back, and gets ICC profiles
 * out of TIFF, JPEG and PNG files or puts one into a TIFF. Whatever the layout of the file, the
 * pixels in memory are rows without gaps, with the samples of a pixel side by side. JPEG and PNG
 * files are only searched for their profile, and their pixels are not decoded here. Both writers
 * work on the path of a FileReplacement and commit it as the last step, after libtiff has closed
 * the file.
 */
#include "profile/Picture.h"

#include "core/Colour.h"
#include "core/Guard.h"
#include "profile/TagFile.h"
#include "system/Files.h"

#include <picturecheck/picturecheck.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <memory>

#include <tiffio.h>
#include <zlib.h>

namespace {

constexpr std::size_t largestPicture = std::size_t(1) << 31;

// --- TIFF

using picturecheck::Tiff;

Tiff openTiff(const std::string& path, const char* mode) {
    Tiff tiff = picturecheck::openTiff(path, mode);
    require(bool(tiff), *mode == 'w' ? fileWriteError : unknownPictureFormat);
    return tiff;
}

// libtiff writes through an untyped pointer, so Value must be the type that it uses for the tag:
// 16 bits for the samples per pixel, 32 for the width. The value stays 0 when the tag has neither
// a value nor a default.
template<class Value>
Value field(const Tiff& tiff, std::uint32_t tag) {
    Value value{};
    TIFFGetFieldDefaulted(tiff.get(), tag, &value);
    return value;
}

std::string profileOf(const Tiff& tiff) {
    std::uint32_t size = 0;
    void* profile = nullptr;
    if (!TIFFGetField(tiff.get(), TIFFTAG_ICCPROFILE, &size, &profile))
        return {};
    // Copied, since the bytes belong to libtiff and go when the file is closed.
    return {static_cast<const char*>(profile), size};
}

int spaceOf(const Tiff& tiff) {
    switch (field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC)) {
    case PHOTOMETRIC_MINISBLACK:
        return YK_GRAY;
    case PHOTOMETRIC_RGB:
        return YK_RGB;
    case PHOTOMETRIC_SEPARATED:
        return YK_CMYK;
    case PHOTOMETRIC_YCBCR:
        if (field<std::uint16_t>(tiff, TIFFTAG_COMPRESSION) == COMPRESSION_JPEG) {
            // Makes libtiff turn the pixels into RGB while it unpacks them. This changes the block
            // sizes too, so spaceOf has to run before readPixels asks for them.
            TIFFSetField(tiff.get(), TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
            return YK_RGB;
        }
    }
    fail(unknownPictureFormat);
}

// A strip or a tile, whichever the file has, that begins at a pixel.
void readBlock(const Tiff& tiff, std::size_t left, std::size_t top, std::size_t plane,
               std::vector<std::uint8_t>& block) {
    const auto column = std::uint32_t(left), row = std::uint32_t(top);
    const auto sample = std::uint16_t(plane);
    const auto size = tmsize_t(block.size());
    const tmsize_t read =
        TIFFIsTiled(tiff.get())
            ? TIFFReadEncodedTile(tiff.get(), TIFFComputeTile(tiff.get(), column, row, 0, sample), block.data(), size)
            : TIFFReadEncodedStrip(tiff.get(), TIFFComputeStrip(tiff.get(), row, sample), block.data(), size);
    // The last strip may hold fewer rows than the block, so only a negative count is a failure.
    require(read >= 0, fileReadError);
}

// The file keeps its pixels in blocks, and each sample in its place or in a plane of its own.
void readPixels(const Tiff& tiff, Picture& picture) {
    const bool tiled = TIFFIsTiled(tiff.get());
    const bool planar = field<std::uint16_t>(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE;
    const std::size_t width = picture.width, height = picture.height, samples = picture.samples;
    const std::size_t blockWidth = tiled ? field<std::uint32_t>(tiff, TIFFTAG_TILEWIDTH) : width;
    const std::size_t rowsPerBlock = field<std::uint32_t>(tiff, tiled ? TIFFTAG_TILELENGTH : TIFFTAG_ROWSPERSTRIP);
    // Without a strip height in the file the default is a huge number, hence the limit to the
    // picture. Tiles keep their full size even where they reach over the edge.
    const std::size_t blockHeight = tiled ? rowsPerBlock : std::min(rowsPerBlock, height);
    const std::size_t planes = planar ? samples : 1, together = planar ? 1 : samples;
    require(blockWidth && blockHeight && blockWidth < largestPicture && blockHeight < largestPicture &&
                blockWidth * blockHeight * together < largestPicture,
            unknownPictureFormat);
    std::vector<std::uint8_t> block(blockWidth * blockHeight * together);
    require(std::size_t(tiled ? TIFFTileSize(tiff.get()) : TIFFStripSize(tiff.get())) == block.size(),
            unknownPictureFormat);

    for (std::size_t plane = 0; plane < planes; ++plane)
        for (std::size_t top = 0; top < height; top += blockHeight)
            for (std::size_t left = 0; left < width; left += blockWidth) {
                readBlock(tiff, left, top, plane, block);
                // Blocks at the right and lower edges may reach beyond the picture: with a width
                // of 100 and tiles of 64, the second tile gives 36 columns.
                const std::size_t rows = std::min(blockHeight, height - top);
                const std::size_t columns = std::min(blockWidth, width - left);
                for (std::size_t row = 0; row < rows; ++row) {
                    const std::uint8_t* from = &block[row * blockWidth * together];
                    // In a planar file, plane 1 of row 2 and column 64, with a width of 100 and 3
                    // samples, begins at (2 * 100 + 64) * 3 + 1 = 793. Steps of 3 then leave room
                    // for the other planes.
                    std::uint8_t* to = &picture.pixels[((top + row) * width + left) * samples + plane];
                    for (std::size_t column = 0; column < columns; ++column, from += together, to += samples)
                        std::copy_n(from, together, to);
                }
            }
}

// --- Profiles in JPEG and PNG files

// In pieces of at most 64 KB, each with its number and their count.
std::string profileOfJpeg(std::string_view file) {
    // The length is given because the zero at the end belongs to the mark.
    constexpr std::string_view mark("ICC_PROFILE\0", 12);
    constexpr int application2 = 0xFFE2, scan = 0xFFDA;
    std::map<int, std::string_view> pieces;
    std::size_t wanted = 0;
    for (std::size_t position = 2; position + 4 <= file.size();) {
        const std::uint32_t marker = numberAt(file, position, 2), length = numberAt(file, position + 2, 2);
        if (marker < 0xFF00 || marker == scan)
            break;
        // The length counts its own two bytes but not the marker: 5000 means 4998 bytes of
        // content, and the next segment starts 5002 further on.
        const std::string_view segment = file.substr(position + 4, length - 2);
        if (marker == application2 && segment.starts_with(mark) && segment.size() > mark.size() + 2) {
            wanted = numberAt(segment, mark.size() + 1, 1);
            // The map puts the pieces in the order of their numbers, wherever they stand in the
            // file.
            pieces[int(numberAt(segment, mark.size(), 1))] = segment.substr(mark.size() + 2);
        }
        position += 2 + std::max<std::size_t>(length, 2);
    }
    // A lost piece fails here. A file without a profile has 0 pieces of 0 and gives an empty text.
    require(pieces.size() == wanted, fileReadError);
    std::string profile;
    for (const auto& [number, piece] : pieces)
        profile += piece;
    return profile;
}

std::string inflated(std::string_view packed) {
    std::string content;
    z_stream stream{};
    require(inflateInit(&stream) == Z_OK, YK_FAILURE);
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = uInt(packed.size());
    int state = Z_OK;
    while (state == Z_OK) {
        constexpr std::size_t step = 1 << 16;
        // Asked before each step, so that a small packed profile can't grow without end.
        require(content.size() < largestFile, fileReadError);
        content.resize(content.size() + step);
        stream.next_out = reinterpret_cast<Bytef*>(content.data() + content.size() - step);
        stream.avail_out = step;
        state = inflate(&stream, Z_NO_FLUSH);
    }
    require(state == Z_STREAM_END, fileReadError);
    // The last step is seldom full: 70000 bytes have taken two steps, 131072 bytes, and are cut
    // back here.
    content.resize(stream.total_out);
    return content;
}

std::string profileOfPng(std::string_view file) {
    constexpr std::size_t signatureSize = 8, frameSize = 12; // length and name before a chunk, its checksum after it
    for (std::size_t position = signatureSize; position + frameSize <= file.size();) {
        const std::size_t length = numberAt(file, position);
        const std::string_view name = file.substr(position + 4, 4), chunk = file.substr(position + 8, length);
        if (name == "iCCP") { // a name, a zero and the method of packing come first
            // Without a zero, find gives npos, and npos + 2 wraps round to 1, which the next line
            // refuses. A zero at 3 gives 5, where the packed bytes begin.
            const std::size_t packed = chunk.find('\0') + 2;
            require(packed >= 2 && packed <= chunk.size(), fileReadError);
            return inflated(chunk.substr(packed));
        }
        if (name == "IDAT")
            break;
        position += frameSize + length;
    }
    return {};
}

} // namespace

Picture Picture::readTiff(const std::string& path) {
    const OpenFile regular(path); // libtiff would wait for a pipe
    const Tiff tiff = openTiff(path, "r");
    Picture picture;
    picture.space = spaceOf(tiff);
    require(field<std::uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE) == 8, YK_NOT_SUPPORTED);
    const std::size_t width = field<std::uint32_t>(tiff, TIFFTAG_IMAGEWIDTH);
    const std::size_t height = field<std::uint32_t>(tiff, TIFFTAG_IMAGELENGTH);
    picture.samples = field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL);
    // The order matters: samples is known to be above 0 before it divides, and both sides are
    // below 2³¹ before they are multiplied, so the product fits. With 4 samples, fewer than
    // 536870912 pixels are allowed, and both sides fit an int.
    require(width && height && picture.samples >= fixedCoordinateCount(picture.space) && width < largestPicture &&
                height < largestPicture && width * height < largestPicture / picture.samples,
            unknownPictureFormat);
    picture.width = int(width);
    picture.height = int(height);
    picture.profile = profileOf(tiff);
    picture.pixels.resize(picture.rowSize() * height);
    readPixels(tiff, picture);
    return picture;
}

void Picture::saveTiff(const std::string& path) const {
    FileReplacement replacement(path);
    Tiff tiff = openTiff(replacement.path(), "w");
    // The order of the calls below counts: libtiff works out the default strip height from the
    // width, samples and depth set before it.
    const auto set = [&](std::uint32_t tag, auto... value) { TIFFSetField(tiff.get(), tag, value...); };
    set(TIFFTAG_IMAGEWIDTH, width);
    set(TIFFTAG_IMAGELENGTH, height);
    set(TIFFTAG_BITSPERSAMPLE, 8);
    set(TIFFTAG_SAMPLESPERPIXEL, samples);
    set(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    set(TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    set(TIFFTAG_PHOTOMETRIC, space == YK_GRAY  ? PHOTOMETRIC_MINISBLACK
                             : space == YK_RGB ? PHOTOMETRIC_RGB
                                               : PHOTOMETRIC_SEPARATED);
    if (samples > 4) {
        set(TIFFTAG_INKSET, INKSET_MULTIINK);
        set(TIFFTAG_NUMBEROFINKS, samples);
    }
    if (dotsPerInch > 0) {
        set(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
        set(TIFFTAG_XRESOLUTION, dotsPerInch);
        set(TIFFTAG_YRESOLUTION, dotsPerInch);
    }
    if (!profile.empty())
        set(TIFFTAG_ICCPROFILE, std::uint32_t(profile.size()), profile.data());
    set(TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff.get(), 0));
    std::vector<std::uint8_t> line(rowSize()); // libtiff may change what it writes
    for (int row = 0; row < height; ++row) {
        std::copy_n(pixels.begin() + row * rowSize(), rowSize(), line.begin());
        require(TIFFWriteScanline(tiff.get(), line.data(), row) >= 0, fileWriteError);
    }
    // Flushed by hand because closing a TIFF reports no errors. The check needs the descriptor, so
    // it comes before the reset.
    require(TIFFFlush(tiff.get()) && isStored(TIFFFileno(tiff.get())), fileWriteError);
    tiff.reset();
    replacement.commit();
}

std::string embeddedProfile(const std::string& path) {
    std::string beginning(8, '\0');
    // A shorter file leaves a shorter text, which matches no PNG and is tried as a TIFF unless it
    // begins like a JPEG.
    beginning.resize(std::fread(beginning.data(), 1, beginning.size(), OpenFile(path).get()));
    const bool isJpeg = beginning.starts_with("\xFF\xD8");
    if (!isJpeg && beginning != "\x89PNG\r\n\x1A\n")
        return profileOf(openTiff(path, "r"));
    require(picturecheck::isSound(path), unknownPictureFormat);
    return isJpeg ? profileOfJpeg(readFile(path)) : profileOfPng(readFile(path));
}

void embedProfile(const std::string& image, std::string_view profile, const std::string& output) {
    FileReplacement replacement(output);
    std::error_code error;
    require(std::filesystem::copy_file(image, replacement.path(), error), fileOpenError);
    Tiff tiff = openTiff(replacement.path(), "r+");
    // Only the directory is written anew; the pixels stay as they were copied, still packed.
    // Rewriting replaces the directory, where writing another would add a second picture to the
    // file.
    require(TIFFSetField(tiff.get(), TIFFTAG_ICCPROFILE, std::uint32_t(profile.size()), profile.data()) &&
                TIFFRewriteDirectory(tiff.get()) && isStored(TIFFFileno(tiff.get())),
            fileWriteError);
    tiff.reset();
    replacement.commit();
}
