#pragma once

#include "foundation/Logger.h"
#include "vocabulary/Exception.h"

#include <refrax/types.h>

#include <source_location>
#include <type_traits>

// Operations of many calls to the colour engine, of which the first that fails ends all.

class EngineFailure : public Exception {
public:
    explicit EngineFailure(const QString& text, const std::source_location& where = std::source_location::current())
        : Exception(Failure, text)
        , where(where) {}

    const std::source_location where;
};

template<class Result>
Result checkedResult(Result result, RFStatus status, const char* function, const std::source_location& where) {
    bool failed = status != YK_OK;
    if constexpr (std::is_pointer_v<Result>)
        failed |= !result;
    if (failed)
        throw EngineFailure(QStringLiteral("Error calling %1()").arg(function), where);
    return result;
}

template<class Function, class... Arguments>
auto checkedCall(const char* name, const std::source_location& where, Function function, Arguments... arguments) {
    RFStatus status = YK_OK;
    if constexpr (std::is_void_v<decltype(function(arguments..., &status))>) {
        function(arguments..., &status);
        checkedResult(true, status, name, where);
    } else {
        const auto result = function(arguments..., &status); // before the status is looked at
        return checkedResult(result, status, name, where);
    }
}

// The engine function's result. Throws an EngineFailure that names the function for a status, and for null where an
// object was expected. The status itself is not an argument.
#define ENGINE_CALL(function, ...)                                                                                     \
    checkedCall(#function, std::source_location::current(), function __VA_OPT__(, ) __VA_ARGS__)

// Runs an operation and answers whether it came to its end; what ended it before stands in the log.
template<class Operation>
bool completed(const QString& unknownFailure, Operation operation, Logger& log = Logger::general(),
               const std::source_location& where = std::source_location::current()) {
    try {
        operation();
        return true;
    } catch (const EngineFailure& failure) {
        log.message(QStringLiteral("%1 -> %2").arg(sourceLocation(failure.where), failure.text()));
    } catch (const Exception& failure) {
        log.message(failure.text());
    } catch (...) {
        log.error(sourceLocation(where), unknownFailure);
    }
    return false;
}
