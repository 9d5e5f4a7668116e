/*
 * Pins the numbers and texts of the enumerations, their conversion to and from the engine's codes,
 * and the choices offered for a workflow. Each table is flattened into one string by listed or
 * codes, and check compares it with a literal, so a changed number, word or order shows up as a
 * difference in the text. The later tests call the functions with different flags and workflow
 * types, and one of them changes the shared TestedWorkflow::type and has to put it back.
 */
#include "engine/Fixtures.h"
#include "support/TestedWorkflow.h"

#include "records/ChartEnums.h"
#include "records/ControlWedgeTypes.h"
#include "records/DisplayColorSpace.h"
#include "records/DisplayEnums.h"
#include "records/GlossLevels.h"
#include "records/ProfileEnums.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "vocabulary/IlluminantTypes.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <string>

namespace {

// "0 in; 2 mm"
template<class Value>
std::string listed(const QMap<Value, QString>& names) {
    // A QMap is walked in ascending key order, so the text does not depend on the order in which
    // the entries were inserted, and a key of -1 comes first.
    QStringList entries;
    // The key is filled in first and is a plain number, so it cannot bring in a place marker that
    // the second arg would replace by mistake.
    for (auto name = names.begin(); name != names.end(); ++name)
        entries += QString("%1 %2").arg(name.key()).arg(name.value());
    // toStdString gives UTF-8, so literals with characters such as ∆ or ² match only if the
    // compiler stores them as UTF-8 too.
    return entries.join("; ").toStdString();
}

// Lists of pairs keep the order in which they are offered and may repeat a key, which a map could
// not: the separators in the luminance and white point choices all have the key -1.
template<class Value>
std::string listed(const QList<QPair<Value, QString>>& choices) {
    QStringList entries;
    for (const auto& choice : choices)
        entries += QString("%1 %2").arg(choice.first).arg(choice.second);
    return entries.join("; ").toStdString();
}

// What a function makes of the numbers from the first to the last.
template<class Result, class Value>
std::string codes(int first, int last, Result (*convert)(Value)) {
    // The argument type is deduced from the function itself, so each number is cast to the right
    // enumeration, even one that has no enumerator. For example, codes(-1, 2,
    // PaperOrientations::convertToYKPaperOrientation) makes four calls and gives "-1 0 1 -1".
    // Results are written as numbers, and true or false appears as 1 or 0.
    QStringList results;
    for (int value = first; value <= last; ++value)
        results += QString::number(convert(Value(value)));
    return results.join(' ').toStdString();
}

// The actual side is a std::string, so comparing it with the literal compares characters and not
// pointers.
struct Expectation {
    std::string actual;
    const char* expected;
};

// EXPECT carries on after a mismatch, so one run reports every table that differs. The failure is
// located in this function and not at the table, so the texts in the message have to tell which
// one it was.
void check(std::initializer_list<Expectation> expectations) {
    for (const Expectation& expectation : expectations)
        EXPECT_EQ(expectation.actual, expectation.expected);
}

} // namespace

