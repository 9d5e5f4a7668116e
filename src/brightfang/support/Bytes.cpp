#include "Bytes.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>

namespace OstwickPellam::DeviceDriver::Brightfang {
namespace {

constexpr char32_t firstHighSurrogate = 0xD800, firstLowSurrogate = 0xDC00, afterSurrogates = 0xE000;
constexpr char32_t firstOfPairs = 0x10000, lastCharacter = 0x10FFFF;

bool IsContinuation(char byte) {
    return (byte & 0xC0) == 0x80;
}

bool IsSurrogate(char32_t code) {
    return code >= firstHighSurrogate && code < afterSurrogates;
}

char32_t TakeCharacter(std::string_view& utf8) {
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, firstOfPairs}; // by the length of the sequence
    const auto lead = std::uint8_t(utf8.front());
    const std::size_t ones = std::countl_one(lead);
    const std::size_t length = std::max<std::size_t>(ones, 1);
    char32_t code = lead & (0x7F >> ones);
    bool isValid = ones != 1 && ones <= 4 && length <= utf8.size();
    for (std::size_t i = 1; isValid && i < length; ++i) {
        isValid = IsContinuation(utf8[i]);
        code = code << 6 | (utf8[i] & 0x3F);
    }
    if (!isValid || code < smallest[length] || code > lastCharacter || IsSurrogate(code))
        throw std::invalid_argument("Invalid UTF-8");
    utf8.remove_prefix(length);
    return code;
}

void AppendCharacter(std::string& utf8, char32_t code) {
    const int following = (code >= 0x80) + (code >= 0x800) + (code >= firstOfPairs);
    constexpr std::uint8_t lead[] = {0x00, 0xC0, 0xE0, 0xF0};
    utf8 += char(lead[following] | code >> 6 * following);
    for (int i = following - 1; i >= 0; --i)
        utf8 += char(0x80 | (code >> 6 * i & 0x3F));
}

} // namespace

void AppendBytes(ByteVector& buffer, ByteSpan bytes) {
    buffer.insert(buffer.end(), bytes.begin(), bytes.end());
}

void AppendNumber(ByteVector& buffer, std::uint32_t value, std::size_t size, std::endian order) {
    for (std::size_t i = 0; i < size; ++i)
        buffer.push_back(std::uint8_t(value >> 8 * (order == std::endian::little ? i : size - 1 - i)));
}

void AppendBlock(ByteVector& buffer, ByteSpan bytes) {
    AppendUInt32(buffer, std::uint32_t(bytes.size()));
    AppendBytes(buffer, bytes);
}

ByteSpan ByteReader::ReadBytes(std::size_t count) {
    if (count > Left())
        throw std::out_of_range("The instrument's answer is too short");
    const ByteSpan bytes = _rest.first(count);
    _rest = _rest.subspan(count);
    return bytes;
}

void ByteReader::ReadInto(std::span<std::uint8_t> field) {
    std::ranges::copy(ReadBytes(field.size()), field.begin());
}

std::uint32_t ByteReader::ReadNumber(std::size_t size) {
    const ByteSpan bytes = ReadBytes(size);
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < size; ++i)
        value = value << 8 | bytes[_order == std::endian::big ? i : size - 1 - i];
    return value;
}

std::string ByteReader::ReadString() {
    std::string text;
    while (const std::uint8_t byte = ReadUInt8())
        text += char(byte);
    return text;
}

std::u16string ByteReader::ReadUtf16String() {
    std::u16string text;
    while (const char16_t unit = ByteReader(ReadBytes(2), std::endian::little).ReadUInt16())
        text += unit;
    return text;
}

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string units;
    while (!utf8.empty()) {
        const char32_t code = TakeCharacter(utf8);
        if (code < firstOfPairs) {
            units += char16_t(code);
        } else {
            units += char16_t(firstHighSurrogate + ((code - firstOfPairs) >> 10));
            units += char16_t(firstLowSurrogate + (code & 0x3FF));
        }
    }
    return units;
}

std::string ToUtf8(std::u16string_view utf16) {
    std::string text;
    for (std::size_t i = 0; i < utf16.size(); ++i) {
        char32_t code = utf16[i];
        if (IsSurrogate(code)) {
            const char32_t low = ++i < utf16.size() ? utf16[i] : 0;
            if (code >= firstLowSurrogate || low < firstLowSurrogate || low >= afterSurrogates)
                throw std::invalid_argument("Invalid UTF-16");
            code = firstOfPairs + ((code - firstHighSurrogate) << 10) + (low - firstLowSurrogate);
        }
        AppendCharacter(text, code);
    }
    return text;
}

void AppendUtf16(ByteVector& buffer, std::u16string_view units) {
    for (const char16_t unit : units)
        AppendUInt16(buffer, unit);
}

std::string Hexadecimal(ByteSpan bytes, const char* format) {
    std::string text;
    for (const unsigned byte : bytes) {
        char digits[16];
        std::snprintf(digits, sizeof digits, format, byte);
        text += digits;
    }
    return text;
}

void CopyText(std::string_view text, std::span<char> field) {
    std::size_t length = std::min(text.size(), field.size() - 1);
    for (int i = 0; i < 3 && length > 0 && length < text.size() && IsContinuation(text[length]); ++i)
        --length;
    field[text.copy(field.data(), length)] = '\0';
}

} // namespace OstwickPellam::DeviceDriver::Brightfang
