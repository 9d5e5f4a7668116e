/*
 * Checks TestChartModel together with the engine: layouts, default patch sizes, saving, loading
 * and linearization. Most tests change the fixture's model, write into its temporary folder and
 * then compare the files or the chart with what they expect. Failed operations are checked as
 * closely as successful ones, because they must leave both the chart and existing files as they
 * were.
 */
#include "Charts.h"
#include "engine/CxfWrapper.h"
#include "support/PrintedPage.h"

#include "colour/SpectralColorValue.h"
#include "files/Cxf3MeasurementFile.h"
#include "printer/charts/MeasuringOrder.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>

namespace {

using ChartModel = ChartTest;
const QString chartFilter = "Test chart files (*.txf)";

std::vector<int> samplesOf(const YKCT::Patch& patch) {
    const QVector<double> values = targetOf(patch);
    std::vector<int> samples;
    // Three values are RGB and already run to 255. Inks are percentages and are scaled, so 40
    // becomes 102.
    for (const double value : values)
        samples.push_back(qRound(values.size() == 3 ? value : value * 255 / 100));
    return samples;
}

// Whether the page has a grid that holds each of the patches at its location. Nothing but the size of patches is known
// of the layout: where the grid begins is searched for.
bool holds(const PrintedPage& page, const QList<YKCT::Patch>& patches, double width, double height) {
    // A start need only fall inside the first patch; adding whole patch sizes then reaches the
    // same spot in the others. Steps of 2 are therefore fine enough for patches larger than that.
    for (double top = 1; top < 60; top += 2)
        for (double left = 1; left < page.width() / 2; left += 2)
            if (std::ranges::all_of(patches, [&](const YKCT::Patch& patch) {
                    const double x = left + patch.location().column * width, y = top + patch.location().row * height;
                    // The bounds are tested before the page is sampled, so a grid that would run
                    // off the page is rejected without reading outside it.
                    return x < page.width() && y < page.height() && page.at(x, y) == samplesOf(patch);
                }))
                return true;
    return false;
}

// What counts on the day of measuring is the saved chart.
TEST_F(ChartModel, ALoadedChartLooksForEachPatchWhereItWasPrinted) {
    for (const int count : {123, 1531})
        for (const int device : {0, 1, 2, 3, 4, 5, 8}) {
            SCOPED_TRACE(testing::Message() << count << " patches for instrument " << device);
            // Odd device numbers get CMYK and even ones RGB, so both colour spaces go through the
            // comparison of samples.
            start(device % 2 ? TestChartColorSpace_CMYK : TestChartColorSpace_RGB, count);
            model.setMeasurementDevice(MeasurementDevice(device));
            model.setPaperFormat(PaperFormat_A4);
            const QString image = folder.filePath("chart.tif"), file = folder.filePath("chart.txf");
            const int pages = model.saveTestChartImages(image, TestChartImageFileFormat_TIFF);
            // 123 patches have to fit on one page and 1531 must not, so that page breaks are
            // covered too.
            ASSERT_EQ(pages > 1, count > 123);
            ASSERT_TRUE(model.saveTestChart(file, chartFilter));

            TestChartInfo loaded;
            ASSERT_EQ(TestChartModel(&wrapper, loaded).loadTestChartFile(file), TestChartModel::Loaded);
            // The wrapper must know the loaded layout before the patches are placed by it.
            ASSERT_TRUE(wrapper.storeLayout(loaded));
            // Forgets the places, so that those compared with the printed pages come from the
            // placing below alone.
            for (YKCT::Patch& patch : loaded.getTestChartPatches())
                patch.location().init();
            MeasuringOrder::placePatches(loaded);
            QMap<int, QList<YKCT::Patch>> byPage;
            for (const YKCT::Patch& patch : loaded.getTestChartPatches())
                byPage[patch.location().page] += patch;
            // Has to stop the test on a mismatch, since the page numbers are used as indexes into
            // the image names.
            ASSERT_EQ(byPage.size(), pages);
            const QStringList images = TestChartWrapper::pageFileNames(image, pages);
            for (int page = 1; page <= pages; ++page)
                EXPECT_TRUE(holds(PrintedPage(images[page - 1].toStdString()), byPage[page],
                                  loaded.getPatchSizeWidthValue(), loaded.getPatchSizeHeightValue()));
        }
}

TEST_F(ChartModel, AGridThatJustFitsIsTheSameAfterLoading) {
    model.setPaperFormat(PaperFormat_Custom);
    for (const double width : {7.1, 7.7, 8.0, 9.3, 11.9}) {
        // Leaves room for exactly 20 columns: a width of 7.1 gives 37 + 142 = 179. These widths
        // have no exact binary form, apart from 8, so a division that comes out just below 20 must
        // not lose a column, either now or after loading.
        model.setCustomPageDimensions(37 + 20 * width, 300, false); // margins, labels and lead-ins
        model.setPatchWidthAbsolute(width);
        ASSERT_TRUE(model.saveTestChart(folder.filePath("c.txf"), chartFilter));
        EXPECT_EQ(chart.getNumberColumns(), 20) << width;
        ASSERT_EQ(model.loadTestChartFile(folder.filePath("c.txf")), TestChartModel::Loaded);
        EXPECT_EQ(wrapper.getNumberColumns(), 20) << width;
    }
}

TEST_F(ChartModel, DefaultsSuitTheInstrumentAndWarnOfNothing) {
    const struct {
        MeasurementDevice device;
        eMeasurementMode mode;
        bool legacy;
        double width, height;
    } cases[] = {{MeasurementDevice_Sondor, MeasurementMode_SingleScan, false, 10, 8},
                 {MeasurementDevice_Sondor2, MeasurementMode_DualScan, false, 8, 8},
                 {MeasurementDevice_Sondor2, MeasurementMode_DualScan, true, 10, 8},
                 {MeasurementDevice_Gantrel, MeasurementMode_SingleScan, false, 7.5, 7},
                 {MeasurementDevice_Gantrel2, MeasurementMode_DualScan, true, 8, 7.5},
                 {MeasurementDevice_Gantrel2, MeasurementMode_SingleScan, false, 7, 7},
                 {MeasurementDevice_Feedra2, MeasurementMode_DualScan, false, 6, 6}};
    // Sizes are expected in millimetres for both units, so a default must survive the conversion
    // to inches and back. The same model goes through all cases, which also shows whether a size
    // is left over from the instrument before.
    for (const DimensionUnit unit : {DimensionUnit_Millimeter, DimensionUnit_Inch})
        for (const auto& one : cases) {
            model.setPageDimensionsUnit(unit);
            chart.measurementMode = one.mode;
            model.setMeasurementDevice(one.device);
            model.setUseSondorLegacyTestChart(one.legacy, false);
            // Asks for the preview first, so the sizes are read from a chart that has been laid
            // out.
            ASSERT_FALSE(model.getTestChartPixMap(1, 50, 50).isNull());
            EXPECT_NEAR(chart.getPatchSizeWidthValue(), one.width, 1e-6) << one.device;
            EXPECT_NEAR(chart.getPatchSizeHeightValue(), one.height, 1e-6) << one.device;
            double minimum = 0;
            EXPECT_FALSE(model.doWeNeedThePatchWidthWarning(model.getPatchWidthAbsolute(), minimum));
            EXPECT_FALSE(model.doWeNeedThePatchHeightWarning(model.getPatchHeightAbsolute(), minimum));
        }
    // The model is still set to inches from the loop above, so the heights below are inches as
    // well.
    model.setMeasurementDevice(MeasurementDevice_Gantrel2);
    double minimum = 0;
    EXPECT_TRUE(model.doWeNeedThePatchHeightWarning(0.275, minimum));
    // The minimum of 7.5 mm is 0.29528 inches and is reported as 0.295. A height of 0.2953 is
    // 7.5006 mm and just enough, while 0.275 is only 6.985 mm.
    EXPECT_EQ(minimum, 0.295);
    EXPECT_FALSE(model.doWeNeedThePatchHeightWarning(0.2953, minimum));
}

TEST_F(ChartModel, TheReaderLearnsTheLayout) {
    model.setMeasurementDevice(MeasurementDevice_Feedra);
    model.createDefaultTestChart();
    FeedraTestChartInfo layout;
    ASSERT_TRUE(wrapper.getFeedraTestChartInfo(layout));
    // Kept as float to match the layout, which is compared for equality. Whole multiples of 6 are
    // exact in float, so no tolerance is needed.
    const float bar = 6.0f * wrapper.getNumberColumns();
    EXPECT_EQ(layout, (FeedraTestChartInfo{wrapper.getNumberRows(), wrapper.getNumberColumns(), bar + 28, bar, 6, 35,
                                           12, bar + 14, 6, 6, 10.5}));
}

TEST_F(ChartModel, WhatIsNotSavedChangesNothing) {
    model.setMeasurementDevice(MeasurementDevice_Feedra);
    model.setDSCABarcodeEnabled(true);
    chart.setTitleString("before");
    const QString old = write("old.txf", "old");
    // A filter that names no known format must fail before the existing file is opened for
    // writing.
    EXPECT_FALSE(model.saveTestChart(old, "All files (*)"));
    EXPECT_FALSE(model.saveTestChart(folder.filePath("absent/c.txf"), chartFilter));
    // Answers the export dialog with 0, which is QDialog::Rejected, as if the user had cancelled.
    // The hook is static, so the former one is kept and put back below for the tests that follow.
    const auto runDialog = std::exchange(CxfWrapper::runDialog, [](QDialog&) { return 0; });
    EXPECT_FALSE(model.saveTestChart(old, "Custom CGATS(*.txt)"));
    // Tells a cancelled save from a failed one. The failure after it must set this back to false.
    EXPECT_TRUE(model.wasSaveGivenUp());
    CxfWrapper::runDialog = runDialog;
    // Margins this wide leave no room for the chart, so saving fails without any dialog.
    model.setPrintMargins(100, 100, 100, 100);
    EXPECT_FALSE(model.saveTestChart(old, chartFilter));
    EXPECT_FALSE(model.wasSaveGivenUp());
    EXPECT_EQ(read(old), "old");
    EXPECT_EQ(chart.getTitleString(), "before");
    EXPECT_FALSE(model.testChartSaved);

    model.setPrintMargins(5, 5, 5, 5);
    EXPECT_TRUE(model.saveTestChart(folder.filePath("my.chart.txf"), chartFilter));
    // Only the last extension is taken off, and the title changes only now that the file has been
    // written.
    EXPECT_EQ(chart.getTitleString(), "my.chart");
    EXPECT_TRUE(model.testChartSaved);
}

TEST_F(ChartModel, TheFilterNamesTheFormat) {
    const QString path = folder.filePath("chart.txt");
    ASSERT_TRUE(model.saveTestChart(path, "CxF files (*.cxf)"));
    // The path ends in .txt but the content is CxF, so the filter decides and not the extension.
    EXPECT_TRUE(read(path).startsWith("<?xml"));
    ASSERT_TRUE(model.saveTestChart(path, "Chromaforge CGATS(*.txt)"));
    // The 400 sets are the patches from the fixture's constructor.
    EXPECT_THAT(read(path).toStdString(), testing::ContainsRegex("NUMBER_OF_SETS\\s+400"));
    EXPECT_FALSE(model.saveTestChart(folder.filePath("absent/chart.txt"), "Chromaforge CGATS(*.txt)"));
}

TEST_F(ChartModel, WhatIsNotLoadedChangesNothing) {
    const QString cmyk = folder.filePath("cmyk.txf");
    model.setMeasurementDevice(MeasurementDevice_Sondor);
    ASSERT_TRUE(model.saveTestChart(cmyk, chartFilter));
    // Comes after the file was saved, so the chart now has another colour space than the file.
    start(TestChartColorSpace_RGB, 77);
    // Taken before the first attempt and compared after the last, so a change made by any of the
    // failed loads shows up.
    const AttributeMap before = chart.getAttributeMap();
    // A chart of the wrong colour space, one cut off after 20000 bytes, two files that are no
    // charts, a folder and a path without a file.
    for (const QString& path : {cmyk, write("cut.txf", read(cmyk).left(20000)), write("x.txf", "abc"),
                                write("empty.txf", ""), folder.path(), folder.filePath("absent.txf")})
        EXPECT_EQ(model.loadTestChartFile(path), TestChartModel::NotLoaded) << qPrintable(path);
    // The static type is set again by start in the constructor of the next test, so it needs no
    // restoring here.
    TestedWorkflow::type = WorkflowType_PrinterProfileOBC;
    EXPECT_EQ(model.loadTestChartFile(cmyk), TestChartModel::InstrumentNotAllowed);
    EXPECT_EQ(chart.getAttributeMap(), before);
    EXPECT_EQ(chart.getTotalNumberOfPatches(), 77);
}

TEST_F(ChartModel, ADotInAFolderIsNoExtension) {
    // The page number goes to the very end, because the dot belongs to the folder and the name has
    // no extension.
    EXPECT_EQ(TestChartWrapper::pageFileNames("/a.b/chart", 2), QStringList({"/a.b/chart_1_2", "/a.b/chart_2_2"}));
    QDir(folder.path()).mkdir("j.doe");
    // Cutting the path at the dot of j.doe would lead to j.txt, which must survive. Only the text
    // file with the chart's own name and folder is its companion.
    const QString stranger = write("j.txt", "."), companion = write("j.doe/c.txt", ".");
    EXPECT_TRUE(TestChartModel::removeTestChart(write("j.doe/c.txf", ".")));
    EXPECT_TRUE(QFile::exists(stranger));
    EXPECT_FALSE(QFile::exists(companion));
}

TEST_F(ChartModel, PlatesOfExtraInksHaveTheirNames) {
    start(TestChartColorSpace_CMYKPlus2, 100);
    chart.setTestChartType(TestChartType_LinearCMYKPlus2);
    chart.setNumLinearSteps(5);
    // Four of the five steps count for each of ten ramps, and one patch more makes 41.
    ASSERT_EQ(wrapper.generatePatchSet(TestChartType_None, 50, 0, &chart), 10 * 4 + 1);
    chart.setPlusNColor(2, PlusNColor(2, "Violet", 30, 50, -60));
    ASSERT_EQ(model.saveTestChartImages(folder.filePath("c.eps"), TestChartImageFileFormat_EPS), 1);
    // The bracket behind the name closes the list of inks, so Violet has to be the last one in it.
    EXPECT_TRUE(read(folder.filePath("c.eps")).contains(" (Violet)] /DeviceCMYK"));
}

TEST_F(ChartModel, AMissingLinearizationLeavesThePatches) {
    chart.setLinearMeasurements("gone", {});
    // The named linearization does not exist. Generating must report 0 patches and leave the 400
    // already there.
    EXPECT_EQ(wrapper.generatePatchSet(TestChartType_CMYKVariable, 50, 500, &chart), 0);
    EXPECT_EQ(chart.getTotalNumberOfPatches(), 400);
}

TEST_F(ChartModel, ALinearizationMovesThePatches) {
    // A printer that darkens quickly
    TestChartInfo ramps;
    ramps.colorSpace = TestChartColorSpace_CMYK;
    ASSERT_GT(wrapper.getLinearizationPatchSet(ramps.getNumLinearSteps(), ramps), 0);
    for (YKCT::Patch& patch : ramps.getTestChartPatches()) {
        const QVector<double> inks = targetOf(patch);
        // Reflectance falls from 0.88 on bare paper to about 0.34 at 15 percent of ink, and nears
        // 0.03 long before full ink.
        const double light = 0.03 + 0.85 * std::exp(-std::accumulate(inks.begin(), inks.end(), 0.0) / 15);
        patch.addMeasuredColor(IlluminationMode_M2,
                               new YKCT::SpectralColorValue(QVector<double>(36, light), CalibrationStandard_YKGA));
    }
    // Standard and condition must be those the patches were measured with above.
    ramps.measurementCalibration = CalibrationStandard_YKGA;
    ramps.selectedMeasurementCondition = IlluminationMode_M2;
    // The name without folder and extension is what the chart is given below to find this file.
    const auto file = Cxf3MeasurementFile::factory(
        WorkspaceUtilities::getLinearizationResultsPath(ramps.colorSpace) + "dark.rxf", true, CxfRelease_1_1);
    // The cast relies on the release asked for in the factory call.
    ASSERT_TRUE(static_cast<Cxf3MeasurementFile1_1&>(*file).save(ramps, ramps.getAttributeMap()));

    const auto allInk = [&] {
        double sum = 0;
        for (const YKCT::Patch& patch : chart.getTestChartPatches())
            for (const double ink : targetOf(patch))
                sum += ink;
        return sum;
    };
    // Taken before the linearization is set, from a set of the same size, so the two sums can be
    // compared.
    const double plain = allInk();
    chart.setLinearMeasurements("dark", {});
    ASSERT_EQ(wrapper.generatePatchSet(TestChartType_CMYKVariable, 50, 400, &chart), 400);
    // A printer that darkens early needs less ink for the same tone, so at least a tenth of the
    // ink must go.
    EXPECT_LT(allInk(), 0.9 * plain);
}

} // namespace
