/*
 * Weighs what a picture's headers claim against the size of its file. The first bytes decide the
 * path: PNG chunks and JPEG markers are walked here, while anything else is left to libtiff, whose
 * fields are then checked together with JPEG streams inside the file. The walks share one File and
 * its read position, so they move it to where they need it before they read. Pixel sizes go
 * through canHold on all paths; packed texts and profiles of a PNG have a limit of their own.
 */
#include <picturecheck/picturecheck.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <limits>
#include <string_view>

#include <tiffio.h>
#include <zlib.h>

namespace picturecheck {
namespace {

// Reads a regular file. Anything else, or a file that can't be opened, has size 0 and no handle,
// and the reading methods don't test for that: ask for the size first.
class File {
public:
    explicit File(const std::string& path)
        : _file(std::filesystem::is_regular_file(path, _error) ? std::fopen(path.c_str(), "rb") : nullptr, std::fclose)
        , _size(_file ? std::filesystem::file_size(path, _error) : 0) {}

    std::size_t size() const { return _size; }
    // A place beyond the end becomes the end, so offsets taken from the file can be passed as they
    // are.
    void go(std::size_t place) { std::fseek(_file.get(), long(std::min(place, _size)), SEEK_SET); }
    std::size_t place() const { return std::size_t(std::ftell(_file.get())); }

    int byte() { return getc_unlocked(_file.get()); } // EOF at the end
    // The highest byte comes first: 0x12 0x34 gives 0x1234. Beyond the end, EOF is cut to 0xFF, so
    // missing bytes make a number large.
    std::uint32_t number(int size) {
        std::uint32_t number = 0;
        while (size-- > 0)
            number = number << 8 | std::uint8_t(byte());
        return number;
    }
    std::string bytes(std::size_t count) { // fewer at the end
        // Limited to what is left before the memory is taken, because the count may be a claim of
        // the file.
        std::string bytes(std::min(count, _size - place()), '\0');
        bytes.resize(std::fread(bytes.data(), 1, bytes.size(), _file.get()));
        return bytes;
    }

private:
    // The order matters: opening the file uses _error, and _size depends on _file.
    std::error_code _error;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> _file;
    const std::size_t _size;
};

// 32 MiB, which a picture may take however small its file is.
constexpr std::size_t harmless = std::size_t(32) << 20;

// The usual methods pack plain colour a few thousand times at best.
bool canHold(const File& file, std::size_t width, std::size_t height, std::size_t pixelSize) {
    constexpr std::size_t bestPacking = 4096;
    // In floating point, as the product of three claimed sizes could overflow an integer. A file
    // of 1000 bytes may hold 37,650,432 bytes: 3000 x 3000 pixels of 3 bytes pass, 4000 x 4000
    // don't.
    return double(width) * double(height) * double(pixelSize) <= double(harmless + bestPacking * file.size());
}

// --- PNG

constexpr std::string_view pngStart = "\x89PNG\r\n\x1A\n";

// No more than a little beyond the limit is unpacked.
std::size_t unpackedSize(std::string_view packed, std::size_t limit) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK)
        return 0;
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = uInt(packed.size());
    std::array<Bytef, 1 << 15> room;
    // The output is only counted, and the same room is used again for the next piece. The loop
    // also ends where the data end, are damaged or break off; what came out until then counts.
    for (int state = Z_OK; state == Z_OK && stream.total_out <= limit;) {
        stream.next_out = room.data();
        stream.avail_out = uInt(room.size());
        state = inflate(&stream, Z_NO_FLUSH);
    }
    inflateEnd(&stream);
    return stream.total_out;
}

// A chunk begins with a keyword, a zero and the method; a text for the world has more before it is packed, if it is.
std::string_view packedPart(std::string_view name, std::string_view chunk) {
    // Without a zero the place is the chunk's end, which substr still accepts.
    std::size_t place = std::min(chunk.find('\0'), chunk.size());
    if (name != "iTXt")
        return chunk.substr(std::min(place + 2, chunk.size()));
    // The byte after the zero tells whether the text is packed. One that isn't needs no unpacking
    // and counts as nothing.
    if (!chunk.substr(place).starts_with(std::string_view("\0\1", 2)))
        return {};
    place += 3;
    for (int text = 0; text < 2; ++text) // its language, and the keyword in it
        place = std::min(chunk.find('\0', place), chunk.size() - 1) + 1;
    return chunk.substr(place);
}

