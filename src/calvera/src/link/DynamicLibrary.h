#pragma once

#include <QLibrary>

namespace calvera {

// A library that is loaded by its path, once.
class DynamicLibrary {
public:
    static DynamicLibrary* getInstance(const QString& path); // null when it can't be loaded; the next call tries again
    static void freeInstance(const QString& path);
    static void freeAll();
    ~DynamicLibrary();

    template<class Function>
    bool loadFunction(const char* name, Function*& function) {
        function = reinterpret_cast<Function*>(resolve(name));
        return function;
    }

private:
    explicit DynamicLibrary(const QString& path)
        : _library(path) {}
    QFunctionPointer resolve(const char* name);

    QLibrary _library;
};

} // namespace calvera
