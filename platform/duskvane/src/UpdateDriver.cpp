/*
 * Leads one update through a chain of callbacks: check fetches the feed, offer asks the user,
 * download fetches the package, accept verifies and stores it and passes its path to install. Both
 * transfers go through fetch, which hands the body to the next step or ends in finish. The ways
 * out before install lead to end, either directly or once the message of finish has been closed.
 * _isRunning spans the whole chain and keeps a second one from starting.
 */
#include <duskvane/updatedriver.h>

#include "Package.h"

#include <QBoxLayout>
#include <QCoreApplication>
#include <QLabel>
#include <QMessageBox>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QProgressBar>
#include <QTemporaryDir>

namespace duskvane {
namespace {

constexpr qint64 LargestFeed = 1 << 20;
// 536,870,912 bytes, which still fits the int in which the shift is done; 2048 << 20 would not.
constexpr qint64 LargestPackage = 512 << 20; // it stays in memory until its signature is known to fit

QString text(const char* source) {
    return QCoreApplication::translate("Duskvane", source);
}

// Returns at once, so the answer has to be taken from the box's finished signal. The box deletes
// itself when closed; don't keep the pointer beyond that.
QMessageBox* openBox(QWidget* parent, const QString& message, QMessageBox::StandardButtons buttons) {
    auto* const box =
        new QMessageBox(QMessageBox::Information, parent->window()->windowTitle(), message, buttons, parent);
    // The message can contain names and versions from outside, which must not be read as markup.
    box->setTextFormat(Qt::PlainText);
    box->setAttribute(Qt::WA_DeleteOnClose);
    box->open();
    return box;
}

// Empty when no key is named, and also when its file can't be read; download treats both as having
// no key.
QByteArray publicKeyOf(const Host& host) {
    const QString name = host.valueForKey(PublicDSAKeyFileKey);
    QFile file(host.resourcePath(name));
    return !name.isEmpty() && file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

UpdateDriver::UpdateDriver(const Host& host, QWidget* parent)
    : QWidget(parent)
    , feed(host.valueForKey(FeedURLKey), QUrl::StrictMode)
    , _host(host)
    , _network(new QNetworkAccessManager(this))
    , _status(new QLabel(this))
    , _progress(new QProgressBar(this)) {
    auto* const icon = new QLabel(this);
    icon->setPixmap(host.icon().pixmap(48));
    _progress->setMinimumWidth(420);
    auto* const layout = new QGridLayout(this);
    layout->addWidget(icon, 0, 0, 2, 1);
    layout->addWidget(_status, 0, 1);
    layout->addWidget(_progress, 1, 1);
}

void UpdateDriver::check() {
    // Sets the flag and tests its old value in one go. It stays set until end, so a call made
    // while a message is still open does nothing.
    if (std::exchange(_isRunning, true))
        return;
    if (feed.isEmpty())
        return finish(text("No update server is set."));
    _status->setText(text("Checking for updates..."));
    fetch(feed, LargestFeed, text("The update server can't be reached."), [this](const QByteArray& items) {
        // The version is null when no item has a usable package. Both sides are normalized because
        // QVersionNumber ranks 2.0 above 2, and a host at 2 would be offered 2.0 as an update.
        const Release newest = newestPackage(items);
        if (newest.version.isNull())
            finish(text("The update server names no version that could be installed."));
        else if (newest.version.normalized() > QVersionNumber::fromString(_host.version()).normalized())
            offer(newest);
        else
            finish(text("You have the newest version."));
    });
}

// Either then gets the complete body or the user gets the failure message, never both.
void UpdateDriver::fetch(const QUrl& address, qint64 largest, const QString& failure,
                         std::function<void(const QByteArray&)> then) {
    QNetworkRequest request(address);
    // Limits the time without any progress, not the length of the whole transfer.
    request.setTransferTimeout(int(patience.count()));
    // Redirects are followed, but not from https down to http.
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    request.setRawHeader("Accept-Encoding", "identity"); // the bytes as they were counted and signed
    QNetworkReply* const reply = _network->get(request);
    // An empty range shows a busy bar until the total size is known.
    _progress->setRange(0, 0);
    connect(reply, &QNetworkReply::downloadProgress, this, [this, reply, largest](qint64 received, qint64 total) {
        // Aborting makes the reply finish with an error, so the handler below reports the failure.
        // Nothing may be reported here as well.
        if (received > largest)
            return reply->abort();
        if (total > 0) {
            _progress->setRange(0, 100);
            _progress->setValue(int(100 * received / total));
        }
    });
    connect(reply, &QNetworkReply::finished, this, [this, reply, failure, then = std::move(then)] {
        reply->deleteLater();
        if (reply->error() == QNetworkReply::NoError)
            then(reply->readAll());
        else
            finish(failure);
    });
}

void UpdateDriver::offer(const Release& release) {
    // Both values go in with one call, so a "%1" inside either of them isn't filled in.
    QString question = text("Version %1 of %2 is available.").arg(release.version.toString(), _host.name());
    if (!_host.displayVersion().isEmpty())
        question += ' ' + text("You have %1.").arg(_host.displayVersion());
    QMessageBox* const box =
        openBox(this, question + '\n' + text("Download and install it?"), QMessageBox::Yes | QMessageBox::No);
    if (_host.boolForKey(ShowReleaseNotesKey))
        box->setDetailedText(release.notes);
    // Any answer but Yes ends the run. The release is captured by value because the caller's own
    // is gone by then.
    connect(box, &QMessageBox::finished, this,
            [this, release](int answer) { answer == QMessageBox::Yes ? download(release) : end(); });
}

// Refuses what could not be accepted anyway before a byte is fetched; the signature itself is
// checked in accept.
void UpdateDriver::download(const Release& release) {
    if (publicKeyOf(_host).isEmpty())
        return finish(text("There is no key to check the update with. Nothing was installed."));
    if (release.signature.isEmpty())
        return finish(text("The update isn't signed. Nothing was installed."));
    if (fileNameOf(release).isEmpty() || release.length <= 0 || release.length > LargestPackage)
        return finish(text("The update's name or size can't be accepted. Nothing was installed."));
    _status->setText(text("Downloading version %1...").arg(release.version.toString()));
    const QString failure = text("The download failed. Nothing was installed.");
    // The claimed length is the limit as well as the expected size: a longer package is aborted on
    // the way, a shorter one fails the comparison.
    fetch(release.package, release.length, failure, [this, release, failure](const QByteArray& package) {
        package.size() == release.length ? accept(release, package) : finish(failure);
    });
}

void UpdateDriver::accept(const Release& release, const QByteArray& package) {
    // Comes before the first write, so unsigned bytes don't reach the disk.
    if (!isSigned(release, package, publicKeyOf(_host)))
        return finish(text("The update's signature is wrong. Nothing was installed."));
    QTemporaryDir folder; // no other user can enter it
    const QString name = fileNameOf(release);
    // On failure the temporary folder still removes itself, along with whatever was half unpacked.
    if (!folder.isValid() || !store(package, name, folder.path()))
        return finish(text("The update can't be unpacked. Nothing was installed."));
    folder.setAutoRemove(false); // the installer outlives us
    install(folder.path() + '/' + name);
}

void UpdateDriver::finish(const QString& message) {
    _status->clear();
    // A real range ends the busy display that fetch began.
    _progress->setRange(0, 100);
    _progress->reset();
    connect(openBox(this, message, QMessageBox::Ok), &QMessageBox::finished, this, &UpdateDriver::end);
}

void UpdateDriver::end() {
    // Cleared before finished is called, so that a check started in response isn't ignored.
    _isRunning = false;
    finished();
}

} // namespace duskvane
