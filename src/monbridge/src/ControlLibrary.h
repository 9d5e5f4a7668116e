#pragma once

#include <vendormonitor/control.h>

#include <dlfcn.h>
#include <type_traits>

// Null without the library, or without that function in it.
inline void* controlFunction(const char* name) {
    static void* const library = dlopen(EM_LibraryName, RTLD_NOW | RTLD_LOCAL);
    return library ? dlsym(library, name) : nullptr;
}

template<class Argument>
bool isNoMonitor(Argument) {
    return false;
}
inline bool isNoMonitor(EM_Device device) {
    return !device;
}

// A function that is missing fails; so does one that is asked about no monitor.
template<class Function, class... Arguments>
auto callControl(const char* name, Arguments... arguments) {
    using Result = std::invoke_result_t<Function, Arguments...>;
    if (void* const function = controlFunction(name); function && !(isNoMonitor(arguments) || ...))
        return reinterpret_cast<Function*>(function)(arguments...);
    if constexpr (std::is_same_v<Result, int>)
        return -1;
    else
        return Result();
}

#define CONTROL(function, ...) callControl<decltype(function)>(#function __VA_OPT__(, ) __VA_ARGS__)
#define CONTROL_DONE(...) (CONTROL(__VA_ARGS__) == 0)
