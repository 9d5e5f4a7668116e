#include "printer/PrinterTables.h"

#include "printer/Parallel.h"
#include "profile/IccProfile.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int curveSamples = 1024; // as many as the writer wants
constexpr int colourAxes = 3;

template<class Curve>
ToneCurve sampledCurve(const Curve& curve) {
    std::vector<double> samples(curveSamples);
    for (int i = 0; i < curveSamples; ++i)
        samples[i] = std::clamp<double>(curve(double(i) / (curveSamples - 1)), 0, 1);
    return ToneCurve::sampled(std::move(samples));
}

// RGB is the light that an ink leaves.
double inkShare(int deviceSpace, double deviceShare) {
    return deviceSpace == YK_RGB ? 1 - deviceShare : deviceShare;
}

// Where an amount of ink lies on its axis of the grid, and which amount lies there.
ToneCurve coverageCurve(const ForwardModel& model, int ink) {
    return sampledCurve([&](double share) {
        return inkShare(model.deviceSpace, model.coverage(ink, inkShare(model.deviceSpace, share)));
    });
}

ToneCurve amountCurve(const ForwardModel& model, int ink, double range) {
    return sampledCurve([&](double share) {
        return inkShare(model.deviceSpace, model.amount(ink, inkShare(model.deviceSpace, share) * (1 + 2 * range) - range));
    });
}

// Most printed colours are pale: the axes of a and b have their points closer together around grey. Both ways of the
// axis from -1 to 1.
constexpr double greyDensity = 0.65;

double colourAt(double place) {
    return place * (greyDensity + (1 - greyDensity) * place * place);
}

double placeOf(double colour) {
    double place = colour;
    for (int step = 0; step < 20; ++step)
        place -= (colourAt(place) - colour) / (greyDensity + 3 * (1 - greyDensity) * place * place);
    return place;
}

constexpr double mostColour = 128;

// From encoded Lab to the axes of the grid. White has to meet its point exactly: the curve gets there with a sample.
std::vector<ToneCurve> colourCurves(int bits) {
    const double whiteShare = bits == 8 ? 1 : 1019.0 / 1023;
    const double range = bits == 8 ? 255 : 65535 / 256.0;
    const ToneCurve lightness = sampledCurve([=](double share) { return share / whiteShare; });
    const ToneCurve colour =
        sampledCurve([=](double share) { return (placeOf((range * share - mostColour) / mostColour) + 1) / 2; });
    return {lightness, colour, colour};
}

Triple colourOfNode(std::size_t node, int gridPoints) {
    const double last = gridPoints - 1;
    const std::size_t b = node % gridPoints, a = node / gridPoints % gridPoints, l = node / gridPoints / gridPoints;
    return {100 * double(l) / last, mostColour * colourAt(2 * double(a) / last - 1),
            mostColour * colourAt(2 * double(b) / last - 1)};
}

} // namespace

int gridPointsToColour(int tableSize, int channels) {
    // By size from small to extra large, and by channels from 3 on.
    constexpr int points[4][6] = {
        {17, 9, 7, 5, 4, 3}, {25, 13, 8, 6, 5, 4}, {33, 17, 10, 7, 5, 4}, {45, 21, 11, 8, 6, 5}};
    const bool isNamed = tableSize >= 1 && tableSize <= 4;
    return points[isNamed ? tableSize - 1 : 1][channels - 3];
}

int gridPointsToDevice(int tableSize) {
    constexpr int points[] = {17, 25, 33, 45};
    return points[std::clamp(tableSize, 1, 4) - 1];
}

ProfileTable tableToColour(const ForwardModel& model, int gridPoints, int bits) {
    ProfileTable table(model.deviceSpace, YK_LAB, gridPoints, bits);
    for (int ink = 0; ink < model.channels; ++ink)
        table.inputCurves.push_back(coverageCurve(model, ink));
    std::vector<std::array<double, mostChannels>> amounts(gridPoints); // of each ink
    for (int point = 0; point < gridPoints; ++point)
        for (int ink = 0; ink < model.channels; ++ink)
            amounts[point][ink] = model.amount(ink, inkShare(model.deviceSpace, double(point) / (gridPoints - 1)));
    const std::size_t rows = table.size() / gridPoints;
    inParallel(rows, [&](std::size_t row) {
        InkAmounts inks{};
        std::size_t rest = row;
        for (int ink = model.channels - 2; ink >= 0; --ink, rest /= gridPoints)
            inks[ink] = amounts[rest % gridPoints][ink];
        for (int point = 0; point < gridPoints; ++point) {
            inks[model.channels - 1] = amounts[point][model.channels - 1];
            std::ranges::copy(model.print(inks).lab, table[row * gridPoints + point].begin());
        }
    });
    std::ranges::copy(Triple{100, 0, 0}, table[model.deviceSpace == YK_RGB ? table.size() - 1 : 0].begin());
    return table;
}

DeviceTables tablesToDevice(const Separator& separator, const ColourMapping& mapping, int gridPoints, int bits,
                            const RowDone& rowDone) {
    constexpr double surface = 3; // Delta E up to which a colour counts as printable
    const ForwardModel& model = separator.model;
    DeviceTables tables{{YK_LAB, model.deviceSpace, gridPoints, bits}, {YK_LAB, YK_GRAY, gridPoints, bits}};
    tables.toDevice.inputCurves = tables.gamut.inputCurves = colourCurves(bits);
    const double range = bits == 16 ? 170.0 / (1023 - 340) : 0;
    for (int ink = 0; ink < model.channels; ++ink)
        tables.toDevice.outputCurves.push_back(amountCurve(model, ink, range));
    inParallel(std::size_t(gridPoints) * gridPoints, [&](std::size_t row) {
        for (std::size_t node = row * gridPoints; node < (row + 1) * gridPoints; ++node) {
            const Triple lab = colourOfNode(node, gridPoints);
            const Triple mapped = mapping(lab);
            const Separator::Print print = separator.print(mapped);
            InkAmounts cover{}; for(int ink=0;ink<model.channels;++ink)cover[ink]=model.coverage(ink,print.amounts[ink]);
            static const double A=getenv("AA")?atof(getenv("AA")):10, B=getenv("BB")?atof(getenv("BB")):25;
            const double d=deltaE76(mapped,print.lab);
            if (range>0 && d > 0.05 && d<B){
                const double f=std::clamp((B-d)/(B-A),0.,1.);
                static const double H=getenv("HH")?atof(getenv("HH")):5; const double h=std::min(1.0,H/d); Triple in; for(int t=0;t<3;++t)in[t]=print.lab[t]+h*(print.lab[t]-mapped[t]); const auto inner=separator.print(in);
                for(double ff=f;ff>0.01;ff/=2){ InkAmounts v=cover; double sum=0; for(int ink=0;ink<model.channels;++ink){ v[ink]+=ff/h*(cover[ink]-model.coverage(ink,inner.amounts[ink])); v[ink]=std::clamp(v[ink],-range,1+range); sum+= v[ink]>1?v[ink]:model.amount(ink,std::max(0.,v[ink])); }
                   if(sum<=separator.limit()+1e-6){cover=v;break;} }
            }
            for (int ink = 0; ink < model.channels; ++ink)
                tables.toDevice[node][ink] = float(
                    fullValue(model.deviceSpace) *
                    inkShare(model.deviceSpace, (cover[ink] + range) / (1 + 2 * range)));
            tables.gamut[node][0] = deltaE76(lab, print.lab) > surface ? float(fullValue(YK_GRAY)) : 0;
        }
        rowDone();
    });
    return tables;
}
