#pragma once

#include <QNetworkAccessManager>

// Asks a network printer's web server for names, such as those of its color modes.
class HTTPHandler : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;

    // The answer comes as sgDoneParsing. No names when there is none, or one that can't be understood.
    void query(const QString& path, const QString& host, quint16 port = 80);
    void parse(const QStringList& pieces, bool isCMYK); // of an answer, cut at the end of each value

signals:
    void sgDoneParsing(const QStringList& names, bool isCMYK);

private:
    void parsePage(QNetworkReply& reply);

    QNetworkAccessManager _client;
};
