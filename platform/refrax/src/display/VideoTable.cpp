/*
 * Reads, loads, compares and converts video tables. A table is one flat list, a whole ramp for
 * each channel in turn, and is handled with `tableSteps` steps a channel; only at the window
 * system is it brought to or from the size that the output has. The simulated monitor branches off
 * to a table in memory. The exported functions check their arguments and pass failures on as a
 * status.
 */
#include "display/VideoTable.h"

#include "core/Guard.h"
#include "display/TablesAside.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>

namespace {

// The table of the simulated monitor. It lasts as long as the process and begins as that of the assigned profile.
class SimulatedTable {
public:
    Ramps read(const _YKDisplayInfo& display) {
        const std::lock_guard lock(mutex);
        auto& ramps = tables[display.hardwareId];
        if (ramps.empty()) {
            // Straight first, so that a profile that can't be opened leaves a usable table. The
            // profile is asked only once: later reads find the entry filled.
            ramps = linearTable();
            if (const std::string profile = currentProfile(display); !profile.empty())
                guardedStatus([&] { ramps = videoTable(*_YKProfile::open(profile)); });
        }
        return ramps;
    }
    void write(const _YKDisplayInfo& display, const Ramps& ramps) {
        const std::lock_guard lock(mutex);
        tables[display.hardwareId] = resampled(ramps, tableSteps);
    }
    static SimulatedTable& instance() {
        static SimulatedTable table;
        return table;
    }

private:
    std::mutex mutex;
    std::map<std::string, Ramps> tables; // by hardware id
};

// Without `values` only the size is told, so that a caller can ask for it first. `count` isn't
// read as a limit: the buffer must hold the whole table.
void copyTable(const Ramps& ramps, unsigned short* values, int* count) {
    if (values)
        std::ranges::copy(ramps, values);
    *count = int(ramps.size());
}

void extractTable(_YKUniString* profilePath, unsigned short* values, int* count, RFStatus* status) {
    if (count)
        *count = 0;
    guarded(status, [&] {
        require(profilePath && count);
        copyTable(videoTable(*_YKProfile::open(profilePath->utf8)), values, count);
    });
}

} // namespace

Ramps linearTable() {
    Ramps ramps(tableSize);
    // 257 stretches eight bits to sixteen: 255 * 257 = 65535.
    for (std::size_t i = 0; i < tableSize; ++i)
        ramps[i] = std::uint16_t(i % tableSteps * 257);
    return ramps;
}

// Interpolates each channel between its neighbouring steps. Both ends are kept: from 256 to 1024
// steps, step 1023 falls on 255 and step 512 on 127.6, between 127 and 128. `steps` has to be at
// least 2 unless the size is already right, or the division is by zero.
Ramps resampled(const Ramps& ramps, std::size_t steps) {
    const std::size_t size = ramps.size() / 3;
    if (size == steps)
        return ramps;
    Ramps result(3 * steps);
    for (std::size_t i = 0; i < result.size(); ++i) {
        const double place = double(i % steps) * double(size - 1) / double(steps - 1);
        // The last step has no neighbour above, and would read into the next channel.
        const std::size_t below = std::size_t(place), above = std::min(below + 1, size - 1);
        const std::uint16_t* ramp = &ramps[i / steps * size];
        result[i] =
            std::uint16_t(std::lround(std::lerp(double(ramp[below]), double(ramp[above]), place - double(below))));
    }
    return result;
}

Ramps videoTable(const _YKProfile& profile) {
    // The tag holds three curves, one for each channel. A profile without it asks for no
    // correction.
    const auto* curves = profile.tag<cmsToneCurve*>(cmsSigVcgtTag);
    if (!curves)
        return linearTable();
    Ramps ramps;
    for (int channel = 0; channel < 3; ++channel)
        for (std::size_t i = 0; i < tableSteps; ++i)
            ramps.push_back(cmsEvalToneCurve16(curves[channel], cmsUInt16Number(i * 257)));
    return ramps;
}

Ramps loadedTable(const _YKDisplayInfo& display) {
    if (display.simulated)
        return SimulatedTable::instance().read(display);
    const Ramps ramps = WindowSystem::current().readRamps(display.output);
    // Two steps a channel are the fewest that make a ramp.
    require(ramps.size() >= 6, readTableError);
    return resampled(ramps, tableSteps);
}

void loadTable(const _YKDisplayInfo& display, const Ramps& ramps) {
    if (display.simulated)
        return SimulatedTable::instance().write(display, ramps);
    const WindowSystem& system = WindowSystem::current();
    // The output is asked for its size each time, as it takes ramps of that size only. None or a
    // single step counts as a failure to write.
    const std::size_t steps = system.readRamps(display.output).size() / 3;
    require(steps >= 2 && system.writeRamps(display.output, resampled(ramps, steps)), writeTableError);
}

void loadTableOf(const _YKDisplayInfo& display, const std::string& profile) {
    const Ramps table = profile.empty() ? linearTable() : videoTable(*_YKProfile::fromBytes(profile));
    const RFStatus status = guardedStatus([&] { loadTable(display, table); });
    // A display without ramps can do without a straight table, but it doesn't look as any other one says.
    require(status == YK_OK || table == linearTable(), status);
}

// Compares in the output's own size, so that what was read isn't blurred by resampling. Hardware
// may round: 32768 that comes back as 128 * 257 = 32896 is 128 off and still counts as equal.
bool hasTable(const _YKDisplayInfo& display, const Ramps& ramps) {
    constexpr int stepOfEightBits = 257;
    const Ramps loaded = display.simulated ? loadedTable(display) : WindowSystem::current().readRamps(display.output);
    return !loaded.empty() && std::ranges::equal(loaded, resampled(ramps, loaded.size() / 3), [](int one, int other) {
        return std::abs(one - other) <= stepOfEightBits;
    });
}

void YKSetLUTs(int displayIndex, const unsigned short* values, int count, RFStatus* status) {
    guarded(status, [&] {
        require(values && count >= 6 && count % 3 == 0);
        // By way of `showTable`, so that during a measurement this table becomes the one to be
        // kept up.
        showTable(*displayAt(displayIndex), Ramps(values, values + count));
    });
}

void YKGetLUTs(int displayIndex, unsigned short* values, int* count, RFStatus* status) {
    if (count)
        *count = 0;
    // Unlike the extracting functions this one insists on `values`. The table comes in the common
    // size, whatever the output has.
    guarded(status, [&] {
        require(values && count);
        copyTable(loadedTable(*displayAt(displayIndex)), values, count);
    });
}

void YKProfileExtractLutData(_YKUniString* profilePath, unsigned short* values, int* count, RFStatus* status) {
    extractTable(profilePath, values, count, status);
}

void YKProfileExtractDisplayLutData(_YKUniString* profilePath, unsigned short* values, int* count, RFStatus* status) {
    extractTable(profilePath, values, count, status);
}
