#include "ChildProcesses.h"

#include "framework/Vocabulary.h"

#include <corvanedevice/log.h>
#include <corvanedevice/service.h>

#include <QDeadlineTimer>
#include <QProcessEnvironment>

#include <csignal>
#include <thread>

#include <fcntl.h>
#include <grp.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace CorvaneDevice;

namespace {

// That person's logs, runtime folder and message bus, not root's.
std::vector<std::string> environmentOf(const std::optional<ConsoleUser>& user) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    if (user) {
        const QString runtime = "/run/user/" + QString::number(user->user);
        environment.insert("USER", user->name.c_str());
        environment.insert("HOME", user->home.c_str());
        environment.insert("XDG_RUNTIME_DIR", runtime);
        environment.insert("DBUS_SESSION_BUS_ADDRESS", "unix:path=" + runtime + "/bus");
        environment.remove("XDG_STATE_HOME");
    }
    std::vector<std::string> entries;
    for (const QString& entry : environment.toStringList())
        entries.push_back(entry.toLocal8Bit().toStdString());
    return entries;
}

std::vector<char*> pointersTo(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts)
        pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

// Between fork and exec: system calls only. What keeps it from becoming that user, it writes into the pipe.
[[noreturn]] void become(const char* program, char* const* arguments, char* const* environment, const ConsoleUser* user,
                         pid_t parentOfHost, int pipe) {
    if (user && (setgroups(user->groups.size(), user->groups.data()) != 0 || setgid(user->group) != 0 ||
                 setuid(user->user) != 0)) {
        const int reason = errno;
        std::ignore = write(pipe, &reason, sizeof reason);
        _exit(ErrorNoProcess);
    }
    // The signal to leave waits until the host can hear it. It also comes should the service die before the host has
    // begun to watch it.
    sigset_t blocked;
    sigemptyset(&blocked);
    sigaddset(&blocked, SIGUSR1);
    sigprocmask(SIG_SETMASK, &blocked, nullptr);
    if (!parentOfHost || (prctl(PR_SET_PDEATHSIG, SIGUSR1) == 0 && getppid() == parentOfHost))
        execve(program, arguments, environment);
    _exit(ErrorNoProcess);
}

} // namespace

ChildProcesses::ChildProcesses()
    : _endings(SIGCHLD, [this] { reap(); }) {}

pid_t ChildProcesses::start(Request request) {
    const bool isHost = !request.instrument.empty(), isRoot = geteuid() == 0;
    const std::optional<ConsoleUser> user = isRoot ? ConsoleUser::find() : std::nullopt;
    if (isRoot && !user) {
        if (isHost)
            YKLogError("Failed to get logged in user, will not run plugin for device %s", request.instrument.c_str());
        return notPermitted;
    }
    std::vector<std::string> environment = environmentOf(user);
    const std::vector<char*> arguments = pointersTo(request.arguments), variables = pointersTo(environment);
    const pid_t parentOfHost = isHost ? getpid() : 0;
    int report[2];
    if (pipe2(report, O_CLOEXEC) != 0)
        return noProcess;

    const pid_t child = fork();
    if (child == 0)
        become(request.program.c_str(), arguments.data(), variables.data(), user ? &*user : nullptr, parentOfHost,
               report[1]);
    close(report[1]);
    if (int reason = 0; user && read(report[0], &reason, sizeof reason) > 0)
        YKLogError("Failed to run plugin as logged in user, will not run plugin for device: %s, ( result: %d, errno: "
                   "%d )",
                   request.instrument.c_str(), -1, reason);
    close(report[0]);
    if (child > 0)
        _children[child] = {std::move(request)};
    return child;
}

bool ChildProcesses::mayStart() {
    return geteuid() != 0 || ConsoleUser::find();
}

void ChildProcesses::dismiss(pid_t host, std::chrono::milliseconds patience) {
    const auto found = _children.find(host);
    if (found == _children.end())
        return;
    kill(host, SIGUSR1);
    auto& killer = found->second.killer = std::make_unique<QTimer>();
    killer->callOnTimeout([host] { kill(host, SIGKILL); });
    killer->start(patience);
}

bool ChildProcesses::hasHostFor(const std::string& instrument) const {
    return std::ranges::any_of(_children,
                               [&](const auto& child) { return child.second.request.instrument == instrument; });
}

void ChildProcesses::awaitHosts() {
    const auto isLeaving = [](const auto& child) { return child.second.killer != nullptr; };
    const QDeadlineTimer patience(GetWait(Wait::Leave));
    const QDeadlineTimer limit(2 * GetWait(Wait::Leave)); // one that hangs in the kernel outlasts even the killing
    for (reap(); std::ranges::any_of(_children, isLeaving) && !limit.hasExpired(); reap()) {
        for (const auto& child : _children)
            if (isLeaving(child) && patience.hasExpired())
                kill(child.first, SIGKILL);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

// One signal may stand for several children.
void ChildProcesses::reap() {
    for (pid_t pid; (pid = waitpid(-1, nullptr, WNOHANG)) > 0;)
        if (const auto child = _children.extract(pid); child && child.mapped().request.ended)
            child.mapped().request.ended(pid);
}
