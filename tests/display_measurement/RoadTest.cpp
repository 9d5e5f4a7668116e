/*
 * Takes whole measurements through the windows with simulated instruments and compares three
 * accounts of the display: the light it emits, what the installed profile says and what the page
 * claims. shown() gives the light and ReadProfile the profile's view; both take levels from 0 to
 * 255, so that colours can be compared one by one. Newcomer walks the whole road once for each
 * Road, while the other tests take up single questions such as room light, own patches or spot
 * colours. Options and measurements outlive a test, so some tests put back what they changed.
 */
#include "Run.h"

#include "colour/MeasuredColorValue.h"
#include "colour/RgbColorValue.h"
#include "colour/XYZColorValue.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "display/verification/DisplayQAModel.h"
#include "engine/DisplayProfileWrapper.h"
#include "foundation/FileUtility.h"
#include "patches/SpotColorPatchSet.h"
#include "records/DisplaySelector.h"

#include <refrax/colour.h>
#include <refrax/display.h>
#include <simulation/world.h>

#include <QDir>
#include <QLabel>
#include <QScopeGuard>
#include <QScrollArea>
#include <QScrollBar>
#include <QTemporaryDir>
#include <gmock/gmock.h>
#include <lcms2.h>
#include <set>

// From the start page to an installed profile, as somebody goes who has never profiled a display.

namespace {

using simulation::Triple;
using simulation::operator+;
using simulation::operator*;

// One way through the program. The button must exist on the start page that isBasic selects.
// instrument is a reference, so it has to be bound to a string that outlives the tests, not to a
// temporary.
struct Road {
    const char* name;
    bool isBasic;
    const char* workflowButton;
    const QString& instrument;
    bool aims = true; // at a luminance and a white point; projectors stay as they are

    // GoogleTest finds this by its name and signature and prints the road's name in messages
    // instead of raw bytes.
    friend void PrintTo(const Road& road, std::ostream* stream) { *stream << road.name; }
};

class Newcomer : public RunTest, public testing::WithParamInterface<Road> {
protected:
    // GetParam() is static and set before the fixture is created, so it can be read here although
    // WithParamInterface is constructed after RunTest.
    Newcomer()
        : RunTest(GetParam().isBasic) {}
};

// What the simulated monitor shows for a colour from 0 to 255, through the curves that are loaded.
Triple shown(const Triple& rgb) {
    // The levels go through the curves first and then through the monitor, as its drive also
    // decides the backlight. Fractions are cut off: 63.75 reads entry 63. Levels outside 0 to 255
    // would read beyond the table. The result is absolute, with the luminance in cd/m² at index 1.
    unsigned short table[3 * 256];
    int count = 3 * 256;
    YKGetLUTs(0, table, &count);
    Triple levels;
    for (int channel = 0; channel < 3; ++channel)
        levels[channel] = table[256 * channel + int(rgb[channel])] / 257.0;
    const simulation::World& world = simulation::world();
    const simulation::PanelDrive panel = world.monitor->drive(levels);
    return simulation::xyz(simulation::Display(world.settings.display).emission(panel.rgb, panel.backlight));
}

// white is a luminance, not a colour. Dividing the three values by the same number keeps the
// chromaticity and gives the display's white Y = 1. It must not be zero.
cmsCIEXYZ relative(const Triple& xyz, double white) {
    return {xyz[0] / white, xyz[1] / white, xyz[2] / white};
}

// What a profile says of colours on its display
class ReadProfile {
public:
    // A file that can't be opened leaves the profile and the transform null, and the object is
    // false. lab() and luminance() may be called only if it is true. The flag keeps the library
    // from replacing the transform by a simplified one, which would add an error of its own.
    explicit ReadProfile(const QString& path)
        : _profile(cmsOpenProfileFromFile(path.toLocal8Bit(), "r"))
        , _lab(cmsCreateLab4Profile(nullptr))
        , _toLab(_profile ? cmsCreateTransform(_profile, TYPE_RGB_8, _lab, TYPE_Lab_DBL, INTENT_RELATIVE_COLORIMETRIC,
                                               cmsFLAGS_NOOPTIMIZE)
                          : nullptr) {}
    ~ReadProfile() {
        if (_toLab)
            cmsDeleteTransform(_toLab);
        cmsCloseProfile(_lab);
        if (_profile)
            cmsCloseProfile(_profile);
    }
    // The object owns its handles; a copy would free them a second time.
    Q_DISABLE_COPY(ReadProfile)

