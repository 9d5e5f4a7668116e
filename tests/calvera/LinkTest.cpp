/*
 * Follows the calibrator's calls down to the monitor: finding and choosing a display, setting its
 * controls, the exact bytes of frames and the encoding of numbers. Results are checked at both
 * ends, by what the calibrator returns or logs and by what the simulated monitor then holds. Other
 * tests drive a bridge connection directly, with a library of its own, or check the log files, the
 * color arithmetic and the uniformity grid. The Link fixture has the monitor open before a test
 * body begins.
 */
#include "Bench.h"

#include "controller/DisplayController.h"
#include "link/TI3410DisplayConnection.h"

#include <calvera/uniformitygrid.h>

#include <QRegularExpression>

#include <thread>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using Bytes = ColorCalibrator::Bytes;
using Link = Bench;

TEST_F(Link, FindsTheMonitorOnlyWithItsCable) {
    ColorCalibrator::Indexes indexes;
    EXPECT_TRUE(calibrator.scan("nvq", indexes));
    EXPECT_THAT(indexes, ElementsAre(0));
    EXPECT_FALSE(calibrator.scan("MLW", indexes));
    EXPECT_EQ(failureOf([&] { calibrator.scan("FSX", indexes); }), "Unknown display manufacturer 'FSX'.");
    EXPECT_FALSE(calibrator.isMultipleConnectionSupported("FSX", indexes));

    EXPECT_TRUE(calibrator.setCurrentDisplay("NVQ", "SIM00000001"));
    // A failed choice also gives up the former display, so the preset below reads as none and an
    // error is logged.
    EXPECT_FALSE(calibrator.setCurrentDisplay("NVQ", "X1"));
    EXPECT_THAT(application.lines, Contains(HasSubstr("matching 'X1': Checked { 'SIM00000001' }.")));
    EXPECT_EQ(calibrator.currentPreset(), ColorCalibrator::PRESET_NONE);
    EXPECT_THAT(application.lines.back(),
                testing::ContainsRegex("^ERROR \\w+.cpp:[0-9]+ : Current display is not set."));

    monitor.operate("unplug");
    EXPECT_FALSE(calibrator.scan("NVQ", indexes));
    EXPECT_FALSE(calibrator.setCurrentDisplayDirect("NVQ", 0));
}

TEST_F(Link, ControlsAreSetAndReadForEachPreset) {
    unsigned char major = 0, minor = 0;
    EXPECT_TRUE(calibrator.firmwareVersion(major, minor));
    EXPECT_EQ(major * 10 + minor, 12);
    EXPECT_FALSE(monitor.locked());

    calibrator.setCurrentPreset(ColorCalibrator::PRESET_CAL2);
    EXPECT_TRUE(calibrator.sendCurrentPreset());
    EXPECT_TRUE(calibrator.setHue(ColorCalibrator::AXIS_BLUE, 7));
    EXPECT_TRUE(calibrator.setSaturation(ColorCalibrator::AXIS_YELLOW, 93));
    Bytes values;
    EXPECT_TRUE(calibrator.getHueSaturation(values));
    // Six hues come first, then six saturations: blue is hue 2 and yellow saturation 5, so 93
    // stands at 6 + 5 = 11. The untouched ones keep 50.
    EXPECT_THAT(values, ElementsAre(50, 50, 7, 50, 50, 50, 50, 50, 50, 50, 50, 93));
    EXPECT_EQ(monitor.preset(1).hueSaturation[2], 50);

    EXPECT_TRUE(calibrator.setBacklight(41));
    EXPECT_TRUE(calibrator.setContrast(10)) << "the monitor makes 25 of it";
    EXPECT_FALSE(calibrator.setBacklight(101)) << "and 100 of this";
    monitor.operate("contrast 60");
    double contrast = 0;
    EXPECT_TRUE(calibrator.contrast(contrast));
    EXPECT_EQ(contrast, 25) << "its own controls are locked";

    EXPECT_TRUE(calibrator.closeCurrentDisplay());
    EXPECT_FALSE(monitor.locked());
    EXPECT_FALSE(calibrator.setHue(ColorCalibrator::AXIS_RED, 1));
    // A second Monitor built from the same settings shows what has been stored: the preset number
    // and the values in it.
    const simulation::Monitor nextDay(*simulation::world().settings.monitor);
    EXPECT_EQ(nextDay.presetNumber(), 2);
    EXPECT_TRUE(nextDay.preset(2) == monitor.preset(2));
}

