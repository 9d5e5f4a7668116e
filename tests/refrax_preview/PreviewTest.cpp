/*
 * Runs pictures through the print preview and judges the outcome as screen colours or as ink
 * amounts. transformFor builds a transform from the picture's own profile and the preview
 * profiles, applied runs it with a set of control values, and preview wraps both for a list of RGB
 * colours and returns one pixel for each. The tests compare such pixels in Lab, or add up inks,
 * while they change one control at a time.
 */
#include "Pictures.h"
#include "preview/Image.h"

#include <numeric>

namespace {

// Two overloads let one deleter serve both kinds of handle.
struct Release {
    void operator()(_YKRefraxImage* image) const { YKRefraxImageClear(image); }
    void operator()(_YKPrintPreviewTransform* transform) const { YKPrintPreviewTransformRelease(transform); }
};
using Image = std::unique_ptr<_YKRefraxImage, Release>;
using Transform = std::unique_ptr<_YKPrintPreviewTransform, Release>;

// Defaults are the starting point the tests compare with. It stays an aggregate so that a test can
// name just the control it changes; designated initialisers must follow the order of the fields.
struct Settings {
    double inkLimit = 300, saturation = 50, contrast = 50, neutralizeGray = 0;
    int curve = 3; // Medium
};

enum Look { Printed, Inks };

// Inks needs the press profile as well and leads to four samples per pixel, Printed leads to three
// for the screen.
Transform transformFor(const Image& image, Look look, RFStatus expected = YK_OK) {
    const auto lab = text(OWN_PROFILES "labpreview.icc"), press = text(OWN_PROFILES "cmykPreview.icc");
    RFStatus status = -1;
    Transform transform(
        look == Inks
            ? YKGetPrintPreviewTransformPerceptualCMYKWithRefraxImage(lab.get(), press.get(), image.get(), &status)
            : YKGetPrintPreviewTransformPerceptualLabWithRefraxImage(lab.get(), image.get(), &status));
    EXPECT_EQ(status, expected);
    EXPECT_EQ(bool(transform), expected == YK_OK);
    return transform;
}

Image applied(const Transform& transform, const Image& image, const Settings& settings) {
    const double *K = nullptr, *L = nullptr;
    int count = 0;
    // Fetches the black curve for the chosen preset; its points and their count go on to the apply
    // call together with the preset number.
    YKBlackGenerationGetPresetBlackCurve(10, 100, settings.curve, &K, &L, &count);
    // Set up like the input, but the apply call gives it the layout of the transform: an RGB
    // picture comes back with four samples for Inks. Samples per pixel must therefore be read
    // after the call.
    Image output(YKRefraxImageCreateAndSetup(YKRefraxImageGetWidth(image.get()), YKRefraxImageGetHeight(image.get()),
                                             YKRefraxImageGetSamplesPerPixel(image.get()),
                                             YKRefraxImageGetColorSpace(image.get()), 0));
    RFStatus status = -1;
    YKApplyPrintPreviewWithRefraxImage(transform.get(), image.get(), output.get(), 0, settings.curve, 4,
                                       settings.inkLimit, settings.saturation, settings.contrast,
                                       settings.neutralizeGray, 50, count, K, L, &status);
    EXPECT_EQ(status, YK_OK);
    return output;
}

std::string srgb() {
    return displayProfile(4, ToneCurve::srgb());
}

// One pixel of each colour, as its preview shows it.
using Pixels = std::vector<std::vector<double>>;

Pixels preview(Look look, const std::vector<Triple>& colours, const Settings& settings = {}) {
    std::vector<Stripe> stripes;
    // Stripes are one pixel wide, so column i holds colour i. The rows are alike, and any of the
    // 40 would do below.
    for (const Triple& rgb : colours)
        stripes.push_back({1, {std::uint8_t(rgb[0]), std::uint8_t(rgb[1]), std::uint8_t(rgb[2])}});
    const Image image(new _YKRefraxImage(striped(YK_RGB, stripes, srgb())));
    const Image output = applied(transformFor(image, look), image, settings);
    const int samples = YKRefraxImageGetSamplesPerPixel(output.get());
    EXPECT_EQ(samples, look == Inks ? 4 : 3);
    Pixels pixels;
    for (std::size_t i = 0; i < colours.size(); ++i) {
        const unsigned char* pixel = YKRefraxImageGetRowPointer(output.get(), 7) + i * samples;
        pixels.emplace_back(pixel, pixel + samples);
    }
    return pixels;
}

// Takes sRGB values from 0 to 255 to Lab under D50: decoded to linear light, adapted from D65, so
// that screen white becomes (100, 0, 0).
Triple labOfScreen(const std::vector<double>& rgb) {
    const Matrix3 toXyz = adaptation(whiteD65, whiteD50) * srgbToXyz;
    return xyzToLab(toXyz * Triple{srgbDecoded(rgb[0] / 255), srgbDecoded(rgb[1] / 255), srgbDecoded(rgb[2] / 255)});
}

constexpr Triple white{255, 255, 255}, grey{110, 110, 110}, darkGrey{50, 50, 50}, black{0, 0, 0}, skin{225, 170, 140},
    leaf{90, 130, 50}, sky{110, 150, 210};

} // namespace

