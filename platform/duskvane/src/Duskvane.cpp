/*
 * Fetches a feed over https, compares its newest version with the application's own, and offers to
 * open the release page. One Updater serves both exported functions and holds the feed, the
 * running request and whether a user waits for the outcome. A feed has to be set before a check
 * can start, and one check runs at a time. The outcome arrives in finish(), called from the event
 * loop.
 */
#include <duskvane/duskvane.h>

#include "Feed.h"

#include <QApplication>
#include <QDesktopServices>
#include <QMessageBox>
#include <QNetworkAccessManager>
#include <QNetworkReply>

#include <QPointer>

#include <utility>

namespace {

constexpr int TimeoutMilliseconds = 10000;
constexpr qint64 LargestFeed = 1 << 20;

QString text(const char* source) {
    return QCoreApplication::translate("Duskvane", source);
}

class Updater : public QObject {
public:
    static Updater& instance() {
        static auto* const updater = new Updater; // its network access must not outlive the application
        return *updater;
    }

    bool setFeed(const QUrl& address) {
        const bool isUsable = address.isValid() && address.scheme() == QLatin1String("https");
        // A refused address also clears the earlier feed, so later checks return false until a
        // usable one is set.
        _feed = isUsable ? address : QUrl();
        return isUsable;
    }

    bool check(bool askedByUser) {
        if (_feed.isEmpty()) {
            if (askedByUser)
                tell(text("The update server's address can't be used."));
            return false;
        }
        // Noted before the test for a running request: if a user asks during a silent check, this
        // call returns false, but finish() still tells him the outcome.
        _isUserWaiting = _isUserWaiting || askedByUser;
        if (_reply)
            return false;
        // The manager belongs to the application and goes with it; the QPointer then turns null
        // instead of dangling.
        if (!_network)
            _network = new QNetworkAccessManager(QCoreApplication::instance());
        QNetworkRequest request(_feed);
        request.setTransferTimeout(TimeoutMilliseconds);
        // Redirects from https to plain http are not followed.
        request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
        _reply = _network->get(request);
        connect(_reply, &QNetworkReply::downloadProgress, _reply, [reply = _reply.data()](qint64 received, qint64) {
            // Stops beyond 1048576 bytes. The abort ends in finish() with an error, so the partial
            // feed isn't parsed.
            if (received > LargestFeed)
                reply->abort();
        });
        connect(_reply, &QNetworkReply::finished, this, &Updater::finish);
        return true;
    }

private:
    void finish() {
        // This runs inside the reply's own signal, so the reply is deleted later, not here.
        // Clearing _reply allows the next check.
        const QScopedPointer<QNetworkReply, QScopedPointerDeleteLater> reply(_reply.data());
        _reply.clear();
        const bool isRead = reply->error() == QNetworkReply::NoError;
        // A status code means that a server answered: a 404 counts as reached and is reported as
        // naming no version.
        const bool isReached = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).isValid();
        const Release newest = isRead ? newestRelease(reply->readAll()) : Release();
        const QVersionNumber own = QVersionNumber::fromString(QCoreApplication::applicationVersion());
        const bool isUserWaiting = std::exchange(_isUserWaiting, false);
        // Numbers are compared part by part, so 1.10 is newer than 1.9. A null version, as after a
        // failed read, is never greater and leads to no offer.
        if (newest.version.normalized() > own.normalized()) // 1.5.0 is 1.5
            offer(newest);
        else if (isUserWaiting)
            tell(!isReached                ? text("The update server can't be reached.")
                 : newest.version.isNull() ? text("The update server names no version.") // a web page, perhaps
                                           : text("You have the newest version."));
    }

    static void offer(const Release& release) {
        const QString question = text("Version %1 is available. Open its page in the browser?");
        QMessageBox* const box = show(question.arg(release.version.toString()), QMessageBox::Yes | QMessageBox::No);
        // The page is copied into the closure because the release is gone from finish() by the
        // time the user answers.
        connect(box, &QMessageBox::finished, box, [page = release.page](int answer) {
            if (answer == QMessageBox::Yes)
                QDesktopServices::openUrl(page);
        });
    }

    static void tell(const QString& message) { show(message, QMessageBox::Ok); }

    // Doesn't hold up the program.
    static QMessageBox* show(const QString& message, QMessageBox::StandardButtons buttons) {
        auto* const box = new QMessageBox(QMessageBox::Information, QCoreApplication::applicationName(), message,
                                          buttons, QApplication::activeWindow());
        // The box deletes itself when closed, so callers may use the returned pointer only to
        // connect to it right away.
        box->setAttribute(Qt::WA_DeleteOnClose);
        box->open();
        return box;
    }

    QUrl _feed;
    QPointer<QNetworkAccessManager> _network;
    QPointer<QNetworkReply> _reply;
    bool _isUserWaiting = false;
};

} // namespace

std::int32_t DuskvaneInitialize(const DuskvaneParameters* parameters) {
    // The size must match exactly, so a caller with another layout of the structure gets 1; an
    // address that setFeed() refuses gives 2.
    if (!parameters || parameters->size != sizeof(DuskvaneParameters) || !parameters->feedAddress)
        return 1;
    return Updater::instance().setFeed(QUrl(QString::fromUtf8(parameters->feedAddress), QUrl::StrictMode)) ? 0 : 2;
}

bool DuskvaneCheckForUpdates(bool askedByUser) {
    return Updater::instance().check(askedByUser);
}
