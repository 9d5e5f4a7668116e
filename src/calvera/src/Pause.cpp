/*
 * Puts the calling thread to sleep, for a time that an installed function may change.
 */
#include "Pause.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace calvera {
namespace {

constinit std::atomic<int (*)(int)> scaling = nullptr;

} // namespace

void pause(int milliseconds) {
    // Loaded once, so that a change between the test and the call does no harm.
    const auto scaled = scaling.load();
    std::this_thread::sleep_for(std::chrono::milliseconds(scaled ? scaled(milliseconds) : milliseconds));
}

void setPauseScaling(int (*scaled)(int)) {
    scaling = scaled;
}

} // namespace calvera
