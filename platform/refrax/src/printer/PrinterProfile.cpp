#include "printer/PrinterProfile.h"

#include "printer/PrinterTables.h"
#include "printer/Rendering.h"

#include <atomic>

namespace {

constexpr int perceptual = 0, colorimetric = 1, saturation = 2;
constexpr int noTables = 5;

// The process inks as colorant tables name them.
constexpr const char* processInks[] = {"Cyan", "Magenta", "Yellow", "Black"};

void setInks(ProfileWriter& writer, const ForwardModel& model, const PrinterParams& params) {
    std::vector<std::string> names(std::begin(processInks), std::end(processInks));
    std::vector<Triple> colours;
    for (int ink = 0; ink < model.channels; ++ink) {
        const std::size_t extra = std::size_t(ink) - std::size(processInks);
        if (ink >= int(std::size(processInks)))
            names.push_back(extra < params.extraInkNames.size() ? params.extraInkNames[extra]
                                                                : "Ink " + std::to_string(ink + 1));
        InkAmounts solid{};
        solid[ink] = 1;
        colours.push_back(model.print(solid).lab);
    }
    writer.setInks(names, colours);
}

} // namespace

ProfileWriter printerProfile(const ForwardModel& model, const PrinterParams& params, Progress& progress) {
    constexpr double begin = 0.3, end = 0.9;
    ProfileWriter writer(ProfileClass::Printer, model.deviceSpace, YK_LAB, params.profileVersion);
    writer.setWhitePoint(model.paper);
    if (model.channels > int(std::size(processInks)))
        setInks(writer, model, params);

    const ProfileTable toColour =
        tableToColour(model, gridPointsToColour(params.tableSizeAToB, model.channels), params.tableBits);
    for (const int intent : {perceptual, colorimetric, saturation})
        writer.setDeviceToColour(intent, toColour);
    progress.reached(begin);

    const Separator separator(model, params);
    if (params.profileVersion == 2)
        writer.setBlackPoint(labToXyz({separator.darkest(), 0, 0}, model.paper));
    if (params.tableSizeBToA == noTables)
        return writer;
    const ExactMapping exact(separator);
    const PictureMapping pictures(separator, params), vivid(separator, params, true);
    const int gridPoints = gridPointsToDevice(params.tableSizeBToA);
    std::atomic<int> rows = 0;
    const auto rowDone = [&] { progress.reached(std::lerp(begin, end, ++rows / (3.0 * gridPoints * gridPoints))); };
    const auto tablesFor = [&](const ColourMapping& mapping) {
        return tablesToDevice(separator, mapping, gridPoints, params.tableBits, rowDone);
    };
    const DeviceTables colours = tablesFor(std::cref(exact));
    writer.setGamut(colours.gamut);
    writer.setColourToDevice(colorimetric, colours.toDevice);
    writer.setColourToDevice(perceptual, tablesFor(std::cref(pictures)).toDevice);
    writer.setColourToDevice(saturation, tablesFor(std::cref(vivid)).toDevice);
    return writer;
}