    explicit operator bool() const { return _toLab; }

    // Levels are cut to 8 bits, so callers pass whole numbers if they compare with shown(). The
    // Lab values are relative to the display's white, which comes out near 100, 0, 0.
    cmsCIELab lab(const Triple& rgb) const {
        const std::uint8_t levels[] = {std::uint8_t(rgb[0]), std::uint8_t(rgb[1]), std::uint8_t(rgb[2])};
        cmsCIELab lab;
        cmsDoTransform(_toLab, levels, &lab, 1);
        return lab;
    }
    // In cd/m², from the tag. The profile must have it, as the pointer is read unchecked.
    double luminance() const { return static_cast<cmsCIEXYZ*>(cmsReadTag(_profile, cmsSigLuminanceTag))->Y; }

private:
    // The order counts: members are initialised as declared, and the transform is made from the
    // two profiles.
    const cmsHPROFILE _profile, _lab;
    const cmsHTRANSFORM _toLab;
};

} // namespace

TEST_P(Newcomer, GetsATrueProfile) {
    const Road& road = GetParam();
    chooseInstrument(road.instrument);
    goToMeasurement(road.workflowButton);
    const QString former = profile();
    start();
    ASSERT_TRUE(page()) << boxes.join('\n').toStdString();
    std::set<int> places; // of the button that leads on, which is pressed again and again
    // The condition is also the observer: at each look it notes the height of the enabled button,
    // and it ends the wait when the page has gone.
    ASSERT_TRUE(goOn([&] {
        if (page() && isButtonEnabled("nextButton"))
            places.insert(page()->findChild<QWidget*>("nextButton")->mapTo(page(), QPoint()).y());
        return !page();
    })) << instruction().toStdString();
    // A second height would mean that the button jumped between steps. An empty set fails too, as
    // the button was then never seen enabled.
    EXPECT_THAT(places, testing::SizeIs(1));
    EXPECT_EQ(profile(), former) << "nothing is installed yet";
    EXPECT_TRUE(options._profileBuilt);

    click("_nextButton");
    click("createProfileButton");
    // The path changes before the page is ready, so both are awaited.
    ASSERT_TRUE(waitFor([&] { return profile() != former && isShown("resultsButton"); }))
        << boxes.join('\n').toStdString();
    EXPECT_EQ(boxes.join('\n').toStdString(), "");

    // The display is what was asked for.
    const Triple white = shown({255, 255, 255});
    // Dividing by the sum gives x and y. The wanted pair is that of D65, for projectors too,
    // though these are not adjusted and keep 250 cd/m².
    const double sum = white[0] + white[1] + white[2];
    const double luminance = road.aims ? 120 : 250;
    EXPECT_NEAR(white[1], luminance, 0.01 * luminance);
    EXPECT_NEAR(white[0] / sum, 0.3127, 0.002);
    EXPECT_NEAR(white[1] / sum, 0.3290, 0.002);
    for (const double level : {64, 128, 192}) {
        // A curve of 2.2 between the display's real black and white. For 128 the power is about
        // 0.22, so a white of 120 and a black near 0 want some 26.3 cd/m², give or take 0.5.
        const double wanted = std::lerp(shown({0, 0, 0})[1], white[1], std::pow(level / 255, 2.2));
        EXPECT_NEAR(shown({level, level, level})[1], wanted, 0.02 * wanted) << level;
    }
    // The page says so, too.
    click("resultsButton");
    // The first word is the number: "120 cd/m²" gives 120. The tolerance of 1 leaves room for a
    // rounded label.
    EXPECT_NEAR(part<QLabel>("lblAchievedLuminance")->text().section(' ', 0, 0).toDouble(), white[1], 1);
    EXPECT_EQ(text("lblAchievedWhitexy"), "x: 0.313, y: 0.329");

    // The profile tells what the display shows.
    const ReadProfile read(profile());
    ASSERT_TRUE(bool(read));
    EXPECT_NEAR(read.luminance(), white[1], 0.01 * white[1]);
    const cmsCIEXYZ source = relative(white, white[1]);
    double largest = 0, total = 0;
    int count = 0;
    for (int color = 0; color < 125; ++color, ++count) {
        // Counts in base 5, red fastest, in steps of 63.75. Color 38 has the digits 3, 2, 1 and
        // gives 191.25, 127.5, 63.75.
        const Triple rgb{color % 5 * 255 / 4.0, color / 5 % 5 * 255 / 4.0, color / 25 * 255 / 4.0};
        // Rounded down here, so that the light and the profile are asked for the very same levels:
        // 191, 127, 63.
        const Triple levels{std::floor(rgb[0]), std::floor(rgb[1]), std::floor(rgb[2])};
        const cmsCIEXYZ seen = relative(shown(levels), white[1]);
        cmsCIEXYZ adapted;
        // The light is brought from the display's white to D50, the white of the profile's Lab
        // values. Without this, the white point itself would count as an error in every colour.
        cmsAdaptToIlluminant(&adapted, &source, cmsD50_XYZ(), &seen);
        cmsCIELab truth;
        // A null white stands for D50, which fits the adaptation before.
        cmsXYZ2Lab(nullptr, &truth, &adapted);
        const cmsCIELab told = read.lab(levels);
        const double difference = cmsCIE2000DeltaE(&truth, &told, 1, 1, 1);
        largest = std::max(largest, difference);
        total += difference;
    }
    // Both limits are needed: the average could hide one bad colour, and the largest alone would
    // allow all of them to be rather wrong.
    EXPECT_LT(total / count, 0.5);
    EXPECT_LT(largest, 1.5);

    // Whatever it shows, the page fits the window's first size.
    window->showNormal();
    // Comes after showNormal(), since a maximised window wouldn't keep this size.
    window->resize(1085, 828);
    for (const char* const view : {"gamutButton", "lutsButton", "baButton", "resultsButton"}) {
        click(view);
        QCoreApplication::processEvents();
        // A maximum of 0 means that nothing is wider than the visible area.
        EXPECT_EQ(part<QScrollArea>("_scrollArea")->horizontalScrollBar()->maximum(), 0) << view;
    }

    // It stays when another workflow begins.
    const QString made = profile();
    window->onHomeButtonClicked();
    click(road.workflowButton);
    EXPECT_EQ(profile(), made);
    // Compared exactly, as the curves must not be touched at all.
    EXPECT_EQ(shown({255, 255, 255}), white);
}

