// Which profile belongs to which display. The engine remembers it by the unit, so that it is found again after the next
// log-in and at another socket; other programs read it from the window system.

#include "core/Guard.h"
#include "display/ColourService.h"
#include "display/TablesAside.h"
#include "display/VideoTable.h"
#include "system/Files.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <sstream>

namespace {

namespace fs = std::filesystem;

fs::path userProfiles() {
    return userFolder("XDG_DATA_HOME", ".local/share") / "icc";
}

// --- What the engine remembers: a line for each unit, with its hardware id, the id of its profile, and the file.
// Another profile that has taken that file's name is not this unit's.

struct Assignment {
    std::string id; // none in files of earlier versions
    std::string path;
};
using Assignments = std::map<std::string, Assignment>; // by hardware id

fs::path assignmentsFile() {
    return userFolder("XDG_CONFIG_HOME", ".config") / "Corvane" / "DisplayProfiles";
}

Assignments readAssignments() {
    Assignments assignments;
    if (!fs::exists(assignmentsFile()))
        return assignments;
    std::istringstream lines(readFile(assignmentsFile()));
    for (std::string unit, profile; std::getline(std::getline(lines, unit, '\t'), profile);) {
        const std::size_t gap = profile.starts_with("icc-") ? profile.find('\t') : profile.npos;
        assignments[unit] =
            gap == profile.npos ? Assignment{{}, profile} : Assignment{profile.substr(0, gap), profile.substr(gap + 1)};
    }
    return assignments;
}

void assign(const std::string& hardwareId, const Assignment& profile) {
    require(profile.path.find('\n') == profile.path.npos, installError);
    Assignments assignments = readAssignments();
    assignments[hardwareId] = profile;
    std::string lines;
    for (const auto& [unit, assigned] : assignments)
        lines += unit + '\t' + (assigned.id.empty() ? "" : assigned.id + '\t') + assigned.path + '\n';
    fs::create_directories(assignmentsFile().parent_path());
    replaceFile(assignmentsFile(), lines);
}

bool isThere(const Assignment& profile) {
    std::error_code error;
    if (!fs::is_regular_file(profile.path, error))
        return false;
    bool same = profile.id.empty();
    guardedStatus([&] { same = same || ColourService::idOf(readFile(profile.path)) == profile.id; });
    return same;
}

std::string assignedProfile(const _YKDisplayInfo& display) {
    const Assignments assignments = readAssignments();
    const auto found = assignments.find(display.hardwareId);
    return found != assignments.end() && isThere(found->second) ? found->second.path : "";
}

// --- What the window system shows to all programs

bool holds(const fs::path& path, std::string_view content) {
    std::error_code error;
    if (!fs::is_regular_file(path, error) || fs::file_size(path, error) != content.size())
        return false;
    bool same = false;
    guardedStatus([&] { same = readFile(path) == content; }); // others' files may be closed to us
    return same;
}

// Another program may have given the display a profile: it lies in one of the usual folders.
std::string fileOf(std::string_view profile) {
    constexpr auto options = fs::directory_options::skip_permission_denied;
    std::error_code error;
    for (const fs::path& folder : {userProfiles(), fs::path("/usr/share/color/icc"), fs::path("/var/lib/colord/icc")})
        for (const auto& entry : fs::recursive_directory_iterator(folder, options, error))
            if (holds(entry.path(), profile))
                return entry.path();
    return {};
}

// Profiles are published by the displays' positions. Once displays have come or gone there may stand another one's.
bool isLeftByAnother(const _YKDisplayInfo& display, std::string_view published) {
    const std::string id = ColourService::idOf(published);
    Assignments assignments = readAssignments();
    return assignments[display.hardwareId].id != id &&
           std::ranges::any_of(assignments, [&](const auto& assigned) { return assigned.second.id == id; });
}

// By whichever program; empty without one.
std::string publishedProfile(const _YKDisplayInfo& display) {
    const std::string published = display.simulated ? "" : WindowSystem::current().readProfile(display.position);
    return published.empty() || isLeftByAnother(display, published) ? "" : published;
}

// A graphics card keeps its tables when a monitor takes the place of another.
bool hasTableOfAnother(const _YKDisplayInfo& display) {
    return std::ranges::any_of(readAssignments(), [&](const auto& assigned) {
        const auto& [hardwareId, profile] = assigned;
        if (hardwareId == display.hardwareId || !isThere(profile))
            return false;
        const Ramps table = videoTable(*_YKProfile::open(profile.path));
        return table != linearTable() && hasTable(display, table);
    });
}

void activate(const _YKDisplayInfo& display, const std::string& content, bool desktopLoadsIt = false) {
    const Ramps table = videoTable(*_YKProfile::fromBytes(content));
    try {
        loadTable(display, table);
    } catch (const StatusError&) {
        // A display without ramps can do without a straight table, but it doesn't look as any other one says.
        if (!desktopLoadsIt && table != linearTable())
            throw;
    }
    if (!display.simulated)
        WindowSystem::current().publishProfile(display.position, content);
}

// The profile's place among the user's: copied there unless it is the very same file.
fs::path installed(const fs::path& profile, const std::string& content) {
    const fs::path place = userProfiles() / profile.filename();
    fs::create_directories(place.parent_path());
    if (!holds(place, content))
        replaceFile(place, content);
    return place;
}

} // namespace

