#pragma once

#include <QSocketNotifier>
#include <QTcpSocket>
#include <QTimer>

#include <memory>

// Sends finished jobs to a network printer. Nothing is signalled when one doesn't get there; the next may be sent then.
class PrintSender : public QObject {
    Q_OBJECT

public:
    explicit PrintSender(QObject* parent = nullptr);
    ~PrintSender() override { hangUp(); }

    // While the printer is still being called, the new job takes the former one's place. While a job is under way,
    // another isn't sent.
    void sendToPrinter(const QString& host, const QString& job, quint16 port = 9100);

signals:
    void sgDone(int wait); // the printer has read it all; milliseconds

private:
    void onConnected();
    void onWritten(qint64 count);
    void sendDone();
    void hangUp();

    QTcpSocket _socket;
    QString _job;
    qint64 _unsent = 0;
    std::unique_ptr<QSocketNotifier> _end; // of a connection on which all is sent
    QTimer _patience;
};
