// The files of a chart, read by programs that aren't ours.

#include "Chart.h"
#include "support/FailingDisk.h"
#include "support/PrintedPage.h"
#include "support/Programs.h"

#include "chart/Barcode.h"

#include <csignal>
#include <set>

#include <sys/resource.h>

namespace {

// Ghostscript's error output is merged into the text, because a damaged file can still be
// rendered, with just a message about errors or repair. At 100 dots per inch a millimetre is about
// four pixels.
void render(const std::string& file, const std::string& device, const std::string& output) {
    const std::string said =
        outputOf("gs -q -dSAFER -dBATCH -dNOPAUSE -dEPSCrop -dPDFSTOPONERROR -r100 -sDEVICE=" + device + " -o '" +
                 output + "' '" + file + "' 2>&1");
    EXPECT_THAT(said, testing::Not(testing::ContainsRegex("[Ee]rror|repaired")));
}

// Single-page charts of the chart reader, whose patches touch without a line.
template<class SampleAt>
void expectPatches(const Chart& chart, int channel, SampleAt sampleAt) {
    // Patches fill the page column by column: with 10 rows, patch 23 sits in row 3 of column 2.
    const int rows = chart.grid().rows;
    for (int patch = 0; patch < int(chart.patches.size()); ++patch) {
        const Area area = chart.areaAt(patch % rows, patch / rows);
        // Looks half a millimetre inside two opposite corners, which catches a patch that is
        // shifted or has the wrong size, where its centre would not.
        for (const auto& [x, y] :
             {std::pair{area.left + 0.5, area.top + 0.5}, {area.right() - 0.5, area.bottom() - 0.5}})
            ASSERT_NEAR(sampleAt(x, y), chart.samplesOf(patch)[channel], 1) << patch << ", channel " << channel;
    }
}

} // namespace

TEST(ChartFiles, GhostscriptFindsTheValuesOnTheirPlates) {
    // The last four are the names expected for the extra inks below. A repeated name gets the
    // ink's number, an empty one becomes "Ink 7", and the last would end a PostScript string early
    // if its brackets were not escaped.
    const std::vector<std::string> plates{"Cyan",     "Magenta",    "Yellow", "Black",
                                          "Warm Red", "Warm Red 6", "Ink 7",  "Violet) quit ("};
    for (const auto& [space, type] : {std::pair{YK_CMYK, pdf}, {YK_CMYK, eps}, {YK_5COLOR, eps}, {YK_8COLOR, eps}}) {
        const TemporaryFolder folder;
        Chart chart(9, space, 200);
        // The bracket and the line break would turn the rest of the name into PostScript commands
        // if it were written as it is.
        chart.name("a (name\nshowpage");
        const int inks = fixedCoordinateCount(space);
        const Ref<_YKUniString> names[] = {Chart::text("Warm Red"), Chart::text("Warm Red"), Chart::text(""),
                                           Chart::text(plates.back())};
        const auto lab = Ref<_YKColor>::adopt(newColour(YK_LAB, {55, 65, 50}));
        // These are borrowed pointers; names and lab own the objects and must outlive the call.
        _YKUniString* const lentNames[] = {names[0].get(), names[1].get(), names[2].get(), names[3].get()};
        _YKColor* const lentLabs[] = {lab.get(), lab.get(), lab.get(), lab.get()};
        // Only inks beyond the first four are named, so CMYK passes a count of 0.
        YKChartGenerationSetNChannelsColorValues(chart, lentNames, lentLabs, inks - 4);
        ASSERT_EQ(chart.save(folder / "chart", type), 1);
        render(folder / "chart", "tiffsep", folder / "p.tif");
        for (int ink = 0; ink < inks; ++ink) {
            // The tiffsep device writes one grey file per ink and puts the ink's name in brackets.
            const PrintedPage plate(folder / ("p(" + plates[ink] + ").tif"));
            EXPECT_NEAR(plate.height(), 297, 0.3);
            // The plates are stored with 255 for no ink, hence the subtraction.
            expectPatches(chart, ink, [&](double x, double y) { return 255 - plate.at(x, y)[0]; });
        }
    }
}

TEST(ChartFiles, GhostscriptFindsRgbValues) {
    for (const int type : {pdf, eps}) {
        const TemporaryFolder folder;
        Chart chart(9, YK_RGB, 200);
        ASSERT_EQ(chart.save(folder / "chart", type), 1);
        render(folder / "chart", "tiff24nc", folder / "p.tif");
        const PrintedPage page(folder / "p.tif");
        for (int channel = 0; channel < 3; ++channel)
            expectPatches(chart, channel, [&](double x, double y) { return page.at(x, y)[channel]; });
    }
}

TEST(ChartFiles, ZbarReadsTheBarcode) {
    const TemporaryFolder folder;
    Chart chart(9, YK_RGB, 1500);
    YKTestChartGeneratorSetDSCABarcode(chart, true);
    chart.name("Grün_press 4-a.v2");
    ASSERT_EQ(chart.save(folder / "c.tif", tiff), 2);
    // The code holds the page number and then the name in capitals. Characters it does not carry
    // become asterisks: ü takes two, one for each UTF-8 byte, and the underscore one.
    EXPECT_EQ(outputOf("zbarimg -q --nodbus " + folder / "c_2_2.tif"), "CODE-128:2 GR**N*PRESS 4-A.V2\n");

    // A name that is cut short would be another chart's.
    chart.name(std::string(100, 'X'));
    EXPECT_EQ(chart.save(folder / "long.tif", tiff), 0);
    EXPECT_NE(chart.status, 0);
}

