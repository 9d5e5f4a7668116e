/*
 * Checks where the patches of a test chart land, in the computed layout and on the printed page. A
 * small model of a reading instrument works out a page, row and column for each patch index; one
 * test compares these with the layout's own answer, another with the pixels of saved TIFF pages.
 * The other tests hold reported sizes against what is printed, look at the edges between similar
 * patches, and try settings that leave no room. Lengths on the page are in millimetres, those
 * passed to the size and margin calls in centimetres.
 */
#include "Chart.h"
#include "support/PrintedPage.h"

#include <map>

using refrax::ChartGrid;
using refrax::ChartPlace;

namespace {

// An instrument's way over the pages, step by step: which patch it takes each reading for. Only the three numbers of
// the grid are known to it.
std::map<int, ChartPlace> walk(int layout, int count, const ChartGrid& grid) {
    // Keyed by patch index, so a patch that is met twice shrinks the result instead of hiding.
    // Patches are numbered down the columns but read along the rows, which is why an index has to
    // be worked out for each reading.
    std::map<int, ChartPlace> places;
    const int pages = (count + grid.rows * grid.columns - 1) / (grid.rows * grid.columns);
    const bool handHeld = layout == 3 || layout == 4, strips = handHeld || layout == 6 || layout == 7;
    // Strip layouts treat the rows of all pages as one long block. Hand-held ones take just the
    // rows the count needs: 10 patches in 4 columns make (10 + 3) / 4 = 3 rows.
    const int rows = handHeld ? (count + grid.columns - 1) / grid.columns : strips ? grid.rows * pages : grid.rows;
    int skipped = 0;
    for (int block = 0; block < (strips ? 1 : pages); ++block) {
        const int start = block * rows * grid.columns;
        const bool narrowed = strips ? pages == 1 : block == pages - 1;
        // A block that isn't full gets fewer columns rather than shorter ones. With 10 rows, 4
        // columns and 55 patches the second page starts at 40 and has (55 - 40 + 9) / 10 = 2
        // columns.
        const int columns = narrowed ? (count - start + rows - 1) / rows : grid.columns;
        for (int row = 0; row < rows; ++row) {
            // This is the number of readings taken before the row. Rows that ended early took
            // fewer than their columns, so the gaps met so far are subtracted; otherwise the walk
            // would stop before the last patches.
            const int first = start + row * columns - skipped;
            for (int column = 0; column < columns; ++column) {
                if (first + column >= count)
                    return places;
                // With 10 patches in 3 rows and 4 columns, row 0 reads 0, 3, 6, 9 and row 1 reads
                // 1, 4, 7. Its next index would be 10, which doesn't exist, so the row ends there
                // and a gap is counted.
                const int index = start + row + column * rows;
                if (index >= count) {
                    ++skipped;
                    break;
                }
                // In a strip block the row runs on over the pages: with 10 rows to a page, row 23
                // is row 3 of page 3. In the other layouts the division gives 0 and the block
                // alone decides the page.
                places[index] = {1 + block + row / grid.rows, row % grid.rows, column};
            }
        }
    }
    return places;
}

} // namespace

TEST(ChartLayout, AnInstrumentMeetsEveryPatchWhereItIsPlaced) {
    for (const int code : {2, 3, 4, 6, 7, 9, 10, 13})
        for (const double percent : {0, 35, 100})
            for (int count = 1; count < 3000; count += 1 + count / 9) {
                ChartSettings settings;
                settings.instrument = &InstrumentLayout::withCode(code);
                settings.widthPercent = settings.heightPercent = percent;
                const ChartLayout layout(settings, count);
                const auto places = walk(code, count, layout.grid);
                // Indexes from the count on are not entered, so a map of this size holds each
                // patch from 0 to count - 1.
                ASSERT_EQ(int(places.size()), count) << code;
                ASSERT_EQ(layout.grid.pages, (count - 1) / (layout.grid.rows * layout.grid.columns) + 1);
                for (const auto& [index, place] : places)
                    ASSERT_EQ(layout.placeOf(index), place) << code << ": " << index << " of " << count;
                EXPECT_LE(layout.allPatches().right(), settings.printable().right() + 1e-9);
                EXPECT_LE(layout.allPatches().bottom(), settings.printable().bottom() + 1e-9);
            }
}

