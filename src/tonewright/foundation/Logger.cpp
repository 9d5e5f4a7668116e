/*
 * Writes log lines to text files, with one shared writer for each file name asked of
 * getInstance(). message(), error() and fail() all go through writeLine(), which drops the line
 * when the file couldn't be opened; getInstance() tells the user of such a failure. One mutex
 * guards the map of writers, and each writer's own mutex keeps lines from different threads apart.
 */
#include "foundation/Logger.h"

#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"

#include <QApplication>
#include <QDateTime>
#include <QThread>

#include <atomic>
#include <map>

bool Logger::_enableTimeStamp = true;

namespace {

// Once, for all log files. Message boxes belong to the GUI thread, whoever was the first to log.
void warnAboutFolder(const QString& folder) {
    static std::atomic_flag isKnown;
    // The order matters: without an application object the flag stays unset, so a later failure
    // can still be shown.
    if (!qApp || isKnown.test_and_set())
        return;
    const Customization* edition = Customization::instance();
    const QString text = Logger::tr("%1 Failed to create logger at %2").arg(edition->productName(), folder);
    const auto warn = [title = edition->firmName(), text] { MessageBox::warning(nullptr, title, text); };
    if (QThread::currentThread() == qApp->thread())
        warn();
    else
        QMetaObject::invokeMethod(qApp, warn, Qt::QueuedConnection);
}

Logger& productLogger(const char* suffix) {
    return *Logger::getInstance(Customization::instance()->productName() + suffix);
}

} // namespace

Logger::Logger(const QString& fileName) {
    const FileUtility* files = FileUtility::getInstance();
    const QString folder = files->getLoggerPath();
    if (!files->createDirIfDoesNotExist(folder))
        return;
    _file = std::make_unique<QFile>(folder + fileName);
    // If this fails, the stream stays without a device, which is the mark that getInstance() and
    // writeLine() test.
    if (_file->open(QIODevice::WriteOnly | QIODevice::Text))
        _stream.setDevice(_file.get());
}

Logger::~Logger() {
    _stream.setDevice(nullptr);
}

// The writers are never destroyed: whatever ends last may still log.
Logger* Logger::getInstance(const QString& fileName) {
    static QMutex mutex;
    static auto& loggers = *new std::map<QString, Logger*>;

    Customization::instance(); // may log while it is made, so not under the lock
    QMutexLocker lock(&mutex);
    // A new name gets a null entry here that is filled under the same lock, so two threads can't
    // make two writers that both empty the same file.
    Logger*& logger = loggers[fileName];
    if (logger)
        return logger;
    logger = new Logger(fileName);
    Logger* const created = logger;
    // The warning may run a message box with its own event loop, and whatever asks for a writer
    // meanwhile needs this mutex, so it must be free by then.
    lock.unlock();
    if (!created->_stream.device())
        warnAboutFolder(FileUtility::getInstance()->getLoggerPath());
    return created;
}

Logger& Logger::general() {
    return productLogger("Logger.txt");
}
Logger& Logger::display() {
    return productLogger("DisplayLogger.txt");
}
Logger& Logger::link() {
    return productLogger("LinkLogger.txt");
}
Logger& Logger::scanner() {
    return productLogger("ScannerLogger.txt");
}
Logger& Logger::measurement() {
    return productLogger("MeasurementLogger.txt");
}

void Logger::message(const QString& text) {
    writeLine("INFO  ", text);
}

void Logger::error(const QString& location, const QString& text) {
    writeLine("ERROR  ", locatedText(location, text));
}

bool Logger::fail(const QString& text, const std::source_location& where) {
    error(sourceLocation(where), text);
    return false;
}

void Logger::debug(const QString&, const QString&) {}

QString Logger::timeStamp() const {
    return QStringLiteral("[%1]  ").arg(QDateTime::currentDateTime().toString(LOGGING_FORMAT_STRING));
}

void Logger::writeLine(const char* level, const QString& text) {
    const QMutexLocker lock(&_mutex);
    if (!_stream.device())
        return;
    _stream.resetStatus(); // a disk that was full may have room again
    if (_enableTimeStamp)
        _stream << timeStamp();
    _stream << level << text << '\n';
    // Flushed after each line, so that the lines before a crash aren't lost in the stream's
    // buffer.
    _stream.flush();
}

QString sourceLocation(const std::source_location& where) {
    return QStringLiteral("%1:%2").arg(where.file_name()).arg(where.line());
}

// Without a slash lastIndexOf() gives -1, and mid(0) keeps the whole location. "src/a/B.cpp:12"
// with "x" becomes "B.cpp:12 : x".
QString locatedText(const QString& location, const QString& text) {
    return location.mid(location.lastIndexOf('/') + 1) + QStringLiteral(" : ") + text;
}

#include "moc_Logger.cpp"
