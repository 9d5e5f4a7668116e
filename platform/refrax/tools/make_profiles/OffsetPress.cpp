#include "OffsetPress.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int inks = 4;

// Lab of paper and solids, alone and over each other: bit 0 is cyan, 1 magenta, 2 yellow, 3 black.
constexpr std::array<Triple, 1 << inks> solids{{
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

// Inks act on three bands of the light. Within a band it is square roots that add up by area: so far does the light
// spread in coated paper.
Triple rootsOf(const Triple& lab) {
    Triple bands = coneMatrix(YK_ADAPT_SHARP) * labToXyz(lab);
    for (double& band : bands)
        band = std::sqrt(std::max(band, 0.0));
    return bands;
}

Triple printedLab(const std::array<double, inks>& coverage) {
    Triple sum{};
    for (std::size_t mixture = 0; mixture < solids.size(); ++mixture) {
        double area = 1;
        for (int ink = 0; ink < inks; ++ink)
            area *= mixture >> ink & 1 ? coverage[ink] : 1 - coverage[ink];
        const Triple solid = rootsOf(solids[mixture]);
        for (int band = 0; band < 3; ++band)
            sum[band] += area * solid[band];
    }
    return xyzToLab(coneMatrix(YK_ADAPT_SHARP).inverse() * Triple{sum[0] * sum[0], sum[1] * sum[1], sum[2] * sum[2]});
}

} // namespace

std::vector<ChartPatch> offsetChart() {
    constexpr int steps = 5;
    constexpr double solidWeight = 100; // everybody knows these colours
    std::vector<ChartPatch> chart;
    for (int patch = 0; patch < steps * steps * steps * steps; ++patch) {
        std::array<double, inks> coverage;
        for (int ink = 0, rest = patch; ink < inks; ++ink, rest /= steps)
            coverage[ink] = double(rest % steps) / (steps - 1);
        ChartPatch& added = chart.emplace_back(ChartPatch{{}, printedLab(coverage)});
        std::ranges::transform(coverage, added.device.begin(), [](double share) { return 100 * share; });
        if (std::ranges::all_of(coverage, [](double share) { return share == 0 || share == 1; }))
            added.weight = solidWeight;
    }
    return chart;
}
