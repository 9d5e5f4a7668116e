/*
 * Holds colours, their coordinates and the named maps attached to them, and exports them as
 * reference-counted handles. Exported functions check their arguments inside guarded, which turns
 * exceptions into a status, and then work on the object. A map belongs to one colour at most: the
 * colour's list and the map's owner pointer refer to each other, and whatever changes one has to
 * change the other. Arrays given to callers are allocated with calloc and hold one reference per
 * colour.
 */
#include "core/Colour.h"

#include "core/Guard.h"

#include <algorithm>

namespace {

constexpr int largestCoordinateCount = 100;

// Coordinates by colour-space code; 0 where there is no such space.
constexpr std::array<signed char, YK_UNDEFINED> coordinateCounts = [] {
    std::array<signed char, YK_UNDEFINED> counts{};
    for (const int space : {YK_XYZ, YK_LAB, YK_LUV, YK_YCBCR, YK_YXY, YK_RGB, YK_HSV, YK_HLS, YK_CMY, YK_LCH})
        counts[space] = 3;
    // Relies on the density codes being consecutive, as does the loop over the ink counts below.
    for (int density = YK_DENSITY_VISUAL; density <= YK_DENSITY_I; ++density)
        counts[density] = 3;
    counts[YK_GRAY] = 1;
    counts[YK_CHROMATICITY_XY] = counts[YK_CHROMATICITY_UV] = 2;
    for (int inks = 5; inks <= 8; ++inks)
        counts[YK_5COLOR + inks - 5] = inks;
    counts[YK_CMYK] = 4;
    counts[YK_SPECTRAL] = 36;
    return counts;
}();

// YK_UNDEFINED is the size of the table, so that code falls outside it and gives 0, like negative
// ones.
int knownCoordinateCount(int space) {
    return space >= 0 && space < int(coordinateCounts.size()) ? coordinateCounts[space] : 0;
}

bool holds(int space, int count) {
    if (count < 1 || count > largestCoordinateCount)
        return false;
    // Spectra may have any length within the limit, although the table lists 36 for them: 41
    // samples are accepted here.
    if (space == YK_SPECTRAL || space == YK_UNDEFINED)
        return true;
    return knownCoordinateCount(space) == count;
}

} // namespace

// The sampling is worked out from the member count, so count must stay declared ahead of sampling.
_YKColor::_YKColor(int space, std::span<const double> coordinates)
    : space(space)
    , count(int(coordinates.size()))
    , sampling(space == YK_SPECTRAL ? usualSampling(count) : SpectralSampling()) {
    // coordinates() chooses its storage by whether far is empty, so far needs its size before the
    // copy: 36 values stay inside the object, 41 go to far.
    if (count > inlineCoordinates)
        far.resize(count);
    std::ranges::copy(coordinates, this->coordinates().begin());
}

// The new colour starts with a reference count of its own. The sampling is copied as well, since
// the source may have one that its count alone would not give. Should copying the maps fail, the
// destructor still runs and releases those already attached.
_YKColor::_YKColor(const _YKColor& other)
    : _YKColor(other.space, other.coordinates()) {
    sampling = other.sampling;
    emissive = other.emissive;
    hasWhitePoint = other.hasWhitePoint;
    whitePoint = other.whitePoint;
    copyUserMaps(other);
}

_YKColor::~_YKColor() {
    for (const UserMap& userMap : userMaps()) {
        // Someone else may still hold a reference to the map, and its owner pointer must not
        // outlive the colour.
        userMap.map->owner = nullptr;
        userMap.map->release();
    }
}

_YKNameValueMap* _YKColor::userMap(std::string_view name) const {
    const UserMap* found = maps.find(name);
    return found ? found->map : nullptr;
}

// Takes the caller's reference without adding one; the map must not be null. A map that already
// sits in a colour, this one included, leaves its old name, and a map already stored under the
// name is released.
void _YKColor::setUserMap(std::string_view name, _YKNameValueMap* map) {
    if (userMap(name) == map)
        return;
    maps[name];       // nothing may fail once the map has changed hands
    if (map->owner) { // it moves here from where it was
        // detach() gives up one reference; this one keeps the map alive meanwhile and becomes the
        // new entry's.
        map->retain();
        map->owner->detach(map);
    }
    // Looked up afresh, because detaching from this same colour may have moved the entries.
    _YKNameValueMap* const old = std::exchange(maps[name].map, map);
    map->owner = this;
    if (old) {
        old->owner = nullptr;
        old->release();
    }
}

void _YKColor::copyUserMaps(const _YKColor& other) {
    for (const UserMap& userMap : other.userMaps()) {
        // A map has a single owner, so the colour gets a copy. The Ref frees it if append or
        // setUserMap throws, and lets go only after the colour has taken it over.
        auto copy = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
        copy->append(*userMap.map);
        setUserMap(userMap.name, copy.get());
        copy.detach();
    }
}

void _YKColor::swapUserMaps(_YKColor& other) {
    std::swap(maps, other.maps);
    // The lists have changed places, but the maps still name their former colours.
    for (_YKColor* colour : {this, &other})
        for (const UserMap& userMap : colour->userMaps())
            userMap.map->owner = colour;
}

