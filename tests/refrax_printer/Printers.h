/*
 * Simulates presses and loads published chart data so that tests can check a built profile against
 * a known truth. Charts of device values come from rgbChart, inkChart or offsetChart; measure or
 * publishedPatches pairs them with Lab readings in MeasuredPatches. build sends those pairs and
 * the Params through the C interface, which writes a profile file, and BuiltProfile reads that
 * back to answer in both directions. TestPrinter.lab gives the colour without noise, which is what
 * the answers are held against. Inks run from 0 to 100, RGB from 0 to 255 with 255 as bare paper.
 */
#pragma once

// Printers whose truth is known: their charts, the profiles that follow from them, and what comes out of the press.

#include "params/ProfileParams.h"
#include "profile/Transform.h"
#include "refrax_profile/Fixtures.h"
#include "science/Spectra.h"

#include <simulation/ink.h>

#include <fstream>
#include <numeric>
#include <random>
#include <sstream>

using Device = std::vector<double>;

struct PatchLab {
    Device device;
    Triple lab;
};

// A printing condition as Fogra publishes it: what a press measured, on a chart of some 1600 patches.
inline std::vector<PatchLab> offsetChart(const std::string& condition = "fogra51") {
    std::ifstream file(TEST_DATA_DIR "/" + condition + "_cmyk_lab.csv");
    std::vector<PatchLab> chart;
    std::string line;
    // The first line holds column titles. A file that can't be opened gives an empty chart, not an
    // error.
    std::getline(file, line);
    while (std::getline(file, line)) {
        // With spaces for commas, stream extraction splits the row: sample number, four inks, then
        // L, a and b. The sample number is read just to step past it.
        std::ranges::replace(line, ',', ' ');
        std::istringstream numbers(line);
        PatchLab patch{Device(4), {}};
        int sample;
        numbers >> sample;
        for (double& value : patch.device)
            numbers >> value;
        for (double& value : patch.lab)
            numbers >> value;
        chart.push_back(patch);
    }
    return chart;
}

// A simulated printer with a noisy instrument beside it.
struct TestPrinter {
    // Tests fill these fields by position as well as by name, as in TestPrinter{YK_RGB, {.dotGain
    // = 0.4}}, so their order matters.
    int space = YK_CMYK;
    simulation::Printer press{};
    double matte = 0; // what the surface reflects more than that of glossy paper

    simulation::Spectrum reflectance(const Device& device, bool ultraviolet = false) const {
        std::vector<double> inks;
        for (const double value : device)
            inks.push_back(value / 100);
        // The press wants shares of ink from 0 to 1. RGB has none to divide by 100, so what the
        // loop made is replaced by the separation of the 0 to 255 values.
        if (space == YK_RGB) {
            const auto separated = simulation::inksOfRgb({device[0], device[1], device[2]});
            inks.assign(separated.begin(), separated.end());
        }
        simulation::Spectrum spectrum = press.reflectance(inks, ultraviolet);
        // The same amount on each sample hardly changes white but lifts black a lot: with 0.016,
        // even a black that reflected nothing would have a lightness of about 13.
        for (double& sample : spectrum)
            sample += matte;
        return spectrum;
    }
    Triple lab(const Device& device) const {
        return xyzToLab(standardWeights(YK_ILLUMINANT_D50).xyz(reflectance(device)));
    }
};

// The seed is fixed, so a failure repeats on the next run. Two objects that get the same calls
// give the same numbers; pass one on by reference where later draws should differ.
class Random {
public:
    double share() { return std::uniform_real_distribution(0.0, 1.0)(numbers); }
    // The deviation is per coordinate. Three of 0.173 each make a distance of sqrt(3 * 0.173²) =
    // 0.3 as root mean square.
    double noise() { return std::normal_distribution(0.0, 0.3 / std::sqrt(3.0))(numbers); } // Delta E of 0.3
    // Any colour of a device, often without some of its inks, and with no more of them than the limit.
    Device device(int space, double inkLimit = 800) {
        Device device(fixedCoordinateCount(space));
        double sum;
        // Colours over the limit are thrown away and drawn anew, not scaled down. The default of
        // 800 lets through whatever up to eight inks can add up to.
        do {
            sum = 0;
            for (double& value : device) {
                // With more than four inks, 60 percent of them are left out on average, otherwise
                // a quarter. Eight inks thus sum up to about 8 * 0.4 * 50 = 160 and seldom meet
                // the limit.
                const double ink = share() < (device.size() > 4 ? 0.6 : 0.25) ? 0 : share();
                // RGB counts the other way round: an ink of 0.2 is stored as 0.8 of the full
                // value. The sum still counts it as 20, so RGB black has 300.
                value = fullValue(space) * (space == YK_RGB ? 1 - ink : ink);
                sum += 100 * ink;
            }
        } while (sum > inkLimit);
        return device;
    }

private:
    std::mt19937 numbers{51};
};