bool isSoundHeader(File& file) {
    // Samples per pixel by PNG colour type: grey, none, RGB, palette, grey with alpha, none, RGBA.
    constexpr std::array samples{1, 0, 3, 1, 2, 0, 4};
    const std::size_t width = file.number(4), height = file.number(4), depth = file.number(1), kind = file.number(1);
    // Depths below 8 count as a full byte, 16 as two.
    return kind < samples.size() && canHold(file, width, height, std::size_t(samples[kind]) * (depth > 8 ? 2 : 1));
}

bool isSoundPng(File& file) {
    constexpr std::size_t frame = 12; // length and name before a chunk, its checksum after it
    // The sum over all chunks, so many small texts can't add up to more than one large text may
    // have.
    std::size_t unpacked = 0, length = 0;
    for (std::size_t place = pngStart.size(); place + frame <= file.size(); place += frame + length) {
        file.go(place);
        length = file.number(4);
        const std::string name = file.bytes(4);
        // The length isn't compared with the file here, so a picture that breaks off still passes;
        // its next place is beyond the end and ends the loop.
        if (name == "IDAT") // read as far as it goes
            continue;
        // The subtraction can't wrap, because the loop's condition has made sure that a frame
        // fits.
        if (length > file.size() - place - frame || (name == "IHDR" && !isSoundHeader(file)))
            return false;
        if (name == "iCCP" || name == "zTXt" || name == "iTXt")
            unpacked += unpackedSize(packedPart(name, file.bytes(length)), harmless);
        if (unpacked > harmless)
            return false;
    }
    return true;
}

// --- JPEG

constexpr std::string_view jpegStart = "\xFF\xD8";

// As libjpeg looks for it: whatever else is there is passed over.
int nextMarker(File& file) {
    int byte = 0;
    // A zero after 0xFF marks a data byte and not a marker, so the search goes on; repeated 0xFF
    // are filling. FF 00 12 FF FF DA gives DA.
    while (byte == 0) {
        while (byte != 0xFF && byte != EOF)
            byte = file.byte();
        while (byte == 0xFF)
            byte = file.byte();
    }
    return byte;
}

// Progressive pictures are kept in memory whole, and every scan goes over all of them. A stream inside a TIFF file has
// its frame among the first bytes; libtiff counts its scans.
bool isSoundJpeg(File& file, bool isInTiff) {
    enum Marker {
        Temporary = 1,
        Frame = 0xC0,
        Tables = 0xC4,
        Extension = 0xC8,
        Coding = 0xCC,
        Restart = 0xD0,
        End = 0xD9,
        Scan
    };
    constexpr int mostScans = 100;
    constexpr std::size_t longestHead = 4096;
    const std::size_t limit = isInTiff ? file.place() + longestHead : std::numeric_limits<std::size_t>::max();
    // A hundred scans pass, the next one doesn't. Running into the limit before a frame is found
    // fails, too.
    for (int scans = 0; scans <= mostScans && file.place() < limit;) {
        const int marker = nextMarker(file);
        if (marker == EOF || marker == End)
            return true;
        // These stand alone, with no length after them; the start of a picture, 0xD8, is among
        // them.
        if (marker == Temporary || (marker >= Restart && marker < End))
            continue;
        const std::size_t begin = file.place(), length = file.number(2);
        // Tables, Extension and Coding lie among the frame markers but describe no picture.
        if (marker >= Frame && marker < Restart && marker != Tables && marker != Extension && marker != Coding) {
            file.number(1); // the samples' depth
            const std::size_t height = file.number(2), width = file.number(2), samples = file.number(1);
            const bool isSound = canHold(file, width, height, samples);
            // Outside a TIFF file a sound frame isn't the end, as the scans after it have to be
            // counted.
            if (!isSound || isInTiff)
                return isSound;
        }
        scans += marker == Scan;
        // The length includes its own two bytes, hence the count from begin. As begin lies behind
        // the marker, even a length of 0 leads forward. After a scan's head, nextMarker passes
        // over the packed data.
        file.go(begin + length);
    }
    return false;
}

