/*
 * Loads shared libraries and keeps them in one map for the whole process, which owns them. The
 * pointer handed out is valid until freeInstance() with the same path or freeAll() removes the
 * entry, and with it go the functions resolved from it. Nothing here locks the map, so calls must
 * not overlap between threads.
 */
#include "link/DynamicLibrary.h"

#include "log/Log.h"

#include <map>
#include <memory>

namespace calvera {
namespace {

auto& libraries() {
    static std::map<QString, std::unique_ptr<DynamicLibrary>> byPath;
    return byPath;
}

} // namespace

DynamicLibrary* DynamicLibrary::getInstance(const QString& path) {
    // Paths are compared as text, so two spellings of one file make two entries.
    if (const auto known = libraries().find(path); known != libraries().end())
        return known->second.get();
    logMessage(text("Loading library %1...", path));
    std::unique_ptr<DynamicLibrary> library(new DynamicLibrary(path));
    // Enters the map after loading has succeeded; a failed one is destroyed on return, and its
    // destructor then has nothing to unload.
    if (library->_library.load())
        return (libraries()[path] = std::move(library)).get();
    logError(text("Library load(%1) failed.", path));
    logError(text("Failed to load library '%1'.", path));
    return nullptr;
}

void DynamicLibrary::freeInstance(const QString& path) {
    libraries().erase(path);
}

void DynamicLibrary::freeAll() {
    libraries().clear();
}

DynamicLibrary::~DynamicLibrary() {
    if (_library.isLoaded() && !_library.unload())
        logError(text("Library unload(%1) failed.", _library.fileName()));
}

QFunctionPointer DynamicLibrary::resolve(const char* name) {
    const QFunctionPointer function = _library.resolve(name);
    if (!function)
        qDebug("loadFunction( \"%s\" ) FAILED.", name);
    return function;
}

} // namespace calvera
