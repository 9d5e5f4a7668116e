#pragma once

#include <QFile>
#include <QObject>
#include <QRecursiveMutex>
#include <QTextStream>

#include <memory>
#include <source_location>

// Writes one plain-text log file in the user's folder of logs. The file holds the lines of the current run only.
// Any thread may write.
class Logger : public QObject {
    Q_OBJECT

public:
    static constexpr const char* LOGGING_FORMAT_STRING = "dd.MM.yyyy hh:mm:ss.zzz";

    explicit Logger(const QString& fileName);
    ~Logger() override;

    // The writer of that file, made on first use; it lives until the process ends.
    static Logger* getInstance(const QString& fileName);

    // The application's log files. Their names begin with the product's.
    static Logger& general();     // Logger.txt
    static Logger& display();     // DisplayLogger.txt
    static Logger& link();        // LinkLogger.txt
    static Logger& scanner();     // ScannerLogger.txt
    static Logger& measurement(); // MeasurementLogger.txt

    void message(const QString& text);
    // The location is a source file's path, a colon and the line number: see sourceLocation().
    void error(const QString& location, const QString& text);
    // Logs an error at the caller's place and answers false: return Logger::general().fail(text);
    bool fail(const QString& text, const std::source_location& where = std::source_location::current());
    void debug(const QString& location, const QString& text);

    QString timeStamp() const;

private:
    void writeLine(const char* level, const QString& text);

    static bool _enableTimeStamp;

    QRecursiveMutex _mutex;
    std::unique_ptr<QFile> _file;
    QTextStream _stream; // without a device when the file can't be written
};

// Where the caller stands, as log lines show it: logger.error(sourceLocation(), text).
QString sourceLocation(const std::source_location& where = std::source_location::current());

// "file:line : text" from a location with or without folders
QString locatedText(const QString& location, const QString& text);
