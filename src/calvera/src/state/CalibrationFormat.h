/*
 * Holds the element names, attribute names and fixed values of the file format in one place, so
 * that the reading and the writing code agree on them. A word changed here no longer matches the
 * files that already exist.
 */
#pragma once

#include <array>

// The words of a calibration file. It is XML: three plain lines that say whose it is, then the scrambled body.
namespace calvera {

constexpr char CALIBRATION_FILE_EXTENSION[] = ".xml";

constexpr char CAL_PI_NORVIK_VARIANT[] = "calibration_norvik", CAL_ATTR_SCHEMA[] = "schema",
               CAL_VAL_SCHEMA_10[] = "1.0";
constexpr char CAL_PI_DISPLAY_ID[] = "display_identifier", CAL_ATTR_ID[] = "id";

// CalibrationWriter::write() looks for this tag at the start of a line to find where the plain
// header ends, so the element has to be written without attributes.
constexpr char CAL_ELEM_CALIBRATION[] = "Calibration";
constexpr char CAL_ELEM_PROFILE[] = "Profile", CAL_ATTR_PATH[] = "path";

constexpr char CAL_ELEM_COLORSPACE[] = "ColorSpace", CAL_ATTR_NAME[] = "name", CAL_ATTR_GAMMA[] = "gamma",
               CAL_ATTR_BRIGHTNESS[] = "brightness", CAL_ATTR_LUMINANCE[] = "luminance",
               CAL_ATTR_CONTRAST[] = "contrast", CAL_VALUE_SRGB[] = "sRGB", CAL_VALUE_NATIVE[] = "Native";
constexpr char CAL_ELEM_PRIMARY[] = "Primary", CAL_ATTR_COLOR[] = "color", CAL_ATTR_X[] = "x", CAL_ATTR_Y[] = "y";
constexpr char CAL_ELEM_WHITEPOINT[] = "WhitePoint", CAL_ATTR_COORDINATES[] = "coordinates",
               CAL_ATTR_ILLUMINANT[] = "illuminant", CAL_VALUE_XY[] = "xy";

constexpr char CAL_ELEM_COLORMATRIX[] = "ColorMatrix";
// Row first, then column. The reader collects the nine values in this order, so m01 becomes the
// second value of the matrix.
inline constexpr std::array CAL_ATTR_MATRIX{"m00", "m01", "m02", "m10", "m11", "m12", "m20", "m21", "m22"};

constexpr char CAL_ELEM_UNIFORMITY[] = "Uniformity", CAL_ATTR_ENABLED[] = "enabled", CAL_VALUE_TRUE[] = "true",
               CAL_VALUE_FALSE[] = "false";

constexpr char CAL_ELEM_GAMMA[] = "Gamma", CAL_ATTR_STAGE[] = "stage", CAL_ATTR_COUNT[] = "count";
constexpr char CAL_ELEM_GAMMA_DATA[] = "GammaData", CAL_ATTR_ITEM[] = "item";
// The position is the enum's value, so a change of order would load tables into the wrong stage.
inline constexpr std::array CAL_VALUE_STAGES{"input", "output"};      // by eLut
inline constexpr std::array CAL_VALUE_COLORS{"red", "green", "blue"}; // by eChannel

} // namespace calvera
