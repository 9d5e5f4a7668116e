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

namespace {

constexpr std::array levelNames{"TRACE", "DEBUG", "INFO", "WARNING", "ERROR"};

QDir logFolder() {
    QString state = qEnvironmentVariable("XDG_STATE_HOME");
    if (!QDir::isAbsolutePath(state))
        state = QDir::homePath() + "/.local/state";
    return QDir(state + "/Corvane");
}

// Every process has a file of its own, whose name ends in its number. The service may be silent for months.
void removeOldFiles(const QDir& folder) {
    constexpr int daysKept = 30;
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-daysKept);
    for (const QFileInfo& file : folder.entryInfoList({"*_*.log"}, QDir::Files))
        if (file.lastModified() < oldest && !QFile::exists("/proc/" + file.baseName().section('_', -1)))
            QFile::remove(file.filePath());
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
        const QString plainName = QString::fromUtf8(name).section('/', -1);
        std::FILE* file = std::fopen(QFile::encodeName(folder.filePath(plainName)).constData(), "we");
        if (!file)
            return;
        if (std::FILE* earlier = std::exchange(_file, file); earlier != stderr)
            std::fclose(earlier);
    }

    void write(int level, const char* format, va_list arguments) {
        if (level < this->level() || !format)
            return;
        const QByteArray stamp = QDateTime::currentDateTime().toString("dd.MM.yyyy hh:mm:ss.zzz").toUtf8();
        const char* name = levelNames[std::size_t(level) < levelNames.size() ? level : YKLogLevelError];
        QByteArray text = QString::vasprintf(format, arguments).toUtf8();
        if (!text.endsWith('\n'))
            text += '\n';
        const std::lock_guard lock(_mutex);
        std::fprintf(_file, "[%s]  %s  %s", stamp.constData(), name, text.constData());
        std::fflush(_file);
    }

private:
    std::mutex _mutex;
    std::FILE* _file = stderr;
};

} // namespace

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

void YKLogSetOutputFile(const char* fileName) {
    if (fileName && *fileName)
        Log::instance().setFile(fileName);
}

void YKLogBuildInformationForPlatform() {
    YKLogInfo("CorvaneDevice %s, %s, %s", FRAMEWORK_VERSION, qUtf8Printable(QSysInfo::buildAbi()),
              qUtf8Printable(QSysInfo::prettyProductName()));
}
