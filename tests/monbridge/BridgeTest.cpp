/*
 * Tests the monitor bridge against a simulated monitor and instrument, so no hardware is needed.
 * start() puts a new monitor into the simulated world and then starts the bridge, and now() reads
 * the monitor's settings back through it. white() works out what the panel really emits, without
 * the bridge, and so serves both as the instrument's usual reading and as the measure of success.
 * The world outlives each test, so the fixture puts its display settings back at the end.
 */
#include <monbridge/bridge.h>
#include <monbridge/colourmaths.h>
#include <simulation/world.h>
#include <vendormonitor/simulated.h>

#include <QGuiApplication>
#include <QScreen>
#include <QTemporaryDir>
#include <clocale>

#include <gmock/gmock.h>

#include <chrono>
#include <cmath>
#include <dlfcn.h>
#include <functional>

using namespace testing;

// A function of the library that the bridge has loaded.
#define LOADED(name) reinterpret_cast<decltype(&name)>(dlsym(dlopen(EM_LibraryName, RTLD_NOW | RTLD_NOLOAD), #name))

namespace {

// Works only after the bridge has started: RTLD_NOLOAD makes dlopen return the library just when
// it is loaded already, and never loads it here.
EM_Device monitor() {
    return LOADED(EM_EnumMonitors)(0);
}

// Asks the monitor how it drives its panel for full white, then turns the panel's emission into
// Yxy. Gains, tables and brightness therefore all show in the result. There must be a monitor in
// the world.
dYxy white() {
    const simulation::World& world = simulation::world();
    const simulation::PanelDrive panel = world.vendorMonitor->drive({255, 255, 255});
    const simulation::Triple XYZ =
        simulation::xyz(simulation::Display(world.settings.display).emission(panel.rgb, panel.backlight));
    dYxy colour;
    return *XYZ2Yxy(XYZ.data(), &colour);
}

struct Instrument : CGenericCalibrator {
    int MeasureYxy(dYxy* colour, short) override {
        // The count goes up before read is called, so a replaced read can tell by it which reading
        // it is giving, starting from 1.
        ++readings;
        read(*colour);
        return 1;
    }
    int InitializeCalibrator(void*) override { return 1; }
    int CloseCalibrator() override { return 1; }
    int AutoAttach() override { return 1; }
    int AddExisting(void*) override { return 1; }
    int SupportsTechnology(CAL_DISPLAY_TECHNOLOGY) override { return 1; }
    int SetDisplayTechnologyType(CAL_DISPLAY_TECHNOLOGY) override { return 1; }
    int GetRGBfromYxy(dYxy*, dRGB*) override { return 0; }
    int GetRGB2XYZmatrix(double*) override { return 0; }
    int GetCalibratorType() override { return 0; }

    std::function<void(dYxy&)> read = [](dYxy& colour) { colour = white(); };
    int readings = 0;
};

// Leaves out the pauses to keep the tests quick. The real pause has a test of its own at the end.
struct HastyBridge : Ckfr_EizoIF_mac {
    void MilliSecSleep(int) override {}
};

class Bridge : public Test {
protected:
    // The bridge writes its log below this folder, so each test finds only its own lines.
    Bridge() { qputenv("XDG_STATE_HOME", folder.path().toUtf8()); }
    ~Bridge() override {
        bridge.EizoIF_CleanUp();
        // A white point set by one test must not stay behind for the next.
        simulation::world().settings.display = {};
    }

    bool start(int input = 1) {
        // The monitor has to be in place before the bridge starts, since starting fails without
        // one.
        simulation::world().vendorMonitor =
            std::make_unique<simulation::OtherMonitor>(simulation::OtherMonitorSettings{"", "", "", 0, input});
        return bridge.EizoIF_Init();
    }
    YK_EIZO_SETTINGS now() {
        YK_EIZO_SETTINGS settings;
        EXPECT_TRUE(bridge.SaveSettings(0, &settings));
        return settings;
    }
    YK_EIZO_SETTINGS calibrated() {
        YK_EIZO_SETTINGS settings{EM_CM_CAL, true, {250, 240, 230}, true, 90, true, {}};
        // The tables are straight lines of different slopes that end at 15300, 15045 and 14790.
        // All stay below 0x3FFF, which is 16383, so the bridge can store them unscaled and they
        // compare equal when read back.
        for (int channel = 0; channel < 3; ++channel)
            for (int i = 0; i < 256; ++i)
                settings.tables[channel][i] = static_cast<unsigned short>(i * (60 - channel));
        return settings;
    }

    QTemporaryDir folder;
    HastyBridge bridge;
    Instrument instrument;
};

} // namespace

TEST_F(Bridge, FindsNoMonitorUnlessOneIsSimulated) {
    simulation::world().vendorMonitor.reset();
    EXPECT_FALSE(bridge.EizoIF_Init());
    YK_EIZO_SETTINGS settings;
    EXPECT_FALSE(bridge.SaveSettings(0, &settings));
    EXPECT_FALSE(bridge.CommitSettings(-1));
    EXPECT_FALSE(bridge.PreCalibrate(&instrument, 0, 120, 0, 0));
    // Without a monitor the run must end before the first reading.
    EXPECT_EQ(instrument.readings, 0);
}

