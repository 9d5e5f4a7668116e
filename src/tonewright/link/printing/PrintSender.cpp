#include "link/printing/PrintSender.h"

PrintSender::PrintSender(QObject* parent)
    : QObject(parent) {
    connect(&_socket, &QTcpSocket::connected, this, &PrintSender::onConnected);
    connect(&_socket, &QTcpSocket::bytesWritten, this, [this](qint64 count) { _unsent -= count; });
    connect(&_socket, &QTcpSocket::disconnected, this, &PrintSender::sendDone);
}

void PrintSender::sendToPrinter(const QString& host, const QString& job, quint16 port) {
    _job = job;
    if (_socket.state() == QTcpSocket::UnconnectedState)
        _socket.connectToHost(host, port);
}

void PrintSender::onConnected() {
    const QByteArray bytes = _job.toLatin1();
    _unsent = bytes.size();
    _socket.write(bytes);
    _socket.disconnectFromHost(); // once all is written
}

// The printer may also have hung up in the middle.
void PrintSender::sendDone() {
    constexpr int wait = 4000;
    if (_unsent == 0)
        emit sgDone(wait);
}

#include "moc_PrintSender.cpp"
