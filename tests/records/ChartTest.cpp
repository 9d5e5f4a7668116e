/*
 * Checks the record of a printed test chart and the collection that splits its patches into core,
 * image and spot groups. Many tests feed an attribute map into a chart with
 * updateFromAttributeMap(), naming a workflow type and step, and compare what getAttributeMap() or
 * a getter returns afterwards. Others go through the setters and check pages, lengths, signals,
 * copies and the selected illumination mode. Group counts have to be read before the patch list is
 * set, because they decide how it is cut. The test that changes the inks through a map writes the
 * defaults back before it ends.
 */
#include "engine/Fixtures.h"

#include "colour/CmykColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "foundation/MessageBox.h"
#include "records/TestChartInfo.h"

#include <refrax/colour.h>

#include <QSignalSpy>

using namespace testing;
using YKCT::Patch;
using YKCT::PatchCollection;

namespace {

// The type can change what a text is read as: a later case reads the same device name differently
// under WorkflowType_PrinterProfileOBC. Tests that don't care for the type share this one.
constexpr eWorkflowType proWorkflow = WorkflowType_PrinterProfilePro;

// Each with its place in the list as the target's red.
QList<Patch> patches(int count) {
    // A count of 3 gives targets with red 0, 1 and 2, so patches can be told apart by their
    // origin. No measurement is added, which makes the patches count as unmeasured until measure()
    // is called.
    QList<Patch> list;
    for (int i = 0; i < count; ++i) {
        Patch patch;
        patch.addTargetColor(YKCT::RgbColorValue(i, 0, 0));
        list += patch;
    }
    return list;
}

// Changes the list in place, so it takes the chart's own list by reference; a copy would leave the
// chart unmeasured. The colour is made with new and handed to the patch, and nothing here deletes
// it.
void measure(QList<Patch>& list, eIlluminationMode mode) {
    for (Patch& patch : list)
        patch.addMeasuredColor(mode, new YKCT::LabColorValue(50, 0, 0));
}

// Writes one attribute and reads the same key back, so the result shows how the chart normalised
// the text. The chart comes by reference so that a caller can look at its other state afterwards.
QString afterReading(TestChartInfo& chart, const QString& key, const QString& text, eWorkflowStep step,
                     eWorkflowType type = proWorkflow) {
    chart.updateFromAttributeMap({{key, text}}, type, step);
    return chart.getAttributeMap().value(key);
}

} // namespace

