#pragma once

#include <refrax/text.h>

#include <unistd.h>

#include <filesystem>

// A path for one test, also as the engine takes it.
struct ScratchFile {
    ~ScratchFile() {
        YKUniStringRelease(text);
        std::filesystem::remove(path);
    }
    const std::string path = std::filesystem::temp_directory_path() / ("scanner-test-" + std::to_string(getpid()));
    _YKUniString* const text = YKUniStringCreate(path.c_str());
};
