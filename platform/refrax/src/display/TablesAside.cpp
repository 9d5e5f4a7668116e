#include "display/TablesAside.h"

#include "core/Guard.h"
#include "display/VideoTable.h"
#include "system/Files.h"

#include <iterator>
#include <map>
#include <mutex>
#include <optional>
#include <sstream>

#include <sys/file.h>

namespace {

namespace fs = std::filesystem;

struct Aside {
    Ramps table;                      // empty for a display without ramps
    Ramps shown;                      // meanwhile
    std::optional<OpenFile> kept;     // locked, as long as this process means to bring the table back itself
    std::shared_ptr<void> suspension; // of the desktop's colour service
};

std::mutex asideMutex;

std::map<std::string, Aside>& tablesAside() { // by hardware id
    static std::map<std::string, Aside> tables;
    return tables;
}

fs::path fileOf(const _YKDisplayInfo& display) {
    return userFolder("XDG_STATE_HOME", ".local/state") / "Corvane" / (display.hardwareId + ".table");
}

bool locks(const OpenFile& file) {
    return flock(fileno(file.get()), LOCK_EX | LOCK_NB) == 0;
}

// A line with the profile that the table goes with, then its numbers.
void keep(const _YKDisplayInfo& display, Aside& aside) {
    std::string text = currentProfile(display) + '\n';
    for (const std::uint16_t entry : aside.table)
        text += std::to_string(entry) + ' ';
    fs::create_directories(fileOf(display).parent_path());
    replaceFile(fileOf(display), text);
    locks(aside.kept.emplace(fileOf(display)));
}

void restoreIfAbandoned(const _YKDisplayInfo& display) {
    const OpenFile file(fileOf(display));
    if (!locks(file))
        return;
    std::istringstream text(readFile(fileOf(display)));
    text.imbue(std::locale::classic());
    std::string profile;
    std::getline(text, profile);
    const Ramps table{std::istream_iterator<std::uint16_t>(text), {}};
    if (table.size() == tableSize && profile == currentProfile(display))
        loadTable(display, table);
    fs::remove(fileOf(display));
}

void setAside(const _YKDisplayInfo& display) {
    const std::lock_guard lock(asideMutex);
    const auto [place, isNew] = tablesAside().try_emplace(display.hardwareId);
    Aside& aside = place->second;
    if (isNew) {
        guardedStatus([&] { aside.table = loadedTable(display); });
        if (!display.simulated) {
            guardedStatus([&] { keep(display, aside); }); // a full disk shall not keep anybody from measuring
            aside.suspension = WindowSystem::current().suspendProfile(display.output);
        }
    }
    if (!aside.table.empty())
        loadTable(display, aside.shown = linearTable());
}

} // namespace

void showTable(const _YKDisplayInfo& display, const Ramps& ramps) {
    const std::lock_guard lock(asideMutex);
    loadTable(display, ramps);
    if (const auto aside = tablesAside().find(display.hardwareId); aside != tablesAside().end())
        aside->second.shown = ramps;
}

bool isTableAside(const _YKDisplayInfo& display) {
    const std::lock_guard lock(asideMutex);
    bool isLocked = false;
    std::error_code error;
    if (fs::exists(fileOf(display), error))
        guardedStatus([&] { isLocked = !locks(OpenFile(fileOf(display))); });
    return isLocked || tablesAside().contains(display.hardwareId);
}

void forgetTableAside(const _YKDisplayInfo& display) {
    const std::lock_guard lock(asideMutex);
    std::error_code missing;
    fs::remove(fileOf(display), missing);
    tablesAside().erase(display.hardwareId);
}

void restoreAbandonedTables(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    const std::lock_guard lock(asideMutex);
    for (const auto& display : displays)
        if (!display->simulated)
            guardedStatus([&] { restoreIfAbandoned(*display); });
}

void YKSetLUTsAside(int displayIndex, RFStatus* status) {
    guarded(status, [&] {
        const auto display = displayAt(displayIndex);
        restoreAbandonedTables({display});
        setAside(*display);
    });
}

bool YKKeepLUTs(int displayIndex, RFStatus* status) {
    return guarded<bool>(status, false, [&] {
        const std::lock_guard lock(asideMutex);
        if (tablesAside().empty())
            return true;
        const auto display = displayAt(displayIndex);
        const auto aside = tablesAside().find(display->hardwareId);
        if (aside == tablesAside().end() || aside->second.table.empty() || hasTable(*display, aside->second.shown))
            return true;
        loadTable(*display, aside->second.shown);
        return false;
    });
}

void YKPutBackLUTs(RFStatus* status) {
    guarded(status, [] {
        std::unique_lock lock(asideMutex);
        // Whatever isn't reached from here is abandoned, and comes back with its display.
        std::map<std::string, Aside> tables = std::exchange(tablesAside(), {});
        if (tables.empty())
            return;
        const auto displays = connectedDisplays();
        for (const auto& display : displays)
            if (const auto aside = tables.find(display->hardwareId); aside != tables.end()) {
                if (!aside->second.table.empty())
                    loadTable(*display, aside->second.table);
                std::error_code missing;
                fs::remove(fileOf(*display), missing);
            }
        tables.clear();
        lock.unlock();
        reactivateProfiles(displays); // screens may have come and gone meanwhile
    });
}
