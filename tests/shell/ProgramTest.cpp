/*
 * Starts the built program as a process of its own and checks that a second start leaves the first
 * one running, and that missing locks and damaged settings don't keep it from coming up. Each test
 * has a temporary home, to which the environment points the folders for settings, data, logs and
 * locks, so neither the user's files nor another test's program get in the way. comesUp() has to
 * succeed before a second process is started.
 */
#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>
#include <gtest/gtest.h>

#include <csignal>

namespace {

// The built program in a home of its own.
class ProgramTest : public testing::Test {
protected:
    ProgramTest() {
        QDir(home.path()).mkpath("run");
        // The XDG standard wants a runtime folder that its owner alone can use.
        QFile::setPermissions(home.filePath("run"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        for (const auto& [variable, folder] : {std::pair{"HOME", ""},
                                               {"XDG_CONFIG_HOME", "config"},
                                               {"XDG_DATA_HOME", "data"},
                                               {"XDG_STATE_HOME", "state"},
                                               {"XDG_RUNTIME_DIR", "run"},
                                               {"TMPDIR", ""}}) // where an open program may have its lock
            environment.insert(variable, home.filePath(folder));
        first.setProcessEnvironment(environment);
    }
    ~ProgramTest() override {
        // Killing works on a stopped process, too, so a test that fails between SIGSTOP and
        // SIGCONT leaves none behind.
        first.kill();
        first.waitForFinished();
    }

    static QString program() { return QCoreApplication::applicationDirPath() + "/tonewright"; }

    // The last thing that the window does before it appears is to open this log.
    bool comesUp() {
        first.start(program(), QStringList());
        // Waits up to 30 seconds for the log. After that a timeout is the good result: the program
        // is still running 500 ms later.
        return QTest::qWaitFor([this] { return QFile::exists(log("Scanner")); }, 30000) && !first.waitForFinished(500);
    }
    QString log(const QString& kind) const {
        return home.filePath("state/Norvik/Tonewright/Tonewright" + kind + "Logger.txt");
    }
    void write(const QString& fileName, const QByteArray& content) const {
        QDir(home.path()).mkpath(QFileInfo(fileName).path());
        QFile file(home.filePath(fileName));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
    }

    QTemporaryDir home;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    QProcess first;
};

} // namespace

TEST_F(ProgramTest, RunsOnce) {
    ASSERT_TRUE(comesUp());
    QProcess second;
    // The same environment as the first one's, or the second would look for the lock in another
    // place.
    second.setProcessEnvironment(environment);
    second.start(program(), QStringList());
    ASSERT_TRUE(second.waitForFinished());
    EXPECT_EQ(second.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(second.exitCode(), 0);
    EXPECT_EQ(first.state(), QProcess::Running);
}

TEST_F(ProgramTest, WaitsForABusyOneAndSaysSo) {
    ASSERT_TRUE(comesUp());
    // A stopped process keeps its lock but can't answer, like one that is busy.
    kill(pid_t(first.processId()), SIGSTOP);
    QProcess second;
    second.setProcessEnvironment(environment);
    second.start(program(), QStringList());
    // Still waiting after 2 seconds is what is expected here; the second one may end only once the
    // first goes on.
    EXPECT_FALSE(second.waitForFinished(2000));
    kill(pid_t(first.processId()), SIGCONT);
    ASSERT_TRUE(second.waitForFinished());
    EXPECT_EQ(second.exitCode(), 0);
    EXPECT_EQ(first.state(), QProcess::Running);
}

TEST_F(ProgramTest, StartsWhereNoLockCanBeMade) {
    QDir(home.filePath("run")).removeRecursively();
    // A file where the folder was, so that nothing can be made in it and the folder can't be made
    // again either.
    write("run", {});
    EXPECT_TRUE(comesUp());
}

TEST_F(ProgramTest, StartsWithDamagedSettings) {
    const QByteArray garbage =
        "[General\n" + QByteArray(1, '\0') + "geometry=@ByteArray(\xff\xfe" + QByteArray(500, '\x01');
    write("config/Norvik/Tonewright.conf", garbage);
    write("data/Norvik/Tonewright/YKz5G2WorkflowSettings.ini", garbage);
    EXPECT_TRUE(comesUp());
}
