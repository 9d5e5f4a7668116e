// When hosts begin and end, and what happens when instrument, host or service break down.
#include "Peer.h"
#include "ServiceTest.h"

#include <QDateTime>

#include <csignal>
#include <thread>

using namespace testing;

namespace {

// How the opening goes: see the plug-in.
QByteArray stubborn(int opening = 1) {
    // The way of opening travels as the serial number, so a test changes it by simulating the
    // instrument anew.
    return "[Stubborn]\nVendorID=0xFFFF\nProductID=0x99\nSerial=" + QByteArray::number(opening) + "\n";
}

class Hosts : public ServiceTest {
protected:
    // With it a reading takes an hour.
    static inline const QByteArray slow = "Speed=12000\n", colorimeter = "[lucern3]\n";

    // Whichever host comes next is quick.
    void beginReading(User& user) {
        // An ASSERT leaves just this helper, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop
        // as well. The answer to SetLED shows that the host is at work while Measure is still
        // unanswered.
        ASSERT_TRUE(user.isServed());
        user.send("Measure");
        ASSERT_EQ(user.codeOf("SetLED"), 0);
        service.simulate(colorimeter);
    }
    // What has to hold after a breakdown: the same client hears of the loss, is served again
    // without doing anything and gets a reading. The list must equal the one new host, so the old
    // process has to be gone, and its locks too.
    void expectToCarryOn(User& user) {
        ASSERT_TRUE(user.heardItGo());
        ASSERT_TRUE(user.isServed());
        EXPECT_EQ(user.codeOf("Measure"), 0);
        EXPECT_TRUE(waitFor([&] { return service.hosts() == QList<qint64>{user.host()}; }));
        // Tests that run beside this one take the same locks for a moment.
        EXPECT_TRUE(waitFor([] { return !hasLockFile("sim:lucern3:1") && !hasLockFile("lucern3"); }));
    }
    bool noHostIsLeft() const {
        return waitFor([this] { return service.hosts().isEmpty(); });
    }
    int openFiles() const { return QDir(QString("/proc/%1/fd").arg(service.processId())).count(); }
};

TEST_F(Hosts, RunFromTheFirstCommandUntilTheLastClientHasGone) {
    start(stubborn());
    Client onlooker;
    // Looked up anew each time, because the device the center holds may be replaced when a host
    // takes over.
    const auto device = [] { return YKDeviceCenterGetDeviceByName(center(), string("Stubborn").get()); };
    ASSERT_TRUE(waitFor([&] { return YKDeviceGetIsProxy(device()); }));
    EXPECT_FALSE(YKDeviceGetAvailable(device()));

    auto first = std::make_unique<Peer>(), second = std::make_unique<Peer>();
    first->introduce("first");
    second->introduce("second");
    // Neither these two nor a command for another path may start a host. The markers "one" and
    // "two" are sent after them, so the hosts are looked at when the service has got that far.
    for (const char* command : {"poll", "__PROXY__"})
        first->send(command, "Stubborn", "sim:Stubborn:1");
    first->send("Count", "Stubborn", "sim:Stubborn:2");
    ASSERT_TRUE(first->hears("one") && first->hears("two"));
    EXPECT_THAT(service.hosts(), IsEmpty());

    // Commands before, while and after it starts: each is carried out, and once.
    int sent = 0;
    // Sends until the host has taken over, so that commands fall before, into and after its start.
    for (; sent < 50 && !YKDeviceGetAvailable(device()); ++sent) {
        first->send("Count", "Stubborn", "sim:Stubborn:1");
        ASSERT_TRUE(first->hears("next"));
    }
    ASSERT_TRUE(waitFor([&] { return std::ssize(onlooker.responses) >= sent; }));
    // Count answers with how many the host has carried out. If 7 were sent, this must be 8: a lost
    // one would give 7, one done twice 9.
    EXPECT_EQ(second->ask("Count", "Stubborn", "sim:Stubborn:1"), sent + 1);

    first.reset();
    ASSERT_TRUE(second->hears("one") && second->hears("two"));
    // The count goes on, so it is still the same host although the first client has left.
    EXPECT_EQ(second->ask("Count", "Stubborn", "sim:Stubborn:1"), sent + 2);
    second.reset();
    EXPECT_TRUE(waitFor([&] { return YKDeviceGetIsProxy(device()); }));
    EXPECT_TRUE(noHostIsLeft());
}

// The test plays the instrument's late host, and the service that has kept a command for it.
TEST_F(Hosts, AForwardedCommandWaitsUntilItsInstrumentIsServed) {
    start(colorimeter);
    Client onlooker;
    ASSERT_TRUE(waitFor([&] { return !onlooker.notices.empty(); }));
    Peer listener;
    ASSERT_TRUE(listener.hears("ready"));
    CorvaneDevice::Command command("Kept");
    command.setDevicePath("late:1");
    // No device has this path yet. The command must wait until the status posted below announces
    // one.
    YKDeviceCenterForwardCommand(center(), command.get());
    CorvaneDevice::MutableDevice late;
    late.setName("Late");
    late.setAttributeForKey("late:1", "DevicePath");
    late.postStatus();
    std::vector<int> notifications;
    while (const auto packet = listener.next()) {
        // Noted before the loop may end, so that the packet with the command is itself in the
        // list. Had it been sent on at once, the list would hold a Command without the Status
        // before it.
        if (packet->payload.contains("late:1"))
            notifications.push_back(packet->notification);
        if (packet->payload.contains("Kept"))
            break;
    }
    EXPECT_THAT(notifications, ElementsAre(Peer::Status, Peer::Command));
}

TEST_F(Hosts, AStartThatFailsIsToldAndTriedAgainOnlyForTheNextWhoAsks) {
    service.setWaits("attach=0.3,leave=0.1");
    start(stubborn(2));
    User user("Stubborn");
    ASSERT_TRUE(waitFor([&] { return user.record().attributeForKey("LastLaunchErrorCode") == "-1020"; }));
    for (const int opening : {4, 5, 6}) {
        service.simulate(stubborn(opening));
        EXPECT_EQ(user.codeOf("Count"), 23) << opening;
        EXPECT_TRUE(noHostIsLeft());
        EXPECT_TRUE(waitFor([] { return !hasLockFile("sim:Stubborn:1") && !hasLockFile("Stubborn"); }));
    }
    // One start when the user came and one for each of the three commands: none was tried again
    // unasked. Likewise each command got a single answer.
    EXPECT_EQ(service.logs().count("child is NOT running"), 4);
    EXPECT_EQ(user.responses.size(), 3u);
}

TEST_F(Hosts, AFailedStartIsMadeGoodWhenSomebodyElseWantsTheInstrument) {
    start(stubborn(2));
    User user("Stubborn");
    ASSERT_TRUE(waitFor([&] { return user.record().attributeForKey("LastLaunchErrorCode") == "-1020"; }));
    service.simulate(stubborn(3));
    // His coming is what sets off the new start, which also serves the first user and clears his
    // error.
    const User next("Stubborn");
    EXPECT_TRUE(user.isServed());
    EXPECT_EQ(user.record().attributeForKey("LastLaunchErrorCode"), "");
}

TEST_F(Hosts, AHundredTimesUnpluggedInTheMiddleOfAReading) {
    service.setWaits("watch=600"); // it is told, and needn't look
    start(slow + colorimeter);
    User user("lucern3");
    ASSERT_TRUE(user.isServed());
    const int files = openFiles();
    for (int round = 1; round <= 100; ++round) {
        ASSERT_TRUE(user.isServed()) << round;
        user.send("Measure");
        // Makes sure that the reading has begun before the instrument is pulled out.
        ASSERT_EQ(user.codeOf("SetLED"), 0) << round;
        service.simulate(colorimeter + "Attached=false\n");
        ASSERT_TRUE(user.heardItGo(round)) << round;
        // The last time it comes back quick, or the reading in expectToCarryOn() would take an
        // hour.
        service.simulate(round < 100 ? slow + colorimeter : colorimeter);
    }
    // An interrupted reading is not answered, neither as done nor as failed.
    EXPECT_EQ(std::ranges::count(user.responses, "Measure", &Client::Response::command), 0);
    expectToCarryOn(user);
    EXPECT_TRUE(waitFor([&] { return openFiles() <= files; }));
}

TEST_F(Hosts, OneThatIsKilledIsReplaced) {
    start(slow + colorimeter);
    User user("lucern3");
    ASSERT_NO_FATAL_FAILURE(beginReading(user));
    // Checked before the signal goes out, because kill() with 0 or -1 would hit a whole group of
    // processes or more.
    ASSERT_TRUE(service.hosts().contains(user.host()));
    kill(user.host(), SIGKILL);
    expectToCarryOn(user);
}

TEST_F(Hosts, OneThatHangsIsReplaced) {
    service.setWaits("quiet=0.1,hung=3,leave=0.1");
    start(slow + colorimeter);
    User user("lucern3");
    ASSERT_NO_FATAL_FAILURE(beginReading(user));
    ASSERT_TRUE(service.hosts().contains(user.host()));
    // A stopped process neither answers nor ends, so its silence must give it away. SIGTERM would
    // stay pending, so it takes SIGKILL to clear it from the list of hosts.
    kill(user.host(), SIGSTOP);
    expectToCarryOn(user);
}

TEST_F(Hosts, ClientsCarryOnWithTheNextService) {
    start(slow + colorimeter);
    User user("lucern3");
    ASSERT_NO_FATAL_FAILURE(beginReading(user));
    service.kill();
    EXPECT_TRUE(user.heardItGo());
    // With the service killed, nobody is left to end the host: it has to notice and go by itself.
    EXPECT_TRUE(noHostIsLeft());
    ASSERT_TRUE(service.start());
    expectToCarryOn(user);
}

TEST_F(Hosts, OneThatHangsInItsSdkOutlivesNoService) {
    service.setWaits("leave=0.1");
    for (const bool killed : {true, false}) {
        start(stubborn());
        User user("Stubborn");
        ASSERT_TRUE(user.isServed());
        ASSERT_EQ(user.codeOf("Hang"), 0);
        // The cast gives both branches the type void. Whether the service dies or stops in good
        // order, the stuck host must go.
        killed ? service.kill() : void(service.stop());
        EXPECT_TRUE(user.heardItGo());
        EXPECT_TRUE(noHostIsLeft());
    }
}

TEST_F(Hosts, OldLogsGoWithTheNextOne) {
    start(colorimeter);
    const QString log = home + "/Corvane/lucern3_%1.log", recent = log.arg("gone"), old = log.arg("ended");
    const QString running = home + QStringLiteral("/Corvane/ykdd_%1.log").arg(service.processId());
    // The ages lie on both sides of the limit: 31 days is too old, 29 is not. The running
    // service's log is dated as old as the first, yet must stay.
    for (const auto& [name, age] : {std::pair(old, 31), {recent, 29}, {running, 31}}) {
        QFile file(name);
        // Append creates a missing file and keeps the contents of the service's log. A file must
        // be open for its time to be set.
        ASSERT_TRUE(file.open(QFile::Append));
        file.setFileTime(QDateTime::currentDateTime().addDays(-age), QFile::FileModificationTime);
    }
    // The start of this host is what clears the old logs away.
    EXPECT_TRUE(User("lucern3").isServed());
    EXPECT_FALSE(QFile::exists(old));
    EXPECT_TRUE(QFile::exists(recent) && QFile::exists(running));
}

// Such an instrument leaves the bus while it takes new firmware.
TEST_F(Hosts, OneThatHandlesDisconnectionStays) {
    const QByteArray enduring = "[Enduring]\nVendorID=0xFFFF\nProductID=0x98\n";
    start(enduring);
    User user("Enduring");
    ASSERT_TRUE(user.isServed());
    service.simulate({});
    ASSERT_TRUE(isLogged("handles its own") && isLogged("ResetDying"));
    // A new host would count from 1 again, so the numbers 1 to 4 show that one host lives through
    // it all, even after Leave, which counts as well.
    EXPECT_EQ(user.codeOf("Count"), 1);
    service.simulate(enduring);
    ASSERT_TRUE(isLogged("already handling"));
    EXPECT_EQ(user.codeOf("Count"), 2);

    EXPECT_EQ(user.codeOf("Leave"), 3);
    EXPECT_FALSE(YKDeviceGetConnected(user.record().get()));
    EXPECT_EQ(user.codeOf("Count"), 4);
}

TEST_F(Hosts, NoneIsStartedForTheInstrumentInTheTable) {
    start("[Docked]\nVendorID=0xFFFE\nProductID=0x2000\n[Table]\nVendorID=0xFFFE\nProductID=0x2004\n");
    EXPECT_TRUE(isLogged("hardware not handled {Docked (simulated)}"));
}

TEST_F(Hosts, ALockKeepsOthersOutAndLeavesNoFile) {
    using yk::GlobalLock;
    // The test's own folder is the key, so tests that run beside it don't compete for the lock.
    const std::string key = home.toStdString();
    start();
    {
        const GlobalLock held(key);
        EXPECT_TRUE(held.obtained());
        // Refused although the same process holds it, so the lock also keeps threads apart.
        // Without Patience::None this would wait for the holder.
        EXPECT_FALSE(GlobalLock(key, GlobalLock::Patience::None).obtained());
        EXPECT_TRUE(hasLockFile(key));
    }
    // A process that ends deletes no file that has become somebody else's.
    write(GlobalLock::EncodeMutexNameForPlatform(key).c_str(), {});
    // The first lock has been given up and the file written by hand, so it isn't this process's to
    // delete.
    GlobalLock::abandonAll();
    EXPECT_TRUE(hasLockFile(key));

    std::atomic<int> inside = 0, crowded = 0;
    {
        std::vector<std::jthread> contenders;
        while (contenders.size() < 4)
            contenders.emplace_back([&] {
                for (int round = 0; round < 5; ++round) {
                    const GlobalLock lock(key);
                    // Whoever finds another inside raises crowded: a second one makes inside 2.
                    // The pause that follows gives the others time to break in.
                    crowded += ++inside > 1;
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                    --inside;
                }
            });
    }
    // The threads were joined at the end of the block, so both counters are final.
    EXPECT_EQ(crowded, 0);
    // The file written by hand had no holder: it kept none of the contenders out, and went with
    // their locks.
    EXPECT_FALSE(hasLockFile(key));
}

} // namespace