// Every mixture of so many steps, as charts for RGB printers have them.
inline std::vector<Device> rgbChart(int steps) {
    // Needs at least two steps, as one would divide zero by zero. Blue runs fastest, so black
    // comes first and white last, which tests rely on when they pick patches by index.
    const auto level = [=](int step) { return std::round(255.0 * step / (steps - 1)); };
    std::vector<Device> chart;
    for (int red = 0; red < steps; ++red)
        for (int green = 0; green < steps; ++green)
            for (int blue = 0; blue < steps; ++blue)
                chart.push_back({level(red), level(green), level(blue)});
    return chart;
}

// Steps of each ink and pairs of solids, then whatever comes.
inline std::vector<Device> inkChart(int space, int count) {
    const int channels = fixedCoordinateCount(space);
    // Bare paper comes first. For CMYK the fixed part has 1 + 20 + 6 + 10 = 37 patches; a smaller
    // count doesn't shorten it.
    std::vector<Device> chart{Device(channels)};
    for (int ink = 0; ink < channels; ++ink)
        for (int step = 1; step <= 5; ++step) {
            chart.emplace_back(channels)[ink] = 20 * step;
            // Pairs are added just at the full step and with earlier inks, so each pair comes
            // once.
            for (int other = 0; other < ink && step == 5; ++other) {
                chart.emplace_back(channels)[ink] = 100;
                chart.back()[other] = 100;
            }
        }
    // Equal amounts of the first three inks, from 10 to 100 percent.
    for (int step = 1; step <= 10; ++step) {
        chart.emplace_back(channels);
        std::fill_n(chart.back().begin(), 3, 10 * step);
    }
    // Whole numbers, as they are printed.
    Random random;
    while (int(chart.size()) < count) {
        Device device = random.device(space, 350);
        std::ranges::transform(device, device.begin(), [](double value) { return std::round(value); });
        // Rounding and left out inks can yield bare paper again. Skipping it keeps the paper at
        // the front the single one, so that tests decide themselves whether there is a second.
        if (device != chart.front())
            chart.push_back(device);
    }
    return chart;
}

// Colours as callers hand them over.
class Colors {
public:
    void add(int space, std::span<const double> coordinates) {
        owned.push_back(Ref<_YKColor>::adopt(newColour(space, coordinates)));
        pointers.push_back(owned.back().get());
    }
    _YKColor* const* data() const { return pointers.data(); }
    int size() const { return int(pointers.size()); }

private:
    Colours owned;
    std::vector<_YKColor*> pointers;
};

// Entry i of both lists is the same patch. Fill them through add alone, since startBuild passes
// one count for both.
struct MeasuredPatches {
    Colors targets, measured;

    void add(int space, const Device& device, const Triple& lab) {
        targets.add(space, device);
        measured.add(YK_LAB, lab);
    }
};

inline MeasuredPatches measure(const TestPrinter& printer, const std::vector<Device>& chart) {
    Random random;
    MeasuredPatches patches;
    for (const Device& device : chart) {
        Triple lab = printer.lab(device);
        for (double& value : lab)
            value += random.noise();
        patches.add(printer.space, device, lab);
    }
    return patches;
}

inline MeasuredPatches publishedPatches(const std::string& condition) {
    MeasuredPatches patches;
    for (const PatchLab& patch : offsetChart(condition))
        patches.add(YK_CMYK, patch.device, patch.lab);
    return patches;
}

struct Separation {
    double inkLimit = 300;
    int curve = 3; // Medium
    double blackStart = 0, mostBlack = 100, width = 50;
    bool maximumBlack = false, intelligent = true;
};

using Params = Ref<_YKProfileParams>;

