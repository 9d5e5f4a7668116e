#pragma once

#include "core/Handle.h"

#include <string>

class ProfileWriter;
class Progress;

// What the build of a printer profile or a link leaves to its caller: where the finished profile is.
struct _YKDeviceProfile : Handle<_YKDeviceProfile> {
    explicit _YKDeviceProfile(std::string path)
        : path(std::move(path)) {}
    const std::string path;
};

// Names the profile after its file and saves it. Whoever has stopped the build finds no file.
_YKDeviceProfile* finishBuild(ProfileWriter& writer, const std::string& path, const _YKNameValueMap* metadata,
                              Progress& progress);
