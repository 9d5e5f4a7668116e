/*
 * Works out which profile and which video table a display is to have, from what the window system
 * holds now, what the notes say was given before, and what is assigned. `settle` runs a
 * Settlement, which reads all of this first, claims the tables, settles one display after another,
 * clears the positions left over and writes the notes back. Reading before changing matters, since
 * a display may need what still stands at its old place. The other functions ask for a display's
 * profile or session, or load curves that were straightened.
 */
#include "display/Places.h"

#include "core/Guard.h"
#include "display/Assignments.h"
#include "display/ColourService.h"
#include "display/TablesAside.h"
#include "display/VideoTable.h"
#include "system/Files.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <random>
#include <ranges>
#include <sstream>

namespace {

struct Notes {
    std::string session; // a name for it
    struct Profile {
        std::string owner, id;
        bool operator==(const Profile&) const = default;
    };
    std::map<std::uint32_t, std::string> tables; // by output, with their owners' hardware ids
    std::vector<Profile> profiles;               // by position

    bool operator==(const Notes&) const = default;
};

// First the session, then a line for each, with the output or a "-", the owner and the profile's id.
Notes readNotes() {
    Notes notes;
    std::istringstream lines(WindowSystem::current().readNotes());
    std::getline(lines, notes.session);
    // The third getline runs to the end of the line, so a table's line needs its second tab
    // although its id is empty. Nothing is escaped: a tab within an owner would shift the fields.
    for (std::string output, owner, id; std::getline(std::getline(std::getline(lines, output, '\t'), owner, '\t'), id);)
        if (output == "-")
            notes.profiles.push_back({owner, id});
        else
            notes.tables[std::uint32_t(std::strtoul(output.c_str(), nullptr, 10))] = owner;
    return notes;
}

void writeNotes(const Notes& notes) {
    std::string lines = notes.session + '\n';
    for (const auto& [output, owner] : notes.tables)
        lines += std::to_string(output) + '\t' + owner + "\t\n";
    // Position isn't written: the order of these lines is the position.
    for (const Notes::Profile& profile : notes.profiles)
        lines += "-\t" + profile.owner + '\t' + profile.id + '\n';
    WindowSystem::current().writeNotes(lines);
}

// An empty id stands for "no profile", so that an empty place can be compared like any other.
std::string idOf(const std::string& profile) {
    return profile.empty() ? "" : ColourService::idOf(profile);
}

std::string assignedTo(const _YKDisplayInfo& display) {
    const std::string path = assignedProfile(display.hardwareId);
    return path.empty() ? "" : readFile(path);
}

// Window managers and graphics drivers straighten curves. To measure a display somebody may have done so on purpose.
bool hasLostTable(const _YKDisplayInfo& display) {
    // A display without ramps has lost nothing, as `hasTable` is false for it.
    return !isTableAside(display) && hasTable(display, linearTable());
}

// One pass over all displays, done entirely by the constructor. `former` and `published` stay as
// they were read, while `notes` takes up what is decided.
class Settlement {
public:
    explicit Settlement(const std::vector<Ref<_YKDisplayInfo>>& displays) {
        // Empty notes mean a new session. Its name goes into the state of tables set aside, which
        // tells one session's from another's.
        if (notes.session.empty())
            notes.session = std::to_string(std::random_device()());
        notes.profiles.resize(displays.size());
        // Reads at least every position that has a display or a note, then on to the first empty
        // one. With one display and profiles at 0 to 2 it reads 0 to 3, and 1 and 2 are cleared
        // below.
        do
            published.push_back(system.readProfile(int(published.size())));
        while (published.size() < std::max(displays.size(), former.profiles.size()) || !published.back().empty());
        for (const auto& display : displays | std::views::reverse) // of two that share a table the first has it
            claimTable(*display);
        // Guarded one by one, so that a display that fails doesn't keep the others from being
        // settled.
        for (const auto& display : displays)
            guardedStatus([&] { settle(*display); });
        for (std::size_t i = displays.size(); i < published.size(); ++i)
            publish(i, {});
        if (notes != former)
            writeNotes(notes);
    }

private:
    void claimTable(const _YKDisplayInfo& display) {
        for (auto& [output, owner] : notes.tables)
            if (owner == display.hardwareId)
                owner.clear(); // what it leaves behind is nobody's
        // Comes after the clearing, which would otherwise wipe this entry too when the display has
        // stayed where it was.
        notes.tables[display.output.handle] = display.hardwareId;
    }

