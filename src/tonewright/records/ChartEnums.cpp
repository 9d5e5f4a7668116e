/*
 * Holds the names of papers, charts, printers and file formats, and translates their numbers
 * between the application and the engine. Where both sides count alike, a number passes through a
 * range check and comes out unchanged or as -1; chart types go through a table of pairs instead,
 * because their numbers differ. Names come from maps that are either built once and kept, or built
 * per call where they depend on an argument or on the active workflow. The file formats offered
 * follow from the measured data and the chart's color space.
 */
#include "records/ChartEnums.h"

#include "desktop/Utilities.h"
#include "records/EngineCodes.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QCoreApplication>

#include <QFileInfo>

namespace {

// --- Paper. The engine has the same numbers.

struct PaperNames {
    PaperFormat format;
    // Both texts are only marked for translation in the table, as a constexpr array can't call
    // tr(). The context "QObject" there has to be the one that QObject::tr() looks in.
    const char* metric;
    const char* inch;
    // In the rows with a size, the longer side is at most 305 mm where this is true and at least
    // 353 mm where it is false. A custom paper has no size here and counts as not fitting.
    bool fitsRuler;
};

// Documents hold these names as they stand, blanks included.
constexpr PaperNames papers[] = {
    {PaperFormat_Custom, QT_TRANSLATE_NOOP("QObject", "Custom Paper Size"),
     QT_TRANSLATE_NOOP("QObject", "Custom Paper Size"), false},
    {PaperFormat_A5, QT_TRANSLATE_NOOP("QObject", "Paper Size A5  148 x 210 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size A5  5.8 x 8.3 in"), true},
    {PaperFormat_A4, QT_TRANSLATE_NOOP("QObject", "Paper Size A4  210 x 297 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size A4  8.3 x 11.7 in"), true},
    {PaperFormat_A3, QT_TRANSLATE_NOOP("QObject", "Paper Size A3  297 x 420 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size A3  11.7 x 16.5 in"), false},
    {PaperFormat_A2, QT_TRANSLATE_NOOP("QObject", "Paper Size A2  420 x 594 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size A2  16.5 x 23.4 in"), false},
    {PaperFormat_Tabloid, QT_TRANSLATE_NOOP("QObject", "Paper Size Tabloid  279 x 432 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size Tabloid  11 x 17 in"), false},
    {PaperFormat_SuperB, QT_TRANSLATE_NOOP("QObject", "Paper Size Super-B  330 x 483 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size Super-B  13 x 19 in"), false},
    {PaperFormat_B4, QT_TRANSLATE_NOOP("QObject", "Paper Size B4  250 x 353 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size B4  9.8 x 13.9 in"), false},
    {PaperFormat_B5_JIS, QT_TRANSLATE_NOOP("QObject", "Paper Size B5_JIS  182 x 257 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size  B5_JIS 7.2 x 10.1 in"), true},
    {PaperFormat_B5_ISO, QT_TRANSLATE_NOOP("QObject", "Paper Size B5_ISO  176 x 250 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size  B5_ISO 6.9 x 9.8 in"), true},
    {PaperFormat_C5, QT_TRANSLATE_NOOP("QObject", "Paper Size C5  162 x 229 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size C5  6.4 x 9.0 in"), true},
    {PaperFormat_Executive, QT_TRANSLATE_NOOP("QObject", "Paper Size Executive  184 x 267 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size Executive  7.2 x 10.9 in"), true},
    {PaperFormat_Legal, QT_TRANSLATE_NOOP("QObject", "Paper Size Legal  216 x 356 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size Legal  8.5 x 14 in"), false},
    {PaperFormat_Letter, QT_TRANSLATE_NOOP("QObject", "Paper Size Letter  216 x 279 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size Letter  8.5 x 11 in"), true},
    {PaperFormat_Photo8x10, QT_TRANSLATE_NOOP("QObject", "Paper Size Photo 203 x 254 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size Photo 8 x 10 in"), true},
    {PaperFormat_Photo8x12, QT_TRANSLATE_NOOP("QObject", "Paper Size Photo 203 x 305 mm"),
     QT_TRANSLATE_NOOP("QObject", "Paper Size Photo 8 x 12 in"), true},
};

// The application and the engine count alike from 0 to the last number.
constexpr int sameNumber(int number, int last) {
    // With last = 1, the numbers 0 and 1 stay as they are, while 2 and -5 both become -1. This
    // holds only as long as both enumerations keep the same order; a value inserted on one side
    // needs a table like targetTypes.
    return number >= 0 && number <= last ? number : -1;
}

// --- Charts

constexpr EngineCode<TestChartType> targetTypes[] = {
    {TestChartType_RGB50, 1},      {TestChartType_RGB343, 2},       {TestChartType_RGB729, 3},
    {TestChartType_RGB1728, 4},    {TestChartType_CMYK50, 0},       {TestChartType_CMYK328, 5},
    {TestChartType_CMYK530, 6},    {TestChartType_CMYK917, 7},      {TestChartType_CMYK1379, 8},
    {TestChartType_CMYK2989, 9},   {TestChartType_ECI, 10},         {TestChartType_IT8_7_3, 11},
    {TestChartType_IT8_7_4, 12},   {TestChartType_RGBVariable, 18}, {TestChartType_CMYKVariable, 17},
    {TestChartType_CMYKPlus1, 13}, {TestChartType_CMYKPlus2, 14},   {TestChartType_CMYKPlus3, 15},
    {TestChartType_CMYKPlus4, 16},
};
// The table takes up 0 to 18, each number once, so this is the next one. The six linear chart
// types have no row there.
constexpr YKTargetType customTarget = 19;

} // namespace

