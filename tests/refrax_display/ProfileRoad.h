/*
 * Takes a display profiler from its target patches to a saved file and reads that file back for
 * comparison. measure asks for the patch sets, reads them on a synthetic display and hands the
 * readings over; save then writes the profile and opens it as a SavedProfile. That class gets
 * white, adaptation and video table from the engine, but colour conversions from Little CMS. A
 * drive passes the video table before it reaches the display, so a file's predictions can be held
 * against known light. The helpers check with EXPECT, so a failure marks the test without ending
 * it.
 */
#pragma once

// The way of a display profile from its targets to a file that other programs open.

#include "SyntheticDisplay.h"

#include "refrax_profile/Fixtures.h"

#include <refrax/refrax.h>

#include <lcms2.h>

// Keeps a running mean instead of a list: after 1 and 3 it is 1 + (3 - 1) / 2 = 2. With nothing
// added, both results stay 0.
struct Differences {
    double mean = 0, largest = 0;
    int count = 0;
    void add(double difference) {
        mean += (difference - mean) / ++count;
        largest = std::max(largest, difference);
    }
};

// Handles of the display functions that release themselves.
using Params = std::unique_ptr<_YKProfileParams, CloseWith<YKProfileDisplayParamsRelease>>;
using Profiler = std::unique_ptr<_YKDisplayProfileObject, CloseWith<YKDisplayProfileObjectRefRelease>>;

inline Params newParams() {
    return Params(YKProfileDisplayParamsCreate());
}

inline Profiler newProfiler(const Params& params) {
    RFStatus status = -1;
    Profiler profiler(YKDisplayProfileObjectRefCreate(params.get(), &status));
    EXPECT_EQ(status, YK_OK);
    return profiler;
}

// Takes the array over: the values are copied out before YKReleaseChart, and the caller must not
// use the pointers afterwards.
inline std::vector<Triple> takePatches(_YKColor** colours, int count) {
    std::vector<Triple> patches;
    for (const auto& colour : shareColours(colours, count))
        patches.push_back(colour->triple());
    YKReleaseChart(colours, count);
    return patches;
}

inline std::vector<Triple> patchesOf(const Profiler& profiler, bool second) {
    RFStatus status = -1;
    int count = -1;
    _YKColor** colours = YKDisplayProfileObjectGetTargetPreview(profiler.get(), &count, second, &status);
    EXPECT_EQ(status, YK_OK);
    return takePatches(colours, count);
}

// Patches and what an instrument read on them.
struct Readings {
    // Kept in step: xyz[i] is the reading of patches[i], with patches from 0 to 255 and readings
    // in cd/m2. give counts by patches, so xyz needs at least as many entries.
    std::vector<Triple> patches, xyz;

    RFStatus giveTo(const Profiler& profiler) const {
        return give([&](auto... lists) { return YKDiplayProfileObjectSetPatches(profiler.get(), lists...); });
    }
    // To a function that takes patches, readings and their number.
    template<class Take>
    RFStatus give(const Take& take) const {
        // The arrays last only until this function returns. The status is held until the colours
        // are released, so a refusal frees them too.
        std::vector<_YKColor*> targets, measured;
        for (std::size_t i = 0; i < patches.size(); ++i) {
            targets.push_back(newColour(YK_RGB, patches[i]));
            measured.push_back(newColour(YK_XYZ, xyz[i]));
        }
        const RFStatus status = take(targets.data(), measured.data(), int(targets.size()));
        std::ranges::for_each(targets, YKColorRelease);
        std::ranges::for_each(measured, YKColorRelease);
        return status;
    }
};

inline Readings read(Instrument& instrument, const std::vector<Triple>& patches) {
    Readings readings{patches, {}};
    std::ranges::transform(patches, std::back_inserter(readings.xyz),
                           [&](const Triple& patch) { return instrument.read(patch); });
    return readings;
}

// Both sets, as a page measures them.
inline std::vector<Readings> measure(const Profiler& profiler, const SyntheticDisplay& display) {
    // One instrument reads both sets, so its count and noise run on from the first into the
    // second.
    Instrument instrument(display);
    std::vector<Readings> sets;
    for (const bool second : {false, true}) {
        sets.push_back(read(instrument, patchesOf(profiler, second)));
        EXPECT_EQ(sets.back().giveTo(profiler), YK_OK);
    }
    return sets;
}