// --- TIFF

template<class Value>
Value field(tiff* tiff, std::uint32_t tag) {
    // Stays 0 when the tag is absent and has no default. Value must be the type that libtiff
    // writes for this tag.
    Value value{};
    TIFFGetFieldDefaulted(tiff, tag, &value);
    return value;
}

bool isSoundTiff(File& file, tiff* tiff) {
    // Bits are rounded up to bytes: three samples of 12 bits make 6.
    const std::size_t pixelSize = std::size_t(field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL)) *
                                  ((field<std::uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE) + 7) / 8);
    // A tile can claim to be larger than the picture, so it is checked on its own. Without tiles
    // the sizes are 0 and pass.
    for (const auto& [width, height] :
         {std::pair(TIFFTAG_IMAGEWIDTH, TIFFTAG_IMAGELENGTH), {TIFFTAG_TILEWIDTH, TIFFTAG_TILELENGTH}})
        if (!canHold(file, field<std::uint32_t>(tiff, width), field<std::uint32_t>(tiff, height), pixelSize))
            return false;

    const auto packing = field<std::uint16_t>(tiff, TIFFTAG_COMPRESSION);
    // A JPEG stream states its own size, which needn't agree with the fields checked above.
    if (packing != COMPRESSION_JPEG && packing != COMPRESSION_OJPEG)
        return true;
    const auto isSoundAt = [&](std::size_t place) {
        file.go(place);
        return file.bytes(jpegStart.size()) != jpegStart || isSoundJpeg(file, true);
    };
    const std::uint32_t blocks = TIFFIsTiled(tiff) ? TIFFNumberOfTiles(tiff) : TIFFNumberOfStrips(tiff);
    for (std::uint32_t block = 0; block < blocks; ++block)
        if (!isSoundAt(TIFFGetStrileOffset(tiff, block)))
            return false;
    // The old kind can have one more stream at an offset of its own. If the field is absent, place
    // 0 is read, where the TIFF header is and no JPEG begins.
    return packing == COMPRESSION_JPEG || isSoundAt(field<std::uint64_t>(tiff, TIFFTAG_JPEGIFOFFSET));
}

} // namespace

bool isSound(const std::string& path) {
    File file(path);
    // Also keeps a File without a handle from being read.
    if (file.size() < pngStart.size())
        return false;
    const std::string beginning = file.bytes(pngStart.size());
    if (beginning == pngStart)
        return isSoundPng(file);
    if (beginning.starts_with(jpegStart)) {
        file.go(jpegStart.size());
        return isSoundJpeg(file, false);
    }
    return bool(openTiff(path, "r"));
}

Tiff openTiff(const std::string& path, const char* mode) {
    // Returning 1 tells libtiff that the message is dealt with, so its global handlers stay
    // silent.
    constexpr auto ignore = [](tiff*, void*, const char*, const char*, va_list) { return 1; };
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   TIFFOpenOptionsFree);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), ignore, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), ignore, nullptr);
    // What is in a file that gets overwritten doesn't matter, so it isn't checked.
    if (*mode == 'w')
        return {TIFFOpenExt(path.c_str(), mode, options.get()), TIFFClose};

    File file(path); // libtiff would wait for a pipe
    // Caps what libtiff takes in one piece at 64 MiB plus the file's size, as it reads the
    // directory before isSoundTiff can judge it.
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), tmsize_t(2 * harmless + file.size()));
    Tiff opened(file.size() > 0 ? TIFFOpenExt(path.c_str(), mode, options.get()) : nullptr, TIFFClose);
    return opened && isSoundTiff(file, opened.get()) ? std::move(opened) : Tiff(nullptr, TIFFClose);
}

} // namespace picturecheck
