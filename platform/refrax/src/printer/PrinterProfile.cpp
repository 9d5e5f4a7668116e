/*
 * Assembles the colour tables of a printer's ICC profile from a model of its inks, first from inks
 * to Lab, then from Lab back to inks. One Separator serves all ways back, and its black also sets
 * the PictureMapping that perceptual and saturation tables go through. The colorimetric tables
 * bypass that mapping. A handful of solid colours can stand in for a measured chart: they become a
 * model and take the same path.
 */
#include "printer/PrinterProfile.h"

#include "core/Guard.h"
#include "printer/Inks.h"
#include "printer/PrinterTables.h"
#include "printer/Rendering.h"

#include <cmath>

namespace {

// Rendering intents as ICC numbers them, so the values are fixed.
constexpr int perceptual = 0, colorimetric = 1, saturation = 2;
// Has to be caught before gridPointsToDevice, which would clamp 5 to 4 and build the largest
// tables, of 45 points.
constexpr int noTables = 5;

// The way back from a print to the picture that it shows.
ProfileTable asPictures(ProfileTable toColour, const PictureMapping& pictures) {
    // Works on its own copy, as the colorimetric intent keeps the table unchanged. The input
    // curves stay valid, since only the Lab values in the nodes move.
    for (std::size_t node = 0; node < toColour.size(); ++node) {
        const std::span<float> lab = toColour[node];
        std::ranges::copy(pictures.pictureOf({lab[0], lab[1], lab[2]}), lab.begin());
    }
    return toColour;
}

} // namespace

void nameInks(ProfileWriter& writer, const ForwardModel& model, std::span<const std::string> extraNames,
              ProfileWriter::InkSide side) {
    if (model.channels <= processInks)
        return;
    std::vector<std::string> names{"Cyan", "Magenta", "Yellow", "Black"};
    // Numbers count the process inks too: six channels with one extra name give that name and then
    // "Ink 6". Names beyond the channels are ignored.
    for (std::size_t extra = 0; int(names.size()) < model.channels; ++extra)
        names.push_back(extra < extraNames.size() ? extraNames[extra] : "Ink " + std::to_string(names.size() + 1));
    std::vector<Triple> colours;
    for (int ink = 0; ink < model.channels; ++ink) {
        InkAmounts solid{};
        solid[ink] = 1;
        colours.push_back(model.print(solid).lab);
    }
    writer.setInks(names, colours, side);
}

ProfileWriter printerProfile(const ForwardModel& model, const PrinterParams& params, Progress& progress) {
    ProfileWriter writer(ProfileClass::Printer, model.deviceSpace, YK_LAB, params.profileVersion);
    writer.setWhitePoint(model.paper);
    nameInks(writer, model, params.extraInkNames, ProfileWriter::InkSide::Device);

    const int pointsToColour = gridPointsToColour(params.tableSizeAToB, model.channels);
    // A row runs along the last ink, so the others make the number of rows: four inks at 13 points
    // have 13³ = 2197.
    const Rows rowsToColour(progress, 0.3, 0.4, std::pow(pointsToColour, model.channels - 1));
    const ProfileTable toColour = tableToColour(model, pointsToColour, params.tableBits, rowsToColour);
    const Separator separator(model, params);
    const PictureMapping pictures(separator, params);
    writer.setDeviceToColour(colorimetric, toColour);
    const ProfileTable toPictures = asPictures(toColour, pictures);
    // Both share one table, because pictureOf only moves black and its tint and does not take back
    // the stronger chroma of vivid.
    for (const int intent : {perceptual, saturation})
        writer.setDeviceToColour(intent, toPictures);
    if (params.profileVersion == 2)
        writer.setBlackPoint(labToXyz({separator.black()[0], 0, 0}, model.paper));
    if (params.tableSizeBToA == noTables)
        return writer;

    const int points = gridPointsToDevice(params.tableSizeBToA), bits = params.tableBits;
    // The gamut table goes through its points² rows once, each of the three ink tables
    // InkGrid::passes times. Another table needs a larger factor here, or progress runs past its
    // share.
    const Rows rows(progress, 0.4, 0.9, (1 + 3 * InkGrid::passes) * std::pow(points, 2));
    const double stiffness = InkGrid::stiffnessOf(params.smoothness);
    writer.setGamut(gamutTable(separator, points, bits, rows));
    writer.setColourToDevice(colorimetric, exactTable(separator, points, bits, stiffness, rows));

    // In pictures a smooth course counts for more than the last bit of a colour.
    constexpr double stifferInPictures = 2.5;
    // The mappings refer to pictures instead of copying it, so they must not outlive this call.
    // The grid starts at the black of pictures, below which toned would clamp anyway.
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
    constexpr std::size_t fewest = 1 + processInks + 1;
    constexpr int smallTables = 1;
    // Six colours select YK_5COLOR and nine YK_8COLOR. This has to come before the subtraction
    // below, which would wrap around for fewer than six.
    require(colours.size() >= fewest && colours.size() < fewest + std::size(spaces));
    PrinterParams params;
    params.colorSpace = spaces[colours.size() - fewest];
    params.extraInkNames = std::move(extraInkNames);
    params.tableSizeBToA = smallTables;
    Progress unwatched(nullptr);
    return printerProfile(ForwardModel(params.colorSpace, colours.front(), colours.subspan(1)), params, unwatched);
}
