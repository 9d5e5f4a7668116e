// Makes the profiles that the application expects beside it: make_profiles <folder>

#include "OffsetPress.h"
#include "core/Guard.h"
#include "params/PrinterParams.h"
#include "printer/PrinterProfile.h"

#include <algorithm>
#include <cstdio>
#include <string>

namespace {

// The same files from every build.
constexpr YKProfileCreationTime creationTime{2024, 1, 1, 0, 0, 0};
constexpr const char* copyright = "Free to use, copy and change";

// Everything but the path goes into the writer before it is saved. The writer stays usable, so a
// caller may finish it again under another description.
void finish(ProfileWriter& writer, const std::string& path, const char* description) {
    writer.setDescription(description);
    writer.setCopyright(copyright);
    writer.setCreationTime(creationTime);
    writer.save(path);
}

// Every colour leads to itself, both ways.
void saveIdentity(const std::string& path, const char* description, int space, int gridPoints) {
    // Input and output space are the same, so the colour that belongs to a node is also its entry.
    // Interpolation between such nodes gives the input back, which is why even 2 grid points are
    // enough.
    ProfileTable table(space, space, gridPoints);
    for (std::size_t node = 0; node < table.size(); ++node) {
        Triple colour;
        table.colourAt(node, colour.data());
        std::ranges::copy(colour, table[node].begin());
    }
    ProfileWriter writer(ProfileClass::ColorSpace, space, space, 2);
    writer.setWhitePoint(whiteD50);
    writer.setDeviceToColour(0, table);
    // An identity is its own inverse, so one table serves both directions.
    writer.setColourToDevice(0, table);
    finish(writer, path, description);
}

void saveSrgbDisplay(const std::string& path, const char* description, bool linearVideoTable) {
    ProfileWriter writer(ProfileClass::Display, YK_RGB, YK_XYZ, 4);
    const Matrix3 toD50 = adaptation(whiteD65, whiteD50);
    writer.setWhitePoint(whiteD50);
    writer.setAdaptation(toD50);
    // The right-hand matrix acts first: linear RGB becomes XYZ under D65, and that is then adapted
    // to D50, the white point set above.
    writer.setPrimaries(toD50 * srgbToXyz);
    writer.setToneCurves({ToneCurve::srgb(), ToneCurve::srgb(), ToneCurve::srgb()});
    if (linearVideoTable) {
        constexpr int steps = 256;
        std::vector<std::uint16_t> ramps;
        // Three ramps of 256 entries follow each other, one for each channel. Multiplying by 257
        // stretches 8 bits to 16 exactly: 0 stays 0, 128 becomes 32896 and 255 becomes 65535.
        for (int i = 0; i < 3 * steps; ++i)
            ramps.push_back(std::uint16_t(i % steps * 257));
        writer.setVideoTable(ramps);
    }
    finish(writer, path, description);
}

void savePress(const std::string& folder) {
    PrinterParams params;
    params.profileVersion = 2;
    params.inkLimit = InkLimit{YK_CMYK, 300};
    // With a null control no stop can be asked for, so this progress does not break off the build.
    Progress unwatched(nullptr);
    ProfileWriter writer = printerProfile(ForwardModel(YK_CMYK, offsetChart()), params, unwatched);
    // The profile is computed once and saved twice; the second call replaces the description
    // before it writes.
    finish(writer, folder + "/CMYK-Profile.icc", "Coated Offset");
    finish(writer, folder + "/cmykPreview.icc", "Coated Offset Preview");
}

// Inks as the application proposes them.
void saveInkSets(const std::string& folder) {
    const std::vector<std::string> names{"Orange", "Green", "Red", "Blue"};
    // Five colours are common to all sets; after them comes one for each name, in the order of the
    // names. A new ink needs its entry at the same place in both lists.
    const std::vector<Triple> colours{
        {95, 0, 0},          {60, -57, -36},        {53, 72, -52},          {94, 4, 79},
        {5, 0, 1},           {68.02, 43.06, 68.15}, {87.82, -81.04, 71.47}, {54.28, 78.98, 64.91},
        {29.57, 67.02, -128}};
    std::string description = "CMYK + ";
    for (std::size_t count = 1; count <= names.size(); ++count) {
        // The text grows from round to round: "CMYK + Orange", then "CMYK + Orange, Green".
        description += (count > 1 ? ", " : "") + names[count - 1];
        // A set of two extra inks takes the first 7 colours and the first 2 names, so each set
        // contains the one before it.
        ProfileWriter writer =
            plainInkProfile(std::span(colours).first(5 + count), {names.begin(), names.begin() + count});
        finish(writer, folder + "/CMYK_" + std::to_string(count) + "-Profile.icc", description.c_str());
    }
}

void makeAll(const std::string& folder) {
    saveIdentity(folder + "/Lab-Profile.icm", "Lab", YK_LAB, 4);
    saveIdentity(folder + "/labpreview.icc", "Lab Preview", YK_LAB, 17);
    saveIdentity(folder + "/XYZ-Profile.icc", "XYZ", YK_XYZ, 2);
    saveSrgbDisplay(folder + "/sRGB-Profile.icc", "sRGB", false);
    saveSrgbDisplay(folder + "/Corvane_LinearProfile.icc", "Linear Display", true);
    savePress(folder);
    saveInkSets(folder);
}

} // namespace

// Exit code 2 means wrong arguments, 1 a failed status and 0 success. A StatusError skips the
// remaining profiles, and those already written are left in the folder.
int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fprintf(stderr, "Usage: make_profiles <folder>\n");
        return 2;
    }
    try {
        makeAll(arguments[1]);
    } catch (const StatusError& error) {
        std::fprintf(stderr, "make_profiles: status %d\n", error.code);
        return 1;
    }
    return 0;
}