// Black and white are measured through the curves of one aim. Those of others give something else.
TEST_F(RunTest, ClaimsOnlyWhatWasMeasured) {
    // Makes the profile again and opens the results. The path may stay the same, so the time of
    // change shows that a new file is there. The button and the results come later than the file,
    // hence the second wait.
    const auto create = [this] {
        const QDateTime former = QFileInfo(profile()).lastModified();
        click("createProfileButton");
        ASSERT_TRUE(waitFor([&] { return QFileInfo(profile()).lastModified() != former; }));
        ASSERT_TRUE(waitFor([&] { return part("createProfileButton")->isEnabled() && isShown("resultsButton"); }));
        click("resultsButton");
    };
    goToMeasurement("btnDisplayProfiling");
    start();
    ASSERT_TRUE(goOn()) << instruction().toStdString();
    click("_nextButton");
    create();
    EXPECT_EQ(text("lblAchievedLuminance"), "120 cd/m²");
    create();
    EXPECT_EQ(text("lblAchievedLuminance"), "120 cd/m²") << "nothing has changed";

    // Changed after the measurement, so new curves are computed that no instrument has seen. The
    // display does reach 287:1, but the page may not present the readings made through the former
    // curves as achieved.
    options._contrastRatioType = ContrastRatioType_IccPcs;
    options._contrastRatio = 287;
    create();
    EXPECT_NEAR(shown({255, 255, 255})[1] / shown({0, 0, 0})[1], 287, 3);
    EXPECT_EQ(text("lblAchievedContrastRatio"), "n/a");
    EXPECT_EQ(text("lblAchievedLuminance"), "n/a");
    // The options are one object for the whole program, so the next test would inherit the choice.
    options._contrastRatioType = ContrastRatioType_Native;
}

