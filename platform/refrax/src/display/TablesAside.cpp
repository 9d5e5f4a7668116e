#include "display/TablesAside.h"

#include "core/Guard.h"
#include "display/ColourService.h"
#include "display/Places.h"
#include "display/VideoTable.h"
#include "system/Files.h"

#include <cerrno>
#include <iterator>
#include <map>
#include <mutex>
#include <optional>
#include <sstream>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

// A display's own table. It goes with the profile that the display has at that time, and with the session: night
// colours, say, aren't for the next morning.
struct Former {
    std::string state;
    Ramps table; // empty for a display without ramps
};

struct Aside {
    Former former;
    Ramps shown;                      // meanwhile
    std::optional<OpenFile> kept;     // locked, as long as this process means to bring the table back itself
    std::shared_ptr<void> suspension; // of the desktop's colour service
};

std::mutex asideMutex;

std::map<std::string, Aside>& tablesAside() { // by hardware id
    static std::map<std::string, Aside> tables;
    return tables;
}

bool isAnyAside() {
    const std::lock_guard lock(asideMutex);
    return !tablesAside().empty();
}

fs::path fileOf(const _YKDisplayInfo& display) {
    return userFolder("XDG_STATE_HOME", ".local/state") / "Corvane" / (display.hardwareId + ".table");
}

std::string stateOf(const _YKDisplayInfo& display) {
    const std::string profile = profileOf(display);
    const std::uint32_t night = WindowSystem::current().nightTemperature(display.output);
    return currentSession() + ' ' + (profile.empty() ? "" : ColourService::idOf(profile)) +
           (night ? ' ' + std::to_string(night) : "");
}

// Several processes may measure a display. Whoever finds the file unlocked is alone. NFS locks exclusively only what is
// open for writing; where nothing can be locked, nobody else is known to measure.
bool isKept(const _YKDisplayInfo& display) {
    const int file = open(fileOf(display).c_str(), O_RDWR | O_CLOEXEC);
    if (file < 0)
        return false;
    const bool isLocked = flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    close(file);
    return isLocked;
}

// A line with the state, then the table's numbers.
Former readFormer(const _YKDisplayInfo& display) {
    std::istringstream text(readFile(fileOf(display)));
    text.imbue(std::locale::classic());
    Former former;
    std::getline(text, former.state);
    former.table.assign(std::istream_iterator<std::uint16_t>(text), {});
    return former;
}

void writeFormer(const _YKDisplayInfo& display, const Former& former) {
    std::string text = former.state + '\n';
    for (const std::uint16_t entry : former.table)
        text += std::to_string(entry) + ' ';
    fs::create_directories(fileOf(display).parent_path());
    replaceFile(fileOf(display), text);
}

// Unless it has got another profile meanwhile, by whichever program, or the desktop's night colours have changed.
void bringBack(const _YKDisplayInfo& display, const Former& former) {
    if (former.table.size() == tableSize && former.state == stateOf(display))
        loadTable(display, former.table);
    else if (!former.table.empty())
        loadTableOf(display, profileOf(display));
    std::error_code missing;
    fs::remove(fileOf(display), missing);
}

void setAside(const _YKDisplayInfo& display) {
    const std::lock_guard lock(asideMutex);
    const auto [place, isNew] = tablesAside().try_emplace(display.hardwareId);
    Aside& aside = place->second;
    if (isNew) {
        const bool isMeasured = isKept(display); // by another process, so that it shows a table that isn't its own
        guardedStatus(
            [&] { aside.former = isMeasured ? readFormer(display) : Former{stateOf(display), loadedTable(display)}; });
        if (!display.simulated) {
            guardedStatus([&] { // a full disk shall not keep anybody from measuring
                if (!isMeasured)
                    writeFormer(display, aside.former);
                flock(fileno(aside.kept.emplace(fileOf(display)).get()), LOCK_SH | LOCK_NB);
            });
            aside.suspension = WindowSystem::current().suspendProfile(display.output);
        }
    }
    if (!aside.former.table.empty())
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
    return tablesAside().contains(display.hardwareId) || isKept(display);
}

void forgetTableAside(const _YKDisplayInfo& display) {
    const std::lock_guard lock(asideMutex);
    std::error_code missing;
    fs::remove(fileOf(display), missing);
    tablesAside().erase(display.hardwareId);
}

void restoreAbandonedTables(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    const std::lock_guard lock(asideMutex);
    std::error_code error;
    for (const auto& display : displays)
        if (!display->simulated && !tablesAside().contains(display->hardwareId) &&
            fs::exists(fileOf(*display), error) && !isKept(*display))
            guardedStatus([&] { bringBack(*display, readFormer(*display)); });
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
        if (!isAnyAside())
            return true;
        const auto display = displayAt(displayIndex);
        const std::lock_guard lock(asideMutex);
        const auto aside = tablesAside().find(display->hardwareId);
        if (aside == tablesAside().end() || aside->second.former.table.empty() ||
            hasTable(*display, aside->second.shown))
            return true;
        loadTable(*display, aside->second.shown);
        return false;
    });
}

void YKPutBackLUTs(RFStatus* status) {
    guarded(status, [] {
        if (!isAnyAside())
            return;
        const auto displays = connectedDisplays();
        const std::lock_guard lock(asideMutex);
        // Whatever isn't reached from here is abandoned, and comes back with its display.
        std::map<std::string, Aside> tables = std::exchange(tablesAside(), {});
        for (const auto& display : displays)
            if (const auto aside = tables.find(display->hardwareId); aside != tables.end()) {
                aside->second.kept.reset();
                if (!isKept(*display)) // by another process, which goes on
                    bringBack(*display, aside->second.former);
            }
    });
}
