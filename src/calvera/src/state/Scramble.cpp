#include "state/Scramble.h"

#include <QCryptographicHash>
#include <algorithm>
#include <array>
#include <cstdint>
#include <numeric>

namespace calvera {
namespace {

constexpr char sealStart[] = "<!--sha1 ";

using Rows = std::array<std::array<std::uint8_t, 256>, 3>; // taken in turn, byte by byte

// Fisher-Yates shuffles by a fixed linear congruential sequence. Stored files depend on every number here.
constexpr Rows CRYPT_ARRAY = [] {
    Rows rows{};
    std::uint32_t state = 0x4E5651;
    for (auto& row : rows) {
        std::iota(row.begin(), row.end(), 0);
        for (int i = 255; i > 0; --i) {
            state = state * 1664525u + 1013904223u;
            std::swap(row[i], row[(state >> 8) % (i + 1)]);
        }
        // The two bytes that UTF-8 never holds become the two that must not appear.
        std::iter_swap(std::ranges::find(row, 0), &row[0xFF]);
        std::iter_swap(std::ranges::find(row, '?'), &row[0xFE]);
    }
    return rows;
}();

constexpr Rows inverse = [] {
    Rows rows{};
    for (int row = 0; row < 3; ++row)
        for (int byte = 0; byte < 256; ++byte)
            rows[row][CRYPT_ARRAY[row][byte]] = byte;
    return rows;
}();

QByteArray substituted(QByteArray bytes, const Rows& rows) {
    for (int position = 0; char& byte : bytes)
        byte = rows[position++ % 3][std::uint8_t(byte)];
    return bytes;
}

} // namespace

QByteArray encrypt(QByteArray plain) {
    return substituted(std::move(plain), CRYPT_ARRAY);
}

QByteArray decrypt(QByteArray scrambled) {
    return substituted(std::move(scrambled), inverse);
}

QByteArray sealed(const QByteArray& body) {
    return body + sealStart + QCryptographicHash::hash(body, QCryptographicHash::Sha1).toHex() + "-->\n";
}

bool isSealBroken(const QByteArray& body) {
    const int seal = body.lastIndexOf(sealStart);
    return seal >= 0 && sealed(body.left(seal)) != body;
}

} // namespace calvera
