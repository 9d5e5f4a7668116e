#pragma once

#include <QTcpSocket>

// Sends finished jobs to a network printer. Nothing is signalled when one doesn't get there; the next may be sent then.
class PrintSender : public QObject {
    Q_OBJECT

public:
    explicit PrintSender(QObject* parent = nullptr);

    // While the printer is still being called, the new job takes the former one's place. While a job is under way,
    // another isn't sent.
    void sendToPrinter(const QString& host, const QString& job, quint16 port = 9100);

signals:
    void sgDone(int wait); // all was sent; milliseconds

private:
    void onConnected();
    void sendDone();

    QTcpSocket _socket;
    QString _job;
    qint64 _unsent = 0;
};
