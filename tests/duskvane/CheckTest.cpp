// What a user hears who asks for a new version. The test is the server, with a certificate of its own.
#include <duskvane/duskvane.h>

#include <QApplication>
#include <QMessageBox>
#include <QProcess>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QSslSocket>
#include <QTemporaryDir>
#include <QTest>
#include <gtest/gtest.h>

TEST(Check, SaysWhatTheServerHasSaid) {
    // QApplication keeps references to the count and the arguments, so they are declared before it
    // and outlive it.
    int count = 1;
    char name[] = "duskvane";
    char* arguments[] = {name, nullptr};
    const QApplication application(count, arguments);
    QCoreApplication::setApplicationVersion("1.5");

    const QTemporaryDir folder;
    QProcess process;
    process.setWorkingDirectory(folder.path());
    // The client compares the certificate with the address it connects to. That is an IP address,
    // so it has to be named as an alternative name; the common name would not match.
    process.start("openssl", {"req", "-x509", "-newkey", "rsa:2048", "-nodes", "-keyout", "key", "-out", "certificate",
                              "-subj", "/CN=localhost", "-addext", "subjectAltName=IP:127.0.0.1"});
    ASSERT_TRUE(process.waitForFinished(-1) && process.exitCode() == 0) << process.readAllStandardError().data();
    const QList<QSslCertificate> certificate = QSslCertificate::fromPath(folder.filePath("certificate"));
    QFile key(folder.filePath("key"));
    ASSERT_TRUE(key.open(QFile::ReadOnly));
    QSslConfiguration configuration = QSslConfiguration::defaultConfiguration();
    configuration.addCaCertificates(certificate);
    // The default is set before the server's own certificate and key are added: the client in this
    // process accepts the certificate, while the key stays with the server.
    QSslConfiguration::setDefaultConfiguration(configuration);
    configuration.setLocalCertificateChain(certificate);
    configuration.setPrivateKey(QSslKey(&key, QSsl::Rsa));

    // The server reads both at the time of a request, so the loop below changes the answers
    // without starting it anew.
    QByteArray status = "200 OK", answer;
    QSslServer server;
    server.setSslConfiguration(configuration);
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QObject::connect(&server, &QSslServer::pendingConnectionAvailable, [&] {
        QTcpSocket* const socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, [&, socket] {
            socket->readAll();
            // No length is announced. The answer ends where the connection is closed, which is why
            // the disconnect must follow.
            socket->write("HTTP/1.1 " + status + "\r\nConnection: close\r\n\r\n" + answer);
            socket->disconnectFromHost();
        });
    });
    const QByteArray address = "https://127.0.0.1:" + QByteArray::number(server.serverPort()) + "/feed";
    // The parameters last until the end of this statement, while the address they point to stays
    // until the end of the test.
    ASSERT_EQ(DuskvaneInitialize(
                  std::make_unique<DuskvaneParameters>(DuskvaneParameters{.feedAddress = address.constData()}).get()),
              0);

    const auto feed = [](const QByteArray& version) {
        return "<rss><item><version>" + version + "</version><link>https://a.example</link></item></rss>";
    };
    const std::pair<QByteArray, const char*> cases[] = {
        {feed("1.5"), "You have the newest version."},
        {feed("1.5.0"), "You have the newest version."},
        {feed("1.6"), "Version 1.6 is available. Open its page in the browser?"},
        {"<!DOCTYPE html><html><body><p>Please log in to this network.</body></html>",
         "The update server names no version."},
        {"", "The update server names no version."},
    };
    for (const auto& [said, heard] : cases) {
        answer = said;
        // The status is not set back afterwards, so the empty answer has to be the last case.
        if (said.isEmpty())
            status = "404 Not Found";
        ASSERT_TRUE(DuskvaneCheckForUpdates(false)); // the program's own check, which the user is too impatient for
        // A check is already running, so this one starts nothing, but because the user asked, the
        // result of the running one is shown.
        EXPECT_FALSE(DuskvaneCheckForUpdates(true));
        QMessageBox* box = nullptr;
        // Server and client live in this thread, and both work only while the event loop runs
        // here.
        ASSERT_TRUE(QTest::qWaitFor(
            [&] { return (box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) != nullptr; }));
        EXPECT_EQ(box->text().toStdString(), heard);
        // Rejecting also declines to open the browser when version 1.6 is offered. The box must be
        // gone before the next case, which would otherwise read the old text.
        box->reject();
        ASSERT_TRUE(QTest::qWaitFor([] { return !QApplication::activeModalWidget(); }));
    }
}
