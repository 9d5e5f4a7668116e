/*
 * Covers three sources of colour lists: the dominant colours of a picture, clusters of patches
 * around spot colours, and patches proposed to improve a profile. The patch lists pass through
 * taken, which checks the values, copies them and releases the chart; labOf then turns the copies
 * into Lab, where they can be judged by distance. Picture extraction depends on a maximum count
 * that is set by a separate call beforehand, so coloursOf does both in order.
 */
#include "Pictures.h"

#include <set>

namespace {

// The extraction call gets no buffer length, so the maximum set first and the size of the vector
// must be the same count. That count must be at least 1, because front() needs an element. The
// maximum outlives the call.
std::vector<Triple> coloursOf(const std::string& image, int count, RFStatus expected = YK_OK) {
    YKSetMaximumColorCountForImageExtraction(count);
    std::vector<Triple> lab(count);
    RFStatus status = -1;
    YKExtractColorsFromImage(text(image.c_str()).get(), lab.front().data(), &status);
    EXPECT_EQ(status, expected);
    return lab;
}

void expectColours(const std::vector<Triple>& found, const std::vector<Triple>& expected, double tolerance) {
    // ASSERT, since the loop uses the indices of one list for both. Order counts: colours are
    // compared place by place.
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i)
        EXPECT_LT(deltaE76(found[i], expected[i]), tolerance) << i;
}

// Device colours that the engine proposes, with the checks that all of them have to pass.
using Patches = std::vector<std::vector<double>>;

// Checks that values are whole and in range and that neither a place on the chart nor a colour
// occurs twice. The handles are dead after the return because the chart is released here; callers
// go on with the copied values.
Patches taken(_YKColor** colours, int count, int space) {
    Patches patches;
    std::set<std::string> places;
    for (int i = 0; i < count; ++i) {
        EXPECT_EQ(colours[i]->space, space);
        const auto values = colours[i]->coordinates();
        for (const double value : values)
            EXPECT_TRUE(value == std::round(value) && value >= 0 && value <= fullValue(space));
        patches.emplace_back(values.begin(), values.end());
        const _YKNameValueMap* place = colours[i]->userMap("Location");
        places.insert(*place->find("Page") + "/" + *place->find("Row") + "/" + *place->find("Column"));
    }
    EXPECT_EQ(places.size(), patches.size());
    EXPECT_EQ(std::set(patches.begin(), patches.end()).size(), patches.size());
    YKReleaseChart(colours, count);
    return patches;
}

Patches optimisationPatches(const std::string& profile, int count, int space) {
    RFStatus status = -1;
    _YKColor** colours = YKOptimizedTargetCreateFromProfile(text(profile.c_str()).get(), count, &status);
    EXPECT_EQ(status, YK_OK);
    return taken(colours, count, space);
}

std::vector<Triple> labOf(const std::string& profile, const Patches& patches) {
    // Absolute colorimetric keeps the colour of the paper, where a relative intent would turn it
    // into (100, 0, 0) and shift the distances to the spots.
    const auto toLab = _YKTransform::toLab(_YKProfile::open(profile), INTENT_ABSOLUTE_COLORIMETRIC);
    std::vector<Triple> lab(patches.size());
    for (std::size_t i = 0; i < patches.size(); ++i)
        toLab->apply(patches[i].data(), lab[i].data());
    return lab;
}

} // namespace

// --- Colours from a picture

TEST(ImageColours, OfFlatAreasAreThese) {
    const TemporaryFolder folder;
    const std::string file = folder / "picture";
    const std::vector<Stripe> stripes{{50, {255, 0, 0, 0}},
                                      {40, {255, 255, 255, 0}},
                                      {300, {128, 128, 128, 0}},
                                      {200, {0, 0, 0, 0}},
                                      {100, {0, 0, 255, 0}}};
    // Ordered by area, not by position in the picture: grey 300, black 200, blue 100, red 50,
    // white 40.
    const std::vector<Triple> lab{
        {53.585, 0, 0}, {0, 0, 0}, {29.57, 68.30, -112.03}, {54.29, 80.81, 69.89}, {100, 0, 0}};
    const Picture picture = striped(YK_RGB, stripes);
    savePng(picture, PNG_FORMAT_RGB, file);
    expectColours(coloursOf(file, 5), lab, 0.1);
    saveJpeg(picture, file);
    expectColours(coloursOf(file, 5), lab, 1.5);
    // Embedding an sRGB profile must not change the result, because a picture without one has just
    // been read as sRGB.
    Picture profiled = picture;
    profiled.profile = displayProfile(4, ToneCurve::srgb());
    profiled.saveTiff(file);
    expectColours(coloursOf(file, 5), lab, 0.1);

    Picture line = striped(YK_RGB, {{1000, {255, 0, 0, 0}}});
    // Lowers the height alone; the buffer keeps its 40 rows and the writer takes the first.
    line.height = 1;
    savePng(line, PNG_FORMAT_RGB, file);
    expectColours(coloursOf(file, 1), {lab[3]}, 0.1);
    // The one-row picture has overwritten the file, so the five colours are saved again.
    profiled.saveTiff(file);

    // Fewer than asked for: the most frequent ones again
    const std::vector<Triple> more = coloursOf(file, 7);
    // Places 5 and 6 of the seven start over with the two largest areas, grey and black.
    expectColours({more.begin() + 5, more.end()}, {lab[0], lab[1]}, 0.1);
}

