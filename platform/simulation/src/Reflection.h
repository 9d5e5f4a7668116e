#pragma once

#include <simulation/instrument.h>

#include <span>

namespace simulation {

// Reads a printed chart under the lamps of an instrument. The small scatter of its readings is the same in every run.
class PaperReader {
public:
    PaperReader(const Scene& scene, const std::string& serialNumber)
        : _scene(scene)
        , _serialNumber(serialNumber) {}

    // One representation for each lamp: "M0", "M1", "M2".
    Reading read(const std::vector<double>& inks, const Place& place, std::span<const std::string> lamps);
    // Of something that is no patch of the chart.
    Reading read(const Spectrum& reflectance, const Place& place, std::span<const std::string> lamps);

private:
    Representation representation(Spectrum reflectance, const Place& place, const std::string& lamp);

    const Scene& _scene;
    const std::string _serialNumber;
    std::map<Place, unsigned> _counts;
};

// Row and column on every representation, for instruments that know where they are.
void addPosition(Reading& reading, const Place& place);

} // namespace simulation
