#include "link/printing/HTTPHandler.h"

#include "foundation/Delay.h"

#include <QNetworkReply>

namespace {

constexpr qint64 longestAnswer = 1'000'000;

} // namespace

void HTTPHandler::query(const QString& path, const QString& host, quint16 port) {
    constexpr int longestSilence = 30000;
    QNetworkRequest request(QUrl("http://" + host + ':' + QString::number(port) + path));
    request.setTransferTimeout(std::max(1, Delay::scaled(longestSilence)));
    QNetworkReply* const reply = _client.get(request);
    reply->setReadBufferSize(longestAnswer); // more is left to wait until it counts as silence
    connect(reply, &QNetworkReply::finished, this, [this, reply] { parsePage(*reply); });
}

void HTTPHandler::parsePage(QNetworkReply& reply) {
    reply.deleteLater();
    // Closed when nothing came in time
    const bool isUsable = reply.isOpen() && reply.bytesAvailable() < longestAnswer;
    const QByteArray answer = isUsable ? reply.readAll() : QByteArray();
    const QString page = QString::fromLatin1(answer.constData()); // up to the first zero
    parse(page.split(QLatin1String("</value>")), page.contains(QLatin1String("undefined-source-cmyk-text-supported")));
}

// The first piece begins with the head of the answer, and is left out.
void HTTPHandler::parse(const QStringList& pieces, bool isCMYK) {
    QStringList names;
    for (const QString& piece : pieces.mid(1))
        if (piece.contains(QLatin1String("<value syntax=\"name\">")))
            names += piece.section('>', -1);
    emit sgDoneParsing(names, isCMYK);
}

#include "moc_HTTPHandler.cpp"
