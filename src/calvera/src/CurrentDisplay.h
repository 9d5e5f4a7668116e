#pragma once

#include "controller/DisplayController.h"

// The one monitor that the calibrator works on, and the ways in which its operations reach it. Each holds the
// lock and answers false (or 0) when it can't.
namespace calvera {

struct CurrentDisplay {
    static CurrentDisplay& instance() {
        static auto& current = *new CurrentDisplay; // its thread must not be met by the destructors of statics
        return current;
    }

    std::recursive_mutex mutex;
    DisplayController::Pointer controller;
};

using Where = std::source_location;

// For what a run leaves alone.
template<class Operation>
auto ask(Operation operation, Where where = Where::current()) {
    CurrentDisplay& current = CurrentDisplay::instance();
    const std::lock_guard lock(current.mutex);
    using Result = decltype(operation(*current.controller));
    if (!current.controller)
        return Result(logError("Current display is not set.", where));
    return operation(*current.controller);
}

// For what would disturb a run.
template<class Operation>
bool command(Operation operation, Where where = Where::current()) {
    return ask([&](DisplayController& controller) -> bool { return controller.idle() && operation(controller); },
               where);
}

// The same for what is also called when no monitor is chosen. The log stays as it is then.
template<class Operation>
auto quietlyAsk(Operation operation, Where where = Where::current()) {
    CurrentDisplay& current = CurrentDisplay::instance();
    const std::lock_guard lock(current.mutex);
    using Result = decltype(operation(*current.controller));
    return current.controller ? ask(operation, where) : Result();
}

template<class Operation>
bool quietlyCommand(Operation operation, Where where = Where::current()) {
    return quietlyAsk([&](DisplayController&) { return command(operation, where); }, where);
}

// For the colour space aimed at.
template<class Operation>
bool withTarget(Operation operation, Where where = Where::current()) {
    return command(
        [&](DisplayController& controller) { return controller.target(where) && operation(*controller.target()); },
        where);
}

template<class Variable, class Value>
bool assign(Variable& variable, const Value& value) {
    variable = value;
    return true;
}

} // namespace calvera
