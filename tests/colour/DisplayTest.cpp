/*
 * Checks the screen colours that colour values give for a numbered display. The fixture writes two
 * display profiles into a temporary folder and enters them in a global map, which the profile
 * lookup defined here reads. Transforms and drawn colours are remembered between calls, so a test
 * that changes the map then calls forgetTransforms() or ColorValue::forgetDisplays() before it
 * compares colours. The last test does without the fixture and checks how profiles are classified
 * and how a colour survives the way into inks and back.
 */
#include "ColorLog.h"

#include "colour/DensityColorValue.h"
#include "colour/DisplayPicture.h"
#include "colour/EngineHandles.h"
#include "colour/LabColorValue.h"
#include "colour/LchColorValue.h"
#include "colour/PatchVec.h"
#include "colour/PlusColorValues.h"
#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "support/DisplayProfile.h"

#include <refrax/display.h>

#include <QPixmap>
#include <QTemporaryDir>
#include <future>
#include <gtest/gtest.h>

using namespace YKCT;

namespace {

// Display number to profile path; a display without an entry has no profile. The lookup below may
// read this from several threads, so a test changes it only while none of its threads is running.
QMap<int, QString> assignedProfiles;

class DisplayColors : public testing::Test {
protected:
    DisplayColors() {
        // Display 2 is left out on purpose: FallBackToTheStandardProfile needs a display without a
        // profile.
        assignedProfiles = {{0, makeDisplayProfile(folder.filePath("narrow.icc"), narrow, 2.2)},
                            {1, makeDisplayProfile(folder.filePath("wide.icc"), wide, 2.2)}};
        // Transforms are static state and outlive a test. They are dropped after the map is
        // filled, so that the next ones are built from the new paths.
        forgetTransforms();
    }
    // The folder deletes its files after this body has run, so the paths to them go first.
    ~DisplayColors() override { assignedProfiles.clear(); }
    static void forgetTransforms() {
        for (const int display : {0, 1, 2})
            ColorValue::clearTransform(display);
        // Device colour spaces have transforms that are cleared by colour space and not by
        // display.
        ColorValue::clearTransforms({YK_RGB, YK_CMYK, YK_8COLOR});
    }

    QTemporaryDir folder;
};

} // namespace

// The displays of a test exist only here: the window system would say which profile each of them has.
_YKUniString* YKDisplayProfileGetPathWithMonitorIndex(int display, RFStatus* status) {
    // value() gives an empty text for a display that isn't in the map, which turns into YK_FAILURE
    // and a null string below.
    const QString path = assignedProfiles.value(display);
    *status = path.isEmpty() ? YK_FAILURE : YK_OK;
    // release() takes the string out of its handle, so that it outlives this function and passes
    // to the caller.
    return path.isEmpty() ? nullptr : engineText(path).release();
}

TEST_F(DisplayColors, DifferAsTheProfilesDo) {
    LabColorValue green(60, -60, 50);
    const QColor onNarrow = green.displayRGB(0), onWide = green.displayRGB(1);
    // The wide display reaches the same green with more red in it.
    EXPECT_GT(onWide.red(), onNarrow.red() + 40) << onNarrow.name().toStdString() << onWide.name().toStdString();
    // Both profiles are made with the same 2.2 and differ in narrow and wide alone, which must not
    // show in a neutral colour.
    LabColorValue grey(50, 0, 0);
    EXPECT_EQ(grey.displayRGB(0), grey.displayRGB(1));
    LabColorValue white(100, 0, 0);
    EXPECT_EQ(white.displayRGB(0), QColor(255, 255, 255));
}

TEST_F(DisplayColors, FallBackToTheStandardProfile) {
    // The twin is copied before green is drawn, so it can't carry over a colour that was already
    // worked out.
    LabColorValue green(60, -60, 50), twin(green);
    const QColor without = green.displayRGB(2);
    // Naming the standard RGB profile outright must give the colour that display 2 had without any
    // profile.
    assignedProfiles[2] = ProfilesDirectory::getInstance()->getRGBProfilePath();
    forgetTransforms();
    EXPECT_EQ(without, twin.displayRGB(2));
}

