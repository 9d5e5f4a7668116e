/*
 * Plays events into a simulated instrument and checks which messages the SDK sends, in what order,
 * and what it permits meanwhile. Messages arrive on the SDK's thread, so a test waits with heard()
 * or a future before it looks at results. Whatever onMessage is to do is set before listen(),
 * since the handler reads it from then on without a lock.
 */
#include "Rig.h"

#include <future>
#include <thread>

using testing::ElementsAre;

using Messages = OpenRig;

TEST_F(Messages, AccompanyCalibratingAndMeasuring) {
    listen();
    // Refused before calibration, and without a message: the exact list below begins with the
    // calibration.
    EXPECT_EQ(BQ_TriggerMeasurement(device, BQ_ApertureSmall), BQ_Refused);
    ASSERT_EQ(BQ_CalibrateDevice(device), 0);
    ASSERT_EQ(BQ_TriggerMeasurement(device, BQ_ApertureAuto), 0);
    ASSERT_TRUE(heard(eMeasurementComplete));
    EXPECT_THAT(messages(),
                ElementsAre(eCalibrationStarted, eCalibrationFinished, eMeasurementStarted, eMeasurementComplete));

    float underA[3], underD65[3];
    BQ_ApertureType aperture = 0;
    ASSERT_EQ(BQ_GetLab(device, underA, underD65, &aperture), 0);
    EXPECT_EQ(aperture, BQ_ApertureAuto);
    EXPECT_NEAR(underD65[0], 62, 1); // cyan ink, which is darker under a lamp
    EXPECT_LT(underA[0], underD65[0] - 3);

    std::uint32_t count = 0;
    ASSERT_EQ(BQ_GetMultiColorData(device, &count, nullptr), 0);
    std::vector<BQ_MultiColorEntry> matches(count);
    ASSERT_EQ(BQ_GetMultiColorData(device, &count, matches.data()), 0);
    EXPECT_STREQ(matches.at(0).ColorId, "Cyan");
    EXPECT_STREQ(matches.at(1).DeviceFileID, "Tints.fdk");
}

TEST_F(Messages, AreMappedFromEvents) {
    listen();
    for (const char* event :
         {"1", "2", "100", "2201", "2202", "2204", "2207", "2209", "2211", "2227", "2250", "2258", "2208"})
        operate(std::string("event ") + event);
    // 2208 is sent last because its 22 comes from no other event here: once it is heard, the
    // twelve before it have arrived too.
    ASSERT_TRUE(heard(22));
    EXPECT_THAT(messages(), ElementsAre(0, 1, 99, 0, 99, 7, 10, 99, 32, 45, 13, 21, 22));
}

TEST_F(Messages, TellOfUnpluggingAndPluggingIn) {
    onMessage = [&](BQ_DeviceMessage message) {
        if (message == eDeviceButtonPressed)
            operate("unplug");
        // The handler has recorded the message before this throws, and the disconnection must
        // still come through afterwards.
        throw std::runtime_error("of no consequence");
    };
    listen();
    operate("event 1");
    ASSERT_TRUE(heard(eDeviceDisconnected));
    EXPECT_EQ(BQ_CalibrateDevice(device), BQ_NotConnected);

    BQ_RemoveDeviceMessageHandler(nullptr);
    static std::promise<std::string> arrival;
    arrival = {};
    BQ_AddDeviceMessageHandler([](BQ_DeviceMessage message, const char* text, unsigned value,
                                  void*) { arrival.set_value(std::to_string(message) + text + std::to_string(value)); },
                               nullptr);
    operate("plug");
    EXPECT_EQ(arrival.get_future().get(), "4unknown0");
    EXPECT_EQ(BQ_CalibrateDevice(device), 0);
}

TEST_F(Messages, AHandlerCannotWaitForItself) {
    std::promise<std::vector<BQ_ResultType>> results;
    onMessage = [&](BQ_DeviceMessage) {
        results.set_value(
            {BQ_RemoveDeviceMessageHandler(nullptr), BQ_SetOption("Reset", "All"), BQ_CalibrateDevice(0)});
    };
    listen();
    operate("event 1");
    EXPECT_THAT(results.get_future().get(), ElementsAre(13, 13, 4001));
    // onMessage refers to results on this stack, so the handler goes before the test returns.
    BQ_RemoveDeviceMessageHandler(nullptr);
}

// The event thread waits for room in the queue, and holds its instrument meanwhile.
class BlockedHandler : public OpenRig {
protected:
    BlockedHandler() {
        // share() makes the future copyable, which std::function demands. The first message blocks
        // here; once release is set, later ones pass straight through.
        onMessage = [released = release.get_future().share()](BQ_DeviceMessage) { released.wait(); };
        listen();
        operate("event 1");
        EXPECT_TRUE(heard(eDeviceButtonPressed));
        for (int i = 0; i < 50; ++i)
            operate("event 2");
    }
    void awaitEventsRead(int count) {
        while (eventsRead < count)
            std::this_thread::yield();
    }

    // Its destructor wakes the waiting handler even if a test ends early, and runs before ~Rig
    // resets the SDK.
    std::promise<void> release;
};

TEST_F(BlockedHandler, TheEventThreadMayBeTheLastToHoldItsInstrument) {
    // One press and fifty releases make 51 reads.
    awaitEventsRead(51);
    operate("unplug");
    while (BQ_IsConnected() == 0)
        std::this_thread::yield();
    release.set_value();
    EXPECT_TRUE(heard(eDeviceButtonReleased, 50));
    EXPECT_TRUE(heard(eDeviceDisconnected));
    awaitAllClosed();
}

TEST_F(BlockedHandler, ResettingEverythingReleasesTheEventThread) {
    operate("event 2");
    awaitEventsRead(52);
    // set_value throws when called twice, so only one command may be answered until tamper is
    // cleared.
    tamper = [&](std::uint16_t, Bytes&) { release.set_value(); }; // at the reset's farewell to the instrument
    EXPECT_EQ(BQ_SetOption("Reset", "All"), 0);
    tamper = {};
    awaitAllClosed();
    EXPECT_EQ(BQ_IsConnected(), 0);
}
