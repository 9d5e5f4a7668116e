#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Numbers and texts as the instrument's messages and files hold them.
namespace OstwickPellam::DeviceDriver::Brightfang {

using ByteVector = std::vector<std::uint8_t>;
using ByteSpan = std::span<const std::uint8_t>;

inline ByteSpan BytesOf(const void* data, std::size_t size) {
    return {static_cast<const std::uint8_t*>(data), size};
}
inline ByteSpan BytesOf(std::string_view text) {
    return BytesOf(text.data(), text.size());
}

void AppendBytes(ByteVector& buffer, ByteSpan bytes);
void AppendNumber(ByteVector& buffer, std::uint32_t value, std::size_t size, std::endian order);

// Files are little-endian; messages are not.
inline void AppendUInt16(ByteVector& buffer, std::uint16_t value) {
    AppendNumber(buffer, value, 2, std::endian::little);
}
inline void AppendUInt32(ByteVector& buffer, std::uint32_t value) {
    AppendNumber(buffer, value, 4, std::endian::little);
}
inline void AppendFloat(ByteVector& buffer, float value) {
    AppendUInt32(buffer, std::bit_cast<std::uint32_t>(value));
}
void AppendBlock(ByteVector& buffer, ByteSpan bytes); // behind their length in 32 bits

// Reads what the instrument sent and believes none of it: a field that would pass the end throws std::out_of_range.
class ByteReader {
public:
    explicit ByteReader(ByteSpan bytes, std::endian order = std::endian::big)
        : _rest(bytes)
        , _order(order) {}

    std::size_t Left() const { return _rest.size(); }
    ByteSpan ReadBytes(std::size_t count);
    void ReadInto(std::span<std::uint8_t> field);
    std::uint8_t ReadUInt8() { return ReadBytes(1)[0]; }
    std::uint16_t ReadUInt16() { return std::uint16_t(ReadNumber(2)); }
    std::uint32_t ReadUInt32() { return ReadNumber(4); }
    float ReadFloat() { return std::bit_cast<float>(ReadUInt32()); }

    // Both end with a zero. Code units come with their low byte first, whatever the order of the numbers.
    std::string ReadString();
    std::u16string ReadUtf16String();

private:
    std::uint32_t ReadNumber(std::size_t size);

    ByteSpan _rest;
    std::endian _order;
};

// Both refuse overlong forms, lone surrogates and cut sequences with std::invalid_argument.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);
void AppendUtf16(ByteVector& buffer, std::u16string_view units);

std::string Hexadecimal(ByteSpan bytes, const char* format); // each byte in that format

// Into a caller's field, with the zero; a text that is too long is cut between two characters.
void CopyText(std::string_view text, std::span<char> field);

} // namespace OstwickPellam::DeviceDriver::Brightfang
