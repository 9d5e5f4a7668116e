#pragma once

#include <cstddef>
#include <functional>

// Does the work for every number below the count, on all processors. The first exception ends it and reaches the
// caller.
void inParallel(std::size_t count, const std::function<void(std::size_t)>& work);
