// Monitors, gamma ramps and profile properties of an X server.

#include "display/ColourService.h"
#include "display/GnomeDesktop.h"
#include "display/WindowSystem.h"

#include <refrax/display.h>

#include <xcb/randr.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <memory>
#include <span>

namespace {

// The xcb library allocates replies and errors with malloc, so they have to go back through free;
// delete would be undefined here.
struct Free {
    void operator()(void* memory) const { std::free(memory); }
};
template<class T>
using Reply = std::unique_ptr<T, Free>;

// The answer to a question of the protocol; null after an error.
template<auto ask, auto answer, class... Arguments>
auto question(xcb_connection_t* connection, Arguments... arguments) {
    // The first function sends the request and returns a cookie, the second waits for the reply to
    // that cookie. The null pointer drops the details of an error, so a caller learns of it from a
    // null reply alone.
    auto* reply = answer(connection, ask(connection, arguments...), nullptr);
    return Reply<std::remove_pointer_t<decltype(reply)>>(reply);
}

// A connection of its own for every task, so that nothing is shared with the program's windows or between threads.
class XServer {
public:
    // The screen stays null in three cases: without windows, after a failed connection and when
    // the server has no screen of the wanted number. The public methods that read or write the
    // server test it first, or are called with an output that came from a screen.
    XServer() {
        if (withoutWindows())
            return;
        int number = 0;
        connection.reset(xcb_connect(nullptr, &number));
        // A failed xcb_connect still returns an object rather than null, so the error has to be
        // asked for, and the object is still released by the destructor.
        if (xcb_connection_has_error(connection.get()))
            return;
        auto screens = xcb_setup_roots_iterator(xcb_get_setup(connection.get()));
        // The number comes from the display's name: ":0.1" gives 1, so the iterator takes one step
        // and stands on the second screen. It stops early when no screens are left.
        for (; screens.rem && number > 0; --number)
            xcb_screen_next(&screens);
        screen = screens.rem ? screens.data : nullptr;
    }

    // Without RandR, or when no connected output is switched on, the result is one nameless output
    // that covers the whole screen, in place of the list. Only without a screen is the result
    // empty.
    std::vector<Output> outputs() const {
        if (!screen)
            return {};
        // The "current" request returns what the server knows already. The plain one makes it
        // probe the connectors again, which can take noticeable time.
        const auto resources =
            question<xcb_randr_get_screen_resources_current, xcb_randr_get_screen_resources_current_reply>(
                connection.get(), screen->root);
        if (!resources)
            return {wholeScreen()};
        const auto primary =
            question<xcb_randr_get_output_primary, xcb_randr_get_output_primary_reply>(connection.get(), screen->root);
        std::vector<Output> outputs;
        const auto* names = xcb_randr_get_screen_resources_current_outputs(resources.get());
        for (const xcb_randr_output_t name : std::span(names, resources->num_outputs))
            if (auto output = describe(name, *resources); !output.connector.empty()) {
                // The reply about the primary output may be null; then no output is marked, and
                // the list is still good.
                output.primary = primary && primary->output == name;
                outputs.push_back(std::move(output));
            }
        return std::ranges::any_of(outputs, &Output::isOn) ? outputs : std::vector{wholeScreen()};
    }

    // Whether it is one inside a Wayland desktop.
    bool isTranslator(const Output& output) const {
        // The name of the connector is tried first, since it costs no request. Outputs may be
        // named otherwise, so the server is then asked for an extension of the same name, which
        // holds for all its outputs.
        constexpr std::string_view translator = "XWAYLAND";
        if (output.connector.starts_with(translator))
            return true;
        const auto extension = question<xcb_query_extension, xcb_query_extension_reply>(
            connection.get(), std::uint16_t(translator.size()), translator.data());
        // A reply comes for unknown extensions too; only its present field tells whether the
        // server has it.
        return extension && extension->present;
    }

    int firstEvent() const { // of those about outputs; 0 without any
        // This data belongs to the connection, which caches it. It must not be freed, hence a
        // plain pointer and not a Reply.
        const auto* const extension = screen ? xcb_get_extension_data(connection.get(), &xcb_randr_id) : nullptr;
        return extension ? extension->first_event : 0;
    }

