#pragma once

#include "foundation/LogStream.h"

class Logger;

// Copies what is logged into a channel to a log file, for as long as it lives. Runs on whatever thread logs.
class LogMessageObserver : public ILogMessageObserver {
public:
    LogMessageObserver(LogStream* stream, Logger* logger);
    ~LogMessageObserver() override;

    void update(const std::string& text) override;
    void statusUpdate(int) override {}

private:
    LogStream* const _stream;
    Logger* const _logger;
};
