#pragma once

#include "display/Calibration.h"
#include "display/DisplayTables.h"

// The ICC profile of a calibrated display, complete but for its name and what callers put inside.
class DisplayProfile {
public:
    // `veil` is the light that the room adds to every colour, in cd/m2.
    DisplayProfile(const CalibratedDisplay& display, const DisplayParams& params, const Triple& veil);

    void save(const std::string& path, const _YKNameValueMap* metadata, std::string_view cxf) const;

private:
    void addTables(std::initializer_list<int> intents, const ColourView& view);

    ProfileWriter writer;
    std::array<std::optional<Matrix3>, 2> lightMatrices; // of the tables to the device, perceptual and colorimetric
};
