#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Monitors that come and go on the server of tools/with-screens: 1024 pixels wide and 768 high, on the outputs DUMMY0
// to DUMMY15. The first has one from the start.
class PluggedMonitors {
public:
    static constexpr int width = 1024, height = 768;

    PluggedMonitors();
    ~PluggedMonitors();

    bool hasServer() const;                                        // false on any other one
    void plug(int output, int left, const std::string& edid = {}); // at this place of the desktop, or to there
    void unplug(int output);
    void switchOff(int output);  // as the desktop does: it is still connected
    void setPrimary(int output); // -1 for none

    // What the graphics card does with red, green and blue, whoever has told it to.
    std::vector<std::uint16_t> table(int output) const;
    void loadTable(int output, const std::vector<std::uint16_t>& table);

private:
    struct Server;
    void finish();

    const std::unique_ptr<Server> _server;
};