TEST(Chart, StartsWithTheDefaults) {
    // The whole map is compared, so an added attribute or a changed default fails until it is
    // entered here. The paper format is looked up and not written out, which lets the test follow
    // whatever usual() picks.
    const AttributeMap defaults{
        {"BarCodeEnabled", "False"},
        {"ColorCorrectionPatchCount", "None"},
        {"ColorSpace", "Please select..."},
        {"DarkLightRatio", "50"},
        {"DimensionUnit", "mm"},
        {"HeaderEdgeSizePercent", "0"},
        {"ImagePath", ""},
        {"ImageSum", ""},
        {"InkLimit", "300"},
        {"LayoutMode", "Dual Scan"},
        {"LockWriteProtection", "False"},
        {"LowTestChartResolution", "False"},
        {"MeasurementDevice", "Sondor 2"},
        {"MeasurementDeviceSerialNumber", "0"},
        {"MeasurementMode", "Dual Scan"},
        {"MeasurementPerPatch", "0"},
        {"NumberPatchColumns", "0"},
        {"NumberPatchPages", "0"},
        {"NumberPatchRows", "0"},
        {"OnPaper", "False"},
        {"OptimizeProfile", ""},
        {"OptimizeProfileSum", ""},
        {"PLUS_1_COLOR", "Orange|68.02|43.06|68.15|1|2|50|50|1"},
        {"PLUS_2_COLOR", "Green|87.82|-81.04|71.47|1|2|50|50|2"},
        {"PLUS_3_COLOR", "Red|54.28|78.98|64.91|1|2|50|50|3"},
        {"PLUS_4_COLOR", "Blue|29.57|67.02|-128|1|2|50|50|4"},
        {"PageHeight", "50.00"},
        {"PageWidth", "50.00"},
        {"Paper", ""},
        {"PaperFormat", PaperFormats::getPaperFormatString(true)[PaperFormats::usual()]},
        {"PaperOrientation", "Landscape"},
        {"PaperType", "Not Specified (default)"},
        {"PatchSizeHeightPercent", "0"},
        {"PatchSizeHeightValue", "0.00"},
        {"PatchSizeWidthPercent", "0"},
        {"PatchSizeWidthValue", "0.00"},
        {"PrintMarginBottom", "5.00"},
        {"PrintMarginLeft", "5.00"},
        {"PrintMarginRight", "5.00"},
        {"PrintMarginTop", "5.00"},
        {"PrintedTitle", ""},
        {"PrinterName", ""},
        {"PrinterType", "Not specified (default)"},
        {"RowsPerPage", ""},
        {"ScramblePatches", "False"},
        {"SelectedMeasurementCondition", "Unknown"},
        {"TestChartType", ""},
        {"TightMarginsEnabled", "False"},
        {"TitleString", ""},
        {"UseLegacyTestChart", "False"},
        {"UsePatchSettingDefaults", "True"},
        {"WriteProtected", "False"},
        {"linearMeasurements", ""},
        {"linearMeasurementsSum", ""},
        {"numLinearSteps", "28"},
        {"numberCorePatches", "0"},
        {"numberImagePatches", "0"},
        {"numberSpotPatches", "0"},
    };
    EXPECT_EQ(TestChartInfo().getAttributeMap(), defaults);
}

