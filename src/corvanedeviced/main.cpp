// One program in two roles: without arguments the device service, with those that the service gives it the host of one
// instrument's plug-in.

#include "DeviceServer.h"
#include "LegacyYKDHandler.h"

#include "framework/SignalWatch.h"

#include <corvanedevice/service.h>

#include <csignal>
#include <cstring>

using namespace CorvaneDevice;

namespace {

// False when the service is told to end meanwhile.
bool letTheDustSettle() {
    YKLogInfo("Waiting a bit until the dust settles down...\n");
    const auto milliseconds = GetWait(Wait::Settle).count();
    const timespec pause{milliseconds / 1000, milliseconds % 1000 * 1'000'000};
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGTERM);
    if (sigtimedwait(&end, nullptr, &pause) == SIGTERM)
        return false;
    YKLogInfo("OK, dust should be settled, let's run YKD.\n");
    return true;
}

int runService() {
    SignalWatch::block(SIGTERM);
    SignalWatch::block(SIGCHLD);
    std::signal(SIGPIPE, SIG_IGN);
    qputenv("QT_NO_GLIB", "1"); // the toolkit's own run loop is the lighter one; for the hosts too
    YKLogSetOutputFile(("ykdd_" + std::to_string(GetProcessID()) + ".log").c_str());
    YKLogBuildInformationForPlatform();
    if (!letTheDustSettle())
        return 0;

    DeviceCenter::sharedDeviceCenter(); // makes the run loop
    DeviceServer server;
    YKLogInfo("Starting ignore handler\n");
    LegacyYKDHandler processWatcher(server);
    processWatcher.HandleLaunches();
    if (!server.serve(GetServicePort())) {
        const std::string trouble = "port " + std::to_string(GetServicePort()) + ": " + std::strerror(errno);
        YKLogError("Can't serve on %s\n", trouble.c_str());
        std::fprintf(stderr, "corvanedeviced can't serve on %s\n", trouble.c_str());
        return 1;
    }
    server.run();
    return 0;
}

int runHost(const char* hardwareName, const char* bundlePath, const char* devicePath) {
    SignalWatch::block(SIGUSR1);
    YKLogDebug("Running plugin %s for %s (%d), device: %s\n", bundlePath, hardwareName, GetProcessID(), devicePath);
    const auto bundle = adopt(YKLibraryCreate(String(bundlePath)));
    using Entry = int (*)(int, const char* const*);
    const auto entry = reinterpret_cast<Entry>(YKLibraryGetFunctionPtr(bundle.get(), String("DevicePluginEntry")));
    const char* const arguments[] = {devicePath, bundlePath, nullptr};
    return entry ? entry(2, arguments) : 1;
}

} // namespace

int main(int argc, char** argv) {
    using namespace std::string_view_literals;
    if (argc == 1)
        return runService();
    if (argc == 5 && argv[1] == "-plugin"sv && argv[3] == "-device"sv)
        return runHost(argv[0], argv[2], argv[4]);
    return 1;
}
