#pragma once

#include "foundation/MultiLogger.h"

#include <source_location>

class LogStream;

namespace YKCT {

// The process's log channels: 0 general (all colour values report here), 1 display, 2 device links, 3 scanner.
class ColorToolsLogger : public MultiLogger {
public:
    static ColorToolsLogger* getInstance(); // null when another logger or channel came first
    static LogStream* getStream(int id);    // null when there is none
};

// Lines for channel 0; dropped when it doesn't exist.
void logError(const QString& text, std::source_location place = std::source_location::current());
void logMessage(const QString& text);
// Logs the text with the engine's status in the place of %1, and answers false.
bool failed(const char* text, int status, std::source_location place = std::source_location::current());

} // namespace YKCT