// What falls on the screen from the room is known before the instrument lies on it.
TEST_F(RunTest, MeasuresTheLightInTheRoomFirst) {
    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    goToMeasurement("btnDisplayProfiling");
    // Set before the start, as the run then begins with the room instead of the screen.
    options._flareCorrect = true;
    start();
    ASSERT_TRUE(says("Light in the Room"));
    press(Qt::Key_Space);
    ASSERT_TRUE(says("Please turn the diffuser in front of the lens."));
    operate("lucern3", "diffuser on");
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("200 lux"); }));
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("Please turn the diffuser away from the lens."); }));
    operate("lucern3", "diffuser off");
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("Place the Instrument"); }));
    // Goes back to a step that is already done, so the light is measured a second time. The new
    // reading has to replace the old one instead of joining it.
    press(Qt::Key_Left);
    ASSERT_TRUE(says("Light on the Screen"));
    EXPECT_TRUE(goOn());
    EXPECT_EQ(measurements.getFlareMeasurements().size(), 1) << "though it was measured twice";
    EXPECT_TRUE(options._profileBuilt);

    chooseInstrument(DeviceSettings::SONDOR_DEVICE_NAME);
    operate("Sondor", "tile");
    // Calibration is pressed whenever it is offered, until the start button appears.
    ASSERT_TRUE(waitFor([this] {
        if (isShown("btnCalibrate"))
            click("btnCalibrate");
        return isShown("btnStartMeasurement");
    }));
    // A value that no measurement gives, so that the 200 below must come from this run and not
    // from the one before.
    options._lux = -1;
    start();
    EXPECT_TRUE(goOn());
    EXPECT_NEAR(options._lux, 200, 1);
    EXPECT_EQ(measurements.getFlareMeasurements().size(), 1);
    EXPECT_TRUE(options._profileBuilt);
    // The boxes are never cleared in this test, so this one question is the only box of both runs.
    EXPECT_EQ(boxes.size(), 1) << "whether the first readings may go";
    options._flareCorrect = false;
}

// Such a profile is of the display as it looks in that light, which the instrument on the glass doesn't see.
TEST_F(RunTest, AProfileForALitRoomPassesItsOwnCheck) {
    goToMeasurement("btnDisplayProfiling");
    start();
    ASSERT_TRUE(goOn());
    YKCT::MeasuredColorValue black(IlluminationMode_Emissive, nullptr);
    const Triple dark = shown({0, 0, 0});
    // Stands in for a reading of the black screen in a lit room: the light of the display plus 2
    // cd/m² of reflection, a little bluish.
    black.addColorValue(new YKCT::XYZColorValue(dark[0] + 1.9, dark[1] + 2, dark[2] + 2.1)); // at some 500 lux
    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    measurements.setFlareMeasurements({&black});
    // The reading was added after the run had ended, so the data are loaded again before the
    // profile is created from them.
    ASSERT_TRUE(DisplayProfileWrapper::loadData(options, measurements, WorkflowType_DisplayProfile));
    const QString former = profile();
    click("_nextButton");
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return profile() != former && isShown("resultsButton"); }));
    // Declared after black and thus run before black is destroyed, so the list doesn't keep its
    // address.
    const auto putBack = qScopeGuard([&] { measurements.setFlareMeasurements({}); });

    DisplayQAReferenceInfo record;
    DisplayQAModel check(record);
    check.setDisplaySelected(DisplaySelector::getInstance()->getDisplayList().first());
    QList<YKCT::Patch> patches;
    QList<YKCT::XYZColorValue> readings;
    const Triple colors[] = {{255, 255, 255}, {128, 128, 128}, {40, 40, 40}, {0, 0, 0}, {200, 60, 60}, {20, 50, 90}};
    for (const Triple& rgb : colors) {
        patches += YKCT::Patch();
        patches.last().addTargetColor(YKCT::RgbColorValue(rgb[0], rgb[1], rgb[2]));
        // The bare light without the 2 cd/m², as an instrument on the glass reads it. The check
        // has to allow for the room by itself.
        const Triple xyz = shown(rgb);
        readings += YKCT::XYZColorValue(xyz[0], xyz[1], xyz[2]);
    }
    check.setReferencePatches("Some", patches);
    // The answer is an error text; empty means that the readings were accepted.
    ASSERT_EQ(check.setReadings(readings).toStdString(), "");
    const ReadProfile read(profile());
    for (int i = 0; i < patches.size(); ++i) {
        YKCT::MeasuredColorValue* measured = nullptr;
        YKCT::ColorValue* lab = nullptr;
        ASSERT_TRUE(record.measuredPatches[i].measuredColor(IlluminationMode_Emissive, measured) &&
                    measured->colorValue(YK_LAB, lab));
        const QVector<double> values = lab->coordinates();
        // Patches, readings and colors have the same order, so i fits all of them. Dark colours
        // are the hard ones: added light of 2 cd/m² changes black far more than white.
        const cmsCIELab told = read.lab(colors[i]), seen{values[0], values[1], values[2]};
        EXPECT_LT(cmsCIE2000DeltaE(&told, &seen, 1, 1, 1), 0.7) << i;
    }
}

