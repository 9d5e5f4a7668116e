/*
 * Builds the byte sequences that go to the monitor and turns table values and matrix coefficients
 * into the codes they carry. The block and matrix builders put a command header before their data
 * and pass the whole payload to the public frame(), which adds addresses, length and checksum. No
 * state is kept between calls; a coefficient that can't be encoded gives an empty optional instead
 * of a code.
 */
#include "controller/NorvikFrames.h"

#include <cmath>
#include <functional>
#include <numeric>

namespace calvera::norvik {
namespace {

// Bit 12, the top one of a 13-bit code. The 12 bits below it hold the magnitude, up to 4095.
constexpr int signBit = 0x1000;

std::optional<unsigned short> encodeCoefficient(double coefficient, int (*negative)(int magnitude), const char* form) {
    // The negated form refuses NaN as well, since a comparison with NaN is false.
    if (!(std::abs(coefficient) < 4))
        return std::nullopt;
    // Cuts off toward zero: 1.5 becomes 1536 and 3.9999 becomes 4095, so the magnitude stays below
    // signBit.
    const int magnitude = std::abs(coefficient) * 1024;
    // A negative that is cut to 0 is sent as plain 0; the twos complement would give 0x2000, one
    // bit too many.
    const int code = coefficient < 0 && magnitude != 0 ? negative(magnitude) : magnitude;
    logMessage(text("Scaled matrix coefficient value %1 to 0x%2 (%3).", coefficient, hexDigits(code), form));
    return code;
}

Bytes frame(Bytes payload, const Bytes& data) {
    payload.insert(payload.end(), data.begin(), data.end());
    return norvik::frame(payload);
}

} // namespace

unsigned char checksum(const Bytes& bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), 0, std::bit_xor());
}

Bytes frame(const Bytes& payload) {
    Bytes bytes{datMonitorAddress, datHostAddress, uchar(datPacketSizeBaseValue + payload.size())};
    for (const unsigned char byte : payload)
        bytes.push_back(byte);
    // Comes last because the checksum covers the addresses and the length too.
    bytes.push_back(checksum(bytes));
    return bytes;
}

Bytes lowByteFirst(const Table& codes) {
    Bytes bytes;
    for (const unsigned short code : codes) {
        bytes.push_back(code & 0xFF);
        bytes.push_back(code >> 8);
    }
    return bytes;
}

Bytes blockFrame(eLut stage, eChannel channel, std::size_t first, const Bytes& data) {
    // The offset counts bytes, two for each value: a block from value 16 starts at byte 32.
    const std::size_t offset = 2 * first;
    return frame({datCommand0, stage == PRE_LUT ? PRE_LUT_BLOCK : POST_LUT_BLOCK, uchar(0x10 + channel),
                  uchar(data.size()), uchar(offset), uchar(offset >> 8)},
                 data);
}

Bytes matrixFrame(const Table& codes) {
    return frame({datCommand0, COLOR_MATRIX, uchar(2 * codes.size()), 0}, lowByteFirst(codes));
}

double lutFullScale(eLut stage) {
    return stage == PRE_LUT ? 255.875 : 255.984375;
}

unsigned short encodeLut(eLut stage, unsigned short value) {
    const bool pre = stage == PRE_LUT;
    const double scaled = value * lutFullScale(stage) / 65535;
    logMessage(text("Scaled %1LUT value %2 to %3.", pre ? "pre" : "post", value, scaled));
    // For the table after the matrix, 65535 scales to 255.984375, and times 64 that is 16383, the
    // top of 14 bits. The conversion on return drops the fraction.
    return scaled * (pre ? 16 : 64);
}

std::optional<unsigned short> encodeTwosComplement(double coefficient) {
    // -1.5 has magnitude 1536 and becomes 8192 - 1536 = 6656, or 0x1A00.
    return encodeCoefficient(coefficient, [](int magnitude) { return 2 * signBit - magnitude; }, "twos complement");
}

std::optional<unsigned short> encodeMatrixSignMagnitude(double coefficient) {
    // -1.5 becomes 1536 with bit 12 set, or 0x1600.
    return encodeCoefficient(coefficient, [](int magnitude) { return magnitude | signBit; }, "sign/magnitude");
}

} // namespace calvera::norvik
