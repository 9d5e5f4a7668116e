/*
 * Builds a 128-byte EDID block in order, field by field, so each part's length decides where the
 * next one lands.
 */
#pragma once

#include <string>

// What a monitor says about itself, with its texts in the last two fields.
inline std::string monitorEdid(const char* manufacturer, int product, int serial, const std::string& name,
                               const std::string& number) {
    std::string block("\x00\xFF\xFF\xFF\xFF\xFF\xFF\x00", 8);
    int letters = 0;
    // Five bits a letter, A being 1: "ABC" gives 1091, stored as the bytes 4 and 67.
    for (const char* letter = manufacturer; *letter; ++letter)
        letters = letters << 5 | (*letter - 'A' + 1);
    block += {char(letters >> 8), char(letters), char(product), char(product >> 8)};
    for (int shift = 0; shift < 32; shift += 8)
        block += char(serial >> shift);
    block += {12, 23}; // week 12 of 2013
    block.resize(90, 1);
    for (const auto& [kind, text] : {std::pair(0xFC, name), std::pair(0xFF, number)}) {
        std::string field{0, 0, 0, char(kind), 0};
        field += text.empty() ? text : text + '\n';
        // Five bytes of header leave 13 for the text: longer ones are cut, shorter ones filled
        // with blanks.
        field.resize(18, ' ');
        block += field;
    }
    block.resize(128);
    return block;
}
