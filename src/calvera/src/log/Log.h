#pragma once

#include <calvera/exceptions.h>

#include <source_location>
#include <type_traits>
#include <vector>

// How the library's code writes to its log.
namespace calvera {

using Bytes = std::vector<unsigned char>;

// Each topic has a file of its own.
enum eLog : int { LOG_COMPRESSION, LOG_CONNECTION, LOG_REFRAX, LOG_PRELUT, LOG_POSTLUT, LOG_UNIFORMITY, LOG_DEFAULT };

template<class Value>
QString asText(const Value& value) {
    if constexpr (std::is_floating_point_v<Value>)
        return QString::number(value);
    else if constexpr (std::is_integral_v<Value> || std::is_enum_v<Value>)
        return QString::number(static_cast<qlonglong>(value));
    else
        return value;
}

// The pattern with %1, %2, ... filled in.
template<class... Values>
QString text(const char* pattern, const Values&... values) {
    return QString(pattern).arg(asText(values)...);
}

QString hexDigits(unsigned value, QChar fill = ' '); // two at least
QString hex2arg(unsigned value);                     // "0x0a"

void logMessage(const QString& line);
void logTopic(eLog topic, const QString& line);
void logBytes(eLog topic, const QString& header, const Bytes& bytes);
void logPhase(int phase);
// False, which is what the caller goes on to answer.
bool logError(const QString& line, std::source_location where = std::source_location::current());

// What happens on the link stands in its own file as well.
void logLinkMessage(const QString& line);
bool logLinkError(const QString& line, std::source_location where = std::source_location::current());

// For a step whose failure is a text: throws CalException.
inline void require(bool succeeded, const QString& otherwise) {
    if (!succeeded)
        throw CalException(otherwise);
}

} // namespace calvera