TEST(ChartLayout, TheSavedPagesHoldEachPatchAtItsPlace) {
    for (const int layout : {2, 3, 4, 6, 7, 9, 10, 11, 12, 13})
        for (const int count : {76, 1301}) {
            // Layouts 11 and 12 are tried with the small chart alone.
            if (count > 76 && (layout == 11 || layout == 12))
                continue;
            SCOPED_TRACE(testing::Message() << "layout " << layout << ", " << count << " patches");
            const TemporaryFolder folder;
            Chart chart(layout, layout % 2 ? YK_CMYK : YK_RGB, count);
            const ChartGrid grid = chart.grid();
            ASSERT_EQ(grid.pages > 1, count > 76);
            ASSERT_EQ(chart.save(folder / "c.tif", tiff), grid.pages);
            std::vector<PrintedPage> pages;
            // A single page keeps the given name, while several get their number and the total:
            // page 2 of 3 is c_2_3.tif.
            for (int page = 1; page <= grid.pages; ++page)
                pages.emplace_back(folder / (grid.pages == 1 ? "c.tif"
                                                             : "c_" + std::to_string(page) + "_" +
                                                                   std::to_string(grid.pages) + ".tif"));
            EXPECT_EQ(pages[0].dotsPerInch, 200);
            // At 200 dots per inch a pixel is 0.127 mm wide, so rounding the paper to whole pixels
            // can shift its width by about 0.06 mm.
            EXPECT_NEAR(pages[0].width(), 210, 0.1);
            for (const auto& [index, place] : walk(layout, count, grid)) {
                const Area area = chart.areaAt(place.row, place.column);
                // The points lie on the patch's diagonal, near two corners and in the middle, so
                // that a patch of the wrong size or slightly out of place is noticed too.
                for (const double share : {0.1, 0.5, 0.9})
                    ASSERT_EQ(pages[place.page - 1].at(area.left + share * area.width, area.top + share * area.height),
                              chart.samplesOf(index));
            }
        }
}

TEST(ChartLayout, TheReadersMapDescribesThePageAsPrinted) {
    for (const bool tight : {false, true}) {
        const TemporaryFolder folder;
        Chart chart(9, YK_CMYK, 300);
        YKTestChartGeneratorSetDSCATightMargins(chart, tight);
        YKTestChartGeneratorSetPatchWidthPercent(chart, 25);
        YKChartGeneratorSetHeaderEdgePercent(chart, tight ? 20 : 0);
        const auto map = Ref<_YKNameValueMap>::adopt(YKChartGenerationGetFeedraTestChartInfo(chart));
        const auto value = [&](const char* key) { return std::stod(*map->find(key)); };
        const double bar = value("DistancePaperEdgeToBar"), width = value("PatchSizeX");
        EXPECT_EQ(width, 7.5);
        EXPECT_EQ(bar, tight ? 42 : 35);
        EXPECT_EQ(value("ChartSizeX"), width * value("NumberOfColumns") + (tight ? 10 : 28));
        EXPECT_EQ(value("MarkerPatchDistance"), tight ? 3.75 : 10.5);

        ASSERT_EQ(chart.save(folder / "c.tif", tiff), 1);
        const PrintedPage page(folder / "c.tif");
        const double middle = 210 / 2.0, firstRow = bar + value("DistanceBarToFirstLine");
        EXPECT_NEAR(page.run(middle, bar + 0.2, 1, 0), value("BarSizeX"), 0.15);
        EXPECT_NEAR(page.run(middle, bar + 0.2, 0, 1), value("BarSizeY"), 0.15);
        const double marker = middle - value("MarkerDistance") / 2;
        EXPECT_EQ(page.at(marker, firstRow), (std::vector{0, 0, 0, 255}));
        // MarkerPatchDistance counts from the marker's left edge, not from its centre, so half the
        // marker's printed width is taken off first.
        const double left = marker - page.run(marker, firstRow, 1, 0) / 2 + value("MarkerPatchDistance");
        const int rows = int(value("NumberOfRows"));
        for (int patch = 0; patch < 300; ++patch)
            ASSERT_EQ(page.at(left + patch / rows * width + 0.3, firstRow + patch % rows * value("PatchSizeY")),
                      chart.samplesOf(patch));
    }
}

TEST(ChartLayout, SimilarNeighboursAreDividedForAScan) {
    const TemporaryFolder folder;
    std::vector<_YKColor*> colours;
    for (const double grey : {240, 235, 30, 35})
        colours.push_back(newColour(YK_RGB, {grey, grey, grey}));
    _YKTestChartGenerator* generator = YKTestChartGeneratorCreate(colours.data(), 4);
    // The generator has to hold the colours by itself, as the test gives up its references before
    // the chart is saved.
    std::ranges::for_each(colours, YKColorRelease);
    YKTestChartSaveBitmapFilesAs(generator, Chart::text(folder / "c.tif").get(), tiff);
    YKTestChartGeneratorRelease(generator);
    const PrintedPage page(folder / "c.tif");
    const auto leftEdgeOf = [&](int column) {
        const Area area = ChartLayout({}, 4).areaAt(0, column);
        return page.at(area.left + 0.15, area.top + 1)[0];
    };
    // 240 and 235 are light neighbours, so the second patch begins with a black line; 35 follows
    // the dark 30 and begins with a white one. Between 235 and 30 no line is needed, and the
    // patch's own 30 shows.
    EXPECT_THAT((std::vector{leftEdgeOf(0), leftEdgeOf(1), leftEdgeOf(2), leftEdgeOf(3)}),
                testing::ElementsAre(0, 0, 30, 255));
}