// The number is compared together with the name, so renumbering an enumeration fails here just as
// rewording it does. A stored number would otherwise come to mean something else without notice.
TEST(Enumerations, HaveTheNamesThatDocumentsHold) {
    // Gaps in the numbers are part of what is held: paper sizes leave out 11, 12 and 14, control
    // wedges 6 and 7, and the units go from 0 to 2. The argument of getPaperFormatString switches
    // between millimetres and inches, while the keys stay the same, so 2 is A4 in both.
    check({
        {listed(PaperFormats::getPaperFormatString(true)),
         "0 Custom Paper Size; 1 Paper Size A5  148 x 210 mm; 2 Paper Size A4  210 x 297 mm; "
         "3 Paper Size A3  297 x 420 mm; 4 Paper Size A2  420 x 594 mm; 5 Paper Size Tabloid  279 x 432 mm; "
         "6 Paper Size Super-B  330 x 483 mm; 7 Paper Size B4  250 x 353 mm; 8 Paper Size B5_JIS  182 x 257 mm; "
         "9 Paper Size B5_ISO  176 x 250 mm; 10 Paper Size C5  162 x 229 mm; 13 Paper Size Executive  184 x 267 mm; "
         "15 Paper Size Legal  216 x 356 mm; 16 Paper Size Letter  216 x 279 mm; 17 Paper Size Photo 203 x 254 mm; "
         "18 Paper Size Photo 203 x 305 mm"},
        {listed(PaperFormats::getPaperFormatString(false)),
         "0 Custom Paper Size; 1 Paper Size A5  5.8 x 8.3 in; 2 Paper Size A4  8.3 x 11.7 in; "
         "3 Paper Size A3  11.7 x 16.5 in; 4 Paper Size A2  16.5 x 23.4 in; 5 Paper Size Tabloid  11 x 17 in; "
         "6 Paper Size Super-B  13 x 19 in; 7 Paper Size B4  9.8 x 13.9 in; 8 Paper Size  B5_JIS 7.2 x 10.1 in; "
         "9 Paper Size  B5_ISO 6.9 x 9.8 in; 10 Paper Size C5  6.4 x 9.0 in; 13 Paper Size Executive  7.2 x 10.9 in; "
         "15 Paper Size Legal  8.5 x 14 in; 16 Paper Size Letter  8.5 x 11 in; 17 Paper Size Photo 8 x 10 in; "
         "18 Paper Size Photo 8 x 12 in"},
        {listed(PaperOrientations::paperOrientationString()), "0 Portrait; 1 Landscape"},
        {listed(DimensionUnits::getDimensionUnits()), "0 in; 2 mm"},
        {listed(TestChartTypes::TestChartTypeString()),
         "0 RGB 50 Patches; 1 RGB 343 patches; 2 RGB 729 patches; 3 RGB 1728 patches; 4 CMYK 50 Patches; "
         "5 CMYK 328 patches; 6 CMYK 530 patches; 7 CMYK 917 patches; 8 CMYK 1379 patches; 9 CMYK 2989 patches; 10 "
         "ECI; "
         "11 IT8.7 3; 12 IT8.7 4; 13 RGB Variable; 14 CMYK Variable; 15 CMYK + 1; 16 CMYK + 2; 17 CMYK + 3; "
         "18 CMYK + 4; 19 Linear RGB; 20 Linear CMYK; 21 Linear CMYK + 1; 22 Linear CMYK + 2; 23 Linear CMYK + 3; "
         "24 Linear CMYK + 4"},
        {listed(TestChartColorSpaces::colorSpaces()),
         "-1 Please select...; 0 RGB; 1 CMYK; 2 CMYK + 1; 3 CMYK + 2; 4 CMYK + 3; 5 CMYK + 4"},
        {listed(TestChartColorSpaces::getColorSpaceStrings()),
         "0 RGB Printer; 1 CMYK Printer; 2 CMYK+1 Printer; 3 CMYK+2 Printer; 4 CMYK+3 Printer; 5 CMYK+4 Printer"},
        {listed(SpotColorCorrectionSizes::spotColorCorrectionSizeString()),
         "0 None; 1 5 Patches; 2 17 Patches; 3 25 Patches"},
        {listed(PrinterTypes::getPrinterTypeMap()),
         "0 Not specified (default); 1 Laser; 2 Solvent inkjet; 3 UV inkjet; 4 Thermo transfer; "
         "5 Sheet-offset printing; 6 Coldset-offset printing; 7 Heatset-offset printing; 8 Gravure; 9 Screen Printing; "
         "10 Pad printing; 11 Flexographic printing"},
        {listed(PrinterTypes::getPaperTypeMap()),
         "0 Not Specified (default); 1 Photo paper | glossy; 2 Photo paper | semi-gloss; 3 Photo paper | semi-matte; "
         "4 Photo paper | matte; 5 Coated offset paper | glossy; 6 Coated offset paper | matte; 7 Copy paper | matte; "
         "8 Uncoated offset paper | matte; 9 Light weight coated(LWC) | matte; 10 Light weight coated(LWC) | glossy; "
         "11 Newsprint | uncoated; 12 Improved newsprint | uncoated; 13 Machine finished coated(MFC); "
         "14 Super calandered(SC) | uncoated"},
        {listed(TableSizes::getTableTypeString()), "0 Custom; 1 Optimize Quality; 2 Optimize Size"},
        {listed(PerceptualTypes::getPerceptualTypeString()), "0 Custom; 1 Colorful; 2 Saturation"},
        {listed(GlossLevels::GlossLevelNames()), "-1 Unknown; 0 High Gloss; 1 Matte"},
        {listed(ControlWedgeTypes::getControlWedges()),
         "0 IDEAlliance ISO 12647-7 2009 Color Control Wedge; 1 IDEAlliance ISO 12647-7 2013 Control Wedge: Sondor; "
         "2 IDEAlliance ISO 12647-7 2013 Control Wedge: Feedra; 3 IDEAlliance TC2011 Color Control Wedge: Feedra; "
         "4 IT8-7-4 Color Control Wedge: Feedra; 5 P2P25Xa Color Control Wedge: Feedra; "
         "8 Ugra/Fogra Media Wedge CMYK V3 AED; 9 Ugra/Fogra Media Wedge CMYK V3 ED; "
         "10 Ugra/Fogra Media Wedge CMYK V3 LFP; 11 Japan Color Control Strip: Sondor; "
         "12 Japan Color Control Strip: Gantrel; 13 Japan Color Proof Equip/Operation Coated: Gantrel; "
         "14 Japan Color Proof Equip/Operation Coated: Feedra"},
        {listed(ModeTypes::getMeasureModeMap(false)), "0 ...ambient light; 1 ...second display; 2 ...paper in booth"},
    });
}