    void settle(const _YKDisplayInfo& display) {
        const std::size_t here = std::size_t(display.position);
        if (const auto desktops = system.desktopsProfile(display.output)) {
            // Of equal displays the desktop leaves one without its curves.
            if (!desktops->empty() && hasLostTable(display))
                guardedStatus([&] { loadTableOf(display, *desktops); });
            publish(here, *desktops);
            notes.profiles[here] = {display.hardwareId, idOf(*desktops)};
            return;
        }
        // What the window system says goes before the assigned profile, so that another program's
        // choice isn't overruled.
        const std::string said = statement(display);
        std::string content = said.empty() ? assignedTo(display) : said;
        // Somebody has published a profile here since the last notes, but it isn't taken for this
        // display's. Its table may have been loaded as well, so ours has to be loaded again.
        const bool isContested = said != published[here] && !published[here].empty() && !isUnchanged(here);
        const bool isLogIn = former.session.empty(); // KDE straightens what its colour service has loaded
        // Without any profile there is only another display's table to get rid of, by a straight
        // one. An assigned profile that nobody has published yet is always loaded; one already
        // published only if the output may hold something else.
        const bool isToLoad = content.empty() ? hasTableOfAnother(display)
                                              : said.empty() || isContested || hasTableOfAnother(display) ||
                                                    moved(display) || (isLogIn && hasLostTable(display));
        std::string& owner = notes.tables[display.output.handle];
        // Of displays that share an output, only the owner loads. A table set aside isn't touched,
        // but the profile is published all the same.
        if (isToLoad && owner == display.hardwareId && !isTableAside(display) &&
            guardedStatus([&] { loadTableOf(display, content); }) != YK_OK) {
            owner.clear(); // so that it is tried again
            content = said;
        }
        publish(here, content);
        notes.profiles[here] = {display.hardwareId, idOf(content)};
    }

    // The profile that the display has by the window system: there where it was last, or else here.
    std::string statement(const _YKDisplayInfo& display) const {
        // Serves as an index into `published` and `notes.profiles`, so positions have to be below
        // the number of displays.
        const std::size_t here = std::size_t(display.position);
        const auto place = std::ranges::find(former.profiles, display.hardwareId, &Notes::Profile::owner);
        const std::size_t before = std::size_t(place - former.profiles.begin());
        // If two displays swap positions 0 and 1, the first to be settled overwrites its new
        // place, yet the second still finds its profile in `published`, which `publish` doesn't
        // alter.
        if (place != former.profiles.end() && before != here && !published[before].empty() && isUnchanged(before))
            return published[before];
        // Nobody has published here since. The profile is this display's if it was here before,
        // else it was meant for its predecessor.
        if (isUnchanged(here))
            return before == here ? published[here] : "";
        return isAnothers(display, published[here]) ? "" : published[here];
    }

    bool isUnchanged(std::size_t position) const {
        return position < former.profiles.size() && idOf(published[position]) == former.profiles[position].id;
    }

    // Other programs may count the displays in another order.
    bool isAnothers(const _YKDisplayInfo& display, const std::string& profile) const {
        const auto own = assignments.find(display.hardwareId);
        const auto isIt = [&, id = idOf(profile)](const auto& one) {
            return one.second.id == id || holdsColoursOf(one.second.file(), profile);
        };
        // A display's own assignment is tried first, as the same profile may be assigned to
        // several.
        return (own == assignments.end() || !isIt(*own)) && std::ranges::any_of(assignments, isIt);
    }

    bool hasTableOfAnother(const _YKDisplayInfo& display) const {
        const auto table = former.tables.find(display.output.handle);
        return table != former.tables.end() && table->second != display.hardwareId;
    }

    // Tables stay with the output, so a display that was noted at another one hasn't brought its
    // curves along.
    bool moved(const _YKDisplayInfo& display) const {
        return std::ranges::any_of(former.tables, [&](const auto& table) {
            return table.second == display.hardwareId && table.first != display.output.handle;
        });
    }

    void publish(std::size_t position, const std::string& profile) const {
        if (published[position] != profile)
            system.publishProfile(int(position), profile);
    }

    const WindowSystem& system = WindowSystem::current();
    const Assignments assignments = readAssignments();
    const Notes former = readNotes();
    Notes notes = former;
    std::vector<std::string> published; // by position
};

} // namespace

// Notes are read, changed and written back, so two passes must not overlap. The pass takes the
// mutex of the tables aside while it holds this one: whoever holds that one must not call
// `settle`.
void settle(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    guardedStatus([&] { Settlement{displays}; });
}

std::string profileOf(const _YKDisplayInfo& display) {
    if (display.simulated)
        return assignedTo(display);
    // An answer from the desktop counts even if it is empty: the display then has no profile,
    // whatever is assigned.
    if (auto desktops = WindowSystem::current().desktopsProfile(display.output))
        return *desktops;
    const std::string published = WindowSystem::current().readProfile(display.position);
    return published.empty() ? assignedTo(display) : published;
}

std::string currentSession() {
    return readNotes().session;
}

void YKLoadLostLUTs(int displayIndex, RFStatus* status) {
    guarded(status, [&] {
        const auto display = displayAt(displayIndex);
        if (hasLostTable(*display))
            loadTableOf(*display, profileOf(*display));
    });
}
