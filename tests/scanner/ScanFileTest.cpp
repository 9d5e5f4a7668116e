/*
 * Writes small TIFF files with libtiff whose samples follow from a formula, reads them back
 * through ImageProcessor and compares them pixel by pixel. The fixture's write() replaces the one
 * file at path, so an ImageProcessor is opened after it, except where the change itself is tested.
 * expectedAt() uses the formula of write(), which spares a stored picture. The last test needs no
 * file and checks the geometry of patches with numbers that can be worked out by hand.
 */
#include "scanner/ImageProcessor.h"
#include "scanner/PatchSample.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <tiffio.h>

#include <random>

namespace {

constexpr int width = 37, height = 21;

struct Form {
    int bits = 8;
    bool isBigEndian = false, isTiled = false, isPlanar = false;
    int samples = 3, compression = COMPRESSION_NONE, photometric = PHOTOMETRIC_RGB, fillOrder = FILLORDER_MSB2LSB;
};

int valueAt(int x, int y, int channel, int bits) {
    // The factors make neighbours and channels differ, so swapped samples or shifted rows are
    // noticed. At x = 1, y = 0, channel 0 it gives 1237 with 16 bits and 1237 % 256 = 213 with 8.
    return (x * 1237 + y * 4099 + channel * 20011) % (1 << bits);
}

class ScanFile : public testing::Test {
protected:
    // In blocks of 16 rows, at 300 ppi; big-endian files say so in centimetres.
    void write(const Form& form) {
        TIFF* const tiff = TIFFOpen(qPrintable(path), form.isBigEndian ? "wb" : "wl");
        const std::pair<int, int> fields[] = {
            {TIFFTAG_IMAGEWIDTH, width},
            {TIFFTAG_IMAGELENGTH, height},
            {TIFFTAG_BITSPERSAMPLE, form.bits},
            {TIFFTAG_SAMPLESPERPIXEL, form.samples},
            {TIFFTAG_PHOTOMETRIC, form.photometric},
            {TIFFTAG_COMPRESSION, form.compression},
            {TIFFTAG_FILLORDER, form.fillOrder},
            {TIFFTAG_PLANARCONFIG, form.isPlanar ? PLANARCONFIG_SEPARATE : PLANARCONFIG_CONTIG},
            {TIFFTAG_RESOLUTIONUNIT, form.isBigEndian ? RESUNIT_CENTIMETER : RESUNIT_INCH},
            {form.isTiled ? TIFFTAG_TILELENGTH : TIFFTAG_ROWSPERSTRIP, 16}};
        for (const auto& [tag, value] : fields)
            TIFFSetField(tiff, tag, value);
        if (form.isTiled)
            TIFFSetField(tiff, TIFFTAG_TILEWIDTH, 16);
        // 118.11 per centimetre is 299.9994 per inch, so the 300 that the tests expect also needs
        // rounding by the reader.
        for (const int tag : {TIFFTAG_XRESOLUTION, TIFFTAG_YRESOLUTION})
            TIFFSetField(tiff, tag, form.isBigEndian ? 118.11 : 300.0);

        const int columns = form.isTiled ? 16 : width, together = form.isPlanar ? 1 : form.samples;
        // Counts on through all planes, as libtiff numbers blocks plane after plane. A planar RGB
        // file has 3 * 2 = 6 strips or 3 * 6 = 18 tiles.
        int number = 0;
        for (int plane = 0; plane < form.samples / together; ++plane) {
            for (int top = 0; top < height; top += 16) {
                for (int left = 0; left < width; left += columns) {
                    QByteArray block;
                    // Tiles are always written whole, with formula values beyond the picture's
                    // edge too; the last strip has only 21 - 16 = 5 rows.
                    for (int i = 0; i < (form.isTiled ? 16 : std::min(16, height - top)) * columns * together; ++i) {
                        const int pixel = i / together;
                        const int value =
                            valueAt(left + pixel % columns, top + pixel / columns, plane + i % together, form.bits);
                        // Takes the low bytes of the int, which come first on a little-endian
                        // machine. libtiff wants samples in the machine's order and swaps them
                        // itself for a big-endian file.
                        block.append(reinterpret_cast<const char*>(&value), form.bits / 8);
                    }
                    (form.isTiled ? TIFFWriteEncodedTile : TIFFWriteEncodedStrip)(tiff, number++, block.data(),
                                                                                  block.size());
                }
            }
        }
        TIFFClose(tiff);
    }

    static QRgba64 expectedAt(int x, int y, int bits) {
        // Widens 8 bits to 16 so that full stays full: 255 * 257 = 65535.
        const auto channel = [&](int i) { return quint16(valueAt(x, y, i, bits) * (bits == 8 ? 257 : 1)); };
        return QRgba64::fromRgba64(channel(0), channel(1), channel(2), 65535);
    }

