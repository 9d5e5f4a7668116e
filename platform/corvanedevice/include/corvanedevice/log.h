#pragma once

enum YKLogLevel : int {
    YKLogLevelRuntime,
    YKLogLevelDebug,
    YKLogLevelInfo, // the default
    YKLogLevelWarning,
    YKLogLevelError,
};

#pragma GCC visibility push(default)
extern "C" {

// printf formats. A missing newline is added.
void YKLogRuntime(const char* format, ...) __attribute__((format(printf, 1, 2)));
void YKLogDebug(const char* format, ...) __attribute__((format(printf, 1, 2)));
void YKLogInfo(const char* format, ...) __attribute__((format(printf, 1, 2)));
void YKLogWarning(const char* format, ...) __attribute__((format(printf, 1, 2)));
void YKLogError(const char* format, ...) __attribute__((format(printf, 1, 2)));
void YKLog(const char* format, ...) __attribute__((format(printf, 1, 2)));
void YKLogWithLevel(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));
int YKLogGetLevel();
void YKLogSetOutputFile(const char* fileName); // in the user's log folder; until then the error output
void YKLogBuildInformationForPlatform();
}
#pragma GCC visibility pop
