// The print system's client library, loaded when somebody asks for printers: it brings a dozen others along, which
// everything else can do without.

#include "core/Guard.h"
#include "core/Text.h"
#include "system/PrintQueues.h"

#include <cups/cups.h>

#include <cstdio>
#include <memory>
#include <span>

#include <dlfcn.h>

namespace {

struct Cups {
    decltype(&cupsGetDests2) getDestinations = nullptr;
    decltype(&cupsFreeDests) freeDestinations = nullptr;
    decltype(&cupsGetOption) getOption = nullptr;
    decltype(&cupsGetFd) getFile = nullptr;
    decltype(&cupsServer) server = nullptr;
    decltype(&ippPort) port = nullptr;
    decltype(&cupsEncryption) encryption = nullptr;
    decltype(&httpConnect2) connect = nullptr;
    decltype(&httpSetTimeout) setTimeout = nullptr;
    decltype(&httpClose) close = nullptr;
    bool isSilent = false; // the server, when it was asked last

    Cups() {
        library = dlopen("libcups.so.2", RTLD_NOW | RTLD_LOCAL);
        complete = library && load(getDestinations, "cupsGetDests2") && load(freeDestinations, "cupsFreeDests") &&
                   load(getOption, "cupsGetOption") && load(getFile, "cupsGetFd") && load(server, "cupsServer") &&
                   load(port, "ippPort") && load(encryption, "cupsEncryption") && load(connect, "httpConnect2") &&
                   load(setTimeout, "httpSetTimeout") && load(close, "httpClose");
    }
    explicit operator bool() const { return complete; }

private:
    template<class Function>
    bool load(Function& function, const char* name) {
        function = reinterpret_cast<Function>(dlsym(library, name));
        return function;
    }
    void* library;
    bool complete;
};

// The library tries again, but nobody waits for that.
int giveUp(http_t* connection, void* asked) {
    auto* const cups = static_cast<Cups*>(asked);
    cups->isSilent = true;
    cups->setTimeout(connection, 0.1, giveUp, cups);
    return 0;
}

// Whoever asks holds up the program, and the library alone would wait for minutes for a server that doesn't answer.
http_t* connect(Cups& cups) {
    constexpr int blocking = 1, patience = 2; // seconds
    http_t* const connection = cups.connect(cups.server(), cups.port(), nullptr, AF_UNSPEC, cups.encryption(), blocking,
                                            patience * 1000, nullptr);
    if (connection)
        cups.setTimeout(connection, patience, giveUp, &cups);
    return connection;
}

std::string driverDescription(const Cups& cups, http_t* connection, const std::string& printer) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::tmpfile(), std::fclose);
    const std::string resource = "/printers/" + printer + ".ppd";
    if (!file || cups.getFile(connection, resource.c_str(), fileno(file.get())) != HTTP_STATUS_OK)
        return {};
    std::rewind(file.get());
    std::string description;
    char block[16384];
    while (const std::size_t length = std::fread(block, 1, sizeof block, file.get()))
        description.append(block, length);
    return description;
}

} // namespace

std::vector<PrintQueue> installedPrintQueues() {
    static Cups cups;
    if (!cups) // it may have been installed since
        cups = Cups();
    if (!cups)
        return {};
    const std::unique_ptr<http_t, decltype(cups.close)> connection(connect(cups), cups.close);
    if (!connection)
        return {};
    cups.isSilent = false;
    cups_dest_t* destinations = nullptr;
    const int count = cups.getDestinations(connection.get(), &destinations);
    std::vector<PrintQueue> queues;
    for (const cups_dest_t& destination : std::span(destinations, std::size_t(count))) {
        if (destination.instance) // the same printer with other defaults
            continue;
        const auto option = [&](const char* name) {
            const char* value = cups.getOption(name, destination.num_options, destination.options);
            return std::string(value ? value : "");
        };
        queues.push_back({destination.name, option("printer-make-and-model"), option("device-uri"),
                          driverDescription(cups, connection.get(), destination.name)});
    }
    cups.freeDestinations(count, destinations);
    require(!cups.isSilent, YK_FAILURE); // or all printers would be gone while it is busy
    return queues;
}
