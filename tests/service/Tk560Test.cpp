// The colour-matching instrument from a client: through the service, its plug-in, the SDK and the simulated pipes.
#include "ServiceTest.h"

#include <usbplatform/simulatedbus.h>

#include <map>

using namespace testing;
using namespace CorvaneDevice;

namespace {

using Texts = std::map<std::string, std::string>;

// Speaks to one of perhaps several instruments, and sends data too.
class Owner : public Client {
public:
    // Returns once the instrument with this number is available, so a test can send its first
    // command straight away.
    explicit Owner(int number = 1)
        : Client("tk560")
        , _path("sim:tk560:" + std::to_string(number)) {
        EXPECT_TRUE(waitFor([this] { return YKDeviceGetAvailable(record().get()); })) << _path;
    }

    // Looked up by path, since two instruments of this kind share their name.
    Device record() const { return Device(Object(YKDeviceCenterGetDeviceByPath(center(), String(_path)))); }
    std::string attribute(const char* key) const { return record().attributeForKey(key); }

    int ask(const std::string& name, const Texts& arguments = {}, const std::optional<std::string>& data = {}) {
        Command command(name);
        for (const auto& [key, value] : arguments)
            command.setArgumentForKey(value, key);
        if (data)
            YKDeviceCommandSetData(command.get(), Data::dataWithBytes(data->data(), data->size()).get());
        // Without this, await() would find an older answer to the same command.
        responses.clear();
        record().sendCommand(command);
        return await(name);
    }
    // Takes the first response of that name, including one that has already arrived, and stores it
    // for the readers below. As it sends nothing, it also serves for what the instrument's button
    // sets off.
    int await(const std::string& name) {
        const auto answer = [&] { return std::ranges::find(responses, name, &Response::command); };
        waitFor([&] { return answer() != responses.end(); });
        _answer = Object(answer() == responses.end() ? nullptr : answer()->object.get());
        return _answer ? YKDeviceCommandResponseGetCode(_answer.get()) : User::noAnswer;
    }

    // Of the last answer.
    std::optional<std::string> bytes() const {
        const Data data(Object(YKDeviceCommandResponseGetData(_answer.get())));
        // An answer without data is told apart from one with empty data.
        return data ? std::optional(std::string(data.bytes(), data.bytes() + data.length())) : std::nullopt;
    }
    Object<YKTypeRef> decoded() const {
        return adopt(YKCoderCopyDecodedObjectFromData(YKDeviceCommandResponseGetData(_answer.get())));
    }
    std::vector<Measurement> readings() const {
        const auto set = adopt(YKDeviceCommandResponseCopyMeasurementSet(_answer.get()));
        std::vector<Measurement> readings;
        for (YKIndex i = 0; i < YKMeasurementSetGetCount(set.get()); ++i)
            readings.emplace_back(YKMeasurementSetGetMeasurementAtIndex(set.get(), i));
        return readings;
    }
    std::string match(std::size_t index, const char* key = "ColorId") const {
        return readings().at(index).colorRepsentationForColorSpace("ColorInfo").attributeForKey(key);
    }