// For RGB the separation is ignored, as neither an ink limit nor black generation is set.
inline Params printerParams(int space, const Separation& separation = {}) {
    auto params = Params::adopt(YKProfilePrinterParamsCreate());
    YKProfilePrinterParamsSetColorSpace(params.get(), space);
    if (space != YK_RGB) {
        _YKInkLimit* limit = YKInkLimitCreate(space, separation.inkLimit);
        YKProfilePrinterParamsSetInkLimit(params.get(), limit);
        YKInkLimitRelease(limit);
        const double *K, *L;
        int count;
        YKBlackGenerationGetPresetBlackCurve(separation.blackStart, separation.mostBlack, separation.curve, &K, &L,
                                             &count);
        _YKBlackGeneration* black = YKBlackGenerationCreate(separation.maximumBlack, separation.intelligent,
                                                            separation.width, K, L, count, separation.curve);
        YKProfilePrinterParamsSetBlackGeneration(params.get(), black);
        YKBlackGenerationRelease(black);
    }
    return params;
}

// A built profile, asked for colours as other programs would.
class BuiltProfile {
public:
    explicit BuiltProfile(const std::string& path)
        : bytes(readFile(path))
        , profile(_YKProfile::fromBytes(bytes)) {}

    // Intent 3 keeps the colour of the paper in the result, so it compares directly with
    // TestPrinter.lab.
    Triple lab(const Device& device, int intent = 3) const {
        Triple lab;
        _YKTransform::toLab(profile, intent)->apply(device.data(), lab.data());
        return lab;
    }
    std::vector<Triple> labs(const std::vector<Device>& devices) const {
        const auto transform = _YKTransform::toLab(profile, 3);
        std::vector<Triple> labs(devices.size());
        for (std::size_t i = 0; i < devices.size(); ++i)
            transform->apply(devices[i].data(), labs[i].data());
        return labs;
    }
    std::vector<Device> devices(const std::vector<Triple>& labs, int intent) const {
        const auto transform = _YKTransform::fromLab(profile, intent);
        std::vector<Device> devices(labs.size(), Device(transform->outputs));
        for (std::size_t i = 0; i < labs.size(); ++i)
            transform->apply(labs[i].data(), devices[i].data());
        return devices;
    }
    // The default here is intent 1, relative to the paper, but lab defaults to 3. For a round
    // trip, name the intent on both sides.
    Device device(const Triple& lab, int intent = 1) const { return devices({lab}, intent).front(); }

    // Has to stay above profile: members are initialised in the order of declaration, and profile
    // is parsed from these bytes.
    const std::string bytes;
    const Ref<_YKProfile> profile;
};

// The caller gets the bare pointer and has to release it with YKDeviceProfileRelease, as build
// does.
inline _YKDeviceProfile* startBuild(const MeasuredPatches& patches, const Params& params, const std::string& path,
                                    RFStatus* status, _YKProgressControlHandle* progress = nullptr,
                                    YKStreamHandle document = 0) {
    const auto metadata = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
    metadata->set("CreatorApp", "Chromaforge");
    return YKCxf3CreateProfileAdv(document, patches.targets.data(), patches.measured.data(), text(path.c_str()).get(),
                                  patches.targets.size(), params.get(), metadata.get(), progress, status);
}

inline BuiltProfile build(const MeasuredPatches& patches, const Params& params, YKStreamHandle document = 0) {
    // Lives until the return value is complete, so the file is read into memory before the folder
    // goes.
    const TemporaryFolder folder;
    RFStatus status = -1;
    _YKDeviceProfile* profile = startBuild(patches, params, folder / "Printer.icc", &status, nullptr, document);
    EXPECT_TRUE(profile);
    EXPECT_EQ(status, YK_OK);
    YKDeviceProfileRelease(profile);
    return BuiltProfile(folder / "Printer.icc");
}

// Errors of many colours (CIEDE2000).
struct Errors {
    void add(const Triple& truth, const Triple& found) { all.push_back(deltaE2000(truth, found)); }
    double mean() const { return std::accumulate(all.begin(), all.end(), 0.0) / double(all.size()); }
    // Sorts in place, so afterwards the errors no longer stand in the order they were added. Of
    // 500 errors it takes index 475, which leaves 24 above it. There must be at least one error.
    double percentile95() {
        std::ranges::sort(all);
        return all[all.size() * 95 / 100];
    }
    std::vector<double> all;
};
