/*
 * Free functions through which the library's code reaches the one Logger, and the hexadecimal
 * format that its lines share.
 */
#include "log/Log.h"

#include "log/Logger.h"

namespace calvera {

QString hexDigits(unsigned value, QChar fill) {
    // Pads but doesn't cut: 10 gives " a" with the default fill, and 0x1234 keeps its four digits.
    return QString::number(value, 16).rightJustified(2, fill);
}

QString hex2arg(unsigned value) {
    return "0x" + hexDigits(value, '0');
}

void logMessage(const QString& line) {
    Logger::getInstance()->message(line);
}

void logTopic(eLog topic, const QString& line) {
    Logger::getInstance()->message(topic, line);
}

void logBytes(eLog topic, const QString& header, const Bytes& bytes) {
    Logger::getInstance()->message(topic, header, bytes);
}

void logPhase(int phase) {
    Logger::getInstance()->statusMessage(phase);
}

bool logError(const QString& line, std::source_location where) {
    Logger::getInstance()->error(text("%1:%2", where.file_name(), where.line()), line);
    return false;
}

void logLinkMessage(const QString& line) {
    logMessage(line);
    logTopic(LOG_CONNECTION, line);
}

bool logLinkError(const QString& line, std::source_location where) {
    // The caller's position is passed on, since the default argument would name this line instead.
    logError(line, where);
    logTopic(LOG_CONNECTION, line);
    return false;
}

} // namespace calvera
