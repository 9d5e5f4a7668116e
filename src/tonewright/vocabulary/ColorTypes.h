#pragma once

#include <refrax/types.h>

#include <QVector>

// The small codes that colours and their measurements speak in. All are plain numbers as they stand in documents.

// Under which light a sample was measured.
enum eIlluminationMode : int {
    IlluminationMode_Unset = -1,
    IlluminationMode_M0 = 0, // UV included
    IlluminationMode_M1 = 1, // D50
    IlluminationMode_M2 = 2, // UV excluded
    IlluminationMode_Custom = 3,
    IlluminationMode_Ambient = 4,
    IlluminationMode_Emissive = 5,
};

// The instrument calibration that spectral data follow.
enum eDeviceCalibrationStandard : int {
    CalibrationStandard_Unset = -1,
    CalibrationStandard_Unknown = 0,
    CalibrationStandard_YKGA = 1,
    CalibrationStandard_OWDI = 2,
    CalibrationStandard_YKDI = 3,
    CalibrationStandard_NIST = 4,
    CalibrationStandard_Reference = 5,
};

enum eDeltaEType : int {
    DeltaEType_All = 0,
    DeltaEType_1976 = 1,
    DeltaEType_CMC = 2,
    DeltaEType_1994 = 3,
    DeltaEType_2000 = 4,
};

enum ChromaticAdaptationType : int {
    ChromaticAdaptationType_Bradford = 0,
    ChromaticAdaptationType_CIECAT02 = 1,
    ChromaticAdaptationType_Sharp = 2,
    ChromaticAdaptationType_CMCCAT2000 = 3,
};

// The device colour space of charts, printer profiles and their settings.
enum TestChartColorSpace : int {
    TestChartColorSpace_Unset = -1,
    TestChartColorSpace_RGB = 0,
    TestChartColorSpace_CMYK = 1,
    TestChartColorSpace_CMYKPlus1 = 2,
    TestChartColorSpace_CMYKPlus2 = 3,
    TestChartColorSpace_CMYKPlus3 = 4,
    TestChartColorSpace_CMYKPlus4 = 5,
};

// What an ICC profile describes; the values combine as flags.
enum ProfileDeviceType : int {
    ProfileDeviceType_None = 0,
    ProfileDeviceType_Display = 1,
    ProfileDeviceType_Scanner = 2,
    ProfileDeviceType_PrinterRGB = 4,
    ProfileDeviceType_PrinterCMYK = 8,
    ProfileDeviceType_PrinterCMYKPlus1 = 16,
    ProfileDeviceType_PrinterCMYKPlus2 = 32,
    ProfileDeviceType_PrinterCMYKPlus3 = 64,
    ProfileDeviceType_PrinterCMYKPlus4 = 128,
    ProfileDeviceType_DeviceLink = 256,
};

using YKColorVec_t = QVector<_YKColor*>;

namespace YKCT {

// Which device values a QColor becomes.
enum DevDependentColorSpace_e : int {
    DevDependentColorSpace_None = 0,
    DevDependentColorSpace_CMYK = 1,
    DevDependentColorSpace_RGB = 2,
};

} // namespace YKCT
