#include "display/Assignments.h"

#include "core/Guard.h"
#include "display/ColourService.h"
#include "display/Displays.h"
#include "system/Files.h"

#include <sstream>

namespace {

namespace fs = std::filesystem;

// A line for each unit, with tabs between the three.
fs::path file() {
    return userFolder("XDG_CONFIG_HOME", ".config") / "Corvane" / "DisplayProfiles";
}

} // namespace

Assignments readAssignments() {
    Assignments assignments;
    if (!fs::exists(file()))
        return assignments;
    std::istringstream lines(readFile(file()));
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
    fs::create_directories(file().parent_path());
    replaceFile(file(), lines);
}

bool Assignment::isThere() const {
    std::error_code error;
    if (!fs::is_regular_file(path, error))
        return false;
    bool same = id.empty();
    guardedStatus([&] { same = same || ColourService::idOf(readFile(path)) == id; });
    return same;
}

std::string assignedProfile(const std::string& hardwareId) {
    const Assignments assignments = readAssignments();
    const auto found = assignments.find(hardwareId);
    return found != assignments.end() && found->second.isThere() ? found->second.path : "";
}
