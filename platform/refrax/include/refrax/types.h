#pragma once

// What every call of the colour engine shares. The functions have C linkage; objects are opaque, reference-counted
// handles. What a create, copy, convert or transform call returns belongs to the caller; what is borrowed says so.
// Every function accepts null handles (status 27, neutral result) and writes its status on every path.

using RFStatus = int;

enum : RFStatus {
    YK_OK = 0,
    YK_FAILURE = 1,
    YK_WHITE_POINT_ERROR = 11,
    YK_TARGET_NOT_RECOGNISED = 14,
    YK_BAD_PARAMETER = 27,
    YK_MISSING_TAG = 32,
    YK_NOT_SUPPORTED = 46,
    YK_NOT_INITIALISED = 47,
    YK_STOPPED = 53,
    YK_NO_DISPLAYS_FOUND = 74,
    YK_SCAN_OVEREXPOSED = 79,
    YK_TARGET_DATA_INVALID = 80,
    YK_IMAGE_WITHOUT_PROFILE = 100,
    YK_DISPLAYS_MIRRORED = 105,
    YK_PROFILE_NAME_SHARED = 110,
    YK_PATCHES_VARY = 127,
    YK_GAMUT_NOT_SUPPORTED = 128,
    YK_NO_WHITE_PATCH = 129,
    YK_WHITE_DARKER_THAN_PATCHES = 130,
    YK_WHITE_DARKER_THAN_BLACK = 131,
};

struct _YKUniString;
struct _YKColor;
struct _YKNameValueMap;
struct _YKColorSpaceDefinition;
struct _YKIlluminant;
struct _YKViewingEnvironment;
struct _YKTransform;
struct _YKProfile;
struct _YKEditableICCProfile;
struct _YKDeviceProfile;
struct _YKProfileParams;
struct _YKInkLimit;
struct _YKBlackGeneration;
struct _YKInkGeneration;
struct _YKProfileOBCParams;
struct _YKCxf3ProcessFileParams;
struct _YKProgressControlHandle;
struct _YKDisplayInfo;
struct _YKDisplayProfileObject;
struct _YKDisplayMatchingParams;
struct _YKDisplayMatchingObject;
struct _YKDisplayUniformObject;
struct _YKLink;
struct _YKTestChartGenerator;
struct _YKRefraxImage;
struct _YKPrintPreviewTransform;
struct _YKGamutBoundary3D;
struct _YKInputProfile;
struct _YKProfileInputParams;
struct _YKPrinterFinderHandle;

using YKProfileRef = _YKProfile*;
using YKProfileParamsRef = _YKProfileParams*;
using YKStreamHandle = unsigned int; // 0: none

// Colour spaces. Reflective XYZ and Yxy are fractions (white Y = 1), emissive ones cd/m2; RGB runs to 255, inks to 100.
using YKColorSpace = int;
enum : YKColorSpace {
    YK_XYZ = 0,
    YK_LAB = 1,
    YK_LUV = 2,
    YK_YCBCR = 3,
    YK_YXY = 4,
    YK_RGB = 5,
    YK_GRAY = 6,
    YK_HSV = 7,
    YK_HLS = 8,
    YK_CMYK = 9,
    YK_CMY = 10,
    YK_SPECTRAL = 12,
    YK_5COLOR = 13,
    YK_6COLOR = 14,
    YK_7COLOR = 15,
    YK_8COLOR = 16,
    YK_LCH = 17,
    YK_CHROMATICITY_XY = 18,
    YK_CHROMATICITY_UV = 19,
    YK_DENSITY_VISUAL = 21,
    YK_DENSITY_TYPE1 = 22,
    YK_DENSITY_TYPE2 = 23,
    YK_DENSITY_A = 24,
    YK_DENSITY_M = 25,
    YK_DENSITY_T = 26,
    YK_DENSITY_E = 27,
    YK_DENSITY_I = 28,
    YK_UNDEFINED = 29,
};

enum : int {
    YK_INTENT_PERCEPTUAL = 0,
    YK_INTENT_RELATIVE = 1,
    YK_INTENT_SATURATION = 2,
    YK_INTENT_ABSOLUTE = 3,
};

using YKMeasurementType = int;
enum : YKMeasurementType { YK_MEASURED_LIGHT = 0, YK_MEASURED_REFLECTION = 1 }; // light: emissive or ambient

using YKGammaType = int;
enum : YKGammaType { YK_GAMMA_POWER = 0, YK_GAMMA_CUSTOM = 1, YK_GAMMA_SRGB = 2 };

using YKWhitePointType = int;
using YKWhitepoint = YKWhitePointType;
enum : YKWhitePointType {
    YK_WHITE_ILLUMINANT = 0,
    YK_WHITE_NATIVE = 1,
    YK_WHITE_XY = 3,
    YK_WHITE_UV = 4,
    YK_WHITE_DAYLIGHT = 5,
    YK_WHITE_FROM_FILE = 6,
    YK_WHITE_MEASURED = 7,
};

enum : int { YK_DISPLAY_PROJECTOR = 0, YK_DISPLAY_MONITOR = 1 };

// Further codes. All are plain numbers, as they stand in documents.
using YKObserverType = int;      // 0: 2 degrees, 1: 10 degrees
using YKBlackTypes = int;        // 0 UCR/GCR, 1 automatic, 2 iterative
using YKBlackCurveType = int;    // 0 Light-, 1 Light, 2 Light+, 3 Medium, 4 Heavy-, 5 Heavy, 6 Heavy+, 7 Max, 8 custom
using YKTableSize = int;         // 1 small, 2 medium, 3 large, 4 extra large, 5 none
using YKICCProfileVersion = int; // 2, 4
using YKProfileType = int;       // 0 table, 1 matrix
using YKWhitePointCIEIlluminant = int;  // 0 D50, 1 D55, 2 D65, 3 D75
using YKStandardRGBColorSpace = int;    // 0 sRGB, 1 Adobe RGB, 2 Rec. 709, 3 Rec. 601, 4 SMPTE-C, 5 DCI-P3, 6 native
using YKPaperFormats = int;             // 0 custom, 1 A5, 2 A4, 3 A3, 4 A2, 5 Tabloid ... 18 photo
using YKPaperOrientations = int;        // 0 portrait, 1 landscape
using YKInstrumentLayoutTypes = int;    // what a page of patches is measured with
using YKImageFileOuputType = int;       // 0 TIFF, 1 PDF, 2 EPS
using YKTargetType = int;               // what a set of patches is made for
using YKColorCorrectionSpotCount = int; // 0 to 3: none, 5, 17 or 25 patches around a spot colour
