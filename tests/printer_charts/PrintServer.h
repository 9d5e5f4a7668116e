#pragma once

#include <QProcess>
#include <QScopeGuard>
#include <QSet>
#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <csignal>

// A real CUPS server on a socket of its own, for the whole test program: the client library reads its address once.
class PrintServer : public testing::Environment {
public:
    enum Language { PostScript, RasterRgb, RasterCmyk };

    static PrintServer& instance;

    // A queue that writes what its printer would get into a file.
    void addQueue(const QString& name, Language language);
    void removeQueues();
    void rejectJobs(const QString& queue);
    auto pause() const { // as long as the result lives, it answers nobody
        kill(pid_t(_server.processId()), SIGSTOP);
        return qScopeGuard([this] { kill(pid_t(_server.processId()), SIGCONT); });
    }
    QString outputOf(const QString& queue); // the file, once the jobs are done

private:
    void SetUp() override;
    void TearDown() override;
    void start();
    QString write(const QString& name, const QString& text) const;

    const QTemporaryDir _folder;
    QProcess _server;
    QSet<QString> _queues;
};
