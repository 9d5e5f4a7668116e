#pragma once

#include "LibraryLoader.h"

namespace OstwickPellam::Platform::Mac {

// Bundles over the system's dynamic loader.
class LibraryLoaderImpl : public Utilities::Tools::LibraryLoader::Impl {
public:
    using LocationType = Utilities::Tools::LibraryLoader::LocationType;

    LibraryLoaderImpl(const std::string& name, LocationType type);
    LibraryLoaderImpl(const LibraryLoaderImpl&) = delete;
    ~LibraryLoaderImpl() override;

    // As the system reports it, and empty when it doesn't. Never the first program argument: a plug-in's host process
    // is named after its USB device, which would so choose the folder that code is loaded from.
    static std::string GetExecutablePath();

    void LoadLibrary(const std::string& name, LocationType type);
    void UnloadLibrary();
    std::string GetLibraryPath() const override { return _bundle; }
    void* doResolve(const std::string& name) override;

private:
    void LookForIdentifier(const std::string& identifier);
    void LookAbsolutePath(const std::string& path);
    void LookRelativePath(const std::string& path);
    void LookInBundleFrameworksFolder(const std::string& name);
    bool TakeBundle(const std::string& folder);

    std::string _bundle; // empty: none
    void* _code = nullptr;
};

} // namespace OstwickPellam::Platform::Mac
