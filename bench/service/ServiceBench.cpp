// What the device service costs: a command's round trip through service and plug-in, beside that of some bytes through
// two bare loopback hops, and the processor time of a service that has nothing to do.

#include "corvanedevice/Client.h"
#include "support/DeviceService.h"

#include <QDir>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QThread>

#include <algorithm>
#include <cstdio>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr int burst = 45; // a client may send 50 commands a second
constexpr int bursts = 10;
constexpr int idleSeconds = 30;

// Starts a process that hands each message to the next and its answer back, or answers by itself. Gives the way to it.
int startHops(int count) {
    const int listener = socket(AF_INET, SOCK_STREAM, 0), near = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    auto* const name = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (bind(listener, name, size) || getsockname(listener, name, &size) || listen(listener, 1) ||
        connect(near, name, size))
        std::abort();
    const int far = accept(listener, nullptr, nullptr);
    close(listener);
    for (const int end : {near, far})
        setsockopt(end, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    if (fork() != 0)
        return close(far), near;
    close(near);
    const int next = count > 1 ? startHops(count - 1) : -1;
    char message[256];
    while (recv(far, message, sizeof message, MSG_WAITALL) > 0) {
        if (next >= 0 && send(next, message, sizeof message, 0) > 0)
            recv(next, message, sizeof message, MSG_WAITALL);
        send(far, message, sizeof message, 0);
    }
    _exit(0);
}

void timeBurst(std::vector<double>& microseconds, int pause, const std::function<void()>& roundTrip) {
    for (int i = 0; i < burst; ++i) {
        if (pause)
            QThread::msleep(pause);
        QElapsedTimer clock;
        clock.start();
        roundTrip();
        microseconds.push_back(clock.nsecsElapsed() / 1e3);
    }
}

double median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

double processorSeconds(qint64 process) {
    clockid_t clock;
    timespec time{};
    clock_getcpuclockid(pid_t(process), &clock);
    clock_gettime(clock, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

// A dozen USB devices that are no instruments, as on any desk.
void plugInOtherDevices(const QString& folder) {
    for (int port = 1; port <= 12; ++port)
        for (const char* property : {"idVendor", "idProduct", "product", "devnum"}) {
            const QDir device(folder + "/1-" + QString::number(port));
            device.mkpath(".");
            QFile file(device.filePath(property));
            file.open(QFile::WriteOnly);
            file.write("1234\n");
        }
}

} // namespace

int main(int argc, char** argv) {
    const int bare = startHops(2);
    const QCoreApplication application(argc, argv);
    const QTemporaryDir home;
    plugInOtherDevices(home.filePath("usb"));
    DeviceService service(home.path());
    service.setWaits("watch=1");
    service.simulate("[pdl]\n");
    Client client("pdl");
    if (!service.start() || !waitFor([&] { return YKDeviceGetAvailable(client.device()); }))
        return 1;

    const Held<YKDeviceCommandRef> command(YKDeviceCommandCreate(string("Quit").get())); // is answered, and no more
    const auto throughService = [&] {
        client.responses.clear();
        YKDeviceSendCommand(client.device(), command.get());
        while (client.responses.empty())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    };
    const auto throughHops = [bare] {
        char message[256] = {};
        send(bare, message, sizeof message, 0);
        recv(bare, message, sizeof message, MSG_WAITALL);
    };
    for (const int pause : {25, 0}) {
        std::vector<double> ours, plain;
        for (int i = 0; i < bursts; ++i) {
            QThread::sleep(1);
            timeBurst(plain, pause, throughHops);
            timeBurst(ours, pause, throughService);
        }
        std::printf("round trip, %2d ms apart: %.0f us; two bare hops %.0f us; %.1f times (medians)\n", pause,
                    median(ours), median(plain), median(ours) / median(plain));
    }

    const double before = processorSeconds(service.processId());
    QThread::sleep(idleSeconds);
    std::printf("idle service: %.3f %% of a core\n",
                100 * (processorSeconds(service.processId()) - before) / idleSeconds);
}