TEST(PrintPreview, LooksLikeThePicture) {
    const std::vector<Triple> colours{grey, skin, leaf, sky};
    const Pixels printed = preview(Printed, colours);
    for (std::size_t i = 0; i < colours.size(); ++i)
        EXPECT_LT(deltaE2000(labOfScreen({colours[i].begin(), colours[i].end()}), labOfScreen(printed[i])), 6) << i;
    EXPECT_EQ(preview(Printed, {white})[0], (std::vector<double>{255, 255, 255}));
    // White stays free of ink, and the preview shows the bare paper as full screen white.
    EXPECT_EQ(preview(Inks, {white})[0], (std::vector<double>{0, 0, 0, 0}));
    const double blackest = labOfScreen(preview(Printed, {black})[0])[0]; // ink isn't as black as night
    EXPECT_GT(blackest, 5);
    EXPECT_LT(blackest, 20);
}

TEST(PrintPreview, FollowsTheControls) {
    const auto chroma = [](const Settings& settings) {
        const Triple lab = labOfScreen(preview(Printed, {skin}, settings)[0]);
        return std::hypot(lab[1], lab[2]);
    };
    EXPECT_GT(chroma({.saturation = 80}), chroma({}) + 2);
    EXPECT_LT(chroma({.saturation = 20}), chroma({}) - 2);

    // The distance in red between a light and a dark grey; more contrast must widen it by over 5
    // steps.
    const auto range = [](const Settings& settings) {
        const Pixels greys = preview(Printed, {{190, 190, 190}, {70, 70, 70}}, settings);
        return greys[0][0] - greys[1][0];
    };
    EXPECT_GT(range({.contrast = 90}), range({}) + 5);

    // The paper is bluish: a grey that is neutral by itself looks yellow beside it.
    const auto yellowness = [](const Settings& settings) {
        return labOfScreen(preview(Printed, {grey}, settings)[0])[2];
    };
    EXPECT_GT(yellowness({.neutralizeGray = 100}), yellowness({}) + 1);
}

