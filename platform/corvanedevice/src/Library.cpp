/*
 * Opens bundle folders as library objects, reads their property lists at once and loads their code
 * only when a symbol is first asked for. It also finds the bundles in a folder and works out the
 * path of the framework's own bundle.
 */
#include "Values.h"

#include <corvanedevice/hardware.h>
#include <corvanedevice/log.h>

#include <filesystem>
#include <set>

#include <dlfcn.h>

namespace fs = std::filesystem;
using namespace corvane;

// A folder <name>.<extension> with the property list Info.plist and the code <name>.so.
struct __YKLibrary final : corvane::Object {
    __YKLibrary()
        : Object(Type::Library) {}

    Ref<const String> path;
    Ref<const Dictionary> properties;
    mutable void* code = nullptr; // never unloaded: threads of its own may be running in it
};

YKLibraryRef YKLibraryCreate(YKStringRef bundlePath) {
    if (!bundlePath)
        return nullptr;
    const auto file = text((fs::path(bundlePath->view()) / "Info.plist").native());
    const auto list = Ref<const Object>::adopt(toObject(YKPropertyListCreateWithFile(file.get())));
    auto library = make<__YKLibrary>();
    library->path = Ref(bundlePath);
    library->properties = Ref(castTo<Dictionary, Type::Dictionary>(list.get()));
    // A library without a dictionary of properties is never handed out, so later calls use
    // properties unchecked.
    return library->properties ? library.detach() : nullptr;
}

YKTypeRef YKLibraryCopyPropertyForKey(YKLibraryRef library, YKStringRef key) {
    return library && key ? Ref(library->properties->value(key->view())).detach() : nullptr;
}

// Its symbols stay its own: all bundles hold classes of the same names.
void* YKLibraryGetFunctionPtr(YKLibraryRef library, YKStringRef symbol) {
    if (!library || !symbol)
        return nullptr;
    if (!library->code) {
        // The empty part adds a closing slash unless there is one, so parent_path() gives the
        // bundle itself either way: "/x/Foo.bundle" and "/x/Foo.bundle/" both lead to
        // "/x/Foo.bundle/Foo.so".
        const fs::path folder = fs::path(library->path->view()) / "";
        const fs::path file = folder / (folder.parent_path().stem() += ".so");
        // RTLD_NOW makes a missing function fail here, not in the middle of a later call. After a
        // failure code stays null, and the next request tries again.
        library->code = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
        if (!library->code)
            YKLogError("%s", dlerror());
    }
    return library->code ? dlsym(library->code, symbol->cString()) : nullptr;
}

YKArrayRef YKLibraryCreateLibrariesFromDirectory(YKStringRef folder, YKStringRef extension) {
    const std::string ending = "." + std::string(view(extension));
    // The set sorts by path, since a directory is listed in no particular order.
    std::set<fs::path> bundles;
    std::error_code error;
    // A folder that can't be read gives an empty array, and bundles without a usable property list
    // are left out.
    for (fs::directory_iterator entry(view(folder), error), end; !error && entry != end; entry.increment(error))
        if (entry->path().extension() == ending)
            bundles.insert(entry->path());
    auto libraries = make<Array>();
    for (const fs::path& bundle : bundles)
        if (const YKLibraryRef library = YKLibraryCreate(text(bundle.native()).get()))
            libraries->values.push_back(Ref<const Object>::adopt(library));
    return libraries.detach();
}

YKStringRef YKLibraryGetPath(YKLibraryRef library) {
    return library ? library->path.get() : nullptr;
}

YKStringRef YKFrameworkCopyBundlePath() {
    static const char here = 0;
    Dl_info self{};
    // The address of a static of this file makes dladdr() name the binary that holds this code.
    // The bundle path is put beside it, without a check that it exists.
    if (!dladdr(&here, &self))
        return nullptr;
    std::error_code error;
    return text((fs::absolute(self.dli_fname, error).parent_path() / "CorvaneDevice.framework").native()).detach();
}
