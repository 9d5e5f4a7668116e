/*
 * Checks where the log puts its files and how much room they take. The first test removes the
 * environment variables that name a home, so that the log has to ask getpwuid(), which is replaced
 * here and answers with a folder for the test. The second fills the log folder and looks at which
 * files remain and how large they are.
 */
#include <corvanedevice/log.h>

#include <QDateTime>
#include <QDir>
#include <gtest/gtest.h>

#include <pwd.h>
#include <unistd.h>

// The user database, as far as the log asks it.
extern "C" [[gnu::visibility("default")]] passwd* getpwuid(uid_t) {
    // Static, since the returned record points into this string after the function has ended.
    static std::string home;
    static passwd account{};
    home = qEnvironmentVariable("XDG_RUNTIME_DIR").toStdString() + "/account";
    account.pw_dir = home.data();
    return &account;
}

namespace {

// As system services are started.
TEST(Log, LiesInTheAccountsHomeWhereTheEnvironmentNamesNone) {
    const QByteArray home = qgetenv("HOME"), state = qgetenv("XDG_STATE_HOME");
    for (const char* const variable : {"HOME", "XDG_STATE_HOME"})
        qunsetenv(variable);
    YKLogSetOutputFile("homeless_1.log");
    // Put back before the check, as the next test needs XDG_STATE_HOME.
    qputenv("HOME", home);
    qputenv("XDG_STATE_HOME", state);
    EXPECT_TRUE(QFile::exists(getpwuid(0)->pw_dir + QString("/.local/state/Corvane/homeless_1.log")));
}

// What is logged comes from other programs, too.
TEST(Log, TakesNoMoreRoomWhateverIsLogged) {
    const QDir folder(qEnvironmentVariable("XDG_STATE_HOME") + "/Corvane");
    folder.mkpath(".");
    // The first file is both larger and older: 101 MB and 101 minutes against 1 MB and one minute.
    // Opening the log has to remove only this one.
    for (const auto& [name, megabytes] : {std::pair("large_999999999.log", 101), {"small_999999998.log", 1}}) {
        QFile file(folder.filePath(name));
        const QDateTime time = QDateTime::currentDateTime().addSecs(-60 * megabytes);
        ASSERT_TRUE(file.open(QFile::WriteOnly) && file.resize(megabytes << 20) &&
                    file.setFileTime(time, QFile::FileModificationTime));
    }
    const std::string name = "test_" + std::to_string(getpid()) + ".log";
    YKLogSetOutputFile(name.c_str());
    EXPECT_FALSE(folder.exists("large_999999999.log"));
    EXPECT_TRUE(folder.exists("small_999999998.log"));

    // Each line has over 5000 characters but is cut below 1100 bytes. 12000 such lines still
    // exceed 11 MB together, so they cannot fit in one file under the limit checked below.
    const std::string text = "first " + std::string(5000, 'x');
    for (int line = 0; line < 12000; ++line)
        YKLogInfo("%s", text.c_str());
    YKLogInfo("last");
    qint64 size = 0;
    for (const QFileInfo& file : folder.entryInfoList({"test_*"}, QDir::Files)) {
        size += file.size();
        EXPECT_LT(file.size(), 11 << 20);
    }
    EXPECT_GT(size, 11 << 20); // what was logged before is kept

    QFile file(folder.filePath(name.c_str()));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    // The current file has to begin with a whole line, and the cut shows as three dots.
    const QByteArray line = file.readLine();
    EXPECT_LT(line.size(), 1100);
    EXPECT_TRUE(line.contains("INFO  first xxx") && line.endsWith("xxx...\n"));
    EXPECT_TRUE(file.readAll().endsWith("INFO  last\n"));
}

} // namespace
