/*
 * Turns light spectra into the readings that instruments report, for a screen or for the room. The
 * screen's light comes from a colour fixed by an action, else from what the command says is shown,
 * else from the scene's paper.
 */
#include "Emission.h"

#include <sstream>

namespace simulation {
namespace {

Reading reading(const char* mode, const Spectrum& light, bool withSpectrum) {
    const auto [X, Y, Z] = xyz(light);
    const double sum = X + Y + Z;
    Reading reading{mode};
    if (withSpectrum)
        reading.colors.push_back(spectral(light));
    reading.colors.push_back({"XYZ", {X, Y, Z}});
    // The values go in the order y, x, Y. Without light the sum is 0, and the check avoids
    // dividing by it.
    reading.colors.push_back({"yxY", {sum > 0 ? Y / sum : 0, sum > 0 ? X / sum : 0, Y}});
    return reading;
}

} // namespace

bool ScreenView::act(const std::string& action, const std::vector<std::string>& arguments) {
    if (action != "screen")
        return false;
    // Anything but three arguments just releases the fixed colour.
    _fixed.reset();
    if (arguments.size() == 3) {
        _fixed.emplace();
        for (int i = 0; i < 3; ++i)
            _fixed->rgb[i] = std::strtod(arguments[i].c_str(), nullptr);
    }
    return true;
}

Spectrum ScreenView::light(const Scene& scene, const Command& command) const {
    if (_fixed)
        return scene.screen(*_fixed);
    const std::string shown = command.argument("SimulatedScreen");
    if (shown.empty())
        return scene.paper();
    PanelDrive panel;
    std::istringstream numbers(shown);
    // The numbers use a decimal point whatever the global locale: "1,0,0,0.5,1" is red at
    // backlight 0.5, seen from afar.
    numbers.imbue(std::locale::classic());
    char comma;
    double fromAfar = 0;
    numbers >> panel.rgb[0] >> comma >> panel.rgb[1] >> comma >> panel.rgb[2] >> comma >> panel.backlight >> comma >>
        fromAfar;
    return scene.screen(panel, fromAfar > 0);
}

Representation spectral(const Spectrum& samples) {
    return {"Spectral", {samples.begin(), samples.end()}, {{"Range", "380,730"}}};
}

Reading emissive(const Spectrum& light, bool withSpectrum) {
    return reading("Emissive", light, withSpectrum);
}

// Y stays a luminance in every reading; the illuminance has a place of its own.
Reading ambient(const Scene& scene, bool withSpectrum) {
    Reading result = reading("Ambient", scene.ambient(), withSpectrum);
    result.colors.push_back({"LUX", {scene.settings.lux}});
    return result;
}

} // namespace simulation
