/*
 * Tests PowerAwareApplication with real processes. The first argument chooses a role in main, and
 * without a known role the tests run. A test starts this same executable again through Companion
 * and judges it by its printed lines and exit code. Whether the test process runs its event loop
 * meanwhile decides whether the other one gets an answer, so the choice between waitFor and
 * qWaitFor calls matters here.
 */
#include "ScreenSaverService.h"
#include "desktop/PowerAwareApplication.h"
#include "desktop/Utilities.h"
#include "foundation/FileUtility.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QWidget>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <xcb/screensaver.h>

// The application object itself under test. The program also plays its partners, as a process of its own: a second
// start of the application, and the desktop's screen saver.
namespace {

int secondStart(int argc, char** argv) {
    PowerAwareApplication application(argc, argv);
    return application.isRunning() && application.sendMessage("hello") ? 0 : 1;
}

// Neither 0 nor 1, so it cannot be mistaken for the result of a role that succeeded or failed in
// the usual way.
constexpr int IsThere = 2;

int patientStart(int argc, char** argv) {
    PowerAwareApplication application(argc, argv);
    // Each of the 150 calls must find the other application and yet get no answer. One answer, or
    // one moment in which it seems to be gone, ends the loop with 1.
    for (int i = 0; i < 150; ++i) {
        if (!application.isRunning() || application.sendMessage("hello", 1))
            return 1;
    }
    return IsThere;
}

// Does something else between its calls, as behind a message box. The answer comes meanwhile.
int distractedStart(int argc, char** argv) {
    PowerAwareApplication application(argc, argv);
    if (!application.isRunning() || application.sendMessage("hello", 1))
        return 1;
    // The test blocks until it reads this line, so the call above must go unanswered. Only
    // afterwards does the test handle events and reply. The flush is needed because output to a
    // pipe is buffered.
    std::puts("has called");
    std::fflush(stdout);
    QTest::qWait(300);
    return application.sendMessage("hello") ? 0 : 1;
}

int screenSaver(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    SessionService session;
    ScreenSaverService service;
    // The session service goes first, because the "ready" of the other one tells the test that
    // both can be called.
    return session.appear() && service.appear() ? QCoreApplication::exec() : 1;
}

int session(int argc, char** argv) {
    PowerAwareApplication application(argc, argv);
    // Not flushed here: the line comes out when the program ends normally, and would be lost if it
    // were killed.
    QObject::connect(&application, &QCoreApplication::aboutToQuit, [] { std::puts("puts everything back"); });
    // Runs once the event loop has started, so the test does not end the program before it can
    // react.
    QTimer::singleShot(0, [] {
        std::puts("ready");
        std::fflush(stdout);
    });
    return PowerAwareApplication::exec();
}

// Lets a program run along; it ends with this object.
class Companion : public QProcess {
public:
    Companion(const QString& program, const QStringList& arguments) { start(program, arguments); }
    ~Companion() override {
        // Asks the program to end and waits, so that it does not run on into the next test.
        terminate();
        waitForFinished();
    }

    QString nextLine() {
        // Handles events while waiting, so this process can answer the other one meanwhile. After
        // the time limit the result is an empty string, which fails a comparison with an expected
        // line.
        const bool answered = QTest::qWaitFor([this] { return canReadLine(); });
        return answered ? QString::fromUtf8(readLine()).trimmed() : QString();
    }
};

} // namespace

TEST(PowerAwareApplication, ShowsItsWindowWhenStartedAgain) {
    PowerAwareApplication* application = PowerAwareApplication::instance();
    EXPECT_FALSE(application->isRunning()); // no other one
    QWidget window;
    application->setActivationWindow(&window);
    QSignalSpy messages(application, &QtSingleApplication::messageReceived);
    Companion second(QCoreApplication::applicationFilePath(), {"--second-start"});
    // Waiting here runs the event loop, without which the second start would get no answer.
    ASSERT_TRUE(messages.wait(10000));
    EXPECT_EQ(messages.first().first(), "hello");
    EXPECT_TRUE(window.isVisible());
    EXPECT_TRUE(QTest::qWaitFor([&] { return second.state() == QProcess::NotRunning; }));
    EXPECT_EQ(second.exitCode(), 0);
}

// A second one would work on the same displays.
TEST(PowerAwareApplication, IsThereHoweverLongItIsBusy) {
    Companion second(QCoreApplication::applicationFilePath(), {"--patient-start"});
    ASSERT_TRUE(second.waitForFinished()); // while nobody here answers
    EXPECT_EQ(second.exitCode(), IsThere);
}

TEST(PowerAwareApplication, ItsAnswerIsHeardWheneverItComes) {
    Companion second(QCoreApplication::applicationFilePath(), {"--distracted-start"});
    ASSERT_TRUE(second.waitForReadyRead()); // while nobody here answers
    // From here on events are handled, and the late answer to the first call goes out along with
    // that to the second.
    EXPECT_TRUE(QTest::qWaitFor([&] { return second.state() == QProcess::NotRunning; }, 20000));
    EXPECT_EQ(second.exitCode(), 0);
}