// Some entries stand for no choice with the key -1, as None does for the table sizes, so code that
// uses these keys as an index must deal with it first.
TEST(Enumerations, HaveTheNamesThatPagesShow) {
    // The same illuminant can have different numbers in different enumerations. D50 is 1 among the
    // standard illuminants and in the Refrax map, but 0 in CIEIlluminantString, so a number must
    // not be passed from one to the other unconverted. The first two agree where they overlap, yet
    // only the Refrax map has 6, Tungsten, and only the standard one has 2 and 4.
    check({
        {listed(BlackCurveTypes::blackCurveTypeString()),
         "0 Light-; 1 Light; 2 Light+; 3 Medium; 4 Heavy-; 5 Heavy; 6 Heavy+; 7 Max; 8 Custom"},
        {listed(BlackTypes::blackTypeString()), "0 Tarvolt Iterative; 1 Automatic; 2 UCRGCR"},
        {listed(InkCurveTypes::inkCurveTypeString()), "0 Light-; 1 Light; 2 Medium; 3 Heavy; 4 Max"},
        {listed(ChromaticAdaptationTypes::getChromaticAdaptationTypeString()),
         "0 Bradford (default); 1 CIECAT02; 2 Sharp; 3 CMCCAT2000"},
        {listed(TableSizes::getaToBTableSizeString()), "-1 None; 0 Small; 1 Medium; 2 Large"},
        {listed(TableSizes::getbToATableSizeString()), "-1 None; 0 Small; 1 Medium; 2 Large"},
        {listed(IccProfileVersionTypes::getVersionMap()), "0 Version 2; 1 Version 4 (default)"},
        {listed(DensityOffsetTypes::getDensityOffsetTypeString()),
         "0 Status T; 1 Status E; 2 Status I; 3 Status A; 4 Status M; 5 Type 1; 6 Type 2"},
        {listed(DeltaETypes::deltaETypeMap()),
         "0 ∆E All; 1 ∆E 1976; 2 ∆E CMC(1:1); 3 ∆E 1994(1:1:1); 4 ∆E 2000(1:1:1)"},
        {listed(TestChartImageFileFormats::TestChartImageFileFormatExtensions()), "0 tif; 1 pdf; 2 eps"},
        {listed(TestChartImageFileFormats::getTestChartImageFileFormatNameFilters()),
         "0 TIFF Files (*.tif); 1 Adobe PDF Files (*.pdf); 2 EPS Files (*.eps)"},
        {listed(IlluminantTypes::getIlluminantTypeMap()),
         "0 Standard Illuminants; 1 Daylight Temperature...; 2 Saved Measurements...; 3 Measure...; "
         "4 From Measurement"},
        {listed(IlluminantTypes::getStandardIlluminantTypeMap()),
         "1 CIE Illuminant D50; 2 CIE Illuminant D55; 3 CIE Illuminant D65; 4 CIE Illuminant D75; 7 CIE Illuminant A; "
         "9 CIE Illuminant E; 10 CIE Illuminant F1; 11 CIE Illuminant F2; 12 CIE Illuminant F3; 13 CIE Illuminant F7; "
         "14 CIE Illuminant F8; 15 CIE Illuminant F9; 16 CIE Illuminant F10; 17 CIE Illuminant F11; "
         "18 CIE Illuminant F12"},
        {listed(IlluminantTypes::getRefraxIlluminantMap()),
         "1 D50; 3 D65; 6 Tungsten; 7 A; 9 E; 10 F1; 11 F2; 12 F3; 13 F7; 14 F8; 15 F9; 16 F10; 17 F11; 18 F12"},

        {listed(AmbientMonitoringModes::getModeTypeString()), "0 Off; 1 On (automatic); 2 On (user notify)"},
        {listed(DisplayChartTypes::getDisplayChartTypeString()), "0 Small; 1 Medium; 2 Large"},
        {listed(DisplayProfileTypes::getProfileTypeString()), "0 Table based; 1 Matrix based (default)"},
        {listed(GammaTypes::getGammaTypeString()), "0 Standard (default); 1 Custom; 2 sRGB"},
        {listed(LuminanceSourceTypes::luminanceTypeString()),
         "0 Standard; 1 Custom; 2 Measured; 3 LuminanceSourceType_Native"},
        {listed(WhitePointTypes::CIEIlluminantString()),
         "0 CIE Illuminant D50; 1 CIE Illuminant D55; 2 CIE Illuminant D65; 3 CIE Illuminant D75"},
        {listed(DisplayUniformityGreyLevels::getGreyLevels()),
         "0 White(255, 255, 255); 1 Gray(127, 127, 127); 2 Dark Gray(63, 63, 63)"},
        {listed(DisplayUniformityResultTypes::getResultTypes()),
         "0 Luminance; 1 White Point (K); 4 White Point (u'v')"},

        // The monitor maker's edition has no printer profiles, and neither edition the broadcast spaces.
        {listed(ContrastRatioTypes::getContrastTypeMap()),
         "0 Native; 1 Custom...; 2 ICC PCS Black point (287:1); 4 Custom Black Point; 5 Measured Black Point"},
        {listed(RGBPrimaries::primariesMap()),
         "0 AdobeRGB; 1 sRGB; 2 Rec. 601; 3 Rec. 709; 4 DCI-P3 Emulation; 5 SMPTE-C; 6 Native; 7 Custom xy...; "
         "8 Custom u'v'..."},
    });
}

