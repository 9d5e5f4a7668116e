#pragma once

#include "core/Colour.h"
#include "printer/MeasuredChart.h"
#include "science/Spectra.h"

// The spectra that a printer makes, learnt from a chart: a Yule-Nielsen-Neugebauer model (n = 2) of every band.
class SpectralModel {
public:
    // The chart's colours as they were measured. On the paper, bare paper reflects everything.
    SpectralModel(const ForwardModel& model, const MeasuredChart& chart, const Colours& spectra, bool onPaper);

    // Amounts are what the printer is given, before any driver.
    Spectrum roots(const InkAmounts& amounts) const;
    // The inks near the start whose roots differ least from those, by the sum of their squares.
    InkAmounts nearest(const Spectrum& roots, InkAmounts start) const;

private:
    const ForwardModel& _model;
    std::vector<Spectrum> _primaries; // roots by primary
};
