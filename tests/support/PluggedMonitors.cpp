/*
 * Drives the RandR outputs of an X server over a connection of its own, so that monitors seem to
 * come and go. On construction the server's outputs and the mode for them are collected once;
 * hasServer() says whether that found any, and the other methods look their output up in this
 * list, where at() throws for a number that isn't there. Changes are sent as X requests, and the
 * public methods that make them end with a question to the server, so that it has dealt with them
 * before the caller goes on.
 */
#include "PluggedMonitors.h"

#include <xcb/randr.h>
#include <xcb/xcb.h>

#include <cstdlib>

namespace {

// Sends a request and waits for its reply. xcb allocates replies with malloc(), hence std::free.
// No place for an error is passed, so a request that fails gives a null pointer.
template<auto ask, auto answer, class... Arguments>
auto question(xcb_connection_t* connection, Arguments... arguments) {
    auto* reply = answer(connection, ask(connection, arguments...), nullptr);
    return std::unique_ptr<std::remove_pointer_t<decltype(reply)>, decltype(&std::free)>(reply, std::free);
}

} // namespace

struct PluggedMonitors::Server {
    // The output with the one CRTC that can drive it.
    struct Output {
        xcb_randr_output_t name;
        xcb_randr_crtc_t crtc;
    };

    // Without a connection the list of outputs stays empty, which hasServer() reports as false.
    Server() {
        if (xcb_connection_has_error(connection.get()))
            return;
        root = xcb_setup_roots_iterator(xcb_get_setup(connection.get())).data->root;
        const auto resources =
            question<xcb_randr_get_screen_resources_current, xcb_randr_get_screen_resources_current_reply>(
                connection.get(), root);
        const auto* const names = xcb_randr_get_screen_resources_current_outputs(resources.get());
        for (int i = 0; i < resources->num_outputs; ++i) {
            const auto info = question<xcb_randr_get_output_info, xcb_randr_get_output_info_reply>(
                connection.get(), names[i], resources->config_timestamp);
            const std::string text(reinterpret_cast<const char*>(xcb_randr_get_output_info_name(info.get())),
                                   info->name_len);
            // The name has to carry the output's own position, such as DUMMY2 at index 2. An
            // ordinary server's outputs have other names and are left alone. With a single CRTC
            // there is nothing to choose later.
            if (text == "DUMMY" + std::to_string(i) && info->num_crtcs == 1)
                outputs.push_back({names[i], *xcb_randr_get_output_info_crtcs(info.get())});
        }
        // Modes are found by their size alone, and the last that fits wins. The id stays 0 when
        // none does.
        const auto* const modes = xcb_randr_get_screen_resources_current_modes(resources.get());
        for (int i = 0; i < resources->num_modes; ++i)
            if (modes[i].width == width && modes[i].height == height)
                mode = modes[i].id;
        // Makes the desktop four monitors wide, 4096 by 768 pixels, so a whole monitor fits at
        // places from 0 to 3072. The last two numbers are its size in millimetres.
        if (!outputs.empty())
            xcb_randr_set_screen_size(connection.get(), root, 4 * width, height, 1000, 200);
    }

    // The 0 lets the server create the atom if it doesn't know it yet. An empty string replaces
    // the old EDID with one of no bytes.
    void identify(const Output& output, const std::string& edid) const {
        constexpr std::string_view property = "EDID";
        const auto atom = question<xcb_intern_atom, xcb_intern_atom_reply>(
            connection.get(), std::uint8_t(0), std::uint16_t(property.size()), property.data());
        xcb_randr_change_output_property(connection.get(), output.name, atom->atom, XCB_ATOM_INTEGER, 8,
                                         XCB_PROP_MODE_REPLACE, std::uint32_t(edid.size()), edid.data());
    }