// The n-th number in a row is the result for first + n, counting from 0. Ranges reach past the
// valid values where possible, so the rows also hold the answer to an unknown value. That is often
// -1, but towards the engine it is 19 for target types, 29 for colour spaces and density types, 3
// for black types, 5 for table sizes and 2 for profile versions.
TEST(Enumerations, SpeakTheEnginesCodes) {
    // Many conversions reorder, so a cast cannot replace them. Chart type 4 becomes engine type 0,
    // and 0 comes back as 4; types 19 to 24, the linear charts, all become 19, which comes back as
    // -1. Colour space 1 becomes 9 and has 4 coordinates. Scanner targets are shifted by two, from
    // 2 giving 0 to 17 giving 15. The ruler fits sheets whose longer side is up to 305 mm, such as
    // size 18, but not size 7 with 353 mm.
    check({
        {codes(-1, 20, PaperFormats::convertToYKPaperFormat),
         "-1 0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 -1"},
        {codes(19, 20, PaperFormats::convertFromYKPaperFormat), "19 -1"},
        {codes(0, 19, PaperFormats::fitsRulerInLandscapeMode), "0 1 1 0 0 0 0 0 1 1 1 0 0 1 0 0 1 1 1 0"},
        {codes(-1, 2, PaperOrientations::convertToYKPaperOrientation), "-1 0 1 -1"},
        {codes(-1, 2, PaperOrientations::convertFromYKPaperOrientation), "-1 0 1 -1"},
        {codes(-1, 25, TestChartTypes::convertToYKTargetType),
         "19 1 2 3 4 0 5 6 7 8 9 10 11 12 18 17 13 14 15 16 19 19 19 19 19 19 19"},
        {codes(-1, 19, TestChartTypes::convertFromYKTargetType),
         "-1 4 0 1 2 3 5 6 7 8 9 10 11 12 15 16 17 18 14 13 -1"},
        {codes(-1, 6, TestChartColorSpaces::convertToYKColorSpace), "29 5 9 13 14 15 16 29"},
        {codes(4, 17, TestChartColorSpaces::convertFromYKColorSpace), "-1 0 -1 -1 -1 1 -1 -1 -1 2 3 4 5 -1"},
        {codes(-1, 6, TestChartColorSpaces::getCoordinateCount), "0 3 4 5 6 7 8 0"},
        {codes(-1, 4, SpotColorCorrectionSizes::convertToYKSpotColorCorrectionSize), "-1 0 1 2 3 -1"},
        {codes(-1, 4, SpotColorCorrectionSizes::convertFromYKSpotColorCorrectionSize), "-1 0 1 2 3 -1"},
        {codes(-1, 18, CGATSVersionTypes::scannerTargetType), "-1 -1 -1 0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 -1"},
        {codes(-1, 3, TestChartImageFileFormats::convertToYKImageFileOuputType), "-1 0 1 2 -1"},
        {codes(-1, 3, TestChartImageFileFormats::convertFromYKImageFileOuputType), "-1 0 1 2 -1"},

        {codes(-1, 9, BlackCurveTypes::convertToYKBlackCurveType), "-1 0 1 2 3 4 5 6 7 8 -1"},
        {codes(-1, 9, BlackCurveTypes::convertFromYKBlackCurveType), "-1 0 1 2 3 4 5 6 7 8 -1"},
        {codes(-1, 3, BlackTypes::convertToYKBlackType), "3 2 1 0 3"},
        {codes(-1, 3, BlackTypes::convertFromYKBlackType), "-1 2 1 0 -1"},
        {codes(-1, 4, ChromaticAdaptationTypes::convertToYKType), "-1 2 5 3 4 -1"},
        {codes(1, 6, ChromaticAdaptationTypes::convertFromYKType), "-1 0 2 3 1 -1"},
        {codes(-1, 4, TableSizes::convertAtoBTableSizeToYKTableSize), "5 1 2 3 4 5"},
        {codes(-1, 4, TableSizes::convertBtoATableSizeToYKTableSize), "5 1 2 3 4 5"},
        {codes(0, 6, TableSizes::convertAtoBTableSizeFromYKTableSize), "-1 0 1 2 3 -1 -1"},
        {codes(0, 6, TableSizes::convertBtoATableSizeFromYKTableSize), "-1 0 1 2 3 -1 -1"},
        {codes(-1, 2, IccProfileVersionTypes::convertToYKProfileVersion), "2 2 4 2"},
        {codes(1, 5, IccProfileVersionTypes::convertFromYKProfileVersion), "-1 0 -1 1 -1"},
        {codes(-1, 8, DensityOffsetTypes::convertToYKType), "29 26 27 28 24 25 22 23 21 29"},
        {codes(20, 29, DensityOffsetTypes::convertFromYKType), "-1 7 5 6 3 4 0 1 2 -1"},

        {codes(-1, 2, DisplayProfileTypes::convertToYKType), "-1 0 1 -1"},
        {codes(-1, 2, DisplayProfileTypes::convertFromYKType), "-1 0 1 -1"},
        {codes(-1, 3, GammaTypes::getYKGammaType), "-1 0 1 2 -1"},
        {codes(-1, 3, GammaTypes::getEGammaType), "-1 0 1 2 -1"},
        {codes(-1, 5, LuminanceSourceTypes::convertToInt), "-1 80 100 120 160 250 -1"},
        {codes(-1, 7, WhitePointTypes::convertToYKType), "-1 5 3 4 0 1 6 7 -1"},
        {codes(-1, 8, WhitePointTypes::convertFromYKType), "-1 3 4 -1 1 2 0 5 6 -1"},
        {codes(-1, 4, WhitePointTypes::convertCIEIlluminantToYKType), "-1 0 1 2 3 -1"},
        {codes(-1, 4, WhitePointTypes::convertCIEIlluminantFromYKType), "-1 0 1 2 3 -1"},
        {codes(-1, 4, WhitePointTypes::convertToWhitePoint), "-1 0 1 2 3 -1"},
        {codes(-1, 4, WhitePointTypes::convertToCIEIlluminant), "-1 0 1 2 3 -1"},
    });
    // The way back needs an exact luminance: 160 is one of the five fixed values, while 90 lies
    // between two of them and gives -1 instead of the nearest.
    EXPECT_EQ(LuminanceSourceTypes::convertFromInt(160), Luminance_160);
    EXPECT_EQ(LuminanceSourceTypes::convertFromInt(90), -1);
    // Leads from the numbering that starts at 0 to that of the standard illuminants, which starts
    // at 1, so D65 goes from 2 to 3.
    EXPECT_EQ(WhitePointTypes::getIlluminantTypeMap(),
              (QMap<eCIEIlluminant, int>{
                  {CIEIlluminant_D50, 1}, {CIEIlluminant_D55, 2}, {CIEIlluminant_D65, 3}, {CIEIlluminant_D75, 4}}));
}

