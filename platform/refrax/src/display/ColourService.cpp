#include "display/ColourService.h"

#include "core/Guard.h"
#include "system/Files.h"

#include <lcms2_plugin.h>
#include <systemd/sd-bus.h>

namespace {

constexpr const char *service = "org.freedesktop.ColorManager", *managerPath = "/org/freedesktop/ColorManager",
                     *deviceInterface = "org.freedesktop.ColorManager.Device";

class Connection {
public:
    Connection() {
        constexpr std::uint64_t patience = 3'000'000; // microseconds
        sd_bus* bus = nullptr;
        if (sd_bus_open_system(&bus) >= 0)
            sd_bus_set_method_call_timeout(bus, patience);
        _bus.reset(bus);
    }

    // The service's object for a display. Empty, as all objects here, when there is none.
    std::string device(const Output& output) const {
        const std::string named = find("FindDeviceByProperty", "ss", "XRANDR_name", output.connector.c_str());
        // Older X servers under Wayland make names up. Then only a lone display can be told.
        return named.empty() && output.connector.starts_with("XWAYLAND") ? onlyDisplay() : named;
    }

    template<class... Arguments>
    std::string find(const char* method, const char* types, Arguments... arguments) const {
        const Reply reply = call(managerPath, service, method, types, arguments...);
        const char* object = nullptr;
        return reply && sd_bus_message_read(reply.get(), "o", &object) > 0 ? object : "";
    }

    template<class... Arguments>
    bool tell(const std::string& device, const char* method, const char* types, Arguments... arguments) const {
        return bool(call(device.c_str(), deviceInterface, method, types, arguments...));
    }

private:
    using Reply = std::unique_ptr<sd_bus_message, decltype(&sd_bus_message_unref)>;

    template<class... Arguments>
    Reply call(const char* object, const char* interface, const char* method, const char* types,
               Arguments... arguments) const {
        sd_bus_message* reply = nullptr;
        if (_bus)
            sd_bus_call_method(_bus.get(), service, object, interface, method, nullptr, &reply, types, arguments...);
        return {reply, sd_bus_message_unref};
    }

    std::string onlyDisplay() const {
        const Reply reply = call(managerPath, service, "GetDevicesByKind", "s", "display");
        const char* object = nullptr;
        return reply && sd_bus_message_read(reply.get(), "ao", 1, &object) > 0 ? object : ""; // fails for more
    }

    std::unique_ptr<sd_bus, decltype(&sd_bus_flush_close_unref)> _bus{nullptr, sd_bus_flush_close_unref};
};

// In the header
constexpr std::size_t place = 84, size = 16;

bool hasId(std::string_view profile) {
    return profile.substr(place, size).find_first_not_of('\0') != profile.npos;
}

} // namespace

std::string ColourService::idOf(std::string_view profile) {
    cmsProfileID id{};
    profile.copy(reinterpret_cast<char*>(id.ID8), size, place);
    if (!hasId(profile)) {
        const cmsHANDLE sum = cmsMD5alloc(nullptr);
        cmsMD5add(sum, reinterpret_cast<const cmsUInt8Number*>(profile.data()), cmsUInt32Number(profile.size()));
        cmsMD5finish(&id, sum);
    }
    std::string text = "icc-";
    for (const int byte : id.ID8)
        text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    return text;
}

std::string ColourService::idOfFile(const std::string& path) {
    constexpr std::size_t headerSize = 128;
    std::string header(headerSize, '\0');
    require(std::fread(header.data(), 1, headerSize, OpenFile(path).get()) == headerSize, fileReadError);
    return idOf(hasId(header) ? header : readFile(path));
}

bool ColourService::assignProfile(const Output& output, const std::string& path, std::string_view content) {
    const Connection connection;
    const std::string device = connection.device(output);
    if (device.empty())
        return false;
    // The service may not look into the user's folders, so it is given the open file. The desktop watches that folder
    // and may have been quicker.
    const std::string id = idOf(content);
    std::string profile = connection.find("CreateProfileWithFd", "ssha{ss}", id.c_str(), "normal",
                                          fileno(OpenFile(path).get()), 1, "Filename", path.c_str());
    if (profile.empty())
        profile = connection.find("FindProfileById", "s", id.c_str());
    if (profile.empty())
        return false;
    connection.tell(device, "AddProfile", "so", "hard", profile.c_str()); // refused when the display has it already
    return connection.tell(device, "MakeProfileDefault", "o", profile.c_str());
}

// The service ends the suspension when the connection that asked for it is closed.
std::shared_ptr<void> ColourService::suspendProfile(const Output& output) {
    const auto connection = std::make_shared<Connection>();
    const std::string device = connection->device(output);
    return !device.empty() && connection->tell(device, "ProfilingInhibit", "") ? connection : nullptr;
}