    // The three ramps are joined in the order that writeRamps takes apart again. With 256 steps
    // the result has 768 values: green begins at 256 and blue at 512.
    Ramps readRamps(const Output& output) const {
        if (!hasRamps(output))
            return {};
        const auto ramps =
            question<xcb_randr_get_crtc_gamma, xcb_randr_get_crtc_gamma_reply>(connection.get(), output.handle);
        if (!ramps)
            return {};
        Ramps values;
        for (const std::uint16_t* ramp :
             {xcb_randr_get_crtc_gamma_red(ramps.get()), xcb_randr_get_crtc_gamma_green(ramps.get()),
              xcb_randr_get_crtc_gamma_blue(ramps.get())})
            values.insert(values.end(), ramp, ramp + ramps->size);
        return values;
    }

    bool writeRamps(const Output& output, const Ramps& ramps) const {
        if (!hasRamps(output))
            return false;
        // The number of steps follows from the length alone, so the three ramps must be equally
        // long. The server refuses a number other than that of the CRTC, and the result is then
        // false.
        const std::size_t size = ramps.size() / 3;
        const std::uint16_t* red = ramps.data();
        // The checked request waits for the server's verdict; null means that it took the ramps.
        // Without the wait, an error would go unnoticed when the connection closes.
        const Reply<xcb_generic_error_t> error(xcb_request_check(
            connection.get(), xcb_randr_set_crtc_gamma_checked(connection.get(), output.handle, std::uint16_t(size),
                                                               red, red + size, red + 2 * size)));
        return !error;
    }

    std::string nameOf(xcb_atom_t atom) const {
        const auto name =
            screen ? question<xcb_get_atom_name, xcb_get_atom_name_reply>(connection.get(), atom) : nullptr;
        // The name in the reply has no terminating zero, so its length has to come along.
        return name ? std::string(xcb_get_atom_name_name(name.get()), name->name_len) : "";
    }

    // An absent property, or one of another type than asked for, gives an empty text, as a failed
    // request does. Callers can't tell these cases apart.
    std::string readText(const std::string& name, xcb_atom_t type) const {
        // That makes 64 MiB, as the protocol counts the length of the wanted part in words.
        constexpr std::uint32_t longest = 1 << 24; // in words of four bytes
        const auto value = screen ? question<xcb_get_property, xcb_get_property_reply>(
                                        connection.get(), std::uint8_t(0), screen->root, atom(name), type, 0u, longest)
                                  : nullptr;
        if (!value)
            return {};
        return {static_cast<const char*>(xcb_get_property_value(value.get())),
                std::size_t(xcb_get_property_value_length(value.get()))};
    }

    // An empty text removes the property instead of leaving an empty one, which is how a published
    // profile is taken back. The format of 8 bits lets the bytes pass without any swapping of
    // their order.
    void writeText(const std::string& name, xcb_atom_t type, std::string_view text) const {
        if (!screen)
            return;
        if (text.empty())
            xcb_delete_property(connection.get(), screen->root, atom(name));
        else
            xcb_change_property(connection.get(), XCB_PROP_MODE_REPLACE, screen->root, atom(name), type, 8,
                                std::uint32_t(text.size()), text.data());
        // The requests above have no reply and may still wait in the buffer, while the callers'
        // temporary XServer disconnects right afterwards. Asking for any reply sends them off and
        // waits until the server has worked through them.
        question<xcb_get_input_focus, xcb_get_input_focus_reply>(connection.get()); // returns once all is done
    }

private:
    // The program draws into memory only: the screens that somebody works on are none of its business.
    static bool withoutWindows() {
        // Only the beginning is compared, because Qt lets options follow the platform's name after
        // a colon. Without the variable the X server is used.
        const char* platform = std::getenv("QT_QPA_PLATFORM");
        return platform && (std::string_view(platform).starts_with("offscreen") ||
                            std::string_view(platform).starts_with("minimal"));
    }

