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

// The way back from a print to the picture that it shows.
ProfileTable asPictures(ProfileTable toColour, const PictureMapping& pictures) {
    for (std::size_t node = 0; node < toColour.size(); ++node) {
        const std::span<float> lab = toColour[node];
        std::ranges::copy(pictures.pictureOf({lab[0], lab[1], lab[2]}), lab.begin());
    }
    return toColour;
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
    const Separator separator(model, params);
    const PictureMapping pictures(separator, params);
    writer.setDeviceToColour(colorimetric, toColour);
    for (const int intent : {perceptual, saturation})
        writer.setDeviceToColour(intent, asPictures(toColour, pictures));
    if (params.profileVersion == 2)
        writer.setBlackPoint(labToXyz({separator.black()[0], 0, 0}, model.paper));
    if (params.tableSizeBToA == noTables)
        return writer;

    const int points = gridPointsToDevice(params.tableSizeBToA), bits = params.tableBits;
    const Rows rows(progress, 0.4, 0.9, (1 + 3 * InkGrid::passes) * std::pow(points, 2));
    const double stiffness =
        InkGrid::stiffnessOf(params.smoothness) * std::pow(points / 25.0, 2); // alike for all sizes
    writer.setGamut(gamutTable(separator, points, bits, rows));
    // Black has the second points. The first are for the few colours that are darker still.
    const double belowBlack = separator.black()[0] - (100 - separator.black()[0]) / (points - 2);
    const auto exact = [&](const Triple& lab) { return separator.aimAt(separator.towardsBlack(lab)); };
    writer.setColourToDevice(colorimetric,
                             tableToDevice(separator, exact, {points, bits, belowBlack}, stiffness, rows));

    // In pictures a smooth course counts for more than the last bit of a colour.
    constexpr double stifferInPictures = 2.5;
    const auto forPictures = [&](const ColourMapping& mapping) {
        return tableToDevice(separator, mapping, {points, bits, pictures.blackOfPictures},
                             stifferInPictures * stiffness, rows);
    };
    writer.setColourToDevice(perceptual, forPictures(std::cref(pictures)));
    writer.setColourToDevice(saturation, forPictures(std::bind_front(&PictureMapping::vivid, &pictures)));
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
