#include <simulation/scene.h>

#include <filesystem>

namespace fs = std::filesystem;

namespace simulation {
namespace {

std::int64_t writtenAt(const fs::path& file) {
    std::error_code missing;
    const auto time = fs::last_write_time(file, missing);
    return missing ? 0 : time.time_since_epoch().count();
}

// The named chart file, or the newest one of a folder and the folders in it.
fs::path chartFile(const fs::path& named) {
    std::error_code error;
    if (!fs::is_directory(named, error))
        return named;
    fs::path newest;
    // Files and folders come and go while it looks. A loop over a range would throw.
    for (fs::recursive_directory_iterator entry(named, fs::directory_options::skip_permission_denied, error), end;
         !error && entry != end; entry.increment(error))
        if ((entry->path().extension() == ".txf" || entry->path().extension() == ".sheet") &&
            (newest.empty() || writtenAt(entry->path()) > writtenAt(newest)))
            newest = entry->path();
    return newest;
}

} // namespace

void Timeline::after(double seconds, std::function<void()> task) {
    _tasks.emplace(_now + seconds * _speed, std::move(task));
}

// Tasks that these add wait for the next call, also when they are due at once: the host delivers in between.
void Timeline::advance(double now) {
    _now = std::max(now, _now);
    const auto end = _tasks.upper_bound(_now);
    std::vector<std::function<void()>> due;
    for (auto task = _tasks.begin(); task != end; ++task)
        due.push_back(std::move(task->second));
    _tasks.erase(_tasks.begin(), end);
    for (const auto& task : due)
        task();
}

Scene::Scene(const Settings& settings)
    : settings(settings)
    , timeline(settings.speed)
    , _display(settings.display)
    , _ambient(ambientLight(settings.lux, settings.kelvin)) {}

std::shared_ptr<const Sheet> Scene::sheet(Order order) {
    const fs::path file = settings.sheet.empty() ? fs::path() : chartFile(settings.sheet);
    const std::int64_t written = writtenAt(file);
    if (!written)
        return nullptr;
    Loaded& loaded = _sheets[order];
    if (loaded.file != file || loaded.written != written)
        loaded = {file, written, std::make_shared<Sheet>(file, order)};
    return loaded.sheet->empty() ? nullptr : loaded.sheet;
}

Spectrum Scene::screen(const PanelDrive& panel, bool fromAfar) const {
    return _display.emission(panel.rgb, panel.backlight) + (fromAfar ? settings.reflection : 0) * _ambient;
}

} // namespace simulation
