/*
 * Makes readings of paper, with one representation for each lamp. The reflectance comes from the
 * printer's inks or straight from the caller, gets its scatter and becomes a spectral colour
 * marked with its lamp.
 */
#include "Reflection.h"

#include "Emission.h"

#include <random>

namespace simulation {

Reading PaperReader::read(const std::vector<double>& inks, const Place& place, std::span<const std::string> lamps) {
    Reading reading{"Reflective"};
    for (const std::string& lamp : lamps)
        reading.colors.push_back(representation(_scene.settings.printer.reflectance(inks, lamp != "M2"), place, lamp));
    return reading;
}

Reading PaperReader::read(const Spectrum& reflectance, const Place& place, std::span<const std::string> lamps) {
    Reading reading{"Reflective"};
    for (const std::string& lamp : lamps)
        reading.colors.push_back(representation(reflectance, place, lamp));
    return reading;
}

Representation PaperReader::representation(Spectrum reflectance, const Place& place, const std::string& lamp) {
    // The count grows with each lamp and each repeat at a place, so no two of them share a seed,
    // yet the same sequence of readings scatters alike in a run that starts from the same count.
    std::seed_seq seed{unsigned(std::atoll(_serialNumber.c_str())), unsigned(place.page), unsigned(place.row),
                       unsigned(place.column), _firstCount + _counts[place]++};
    std::mt19937 random(seed);
    for (double& sample : reflectance)
        sample *= 1 + 0.001 * (2. * random() / std::mt19937::max() - 1);
    Representation color = spectral(reflectance);
    color.attributes["Illumination"] = lamp;
    return color;
}

void addPosition(Reading& reading, const Place& place) {
    for (Representation& color : reading.colors) {
        color.attributes["Row"] = std::to_string(place.row);
        color.attributes["Column"] = std::to_string(place.column);
    }
}

} // namespace simulation
