#include "link/printing/PrintSender.h"

#include "foundation/Delay.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

PrintSender::PrintSender(QObject* parent)
    : QObject(parent) {
    _patience.setSingleShot(true);
    connect(&_patience, &QTimer::timeout, this, &PrintSender::hangUp);
    connect(&_socket, &QTcpSocket::connected, this, &PrintSender::onConnected);
    connect(&_socket, &QTcpSocket::bytesWritten, this, &PrintSender::onWritten);
}

void PrintSender::sendToPrinter(const QString& host, const QString& job, quint16 port) {
    _job = job;
    if (_socket.state() == QTcpSocket::UnconnectedState && !_end)
        _socket.connectToHost(host, port);
}

void PrintSender::onConnected() {
    const QByteArray bytes = _job.toLatin1();
    _unsent = bytes.size();
    _socket.write(bytes);
    onWritten(0); // a job may be empty
}

// Both systems take a whole job before the printer has read a word of it. It hangs up when it has, and only the
// connection itself can tell that from one that breaks off: it goes on without the toolkit's socket.
void PrintSender::onWritten(qint64 count) {
    _unsent -= count;
    if (_unsent > 0)
        return;
    constexpr int longestSilence = 90000;
    const int connection = fcntl(int(_socket.socketDescriptor()), F_DUPFD_CLOEXEC, 0);
    _socket.abort();
    if (connection < 0)
        return;
    shutdown(connection, SHUT_WR);
    _end = std::make_unique<QSocketNotifier>(connection, QSocketNotifier::Read);
    connect(_end.get(), &QSocketNotifier::activated, this, &PrintSender::sendDone);
    _patience.start(Delay::scaled(longestSilence));
}

void PrintSender::sendDone() {
    constexpr int wait = 4000;
    char status[256]; // what some printers say of themselves
    const ssize_t count = recv(int(_end->socket()), status, sizeof status, MSG_DONTWAIT);
    if (count > 0)
        return;
    hangUp();
    if (count == 0)
        emit sgDone(wait);
}

void PrintSender::hangUp() {
    _patience.stop();
    if (const auto ended = std::move(_end)) {
        ended->setEnabled(false);
        close(int(ended->socket()));
    }
}

#include "moc_PrintSender.cpp"
