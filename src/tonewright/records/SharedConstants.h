#pragma once

#include <QLatin1String>

// Texts that several rooms write into documents and profiles, or look for in them.

// Calibration standards of instruments, as documents name them
inline constexpr QLatin1String cxfCalibrationCorvaneStandard{"YKGA"};
inline constexpr QLatin1String cxfCalibrationOldCorvane{"YKDI"};
inline constexpr QLatin1String cxfCalibrationOldOstwick{"OWDI"};
inline constexpr QLatin1String cxfCalibrationNIST{"NIST"};
inline constexpr QLatin1String cxfCalibrationREFERENCE{"Reference"};

// The metadata of a profile that the application made. The creator's letter case doesn't count, the type's does.
inline constexpr QLatin1String CREATOR_NAME_STRING{"CreatorApp"};
inline constexpr QLatin1String CREATOR_NAME_VALUE{"Chromaforge"};
inline constexpr QLatin1String CREATOR_TYPE_STRING{"CreatorType"};
inline constexpr QLatin1String OBC_CREATOR_TYPE_STRING{"OBCPrinter"};

// Illuminants of the data analysis
inline constexpr QLatin1String g_ILLUMINANT_D50{"D50"};
inline constexpr QLatin1String g_ILLUMINANT_D65{"D65"};

// The spectra of the 24-patch reference chart
inline constexpr QLatin1String SWATCHBAY24_CXF_RESOURCE{":/text/swatchbay24_spectral.cxf"};

// A one-line message in the middle of a label
inline constexpr QLatin1String HTM_CENTER_TXT{"<table><tr><td align=\"center\">%1</td></tr></table>"};
