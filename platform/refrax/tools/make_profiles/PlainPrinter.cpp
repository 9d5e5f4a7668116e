/*
 * Predicts the colour of ink percentages on coated paper and builds a printer profile from the
 * prediction. Colours become square roots of three light bands, are mixed there by area, and are
 * squared again on the way back to XYZ. The forward table samples this model; the backward table
 * inverts it ink by ink through separated(), and the gamut table marks where that inversion
 * misses. Lab values in the tables are relative to the paper, while the solids are not.
 */
#include "PlainPrinter.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int processInks = 4, black = 3;

// Lab of paper and solids on coated paper, alone and over each other: bit 0 is cyan, 1 magenta, 2 yellow, 3 black.
constexpr std::array<Triple, 1 << processInks> solids{{
    {95.00, 1.50, -6.00},
    {56.12, -34.90, -52.52},
    {48.06, 75.29, -5.18},
    {24.74, 21.12, -47.45},
    {88.94, -4.04, 92.37},
    {49.45, -65.93, 24.34},
    {47.99, 69.33, 45.87},
    {23.26, -1.43, -1.68},
    {16.00, 0.07, -0.33},
    {12.18, -3.46, -6.20},
    {13.30, 8.89, 4.27},
    {11.43, 5.76, 0.01},
    {15.37, -3.20, 6.36},
    {12.95, -8.05, 3.02},
    {14.07, 3.45, 7.04},
    {12.71, 0.53, 4.89},
}};
constexpr Triple paper = labToXyz(solids[0]);

// Inks act on three bands of the light. Within a band it is square roots that add up by area: so far does the light
// spread in coated paper.
Triple rootsOf(const Triple& xyz) {
    // A negative band would make the square root NaN. The floor leaves a root of about 0.003
    // instead.
    constexpr double least = 1e-5;
    Triple bands = coneMatrix(YK_ADAPT_SHARP) * xyz;
    for (double& band : bands)
        band = std::sqrt(std::max(band, least));
    return bands;
}

Triple solidRoots(std::size_t mixture) {
    // Converted once, at the first call, because roots() asks for these values in its innermost
    // loop.
    static const auto all = [] {
        std::array<Triple, solids.size()> roots;
        std::ranges::transform(solids, roots.begin(), [](const Triple& lab) { return rootsOf(labToXyz(lab)); });
        return roots;
    }();
    return all[mixture];
}

double dot(const Triple& a, const Triple& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

// Profiles hold printed colours as seen against their paper.
Triple labOnPaper(const Triple& xyz) {
    return xyzToLab(xyz, paper);
}

// Gives 0 to 1. A neutral L* of 38 has depth (62 - 38) / 48 = 0.5, and 0.5 to the power 1.5 is
// about 0.35. Chroma 50 halves that, and from chroma 100 on there is no black.
double blackShare(const Triple& lab) {
    constexpr double begins = 62, full = 14, mostChroma = 100;
    const double depth = std::clamp((begins - lab[0]) / (begins - full), 0.0, 1.0);
    return std::pow(depth, 1.5) * std::max(0.0, 1 - std::hypot(lab[1], lab[2]) / mostChroma);
}

} // namespace

PlainPrinter::PlainPrinter(std::span<const ExtraInk> inks)
    : extraInks(inks.begin(), inks.end()) {
    const Triple white = solidRoots(0);
    for (const ExtraInk& ink : extraInks) {
        const Triple solid = rootsOf(labToXyz(ink.lab));
        // Dividing by the paper's roots gives a factor for each band, so a full extra ink on bare
        // paper comes out as its own solid.
        extraRoots.push_back({solid[0] / white[0], solid[1] / white[1], solid[2] / white[2]});
    }
}

// Needs one percentage for each process ink and then one for each extra ink. The areas of the 16
// mixtures add up to 1: cyan and magenta at 50 alone give 0.25 each to paper, cyan, magenta and
// their overprint. Extra inks then act as filters over the sum, with factor 1 at 0 percent and
// their full factor at 100.
Triple PlainPrinter::roots(std::span<const double> inks) const {
    Triple sum{};
    for (std::size_t mixture = 0; mixture < solids.size(); ++mixture) {
        double area = 1;
        for (int ink = 0; ink < processInks; ++ink)
            area *= mixture >> ink & 1 ? inks[ink] / 100 : 1 - inks[ink] / 100;
        for (int band = 0; band < 3; ++band)
            sum[band] += area * solidRoots(mixture)[band];
    }
    for (std::size_t extra = 0; extra < extraRoots.size(); ++extra)
        for (int band = 0; band < 3; ++band)
            sum[band] *= std::lerp(1, extraRoots[extra][band], inks[processInks + extra] / 100);
    return sum;
}