    // The X server inside a Wayland desktop takes ramps and does nothing with them.
    bool hasRamps(const Output& output) const { return screen && output.handle && !isTranslator(output); }

    // The handle stays 0, so hasRamps refuses this output: there is no single CRTC behind it whose
    // ramps could be read or written.
    Output wholeScreen() const {
        Output output;
        output.area = {0, 0, screen->width_in_pixels, screen->height_in_pixels};
        output.primary = true;
        return output;
    }

    // An output with a monitor; nameless without one.
    Output describe(xcb_randr_output_t name, const xcb_randr_get_screen_resources_current_reply_t& resources) const {
        // The timestamp ties this question to the same configuration that the list of resources
        // came from.
        const auto info = question<xcb_randr_get_output_info, xcb_randr_get_output_info_reply>(
            connection.get(), name, resources.config_timestamp);
        if (!info || info->connection != XCB_RANDR_CONNECTION_CONNECTED)
            return {};
        Output output;
        output.connector.assign(reinterpret_cast<const char*>(xcb_randr_get_output_info_name(info.get())),
                                info->name_len);
        output.edid = identification(name);
        // A monitor can be connected and yet have no CRTC, as when the desktop has switched it
        // off. It is then returned with its connector and EDID, but marked as not on, with an
        // empty area and no handle.
        const auto picture = info->crtc ? question<xcb_randr_get_crtc_info, xcb_randr_get_crtc_info_reply>(
                                              connection.get(), info->crtc, resources.config_timestamp)
                                        : nullptr;
        output.isOn = bool(picture);
        if (!picture)
            return output;
        output.area = {picture->x, picture->y, picture->width, picture->height};
        output.refreshRate = refreshRate(picture->mode, resources);
        // Gamma ramps belong to the CRTC and not to the output, so its id is what readRamps and
        // writeRamps need. Mirrored outputs on one CRTC share their ramps.
        output.handle = info->crtc;
        return output;
    }

    std::string identification(xcb_randr_output_t name) const {
        // 512 bytes have room for the base block of an EDID and three extension blocks of 128
        // bytes each.
        constexpr std::uint32_t longest = 128; // in words of four bytes
        const auto value = question<xcb_randr_get_output_property, xcb_randr_get_output_property_reply>(
            connection.get(), name, atom("EDID"), xcb_atom_t(XCB_ATOM_ANY), 0u, longest, std::uint8_t(0),
            std::uint8_t(0));
        // A monitor without the property answers with format 0. With format 8 an item is one byte,
        // so num_items below is the length in bytes.
        if (!value || value->format != 8)
            return {};
        return {reinterpret_cast<const char*>(xcb_randr_get_output_property_data(value.get())), value->num_items};
    }

    static double refreshRate(xcb_randr_mode_t mode, const xcb_randr_get_screen_resources_current_reply_t& resources) {
        const std::span modes(xcb_randr_get_screen_resources_current_modes(&resources), resources.num_modes);
        const auto found = std::ranges::find(modes, mode, &xcb_randr_mode_info_t::id);
        // An unknown mode or one without totals gives 0, which also keeps the division below from
        // dividing by zero.
        if (found == modes.end() || !found->htotal || !found->vtotal)
            return 0;
        // A dot clock of 148500000 with totals of 2200 and 1125 gives 60 Hz. Double scan draws
        // each line twice and so halves the rate; interlacing draws half the lines at a time, so
        // 74250000 with the same totals gives 60 fields.
        const double lines = found->vtotal * (found->mode_flags & XCB_RANDR_MODE_FLAG_DOUBLE_SCAN ? 2.0 : 1.0) /
                             (found->mode_flags & XCB_RANDR_MODE_FLAG_INTERLACE ? 2.0 : 1.0);
        return found->dot_clock / (found->htotal * lines);
    }

    // The 0 means that the server creates an atom it doesn't know yet, so a name can be written
    // for the first time. None is left for failed requests.
    xcb_atom_t atom(const std::string& name) const {
        const auto reply = question<xcb_intern_atom, xcb_intern_atom_reply>(connection.get(), std::uint8_t(0),
                                                                            std::uint16_t(name.size()), name.c_str());
        return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
    }