// Every thread, and every value that was drawn before.
TEST_F(DisplayColors, FollowTheProfile) {
    // Returns the distinct colours that eight threads got for the same cyan. A set of one means
    // that they agreed.
    const auto colors = [](int display) { // of all kinds of values, on many threads at once
        std::vector<std::future<QColor>> threads;
        for (int i = 0; i < 8; ++i)
            threads.push_back(std::async(std::launch::async, [=] {
                // The threads share no value or list here, just what the library keeps behind
                // them.
                CmykColorValue cyan(QVector<double>{100, 0, 0, 0});
                QList<Patch> patches;
                PatchVec(patches).addTargets({Qt::green}, DevDependentColorSpace_RGB);
                return cyan.displayRGB(display);
            }));
        QSet<QRgb> seen;
        // get() waits for its thread, so none is left running when the caller changes the map.
        for (auto& thread : threads)
            seen += thread.get().rgb();
        return seen;
    };
    RgbColorValue green(0, 255, 0);
    const QColor before = green.displayRGB(0);
    const QSet<QRgb> cyans = colors(0);
    EXPECT_EQ(cyans.size(), 1);
    assignedProfiles[0] = assignedProfiles[1];
    // green itself isn't touched, so this call is what must make it give up the colour it showed
    // before.
    ColorValue::forgetDisplays();
    EXPECT_NE(green.displayRGB(0), before);
    EXPECT_NE(colors(0), cyans);
}

TEST_F(DisplayColors, FollowTheCoordinates) {
    LabColorValue value(20, 0, 0);
    const QColor dark = value.displayRGB(0);
    // L goes from 20 to 70, then 35, 85 and 30. Neighbouring steps differ, so an equal colour
    // means that a change left the old one in place.
    const std::function<void()> changes[] = {
        [&] { value.setL(70); },
        [&] { value /= 2; },
        [&] { value += LabColorValue(50, 0, 0); },
        [&] { value.setCoordinates({30, 0, 0}); },
    };
    QColor before = dark;
    for (const auto& change : changes) {
        change();
        const QColor after = value.displayRGB(0);
        EXPECT_NE(after, before);
        before = after;
    }
    RgbColorValue rgb(10, 20, 30);
    before = rgb.displayRGB(0);
    // Assigning a QColor is one more way to change coordinates after a value has been drawn.
    rgb = QColor(Qt::white);
    EXPECT_EQ(rgb.displayRGB(0), QColor(Qt::white));
}

TEST_F(DisplayColors, OfPicturesAreThoseOfTheirColors) {
    LabColorValue green(60, -40, 30);
    RgbColorValue srgb;
    ASSERT_TRUE(green.convertToSrgb(srgb));
    QPixmap picture(2, 1);
    picture.fill(srgb);
    const QColor shown(displayPicture(picture, 1).toImage().pixel(1, 0)), expected = green.displayRGB(1);
    // A picture that came back unconverted would still have the sRGB colour and fail here.
    EXPECT_NE(shown, QColor(srgb));
    // The picture holds sRGB rounded to whole steps before it is converted, so it may be off by up
    // to 2 per channel.
    for (const auto channel : {&QColor::red, &QColor::green, &QColor::blue})
        EXPECT_NEAR((shown.*channel)(), (expected.*channel)(), 2);
}

// One colour, however it is written, looks the same.
TEST_F(DisplayColors, AreTheSameInEverySpace) {
    LabColorValue lab(50, 20, 30);
    const QColor expected = lab.displayRGB(0);
    XYZColorValue xyz;
    ASSERT_TRUE(lab.convertTo(xyz));
    // Drawn through Lab, XYZ takes the route of the value it is compared with.
    xyz.setDisplayMethod(XYZColorValue::ThroughLab);
    YxyColorValue yxy;
    ASSERT_TRUE(xyz.convertTo(yxy));
    LchColorValue lch;
    ASSERT_TRUE(lab.convertTo(lch));
    for (ColorValue* value : std::initializer_list<ColorValue*>{&xyz, &yxy, &lch}) {
        const QColor color = value->displayRGB(0);
        EXPECT_NEAR(color.red(), expected.red(), 1) << value->colorSpace();
        EXPECT_NEAR(color.green(), expected.green(), 1) << value->colorSpace();
        EXPECT_NEAR(color.blue(), expected.blue(), 1) << value->colorSpace();
    }

    // A factor of 1.0 in all 36 samples reflects the light completely, which is white.
    SpectralColorValue paper(QVector<double>(36, 1.0), CalibrationStandard_YKGA);
    EXPECT_EQ(paper.displayRGB(0), QColor(Qt::white));
}

