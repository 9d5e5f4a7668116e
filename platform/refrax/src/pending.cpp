// What the engine does not do yet: every function that is declared but not built answers a neutral result and
// status 46. The definitions are weak, so that a real one takes its place by being linked; its line here is then
// deleted.

#include "core/Handle.h"

#include <refrax/refrax.h>

#define PENDING __attribute__((weak))

#pragma GCC diagnostic ignored "-Wunused-parameter"

// One function, one line.
// clang-format off

namespace {

template<class R = void>
R pending(RFStatus* status = nullptr) {
    answer(status, YK_NOT_SUPPORTED);
    return R();
}

} // namespace

extern "C" {

// --- text

// --- colour

// --- science

// --- profile

// --- system

// --- display

// --- matching

// --- printer

// --- cxf3

// --- chart

// --- preview

}
