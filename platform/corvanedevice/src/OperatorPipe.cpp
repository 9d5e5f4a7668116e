/*
 * Creates a named pipe, watches it and turns the text written to it into calls of an action, one
 * for each line. Arriving data only triggers the wake callback; nothing is consumed until read()
 * is called. If the pipe can't be set up, read() does nothing.
 */
#include "OperatorPipe.h"

#include <corvanedevice/log.h>

#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace corvane {

OperatorPipe::OperatorPipe(const std::string& name, Action action, std::function<void()> wake)
    : _action(std::move(action)) {
    const QByteArray folder =
        QFile::encodeName(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/corvane-sim");
    const QByteArray path = folder + '/' + name.c_str();
    mkdir(folder.constData(), 0700);
    mkfifo(path.constData(), 0600);
    // Open for writing too: the pipe then never ends when a writer leaves.
    _descriptor = open(path.constData(), O_RDWR | O_NONBLOCK | O_CLOEXEC | O_NOFOLLOW);
    struct stat status {};
    // mkdir and mkfifo also fail where the name exists already, so the result is judged here: a
    // plain file of that name is refused.
    if (_descriptor < 0 || fstat(_descriptor, &status) != 0 || !S_ISFIFO(status.st_mode)) {
        YKLogWarning("No pipe %s: the simulated device can't be operated.", path.constData());
        return;
    }
    _notifier = std::make_unique<QSocketNotifier>(_descriptor, QSocketNotifier::Read);
    QObject::connect(_notifier.get(), &QSocketNotifier::activated, [wake = std::move(wake)] { wake(); });
}

OperatorPipe::~OperatorPipe() {
    // The notifier goes first, as it must not watch a closed descriptor.
    _notifier.reset();
    if (_descriptor >= 0)
        close(_descriptor);
}

void OperatorPipe::read() {
    if (!_notifier)
        return;
    char buffer[1024];
    for (ssize_t length; (length = ::read(_descriptor, buffer, sizeof buffer)) > 0;)
        _text.append(buffer, length);
    for (std::size_t end; (end = _text.find('\n')) != std::string::npos;) {
        const std::string line = _text.substr(0, end);
        // A line leaves the buffer before its action runs. Text after the last line break stays
        // for a later call.
        _text.erase(0, end + 1);
        _action(line);
    }
}

} // namespace corvane