PaperFormat PaperFormats::usual() {
    // Asked anew at each call, so the answer isn't tied to the first one.
    return Utilities::isMetricLocale() ? PaperFormat_A4 : PaperFormat_Letter;
}

// Built at each call, since the texts depend on the unit and are translated in the language of the
// moment. The map sorts by the number of the format, whatever the order of the rows.
QMap<PaperFormat, QString> PaperFormats::getPaperFormatString(bool metric) {
    QMap<PaperFormat, QString> names;
    for (const PaperNames& paper : papers)
        names.insert(paper.format, QObject::tr(metric ? paper.metric : paper.inch));
    return names;
}

YKPaperFormats PaperFormats::convertToYKPaperFormat(PaperFormat format) {
    return sameNumber(format, PaperFormat_Last);
}

// A number that is out of range comes back as -1 cast to the enumeration, not as a usual paper.
// Callers have to tell that case apart before they use the result.
PaperFormat PaperFormats::convertFromYKPaperFormat(YKPaperFormats format) {
    return PaperFormat(sameNumber(format, PaperFormat_Last));
}

// A format without a row, such as the -1 of a failed conversion, doesn't fit either.
bool PaperFormats::fitsRulerInLandscapeMode(PaperFormat format) {
    return std::any_of(std::begin(papers), std::end(papers),
                       [format](const PaperNames& paper) { return paper.format == format && paper.fitsRuler; });
}

// Not translated, unlike the paper names, so these texts are the same in any language.
const QMap<PaperOrientation, QString>& PaperOrientations::paperOrientationString() {
    static const QMap<PaperOrientation, QString> names{{PaperOrientation_Portrait, QStringLiteral("Portrait")},
                                                       {PaperOrientation_Landscape, QStringLiteral("Landscape")}};
    return names;
}

YKPaperOrientations PaperOrientations::convertToYKPaperOrientation(PaperOrientation orientation) {
    return sameNumber(orientation, PaperOrientation_Landscape);
}