    // Asks anew and so replaces the stored answer. Each file becomes one line with a bar after
    // each field, for example "Fandeck|S1.fdk|My deck|2|396|"; a field without text leaves its
    // bar.
    std::vector<std::string> files() {
        EXPECT_EQ(ask("GetFiles"), 0);
        const auto list = decoded();
        std::vector<std::string> lines;
        for (YKIndex i = 0; i < YKArrayGetCount(asArray(list.get())); ++i) {
            const YKDictionaryRef file = asDictionary(YKArrayGetValueAtIndex(asArray(list.get()), i));
            lines.emplace_back();
            for (const char* key : {"FileType", "DeviceFileID", "Description", "VersionString", "ByteLength"})
                lines.back() += textOf(YKDictionaryGetValue(file, String(key))) + '|';
        }
        return lines;
    }

private:
    const std::string _path;
    Object<YKDeviceCommandResponseRef> _answer;
};

class Tk560 : public ServiceTest {
protected:
    static std::string fandeck() {
        QFile file(QDir::cleanPath(TEST_DATA_DIR "/../../brightfang/data/Small.cxf"));
        file.open(QFile::ReadOnly);
        return file.readAll().toStdString();
    }
    const Texts aboutFandeck{{"FileType", "Fan deck"}, {"SKU", "S1"}, {"FileID", "g1"}, {"Description", "My deck"}};
};

TEST_F(Tk560, CalibratesAndMeasuresByCommandAndByButton) {
    start("[tk560]\nSerial=5601\n");
    Owner owner;
    EXPECT_EQ(owner.record().serialNumber(), "5601");
    // Three attributes in one comparison: "1.02", "TK560" and "63000000".
    EXPECT_EQ(owner.attribute("Firmware") + owner.attribute("ModelName") + owner.attribute("FreeDiskSpace"),
              "1.02TK56063000000");
    EXPECT_EQ(owner.ask("Measure"), 11);

    // The button calibrates without a command, and the client is told of the beginning and the end
    // as if it had asked.
    operate("tk560", "tile\npress");
    // The sum of codes is compared with 0, which stands for success; several checks below do the
    // same.
    EXPECT_EQ(owner.await("BeginCalibrate") + owner.await("Calibrate"), 0);
    EXPECT_TRUE(waitFor([&] { return owner.record().softwareMeasurementAvailable(); }));

    ASSERT_EQ(owner.ask("Calibrate"), 0);
    ASSERT_EQ(owner.ask("Measure"), 0);
    EXPECT_THAT(owner.responses, SizeIs(1)); // its own calibration's messages are no news
    ASSERT_THAT(owner.readings(), SizeIs(2));
    const ColorRepresentation lab = owner.readings()[0].colorRepresentationAtIndex(1);
    EXPECT_EQ(lab.attributeForKey("Ill") + lab.attributeForKey("Obs") + lab.attributeForKey("Aperture"), "D6510Medium");
    EXPECT_THAT(lab.values(), Pointwise(DoubleNear(0.01), {62.03, -33.30, -36.21}));
    EXPECT_EQ(owner.match(0), "Cyan");
    EXPECT_EQ(owner.readings()[1].colorRepresentationAtIndex(0).colorSpace(), "ColorInfo");

    // The second of January 1970 begins 86400 seconds after the epoch, the date expected of the
    // next reading below.
    EXPECT_EQ(owner.ask("SetClock", {{"Year", "1970"}, {"Month", "1"}, {"Day", "2"}}), 0);
    operate("tk560", "sheet\npress");
    ASSERT_EQ(owner.await("BeginMeasure") + owner.await("Measure"), 0);
    EXPECT_EQ(owner.match(0), "Magenta");

    // Index 0 is not the latest reading: once it is deleted, the list begins with Magenta, the one
    // just made.
    EXPECT_EQ(owner.ask("DeleteMeasurementAtIndex", {{"index", "0"}}), 0);
    ASSERT_EQ(owner.ask("GetMeasurements"), 0);
    EXPECT_EQ(owner.match(0) + owner.match(0, "DateSince1970"), "Magenta86400.000000");
    EXPECT_EQ(owner.ask("GetMeasurementImageAtIndex", {{"index", "0"}}), 0);
    EXPECT_THAT(owner.bytes(), Optional(SizeIs(20000)));
    EXPECT_EQ(owner.ask("DeleteAllMeasurements"), 0);
    EXPECT_EQ(owner.ask("GetMeasurementImageAtIndex"), 10);

    // A failure set this way is used up by one call: the first Measure fails and the second
    // succeeds.
    operate("tk560", "fail 7835 3302");
    EXPECT_EQ(owner.ask("Measure"), 21);
    EXPECT_EQ(owner.ask("Measure"), 0);
    operate("tk560", "event 2206\nevent 2255");
    EXPECT_EQ(owner.await("Calibrate"), 5);
    EXPECT_EQ(owner.attribute("Preview"), "true");

    // With its instrument gone, the plug-in's host must end by itself.
    service.simulate("[tk560]\nAttached=false\n");
    EXPECT_TRUE(waitFor([&] { return service.hosts().isEmpty(); }));
}

TEST_F(Tk560, CalibrationsInARowAreNoNewsAndEnd) {
    start("[tk560]\n");
    Owner owner;
    constexpr int commands = 4;
    // The commands are sent without waiting for answers, so that they stand in a row at the
    // plug-in.
    for (int command = 0; command < commands; ++command)
        owner.record().sendCommand(Command("Calibrate"));
    const auto answers = [&](const char* name) {
        return std::ranges::count(owner.responses, std::string(name), &Client::Response::command);
    };
    ASSERT_TRUE(waitFor([&] { return answers("Calibrate") == commands; }));
    operate("tk560", "tile\npress");
    ASSERT_TRUE(waitFor([&] { return answers("Calibrate") > commands; }));
    // One beginning for each of the four commands and one for the button make 5. More would mean
    // that the instrument's own messages about commanded calibrations were taken for news.
    EXPECT_EQ(answers("BeginCalibrate"), commands + 1);
    EXPECT_TRUE(waitFor([&] { return owner.record().calibrationStatus() == 1; }));

    operate("tk560", "event 2252"); // it begins, and then the instrument restarts
    // The status is -1 while a calibration runs. The restart means its end will not be reported,
    // and the status must not stay there.
    ASSERT_TRUE(waitFor([&] { return owner.record().calibrationStatus() == -1; }));
    EXPECT_EQ(owner.ask("Reboot"), 0);
    EXPECT_TRUE(waitFor([&] { return owner.record().calibrationStatus() != -1; }));
}

TEST_F(Tk560, ACalibrationThatBeginsAndFailsIsReportedOnceAndLeavesTheFormerOne) {
    start("[tk560]\n");
    Owner owner;
    ASSERT_EQ(owner.ask("Calibrate"), 0);
    operate("tk560", "fail 7818 3301"); // it agrees, and does nothing
    ASSERT_EQ(owner.ask("Calibrate"), 0);
    // The accepted Calibrate has left its own responses, which await() would otherwise take for
    // the failure.
    owner.responses.clear();
    operate("tk560", "event 2252\nevent 2255");
    EXPECT_EQ(owner.await("Calibrate"), 5);
    // The calibration from the start of the test must still hold, and the measurement after it
    // must bring no second report of the failure.
    EXPECT_EQ(owner.record().calibrationStatus(), 1);
    EXPECT_EQ(owner.ask("Measure"), 0);
    EXPECT_THAT(owner.responses, SizeIs(1));
}

TEST_F(Tk560, AReadingThatNeverComesIsNotAnsweredWithTheOneBefore) {
    start("[tk560]\n");
    Owner owner;
    ASSERT_EQ(owner.ask("Calibrate") + owner.ask("Measure"), 0);
    operate("tk560", "fail 7835 3301"); // it agrees, and does nothing
    // Sent without waiting, because its reading will not come yet. The next Measure finds this one
    // pending and is answered with 6.
    owner.record().sendCommand(Command("Measure"));
    EXPECT_EQ(owner.ask("Measure"), 6);

    operate("tk560", "press"); // whatever reading comes next is the first command's
    // Removes the answer with code 6, so that await() sees the late one.
    owner.responses.clear();
    ASSERT_EQ(owner.await("Measure"), 0);
    // The reading before the failure must not turn up here; Magenta shows that this one is new.
    EXPECT_EQ(owner.match(0), "Magenta");
}

TEST_F(Tk560, AReadingThatNeverComesIsGivenUp) {
    // Shortens the time the plug-in waits for a reading, so that the first Measure below ends with
    // 6 within the test's patience.
    service.setWaits("reading=0.05");
    start("[tk560]\n");
    Owner owner;
    ASSERT_EQ(owner.ask("Calibrate"), 0);
    // Two failures in a row, one for each Measure: the first is accepted without effect, the
    // second is refused.
    operate("tk560", "fail 7835 3301\nfail 7835 3302");
    EXPECT_EQ(owner.ask("Measure"), 6);
    EXPECT_EQ(owner.ask("Measure"), 21); // the instrument is asked again
}

TEST_F(Tk560, KeepsSettingsAndItsSyncMode) {
    start("[tk560]\n");
    Owner owner;
    EXPECT_EQ(owner.ask("SetDeltaE", {{"DEWeightFactorL", "1.5"}}), 0);
    // The factor that was not given reads as zero.
    EXPECT_EQ(owner.attribute("DEWeightFactorL") + " " + owner.attribute("DEWeightFactorC"), "1.500000 0.000000");
    EXPECT_EQ(owner.ask("Calibrate") + owner.ask("BeginSync") + owner.ask("SetSyncImage", {}, "BM"), 0);
    EXPECT_EQ(owner.attribute("IsInSync"), "true");
    // What each command answers during a sync. SetSyncImage appears again because it is sent
    // without data here, unlike above.
    const std::pair<const char*, int> refusals[] = {{"Calibrate", 5}, {"Measure", 13}, {"HiddenClean", 15},
                                                    {"SetMode", 4},   {"Upload", -1},  {"SetSyncImage", -2},
                                                    {"Download", 38}, {"Other", 15}};
    for (const auto& [command, code] : refusals)
        EXPECT_EQ(owner.ask(command), code) << command;
    // The calibration made before the sync must still hold after it.
    EXPECT_EQ(owner.ask("EndSync") + owner.ask("Measure"), 0);

    ASSERT_EQ(owner.ask("GetCommands"), 0);
    const auto commands = owner.decoded();
    EXPECT_THAT(textsOf(asArray(YKDictionaryGetValue(asDictionary(commands.get()), String("DeleteFile")))),
                ElementsAre("FileID", "DeviceFileID"));
    // The command works, as the test of the files shows, but the list given to clients leaves it
    // out.
    EXPECT_FALSE(YKDictionaryGetValue(asDictionary(commands.get()), String("HiddenClean")));
}

TEST_F(Tk560, MovesFilesAndTellsOfBrokenTransfers) {
    start("[tk560]\n");
    Owner owner;
    // Both are refused with 13: the first for its file type, the second because its content is no
    // fan deck.
    EXPECT_EQ(owner.ask("Upload", {{"FileType", "CSVFile"}}, "x"), 13);
    EXPECT_EQ(owner.ask("Upload", aboutFandeck, "no document"), 13);
    operate("tk560", "fail 7720 3302"); // a first opening may fail
    ASSERT_EQ(owner.ask("Upload", aboutFandeck, fandeck()), 0);
    ASSERT_EQ(owner.ask("Download", {{"filename", "S1.fdk"}}), 0);
    // The file is named after the SKU, and what comes back is not the document that was sent but
    // the instrument's own format, which begins with "fndk".
    EXPECT_THAT(owner.bytes(), Optional(AllOf(StartsWith("fndk"), SizeIs(396))));
    EXPECT_EQ(owner.ask("SetPreferredFandeck", {{"DeviceFileID", "S1.fdk"}}) + owner.ask("GetPreferredFandeck"), 0);
    EXPECT_EQ(textOf(owner.decoded().get()), "S1.fdk");

    const Texts sound{{"FileType", "EndSound"}, {"Description", "Bell"}, {"VersionString", "Version 2.10 beta"}};
    // Breaks the transfer midway: the entry exists afterwards but has neither the new description
    // nor a version. Sending the file again must mend both.
    operate("tk560", "fail 7723 3306");
    EXPECT_EQ(owner.ask("Upload", sound, std::string(9000, 's')), 25);
    EXPECT_THAT(owner.files(), IsSupersetOf({"Fandeck|S1.fdk|My deck|2|396|", "EndSound|EndSound.wav|EndSound||-1|"}));
    EXPECT_EQ(owner.ask("Upload", sound, std::string(9000, 's')), 0);
    // The version is the number within the text: "Version 2.10 beta" becomes 2.10.
    EXPECT_THAT(owner.files(), Contains("EndSound|EndSound.wav|Bell|2.10|-1|"));

    operate("tk560", "fail 7722 3306");
    EXPECT_EQ(owner.ask("Download", {{"filename", "S1.fdk"}}), 25);
    // A broken download must not hand over the part that did arrive.
    EXPECT_EQ(owner.bytes(), std::nullopt);

    EXPECT_EQ(owner.ask("DeleteFile", {{"FileID", "g1"}, {"DeviceFileID", "S1.fdk"}}), 0);
    EXPECT_THAT(owner.files(), AllOf(SizeIs(11), Not(Contains(HasSubstr("S1")))));
    // Removes two more files, from 11 to 9, and the recorder's file can then no longer be
    // downloaded.
    EXPECT_EQ(owner.ask("HiddenClean"), 0);
    EXPECT_THAT(owner.files(), SizeIs(9));
    EXPECT_EQ(owner.ask("Download", {{"filename", "MeasurementRecorder.csv"}}), 34);
}

TEST_F(Tk560, TwoInstrumentsHaveAPluginEach) {
    start("[tk560]\nSerial=5601\n[tk560]\nSerial=5602\n");
    Owner first(1), second(2);
    EXPECT_EQ(first.record().serialNumber() + second.record().serialNumber(), "56015602");

    // The number after the colon picks the second instrument, so the first must not notice the
    // failure.
    operate("tk560:2", "fail 7712 3306");
    // The version stands at the start of the firmware, and the filler makes the file 9005 bytes
    // long.
    const std::string firmware = "2.10 " + std::string(9000, 'f');
    EXPECT_EQ(second.ask("Upload", {{"FileType", "Firmware"}}, firmware), 25);
    EXPECT_EQ(second.ask("Upload", {{"FileType", "Firmware"}}, firmware) + second.ask("Reboot"), 0);
    EXPECT_EQ(first.ask("Upload", aboutFandeck, fandeck()), 0);
    // The lists must show that each upload reached its own instrument: the first keeps firmware
    // 1.02 and the second has no fan deck.
    EXPECT_THAT(first.files(),
                AllOf(Contains(HasSubstr("S1.fdk")), Contains("Firmware|Firmware.bin|Firmware|1.02|-1|")));
    EXPECT_THAT(second.files(), AllOf(Not(Contains(HasSubstr("S1.fdk"))), Contains("Firmware|Firmware.bin||2.10|-1|")));

    for (Owner* owner : {&second, &first}) {
        ASSERT_EQ(owner->ask("Calibrate") + owner->ask("Measure"), 0);
        EXPECT_EQ(owner->match(0), "Cyan");
    }
}

TEST_F(Tk560, LosesNothingToAMistakenCommand) {
    start("[tk560]\n");
    Owner owner;
    // Each of these could turn into index 0 if read carelessly: a text without digits parses as 0,
    // and 65536, 4294967296 and -65536 have nothing but zeros in their lower 16 bits. The first
    // measurement would then be deleted.
    for (const char* index : {"", "last", "65536", "4294967296", "-65536"})
        EXPECT_EQ(owner.ask("DeleteMeasurementAtIndex", {{"index", index}}), 13) << index;
    EXPECT_EQ(owner.ask("Upload", {{"FileType", "Firmware"}}, ""), 13);
    ASSERT_EQ(owner.ask("GetMeasurements"), 0); // which the boot loader would refuse
    EXPECT_THAT(owner.readings(), SizeIs(1));

    operate("tk560", "fail 7820 33FF"); // no answer: the client must not take the list for all there is
    EXPECT_EQ(owner.ask("GetMeasurements"), 3);
}

// The one that is left takes the other's place in the SDK, and nobody has it open.
TEST_F(Tk560, APluginDoesNotGoOnWithAnotherInstrument) {
    // Puts off the restart of a dead host for longer than the test runs, so the second instrument
    // stays without one.
    service.setWaits("restart=1000");
    start("[tk560]\nSerial=5601\n[tk560]\nSerial=5602\n");
    {
        const Owner first(1), second(2);
        // Ends the second instrument's host, which leaves that instrument attached but not open.
        second.record().sendCommand(Command("DieAQuickDeath"));
        ASSERT_TRUE(waitFor([&] { return service.hosts().size() == 1; }));
    }
    Owner first(1);
    operate("tk560", "unplug");
    // The plug-in may notice the loss through a failed command or through the SDK's message in the
    // log, so either will do.
    ASSERT_TRUE(waitFor([&] { return first.ask("GetPreferredFandeck") != 0 || service.logs().contains("flag = 1"); }));
    // A success here would mean that the command had reached the other instrument.
    for (const char* command : {"DeleteAllMeasurements", "Calibrate"})
        EXPECT_NE(first.ask(command), 0) << command;
    service.simulate("[tk560]\nSerial=5601\nAttached=false\n[tk560]\nSerial=5602\n");
    EXPECT_TRUE(waitFor([&] { return service.hosts().isEmpty(); }));
}

TEST_F(Tk560, APluginLetsGoOfTheInstrumentThatIsNotItsOwn) {
    // Tries to open the instrument from the test's own process, past the service. The connection
    // goes with the lambda's return, so the attempt does not hold it.
    const auto isFirstFree = [] {
        std::unique_ptr<usb::Connection> connection;
        usb::makeSimulatedBus(std::getenv("YK_SIMULATED_INSTRUMENTS"))->open("sim:tk560:1", connection);
        return connection && connection->openInterface() == usb::Success;
    };
    service.setWaits("restart=1000");
    start("[tk560]\n[tk560]\nAttached=false\n");
    const Owner first(1);
    // While its plug-in runs, the first instrument cannot be opened by others.
    EXPECT_FALSE(isFirstFree());
    first.record().sendCommand(Command("DieAQuickDeath"));
    ASSERT_TRUE(waitFor([&] { return service.hosts().isEmpty(); }));

    // The first instrument's host is dead and not yet due for a restart, so if the instrument is
    // taken now, the second one's plug-in must have kept it.
    service.simulate("[tk560]\n[tk560]\n");
    const Owner second(2);
    EXPECT_TRUE(isFirstFree());
}

} // namespace
