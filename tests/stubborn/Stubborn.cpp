/*
 * Lets a test provoke the troubles a plug-in can cause its host: failing, busy, throwing or
 * hanging while it opens, and throwing, detaching or hanging on a command. Polls and answered
 * commands are counted, so a test can see that the plug-in still works.
 */
#include "framework/DevicePlugin.h"

#include <simulation/settings.h>

#include <unistd.h>

using namespace CorvaneDevice;

// A plug-in that misbehaves on demand. The instrument's serial number says how its opening goes.
class Stubborn final : public DevicePlugin {
public:
    using DevicePlugin::DevicePlugin;

private:
    // Counted on from 2: BusyOnce is 3, Hangs is 6. Other numbers, such as 1, open at once.
    enum Opening { Fails = 2, BusyOnce, AlwaysBusy, Throws, Hangs };

    DevicePluginConnectResult connect() override {
        const int opening = std::stoi(simulation::attachedInstruments().at(0).serialNumber);
        if (opening == AlwaysBusy || (opening == BusyOnce && ++_tries == 1))
            return DevicePluginConnectRetry;
        // An int, which a handler for std::exception doesn't catch.
        if (opening == Throws)
            throw 0;
        // A handled signal ends pause(), hence the loop.
        while (opening == Hangs)
            pause();
        return opening == Fails ? DevicePluginConnectFailure : DevicePluginConnectSuccess;
    }
    bool disconnect() override { return !getPluginHandlesDisconnection(); }
    double timeoutForLockInSeconds() override { return 0.05; }
    bool wantsPolling() override { return true; }
    void didPoll() override { device().setAttributeForKey(std::to_string(++_polls), "Polls"); }

    bool processCommand(const Command& command, MutableResponse& response) override {
        if (command.name() == "Throw")
            throw std::runtime_error("out of the SDK");
        if (command.name() == "Leave")
            fakeHardwareDetach();
        while (command.name() == "Hang") {
            // The answer goes out before the hang.
            response.send();
            pause();
        }
        response.setCode(++_commands);
        return true;
    }

    int _tries = 0, _polls = 0, _commands = 0;
};

DEVICE_PLUGIN_EXPORTS(Stubborn)
