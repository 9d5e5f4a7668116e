// The colours that a picture is made of.

#include "core/Guard.h"
#include "core/Text.h"
#include "preview/PictureFile.h"
#include "profile/Transform.h"

#include <refrax/chart.h>

#include <algorithm>
#include <atomic>
#include <map>

namespace {

std::atomic<int> wantedColours = 0;

struct Colour {
    Triple lab{};
    double frequency = 0; // pixels

    void add(const Triple& other, double pixels) {
        frequency += pixels;
        for (int i = 0; i < 3; ++i)
            lab[i] += (other[i] - lab[i]) * pixels / frequency;
    }
};

Triple labOfSrgb(const Triple& rgb) {
    static const Matrix3 toXyz = adaptation(whiteD65, whiteD50) * srgbToXyz;
    return xyzToLab(toXyz * Triple{srgbDecoded(rgb[0] / 255), srgbDecoded(rgb[1] / 255), srgbDecoded(rgb[2] / 255)});
}

// Single pixels from all over the picture: means of several would bring in colours that it hasn't got.
std::vector<Triple> pixelColours(const Picture& picture) {
    constexpr int side = 256;
    const int step = (std::max(picture.width, picture.height) + side - 1) / side;
    const auto first = [step](int length) { return std::min(step / 2, length - 1); }; // of a mere line, too
    std::vector<double> device;
    for (int y = first(picture.height); y < picture.height; y += step)
        for (int x = first(picture.width); x < picture.width; x += step) {
            const std::uint8_t* pixel = &picture.pixels[y * picture.rowSize() + x * picture.samples];
            for (int sample = 0; sample < picture.samples; ++sample)
                device.push_back(pixel[sample] * fullValue(picture.space) / 255);
        }

    std::vector<Triple> lab(device.size() / picture.samples);
    if (picture.profile.empty()) {
        require(picture.space == YK_RGB || picture.space == YK_GRAY, YK_IMAGE_WITHOUT_PROFILE);
        for (std::size_t i = 0; i < lab.size(); ++i) {
            const double* rgb = &device[i * picture.samples];
            lab[i] = labOfSrgb(picture.space == YK_RGB ? Triple{rgb[0], rgb[1], rgb[2]} : Triple{*rgb, *rgb, *rgb});
        }
        return lab;
    }
    const auto profile = _YKProfile::fromBytes(picture.profile);
    require(profile->colorSpace() == picture.space, spaceMismatch);
    _YKTransform::toLab(profile, INTENT_RELATIVE_COLORIMETRIC)->apply(device.data(), lab.front().data(), lab.size());
    return lab;
}

// Colours that nobody can tell apart count as one. The most frequent come first.
std::vector<Colour> distinctColours(const Picture& picture) {
    std::map<std::array<long, 3>, Colour> cells;
    for (const Triple& lab : pixelColours(picture)) {
        constexpr double cell = 2; // Delta E
        cells[{std::lround(lab[0] / cell), std::lround(lab[1] / cell), std::lround(lab[2] / cell)}].add(lab, 1);
    }
    std::vector<Colour> colours;
    for (const auto& [place, colour] : cells)
        colours.push_back(colour);
    std::ranges::stable_sort(colours, std::greater(), &Colour::frequency);
    return colours;
}

double squaredDistance(const Triple& a, const Triple& b) {
    const double L = a[0] - b[0], A = a[1] - b[1], B = a[2] - b[2];
    return L * L + A * A + B * B;
}

// The inmost of all loops here
std::size_t nearest(const std::vector<Colour>& colours, const Triple& lab) {
    std::size_t best = 0;
    double least = squaredDistance(colours[0].lab, lab);
    for (std::size_t i = 1; i < colours.size(); ++i)
        if (const double distance = squaredDistance(colours[i].lab, lab); distance < least) {
            least = distance;
            best = i;
        }
    return best;
}

// The most frequent colours that lie well apart; where there are too few of them, closer ones join.
std::vector<Colour> startingColours(const std::vector<Colour>& colours, std::size_t count) {
    std::vector<Colour> chosen{colours.front()};
    for (double distance = 8; chosen.size() < count && distance > 1; distance /= 2)
        for (const Colour& colour : colours)
            if (chosen.size() < count && deltaE76(chosen[nearest(chosen, colour.lab)].lab, colour.lab) >= distance)
                chosen.push_back(colour);
    return chosen;
}

// Each colour joins the nearest group, and each group becomes the mean of its colours, until they rest.
std::vector<Colour> dominantColours(const std::vector<Colour>& colours, std::size_t count) {
    std::vector<Colour> groups = startingColours(colours, count);
    constexpr int rounds = 20;
    for (int round = 0; round < rounds; ++round) {
        std::vector<Colour> next(groups.size());
        for (const Colour& colour : colours)
            next[nearest(groups, colour.lab)].add(colour.lab, colour.frequency);
        for (std::size_t i = 0; i < groups.size(); ++i)
            if (next[i].frequency == 0)
                next[i].lab = groups[i].lab;
        const bool resting = std::ranges::equal(groups, next, {}, &Colour::lab, &Colour::lab);
        groups = std::move(next);
        if (resting)
            break;
    }
    std::ranges::stable_sort(groups, std::greater(), &Colour::frequency);
    return groups;
}

} // namespace

void YKSetMaximumColorCountForImageExtraction(int count) {
    wantedColours = count;
}

// A picture of few colours gives them again and again until all are there that the caller has room for.
void YKExtractColorsFromImage(_YKUniString* image, double* lab, RFStatus* status) {
    guarded(status, [&] {
        const int count = wantedColours;
        require(image && lab && count > 0);
        const std::vector<Colour> found = dominantColours(distinctColours(readPicture(image->utf8)), count);
        for (int i = 0; i < count; ++i)
            std::ranges::copy(found[i % found.size()].lab, lab + 3 * i);
    });
}