// A finished profile, as other programs see it.
class SavedProfile {
public:
    explicit SavedProfile(const std::string& path)
        : path(path)
        , profile(cmsOpenProfileFromFile(path.c_str(), "r"))
        , table(3 * steps) {
        const auto name = text(path.c_str());
        const auto handle = Ref<_YKProfile>::adopt(YKProfileFromPathCreate(name.get()));
        RFStatus status = -1;
        YKProfileGetWhiteXYZ(name.get(), white.data(), &status);
        EXPECT_EQ(status, YK_OK);
        YKProfileGetChromaticAdaptation(handle.get(), toD50.m.data(), &status);
        EXPECT_EQ(status, YK_OK);
        int count = 0;
        YKProfileExtractLutData(name.get(), table.data(), &count, &status);
        EXPECT_EQ(status, YK_OK);
        EXPECT_EQ(count, int(table.size()));
    }

    // What its video table makes of a colour.
    Triple drive(const Triple& rgb) const {
        Triple drive;
        // Interpolates between neighbouring entries: 0.5 falls at 127.5, halfway between entries
        // 127 and 128. At 1 both indices are 255, since 256 would be the next channel's first
        // entry. Values must lie from 0 to 1.
        for (std::size_t i = 0; i < 3; ++i) {
            const double place = rgb[i] * (steps - 1);
            const std::size_t below = std::size_t(place), above = std::min(below + 1, steps - 1);
            drive[i] = std::lerp(table[i * steps + below], table[i * steps + above], place - double(below)) / 65535;
        }
        return drive;
    }
    Triple shownBy(const SyntheticDisplay& display, const Triple& rgb) const { return display.xyz(drive(rgb)); }

    // Measured light as the profile's Lab, the way the quality pages compare.
    Triple labOf(const Triple& xyz) const { return xyzToLab(toD50 * (1 / white[1] * xyz)); }

    // Little CMS alone, from 0 to 1 and back.
    Triple labOfRgb(const Triple& rgb, int intent = INTENT_RELATIVE_COLORIMETRIC) const {
        return through(way(intent).there, rgb);
    }
    Triple rgbOfLab(const Triple& colour, int intent = INTENT_RELATIVE_COLORIMETRIC) const {
        return through(way(intent).back, colour);
    }

    const std::vector<unsigned short>& videoTable() const { return table; }

    const std::string path;

private:
    static constexpr std::size_t steps = 256;

    struct Way {
        LcmsTransform there, back;
    };

    // Makes both transforms at the first use of an intent and keeps them. A new map entry holds
    // null handles, which mark it as not made yet.
    const Way& way(int intent) const {
        Way& way = ways[intent];
        if (!way.there) {
            // Keeps Little CMS from replacing the profile's own steps with a resampled table,
            // whose error would count as the profile's.
            const auto flags = cmsFLAGS_NOOPTIMIZE;
            way.there.reset(cmsCreateTransform(profile.get(), TYPE_RGB_DBL, lab.get(), TYPE_Lab_DBL,
                                               cmsUInt32Number(intent), flags));
            way.back.reset(cmsCreateTransform(lab.get(), TYPE_Lab_DBL, profile.get(), TYPE_RGB_DBL,
                                              cmsUInt32Number(intent), flags));
        }
        return way;
    }
    static Triple through(const LcmsTransform& transform, const Triple& colour) {
        Triple result;
        cmsDoTransform(transform.get(), colour.data(), result.data(), 1);
        return result;
    }

    const LcmsProfile profile, lab{cmsCreateLab4Profile(nullptr)};
    mutable std::map<int, Way> ways;
    Triple white;
    Matrix3 toD50;
    std::vector<unsigned short> table;
};

// Needs readings but no build before it; tests also save right after measuring. The video table is
// read here, so a later save to the same path leaves it unchanged.
inline SavedProfile save(const Profiler& profiler, const std::string& path, const char* cxf = "<cxf/>") {
    EXPECT_EQ(YKDisplayProfileObjectSaveProfile(profiler.get(), text(cxf).get(), text(path.c_str()).get()), YK_OK);
    return SavedProfile(path);
}