TEST(PowerAwareApplication, QuitsInGoodOrderWhenTheSessionEnds) {
    Companion program(QCoreApplication::applicationFilePath(), {"--session"});
    ASSERT_EQ(program.nextLine(), "ready");
    program.terminate();
    EXPECT_EQ(program.nextLine(), "puts everything back");
    // waitForFinished returns false for a process that has already ended, so the state is asked
    // first.
    EXPECT_TRUE(program.state() == QProcess::NotRunning || program.waitForFinished());
    // A program ended by the signal itself would report a crash instead.
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
}

TEST(PowerAwareApplication, SurvivesExceptions) {
    bool livesOn = false;
    // The first two timers throw inside the event loop. The third fires only if the loop has
    // survived both.
    QTimer::singleShot(0, [] { throw std::runtime_error("lost in a slot"); });
    QTimer::singleShot(0, [] { throw 5; });
    QTimer::singleShot(1, [&] { livesOn = true; });
    EXPECT_TRUE(QTest::qWaitFor([&] { return livesOn; }));

    QFile log(FileUtility::getInstance()->getLoggerPath() + "TonewrightLogger.txt");
    ASSERT_TRUE(log.open(QIODevice::ReadOnly));
    const QByteArray text = log.readAll();
    // One entry for each throw. The int carries no text of its own and is logged as an unknown
    // exception.
    EXPECT_EQ(text.count("CMD caught exception; command canceled."), 2) << text.constData();
    EXPECT_TRUE(text.contains("lost in a slot")) << text.constData();
    EXPECT_TRUE(text.contains("unknown exception")) << text.constData();
}

TEST(PowerAwareApplication, KeepsTheDisplaysAwakeAndLetsGo) {
    Companion bus("dbus-daemon", {"--session", "--nofork", "--print-address"});
    if (!bus.waitForStarted())
        GTEST_SKIP() << "no message bus on this machine";
    // Must be set before the screen saver starts, which inherits it, and before this process first
    // asks for the session bus, since Qt keeps that connection.
    qputenv("DBUS_SESSION_BUS_ADDRESS", bus.nextLine().toUtf8());
    Companion screenSaver(QCoreApplication::applicationFilePath(), {"--screen-saver"});
    ASSERT_EQ(screenSaver.nextLine(), "ready");

    PowerAwareApplication* application = PowerAwareApplication::instance();
    // Must print nothing, as the next line read has to be an Inhibit. The doubled calls below are
    // checked in the same way: a repeated request would show up in place of the expected line.
    application->enableSleep(); // nothing to release
    application->disableSleep();
    application->disableSleep();
    EXPECT_EQ(screenSaver.nextLine(), "Inhibit Tonewright");
    EXPECT_EQ(screenSaver.nextLine(), "12 inhibited: Colors are measured"); // suspending and being idle
    application->enableSleep();
    application->enableSleep();
    EXPECT_EQ(screenSaver.nextLine(), "UnInhibit 77");
    EXPECT_EQ(screenSaver.nextLine(), "Uninhibit 78");

    Utilities* utilities = Utilities::getInstance();
    utilities->deactivateScreenSaver();
    EXPECT_EQ(screenSaver.nextLine(), "SimulateUserActivity");
    utilities->activateScreenSaver();
    utilities->activateScreenSaver();
}

// Some desktops have nobody to ask.
TEST(PowerAwareApplication, IsActivityForTheXServer) {
    if (QGuiApplication::platformName() != "xcb")
        GTEST_SKIP() << "needs an X server";
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> server(xcb_connect(nullptr, nullptr),
                                                                              &xcb_disconnect);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(server.get())).data->root;
    const auto millisecondsOfRest = [&] {
        // The reply is allocated by xcb and belongs to the caller, who releases it with free.
        const std::unique_ptr<xcb_screensaver_query_info_reply_t, decltype(&std::free)> info(
            xcb_screensaver_query_info_reply(server.get(), xcb_screensaver_query_info(server.get(), root), nullptr),
            &std::free);
        return info->ms_since_user_input;
    };
    constexpr unsigned Long = 1000;
    // First lets more than a second pass without input. Only then does a smaller figure show that
    // keepAwake counted as activity.
    ASSERT_TRUE(QTest::qWaitFor([&] { return millisecondsOfRest() > Long; }));
    Utilities::getInstance()->keepAwake(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return millisecondsOfRest() < Long; }));
    Utilities::getInstance()->keepAwake(false);
}

int main(int argc, char** argv) {
    const char* role = argc > 1 ? argv[1] : "";
    // The roles return before the new home is made, so they keep the one inherited from the test
    // that started them.
    if (std::strcmp(role, "--second-start") == 0)
        return secondStart(argc, argv);
    if (std::strcmp(role, "--patient-start") == 0)
        return patientStart(argc, argv);
    if (std::strcmp(role, "--distracted-start") == 0)
        return distractedStart(argc, argv);
    if (std::strcmp(role, "--session") == 0)
        return session(argc, argv);
    if (std::strcmp(role, "--screen-saver") == 0)
        return screenSaver(argc, argv);

    // Declared before the application, so the folder is removed only after the application is
    // gone. The variables are set before it is created, which keeps the tests away from the user's
    // own settings.
    const QTemporaryDir home;
    for (const char* variable :
         {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME", "XDG_RUNTIME_DIR"})
        qputenv(variable, home.path().toUtf8());
    testing::InitGoogleTest(&argc, argv);
    PowerAwareApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
