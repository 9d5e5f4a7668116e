// The service among those of the system and the desktop. The test plays them, on a message bus of its own.
#include "Peer.h"
#include "ServiceTest.h"

#include "LegacyYKDHandler.h"
#include "UserNotification.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QProcess>

#include <net/if.h>
#include <unistd.h>

using namespace testing;

namespace {

// Plays the desktop's notifications, login and advertising services with one object on a private
// dbus-daemon. A call is noted in calls under its bare method name, without its interface, and
// then answered, so a test first sets userAtTheScreen or button, lets the service act and
// afterwards looks at what it asked for.
class Services final : public QDBusVirtualObject {
public:
    explicit Services(const QString& configuration) {
        _daemon.start("dbus-daemon", {"--config-file=" + configuration, "--nofork", "--print-address"});
        // The daemon prints its address once it listens. The address also serves as the
        // connection's name, by which the destructor disconnects it.
        _daemon.waitForReadyRead();
        address = _daemon.readLine().trimmed();
        _bus = QDBusConnection::connectToBus(address, address);
        // SubPath brings calls to paths below the root here too, such as /group and /session,
        // which the answers hand out. The object is registered before the names, so whoever sees a
        // name finds it answered.
        _bus.registerVirtualObject("/", this, QDBusConnection::SubPath);
        for (const QString name : {"Notifications", "login1", "Avahi"})
            EXPECT_TRUE(_bus.registerService("org.freedesktop." + name));
    }
    ~Services() override {
        _bus.unregisterObject("/");
        QDBusConnection::disconnectFromBus(address);
        _daemon.terminate();
        _daemon.waitForFinished();
    }

    // The count runs from the beginning and not from the last check: to wait for a second notice,
    // ask for 2.
    bool wasCalled(const QString& method, int times = 1) {
        return waitFor([&] { return calls[method].size() >= times; });
    }
    void prepareForSleep(bool beginning) {
        _bus.send(
            QDBusMessage::createSignal("/org/freedesktop/login1", "org.freedesktop.login1.Manager", "PrepareForSleep")
            << beginning);
    }

    QString address;
    QString userAtTheScreen;
    QString button; // the title of the one that he presses on a notice, before it closes
    // The arguments of the calls by method, in the order of their arrival.
    QMap<QString, QList<QVariantList>> calls;

private:
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& message, const QDBusConnection& bus) override {
        // Noted before it is answered, because answerNotice() takes the number of Notify calls as
        // the notice's id. A method without an answer below still gets an empty reply, so its
        // caller needn't wait for a timeout.
        calls[message.member()] << message.arguments();
        QDBusMessage reply = message.createReply();
        if (message.member() == "GetCapabilities")
            reply << QStringList{"body", "body-markup"};
        else if (message.member() == "Notify")
            reply << answerNotice(message.arguments().at(5).toStringList());
        else if (message.member() == "EntryGroupNew")
            reply << QVariant::fromValue(QDBusObjectPath("/group"));
        else if (message.member() == "Get")
            reply << QVariant::fromValue(QDBusVariant(property(message.arguments().at(1).toString())));
        return bus.send(reply);
    }
    // The signals leave before the reply that carries the id, so the asker hears of the click and
    // the closing before it can know which notice is its own.
    uint answerNotice(const QStringList& actions) {
        const auto signal = [](const char* name) {
            return QDBusMessage::createSignal("/org/freedesktop/Notifications", "org.freedesktop.Notifications", name);
        };
        // The first notice gets 1, the second 2. Thus 1000 is the id of somebody else's notice,
        // and a click on that must not count.
        const uint notice = calls["Notify"].size(), another = 1000, dismissed = 2;
        _bus.send(signal("ActionInvoked") << another << actions.value(0));
        // Actions come as pairs of key and title, so the key stands just before the title: in
        // {"default", "OK"} the title is at 1 and the key at 0. A title that isn't offered presses
        // nothing, and the notice just closes.
        if (actions.contains(button))
            _bus.send(signal("ActionInvoked") << notice << actions[actions.indexOf(button) - 1]);
        _bus.send(signal("NotificationClosed") << notice << dismissed);
        return notice;
    }
    // A property other than ActiveSession and Class is answered with the user at the screen, who
    // is empty until a test sets him.
    QVariant property(const QString& name) const {
        if (name != "ActiveSession")
            return name == "Class" ? "user" : userAtTheScreen;
        // ActiveSession is a structure of session id and object path, which has to be put together
        // by hand.
        QDBusArgument session;
        session.beginStructure();
        session << QString("1") << QDBusObjectPath("/session");
        session.endStructure();
        return QVariant::fromValue(session);
    }