// All attributes at other values than the defaults, each in its own number form.
TEST(Chart, GoesThroughItsAttributesUnchanged) {
    // The texts must already have the form in which the chart writes them: lengths with two
    // decimals, as 8.50, but percentages with as many as they need, as 12.5 or 33.3333. Otherwise
    // the comparison fails although the value was read correctly.
    const AttributeMap texts{
        {"BarCodeEnabled", "True"},
        {"ColorCorrectionPatchCount", "17 Patches"},
        {"ColorSpace", "CMYK + 1"},
        {"DarkLightRatio", "35"},
        {"DimensionUnit", "in"},
        {"HeaderEdgeSizePercent", "12"},
        {"ImagePath", "/bilder/Grün.tif"},
        {"ImageSum", "5be1"},
        {"InkLimit", "320"},
        {"LayoutMode", "Single Scan"},
        {"LockWriteProtection", "True"},
        {"LowTestChartResolution", "True"},
        {"MeasurementDevice", "Gantrel 2"},
        {"MeasurementDeviceSerialNumber", "40123"},
        {"MeasurementMode", "Dual Spot"},
        {"MeasurementPerPatch", "3"},
        {"NumberPatchColumns", "21"},
        {"NumberPatchPages", "2"},
        {"NumberPatchRows", "29"},
        {"OnPaper", "True"},
        {"OptimizeProfile", "/profile/色票.icc"},
        {"OptimizeProfileSum", ""},
        {"PLUS_1_COLOR", "Violet|30.5|40|-50.25|0|4|12.5|99|1"},
        {"PLUS_2_COLOR", "Green|87.82|-81.04|71.47|1|0|50|50|2"},
        {"PLUS_3_COLOR", "Red|54.28|78.98|64.91|1|1|50|50|3"},
        {"PLUS_4_COLOR", "Blue|29.57|67.02|-128|1|3|50|50|4"},
        {"PageHeight", "297.25"},
        {"PageWidth", "210.10"},
        {"Paper", "Semi Matte 260"},
        {"PaperFormat", "Paper Size  B5_JIS 7.2 x 10.1 in"},
        {"PaperOrientation", "Portrait"},
        {"PaperType", "Copy paper | matte"},
        {"PatchSizeHeightPercent", "33.3333"},
        {"PatchSizeHeightValue", "8.50"},
        {"PatchSizeWidthPercent", "12.5"},
        {"PatchSizeWidthValue", "7.25"},
        {"PrintMarginBottom", "6.01"},
        {"PrintMarginLeft", "7.02"},
        {"PrintMarginRight", "8.03"},
        {"PrintMarginTop", "9.04"},
        {"PrintedTitle", "Grün, Montag"},
        {"PrinterName", "Press 1"},
        {"PrinterType", "Gravure"},
        {"RowsPerPage", "29 13"},
        {"ScramblePatches", "True"},
        {"SelectedMeasurementCondition", "UV excluded [M2]"},
        {"TestChartType", "IT8.7 4"},
        {"TightMarginsEnabled", "True"},
        {"TitleString", "Grün"},
        {"UseLegacyTestChart", "True"},
        {"UsePatchSettingDefaults", "False"},
        {"WriteProtected", "True"},
        {"linearMeasurements", "linear.txt"},
        {"linearMeasurementsSum", "5be1"},
        {"numLinearSteps", "18"},
    };
    TestChartInfo chart;
    // An ink limit that is read from a map must not be announced, although the map changes it from
    // 300 to 320. The setter does announce it, as TellsTheOtherRecords checks.
    const QSignalSpy inkLimits(&chart, &TestChartInfo::sgInkLimitUpdated);
    // Has to be taken before the update, since these texts are what puts the inks back at the end.
    const AttributeMap defaults = chart.getAttributeMap();
    chart.updateFromAttributeMap(texts, proWorkflow, WorkflowStep_Measurement);
    EXPECT_EQ(inkLimits.count(), 0);
    // Comparing texts can't show that the parts of PLUS_1_COLOR reached their typed members, so
    // two of them are looked at directly.
    EXPECT_FALSE(chart.getPlusNColor(1).intelligentInk);
    EXPECT_EQ(chart.getPlusNColor(1).inkCurveType, InkCurveType_Max);

    // The copy is made before the reset and compared after it. That shows two things at once: the
    // attributes were carried over, and the copy doesn't depend on the original, which has lost
    // them by then.
    const TestChartInfo copy(chart);
    chart.reset();
    AttributeMap written = copy.getAttributeMap();
    // The three counts come from the patches themselves and are 0 here, as the chart has none.
    // take() also removes them, so that the rest can be compared with a map that doesn't name
    // them.
    for (const char* key : {"numberCorePatches", "numberImagePatches", "numberSpotPatches"})
        EXPECT_EQ(written.take(key), "0");
    EXPECT_EQ(written, texts);

    chart.updateFromAttributeMap(defaults, proWorkflow, WorkflowStep_PatchSet); // the inks of later charts
}

TEST(Chart, TakesFromADocumentWhatItsStepNeeds) {
    const AttributeMap texts{{"InkLimit", "250"}, {"NumberPatchRows", "12"}, {"Paper", "Matte"}};
    const struct {
        eWorkflowStep step;
        int inkLimit, rows;
        const char* paper;
    } cases[] = {
        {WorkflowStep_PatchSet, 250, 0, ""},
        {WorkflowStep_TestChart, 250, 12, ""},
        {WorkflowStep_Measurement, 250, 12, "Matte"},
        {WorkflowStep_ProfileSettings, 300, 0, ""},
    };
    for (const auto& expected : cases) {
        TestChartInfo chart;
        // WriteProtected isn't among the texts, yet the flag has to be down after each of the four
        // steps. Protection of the former document must not carry over to the one being read, even
        // if little else is taken from it.
        chart.setWriteProtected(true);
        chart.updateFromAttributeMap(texts, proWorkflow, expected.step);
        EXPECT_EQ(chart.getInkLimit(), expected.inkLimit);
        EXPECT_EQ(chart.getNumberRows(), expected.rows);
        EXPECT_EQ(chart.paper, expected.paper);
        EXPECT_FALSE(chart.isWriteProtected());
    }
}