TEST(ChartLayout, SizesFollowPercentagesAndPaper) {
    Chart chart(4, YK_RGB, 10);
    // The width is linear, 0.7 cm plus 0.023 cm for each percent, and goes on beyond both ends:
    // -10 gives 0.47 and 110 gives 3.23.
    for (const auto& [percent, centimetres] : {std::pair{0.0, 0.7}, {100.0, 3.0}, {-10.0, 0.47}, {110.0, 3.23}}) {
        YKTestChartGeneratorSetPatchWidthPercent(chart, percent);
        EXPECT_NEAR(YKTestChartGeneratorGetPatchWidthAbsolute(chart), centimetres, 1e-9);
    }
    YKTestChartGeneratorSetPaperOrientation(chart, 1);
    // The margins are set in the order top, bottom, left, right but read back as top, left,
    // bottom, right. The width therefore loses 3 + 4 = 7 cm.
    YKTestChartGeneratorSetPrintMargins(chart, 1, 2, 3, 4);
    EXPECT_NEAR(YKTestChartGeneratorGetPrintablePaperWidth(chart), 29.7 - 7, 1e-9);
    double top, left, bottom, right;
    YKTestChartGeneratorGetPrintMargins(chart, &top, &left, &bottom, &right);
    EXPECT_EQ((std::vector{top, left, bottom, right}), (std::vector<double>{1, 3, 2, 4}));
    // A size that was read back and is set again must not turn the page.
    YKTestChartGeneratorSetPageDimensions(chart, 30, 20);
    EXPECT_EQ(YKTestChartGeneratorGetAbsolutePaperWidth(chart), 30);
}

TEST(ChartLayout, RefusesWhatCannotBeLaidOut) {
    const TemporaryFolder folder;
    Chart chart(4, YK_RGB, 10);
    RFStatus status = 0;
    YKTestChartGeneratorSetInstrumentLayoutType(chart, -1, &status);
    EXPECT_NE(status, 0);
    YKTestChartGeneratorSetPaperFormat(chart, 11, &status);
    EXPECT_NE(status, 0);
    YKTestChartGeneratorSetPatchWidthPercent(chart, NAN, &status);
    EXPECT_NE(status, 0);
    EXPECT_FALSE(YKTestChartHBITMAPCreate(chart, 2, 100, 100));
    YKTestChartGeneratorGetNumberOfPages(nullptr, &status);
    EXPECT_EQ(status, YK_BAD_PARAMETER);

    // Margins of 10 cm left and right are accepted when they are set; the failure comes when pages
    // are counted, drawn or saved, and saving must then leave no file behind.
    YKTestChartGeneratorSetPrintMargins(chart, 1, 1, 10, 10);
    YKTestChartGeneratorGetNumberOfPages(chart, &status);
    EXPECT_NE(status, 0);
    EXPECT_FALSE(YKTestChartHBITMAPCreate(chart, 1, 100, 100));
    EXPECT_EQ(chart.save(folder / "c.tif", tiff), 0);
    EXPECT_TRUE(std::filesystem::is_empty(folder / ""));
}

TEST(ChartLayout, ThePerforatedTargetIsPrintedLineByLineInItsTrueSize) {
    const TemporaryFolder folder;
    Chart chart(14, YK_RGB, 24);
    YKTestChartGeneratorSetPaperFormat(chart, 16);
    const int marks[] = {0, 1, 2};
    YKChartGeneratorSetGamutWarning(chart, marks, 3);
    ASSERT_EQ(chart.save(folder / "c.tif", tiff), 1);
    const PrintedPage page(folder / "c.tif");
    // The 24 patches run along the rows, 6 to a row and 41 mm apart, centred on a page of 279 x
    // 216 mm. Patch 0 thus lies at 139.5 - 102.5 = 37 mm and 108 - 61.5 = 46.5 mm. A mark of 1
    // prints black and one of 2 white, while 0 and patches beyond the marks keep their colours.
    for (int patch = 0; patch < 24; ++patch)
        EXPECT_EQ(page.at(279 / 2.0 + 41 * (patch % 6 - 2.5), 216 / 2.0 + 41 * (patch / 6 - 1.5)),
                  patch == 1   ? std::vector(3, 0)
                  : patch == 2 ? std::vector(3, 255)
                               : chart.samplesOf(patch));
}