// The map must be attached to this colour. The release comes last, since it may delete the map.
void _YKColor::detach(_YKNameValueMap* map) {
    maps.erase(std::size_t(std::ranges::find(userMaps(), map, &UserMap::map) - userMaps().begin()));
    map->owner = nullptr;
    map->release();
}

_YKColor* newColour(int space, std::span<const double> coordinates) {
    return new _YKColor(space, coordinates);
}

_YKColor* newColour(int space, std::initializer_list<double> coordinates) {
    return newColour(space, std::span(coordinates.begin(), coordinates.size()));
}

_YKColor** newColourArray(int count) {
    // At least one element, so that null means failure even for a count of 0.
    auto** array = static_cast<_YKColor**>(std::calloc(std::max(count, 1), sizeof(_YKColor*)));
    require(array, YK_FAILURE);
    return array;
}

_YKColor** toColourArray(std::vector<Ref<_YKColor>> colours) {
    if (colours.empty())
        return nullptr;
    // If this throws, the vector still owns the colours and releases them; nothing after it can
    // fail.
    _YKColor** array = newColourArray(int(colours.size()));
    std::ranges::transform(colours, array, &Ref<_YKColor>::detach);
    return array;
}

std::vector<Ref<_YKColor>> shareColours(_YKColor* const* colours, int count) {
    require(count >= 0 && (colours || count == 0));
    std::vector<Ref<_YKColor>> shared;
    shared.reserve(count);
    for (_YKColor* colour : std::span(colours, count)) {
        // On a null entry, the references taken so far are released along with the vector.
        require(colour);
        shared.push_back(Ref<_YKColor>::share(colour));
    }
    return shared;
}

SpectralSampling usualSampling(int count) {
    // The last wavelength is first + (count - 1) * interval: 36 samples reach 380 + 35 * 10 = 730.
    switch (count) {
    case 31:
        return {400, 700, 10};
    case 36:
        return {380, 730, 10};
    case 41:
        return {380, 780, 10};
    }
    return {};
}

int fixedCoordinateCount(int space) {
    return space == YK_SPECTRAL ? 0 : knownCoordinateCount(space);
}

_YKColor* YKColorCreate(const double* coordinates, int count, int colorSpace, int, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(coordinates && holds(colorSpace, count));
        return newColour(colorSpace, std::span(coordinates, count));
    });
}

_YKColor* YKColorCopy(_YKColor* color, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(color);
        return new _YKColor(*color);
    });
}

void YKColorRelease(_YKColor* color) {
    releaseHandle(color);
}

int YKColorGetColorSpace(_YKColor* color, RFStatus* status) {
    return color ? answer(status, YK_OK, color->space) : answer(status, YK_BAD_PARAMETER, int(YK_UNDEFINED));
}

int YKColorGetNumberOfCoordinates(_YKColor* color, RFStatus* status) {
    return color ? answer(status, YK_OK, color->count) : answer(status, YK_BAD_PARAMETER, 0);
}

void YKColorGetCoordinates(_YKColor* color, double* coordinates, RFStatus* status) {
    guarded(status, [&] {
        require(color && coordinates);
        // The caller's buffer needs room for as many values as YKColorGetNumberOfCoordinates
        // reports.
        std::ranges::copy(color->coordinates(), coordinates);
    });
}

void YKColorGetSpectralParams(_YKColor* color, double* first, double* last, double* interval, RFStatus* status) {
    guarded(status, [&] {
        // Colours without a known sampling have the interval 0 and are refused.
        require(color && first && last && interval && color->sampling.interval > 0);
        *first = color->sampling.first;
        *last = color->sampling.last;
        *interval = color->sampling.interval;
    });
}

// For spectra this answers the table's 36, where fixedCoordinateCount gives 0. For a space without
// a known count it returns false and leaves *count alone.
bool YKColorSpaceCoordinateCount(int colorSpace, int* count) {
    const int known = knownCoordinateCount(colorSpace);
    if (known && count)
        *count = known;
    return known;
}

void YKColorAddUserMap(_YKColor* color, _YKUniString* name, _YKNameValueMap* map, RFStatus* status) {
    guarded(status, [&] {
        require(color && name && map);
        // On success the caller's reference now belongs to the colour.
        color->setUserMap(name->utf8, map);
    });
}

_YKNameValueMap* YKColorGetUserMap(_YKColor* color, _YKUniString* name, RFStatus* status) {
    return guarded<_YKNameValueMap*>(status, nullptr, [&] {
        require(color && name);
        // The map stays the colour's, with no reference added for the caller. A name without a map
        // gives null with the status YK_OK.
        return color->userMap(name->utf8);
    });
}

void YKColorSetWhitePoint(_YKColor* color, const double xyz[3], RFStatus* status) {
    guarded(status, [&] {
        require(color && xyz);
        std::copy_n(xyz, 3, color->whitePoint.begin());
        color->hasWhitePoint = true;
    });
}

void YKColorSetEmmisive(_YKColor* color, bool emissive, RFStatus* status) {
    guarded(status, [&] {
        require(color);
        color->emissive = emissive;
    });
}

void YKReleaseChart(_YKColor** colors, int count) {
    if (!colors)
        return;
    // Null entries are skipped, so a partly filled array can be released too.
    for (int i = 0; i < count; ++i)
        releaseHandle(colors[i]);
    std::free(colors);
}
