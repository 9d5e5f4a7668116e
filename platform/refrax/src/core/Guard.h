#pragma once

#include "core/Handle.h"

#include <exception>
#include <new>

// What the engine's own functions throw to leave a call with a status.
struct StatusError : std::exception {
    explicit StatusError(RFStatus code)
        : code(code) {}
    const char* what() const noexcept override { return "colour engine status"; }
    RFStatus code;
};

[[noreturn]] inline void fail(RFStatus code) {
    throw StatusError(code);
}

inline void require(bool condition, RFStatus code = YK_BAD_PARAMETER) {
    if (!condition)
        fail(code);
}

// The body of an exported function: no exception leaves the engine, the status is written on every path, and a failure
// gives the neutral result.
template<class R, class Body>
R guarded(RFStatus* status, R neutral, Body&& body) noexcept {
    try {
        R result = body();
        return answer(status, YK_OK, result);
    } catch (const StatusError& error) {
        return answer(status, error.code, neutral);
    } catch (...) {
        return answer(status, YK_FAILURE, neutral);
    }
}

template<class Body>
void guarded(RFStatus* status, Body&& body) noexcept {
    guarded(status, 0, [&] {
        body();
        return 0;
    });
}

// The same for functions whose result is the status.
template<class Body>
RFStatus guardedStatus(Body&& body) noexcept {
    RFStatus status = YK_OK;
    guarded(&status, body);
    return status;
}
