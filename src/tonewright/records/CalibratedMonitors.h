#pragma once

#include "records/DisplayProfileOptionsInfo.h"

// Which calibration each preset of a monitor holds, and which preset it shows. Monitors can't tell, so what this
// program put there last is remembered. Calibrations go by their fingerprints.
class CalibratedMonitors {
public:
    using Preset = DisplayProfileOptionsInfo::eDisplayPreset;

    static void hold(const QString& serialNumber, Preset preset, const QString& calibration); // which it shows then
    static void edit(const QString& serialNumber, Preset preset); // by hand: it holds something else from now on
    static void show(const QString& serialNumber, Preset preset);

    // False when the monitor is known to show something else. Where nothing is known, it may have been calibrated from
    // another computer.
    static bool mayShow(const QString& serialNumber, const QString& calibration);
};