    QProcess _daemon;
    // Unconnected until the constructor knows the address, as the class has no default
    // constructor.
    QDBusConnection _bus{QString()};
};

class Desktop : public ServiceTest {
protected:
    Desktop() {
        // A bus without a policy refuses names and messages. This one admits other users too, as
        // the tests that run as root need.
        write(home + "/bus.conf", "<busconfig><listen>unix:path=" + home.toUtf8() +
                                      "/bus</listen><policy context='default'><allow user='*'/><allow own='*'/>"
                                      "<allow send_destination='*'/><allow receive_sender='*'/></policy></busconfig>");
        services.emplace(home + "/bus.conf");
        // Both buses lead to the same daemon. This has to be set before start(), since a process
        // gets its environment when it begins.
        for (const char* bus : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"})
            service.environment.insert(bus, services->address);
    }

    std::optional<Services> services;
};

// The kernel's list of USB devices is played by a folder.
TEST_F(Desktop, TellsOfAnInstrumentWhateverItCallsItself) {
    start();
    const QString device = home + "/devices/1-1";
    write(device + "/idVendor", "ffff\n");
    write(device + "/idProduct", "6003\n");
    write(device + "/product", "<a href=\"x\">&$(reboot)</a> %s%n\n");
    // The link is made when the files are complete, so the instrument appears whole.
    QDir(home).mkdir("usb");
    ASSERT_TRUE(QFile::link(device, home + "/usb/1-1"));
    ASSERT_TRUE(services->wasCalled("Notify"));
    // The body of a notice is markup, so the four special characters are escaped, while those of
    // the shell and of printf stay as they are.
    const QString name = "&lt;a href=&quot;x&quot;&gt;&amp;$(reboot)&lt;/a&gt; %s%n";
    EXPECT_EQ(services->calls["Notify"][0][3], "Corvane Device Service");
    EXPECT_EQ(services->calls["Notify"][0][4], name + "\nDevice Connected");
    const auto path = string(QFileInfo(device).canonicalFilePath().toStdString());
    EXPECT_TRUE(waitFor([&] { return YKDeviceGetIsProxy(YKDeviceCenterGetDeviceByPath(center(), path.get())); }));

    // Just the link goes. The second notice must still give the name.
    QFile::remove(home + "/usb/1-1");
    ASSERT_TRUE(services->wasCalled("Notify", 2));
    EXPECT_EQ(services->calls["Notify"][1][4], name + "\nDevice Disconnected");
}

TEST_F(Desktop, AnAlertIsAgreedToByItsDefaultButtonOnly) {
    start();
    const QString name = "asking";
    UserNotification alert;
    for (const char* button : {"OK", "Cancel", "none"}) {
        services->button = button;
        EXPECT_EQ(alert.run(QDBusConnection::connectToBus(services->address, name)), services->button == "OK")
            << button;
    }
    // Without a connection nobody can be asked, and that must not pass for consent.
    QDBusConnection::disconnectFromBus(name);
    EXPECT_FALSE(alert.run(QDBusConnection(name)));
}

TEST_F(Desktop, ClosesTheInstrumentsWhileTheMachineSleeps) {
    start("[pdl]\n");
    User user("pdl");
    ASSERT_TRUE(user.isServed());
    ASSERT_TRUE(services->wasCalled("Commit"));
    const QVariantList advertised = services->calls["AddService"].at(0);
    // In Avahi's AddService, argument 0 is the interface, 4 the type and 7 the port. The service
    // is advertised on the loopback interface.
    EXPECT_EQ(advertised.at(0), if_nametoindex("lo"));
    EXPECT_EQ(advertised.at(4), "_ykdovertcp._tcp");
    EXPECT_EQ(advertised.at(7), DeviceService::port());

    services->prepareForSleep(true);
    EXPECT_TRUE(user.heardItGo());
    EXPECT_TRUE(waitFor([&] { return service.hosts().isEmpty(); }));
    EXPECT_TRUE(services->wasCalled("Free"));
    EXPECT_EQ(user.device(), nullptr);
    services->prepareForSleep(false);
    ASSERT_TRUE(user.isServed());
    EXPECT_EQ(user.codeOf("Measure"), 0);
    // After waking, the advertisement is committed anew and a second inhibitor is asked of login1,
    // for the next sleep.
    EXPECT_TRUE(services->wasCalled("Commit", 2) && services->wasCalled("Inhibit", 2));
}

TEST_F(Desktop, RootStartsHostsOnlyAsThePersonAtTheScreen) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    service.asRoot = true;
    start("[pdl]\n");
    User user("pdl");
    // Nobody is at the screen yet, so the first start fails. Root there doesn't help either, as
    // the 23 below shows.
    ASSERT_TRUE(waitFor([&] { return user.record().attributeForKey("LastLaunchErrorCode") == "-1021"; }));
    services->userAtTheScreen = "root";
    EXPECT_EQ(user.codeOf("Measure"), 23);
    services->userAtTheScreen = "nobody"; // he has unlocked it, and nobody asks anew
    ASSERT_TRUE(user.isServed());
    EXPECT_EQ(user.record().attributeForKey("LastLaunchErrorCode"), "");
    ASSERT_EQ(user.codeOf("Measure"), 0);
    QFile status(QString("/proc/%1/status").arg(user.host()));
    status.open(QFile::ReadOnly);
    // The four numbers are the real, effective, saved and file system ids, so the host has no way
    // back to root. simplified() turns line ends into spaces, and the N begins the next line: it
    // shows that no further group follows.
    EXPECT_THAT(
        status.readAll().simplified().toStdString(),
        AllOf(HasSubstr("Uid: 65534 65534 65534 65534 Gid: 65534 65534 65534 65534"), HasSubstr("Groups: 65534 N")));
}