TEST(ImageColours, SplitWhatIsFrequent) {
    Picture picture = striped(YK_GRAY, {{256, {}}});
    // The width is 256, so i % 256 is the column and each grey occurs 40 times. No grey is more
    // frequent than another, and the 20 colours have to spread over the scale.
    for (std::size_t i = 0; i < picture.pixels.size(); ++i)
        picture.pixels[i] = std::uint8_t(i % 256);
    const TemporaryFolder folder;
    savePng(picture, PNG_FORMAT_GRAY, folder / "greys.png");
    std::vector<Triple> greys = coloursOf(folder / "greys.png", 20);
    // Triples sort by their first value, lightness, so neighbours in the list are the closest
    // greys.
    std::ranges::sort(greys);
    for (std::size_t i = 1; i < greys.size(); ++i)
        EXPECT_GT(greys[i][0] - greys[i - 1][0], 1) << i;
}

TEST(ImageColours, NeedAPictureOfKnownColours) {
    const TemporaryFolder folder;
    const std::string file = folder / "inks.tif";
    striped(YK_CMYK, {{50, {9, 9, 9, 9}}}).saveTiff(file);
    coloursOf(file, 3, YK_IMAGE_WITHOUT_PROFILE);
    striped(YK_CMYK, {{50, {9, 9, 9, 9}}}, displayProfile(2, ToneCurve::srgb())).saveTiff(file);
    coloursOf(file, 3, spaceMismatch);
    striped(YK_CMYK, {{50, {255, 0, 0, 0}}}, readFile(OWN_PROFILES "CMYK-Profile.icc")).saveTiff(file);
    EXPECT_NEAR(coloursOf(file, 1)[0][2], -48, 4); // cyan, as seen on its paper
    // The limit stays at 0 after this test; coloursOf sets it anew before it extracts.
    YKSetMaximumColorCountForImageExtraction(0);
    EXPECT_EQ(statusOf([&](RFStatus* s) { YKExtractColorsFromImage(text(file.c_str()).get(), nullptr, s); }),
              YK_BAD_PARAMETER);
}

// --- Spot colours

