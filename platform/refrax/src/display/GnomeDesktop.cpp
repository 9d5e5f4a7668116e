/*
 * Asks the GNOME desktop over the user's message bus for its monitors, their ramps and the night
 * temperature. Building a DisplayConfig fetches the monitors together with a serial; reading and
 * writing ramps then look up a monitor's picture by its connector and send both numbers back.
 * Laying the same monitors over the X server's outputs gives these the desktop's connector names,
 * on which the later ramp calls depend.
 */
#include "display/GnomeDesktop.h"

#include "display/MessageBus.h"

#include <algorithm>
#include <optional>
#include <tuple>
#include <utility>

namespace {

constexpr const char *service = "org.gnome.Mutter.DisplayConfig", *object = "/org/gnome/Mutter/DisplayConfig";

struct Monitor {
    std::string connector, edid;
    std::optional<std::uint32_t> picture; // its number; none while it is off
    std::array<std::int32_t, 2> corner{};
};

// Appends to what is there, so that calls in a row join several arrays into one. The size comes in
// bytes: 512 of them are 256 values of 16 bits. The data belongs to the message and is therefore
// copied.
template<class Value>
void readArray(sd_bus_message* message, char type, Value& values) {
    const void* data = nullptr;
    std::size_t size = 0;
    if (sd_bus_message_read_array(message, type, &data, &size) > 0) {
        const auto* const first = static_cast<const typename Value::value_type*>(data);
        values.insert(values.end(), first, first + size / sizeof *first);
    }
}

// The numbers of pictures hold until a monitor comes or goes, so they are asked for each time.
class DisplayConfig {
public:
    DisplayConfig() {
        const MessageBus::Message reply = _bus.call(service, object, service, "GetResources", "");
        sd_bus_message* const resources = reply.get();
        // Without an answer the list of monitors stays empty: no picture is found for any output,
        // and recognise changes nothing.
        if (!resources || sd_bus_message_read(resources, "u", &_serial) <= 0)
            return;
        std::vector<std::pair<std::uint32_t, std::array<std::int32_t, 2>>> pictures;
        forEach(resources, SD_BUS_TYPE_STRUCT, "uxiiiiiuaua{sv}", [&] {
            auto& [number, corner] = pictures.emplace_back();
            // Fields have to be taken in their order, and a struct can only be left once it is
            // read to its end. Hence unwanted values are read into nullptr or skipped.
            sd_bus_message_read(resources, "uxii", &number, nullptr, &corner[0], &corner[1]);
            sd_bus_message_skip(resources, "iiiuaua{sv}");
        });
        forEach(resources, SD_BUS_TYPE_STRUCT, "uxiausauaua{sv}", [&] {
            std::int32_t place = -1;
            const char* connector = "";
            sd_bus_message_read(resources, "uxi", nullptr, nullptr, &place);
            sd_bus_message_skip(resources, "au");
            sd_bus_message_read(resources, "s", &connector);
            sd_bus_message_skip(resources, "auau");
            Monitor& monitor = monitors.emplace_back();
            monitor.connector = connector;
            // The place is an index into the pictures, not a picture's number, so those had to be
            // read first and kept in order. With pictures 63 and 64, place 1 means 64. A negative
            // place leaves the monitor without one.
            if (place >= 0 && std::size_t(place) < pictures.size())
                std::tie(monitor.picture, monitor.corner) = pictures[std::size_t(place)];
            forEach(resources, SD_BUS_TYPE_DICT_ENTRY, "sv", [&] {
                const char* name = "";
                sd_bus_message_read(resources, "s", &name);
                // If the name is another or the variant holds no bytes, it hasn't been entered and
                // can still be skipped whole.
                if (name != std::string_view("edid") ||
                    sd_bus_message_enter_container(resources, SD_BUS_TYPE_VARIANT, "ay") <= 0) {
                    sd_bus_message_skip(resources, "v");
                    return;
                }
                readArray(resources, SD_BUS_TYPE_BYTE, monitor.edid);
                sd_bus_message_exit_container(resources);
            });
        });
    }

