#pragma once

#include "records/DisplayProfileOptionsInfo.h"

// What the monitors hold that the suite sets, and whether their profiles are of that. Monitors can't tell, so what was
// put there last is remembered, for all editions together. A monitor goes by its hardware id.
//
// A calibration in a monitor's own tables goes by its fingerprint, any other setting by the white that it shows.
class CalibratedMonitors {
public:
    using Preset = DisplayProfileOptionsInfo::eDisplayPreset;

    // --- Settings
    static QString settingOf(const YKCT::XYZColorValue& white); // without the curves of the video card
    static bool isCalibration(const QString& setting);

    static void hold(const QString& monitor, Preset preset, const QString& setting); // which it shows then
    // By hand: it holds something else from now on, until the preset has its former values again. Empty ones are
    // unknown.
    static void edit(const QString& monitor, Preset preset, const QString& former, const QString& values);
    static void show(const QString& monitor, Preset preset);
    // Its white, which tells what came of a change. Of tables in its presets it tells nothing.
    static void see(const QString& monitor, const QString& white);

    static Preset shownPreset(const QString& monitor);
    static QString shownSetting(const QString& monitor); // empty when nobody knows
    // The preset with the setting that the profile is for; the one that is shown when none has it.
    static Preset presetOf(const QString& monitor, const QString& profile);
    // False when the monitor is known to show something else. Where nothing is known, it may have been set from another
    // computer.
    static bool mayShow(const QString& monitor, const QString& setting);
    static bool isInDoubt(const QString& monitor); // a change was broken off, and nobody knows what is left of it

    // --- Changes. Whoever is about to set a monitor says so first. The change is that program's until it ends; should
    // the program end before it, everybody knows that nobody has brought it to its end.
    // The profile is the one that the display has. Without a preset it is the shown one that changes.
    static void beginChange(const QString& monitor, const QString& profile,
                            Preset preset = DisplayProfileOptionsInfo::DisplayPreset_None);
    static void undoChange(const QString& monitor); // it is as it was
    // Its controls are turned, maybe amidst such a change, and turned back.
    static void beginTurn(const QString& monitor, const QString& profile);
    static void undoTurn(const QString& monitor);
    static void setProfiled(const QString& monitor, const QString& profile);   // which the display has now
    static void setUnprofiled(const QString& monitor, const QString& profile); // the present one doesn't fit
    static void endRun();      // of this program: what it has begun stays as it is
    static void endWorkflow(); // no profile comes any more for what this program has set

    // Whether the monitor is set as the profile describes it. The file may be called otherwise.
    enum class Fit {
        True,
        Changing, // a program is at it, and will say what comes of it
        Doubtful, // nobody knows how the monitor is set
        Outdated,
    };
    static Fit fitOf(const QString& monitor, const QString& profile);
};
