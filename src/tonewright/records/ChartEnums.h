#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <refrax/types.h>

#include <QMap>
#include <QObject>
#include <QString>

// What describes a printed chart and its measurement: the choices, their names, which documents hold too, and their
// numbers in the colour engine. Functions that convert answer -1 for what the other side doesn't know, unless they say
// otherwise.

enum PaperFormat : int {
    PaperFormat_Custom = 0,
    PaperFormat_A5 = 1,
    PaperFormat_A4 = 2,
    PaperFormat_A3 = 3,
    PaperFormat_A2 = 4,
    PaperFormat_Tabloid = 5,
    PaperFormat_SuperB = 6,
    PaperFormat_B4 = 7,
    PaperFormat_B5_JIS = 8,
    PaperFormat_B5_ISO = 9,
    PaperFormat_C5 = 10,
    PaperFormat_Executive = 13,
    PaperFormat_Legal = 15,
    PaperFormat_Letter = 16,
    PaperFormat_Photo8x10 = 17,
    PaperFormat_Photo8x12 = 18,
    PaperFormat_Last = 19, // of the engine's numbers; 11, 12, 14 and 19 have no name
};

struct PaperFormats {
    static PaperFormat usual(); // in the user's country
    static QMap<PaperFormat, QString> getPaperFormatString(bool metric);
    static YKPaperFormats convertToYKPaperFormat(PaperFormat format);
    static PaperFormat convertFromYKPaperFormat(YKPaperFormats format);
    // Whether a landscape page is no wider than the ruler that guides a hand-held instrument.
    static bool fitsRulerInLandscapeMode(PaperFormat format);
};

enum PaperOrientation : int {
    PaperOrientation_Portrait = 0,
    PaperOrientation_Landscape = 1,
};

struct PaperOrientations {
    static const QMap<PaperOrientation, QString>& paperOrientationString();
    static YKPaperOrientations convertToYKPaperOrientation(PaperOrientation orientation);
    static PaperOrientation convertFromYKPaperOrientation(YKPaperOrientations orientation);
};

// The unit that lengths are shown in. Everything but millimetres counts as inches.
enum DimensionUnit : int {
    DimensionUnit_Inch = 0,
    DimensionUnit_Millimeter = 2,
};

struct DimensionUnits {
    static QMap<DimensionUnit, QString> getDimensionUnits();
    static int convertToYKDimensionUnit(DimensionUnit unit); // inches only: lengths reach the engine in centimetres
    static DimensionUnit convertFromYKDimensionUnit(int unit);
};

// How many patches a chart has, or which published chart it is.
enum TestChartType : int {
    TestChartType_None = -1,
    TestChartType_RGB50 = 0,
    TestChartType_RGB343 = 1,
    TestChartType_RGB729 = 2,
    TestChartType_RGB1728 = 3,
    TestChartType_CMYK50 = 4,
    TestChartType_CMYK328 = 5,
    TestChartType_CMYK530 = 6,
    TestChartType_CMYK917 = 7,
    TestChartType_CMYK1379 = 8,
    TestChartType_CMYK2989 = 9,
    TestChartType_ECI = 10,
    TestChartType_IT8_7_3 = 11,
    TestChartType_IT8_7_4 = 12,
    TestChartType_RGBVariable = 13,
    TestChartType_CMYKVariable = 14,
    TestChartType_CMYKPlus1 = 15,
    TestChartType_CMYKPlus2 = 16,
    TestChartType_CMYKPlus3 = 17,
    TestChartType_CMYKPlus4 = 18,
    TestChartType_LinearRGB = 19,
    TestChartType_LinearCMYK = 20,
    TestChartType_LinearCMYKPlus1 = 21,
    TestChartType_LinearCMYKPlus2 = 22,
    TestChartType_LinearCMYKPlus3 = 23,
    TestChartType_LinearCMYKPlus4 = 24,
};

struct TestChartTypes {
    static const QMap<TestChartType, QString>& TestChartTypeString();
    static YKTargetType convertToYKTargetType(TestChartType type); // 19 for charts that the engine has no patches for
    static TestChartType convertFromYKTargetType(YKTargetType type);
};

// How many patches stand around each spot colour.
enum SpotColorCorrectionSize : int {
    SpotColorCorrectionSize_Unset = -1,
    SpotColorCorrectionSize_None = 0,
    SpotColorCorrectionSize_5 = 1,
    SpotColorCorrectionSize_17 = 2,
    SpotColorCorrectionSize_25 = 3,
};

