/*
 * Measures with the simulated "lucern3" and compares the readings with calculated values. Most
 * tests follow one path: put a known state on the screen, the monitor or the instrument, send a
 * command through the Client, and check the code or the colour values of the answer. The fixture
 * lets a test begin only once the device is known. What operate() changes takes effect later, so
 * tests wait for it where the next step depends on it. The last test runs in a child process with
 * a different instrument list.
 */
#include "Client.h"

#include <QApplication>
#include <QPainter>
#include <QScreen>
#include <QWidget>
#include <gtest/gtest.h>
#include <refrax/refrax.h>

#include <chrono>
#include <cmath>
#include <malloc.h>
#include <numbers>

namespace {

// A page that covers its screen with one colour, as the measuring pages do, and a panel with a text on it.
class Page : public QWidget {
public:
    explicit Page(const QColor& color)
        : color_(color) {
        // The red panel spans the whole screen, yet the tests expect the page's own colour, so a
        // reading that took in this child would fail.
        auto* panel = new QWidget(this);
        panel->setGeometry(screen()->geometry());
        panel->setStyleSheet("background: red");
        // Set before show(), since a change of modality has no effect on a window that is already
        // visible.
        setWindowModality(Qt::ApplicationModal);
        setGeometry(screen()->geometry());
        show();
    }
    void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(rect(), color_); }

private:
    const QColor color_;
};

std::vector<double> values(const Client::Response& response, const char* space) {
    const Held<YKMeasurementSetRef> set(YKDeviceCommandResponseCopyMeasurementSet(response.object.get()));
    // The colour is not held on its own, so the set has to stay alive until the values are copied.
    const auto* color =
        YKMeasurementGetColorForColorSpace(YKMeasurementSetGetMeasurementAtIndex(set.get(), 0), string(space).get());
    std::vector<double> result(YKMeasurementColorGetNumberOfValues(color));
    YKMeasurementColorGetDoubleValues(color, result.data(), YKIndex(result.size()));
    return result;
}

class Colorimeter : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(waitFor([&] { return client.device() != nullptr; }));
    }

    Client client{"lucern3"};
};

TEST_F(Colorimeter, MeasuresTheColorOnTheScreen) {
    // Y follows 0.25 + 249.75 * (level / 255)^2.2. Level 127 gives about 54.14, which lies within
    // the allowed 0.2 percent of 54.2; white gives 250 and black 0.25.
    const struct {
        QColor color;
        double x, y, Y;
    } cases[] = {{Qt::white, 0.3127, 0.3290, 250},
                 {QColor(127, 127, 127), 0.3127, 0.3290, 54.2},
                 {Qt::black, 0.3127, 0.3290, 0.25}};
    for (const auto& c : cases) {
        const Page page(c.color);
        const auto* answer = client.ask("Measure");
        ASSERT_TRUE(answer);
        const auto yxY = values(*answer, "yxY");
        ASSERT_EQ(yxY.size(), 3u);
        // The values come in the order y, x, Y, so index 0 belongs to y.
        EXPECT_NEAR(yxY[0], c.y, 1e-4);
        EXPECT_NEAR(yxY[1], c.x, 1e-4);
        EXPECT_NEAR(yxY[2], c.Y, 0.002 * c.Y);
    }
    double seen[4];
    EXPECT_TRUE(YKSimulationGetScreenColor(seen));
    EXPECT_EQ(seen[0], 0);
    EXPECT_EQ(seen[3], 1);
}

TEST_F(Colorimeter, FindsTheCellOfAGridAndAPatchOfItsOwn) {
    // The other cells of a uniformity grid are grey, the measured one may lie anywhere.
    struct Grid : Page {
        Grid()
            : Page(Qt::gray) {}
        void paintEvent(QPaintEvent* event) override {
            // Grey comes first, or it would cover the white cell. The painter of the base has
            // ended by the next line, as a widget takes only one active painter at a time.
            Page::paintEvent(event);
            QPainter(this).fillRect(0, 0, width() / 3, height() / 3, Qt::white);
        }
    } grid;
    EXPECT_NEAR(values(*client.ask("Measure"), "XYZ")[1], 250, 0.1);
    QWidget patch;
    patch.setObjectName("DisplayPatchWindow");
    patch.setStyleSheet("background: black");
    patch.show();
    // The grid with its white cell is still open, so 0.25 instead of 250 shows that the patch was
    // measured.
    EXPECT_NEAR(values(*client.ask("Measure"), "XYZ")[1], 0.25, 0.01);
}

