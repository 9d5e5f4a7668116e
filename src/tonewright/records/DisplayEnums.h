#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <refrax/science.h>
#include <refrax/types.h>

#include <QList>
#include <QMap>
#include <QPair>
#include <QString>

// The choices of the display workflows, their names on pages, and their numbers in the colour engine. Functions that
// convert answer -1 for what the other side doesn't know. In ordered lists a pair (-1, "-") is a separator.

// What watches the light around a display after it has been profiled.
enum eAmbientMonitoringMode : int {
    AmbientMonitoringMode_Off = 0,
    AmbientMonitoringMode_Automatic = 1,
    AmbientMonitoringMode_Notify = 2,
};

struct AmbientMonitoringModes {
    static QMap<eAmbientMonitoringMode, QString> getModeTypeString();
};

enum eDisplayChartType : int {
    DisplayChartType_Small = 0,
    DisplayChartType_Medium = 1,
    DisplayChartType_Large = 2,
};

struct DisplayChartTypes {
    static QMap<eDisplayChartType, QString> getDisplayChartTypeString();
};

enum eDisplayProfileType : int {
    DisplayProfileType_Table = 0,
    DisplayProfileType_Matrix = 1,
};

struct DisplayProfileTypes {
    static QMap<eDisplayProfileType, QString> getProfileTypeString();
    static YKProfileType convertToYKType(eDisplayProfileType type);
    static eDisplayProfileType convertFromYKType(YKProfileType type);
};

enum eGammaType : int {
    GammaType_Standard = 0,
    GammaType_Custom = 1,
    GammaType_sRGB = 2,
};

struct GammaTypes {
    static QMap<eGammaType, QString> getGammaTypeString();
    static YKGammaType getYKGammaType(eGammaType type);
    static eGammaType getEGammaType(YKGammaType type);
};

// How the contrast or the black of a display is aimed at.
enum eContrastRatioType : int {
    ContrastRatioType_Unknown = -1,
    ContrastRatioType_Native = 0,
    ContrastRatioType_Custom = 1,
    ContrastRatioType_IccPcs = 2, // 287:1
    ContrastRatioType_PrinterProfile = 3,
    ContrastRatioType_CustomBlackPoint = 4,
    ContrastRatioType_MeasuredBlackPoint = 5,
};

struct ContrastRatioTypes {
    static QMap<eContrastRatioType, QString> getContrastTypeMap(); // those that the edition offers
    // In documents: a name, or the number as text. What can't be read counts as a custom contrast.
    static QString toAttribute(eContrastRatioType type);
    static eContrastRatioType fromAttribute(const QString& text);
};

// The luminances that a page offers.
enum eLuminance : int {
    Luminance_Separator = -1,
    Luminance_80 = 0,
    Luminance_100 = 1,
    Luminance_120 = 2,
    Luminance_160 = 3,
    Luminance_250 = 4,
    Luminance_Native = 5,
    Luminance_Custom = 6,
    Luminance_Saved = 7,
    Luminance_Measure = 8,
    Luminance_FromMeasurement = 9,
};

// Where the luminance aimed at comes from.
enum eLuminanceSourceType : int {
    LuminanceSourceType_Standard = 0,
    LuminanceSourceType_Custom = 1,
    LuminanceSourceType_Saved = 2, // a saved measurement
    LuminanceSourceType_Native = 3,
    LuminanceSourceType_FromWhite = 4, // the measurement that the white point was taken from
    LuminanceSourceType_Measured = 5,
};

struct LuminanceSourceTypes {
    static const QMap<eLuminanceSourceType, QString>& luminanceTypeString();
    static QList<QPair<eLuminance, QString>> getLuminanceMap(bool hasSaved, bool hasMeasured, bool isEasyWorkflow);
    static int convertToInt(eLuminance luminance); // cd/m2
    static eLuminance convertFromInt(int luminance);
};

enum eCIEIlluminant : int {
    CIEIlluminant_None = -1,
    CIEIlluminant_D50 = 0,
    CIEIlluminant_D55 = 1,
    CIEIlluminant_D65 = 2,
    CIEIlluminant_D75 = 3,
};

// The white points that a page offers.
enum eWhitePoint : int {
    WhitePoint_Separator = -1,
    WhitePoint_D50 = 0,
    WhitePoint_D55 = 1,
    WhitePoint_D65 = 2,
    WhitePoint_D75 = 3,
    WhitePoint_Native = 4,
    WhitePoint_DaylightTemperature = 5,
    WhitePoint_xy = 6,
    WhitePoint_uv = 7,
    WhitePoint_Saved = 8,
    WhitePoint_Measure = 9,
    WhitePoint_FromMeasurement = 10,
};

// How the white point aimed at is given.
enum eWhitePointType : int {
    WhitePointType_Temperature = 0,
    WhitePointType_xy = 1,
    WhitePointType_uv = 2,
    WhitePointType_CIEIlluminant = 3,
    WhitePointType_Native = 4,
    WhitePointType_Saved = 5,    // a saved measurement
    WhitePointType_Measured = 6, // in one of the measuring modes
};

struct WhitePointTypes {
    static const QMap<eCIEIlluminant, QString>& CIEIlluminantString();
    static QList<QPair<eWhitePoint, QString>> getWhitePointMap(eWorkflowType type, bool hasSaved, bool hasMeasured);
    static QMap<eCIEIlluminant, YKIlluminantType> getIlluminantTypeMap();
    static YKWhitePointType convertToYKType(eWhitePointType type);
    static eWhitePointType convertFromYKType(YKWhitePointType type);
    static YKWhitePointCIEIlluminant convertCIEIlluminantToYKType(eCIEIlluminant illuminant);
    static eCIEIlluminant convertCIEIlluminantFromYKType(YKWhitePointCIEIlluminant illuminant);
    static eWhitePoint convertToWhitePoint(eCIEIlluminant illuminant);
    static eCIEIlluminant convertToCIEIlluminant(eWhitePoint whitePoint);
};

// What a single measurement for a white point or a luminance is taken of.
enum eMeasureMode : int {
    MeasureMode_Ambient = 0,
    MeasureMode_SecondDisplay = 1,
    MeasureMode_Paper = 2,
};

struct ModeTypes {
    static QMap<eMeasureMode, QString> getMeasureModeMap(bool onlyAmbient);
};

// --- Uniformity

enum eGrayLevels : int {
    GrayLevel_White = 0,
    GrayLevel_Gray = 1,
    GrayLevel_DarkGray = 2,
};

struct DisplayUniformityGreyLevels {
    static QMap<eGrayLevels, QString> getGreyLevels();
};

// What a cell of the result shows. Differences are from the grid's reference cell.
enum eGridInfo : int {
    GridInfo_Luminance = 0,
    GridInfo_ColorTemperature = 1,
    GridInfo_LuminanceDifference = 2, // percent
    GridInfo_ColorTemperatureDifference = 3,
    GridInfo_uv = 4,
    GridInfo_uvDifference = 5,
};

struct DisplayUniformityResultTypes {
    static QMap<eGridInfo, QString> getResultTypes();
};

enum eUniformityGrid : int {
    UniformityGrid_None = 0,
    UniformityGrid_3x3 = 1,
    UniformityGrid_5x5 = 2,
};