TEST_F(Bridge, FindsTheMonitorByAPointOfItsScreen) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    int count = 1;
    char name[] = "test", *arguments[] = {name, nullptr};
    const QGuiApplication application(count, arguments);
    std::setlocale(LC_NUMERIC, "C"); // the application object has taken the user's
    ASSERT_TRUE(start());
    const QSize size = QGuiApplication::primaryScreen()->size();
    // Any value but 0 will do, so that the 0 expected below must have been written by the call.
    short index = 5;
    // A point exactly at the width and height still counts as on the screen; one more to the right
    // doesn't.
    EXPECT_EQ(bridge.GetDisplayIndex(&index, size.width(), size.height()), 0);
    EXPECT_EQ(index, 0);
    EXPECT_EQ(bridge.GetDisplayIndex(&index, size.width() + 1, 0), -1);
    EXPECT_EQ(bridge.GetCurrentDisplay(), -1);
}

TEST_F(Bridge, SettingsAndTablesAreSavedSetAndRestored) {
    ASSERT_TRUE(start());
    const YK_EIZO_SETTINGS before = now(), after = calibrated();
    EXPECT_TRUE(before.gainsValid && !before.tablesValid);
    const double luminance = white().Y;

    ASSERT_TRUE(bridge.RestoreSettings(0, &after));
    EXPECT_EQ(now(), after);
    // Lower gains, brightness and tables must reach the panel and not just be stored.
    EXPECT_LT(white().Y, 0.8 * luminance);
    ASSERT_TRUE(bridge.SetInternalLUTsLinear(0));
    EXPECT_EQ(now().tables[2][255], 0x3FFF) << "as far as the profile's own reach";
    // The calibrated settings are committed and the earlier ones are then set without a commit.
    // That difference decides what the monitor shows after it has been unplugged.
    ASSERT_TRUE(bridge.RestoreSettings(0, &after) && bridge.CommitSettings(0));
    ASSERT_TRUE(bridge.RestoreSettings(0, &before));
    EXPECT_EQ(now(), before);
    EXPECT_EQ(white().Y, luminance);

    simulation::world().vendorMonitor->operate("unplug");
    // The copy starts with tablesValid set, so the failed call has to clear the flag itself.
    YK_EIZO_SETTINGS unread = after;
    EXPECT_FALSE(bridge.SaveSettings(0, &unread) || unread.tablesValid);
    EXPECT_FALSE(bridge.RestoreSettings(0, &before) || bridge.CommitSettings(0) || bridge.SetInternalLUTsLinear(0));
    simulation::world().vendorMonitor->operate("plug");
    EXPECT_EQ(now(), after) << "what was committed";
}

TEST_F(Bridge, TablesAreScaledDownTogetherAndNeedAModeThatHasThem) {
    ASSERT_TRUE(start());
    YK_EIZO_SETTINGS settings = calibrated();
    auto& [red, green, blue] = settings.tables;
    // This mode has neither gains nor tables. The later RestoreSettings works because the settings
    // bring their own mode along.
    LOADED(EM_SetColorMode)(monitor(), EM_SimulatedFixed);
    EXPECT_FALSE(now().gainsValid || now().tablesValid);
    EXPECT_FALSE(bridge.SetInternalLUTs(0, red.data(), green.data(), blue.data()));

    // The names are references into settings, so this changes the table itself. Its top is twice
    // the limit, so all three tables are halved to keep their balance: red[100] goes from 6000 to
    // 3000.
    green[255] = 2 * 0x3FFF;
    ASSERT_TRUE(bridge.RestoreSettings(0, &settings));
    EXPECT_EQ(now().tables[1][255], 0x3FFF);
    EXPECT_EQ(now().tables[0][100], red[100] / 2);
    red[100] = 0xFFFF;
    EXPECT_FALSE(bridge.RestoreSettings(0, &settings)) << "the monitor has refused the table";
}

TEST_F(Bridge, PreCalibrationReachesLuminanceAndWhite) {
    simulation::world().settings.display.whiteX = 0.30;
    simulation::world().settings.display.whiteY = 0.315;
    ASSERT_TRUE(start(21));
    // A white of 0, 0 asks for luminance alone, so the gains must stay at 255.
    ASSERT_TRUE(bridge.PreCalibrate(&instrument, 0, 160, 0, 0));
    EXPECT_NEAR(white().Y, 160, 0.03 * 160);
    EXPECT_THAT(now().gains, Each(255));
    EXPECT_EQ(now().colorMode, EM_CM_CGCAL2);

    ASSERT_TRUE(bridge.PreCalibrate(&instrument, 0, 120, 0.3457, 0.3585)) << bridge.GetError();
    EXPECT_NEAR(white().Y, 120, 0.03 * 120);
    EXPECT_NEAR(white().x, 0.3457, 0.0025);
    EXPECT_NEAR(white().y, 0.3585, 0.0025);
    EXPECT_EQ(bridge.GetError(), 0u);

    // Bluish, as most monitors are, and dimmed by its user
    YK_EIZO_SETTINGS dimmed = now();
    dimmed.gains = {255, 255, 255};
    dimmed.brightness = 5;
    ASSERT_TRUE(bridge.RestoreSettings(0, &dimmed));
    ASSERT_TRUE(bridge.PreCalibrate(&instrument, 0, 120, 0.3127, 0.3290)) << bridge.GetError();
    EXPECT_NEAR(white().x, 0.3127, 0.0025);
    EXPECT_NEAR(white().Y, 120, 0.03 * 120);

    QFile log(folder.filePath("Corvane/DDC-Logger/Eizo-PreCalibrate.txt"));
    ASSERT_TRUE(log.open(QFile::ReadOnly));
    // Three runs have gone before, yet the log has to hold just this one line.
    EXPECT_EQ(log.readAll().toStdString(), "Setting color mode to EM_CM_CGCAL2\n");
}

