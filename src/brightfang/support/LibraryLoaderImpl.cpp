#include "LibraryLoaderImpl.h"

#include <filesystem>

#include <dlfcn.h>
#include <link.h>

namespace fs = std::filesystem;
using namespace OstwickPellam::Utilities::Exceptions;
using OstwickPellam::Utilities::Tools::LibraryLoader;

auto LibraryLoader::Impl::NewInstance(const std::string& name, LocationType type) -> SmartPointer<Impl> {
    return Guarded([&] {
        if (name.empty())
            throw std::invalid_argument("empty library name!");
        return SmartPointer<Impl>(std::make_shared<Platform::Mac::LibraryLoaderImpl>(name, type));
    });
}

namespace OstwickPellam::Platform::Mac {
namespace {

fs::path CodeOf(const fs::path& bundle) {
    return bundle / bundle.stem().concat(".so");
}

} // namespace

LibraryLoaderImpl::LibraryLoaderImpl(const std::string& name, LocationType type) {
    LoadLibrary(name, type);
}

LibraryLoaderImpl::~LibraryLoaderImpl() {
    UnloadLibrary();
}

std::string LibraryLoaderImpl::GetExecutablePath() {
    std::error_code unreadable;
    return fs::read_symlink("/proc/self/exe", unreadable);
}

void LibraryLoaderImpl::LoadLibrary(const std::string& name, LocationType type) {
    Guarded([&] {
        if (!_bundle.empty())
            throw RuntimeException("Library already loaded.");
        switch (type) {
        case LibraryLoader::BundleFrameworksFolder:
            return LookInBundleFrameworksFolder(name);
        case LibraryLoader::RelativePath:
        case LibraryLoader::RelativeFrameworkPath:
            return LookRelativePath(name);
        case LibraryLoader::AbsolutePath:
            return LookAbsolutePath(name);
        case LibraryLoader::BundleIdentifier:
            return LookForIdentifier(name);
        }
        throw ResourceNotAvailableException("Unknown location specified.");
    });
}

void LibraryLoaderImpl::UnloadLibrary() {
    if (_code)
        dlclose(_code);
    _code = nullptr;
    _bundle.clear();
}

void* LibraryLoaderImpl::doResolve(const std::string& name) {
    return Guarded([&] {
        if (_bundle.empty())
            throw ResourceNotAvailableException("No bundle available.");
        if (!_code)
            _code = dlopen(CodeOf(_bundle).c_str(), RTLD_NOW | RTLD_LOCAL);
        if (!_code) {
            UnloadLibrary();
            throw ResourceNotAvailableException("Can't make bundle executable.");
        }
        return dlsym(_code, name.c_str());
    });
}

// Among the bundles whose code the process has loaded; their identifier is the name of their folder.
void LibraryLoaderImpl::LookForIdentifier(const std::string& identifier) {
    std::vector<fs::path> loaded;
    dl_iterate_phdr(
        [](dl_phdr_info* object, std::size_t, void* list) {
            IgnoringExceptions([&] { static_cast<std::vector<fs::path>*>(list)->emplace_back(object->dlpi_name); });
            return 0;
        },
        &loaded);
    for (const fs::path& code : loaded)
        if (const fs::path bundle = code.parent_path(); bundle.filename() == identifier && code == CodeOf(bundle))
            _bundle = bundle;
    if (_bundle.empty())
        throw ResourceNotAvailableException("No bundle with this identifier exist's: '" + identifier + "'.");
}

void LibraryLoaderImpl::LookAbsolutePath(const std::string& path) {
    if (!TakeBundle(path))
        throw ResourceNotAvailableException("Could not create bundle from URL.");
}

void LibraryLoaderImpl::LookRelativePath(const std::string& path) {
    const fs::path program = GetExecutablePath();
    if (program.empty())
        throw ResourceNotAvailableException("Executable path doesn't exist: .");
    LookAbsolutePath(program.parent_path() / path);
}

void LibraryLoaderImpl::LookInBundleFrameworksFolder(const std::string& name) {
    const fs::path program = GetExecutablePath();
    if (program.empty())
        throw ResourceNotAvailableException("Can't get application's main bundle.");
    const std::string folder = program.parent_path().parent_path() / "Frameworks" / name;
    if (!TakeBundle(folder))
        throw ResourceNotAvailableException("Can't create '" + name + "' bundle. (" + folder + ")");
}

bool LibraryLoaderImpl::TakeBundle(const std::string& folder) {
    std::error_code missing;
    if (fs::is_directory(folder, missing))
        _bundle = fs::canonical(folder, missing);
    return !_bundle.empty();
}

} // namespace OstwickPellam::Platform::Mac