    struct Disconnect {
        void operator()(xcb_connection_t* connection) const { xcb_disconnect(connection); }
    };
    std::unique_ptr<xcb_connection_t, Disconnect> connection;
    // Points into the setup data that the connection owns, so it is valid only as long as the
    // connection is.
    xcb_screen_t* screen = nullptr;
};

// The first screen has no number in its name: 0 gives "_ICC_PROFILE" and 1 gives "_ICC_PROFILE_1".
std::string profileProperty(int screen) {
    return screen > 0 ? "_ICC_PROFILE_" + std::to_string(screen) : "_ICC_PROFILE";
}

constexpr const char* notesProperty = "_CORVANE_DISPLAYS";

} // namespace

// The functions are matched to the fields of WindowSystem by position alone, so their order here
// must follow the declaration. The last field, numbered, keeps its empty default.
WindowSystem WindowSystem::xServer() {
    return {
        [] {
            const XServer server;
            std::vector<Output> outputs = server.outputs();
            // The first output is enough to decide, since one server serves them all. Only then
            // may the desktop take over the outputs, and their isDesktops later sends ramps and
            // profiles its way.
            const bool isTranslated = !outputs.empty() && server.isTranslator(outputs.front());
            return isTranslated ? GnomeDesktop::recognise(std::move(outputs)) : outputs;
        },
        [](const Output& output) {
            return output.isDesktops ? GnomeDesktop::readRamps(output) : XServer().readRamps(output);
        },
        [](const Output& output, const Ramps& ramps) {
            return output.isDesktops ? GnomeDesktop::writeRamps(output, ramps) : XServer().writeRamps(output, ramps);
        },
        [](int screen) { return XServer().readText(profileProperty(screen), XCB_ATOM_CARDINAL); },
        [](int screen, std::string_view profile) {
            XServer().writeText(profileProperty(screen), XCB_ATOM_CARDINAL, profile);
        },
        ColourService::assignProfile,
        [](const Output& output) { // a desktop that is asked for it would load its own curves again
            return output.isDesktops ? nullptr : ColourService::suspendProfile(output);
        },
        [](const Output& output) { return output.isDesktops ? ColourService::profileOf(output) : std::nullopt; },
        [](const Output& output) { return output.isDesktops ? GnomeDesktop::nightTemperature() : 0; },
        [] { return XServer().readText(notesProperty, XCB_ATOM_STRING); },
        [](std::string_view notes) { XServer().writeText(notesProperty, XCB_ATOM_STRING, notes); },
    };
}

bool YKDisplayIsChange(const void* event) {
    // Asked once, at the first event, and kept. The extension's first event number stays the same
    // while the server runs.
    static const int first = XServer().firstEvent();
    // The highest bit only marks events that another client sent, so it is masked before the
    // comparison.
    const int kind = static_cast<const xcb_generic_event_t*>(event)->response_type & 0x7F;
    // RandR's two events count from the first: with 89 they are 89 and 90. Without the extension
    // the first is 0, and ordinary small numbers would match if it weren't tested.
    return first && (kind == first + XCB_RANDR_SCREEN_CHANGE_NOTIFY || kind == first + XCB_RANDR_NOTIFY);
}

bool YKDisplayIsProfileChange(const void* event) {
    const auto* const change = static_cast<const xcb_property_notify_event_t*>(event);
    if ((change->response_type & 0x7F) != XCB_PROPERTY_NOTIFY)
        return false;
    static std::map<xcb_atom_t, bool> known; // the server is asked once for each name
    // One lookup both finds a known atom and enters a new one as false; the answer is filled in
    // below.
    const auto [property, isNew] = known.try_emplace(change->atom);
    // The name for screen 0 is also the beginning of the names for the others, so one comparison
    // covers all screens.
    if (isNew)
        property->second = XServer().nameOf(change->atom).starts_with(profileProperty(0));
    return property->second;
}

// Returned as a reference to the one static object, so an assignment to it replaces the functions
// for later callers, too.
WindowSystem& WindowSystem::current() {
    static WindowSystem system = xServer();
    return system;
}
