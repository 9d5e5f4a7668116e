/*
 * Lets the engine look for colour charts in simulated scans and compares the corners it finds with
 * those the simulation knows. find() writes a scan to the fixture's file and searches it;
 * findInFile() searches what is already there, so that a test can write or damage the file itself.
 * Where a chart is incomplete, of another kind or wrongly placed, the engine has to say so instead
 * of giving corners.
 */
#include "refrax_scanner/ScratchFile.h"

#include <refrax/refrax_camera.h>
#include <simulation/scanner.h>

#include <gtest/gtest.h>
#include <tiffio.h>

#include <cmath>

namespace {

using simulation::Scan;
using simulation::Scanner;
using Target = simulation::ScannerTarget;

class Recognition : public testing::Test {
protected:
    RFStatus find(const Scan& scan) {
        EXPECT_TRUE(scan.saveTiff(file.path));
        return findInFile(scan);
    }

    // The scan only supplies the size and the true corners; the pixels come from the file. The
    // area to search is the whole picture, its corners listed from the far one, (w, h), to the
    // origin.
    RFStatus findInFile(const Scan& scan) {
        const double w = scan.width, h = scan.height, area[4][2] = {{w, h}, {0, h}, {w, 0}, {0, 0}};
        _YKCropMarkCoordinates* const reference = YKCoordinatesCreate(area[0], area[1], area[2], area[3]);
        RFStatus status = -1;
        _YKCropMarkCoordinates* const found = YKTargetRecognitionAutoCropping(file.text, reference, &status);
        // Corners and success come together or not at all.
        EXPECT_EQ(found != nullptr, status == YK_OK);
        if (found) {
            // These pointers lead into the found object, so they are read before it is released.
            const double* const corners[] = {YKCoordinatesGetTopLeft(found), YKCoordinatesGetTopRight(found),
                                             YKCoordinatesGetBottomLeft(found), YKCoordinatesGetBottomRight(found)};
            // Each corner may be off by half a percent of the width, 5 pixels in a scan 1000 wide.
            for (int i = 0; i < 4; ++i)
                EXPECT_LT(std::hypot(corners[i][0] - scan.corners[i][0], corners[i][1] - scan.corners[i][1]),
                          0.005 * w);
        }
        YKCoordinatesRelease(found);
        YKCoordinatesRelease(reference);
        return status;
    }

    const ScratchFile file;
};

TEST_F(Recognition, FindsBothChartsHoweverTheyLie) {
    for (const Target::Kind kind : {Target::Chart24, Target::Chart140}) {
        for (const double degrees : {0, 3, -5, 90, 185, 268}) {
            SCOPED_TRACE(testing::Message() << kind << " turned by " << degrees);
            // The scan at 3 degrees is larger than the others. Turns above zero are saved with 16
            // bits, 0 and -5 with 8, so that both depths are read.
            const simulation::Placement placement{
                .scale = degrees == 3 ? 1.2 : 0.5, .degrees = degrees, .border = 40, .dust = 150, .unevenness = 0.25};
            EXPECT_EQ(find(Scanner{.noise = 2, .bits = degrees > 0 ? 16 : 8}.scan(Target(kind), placement)), YK_OK);
        }
    }
}

TEST_F(Recognition, ReadsCompressedScansToo) {
    const Scan scan = Scanner{.bits = 16}.scan(Target(Target::Chart24), {.scale = 1.2, .degrees = 3});
    TIFF* const tiff = TIFFOpen(file.path.c_str(), "w");
    const std::pair<int, int> fields[] = {{TIFFTAG_IMAGEWIDTH, scan.width},
                                          {TIFFTAG_IMAGELENGTH, scan.height},
                                          {TIFFTAG_BITSPERSAMPLE, 16},
                                          {TIFFTAG_SAMPLESPERPIXEL, 3},
                                          {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB},
                                          {TIFFTAG_COMPRESSION, COMPRESSION_LZW},
                                          {TIFFTAG_ROWSPERSTRIP, scan.height},
                                          {TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG}};
    // TIFFSetField takes its values without knowing their types. An int fits both the 16-bit
    // fields, which are passed as int anyway, and the 32-bit ones.
    for (const auto& [tag, value] : fields)
        TIFFSetField(tiff, tag, value);
    // A copy, because TIFFWriteScanline wants a buffer that it may change.
    std::vector<std::uint16_t> samples = scan.samples;
    for (int y = 0; y < scan.height; ++y)
        ASSERT_EQ(TIFFWriteScanline(tiff, &samples[std::size_t(y) * scan.width * 3], std::uint32_t(y)), 1);
    // Closing writes what is still held back, so the search has to come after it.
    TIFFClose(tiff);
    EXPECT_EQ(findInFile(scan), YK_OK);
}

TEST_F(Recognition, SaysSoWhenItIsNotSure) {
    const Target chart(Target::Chart24);
    // One chart without any patches, and one that lacks its first six, a whole row of the 24.
    Target empty = chart, shortOfARow = chart;
    empty.patches.clear();
    shortOfARow.patches.erase(shortOfARow.patches.begin(), shortOfARow.patches.begin() + 6);
    for (const Target& other : {empty, shortOfARow, Target(Target::IT8)})
        EXPECT_EQ(find(Scanner().scan(other, {.scale = 0.4})), YK_TARGET_NOT_RECOGNISED);
    for (const Target& both : {chart, Target(Target::Chart140)}) {
        EXPECT_EQ(find(Scanner().scan(both, {.scale = 0.4, .isMirrored = true})), YK_TARGET_NOT_RECOGNISED);
        EXPECT_EQ(find(Scanner().scan(both, {.scale = 0.4, .border = -18})), YK_TARGET_NOT_RECOGNISED);
    }
    // The chart is the right one, but its light patches are clipped; the status has to name that
    // cause.
    EXPECT_EQ(find(Scanner{.exposure = 2.2}.scan(chart, {.scale = 0.4})), YK_SCAN_OVEREXPOSED);

    const Scan scan = Scanner().scan(chart, {.scale = 0.4});
    // The whole file must be recognised first. Only then does the failure below come from cutting
    // it to 5000 bytes.
    ASSERT_EQ(find(scan), YK_OK);
    std::filesystem::resize_file(file.path, 5000);
    EXPECT_EQ(findInFile(scan), YK_TARGET_DATA_INVALID);
}

} // namespace