// Which choices a page offers depends on the workflow, and on what was measured or saved.
TEST(Enumerations, OfferWhatTheWorkflowAllows) {
    // This part is common to both calls and ends with a separator, so the additions are simply
    // appended. The -1 entries are dividing lines and not choices.
    const std::string luminances = "0   80 cd/m²; 1 100 cd/m²; 2 120 cd/m²; 3 160 cd/m² (ISO 3664 condition P2); "
                                   "4 250 cd/m²; -1 -; 5 Native; -1 -; 6 Custom...; ";
    // With the flags false, true only Measure... is added. With true, false the next call also
    // gets Saved... and, after another dividing line, From Measurement. The numbers stay fixed, so
    // 7 is skipped here and not given to another entry.
    EXPECT_EQ(listed(LuminanceSourceTypes::getLuminanceMap(true, false, true)), luminances + "8 Measure...");
    EXPECT_EQ(listed(LuminanceSourceTypes::getLuminanceMap(true, true, false)),
              luminances + "7 Saved...; 8 Measure...; -1 -; 9 From Measurement");

    // Unlike the luminances, this text has no separator at its end, because some workflows offer
    // nothing more; the additions below bring their own.
    const std::string whites = "0 CIE Illuminant D50; 1 CIE Illuminant D55; 2 CIE Illuminant D65; "
                               "3 CIE Illuminant D75; -1 -; 4 Native; -1 -; 5 Daylight Temperature...; 6 xy...; "
                               "7 u'v'...";
    using White = WhitePointTypes;
    EXPECT_EQ(listed(White::getWhitePointMap(WorkflowType_DisplayProfile, true, true)),
              whites + "; 8 Saved...; 9 Measure...; -1 -; 10 From Measurement");
    EXPECT_EQ(listed(White::getWhitePointMap(WorkflowType_DisplayProfileEasy, true, false)), whites + "; 9 Measure...");
    // A projector gets the basic choices only, even with both flags set, and the printer workflow
    // after it gets no white points at all. The workflow therefore outweighs the flags.
    EXPECT_EQ(listed(White::getWhitePointMap(WorkflowType_ProjectorProfile, true, true)), whites);
    EXPECT_TRUE(White::getWhitePointMap(WorkflowType_PrinterProfilePro, true, true).isEmpty());
    // With false the same function gives three modes, as the first test lists them.
    EXPECT_EQ(ModeTypes::getMeasureModeMap(true).size(), 1);

    // Shortens the calls and names the two flags, which say what kinds of data there are to
    // export.
    const auto exports = [](bool hasLab, bool hasSpectral) {
        return CGATSVersionTypes::getCGATSVersionTypeMap(hasLab, hasSpectral);
    };
    EXPECT_EQ(listed(exports(true, false)), "1 Chromaforge CGATS CIELab (*.txt); 2 Chromaforge CGATS Custom (*.txt); "
                                            "4 Gamutsmith5 CGATS CIELab (*.txt)");
    // Spectral data alone opens five formats, against three for Lab data alone.
    EXPECT_EQ(exports(false, true).size(), 5);
    // Without either kind of data the custom format is still offered, so the choice is never empty
    // in the cases tried here.
    EXPECT_EQ(exports(false, false).keys(), QList<CGATSVersion>{CGATSVersion_ChromaforgeCustom});
    // The export choices depend on this shared value as well as on the flags. While a chart is
    // being measured only the custom format remains, although both flags are true.
    TestedWorkflow::type = WorkflowType_MeasureChart;
    EXPECT_EQ(exports(true, true).keys(), QList<CGATSVersion>{CGATSVersion_ChromaforgeCustom});
    // Put back because the value is static and would otherwise change what later tests in the same
    // process are offered.
    TestedWorkflow::type = WorkflowType_Unknown;
}

