/*
 * Formats each message into one bounded line and writes it to stderr or, once a name is set, to a
 * file in the user's state folder. All entry points end in the single Log object, whose mutex
 * guards the file and its path. Setting a file first clears out old ones, and a file that grows
 * too long is put aside while writing goes on in a new one.
 */
#include <corvanedevice/log.h>

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QSysInfo>

#include <array>
#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <utility>

#include <pwd.h>
#include <unistd.h>

namespace {

constexpr std::array levelNames{"TRACE", "DEBUG", "INFO", "WARNING", "ERROR"};

// A service may be started without HOME.
QString homeFolder() {
    const passwd* const account = qEnvironmentVariableIsEmpty("HOME") ? getpwuid(geteuid()) : nullptr;
    return account ? QFile::decodeName(account->pw_dir) : QDir::homePath();
}

QDir logFolder() {
    QString state = qEnvironmentVariable("XDG_STATE_HOME");
    // An unset, empty or relative value is passed over in favor of the default below the home
    // folder.
    if (!QDir::isAbsolutePath(state))
        state = homeFolder() + "/.local/state";
    return QDir(state + "/Corvane");
}

// Names of commands and peers are logged, and those come from any program of the machine: the service has no login. So
// nobody may fill the disk with them.
constexpr int longestText = 1000;
constexpr qint64 longestFile = 10 << 20, mostBytesKept = 100 << 20;

// Every process has a file of its own, whose name ends in its number. The service may be silent for months.
void removeOldFiles(const QDir& folder) {
    constexpr int daysKept = 30;
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-daysKept);
    qint64 bytes = 0;
    for (const QFileInfo& file : folder.entryInfoList({"*_*.log"}, QDir::Files, QDir::Time)) { // the newest first
        // Files are counted even if they stay. With eleven files of 10 MiB, the first ten make
        // exactly 100 MiB and are kept; the eleventh exceeds the limit and goes, unless its
        // process lives.
        bytes += file.size();
        if ((file.lastModified() < oldest || bytes > mostBytesKept) &&
            !QFile::exists("/proc/" + file.baseName().section('_', -1)))
            QFile::remove(file.filePath());
    }
}

class Log {
public:
    static Log& instance() {
        static Log& log = *new Log; // lines come until the very end of the process
        return log;
    }

    int level() const { return YKLogLevelInfo; }

    void setFile(const char* name) {
        const std::lock_guard lock(_mutex);
        const QDir folder = logFolder();
        folder.mkpath(".");
        removeOldFiles(folder);
        // Only the part after the last slash counts, so the file lies directly in the log folder.
        _path = folder.filePath(QString::fromUtf8(name).section('/', -1));
        openFile();
    }

    void write(int level, const char* format, va_list arguments) {
        if (level < this->level() || !format)
            return;
        const QByteArray stamp = QDateTime::currentDateTime().toString("dd.MM.yyyy hh:mm:ss.zzz").toUtf8();
        // A level beyond the table is written as ERROR.
        const char* name = levelNames[std::size_t(level) < levelNames.size() ? level : YKLogLevelError];
        std::array<char, longestText + 1> buffer;
        // vsnprintf() returns the length that the whole text would have had: 1000 bytes just fit
        // beside the closing zero, 1001 are cut.
        const bool isCut = std::vsnprintf(buffer.data(), buffer.size(), format, arguments) > longestText;
        QByteArray text = QString::fromUtf8(buffer.data()).toUtf8(); // or half a letter may be left
        if (isCut)
            text += "...";
        if (!text.endsWith('\n'))
            text += '\n';
        const std::lock_guard lock(_mutex);
        std::fprintf(_file, "[%s]  %s  %s", stamp.constData(), name, text.constData());
        // Flushed line by line, so that the last lines are not lost in the buffer if the process
        // crashes.
        std::fflush(_file);
        if (_file != stderr && std::ftell(_file) > longestFile)
            beginAnew();
    }

private:
    // Called with the mutex held, like beginAnew(); locking again would hang. If the new file
    // can't be opened, lines go on to where they went before.
    void openFile() {
        std::FILE* file = std::fopen(QFile::encodeName(_path).constData(), "we");
        if (!file)
            return;
        if (std::FILE* earlier = std::exchange(_file, file); earlier != stderr)
            std::fclose(earlier);
    }

    void beginAnew() {
        // The open file keeps its contents under the new name and is closed by openFile(). An
        // older ".earlier.log" is replaced, so a process has two files at most.
        std::rename(QFile::encodeName(_path).constData(), QFile::encodeName(_path + ".earlier.log").constData());
        openFile();
    }

    std::mutex _mutex;
    QString _path;
    std::FILE* _file = stderr;
};

} // namespace

// Variable arguments can't be passed on as they are, so each function expands this. It needs a
// last named parameter called format, and can stand only once in a scope.
#define WRITE(level)                                                                                                   \
    va_list arguments;                                                                                                 \
    va_start(arguments, format);                                                                                       \
    Log::instance().write(level, format, arguments);                                                                   \
    va_end(arguments)

void YKLogRuntime(const char* format, ...) {
    WRITE(YKLogLevelRuntime);
}

void YKLogDebug(const char* format, ...) {
    WRITE(YKLogLevelDebug);
}

void YKLogInfo(const char* format, ...) {
    WRITE(YKLogLevelInfo);
}

void YKLogWarning(const char* format, ...) {
    WRITE(YKLogLevelWarning);
}

void YKLogError(const char* format, ...) {
    WRITE(YKLogLevelError);
}

void YKLog(const char* format, ...) {
    WRITE(YKLogLevelInfo);
}

void YKLogWithLevel(int level, const char* format, ...) {
    WRITE(level);
}

int YKLogGetLevel() {
    return Log::instance().level();
}

// Null or an empty name leaves the output where it is.
void YKLogSetOutputFile(const char* fileName) {
    if (fileName && *fileName)
        Log::instance().setFile(fileName);
}

void YKLogBuildInformationForPlatform() {
    // The texts behind qUtf8Printable() live only until the end of this statement, which is long
    // enough for the call.
    YKLogInfo("CorvaneDevice %s, %s, %s", FRAMEWORK_VERSION, qUtf8Printable(QSysInfo::buildAbi()),
              qUtf8Printable(QSysInfo::prettyProductName()));
}