// The simulated monitor and the library could share a misunderstanding; these bytes are the maker's.
TEST_F(Link, FramesAreThoseOfTheCommandSet) {
    // Keeps what topic 1 logs for writeLiteral and strips the decoration, so that lines such as
    // [3] = 0xf0 and [4] = 0x55 become f055.
    struct : FileObserver {
        void update(int topic, const std::string& text) override {
            if (topic == 1 && text.starts_with("\nwriteLiteral"))
                frames << QString::fromStdString(text)
                              .section("---\n", 1)
                              .remove(QRegularExpression("\\[\\d+\\] = 0x|\n"));
        }
        QStringList frames;
    } wire;
    calibrator.attach(&wire);
    calibrator.sendCurrentPreset();
    calibrator.test_sendBackLight(0x1234);
    calibrator.setSaturation(ColorCalibrator::AXIS_YELLOW, 128);
    calibrator.testSendUniformity();
    calibrator.testInitColorSpace();
    calibrator.testSendColorMatrix(1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0);
    ColorCalibrator::Table codes(130, 0x0102);
    calibrator.testSendGreenPreLUT(codes);
    calibrator.testCloseColorSpace();
    calibrator.sendEnableOsdControls();
    calibrator.detach(&wire);
    // The last byte is the exclusive or of those before it: 6e, 51, 82, f0 and 55 give 18. The
    // backlight value 0x1234 goes out high byte first.
    EXPECT_EQ(wire.frames.mid(0, 5).join(' ').toStdString(),
              "6e5182f05518 6e5183f022016f 6e5184031012348e 6e5184f0720580bc 6e5183f028ff9b");
    // Matrix values go out low byte first: 1 is encoded as 0x0400 and appears as 0004.
    EXPECT_EQ(wire.frames.value(6).toStdString(), "6e5196f02012000004000000000000000400000000000000046f");
    EXPECT_EQ(wire.frames.mid(wire.frames.size() - 4).join(' ').toStdString(),
              "6e518af034110400010201020165 6e5182f1501c 6e5182f0662b 6e5182f0561b");
}

TEST_F(Link, LoopbackShowsFramesInsteadOfSendingThem) {
    Application wire;
    calibrator.attachLoopback(&wire);
    // While a loopback is attached setHue still succeeds, but the frame ends at the observer and
    // the monitor keeps its 50.
    EXPECT_TRUE(calibrator.setHue(ColorCalibrator::AXIS_GREEN, 9));
    calibrator.detachLoopback(&wire);
    EXPECT_THAT(wire.lines, ElementsAre("0x6e 0x51 0x84 0xf0 0x71 0x1 0x9 <cksum>"));
    EXPECT_EQ(monitor.preset(monitor.presetNumber()).hueSaturation[1], 50);
}

TEST_F(Link, ValuesAreEncodedAsTheMonitorCountsThem) {
    const auto code = [&](bool (ColorCalibrator::*encode)(double, unsigned short&), double value) {
        unsigned short result = 0;
        return (calibrator.*encode)(value, result) ? result : -1;
    };
    const auto matrix = [&](double value) { return code(&ColorCalibrator::testMatrixEncode, value); };
    // One unit is 1024 steps and the rest is cut off: 3.999 gives 4094 or 0xFFE, and -0.0009 gives
    // 0. Negatives are two's complement in 13 bits, so -1 is 8192 - 1024 = 0x1C00. Four itself is
    // out of range.
    EXPECT_THAT((std::array{matrix(1), matrix(-1), matrix(-0.0009), matrix(3.999), matrix(4), matrix(-4), matrix(NAN)}),
                ElementsAre(0x400, 0x1C00, 0, 0xFFE, -1, -1, -1));
    calibrator.testSetEncodingSignMagnitude();
    // Now the sign is a bit of its own: 0x1000 plus 0x400.
    EXPECT_EQ(matrix(-1), 0x1400);
    // Input codes count sixteenths, 255.875 x 16 = 4094, and output codes count 64ths, 255.984375
    // x 64 = 16383.
    EXPECT_EQ(code(&ColorCalibrator::testPreEncode, 255.875), 4094);
    EXPECT_EQ(code(&ColorCalibrator::testPostEncode, 255.984375), 16383);
    EXPECT_FALSE(calibrator.testSendColorMatrix(1, 0, 0, 0, 4, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0));
    EXPECT_THAT(application.lines.back(), HasSubstr("Error encoding matrix value [4] = 4. Matrix not sent."));
}

