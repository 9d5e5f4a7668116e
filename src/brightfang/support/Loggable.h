#pragma once

#include <memory>
#include <string>

namespace OstwickPellam::Utilities::Logging {

// What the outside logging library hands out.
class Logger {
public:
    virtual ~Logger() = default;
    virtual void Write(int level, const std::string& text) = 0;
};

// Base of whatever logs. The SDK writes no logs itself: it looks once for "logging.framework" near the program, and
// without that library nothing is written.
class Loggable {
public:
    enum Level { Dump = 0, Message = 1 };

    explicit Loggable(std::string loggerName);
    Loggable(const Loggable& other)
        : Loggable(other._name) {}
    Loggable& operator=(const Loggable&) = delete;
    virtual ~Loggable() = 0;

    static bool IsLibraryBound();

    void Write(int level, const std::string& text) const;
    void WriteFormatted(int level, const char* format, ...) const __attribute__((format(printf, 3, 4)));

private:
    struct Binding;
    static const std::shared_ptr<const Binding>& Bound();

    std::string _name;
    std::shared_ptr<const Binding> _binding; // keeps the library's code for as long as the logger
    Logger* _logger = nullptr;
};

} // namespace OstwickPellam::Utilities::Logging
