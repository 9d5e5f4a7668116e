#pragma once

#include <simulation/instrument.h>

#include <ctime>
#include <span>

namespace simulation {

// Reads a printed chart under the lamps of an instrument, with a small scatter.
class PaperReader {
public:
    PaperReader(const Scene& scene, const std::string& serialNumber)
        : _scene(scene)
        , _serialNumber(serialNumber)
        , _firstCount(scene.settings.repeats ? 0 : 1000 * unsigned(std::time(nullptr))) {}

    // One representation for each lamp: "M0", "M1", "M2".
    Reading read(const std::vector<double>& inks, const Place& place, std::span<const std::string> lamps);
    // Of something that is no patch of the chart.
    Reading read(const Spectrum& reflectance, const Place& place, std::span<const std::string> lamps);

private:
    Representation representation(Spectrum reflectance, const Place& place, const std::string& lamp);

    const Scene& _scene;
    const std::string _serialNumber;
    const unsigned _firstCount; // another one in each run, unless runs repeat each other
    std::map<Place, unsigned> _counts;
};

// Row and column on every representation, for instruments that know where they are.
void addPosition(Reading& reading, const Place& place);

} // namespace simulation