TEST_F(Link, TheMonitorDropsFramesThatAreWrong) {
    const auto before = monitor.preset(monitor.presetNumber());
    // The right checksum would be 0x98. The link does not object, so sending succeeds and it is
    // the monitor that drops the frame; an address without a device fails in the sending itself.
    EXPECT_TRUE(calibrator.sendLiteral({0x6E, 0x51, 0x84, 0x03, 0x12, 0x00, 0x32, 0x99}));
    EXPECT_FALSE(calibrator.sendLiteral({0x50, 0x51})) << "nobody has this address";
    EXPECT_TRUE(monitor.preset(monitor.presetNumber()) == before);
    calibrator.testInitColorSpace();
    EXPECT_TRUE(calibrator.testBadLengthCommand());
    EXPECT_TRUE(calibrator.testApplyColorSpace());
    EXPECT_TRUE(monitor.preset(monitor.presetNumber()).pipeline == simulation::Pipeline());
}

TEST_F(Link, SeveralThreadsMayChooseAndAskAtOnce) {
    const auto work = [&] {
        for (int i = 0; i < 20; ++i) {
            unsigned char major = 0, minor = 0;
            EXPECT_TRUE(calibrator.setCurrentDisplayDirect("NVQ", 0));
            EXPECT_TRUE(calibrator.firmwareVersion(major, minor));
        }
    };
    // The jthread joins when the test body ends, so both loops are over before TearDown closes the
    // display.
    std::jthread other(work);
    work();
}

TEST_F(Link, TheBridgeLinkHandsWholeTransfersToItsLibrary) {
    ColorCalibrator::Indexes indexes;
    EXPECT_FALSE(calvera::TI3410DisplayConnection(folder.filePath("absent.so")).scan(indexes));
    calvera::TI3410DisplayConnection link(BRIDGE_LIBRARY);
    EXPECT_TRUE(link.scan(indexes));
    EXPECT_THAT(indexes, ElementsAre(0));
    EXPECT_FALSE(link.writeLiteral({0x6E, 1, 2}, "closed"));
    unsigned short opened = 0;
    ASSERT_TRUE(link.open(0, opened));
    EXPECT_FALSE(link.open(0, opened));
    EXPECT_TRUE(link.writeLiteral({0x6E, 1, 2}, "open"));
    Bytes reply(2);
    EXPECT_TRUE(link.read(0x6E, reply, "open"));
    EXPECT_THAT(reply, ElementsAre(1, 2));
    EXPECT_FALSE(link.writeLiteral({0x50, 1}, "elsewhere"));
    EXPECT_THAT(application.lines.back(), HasSubstr("failed, err = I2C_NO_RESPONSE_ERROR."));
}