TEST_F(Desktop, NoHostStartsLaterForWhoHasGone) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    service.asRoot = true;
    service.setWaits("restart=0.2");
    start("[pdl]\n");
    const Client onlooker;
    ASSERT_TRUE(
        waitFor([] { return YKDeviceGetIsProxy(YKDeviceCenterGetDeviceByName(center(), string("pdl").get())); }));
    auto visitor = std::make_unique<Peer>();
    visitor->introduce("visitor");
    ASSERT_EQ(visitor->ask("Measure", "pdl", "sim:pdl:1"), 23);
    visitor.reset();
    ASSERT_TRUE(isLogged("connected clients is empty"));
    services->userAtTheScreen = "nobody";
    // Now a start would be allowed, but the one who asked has gone. A second is five times the
    // restart wait, and waitFor() merely lets it pass.
    const QDeadlineTimer severalLooks(1000);
    waitFor([&] { return severalLooks.hasExpired(); });
    EXPECT_THAT(service.hosts(), IsEmpty());
}

TEST_F(Desktop, HearsOfProcessesThatEnd) {
    struct : ILegacyYKDHandler {
        void legacyHandlerProcessDidDie() override { ++notices; }
        int notices = 0;
    } listener;
    start();
    const QString folder = home + "/processes";
    // The kernel cuts a process's name to 15 bytes, which is why the last one ends in a space.
    for (const auto& [process, name] : {std::pair{"1", "init"}, {"20", "older program"}, {"21", "Corvane Device "}})
        write(folder + '/' + process + "/comm", name + QByteArray("\n"));
    LegacyYKDHandler watcher(listener, folder.toStdString());
    // The first look must come before the folders go, for an end shows only against what was
    // there. Two processes end, yet one notice is expected, and the third look, which finds
    // nothing changed, adds none.
    watcher.look();
    QDir(folder + "/20").removeRecursively();
    QDir(folder + "/21").removeRecursively();
    watcher.look();
    watcher.look();
    EXPECT_EQ(listener.notices, 1);
}

} // namespace
