/*
 * Presses the button of the simulated "Sondor" and checks the responses a controller hears
 * although it did not send the command. operate() hands a line to the instrument, the Client
 * records what comes back, and after() reduces it to pairs of command and code. The full response
 * objects stay in the Client, where the first test reads source and measurements from them. The
 * second test reads only attributes of the device.
 */
#include "Client.h"

#include <gtest/gtest.h>

namespace {

std::string source(const Client::Response& response) {
    const Held<YKDeviceCommandRef> command(YKDeviceCommandResponseCopyCommand(response.object.get()));
    // The text is copied into a std::string while the command is still held.
    return YKStringGetCString(YKDeviceCommandGetArgument(command.get(), kYKDeviceCommandArgSource));
}

using Heard = std::vector<std::pair<std::string, int>>;

class HandHeld : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(waitFor([&] { return client.device() != nullptr; }));
    }

    // What the instrument's user does, and the responses that follow.
    Heard after(const std::string& line, std::size_t responses) {
        // Emptied before the press, so that an answer to an earlier command is not counted.
        client.responses.clear();
        operate("Sondor", line);
        // Responses beyond the expected number that have arrived by then are kept as well, and the
        // comparison in the test fails on them.
        EXPECT_TRUE(waitFor([&] { return client.responses.size() >= responses; }));
        Heard heard;
        for (const auto& response : client.responses)
            heard.emplace_back(response.command, response.code);
        return heard;
    }

    Client client{"Sondor"};
};

TEST_F(HandHeld, TellsWhatItsButtonStarted) {
    operate("Sondor", "tile");
    EXPECT_EQ(after("press", 2), (Heard{{"BeginCalibrate", 0}, {"Calibrate", 0}}));
    EXPECT_EQ(source(client.responses[1]), "hardware");
    EXPECT_EQ(YKDeviceGetCalibrationStatus(client.device()), 1);

    client.ask("SetAttribute", {{"key", "AutoCalibratesOnButtonPress"}, {"value", "false"}});
    // With the attribute off the press is still answered twice, but Calibrate ends with 47 instead
    // of 0.
    EXPECT_EQ(after("press", 2), (Heard{{"BeginCalibrate", 0}, {"Calibrate", 47}}));
    client.ask("SetAttribute", {{"key", "AutoCalibratesOnButtonPress"}, {"value", "true"}});

    client.ask("SetMode", {{"Mode", "ScanningReflectance"}});
    EXPECT_FALSE(YKDeviceGetSoftwareMeasureAvailable(client.device()));
    // In this mode a Measure sent by software is refused with 13, while the press below starts
    // one.
    EXPECT_EQ(client.ask("Measure")->code, 13);
    operate("Sondor", "sheet");
    EXPECT_EQ(after("press row=2", 2), (Heard{{"BeginMeasure", 0}, {"Measure", 0}}));
    EXPECT_EQ(source(client.responses[0]), "hardware");
    const Held<YKMeasurementSetRef> row(YKDeviceCommandResponseCopyMeasurementSet(client.responses[1].object.get()));
    EXPECT_EQ(YKMeasurementSetGetCount(row.get()), 2);
    EXPECT_EQ(after("press row=3", 2), (Heard{{"BeginMeasure", 0}, {"Measure", 25}}));
}

// Controllers read these from the record; what is missing there, they take for something else.
TEST_F(HandHeld, PublishesItsFeaturesAsNumbers) {
    const auto* features = static_cast<YKDictionaryRef>(__YKDynamicCastHelper(
        YKDeviceGetAttributeForKey(client.device(), string("Features").get()), "YKDictionaryRef"));
    // An exact count, so a feature added to the dictionary needs a change here.
    ASSERT_EQ(YKDictionaryGetCount(features), 7);
    const auto* lamp = static_cast<YKNumberRef>(
        __YKDynamicCastHelper(YKDictionaryGetValue(features, kYKDeviceSondorFeatureHasUVLed), "YKNumberRef"));
    EXPECT_TRUE(YKNumberGetBoolValue(lamp));
    EXPECT_STREQ(YKStringGetCString(YKDeviceGetAttributeForKeyAsString(client.device(), string("DisplayName").get())),
                 "Sondor (simulated)");
}

} // namespace
