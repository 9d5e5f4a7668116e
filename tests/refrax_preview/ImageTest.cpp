/*
 * Loads pictures from files and checks size, colour space and samples through the image API, then
 * truncates files and resizes images in memory. The tests write their input with the helpers for
 * striped pictures, so the right sample at a position follows from the stripe it falls in. load
 * checks that status and image agree, and pixelAt reads one pixel back for comparison.
 */
#include "preview/Image.h"
#include "Pictures.h"
#include "preview/PictureFile.h"

namespace {

struct Clear {
    void operator()(_YKRefraxImage* image) const { YKRefraxImageClear(image); }
};
using Image = std::unique_ptr<_YKRefraxImage, Clear>;

Image load(const std::string& path, RFStatus expected = YK_OK) {
    RFStatus status = -1;
    Image image(YKRefraxImageCreateFromFile(text(path.c_str()).get(), 0, &status));
    EXPECT_EQ(status, expected) << path;
    EXPECT_EQ(bool(image), expected == YK_OK) << path;
    return image;
}

// x counts pixels, so it is scaled by the samples per pixel. Both coordinates must lie inside the
// image: a row past the end has a null pointer, which isn't checked here.
std::vector<int> pixelAt(const Image& image, int x, int y) {
    const int samples = YKRefraxImageGetSamplesPerPixel(image.get());
    const unsigned char* pixel = YKRefraxImageGetRowPointer(image.get(), y) + x * samples;
    return {pixel, pixel + samples};
}

const std::vector<Stripe> twoColours{{30, {200, 100, 50, 10}}, {20, {0, 60, 250, 90}}};

} // namespace

TEST(Images, AreReadFromWhatUsersHave) {
    const TemporaryFolder folder;
    // The name has no extension and is reused for TIFF, PNG and JPEG, so the format has to be
    // found from the content.
    const std::string file = folder / "picture";
    for (const int space : {YK_GRAY, YK_RGB, YK_CMYK}) {
        SCOPED_TRACE(space);
        const Picture picture = striped(space, twoColours);
        // ASSERT leaves just this lambda, so a failure in one format doesn't keep the others from
        // being tried.
        const auto expectPicture = [&](int tolerance) {
            const Image image = load(file);
            ASSERT_EQ(YKRefraxImageGetColorSpace(image.get()), space);
            ASSERT_EQ(YKRefraxImageGetWidth(image.get()), picture.width);
            ASSERT_EQ(YKRefraxImageGetHeight(image.get()), picture.height);
            // The picture is 30 + 20 = 50 wide. Column 5 lies in stripe 5 / 30 = 0, column 45 in
            // stripe 45 / 30 = 1, both far from the edge where JPEG would blur.
            for (const int x : {5, 45})
                for (int i = 0; i < picture.samples; ++i)
                    EXPECT_NEAR(pixelAt(image, x, 20)[i], twoColours[x / 30].pixel[i], tolerance);
        };
        picture.saveTiff(file);
        expectPicture(0);
        if (space != YK_CMYK) {
            savePng(picture, space == YK_RGB ? PNG_FORMAT_RGB : PNG_FORMAT_GRAY, file);
            expectPicture(0);
        }
        Picture stored = picture;
        if (space == YK_CMYK) // JPEG files keep what the inks leave of the light
            for (std::uint8_t& sample : stored.pixels)
                sample = std::uint8_t(255 - sample);
        saveJpeg(stored, file);
        expectPicture(2);
    }
}

TEST(Images, LoseWhatIsNoColour) {
    const TemporaryFolder folder;
    const std::string file = folder / "picture";
    Picture picture = striped(YK_CMYK, {{30, {200, 0, 0, 51}}, {20, {9, 9, 9, 0}}}); // the fourth sample is opacity
    savePng(picture, PNG_FORMAT_RGBA, file);
    const Image image = load(file);
    // The opacity 51 / 255 is 0.2, laid over white: 0.2 × 200 + 0.8 × 255 = 244 and 0.8 × 255 =
    // 204. With opacity 0 just the white is left.
    EXPECT_EQ(pixelAt(image, 5, 5), (std::vector<int>{244, 204, 204}));
    EXPECT_EQ(pixelAt(image, 45, 5), (std::vector<int>{255, 255, 255}));

    // The space now asks for three samples while the pixels still have four. In a TIFF the extra
    // one is dropped without blending, so red stays 200.
    picture.space = YK_RGB;
    picture.saveTiff(file);
    EXPECT_EQ(pixelAt(load(file), 5, 5), (std::vector<int>{200, 0, 0}));
}

TEST(Images, ThatAreDamagedGiveAStatus) {
    const TemporaryFolder folder;
    const std::string file = folder / "picture";
    const Picture picture = striped(YK_RGB, twoColours);
    // Has to come first, while nothing has been saved under this name.
    load(file, fileOpenError);
    load(folder.save("text", "no picture at all"), unknownPictureFormat);
    for (const bool png : {true, false}) {
        png ? savePng(picture, PNG_FORMAT_RGB, file) : saveJpeg(picture, file);
        const std::string whole = readFile(file);
        for (std::size_t size = 8; size < whole.size(); size += 11) {
            RFStatus status = -1;
            const Image cut(
                YKRefraxImageCreateFromFile(text(folder.save("cut", whole.substr(0, size)).c_str()).get(), 0, &status));
            // A cut file may still load or may fail; what counts is that an image comes back
            // exactly when the status is good.
            EXPECT_EQ(bool(cut), status == YK_OK);
        }
    }
}

TEST(Images, ShrinkByTheMeanOfTheirArea) {
    // 101 columns have a mean red of 51 × 200 / 101 = 100.99 and a mean blue of (50 × 10 + 51 ×
    // 20) / 101 = 15.05, hence 101 and 15 below.
    const Image image(new _YKRefraxImage(striped(YK_RGB, {{50, {0, 100, 10, 0}}, {51, {200, 100, 20, 0}}})));
    // Height comes before width in this call.
    YKRefraxImageResize(image.get(), 0, 7, 1);
    EXPECT_EQ(YKRefraxImageGetWidth(image.get()), 1);
    EXPECT_EQ(YKRefraxImageGetHeight(image.get()), 7);
    for (int y = 0; y < 7; ++y)
        EXPECT_EQ(pixelAt(image, 0, y), (std::vector<int>{101, 100, 15}));
    YKRefraxImageResize(image.get(), 0, 0, 3); // the long thin picture of a caller that rounds down
    EXPECT_EQ(YKRefraxImageGetHeight(image.get()), 1);
    EXPECT_EQ(pixelAt(image, 2, 0), (std::vector<int>{101, 100, 15}));
    EXPECT_EQ(YKRefraxImageGetRowPointer(image.get(), 1), nullptr);
}
