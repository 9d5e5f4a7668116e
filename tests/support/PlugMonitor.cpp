// By hand what PluggedMonitors does for tests.

#include "MonitorEdid.h"
#include "PluggedMonitors.h"

#include <cstdio>
#include <cstdlib>

int main(int argc, char** argv) {
    PluggedMonitors monitors;
    if (argc < 3 || !monitors.hasServer()) {
        std::fputs("On the server of tools/with-screens:\n"
                   "  plug_monitor OUTPUT LEFT [NAME [SERIAL]]   a monitor at this place, which tells what it is\n"
                   "  plug_monitor OUTPUT off\n"
                   "  plug_monitor OUTPUT primary                -1 for none\n",
                   stderr);
        return 2;
    }
    // atoi() gives 0 for a word that isn't a number, which means the first output.
    const int output = std::atoi(argv[1]);
    // Anything but the two words is read as LEFT. Without NAME the EDID is empty, so the monitor
    // doesn't tell what it is; SERIAL counts only after a NAME.
    if (const std::string what = argv[2]; what == "off")
        monitors.unplug(output);
    else if (what == "primary")
        monitors.setPrimary(output);
    else
        monitors.plug(output, std::atoi(argv[2]),
                      argc > 3 ? monitorEdid("KMN", 0x2500, 0, argv[3], argc > 4 ? argv[4] : "") : "");
}
