// A desktop that keeps the monitors to itself. The test plays it, and the colour service, on a message bus of its own.
#include "display/GnomeDesktop.h"
#include "display/ColourService.h"
#include "display/VideoTable.h"
#include "refrax_profile/Fixtures.h"
#include "support/MonitorEdid.h"
#include "support/Programs.h"

#include <systemd/sd-bus.h>

#include <atomic>
#include <csignal>
#include <cstring>
#include <thread>

using testing::ElementsAre;

namespace {

// Its place in the list matters: the CRTC number and the answers are worked out from it. The ramps
// hold the three channels one after another, each a third of the whole.
struct Monitor {
    std::string connector;
    int left;
    bool isOn = true;
    Ramps ramps{};
};

// The connector goes into the EDID, so each monitor has its own and a test can build the expected
// one again.
std::string edidOf(const std::string& connector) {
    return monitorEdid("NVQ", 0x1234, 7, connector, "7");
}

Output outputAt(int left, const std::string& connector) {
    Output output;
    output.connector = connector;
    output.area = {left, 0, 100, 100};
    return output;
}

// The fields below are read on the bus thread without a lock, so a test may change them only
// between calls to the code it tests, never during one.
class Desktop {
public:
    Desktop() {
        char address[256] = "", process[32] = "";
        // The daemon prints its address and then its process number, a line each. Reading them
        // also waits until it has started.
        EXPECT_TRUE(std::fgets(address, sizeof address, _daemon) && std::fgets(process, sizeof process, _daemon));
        _process = std::atoi(process);
        // fgets keeps the line's end, which would otherwise become part of the address.
        address[std::strcspn(address, "\n")] = '\0';
        // Session and system bus are both this one daemon, so the monitors and the profiles can be
        // served over a single connection. This must come before the bus is opened, which looks
        // the address up here.
        for (const char* const variable : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"})
            setenv(variable, address, true);
        EXPECT_GE(sd_bus_open_user(&_bus), 0);
        // As a fallback on the root it gets the calls for every object path, whatever the client
        // asks about.
        sd_bus_add_fallback(_bus, nullptr, "/", answer, this);
        // The names are taken before the thread starts, so the connection is never used by two
        // threads at once.
        for (const char* const name : {"org.gnome.Mutter.DisplayConfig", "org.freedesktop.ColorManager"})
            EXPECT_GE(sd_bus_request_name(_bus, name, 0), 0);
        // Zero means that nothing was waiting. The wait then ends after 20 ms at the latest, so
        // that the end is noticed soon.
        _thread = std::thread([this] {
            while (!_isOver)
                if (sd_bus_process(_bus, nullptr) == 0)
                    sd_bus_wait(_bus, 20'000);
        });
    }
    ~Desktop() {
        // The thread has to be gone before its connection is closed.
        _isOver = true;
        _thread.join();
        sd_bus_flush_close_unref(_bus);
        // A process number of 0 would send the signal to the test's own process group.
        if (_process > 0)
            kill(_process, SIGTERM);
        // This waits for the daemon to exit, so the signal must come first.
        pclose(_daemon);
        for (const char* const variable : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"})
            unsetenv(variable);
    }

    std::vector<Monitor> monitors;
    std::uint32_t serial = 5;
    std::vector<std::string> assigned; // to which display, and which by its name
    std::string profile;               // the file of the one that it has
    // An int and not a bool, as sd-bus takes a "b" as an int.
    int isEnabled = 1;

private:
    // Chooses by the method's name alone, not by interface or path. A handler that returns false
    // has its half-written reply dropped and an error sent instead; the 1 tells sd-bus that the
    // call is dealt with.
    static int answer(sd_bus_message* message, void* desktop, sd_bus_error*) {
        auto& self = *static_cast<Desktop*>(desktop);
        const std::string method = sd_bus_message_get_member(message);
        sd_bus_message* reply = nullptr;
        sd_bus_message_new_method_return(message, &reply);
        const bool isAnswered = method.ends_with("Gamma")  ? self.answerRamps(message, reply)
                                : method == "GetResources" ? self.describe(reply)
                                                           : self.answerProfile(method, message, reply);
        if (isAnswered)
            sd_bus_send(nullptr, reply, nullptr);
        else
            sd_bus_reply_method_errorf(message, SD_BUS_ERROR_ACCESS_DENIED, "refused");
        sd_bus_message_unref(reply);
        return 1;
    }

    // The reply is the serial, the CRTCs, the outputs, the modes (none here) and the largest size.
    // Each monitor has a CRTC of its own, even one that is off.
    bool describe(sd_bus_message* reply) const {
        sd_bus_message_append(reply, "u", serial);
        sd_bus_message_open_container(reply, 'a', "(uxiiiiiuaua{sv})");
        for (std::size_t i = 0; i < monitors.size(); ++i)
            sd_bus_message_append(reply, "(uxiiiiiuaua{sv})", numberOf(i), std::int64_t(40), monitors[i].left, 0, 100,
                                  100, 0, 0, 0, 0);
        sd_bus_message_close_container(reply);
        sd_bus_message_open_container(reply, 'a', "(uxiausauaua{sv})");
        for (std::size_t i = 0; i < monitors.size(); ++i) {
            const std::string edid = edidOf(monitors[i].connector);
            sd_bus_message_open_container(reply, 'r', "uxiausauaua{sv}");
            // The third value is the CRTC's place in the list above, not its number: 1 for the
            // second monitor, -1 for one that is off.
            sd_bus_message_append(reply, "uxiausauau", 9, std::int64_t(50), monitors[i].isOn ? int(i) : -1, 1, 0,
                                  monitors[i].connector.c_str(), 0, 0);
            // The dictionary is opened by hand so that the EDID's bytes can be added as one array.
            sd_bus_message_open_container(reply, 'a', "{sv}");
            sd_bus_message_append(reply, "{sv}", "vendor", "s", "NVQ");
            sd_bus_message_open_container(reply, 'e', "sv");
            sd_bus_message_append(reply, "s", "edid");
            sd_bus_message_open_container(reply, 'v', "ay");
            sd_bus_message_append_array(reply, 'y', edid.data(), edid.size());
            // Closes the variant, its entry, the dictionary and the output, innermost first.
            for (int level = 0; level < 4; ++level)
                sd_bus_message_close_container(reply);
        }
        sd_bus_message_close_container(reply);
        return sd_bus_message_append(reply, "a(uxuudu)ii", 0, 32767, 32767) >= 0;
    }

    // Reads and writes share this. An outdated serial is refused, so a client has to ask for the
    // resources again once it has changed.
    bool answerRamps(sd_bus_message* message, sd_bus_message* reply) {
        std::uint32_t given = 0, number = 0;
        sd_bus_message_read(message, "uu", &given, &number);
        const auto isIt = [&](const Monitor& one) { return numberOf(std::size_t(&one - monitors.data())) == number; };
        const auto monitor = std::ranges::find_if(monitors, isIt);
        if (given != serial || monitor == monitors.end())
            return false;
        Ramps& ramps = monitor->ramps;
        // A request to read has only the serial and the number; one to write brings three arrays
        // as well.
        const bool isAsked = !sd_bus_message_has_signature(message, "uuaqaqaq");
        for (std::size_t channel = 0; channel < 3; ++channel) {
            const std::size_t steps = ramps.size() / 3;
            if (isAsked) {
                sd_bus_message_append_array(reply, 'q', ramps.data() + channel * steps, steps * 2);
                continue;
            }
            const void* data = nullptr;
            std::size_t size = 0;
            sd_bus_message_read_array(message, 'q', &data, &size);
            // Sizes are in bytes, two for each step: a ramp of 1024 steps takes 2048. Any other
            // length is refused.
            if (size != steps * 2)
                return false;
            std::memcpy(ramps.data() + channel * steps, data, size);
        }
        return true;
    }

    bool answerProfile(const std::string& method, sd_bus_message* message, sd_bus_message* reply) {
        const char *first = "", *second = "";
        const std::string object = sd_bus_message_get_path(message);
        if (method == "GetDevicesByKind")
            return sd_bus_message_append(reply, "ao", 1, "/monitor") >= 0;
        // Every id is found, and its object path is made from it: "a-b" becomes "/a_b", since
        // D-Bus paths allow no hyphens.
        if (method == "CreateProfileWithFd" || method == "FindProfileById") {
            sd_bus_message_read(message, "s", &first);
            std::string profile = '/' + std::string(first);
            std::ranges::replace(profile, '-', '_');
            return sd_bus_message_append(reply, "o", profile.c_str()) >= 0;
        }
        // The device's path is followed directly by the profile's, as in "/monitor/icc_...".
        if (method == "MakeProfileDefault") {
            sd_bus_message_read(message, "o", &first);
            assigned.push_back(object + first);
        } else if (method == "Get") {
            sd_bus_message_read(message, "ss", &first, &second);
            const std::string_view name = second;
            // The one device belongs to the first monitor, so there must be one. With a count of 0
            // the "/profile" is left unused, and any other property is answered with the file's
            // path.
            const int status =
                name == "Metadata"   ? sd_bus_message_append(reply, "v", "a{ss}", 2, "OutputPriority", "primary",
                                                             "XRANDR_name", monitors[0].connector.c_str())
                : name == "Enabled"  ? sd_bus_message_append(reply, "v", "b", isEnabled)
                : name == "Profiles" ? sd_bus_message_append(reply, "v", "ao", profile.empty() ? 0 : 1, "/profile")
                                     : sd_bus_message_append(reply, "v", "s", profile.c_str());
            return status >= 0;
        }
        return true;
    }

    // Depends on the serial too: the second monitor is 51 at serial 5 and 61 at serial 6, so old
    // numbers stop working.
    std::uint32_t numberOf(std::size_t monitor) const { return serial * 10 + std::uint32_t(monitor); }

    // With exec the daemon takes the shell's place, so closing the pipe waits for the daemon
    // itself.
    std::FILE* _daemon = popen("exec dbus-daemon --session --nofork --print-address=1 --print-pid=1", "r");
    pid_t _process = 0;
    sd_bus* _bus = nullptr;
    std::atomic<bool> _isOver = false;
    std::thread _thread;
};

} // namespace

TEST(GnomeDesktop, KnowsTheMonitorsAndTheirRamps) {
    Desktop desktop;
    desktop.monitors = {
        {"DP-1", 0, true, linearTable()}, {"DP-2", 1600, true, resampled(linearTable(), 1024)}, {"DP-3", 0, false}};
    // Newer X servers there know the monitors' names, older ones only their places.
    for (const std::array names : {std::array{"DP-2", "DP-1"}, std::array{"XWAYLAND1", "XWAYLAND0"}}) {
        // The X outputs keep their order, and the monitor that is off comes after them. XWAYLAND1
        // can only be matched with DP-2 by its left edge, 1600.
        const std::vector<Output> outputs = GnomeDesktop::recognise({outputAt(1600, names[0]), outputAt(0, names[1])});
        ASSERT_EQ(outputs.size(), 3u);
        for (std::size_t i = 0; i < outputs.size(); ++i) {
            const std::string connector = std::array{"DP-2", "DP-1", "DP-3"}[i];
            EXPECT_EQ(outputs[i].connector, connector);
            EXPECT_EQ(outputs[i].edid, edidOf(connector));
            EXPECT_EQ(outputs[i].isOn, connector != "DP-3");
        }

        // The outputs were recognised under the old serial, so the write below succeeds only if
        // the new one is fetched first.
        ++desktop.serial; // a monitor has come and gone
        const Ramps wanted(3 * 1024, 777);
        EXPECT_TRUE(GnomeDesktop::writeRamps(outputs[0], wanted));
        EXPECT_EQ(GnomeDesktop::readRamps(outputs[0]), wanted);
        EXPECT_EQ(GnomeDesktop::readRamps(outputs[1]), linearTable());
        EXPECT_FALSE(GnomeDesktop::writeRamps(outputs[1], wanted)) << "too long";
        EXPECT_TRUE(GnomeDesktop::readRamps(outputs[2]).empty()) << "it is off";
    }
}

TEST(GnomeDesktop, IsntEverywhere) {
    // No bus can be reached there, and the output has to come back as it was.
    setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", true);
    const std::vector<Output> outputs = GnomeDesktop::recognise({outputAt(0, "XWAYLAND0")});
    ASSERT_EQ(outputs.size(), 1u);
    EXPECT_EQ(outputs[0].connector, "XWAYLAND0");
    EXPECT_FALSE(outputs[0].isDesktops);
    unsetenv("DBUS_SESSION_BUS_ADDRESS");
}

TEST(ColourService, KnowsAProfileByAllItsNames) {
    Desktop desktop;
    desktop.monitors = {{"DP-1", 0}};
    Output output = outputAt(0, "DP-1");
    const Output another = outputAt(100, "DP-2");
    const TemporaryFolder folder;
    std::string content = displayProfile(4, ToneCurve::srgb());
    // Bytes 84 to 99 of an ICC header hold the profile's ID. The text has exactly 16 characters,
    // so nothing after it moves.
    content.replace(84, 16, "an embedded name");
    const std::string file = folder.save("p.icc", content);
    // md5sum prints 32 hex digits before anything else. The other name is the header's 16 bytes in
    // hex: "an" gives 616e.
    const std::string byFile = "/monitor/icc_" + outputOf("md5sum < " + file).substr(0, 32),
                      byHeader = "/monitor/icc_616e20656d626564646564206e616d65";
    EXPECT_TRUE(ColourService::assignProfile(output, file, content));
    EXPECT_THAT(desktop.assigned, ElementsAre(byFile, byHeader));
    // The service's only device is named DP-1, so neither DP-2 nor an output without a name finds
    // one.
    EXPECT_FALSE(ColourService::assignProfile(another, file, content));
    EXPECT_FALSE(ColourService::assignProfile(outputAt(0, ""), file, content));

    output.isDesktops = true; // GNOME
    desktop.assigned.clear();
    EXPECT_TRUE(ColourService::assignProfile(output, file, content));
    EXPECT_THAT(desktop.assigned, ElementsAre(byFile));

    // Empty means that the display has no profile; nullopt means that this can't be told, as for
    // an unknown display or a file that can't be read.
    EXPECT_EQ(ColourService::profileOf(output), "");
    desktop.profile = file;
    EXPECT_EQ(ColourService::profileOf(output), content);
    EXPECT_EQ(ColourService::profileOf(another), std::nullopt);
    desktop.profile = "/another/user's.icc";
    EXPECT_EQ(ColourService::profileOf(output), std::nullopt);
    // The listed file still can't be read, so the empty answer shows that being disabled counts
    // first.
    desktop.isEnabled = 0;
    EXPECT_EQ(ColourService::profileOf(output), "") << "though it is listed still";
}
