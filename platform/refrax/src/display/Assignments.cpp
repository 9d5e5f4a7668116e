#include "display/Assignments.h"

#include "core/Guard.h"
#include "display/ColourService.h"
#include "display/Displays.h"
#include "system/Files.h"

#include <chrono>
#include <mutex>
#include <sstream>

namespace {

namespace fs = std::filesystem;

// A line for each unit, with tabs between the three.
fs::path file() {
    return userFolder("XDG_CONFIG_HOME", ".config") / "Corvane" / "DisplayProfiles";
}

bool isProfile(const fs::path& file, const std::string& id) {
    bool isIt = false;
    guardedStatus([&] { isIt = ColourService::idOfFile(file) == id; });
    return isIt;
}

// Under whatever name; empty for none. The whole folder may have to be read, so what it doesn't hold is looked for
// again only when it has changed. Right after a change the next one may have the same time.
std::string search(const fs::path& folder, const std::string& id) {
    static std::mutex mutex;
    static std::map<std::pair<fs::path, std::string>, fs::file_time_type> missing;
    const std::lock_guard lock(mutex);
    std::error_code error;
    const fs::file_time_type changed = fs::last_write_time(folder, error);
    const auto known = missing.find({folder, id});
    if (known != missing.end() && known->second == changed)
        return "";
    for (const fs::directory_entry& file : fs::directory_iterator(folder, error))
        if (file.is_regular_file(error) && isProfile(file.path(), id))
            return file.path();
    if (changed < fs::file_time_type::clock::now() - std::chrono::seconds(2))
        missing[{folder, id}] = changed;
    return "";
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

std::string Assignment::file() const {
    std::error_code error;
    if (fs::is_regular_file(path, error) && (id.empty() || isProfile(path, id)))
        return path;
    return id.empty() ? "" : search(fs::path(path).parent_path(), id);
}

std::string assignedProfile(const std::string& hardwareId) {
    const Assignments assignments = readAssignments();
    const auto found = assignments.find(hardwareId);
    const std::string file = found == assignments.end() ? "" : found->second.file();
    if (!file.empty() && file != found->second.path)
        guardedStatus([&] { assign(hardwareId, {found->second.id, file}); }); // else it is looked for again next time
    return file;
}
