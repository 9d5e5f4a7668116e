/*
 * Prints charts through the real print dialog to queues of the private CUPS server and compares
 * what arrives with the images that were sent. makeImages() lays out a chart and saves its pages
 * as TIFF files, print() sends them while a helper operates the dialog, and the server's output
 * file is read back. Raster output is read directly and PostScript or PDF goes through
 * Ghostscript; both become a function from a place on the sheet to colour samples, which
 * expectSame() compares with the image. Other tests look at the questions, warnings and failures
 * on the way.
 */
#include "Charts.h"
#include "PrintServer.h"
#include "support/PrintedPage.h"
#include "support/Programs.h"

#include "printer/charts/PrintImage.h"
#include "printer/charts/TestChartPrint.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>
#include <QRadioButton>
#include <QtEndian>

namespace {

using Samples = std::vector<int>;
using SamplesAt = std::function<Samples(double x, double y)>; // millimetres from the sheet's top left corner

// A field in the header of a CUPS raster, version 3.
quint32 rasterField(const QByteArray& raster, int offset) {
    // The file begins with a sync word of 4 bytes, followed by the header of the first page.
    // Offsets count from the start of that header, and the fields are in the byte order of the
    // machine that wrote them.
    constexpr int sync = 4, header = 1796;
    if (raster.size() < sync + header)
        throw std::runtime_error("nothing was printed");
    return qFromUnaligned<quint32>(raster.constData() + sync + offset);
}

// Its last page, which covers the part of the sheet that the printer reaches.
SamplesAt rasterPage(const QByteArray& raster) {
    const auto field = std::bind_front(rasterField, raster);
    // Field 276 is the resolution: 200 dpi make a dot of 0.127 mm. The rim of 9 points is 3.175
    // mm, as in the driver.
    const double dot = 25.4 / field(276), rim = 9 * 25.4 / 72;
    // Fields 388 and 392 are the bits per pixel and the bytes per line, so 24 bits give 3 samples
    // for RGB and 32 give 4 for CMYK.
    const int samples = field(388) / 8, line = field(392);
    // Version 3 isn't compressed, so the last page is simply the last height times line bytes of
    // the file.
    const QByteArray pixels = raster.right(line * field(376));
    return [=](double x, double y) {
        // The raster starts at the rim, not at the edge of the sheet. For x = 10 mm, (10 - 3.175)
        // / 0.127 is 53.7, so dot 53 is read, which in RGB begins at byte 159 of its line.
        const QByteArray pixel = pixels.mid(int((y - rim) / dot) * line + int((x - rim) / dot) * samples, samples);
        // Through uchar, because a plain char may turn samples above 127 negative.
        return Samples(reinterpret_cast<const uchar*>(pixel.begin()), reinterpret_cast<const uchar*>(pixel.end()));
    };
}

class ChartPrinting : public ChartTest {
protected:
    // A test must not find the queues of the one before; the message about no installed printer
    // depends on that.
    void TearDown() override { server.removeQueues(); }

    void makeImages(TestChartColorSpace space, int patches, PaperOrientation orientation,
                    PaperFormat paper = PaperFormat_A4, double margin = 5) {
        start(space, patches);
        model.setPaperFormat(paper);
        model.setPageOrientation(orientation);
        model.setPrintMargins(margin, margin, margin, margin);
        const QString path = folder.filePath("chart.tif");
        // Saving returns the number of pages, from which the names of the files follow, in page
        // order.
        images = TestChartWrapper::pageFileNames(path, model.saveTestChartImages(path, TestChartImageFileFormat_TIFF));
    }

    // Does what the user would do in the dialog, then confirms it. The helper has to exist before
    // print() is called, since that call doesn't return until the dialog is closed.
    bool print(const QString& queue, const std::function<void()>& meanwhile = [] {}) {
        const AtDialog<QPrintDialog> user([&](QPrintDialog& dialog) {
            meanwhile();
            dialog.accept();
        });
        return TestChartPrint().print(images, chart.colorSpace, chart.getPaperOrientation(), queue);
    }

