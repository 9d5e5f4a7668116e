#include "printer/PrinterProfile.h"

#include "core/Guard.h"
#include "printer/PrinterTables.h"
#include "printer/Rendering.h"

#include <atomic>
#include <cmath>
#include <memory>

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

// Counts the rows of tables between two stages of a build. Copies count on.
class Rows {
public:
    Rows(Progress& progress, double begin, double end, double count)
        : progress(progress)
        , begin(begin)
        , step((end - begin) / count) {}
    void operator()() const { progress.reached(begin + step * ++*done); }

private:
    Progress& progress;
    const double begin, step;
    const std::shared_ptr<std::atomic<int>> done = std::make_shared<std::atomic<int>>(0);
};

} // namespace

ProfileWriter printerProfile(const ForwardModel& model, const PrinterParams& params, Progress& progress) {
    ProfileWriter writer(ProfileClass::Printer, model.deviceSpace, YK_LAB, params.profileVersion);
    writer.setWhitePoint(model.paper);
    if (model.channels > int(std::size(processInks)))
        setInks(writer, model, params);

    const int pointsToColour = gridPointsToColour(params.tableSizeAToB, model.channels);
    const Rows rowsToColour(progress, 0.3, 0.4, std::pow(pointsToColour, model.channels - 1));
    const ProfileTable toColour = tableToColour(model, pointsToColour, params.tableBits, rowsToColour);
    for (const int intent : {perceptual, colorimetric, saturation})
        writer.setDeviceToColour(intent, toColour);

    const Separator separator(model, params);
    if (params.profileVersion == 2)
        writer.setBlackPoint(labToXyz({separator.darkest(), 0, 0}, model.paper));
    if (params.tableSizeBToA == noTables)
        return writer;
    const ExactMapping exact(separator);
    const PictureMapping pictures(separator, params);
    const int pointsToDevice = gridPointsToDevice(params.tableSizeBToA);
    const Rows rowsToDevice(progress, 0.4, 0.9, 3 * std::pow(pointsToDevice, 2));
    const auto tablesFor = [&](const ColourMapping& mapping) {
        return tablesToDevice(separator, mapping, pointsToDevice, params.tableBits, rowsToDevice);
    };
    const DeviceTables colours = tablesFor(std::cref(exact));
    writer.setGamut(colours.gamut);
    writer.setColourToDevice(colorimetric, colours.toDevice);
    writer.setColourToDevice(perceptual, tablesFor(std::cref(pictures)).toDevice);
    writer.setColourToDevice(saturation, tablesFor(std::bind_front(&PictureMapping::vivid, &pictures)).toDevice);
    return writer;
}

ProfileWriter plainInkProfile(std::span<const Triple> colours, std::vector<std::string> extraInkNames) {
    constexpr int spaces[] = {YK_5COLOR, YK_6COLOR, YK_7COLOR, YK_8COLOR};
    constexpr std::size_t fewest = 1 + std::size(processInks) + 1;
    constexpr int smallTables = 1;
    require(colours.size() >= fewest && colours.size() < fewest + std::size(spaces));
    PrinterParams params;
    params.colorSpace = spaces[colours.size() - fewest];
    params.extraInkNames = std::move(extraInkNames);
    params.tableSizeBToA = smallTables;
    Progress unwatched(nullptr);
    return printerProfile(ForwardModel(params.colorSpace, colours.front(), colours.subspan(1)), params, unwatched);
}
