#pragma once

#include "foundation/Logger.h"
#include "vocabulary/Exception.h"

// Runs a command of the user's. Nothing that it throws may leave a slot: it is logged, and the answer is false.
template<class Command>
bool guarded(Command command, const std::source_location& where = std::source_location::current()) {
    try {
        return command();
    } catch (const Exception& exception) {
        Logger::general().fail(exception.text(), where);
        return Logger::general().fail(QStringLiteral("CMD caught exception; command canceled."), where);
    } catch (...) {
        return Logger::general().fail(QStringLiteral("CMD caught unexpected exception; command canceled."), where);
    }
}