TEST_F(Bridge, AFailedPreCalibrationPutsEverythingBack) {
    ASSERT_TRUE(start());
    const YK_EIZO_SETTINGS before = now(), earlier = calibrated();
    const auto truly = instrument.read;
    // The first two targets lie beyond the monitor's reach. The other cases spoil the reading: one
    // never fills it in, which counts as too bright a target, one gives no number, and one has the
    // true luminance but leaves x and y alone, so the white can't be met. An x of 0 asks for no
    // white.
    const struct {
        double luminance, x;
        std::function<void(dYxy&)> read;
        unsigned error;
    } cases[] = {
        {900, 0, truly, HastyBridge::TooBright},
        {5, 0, truly, HastyBridge::TooDark},
        {120, 0.31, [](dYxy&) {}, HastyBridge::TooBright},
        {120, 0.31, [](dYxy& colour) { colour.Y = NAN; }, HastyBridge::LuminanceMissed},
        {120, 0.31, [](dYxy& colour) { colour.Y = white().Y; }, HastyBridge::WhiteMissed},
    };
    for (const auto& [luminance, x, read, error] : cases) {
        SCOPED_TRACE(error);
        // Each color mode keeps its own settings. Restoring earlier and then before leaves earlier
        // stored under EM_CM_CAL while the monitor shows before, so the checks below can see
        // whether a failed run disturbed either.
        ASSERT_TRUE(bridge.RestoreSettings(0, &earlier) && bridge.RestoreSettings(0, &before));
        instrument.read = read;
        EXPECT_FALSE(bridge.PreCalibrate(&instrument, 0, luminance, x, 0.315));
        EXPECT_EQ(bridge.GetError(), error);
        EXPECT_EQ(now(), before);
        LOADED(EM_SetColorMode)(monitor(), EM_CM_CAL);
        EXPECT_EQ(now(), earlier);
    }
}

TEST_F(Bridge, GainsThatAreTooCoarseEndTheSearch) {
    ASSERT_TRUE(start());
    YK_EIZO_SETTINGS settings = now();
    settings.gains = {40, 40, 40};
    ASSERT_TRUE(bridge.RestoreSettings(0, &settings));
    // The reading stays 0.003 away from the wanted x whatever the gains do. Around 40 one step of
    // a gain is 2.5 percent, against 0.4 percent at 255, so the search must notice that it gets
    // nowhere and stop.
    instrument.read = [](dYxy& colour) { colour = {100, 0.3157, 0.3290, 0}; };
    EXPECT_TRUE(bridge.PreCalibrate(&instrument, 0, 0, 0, 0)) << "nothing to do";
    // The settings are put back so that the search starts from gains of 40 again.
    ASSERT_TRUE(bridge.RestoreSettings(0, &settings));
    EXPECT_FALSE(bridge.SetColorTemperature(0, 0.3127, 0.3290));
    EXPECT_EQ(bridge.GetError(), HastyBridge::GainsStuck);
}

TEST_F(Bridge, ADriftingReadingIsGivenUpAfterTenPasses) {
    ASSERT_TRUE(start());
    ASSERT_TRUE(bridge.PreCalibrate(&instrument, 0, 120, 0, 0));
    instrument.readings = 0;
    // The luminance swings between 100 and 110, so two readings in a row never agree within the 3
    // percent asked for.
    instrument.read = [&](dYxy& colour) { colour.Y = instrument.readings % 2 ? 100 : 110; };
    dYxy colour;
    EXPECT_FALSE(bridge.MeasureAndSettle(&colour, 0.03));
    EXPECT_EQ(instrument.readings, 21);
    EXPECT_EQ(colour.Y, 110);
    EXPECT_EQ(bridge.GetError(), HastyBridge::NotSettled);
}

TEST(BridgePause, LastsLessThanASecondToo) {
    const auto start = std::chrono::steady_clock::now();
    // This takes the bridge's own class, because HastyBridge doesn't pause. A wait counted in
    // whole seconds would turn 100 milliseconds into none.
    Ckfr_EizoIF_mac().MilliSecSleep(100);
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(100));
}