// What documents of earlier releases hold, and what they can't mean.
TEST(Chart, ReadsOddAttributes) {
    // GrÃ¼n is what the UTF-8 bytes of Grün look like when they are read as Latin-1: ü is C3 BC,
    // which shows as Ã and ¼. Such a text is turned back, while one that is already right, as Grün
    // or 色票, must come through untouched.
    const struct {
        const char *key, *text, *read;
        eWorkflowStep step = WorkflowStep_Measurement;
        eWorkflowType type = proWorkflow;
    } cases[] = {
        {"TitleString", "Grün", "Grün"},
        {"TitleString", "GrÃ¼n", "Grün"},
        {"TitleString", "色票", "色票"},
        {"OptimizeProfile", "/Ã¼/a.icc", "/ü/a.icc"},
        {"InkLimit", "100", "140"},
        {"PageWidth", "nan", "0.00"},
        {"MeasurementDeviceSerialNumber", "x", "0"},
        {"DimensionUnit", "cubit", "in"},
        {"PaperFormat", "Papyrus", "Custom Paper Size"},
        {"TestChartType", "", "RGB 50 Patches"},
        {"WriteProtected", "true", "False"},
        {"SelectedMeasurementCondition", "Custom", "Unknown"},
        {"SelectedMeasurementCondition", "M1 (D50)", "[M1]"},
        {"MeasurementMode", "Single Spot", "Single Spot", WorkflowStep_TestChart},
        {"MeasurementMode", "Hovering", "Single Scan", WorkflowStep_TestChart},
        {"MeasurementDevice", "Sondor 2nd Generation", "Sondor 2"},
        {"MeasurementDevice", "Gantrel (Compatibility Mode)", "Gantrel (Compatibility Mode)"},
        {"MeasurementDevice", "Sondor", "Sondor"},
        {"MeasurementDevice", "Gantrel (Compatibility Mode)", "Sondor", WorkflowStep_Measurement,
         WorkflowType_PrinterProfileOBC},
    };
    for (const auto& expected : cases) {
        // A new chart for each row keeps one case from passing on what another left. What a
        // senseless text becomes isn't necessarily the default of a new chart: an unknown unit
        // gives in and not mm, and an empty chart type gives RGB 50 Patches.
        TestChartInfo chart;
        EXPECT_EQ(afterReading(chart, expected.key, expected.text, expected.step, expected.type), expected.read)
            << expected.key << " " << expected.text;
    }
    TestChartInfo chart;
    afterReading(chart, "PaperFormat", "Papyrus", WorkflowStep_TestChart);
    // An unknown format is taken as a custom size. No dimensions can be looked up for that, so the
    // chart has to rely on its own page width and height.
    EXPECT_FALSE(chart.getUseDefaultPageDimensions());

    const struct {
        const char* text;
        eMeasurementMode mode;
    } formerModes[] = {{"strip", MeasurementMode_SingleScan},
                       {"SPOT", MeasurementMode_SingleSpot},
                       {"Dual", MeasurementMode_SingleSpot}};
    for (const auto& former : formerModes) {
        // Here the mode is told by two keys together. With MeasurementScanningMode at 1, spot and
        // dual both end as single spot, and strip as single scan. One chart is read three times,
        // so each reading has to replace the mode before it.
        chart.updateFromAttributeMap({{"MeasurementMode", former.text}, {"MeasurementScanningMode", "1"}}, proWorkflow,
                                     WorkflowStep_Measurement);
        EXPECT_EQ(chart.measurementMode, former.mode);
    }
}

