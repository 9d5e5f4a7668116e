/*
 * Reverses byte order and rounds sizes up; the two buffer swaps work in place through one shared
 * routine.
 */
#include <monbridge/colourmaths.h>

#include <algorithm>

namespace {

void reverseGroups(unsigned char* bytes, int count, int size) {
    // An incomplete group at the end stays untouched: with count 10 and size 4, bytes 8 and 9 keep
    // their order.
    for (int at = 0; at + size <= count; at += size)
        std::reverse(bytes + at, bytes + at + size);
}

} // namespace

void SwapLongWords(unsigned char* bytes, unsigned short count) {
    reverseGroups(bytes, count, 4);
}

void SwapShortWords(unsigned char* bytes, unsigned short count) {
    reverseGroups(bytes, count, 2);
}

std::int16_t sToBigEndian(std::int16_t value) {
    return std::int16_t(__builtin_bswap16(std::uint16_t(value)));
}

std::int32_t lToBigEndian(std::int32_t value) {
    return std::int32_t(__builtin_bswap32(std::uint32_t(value)));
}

int MakeMod4(int value) {
    // 5 gives 8, and 8 stays 8.
    return (value + 3) & ~3;
}