// Landscape serves as the upper bound in both directions; an orientation added behind it would
// become -1 until the bound is moved.
PaperOrientation PaperOrientations::convertFromYKPaperOrientation(YKPaperOrientations orientation) {
    return PaperOrientation(sameNumber(orientation, PaperOrientation_Landscape));
}

// The units are translated at the first call and kept, so they don't follow a later change of
// language as the paper names do.
QMap<DimensionUnit, QString> DimensionUnits::getDimensionUnits() {
    static const QMap<DimensionUnit, QString> names{{DimensionUnit_Inch, QObject::tr("in")},
                                                    {DimensionUnit_Millimeter, QObject::tr("mm")}};
    return names;
}

// The bound 1 stands for the last of the two units.
int DimensionUnits::convertToYKDimensionUnit(DimensionUnit unit) {
    return sameNumber(unit, 1);
}

DimensionUnit DimensionUnits::convertFromYKDimensionUnit(int unit) {
    return DimensionUnit(sameNumber(unit, 1));
}

// Has 25 rows: the 19 types of targetTypes and the six linear ones. The texts aren't translated,
// and their letter case varies ("50 Patches", "343 patches"), which counts wherever they are
// compared exactly.
const QMap<TestChartType, QString>& TestChartTypes::TestChartTypeString() {
    static const QMap<TestChartType, QString> names{
        {TestChartType_RGB50, "RGB 50 Patches"},
        {TestChartType_RGB343, "RGB 343 patches"},
        {TestChartType_RGB729, "RGB 729 patches"},
        {TestChartType_RGB1728, "RGB 1728 patches"},
        {TestChartType_CMYK50, "CMYK 50 Patches"},
        {TestChartType_CMYK328, "CMYK 328 patches"},
        {TestChartType_CMYK530, "CMYK 530 patches"},
        {TestChartType_CMYK917, "CMYK 917 patches"},
        {TestChartType_CMYK1379, "CMYK 1379 patches"},
        {TestChartType_CMYK2989, "CMYK 2989 patches"},
        {TestChartType_ECI, "ECI"},
        {TestChartType_IT8_7_3, "IT8.7 3"},
        {TestChartType_IT8_7_4, "IT8.7 4"},
        {TestChartType_RGBVariable, "RGB Variable"},
        {TestChartType_CMYKVariable, "CMYK Variable"},
        {TestChartType_CMYKPlus1, "CMYK + 1"},
        {TestChartType_CMYKPlus2, "CMYK + 2"},
        {TestChartType_CMYKPlus3, "CMYK + 3"},
        {TestChartType_CMYKPlus4, "CMYK + 4"},
        {TestChartType_LinearRGB, "Linear RGB"},
        {TestChartType_LinearCMYK, "Linear CMYK"},
        {TestChartType_LinearCMYKPlus1, "Linear CMYK + 1"},
        {TestChartType_LinearCMYKPlus2, "Linear CMYK + 2"},
        {TestChartType_LinearCMYKPlus3, "Linear CMYK + 3"},
        {TestChartType_LinearCMYKPlus4, "Linear CMYK + 4"},
    };
    return names;
}

// The numbers cross over here: TestChartType_CMYK50 is 0 for the engine and TestChartType_RGB50 is
// 1. The custom number goes along for types that the table lacks.
YKTargetType TestChartTypes::convertToYKTargetType(TestChartType type) {
    return toEngineCode(targetTypes, type, customTarget);
}

// Goes by the same rows in reverse. None of them has 19 or a linear type, so the table can't lead
// back from the custom number to the chart it was sent for.
TestChartType TestChartTypes::convertFromYKTargetType(YKTargetType type) {
    return fromEngineCode(targetTypes, type);
}

const QMap<SpotColorCorrectionSize, QString>& SpotColorCorrectionSizes::spotColorCorrectionSizeString() {
    static const QMap<SpotColorCorrectionSize, QString> names{
        {SpotColorCorrectionSize_None, "None"},
        {SpotColorCorrectionSize_5, "5 Patches"},
        {SpotColorCorrectionSize_17, "17 Patches"},
        {SpotColorCorrectionSize_25, "25 Patches"},
    };
    return names;
}

