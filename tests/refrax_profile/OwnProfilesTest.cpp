/*
 * Checks the profile files that belong to the application: their soundness, class and colour
 * space, and the colours they lead to. Almost all colour checks go through one helper, which opens
 * two of the files by name, links them with the absolute colorimetric intent and converts a single
 * colour. Chaining such calls gives round trips through a printer profile. The last test builds
 * the files again and compares them byte for byte with the ones in place.
 */
#include "Fixtures.h"
#include "IccCheck.h"

namespace {

struct OwnProfile {
    const char* name;
    cmsProfileClassSignature profileClass;
    int space;
};

// The expected class and space of each file. The first test checks the files against this table,
// and the last one uses its names to compare a new build, so a new profile needs an entry here to
// be covered by both.
constexpr OwnProfile ownProfiles[] = {
    {"Lab-Profile.icm", cmsSigColorSpaceClass, YK_LAB},        {"XYZ-Profile.icc", cmsSigColorSpaceClass, YK_XYZ},
    {"sRGB-Profile.icc", cmsSigDisplayClass, YK_RGB},          {"CMYK-Profile.icc", cmsSigOutputClass, YK_CMYK},
    {"CMYK_1-Profile.icc", cmsSigOutputClass, YK_5COLOR},      {"CMYK_2-Profile.icc", cmsSigOutputClass, YK_6COLOR},
    {"CMYK_3-Profile.icc", cmsSigOutputClass, YK_7COLOR},      {"CMYK_4-Profile.icc", cmsSigOutputClass, YK_8COLOR},
    {"labpreview.icc", cmsSigColorSpaceClass, YK_LAB},         {"cmykPreview.icc", cmsSigOutputClass, YK_CMYK},
    {"Corvane_LinearProfile.icc", cmsSigDisplayClass, YK_RGB},
};

std::string pathOf(const std::string& name) {
    return OWN_PROFILES "/" + name;
}

std::vector<double> whiteOf(int space) {
    switch (space) {
    case YK_LAB:
        return {100, 0, 0};
    case YK_XYZ:
        return {whiteD50.begin(), whiteD50.end()};
    case YK_RGB:
        return {255, 255, 255};
    default:
        // The other spaces hold inks, where white is bare paper: zeros in all channels.
        return std::vector<double>(fixedCoordinateCount(space));
    }
}

// From one of the profiles to another, absolute colorimetric as the application does it.
std::vector<double> through(const std::string& from, const std::string& to, const std::vector<double>& input) {
    const _YKTransform transform(std::array{_YKProfile::open(pathOf(from)), _YKProfile::open(pathOf(to))}, 3);
    // Sized by the transform, since the number of channels depends on the target profile.
    std::vector<double> output(transform.outputs);
    transform.apply(input.data(), output.data());
    return output;
}

} // namespace

TEST(OwnProfiles, AreSoundAndLeadToTheScreen) {
    for (const auto& [name, profileClass, space] : ownProfiles) {
        SCOPED_TRACE(name);
        EXPECT_THAT(IccCheck::faults(readFile(pathOf(name))), testing::IsEmpty());
        const auto profile = _YKProfile::open(pathOf(name));
        EXPECT_EQ(profile->deviceClass(), profileClass);
        EXPECT_EQ(profile->colorSpace(), space);
        EXPECT_FALSE(profile->description().empty());
        // Not 255, because the absolute intent keeps the tint of the paper: the white of the CMYK
        // profile, for example, is L* 95 with a b* of -6.
        for (const double channel : through(name, "sRGB-Profile.icc", whiteOf(space)))
            EXPECT_GT(channel, 235);
    }
}