TEST_F(Colorimeter, SeesTheVideoTableOfTheScreen) {
    const Page page(Qt::white);
    std::vector<unsigned short> table(3 * 256), former(3 * 256);
    int count = int(former.size());
    // Kept so that the screen gets its former table back at the end.
    YKGetLUTs(0, former.data(), &count);
    // Half of full scale: entry 255 becomes 255 * 257 / 2 = 32767 of 65535. White is thus driven
    // at about 0.5, and some 54.6 is expected instead of 250.
    for (int i = 0; i < 3 * 256; ++i)
        table[i] = i % 256 * 257 / 2;
    RFStatus status = YK_OK;
    YKSetLUTs(0, table.data(), int(table.size()), &status);
    ASSERT_EQ(status, YK_OK);
    EXPECT_NEAR(values(*client.ask("Measure"), "XYZ")[1], 0.25 + 249.75 * std::pow(0.5, 2.2), 0.05);
    YKSetLUTs(0, former.data(), int(former.size()));
}

TEST_F(Colorimeter, SeesTheMonitorsOwnControls) {
    const Page page(Qt::white);
    operate("Monitor", "brightness 50");
    // operate() does not wait for the monitor, so each check of the condition sends a new Measure
    // until the level has arrived.
    EXPECT_TRUE(waitFor([&] { return std::abs(values(*client.ask("Measure"), "XYZ")[1] - 150) < 0.1; }));
    operate("Monitor", "brightness 100");
    EXPECT_TRUE(waitFor([&] { return std::abs(values(*client.ask("Measure"), "XYZ")[1] - 250) < 0.1; }));
}

TEST_F(Colorimeter, MeasuresTheRoomWithItsDiffuser) {
    operate("lucern3", "diffuser on");
    ASSERT_TRUE(waitFor([&] { return YKEqual(YKDeviceGetMode(client.device()), kYKDeviceModeSpotAmbientLight); }));
    EXPECT_EQ(client.notices.back().changes, YKDeviceChangeMode);
    const auto* answer = client.ask("Measure");
    ASSERT_TRUE(answer);
    EXPECT_EQ(values(*answer, "LUX"), std::vector<double>{500});
    // The luminance of an ideal white diffuser is its illuminance divided by pi, so 500 lux give
    // about 159.15.
    EXPECT_NEAR(values(*answer, "XYZ")[1], 500 / std::numbers::pi, 1e-6);
    operate("lucern3", "diffuser off");
    EXPECT_TRUE(waitFor([&] { return YKEqual(YKDeviceGetMode(client.device()), kYKDeviceModeSpotEmission); }));
}

TEST_F(Colorimeter, AnswersEveryCommand) {
    const struct {
        const char* command;
        std::vector<std::pair<std::string, std::string>> arguments;
        int code;
    } cases[] = {
        {"SetLED", {{"LEDConfig", "OFF"}}, 0},
        {"SetAttribute", {{"key", "Calibration_InternalKey"}, {"value", "Generic Type 17"}}, 0},
        {"SetAttribute", {{"key", "Calibration_InternalKey"}, {"value", "Generic Type 99"}}, 9},
        {"SetAttribute", {{"key", "ScreenMeasureMode"}, {"value", "Burst"}}, 0},
        {"SetAttribute", {{"key", "ScreenMeasureMode"}}, 9},
        {"GetCalibrations", {}, 0},
        {"MeasureBacklightFrequency", {}, 0},
        {"Enable", {}, 0},
        {"Prescan", {}, 15},
    };
    // The order counts: "Generic Type 17" is set first, and the rejected values after it must
    // leave it in place, which is checked below the loop.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.command);
        const auto* answer = client.ask(c.command, c.arguments);
        ASSERT_TRUE(answer);
        EXPECT_EQ(answer->code, c.code);
    }
    EXPECT_STREQ(YKStringGetCString(
                     YKDeviceGetAttributeForKeyAsString(client.device(), string("Calibration_InternalKey").get())),
                 "Generic Type 17");

    const auto* answer = client.ask("GetCalibrations");
    const Held<YKArrayRef> list(static_cast<YKArrayRef>(
        YKCoderCopyDecodedObjectFromData(YKDeviceCommandResponseGetData(answer->object.get()))));
    ASSERT_EQ(YKArrayGetCount(list.get()), 23);
    const auto* last = static_cast<YKDictionaryRef>(YKArrayGetValueAtIndex(list.get(), 22));
    EXPECT_TRUE(YKEqual(YKDictionaryGetValue(last, string("InternalKey").get()), string("__Generic CMF__").get()));
}

