/*
 * Reads and writes the frame of an ICC profile: header, table of tags, then their contents. parse
 * checks the table and copies each content into a string of its own, so a TagFile doesn't depend
 * on the bytes it came from. find and set work on that list, and bytes lays everything out anew,
 * with fresh offsets, size and, from version 4 on, checksum. All numbers pass through the
 * big-endian helpers here, which the profile writer shares.
 */
#include "profile/TagFile.h"

#include "core/Guard.h"

#include <lcms2_plugin.h>

#include <algorithm>
#include <cmath>

namespace {

// Signature, offset and length, 4 bytes each.
constexpr std::size_t tagEntrySize = 12;
constexpr std::uint32_t largestTagCount = 100; // as Little CMS reads them

// Also the place where the entry with that index begins: 132 for the first, after the header and
// the 4-byte count, then 144.
std::size_t tableEnd(std::size_t tagCount) {
    return TagFile::headerSize + 4 + tagCount * tagEntrySize;
}

// The checksum leaves out what a user's program may change in an embedded profile.
void setIdentity(std::string& profile) {
    // The fields are blanked in a copy, so the profile keeps its own flags and intent.
    std::string plain = profile;
    for (const auto& [field, size] :
         {std::pair(headerField::flags, 4), std::pair(headerField::intent, 4), std::pair(headerField::identity, 16)})
        std::fill_n(plain.begin() + field, size, '\0');
    const cmsHANDLE sum = cmsMD5alloc(nullptr);
    require(sum, YK_FAILURE);
    cmsMD5add(sum, reinterpret_cast<const cmsUInt8Number*>(plain.data()), cmsUInt32Number(plain.size()));
    cmsProfileID identity;
    // Also frees the handle.
    cmsMD5finish(&identity, sum);
    std::copy_n(reinterpret_cast<const char*>(identity.ID8), 16, profile.begin() + headerField::identity);
}

} // namespace

void putNumber(std::string& bytes, std::uint64_t value, int size) {
    // Highest byte first; what exceeds the size is cut off. Negative numbers therefore come out as
    // two's complement: -1.0 from fixedTag gives FF FF 00 00.
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
        bytes += char(value >> shift);
}

// The whole number must lie within the bytes; then their length stays the same.
void setNumber(std::string& bytes, std::size_t position, std::uint64_t value, int size) {
    std::string number;
    putNumber(number, value, size);
    bytes.replace(position, number.size(), number);
}

std::uint32_t numberAt(std::string_view bytes, std::size_t position, int size) {
    require(position + size <= bytes.size(), notAProfile);
    std::uint32_t number = 0;
    // The cast keeps bytes from 0x80 up from turning negative and overwriting the digits before
    // them. More than 4 bytes would not fit the result.
    for (const char byte : bytes.substr(position, size))
        number = number << 8 | static_cast<unsigned char>(byte);
    return number;
}

std::string newTag(std::uint32_t type) {
    std::string tag;
    // Shifted by 32 bits, the type fills the first four of the eight bytes and leaves the others
    // zero.
    putNumber(tag, std::uint64_t(type) << 32, typeSize);
    return tag;
}

std::string fixedTag(std::uint32_t type, std::span<const double> numbers) {
    std::string tag = newTag(type);
    // The limits keep the product within 32 signed bits. 1.5 becomes 98304, or 00 01 80 00.
    for (const double number : numbers)
        putNumber(tag, std::int32_t(std::lround(std::clamp(number, -32768.0, 32767.0) * 65536)), 4);
    return tag;
}

std::vector<double> fixedNumbers(std::string_view tag, std::uint32_t type) {
    std::vector<double> numbers;
    if (tag.size() < typeSize || numberAt(tag, 0) != type)
        return numbers;
    // The signed cast brings negative numbers back. Up to three bytes left over at the end are
    // ignored.
    for (std::size_t position = typeSize; position + 4 <= tag.size(); position += 4)
        numbers.push_back(std::int32_t(numberAt(tag, position)) / 65536.0);
    return numbers;
}

TagFile TagFile::parse(std::string_view bytes) {
    require(numberAt(bytes, headerField::magic) == ::signature("acsp"), notAProfile);
    const std::size_t size = numberAt(bytes, headerField::size);
    // From here on the size in the header is the bound, so bytes behind the profile are ignored.
    require(size <= bytes.size(), notAProfile);
    const std::uint32_t count = numberAt(bytes, headerSize);
    require(count <= largestTagCount && tableEnd(count) <= size, notAProfile);

    TagFile file;
    file.header = bytes.substr(0, headerSize);
    std::size_t contentSize = 0;
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::size_t entry = tableEnd(i);
        const std::size_t offset = numberAt(bytes, entry + 4), length = numberAt(bytes, entry + 8);
        // Comparing with size - offset needs the first test to have passed, and avoids a sum that
        // might overflow.
        require(offset <= size && length <= size - offset, notAProfile);
        // Tags may share their place, but a file whose every tag claims all of it is no profile.
        contentSize += length;
        require(contentSize <= 8 * size, notAProfile);
        file.tags.push_back({numberAt(bytes, entry), std::string(bytes.substr(offset, length))});
    }
    return file;
}

// The pointer leads into the list of tags, so it holds only until that list changes.
const std::string* TagFile::find(std::uint32_t signature) const {
    const auto tag = std::ranges::find(tags, signature, &Tag::signature);
    return tag != tags.end() ? &tag->content : nullptr;
}

// A replaced tag keeps its place in the order; a new one goes to the end.
void TagFile::set(std::uint32_t signature, std::string content) {
    const auto tag = std::ranges::find(tags, signature, &Tag::signature);
    if (tag != tags.end())
        tag->content = std::move(content);
    else
        tags.push_back({signature, std::move(content)});
}

std::string TagFile::bytes() const {
    std::size_t most = tableEnd(tags.size());
    for (const Tag& tag : tags)
        most += tag.content.size() + 3;
    std::string profile = header;
    profile.reserve(most);
    putNumber(profile, tags.size(), 4);
    // Holds the table's place with zeros, as the offsets are known only while the contents are
    // appended.
    profile.resize(tableEnd(tags.size()));
    std::vector<std::size_t> offsets;
    for (const Tag& tag : tags) {
        const std::size_t index = offsets.size();
        // The first tag with this content, at the latest the tag itself. A smaller index means
        // that the content is already written, so its offset is used again and nothing is
        // appended.
        const std::size_t twin = std::ranges::find(tags, tag.content, &Tag::content) - tags.begin();
        offsets.push_back(twin < index ? offsets[twin] : profile.size());
        setNumber(profile, tableEnd(index), tag.signature, 4);
        setNumber(profile, tableEnd(index) + 4, offsets[index], 4);
        setNumber(profile, tableEnd(index) + 8, tag.content.size(), 4);
        if (twin < index)
            continue;
        profile += tag.content;
        // Contents begin at multiples of 4: a size of 253 is filled up with zeros to 256.
        profile.resize((profile.size() + 3) / 4 * 4);
    }
    setNumber(profile, headerField::size, profile.size(), 4);
    setNumber(profile, headerField::magic, ::signature("acsp"), 4);
    // Has to stay the last step, since the checksum covers the size, the table and all contents.
    if (profile[headerField::version] >= 4)
        setIdentity(profile);
    return profile;
}
