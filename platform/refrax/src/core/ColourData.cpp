// Colours as bytes, for drag and drop between programs: "RFC1" and the count, then for each colour its space, its
// coordinates with their wavelengths, and its maps. All numbers are little-endian.

#include "core/Colour.h"
#include "core/Guard.h"

#include <bit>
#include <cstring>

// Numbers are copied straight from and to memory, with no swapping of bytes.
static_assert(std::endian::native == std::endian::little);

namespace {

constexpr std::string_view magic = "RFC1";

class Writer {
public:
    // Writes the value's bytes as they lie in memory, so callers cast to types of fixed width to
    // keep the format the same everywhere.
    template<class Number>
    void number(Number value) {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void size(std::size_t value) { number(std::uint32_t(value)); }
    void text(std::string_view text) {
        size(text.size());
        bytes += text;
    }

    std::string bytes{magic};
};

// Never reads beyond the buffer, whatever the counts inside say.
class Reader {
public:
    Reader(const void* data, std::size_t length)
        : rest(static_cast<const char*>(data), length) {
        require(take(magic.size()) == magic);
    }

    template<class Number>
    Number number() {
        // Copied rather than read in place, as numbers follow texts of any length and may lie
        // unaligned.
        Number value;
        std::memcpy(&value, take(sizeof value).data(), sizeof value);
        return value;
    }
    // How many items of at least the given size follow.
    std::size_t size(std::size_t smallestItem) {
        const auto value = number<std::uint32_t>();
        // Bounds a count by the bytes left before anything is allocated for it: with 80 bytes
        // remaining, no more than 10 doubles can follow.
        require(value <= rest.size() / smallestItem);
        return value;
    }
    std::string text() { return repairedUtf8(std::string(take(size(1)))); }
    bool atEnd() const { return rest.empty(); }

private:
    // All reading passes through here, so a buffer that ends early throws instead of being
    // overrun.
    std::string_view take(std::size_t length) {
        require(length <= rest.size());
        const std::string_view taken = rest.substr(0, length);
        rest.remove_prefix(length);
        return taken;
    }

    std::string_view rest;
};

// The order of the fields is the format, and readColour has to follow it step by step. The
// emissive flag and the white point are not carried.
void write(Writer& writer, const _YKColor& colour) {
    writer.number(std::int32_t(colour.space));
    writer.size(colour.count);
    writer.number(colour.sampling.first);
    writer.number(colour.sampling.last);
    writer.number(colour.sampling.interval);
    for (const double coordinate : colour.coordinates())
        writer.number(coordinate);
    writer.size(colour.userMaps().size());
    for (const _YKColor::UserMap& userMap : colour.userMaps()) {
        writer.text(userMap.name);
        writer.size(userMap.map->entries().size());
        for (const auto& [name, value] : userMap.map->entries()) {
            writer.text(name);
            writer.text(value);
        }
    }
}

Ref<_YKColor> readColour(Reader& reader) {
    const int space = reader.number<std::int32_t>();
    const std::size_t count = reader.size(sizeof(double));
    // Braces evaluate from left to right, which keeps the three reads in the order they were
    // written.
    const SpectralSampling sampling{reader.number<double>(), reader.number<double>(), reader.number<double>()};
    std::vector<double> coordinates(count);
    for (double& coordinate : coordinates)
        coordinate = reader.number<double>();

    RFStatus status = YK_OK;
    // YKColorCreate checks that the space and the count fit together. It reports by status instead
    // of throwing, so a failure is passed on below.
    auto colour = Ref<_YKColor>::adopt(YKColorCreate(coordinates.data(), int(count), space, 0, &status));
    require(status == YK_OK, status);
    // The wavelengths are accepted only if they agree with the count, such as 400 + 30 * 10 = 700
    // for 31 samples. Otherwise the colour keeps the sampling derived from its count.
    if (sampling.interval > 0 && sampling.first + (double(count) - 1) * sampling.interval == sampling.last)
        colour->sampling = sampling;

    // Even an empty map takes eight bytes, the length of its name and its number of entries; an
    // entry takes two lengths as well.
    for (std::size_t maps = reader.size(2 * sizeof(std::uint32_t)); maps > 0; --maps) {
        const std::string name = reader.text();
        auto map = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
        for (std::size_t entries = reader.size(2 * sizeof(std::uint32_t)); entries > 0; --entries) {
            // Read in a statement of its own, because the order in which function arguments are
            // evaluated is not fixed and the key comes first in the data.
            const std::string key = reader.text();
            map->set(key, reader.text());
        }
        // The colour takes over the reference without adding one, so the Ref lets go afterwards.
        // If a name occurs twice, the later map replaces the earlier.
        colour->setUserMap(name, map.get());
        map.detach();
    }
    return colour;
}

std::vector<Ref<_YKColor>> readColours(const void* bytes, std::size_t length) {
    require(bytes);
    Reader reader(bytes, length);
    // Space, coordinate count, map count and three wavelengths make 36 bytes, so 100 remaining
    // bytes can announce two colours at most.
    constexpr std::size_t smallestColour = 3 * sizeof(std::uint32_t) + 3 * sizeof(double);
    std::vector<Ref<_YKColor>> colours(reader.size(smallestColour));
    for (Ref<_YKColor>& colour : colours)
        colour = readColour(reader);
    // Leftover bytes make the whole buffer invalid.
    require(reader.atEnd());
    return colours;
}

} // namespace

_YKColor* YKColorCreateWithData(const void* bytes, std::size_t length, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        auto colours = readColours(bytes, length);
        // Data for several colours, or for none, is refused here; YKColorArrayCreateWithData reads
        // those.
        require(colours.size() == 1);
        return colours.front().detach();
    });
}

_YKColor** YKColorArrayCreateWithData(const void* bytes, std::size_t length, int* count, RFStatus* status) {
    if (count)
        *count = 0;
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(count);
        auto colours = readColours(bytes, length);
        *count = int(colours.size());
        // No colours give null with the status YK_OK and a count of 0.
        return toColourArray(std::move(colours));
    });
}

void* YKColorArrayCopyData(_YKColor* const* colors, int count, std::size_t* length, RFStatus* status) {
    if (length)
        *length = 0;
    return guarded<void*>(status, nullptr, [&] {
        require(length);
        // Checks the array and holds a reference to each colour while it is written.
        const auto colours = shareColours(colors, count);
        Writer writer;
        writer.size(colours.size());
        for (const Ref<_YKColor>& colour : colours)
            write(writer, *colour);
        // The magic and the count alone make eight bytes, so the size is not 0 and null means
        // failure. The caller receives a malloc'ed block.
        void* copy = std::malloc(writer.bytes.size());
        require(copy, YK_FAILURE);
        *length = writer.bytes.size();
        return std::memcpy(copy, writer.bytes.data(), writer.bytes.size());
    });
}
