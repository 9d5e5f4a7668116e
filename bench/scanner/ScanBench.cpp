// A 16-bit scan of 50 megapixels is loaded, cropped and sampled, beside libtiff that only reads it. The least of some
// rounds.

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
    for (std::string word; status >> word;)
        if (word == "VmHWM:")
            status >> kilobytes;
    return kilobytes / 1024;
}

// Of the parts of one job, as they follow each other
class Times {
public:
    void begin() {
        _part = 0;
        _processorStart = std::clock();
        _timer.start();
        _before = 0;
    }
    void endPart() {
        const qint64 now = _timer.elapsed();
        keepLeast(_parts[_part++], now - _before);
        _before = now;
    }
    void end() {
        keepLeast(whole, _timer.elapsed());
        keepLeast(processor, (std::clock() - _processorStart) * 1000 / CLOCKS_PER_SEC);
    }
    qint64 part(int number) const { return _parts[number]; }

    qint64 whole = -1, processor = -1; // milliseconds

private:
    static void keepLeast(qint64& least, qint64 time) { least = least < 0 ? time : std::min(least, time); }

    QElapsedTimer _timer;
    std::clock_t _processorStart = 0;
    qint64 _before = 0, _parts[3] = {-1, -1, -1};
    int _part = 0;
};

void readAlone(const QString& path) {
    TIFF* const tiff = TIFFOpen(qPrintable(path), "rm");
    std::vector<uchar> row(TIFFScanlineSize(tiff));
    std::uint32_t height = 0;
    TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &height);
    for (std::uint32_t y = 0; y < height; ++y)
        TIFFReadScanline(tiff, row.data(), y);
    TIFFClose(tiff);
}

} // namespace

int main(int count, char** arguments) {
    using Target = simulation::ScannerTarget;
    const QTemporaryDir folder;
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        qputenv(variable, folder.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, arguments);
    const QString path = folder.filePath("scan.tif");
    simulation::Scanner{.bits = 16}
        .scan(Target(Target::Chart140), {.scale = 8.93, .degrees = 2})
        .saveTiff(path.toStdString());
    std::ofstream("/proc/self/clear_refs") << 5; // forgets the peak

    Times scan, alone;
    int patches = 0;
    QSize size;
    for (int round = 0; round < 7; ++round) {
        scan.begin();
        const std::unique_ptr<TargetImage> image = TargetImage::factory(path, ScannerTargetType_SwatchbaySG);
        scan.endPart();
        image->autoCrop();
        scan.endPart();
        patches = image->cropPointsValid() ? image->readPatches().colors.size() : 0;
        scan.endPart();
        scan.end();
        size = image->pixmap().size();
        alone.begin();
        readAlone(path);
        alone.end();
    }
    std::cout << size.width() * size.height() / 1e6 << " megapixels, " << patches << " patches: " << scan.whole
              << " ms (loaded " << scan.part(0) << ", cropped " << scan.part(1) << ", sampled " << scan.part(2)
              << "; processor " << scan.processor << "), peak " << peakMegabytes() << " MB for a file of "
              << (QFileInfo(path).size() >> 20) << " MB; libtiff alone " << alone.whole << " ms (processor "
              << alone.processor << ")\n";
}
