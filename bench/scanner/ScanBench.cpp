// A 16-bit scan of 50 megapixels is loaded, cropped and sampled.

#include "scanner/TargetImage.h"

#include <simulation/scanner.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QTemporaryDir>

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

} // namespace

int main(int count, char** arguments) {
    using Target = simulation::ScannerTarget;
    const QApplication application(count, arguments);
    const QTemporaryDir folder;
    const QString path = folder.filePath("scan.tif");
    simulation::Scanner{.bits = 16}
        .scan(Target(Target::Chart140), {.scale = 8.93, .degrees = 2})
        .saveTiff(path.toStdString());
    std::ofstream("/proc/self/clear_refs") << 5; // forgets the peak

    QElapsedTimer timer;
    timer.start();
    const std::clock_t start = std::clock();
    const std::unique_ptr<TargetImage> image = TargetImage::factory(path, ScannerTargetType_SwatchbaySG);
    image->autoCrop();
    const int patches = image->cropPointsValid() ? image->readPatches().colors.size() : 0;
    std::cout << image->pixmap().width() * image->pixmap().height() / 1e6 << " megapixels, " << patches
              << " patches: " << timer.elapsed() << " ms (processor " << (std::clock() - start) * 1000 / CLOCKS_PER_SEC
              << " ms), peak " << peakMegabytes() << " MB for a file of " << (QFileInfo(path).size() >> 20) << " MB\n";
}
