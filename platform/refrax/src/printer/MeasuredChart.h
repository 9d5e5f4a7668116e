#pragma once

#include "core/Colour.h"
#include "printer/ForwardModel.h"

#include <vector>

struct PrinterParams;
using Colours = std::vector<Ref<_YKColor>>;

// A chart as it was printed and measured, seen under the light that the prints are made for.
class MeasuredChart {
public:
    MeasuredChart(const Colours& targets, const Colours& measured, const PrinterParams& params);

    // Leaves with the status that says why no profile can follow from the chart.
    void requireUsable() const;

    // The same for readings that don't fit the device values, as the model learnt from them shows.
    void requireFit(const ForwardModel& model) const;
    // For a model whose device values stand for other inks than they say: files may name their columns wrongly.
    static void requireNamedInks(const ForwardModel& model);
    // For a model of the same printer that knows nothing of them yet, and the chart that it was learnt from.
    void requireKinship(const ForwardModel& former, const MeasuredChart& formerChart) const;

    // Takes the paper of a chart that was measured later, if that has any.
    void replacePaper(const MeasuredChart& later);

    int deviceSpace;
    std::vector<ChartPatch> patches; // equal device values still stand one by one
    Matrix3 toD50;                   // from the light of the measured spectra

private:
    bool isPaper(const ChartPatch& patch) const;
    void passByMisreadPaper();
    void passByMisreadBlack();
    void requireWhite() const;
    void requirePaleWhite() const;
    void requireAgreement() const;
    void requireGamut() const;
};
