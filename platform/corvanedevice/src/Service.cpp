/*
 * Supplies waiting times, the service's port, the time and the process number. Waits and port have
 * built-in values that environment variables can replace; the waits are read once, at the first
 * GetWait(), the port at each call.
 */
#include <corvanedevice/service.h>

#include <corvanedevice/corvanedevice.h>

#include <QStringList>

#include <algorithm>
#include <array>

#include <unistd.h>

namespace CorvaneDevice {
namespace {

struct NamedWait {
    Wait wait;
    const char* name;
    double seconds;
};

// GetWait() dereferences what its search finds, so a Wait that it is asked for must have a row
// here.
constexpr std::array usualWaits{
    NamedWait{Wait::Settle, "settle", 10},
    NamedWait{Wait::Launch, "launch", 1},
    NamedWait{Wait::Attach, "attach", 60},
    NamedWait{Wait::Steady, "steady", 3},
    NamedWait{Wait::Quiet, "quiet", 30},
    NamedWait{Wait::Hung, "hung", 120}, // a plug-in says nothing while it loads firmware
    NamedWait{Wait::Leave, "leave", 5},
    NamedWait{Wait::Restart, "restart", 4},
    NamedWait{Wait::Wake, "wake", 8},
    NamedWait{Wait::Limit, "limit", 30},
    NamedWait{Wait::Reconnect, "reconnect", 2},
    NamedWait{Wait::Forward, "forward", 30},
    NamedWait{Wait::Watch, "watch", 1},
    NamedWait{Wait::Processes, "processes", 10}, // every second, it would be half of what an idle service does
    NamedWait{Wait::Busy, "busy", 5},
    NamedWait{Wait::Poll, "poll", 3},
    NamedWait{Wait::LockFile, "lockfile", 1},
    NamedWait{Wait::Reading, "reading", 15},
};

auto readWaits() {
    // A day is 86400000 milliseconds, which still fits the int that qRound gives in GetWait().
    constexpr double longest = 86400;
    auto waits = usualWaits;
    for (const QString& setting : qEnvironmentVariable("YK_WAITS").split(',')) {
        bool isNumber = false;
        const double seconds = setting.section('=', 1).toDouble(&isNumber);
        // "poll=0.5,hung=60" sets two waits. An unknown name, a negative value or one that is no
        // number changes nothing, and of two entries for one name the last counts.
        for (NamedWait& wait : waits)
            if (setting.section('=', 0, 0) == wait.name && isNumber && seconds >= 0)
                wait.seconds = std::min(seconds, longest);
    }
    return waits;
}

} // namespace

std::uint16_t GetServicePort() {
    // An unset or unreadable variable gives 0 and falls back to 5454, as 70000 does.
    const int port = qEnvironmentVariableIntValue("YK_SERVICE_PORT");
    return port > 0 && port <= 0xFFFF ? port : 5454;
}

std::chrono::milliseconds GetWait(Wait wait) {
    static const auto waits = readWaits();
    return std::chrono::milliseconds(qRound(1000 * std::ranges::find(waits, wait, &NamedWait::wait)->seconds));
}

double GetSeconds() {
    // Wall-clock time, so it can jump when the clock is set.
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int GetProcessID() {
    return getpid();
}

} // namespace CorvaneDevice

bool __YKDeviceGetIsRunningYKDD(YKStringRef name) {
    const std::string_view text = YKStringGetCString(name);
    // Looks at the text alone: "sim:1" passes, "corvanedeviced2" doesn't.
    return text == "corvanedeviced" || text.starts_with("/sys/") || text.starts_with("sim:");
}
