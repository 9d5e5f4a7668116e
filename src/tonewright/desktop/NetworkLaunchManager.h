#pragma once

#include <QAuthenticator>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QPointer>
#include <QTimer>

#include <memory>

// Watches one probe and signals its outcome once; then it deletes itself.
class NetworkLaunchManagerSignalConnector : public QObject {
    Q_OBJECT

public:
    explicit NetworkLaunchManagerSignalConnector(QNetworkReply* reply);
    ~NetworkLaunchManagerSignalConnector() override;

    QNetworkReply* reply() const { return _reply; }
    void watch(QNetworkReply* reply); // in place of the one before

signals:
    void sgReplyFinished(bool found);

public slots:
    void onReplyError(QNetworkReply::NetworkError error);
    void onReplyFinished();
    void onAuthenticationRequired(QNetworkReply* reply, QAuthenticator* authenticator);

private:
    void answer(bool found);

    QPointer<QNetworkReply> _reply; // goes with its manager when all probes are dropped
    QTimer _timeout;
    int _redirects = 0;
    bool _answered = false;
};

// Asks whether an address answers, without waiting for it.
class NetworkLaunchManager {
public:
    static NetworkLaunchManager& getInstance();

    // The receiver's slot, given as SLOT(name(bool)), is told whether the address answered.
    void isFilePresent(const QString& address, QObject* receiver, const char* slot);
    // Follows the redirect that the connector's reply holds.
    void resendRedirect(NetworkLaunchManagerSignalConnector* connector);
    // Drops all probes; their receivers get no answer.
    void terminateActiveConnections();

private:
    NetworkLaunchManager();

    std::unique_ptr<QNetworkAccessManager> _network;
};