    // Among the printer's properties, in the list that has it; without a name they are only looked at.
    static void choose(const QString& name) {
        const AtDialog<QDialog> user([&](QDialog& dialog) {
            // The print dialog is a QDialog too and is still open underneath, so the helper may be
            // handed that one first.
            if (qobject_cast<QPrintDialog*>(&dialog))
                return;
            if (name.isEmpty())
                return dialog.reject();
            // A list that can't be edited ignores a text it doesn't contain, so the name can be
            // offered to each of them.
            for (auto* const list : dialog.findChildren<QComboBox*>())
                list->setCurrentText(name);
            dialog.accept();
        });
        // The click returns after the properties were closed, and the print dialog is then the
        // active one again.
        QApplication::activeModalWidget()->findChild<QPushButton*>("properties")->click();
    }

    SamplesAt rendered(const QString& file) const {
        const std::string output = folder.filePath("rendered.tif").toStdString();
        // Renders at the printers' 200 dpi and in the chart's own colour space, so that the
        // samples can be compared without a conversion.
        outputOf("gs -q -dSAFER -dPDFSTOPONERROR -r200 -sDEVICE=" +
                 std::string(chart.colorSpace == TestChartColorSpace_RGB ? "tiff24nc" : "tiff32nc") + " -o " + output +
                 " " + file.toStdString());
        return [page = PrintedPage(output)](double x, double y) { return page.at(x, y); };
    }

    // All over the page, wherever half a millimetre makes no difference.
    static void expectSame(const QString& image, const SamplesAt& printed) {
        const PrintedPage page(image.toStdString());
        // A landscape image arrives turned on an upright sheet. With a width of 297 mm, the
        // image's point (10, 20) is printed at (20, 287).
        const bool turned = page.width() > page.height();
        // Starting at 6 mm stays clear of the rim of 3.175 mm, which the printer leaves out.
        for (double y = 6; y < page.height() - 6; y += 1.1)
            for (double x = 6; x < page.width() - 6; x += 1.1)
                if (page.isFlatAround(x, y, 0.5)) {
                    ASSERT_EQ(turned ? printed(y, page.width() - x) : printed(x, y), page.at(x, y)) << x << ", " << y;
                }
    }

