#pragma once

#include <QProcessEnvironment>

#include <memory>

class QProcess;

// The device service of the build tree, for a test or a benchmark: on a free port, with short waits, without real
// hardware and message buses, and as an ordinary user also when root runs the test. Link tw_test_service.
//
// Make the first one before the process asks for the device centre: it tells the process itself, too, where service,
// settings and the operator's pipes are.
class DeviceService {
public:
    explicit DeviceService(const QString& home); // a folder of the test's own, the same for all its services
    ~DeviceService();

    // What is plugged in, and the rest of the simulation's settings behind "[General]". Also while the service runs.
    void simulate(const QByteArray& settings) const;

    QProcessEnvironment environment;     // of its next start
    bool asRoot = false;                 // where the test is
    void setWaits(const QString& waits); // "limit=0.2,hung=1"

    bool start(); // true when it listens
    int stop();   // by SIGTERM; its exit code
    void kill();
    qint64 processId() const;
    static quint16 port();
    static QString program();

    QList<qint64> hosts() const; // the processes of its plug-ins
    QByteArray logs() const;

private:
    const QString _home;
    std::unique_ptr<QProcess> _process;
    QList<qint64> _groups;
};
