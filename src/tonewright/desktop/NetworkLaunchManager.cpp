/*
 * Finds out whether an address answers by starting a GET request and signalling true or false
 * later. A connector accompanies each probe: it holds the current reply, has redirects sent again
 * through the manager, and deletes itself after its answer. The probes share one
 * QNetworkAccessManager. Replacing that object destroys its replies, and their destroyed signal
 * then removes the connectors without an answer.
 */
#include "desktop/NetworkLaunchManager.h"

#include <chrono>

namespace {

constexpr int MostRedirects = 10;
constexpr std::chrono::seconds LongestProbe(30);

} // namespace

// --- One probe

NetworkLaunchManagerSignalConnector::NetworkLaunchManagerSignalConnector(QNetworkReply* reply) {
    _timeout.setSingleShot(true);
    connect(&_timeout, &QTimer::timeout, this, [this] { answer(false); });
    // Started once and not restarted by watch(), so the 30 seconds cover the whole chain of
    // redirects.
    _timeout.start(LongestProbe);
    watch(reply);
}

// Ends a download that is still running.
NetworkLaunchManagerSignalConnector::~NetworkLaunchManagerSignalConnector() {
    if (_reply)
        _reply->deleteLater();
}

void NetworkLaunchManagerSignalConnector::watch(QNetworkReply* reply) {
    if (_reply) {
        // Must come before deleteLater(): otherwise the old reply's destroyed signal would delete
        // this connector in the middle of a redirect.
        _reply->disconnect(this);
        _reply->deleteLater();
    }
    _reply = reply;
    // The first bytes of the body are enough to decide, as the headers are known by then; a large
    // file needn't be downloaded.
    connect(reply, &QNetworkReply::readyRead, this, &NetworkLaunchManagerSignalConnector::onReplyFinished);
    connect(reply, &QNetworkReply::finished, this, &NetworkLaunchManagerSignalConnector::onReplyFinished);
    connect(reply, &QNetworkReply::errorOccurred, this, &NetworkLaunchManagerSignalConnector::onReplyError);
    // The signal belongs to the manager and not to one reply, so the slot compares replies. A
    // redirect comes back here with the same manager, and UniqueConnection prevents a second
    // connection.
    connect(reply->manager(), &QNetworkAccessManager::authenticationRequired, this,
            &NetworkLaunchManagerSignalConnector::onAuthenticationRequired, Qt::UniqueConnection);
    connect(reply, &QObject::destroyed, this, &QObject::deleteLater); // dropped: nobody waits for the answer
}

void NetworkLaunchManagerSignalConnector::onReplyFinished() {
    if (_answered)
        return;
    const bool redirected = !_reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl().isEmpty();
    // Redirects 1 to 10 are followed. The 11th raises the count to 11, falls through and is
    // answered with false, which also ends loops.
    if (redirected && ++_redirects <= MostRedirects) {
        NetworkLaunchManager::getInstance().resendRedirect(this);
        return;
    }
    // The page that says "not found" is data too, and comes before the error.
    const bool refused = _reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt() >= 400;
    // A reply without an HTTP status gives 0 above, which isn't a refusal, so its error alone
    // decides.
    answer(!refused && !redirected && _reply->error() == QNetworkReply::NoError);
}

void NetworkLaunchManagerSignalConnector::onReplyError(QNetworkReply::NetworkError error) {
    if (error == QNetworkReply::NoError)
        onReplyFinished();
    else
        answer(false);
}

// No credentials are ever given: the reply then ends as an error.
void NetworkLaunchManagerSignalConnector::onAuthenticationRequired(QNetworkReply* reply, QAuthenticator*) {
    if (reply == _reply)
        reply->close();
}

void NetworkLaunchManagerSignalConnector::answer(bool found) {
    if (_answered)
        return;
    // Set before the signal, so that a slot that runs an event loop can't bring about a second
    // answer.
    _answered = true;
    emit sgReplyFinished(found);
    deleteLater();
}

// --- All probes

NetworkLaunchManager& NetworkLaunchManager::getInstance() {
    static NetworkLaunchManager& instance = *new NetworkLaunchManager;
    return instance;
}

NetworkLaunchManager::NetworkLaunchManager()
    : _network(std::make_unique<QNetworkAccessManager>()) {}

void NetworkLaunchManager::isFilePresent(const QString& address, QObject* receiver, const char* slot) {
    const auto connector = new NetworkLaunchManagerSignalConnector(_network->get(QNetworkRequest(QUrl(address))));
    QObject::connect(connector, SIGNAL(sgReplyFinished(bool)), receiver, slot);
}

void NetworkLaunchManager::resendRedirect(NetworkLaunchManagerSignalConnector* connector) {
    const QNetworkReply* reply = connector->reply();
    const QUrl target = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    // A relative target is resolved against the address just asked: "/b" keeps its scheme and
    // host. This happens before watch() lets go of the old reply.
    connector->watch(_network->get(QNetworkRequest(reply->url().resolved(target))));
}

void NetworkLaunchManager::terminateActiveConnections() {
    _network = std::make_unique<QNetworkAccessManager>();
}

#include "moc_NetworkLaunchManager.cpp"