    PrintServer& server = PrintServer::instance;
    QStringList images;
};

TEST_F(ChartPrinting, ArrivesInItsTrueSizeAndValues) {
    // Gives the print system another printer, so that the name passed to print() matters.
    server.addQueue("Default", PrintServer::PostScript);
    for (const TestChartColorSpace space : {TestChartColorSpace_RGB, TestChartColorSpace_CMYK})
        for (const bool postScript : {false, true}) {
            const QString queue = QString("Queue%1%2").arg(space).arg(postScript);
            SCOPED_TRACE(qPrintable(queue));
            const bool rgb = space == TestChartColorSpace_RGB;
            server.addQueue(queue, postScript ? PrintServer::PostScript
                                   : rgb      ? PrintServer::RasterRgb
                                              : PrintServer::RasterCmyk);
            // Over the four rounds both colour spaces and both kinds of driver get each
            // orientation once: RGB is upright in PostScript and CMYK in raster.
            makeImages(space, postScript ? 600 : 1200,
                       postScript == rgb ? PaperOrientation_Portrait : PaperOrientation_Landscape);
            // The queue has to be found although the case of its name differs.
            ASSERT_TRUE(print(queue.toUpper())) << qPrintable(messages.join('\n'));
            const QString output = server.outputOf(queue);
            // rasterPage() reads the last page of the job, so the last image is the one to
            // compare.
            expectSame(images.last(), postScript ? rendered(output) : rasterPage(read(output)));
        }
}

TEST_F(ChartPrinting, TheChartsOwnPaperGoesAlong) {
    // The paper is given upright even for landscape charts, since it is the image that turns and
    // not the sheet.
    const struct {
        PaperFormat format;
        PaperOrientation orientation;
        QSizeF paper; // in points
    } cases[] = {{PaperFormat_Letter, PaperOrientation_Portrait, {612, 792}},
                 {PaperFormat_Letter, PaperOrientation_Landscape, {612, 792}},
                 {PaperFormat_A5, PaperOrientation_Landscape, {420, 595}}}; // of which the printer knows no name
    for (const auto& [format, orientation, paper] : cases) {
        const QString queue = QString("Own%1%2").arg(format).arg(orientation);
        SCOPED_TRACE(qPrintable(queue));
        server.addQueue(queue, PrintServer::RasterRgb);
        makeImages(TestChartColorSpace_RGB, 400, orientation, format);
        ASSERT_TRUE(print(queue)) << qPrintable(messages.join('\n'));
        const QByteArray printed = read(server.outputOf(queue));
        // Fields 352 and 356 are the page's width and height in points. Sizes in millimetres don't
        // give whole points, hence the tolerance of 1.
        EXPECT_NEAR(rasterField(printed, 352), paper.width(), 1);
        EXPECT_NEAR(rasterField(printed, 356), paper.height(), 1);
        const PrintedPage image(images.last().toStdString());
        const double width = std::min(image.width(), image.height()), height = std::max(image.width(), image.height());
        // The image is expected in the middle of the sheet. A5 as 420 points is 148.17 mm, so an
        // image 148 mm wide starts about 0.08 mm from the edge.
        expectSame(images.last(), [=, page = rasterPage(printed), paper = paper / 72 * 25.4](double x, double y) {
            return page(x + (paper.width() - width) / 2, y + (paper.height() - height) / 2);
        });
    }
    // A3 has 842 by 1191 points, more than the 612 by 1008 that the driver accepts.
    makeImages(TestChartColorSpace_RGB, 400, PaperOrientation_Portrait, PaperFormat_A3);
    EXPECT_FALSE(print("Own160"));
    EXPECT_TRUE(messages.value(0).contains("larger than the paper")) << qPrintable(messages.join('\n'));
}

TEST_F(ChartPrinting, WhatThePrinterCannotReachIsSaidFirst) {
    // The printer reaches to 3.175 mm from the edge, so a margin of 5 mm loses nothing, and
    // smaller ones lose more the narrower they are. For the paper, null leaves the properties
    // closed, "" opens and cancels them, and a name selects it. Letter centred on A4 loses (215.9
    // - 210) / 2 + 3.175 = 6.1 mm at each long side, more than its margin of 5.
    const struct {
        PaperFormat format;
        double margin; // mm
        const char* chosenPaper;
        const char* warning;
    } cases[] = {{PaperFormat_A4, 5, nullptr, nullptr},
                 {PaperFormat_A4, 2.5, nullptr, "no patches"},
                 {PaperFormat_A4, 1, nullptr, "could not be measured"},
                 {PaperFormat_Letter, 5, "", nullptr},
                 {PaperFormat_Letter, 5, "A4", "could not be measured"}};
    server.addQueue("Rim", PrintServer::RasterCmyk);
    for (const auto& [format, margin, chosenPaper, warning] : cases) {
        SCOPED_TRACE(format + margin / 10);
        makeImages(TestChartColorSpace_CMYK, 1000, PaperOrientation_Landscape, format, margin);
        for (const auto reply : {QMessageBox::No, QMessageBox::Yes}) {
            messages.clear();
            answer = reply;
            const bool isPrinted = print("Rim", [&, paper = chosenPaper] {
                if (paper)
                    choose(paper);
            });
            EXPECT_EQ(isPrinted, !warning || reply == QMessageBox::Yes);
            EXPECT_EQ(messages.size(), warning ? 1 : 0);
            // A null warning becomes an empty string, which any text contains, so this line checks
            // just the cases that have a warning.
            EXPECT_TRUE(messages.join(' ').contains(warning)) << qPrintable(messages.join('\n'));
        }
    }
}

TEST_F(ChartPrinting, WhoeverWouldLoseAChartsInksIsAsked) {
    server.addQueue("Left", PrintServer::RasterRgb);
    server.addQueue("Set", PrintServer::RasterCmyk);
    server.addQueue("Plain", PrintServer::PostScript); // its driver says nothing of colours
    // The question depends on the chart as well as on the driver: a CMYK chart raises it when the
    // colour model is RGB, whether by default or by choice. An RGB chart has no inks to lose, and
    // a driver without a colour model gives no reason to ask.
    const struct {
        TestChartColorSpace chart;
        const char *queue, *chosenModel;
        bool isAsked;
    } cases[] = {{TestChartColorSpace_CMYK, "Left", nullptr, true},   {TestChartColorSpace_CMYK, "Left", "CMYK", false},
                 {TestChartColorSpace_CMYK, "Set", nullptr, false},   {TestChartColorSpace_CMYK, "Set", "RGB", true},
                 {TestChartColorSpace_CMYK, "Plain", nullptr, false}, {TestChartColorSpace_RGB, "Left", nullptr, false},
                 {TestChartColorSpace_RGB, "Set", nullptr, false}};
    for (const auto& [space, queue, chosenModel, isAsked] : cases) {
        SCOPED_TRACE(std::string(queue) + (chosenModel ? chosenModel : "") + std::to_string(space));
        makeImages(space, 400, PaperOrientation_Portrait);
        for (const auto reply : {QMessageBox::No, QMessageBox::Yes}) {
            messages.clear();
            answer = reply;
            const bool isPrinted = print(queue, [&, model = chosenModel] {
                if (model)
                    choose(model);
            });
            EXPECT_EQ(isPrinted, !isAsked || reply == QMessageBox::Yes);
            // The question comes with either reply; the reply decides only whether the chart is
            // printed.
            EXPECT_EQ(messages.join(' ').contains("not set to CMYK"), isAsked) << qPrintable(messages.join('\n'));
        }
    }
}

TEST_F(ChartPrinting, RgbBecomesTheInksThatAllPagesGet) {
    server.addQueue("Inks", PrintServer::RasterCmyk);
    makeImages(TestChartColorSpace_RGB, 400, PaperOrientation_Portrait);
    // Leaves out the headers, which may differ between jobs. An A4 page has about 1602 by 2288
    // dots of 4 bytes, some 14.6 million bytes, so the last 10 MiB are pixels of the last page.
    const auto pixels = [&] { return read(server.outputOf("Inks")).right(10 << 20); };
    ASSERT_TRUE(print("Inks"));
    // Has to be read now, because the second job goes to the same file.
    const QByteArray chart = pixels();
    QPrinter file;
    file.setOutputFileName(folder.filePath("page.pdf"));
    file.setPageSize(QPageSize(QPageSize::A4));
    ASSERT_EQ(PrintImage::DoPrintImage(file, images, false, {}), "");
    // Without print-scaling=none the page could be fitted to the printable area, and the pixels
    // would differ for that reason alone.
    outputOf("lp -d Inks -o print-scaling=none " + file.outputFileName().toStdString()); // as any program does
    EXPECT_TRUE(pixels() == chart);
}

TEST_F(ChartPrinting, AChartIsOnlyMadeSmallerIfItWouldBeCutOff) {
    server.addQueue("Size", PrintServer::RasterRgb);
    // The margin of 3 mm lies within the rim of 3.175 mm, so its round raises a warning that has
    // to be accepted.
    answer = QMessageBox::Yes;
    for (const auto& [margin, output] : {std::pair(5, "Crop"), {3, "Shrink"}}) {
        makeImages(TestChartColorSpace_RGB, 1000, PaperOrientation_Landscape, PaperFormat_A4, margin);
        ASSERT_TRUE(print("Size"));
        // The header's first field, right after the 4 bytes of the sync word, is the MediaClass
        // that the driver sets for the option. It ends with a zero byte, so the comparison stops
        // there.
        EXPECT_STREQ(read(server.outputOf("Size")).constData() + 4, output);
    }
}

TEST_F(ChartPrinting, OneSpoiltPageIsPrintedAgain) {
    server.addQueue("Again", PrintServer::RasterCmyk);
    makeImages(TestChartColorSpace_CMYK, 1700, PaperOrientation_Portrait);
    ASSERT_EQ(images.size(), 3);
    ASSERT_TRUE(print("Again", [] {
        // Both widgets belong to Qt's own print dialog and are found by their object names.
        QApplication::activeModalWidget()->findChild<QRadioButton*>("pagesRadioButton")->setChecked(true);
        QApplication::activeModalWidget()->findChild<QLineEdit*>("pagesLineEdit")->setText("2");
    }));
    // Page 2 has the index 1. The last page of the output must be that one, not the third.
    expectSame(images[1], rasterPage(read(server.outputOf("Again"))));
}

TEST_F(ChartPrinting, FailuresEndInAMessage) {
    makeImages(TestChartColorSpace_CMYK, 100, PaperOrientation_Portrait);
    // No queue exists yet, so this fails before a dialog could matter.
    EXPECT_FALSE(print("Gone"));
    server.addQueue("Closed", PrintServer::PostScript);
    // The queue closes while the dialog is open: it can still be chosen, but refuses the job.
    EXPECT_FALSE(print("Closed", [&] { server.rejectJobs("Closed"); }));
    {
        // The server stands still until the end of this block. It must run again by then, since
        // TearDown() needs it to remove the queue.
        const auto pause = server.pause();
        EXPECT_FALSE(print("Closed"));
    }
    // An assertion, because the lines below index the list.
    ASSERT_EQ(messages.size(), 3);
    EXPECT_TRUE(messages[2].endsWith("The print system doesn't answer."));
    EXPECT_TRUE(messages[0].endsWith("No printer is installed."));
    EXPECT_TRUE(messages[1].contains("Closed did not take the job")) << qPrintable(messages[1]);
}

TEST_F(ChartPrinting, AFileGetsTheChosenPagesUnlessThePaperIsTooSmall) {
    makeImages(TestChartColorSpace_CMYK, 1200, PaperOrientation_Portrait);
    QPrinter printer;
    printer.setOutputFileName(folder.filePath("print.pdf"));
    printer.setPrintRange(QPrinter::PageRange);
    // The range goes beyond the last page on purpose; it has to end with the pages there are.
    printer.setFromTo(2, 10);
    printer.setPageSize(QPageSize(QPageSize::A5));
    // Refuses any loss, so the file on A4 can be written only if nothing has to be given up.
    const auto lose = [](ChartSheet::Loss) { return false; };
    EXPECT_TRUE(PrintImage::DoPrintImage(printer, images, true, lose).contains("larger than the paper"));
    // The size is checked before output begins, so a refused job leaves no file behind.
    EXPECT_FALSE(QFile::exists(printer.outputFileName()));
    printer.setPageSize(QPageSize(QPageSize::A4));
    ASSERT_EQ(PrintImage::DoPrintImage(printer, images, true, lose), "");
    // The range began with page 2, so the second image comes first in the file.
    expectSame(images[1], rendered(printer.outputFileName()));
}

TEST_F(ChartPrinting, AnImageThatCannotBeConvertedIsNotSent) {
    const QString path = folder.filePath("deep.tif");
    TIFF* tiff = TIFFOpen(qPrintable(path), "w");
    // Describes a single RGB pixel with 32 bits per sample, a valid TIFF but not one that the
    // printing code can convert.
    for (const auto& [tag, value] : {std::pair{TIFFTAG_IMAGEWIDTH, 1},
                                     {TIFFTAG_IMAGELENGTH, 1},
                                     {TIFFTAG_BITSPERSAMPLE, 32},
                                     {TIFFTAG_SAMPLESPERPIXEL, 3},
                                     {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB},
                                     {TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG}})
        TIFFSetField(tiff, tag, value);
    quint32 pixel[3] = {};
    TIFFWriteScanline(tiff, pixel, 0);
    // Closing writes the directory, without which the file couldn't be opened as an image.
    TIFFClose(tiff);
    server.addQueue("Idle", PrintServer::PostScript);
    makeImages(TestChartColorSpace_CMYK, 100, PaperOrientation_Portrait);
    // Added after the good pages, and after makeImages(), which replaces the list. A job that was
    // sent page by page would already have begun by the time this one fails.
    images += path;
    EXPECT_FALSE(print("Idle"));
    EXPECT_TRUE(messages.value(0).endsWith("deep.tif cannot be read."));
    // outputOf() first waits for the queue to be empty, so a missing file means that nothing was
    // sent and not that it is still on its way.
    EXPECT_FALSE(QFile::exists(server.outputOf("Idle")));
}

} // namespace
