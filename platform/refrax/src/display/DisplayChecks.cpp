#include "display/DisplayChecks.h"

#include "core/Guard.h"

#include <algorithm>
#include <set>

namespace {

// Differences in CIEDE2000
constexpr double plainlyWrong = 2.5; // of one reading
constexpr double usualAtMost = 1;    // of half of them

bool isWhite(const DisplayReading& reading) {
    return reading.drive == Triple{1, 1, 1};
}

// Says what is wrong with readings of white that fit no others.
RFStatus faultOfWhite(const DisplayReadings& readings) {
    constexpr double alike = 1.15;
    std::vector<double> whites;
    double brightest = 0;
    for (const DisplayReading& reading : readings) {
        if (isWhite(reading))
            whites.push_back(reading.xyz[1]);
        brightest = std::max(brightest, reading.xyz[1]);
    }
    const auto [least, most] = std::ranges::minmax(whites);
    if (most > alike * least)
        return YK_PATCHES_VARY;
    return brightest > alike * most ? YK_WHITE_DARKER_THAN_PATCHES : YK_TARGET_DATA_INVALID;
}

// How far luminances next to black usually lie from the model: the instrument's noise, which darkness doesn't lessen.
double scatterInTheDark(const DisplayModel& model, const DisplayReadings& readings) {
    constexpr std::size_t count = 15;
    std::vector<std::pair<double, double>> errors; // by what should have been read
    for (const DisplayReading& reading : readings) {
        const double expected = model.xyz(reading.drive)[1];
        errors.emplace_back(expected, std::abs(reading.xyz[1] - expected));
    }
    std::ranges::sort(errors);
    std::vector<double> ofDarkest;
    for (std::size_t i = 0; i < std::min(count, errors.size()); ++i)
        ofDarkest.push_back(errors[i].second);
    return median(ofDarkest);
}

} // namespace

double median(std::vector<double> values) {
    const auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
    std::ranges::nth_element(values, middle);
    return *middle;
}

void requireEnough(const DisplayReadings& readings) {
    constexpr std::size_t fewestPoints = 5;
    require(std::ranges::any_of(readings, isWhite), YK_NO_WHITE_PATCH);
    for (int channel = 0; channel < 3; ++channel) {
        std::set<double> drives;
        for (const DisplayReading& reading : readings)
            drives.insert(reading.drive[channel]);
        require(drives.size() >= fewestPoints, YK_TARGET_DATA_INVALID);
    }
}

void requireSteady(const LightChange& change) {
    constexpr double warmingUp = 0.045, unseen = 0.002;
    const auto [x, y, z] = change.backlight;
    const bool keepsItsColour = std::abs(x - y) < warmingUp / 2 && std::abs(z - y) < warmingUp;
    require(std::abs(y) < warmingUp && keepsItsColour && std::abs(change.stray) < unseen, YK_TARGET_DATA_INVALID);
}

void requireAgreement(const DisplayModel& model, const DisplayReadings& readings) {
    const Triple white = model.white();
    require(std::ranges::all_of(white, [](double value) { return value > 0; }), YK_TARGET_DATA_INVALID);
    std::vector<double> differences;
    constexpr double unusual = 6, usual = 2; // times the scatter
    constexpr double invisible = 0.002;      // as a share of white
    // More than that is no noise: light from elsewhere fell on most of the dark patches.
    const double scatter = std::min(scatterInTheDark(model, readings), invisible * white[1]);
    const double darkest = model.black()[1] - unusual * scatter;
    const auto isWithin = [](double distance, const Triple& read, const Triple& expected) {
        return std::ranges::equal(read, expected, [=](double a, double b) { return std::abs(a - b) < distance; });
    };
    std::ptrdiff_t misread = 0;
    bool whiteSeen = false, darkerThanBlack = false;
    for (const DisplayReading& reading : readings) {
        const Triple expected = model.xyz(reading.drive);
        differences.push_back(deltaE2000(xyzToLab(expected, white), xyzToLab(reading.xyz, white)));
        // In the dark a little noise looks like another colour.
        const bool fits = differences.back() < plainlyWrong || isWithin(unusual * scatter, reading.xyz, expected);
        if (isWithin(std::min(usual * scatter, invisible * white[1]), reading.xyz, expected))
            differences.back() = 0; // also where that is so of half of them
        misread += !fits;
        whiteSeen |= fits && isWhite(reading);
        // No mishap makes black darker. If it reads so, it is the others that had light from elsewhere.
        darkerThanBlack |= !fits && reading.drive == Triple{} && reading.xyz[1] < darkest;
    }
    require(whiteSeen, whiteSeen ? YK_OK : faultOfWhite(readings));
    require(std::size_t(misread) <= mostMisread(readings.size()) && !darkerThanBlack, YK_TARGET_DATA_INVALID);
    require(median(differences) < usualAtMost, YK_TARGET_DATA_INVALID);
}

void requireDisplay(const DisplayModel& model) {
    const Triple white = model.white();
    require(white[1] >= leastContrast * model.black()[1], YK_TARGET_DATA_INVALID);

    // In the colours of sRGB each primary is mostly what its name says, and has its share of white.
    constexpr double leastShare = 0.05;
    const Matrix3 primaries = srgbToXyz.inverse() * model.primaries();
    for (int channel = 0; channel < 3; ++channel) {
        const double own = primaries.m[4 * channel];
        const double others =
            std::max(primaries.m[3 * ((channel + 1) % 3) + channel], primaries.m[3 * ((channel + 2) % 3) + channel]);
        require(own > leastShare * white[1] && own > 1.2 * others, YK_TARGET_DATA_INVALID);
    }

    constexpr int steps = 64;
    constexpr double wobble = 1; // in L*, where a curve is flat
    double lightest = 0;
    for (int i = 0; i <= steps; ++i) {
        const double grey = double(i) / steps, lightness = xyzToLab(model.xyz({grey, grey, grey}), white)[0];
        require(lightness > lightest - wobble, YK_TARGET_DATA_INVALID);
        lightest = std::max(lightest, lightness);
    }
}
