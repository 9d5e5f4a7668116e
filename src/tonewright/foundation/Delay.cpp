/*
 * Multiplies waits by one process-wide factor, which a ScopedScale swaps in and its destructor
 * puts back, so nested ones must end in reverse order.
 */
#include "foundation/Delay.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <thread>

namespace Delay {
namespace {

constinit std::atomic<double> scale = 1.0;

} // namespace

int scaled(int milliseconds) {
    // Halves round away from zero: 5 ms at 0.1 gives 1.
    return std::lround(milliseconds * scale);
}

void sleep(unsigned long milliseconds) {
    std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(milliseconds * scale));
}

ScopedScale::ScopedScale(double newScale)
    : _previous(scale.exchange(newScale)) {}

ScopedScale::~ScopedScale() {
    scale = _previous;
}

} // namespace Delay
