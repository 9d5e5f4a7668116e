#pragma once

#include "printer/Driver.h"
#include "printer/RadialCorrection.h"
#include "printer/ToneGain.h"

#include <functional>
#include <span>

struct ChartPatch {
    DeviceValues device;
    Triple lab;        // as measured, against D50
    double weight = 1; // 0 for one that wasn't read, or can't be right
};

// From device values to colours: a Yule-Nielsen-Neugebauer model (n = 2) with a radial correction, learnt from a
// measured chart. For every number of inks, and for RGB printers with the driver before them.
class ForwardModel {
public:
    // Is told the share of a fit that is done, and may throw to end it.
    using Reached = std::function<void(double share)>;

    // The chart has to hold the bare paper. Smoothness: 0 follows every measurement, 100 trusts none by itself.
    ForwardModel(
        int deviceSpace, std::span<const ChartPatch> chart, int smoothness = 50,
        const Reached& reached = [](double) {});
    // An ink printer of which nothing is known but the colours of the paper and of each solid (Lab against D50).
    ForwardModel(int deviceSpace, const Triple& paper, std::span<const Triple> solids);

    // Follows a printer that has changed, or was measured more closely somewhere: the new patches count where they lie
    // and lead the colours between them along.
    void follow(std::span<const ChartPatch> newPatches, int smoothness = 70);

    Triple lab(const DeviceValues& device) const;        // as one would measure it, against D50
    Triple labOnPaper(const DeviceValues& device) const; // as profiles hold it: the paper is 100, 0, 0

    // What a driver makes of device values, and the way back. All amounts below are what comes from the driver.
    const Driver& driver() const { return _driver; }
    InkAmounts inksFor(const DeviceValues& device) const { return _driver.inksOf(amountsOf(device, deviceSpace)); }
    DeviceValues deviceFor(const InkAmounts& inks) const { return deviceOf(_driver.amountsFor(inks), deviceSpace); }

    // Amounts a little beyond 0 and 1 are extrapolated.
    Print print(const InkAmounts& amounts) const;

    // The share of the paper that each Neugebauer primary covers (Demichel's equations). Bit 0 of its number is the
    // first ink.
    std::vector<double> primaryAreas(const InkAmounts& amounts) const;
    // The same and the values of the radial basis functions: a regression on them can learn any quantity of the chart.
    std::vector<double> regressors(const InkAmounts& amounts) const;

    const int deviceSpace;
    const int channels;
    const Triple paper; // its XYZ, against D50

    // What an amount of ink covers, 0 to 1, and the way back.
    double coverage(int ink, double amount) const { return _gains[ink](amount); }
    double amount(int ink, double coverage) const { return _gains[ink].amountFor(coverage); }
    const ToneGain& gain(int ink) const { return _gains[ink]; }
    // The most that an ink may cover where a colour is to be printed.
    double mostCoverage(int ink, const Triple& labOnPaper) const;
    // What it covers in one that owes its purity to this ink alone, and further darkness to black.
    double pureCoverage(int ink, const Triple& labOnPaper) const;

    // Drivers of RGB printers decide on black themselves. It is modelled as a fourth ink of the amount that the three
    // have in common.
    bool hasHiddenBlack() const { return channels == hiddenBlack; }

private:
    static constexpr int hiddenBlack = 3;
    int inkCount() const { return int(_gains.size()); }
    InkAmounts withHiddenBlack(InkAmounts amounts) const;
    InkAmounts coverageOf(const InkAmounts& allInks) const;
    Print neugebauer(const InkAmounts& coverage) const;
    void shareHiddenBlack(const InkAmounts& amounts, Print& print) const;
    Triple rootsBelowSurface(const Triple& labOnPaper) const;

    // --- ForwardModelFit.cpp
    struct Patch {
        InkAmounts inks; // with the hidden black
        Triple lab;      // on the paper
        double weight;
    };
    std::vector<Patch> patchesOf(std::span<const ChartPatch> chart) const;
    std::vector<double> errorsAt(const std::vector<Patch>& patches) const; // Delta E
    void weighOutliersDown(std::vector<Patch>& patches) const;
    void fitDriver(std::span<const ChartPatch> chart, const Reached& reached);
    void fitSurface(std::vector<Patch> patches, const Reached& reached);
    void fitInks(const std::vector<Patch>& patches, double surface);
    void correct(std::vector<Patch> patches, int smoothness);

    Driver _driver;      // plain for ink printers
    double _surface = 0; // what it reflects before any ink can take from it, as a share of the paper (Saunderson)
    std::vector<ToneGain> _gains;
    std::vector<Triple> _primaries; // roots of XYZ
    std::vector<RadialCorrection> _corrections;
};