// A display's own white is white on it, whatever it is.
TEST_F(DisplayColors, AreRelativeToTheMeasuredWhite) {
    const XYZColorValue warm(100, 100, 50);
    // The white of display 1 before it is measured; it is checked first because the next line
    // replaces it.
    EXPECT_EQ(XYZColorValue::whitePoint(1)->coordinates(), QVector<double>({95, 100, 108.9}));
    XYZColorValue::setWhitePoint(&warm, 1);
    EXPECT_EQ(XYZColorValue(warm).displayRGB(1), QColor(Qt::white));
    // The white was set for display 1 alone, so the same coordinates are still a tinted colour on
    // display 0.
    EXPECT_NE(XYZColorValue(warm).displayRGB(0), QColor(Qt::white));
}

TEST_F(DisplayColors, ShowWhatCannotBeDrawn) {
    ColorLog log;
    // This file was never written. The lookup still reports YK_OK, as the path isn't empty, so the
    // result is black and not the standard profile's colour.
    assignedProfiles[0] = folder.filePath("gone.icc");
    forgetTransforms();
    LabColorValue lab(50, 0, 0);
    EXPECT_EQ(lab.displayRGB(0), QColor(Qt::black));
    // takeLines() also empties the log, so the check below sees just what the second call writes.
    EXPECT_EQ(log.takeLines().last(), "ColorValue::displayRGB(): setDisplayRGB() failed. ColorSpace=1, Display=0");
    EXPECT_EQ(lab.displayRGB(0), QColor(Qt::black)); // remembered, and not tried again
    EXPECT_TRUE(log.lines.isEmpty());

    // Without coordinates, or with this display method, the answer is white, although display 0
    // still has the missing profile that made the Lab value black.
    SpectralColorValue empty;
    EXPECT_EQ(empty.displayRGB(0), QColor(Qt::white));
    XYZColorValue xyz(1, 1, 1);
    xyz.setDisplayMethod(2);
    EXPECT_EQ(xyz.displayRGB(0), QColor(Qt::white));
}

TEST_F(DisplayColors, OfInksAndDensities) {
    ColorLog log;
    CmykColorValue paper(QVector<double>{0, 0, 0, 0}), cyan(QVector<double>{100, 0, 0, 0});
    EXPECT_GT(paper.displayRGB(0).lightness(), 200);
    EXPECT_GT(cyan.displayRGB(0).blue(), cyan.displayRGB(0).red() + 100);
    EightColorValue green(QVector<double>{0, 0, 0, 0, 0, 100, 0, 0});
    EXPECT_GT(green.displayRGB(0).green(), green.displayRGB(0).red());
    RgbColorValue sRGB;
    ASSERT_TRUE(cyan.convertToSrgb(sRGB));
    EXPECT_GT(sRGB.B(), sRGB.R() + 100);
    // Conversions that fail leave a line in the log, so an empty one shows that the colours above
    // didn't come from a fallback.
    EXPECT_EQ(log.lines, QStringList());
}

TEST(Profiles, DeviceColorsAndBack) {
    const QString cmyk = ProfilesDirectory::getInstance()->getCMYKProfilePath();
    EXPECT_EQ(ColorValue::getProfileDeviceType(cmyk), ProfileDeviceType_PrinterCMYK);
    EXPECT_EQ(ColorValue::getProfileColorSpace(cmyk), TestChartColorSpace_CMYK);
    const QString sRGB = ProfilesDirectory::getInstance()->getRGBProfilePath();
    EXPECT_EQ(ColorValue::getProfileDeviceType(sRGB), ProfileDeviceType_Display);
    EXPECT_EQ(ColorValue::getProfileDeviceType("/nowhere.icc"), ProfileDeviceType_None);
    // A Lab profile describes no device colours, so it has no chart colour space.
    EXPECT_EQ(ColorValue::getProfileColorSpace(ProfilesDirectory::getInstance()->getLabProfilePath()),
              TestChartColorSpace_Unset);

    LabColorValue wanted(60, 10, 20), back;
    QVector<double> inks;
    ASSERT_TRUE(wanted.convertWithProfile(cmyk, inks));
    EXPECT_EQ(inks.size(), 4);
    ASSERT_TRUE(back.importWithProfile(cmyk, inks));
    // The way through four inks isn't exact, so the colour may come back with a difference below
    // 2.
    EXPECT_LT(wanted.deltaE(DeltaEType_1976, &back), 2.0);
    EXPECT_FALSE(wanted.convertWithProfile("/nowhere.icc", inks));
}
