/*
 * Runs the device service as a child process and watches it from outside. The constructor prepares
 * the folder and the environment, of this process as well as of the service; start() launches the
 * program and probes its port until something answers; stop() asks it to end and reports how it
 * went. The process ids of all starts are kept as process groups, by which hosts() later
 * recognizes the plug-in processes in /proc.
 */
#include "DeviceService.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QProcess>
#include <QSaveFile>
#include <QTcpSocket>
#include <QTemporaryDir>

#include <csignal>
#include <filesystem>

#include <grp.h>
#include <netinet/in.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr uid_t nobody = 65534;

// The limits that tell a slow host from a dead one stay as long as they are.
constexpr char shortWaits[] = "settle=0,launch=0.02,steady=30,restart=0.02,wake=0.02,reconnect=0.02,watch=0.02,busy=0";

// Runs in the child, before the program.
void becomeService(bool asNobody) {
    // The user comes last: once setuid has given up root, the groups could no longer be changed. A
    // failure ends the child with _exit, which leaves the exit handlers copied from the test
    // program alone.
    if (asNobody && (setgroups(0, nullptr) != 0 || setgid(nobody) != 0 || setuid(nobody) != 0))
        _exit(1);
    // The group gets the child's own process id as its number, which is what start() notes for
    // hosts().
    setpgid(0, 0);
    // Has to follow the change of user, for the kernel clears this setting when the credentials
    // change.
    prctl(PR_SET_PDEATHSIG, SIGTERM);
}

// The build tree, or the prefix under which the suite is installed. Root's may be closed to others: they get a copy.
QString buildFolder() {
    namespace fs = std::filesystem;
    const QString built =
        qEnvironmentVariable("TW_INSTALLED", QFileInfo(QCoreApplication::applicationDirPath()).path());
    if (geteuid() != 0)
        return built;
    static const QTemporaryDir copy;
    const fs::path from = built.toStdString(), to = copy.path().toStdString();
    // True only for the first call, which creates the folder. Later calls find it there and skip
    // the copying; the static QTemporaryDir removes it when the program ends.
    if (fs::create_directory(to / "bin")) {
        fs::copy(from / "bin/corvanedeviced", to / "bin");
        fs::copy(from / "lib", to / "lib", fs::copy_options::recursive);
        const auto open = fs::perms::others_read | fs::perms::others_exec;
        fs::permissions(to, open, fs::perm_options::add);
        for (const auto& entry : fs::recursive_directory_iterator(to))
            fs::permissions(entry, open, fs::perm_options::add);
    }
    return copy.path();
}

