/*
 * Runs the updater from its launch to its end against a small web server in the same process, and
 * checks what the user was told and what was opened. A Case says what the server offers and how
 * everybody behaves; run() turns it into keys, an archive, a feed, a desktop and a user who
 * clicks. All files lie in the temporary folder of the fixture. Each run renews the public key,
 * the archive and the opener there, so that one test can go through many cases.
 */
#include "DeviceServicesHost.h"
#include "UpdriftAppDelegate.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDesktopServices>
#include <QMessageBox>
#include <QProcess>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTimer>

#include <gtest/gtest.h>

namespace {

// What the server offers, and how the others behave. As it stands, all is well.
struct Case {
    // The installed version is 1.9, so 1.10 is newer only if the parts are compared as numbers; as
    // text it would come before 1.9.
    QByteArray version = "1.10";
    // The version that goes into the signed bytes. When it differs from the one in the feed, the
    // signature doesn't fit.
    QByteArray signedAs = "1.10";
    // Names the file of the private key in the test's folder, "right" or "wrong"; the public key
    // is made from "right".
    QByteArray key = "right"; // empty: no signature
    QByteArray name = "update.tar.gz";
    // Goes into the shell command as it stands, so it can quote, use variables and name further
    // files to pack.
    QByteArray tarOptions = {};
    bool isAltered = false;
    bool isCut = false;
    // The start of the path that gets no answer. Nobody asks for "nothing", so by default all
    // requests are answered.
    QByteArray silentOn = "nothing";
    bool hasKey = true;
    bool agrees = true;
    QByteArray opener = {}; // the desktop's, a script; empty: there is none, and the toolkit finds another way
};

class Update : public testing::Test {
protected:
    void SetUp() override {
        qputenv("XDG_CONFIG_HOME", _folder.path().toUtf8());
        qputenv("TMPDIR", _folder.path().toUtf8());
        // The two property lists disagree on purpose, to show which one a value is taken from.
        // printf repeats its format for each pair of arguments, which gives a key and a string
        // each time. The link to the parent folder serves the case that tries to leave the
        // unpacking folder through it.
        shell(R"(mkdir -p own/Resources framework 'YKD Manager.pkg/Contents/Resources'
            echo script > 'YKD Manager.pkg/Contents/Resources/preinstall'; ln -s .. link
            plist() { printf '<plist><dict>'; printf '<key>%s</key><string>%s</string>' "$@"; echo '</dict></plist>'; }
            plist CFBundleVersion 99 DVPublicDSAKeyFile public.pem DVFeedURL own > own/Info.plist
            plist CFBundleVersion 1.9 DVPublicDSAKeyFile other.pem DVFeedURL other > framework/Info.plist
            openssl dsaparam -out parameters 2048; openssl gendsa -out right parameters; openssl gendsa -out wrong parameters)");
    }

    // The folder goes away with the fixture, and the next fixture creates its own below TMPDIR
    // before SetUp() runs.
    void TearDown() override { qunsetenv("TMPDIR"); }

    // With -e the script ends at the first command that fails, and the test then fails with what
    // was printed as an error.
    QByteArray shell(const QByteArray& script) const {
        QProcess process;
        process.setWorkingDirectory(_folder.path());
        process.start("sh", {"-ec", QString::fromUtf8(script)});
        EXPECT_TRUE(process.waitForFinished(-1) && process.exitCode() == 0) << process.readAllStandardError().data();
        return process.readAllStandardOutput();
    }

    // Runs the program to its end, and gives what the user was told.
    QString run(const Case& c);

