// A display gets a profile. The engine remembers it by the unit, so that it is found again after the next log-in and at
// another socket; other programs read it from the window system.

#include "core/Guard.h"
#include "display/Assignments.h"
#include "display/ColourService.h"
#include "display/Places.h"
#include "display/TablesAside.h"
#include "display/VideoTable.h"
#include "profile/Transform.h"
#include "system/Files.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ctime>
#include <filesystem>

namespace {

namespace fs = std::filesystem;

fs::path userProfiles() {
    return userFolder("XDG_DATA_HOME", ".local/share") / "icc";
}

bool holds(const fs::path& path, std::string_view content) {
    std::error_code error;
    if (!fs::is_regular_file(path, error) || fs::file_size(path, error) != content.size())
        return false;
    bool same = false;
    guardedStatus([&] { same = readFile(path) == content; }); // others' files may be closed to us
    return same;
}

// Another program may have given the display a profile: it lies in one of the usual folders.
std::string fileOf(std::string_view profile, bool (*isIt)(const fs::path&, std::string_view)) {
    constexpr auto options = fs::directory_options::skip_permission_denied;
    std::error_code error;
    for (const fs::path& folder : {userProfiles(), fs::path("/usr/share/color/icc"), fs::path("/var/lib/colord/icc")})
        for (const auto& entry : fs::recursive_directory_iterator(folder, options, error))
            if (isIt(entry.path(), profile))
                return entry.path();
    return {};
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

bool holdsColoursOf(const std::filesystem::path& path, std::string_view profile) {
    const auto dateOf = [](const _YKProfile& profile) {
        std::tm date{};
        cmsGetHeaderCreationDateTime(profile.handle.get(), &date);
        return std::mktime(&date);
    };
    // Not the other way round: Xfce's tables to Lab are half a unit off. Those from there it leaves as they are.
    const auto drivesOf = [](const Ref<_YKProfile>& profile) {
        require(profile->colorSpace() == YK_RGB, spaceMismatch);
        constexpr int absolute = 3;
        std::array<double, 15> values{25, 0, 0, 50, 0, 0, 60, 40, 0, 60, -30, 30, 50, 0, -40}; // of Lab colours
        _YKTransform::fromLab(profile, absolute)->apply(values.data(), values.data(), values.size() / 3);
        return values;
    };
    const auto isNear = [](double one, double other) { return std::abs(one - other) < 0.5; };
    bool same = false;
    guardedStatus([&] {
        const auto file = _YKProfile::open(path), other = _YKProfile::fromBytes(profile);
        same = dateOf(*file) == dateOf(*other) && videoTable(*file) == videoTable(*other) &&
               std::ranges::equal(drivesOf(file), drivesOf(other), isNear);
    });
    return same;
}

std::string currentProfile(const _YKDisplayInfo& display) {
    const std::string assigned = assignedProfile(display.hardwareId), profile = profileOf(display);
    if (profile.empty())
        return {};
    for (const auto isIt : {holds, holdsColoursOf})
        if (const std::string file = !assigned.empty() && isIt(assigned, profile) ? assigned : fileOf(profile, isIt);
            !file.empty())
            return file;
    return {};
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
        require(desktopLoadsIt || display->simulated || !WindowSystem::current().desktopsProfile(display->output),
                installError); // the desktop has refused it
        const RFStatus shown = guardedStatus([&] { loadTableOf(*display, content); });
        require(shown == YK_OK || desktopLoadsIt, shown);
        if (!display->simulated)
            WindowSystem::current().publishProfile(display->position, content);
        forgetTableAside(*display);
        assign(display->hardwareId, {ColourService::idOf(content), place});
    });
}

bool YKDisplayProfileIsAnothers(_YKUniString* profilePath, int displayIndex, RFStatus* status) {
    return guarded<bool>(status, false, [&] {
        require(profilePath);
        const fs::path place = userProfiles() / fs::path(profilePath->utf8).filename();
        const std::string own = displayIndex < 0 ? std::string() : displayAt(displayIndex)->hardwareId;
        const auto others = connectedDisplays();
        return std::ranges::any_of(
                   readAssignments(),
                   [&](const auto& assigned) { return assigned.first != own && assigned.second.file() == place; }) ||
               std::ranges::any_of(others, [&](const auto& other) {
                   return other->id != displayIndex && currentProfile(*other) == place;
               });
    });
}

// Profiles that make several displays look alike belong to the monitors' own calibration.
void* YKDisplayProfileMatchDisplaysCreate(_YKUniString*, _YKUniString* const*, int, _YKUniString*, RFStatus* status) {
    return answer<void*>(status, YK_NOT_SUPPORTED, nullptr);
}
