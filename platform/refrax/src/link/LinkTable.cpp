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

// Sizes are named after the destination, but it is the source whose inks make a table grow.
int gridPointsOf(const LinkParams& params) {
    constexpr int medium[] = {33, 17, 10, 7, 5, 4}; // by channels, from 3 on
    constexpr double mostNodes = 45 * 45 * 45 * 45;
    int points =
        params.gridPoints ? params.gridPoints : medium[fixedCoordinateCount(params.destination.colorSpace) - 3];
    while (std::pow(points, fixedCoordinateCount(params.source.colorSpace)) > mostNodes)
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
        constexpr double smoothly = 5; // Delta E for a solid, as all insistences
        const ForwardModel& model = _separator.model;
        const Triple lab = _colours(source);
        if (source == InkAmounts() && deltaE76(lab, {100, 0, 0}) < samePaper)
            return {};
        DeviceValues device{};
        _separation->apply(lab.data(), device.data());
        InkSolver::Wish wish = _separator.boundsFor(lab);
        wish.amounts = amountsOf(device, model.deviceSpace);
        wish.insistence.fill(smoothly);
        const Triple smooth = model.print(wish.amounts).lab;
        const bool hasChoice = !_blacks.empty() || _sourceSpectra;
        wish.lab = between(smooth, lab, bell(deltaE76(smooth, lab), hasChoice ? nearWithChoice : near));
        if (!_blacks.empty())
            keepBlack(wish, source);
        else if (_sourceSpectra)
            matchSpectrum(wish, source);
        return _separator.solver.solve(wish, wish.amounts).amounts;
    }

    // Black gives way only where the colour can't be had with it. Beneath it the other inks stay what they were.
    void keepBlack(InkSolver::Wish& wish, const InkAmounts& source) const {
        constexpr double blackInsistence = 40, othersInsistence = 3;
        std::copy_n(source.begin(), blackInk, wish.amounts.begin());
        std::fill_n(wish.insistence.begin(), blackInk, othersInsistence);
        wish.amounts[blackInk] = _blacks[std::size_t(std::lround(source[blackInk] * (_gridPoints - 1)))];
        wish.insistence[blackInk] = blackInsistence;
        // None comes where there was none.
        wish.most[blackInk] = std::min(2 * wish.amounts[blackInk], 1.0);
    }

    // Where the spectrum leaves a choice, inks that both printers have stay what they were.
    void matchSpectrum(InkSolver::Wish& wish, const InkAmounts& source) const {
        if (_bothHaveInks)
            std::copy_n(source.begin(), processInks, wish.amounts.begin());
        wish.amounts = _destinationSpectra->nearest(_sourceSpectra->roots(source), wish.amounts);
        wish.most.fill(1);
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
