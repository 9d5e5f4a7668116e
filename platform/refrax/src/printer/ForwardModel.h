#pragma once

// What a printer makes of device values, learnt from a measured chart. For every number of inks, and for RGB printers.

#include "printer/Driver.h"
#include "printer/ToneGain.h"
#include "science/ColourMath.h"

#include <functional>
#include <span>
#include <vector>

struct ChartPatch {
    DeviceValues device;
    Triple lab; // as measured, against D50
    double weight = 1;
};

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

    struct Print {
        Triple lab;                              // on the paper
        std::array<Triple, mostChannels> slopes; // by the amount of each ink
    };
    // Amounts a little beyond 0 and 1 are thought on.
    Print print(const InkAmounts& amounts) const;

    // What every quantity that was measured on the chart can be put together from: the shares of all mixtures of
    // solids, and how near the patches are that the corrections stand on.
    std::vector<double> terms(const InkAmounts& amounts) const;
    std::vector<double> mixtureShares(const InkAmounts& amounts) const; // the first of them

    const int deviceSpace;
    const int channels;
    const Triple paper; // its XYZ, against D50

    // What an amount of ink covers, 0 to 1, and the way back.
    double coverage(int ink, double amount) const { return gains[ink](amount); }
    double amount(int ink, double coverage) const { return gains[ink].amountFor(coverage); }
    const ToneGain& gain(int ink) const { return gains[ink]; }
    // The most that an ink may cover where a colour is to be printed.
    double mostCoverage(int ink, const Triple& labOnPaper) const;
    // What it covers in one that owes its purity to this ink alone, and further darkness to black.
    double pureCoverage(int ink, const Triple& labOnPaper) const;

    // Drivers of RGB printers decide on black themselves.
    bool hasHiddenBlack() const { return channels == hiddenBlack; }

private:
    static constexpr int hiddenBlack = 3;
    int layerCount() const { return int(gains.size()); }
    InkAmounts layersOf(InkAmounts amounts) const;

    using Coverage = std::array<double, mostChannels>; // of the paper, by each ink
    Coverage coverageOf(const InkAmounts& layers) const;
    Print mixture(const Coverage& coverage) const;
    void shareHiddenBlack(const InkAmounts& amounts, Print& print) const;
    void addCorrection(const Coverage& coverage, Print& print) const;

    // The chart as the fits take it.
    struct Patch {
        InkAmounts layers;
        Triple lab; // on the paper
        double weight;
    };
    std::vector<Patch> patchesOf(std::span<const ChartPatch> chart) const;
    void fitDriver(std::span<const ChartPatch> chart, const Reached& reached);
    void fitMixture(std::vector<Patch> patches, const Reached& reached);
    void fitInks(const std::vector<Patch>& patches, double lightOfSurface);
    void distrust(std::vector<Patch>& patches) const;
    void correct(std::vector<Patch> patches, int smoothness);
    std::vector<double> errorsAt(const std::vector<Patch>& patches) const; // Delta E

    Driver _driver; // plain for ink printers

    // The surface sends a little light back before any ink can take from it: a share of what the paper does.
    double surface = 0;
    Triple rootsBeneathSurface(const Triple& labOnPaper) const;

    // Inks lie beside and over each other by chance: every mixture of solids covers its share of the paper. Square
    // roots add up by area, so far does the light spread in paper.
    std::vector<ToneGain> gains;
    std::vector<Triple> solids; // roots of XYZ by mixture; bit 0 is the first ink

    // What that misses, in Lab: a smooth surface, held up by patches that lie well apart.
    static constexpr int lanes = 8;
    using Lanes [[gnu::vector_size(lanes * sizeof(float))]] = float; // counted at once
    struct Pillars {
        std::array<Lanes, mostChannels> coverage;
        std::array<Lanes, 3> height;
    };
    template<int inks>
    void addCorrectionOf(const Coverage& coverage, Print& print) const;
    std::vector<Pillars> pillars;
};