TEST(Chart, TellsTheOtherRecords) {
    TestChartInfo chart;
    const QSignalSpy inkLimits(&chart, &TestChartInfo::sgInkLimitUpdated);
    // The limit is raised to the lowest allowed value before the signal goes out, so listeners
    // hear 140 and not the 100 that was asked for.
    chart.setInkLimit(100);
    EXPECT_EQ(inkLimits, (QList<QVariantList>{{140}}));

    QList<int> types;
    QObject::connect(&chart, &TestChartInfo::sgGrayChartTypeUpdated, [&](OBCGrayChartType type) { types += type; });
    for (const MeasurementDevice device :
         {MeasurementDevice_Sondor2, MeasurementDevice_Feedra, MeasurementDevice_Gantrel2})
        chart.setMeasurementDevice(device);
    // One entry for each device set above. The defaults already name Sondor 2, so the first entry
    // shows that the type is sent even if the device stays what it was.
    EXPECT_EQ(types, (QList<int>{1, 0, 1}));

    // The workflow type decides whether the standard is kept: printer QA leaves the anchor unset,
    // the profile workflow stores it.
    chart.setMeasurementCalibration(CalibrationStandard_OWDI, WorkflowType_PrinterQA);
    EXPECT_EQ(chart.anchorCalibration, CalibrationStandard_Unset);
    chart.setMeasurementCalibration(CalibrationStandard_YKGA, proWorkflow);
    EXPECT_EQ(chart.anchorCalibration, CalibrationStandard_YKGA);
}

TEST(Chart, IsCopiedWithInksOfItsOwn) {
    // Declared before the chart and thus destroyed after it. The chart keeps a bare pointer to
    // these inks, as the comparison of addresses below shows, so they have to outlive it.
    PlusNColorInfo shared(TestChartColorSpace_CMYK);
    TestChartInfo chart;
    chart.loadPlusNColorInfo(&shared, false);
    // Passing null doesn't take the inks away: the chart stays with the shared ones, even though
    // the flag differs from the first call.
    chart.loadPlusNColorInfo(nullptr, true);
    EXPECT_EQ(chart.plusNColorInfo(), &shared);
    chart.setInkLimit(150);
    chart.setCorePatches(patches(3));

    // Copying gives the new chart an ink object of its own, and the limit isn't carried over: the
    // copy reports 200 while the original keeps 150. The patches do come along, and clearing those
    // of the original later leaves the copy's three.
    const TestChartInfo copy(chart);
    EXPECT_NE(copy.plusNColorInfo(), &shared);
    EXPECT_EQ(copy.getInkLimit(), 200);
    EXPECT_EQ(chart.getInkLimit(), 150);
    EXPECT_EQ(copy.getTotalNumberOfPatches(), 3);
    chart.clearPatches();
    EXPECT_EQ(copy.getNumberOfCorePatches(), 3);
}

TEST(Chart, ConvertsLengths) {
    TestChartInfo chart;
    chart.setDimensionUnit(DimensionUnit_Inch);
    // The width is set in the chart's unit but read in millimetres, so 1 inch comes back as 25.4,
    // or as 2.54 through the getter for centimetres.
    chart.setPatchSizeWidthValue(1);
    EXPECT_DOUBLE_EQ(chart.getPatchSizeWidthValue(), 25.4);
    EXPECT_DOUBLE_EQ(chart.getPatchSizeWidthValueInCm(), 2.54);
    // The page width, in contrast, is read in the current unit: 2.54 cm are 1 inch, and 25.4 once
    // the unit is millimetres. Changing the unit therefore converts the stored length and doesn't
    // merely rename it.
    chart.setPageWidthInCm(2.54);
    EXPECT_DOUBLE_EQ(chart.getPageWidth(), 1);
    chart.setDimensionUnit(DimensionUnit_Millimeter);
    EXPECT_DOUBLE_EQ(chart.getPageWidth(), 25.4);
    EXPECT_DOUBLE_EQ(chart.getPrintMarginLeftInCm(), 0.5);
}

