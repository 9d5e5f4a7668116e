#include "link/LinkTable.h"

#include "core/Guard.h"
#include "link/PureInks.h"
#include "link/SpectralModel.h"
#include "printer/Hue.h"
#include "printer/Inks.h"
#include "printer/Parallel.h"
#include "printer/PrinterTables.h"
#include "profile/Transform.h"

namespace {

constexpr int bits = 16;

MeasuredChart usableChart(const LinkSide& side) {
    MeasuredChart chart(side.targets, side.measured, {});
    require(chart.deviceSpace == side.colorSpace, spaceMismatch);
    chart.requireUsable();
    return chart;
}

// Sizes are named after the destination, but it is the source whose inks make a table grow. More than four inks have
// few points for that reason; from fewer there is room for theirs.
int gridPointsOf(const LinkParams& params) {
    constexpr int medium[] = {33, 17, 10, 7, 5, 4}; // by channels, from 3 on
    constexpr double mostNodes = 45 * 45 * 45 * 45;
    const int inputs = fixedCoordinateCount(params.source.colorSpace);
    const int outputs = fixedCoordinateCount(params.destination.colorSpace);
    const int fewer = outputs > processInks ? std::min(inputs, outputs) : outputs;
    int points = params.gridPoints ? params.gridPoints : medium[fewer - 3];
    while (std::pow(points, inputs) > mostNodes)
        --points;
    return points;
}

PrinterParams separationOf(const LinkParams& params) {
    PrinterParams separation;
    if (params.inkLimit > 0)
        separation.inkLimit = InkLimit{params.destination.colorSpace, params.inkLimit};
    if (params.linkType == YK_LINK_NEW_BLACK)
        separation.black = params.black;
    return separation;
}

// The destination's colours lead to its inks as in a profile, whose plates are smooth.
Ref<_YKTransform> smoothSeparation(const Separator& separator, int smoothing, Progress& progress) {
    constexpr int points = 25;
    const Rows rows(progress, 0.3, 0.5, InkGrid::passes * points * points);
    ProfileWriter writer(ProfileClass::Printer, separator.model.deviceSpace, YK_LAB, 2);
    writer.setColourToDevice(YK_INTENT_RELATIVE,
                             exactTable(separator, points, bits, InkGrid::stiffnessOf(smoothing), rows));
    return _YKTransform::fromLab(_YKProfile::fromBytes(writer.bytes()), YK_INTENT_RELATIVE);
}

bool hasSpectra(const LinkSide& side) {
    return std::ranges::none_of(side.measured, [](const Ref<_YKColor>& colour) { return colour->space == YK_LAB; });
}

// Finds the destination's inks for the source's. They begin as the smooth separation has them; then black or the
// spectrum have their say, and the colour is made exact.
class Linker {
public:
    Linker(const LinkedPrinter& source, const LinkedPrinter& destination, const LinkParams& params, Progress& progress)
        : _separator(destination.model, separationOf(params))
        , _colours(source.model, _separator, params)
        , _pure(_colours, _separator.solver, params)
        , _separation(smoothSeparation(_separator, params.destination.smoothing, progress))
        , _gridPoints(gridPointsOf(params))
        , _bothHaveInks(params.bothHaveInks()) {
        for (int point = 0; params.keepsBlack() && point < _gridPoints; ++point)
            _blacks.push_back(_pure.black(double(point) / (_gridPoints - 1)));
        // Charts that tell colours only leave nothing else to match.
        if (params.linkType == YK_LINK_SPECTRAL && hasSpectra(params.source) && hasSpectra(params.destination)) {
            const bool onPaper = params.gamutMapping != YK_LINK_ABSOLUTE;
            _sourceSpectra.emplace(source.model, source.chart, params.source.measured, onPaper);
            _destinationSpectra.emplace(destination.model, destination.chart, params.destination.measured, onPaper);
        }
    }

    ProfileTable table(int sourceSpace, Progress& progress) const {
        ProfileTable table(sourceSpace, _separator.model.deviceSpace, _gridPoints, bits);
        const std::size_t rows = table.size() / _gridPoints;
        const Rows rowDone(progress, 0.5, 0.9, double(rows));
        inParallel(rows, [&](std::size_t row) {
            for (std::size_t node = row * _gridPoints; node < (row + 1) * _gridPoints; ++node)
                setInks(table, node, inksFor(sourceInksAt(table, node)));
            rowDone();
        });
        _pure.keepIn(table);
        return table;
    }

private:
    InkAmounts inksFor(const InkAmounts& source) const {
        // Delta E: of papers that count as the same, and from the gamut up to which a colour is still sought.
        constexpr double samePaper = 0.5, near = 2, nearWithChoice = 6;
        constexpr double smoothly = 5; // Delta E for a solid, as all weights of amounts
        const ForwardModel& model = _separator.model;
        const Triple lab = _colours(source);
        if (source == InkAmounts() && deltaE76(lab, {100, 0, 0}) < samePaper)
            return {};
        DeviceValues device{};
        _separation->apply(lab.data(), device.data());
        InkSolver::Target target = _separator.boundsFor(lab);
        target.amounts = amountsOf(device, model.deviceSpace);
        target.amountWeights.fill(smoothly);
        const Triple smooth = model.print(target.amounts).lab;
        const bool hasChoice = !_blacks.empty() || _sourceSpectra;
        target.lab = between(smooth, lab, gaussian(deltaE76(smooth, lab), hasChoice ? nearWithChoice : near));
        if (!_blacks.empty())
            keepBlack(target, source);
        else if (_sourceSpectra)
            matchSpectrum(target, source);
        return _separator.solver.solve(target, target.amounts).amounts;
    }

    // Black gives way only where the colour can't be had with it. Beneath it the other inks stay what they were.
    void keepBlack(InkSolver::Target& target, const InkAmounts& source) const {
        constexpr double blackWeight = 40, othersWeight = 3;
        std::copy_n(source.begin(), blackInk, target.amounts.begin());
        std::fill_n(target.amountWeights.begin(), blackInk, othersWeight);
        target.amounts[blackInk] = _blacks[std::size_t(std::lround(source[blackInk] * (_gridPoints - 1)))];
        target.amountWeights[blackInk] = blackWeight;
        // None comes where there was none.
        target.most[blackInk] = std::min(2 * target.amounts[blackInk], 1.0);
    }

    // Where the spectrum leaves a choice, inks that both printers have stay what they were.
    void matchSpectrum(InkSolver::Target& target, const InkAmounts& source) const {
        if (_bothHaveInks)
            std::copy_n(source.begin(), processInks, target.amounts.begin());
        target.amounts = _destinationSpectra->nearest(_sourceSpectra->roots(source), target.amounts);
        target.most.fill(1);
    }

    const Separator _separator;
    const LinkColours _colours;
    const PureInks _pure;
    const Ref<_YKTransform> _separation;
    const int _gridPoints;
    const bool _bothHaveInks;
    std::vector<double> _blacks; // by grid point, where black is kept
    std::optional<SpectralModel> _sourceSpectra, _destinationSpectra;
};

} // namespace

// Links are smoothed in full unless the user says otherwise: that is what profiles have as their middle.
LinkedPrinter::LinkedPrinter(const LinkSide& side, const ForwardModel::Reached& reached)
    : chart(usableChart(side))
    , model(chart.deviceSpace, chart.patches, side.smoothing / 2, reached) {}

ProfileTable linkTable(const LinkedPrinter& source, const LinkedPrinter& destination, const LinkParams& params,
                       Progress& progress) {
    return Linker(source, destination, params, progress).table(source.model.deviceSpace, progress);
}
