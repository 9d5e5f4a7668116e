/*
 * Checks both ways of logging: loggers that write to files and streams that pass messages to
 * observers. The file tests read the log back and compare its lines with a pattern for the time
 * stamp, the level and the text. The stream tests attach a recorder, which keeps what it is told,
 * so that content and order can be compared afterwards. Messages from an observer thread take a
 * detour through the event loop of the channel's own thread.
 */
#include "NextRun.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/LogStream.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/MultiLogger.h"

#include <QCoreApplication>
#include <QFile>
#include <QRegularExpression>

#include <thread>

namespace {

// A log ends with a line feed, so the list has an empty last entry: one logged line gives two
// entries.
QStringList linesOf(const QString& fileName) {
    QFile file(FileUtility::getInstance()->getLoggerPath() + fileName);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << qPrintable(file.fileName());
    return QString::fromUtf8(file.readAll()).split('\n');
}

// Matches a stamp such as [01.02.2030 04:05:06.789] and the two spaces behind it.
const QString Stamp = QStringLiteral(R"(\[\d\d\.\d\d\.\d{4} \d\d:\d\d:\d\d\.\d{3}\]  )");

// The pattern has to cover the whole rest of the line. It is a regular expression, so literal dots
// in it must be escaped.
bool matches(const QString& line, const QString& pattern) {
    return QRegularExpression('^' + Stamp + pattern + '$').match(line).hasMatch();
}

struct Recorder : ILogMessageObserver {
    void update(const std::string& text) override { texts.push_back(text); }
    void statusUpdate(int code) override { codes.push_back(code); }

    std::vector<std::string> texts;
    std::vector<int> codes;
};

} // namespace

TEST(Logger, WritesItsLineFormat) {
    Logger* log = Logger::getInstance("FormatLogger.txt");
    EXPECT_EQ(log, Logger::getInstance("FormatLogger.txt"));
    log->message("Überprüft");
    log->error("/some/folder/Page.cpp:12", "It failed.");
    // Debug messages are left out here, hence the three entries below: two lines and the empty
    // end.
    log->debug("Page.cpp:13", "not written");

    const QStringList lines = linesOf("FormatLogger.txt");
    ASSERT_EQ(lines.size(), 3); // the last one ends with a line feed
    EXPECT_TRUE(matches(lines[0], "INFO  Überprüft")) << qPrintable(lines[0]);
    EXPECT_TRUE(matches(lines[1], R"(ERROR  Page\.cpp:12 : It failed\.)")) << qPrintable(lines[1]);

    log->error(sourceLocation(), "Here");
    // Index 2 was the empty end before and is now the third line. Only the file's name is kept of
    // the source location.
    EXPECT_TRUE(matches(linesOf("FormatLogger.txt")[2], R"(ERROR  LogTest\.cpp:\d+ : Here)"));
}

TEST(Logger, HasNoTornLinesFromSeveralThreads) {
    constexpr int Threads = 8;
    constexpr int LinesEach = 500;
    const QString text(200, 'x');
    std::vector<std::thread> threads;
    for (int thread = 0; thread < Threads; ++thread) {
        threads.emplace_back([&] {
            for (int line = 0; line < LinesEach; ++line)
                Logger::getInstance("ThreadLogger.txt")->message(text);
        });
    }
    for (std::thread& thread : threads)
        thread.join();

    const QStringList lines = linesOf("ThreadLogger.txt");
    // 8 * 500 lines and the empty end make 4001 entries.
    ASSERT_EQ(lines.size(), Threads * LinesEach + 1);
    for (int i = 0; i < Threads * LinesEach; ++i)
        ASSERT_TRUE(matches(lines[i], "INFO  " + text)) << qPrintable(lines[i]);
}

TEST(LoggerDeathTest, HoldsTheLinesOfTheCurrentRunOnly) {
    run([] { Logger::getInstance("RunLogger.txt")->message("first run"); });
    run([] {
        Logger::getInstance("RunLogger.txt")->message("second run");
        // One line and the empty end: the line of the first run is gone.
        EXPECT_EQ(linesOf("RunLogger.txt").size(), 2);
    });
}

