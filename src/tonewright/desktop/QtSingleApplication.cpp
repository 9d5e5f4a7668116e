#include "desktop/QtSingleApplication.h"

#include <QCryptographicHash>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>

namespace {

// Beside the lock: where the first instance listens. The folder is the user's own.
QString instancePath() {
    const QByteArray program = QCoreApplication::applicationFilePath().toUtf8();
    const QByteArray id = QCryptographicHash::hash(program, QCryptographicHash::Sha1).toHex().left(16);
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + QStringLiteral("/tonewright-") + id;
}

} // namespace

QtSingleApplication::QtSingleApplication(int& argc, char** argv)
    : QApplication(argc, argv)
    , _id(instancePath())
    , _lock(_id + QStringLiteral(".lock")) {
    _lock.setStaleLockTime(0); // stale is what a dead process left, however old
    if (!isRunning())
        listen();
}

QtSingleApplication::~QtSingleApplication() = default;

bool QtSingleApplication::isRunning() {
    return !_lock.isLocked() && !_lock.tryLock();
}

void QtSingleApplication::listen() {
    QLocalServer::removeServer(_id);
    _server = new QLocalServer(this);
    connect(_server, &QLocalServer::newConnection, this, &QtSingleApplication::receive);
    _server->listen(_id);
}

void QtSingleApplication::receive() {
    QLocalSocket* socket = _server->nextPendingConnection();
    if (!socket)
        return;
    const auto finish = [this, socket] {
        const QString message = QString::fromUtf8(socket->readAll());
        socket->deleteLater();
        emit messageReceived(message);
        if (_activateOnMessage)
            activateWindow();
    };
    if (socket->state() == QLocalSocket::UnconnectedState)
        finish();
    else
        connect(socket, &QLocalSocket::disconnected, this, finish);
}

bool QtSingleApplication::sendMessage(const QString& message, int timeoutMilliseconds) {
    if (!isRunning())
        return false;
    QLocalSocket socket;
    socket.connectToServer(_id);
    if (!socket.waitForConnected(timeoutMilliseconds))
        return false;
    const QByteArray bytes = message.toUtf8();
    const bool sent =
        socket.write(bytes) == bytes.size() && (bytes.isEmpty() || socket.waitForBytesWritten(timeoutMilliseconds));
    socket.disconnectFromServer();
    return sent;
}

void QtSingleApplication::setActivationWindow(QWidget* window, bool activateOnMessage) {
    _window = window;
    _activateOnMessage = activateOnMessage;
}

void QtSingleApplication::activateWindow() {
    if (!_window)
        return;
    _window->setWindowState(_window->windowState() & ~Qt::WindowMinimized);
    _window->show();
    _window->raise();
    _window->activateWindow();
}

#include "moc_QtSingleApplication.cpp"