YKColorCorrectionSpotCount SpotColorCorrectionSizes::convertToYKSpotColorCorrectionSize(SpotColorCorrectionSize size) {
    return sameNumber(size, SpotColorCorrectionSize_25);
}

// A count from the engine is taken as a number of the enumeration, not looked up by its patches;
// below 0 or above the last it becomes -1.
SpotColorCorrectionSize
SpotColorCorrectionSizes::convertFromYKSpotColorCorrectionSize(YKColorCorrectionSpotCount count) {
    return SpotColorCorrectionSize(sameNumber(count, SpotColorCorrectionSize_25));
}

// --- Prints

namespace {

// The values count from 0.
template<class Value, std::size_t count>
QMap<Value, QString> namesInOrder(const char* const (&texts)[count]) {
    // The index is the value, so a table must have its texts in the order of the enumeration,
    // without gaps. The length is deduced from the array, and the context must equal the one in
    // the tables' marks, or the texts stay untranslated.
    QMap<Value, QString> names;
    for (std::size_t i = 0; i < count; ++i)
        names.insert(Value(i), QCoreApplication::translate("PrinterTypes", texts[i]));
    return names;
}

// The place in the list is the value: "Laser" is 1 and "Flexographic printing", the last, is 11. A
// new type belongs at the end, or the numbers behind it shift.
constexpr const char* printerTypes[] = {
    QT_TRANSLATE_NOOP("PrinterTypes", "Not specified (default)"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Laser"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Solvent inkjet"),
    QT_TRANSLATE_NOOP("PrinterTypes", "UV inkjet"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Thermo transfer"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Sheet-offset printing"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Coldset-offset printing"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Heatset-offset printing"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Gravure"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Screen Printing"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Pad printing"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Flexographic printing"),
};

// Counts in the same way, from 0 to 14 for "Super calandered(SC) | uncoated". The bar is part of
// the text that gets translated, so a translation has to be entered for the whole of it.
constexpr const char* paperTypes[] = {
    QT_TRANSLATE_NOOP("PrinterTypes", "Not Specified (default)"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Photo paper | glossy"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Photo paper | semi-gloss"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Photo paper | semi-matte"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Photo paper | matte"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Coated offset paper | glossy"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Coated offset paper | matte"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Copy paper | matte"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Uncoated offset paper | matte"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Light weight coated(LWC) | matte"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Light weight coated(LWC) | glossy"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Newsprint | uncoated"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Improved newsprint | uncoated"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Machine finished coated(MFC)"),
    QT_TRANSLATE_NOOP("PrinterTypes", "Super calandered(SC) | uncoated"),
};

} // namespace

// The names keep the language of the first call; the same goes for the paper types below.
const QMap<ePrinterType, QString>& PrinterTypes::getPrinterTypeMap() {
    static const QMap<ePrinterType, QString> names = namesInOrder<ePrinterType>(printerTypes);
    return names;
}

const QMap<ePaperType, QString>& PrinterTypes::getPaperTypeMap() {
    static const QMap<ePaperType, QString> names = namesInOrder<ePaperType>(paperTypes);
    return names;
}

// --- Files

QMap<CGATSVersion, QString> CGATSVersionTypes::getCGATSVersionTypeMap(bool hasLab, bool hasSpectral) {
    // The custom format is offered in any case, so the map is never empty. It is built per call
    // because it depends on both flags and on the active workflow.
    QMap<CGATSVersion, QString> names{
        {CGATSVersion_ChromaforgeCustom, QObject::tr("Chromaforge CGATS Custom (*.txt)")}};
    // Comes before the flags are looked at: when a chart is measured, neither Lab nor spectral
    // data adds a format.
    if (ActiveWorkflow::type == WorkflowType_MeasureChart)
        return names;
    if (hasSpectral) {
        names.insert(CGATSVersion_ChromaforgeSpectral, QObject::tr("Chromaforge CGATS Spectral (*.txt)"));
        names.insert(CGATSVersion_Gamutsmith5Spectral, QObject::tr("Gamutsmith5 CGATS Spectral (*.txt)"));
    }
    // Spectral data is enough for the Lab formats, too, as Lab values can be calculated from
    // spectra. With hasSpectral alone there are five formats, with hasLab alone three.
    if (hasLab || hasSpectral) {
        names.insert(CGATSVersion_ChromaforgeLab, QObject::tr("Chromaforge CGATS CIELab (*.txt)"));
        names.insert(CGATSVersion_Gamutsmith5Lab, QObject::tr("Gamutsmith5 CGATS CIELab (*.txt)"));
    }
    return names;
}

// Both enumerations list the scanner targets in the same order, the second one from 0. The third
// target format thus gives 3 - 1 = 2, and a format outside the range gives ScannerTargetType_None.
eScannerTargetType CGATSVersionTypes::scannerTargetType(CGATSFormat format) {
    const bool isTarget = format >= CGATSFormat_FirstScannerTarget && format <= CGATSFormat_LastScannerTarget;
    return isTarget ? eScannerTargetType(format - CGATSFormat_FirstScannerTarget) : ScannerTargetType_None;
}

// Without a dot and in lower case, which is what formatOfFile() compares with.
const QMap<TestChartImageFileFormat, QString>& TestChartImageFileFormats::TestChartImageFileFormatExtensions() {
    static const QMap<TestChartImageFileFormat, QString> extensions{
        {TestChartImageFileFormat_TIFF, "tif"},
        {TestChartImageFileFormat_PDF, "pdf"},
        {TestChartImageFileFormat_EPS, "eps"},
    };
    return extensions;
}

QMap<TestChartImageFileFormat, QString> TestChartImageFileFormats::getTestChartImageFileFormatNameFilters() {
    static const QMap<TestChartImageFileFormat, QString> filters{
        {TestChartImageFileFormat_TIFF, QObject::tr("TIFF Files (*.tif)")},
        {TestChartImageFileFormat_PDF, QObject::tr("Adobe PDF Files (*.pdf)")},
        {TestChartImageFileFormat_EPS, QObject::tr("EPS Files (*.eps)")},
    };
    return filters;
}

QStringList TestChartImageFileFormats::nameFiltersForColorspace(TestChartColorSpace space) {
    const auto filters = getTestChartImageFileFormatNameFilters();
    // These two get the three filters in the order of the format numbers. Any other color space is
    // left with EPS alone.
    if (space == TestChartColorSpace_RGB || space == TestChartColorSpace_CMYK)
        return filters.values();
    return {filters.value(TestChartImageFileFormat_EPS)};
}

// Only what follows the last dot counts, in any letter case: "chart.v2.PDF" is a PDF. An ending
// that the map lacks, "tiff" among them, or none at all gives TIFF.
TestChartImageFileFormat TestChartImageFileFormats::formatOfFile(const QString& path) {
    return TestChartImageFileFormatExtensions().key(QFileInfo(path).suffix().toLower(), TestChartImageFileFormat_TIFF);
}

YKImageFileOuputType TestChartImageFileFormats::convertToYKImageFileOuputType(TestChartImageFileFormat format) {
    return sameNumber(format, TestChartImageFileFormat_EPS);
}

// EPS is the bound both ways, so it has to stay the last format. An unknown number becomes -1
// here, not TIFF as an unknown ending does above.
TestChartImageFileFormat TestChartImageFileFormats::convertFromYKImageFileOuputType(YKImageFileOuputType type) {
    return TestChartImageFileFormat(sameNumber(type, TestChartImageFileFormat_EPS));
}
