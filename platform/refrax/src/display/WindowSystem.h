#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// A connected monitor, as the window system sees it.
struct Output {
    std::string connector;     // such as "HDMI-1"
    std::string edid;          // empty when the monitor says nothing about itself
    std::array<int, 4> area{}; // left, top, width, height
    double refreshRate = 0;
    bool primary = false;
    std::uint32_t handle = 0; // the window system's own
    bool isOn = true;         // or only connected
    bool isDesktops = false;  // the desktop keeps its ramps, and loads its profile: see GnomeDesktop.h
};

// Red, green and blue one after the other, each as long as the others.
using Ramps = std::vector<std::uint16_t>;

// All that the engine asks of the window system. Tests put synthetic outputs here.
struct WindowSystem {
    std::function<std::vector<Output>()> outputs;  // none without a window system
    std::function<Ramps(const Output&)> readRamps; // empty where the graphics card has none
    std::function<bool(const Output&, const Ramps&)> writeRamps;
    // The profile that other programs see for a screen, by its number.
    std::function<std::string(int screen)> readProfile;
    std::function<void(int screen, std::string_view profile)> publishProfile; // an empty one takes it back
    // The desktop's colour service: see ColourService.h.
    std::function<bool(const Output&, const std::string& path, std::string_view profile)> assignProfile;
    std::function<std::shared_ptr<void>(const Output&)> suspendProfile;
    // The profile that a desktop which loads it by itself has for the display; none elsewhere.
    std::function<std::optional<std::string>(const Output&)> desktopsProfile;
    std::function<std::uint32_t(const Output&)> nightTemperature; // of the colours that it makes of that; else 0
    // A text that lasts as long as the session: see Places.h.
    std::function<std::string()> readNotes;
    std::function<void(std::string_view)> writeNotes;

    std::vector<std::string> numbered{}; // hardware ids of all displays so far, in the order of their numbers

    static WindowSystem xServer();
    static WindowSystem& current(); // the X server, until somebody replaces it
};
