/*
 * Names a filled writer's profile after its file, stores it and opens it again from there; the
 * caller owns the result.
 */
#include "profile/DeviceProfile.h"

#include "core/Text.h"
#include "profile/ProfileWriter.h"
#include "system/Files.h"
#include "system/Progress.h"

#include <filesystem>

_YKDeviceProfile* finishBuild(ProfileWriter& writer, const std::string& path, const _YKNameValueMap* metadata,
                              Progress& progress) {
    writer.setDescription(std::filesystem::path(path).stem().string());
    writer.setCopyright("Free to use and copy");
    if (metadata && !metadata->entries().empty())
        writer.setMetadata(*metadata);
    // Complete before the file is replaced, so that a failure here leaves the old one alone.
    const std::string bytes = writer.bytes();
    progress.reached(1);
    replaceFile(path, bytes);
    return new _YKDeviceProfile(path);
}
