/*
 * Keeps a list of the interfaces that the program asks for, and goes through it on demand to name
 * those without a provider.
 */
#include "vocabulary/Provided.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>
#include <stdexcept>

namespace {

// Holds a function and not a result, because provisions come and go after the request is noted.
struct Request {
    const std::type_info* name;
    bool (*isProvided)();
};

// A local static, since requests are noted while static objects are still being initialised,
// perhaps before a global vector here would exist.
std::vector<Request>& requests() {
    static std::vector<Request> all;
    return all;
}

std::string readable(const std::type_info& name) {
    // The demangled text comes from malloc(), hence std::free; when demangling fails it is null
    // and the raw name serves.
    const std::unique_ptr<char, decltype(&std::free)> text(abi::__cxa_demangle(name.name(), nullptr, nullptr, nullptr),
                                                           std::free);
    return text ? text.get() : name.name();
}

} // namespace

std::vector<std::string> Providers::missing() {
    std::vector<std::string> names;
    for (const Request& request : requests())
        if (!request.isProvided())
            names.push_back(readable(*request.name));
    return names;
}

// The result only gives Provision::_isNoted something to be initialised with, which makes the call
// happen once for each name.
bool Providers::noteAskedFor(const std::type_info& name, bool (*isProvided)()) {
    requests().push_back({&name, isProvided});
    return true;
}

void Providers::throwMissing(const std::type_info& name) {
    throw std::logic_error("Nobody provides " + readable(name) + ".");
}
