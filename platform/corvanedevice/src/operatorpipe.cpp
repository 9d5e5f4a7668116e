/*
 * Lets an operator control a simulated device by writing lines to a named pipe in the user's
 * runtime folder. The notifier only calls wake; the text is taken in when somebody calls read(),
 * which passes complete lines to the action.
 */
#include "operatorpipe.h"

#include <corvanedevice/log.h>

#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace corvane {

OperatorPipe::OperatorPipe(const std::string& name, Action action, std::function<void()> wake)
    : action_(std::move(action)) {
    const QByteArray folder =
        QFile::encodeName(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/corvane-sim");
    const QByteArray path = folder + '/' + name.c_str();
    mkdir(folder.constData(), 0700);
    // Results are ignored because a folder or pipe left from an earlier run is used again; a real
    // failure shows up at open().
    mkfifo(path.constData(), 0600);
    // Open for writing too: the pipe then never ends when a writer leaves.
    descriptor_ = open(path.constData(), O_RDWR | O_NONBLOCK | O_CLOEXEC | O_NOFOLLOW);
    struct stat status {};
    if (descriptor_ < 0 || fstat(descriptor_, &status) != 0 || !S_ISFIFO(status.st_mode)) {
        YKLogWarning("No pipe %s: the simulated device can't be operated.", path.constData());
        return;
    }
    notifier_ = std::make_unique<QSocketNotifier>(descriptor_, QSocketNotifier::Read);
    QObject::connect(notifier_.get(), &QSocketNotifier::activated, [wake = std::move(wake)] { wake(); });
}

OperatorPipe::~OperatorPipe() {
    // The notifier watches the descriptor, so it has to go before the descriptor is closed.
    notifier_.reset();
    if (descriptor_ >= 0)
        close(descriptor_);
}

void OperatorPipe::read() {
    if (!notifier_)
        return;
    char buffer[1024];
    // The descriptor doesn't block: an empty pipe gives -1 and ends the loop.
    for (ssize_t length; (length = ::read(descriptor_, buffer, sizeof buffer)) > 0;)
        text_.append(buffer, length);
    for (std::size_t end; (end = text_.find('\n')) != std::string::npos;) {
        const std::string line = text_.substr(0, end);
        // With "on\nof" the action gets "on", while "of" waits for its newline in a later read().
        text_.erase(0, end + 1);
        action_(line);
    }
}

} // namespace corvane
