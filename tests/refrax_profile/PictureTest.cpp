/*
 * Tests how pictures are read and written together with their embedded ICC profiles, and how the
 * YK functions convert, extract and embed. The helpers write TIFF files through libtiff and put
 * together just enough of a JPEG or PNG by hand to carry a profile, so the reader is tested
 * against files that Picture did not write itself. One small synthetic picture serves most tests.
 * Failures are told apart by status, and several tests replace the file under the same path
 * between calls.
 */
#include "profile/Picture.h"
#include "Fixtures.h"
#include "IccCheck.h"

#include <refrax/refrax.h>

#include <tiffio.h>
#include <zlib.h>

namespace {

Picture somePicture(int space, const std::string& profile) {
    Picture picture;
    // 37 by 23 is no multiple of the tile size 16 or of the 5 rows in a strip, so the last tiles
    // and the last strip are only partly filled.
    picture.width = 37;
    picture.height = 23;
    picture.space = space;
    picture.samples = fixedCoordinateCount(space);
    picture.profile = profile;
    // The product wraps at 256: sample 37 gives 259 and is stored as 3. As 7 is odd, all 256
    // values appear before the row repeats, and neighbouring samples differ, which shows up
    // swapped channels or rows.
    for (std::size_t i = 0; i < picture.pixelCount() * picture.samples; ++i)
        picture.pixels.push_back(std::uint8_t(i * 7));
    return picture;
}

// The same picture as other programs may keep it.
struct Layout {
    bool tiled, planar;
};

void saveLayout(const std::string& path, const Picture& picture, Layout layout, int bits = 8) {
    constexpr int tile = 16;
    TIFF* tiff = TIFFOpen(path.c_str(), "w");
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, picture.width);
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, picture.height);
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, bits);
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, picture.samples);
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, layout.planar ? PLANARCONFIG_SEPARATE : PLANARCONFIG_CONTIG);
    // libtiff reads the count from variable arguments as 32 bits, so size_t has to be converted
    // explicitly.
    TIFFSetField(tiff, TIFFTAG_ICCPROFILE, std::uint32_t(picture.profile.size()), picture.profile.data());
    if (layout.tiled) {
        TIFFSetField(tiff, TIFFTAG_TILEWIDTH, tile);
        TIFFSetField(tiff, TIFFTAG_TILELENGTH, tile);
    } else {
        TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, 5);
    }
    // A block is what one write call takes: a tile of 16 by 16, or a single row of the picture.
    const int width = layout.tiled ? tile : picture.width, height = layout.tiled ? tile : 1;
    // Either all samples of a pixel lie together in one plane, or there is a plane for each sample
    // with one value per pixel. So plane or sample stays 0 in the index below.
    const int planes = layout.planar ? picture.samples : 1, together = layout.planar ? 1 : picture.samples;
    for (int plane = 0; plane < planes; ++plane)
        for (int top = 0; top < picture.height; top += height)
            for (int left = 0; left < picture.width; left += width) {
                // Starts as zeros, which remain as padding in tiles that reach over the edge: the
                // tile at column 32 has 5 columns of picture and 11 of padding. With 16 bits the
                // block doubles and only its first half is filled, which is enough for a test that
                // looks at the status alone.
                std::vector<std::uint8_t> block(std::size_t(width * height * together * bits / 8));
                for (int y = top; y < std::min(top + height, picture.height); ++y)
                    for (int x = left; x < std::min(left + width, picture.width); ++x)
                        for (int sample = 0; sample < together; ++sample)
                            block[((y - top) * width + x - left) * together + sample] =
                                picture.pixels[(y * picture.width + x) * picture.samples + plane + sample];
                if (layout.tiled)
                    TIFFWriteTile(tiff, block.data(), left, top, 0, plane);
                else
                    TIFFWriteScanline(tiff, block.data(), top, plane);
            }
    TIFFClose(tiff);
}

