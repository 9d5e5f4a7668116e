/*
 * Checks how the device center passes on what instruments post, with the test playing both sides.
 * An Instrument edits its own record and posts it; Clients registered under its name hear of it in
 * a later pass of the center's loop, here mostly a call of YKDeviceCenterRunLoopOnce(). The tests
 * cover late observers, passes nested in a callback, observers that leave during delivery, and
 * commands that travel to a server and back. Clients are declared before the Instrument, so they
 * still listen when its destructor announces the end.
 */
#include "Client.h"

#include <QTimer>
#include <gtest/gtest.h>

#include <numeric>

namespace {

// An instrument that the test itself publishes.
class Instrument {
public:
    explicit Instrument(const std::string& name, const std::string& path = "test:1")
        : record(YKDeviceCreate()) {
        YKDeviceSetName(record.get(), string(name).get());
        set("DevicePath", path);
    }
    // The pass delivers the closing before the test goes on, so observers hear it here and the
    // next test does not find the device. Hooks such as onNotice run once more at this point and
    // must cope with that.
    ~Instrument() {
        YKDevicePostClose(record.get());
        YKDeviceCenterRunLoopOnce(center());
    }
    // Changes only this record; observers learn of it after post() and a pass.
    void set(const std::string& key, const std::string& value) {
        YKDeviceSetAttributeForKey(record.get(), string(key).get(), string(value).get());
    }
    void setMode(const std::string& mode) { YKDeviceSetMode(record.get(), string(mode).get()); }
    void post() { YKDevicePostStatus(record.get()); }

