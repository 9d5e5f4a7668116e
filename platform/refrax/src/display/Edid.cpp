/*
 * Picks a monitor's numbers and texts out of fixed positions in its block, and gives an empty Edid
 * when the block is too short or lacks the mark.
 */
#include "display/Edid.h"

namespace {

constexpr std::size_t blockSize = 128;
constexpr std::string_view mark("\x00\xFF\xFF\xFF\xFF\xFF\xFF\x00", 8);

// The printable letters of a text field, which ends with a line feed and blanks.
std::string fieldText(std::string_view field) {
    std::string text;
    for (const char letter : field.substr(0, field.find('\n')))
        if (letter >= ' ' && letter <= '~')
            text += letter;
    // For nothing but blanks, npos + 1 is 0, so the whole text goes.
    text.erase(text.find_last_not_of(' ') + 1);
    return text;
}

} // namespace

Edid Edid::parse(std::string_view block) {
    Edid edid;
    if (block.size() < blockSize || !block.starts_with(mark))
        return edid;
    // By way of uint8_t, since a signed char of 0xFF would widen to 0xFFFFFFFF.
    const auto byte = [&](std::size_t position) { return std::uint32_t(std::uint8_t(block[position])); };

    edid.manufacturerCode = std::uint16_t(byte(8) << 8 | byte(9));
    // Five bits a letter, 1 for A: bytes 0x04 and 0x43 make 0x0443, which splits into 1, 2 and 3
    // and gives ABC. Values outside 1 to 26 are left out.
    for (const int shift : {10, 5, 0})
        if (const int letter = edid.manufacturerCode >> shift & 31; letter >= 1 && letter <= 26)
            edid.manufacturer += char('A' + letter - 1);
    edid.product = std::uint16_t(byte(10) | byte(11) << 8);
    edid.serial = byte(12) | byte(13) << 8 | byte(14) << 16 | byte(15) << 24;
    edid.week = int(byte(16));
    edid.year = 1990 + int(byte(17));

    constexpr std::size_t firstField = 54, fieldSize = 18, fieldCount = 4, textBegin = 5;
    for (std::size_t field = firstField; field < firstField + fieldCount * fieldSize; field += fieldSize) {
        if (byte(field) != 0 || byte(field + 1) != 0) // a picture format, no text
            continue;
        const std::string_view text = block.substr(field + textBegin, fieldSize - textBegin);
        if (byte(field + 3) == 0xFC)
            edid.name = fieldText(text);
        else if (byte(field + 3) == 0xFF)
            edid.serialNumber = fieldText(text);
    }
    // A serial number given as text wins; the number only stands in for it.
    if (edid.serialNumber.empty() && edid.serial != 0)
        edid.serialNumber = std::to_string(edid.serial);
    return edid;
}