    const QTemporaryDir folder;
    const QString path = folder.filePath("scan.tif");
};

TEST_F(ScanFile, IsReadInEveryForm) {
    // Each bit switches one property, so all 64 combinations occur: 5 = 1 + 4 is a tiled file of
    // 16 bits.
    for (int bit = 0; bit < 64; ++bit) {
        SCOPED_TRACE(bit);
        const Form form{.bits = bit & 1 ? 16 : 8,
                        .isBigEndian = bool(bit & 2),
                        .isTiled = bool(bit & 4),
                        .isPlanar = bool(bit & 8),
                        .samples = bit & 16 ? 4 : 3,
                        .fillOrder = bit & 32 ? FILLORDER_LSB2MSB : FILLORDER_MSB2LSB};
        write(form);
        const ImageProcessor scan(path);
        ASSERT_EQ(scan.size(), QSize(width, height));
        const QImage shown = scan.toImage();
        // Asks for 37 columns from column 5 and gets the 32 that exist. Rows 14 to 17 cross the
        // block border at row 16.
        const ScanArea part = scan.read({5, 14, width, 4}); // also of the next tiles
        ASSERT_EQ(part.rect(), QRect(5, 14, width - 5, 4));
        for (int i = 0; i < width * height; ++i) {
            const QPoint at(i % width, i / width);
            const QRgba64 expected = expectedAt(at.x(), at.y(), form.bits);
            if (part.rect().contains(at)) {
                ASSERT_EQ(quint64(part.getPixel(at.x(), at.y())), quint64(expected));
            }
            ASSERT_EQ(shown.pixel(at), qRgb(expected.red() >> 8, expected.green() >> 8, expected.blue() >> 8));
        }
        double x = 0, y = 0;
        EXPECT_TRUE(scan.getImageResolution(&x, &y));
        EXPECT_EQ(QSizeF(x, y), QSizeF(300, 300));
    }
}

TEST_F(ScanFile, LosesNothingInAQuarterTurn) {
    write({.bits = 16});
    const QString copy = folder.filePath("turned.tif");
    ASSERT_TRUE(ImageProcessor(path).saveRotated(90, copy));
    const ImageProcessor turned(copy);
    ASSERT_EQ(turned.size(), QSize(height, width));
    const ScanArea all = turned.read({0, 0, height, width});
    // Turned clockwise, (x, y) lands on (height - 1 - y, x): the top left pixel goes to (20, 0).
    for (int i = 0; i < width * height; ++i)
        ASSERT_EQ(quint64(all.getPixel(height - 1 - i / width, i % width)),
                  quint64(expectedAt(i % width, i / width, 16)));
    double x = 0, y = 0;
    EXPECT_TRUE(turned.getImageResolution(&x, &y));
    EXPECT_EQ(QSizeF(x, y), QSizeF(300, 300));
}

// Colours of another scan would be taken for those of the picture.
TEST_F(ScanFile, IsNotReadOnceItHasChanged) {
    write({.bits = 16});
    const ImageProcessor scan(path);
    ASSERT_TRUE(QFile::rename(path, path + ".old"));
    EXPECT_EQ(scan.read({0, 0, 3, 3}).rect(), QRect(0, 0, 3, 3));
    ASSERT_TRUE(QFile::rename(path + ".old", path));
    write({.bits = 16, .samples = 4});
    EXPECT_TRUE(scan.hasChanged());
    EXPECT_TRUE(scan.read({0, 0, 3, 3}).rect().isEmpty());
    EXPECT_TRUE(scan.toImage().isNull());
}

TEST_F(ScanFile, IsNotBelieved) {
    write({.compression = COMPRESSION_LZW});
    EXPECT_TRUE(ImageProcessor(path).isImageCompressed());
    write({.samples = 4, .photometric = PHOTOMETRIC_SEPARATED});
    EXPECT_FALSE(ImageProcessor(path).hasImage());
    EXPECT_FALSE(ImageProcessor(folder.path()).hasImage());

    std::minstd_rand random;
    int refused = 0;
    for (int round = 0; round < 400; ++round) {
        write({16, false, bool(round & 1), bool(round & 2)});
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::ReadWrite));
        for (int change = 0; change < 3; ++change) { // the directory is at the end
            file.seek(file.size() - 1 - random() % 260);
            file.putChar(char(random()));
        }
        file.close();
        const ImageProcessor scan(path);
        refused += scan.toImage().isNull();
        // A pixel has three samples of at least one byte each, so a damaged directory may not
        // claim a picture larger than its file. The 64-bit product keeps huge sizes from
        // overflowing.
        ASSERT_LE(qint64(scan.size().width()) * scan.size().height() * 3, file.size());
    }
    EXPECT_GT(refused, 50);
}

TEST(PatchSampling, FollowsTheCorners) {
    // With half a patch of margin on each side 22 columns take 23 units, 230 / 23 = 10 pixels
    // each, and 12 rows likewise 130 / 13 = 10. The first patch spans 5 to 15, of which the middle
    // 4 pixels, 8 to 12, are sampled.
    const PatchSample square(12, 22, {{0, 0}, {230, 0}, {0, 130}, {230, 130}}, PatchSample::HalfPatchMargin);
    ASSERT_EQ(square.getBorders().size(), 264);
    EXPECT_EQ(square.getBorders()[0].boundingRect(), QRectF(8, 8, 4, 4));
    const PatchPixelSampler first(square.getBorders()[0]);
    ASSERT_EQ(first.runs().size(), 4u);
    EXPECT_EQ(std::tuple(first.runs()[3].y, first.runs()[3].left, first.runs()[3].right), std::tuple(11, 8, 12));

    // Rows lie closer together toward the shorter edge.
    const PatchSample keystone(99, 1, {{20, 0}, {80, 0}, {0, 100}, {100, 100}}, PatchSample::HalfPatchMargin);
    // Entry 49 is the middle of 99 rows. In perspective the middle lies where the diagonals cross:
    // the one from (20, 0) to (100, 100) reaches x = 50 at y = 37.5, not at 50.
    EXPECT_NEAR(keystone.getBorders()[49].boundingRect().center().y(), 37.5, 0.01);
    EXPECT_TRUE(PatchSample(4, 6, {{0, 0}, {1, 1}, {2, 2}, {3, 3}}, PatchSample::WholeArea).getBorders().isEmpty());
}

} // namespace