// Ten patches on pages of two rows by three columns.
TEST(Chart, SpreadsItsPatchesOverPages) {
    TestChartInfo chart;
    chart.setNumberRows(2);
    chart.setNumberColumns(3);
    // Rows and columns alone make no page; without patches the count is 0.
    EXPECT_EQ(chart.getPageCount(), 0);
    chart.setCorePatches(patches(10));
    EXPECT_EQ(chart.getPageCount(), 2);
    const struct {
        MeasurementDevice device;
        int rows[2], columns[2];
    } cases[] = {
        {MeasurementDevice_Sondor2, {2, 2}, {3, 3}},
        {MeasurementDevice_Gantrel, {2, 2}, {3, 3}},
        {MeasurementDevice_GantrelCompatibility, {2, 2}, {3, 2}},
        {MeasurementDevice_Lucern, {-1, -1}, {3, 3}},
    };
    // Page 1 takes six patches and page 2 the remaining four, which need two rows. The
    // compatibility mode of Gantrel tells how many columns those four fill, 4 / 2 = 2, where the
    // other devices report the full three. For Lucern the row count is -1 on both pages. Pages
    // count from 1, hence page - 1 for the arrays.
    for (const auto& expected : cases) {
        chart.setMeasurementDevice(expected.device);
        for (const int page : {1, 2}) {
            EXPECT_EQ(chart.numberRowsForPage(page), expected.rows[page - 1]) << expected.device;
            EXPECT_EQ(chart.numberColumnsForPage(page), expected.columns[page - 1]) << expected.device;
        }
    }
    chart.setMeasurementDevice(MeasurementDevice_Sondor);
    // One patch is left for the second page, 7 - 6 = 1, so a single row is enough there.
    chart.setCorePatches(patches(7));
    EXPECT_EQ(chart.numberRowsForPage(2), 1);

    // An imported chart whose pages differ; its last page is as long as the patches need.
    chart.rowsPerPage = {5, 7, 4};
    // Entry n - 1 of rowsPerPage belongs to page n. The entries of the first two pages are
    // returned as listed, whatever setNumberRows() was given before.
    EXPECT_EQ(chart.numberRowsForPage(1), 5);
    EXPECT_EQ(chart.numberRowsForPage(2), 7);
    EXPECT_EQ(chart.numberRowsForPage(3), chart.numberRowsForPageForOculonPro(3));
    // A page without rows holds no patches, so the number of patches can't be divided by what fits
    // on it. The result is 1 and not 0, since 0 is the answer for a chart without patches.
    chart.setNumberRows(0);
    EXPECT_EQ(chart.getPageCount(), 1);
}

TEST(Chart, WarnsOfImportedCharts) {
    QStringList warnings;
    // Answers the message boxes in place of a user, so it has to be set up before the first check
    // and stay in scope until the last. Only the first line of each text is kept for the
    // comparison.
    const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
        warnings += box.text().section('\n', 0, 0);
        return QMessageBox::Ok;
    });
    TestChartInfo chart;
    // A missing patch size is worth a warning, but the layout still passes. A colour space that
    // was not selected makes the check fail. Both cases show a box, hence the two texts.
    EXPECT_TRUE(chart.validateChartLayout());
    EXPECT_FALSE(chart.validateColorSpace());
    EXPECT_EQ(warnings,
              (QStringList{"This file does not contain patch size information.", "Cannot import this file."}));

    chart.colorSpace = TestChartColorSpace_CMYKPlus4;
    chart.setPatchSizeWidthValue(5);
    chart.setPatchSizeHeightValue(5);
    EXPECT_TRUE(chart.validateChartLayout() && chart.validateColorSpace());
    EXPECT_EQ(warnings.size(), 2);
}

// --- Groups

