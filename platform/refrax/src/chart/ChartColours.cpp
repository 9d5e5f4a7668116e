/*
 * Holds a chart's patches as device values and predicts how such values look, in Lab and sRGB. The
 * constructor takes the colour space from the first patch, holds the others to it and ends with
 * setExtraInks, which for ink charts builds the press model from paper and solids. Predictions go
 * through that model where there is one, and otherwise through the sRGB formulas. New extra inks
 * rebuild the model, so later predictions follow them.
 */
#include "chart/ChartColours.h"

#include "core/Colour.h"
#include "core/Guard.h"

#include <algorithm>

#include <strings.h>

namespace {

constexpr int processInks = 4;
constexpr Triple coatedPaper{95, 0, 0};
constexpr Triple processSolids[processInks] = {{56, -36, -48}, {48, 75, -1}, {89, -5, 95}, {16, 0, 0}};

constexpr struct {
    const char* name;
    Triple lab;
} usualInks[] = {{"Orange", {68.02, 43.06, 68.15}},
                 {"Green", {87.82, -81.04, 71.47}},
                 {"Red", {54.28, 78.98, 64.91}},
                 {"Blue", {29.57, 67.02, -128}}};

// Two inks of one name would land on one plate.
std::string plateName(const std::string& wanted, const std::vector<ExtraInk>& earlier) {
    // The empty name counts as taken, so no plate goes without one. All and None have special
    // meanings as separation names in PostScript and PDF.
    std::vector<std::string> taken{"", "Cyan", "Magenta", "Yellow", "Black", "All", "None"};
    for (const ExtraInk& ink : earlier)
        taken.push_back(ink.name);
    std::string name = wanted;
    // Case makes no difference. A second extra ink called "cyan" becomes "cyan 6", and a nameless
    // first one "Ink 5"; if that is taken too, the number is added again.
    while (std::ranges::any_of(taken, [&](const std::string& one) { return !strcasecmp(one.c_str(), name.c_str()); }))
        name = (name.empty() ? "Ink" : name) + " " + std::to_string(processInks + earlier.size() + 1);
    return name;
}

} // namespace

ChartColours::ChartColours(_YKColor* const* colours, int count) {
    require(colours && count > 0 && colours[0]);
    _space = colours[0]->space;
    require(_space == YK_RGB || _space == YK_CMYK || (_space >= YK_5COLOR && _space <= YK_8COLOR));
    _patches.reserve(count);
    for (const _YKColor* colour : std::span(colours, count)) {
        require(colour && colour->space == _space);
        DeviceValues& patch = _patches.emplace_back();
        for (int channel = 0; channel < colour->count; ++channel) {
            // Tested before clamping, because std::clamp lets NaN through.
            require(std::isfinite((*colour)[channel]));
            patch[channel] = std::clamp((*colour)[channel], 0.0, fullScale());
        }
    }
    setExtraInks({});
}

int ChartColours::channels() const {
    return fixedCoordinateCount(_space);
}

void ChartColours::setExtraInks(const std::vector<ExtraInk>& inks) {
    if (_space == YK_RGB)
        return;
    _extraInks.clear();
    std::vector<Triple> solids(std::begin(processSolids), std::end(processSolids));
    for (std::size_t i = 0; int(i) < channels() - processInks; ++i) {
        // Missing inks are filled in from the usual ones by position, and surplus ones are
        // ignored.
        const ExtraInk ink = i < inks.size() ? inks[i] : ExtraInk{usualInks[i].name, usualInks[i].lab};
        _extraInks.push_back({plateName(ink.name, _extraInks), ink.lab});
        solids.push_back(ink.lab);
    }
    _press.emplace(_space, coatedPaper, solids);
}

DeviceValues ChartColours::grey(double rgb, double blackInk) const {
    return _space == YK_RGB ? DeviceValues{rgb, rgb, rgb} : DeviceValues{0, 0, 0, blackInk};
}

Triple ChartColours::lab(const DeviceValues& colour) const {
    if (_press)
        return _press->labOnPaper(colour);
    const Triple linear{srgbDecoded(colour[0] / 255), srgbDecoded(colour[1] / 255), srgbDecoded(colour[2] / 255)};
    return xyzToLab(srgbToXyz * linear, whiteD65);
}

Triple ChartColours::srgb(const DeviceValues& colour) const {
    // Press colours are relative to D50 and sRGB to D65, so white would turn yellowish without
    // this.
    static const Matrix3 toD65 = adaptation(whiteD50, whiteD65);
    return _press ? xyzToSrgb(toD65 * labToXyz(lab(colour))) : Triple{colour[0], colour[1], colour[2]};
}

// Compass search over the four process inks.
DeviceValues ChartColours::substituteFor(const ExtraInk& ink) const {
    // Needs an ink chart, as _press is used without a test. The search starts from equal cyan,
    // magenta and yellow without black.
    DeviceValues best{50, 50, 50};
    double least = deltaE76(ink.lab, _press->lab(best));
    for (int step = 32; step > 0;) {
        const double before = least;
        for (int move = 0; move < 2 * processInks; ++move) {
            DeviceValues tried = best;
            // Even moves subtract and odd ones add: move 5 raises ink 2, yellow.
            tried[move / 2] = std::clamp(tried[move / 2] + (move % 2 ? step : -step), 0.0, 100.0);
            if (const double error = deltaE76(ink.lab, _press->lab(tried)); error < least) {
                least = error;
                best = tried;
            }
        }
        // The step is halved after a round without gain, from 32 down to 1, and then integer
        // division makes it 0 and ends the search.
        if (!(least < before))
            step /= 2;
    }
    return best;
}
