#include "display/ColourService.h"

#include "core/Guard.h"
#include "display/MessageBus.h"
#include "system/Files.h"

#include <lcms2_plugin.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

namespace {

constexpr const char *service = "org.freedesktop.ColorManager", *managerPath = "/org/freedesktop/ColorManager",
                     *deviceInterface = "org.freedesktop.ColorManager.Device";

constexpr std::chrono::seconds patience(3);

class Connection : MessageBus {
public:
    Connection()
        : MessageBus(sd_bus_open_system, std::chrono::microseconds(patience).count()) {}

    // The service's object for a display. Empty, as all objects here, when there is none.
    std::string device(const Output& output) const {
        std::vector<std::string> displays; // the user's own: to find one by its connector may give another user's
        const Message reply = call(service, managerPath, service, "GetDevicesByKind", "s", "display");
        if (reply && sd_bus_message_enter_container(reply.get(), SD_BUS_TYPE_ARRAY, "o") > 0)
            for (const char* object = nullptr; sd_bus_message_read(reply.get(), "o", &object) > 0;)
                displays.emplace_back(object);
        for (const std::string& display : displays)
            if (!output.connector.empty() && connector(display.c_str()) == output.connector)
                return display;
        // Older X servers under Wayland make names up. Then only a lone display can be told.
        return displays.size() == 1 && output.connector.starts_with("XWAYLAND") ? displays.front() : "";
    }

    template<class... Arguments>
    std::string find(const char* method, const char* types, Arguments... arguments) const {
        const Message reply = call(service, managerPath, service, method, types, arguments...);
        const char* object = nullptr;
        return reply && sd_bus_message_read(reply.get(), "o", &object) > 0 ? object : "";
    }

    // GNOME's own entry for a file in the user's folder. It follows the file, and ends with the session, so that
    // whoever logs in next isn't given it.
    std::string awaitProfile(const std::string& id) const {
        constexpr std::chrono::milliseconds longest(1000), interval(20);
        std::string profile;
        for (auto waited = interval; profile.empty() && waited <= longest; waited += interval) {
            std::this_thread::sleep_for(interval);
            profile = find("FindProfileById", "s", id.c_str());
        }
        return profile;
    }

    template<class... Arguments>
    bool tell(const std::string& device, const char* method, const char* types, Arguments... arguments) const {
        return bool(call(service, device.c_str(), deviceInterface, method, types, arguments...));
    }

    // The file of the profile that a device has; empty without one, or while it is switched off.
    std::string profileOf(const std::string& device) const {
        const Message enabled = property(service, device.c_str(), deviceInterface, "Enabled");
        const Message profiles = property(service, device.c_str(), deviceInterface, "Profiles");
        int isEnabled = 0;
        const char *first = nullptr, *file = nullptr;
        if (!enabled || sd_bus_message_read(enabled.get(), "v", "b", &isEnabled) <= 0 || !isEnabled || !profiles ||
            sd_bus_message_enter_container(profiles.get(), SD_BUS_TYPE_VARIANT, "ao") <= 0 ||
            sd_bus_message_enter_container(profiles.get(), SD_BUS_TYPE_ARRAY, "o") <= 0 ||
            sd_bus_message_read(profiles.get(), "o", &first) <= 0)
            return "";
        const Message name = property(service, first, "org.freedesktop.ColorManager.Profile", "Filename");
        return name && sd_bus_message_read(name.get(), "v", "s", &file) > 0 ? file : "";
    }

private:
    std::string connector(const char* device) const {
        std::string connector;
        const Message reply = property(service, device, deviceInterface, "Metadata");
        if (reply && sd_bus_message_enter_container(reply.get(), SD_BUS_TYPE_VARIANT, "a{ss}") > 0)
            forEach(reply.get(), SD_BUS_TYPE_DICT_ENTRY, "ss", [&] {
                const char *name = "", *value = "";
                sd_bus_message_read(reply.get(), "ss", &name, &value);
                if (name == std::string_view("XRANDR_name"))
                    connector = value;
            });
        return connector;
    }
};

// In the header
constexpr std::size_t place = 84, size = 16;

bool hasId(std::string_view profile) {
    return profile.substr(place, size).find_first_not_of('\0') != profile.npos;
}

std::string nameOf(std::string_view profile, bool byItsFile) {
    cmsProfileID id{};
    profile.copy(reinterpret_cast<char*>(id.ID8), size, place);
    if (byItsFile) {
        const cmsHANDLE sum = cmsMD5alloc(nullptr);
        cmsMD5add(sum, reinterpret_cast<const cmsUInt8Number*>(profile.data()), cmsUInt32Number(profile.size()));
        cmsMD5finish(&id, sum);
    }
    std::string text = "icc-";
    for (const int byte : id.ID8)
        text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    return text;
}

} // namespace

std::string ColourService::idOf(std::string_view profile) {
    return nameOf(profile, !hasId(profile));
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
    if (output.isDesktops)
        connection.tell(device, "SetEnabled", "b", 1); // the user may have switched its colours off
    // Other desktops than GNOME mostly name the profile by its header.
    std::vector<std::string> names{nameOf(content, true)};
    if (!output.isDesktops && hasId(content))
        names.push_back(nameOf(content, false));
    bool isAssigned = false;
    for (const std::string& name : names) {
        std::string profile = output.isDesktops ? connection.awaitProfile(name) : "";
        // The service may not look into the user's folders, so it is given the open file. The desktop watches that
        // folder and may have been quicker.
        if (profile.empty())
            profile = connection.find("CreateProfileWithFd", "ssha{ss}", name.c_str(), "normal",
                                      fileno(OpenFile(path).get()), 1, "Filename", path.c_str());
        if (profile.empty())
            profile = connection.find("FindProfileById", "s", name.c_str());
        if (profile.empty())
            continue;
        connection.tell(device, "AddProfile", "so", "hard", profile.c_str()); // refused when the display has it already
        isAssigned |= connection.tell(device, "MakeProfileDefault", "o", profile.c_str());
    }
    return isAssigned;
}

std::optional<std::string> ColourService::profileOf(const Output& output) {
    using Clock = std::chrono::steady_clock;
    static std::atomic<Clock::duration> silentUntil{}; // this is asked often, and a service may hang
    const Clock::duration begin = Clock::now().time_since_epoch();
    if (begin < silentUntil.load())
        return std::nullopt;
    const Connection connection;
    const std::string device = connection.device(output);
    if (device.empty()) {
        if (Clock::now().time_since_epoch() - begin >= patience)
            silentUntil = begin + std::chrono::minutes(1);
        return std::nullopt;
    }
    const std::string file = connection.profileOf(device);
    if (file.empty())
        return "";
    std::optional<std::string> content;
    guardedStatus([&] { content = readFile(file); });
    return content;
}

// The service ends the suspension when the connection that asked for it is closed.
std::shared_ptr<void> ColourService::suspendProfile(const Output& output) {
    const auto connection = std::make_shared<Connection>();
    const std::string device = connection->device(output);
    return !device.empty() && connection->tell(device, "ProfilingInhibit", "") ? connection : nullptr;
}
