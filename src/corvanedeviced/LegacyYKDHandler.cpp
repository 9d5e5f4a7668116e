#include "LegacyYKDHandler.h"

#include "framework/Object.h"

#include <corvanedevice/service.h>

#include <condition_variable>
#include <fstream>
#include <memory>

#include <dirent.h>

using namespace CorvaneDevice;

namespace {

constexpr std::size_t longestName = 15; // the system keeps no more of a process's

std::set<int> processesIn(const std::string& folder) {
    std::set<int> processes;
    const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(folder.c_str()), closedir);
    while (const dirent* entry = listing ? readdir(listing.get()) : nullptr)
        if (const int process = std::atoi(entry->d_name); process > 0)
            processes.insert(process);
    return processes;
}

} // namespace

LegacyYKDHandler::LegacyYKDHandler(ILegacyYKDHandler& listener, std::string processFolder)
    : _listener(listener)
    , _processFolder(std::move(processFolder)) {
    YKLogInfo("[LegacyYKDHandler] - loading non polling apps\n");
    const String file(textOf(adopt(YKFrameworkCopyBundlePath()).get()) + "/Resources/pignores.plist");
    for (const std::string& name : textsOf(asArray(adopt(YKPropertyListCreateWithFile(file)).get())))
        if (!name.empty())
            _ignored.insert(name.substr(0, longestName));
    YKLogInfo("[LegacyYKDHandler] - found %d processes to not poll\n", int(_ignored.size()));
}

void LegacyYKDHandler::HandleLaunches() {
    if (_thread.joinable())
        return;
    _thread = std::jthread([this](const std::stop_token& stop) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        for (std::condition_variable_any pause; !stop.stop_requested();) {
            look();
            pause.wait_for(lock, stop, GetWait(Wait::Processes), [] { return false; });
        }
    });
}

void LegacyYKDHandler::look() {
    const std::set<int> running = processesIn(_processFolder);
    if (running.empty())
        return;
    std::erase_if(_processes, [&](const auto& process) {
        const bool ended = !running.contains(process.first);
        if (ended && !_ignored.contains(process.second))
            _listener.legacyHandlerProcessDidDie();
        return ended;
    });
    for (const int process : running) {
        std::string name;
        if (!_processes.contains(process) &&
            std::getline(std::ifstream(_processFolder + '/' + std::to_string(process) + "/comm"), name))
            _processes[process] = name;
    }
}
