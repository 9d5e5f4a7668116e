/*
 * Runs simulated instruments against a scene on a made-up clock, so that minutes of operation pass
 * without waiting. A Bench writes the chart, builds scene and instrument and is the instrument's
 * host at the same time: send hands over a command, run moves the timeline from one due event to
 * the next, and the callbacks fill log and answers, which the tests compare. Through onAnswer a
 * test plays the program that reacts to readings. Readings are held against the reflectance
 * computed from the chart's own inks. The last two tests need no instrument and read charts and
 * settings from files.
 */
#include <gtest/gtest.h>
#include <simulation/instrument.h>
#include <simulation/othermonitor.h>

#include <filesystem>
#include <fstream>
#include <numbers>
#include <set>

using namespace simulation;

namespace {

// A folder of its own for each test, gone afterwards.
class Folder {
public:
    Folder() {
        std::string name = std::filesystem::temp_directory_path() / "simulationXXXXXX";
        path = mkdtemp(name.data());
    }
    ~Folder() { std::filesystem::remove_all(path); }
    std::string write(const std::string& name, const std::string& text) const {
        // The stream is a temporary and closes at the end of the statement, so the file is
        // complete before its path is handed out. A file of the same name is replaced.
        std::ofstream(path / name) << text;
        return path / name;
    }
    std::filesystem::path path;
};

// Two pages of 3 rows and 4 columns, RGB; the last row has only one patch.
std::string chart() {
    std::string text;
    for (int index = 0; index < 21; ++index) {
        // Index 20, the last, gives page 20 / 12 + 1 = 2, row 8 / 4 = 2 and column 0, with the
        // colour 240 15 128. Page 1 holds 12 patches and page 2 the other 9.
        const int page = index / 12 + 1, row = index % 12 / 4, column = index % 4;
        text += std::to_string(page) + " " + std::to_string(row) + " " + std::to_string(column) + " " +
                std::to_string(12 * index) + " " + std::to_string(255 - 12 * index) + " 128\n";
    }
    return text;
}

// Carries one instrument with a clock that runs as fast as it can.
class Bench : public Host {
public:
    explicit Bench(InstrumentSettings instrument, bool automatic = false) {
        Settings settings;
        // The chart has to be on disk before the scene is made from settings that name it, and the
        // scene has to exist before the instrument that is given it.
        settings.sheet = folder.write("chart.txt", chart());
        settings.automaticOperator = automatic;
        scene = std::make_unique<Scene>(settings);
        instrument.serialNumber = "1000001";
        device = makeInstrument(instrument, *scene, *this);
    }

    void send(const std::string& name, const Texts& arguments = {}) {
        // The name is copied, since the answer may come from the timeline after send has returned.
        // Log and answers are filled before onAnswer, which may itself send further commands.
        device->command({name, arguments}, [this, name](const Answer& answer) {
            log.push_back(name);
            answers.push_back(answer);
            onAnswer(answer);
        });
    }
    // Runs until nothing is due, until that many answers have come, or for some minutes: who holds an instrument looks
    // out for more charts.
    void run(std::size_t enough = 10000) {
        // The limit on answers counts those collected so far, not the new ones. Time jumps to the
        // next thing that is due and doesn't go back: at 12 with something due at 15, the next
        // pass advances to 15. It is kept from one run to the next, so the 300 seconds begin where
        // the last run ended.
        const double end = _now + 300;
        for (; !scene->timeline.empty() && answers.size() < enough && _now < end;
             _now = std::max(_now, scene->timeline.due()))
            scene->timeline.advance(_now);
    }
    void printChartOfOnePage() {
        const auto file = folder.write("chart.txt", "1 0 0 255 0 0\n");
        // An hour ahead, so that the chart counts as newer even when both were written within one
        // tick of the file system's clock.
        std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    }
    int ask(const std::string& name, const Texts& arguments = {}) {
        // Runs until one more answer is there and returns its code, or -1 if none came in time.
        // With commands still pending it may be the answer to one of those.
        const std::size_t before = answers.size();
        send(name, arguments);
        run(before + 1);
        return answers.size() > before ? answers[before].code : -1;
    }

