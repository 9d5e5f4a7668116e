/*
 * Runs the launch manager and the video link against a small HTTP server on the loopback
 * interface, all within the test's own event loop. The server answers by path from a table and
 * notes what it was asked, while a receiver collects the answers given to its slot and the URLs
 * meant for the browser. Since both fill only while events are processed, the tests wait for an
 * entry, or for a fixed time where none may come.
 */
#include "desktop/NetworkLaunchManager.h"
#include "desktop/VideoLink.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/MessageBox.h"

#include <gtest/gtest.h>

#include <QDesktopServices>
#include <QEventLoop>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <QWidget>

namespace {

// Answers each path with the response given for it, and never answers any other.
class WebServer : public QTcpServer {
public:
    explicit WebServer(const QMap<QByteArray, QByteArray>& responses)
        : _responses(responses) {
        // No port is given, so the system picks a free one, which address() reads back.
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket* socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, this, [this, socket] {
                // The request begins like "GET /video HTTP/1.1", so the second word is the path.
                const QByteArray path = socket->readAll().split(' ').value(1);
                asked += path;
                if (!_responses.contains(path))
                    return;
                // An entry is the status and may bring headers of its own after a line break, as
                // /moved does.
                socket->write("HTTP/1.1 " + _responses[path] + "\r\nConnection: close\r\n\r\nsome text");
                socket->disconnectFromHost();
            });
        });
    }

    QString address(const QString& path) const { return QString("http://127.0.0.1:%1%2").arg(serverPort()).arg(path); }

    // Holds unanswered paths too, so a test can tell that a request has arrived.
    QByteArrayList asked;

private:
    const QMap<QByteArray, QByteArray> _responses;
};

class Receiver : public QObject {
    Q_OBJECT

public:
    QList<bool> answers;
    QList<QUrl> opened;

public slots:
    void onAnswer(bool found) { answers += found; }
    void open(const QUrl& url) { opened += url; }
};

} // namespace

TEST(NetworkLaunchManager, TellsWhetherAnAddressAnswers) {
    const WebServer server({
        {"/video", "200 OK"},
        {"/missing", "404 Not Found"},
        {"/secret", "401 Unauthorized\r\nWWW-Authenticate: Basic realm=\"x\""},
        {"/moved", "302 Found\r\nLocation: /video"},
        {"/gone", "302 Found\r\nLocation: /missing"},
        {"/circle", "302 Found\r\nLocation: /circle"},
    });
    // A redirect counts by where it ends: /gone leads to a 404, and /circle leads nowhere and has
    // to be given up.
    const QList<QPair<QString, bool>> cases{{"/video", true}, {"/missing", false}, {"/secret", false},
                                            {"/moved", true}, {"/gone", false},    {"/circle", false}};
    for (const auto& [path, found] : cases) {
        Receiver receiver;
        NetworkLaunchManager::getInstance().isFilePresent(server.address(path), &receiver, SLOT(onAnswer(bool)));
        EXPECT_TRUE(QTest::qWaitFor([&] { return !receiver.answers.isEmpty(); })) << qPrintable(path);
        QTest::qWait(20); // no second answer
        EXPECT_EQ(receiver.answers, QList<bool>{found}) << qPrintable(path);
    }
}

TEST(NetworkLaunchManager, DropsItsProbesWithoutAnAnswer) {
    const WebServer server({});
    Receiver receiver;
    NetworkLaunchManager::getInstance().isFilePresent(server.address("/slow"), &receiver, SLOT(onAnswer(bool)));
    // Waits until the probe has reached the server, so that there is one to drop.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !server.asked.isEmpty(); }));
    NetworkLaunchManager::getInstance().terminateActiveConnections();
    QTest::qWait(50);
    EXPECT_TRUE(receiver.answers.isEmpty());
}

TEST(VideoLink, OpensTheVideoInTheUsersLanguage) {
    const WebServer server({{"/v?name=intro&lang=DE&type=MAC", "200 OK"}});
    const QLocale before;
    QLocale::setDefault(QLocale("de_DE"));
    ChromaforgeSettings* settings = ChromaforgeSettings::getInstance();
    settings->setValue("VideoURL", server.address("/v?name=%1&lang=%2&type=%3"));
    settings->setValue("MakerHost", "127.0.0.1");
    Receiver browser;
    QDesktopServices::setUrlHandler("http", &browser, "open");

    QWidget window;
    VideoLink* videos = VideoLink::getInstance(&window);
    videos->launchURLWithMovieName("profiling");
    // Nothing is served under this name, yet it opens at once: this call doesn't depend on the
    // server's answer.
    EXPECT_EQ(browser.opened, QList<QUrl>{server.address("/v?name=profiling&lang=DE&type=MAC")});

    videos->launchMediaPlayer("intro");
    EXPECT_TRUE(QTest::qWaitFor([&] { return browser.opened.size() == 2; }));

    QStringList boxes;
    const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
        boxes += box.text().left(42);
        return QMessageBox::Ok;
    });
    // Names under .invalid never resolve, so the box appears instead of the browser.
    settings->setValue("MakerHost", "nowhere.invalid");
    videos->launchMediaPlayer("intro");
    EXPECT_EQ(boxes, QStringList("You are not connected to the internet. To "));
    EXPECT_EQ(browser.opened.size(), 2);

    // The handler, the settings and the locale outlive this test, so they are undone here.
    QDesktopServices::unsetUrlHandler("http");
    settings->remove("MakerHost");
    settings->remove("VideoURL");
    QLocale::setDefault(before);
}

#include "NetworkTest.moc"
