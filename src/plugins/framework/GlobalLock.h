#pragma once

#include <string>

namespace yk {

// A lock between processes, carried by a file under /tmp that exists only while somebody holds it.
class GlobalLock {
public:
    enum class Patience { Wait, None };

    explicit GlobalLock(const std::string& key, Patience patience = Patience::Wait);
    ~GlobalLock();
    GlobalLock(const GlobalLock&) = delete;
    GlobalLock& operator=(const GlobalLock&) = delete;

    bool obtained() const { return _descriptor >= 0; }

    static std::string EncodeMutexNameForPlatform(const std::string& key); // the file's name
    // For a process that ends without destructors: deletes the files of the locks it holds.
    static void abandonAll();

private:
    int openFile(Patience patience) const;

    const std::string _file;
    int _descriptor = -1;
};

} // namespace yk