    QTemporaryDir _folder;
    // QApplication keeps references to the count and the arguments, so they are declared before it
    // and outlive it.
    int _argumentCount = 1;
    char _name[8] = "updrift";
    char* _arguments[2] = {_name, nullptr};
    QApplication _application{_argumentCount, _arguments};
    const DeviceServicesHost _host{_folder.filePath("own"), _folder.filePath("framework")};
    QStringList _opened;
};

// While it lives, QDesktopServices hands it the file URLs instead of opening them. The slot is
// found by its name, so it has to be invokable.
class Desktop : public QObject {
    Q_OBJECT
public:
    Desktop() { QDesktopServices::setUrlHandler("file", this, "open"); }
    ~Desktop() override { QDesktopServices::unsetUrlHandler("file"); }
    Q_INVOKABLE void open(const QUrl& file) { opened << file.toLocalFile(); }
    QStringList opened;
};

QString Update::run(const Case& c) {
    shell(c.hasKey ? "openssl pkey -in right -pubout -out own/Resources/public.pem" : "rm -f own/Resources/*");
    // -P keeps absolute names and ".." in the archive, which tar would otherwise strip, and the
    // escaping cases need them.
    QByteArray package = shell("tar -czPf package " + c.tarOptions + " 'YKD Manager.pkg'; cat package");
    // The signature covers a line with the version and then the archive, so an old package can't
    // be offered under a new number.
    const QByteArray signature =
        c.key.isEmpty()
            ? QByteArray()
            : shell("(echo " + c.signedAs + "; cat package) | openssl dgst -sha256 -sign " + c.key).toBase64();
    if (c.isAltered)
        package[4] = char(package[4] ^ 1); // the time stamp: it would still unpack

    QTcpServer server;
    EXPECT_TRUE(server.listen(QHostAddress::LocalHost));
    const QByteArray address = "http://127.0.0.1:" + QByteArray::number(server.serverPort()) + '/';
    // The length is that of the whole archive, also when the server is going to send less.
    const QByteArray feed = "<rss><channel><item><version>" + c.version + "</version><enclosure url='" + address +
                            c.name + "' length='" + QByteArray::number(package.size()) + "' signature='" + signature +
                            "'/></item></channel></rss>";
    qputenv("YKSoftwareUpdateFeedURL", address + "feed");
    updriftAppDelegate delegate(_host);
    // The short patience is set only where silence is to come, so that a slow machine doesn't fail
    // the other cases.
    const auto expectSilence = [&] { delegate.driver().patience = std::chrono::milliseconds(100); };
    QObject::connect(&server, &QTcpServer::newConnection, [&] {
        QTcpSocket* const socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, [&, socket] {
            const QByteArray request = socket->readAll();
            if (request.startsWith("GET /" + c.silentOn))
                return;
            // The feed is asked for first and still gets its answer; only the download after it is
            // to run out of patience.
            if (c.silentOn == c.name)
                expectSilence();
            const QByteArray body = request.startsWith("GET /feed") ? feed : c.isCut ? package.chopped(9) : package;
            // No Content-Length is sent and closing ends the body, so HTTP itself doesn't show
            // that 9 bytes are missing; the length in the feed does.
            socket->write("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + body);
            socket->disconnectFromHost();
        });
    });
    if (c.silentOn == "feed")
        expectSilence();

    QString told;
    QTimer user;
    // The timer goes on firing while a message box is open, and so can click its button.
    QObject::connect(&user, &QTimer::timeout, [&] {
        auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        if (!box)
            return;
        // A box with a Yes button is a question and isn't recorded. An empty result therefore
        // means that the user was told nothing else.
        const bool isQuestion = box->button(QMessageBox::Yes);
        if (!isQuestion)
            told += box->text();
        box->button(!isQuestion ? QMessageBox::Ok : c.agrees ? QMessageBox::Yes : QMessageBox::No)->click();
    });
    user.start(5);
    Desktop desktop;
    // Removes the opener of an earlier run. The new one is written by printf within single quotes,
    // so its text may contain neither these nor a percent sign.
    shell("mkdir -p bin; rm -f bin/*");
    if (!c.opener.isEmpty())
        shell("printf '#!/bin/sh\n" + c.opener + "' > bin/xdg-open; chmod +x bin/xdg-open");
    const QByteArray path = qgetenv("PATH");
    // From here on a program looked up by name is found only in bin, so no xdg-open of the machine
    // can step in. The old path has to come back before shell() is used again.
    qputenv("PATH", _folder.filePath("bin").toUtf8());
    delegate.applicationDidFinishLaunching();
    QApplication::exec();
    qputenv("PATH", path);
    _opened = desktop.opened;
    return told;
}

} // namespace