    Ramps readRamps(const Output& output) const {
        Ramps ramps;
        const std::optional<std::uint32_t> picture = pictureOf(output);
        if (!picture)
            return ramps;
        const MessageBus::Message reply = _bus.call(service, object, service, "GetCrtcGamma", "uu", _serial, *picture);
        for (int channel = 0; reply && channel < 3; ++channel)
            readArray(reply.get(), SD_BUS_TYPE_UINT16, ramps);
        return ramps;
    }

    bool writeRamps(const Output& output, const Ramps& ramps) const {
        const std::optional<std::uint32_t> picture = pictureOf(output);
        sd_bus_message* message = nullptr;
        if (!picture ||
            sd_bus_message_new_method_call(_bus.get(), &message, service, object, service, "SetCrtcGamma") < 0)
            return false;
        // Owns the message from here on, so that each way out releases it.
        const MessageBus::Message request(message, sd_bus_message_unref);
        sd_bus_message_append(message, "uu", _serial, *picture);
        // The channels lie one after another, equally long: of 768 values each gets 256, and the
        // third begins at 512.
        const std::size_t size = ramps.size() / 3;
        for (std::size_t channel = 0; channel < 3; ++channel)
            sd_bus_message_append_array(message, SD_BUS_TYPE_UINT16, &ramps[channel * size], size * sizeof ramps[0]);
        return sd_bus_call(_bus.get(), message, 0, nullptr, nullptr) >= 0;
    }

    std::vector<Monitor> monitors;

private:
    // None for an unknown connector as well as for a monitor that is off.
    std::optional<std::uint32_t> pictureOf(const Output& output) const {
        const auto monitor = std::ranges::find(monitors, output.connector, &Monitor::connector);
        return monitor == monitors.end() ? std::nullopt : monitor->picture;
    }

    MessageBus _bus{sd_bus_open_user};
    std::uint32_t _serial = 0;
};

} // namespace

std::vector<Output> GnomeDesktop::recognise(std::vector<Output> outputs) {
    const DisplayConfig config;
    for (const Monitor& monitor : config.monitors) {
        auto place = std::ranges::find(outputs, monitor.connector, &Output::connector);
        // The corner decides only where the name fails. Outputs already taken are passed over, so
        // that two mirrored monitors, which share a corner, don't claim the same one.
        if (place == outputs.end() && monitor.picture) // older X servers make names up
            place = std::ranges::find_if(outputs, [&](const Output& output) {
                return !output.isDesktops && output.isOn && output.area[0] == monitor.corner[0] &&
                       output.area[1] == monitor.corner[1];
            });
        if (place == outputs.end()) {
            // Inserting may move the vector's contents, so the place is taken anew from emplace.
            place = outputs.emplace(place);
            place->isOn = false;
        }
        // Replaces a made-up name too; pictureOf would not find the monitor by that.
        place->connector = monitor.connector;
        place->edid = monitor.edid;
        place->isDesktops = true;
    }
    return outputs;
}

Ramps GnomeDesktop::readRamps(const Output& output) {
    return DisplayConfig().readRamps(output);
}

bool GnomeDesktop::writeRamps(const Output& output, const Ramps& ramps) {
    return DisplayConfig().writeRamps(output, ramps);
}

std::uint32_t GnomeDesktop::nightTemperature() {
    constexpr const char* settings = "org.gnome.SettingsDaemon.Color";
    const MessageBus bus(sd_bus_open_user);
    const MessageBus::Message reply =
        bus.property(settings, "/org/gnome/SettingsDaemon/Color", settings, "Temperature");
    std::uint32_t temperature = 0;
    if (reply)
        sd_bus_message_read(reply.get(), "v", "u", &temperature);
    return temperature;
}