// Every symbol occurs as a check value.
TEST(ChartFiles, ZbarKnowsEverySymbol) {
    const TemporaryFolder folder;
    std::multiset<std::string> written;
    std::string rows;
    constexpr int width = 240, height = 12;
    // The first character has weight 1 in the check sum, so its 95 values give 95 consecutive
    // remainders modulo 103. Going from A to Z adds 25 * 2 = 50, which covers the eight that are
    // left.
    for (const char second : {'A', 'Z'})
        for (char first = ' '; first <= '~'; ++first) {
            const std::string text{first, second, 'x', 'y'};
            written.insert(text);
            // 30 white pixels are the quiet zone a reader needs before the first bar.
            std::string row(30, '\xff');
            int element = 0;
            // Each digit is the width of a bar or a gap in turn, starting with a bar, at two
            // pixels per module.
            for (const char modules : code128(text))
                row.append(2 * (modules - '0'), element++ % 2 ? '\xff' : '\0');
            row.resize(width, '\xff');
            // The last four of the twelve lines stay white, to keep neighbouring codes apart.
            for (int line = 0; line < height; ++line)
                rows += line < height - 4 ? row : std::string(width, '\xff');
        }
    folder.save("codes.pgm", "P5 240 " + std::to_string(rows.size() / width) + " 255\n" + rows);
    std::istringstream lines(outputOf("zbarimg -q --nodbus --raw " + folder / "codes.pgm"));
    std::multiset<std::string> read;
    for (std::string line; std::getline(lines, line);)
        read.insert(line);
    EXPECT_EQ(read, written);
}

TEST(ChartFiles, OnlyTheFilesOwnNameHasAnExtension) {
    const TemporaryFolder folder;
    // The dot in the folder's name must not be mistaken for the start of an extension.
    std::filesystem::create_directory(folder / "a.b");
    Chart chart(4, YK_RGB, 1000);
    // Unknown, oversized and unfinished placeholders must not keep the chart from being saved.
    YKTestChartGeneratorSetInfoFormat(chart, Chart::text("%n%s%s%s%s%s%s%999999d %").get());
    ASSERT_EQ(chart.save(folder / "a.b/chart", eps), 2);
    ASSERT_EQ(chart.save(folder / "a.b/my.chart.eps", eps), 2);
    // Without an extension the page numbers go at the end; with one, they go before the last dot.
    EXPECT_TRUE(std::filesystem::exists(folder / "a.b/chart_2_2"));
    EXPECT_TRUE(std::filesystem::exists(folder / "a.b/my.chart_1_2.eps"));
}

TEST(ChartFiles, AFullDiskLeavesTheOldFiles) {
    const TemporaryFolder folder;
    Chart chart(4, YK_CMYK, 1000);
    // This is the name that the first of the two new pages would take.
    folder.save("c_1_2", "old");
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered, so the process may raise it again.
    const rlimit small{4096, usual.rlim_max};
    // By default this signal ends the process; when ignored, the write fails with an error
    // instead.
    std::signal(SIGXFSZ, SIG_IGN);
    for (const int type : {tiff, pdf, eps})
        for (const auto moment : {FailingDisk::Never, FailingDisk::WhenAsked, FailingDisk::WhenClosed}) {
            const FailingDisk disk(moment);
            if (moment == FailingDisk::Never)
                setrlimit(RLIMIT_FSIZE, &small);
            const int saved = chart.save(folder / "c", type);
            // Put back before the checks, so that the limit does not apply to anything the test
            // itself writes.
            setrlimit(RLIMIT_FSIZE, &usual);
            EXPECT_EQ(saved, 0) << type << moment;
            EXPECT_EQ(readFile(folder / "c_1_2"), "old");
            // The old file must be the only entry, so no temporary or half-written page may stay
            // behind.
            EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / ""), {}), 1);
        }
}

TEST(ChartFiles, ThePreviewShowsTheSamePage) {
    Chart chart(4, YK_RGB, 100);
    // 420 by 594 pixels is two per millimetre on A4, hence the factor 2 below.
    YKTestChartImage* image = YKTestChartHBITMAPCreate(chart, 1, 420, 594);
    ASSERT_TRUE(image);
    const Area area = chart.areaAt(1, 0);
    const std::vector<int> rgb = chart.samplesOf(1);
    // The point lies 4 mm below the patch's top edge and 3.5 mm from its left. Pixels are stored
    // row by row, with opaque alpha in the top byte.
    EXPECT_EQ(image->pixels[int(2 * area.top + 8) * 420 + int(2 * area.left + 7)],
              0xff000000 | rgb[0] << 16 | rgb[1] << 8 | rgb[2]);
    YKTestChartHBITMAPRelease(image);
}
