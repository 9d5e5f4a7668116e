#pragma once

#include "ConsoleUser.h"

#include "framework/SignalWatch.h"

#include <QTimer>

#include <map>
#include <memory>

// The processes that the service starts. It sees each of them to its end, and never waits for one while it serves.
class ChildProcesses {
public:
    struct Request {
        std::string program;
        std::vector<std::string> arguments; // the first is the name that it runs under
        std::string instrument = {};        // the path of the one it is the host of
        std::function<void(pid_t)> ended = {};
    };
    static constexpr pid_t noProcess = -1, notPermitted = 0;

    ChildProcesses();

    // A service with root's rights gives them to no child: it runs as the person at the screen, or not at all.
    pid_t start(Request request);
    static bool mayStart();                                       // now: nobody is at a locked screen
    void dismiss(pid_t host, std::chrono::milliseconds patience); // asks it to end; later it is killed
    bool hasHostFor(const std::string& instrument) const;
    void awaitHosts(); // those dismissed

private:
    struct Child {
        Request request;
        std::unique_ptr<QTimer> killer = {};
    };
    void reap();

    std::map<pid_t, Child> _children;
    CorvaneDevice::SignalWatch _endings;
};
