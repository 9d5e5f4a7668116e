#pragma once

#include "colour/SpectralRange.h"
#include "records/ChartEnums.h"
#include "vocabulary/ColorTypes.h"

#include <refrax/science.h>

// Spectra of files that do without the ends of the standard range.
inline constexpr YKCT::SpectralRange CGATSShortRange{31, 400.0, 10.0};

inline constexpr CGATSVersion CGATSVersion_Unknown = CGATSVersion(-1);

// What a CGATS file is to hold and how its numbers are written. Only the custom export follows all of it.
struct CGATSOptionsInfo {
    CGATSVersion selectedCGATSVersion = CGATSVersion_ChromaforgeSpectral;
    eIlluminationMode selectedMeasurementCondition = IlluminationMode_Unset; // unset: all that were measured

    // For L*a*b* and L*C*h from spectra
    YKIlluminantType illuminant = YK_ILLUMINANT_D50;
    YKObserverType observer = 0; // 0: 2 degrees, 1: 10 degrees

    bool writeSampleID = true;
    bool writeSAMPLE_NAME = true;
    bool writeSAMPLE_NAMELocationCode = true; // where the patch stands, in place of its name
    bool writeXYZ = false;
    bool writexyY = false;
    bool writeInkColorValues = true;
    bool writeLab = false;
    bool writeLch = false;
    bool writeSpectrum = true;
    bool writeDensity = false;    // of the status that the settings name
    bool writeMinusPaper = false; // densities relative to the paper

    bool usePeriodSeparator = true; // else a comma
    bool use0_1Scale = true;        // else percent
    bool use380_730Range = true;    // else 400 to 700 nm

    bool operator==(const CGATSOptionsInfo&) const = default;
};
