#include "system/Files.h"

#include "core/Guard.h"

#include <atomic>
#include <cerrno>
#include <cstdlib>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// A link stays a link: what it names is replaced.
std::string withoutLinks(const std::string& path) {
    std::error_code error;
    const std::string real = std::filesystem::weakly_canonical(path, error).string();
    return error ? path : real;
}

// A name that no other thread or process writes to, in the folder where the file is renamed.
std::string nameBeside(const std::string& path) {
    static std::atomic<unsigned> counter{0};
    return path + "." + std::to_string(getpid()) + "-" + std::to_string(counter++) + ".part";
}

} // namespace

bool isStored(int file) {
    return (fsync(file) == 0 || errno == EINVAL) && close(dup(file)) == 0; // not every file system can synchronise
}

OpenFile::OpenFile(const std::string& path) {
    struct stat info;
    require(stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode), fileOpenError);
    file.reset(std::fopen(path.c_str(), "rbe")); // programs that are started meanwhile would keep its locks
    require(file && fstat(fileno(file.get()), &info) == 0, fileOpenError);
    length = std::size_t(info.st_size);
    require(length <= largestFile, fileReadError);
}

std::string readFile(const std::string& path) {
    const OpenFile file(path);
    std::string content(file.size(), '\0');
    require(std::fread(content.data(), 1, content.size(), file.get()) == content.size(), fileReadError);
    return content;
}

FileReplacement::FileReplacement(const std::string& path)
    : target(withoutLinks(path))
    , beside(nameBeside(target)) {}

FileReplacement::~FileReplacement() {
    std::remove(beside.c_str()); // gone already after a commit
}

void FileReplacement::commit() {
    struct stat former;
    if (stat(target.c_str(), &former) == 0) {
        require(S_ISREG(former.st_mode), fileWriteError); // a device or a pipe would be gone for good
        chmod(beside.c_str(), former.st_mode & 07777);
    }
    require(std::rename(beside.c_str(), target.c_str()) == 0, fileWriteError);
    const int folder = open(std::filesystem::absolute(target).parent_path().c_str(), O_RDONLY | O_CLOEXEC);
    fsync(folder);
    close(folder);
}

void replaceFile(const std::string& path, std::string_view content) {
    FileReplacement replacement(path);
    std::FILE* file = std::fopen(replacement.path().c_str(), "wb");
    require(file, fileWriteError);
    const bool written = std::fwrite(content.data(), 1, content.size(), file) == content.size() &&
                         std::fflush(file) == 0 && isStored(fileno(file));
    require(std::fclose(file) == 0 && written, fileWriteError);
    replacement.commit();
}

std::filesystem::path userFolder(const char* variable, const char* usual) {
    if (const char* folder = std::getenv(variable); folder && *folder == '/')
        return folder;
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : "/") / usual;
}
