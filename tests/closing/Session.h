#pragma once

#include <QFileInfo>
#include <QProcess>
#include <QStringList>
#include <QTest>

// The user's session, which the application joins as it starts. So this must be there before.
class Session {
public:
    Session() {
        _manager.start(QFileInfo(QFileInfo("/proc/self/exe").symLinkTarget()).path() + "/session_manager");
        qputenv("SESSION_MANAGER", nextLine().toUtf8());
    }
    ~Session() {
        _manager.closeWriteChannel();
        _manager.waitForFinished();
    }

    // What the application does when the session manager announces the end.
    QStringList logOut(const char* command = "out") {
        tell(command);
        QStringList acts;
        do
            acts += nextLine();
        while (acts.last() == "asks" || acts.last() == "cancels");
        return acts;
    }
    void tell(const QByteArray& command) {
        _manager.write(command + '\n');
        _manager.waitForBytesWritten();
    }

private:
    QString nextLine() {
        const bool isThere = QTest::qWaitFor(
            [this] { return _manager.canReadLine() || (_manager.waitForReadyRead(1) && _manager.canReadLine()); },
            60000);
        return isThere ? QString::fromUtf8(_manager.readLine()).trimmed() : QString();
    }

    QProcess _manager;
};