    // XCB_NONE as the mode switches the CRTC off. RandR then demands an empty list of outputs,
    // hence the count of 0 instead of 1.
    void configure(const Output& output, int left, xcb_randr_mode_t newMode) const {
        question<xcb_randr_set_crtc_config, xcb_randr_set_crtc_config_reply>(
            connection.get(), output.crtc, xcb_timestamp_t(XCB_CURRENT_TIME), xcb_timestamp_t(XCB_CURRENT_TIME),
            std::int16_t(left), std::int16_t(0), newMode, std::uint16_t(XCB_RANDR_ROTATION_ROTATE_0),
            std::uint32_t(newMode ? 1 : 0), &output.name);
        // The server looks what is connected when somebody asks.
        question<xcb_randr_get_screen_resources, xcb_randr_get_screen_resources_reply>(connection.get(), root);
    }

    // xcb_connect() returns an object even when it fails, so the error has to be asked for, and
    // the object has to be disconnected in either case.
    std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> connection{xcb_connect(nullptr, nullptr),
                                                                            xcb_disconnect};
    xcb_window_t root = 0;
    std::vector<Output> outputs;
    xcb_randr_mode_t mode = 0;
};

PluggedMonitors::PluggedMonitors()
    : _server(std::make_unique<Server>()) {}

PluggedMonitors::~PluggedMonitors() = default;

bool PluggedMonitors::hasServer() const {
    return !_server->outputs.empty();
}

void PluggedMonitors::plug(int output, int left, const std::string& edid) {
    const Server::Output& place = _server->outputs.at(std::size_t(output));
    // The EDID goes first, so that programs which hear of the new monitor already find the right
    // one.
    _server->identify(place, edid);
    // RandR refuses a mode that the output doesn't list, so it has to be added before configure()
    // uses it.
    xcb_randr_add_output_mode(_server->connection.get(), place.name, _server->mode);
    _server->configure(place, left, _server->mode);
}

// Unlike switchOff() alone, this takes the EDID away, too. That request has no reply, so finish()
// has to wait for it.
void PluggedMonitors::unplug(int output) {
    switchOff(output);
    _server->identify(_server->outputs.at(std::size_t(output)), {});
    finish();
}

void PluggedMonitors::switchOff(int output) {
    _server->configure(_server->outputs.at(std::size_t(output)), 0, XCB_NONE);
}

void PluggedMonitors::setPrimary(int output) {
    xcb_randr_set_output_primary(_server->connection.get(), _server->root,
                                 output < 0 ? XCB_NONE : _server->outputs.at(std::size_t(output)).name);
    finish();
}

void PluggedMonitors::finish() {
    question<xcb_get_input_focus, xcb_get_input_focus_reply>(_server->connection.get()); // answered after all before it
}

// Returns the red ramp, then green, then blue, in one row: with 256 steps a channel that makes 768
// values.
std::vector<std::uint16_t> PluggedMonitors::table(int output) const {
    const auto ramps = question<xcb_randr_get_crtc_gamma, xcb_randr_get_crtc_gamma_reply>(
        _server->connection.get(), _server->outputs.at(std::size_t(output)).crtc);
    std::vector<std::uint16_t> table;
    for (const std::uint16_t* const ramp :
         {xcb_randr_get_crtc_gamma_red(ramps.get()), xcb_randr_get_crtc_gamma_green(ramps.get()),
          xcb_randr_get_crtc_gamma_blue(ramps.get())})
        table.insert(table.end(), ramp, ramp + ramps->size);
    return table;
}

// Takes the order that table() returns. The table must not be empty, and a third of it has to be
// the CRTC's own ramp size, or the server refuses it.
void PluggedMonitors::loadTable(int output, const std::vector<std::uint16_t>& table) {
    const std::size_t size = table.size() / 3;
    xcb_randr_set_crtc_gamma(_server->connection.get(), _server->outputs.at(std::size_t(output)).crtc,
                             std::uint16_t(size), &table[0], &table[size], &table[2 * size]);
    finish();
}
