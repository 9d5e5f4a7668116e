// A small client and the plug-ins, each in its own process behind the service.
#include "Peer.h"
#include "ServiceTest.h"

#include "colorimeter/ColorimeterPlugin.h"

#include <simulation/ink.h>

using namespace testing;
using CorvaneDevice::Measurement;

namespace {

using Plugins = ServiceTest;

// Without a response the set is null, so the tests assert the number of readings before they take
// one by its index.
std::vector<Measurement> readingsOf(const Client::Response* response) {
    std::vector<Measurement> readings;
    const Held<YKMeasurementSetRef> set(response ? YKDeviceCommandResponseCopyMeasurementSet(response->object.get())
                                                 : nullptr);
    for (YKIndex i = 0; i < YKMeasurementSetGetCount(set.get()); ++i)
        readings.emplace_back(YKMeasurementSetGetMeasurementAtIndex(set.get(), i));
    return readings;
}

std::vector<double> valuesOf(const Measurement& reading, const std::string& space) {
    return reading.colorRepsentationForColorSpace(space).values();
}

// Pointwise also demands equal lengths, so a missing or surplus value fails as well as one that is
// too far off.
auto isNear(std::vector<double> values, double tolerance) {
    return Pointwise(DoubleNear(tolerance), values);
}

// The names stand in order of arrival, which lets ElementsAre check the sequence as well as the
// set.
std::vector<std::string> namesOfResponses(const Client& client) {
    std::vector<std::string> names;
    for (const auto& response : client.responses)
        names.push_back(response.command);
    return names;
}

TEST_F(Plugins, TheColorimetersMeasureTheScreen) {
    // The serial numbers differ so that a mix-up of the two instruments would show. A luminance of
    // 100 without black level or reflection makes Y exactly 100 for a white screen.
    start("[lucern2]\nSerial=77\n[pdl]\nSerial=88\n[Display]\nLuminance=100\nBlack=0\nReflection=0\n");
    const struct {
        const char *name, *displayName, *serialNumber;
        std::vector<std::string> modes;
        int screenType;
    } colorimeters[] = {
        {"Lucern", "Lucern (simulated)", "77", {"SingleAmbientLight", "SingleEmission"}, 0},
        {"pdl", "ColorPindle Tavimo (simulated)", "88", {"SingleEmission"}, 15},
    };
    for (const auto& expected : colorimeters) {
        SCOPED_TRACE(expected.name);
        User user(expected.name);
        ASSERT_TRUE(user.isServed());
        EXPECT_EQ(user.record().attributeForKey("DisplayName"), expected.displayName);
        EXPECT_EQ(user.record().serialNumber(), expected.serialNumber);
        EXPECT_EQ(user.record().modes(), expected.modes);

        // Clearing comes first so that the refusal with code 11 does not depend on a calibration
        // the instrument may have had before.
        EXPECT_EQ(user.codeOf("ClearCalibration"), 0);
        EXPECT_EQ(user.codeOf("Measure"), 11);
        // The second must not overtake the first.
        user.responses.clear();
        user.send("Calibrate");
        // The wait is for Measure alone, yet three responses must have come by then: a calibration
        // reports its beginning and its end.
        const auto white = readingsOf(user.ask("Measure", {{"SimulatedScreen", "255,255,255,1"}}));
        EXPECT_THAT(namesOfResponses(user), ElementsAre("BeginCalibrate", "Calibrate", "Measure"));
        ASSERT_EQ(white.size(), 1u);
        EXPECT_EQ(white[0].mode(), "Emissive");
        EXPECT_THAT(valuesOf(white[0], "XYZ"), isNear({95.046, 100, 108.906}, 0.01)); // D65
        // The space puts y before x. The sum X + Y + Z is 303.952, so y = 100 / 303.952 = 0.3290
        // and x = 95.046 / 303.952 = 0.3127.
        EXPECT_THAT(valuesOf(white[0], "yxY"), isNear({0.3290, 0.3127, 100}, 1e-4));

        const auto set = [&](const char* key, const char* value) {
            return user.codeOf("SetAttribute", {{"key", key}, {"value", value}});
        };
        EXPECT_EQ(set("ActiveCalibration", "22"), 0);
        EXPECT_EQ(set("ActiveCalibration", "23"), 9);
        EXPECT_EQ(set("IntegrationTime", "0.25"), 0);
        EXPECT_EQ(set("IntegrationTime", "0"), 9);
        EXPECT_EQ(set("Colour", "blue"), 9);
        // The refused values 23 and 0 must have left the accepted ones in place.
        EXPECT_EQ(user.record().attributeForKey("ActiveCalibration"), "22");
        EXPECT_EQ(user.record().attributeForKey("IntegrationTime"), "0.25");
        // The two instruments differ here: the first accepts the command, the second refuses it
        // with 15.
        EXPECT_EQ(user.codeOf("SetScreenType", {{"value", "LCD"}}), expected.screenType);
        EXPECT_EQ(user.codeOf("SetMode", {{"Mode", "SingleReflectance"}}), 7);
    }
}

TEST_F(Plugins, TheSecondGenerationMeasuresTheRoom) {
    start("[lucern2]\n[Ambient]\nLux=500\n");
    User user("Lucern");
    ASSERT_TRUE(user.isServed());
    EXPECT_EQ(user.codeOf("SetMode", {{"Mode", "SingleAmbientLight"}}), 0);
    const auto room = readingsOf(user.ask("Measure"));
    ASSERT_EQ(room.size(), 1u);
    EXPECT_EQ(room[0].mode(), "Ambient");
    EXPECT_THAT(valuesOf(room[0], "LUX"), isNear({500}, 0.01));
    // A refusal has a text besides its code, and the text is compared as it comes, braces
    // included.
    const auto* refusal = user.ask("SetDisplayMeasureType");
    ASSERT_TRUE(refusal);
    EXPECT_EQ(refusal->code, 15);
    EXPECT_STREQ(YKStringGetCString(YKDeviceCommandResponseGetMessage(refusal->object.get())), "{ERROR}");
}

// A chromaticity is a share of the sum X + Y + Z, which is zero for black. ElementsAre compares
// exactly, so a NaN from such a division would fail here.
TEST(Colorimeters, BlackWithoutAChromaticityIsBlack) {
    EXPECT_THAT(valuesOf(ColorimeterPlugin::measurementOf("Emissive", {0, 0, 0}), "XYZ"), ElementsAre(0, 0, 0));
}

TEST_F(Plugins, TheCompactSpectrophotometerFollowsDialAndButton) {
    // The chart is written before the start so that it is there when the scan at the end of the
    // test needs it.
    write(home + "/chart.txt", "1 0 0 0 0 0 0\n1 1 0 100 0 0 0\n1 0 1 0 100 0 0\n1 1 1 0 0 100 0\n");
    start("[ColorPindle]\n");
    User user("ColorPindle");
    ASSERT_TRUE(user.isServed());
    // Turning the dial acts on the simulated instrument, not on the client, so the new position
    // has to travel back into the record before the test goes on.
    const auto dial = [&](const std::string& position) {
        operate("ColorPindle", "dial " + position);
        return waitFor([&] { return user.record().attributeForKey("SensorPosition") == position; });
    };
    // Waits for two responses, the beginning and the end of what the press sets off, and returns
    // the second. The pointer leads into the user's list and is of no use after the next press,
    // which clears that list.
    const auto press = [&]() -> const Client::Response* {
        user.responses.clear();
        operate("ColorPindle", "press");
        return waitFor([&] { return user.responses.size() == 2; }) ? &user.responses[1] : nullptr;
    };
    EXPECT_EQ(user.record().attributeForKey("DisplayName"), "ColorPindle Photo (simulated)");
    EXPECT_THAT(user.record().modes(), ElementsAre("SingleReflectance", "ScanningReflectance", "SingleEmission"));
    EXPECT_EQ(user.codeOf("Measure"), 11);
    // Calibrating is refused with 31 until the dial stands on the white tile; on the tile, in
    // turn, no modes are offered.
    EXPECT_EQ(user.codeOf("Calibrate"), 31);

    ASSERT_TRUE(dial("WhiteTile"));
    EXPECT_THAT(user.record().modes(), IsEmpty());
    // Both values are accepted with 0, but they differ in effect: after "1" a press on the tile
    // ends with 47, after "Yup" it calibrates.
    EXPECT_EQ(user.codeOf("SetAttribute", {{"key", "AutoCalibratesOnButtonPress"}, {"value", "1"}}), 0);
    ASSERT_TRUE(press());
    EXPECT_EQ(user.responses[1].code, 47);
    EXPECT_EQ(user.codeOf("SetAttribute", {{"key", "AutoCalibratesOnButtonPress"}, {"value", "Yup"}}), 0);
    ASSERT_TRUE(press());
    EXPECT_THAT(namesOfResponses(user), ElementsAre("BeginCalibrate", "Calibrate"));
    EXPECT_EQ(user.record().calibrationStatus(), 1);

    ASSERT_TRUE(dial("Substrate"));
    const auto paper = readingsOf(user.ask("Measure"));
    ASSERT_EQ(paper.size(), 1u);
    // The spectrum must equal the simulated printer's bare paper to within rounding, whereas Lab,
    // which is computed from it, gets a tolerance.
    EXPECT_THAT(valuesOf(paper[0], "Spectral"), Pointwise(DoubleEq(), simulation::Printer().reflectance({})));
    EXPECT_THAT(valuesOf(paper[0], "Lab"), isNear({96, 0, 0}, 0.6));

    EXPECT_EQ(user.codeOf("SetMode", {{"Mode", "SingleAmbientLight"}}), 7);
    EXPECT_EQ(user.codeOf("SetMode", {{"Mode", "ScanningReflectance"}}), 0);
    // In scanning mode a measurement by command is refused with 13; the scan has to come from the
    // button.
    EXPECT_EQ(user.codeOf("Measure"), 13);
    const auto column = readingsOf(press());
    EXPECT_THAT(namesOfResponses(user), ElementsAre("BeginMeasure", "Measure"));
    // One pass reads two of the chart's four patches.
    ASSERT_EQ(column.size(), 2u);
    EXPECT_THAT(valuesOf(column[1], "Lab"), isNear({58.46, -37.99, -42.12}, 0.1)); // summed in steps of 5 nm

    operate("ColorPindle", "fail 6"); // a dirty tile
    ASSERT_TRUE(press());
    EXPECT_EQ(user.responses[1].code, 11);
    // The failure also costs the calibration: its status was 1 after the tile and is 0 again.
    EXPECT_EQ(user.record().calibrationStatus(), 0);
}

// The SDK opens the first instrument that it finds.
TEST_F(Plugins, TheInstrumentOnPort1IsNotThatOnPort10) {
    // The sections are numbered from 1: one attached, eight detached, and the last is 1 + 8 + 1 =
    // 10. The path ending in 1 is thus a prefix of the one ending in 10, which a careless
    // comparison would confuse.
    start(QByteArray("[ColorPindle]\n") + QByteArray("[ColorPindle]\nAttached=false\n").repeated(8) +
          "[ColorPindle]\n");
    ASSERT_TRUE(waitFor([] { return YKDeviceCenterGetDeviceByPath(center(), string("sim:ColorPindle:10").get()); }));
    Peer peer;
    peer.introduce("peer");
    // A Peer is used because it names the path with its command, so each of two instruments of the
    // same name can be addressed.
    EXPECT_EQ(peer.ask("Quit", "ColorPindle", "sim:ColorPindle:1"), 0);
    EXPECT_EQ(peer.ask("Quit", "ColorPindle", "sim:ColorPindle:10"), 23);
    EXPECT_TRUE(isLogged("Wrong pindle on bus"));
}

TEST_F(Plugins, TwoClientsShareAnInstrumentAndRespectItsLock) {
    start("[pdl]\n");
    User first("pdl");
    ASSERT_TRUE(first.isServed());
    Peer second;
    second.introduce("second");
    const auto ask = [&](const char* command) { return second.ask(command, "pdl", "sim:pdl:1"); };
    EXPECT_EQ(ask("Measure"), 0);
    // Both clients have been served by now, and still there is one host process for the
    // instrument.
    EXPECT_EQ(service.hosts().size(), 1);

    EXPECT_EQ(first.codeOf("Lock"), 0);
    // While the first client holds the lock, the other can neither measure nor take or release it,
    // but GetCommands is still answered.
    for (const char* command : {"Measure", "Lock", "Unlock"})
        EXPECT_EQ(ask(command), -1022) << command;
    EXPECT_EQ(ask("GetCommands"), 0);
    EXPECT_EQ(first.codeOf("Measure"), 0);
    EXPECT_EQ(first.codeOf("Unlock"), 0);

    EXPECT_EQ(ask("Lock"), 0);
    EXPECT_EQ(first.codeOf("Measure"), -1022);
    // The holder is known by the identifier the peer gave when it introduced itself.
    EXPECT_EQ(first.record().lockHolder(), "second");
    EXPECT_EQ(ask("Measure"), 0);
}

TEST_F(Plugins, LocksRunOutAndPollsGoOn) {
    service.setWaits("poll=0.01");
    start("[Stubborn]\nVendorID=0xFFFF\nProductID=0x99\n");
    User user("Stubborn");
    ASSERT_TRUE(user.isServed());
    std::set<std::string> holders;
    // Collects the different holders seen in the notices. Two are expected: this client, and the
    // empty name once the lock has run out without an Unlock.
    user.onNotice = [&] { holders.insert(user.record().lockHolder()); };
    EXPECT_EQ(user.codeOf("Lock"), 0);
    EXPECT_TRUE(waitFor([&] { return user.record().lockHolder().empty(); }));
    EXPECT_EQ(holders.size(), 2u);
    // Quit is sent again with each pass, and the count of polls must still rise beyond 2.
    EXPECT_TRUE(waitFor([&] { return user.ask("Quit") && std::stoi(user.record().attributeForKey("Polls")) > 2; }));
    // The client must get an answer with code 14, not silence.
    EXPECT_EQ(user.codeOf("Throw"), 14);

    const auto* table = user.ask("GetCommands");
    ASSERT_TRUE(table);
    // The answer's data decodes to a dictionary from command names to arrays of argument names.
    const auto commands =
        CorvaneDevice::adopt(YKCoderCopyDecodedObjectFromData(YKDeviceCommandResponseGetData(table->object.get())));
    const YKTypeRef arguments =
        YKDictionaryGetValue(CorvaneDevice::asDictionary(commands.get()), string("SetAttribute").get());
    EXPECT_THAT(CorvaneDevice::textsOf(CorvaneDevice::asArray(arguments)), ElementsAre("Key", "value"));
}

} // namespace
