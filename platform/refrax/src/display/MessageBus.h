#pragma once

// Services of the system and of the desktop, asked over D-Bus.

#include <systemd/sd-bus.h>

#include <cstdint>
#include <memory>
#include <string>

class MessageBus {
public:
    using Message = std::unique_ptr<sd_bus_message, decltype(&sd_bus_message_unref)>;

    // A connection of its own for every task. Where there is no bus, every call fails. The patience is in microseconds,
    // with 0 for the usual 25 seconds.
    explicit MessageBus(int (*open)(sd_bus**), std::uint64_t patience = 0) {
        sd_bus* bus = nullptr;
        if (open(&bus) >= 0)
            sd_bus_set_method_call_timeout(bus, patience);
        _bus.reset(bus);
    }

    // The answer, null after a failure.
    template<class... Arguments>
    Message call(const char* service, const char* object, const char* interface, const char* method, const char* types,
                 Arguments... arguments) const {
        sd_bus_message* reply = nullptr;
        if (_bus)
            sd_bus_call_method(_bus.get(), service, object, interface, method, nullptr, &reply, types, arguments...);
        return {reply, sd_bus_message_unref};
    }

    Message property(const char* service, const char* object, const char* interface, const char* name) const {
        return call(service, object, "org.freedesktop.DBus.Properties", "Get", "ss", interface, name);
    }

    sd_bus* get() const { return _bus.get(); }

private:
    std::unique_ptr<sd_bus, decltype(&sd_bus_flush_close_unref)> _bus{nullptr, sd_bus_flush_close_unref};
};

// Has each entry of the array that comes next in a message read, which must be read to its end.
template<class Read>
void forEach(sd_bus_message* message, char kind, const std::string& types, Read read) {
    const std::string entry = kind == SD_BUS_TYPE_STRUCT ? '(' + types + ')' : '{' + types + '}';
    if (sd_bus_message_enter_container(message, SD_BUS_TYPE_ARRAY, entry.c_str()) <= 0)
        return;
    while (sd_bus_message_enter_container(message, kind, types.c_str()) > 0) {
        read();
        sd_bus_message_exit_container(message);
    }
    sd_bus_message_exit_container(message);
}