// The status comes before the answer: whoever hears the answer already finds the new state in the device.
TEST_F(Colorimeter, ShowsItsStateBeforeItAnswers) {
    std::string state;
    // Runs inside the response callback, before ask() returns, and so catches what the device
    // shows at that moment.
    client.onResponse = [&] {
        state =
            YKStringGetCString(YKDeviceGetAttributeForKeyAsString(client.device(), string("ScreenMeasureMode").get()));
    };
    // Whatever the mode was before, the second step is a real change.
    for (const char* mode : {"CRT", "LCD"}) {
        client.ask("SetAttribute", {{"key", "ScreenMeasureMode"}, {"value", mode}});
        EXPECT_EQ(state, mode);
    }
}

TEST_F(Colorimeter, FailsAndLeavesOnDemand) {
    operate("lucern3", "fail Measure 6 times=2");
    QCoreApplication::processEvents();
    EXPECT_EQ(client.ask("Measure")->code, 6);
    EXPECT_EQ(client.ask("Measure")->code, 6);
    EXPECT_EQ(client.ask("Measure")->code, 0);

    // Emptied so that the indexes below count from the unplugging on.
    client.notices.clear();
    operate("lucern3", "unplug");
    ASSERT_TRUE(waitFor([&] { return !client.device(); }));
    operate("lucern3", "plug");
    ASSERT_TRUE(waitFor([&] { return client.notices.size() == 3; }));
    EXPECT_EQ(client.notices[0].kind, YKDeviceGone);
    EXPECT_EQ(client.notices[1].kind, YKDeviceAppeared);
    EXPECT_EQ(client.ask("Measure")->code, 0);
}

TEST_F(Colorimeter, ThousandsOfReadingsTakeNeitherTimeNorMemory) {
    operate("lucern3", "screen 255 255 255");
    // Both records are emptied after each reading, or their own growth would count as lost memory.
    const auto measure = [&](int count) {
        for (int i = 0; i < count; ++i) {
            ASSERT_TRUE(client.ask("Measure"));
            client.responses.clear();
            client.notices.clear();
        }
    };
    // A warm-up, so that memory taken once and then kept is already part of the first figure.
    measure(200);
    const std::size_t before = mallinfo2().uordblks;
    const auto start = std::chrono::steady_clock::now();
    measure(3000);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    EXPECT_LT(time.count() / 3000, 10);
    // Converted before subtracting: an unsigned difference would wrap if less memory were in use
    // than before.
    EXPECT_LT(double(mallinfo2().uordblks) - double(before), 50'000); // 16 bytes a reading would show
    operate("lucern3", "screen probe");
}

// In a process of its own, since the list is read once.
TEST(WithoutSettingsDeathTest, ThereIsNoInstrument) {
    // This style starts the test program anew for the child instead of only forking, so the child
    // has not read the list yet.
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    const auto look = [] {
        qputenv("YK_SIMULATED_INSTRUMENTS", "/nowhere");
        Client client;
        // Twenty passes of up to 5 ms each give an instrument the chance to appear.
        for (int i = 0; i < 20; ++i)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
        std::exit(client.notices.empty() && !YKDeviceCenterGetDeviceByName(center(), string("lucern3").get()) ? 0 : 1);
    };
    EXPECT_EXIT(look(), testing::ExitedWithCode(0), "");
}

} // namespace