// Empty also when the file can't be opened, as with a process that ended after hosts() had listed
// it.
QByteArray contentOf(const QString& name) {
    QFile file(name);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

// A socket that is bound but doesn't listen keeps the port for the service.
quint16 DeviceService::port() {
    // Chosen once per test program and held until it ends, so all services share the port. Binding
    // to port 0 lets the kernel pick a free one, and getsockname tells which.
    static const quint16 port = [] {
        const int keeper = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
        setsockopt(keeper, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        bind(keeper, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(keeper, reinterpret_cast<sockaddr*>(&address), &size);
        return ntohs(address.sin_port);
    }();
    return port;
}

QString DeviceService::program() {
    return buildFolder() + "/bin/corvanedeviced";
}

DeviceService::DeviceService(const QString& home)
    : _home(home) {
    umask(022); // or the service, which isn't root, can't read what root's test writes

    QDir(home + "/Corvane").removeRecursively(); // earlier logs
    QDir(home).mkpath("corvane-sim");
    if (geteuid() == 0)
        for (const QString& folder : {home, QString(home + "/corvane-sim")})
            std::ignore = chown(qPrintable(folder), nobody, nobody);
    // These are set in the process itself before its environment is copied below, so the service
    // inherits them too. What is inserted into the copy afterwards concerns the service alone.
    qputenv("YK_SERVICE_PORT", QByteArray::number(port()));
    qputenv("YK_WAITS", shortWaits);
    qputenv("YK_SIMULATED_INSTRUMENTS", QFile::encodeName(home + "/SimulatedInstruments.ini"));
    qputenv("YK_USB_DEVICES", QFile::encodeName(home + "/usb"));
    qputenv("XDG_RUNTIME_DIR", QFile::encodeName(home));

    environment = QProcessEnvironment::systemEnvironment();
    environment.insert("HOME", home);
    environment.insert("XDG_STATE_HOME", home);
    environment.insert("LD_LIBRARY_PATH", buildFolder() + "/lib");
    environment.insert("XDG_DATA_DIRS", home + "/desktops:" + buildFolder() + "/lib/tests");
    for (const char* bus : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"})
        environment.insert(bus, "unix:path=" + home + "/no-bus");
}

DeviceService::~DeviceService() {
    stop();
}

// The new file replaces the old one only at commit(), so a running service reads either the old
// settings or the new ones, not half of them. The settings given may begin with more lines for
// [General] before they open sections of their own.
void DeviceService::simulate(const QByteArray& settings) const {
    QSaveFile file(_home + "/SimulatedInstruments.ini");
    file.open(QFile::WriteOnly);
    file.setPermissions(file.permissions() | QFile::ReadOther);
    file.write("[General]\nTransport=daemon\nSpeed=0\nOperator=manual\nSheet=chart.txt\n" + settings);
    file.commit();
}

void DeviceService::setWaits(const QString& waits) {
    // Starts from the short waits each time, so a second call replaces the first: "limit=0.2"
    // makes "...,busy=0,limit=0.2". It takes effect at the next start().
    environment.insert("YK_WAITS", shortWaits + (',' + waits));
}

bool DeviceService::start() {
    _process = std::make_unique<QProcess>();
    _process->setChildProcessModifier([asNobody = geteuid() == 0 && !asRoot] { becomeService(asNobody); });
    _process->setProcessEnvironment(environment);
    _process->setProcessChannelMode(QProcess::ForwardedChannels);
    _process->start(program(), QStringList());
    _groups << _process->processId();
    // Waiting 5 ms for the end of the process serves as the pause between two probes, and leaves
    // the loop early if the service ends in that time. Otherwise it gives up after 30 seconds.
    for (const QDeadlineTimer deadline(30000); !deadline.hasExpired() && !_process->waitForFinished(5);) {
        QTcpSocket probe;
        probe.connectToHost("127.0.0.1", port());
        if (probe.waitForConnected())
            return true;
    }
    return false;
}

// Gives -1 if there was no start, if a signal ended the service, or if it still runs after 30
// seconds.
int DeviceService::stop() {
    if (!_process)
        return -1;
    _process->terminate();
    for (const QDeadlineTimer deadline(30000); _process->state() != QProcess::NotRunning && !deadline.hasExpired();) {
        QCoreApplication::processEvents(); // the test may be playing a service that it calls
        _process->waitForFinished(5);
    }
    const bool ended = _process->state() == QProcess::NotRunning && _process->exitStatus() == QProcess::NormalExit;
    return ended ? _process->exitCode() : -1;
}

// Needs an earlier start(). The service can't tidy up here, so its hosts may live on; hosts()
// still finds them by their group.
void DeviceService::kill() {
    _process->kill();
    _process->waitForFinished();
}

qint64 DeviceService::processId() const {
    return _process ? _process->processId() : 0;
}

// Also those that have lost their parent: the service leads a process group of its own.
QList<qint64> DeviceService::hosts() const {
    QList<qint64> found;
    for (const QString& process : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
        // The arguments in cmdline are separated by zero bytes, so value(1) is the first one after
        // the program's name, or empty if there is none.
        if (_groups.contains(getpgid(process.toInt())) &&
            contentOf("/proc/" + process + "/cmdline").split(0).value(1) == "-plugin")
            found << process.toLongLong();
    }
    return found;
}

QByteArray DeviceService::logs() const {
    QByteArray text;
    // Sorting by time puts the newest first; reversed, the text ends with the latest log.
    for (const QFileInfo& file :
         QDir(_home + "/Corvane").entryInfoList({"*.log"}, QDir::Files, QDir::Time | QDir::Reversed))
        text += contentOf(file.filePath());
    return text;
}
