/*
 * Builds small PNG, JPEG and TIFF files byte by byte and checks which of them
 * picturecheck::isSound accepts. The files claim sizes, scans or packed contents far beyond their
 * few bytes, so the verdict has to come from the headers and not from decoded pixels. Each case is
 * written to one temporary file, judged and then overwritten by the next.
 */
#include <picturecheck/picturecheck.h>

#include <gtest/gtest.h>

#include <fstream>

#include <tiff.h>
#include <unistd.h>
#include <zlib.h>

namespace {

// Most significant byte first unless told otherwise: number(9, 4) is 0, 0, 0, 9. The cast to char
// keeps the low eight bits of each shift.
std::string number(std::uint64_t value, int size, bool isLittleEndian = false) {
    std::string bytes;
    for (int i = 0; i < size; ++i)
        bytes += char(value >> 8 * (isLittleEndian ? i : size - 1 - i));
    return bytes;
}

std::string packed(const std::string& content) {
    // Starts as the largest size the result can have; compress replaces it with the real one, to
    // which the string is then cut.
    uLongf size = compressBound(content.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(content.data()),
             content.size());
    return packed.substr(0, size);
}

std::string chunk(const std::string& name, const std::string& content) {
    // The length counts the content alone, without name and checksum. The checksum is not a real
    // one, so sound cases pass only while it is not verified.
    return number(content.size(), 4) + name + content + "crc!";
}

std::string png(const std::string& chunks, int width = 9, int height = 9) {
    // Zero bytes would end the literal, hence the explicit length of 5.
    return "\x89PNG\r\n\x1A\n" + chunk("IHDR", number(width, 4) + number(height, 4) + std::string("\x8\x2\0\0\0", 5)) +
           chunks + chunk("IDAT", "");
}

std::string jpeg(int width, int height, int scans = 1, const std::string& beforeTheFrame = {}) {
    // The frame length 11 covers itself, the precision, height and width and four bytes for one
    // component. Height comes before width.
    std::string file = "\xFF\xD8" + beforeTheFrame + "\xFF\xC2" + number(11, 2) + '\x8' + number(height, 2) +
                       number(width, 2) + "\x1\x1\x11" + '\0';
    // The scan data hold a stuffed FF 00 and a restart marker, neither of which ends a scan.
    for (int scan = 0; scan < scans; ++scan)
        file += "\xFF\xDA" + number(8, 2) + std::string("\x1\x1\0\0\0\0", 6) + "a\xFF" + '\0' + "b\xFF\xD0";
    return file + "\xFF\xD9";
}

// One strip, as high as the picture.
std::string tiffOf(int packing, int width, int height, const std::string& strip) {
    // Tags must ascend. The strip begins behind the header, the count, eight entries of 12 bytes
    // and the closing offset, at 110; another field moves it by 12.
    const std::pair<int, std::size_t> fields[] = {
        {TIFFTAG_IMAGEWIDTH, width},
        {TIFFTAG_IMAGELENGTH, height},
        {TIFFTAG_BITSPERSAMPLE, 8},
        {TIFFTAG_COMPRESSION, packing},
        {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK},
        {TIFFTAG_STRIPOFFSETS, 8 + 2 + 12 * 8 + 4},
        {TIFFTAG_ROWSPERSTRIP, height},
        {TIFFTAG_STRIPBYTECOUNTS, strip.size()},
    };
    std::string file = "II*" + number(0, 1) + number(8, 4, true) + number(std::size(fields), 2, true);
    for (const auto& [tag, value] : fields)
        file += number(tag, 2, true) + number(TIFF_LONG, 2, true) + number(1, 4, true) + number(value, 4, true);
    return file + number(0, 4) + strip;
}

} // namespace

TEST(PictureCheck, BelievesAFileWhatItCanHold) {
    const std::string text("keyword\0\0", 9), worldText("keyword\0\1\0en\0Wort\0", 18);
    // One half is accepted and two in a file are not, so unpacked sizes must be added up over the
    // chunks.
    const std::string large = packed(std::string(40 << 20, 'a')), half = packed(std::string(20 << 20, 'a'));
    const struct {
        const char* what;
        std::string file;
        bool isSound;
    } cases[] = {
        {"no picture", "<svg width='9' height='9'/>", false},
        {"PNG", png(chunk("tEXt", text) + chunk("zTXt", text + half) + chunk("iTXt", worldText + packed("b"))), true},
        {"PNG that ends early", png("").substr(0, 40), true},
        {"pixels", png("", 46000, 46000), false},
        {"a text longer than the file", png(number(0x7FFFFFF0, 4) + "tEXt" + text), false},
        {"a packed profile", png(chunk("iCCP", text + large)), false},
        {"a packed text", png(chunk("iTXt", worldText + large)), false},
        {"two packed texts", png(chunk("zTXt", text + half) + chunk("zTXt", text + half)), false},
        {"JPEG", jpeg(5000, 5000, 20), true},
        {"pixels", jpeg(65500, 65500), false},
        {"pixels behind a few lost bytes", jpeg(65500, 65500, 1, std::string("ab\0c", 4)), false},
        {"scans", jpeg(5000, 5000, 101), false},
        {"TIFF", tiffOf(COMPRESSION_LZW, 5000, 5000, "strip"), true},
        {"pixels", tiffOf(COMPRESSION_LZW, 46000, 46000, "strip"), false},
        {"JPEG in TIFF", tiffOf(COMPRESSION_JPEG, 5000, 5000, jpeg(5000, 5000)), true},
        {"pixels that only the JPEG inside has", tiffOf(COMPRESSION_JPEG, 32000, 1000, jpeg(32000, 65500)), false},
    };
    const std::string path = testing::TempDir() + "picturecheck-" + std::to_string(getpid());
    for (const auto& [what, file, isSound] : cases) {
        // The temporary stream closes at the end of the statement, so the whole file is on disk
        // before it is checked.
        std::ofstream(path, std::ios::binary) << file;
        EXPECT_EQ(picturecheck::isSound(path), isSound) << what << ", " << file.size() << " bytes";
    }
    std::remove(path.c_str());
    EXPECT_FALSE(picturecheck::isSound(path));
    // Has no end, so it must be refused without reading it through.
    EXPECT_FALSE(picturecheck::isSound("/dev/zero"));
}