    void statusChanged() override { log.push_back("status"); }
    void buttonPressed(const std::string& command) override {
        // By way of the timeline, so that the command doesn't reach the instrument in the middle
        // of the call that reports the button.
        scene->timeline.after(0, [=, this] { send(command, {{"source", "hardware"}}); });
    }
    void answerUnasked(const std::string& command) override { log.push_back(command); }

    // Members are destroyed from the last to the first: the instrument before the scene it was
    // given, the scene before the folder with its chart.
    Folder folder;
    std::unique_ptr<Scene> scene;
    std::unique_ptr<Instrument> device;
    std::vector<std::string> log;
    std::vector<Answer> answers;
    std::function<void(const Answer&)> onAnswer = [](const Answer&) {};

private:
    double _now = 0;
};

// Whether the readings are those of a place of the chart, lamp by lamp, and how many lamps there were.
std::size_t expectPatch(Bench& bench, const Reading& reading, const Place& place) {
    const auto* inks = bench.scene->sheet(Order::Strips)->inks(place);
    EXPECT_TRUE(inks);
    for (const Representation& color : reading.colors) {
        const Spectrum truth = Printer{}.reflectance(*inks, color.attributes.at("Illumination") != "M2");
        EXPECT_EQ(color.attributes.at("Range"), "380,730");
        // The tolerance is a share of the value: 0.65 may be off by about 0.00066.
        for (std::size_t i = 0; i < truth.size(); ++i)
            EXPECT_NEAR(color.values[i], truth[i], 0.00101 * truth[i]);
    }
    return reading.colors.size();
}

Place placeOf(const Reading& reading, int page) {
    const Texts& attributes = reading.colors.front().attributes;
    return {page, std::stoi(attributes.at("Row")), std::stoi(attributes.at("Column"))};
}

// --- Hand-held

TEST(Spectrophotometer, NeedsTheCalibrationOfItsMode) {
    Bench bench({.name = "Sondor"});
    EXPECT_EQ(bench.ask("Measure"), NotCalibrated);
    EXPECT_EQ(bench.ask("Calibrate"), NotCalibrated); // it lies on the chart
    bench.device->operate("tile");
    EXPECT_EQ(bench.ask("CalibrateBlack"), Done);
    EXPECT_EQ(bench.ask("Measure"), NotCalibrated);
    EXPECT_EQ(bench.ask("SetMode", {{"Mode", "SingleEmission"}}), Done);
    EXPECT_EQ(bench.ask("Measure", {{"SimulatedScreen", "255,255,255,1"}}), Done);
    ASSERT_EQ(bench.answers.back().readings.size(), 1u);
    EXPECT_EQ(bench.answers.back().readings[0].colors.size(), 3u);
    EXPECT_EQ(bench.ask("Measure"), Done);
    // A matt surface of reflectance 0.9 under 200 lux has a luminance of 0.9 * 200 / pi, about
    // 57.3; the second value is the luminance.
    EXPECT_NEAR(bench.answers.back().readings[0].colors[1].values[1], 0.9 * 200 / std::numbers::pi, 0.1)
        << "white paper under 200 lux";
    EXPECT_EQ(bench.ask("Calibrate"), Done);
    EXPECT_EQ(bench.ask("SetMode", {{"Mode", "SingleReflectance"}}), Done);
    EXPECT_EQ(bench.ask("Measure"), Done);
    EXPECT_EQ(bench.ask("ClearCalibration"), Done);
    EXPECT_EQ(bench.ask("Measure"), NotCalibrated);
    EXPECT_EQ(bench.ask("SetMode", {{"Mode", "Nonsense"}}), UnsupportedMode);
    EXPECT_EQ(bench.ask("SetAttribute", {{"key", "SimulateLampRestore"}, {"value", "yes"}}), Done);
    EXPECT_EQ(bench.log.back(), "LampRestore");
}

TEST(Spectrophotometer, ReadsARowAsItIsDrawn) {
    Bench bench({.name = "Sondor"});
    bench.device->operate("tile");
    bench.ask("Calibrate");
    bench.ask("SetMode", {{"Mode", "ScanningReflectance"}});
    const auto press = [&](const std::string& line) {
        bench.device->operate(line);
        // The button's command waits on the timeline until run, so a count taken after operate
        // still leaves its answer out.
        const std::size_t before = bench.answers.size();
        bench.run(before + 1);
        return bench.answers.back();
    };
    EXPECT_EQ(press("press").readings.size(), 0u); // on the tile the button calibrates
    bench.device->operate("sheet");

    // The operator's line counts rows from 1, a Place from 0: row=2 is {1, 1, column}.
    const auto row = press("press row=2").readings;
    ASSERT_EQ(row.size(), 4u);
    for (int column = 0; column < 4; ++column)
        expectPatch(bench, row[column], {1, 1, column});

    // From right to left the columns come as 3, 2, 1, 0. One extra reading is put in front and one
    // dropped at the end, which leaves four: the extra one, then columns 3, 2 and 1, or 4 - i.
    const auto back = press("press page=2 row=1 dir=rl extra=1 drop=1").readings;
    ASSERT_EQ(back.size(), 4u);
    for (int i = 1; i < 4; ++i)
        expectPatch(bench, back[i], {2, 0, 4 - i});
    EXPECT_EQ(bench.device->record().text("LastScanningDirection"), "RightToLeft");

    // Where the last row has no patches it reads the grey that is printed there.
    const auto last = press("press page=2 row=3").readings;
    ASSERT_EQ(last.size(), 4u);
    expectPatch(bench, last[0], {2, 2, 0});
    EXPECT_NEAR(last[3].colors[0].values[10], 0.65, 0.001);
    EXPECT_EQ(press("press page=3 row=1").code, StripNotRead);
}

// The page: it wants every row forward, then backward, rejects one of the backward passes, and names its verdicts with
// the indicator light and the scanning direction.
TEST(Spectrophotometer, IsDrawnOverAWholeChartInBothDirections) {
    Bench bench({.name = "Sondor"}, true);
    const auto set = [&](const char* key, const char* value) {
        bench.send("SetAttribute", {{"key", key}, {"value", value}});
    };
    std::vector<int> rows;
    bool rejected = false;
    bench.onAnswer = [&](const Answer& answer) {
        // Answers to the attributes that are set below come here, too; they carry no readings and
        // must not be taken for a row.
        if (answer.readings.empty())
            return;
        const int row = int(rows.size());
        // The count of accepted rows tells which one is due: with 4 accepted it is page 2, row 1.
        // A backward pass is expected to have column 0 in front as well.
        const Place first{row / 3 + 1, row % 3, 0};
        const std::size_t lamps = expectPatch(bench, answer.readings.front(), first);
        // One lamp means the forward pass, after which the backward one is asked for. A backward
        // pass brings three lamps; that of the second row is refused once, because exchange
        // returns the old flag and sets it, and && leaves the flag alone for other rows. The
        // refused row is then asked for in direction 1 again.
        if (lamps == 1) {
            set("ScanningDirection", "2");
        } else if (row == 1 && !std::exchange(rejected, true)) {
            set("ScanningDirection", "1");
            set("IndicatorLed", "MeasureFailed");
        } else {
            rows.push_back(int(lamps));
            set("IndicatorLed", "MeasureSucceeded");
            set("ScanningDirection", "1");
        }
    };
    bench.ask("Calibrate");
    bench.ask("SetMode", {{"Mode", "ScanningReflectanceDual"}});
    bench.run();
    EXPECT_EQ(rows, std::vector<int>(6, 3));
}

TEST(Spectrophotometer, LooksForTheRowThatThePageWants) {
    Bench bench({.name = "Sondor"}, true);
    std::vector<Reading> firsts;
    bench.onAnswer = [&](const Answer& answer) {
        if (answer.readings.empty())
            return;
        firsts.push_back(answer.readings.front());
        // Two signs for a wrong row move the operator on until it draws the third row, {1, 2, 0}.
        // From then on there is no sign, and that row comes again until the time of the run is up.
        if (firsts.size() < 3)
            bench.send("SetAttribute", {{"key", "IndicatorLed"}, {"value", "MeasureWrongRow"}});
    };
    bench.ask("Calibrate");
    bench.ask("SetMode", {{"Mode", "ScanningReflectance"}});
    bench.run();
    ASSERT_GT(firsts.size(), 3u); // without a sign the row is drawn again
    expectPatch(bench, firsts[2], {1, 2, 0});
    expectPatch(bench, firsts.back(), {1, 2, 0});
}

TEST(Spectrophotometer, GoesOnWithTheNextChart) {
    Bench bench({.name = "Sondor"}, true);
    int rows = 0;
    bench.onAnswer = [&](const Answer& answer) {
        if (answer.readings.empty())
            return;
        ++rows;
        bench.send("SetAttribute", {{"key", "IndicatorLed"}, {"value", "MeasureSucceeded"}});
    };
    bench.ask("Calibrate");
    bench.ask("SetMode", {{"Mode", "ScanningReflectance"}});
    bench.run();
    EXPECT_EQ(rows, 6);
    // The operator keeps looking for a new chart after the two pages of three rows, so the next
    // run finds this one and adds its single row.
    bench.printChartOfOnePage();
    bench.run();
    EXPECT_EQ(rows, 7);
    bench.ask("SetMode", {{"Mode", "SingleEmission"}}); // nobody presses it on the screen
    const std::size_t before = bench.answers.size();
    bench.run();
    EXPECT_EQ(bench.answers.size(), before);
}

TEST(Spectrophotometer, FirstGenerationGoesOnWithoutSigns) {
    Bench bench({.name = "Sondor", .generation = 1, .ultravioletCut = true}, true);
    bench.ask("Calibrate"); // in the mode for single patches
    bench.run();
    std::size_t readings = 0;
    for (const Answer& answer : bench.answers)
        for (const Reading& reading : answer.readings) {
            EXPECT_EQ(reading.colors.front().attributes.at("Illumination"), "M2");
            ++readings;
        }
    EXPECT_EQ(readings, 21u);
}

// --- Table

TEST(Table, MeasuresEveryPageBetweenItsCorners) {
    Bench bench({.name = "Gantrel"}, true);
    bench.ask("Calibrate");
    for (int page = 1; page <= 2; ++page) {
        bench.answers.clear();
        // The operator takes the foil as the sign to go to the corners. The attribute's own answer
        // is number 0, the corners are 1 to 3.
        bench.ask("SetAttribute", {{"key", "EnableElectrostaticFoil"}, {"value", "yes"}});
        bench.run();
        ASSERT_EQ(bench.answers.size(), 4u);
        const auto corner = [&](int i, const char* axis) {
            return std::stod(bench.answers[i].readings[0].colors[0].attributes.at(axis));
        };
        // Three rows of 8 make 24 in y, four columns of 9 make 36 in x.
        EXPECT_NEAR(corner(2, "y") - corner(1, "y"), 3 * 8, 1e-3);
        EXPECT_NEAR(corner(3, "x") - corner(2, "x"), 4 * 9, 1e-3);

        bench.answers.clear();
        bench.ask("SetMode", {{"Mode", page == 1 ? "ScanningReflectance" : "ScanningReflectanceDual"}});
        bench.ask("Measure", {{"ChartNumberOfRows", "3"}, {"ChartNumberOfMeasurementsPerSpot", "0"}});
        bench.run();
        ASSERT_EQ(bench.answers.size(), 4u); // the mode, then one answer for each row
        std::set<Place> places;
        for (const Answer& answer : bench.answers)
            for (const Reading& reading : answer.readings) {
                places.insert(placeOf(reading, page));
                EXPECT_EQ(expectPatch(bench, reading, placeOf(reading, page)), page == 1 ? 1u : 3u);
            }
        EXPECT_EQ(places.size(), page == 1 ? 12u : 9u);
    }
}

TEST(Table, StopsWhenItIsTold) {
    Bench bench({.name = "Gantrel"});
    bench.ask("Calibrate");
    bench.ask("Measure", {{"ChartNumberOfRows", "3"}, {"ChartNumberOfMeasurementsPerSpot", "0"}});
    bench.ask("CancelMeasure");
    bench.run();
    // ask returns with the first row's answer, so two rows are still due when the cancel comes.
    // The log ends with CancelMeasure although the run goes on: those rows don't arrive.
    EXPECT_EQ(bench.log, (std::vector<std::string>{"status", "status", "Calibrate", "Measure", "CancelMeasure"}));
    bench.answers.clear();
    // Rows count from 0 here, unlike in the operator's lines, so row 1 is the second one.
    bench.ask("Measure", {{"ChartRowToScan", "1"}, {"ChartNumberOfMeasurementsPerSpot", "2"}});
    bench.run();
    ASSERT_EQ(bench.answers.size(), 1u);
    EXPECT_EQ(placeOf(bench.answers[0].readings[0], 1), (Place{1, 1, 0}));
}

TEST(Table, BeginsANewChartWithItsFirstPage) {
    Bench bench({.name = "Gantrel"});
    bench.ask("Calibrate");
    const Texts row{{"ChartRowToScan", "2"}, {"ChartNumberOfMeasurementsPerSpot", "1"}};
    ASSERT_EQ(bench.ask("Measure", row), Done); // the last row: page 2 comes
    ASSERT_EQ(bench.ask("Measure", row), Done);
    ASSERT_EQ(bench.answers.back().readings.size(), 1u);
    ASSERT_EQ(bench.ask("Measure", row), Done); // and page 1 again
    bench.printChartOfOnePage();
    // Page 2 would be next on the table, but the new chart has no such page; a reading shows that
    // the count of pages began again.
    EXPECT_EQ(bench.ask("Measure", {{"ChartRowToScan", "0"}, {"ChartNumberOfMeasurementsPerSpot", "1"}}), Done);
    EXPECT_EQ(bench.answers.back().readings.size(), 1u);
}

// --- Chart reader

TEST(ChartReader, ReadsAPageOnceForEachLamp) {
    Bench bench({.name = "Feedra"}, true);
    ASSERT_EQ(bench.ask("SetAttributes", {{"keys", "ChartType,IlluminationMode"}, {"values", "BarcodeChartInfo,0"}}),
              Done);
    ASSERT_EQ(bench.ask("Prescan"), Done);
    EXPECT_EQ(bench.device->record().text("BarCodeText"), "1 chart");
    EXPECT_EQ(bench.device->record().text("ChartNumberOfRows"), "3");
    bench.ask("SetMode", {{"Mode", "ScanningReflectanceDual"}});
    bench.answers.clear();
    bench.ask("Measure");
    bench.run();
    std::vector<std::string> lamps;
    for (const Answer& answer : bench.answers) {
        lamps.push_back(answer.readings.front().colors.front().attributes.at("Illumination"));
        for (const Reading& reading : answer.readings)
            EXPECT_EQ(expectPatch(bench, reading, placeOf(reading, 1)), 1u);
    }
    // The lamps follow one another with two answers apiece, so the page is gone through under one
    // lamp before the next begins.
    EXPECT_EQ(lamps, (std::vector<std::string>{"M0", "M0", "M2", "M2", "M1", "M1"}));
    // The next page is in by now, and comes back when its run is cancelled.
    for (const bool isCancelled : {false, true}) {
        if (isCancelled) {
            ASSERT_EQ(bench.ask("CancelMeasure"), Done);
            bench.run();
        }
        ASSERT_EQ(bench.ask("Prescan"), Done);
        EXPECT_EQ(bench.device->record().text("BarCodeText"), "2 chart");
    }
}

TEST(ChartReader, BeginsANewChartWithItsFirstPage) {
    Bench bench({.name = "Feedra"}, true);
    bench.ask("Measure");
    bench.run(); // page 2 is in by now
    bench.printChartOfOnePage();
    EXPECT_EQ(bench.ask("Prescan"), Done);
    EXPECT_EQ(bench.device->record().text("BarCodeText"), "1 chart");
    EXPECT_EQ(bench.ask("Measure"), Done);
}

TEST(ChartReader, RefusesWhatItCannotRead) {
    Bench bench({.name = "Feedra"});
    const Texts native{{"keys", "ChartType,ChartNumberOfRows,ChartNumberOfColumns"}, {"values", "Native,3,5"}};
    EXPECT_EQ(bench.ask("Prescan"), NoChart);
    EXPECT_EQ(bench.ask("Measure"), NoChart);
    bench.device->operate("insert page=2");
    // The attributes announce 3 rows and 5 columns, while the chart's pages have 4 columns, so the
    // marks aren't found.
    EXPECT_EQ(bench.ask("SetAttributes", native), Done);
    EXPECT_EQ(bench.ask("Prescan"), MarksNotFound);
    EXPECT_EQ(bench.ask("SetAttributes", {{"keys", "a,b"}, {"values", "1"}}), InvalidArgument);
}

// --- Colorimeter

TEST(Colorimeter, IsTurnedWhenThePageFlashes) {
    Bench bench({.name = "lucern3"}, true);
    const Texts wrongPlace{{"LEDConfig", "FLASH"}, {"LEDOffTime", "0.1"}, {"LEDOnTime", "0.1"}};
    bench.ask("SetLED", wrongPlace);
    // Two flashes before the operator has acted turn the instrument once, not there and back. The
    // next one, after a run, turns it back.
    bench.ask("SetLED", wrongPlace);
    bench.run();
    EXPECT_EQ(bench.device->record().mode, "SingleAmbientLight");
    bench.ask("SetLED", wrongPlace);
    bench.run();
    EXPECT_EQ(bench.device->record().mode, "SingleEmission");
}

// --- All

TEST(Instruments, AreSilentOnceUnplugged) {
    for (const char* name : {"Sondor", "Gantrel", "Feedra", "lucern3"}) {
        Bench bench({.name = name}, true);
        bench.send("Calibrate");
        bench.send("Measure");
        // What was logged on sending doesn't count; from here on the two pending commands must
        // stay without an answer, and unplugging shows as a single status.
        bench.log.clear();
        bench.device->operate("unplug");
        bench.run();
        EXPECT_EQ(bench.log, std::vector<std::string>{"status"}) << name;
        bench.device->operate("plug");
        EXPECT_TRUE(bench.device->attached());
    }
}

// --- Charts

TEST(Sheet, ReadsChartDocuments) {
    const Folder folder;
    const auto object = [](const std::string& colors, int page, int row, int column) {
        return "<x:Object ObjectType='Target' Name='a' Id='c1'><x:DeviceColorValues>" + colors +
               "</x:DeviceColorValues><x:TagCollection Name='Location'><x:Tag Name='Column' Value='" +
               std::to_string(column) + "'/><x:Tag Name='Page' Value='" + std::to_string(page) +
               "'/><x:Tag Name='Row' Value='" + std::to_string(row) + "'/></x:TagCollection></x:Object>";
    };
    const auto document = [](const std::string& objects) {
        return "<x:CxF xmlns:x='http://colorexchangeformat.com/CxF3-core'><x:Resources><x:ObjectCollection>" + objects +
               "</x:ObjectCollection></x:Resources><x:CustomResources><r:Refrax xmlns:r='urn:r'>"
               "<r:Attribute Name='PatchSizeWidthValue' Value='7.5'/><r:Attribute Name='NumberPatchPages' Value='1'/>"
               "<r:Attribute Name='NumberPatchRows' Value='2'/><r:Attribute Name='NumberPatchColumns' Value='2'/>"
               "</r:Refrax></x:CustomResources></x:CxF>";
    };
    const std::string white =
        "<x:ColorRGB><x:MaxRange>25500</x:MaxRange><x:R>25500</x:R><x:G>25500</x:G><x:B>25500</x:B></x:ColorRGB>";
    const std::string orange = "<x:ColorCMYKPlusN><x:Cyan>10</x:Cyan><x:Magenta>0</x:Magenta><x:Yellow>0</x:Yellow>"
                               "<x:Black>0</x:Black><x:SpotColor><x:Name>Orange</x:Name><x:Percentage>50</x:Percentage>"
                               "</x:SpotColor></x:ColorCMYKPlusN>";

    const Sheet placed(folder.write("placed.txf", document(object(white, 1, 0, 0) + object(orange, 2, 3, 4))),
                       Order::Strips);
    // The places in the objects go before the layout in the attributes, which speaks of one page
    // with two rows and two columns: page 2, row 3, column 4 is kept.
    EXPECT_EQ(placed.pages(), 2);
    EXPECT_EQ(placed.patchWidth, 7.5);
    ASSERT_TRUE(placed.inks({1, 0, 0}));
    EXPECT_EQ(*placed.inks({1, 0, 0}), (std::vector<double>{0, 0, 0, 0}));
    ASSERT_TRUE(placed.inks({2, 3, 4}));
    EXPECT_EQ(*placed.inks({2, 3, 4}), (std::vector<double>{0.1, 0, 0, 0, 0.5}));

    // All patches in one place: they follow each other down the columns.
    const std::string same =
        object(white, 1, 0, 0) + object(white, 1, 0, 0) + object(orange, 1, 0, 0) + object(white, 1, 0, 0);
    for (const Order order : {Order::Strips, Order::FullStrips, Order::Pages}) {
        const Sheet unplaced(folder.write("unplaced.txf", document(same)), order);
        // With two rows the four patches go to (0,0), (1,0), (0,1) and (1,1), so orange, the
        // third, lies in row 0, column 1 and is known by its fifth ink.
        ASSERT_TRUE(unplaced.inks({1, 0, 1}));
        EXPECT_EQ(unplaced.inks({1, 0, 1})->size(), 5u);
        EXPECT_TRUE(unplaced.inks({1, 1, 1}));

        std::string endless = document(same); // a damaged one, whose pages hold 2^32 patches
        // The digit 2 after either key gives way to 65536, and 65536 * 65536 no longer fits into
        // 32 bits. The sheet must still come out with patches.
        for (const std::string key : {"Rows' Value='", "Columns' Value='"})
            endless.replace(endless.find(key) + key.size(), 1, "65536");
        EXPECT_FALSE(Sheet(folder.write("endless.txf", endless), order).empty());
    }
    EXPECT_TRUE(Sheet(folder.write("broken.txf", "<x:CxF"), Order::Strips).empty());
    EXPECT_TRUE(Sheet(folder.path / "missing", Order::Strips).empty());
    EXPECT_TRUE(Sheet(folder.write("pagezero.txt", "0 0 0 255 0 0"), Order::Strips).empty()); // pages count from 1
}

TEST(Settings, LeaveOutWhatTheFileDoesNotSay) {
    const Folder folder;
    const Settings settings = readSettings(
        folder.write("list.ini", "; comment\n[General]\nTransport = local\nSheet=Charts\n"
                                 "[Sondor]\nSerial=12x\nAttached=false\n[Monitor]\nScreen=1\n[DDCMonitor]\nScreen=2\n"
                                 "[Display]\nWhite=0.3457 0.3585\nGamma=nonsense\n"));
    EXPECT_TRUE(settings.local);
    EXPECT_EQ(settings.sheet, folder.path / "Charts");
    ASSERT_EQ(settings.instruments.size(), 1u);
    EXPECT_FALSE(settings.instruments[0].attached);
    // Serial=12x is not taken as it stands: whatever the number becomes, it holds no character but
    // digits.
    EXPECT_EQ(settings.instruments[0].serialNumber.find_first_not_of("0123456789"), std::string::npos);
    ASSERT_TRUE(settings.monitor);
    EXPECT_EQ(Monitor(*settings.monitor).name(), "Norvik KM2505 (simulated)");
    ASSERT_TRUE(settings.ddcMonitor && !settings.vendorMonitor && !settings.builtInDisplay);
    EXPECT_EQ(OtherMonitor(*settings.ddcMonitor).name(), "DDC monitor (simulated)");
    EXPECT_EQ(settings.ddcMonitor->screen, 2);
    EXPECT_EQ(settings.display.whiteY, 0.3585);
    // A value that can't be read leaves the default, just as a missing file does below for the
    // whole of the settings.
    EXPECT_EQ(settings.display.gamma, 2.2);
    const Settings none = readSettings("/nowhere");
    EXPECT_FALSE(none.local || none.monitor || none.ddcMonitor || !none.instruments.empty());
}

} // namespace
