#pragma once

#include "core/Handle.h"

#include <string>

// What the build of a printer profile or a link leaves to its caller: where the finished profile is.
struct _YKDeviceProfile : Handle<_YKDeviceProfile> {
    explicit _YKDeviceProfile(std::string path)
        : path(std::move(path)) {}
    const std::string path;
};