std::string jpegWith(const std::string& profile) {
    // Small pieces spread the profile over several segments, so the reader has to join them.
    constexpr std::size_t pieceSize = 200;
    // Rounded up: 450 bytes give 3 pieces, the last of 50 bytes. Number and count are written as
    // single bytes, so this holds for at most 255 pieces, or 51000 bytes.
    const std::size_t count = (profile.size() + pieceSize - 1) / pieceSize;
    std::string file = "\xFF\xD8";
    for (std::size_t piece = count; piece > 0; --piece) { // out of order, as the format allows
        const std::string content = profile.substr((piece - 1) * pieceSize, pieceSize);
        file += "\xFF\xE2";
        // The length counts its own 2 bytes and the 14 before the content: the name with its
        // closing zero takes 12, the number of the piece and the count 1 each.
        putNumber(file, 2 + 14 + content.size(), 2);
        file.append("ICC_PROFILE\0", 12);
        putNumber(file, piece, 1);
        putNumber(file, count, 1);
        file += content;
    }
    return file + "\xFF\xDA\x00\x02";
}

std::string pngWith(const std::string& profile) {
    uLongf size = compressBound(profile.size());
    std::string packed(size, '\0');
    // compress replaces size, at first the upper limit, by the real length; the rest of the buffer
    // is cut off below.
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(profile.data()),
             profile.size());
    // The explicit length keeps both zeros: one ends the name, the other is the compression
    // method.
    const std::string content = std::string("name\0\0", 6) + packed.substr(0, size);
    std::string file = "\x89PNG\r\n\x1A\n";
    for (const auto& [name, chunk] :
         {std::pair<std::string, std::string>("IHDR", std::string(13, '\1')), {"iCCP", content}}) {
        // Counts only the data, not the name of the chunk or the four bytes after it.
        putNumber(file, chunk.size(), 4);
        // The last four bytes are no computed checksum, and extraction is still expected to
        // succeed.
        file += name + chunk + "crc!";
    }
    return file;
}

} // namespace

TEST(Pictures, AreReadFromEveryLayout) {
    const TemporaryFolder folder;
    const Picture picture = somePicture(YK_RGB, displayProfile(4, ToneCurve::srgb()));
    for (const Layout layout : {Layout{false, false}, {false, true}, {true, false}, {true, true}}) {
        saveLayout(folder / "picture.tif", picture, layout);
        const Picture read = Picture::readTiff(folder / "picture.tif");
        EXPECT_EQ(read.pixels, picture.pixels) << layout.tiled << layout.planar;
        EXPECT_EQ(read.profile, picture.profile);
    }
}

TEST(Pictures, GetNoMemoryForWhatTheirFilesCannotHold) {
    const TemporaryFolder folder;
    const std::string path = folder / "claim.tif";
    // The file claims 46000 by 46000 pixels, over two thousand million bytes, but holds four.
    // Without packing the sizes can be compared directly; with LZW the reader has to know that
    // four bytes cannot unpack to so much.
    for (const int packing : {COMPRESSION_NONE, COMPRESSION_LZW}) {
        TIFF* tiff = TIFFOpen(path.c_str(), "w");
        for (const auto& [tag, value] : {std::pair(TIFFTAG_IMAGEWIDTH, 46000),
                                         {TIFFTAG_IMAGELENGTH, 46000},
                                         {TIFFTAG_BITSPERSAMPLE, 8},
                                         {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK},
                                         {TIFFTAG_COMPRESSION, packing}})
            TIFFSetField(tiff, tag, value);
        char little[4]{};
        // Written raw, so the four bytes go into the file as they are and skip the encoder.
        TIFFWriteRawStrip(tiff, 0, little, sizeof little);
        TIFFClose(tiff);
        // Whoever has begun to read the pixels fails with another status.
        EXPECT_EQ(guardedStatus([&] { Picture::readTiff(path); }), unknownPictureFormat);
    }
}

