/*
 * Collects the messages of the colour classes from construction to destruction, so that tests can
 * compare them as plain text.
 */
#pragma once

#include "colour/ColorToolsLogger.h"
#include "foundation/LogStream.h"

#include <QStringList>

// What colour values report while this lives, each line without the place that it came from.
class ColorLog : public ILogMessageObserver {
public:
    ColorLog() {
        YKCT::ColorToolsLogger::getInstance();
        YKCT::ColorToolsLogger::getStream(0)->attach(this);
    }
    ~ColorLog() override { YKCT::ColorToolsLogger::getStream(0)->detach(this); }

    void update(const std::string& text) override {
        const QString line = QString::fromStdString(text);
        // "ERROR place : text" becomes "text"; lines without that start stay whole.
        lines += line.startsWith("ERROR ") ? line.mid(line.indexOf(" : ") + 3) : line;
    }
    void statusUpdate(int) override {}

    // Empties the list too, so the next check sees new lines alone.
    QStringList takeLines() { return std::exchange(lines, {}); }

    QStringList lines;
};

// Lets GoogleTest print strings readably in failures.
inline void PrintTo(const QString& text, std::ostream* out) {
    *out << '"' << text.toStdString() << '"';
}
