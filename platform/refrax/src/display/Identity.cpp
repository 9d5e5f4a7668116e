/*
 * Gives each connected monitor a lasting hardware id by comparing its unit and connector with
 * those in a file, which is rewritten only when a new pair turns up.
 */
#include "display/Identity.h"

#include "core/Guard.h"
#include "system/Files.h"

#include <algorithm>
#include <mutex>
#include <sstream>

namespace {

namespace fs = std::filesystem;

fs::path file() {
    return userFolder("XDG_CONFIG_HOME", ".config") / "Corvane" / "Displays";
}

// A line for each, with tabs between the three.
std::vector<Identity> readKnown() {
    std::vector<Identity> known;
    std::error_code error;
    if (!fs::exists(file(), error))
        return known;
    std::istringstream lines(readFile(file()));
    // The inner two calls read up to a tab, the outer one to the line's end; the loop stops once a
    // read fails.
    for (Identity one;
         std::getline(std::getline(std::getline(lines, one.hardwareId, '\t'), one.unit, '\t'), one.connector);)
        known.push_back(one);
    return known;
}

void writeKnown(const std::vector<Identity>& known) {
    std::string lines;
    for (const Identity& one : known)
        lines += one.hardwareId + '\t' + one.unit + '\t' + one.connector + '\n';
    fs::create_directories(file().parent_path());
    replaceFile(file(), lines);
}

} // namespace

void recognise(std::vector<Identity>& connected) {
    static std::mutex mutex;
    // Held from reading to writing, so that two threads can't overwrite each other's additions.
    const std::lock_guard lock(mutex);
    std::vector<Identity> known;
    guardedStatus([&] { known = readKnown(); });
    // Monitors added during this call must not count as seen before.
    const std::vector<Identity> former = known;
    bool isNew = false;
    for (Identity& monitor : connected) {
        // It says nothing about itself, so its socket serves as its id and isn't recorded.
        if (monitor.unit == monitor.connector) {
            monitor.hardwareId = monitor.unit;
            continue;
        }
        const auto isEqual = [&](const Identity& other) { return other.unit == monitor.unit; };
        const auto place = std::ranges::find_if(
            known, [&](const Identity& other) { return isEqual(other) && other.connector == monitor.connector; });
        if (place != known.end()) {
            monitor.hardwareId = place->hardwareId;
            continue;
        }
        isNew = true;
        const bool isAlone = std::ranges::count_if(connected, isEqual) == 1;
        const auto seen = std::ranges::count_if(former, isEqual);
        if (isAlone && seen == 1) {
            Identity& moved = *std::ranges::find_if(known, isEqual);
            moved.connector = monitor.connector;
            monitor.hardwareId = moved.hardwareId;
            continue;
        }
        // The first of its kind, if alone, gets the bare unit, say U. When a second joins it at
        // DP-2, the first still matches its own line and keeps U, while the new one becomes
        // U-DP-2. From then on two are known, so even a lone U at a third socket gets an id of its
        // own.
        monitor.hardwareId = isAlone && seen == 0 ? monitor.unit : monitor.unit + '-' + monitor.connector;
        known.push_back(monitor);
    }
    if (isNew)
        guardedStatus([&] { writeKnown(known); }); // without a place for the file they are told apart as well as can be
}