TEST(PatchCollection, IsCutIntoTheGroupsItWasStoredWith) {
    const struct {
        PatchCollection::Counts expected;
        int patches, core, image, spot;
    } cases[] = {
        {{2, 1, 1}, 6, 2, 1, 1}, // two too many
        {{3, 0, 5}, 4, 3, 0, 1},
        {{0, 0, 0}, 6, 6, 0, 0},
        {{2, -1, 2}, 4, 2, 0, 2},
    };
    // The list is cut from the front in the order core, image, spot. With {3, 0, 5} and four
    // patches, three go to core, none to image, and spot gets the one that is left. A negative
    // count takes nothing. If the three counts are 0, the whole list goes to core. Patches beyond
    // a usable sum are dropped: of six, {2, 1, 1} keeps four.
    for (const auto& stored : cases) {
        PatchCollection collection;
        collection.expectedCounts() = stored.expected;
        collection.createPatchesByGroupID(patches(stored.patches));
        EXPECT_EQ(collection.getNumberOfPatches("Core"), stored.core);
        EXPECT_EQ(collection.getNumberOfPatches("Image"), stored.image);
        EXPECT_EQ(collection.getNumberOfPatches("Spot"), stored.spot);
        EXPECT_EQ(collection.getTotalPatchList().size(), stored.core + stored.image + stored.spot);
    }
    PatchCollection stale;
    stale.setPatchesByGroupID("Core", patches(4));
    stale.expectedCounts().core = 10;
    // Copying sets the expected counts to what the groups really hold, so the 10 written above
    // becomes 4.
    EXPECT_EQ(PatchCollection(stale).expectedCounts().core, 4);
    stale.clearPatchForGroupID("Core");
    EXPECT_TRUE(stale.getTotalPatchList().isEmpty());
}

// Documents hold the patches before the counts of their groups.
TEST(Chart, KeepsAllPatchesOfALongerDocument) {
    TestChartInfo chart;
    chart.updateFromAttributeMap({{"numberCorePatches", "60"}}, proWorkflow, WorkflowStep_Measurement);
    const QSignalSpy updates(&chart, &TestChartInfo::sgTestChartUpdated);
    // Unlike the bare collection, the chart must not drop what the counts don't cover. 60 doesn't
    // account for 120 patches, so they all become core patches. The list is announced once, not
    // patch by patch.
    chart.setTestChartPatches(patches(120), PatchCollection::PATCHES_ALL);
    EXPECT_EQ(updates.count(), 1);
    EXPECT_EQ(chart.getTotalNumberOfPatches(), 120);
    EXPECT_EQ(chart.getNumberOfCorePatches(), 120);

    chart.updateFromAttributeMap({{"numberCorePatches", "100"}, {"numberSpotPatches", "20"}}, proWorkflow,
                                 WorkflowStep_Measurement);
    // Now 100 + 20 matches the length of the list, so it is cut by these counts and the last 20
    // become spot colours.
    chart.setTestChartPatches(patches(120), PatchCollection::PATCHES_ALL);
    EXPECT_EQ(chart.getNumberOfSpotColorPatches(), 20);

    // A damaged one names any number.
    chart.updateFromAttributeMap({{"numberCorePatches", "5"},
                                  {"numberImagePatches", "-3"},
                                  {"numberSpotPatches", "10"},
                                  {"NumberPatchRows", "2147483647"},
                                  {"NumberPatchColumns", "3"}},
                                 proWorkflow, WorkflowStep_Measurement);
    // 5 - 3 + 10 is 12, just the length of the list, so comparing the sum alone would let the
    // negative count pass. No patch may be lost over it.
    chart.setTestChartPatches(patches(12), PatchCollection::PATCHES_ALL);
    EXPECT_EQ(chart.getTotalNumberOfPatches(), 12);
    // 2147483647 rows by 3 columns don't fit into an int. The page count has to come out right
    // without relying on that product.
    EXPECT_EQ(chart.getPageCount(), 1);
}

TEST(Chart, SelectsAConditionThatWasMeasured) {
    TestChartInfo chart;
    chart.setCorePatches(patches(2));
    chart.selectedMeasurementCondition = IlluminationMode_M2;
    measure(chart.getTestChartPatches(), IlluminationMode_M0);
    measure(chart.getTestChartPatches(), IlluminationMode_M1);
    // M2 is selected but has no readings, so the choice must move to a condition that has. M0 and
    // M1 both qualify, and M0 is taken.
    chart.updateIlluminationMode();
    EXPECT_EQ(chart.selectedMeasurementCondition, IlluminationMode_M0);
    EXPECT_TRUE(chart.hasMeasuredColor() && chart.hasMeasuredColor(IlluminationMode_M1) && chart.hasUVMeasuredColor());
    EXPECT_FALSE(chart.hasMeasuredColor(IlluminationMode_M2) || chart.hasIncompleteMeasuredColor());

    // With readings on one of two patches the chart counts as measured and as incomplete at the
    // same time.
    chart.getTestChartPatches()[1].clearMeasurements();
    EXPECT_TRUE(chart.hasAtLeastOneMeasuredColor() && chart.hasIncompleteMeasuredColor());
    chart.setImagePatches(patches(1)); // drops the readings
    EXPECT_FALSE(chart.hasAtLeastOneMeasuredColor());
    // No condition has readings any more, so the selection is unset instead of naming M0 for a
    // chart that must be measured again.
    EXPECT_EQ(chart.selectedMeasurementCondition, IlluminationMode_Unset);
}