TEST(OwnProfiles, KeepColoursInTheIdentities) {
    for (const char* name : {"Lab-Profile.icm", "labpreview.icc"})
        for (const std::vector<double>& lab :
             {std::vector<double>{100, 0, 0}, {53.2, 80.1, 67.2}, {0, 0, 0}, {20, -12.5, -99}}) {
            expectNear(through(name, "Lab-Profile.icm", lab), lab, 0.01);
            const Triple xyz = labToXyz({lab[0], lab[1], lab[2]});
            expectNear(through(name, "XYZ-Profile.icc", lab), {std::max(xyz[0], 0.0), xyz[1], xyz[2]}, 1e-4);
        }
    expectNear(through("XYZ-Profile.icc", "Lab-Profile.icm", {0.9642, 1, 0.8249}), {100, 0, 0}, 0.01);
}

// Lab of the primaries of sRGB, known from everywhere.
TEST(OwnProfiles, ShowSrgbAsItIs) {
    // Both files have to give the same device values, whatever their names suggest: L* 53.585
    // leads to 128 in the second one as well, as the tone curve of sRGB demands.
    for (const char* name : {"sRGB-Profile.icc", "Corvane_LinearProfile.icc"}) {
        expectNear(through("Lab-Profile.icm", name, {54.29, 80.81, 69.89}), {255, 0, 0}, 0.5);
        // No tolerance here: white has to come out as exactly 255 in all channels.
        expectNear(through("Lab-Profile.icm", name, {100, 0, 0}), {255, 255, 255}, 0);
        expectNear(through("Lab-Profile.icm", name, {53.585, 0, 0}), {128, 128, 128}, 0.1);
    }
}

TEST(OwnProfiles, PrintBelievableColours) {
    // Ink amounts on the left, their Lab on the right: bare paper first, then cyan, magenta,
    // yellow and black, each printed alone at 100.
    const std::pair<std::vector<double>, std::vector<double>> solids[] = {{{0, 0, 0, 0}, {95, 1.5, -6}},
                                                                          {{100, 0, 0, 0}, {56.12, -34.9, -52.52}},
                                                                          {{0, 100, 0, 0}, {48.06, 75.29, -5.18}},
                                                                          {{0, 0, 100, 0}, {88.94, -4.04, 92.37}},
                                                                          {{0, 0, 0, 100}, {16, 0.07, -0.33}}};
    for (const auto& [inks, lab] : solids)
        expectNear(through("CMYK-Profile.icc", "Lab-Profile.icm", inks), lab, 0.1);

    // Separated and printed again, colours that inks can make come back, and paper takes no ink.
    EXPECT_EQ(through("Lab-Profile.icm", "CMYK-Profile.icc", {95, 1.5, -6}), std::vector<double>(4));
    for (const std::vector<double>& lab :
         {std::vector<double>{70, 0, 0}, {40, 0, 0}, {25, 0, 0}, {60, 30, 20}, {50, -30, 10}, {45, 5, -30}}) {
        // The inner call separates the Lab colour into inks and the outer one prints them. The
        // errors of both directions add up, hence the wider tolerance of 2.5.
        const std::vector<double> printed =
            through("CMYK-Profile.icc", "Lab-Profile.icm", through("Lab-Profile.icm", "CMYK-Profile.icc", lab));
        expectNear(printed, lab, 2.5);
    }

    // The orange of the five-colour profile is the ink that the application proposes.
    expectNear(through("CMYK_1-Profile.icc", "Lab-Profile.icm", {0, 0, 0, 0, 100}), {68.02, 43.06, 68.15}, 0.5);
}

TEST(OwnProfiles, AreTheSameFromEveryBuild) {
    const TemporaryFolder folder;
    // Has to succeed before anything is compared, as the tool puts the new files into the folder.
    // Quotes keep paths with spaces in one piece.
    ASSERT_EQ(std::system(("'" MAKE_PROFILES "' '" + folder / "" + "'").c_str()), 0);
    // Equal bytes mean that nothing in a profile may depend on the moment or place of the build,
    // such as a creation time taken from the clock.
    for (const OwnProfile& profile : ownProfiles)
        EXPECT_EQ(readFile(folder / profile.name), readFile(pathOf(profile.name))) << profile.name;
}