TEST_F(Update, OpensANewerSignedPackage) {
    EXPECT_EQ(run({}).toStdString(), "");
    ASSERT_EQ(_opened.size(), 1);
    EXPECT_TRUE(_opened[0].endsWith("/YKD Manager.pkg"));
    // The script was packed without the right to execute it, so the three x, for owner, group and
    // others, show that unpacking added it.
    const QByteArray script = '\'' + _opened[0].toUtf8() + "/Contents/Resources/preinstall'";
    EXPECT_EQ(shell("cat " + script + "; stat -c %A " + script + " | tr -cd x").toStdString(), "script\nxxx");
}

TEST_F(Update, LeavesTheProgramThatOpensThePackageToItself) {
    // exec keeps the process number, so the opener is still alive under it, as sleep, when run()
    // returns. sleep needs its full path because PATH holds nothing but bin.
    EXPECT_EQ(run({.opener = "echo $$ \"$1\" > $TMPDIR/opened; exec /bin/sleep 60"}).toStdString(), "");
    // kill fails if the opener has already ended, and so does the test. read puts the rest of the
    // line into file, with the space in the name.
    EXPECT_TRUE(shell("read -r pid file < opened; kill $pid; echo $file").endsWith("/YKD Manager.pkg\n"));
}

TEST_F(Update, OpensNothingElseAndSaysWhy) {
    // Each row departs from the good case in what its message is about: the older versions are
    // signed as such, so that only their number speaks against them. The transform cases pack the
    // file "right" under a name outside the unpacking folder: through "..", an absolute path and a
    // link.
    const std::pair<Case, const char*> cases[] = {
        {{.version = "1.8", .signedAs = "1.8"}, "newest version"},
        {{.version = "1.9.0", .signedAs = "1.9.0"}, "newest version"},
        {{.version = "<"}, "names no version"},
        {{.signedAs = "1.8"}, "signature is wrong"},
        {{.key = "wrong"}, "signature is wrong"},
        {{.isAltered = true}, "signature is wrong"},
        {{.key = ""}, "isn't signed"},
        {{.hasKey = false}, "no key"},
        {{.isCut = true}, "download failed"},
        {{.name = "..%2Fescaped"}, "name or size"},
        {{.tarOptions = "--transform 's,^right,../escaped,' right"}, "can't be unpacked"},
        {{.tarOptions = "--transform \"s,^right,$PWD/escaped,\" right"}, "can't be unpacked"},
        {{.tarOptions = "--transform 's,^right,link/escaped,' link right"}, "can't be unpacked"},
        {{.tarOptions = "--transform s,YKD,Other,"}, "no installer package"},
        {{.silentOn = "feed"}, "can't be reached"},
        {{.silentOn = "update.tar.gz"}, "download failed"},
        {{.opener = "exit 3"}, "No program opens"},
    };
    for (const auto& row : cases) {
        // Shows the index of the row in a failure.
        SCOPED_TRACE(&row - cases);
        const QString told = run(row.first);
        EXPECT_TRUE(told.contains(row.second)) << told.toStdString();
        EXPECT_TRUE(_opened.isEmpty());
        EXPECT_FALSE(QFile::exists(_folder.filePath("escaped")));
    }
    // Someone who declines gets no further message.
    EXPECT_EQ(run({.agrees = false}).toStdString(), "");
    EXPECT_TRUE(_opened.isEmpty());
}

TEST_F(Update, DescribesTheFrameworkWithItsOwnUpdateKeys) {
    // The version comes from the framework, whose list says 1.9 and not 99, but the feed from the
    // program's own list.
    EXPECT_EQ(_host.displayVersion().toStdString(), "1.9");
    EXPECT_EQ(_host.valueForKey(duskvane::FeedURLKey).toStdString(), "own");
    // Folders that don't exist give an empty version but still an icon.
    const DeviceServicesHost missing("/nowhere", "/nowhere");
    EXPECT_TRUE(missing.version().isEmpty());
    EXPECT_FALSE(missing.icon().isNull());

    // The same questions to the framework that is really installed, instead of the lists written
    // by SetUp().
    const QString framework = DeviceServicesHost::installedFramework();
    const DeviceServicesHost built(framework + "/Resources/updrift.app", framework);
    EXPECT_FALSE(built.version().isEmpty());
    EXPECT_TRUE(built.boolForKey(duskvane::ShowReleaseNotesKey));
}

#include "UpdateTest.moc"
