// A 16-bit scan of 50 megapixels is loaded, cropped and sampled, beside libtiff that only reads it.

#include "scanner/TargetImage.h"

#include <simulation/scanner.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QTemporaryDir>
#include <tiffio.h>

#include <algorithm>
#include <ctime>
#include <fstream>
#include <iostream>

namespace {

long peakMegabytes() {
    std::ifstream status("/proc/self/status");
    long kilobytes = 0;
    // Goes through the file word by word; the word after the label is the peak in kilobytes.
    // Without the label the result stays 0.
    for (std::string word; status >> word;)
        if (word == "VmHWM:")
            status >> kilobytes;
    return kilobytes / 1024;
}

// The processor time covers the same three stages over all threads, so it is no part of the sum
// and may exceed it.
struct Times {
    qint64 load, crop, sample, processor; // milliseconds
    qint64 whole() const { return load + crop + sample; }
};

// Multiplies first, since dividing first would leave whole seconds: 2,500,000 ticks at a million a
// second give 2500 ms.
qint64 processorTime() {
    return std::clock() * 1000 / CLOCKS_PER_SEC;
}

// Each restart returns the time since the last one and begins anew, so the stages adjoin without a
// gap. The image is released after the last reading and does not count.
Times take(const QString& path, int& patches) {
    QElapsedTimer timer;
    const qint64 processorStart = processorTime();
    timer.start();
    const std::unique_ptr<TargetImage> image = TargetImage::factory(path, ScannerTargetType_SwatchbaySG);
    const qint64 load = timer.restart();
    image->autoCrop();
    const qint64 crop = timer.restart();
    // Without valid crop points nothing is sampled: the count is 0 and the sampling time close to
    // it.
    patches = image->cropPointsValid() ? image->readPatches().colors.size() : 0;
    return {load, crop, timer.elapsed(), processorTime() - processorStart};
}

// Opening and closing count too. The "m" in the mode turns memory mapping off, so libtiff reads
// the rows into its own buffers.
qint64 readAlone(const QString& path) {
    QElapsedTimer timer;
    timer.start();
    TIFF* const tiff = TIFFOpen(qPrintable(path), "rm");
    std::vector<uchar> row(TIFFScanlineSize(tiff));
    std::uint32_t height = 0;
    TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &height);
    for (std::uint32_t y = 0; y < height; ++y)
        TIFFReadScanline(tiff, row.data(), y);
    TIFFClose(tiff);
    return timer.elapsed();
}

} // namespace

int main(int count, char** arguments) {
    using Target = simulation::ScannerTarget;
    const QTemporaryDir folder;
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        qputenv(variable, folder.path().toUtf8());
    // Qt chooses its platform while the application object is constructed, so this must be set
    // earlier.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, arguments);
    const QString path = folder.filePath("scan.tif");
    simulation::Scanner{.bits = 16}
        .scan(Target(Target::Chart140), {.scale = 8.93, .degrees = 2})
        .saveTiff(path.toStdString());
    // Comes after the scan is made and saved, or the memory for that would count in the peak.
    std::ofstream("/proc/self/clear_refs") << 5; // forgets the peak

    // The first time, memory that the program never had before is most of the work.
    int patches = 0;
    const auto print = [&](const char* when, const Times& times) {
        std::cout << when << ": " << times.whole() << " ms (loaded " << times.load << ", cropped " << times.crop
                  << ", sampled " << times.sample << "; processor " << times.processor << ")\n";
    };
    const Times first = take(path, patches);
    Times again = take(path, patches);
    qint64 alone = readAlone(path);
    for (int round = 0; round < 5; ++round) {
        // Compares whole runs, so the stages printed together all belong to one run and are not
        // the best of several.
        again =
            std::min(again, take(path, patches), [](const Times& a, const Times& b) { return a.whole() < b.whole(); });
        alone = std::min(alone, readAlone(path));
    }
    std::cout << patches << " patches in a file of " << (QFileInfo(path).size() >> 20) << " MB, peak "
              << peakMegabytes() << " MB\n";
    print("first time", first);
    print("least of six more", again);
    std::cout << "libtiff alone: " << alone << " ms\n";
}