    const Held<YKDeviceRef> record;
};

std::vector<std::uint32_t> kinds(const Client& client) {
    std::vector<std::uint32_t> result;
    for (const auto& notice : client.notices)
        result.push_back(notice.kind);
    return result;
}

using Kinds = std::vector<std::uint32_t>;

TEST(DeviceCenter, TellsOfDevicesFromTheNextPassOn) {
    Client early("Probe");
    Instrument instrument("Probe");
    instrument.setMode("first");
    instrument.post();
    // Posting alone tells nobody, the pass below does.
    EXPECT_TRUE(early.notices.empty());
    YKDeviceCenterRunLoopOnce(center());
    EXPECT_EQ(kinds(early), (Kinds{YKDeviceAppeared, YKDeviceChanged}));

    // This client registers after the device was announced and still gets both notices in the next
    // pass, while the early one gets nothing twice.
    Client late("Probe"), stranger("Other");
    EXPECT_TRUE(late.notices.empty());
    YKDeviceCenterRunLoopOnce(center());
    EXPECT_EQ(kinds(late), (Kinds{YKDeviceAppeared, YKDeviceChanged}));
    EXPECT_TRUE(late.notices[1].changes & YKDeviceChangeMode);
    EXPECT_TRUE(late.notices[1].changes & YKDeviceChangeAttributes);
    EXPECT_EQ(early.notices.size(), 2u);
    EXPECT_TRUE(stranger.notices.empty());

    // A status replaces the whole record, attributes included, and is told even when nothing changed.
    instrument.set("Extra", "1");
    // Three posts before a single pass give three notices, at indexes 2 to 4: they are not merged
    // into one.
    instrument.post();
    YKDeviceClearAttributes(instrument.record.get());
    // The path is an attribute too, so clearing removed it and it has to be set again.
    instrument.set("DevicePath", "test:1");
    instrument.post();
    instrument.post();
    YKDeviceCenterRunLoopOnce(center());
    ASSERT_EQ(late.notices.size(), 5u);
    EXPECT_EQ(late.notices[3].changes, YKDeviceChangeAttributes);
    EXPECT_EQ(late.notices[4].changes, 0u);
    EXPECT_EQ(YKDeviceGetAttributeForKey(late.device(), string("Extra").get()), nullptr);
}

TEST(DeviceCenter, ForgetsADeviceBeforeItTells) {
    Client client("Probe");
    const auto count = [] {
        const Held<YKArrayRef> devices(YKDeviceCenterCopyDevicesWithName(center(), string("Probe").get()));
        // -1 stands for no array, so the 0 expected below means an empty one.
        return devices ? YKArrayGetCount(devices.get()) : -1;
    };
    {
        Instrument instrument("Probe");
        instrument.post();
        YKDeviceCenterRunLoopOnce(center());
        EXPECT_EQ(count(), 1);
        // Set only after the first two notices, so the hook first runs for the closing, at the end
        // of this block.
        client.onNotice = [&] { EXPECT_EQ(count(), 0); };
    }
    EXPECT_EQ(kinds(client), (Kinds{YKDeviceAppeared, YKDeviceChanged, YKDeviceGone}));
    EXPECT_EQ(count(), 0);
}

// An observer that runs the loop itself takes nothing from the next one, and nothing is told twice.
TEST(DeviceCenter, DeliversThroughNestedPasses) {
    bool nested = false;
    Client nesting("Probe"), next("Probe");
    Instrument instrument("Probe");
    instrument.post();
    // Delivers the notices of the appearance, which are then cleared away so that only the later
    // changes are counted.
    YKDeviceCenterRunLoopOnce(center());
    nesting.notices.clear();
    next.notices.clear();

    nesting.onNotice = [&] {
        // The inner pass calls this hook again; the flag lets the body run once and stops the
        // recursion.
        if (std::exchange(nested, true))
            return;
        const YKDeviceChangeFlags own = YKDeviceGetChanges(nesting.device());
        YKDeviceSetCalibrationStatus(instrument.record.get(), 1);
        instrument.post();
        YKDeviceCenterRunLoopOnce(center());
        // The outer notice must still see its own changes after the inner pass has delivered
        // others.
        EXPECT_EQ(YKDeviceGetChanges(nesting.device()), own);
    };
    instrument.setMode("other");
    instrument.post();
    YKDeviceCenterRunLoopOnce(center());

    for (const Client* client : {&nesting, &next}) {
        ASSERT_EQ(client->notices.size(), 2u);
        // Each client hears of the mode and the calibration status once, in two separate notices;
        // the order is left open.
        EXPECT_EQ(client->notices[0].changes | client->notices[1].changes,
                  YKDeviceChangeMode | YKDeviceChangeCalibrationStatus);
        EXPECT_EQ(client->notices[0].changes & client->notices[1].changes, 0u);
    }
    // Outside a notice the device reports no changes.
    EXPECT_EQ(YKDeviceGetChanges(next.device()), 0u);
}

TEST(DeviceCenter, GoesOnDeliveringUnderAMessageBox) {
    std::size_t heardInside = 0;
    bool open = false;
    Client client("Probe");
    Instrument first("Probe", "test:1"), second("Probe", "test:2");
    first.post();
    second.post();
    client.onNotice = [&] {
        if (std::exchange(open, true))
            return;
        QEventLoop box;
        QTimer::singleShot(50, &box, &QEventLoop::quit);
        // Blocks inside the notice until the timer ends it after 50 ms, and events go on being
        // processed meanwhile.
        box.exec();
        heardInside = client.notices.size();
    };
    YKDeviceCenterRunLoopOnce(center());
    EXPECT_EQ(heardInside, 3u); // the second device came, while the first one's notice was still open
    // One notice opened the box, two came inside it, and the fourth follows once it has closed.
    EXPECT_EQ(client.notices.size(), 4u);
}

TEST(DeviceCenter, AnObserverThatLeavesIsNotCalled) {
    Client first("Probe");
    auto second = std::make_unique<Client>("Probe");
    // Destroys the other client in the middle of a pass. A call to it afterwards would reach a
    // destroyed object. At the second notice the pointer is already empty and reset() does
    // nothing.
    first.onNotice = [&] { second.reset(); };
    Instrument instrument("Probe");
    instrument.post();
    YKDeviceCenterRunLoopOnce(center());
    EXPECT_EQ(first.notices.size(), 2u);
}

TEST(DeviceCenter, AnswersCarryTheCommandBack) {
    struct Server {
        static void receive(void*, YKDeviceCommandRef command) {
            const Held<YKDeviceCommandResponseRef> response(YKDeviceCommandResponseCreate(command));
            YKDeviceCommandResponseSetCode(response.get(), 7);
            YKDeviceCommandResponsePost(response.get());
        }
    };
    Client client("Probe");
    Instrument instrument("Probe");
    instrument.post();
    // The device must be known before client.device() can be used for sending.
    YKDeviceCenterRunLoopOnce(center());
    YKDeviceCenterRegisterCommandObserver(center(), nullptr, string("Probe").get(), &Server::receive, true);

    const Held<YKDeviceCommandRef> command(YKDeviceCommandCreate(string("Reset").get()));
    YKDeviceCommandSetArgument(command.get(), string("ErrorCode").get(), string("0").get());
    // Retained because Held releases it, and because it is compared after the same command has
    // been sent again.
    const Held<YKReceiptRef> firstReceipt(
        static_cast<YKReceiptRef>(YKRetain(YKDeviceSendCommand(client.device(), command.get()))));
    const Held<YKReceiptRef> secondReceipt(
        static_cast<YKReceiptRef>(YKRetain(YKDeviceSendCommand(client.device(), command.get()))));
    EXPECT_FALSE(YKEqual(firstReceipt.get(), secondReceipt.get()));
    // Sending returns before the server has answered; the responses come only while waitFor()
    // processes events.
    EXPECT_TRUE(client.responses.empty());
    EXPECT_TRUE(waitFor([&] { return client.responses.size() == 2; }));

    const Held<YKDeviceCommandRef> answered(YKDeviceCommandResponseCopyCommand(client.responses[0].object.get()));
    EXPECT_EQ(client.responses[0].code, 7);
    EXPECT_TRUE(YKEqual(YKDeviceCommandGetReceipt(answered.get()), firstReceipt.get()));
    EXPECT_STREQ(YKStringGetCString(YKDeviceCommandGetArgument(answered.get(), string("ErrorCode").get())), "0");
    EXPECT_STREQ(YKStringGetCString(YKDeviceCommandGetDevicePath(answered.get())), "test:1");
    YKDeviceCenterUnregisterCommandObserver(center(), nullptr, string("Probe").get());
}

} // namespace
