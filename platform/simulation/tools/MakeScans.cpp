// Writes a simulated scan of each kind of target, with its reference file, to try the scanner pages with.

#include <simulation/scanner.h>

#include <filesystem>
#include <fstream>
#include <iostream>

// Returns 2 for a wrong call and 1 at the first file that can't be written, which leaves the later
// targets undone.
int main(int count, char** arguments) {
    using simulation::ScannerTarget;
    if (count != 2) {
        std::cerr << "usage: make_scans FOLDER\n";
        return 2;
    }
    const std::filesystem::path folder = arguments[1];
    std::error_code shownByTheFirstFile;
    // The error is not looked at here: without the folder, the first save fails and reports it.
    std::filesystem::create_directories(folder, shownByTheFirstFile);
    const std::pair<ScannerTarget::Kind, std::string> targets[] = {{ScannerTarget::IT8, "Simulated-IT8"},
                                                                   {ScannerTarget::HCT, "Simulated-HCT"},
                                                                   {ScannerTarget::Chart24, "Simulated-Swatchbay24"},
                                                                   {ScannerTarget::Chart140, "Simulated-SwatchbaySG"}};
    for (const auto& [kind, name] : targets) {
        const ScannerTarget target(kind);
        const std::string path = folder / name;
        // The reference is written only once the image is saved. The flush pushes the text out
        // before the stream is tested; otherwise a full disk might show only when the stream
        // closes, unnoticed.
        if (!simulation::Scanner().scan(target, {.degrees = 0.3, .dust = 40}).saveTiff(path + ".tif") ||
            !(std::ofstream(path + ".txt") << target.reference() << std::flush)) {
            std::cerr << "Can't write " << path << '\n';
            return 1;
        }
    }
}