TEST(SpotClusters, SurroundEachSpot) {
    const std::string profile = OWN_PROFILES "CMYK-Profile.icc";
    const auto profilePath = text(profile.c_str()), labPath = text(OWN_PROFILES "Lab-Profile.icm");
    const std::vector<Triple> spots{{60, 30, 20}, {45, -20, -30}, {48.06, 75.29, -5.18}, {95, 1.5, -6}};
    // colours owns the objects, while handles holds the plain pointers the call takes, so colours
    // must live as long as handles is used. Growth of the vector moves the references, not the
    // colours.
    std::vector<Ref<_YKColor>> colours;
    std::vector<_YKColor*> handles;
    for (const Triple& spot : spots)
        handles.push_back(colours.emplace_back(colour(YK_LAB, {spot.begin(), spot.end()})).get());

    const auto cluster = [&](int size, int* count, RFStatus* status) {
        return YKSpotClusterCreateSpecifiedCount(profilePath.get(), labPath.get(), handles.data(), int(handles.size()),
                                                 count, size, status);
    };
    // Four spots give 4 × 5 = 20, 4 × 17 = 68 and 4 × 25 = 100 patches.
    for (const auto& [size, perSpot] : {std::pair(1, 5), {2, 17}, {3, 25}}) {
        SCOPED_TRACE(size);
        int count = 0;
        RFStatus status = -1;
        _YKColor** patches = cluster(size, &count, &status);
        ASSERT_EQ(status, YK_OK);
        ASSERT_EQ(count, perSpot * int(spots.size()));
        const std::vector<Triple> lab = labOf(profile, taken(patches, count, YK_CMYK));
        // Patches come spot by spot, with the spot itself first. At 5 per spot, patch 7 is a
        // neighbour (7 % 5 = 2) of spot 7 / 5 = 1 and may be 25 away, while patch 5 is that spot
        // and may be off by 5.
        for (int i = 0; i < count; ++i)
            EXPECT_LT(deltaE76(lab[i], spots[i / perSpot]), i % perSpot ? 25 : 5) << i;
        // In the middle of what can be printed the neighbours lie on all sides.
        Triple mean{};
        // Takes the first spot alone; its neighbours should balance out, so that their mean falls
        // back on the middle. The last two spots lie at the edge of the gamut, where neighbours
        // can't surround them.
        for (int i = 0; i < perSpot; ++i)
            for (int axis = 0; axis < 3; ++axis)
                mean[axis] += lab[i][axis] / perSpot;
        EXPECT_LT(deltaE76(mean, lab[0]), 1.5);
    }
    // Starts at -1 to show that the call itself writes the 0. Size 0 is a valid wish for nothing,
    // size 4 is an error.
    int count = -1;
    RFStatus status = -1;
    EXPECT_EQ(cluster(0, &count, &status), nullptr);
    EXPECT_TRUE(count == 0 && status == YK_OK);
    EXPECT_EQ(cluster(4, &count, &status), nullptr);
    EXPECT_EQ(status, YK_BAD_PARAMETER);
}

// --- Patches to improve a profile with

TEST(OptimisationPatches, AreAsManyAsAskedForWhereverThereAreInks) {
    for (const auto& [name, space] : {std::pair("sRGB-Profile.icc", int(YK_RGB)),
                                      {"CMYK-Profile.icc", int(YK_CMYK)},
                                      {"CMYK_4-Profile.icc", int(YK_8COLOR)}}) {
        SCOPED_TRACE(name);
        const std::string profile = std::string(OWN_PROFILES) + name;
        for (const int count : {50, 700}) {
            const Patches patches = optimisationPatches(profile, count, space);
            // A second run must give the same patches in the same order.
            EXPECT_EQ(patches, optimisationPatches(profile, count, space));
            EXPECT_GT(labOf(profile, patches).front()[0], 94); // the paper comes first
        }
    }
}

// A profile that tells what it was made from gets patches where it has none.
TEST(OptimisationPatches, KeepAwayFromWhatWasMeasured) {
    const TemporaryFolder folder;
    std::vector<Ref<_YKColor>> measured;
    // 11 steps per ink make 11 × 11 × 11 = 1331 measured patches, none of them with black.
    for (double cyan = 0; cyan <= 100; cyan += 10)
        for (double magenta = 0; magenta <= 100; magenta += 10)
            for (double yellow = 0; yellow <= 100; yellow += 10)
                measured.push_back(colour(YK_CMYK, {cyan, magenta, yellow, 0}));
    std::vector<_YKColor*> handles;
    for (const auto& patch : measured)
        handles.push_back(patch.get());
    const YKStreamHandle stream = YKCxf3OpenStream();
    YKCxf3AddColors(stream, text("Target").get(), handles.data(), int(handles.size()), nullptr, nullptr);
    char* document = nullptr;
    int length = 0;
    ASSERT_TRUE(YKCxf3WriteStream(stream, &document, &length));

    TagFile file = TagFile::parse(readFile(OWN_PROFILES "CMYK-Profile.icc"));
    // An ICC text tag ends with a null byte, which the string built from the length doesn't bring
    // along. The document is copied here, before the stream is closed.
    file.set(signature("CxF "), newTag(signature("text")) + std::string(document, length) + '\0');
    YKCxf3CloseStream(stream);
    // Counts the patches without black among 300, the region that the measured grid covers
    // densely.
    const auto withoutBlack = [](const std::string& profile) {
        return std::ranges::count(optimisationPatches(profile, 300, YK_CMYK), 0.0,
                                  [](auto& patch) { return patch[3]; });
    };
    const auto foreign = withoutBlack(OWN_PROFILES "CMYK-Profile.icc");
    // The press is the same in both runs, so the embedded measurements alone must push more than
    // half of these patches elsewhere.
    EXPECT_LT(withoutBlack(folder.save("own.icc", file.bytes())), foreign / 2);
}
