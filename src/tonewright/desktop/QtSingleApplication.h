#pragma once

#include <QApplication>
#include <QLockFile>
#include <QPointer>
#include <QWidget>

class QLocalServer;

// An application that runs once per user: a second start finds the first one and can wake it.
class QtSingleApplication : public QApplication {
    Q_OBJECT

public:
    QtSingleApplication(int& argc, char** argv);
    ~QtSingleApplication() override;

    bool isRunning(); // another instance
    // Sends a text to the running instance, which shows its window; false when there is none that answers in time.
    bool sendMessage(const QString& message, int timeoutMilliseconds = 5000);

    void setActivationWindow(QWidget* window, bool activateOnMessage = true);
    QWidget* activationWindow() const { return _window; }

public slots:
    void activateWindow();

signals:
    void messageReceived(const QString& message);

private:
    void listen();
    void receive();

    QString _id;
    QLockFile _lock;
    QLocalServer* _server = nullptr;
    QPointer<QWidget> _window;
    bool _activateOnMessage = true;
};