// The user's own patches are measured with the others; the engine's better choice must not push them out.
TEST_F(RunTest, MeasuresAPatchSetOfTheUsersOwn) {
    goToMeasurement("btnDisplayProfiling");
    // A reference to the program's own list, so the checks after the run see what became of it.
    QList<YKCT::Patch>& patches = services->displayMeasurements.getDisplayPatches(DisplayPatchType_Optimization);
    YKCT::Patch own;
    own.addTargetColor(YKCT::RgbColorValue(11, 22, 33));
    patches.append(own);
    const int count = patches.size();
    start();
    ASSERT_TRUE(goOn());
    // Neither replaced nor extended: the count is the same and the user's patch is still the last.
    EXPECT_EQ(patches.size(), count);
    EXPECT_TRUE(services->displayMeasurements.hasMeasuredColor(DisplayPatchType_Optimization));
    YKCT::ColorValue* target = nullptr;
    ASSERT_TRUE(patches.last().targetColor(YK_RGB, target));
    EXPECT_EQ(target->coordinates(), QVector<double>({11, 22, 33}));
}

TEST_F(RunTest, KeepsTheLooksOfSpotColorsAndLogsNoError) {
    QDir logs(FileUtility::getInstance()->getLoggerPath(), "*.txt");
    // Collects the log lines that name a source file. Logs of earlier runs may hold some already,
    // so the test compares before and after instead of asking for none.
    const auto errors = [&] {
        QStringList lines;
        // QDir keeps its list of files, and a log begun since the last call would be missed.
        logs.refresh();
        for (const QFileInfo& log : logs.entryInfoList())
            if (QFile file(log.filePath()); file.open(QFile::ReadOnly))
                lines += QString(file.readAll()).split('\n').filter(".cpp");
        return lines.join('\n').toStdString();
    };
    const std::string before = errors();
    goToMeasurement("btnDisplayProfiling");
    const double skin[] = {66, 18, 18};
    const EngineHandle<_YKColor> color(YKColorCreate(skin, 3, YK_LAB, 0));
    SpotColorPatchSetModel spots;
    spots.setTargetColorProfilePath(profile());
    ASSERT_TRUE(spots.appendSpotColors({color.get()}));
    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    measurements.setDisplayPatches(DisplayPatchType_SpotColor, spots.getPatches());
    start();
    ASSERT_TRUE(goOn());

    const QTemporaryDir folder;
    const std::unique_ptr<DisplayMeasurementModel> model(services->displayModels.createDisplayMeasurePatchesModel());
    // Saved and loaded at once, so that the colour checked below has been through the file.
    ASSERT_TRUE(model->saveMeasurementsToFile(folder.filePath("Skin.dmxf")));
    ASSERT_TRUE(model->loadMeasurements(folder.filePath("Skin.dmxf")));
    YKCT::ColorValue* target = nullptr;
    ASSERT_EQ(measurements.getDisplayPatches(DisplayPatchType_SpotColor).size(), 1);
    ASSERT_TRUE(measurements.getDisplayPatches(DisplayPatchType_SpotColor).first().targetColor(target));
    // Hides the function shown() from here on. The patch has to keep the look of Lab 66, 18, 18, a
    // skin tone whose green lies near 148.
    const QColor shown = target->displayRGB(0);
    EXPECT_NEAR(shown.green(), 148, 5);
    EXPECT_EQ(errors(), before);
}

// Four roads cover much: each instrument meets a display and a projector, and works once in the
// basic window and once in the full one.
INSTANTIATE_TEST_SUITE_P(
    All, Newcomer,
    testing::Values(Road{"display", false, "btnDisplayProfiling", DeviceSettings::Lucern3_DEVICE_NAME},
                    Road{"display, basic", true, "_displayProfilingButton", DeviceSettings::SONDOR_DEVICE_NAME},
                    Road{"projector", false, "btnProjectorProfiling", DeviceSettings::SONDOR_DEVICE_NAME, false},
                    Road{"projector, basic", true, "_projectorProfilingButton", DeviceSettings::Lucern3_DEVICE_NAME,
                         false}));
