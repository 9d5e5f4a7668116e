#pragma once

#include <QApplication>
#include <QPointer>
#include <QWidget>

#include <memory>

class QLocalServer;
class QLocalSocket;

// An application that runs once per user: a second start finds the first one and can wake it. Only another instance
// that listens counts; files that a killed one left behind, or a folder that can't be written, keep nobody out.
class QtSingleApplication : public QApplication {
    Q_OBJECT

public:
    QtSingleApplication(int& argc, char** argv);
    ~QtSingleApplication() override;

    bool isRunning(); // another instance; if there is none, this one is it from now on
    // Sends a text to the running instance, which shows its window; false when it doesn't answer in time. The next call
    // then goes on waiting for that answer.
    bool sendMessage(const QString& message, int timeoutMilliseconds = 5000);

    void setActivationWindow(QWidget* window, bool activateOnMessage = true);

public slots:
    void activateWindow();

signals:
    void messageReceived(const QString& message);

private:
    void listen();
    void receive();

    const QString _id;
    QLocalServer* _server = nullptr; // none while another instance runs
    std::unique_ptr<QLocalSocket> _call;
    QPointer<QWidget> _window;
    bool _activateOnMessage = true;
};
