#pragma once

namespace YKCT {

// How a spectrum is sampled; wavelengths in nm.
struct SpectralRange {
    constexpr SpectralRange(int count, double first, double interval)
        : count(count)
        , first(first)
        , interval(interval)
        , last((count - 1) * interval + first) {}
    constexpr bool operator==(const SpectralRange&) const = default;

    double count; // a whole number
    double first;
    double interval;
    double last;
};

// What charts, files and the colour engine work in.
inline constexpr SpectralRange standardRange{36, 380.0, 10.0};

} // namespace YKCT
