/*
 * Attaches itself to a log stream for its lifetime and hands the received texts, read as UTF-8, to
 * a logger; either pointer may be null, but a given stream must outlive it.
 */
#include "shell/LogMessageObserver.h"

#include "foundation/Logger.h"

#include <QDebug>

LogMessageObserver::LogMessageObserver(LogStream* stream, Logger* logger)
    : _stream(stream)
    , _logger(logger) {
    if (_stream)
        _stream->attach(this);
}

LogMessageObserver::~LogMessageObserver() {
    if (_stream)
        _stream->detach(this);
}

void LogMessageObserver::update(const std::string& text) {
    const QString line = QString::fromUtf8(text.c_str());
    qDebug().noquote() << "LogMessageObserver::update =" << line;
    if (_logger)
        _logger->message(line);
}
