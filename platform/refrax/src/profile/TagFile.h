#pragma once

// The frame of an ICC profile: a header and tags, whose content stays bytes.

#include <refrax/types.h>

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A four-letter signature as a number.
constexpr std::uint32_t signature(const char (&letters)[5]) {
    std::uint32_t number = 0;
    for (int i = 0; i < 4; ++i)
        number = number << 8 | static_cast<unsigned char>(letters[i]);
    return number;
}

constexpr RFStatus notAProfile = 31;

// Big-endian numbers, as ICC keeps them.
void putNumber(std::string& bytes, std::uint64_t value, int size);
void setNumber(std::string& bytes, std::size_t position, std::uint64_t value, int size);
std::uint32_t numberAt(std::string_view bytes, std::size_t position, int size = 4); // status 31 beyond the end

// Every tag begins with its type and four zero bytes.
constexpr std::size_t typeSize = 8;
std::string newTag(std::uint32_t type);
// Tags that are nothing but numbers with 16 binary places: XYZ values, matrices.
std::string fixedTag(std::uint32_t type, std::span<const double> numbers);
std::vector<double> fixedNumbers(std::string_view tag, std::uint32_t type); // none when the type is another

// Where the header keeps what.
namespace headerField {
inline constexpr std::size_t size = 0, version = 8, profileClass = 12, space = 16, connectionSpace = 20, date = 24,
                             magic = 36, flags = 44, intent = 64, light = 68, identity = 84;
}

struct TagFile {
    static constexpr std::size_t headerSize = 128;

    struct Tag {
        std::uint32_t signature;
        std::string content;
    };

    std::string header = std::string(headerSize, '\0');
    std::vector<Tag> tags;

    // Fails with a status when the bytes are no ICC profile or a tag lies outside of them.
    static TagFile parse(std::string_view bytes);

    const std::string* find(std::uint32_t signature) const;
    void set(std::uint32_t signature, std::string content);
    // Tags of equal content share their place. Profiles of version 4 get their identifying checksum.
    std::string bytes() const;
};