struct SpotColorCorrectionSizes {
    static const QMap<SpotColorCorrectionSize, QString>& spotColorCorrectionSizeString();
    static YKColorCorrectionSpotCount convertToYKSpotColorCorrectionSize(SpotColorCorrectionSize size);
    static SpotColorCorrectionSize convertFromYKSpotColorCorrectionSize(YKColorCorrectionSpotCount count);
};

// What a user declares about a print: numbers as in the tables, 0 for not specified.
enum ePrinterType : int { PrinterType_NotSpecified = 0 };
enum ePaperType : int { PaperType_NotSpecified = 0 };

struct PrinterTypes {
    static const QMap<ePrinterType, QString>& getPrinterTypeMap();
    static const QMap<ePaperType, QString>& getPaperTypeMap();
};

// The CGATS texts that measurements are exported as.
enum CGATSVersion : int {
    CGATSVersion_ChromaforgeSpectral = 0,
    CGATSVersion_ChromaforgeLab = 1,
    CGATSVersion_ChromaforgeCustom = 2,
    CGATSVersion_Gamutsmith5Spectral = 3,
    CGATSVersion_Gamutsmith5Lab = 4,
};

// What a CGATS file that was read turned out to be. Numbers from 2 to 17 are reference files of scanner targets.
enum CGATSFormat : int {
    CGATSFormat_Unknown = -1,
    CGATSFormat_Chromaforge = 0,
    CGATSFormat_Gamutsmith5 = 1,
    CGATSFormat_FirstScannerTarget = 2,
    CGATSFormat_LastScannerTarget = 17,
};

enum eScannerTargetType : int {
    ScannerTargetType_None = -1,
    ScannerTargetType_Swatchbay24 = 0,
    ScannerTargetType_SwatchbaySG = 1,
    ScannerTargetType_CorvaneReflective = 2,
    ScannerTargetType_CorvaneTransmissive = 3,
    ScannerTargetType_KodakReflective = 4,
    ScannerTargetType_KodakTransmissive = 5,
    ScannerTargetType_Kodak35mmTransmissive = 6,
    ScannerTargetType_HarloVennReflective = 7,
    ScannerTargetType_HarloVenn4x5Transmissive = 8,
    ScannerTargetType_HarloVenn35mmTransmissive = 9,
    ScannerTargetType_LaserSoftReflective = 10,
    ScannerTargetType_LaserSoft4x5Transmissive = 11,
    ScannerTargetType_LaserSoft35mmTransmissive = 12,
    ScannerTargetType_QuintColorReflective = 13,
    ScannerTargetType_QuintColorTransmissive = 14,
    ScannerTargetType_QuintColor35mmTransmissive = 15,
};

struct CGATSVersionTypes {
    // Those that the measured data suffice for; their names are the filters of the file dialog.
    static QMap<CGATSVersion, QString> getCGATSVersionTypeMap(bool hasLab, bool hasSpectral);
    static eScannerTargetType scannerTargetType(CGATSFormat format);
};

// The picture files that a chart is saved as.
enum TestChartImageFileFormat : int {
    TestChartImageFileFormat_TIFF = 0,
    TestChartImageFileFormat_PDF = 1,
    TestChartImageFileFormat_EPS = 2,
};

struct TestChartImageFileFormats {
    static const QMap<TestChartImageFileFormat, QString>& TestChartImageFileFormatExtensions(); // without the dot
    static QMap<TestChartImageFileFormat, QString> getTestChartImageFileFormatNameFilters();
    static QStringList nameFiltersForColorspace(TestChartColorSpace space); // only EPS holds extra inks
    static TestChartImageFileFormat formatOfFile(const QString& path);      // by its suffix; TIFF for an unknown one
    static YKImageFileOuputType convertToYKImageFileOuputType(TestChartImageFileFormat format);
    static TestChartImageFileFormat convertFromYKImageFileOuputType(YKImageFileOuputType type);
};

// The column of a grey patch on a page of the chart for optical brighteners, from the left.
enum OBCColumnIndex : int {
    OBCColumnIndex_First = 0,
    OBCColumnIndex_Second = 1,
    OBCColumnIndex_Third = 2,
    OBCColumnIndex_Fourth = 3,
};
