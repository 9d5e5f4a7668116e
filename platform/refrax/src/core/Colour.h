#pragma once

#include "core/Handle.h"
#include "core/Text.h"

#include <refrax/colour.h>

#include <array>
#include <span>

struct SpectralSampling {
    double first = 0, last = 0, interval = 0; // interval 0: no spectrum
    bool operator==(const SpectralSampling&) const = default;
};

// How many coordinates a colour holds without memory of its own: a reflectance spectrum and everything shorter.
constexpr int inlineCoordinates = 36;

struct _YKColor : Handle<_YKColor> {
    struct UserMap {
        std::string name;
        _YKNameValueMap* map = nullptr; // owned
    };

    _YKColor(int space, std::span<const double> coordinates);
    _YKColor(const _YKColor& other);
    _YKColor& operator=(const _YKColor&) = delete;
    ~_YKColor();

    std::span<const double> coordinates() const { return {far.empty() ? near.data() : far.data(), std::size_t(count)}; }
    std::span<double> coordinates() { return {far.empty() ? near.data() : far.data(), std::size_t(count)}; }
    double operator[](int index) const { return coordinates()[std::size_t(index)]; }
    // The first three: all there is for most spaces.
    std::array<double, 3> triple() const { return {near[0], near[1], near[2]}; }

    const std::vector<UserMap>& userMaps() const { return maps.entries(); }
    _YKNameValueMap* userMap(std::string_view name) const;
    void setUserMap(std::string_view name, _YKNameValueMap* map); // takes it over
    void copyUserMaps(const _YKColor& other);
    void swapUserMaps(_YKColor& other);
    void detach(_YKNameValueMap* map);

    int space;
    int count;
    SpectralSampling sampling;
    bool emissive = false;
    bool hasWhitePoint = false;
    std::array<double, 3> whitePoint{};

private:
    std::array<double, inlineCoordinates> near;
    std::vector<double> far;
    NamedList<UserMap> maps;
};

_YKColor* newColour(int space, std::span<const double> coordinates);
_YKColor* newColour(int space, std::initializer_list<double> coordinates);

// An engine-made array of colours: one malloc'ed block, as callers release it.
_YKColor** newColourArray(int count);
// Hands the colours over as such an array; null for none.
_YKColor** toColourArray(std::vector<Ref<_YKColor>> colours);
std::vector<Ref<_YKColor>> shareColours(_YKColor* const* colours, int count);

// Callers hand spectra over without their wavelengths: 31, 36 and 41 samples tell an instrument's range. Others have
// none.
SpectralSampling usualSampling(int count);

// Coordinates that a colour space has by itself; 0 for spectra, undefined and unknown spaces.
int fixedCoordinateCount(int space);
