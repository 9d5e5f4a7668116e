#pragma once

#include <QIcon>
#include <QUrl>
#include <QWidget>

#include <chrono>
#include <functional>

class QLabel;
class QNetworkAccessManager;
class QProgressBar;
struct Release;

// Updates a product from a feed (see duskvane.h) whose items look like this:
//
//     <item><version>1.2</version><description>Release notes</description>
//           <enclosure url="https://.../update.tar.gz" length="bytes" signature="base64"/></item>
//
// The signature covers the version too, so that nobody can pass an old package off as a new one:
//
//     (echo 1.2; cat update.tar.gz) | openssl dgst -sha256 -sign private.pem | base64 -w0
namespace duskvane {

constexpr char FeedURLKey[] = "DVFeedURL";
constexpr char ShowReleaseNotesKey[] = "DVShowReleaseNotes";
constexpr char AllowsAutomaticUpdatesKey[] = "DVAllowsAutomaticUpdates"; // not acted on: the user is always asked
constexpr char PublicDSAKeyFileKey[] = "DVPublicDSAKeyFile";             // PEM; RSA and ECDSA keys serve as well
constexpr char ScheduledCheckIntervalKey[] = "DVScheduledCheckInterval"; // not acted on: nothing is scheduled

// The product that is updated.
class Host {
public:
    virtual ~Host() = default;
    virtual QString name() const = 0;
    virtual QString version() const = 0;
    virtual QString displayVersion() const = 0;
    virtual QIcon icon() const = 0;
    virtual QString valueForKey(const char* key) const = 0;
    virtual bool boolForKey(const char* key) const = 0;
    virtual QString resourcePath(const QString& name) const = 0; // in the updating application's own bundle
};

// Checks, asks, downloads, verifies and unpacks, and shows how far it is. A run ends with one of the two calls.
class UpdateDriver : public QWidget {
public:
    explicit UpdateDriver(const Host& host, QWidget* parent = nullptr);

    std::function<void(const QString& download)> install; // what an archive held lies beside it
    std::function<void()> finished;                       // nothing to install, and the user knows why
    QUrl feed;                                            // the host's, until another is set
    std::chrono::milliseconds patience{20000};            // with a server that says nothing

    // Returns at once. Does nothing during a run.
    void check();

    // Tells the user and ends the run.
    void finish(const QString& message);

private:
    void fetch(const QUrl& address, qint64 largest, const QString& failure,
               std::function<void(const QByteArray&)> then);
    void offer(const Release& release);
    void download(const Release& release);
    void accept(const Release& release, const QByteArray& package);
    void end();

    const Host& _host;
    QNetworkAccessManager* _network;
    QLabel* _status;
    QProgressBar* _progress;
    bool _isRunning = false;
};

} // namespace duskvane