TEST(LoggerDeathTest, WarnsOnceWhenThereIsNoFolderForIt) {
    run([] {
        Customization::instance(); // which may have something to log itself
        // Nothing can be created below /dev/null, as it isn't a folder.
        qputenv("XDG_STATE_HOME", "/dev/null");
        QStringList boxes;
        const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
            boxes += box.windowTitle() + '|' + box.text();
            return QMessageBox::Ok;
        });
        Logger::getInstance("NowhereLogger.txt")->message("lost");
        Logger::getInstance("NowhereLogger.txt")->message("lost");
        Logger::getInstance("ElsewhereLogger.txt")->message("lost");
        // Three messages to two different loggers bring up a single box, so the warning is given
        // once for the program and not once for each file.
        EXPECT_EQ(boxes, QStringList("Norvik|Tonewright Failed to create logger at /dev/null/Norvik/Tonewright/"));
    });
}

TEST(MultiLogger, KeepsChannelsByNumber) {
    MultiLogger* logger = MultiLogger::getInstance();
    for (const int number : {13, 10, 11})
        EXPECT_TRUE(logger->addStream(number, QString::number(number)));
    LogStream* first = MultiLogger::getStream(10);
    // A number in use is refused, and its first stream stays.
    EXPECT_FALSE(logger->addStream(10, "another"));
    EXPECT_EQ(MultiLogger::getStream(10), first);
    EXPECT_EQ(MultiLogger::getStream(12), nullptr);

    // The null entry must be gone after the query, or the loop below would dereference it.
    QVector<LogStream*> streams{nullptr};
    EXPECT_TRUE(logger->queryStream(streams));
    QStringList names;
    for (const LogStream* stream : std::as_const(streams))
        names += stream->name();
    // The streams come in the order of their numbers, not in the order 13, 10, 11 in which they
    // were added.
    EXPECT_EQ(names, (QStringList{"10", "11", "13"}));

    EXPECT_TRUE(logger->deleteAllStreams());
    EXPECT_FALSE(logger->queryStream(streams));
}

TEST(LogStream, DeliversToItsObservers) {
    LogStream stream("test");
    Recorder recorder;
    // Without observers a message is dropped, not kept for later: the recorder's first text is the
    // next one.
    stream.message("nobody listens");
    EXPECT_TRUE(stream.attach(&recorder));
    stream.message("text");
    stream.error("folder/File.cpp:7", "wrong");
    stream.error("File", "no folder");
    stream.displayMessage(5);
    // The cast selects the overload for message observers. The refusal is itself logged through
    // the stream, which gives the recorder its fourth text.
    EXPECT_FALSE(stream.attach(static_cast<ILogMessageObserver*>(nullptr)));
    ASSERT_EQ(recorder.texts.size(), 4u);
    EXPECT_EQ(recorder.texts[0], "text");
    EXPECT_EQ(recorder.texts[1], "ERROR File.cpp:7 : wrong");
    EXPECT_EQ(recorder.texts[2], "ERROR File : no folder");
    EXPECT_NE(recorder.texts[3].find("Tried to attach NULL message observer."), std::string::npos);
    // A status code goes to the observers separately and adds nothing to the texts.
    EXPECT_EQ(recorder.codes, std::vector<int>{5});

    stream.detach(&recorder);
    stream.message("unheard");
    EXPECT_EQ(recorder.texts.size(), 4u);
}

// What the observer thread logs arrives in the channel's own thread.
TEST(LogStream, RelaysWhatItsObserverThreadLogs) {
    struct Worker : ObserverThread {
        LogStream* stream = nullptr;
        void run() override {
            stream->message("from the thread");
            stream->displayMessage(3);
        }
    };
    LogStream stream("test");
    Recorder recorder;
    stream.attach(&recorder);
    Worker worker;
    worker.stream = &stream;
    ASSERT_TRUE(stream.attach(&worker));
    worker.start();
    worker.wait();
    // The thread has finished, yet nothing has arrived: its messages wait until this thread
    // handles its events.
    EXPECT_TRUE(recorder.texts.empty());
    QCoreApplication::processEvents();
    EXPECT_EQ(recorder.texts, std::vector<std::string>{"from the thread"});
    EXPECT_EQ(recorder.codes, std::vector<int>{3});

    EXPECT_TRUE(stream.detach(&worker));
    // A second detach finds nothing to remove and says so.
    EXPECT_FALSE(stream.detach(&worker));
}
