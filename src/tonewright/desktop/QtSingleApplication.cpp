#include "desktop/QtSingleApplication.h"

#include <QCryptographicHash>
#include <QLocalServer>
#include <QLocalSocket>
#include <QLockFile>
#include <QStandardPaths>

namespace {

constexpr int longestTurn = 2000, longestCall = 2000; // ms

// Beside the lock: where the first instance listens. The folder is the user's own.
QString instancePath() {
    const QByteArray program = QCoreApplication::applicationFilePath().toUtf8();
    const QByteArray id = QCryptographicHash::hash(program, QCryptographicHash::Sha1).toHex().left(16);
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + QStringLiteral("/tonewright-") + id;
}

} // namespace

QtSingleApplication::QtSingleApplication(int& argc, char** argv)
    : QApplication(argc, argv)
    , _id(instancePath()) {
    isRunning();
}

QtSingleApplication::~QtSingleApplication() = default;

bool QtSingleApplication::isRunning() {
    if (_server)
        return false;
    if (_call && _call->state() == QLocalSocket::ConnectedState)
        return true;
    // Two starts at the same moment ask one after the other.
    QLockFile turn(_id + QStringLiteral(".lock"));
    turn.tryLock(longestTurn);
    QLocalSocket other;
    other.connectToServer(_id);
    if (other.waitForConnected(longestCall))
        return true;
    listen();
    return false;
}

void QtSingleApplication::listen() {
    QLocalServer::removeServer(_id);
    _server = new QLocalServer(this);
    connect(_server, &QLocalServer::newConnection, this, &QtSingleApplication::receive);
    _server->listen(_id);
}

// A message ends with a zero and is answered with one. Whoever only looks whether somebody listens sends none.
void QtSingleApplication::receive() {
    QLocalSocket* const socket = _server->nextPendingConnection();
    if (!socket)
        return;
    const auto read = [this, socket] {
        if (!socket->peek(socket->bytesAvailable()).endsWith('\0'))
            return;
        const QString message = QString::fromUtf8(socket->readAll().chopped(1));
        socket->write("", 1);
        emit messageReceived(message);
        if (_activateOnMessage)
            activateWindow();
    };
    connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
    connect(socket, &QLocalSocket::readyRead, this, read);
    read();
}

// A busy program takes only so many calls, and then looks as if it had ended. So one call waits for its answer.
bool QtSingleApplication::sendMessage(const QString& message, int timeoutMilliseconds) {
    if (!_call) {
        _call = std::make_unique<QLocalSocket>();
        _call->connectToServer(_id);
        if (_call->waitForConnected(timeoutMilliseconds))
            _call->write(message.toUtf8() + '\0');
    }
    // An event loop that ran between two calls, a message box's for instance, may have read the answer already.
    const bool isAnswered = _call->bytesAvailable() > 0 || _call->waitForReadyRead(timeoutMilliseconds);
    if (isAnswered || _call->state() != QLocalSocket::ConnectedState)
        _call.reset();
    return isAnswered;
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
