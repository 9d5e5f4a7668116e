#include "UpdriftAppDelegate.h"

#include <QCoreApplication>
#include <QDesktopServices>
#include <QFileInfo>
#include <QMenuBar>
#include <QProcess>
#include <QSettings>

#include <memory>

#include <syslog.h>
#include <unistd.h>

namespace {

QString text(const char* source) {
    return QCoreApplication::translate("updrift", source);
}

// The desktop's opener fails soon where no program opens the file. Where one does, it may last as long as that program,
// and goes on without us.
bool isOpened(const QString& file) {
    constexpr int patience = 3000; // ms
    auto opener = std::make_unique<QProcess>();
    opener->setChildProcessModifier([] { setsid(); });
    opener->setProcessChannelMode(QProcess::ForwardedChannels);
    opener->setStandardInputFile(QProcess::nullDevice());
    opener->start("xdg-open", {file});
    if (!opener->waitForStarted())
        return QDesktopServices::openUrl(QUrl::fromLocalFile(file));
    if (opener->waitForFinished(patience))
        return opener->exitCode() == 0;
    std::ignore = opener.release(); // else it would be killed
    return true;
}

} // namespace

updriftAppDelegate::updriftAppDelegate(const duskvane::Host& host)
    : _driver(host) {
    _driver.install = [this](const QString& download) { install(download); };
    _driver.finished = _killApp;
    _window.setWindowTitle(host.name());
    _window.setWindowIcon(host.icon());
    _window.setCentralWidget(&_driver);
    QMenu* const menu = _window.menuBar()->addMenu(text("&Update"));
    menu->addAction(text("&Check for Updates..."), &_window, [this] { checkForUpdates(); });
    menu->addAction(text("&Quit"), QKeySequence::Quit, &_window, _killApp);
}

QUrl updriftAppDelegate::feedURL() {
    const QUrl address(QString::fromUtf8(qgetenv("YKSoftwareUpdateFeedURL")), QUrl::StrictMode);
    return address.isValid() ? address : QUrl();
}

void updriftAppDelegate::applicationDidFinishLaunching() {
    QSettings("com.corvane.updrift").clear();
    const QUrl address = feedURL();
    syslog(LOG_INFO, "using feedURL: %s", address.isEmpty() ? "(null)" : qUtf8Printable(address.toDisplayString()));
    _window.show();
    checkForUpdates();
}

void updriftAppDelegate::checkForUpdates() {
    if (const QUrl address = feedURL(); !address.isEmpty())
        _driver.feed = address;
    _driver.check();
}

void updriftAppDelegate::install(const QString& download) {
    const QString package = QFileInfo(download).path() + "/YKD Manager.pkg";
    if (!QFileInfo::exists(package))
        return _driver.finish(text("The update holds no installer package. Nothing was installed."));
    for (const char* script : {"postinstall", "postupgrade", "preinstall", "preupgrade"}) {
        QFile file(package + "/Contents/Resources/" + script);
        file.setPermissions(file.permissions() | QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther);
    }
    if (!isOpened(package))
        return _driver.finish(text("No program opens %1. Nothing was installed.").arg(package));
    _killApp();
}

void updriftAppDelegate::_killApp() {
    QCoreApplication::quit();
}
