#pragma once

#include "Exceptions.h"

#include <memory>

namespace OstwickPellam::Utilities::Tools {

// A shared owner that throws where a plain one would crash.
template<class T>
class SmartPointer {
public:
    SmartPointer(std::shared_ptr<T> object = {})
        : _object(std::move(object)) {}

    T* operator->() const {
        if (!_object)
            throw Exceptions::NullPointerException(_object.get());
        return _object.get();
    }

private:
    std::shared_ptr<T> _object;
};

// Holds a library that is packaged as a bundle: a folder "name.framework" with "name.so" in it. The constructor finds
// the bundle; its code is loaded when the first name is resolved and stays as long as the loader.
class LibraryLoader {
public:
    enum LocationType : int {
        BundleFrameworksFolder,
        RelativePath,
        RelativeFrameworkPath,
        AbsolutePath,
        BundleIdentifier
    };

    class Impl {
    public:
        static SmartPointer<Impl> NewInstance(const std::string& name, LocationType type);
        virtual ~Impl() = default;
        virtual std::string GetLibraryPath() const = 0;
        virtual void* doResolve(const std::string& name) = 0;
    };

    LibraryLoader(const std::string& name, LocationType type)
        : _impl(Impl::NewInstance(name, type)) {}

    std::string GetLibraryPath() const {
        return Exceptions::Guarded([&] { return _impl->GetLibraryPath(); });
    }

    // Null when the library has no such function.
    template<class F>
    F* Resolve(const std::string& name) {
        return reinterpret_cast<F*>(_impl->doResolve(name));
    }

private:
    SmartPointer<Impl> _impl;
};

} // namespace OstwickPellam::Utilities::Tools