// --- Spot colours

TEST(SpotColors, StandOnTheChart) {
    TestChartInfo chart;
    chart.setCorePatches(patches(4));
    chart.setSpotColorPatches(patches(3));
    EXPECT_EQ(chart.getTotalNumberOfPatches(), 7);
    chart.appendSpotColors(patches(1));
    EXPECT_EQ(chart.getNumberOfSpotColorPatches(), 4);

    // Without a profile there are no corrections, and the patches stay.
    chart.setAmountOfColorCorrectionPatches(SpotColorCorrectionSize_17);
    EXPECT_EQ(chart.getNumberOfSpotColorPatches(), 4);
    // Clearing the patches leaves the base spot colours, from which corrections can be worked out
    // again. It takes clearSpotColorPatches() to drop those too.
    chart.clearPatches();
    EXPECT_EQ(chart.getBaseSpotPatches().size(), 4);
    LogFile log;
    // The log is opened just before this call, and ElementsAre asks for this one line and no
    // other. Without a profile the corrections can't be generated, which is reported and doesn't
    // throw.
    chart.updateSpotColorPatches();
    EXPECT_THAT(log.takeLines(), ElementsAre(QString("ERROR  Spot color correction patch generation failed.")));
    chart.clearSpotColorPatches();
    EXPECT_TRUE(chart.getBaseSpotPatches().isEmpty());
}

TEST(SpotColors, BecomeInksOfTheChartsProfile) {
    TestChartInfo chart;
    // 36 equal samples of 0.4 make a valid spectrum. The vectors below carry the bare pointer, so
    // this handle has to stay in scope for both calls.
    const EngineColor green(YKColorCreate(QVector<double>(36, 0.4).constData(), 36, YK_SPECTRAL, 0));
    LogFile log;
    EXPECT_FALSE(chart.appendSpotColors(QVector<_YKColor*>{green.get()}));
    EXPECT_THAT(log.takeLines(), Contains(QString("ERROR  Failed to convert spectral color to lab or lab to profile "
                                                  "color space. []")));
    // The colour that was refused above is now accepted, and the chart's profile is the one thing
    // that has changed.
    chart.setOptimizeProfile(ProfilesDirectory::getInstance()->getCMYKProfilePath());
    ASSERT_TRUE(chart.appendSpotColors(QVector<_YKColor*>{green.get()}));
    YKCT::ColorValue* inks = nullptr;
    // value(0) gives a default patch if the list is empty, so a missing spot colour fails this
    // check instead of reading out of range.
    EXPECT_TRUE(chart.getSpotPatches().value(0).targetColor(YK_CMYK, inks));

    // The patch put in beforehand shows that a failed generation leaves the caller's list as it
    // was: its size is still 1 after two failures.
    QList<Patch> corrections = patches(1);
    EXPECT_FALSE(TestChartInfo::generateSpotColorCorrection(chart.getOptimizeProfile(), SpotColorCorrectionSize_5,
                                                            patches(2), corrections)); // RGB targets
    EXPECT_FALSE(
        TestChartInfo::generateSpotColorCorrection("/none.icc", SpotColorCorrectionSize_5, patches(2), corrections));
    EXPECT_THAT(log.takeLines().join('\n').toStdString(), HasSubstr("unknown profile colorspace. [/none.icc]"));
    EXPECT_EQ(corrections.size(), 1);
}