TEST_F(Link, TheBridgeNamesWhatWentWrongOnTheBus) {
    // Supplies the bridge's report by hand, so that the error names are tested without provoking
    // faults on a bus.
    struct Bridge : calvera::TI3410DisplayConnection {
        using TI3410DisplayConnection::TI3410DisplayConnection;
        SenseData senseData() const override { return sense; }
        SenseData sense{};
    } link(BRIDGE_LIBRARY);
    EXPECT_EQ(link.i2cError(), "I2C_CONNECTION_NOT_OPEN");
    unsigned short opened = 0;
    ASSERT_TRUE(link.open(0, opened));
    const auto error = [&](int key, int code, int qualifier) {
        link.sense[2] = key, link.sense[12] = code, link.sense[13] = qualifier;
        return link.i2cError().toStdString();
    };
    EXPECT_EQ(error(14, 0, 1), "I2C_SEND_DEVICE_ADDRESS_FOR_READ_NO_ACK");
    EXPECT_EQ(error(14, 0, 5), "I2C_SEND_READ_DATA_SCL_WAIT_TIMEOUT");
    // Just below qualifier 1 and just above 5 the general name takes over. With code 1 instead of
    // 0 even qualifier 1 is not recognized.
    EXPECT_EQ(error(14, 0, 0), "I2C_OTHER_SENSE_KEY_ERROR");
    EXPECT_EQ(error(14, 0, 6), "I2C_OTHER_SENSE_KEY_ERROR");
    EXPECT_EQ(error(14, 1, 1), "I2C_ERROR_DATA_UNRECOGNIZED");
}

TEST_F(Link, EachTopicOfTheLogHasItsFile) {
    FileObserver files;
    files.setLogDirectory(folder.filePath("logs/"));
    calibrator.attach(&files);
    // Attaching twice must not log twice: Default.log is expected to hold one line.
    calibrator.attach(&files);
    calibrator.sendDisableOsdControls();
    calibrator.detach(&files);
    const auto contents = [&](const char* name) {
        QFile file(folder.filePath("logs/") + name);
        return file.open(QFile::ReadOnly) ? file.readAll().toStdString() : "missing";
    };
    EXPECT_EQ(contents("Default.log"), "sendDisableControls()\n");
    EXPECT_THAT(contents("Connection.log"), HasSubstr("[3] = 0xf0\n[4] = 0x55\n"));
    // Empty is not missing: the file of a topic without messages has to exist.
    EXPECT_EQ(contents("Uniformity.log"), "");
}

TEST_F(Link, AMonitorIsKnownByPartOfItsSerialNumber) {
    calibrator.closeCurrentDisplay();
    const auto display = calvera::DisplayController::factory("NVQ", 0);
    ASSERT_TRUE(display);
    EXPECT_TRUE(display->matchSerialNumber("00001"));
    EXPECT_FALSE(display->matchSerialNumber("SIM2"));
}

TEST(ColorValues, SayHowFarReadingsAreApart) {
    const CVAL::YxyColorValue a({100, 0.3, 0.3}), b({97, 0.3, 0.34});
    // The distance is Euclidean over Y, x and y: the root of 3 x 3 + 0.04 x 0.04 is 3.00027.
    EXPECT_NEAR(CVAL::deltaYxy(a, b), 3.00027, 1e-5);
    EXPECT_THAT(CVAL::averageYxy(a, b).coordinates(), ElementsAre(98.5, 0.3, testing::DoubleEq(0.32)));
}

TEST(UniformityGrid, DoublesTheColumnsInTwoHalvesThatShareTheMiddle) {
    UniformityGrid grid;
    grid.setSize(1, 3);
    EXPECT_FALSE(grid.load({1, 2, 3}));
    // A cell takes three values, so 1 x 3 cells need nine; the greens are 0, 101 and 200.
    ASSERT_TRUE(grid.load({0, 0, 0, 0, 101, 0, 0, 200, 0}));
    std::vector<int> green;
    for (const auto half : {ColorCalibrator::SCALAR_FIRST, ColorCalibrator::SCALAR_SECOND}) {
        grid.setScalar(half);
        for (int column = 0; column < 3; ++column)
            green.push_back(grid.at(0, column, UniformityGrid::GREEN));
    }
    // Columns between two cells take the mean, cut to an integer: (0 + 101) / 2 gives 50 and (101
    // + 200) / 2 gives 150. The middle column, 101, ends the first half and begins the second.
    EXPECT_THAT(green, ElementsAre(0, 50, 101, 101, 150, 200));
    // Row 1 lies outside the one loaded row and reads as 8191.
    EXPECT_EQ(grid.at(1, 0, UniformityGrid::RED), 8191);
}

} // namespace