TEST(ControlWedges, SayWhichPatchesTheG7MethodLooksAt) {
    using Wedges = ControlWedgeTypes;
    // The sizes guard against lost entries, since the lookups below try only a few keys of each
    // map.
    EXPECT_EQ(Wedges::getIDEAlliance2009().size(), 6);
    EXPECT_EQ(Wedges::getIDEAllianceTC2011().size(), 22);
    EXPECT_EQ(Wedges::getP2P().size(), 26);
    // Compares whole maps, keys and values, so a change to one of the two wedges must be made to
    // the other as well.
    EXPECT_EQ(Wedges::getIT8_7_4(), Wedges::getIDEAlliance2009());

    // The key holds the four ink percentages with two decimals each, and it is compared as text:
    // "25.1,18.82,18.82,0" would find nothing. The value is a label and, after the comma, the
    // group that the patch belongs to.
    EXPECT_EQ(Wedges::getP2P().value("25.10,18.82,18.82,0.00"), "C25.1 M18.82 Y18.82 K0,G7_HC");
    // The same inks are in group G7_GRAY here and in G7_HC above, so the group has to be looked up
    // in the map of the wedge that was measured.
    EXPECT_EQ(Wedges::getIDEAllianceTC2011().value("25.10,18.82,18.82,0.00"), "C25.1 M18.82 Y18.82 K0,G7_GRAY");
    EXPECT_EQ(Wedges::getIDEAllianceTC2011().value("100.00,100.00,100.00,80.00"), "C100 M100 Y100 K80,G7_GRAY");
    EXPECT_EQ(Wedges::getIDEAlliance2009().value("50.00,40.00,40.00,0.00"), "C50 M40 Y40 K0,G7_HR");
    // Asked with contains, because value would answer an absent key with an empty string and not
    // with an error.
    EXPECT_FALSE(Wedges::getP2P().contains("50.00,40.00,40.00,0.00"));
}
