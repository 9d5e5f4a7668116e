/*
 * Checks the control wedges as data and as drawn files. Patch lists from ControlWedges are fed
 * back to its detection, looked up in the printing conditions, and finally compared with pixels of
 * charts that WedgeChart saved. For that last step linesOf turns a TIFF into raw scanlines, which
 * are sampled at positions computed from each patch's row and column.
 */
#include "analysis/Press.h"

#include "binding/MeasurementDevices.h"
#include "printer/quality/WedgeChart.h"
#include "records/ControlWedges.h"
#include "records/PrintingConditions.h"

#include <QProcess>
#include <QTemporaryDir>
#include <gmock/gmock.h>
#include <tiffio.h>

namespace {

using YKCT::Cmyk;

TEST(Wedges, AreRecognisedByColoursOrderAndInstrument) {
    struct Case {
        int wedge;
        MeasurementDevice device;
        int expected;
    };
    // The expected number can differ from the wedge that supplied the patches: those of 1 give 1
    // with Gantrel2 but 2 with FeedraXL, and those of 9 give 8. No match gives -1.
    for (const Case& each : {Case{0, MeasurementDevice_Feedra, 0},
                             {1, MeasurementDevice_Gantrel2, 1},
                             {1, MeasurementDevice_FeedraXL, 2},
                             {2, MeasurementDevice_Lucern, -1},
                             {4, MeasurementDevice_Feedra, 4},
                             {9, MeasurementDevice_Sondor, 8},
                             {10, MeasurementDevice_Sondor, 10},
                             {11, MeasurementDevice_Sondor, -1}})
        EXPECT_EQ(
            ControlWedges::detectControlWedgeType(ControlWedges::patches(ControlWedgeType(each.wedge)), each.device),
            each.expected);

    Patches wedge = ControlWedges::patches(ControlWedgeType_UgraFograV3AED);
    EXPECT_EQ(YKCT::cmykTarget(wedge[1]), (Cmyk{100, 100, 0, 0})) << "down the first column";
    EXPECT_EQ(YKCT::cmykTarget(wedge[3]), (Cmyk{70, 0, 0, 0}));
    // Overwriting keeps the patch count unchanged, so detection has to notice the lost 100/100/0/0
    // itself.
    wedge[1] = wedge[0];
    EXPECT_EQ(ControlWedges::detectControlWedgeType(wedge, MeasurementDevice_Sondor), -1) << "a colour is missing";
}

TEST(Wedges, EveryPrintingConditionHasTheMediaWedge) {
    // Names are taken at run time, so a newly added condition is covered without editing this
    // test.
    for (const QString& name : PrintingConditions::names()) {
        Patches wedge = ControlWedges::patches(ControlWedgeType_UgraFograV3AED);
        EXPECT_TRUE(ControlWedges::containsTargetPatchList(wedge, PrintingConditions::patches(name)))
            << qPrintable(name);
    }
}

std::vector<QByteArray> linesOf(const QString& path) {
    const std::unique_ptr<TIFF, decltype(&TIFFClose)> tiff(TIFFOpen(qPrintable(path), "r"), TIFFClose);
    uint32_t height = 0;
    // If opening failed, height stays 0 and the result is empty; the caller's lines.at(0) then
    // throws and fails the test.
    if (tiff)
        TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height);
    std::vector<QByteArray> lines;
    for (uint32_t y = 0; y < height; ++y)
        TIFFReadScanline(tiff.get(), lines.emplace_back(int(TIFFScanlineSize(tiff.get())), '\0').data(), y);
    return lines;
}

// At ten pixels to the millimetre; Ghostscript draws what isn't pixels.
TEST(Wedges, FilesHoldTheInksWhereTheChartReaderLooksForThem) {
    const auto type = ControlWedgeType_IDEAlliance2013Feedra;
    const QTemporaryDir folder;
    const QString raster = folder.filePath("raster.tif");
    for (const char* const name : {"wedge.tif", "wedge.pdf", "wedge.eps"}) {
        SCOPED_TRACE(name);
        const QString path = folder.filePath(name);
        ASSERT_TRUE(WedgeChart(type, 1).save(path, TestChartImageFileFormats::formatOfFile(path)));
        // 254 dpi is ten pixels per millimetre, and tiff32nc stores four bytes per pixel in CMYK
        // order, matching the indexing below.
        if (!path.endsWith("tif"))
            QProcess::execute("gs", {"-q", "-dEPSCrop", "-sDEVICE=tiff32nc", "-r254", "-o", raster, path});
        const std::vector<QByteArray> lines = linesOf(path.endsWith("tif") ? path : raster);
        ASSERT_NEAR(lines.at(0).size() / 4, 1910, 4);
        for (const YKCT::Patch& patch : ControlWedges::patches(type)) {
            // The marks stand 6 mm from the edge, the first patch 8.5 from them, the first row 35 + 12 from the top.
            const int x = 145 + 60 * patch.location().column, y = 470 + 60 * patch.location().row;
            // Two diagonally opposite points are sampled per patch: column 2, row 1 gives x 265, y
            // 530, hence (243, 508) and (287, 552). Ink percentages scale to bytes, so 70 becomes
            // 178.5 and 178 or 179 passes.
            for (const int off : {-22, 22})
                for (int ink = 0; ink < 4; ++ink)
                    ASSERT_NEAR(uchar(lines.at(y + off)[(x + off) * 4 + ink]), (*YKCT::cmykTarget(patch))[ink] * 2.55,
                                1);
        }
    }
}

} // namespace
