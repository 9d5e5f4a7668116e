#pragma once

// Whole files, in and out. Failures are thrown as statuses.

#include <refrax/types.h>

#include <cstddef>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

constexpr RFStatus fileOpenError = 36, fileReadError = 38, fileWriteError = 39;

// Nothing the engine reads is larger: a longer file is taken for a damaged or foreign one.
constexpr std::size_t largestFile = std::size_t(512) << 20;

// A regular file, open for reading: a pipe or a device would let the engine wait for ever.
class OpenFile {
public:
    explicit OpenFile(const std::string& path);
    std::FILE* get() const { return file.get(); }
    std::FILE* release() { return file.release(); }
    std::size_t size() const { return length; }

private:
    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Close> file;
    std::size_t length = 0;
};

std::string readFile(const std::string& path);

// Whether a file that is still open is on its disk. Many disks and servers tell only when they are asked that they have
// no room for it, others when one of its descriptors is closed; and after a power cut a name may lead to an empty file.
bool isStored(int file);

// A file that takes another's place once it is complete: whoever reads the path sees the old content or the new one.
// Without a commit nothing changes. Ask isStored() before: a server may not let a file be opened right after it was
// closed.
class FileReplacement {
public:
    explicit FileReplacement(const std::string& path);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    const std::string& path() const { return beside; } // where to write
    void commit();

private:
    const std::string target, beside;
};

void replaceFile(const std::string& path, std::string_view content);

// A folder of the desktop standard: from its variable, else below the home folder.
std::filesystem::path userFolder(const char* variable, const char* usual);
