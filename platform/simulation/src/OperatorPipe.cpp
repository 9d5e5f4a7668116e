/*
 * Lets an operator steer the simulation by writing lines into a named pipe. The constructor finds
 * or makes the folder and the pipe, and read hands each complete line to the action. Without a
 * usable folder or pipe the descriptor stays negative, and reading finds nothing.
 */
#include <simulation/operatorpipe.h>

#include <cstdlib>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace simulation {
namespace {

// Empty when another user could lay hands on it.
std::string pipeFolder() {
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    const bool shared = !runtime || !*runtime;
    const std::string folder =
        shared ? "/tmp/corvane-sim-" + std::to_string(geteuid()) : std::string(runtime) + "/corvane-sim";
    // The result doesn't matter, as the folder may exist already; the check below decides.
    mkdir(folder.c_str(), 0700);
    struct stat status{};
    // Unlike stat, lstat doesn't follow a symbolic link, so a link in place of the folder is
    // refused.
    const bool usable = lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
    return usable && (!shared || status.st_uid == geteuid()) ? folder : std::string();
}

} // namespace

OperatorPipe::OperatorPipe(const std::string& name, Action action)
    : _action(std::move(action)) {
    const std::string folder = pipeFolder();
    if (folder.empty())
        return;
    const std::string path = folder + '/' + name;
    mkfifo(path.c_str(), 0600);
    // Open for writing too: the pipe then never ends when a writer leaves.
    _descriptor = open(path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC | O_NOFOLLOW);
    struct stat status{};
    if (_descriptor >= 0 && (fstat(_descriptor, &status) != 0 || !S_ISFIFO(status.st_mode))) {
        close(_descriptor);
        _descriptor = -1;
    }
}

OperatorPipe::~OperatorPipe() {
    if (_descriptor >= 0)
        close(_descriptor);
}

void OperatorPipe::read() {
    char buffer[1024];
    // The pipe doesn't block, so an empty one ends the loop with -1.
    for (ssize_t length; (length = ::read(_descriptor, buffer, sizeof buffer)) > 0;)
        _text.append(buffer, length);
    // A line without its end stays in _text until a later read completes it.
    for (std::size_t end; (end = _text.find('\n')) != std::string::npos;) {
        const std::string line = _text.substr(0, end);
        _text.erase(0, end + 1);
        _action(line);
    }
}

} // namespace simulation
