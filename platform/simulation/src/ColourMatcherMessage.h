#pragma once

#include <simulation/colourmatcher.h>

#include <bit>
#include <utility>

namespace simulation {

// Thrown where the instrument refuses a command: the status it answers with.
enum Refusal : std::uint16_t {
    NoSuchCommand = 0x3302,
    BadParameter = 0x3303,
    WrongState = 0x3304,
    NoSuchFile = 0x330B,
    NeedsCalibration = 0x3323,
};

// Takes bytes from the front; what isn't there is a BadParameter.
class Cursor {
public:
    explicit Cursor(std::span<const std::uint8_t> bytes, std::endian order)
        : _rest(bytes)
        , _order(order) {}

    bool atEnd() const { return _rest.empty(); }
    std::span<const std::uint8_t> take(std::size_t count) {
        if (count > _rest.size())
            throw BadParameter;
        return std::exchange(_rest, _rest.subspan(count)).first(count);
    }
    std::uint32_t number(std::size_t size) {
        const auto bytes = take(size);
        std::uint32_t value = 0;
        for (std::size_t i = 0; i < size; ++i)
            value = value << 8 | bytes[_order == std::endian::big ? i : size - 1 - i];
        return value;
    }
    ColourMatcher::Bytes bytes(std::size_t count) {
        const auto bytes = take(count);
        return {bytes.begin(), bytes.end()};
    }
    // Up to a zero. The instrument's own names are bytes: of a wider character the low byte counts.
    std::string name(std::size_t characterSize) {
        std::string text;
        while (const std::uint32_t character = Cursor(take(characterSize), std::endian::little).number(characterSize))
            text += char(character);
        return text;
    }

private:
    std::span<const std::uint8_t> _rest;
    std::endian _order;
};

// A command's parameters, and the data of its answer.
class ColourMatcher::Message : public Cursor {
public:
    explicit Message(std::span<const std::uint8_t> command)
        : Cursor(command, std::endian::big) {}

    Bytes data;

    void put(std::uint32_t number, std::size_t size) {
        while (size-- > 0)
            data.push_back(std::uint8_t(number >> 8 * size));
    }
    void putFloat(double number) { put(std::bit_cast<std::uint32_t>(float(number)), 4); }
    void putBytes(std::span<const std::uint8_t> bytes) { data.insert(data.end(), bytes.begin(), bytes.end()); }
    void putZeros(std::size_t count) { data.resize(data.size() + count); }
    void putText(std::string_view text) {
        data.insert(data.end(), text.begin(), text.end());
        putZeros(1);
    }
    void putWide(std::u16string_view text) {
        for (const char16_t unit : text)
            putBytes({{std::uint8_t(unit), std::uint8_t(unit >> 8)}});
        putZeros(2);
    }
    void putWide(std::string_view name) {
        for (const char byte : name)
            putBytes({{std::uint8_t(byte), 0}});
        putZeros(2);
    }
};

} // namespace simulation
