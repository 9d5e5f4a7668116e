/*
 * Listens on two descriptors, a netlink socket for kernel events and an inotify watch for the
 * settings file, and calls the hint when what was read contains the wanted subject. The notifiers
 * need a running Qt event loop.
 */
#include "HardwareEvents.h"

#include <simulation/settings.h>

#include <QSocketNotifier>

#include <filesystem>

#include <linux/netlink.h>
#include <sys/inotify.h>
#include <sys/socket.h>
#include <unistd.h>

namespace corvane {

HardwareEvents::HardwareEvents(std::function<void()> hint)
    : _hint(std::move(hint)) {
    const int kernel = socket(AF_NETLINK, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, NETLINK_KOBJECT_UEVENT);
    const sockaddr_nl kernelEvents{AF_NETLINK, 0, 0, 1};
    // Without a socket the bind fails too, so the flag is false in both cases.
    _hearsKernel = bind(kernel, reinterpret_cast<const sockaddr*>(&kernelEvents), sizeof kernelEvents) == 0;
    watch(kernel, "SUBSYSTEM=usb");

    std::error_code error;
    const std::filesystem::path list = std::filesystem::absolute(simulation::settingsFile(), error);
    const int folder = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    // The folder is watched, not the file, so a file that is created later or moved over the old
    // one is noticed too.
    inotify_add_watch(folder, list.parent_path().c_str(), IN_CLOSE_WRITE | IN_MOVED_TO);
    // inotify ends names with a zero. With it in the subject, "list" doesn't match "list.bak".
    watch(folder, list.filename().native() + '\0');
}

HardwareEvents::~HardwareEvents() {
    // The notifiers must go before their descriptors are closed. As a member, _notifiers would be
    // destroyed only after this body.
    qDeleteAll(_notifiers.findChildren<QSocketNotifier*>());
    for (const int descriptor : _descriptors)
        close(descriptor);
}

// Both kinds of event name their subject in plain letters.
void HardwareEvents::watch(int descriptor, const std::string& subject) {
    if (descriptor < 0)
        return;
    _descriptors.push_back(descriptor);
    QObject::connect(new QSocketNotifier(descriptor, QSocketNotifier::Read, &_notifiers), &QSocketNotifier::activated,
                     [=, this] {
                         char events[8192];
                         const ssize_t length = read(descriptor, events, sizeof events);
                         if (length > 0 && std::string_view(events, length).find(subject) != std::string_view::npos)
                             _hint();
                     });
}

} // namespace corvane
