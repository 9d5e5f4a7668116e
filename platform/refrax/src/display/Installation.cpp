// Which profile belongs to which display. The engine remembers it by the unit, so that it is found again after the next
// log-in and at another socket; other programs read it from the window system.

#include "core/Guard.h"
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

// --- What the engine remembers: a line for each unit, its hardware id and a profile.

using Assignments = std::map<std::string, std::string>;

fs::path assignmentsFile() {
    return userFolder("XDG_CONFIG_HOME", ".config") / "Corvane" / "DisplayProfiles";
}

Assignments readAssignments() {
    Assignments assignments;
    if (!fs::exists(assignmentsFile()))
        return assignments;
    std::istringstream lines(readFile(assignmentsFile()));
    for (std::string line; std::getline(lines, line);)
        if (const std::size_t gap = line.find('\t'); gap != line.npos)
            assignments[line.substr(0, gap)] = line.substr(gap + 1);
    return assignments;
}

void assign(const std::string& hardwareId, const std::string& profile) {
    require(profile.find('\n') == profile.npos, installError);
    Assignments assignments = readAssignments();
    assignments[hardwareId] = profile;
    std::string lines;
    for (const auto& [unit, path] : assignments)
        lines += unit + '\t' + path + '\n';
    fs::create_directories(assignmentsFile().parent_path());
    replaceFile(assignmentsFile(), lines);
}

std::string assignedProfile(const _YKDisplayInfo& display) {
    const Assignments assignments = readAssignments();
    const auto found = assignments.find(display.hardwareId);
    std::error_code error;
    return found != assignments.end() && fs::is_regular_file(found->second, error) ? found->second : "";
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
        WindowSystem::current().publishProfile(display.id, content);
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
    const std::string assigned = assignedProfile(display);
    const std::string published = display.simulated ? "" : WindowSystem::current().readProfile(display.id);
    return published.empty() || (!assigned.empty() && holds(assigned, published)) ? assigned : fileOf(published);
}

void reactivateProfiles(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    for (const auto& display : displays) {
        if (display->simulated || !WindowSystem::current().readProfile(display->id).empty())
            continue;
        const std::string profile = assignedProfile(*display);
        if (!profile.empty())
            guardedStatus([&] { activate(*display, readFile(profile)); });
    }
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
        assign(display->hardwareId, place);
    });
}

// Profiles that make several displays look alike belong to the monitors' own calibration.
void* YKDisplayProfileMatchDisplaysCreate(_YKUniString*, _YKUniString* const*, int, _YKUniString*, RFStatus* status) {
    return answer<void*>(status, YK_NOT_SUPPORTED, nullptr);
}
