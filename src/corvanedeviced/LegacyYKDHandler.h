#pragma once

#include <map>
#include <set>
#include <string>
#include <thread>

class ILegacyYKDHandler {
public:
    virtual void legacyHandlerProcessDidDie() = 0; // on the watcher's thread

protected:
    ~ILegacyYKDHandler() = default;
};

// Older programs open instruments by themselves, and give them back by ending. This watches all processes of the
// machine and tells of the end of each, but for those that the framework's list "pignores" names.
class LegacyYKDHandler {
public:
    explicit LegacyYKDHandler(ILegacyYKDHandler& listener, std::string processFolder = "/proc");

    void HandleLaunches(); // from now on, on a thread of its own
    void look();           // once

private:
    ILegacyYKDHandler& _listener;
    const std::string _processFolder;
    std::set<std::string> _ignored;
    std::map<int, std::string> _processes; // their names
    std::jthread _thread;
};
