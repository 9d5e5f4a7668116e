/*
 * Binds the program to an optional logging library at run time and passes log lines on to it. The
 * first use of Bound makes the one Binding, which looks for the library and its two entry points;
 * a failure there is swallowed and the search isn't repeated. A Loggable then asks that binding
 * for a logger of its own, and without one its writes do nothing.
 */
#include "Loggable.h"

#include "LibraryLoader.h"

#include <cstdarg>
#include <optional>

namespace OstwickPellam::Utilities::Logging {

using Exceptions::IgnoringExceptions;
using Tools::LibraryLoader;

struct Loggable::Binding {
    std::optional<LibraryLoader> library;
    Logger* (*newInstance)(const std::string& loggerName) = nullptr;
    void (*releaseInstance)(Logger*) = nullptr;

    Binding() {
        IgnoringExceptions(
            [&] { library.emplace("../Frameworks/logging.framework", LibraryLoader::RelativeFrameworkPath); });
        if (!library)
            IgnoringExceptions([&] { library.emplace("logging.framework", LibraryLoader::RelativePath); });
        if (library)
            IgnoringExceptions([&] {
                newInstance = library->Resolve<Logger*(const std::string&)>("Loggable_ImplNewInstance");
                releaseInstance = library->Resolve<void(Logger*)>("Loggable_ImplReleaseInstance");
            });
    }
};

auto Loggable::Bound() -> const std::shared_ptr<const Binding>& {
    static const auto binding = std::make_shared<const Binding>();
    return binding;
}

Loggable::Loggable(std::string loggerName)
    : _name(std::move(loggerName))
    , _binding(Bound()) {
    // _logger stays null when the entry point is missing or throws; Write and WriteFormatted test
    // for that.
    if (_binding->newInstance)
        IgnoringExceptions([&] { _logger = _binding->newInstance(_name); });
}

Loggable::~Loggable() {
    if (_binding->releaseInstance)
        IgnoringExceptions([&] { _binding->releaseInstance(_logger); });
}

bool Loggable::IsLibraryBound() {
    return Bound()->newInstance != nullptr;
}

void Loggable::Write(int level, const std::string& text) const {
    if (_logger)
        IgnoringExceptions([&] { _logger->Write(level, text); });
}

void Loggable::WriteFormatted(int level, const char* format, ...) const {
    if (!_logger)
        return;
    // Longer text is cut to 1023 characters and a terminating zero; Write has no such limit.
    char line[1024];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    Write(level, line);
}

} // namespace OstwickPellam::Utilities::Logging
