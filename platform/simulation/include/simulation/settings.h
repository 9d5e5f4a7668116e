#pragma once

#include <simulation/ink.h>
#include <simulation/light.h>

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace simulation {

struct InstrumentSettings {
    // The group's: "Sondor", "Gantrel", "Feedra", "lucern3"; behind the device service also "lucern2", "pdl",
    // "ColorPindle", "tk560".
    std::string name;
    std::string serialNumber = {};
    bool attached = true;
    int generation = 2;
    bool ultravioletCut = false;
    bool large = false;
    bool m1 = true;
    int number = 1;                  // among the groups of that name
    int vendorId = 0, productId = 0; // on the bus; by default those that its plug-in declares

    std::string path() const { return "sim:" + name + ":" + std::to_string(number); }
    std::string pipeName() const { return number == 1 ? name : name + ":" + std::to_string(number); }
};

struct MonitorSettings {
    int screen = 0; // that plays it: the engine's number of that display
    std::string model = "KM2505";
    std::string serialNumber = "SIM00000001";
    std::string firmware = "1.2";
    bool attached = true; // its USB cable
    std::string memory;   // file that keeps its presets from day to day, beside the settings; empty: it forgets
};

// A monitor of another maker, or a built-in display.
struct OtherMonitorSettings {
    std::string name, manufacturer, serialNumber;
    int screen = 0; // that plays it: the engine's number of that display
    int input = 1;  // where the computer is connected to the vendor's monitor, as its control library counts
};

// The list of what is simulated. Without its file nothing is.
struct Settings {
    bool local = false; // instruments run in the program itself, not behind the device service
    bool automaticOperator = true;
    double pace = 2;     // seconds between the operator's actions
    double speed = 1;    // factor on all delays
    bool repeats = true; // the small scatter of reflective readings is the same in every run
    std::string sheet;   // chart file, or a folder whose newest one counts

    std::vector<InstrumentSettings> instruments;
    std::optional<MonitorSettings> monitor;
    std::optional<OtherMonitorSettings> ddcMonitor, vendorMonitor, builtInDisplay;
    DisplayModel display;
    double reflection = 0.01; // share of the ambient light that the screen throws back at a viewer
    // The light in the corners, as a share of that in the middle: top left, top right, bottom left, bottom right.
    std::array<double, 4> corners{1, 1, 1, 1};
    double lux = 200, kelvin = 5000;
    Printer printer;
    double patchWidth = 8, patchHeight = 8; // mm, for charts that name no size
};

// SimulatedInstruments.ini in the user's configuration folder, or the file that YK_SIMULATED_INSTRUMENTS names.
std::string settingsFile();
Settings readSettings(const std::string& file);
// As that file has them now: "Attached=false" pulls the plug while programs run.
std::vector<InstrumentSettings> attachedInstruments();
bool isAttached(const InstrumentSettings& instrument);

} // namespace simulation