TEST(Pictures, ChangeTheirProfile) {
    const TemporaryFolder folder;
    const std::string srgb = displayProfile(4, ToneCurve::srgb()), dark = displayProfile(4, ToneCurve::gamma(1));
    const auto target = text(folder.save("target.icc", dark).c_str());
    const auto source = text((folder / "source.tif").c_str()), output = text((folder / "output.tif").c_str());
    // Reads whatever lies at the source path at the moment of the call; the cases below only
    // exchange that file.
    const auto transformed = [&] {
        return statusOf([&](RFStatus* s) { YKImageTransform(source.get(), target.get(), output.get(), s); });
    };

    const Picture picture = somePicture(YK_RGB, srgb);
    picture.saveTiff(source->utf8);
    ASSERT_EQ(transformed(), YK_OK);
    const Picture result = Picture::readTiff(output->utf8);
    EXPECT_EQ(result.profile, dark);
    // The target has a gamma of 1, so its values are linear light: 128 becomes about 55. The
    // tolerance allows one step of rounding.
    for (std::size_t i = 0; i < picture.pixels.size(); ++i)
        EXPECT_NEAR(result.pixels[i], 255 * srgbDecoded(picture.pixels[i] / 255.0), 1.01);

    somePicture(YK_CMYK, tableProfile(YK_CMYK)).saveTiff(source->utf8);
    EXPECT_EQ(transformed(), YK_OK);
    // Four samples go in and three come out, as the target profile decides the layout of the
    // output.
    EXPECT_EQ(Picture::readTiff(output->utf8).samples, 3);

    // Four samples with an RGB profile: the picture is readable, but its profile does not describe
    // it.
    somePicture(YK_CMYK, srgb).saveTiff(source->utf8);
    EXPECT_EQ(transformed(), spaceMismatch);
    somePicture(YK_RGB, "").saveTiff(source->utf8);
    EXPECT_EQ(transformed(), YK_IMAGE_WITHOUT_PROFILE);
    saveLayout(source->utf8, picture, {false, false}, 16);
    EXPECT_EQ(transformed(), YK_NOT_SUPPORTED);
    replaceFile(source->utf8, "no picture");
    EXPECT_EQ(transformed(), unknownPictureFormat);
}

TEST(Pictures, GiveAndTakeProfiles) {
    const TemporaryFolder folder;
    const std::string profile = displayProfile(4, ToneCurve::srgb());
    const auto extracted = text((folder / "extracted.icc").c_str()),
               embedded = text(folder.save("new.icc", profile).c_str());
    const auto extract = [&](const std::string& image) {
        const auto path = text(image.c_str());
        return statusOf([&](RFStatus* s) { YKPixelMapExtractProfileFromImage(path.get(), extracted.get(), s); });
    };
    for (const std::string& image : {jpegWith(profile), pngWith(profile)}) {
        EXPECT_EQ(extract(folder.save("picture", image)), YK_OK);
        EXPECT_EQ(readFile(extracted->utf8), profile);
        // Cuts within the head, at a third and at half of the file. An incomplete profile has to
        // end in a failure and not in a shorter result.
        for (const std::size_t size : {std::size_t(9), image.size() / 3, image.size() / 2})
            EXPECT_GT(extract(folder.save("cut", image.substr(0, size))), YK_OK);
    }

    const auto image = text((folder / "image.tif").c_str());
    const Picture picture = somePicture(YK_RGB, "");
    picture.saveTiff(image->utf8);
    EXPECT_EQ(extract(image->utf8), YK_IMAGE_WITHOUT_PROFILE);
    const auto embed = [&](_YKUniString* from) {
        // Source and output are the same file, so the picture has to be read completely before it
        // is replaced.
        return statusOf([&](RFStatus* s) { YKImageEmbedProfile(image.get(), from, image.get(), s); });
    };
    // The refused attempt also has to leave the image intact, because the next call embeds into
    // the same file.
    EXPECT_GT(embed(image.get()), YK_OK); // a picture is no profile
    EXPECT_EQ(embed(embedded.get()), YK_OK);
    const Picture after = Picture::readTiff(image->utf8);
    EXPECT_EQ(after.profile, profile);
    EXPECT_EQ(after.pixels, picture.pixels);
}
