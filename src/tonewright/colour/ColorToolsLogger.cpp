/*
 * Sets up the process's logger with its four channels at the first use and sends lines to channel
 * 0.
 */
#include "colour/ColorToolsLogger.h"

#include "foundation/LogStream.h"
#include "foundation/Logger.h"

#include <memory>

namespace YKCT {

ColorToolsLogger* ColorToolsLogger::getInstance() {
    if (!_instance) {
        auto logger = std::make_unique<ColorToolsLogger>();
        for (int id = 0; id < 4; ++id) {
            // On failure the unfinished logger is destroyed and nothing is stored, so the next
            // call tries again.
            if (!logger->addStream(id, QStringLiteral("ColorTools")))
                return nullptr;
        }
        _instance = logger.release();
    }
    // The cast gives null when the stored instance is a logger of another class.
    return dynamic_cast<ColorToolsLogger*>(_instance);
}

LogStream* ColorToolsLogger::getStream(int id) {
    return MultiLogger::getStream(id);
}

void logError(const QString& text, std::source_location place) {
    if (LogStream* stream = ColorToolsLogger::getStream(0))
        stream->error(sourceLocation(place), text);
}

bool failed(const char* text, int status, std::source_location place) {
    // Passes the caller's place on; otherwise the log would name this line.
    logError(QString::fromLatin1(text).arg(status), place);
    return false;
}

void logMessage(const QString& text) {
    if (LogStream* stream = ColorToolsLogger::getStream(0))
        stream->message(text);
}

} // namespace YKCT