std::string currentProfile(const _YKDisplayInfo& display) {
    const std::string assigned = assignedProfile(display), published = publishedProfile(display);
    return published.empty() || (!assigned.empty() && holds(assigned, published)) ? assigned : fileOf(published);
}

void reactivateProfiles(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    const WindowSystem& system = WindowSystem::current();
    std::vector<std::string> left{system.readProfile(0)}; // by displays that had these positions before
    while (left.size() < displays.size() || !left.back().empty())
        left.push_back(system.readProfile(int(left.size())));
    for (const auto& display : displays)
        if (display->simulated || !publishedProfile(*display).empty())
            left[std::size_t(display->position)].clear();
    for (const auto& display : displays) {
        if (display->simulated || isTableAside(*display) || !publishedProfile(*display).empty())
            continue;
        guardedStatus([&] {
            const std::string profile = assignedProfile(*display);
            const std::string content = profile.empty() ? "" : readFile(profile);
            const bool isLoaded = std::ranges::find(left, content) != left.end(); // and changed since, maybe
            if (!content.empty() && (!isLoaded || hasTableOfAnother(*display)))
                return activate(*display, content);
            if (content != left[std::size_t(display->position)])
                system.publishProfile(display->position, content);
            if (content.empty() && hasTableOfAnother(*display))
                loadTable(*display, linearTable());
        });
    }
    for (std::size_t i = displays.size(); i < left.size(); ++i)
        if (!left[i].empty())
            system.publishProfile(int(i), {});
}

_YKUniString* YKDisplayProfileGetPathWithMonitorIndex(int displayIndex, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        const std::string profile = currentProfile(*displayAt(displayIndex));
        require(!profile.empty(), noDisplayProfile);
        return newText(profile);
    });
}

void YKInstallActivateDisplayProfile(_YKUniString* profilePath, int displayIndex, RFStatus* status) {
    guarded(status, [&] {
        require(profilePath);
        const auto display = displayAt(displayIndex);
        const std::string content = readFile(profilePath->utf8);
        require(_YKProfile::fromBytes(content)->colorSpace() == YK_RGB, spaceMismatch);
        const fs::path place = installed(profilePath->utf8, content);
        const bool desktopLoadsIt =
            !display->simulated && WindowSystem::current().assignProfile(display->output, place, content);
        activate(*display, content, desktopLoadsIt);
        forgetTableAside(*display);
        assign(display->hardwareId, {ColourService::idOf(content), place});
    });
}

bool YKDisplayProfileIsAnothers(_YKUniString* profilePath, int displayIndex, RFStatus* status) {
    return guarded<bool>(status, false, [&] {
        require(profilePath);
        const fs::path place = userProfiles() / fs::path(profilePath->utf8).filename();
        const auto display = displayAt(displayIndex);
        const auto others = connectedDisplays();
        return std::ranges::any_of(readAssignments(),
                                   [&](const auto& assigned) {
                                       return assigned.first != display->hardwareId && assigned.second.path == place &&
                                              isThere(assigned.second);
                                   }) ||
               std::ranges::any_of(others, [&](const auto& other) {
                   return other->id != display->id && currentProfile(*other) == place;
               });
    });
}

// Profiles that make several displays look alike belong to the monitors' own calibration.
void* YKDisplayProfileMatchDisplaysCreate(_YKUniString*, _YKUniString* const*, int, _YKUniString*, RFStatus* status) {
    return answer<void*>(status, YK_NOT_SUPPORTED, nullptr);
}