Triple PlainPrinter::xyz(std::span<const double> inks) const {
    static const Matrix3 xyzOfBands = coneMatrix(YK_ADAPT_SHARP).inverse();
    const Triple root = roots(inks);
    return xyzOfBands * Triple{root[0] * root[0], root[1] * root[1], root[2] * root[2]};
}

// Each ink changes the roots along a straight line while the others stay: the best amount of one follows at once, and
// after some rounds nothing moves any more.
std::array<double, 4> PlainPrinter::separated(const Triple& xyz) const {
    constexpr int rounds = 15;
    constexpr double least = 15; // L* that black alone still reaches
    Triple lab = labOnPaper(xyz);
    // Darker wishes are lifted to this lightness before black is chosen and the target roots are
    // computed, so both start from the same colour.
    lab[0] = std::max(lab[0], least);
    const Triple wanted = rootsOf(labToXyz(lab, paper));
    // The extra inks keep 0 throughout, but roots() reads their places.
    std::vector<double> inks(processInks + extraInks.size());
    // Black is settled here and stays fixed; the rounds fit the three coloured inks around it.
    inks[black] = 100 * blackShare(lab);
    for (int round = 0; round < rounds; ++round)
        for (int ink = 0; ink < black; ++ink) {
            inks[ink] = 100;
            const Triple with = roots(inks);
            inks[ink] = 0;
            const Triple without = roots(inks);
            const Triple effect{with[0] - without[0], with[1] - without[1], with[2] - without[2]};
            const Triple missing{wanted[0] - without[0], wanted[1] - without[1], wanted[2] - without[2]};
            // Least squares over the three bands: the missing change is projected on the effect of
            // the full ink. If the ink lowers a single band by 0.6 and 0.3 is wanted, the amount
            // is 50. The next ink already sees this new amount, which is why several rounds are
            // needed.
            inks[ink] = std::clamp(100 * dot(missing, effect) / dot(effect, effect), 0.0, 100.0);
        }
    return {inks[0], inks[1], inks[2], inks[3]};
}

ProfileTable PlainPrinter::deviceToColour() const {
    constexpr int spaces[] = {YK_CMYK, YK_5COLOR, YK_6COLOR, YK_7COLOR, YK_8COLOR};
    // The number of extra inks, 0 to 4, selects both space and grid. The grid gets coarser because
    // nodes multiply with each ink: 11 points for four inks make 14641 nodes, 4 points for eight
    // make 65536.
    constexpr int gridPoints[] = {11, 8, 6, 5, 4};
    ProfileTable table(spaces[extraInks.size()], YK_LAB, gridPoints[extraInks.size()]);
    std::vector<double> inks(table.inputs);
    for (std::size_t node = 0; node < table.size(); ++node) {
        table.colourAt(node, inks.data());
        std::ranges::copy(labOnPaper(xyz(inks)), table[node].begin());
    }
    return table;
}

ProfileWriter PlainPrinter::profile() const {
    constexpr int gridPoints = 17;
    constexpr double surface = 3; // Delta E up to which a colour counts as printable
    const ProfileTable forward = deviceToColour();
    ProfileTable backward(YK_LAB, forward.inputSpace, gridPoints), gamut(YK_LAB, YK_GRAY, gridPoints);
    for (std::size_t node = 0; node < backward.size(); ++node) {
        Triple lab;
        backward.colourAt(node, lab.data());
        // Starts at zero and receives four values, so the backward table does not use extra inks.
        std::vector<double> inks(forward.inputs);
        std::ranges::copy(separated(labToXyz(lab, paper)), inks.begin());
        std::ranges::copy(inks, backward[node].begin());
        // The inks found are printed again by the model. A result more than 3 away from the wish
        // gets 255, out of gamut; otherwise 0.
        gamut[node][0] = deltaE76(lab, labOnPaper(xyz(inks))) > surface ? 255 : 0;
    }

    ProfileWriter writer(ProfileClass::Printer, forward.inputSpace, YK_LAB, 2);
    writer.setWhitePoint(paper);
    // The three intents share the same tables.
    for (const int intent : {0, 1, 2}) {
        writer.setDeviceToColour(intent, forward);
        writer.setColourToDevice(intent, backward);
    }
    writer.setGamut(gamut);
    return writer;
}
