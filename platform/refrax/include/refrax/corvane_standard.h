#pragma once

// Conversion between the calibration standards of instruments, a library of its own.
using YKCalSpaceType = int;
enum : YKCalSpaceType { YK_CAL_YKDI = 0, YK_CAL_OWDI = 1, YK_CAL_YKGA = 2 };

#pragma GCC visibility push(default)
extern "C" {
// Non-zero on success. 0, with the output untouched, when there is no table for the pair: data keep the standard they
// were measured in.
int YKCalTransform(const double* samples, int count, int from, int to, int reserved, double* output);
}
#pragma GCC visibility pop
