#pragma once

#include <simulation/instrument.h>

#include <optional>

namespace simulation {

// What a display instrument sees: the colour that its measuring command brings along from the screen, unless its user
// said what lies under it. When no screen shows it anything, it looks at white paper.
class ScreenView {
public:
    bool act(const std::string& action, const std::vector<std::string>& arguments); // "screen r g b", "screen probe"
    Spectrum light(const Scene& scene, const Command& command) const;

private:
    std::optional<PanelDrive> _fixed;
};

Reading emissive(const Spectrum& light, bool withSpectrum);
Reading ambient(const Scene& scene, bool withSpectrum);
Representation spectral(const Spectrum& samples);

} // namespace simulation