TEST(PrintPreview, ShowsHowInksShareTheWork) {
    const Settings light{.curve = 0}, heavy{.curve = 6};
    const auto mediumInks = preview(Inks, {darkGrey})[0], strongInks = preview(Inks, {darkGrey}, heavy)[0];
    const auto weakInks = preview(Inks, {darkGrey}, light)[0];
    EXPECT_LT(weakInks[3], mediumInks[3]);
    EXPECT_LT(mediumInks[3], strongInks[3]);
    // More black replaces the coloured inks, so each of the three falls as black rises.
    for (int ink = 0; ink < 3; ++ink)
        EXPECT_GT(weakInks[ink], strongInks[ink]);
    // The split between inks changes, the printed colour hardly may.
    EXPECT_LT(deltaE76(labOfScreen(preview(Printed, {darkGrey}, light)[0]),
                       labOfScreen(preview(Printed, {darkGrey}, heavy)[0])),
              2);

    std::vector<Triple> colours;
    // A 5 × 5 × 5 grid in steps of 60 from 0 to 240. The integer divisions come before the
    // product: i = 37 gives 1, 2, 2 and so (60, 120, 120).
    for (int i = 0; i < 125; ++i)
        colours.push_back({i / 25 * 60.0, i / 5 % 5 * 60.0, i % 5 * 60.0});
    const auto mostInk = [&](double inkLimit) {
        double most = 0;
        // Samples add up to 4 × 255 = 1020 at most, and dividing by 2.55 turns that into 400
        // percent.
        for (const auto& inks : preview(Inks, colours, {.inkLimit = inkLimit}))
            most = std::max(most, std::accumulate(inks.begin(), inks.end(), 0.0) / 2.55);
        return most;
    };
    const double most = mostInk(220);
    EXPECT_LT(most, 221.5); // four roundings to 8 bits
    // Shows that the limit of 220 really cuts something off: with 300 the same colours take more
    // ink.
    EXPECT_GT(mostInk(300), most + 10);
}

// Inks become a file for those who know no inks, and that looks like the preview in screen colours.
TEST(PrintPreview, OfInksCanBeSavedForTheScreen) {
    const TemporaryFolder folder;
    const auto path = text((folder / "inks.tif").c_str());
    const Image image(new _YKRefraxImage(striped(YK_CMYK, {{10, {}}, {10, {0, 100, 120, 0}}, {10, {100, 90, 90, 200}}},
                                                 readFile(OWN_PROFILES "CMYK-Profile.icc"))));
    const Image inks = applied(transformFor(image, Inks), image, {}),
                printed = applied(transformFor(image, Printed), image, {});
    RFStatus status = -1;
    YKRefraxImageSaveAsTiff(inks.get(), path.get(), &status);
    ASSERT_EQ(status, YK_OK);
    const Picture saved = Picture::readTiff(path->utf8);
    ASSERT_EQ(saved.space, YK_RGB);
    // The first stripe carries no ink and must come out as white.
    EXPECT_EQ(saved.pixels[0], 255);
    // One row is enough, as the stripes are the same in all rows.
    for (std::size_t i = 0; i < saved.rowSize(); ++i)
        EXPECT_NEAR(saved.pixels[i], printed->picture.pixels[i], 6);

    YKRefraxImageSaveAsTiff(printed.get(), path.get(), &status);
    // A preview already in screen colours has to be saved without any change to its samples.
    EXPECT_EQ(Picture::readTiff(path->utf8).pixels, printed->picture.pixels);
}

TEST(PrintPreview, NeedsToKnowThePicturesColours) {
    const Image without(new _YKRefraxImage(striped(YK_RGB, {{5, {}}})));
    transformFor(without, Printed, YK_IMAGE_WITHOUT_PROFILE);
    // Four ink samples with an RGB profile: the profile is there but doesn't fit the pixels.
    const Image wrong(new _YKRefraxImage(striped(YK_CMYK, {{5, {}}}, srgb())));
    transformFor(wrong, Inks, spaceMismatch);

    const Image image(new _YKRefraxImage(striped(YK_RGB, {{5, {}}}, srgb())));
    const Transform transform = transformFor(image, Inks);
    // The transform was made for an RGB picture, so applying it to a CMYK one must be refused,
    // even though the transform itself is valid.
    EXPECT_EQ(statusOf([&](RFStatus* s) {
                  YKApplyPrintPreviewWithRefraxImage(transform.get(), wrong.get(), image.get(), 0, 3, 4, 300, 50, 50, 0,
                                                     50, 0, nullptr, nullptr, s);
              }),
              spaceMismatch);
}
