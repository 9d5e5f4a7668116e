// What all controllers do alike, with instruments that the test itself publishes in the device framework.
#include "Page.h"

#include "instruments/DeviceSDKWrapper.h"
#include "instruments/PindleDeviceController.h"
#include "instruments/SondorDeviceController.h"
#include "instruments/YKMeasurementSetWrapper.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

// Plays the device's side of the framework: it publishes a record under a family's name and
// answers the commands sent to its path. The framework holds the object's address as observer from
// construction to destruction, so the object must stay where it was built. Destroying it tells the
// controllers that the instrument has gone.
class PublishedInstrument {
public:
    PublishedInstrument(const std::string& name, const std::string& path)
        : _name(name) {
        YKDeviceSetName(record.get(), constant(name));
        setAttribute("DevicePath", constant(path));
        setModes({DeviceModeSingleReflectance, DeviceModeSingleDual});
        // The lambda captures nothing, so it can serve as a plain callback. It gets back the
        // observer registered here as self, which is why the cast to this class holds.
        YKDeviceCenterRegisterCommandObserver(
            center(), this, constant(name),
            [](void* self, YKDeviceCommandRef command) { static_cast<PublishedInstrument*>(self)->answer(command); },
            true);
    }
    ~PublishedInstrument() {
        // Unregistered first, so that no command can reach the object while it is being taken
        // apart.
        YKDeviceCenterUnregisterCommandObserver(center(), this, constant(_name));
        YKDevicePostClose(record.get());
    }

    void setAttribute(const char* key, YKTypeRef value) {
        YKDeviceSetAttributeForKey(record.get(), constant(key), value);
    }
    void setModes(const std::vector<std::string>& modes) {
        const Owned<YKArrayRef> names(YKArrayCreate());
        for (const std::string& mode : modes)
            YKArrayAppendValue(names.get(), constant(mode));
        YKDeviceSetModes(record.get(), names.get());
        // The first mode of the list becomes the current one. An empty list leaves the record with
        // no current mode, which the compact spectrophotometer's test relies on.
        YKDeviceSetMode(record.get(), modes.empty() ? nullptr : constant(modes.front()));
    }
    // The setters change the record alone; a test calls this afterwards to send the new state out.
    void post() { YKDevicePostStatus(record.get()); }

    const Owned<YKDeviceRef> record{YKDeviceCreate()};

private:
    static YKDeviceCenterRef center() { return YKDeviceCenterGetDistributedCenter(); }
    // Whatever it is asked is done.
    void answer(YKDeviceCommandRef command) {
        // Commands are observed by the family's name, and a simulated instrument may bear the same
        // name, so those for another path must be left to it.
        if (!YKEqual(YKDeviceCommandGetDevicePath(command), YKDeviceGetPath(record.get())))
            return;
        // The mode goes into the record before the status is posted, so that the status already
        // shows it. The response follows last, when the change has been published.
        if (const YKStringRef mode = YKDeviceCommandGetArgument(command, constant("Mode")))
            YKDeviceSetMode(record.get(), mode);
        post();
        YKDeviceCommandResponsePost(Owned<YKDeviceCommandResponseRef>(YKDeviceCommandResponseCreate(command)).get());
    }

    const std::string _name;
};

} // namespace

TEST(Controllers, AnotherInstrumentTakesThePlaceOfOneThatGoes) {
    auto& sondor = *DeviceController::sharedDeviceControllerWithName(DeviceSondor);
    EXPECT_EQ(&sondor, DeviceController::sharedDeviceControllerWithName(DeviceSondor));
    ASSERT_TRUE(waitFor([&] { return sondor.getSerialNumber() == "1000001"; }));
    SondorPage page;
    page.open();

    // Held by pointer so that the test can make it vanish halfway.
    auto second = std::make_unique<PublishedInstrument>(DeviceSondor, "test:Sondor:2");
    YKDeviceSetSerialNumber(second->record.get(), constant("2"));
    second->setAttribute("Extra", constant("here"));
    second->post();
    QList<Device> devices;
    ASSERT_TRUE(waitFor([&] { return sondor.connectedDevices(devices) && devices.size() == 2; }));
    // A newcomer must not push out the instrument in use.
    EXPECT_EQ(sondor.getSerialNumber(), "1000001");

    operate("Sondor", "unplug");
    ASSERT_TRUE(waitFor([&] { return sondor.getSerialNumber() == "2"; }));
    EXPECT_NE(sondor.currentStep(), Step_Offline);
    // The value has to differ from "here", which was posted before the change of instruments. Only
    // a new value proves that the page now hears of the second one.
    second->setAttribute("Extra", constant("changed"));
    second->post();
    EXPECT_TRUE(waitFor([&] { return page.attributes["Extra"] == "changed"; }));

    operate("Sondor", "plug");
    ASSERT_TRUE(waitFor([&] { return sondor.connectedDevices(devices) && devices.size() == 2; }));
    // Both are connected again and the second one is still in use, so its going must bring the
    // controller back to the first.
    second.reset();
    EXPECT_TRUE(waitFor([&] { return sondor.getSerialNumber() == "1000001"; }));
    // The path of an instrument that has gone is refused.
    EXPECT_FALSE(sondor.setCurrentDevicePath("test:Sondor:2"));
}

// The service publishes an instrument whose process it couldn't start, with the reason.
TEST(Controllers, SayWhyAnInstrumentCannotBeUsed) {
    auto& sondor =
        dynamic_cast<SondorGen2DeviceController&>(*DeviceController::sharedDeviceControllerWithName(DeviceSondor));
    ASSERT_TRUE(waitFor([&] { return sondor.getSerialNumber() == "1000001"; }));
    SondorPage page;
    page.open();
    PublishedInstrument broken(DeviceSondor, "test:Sondor:3");
    YKDeviceSetAvailable(broken.record.get(), false);
    broken.setAttribute("LastLaunchErrorCode", YKNumberWithInteger(-1021));
    broken.post();
    // Tried again and again, because the path is accepted only when the controller has heard of
    // the posted instrument.
    ASSERT_TRUE(waitFor([&] { return sondor.setCurrentDevicePath("test:Sondor:3"); }));
    EXPECT_THAT(page.errors, ElementsAre(-1021));
    EXPECT_EQ(sondor.currentStep(), Step_Error);

    // A page that opens after the failure is told of it too, while the page that already knows is
    // not told twice.
    SondorPage late;
    late.open();
    EXPECT_THAT(late.errors, ElementsAre(-1021));
    EXPECT_THAT(page.errors, SizeIs(1));
    // Running the workflow again on the broken instrument reports the error once more, which makes
    // two for the first page, and the step is the error again.
    sondor.restartWorkflow();
    sondor.runNextStep();
    EXPECT_THAT(page.errors, SizeIs(2));
    EXPECT_EQ(sondor.currentStep(), Step_Error);

    // The next start is a good one.
    YKDeviceSetAvailable(broken.record.get(), true);
    broken.setAttribute("LastLaunchErrorCode", YKNumberWithInteger(0));
    broken.post();
    // The good status alone must lead out of the error; nobody restarts the workflow here.
    EXPECT_TRUE(waitFor([&] { return sondor.currentStep() != Step_Error; }));
    // The controller is shared by the tests of this program, so it is handed back with its
    // simulated instrument.
    EXPECT_TRUE(sondor.setCurrentDevicePath("sim:Sondor:1"));
}

TEST(Controllers, OfAnyFamilySayThatTheProcessCannotBeStarted) {
    for (const std::string& name : {DeviceLucern3, DeviceGantrel, DeviceFeedra}) {
        SCOPED_TRACE(name);
        DeviceController& controller = *DeviceController::sharedDeviceControllerWithName(name);
        ASSERT_TRUE(waitFor([&] { return controller.device() != nullptr; }));
        // The usual path is kept before the broken instrument appears, to return to it at the end
        // of each round.
        const std::string usual = controller.device()->path(), path = "test:" + name;
        Page<IDeviceControllerListener> page(name);
        page.open();
        PublishedInstrument broken(name, path);
        YKDeviceSetAvailable(broken.record.get(), false);
        broken.setAttribute("LastLaunchErrorCode", YKNumberWithInteger(-1020));
        broken.post();
        // Cleared right before the switch, so that the check below covers the switch alone: the
        // page gets the error, but no step, although the controller's own step is the error.
        page.steps.clear();
        ASSERT_TRUE(waitFor([&] { return controller.setCurrentDevicePath(path); }));
        EXPECT_THAT(page.errors, ElementsAre(-1020));
        EXPECT_THAT(page.steps, IsEmpty());
        EXPECT_EQ(controller.currentStep(), Step_Error);
        EXPECT_TRUE(controller.setCurrentDevicePath(usual));
        EXPECT_TRUE(page.reaches(Step_Online));
    }
}

TEST(Controllers, CompactSpectrophotometer) {
    auto& pindle = dynamic_cast<PindleDeviceController&>(*DeviceController::createDeviceControllerByName(DevicePindle));
    // This controller is created directly instead of being fetched as the shared one. It has to
    // listen before the instrument posts its first status, or it could miss it.
    pindle.registerListeners();
    PublishedInstrument instrument(DevicePindle, "test:Pindle:1");
    instrument.post();
    ASSERT_TRUE(waitFor([&] { return pindle.currentStep() == Step_Online; }));

    // From here the test follows one path: calibration cleared, a mode asked for, the mode set,
    // calibration needed, rows.
    pindle.clearCalibration(true);
    EXPECT_TRUE(waitFor([&] { return pindle.currentStep() == Step_SetMode; }));
    pindle.setMeasurementMode(DeviceModeSingleDual);
    EXPECT_TRUE(waitFor([&] { return pindle.currentStep() == Step_CalibrationNeeded; }));
    pindle.runNextStep();
    EXPECT_EQ(pindle.currentStep(), Step_MeasureRows) << "its dual mode measures no spots";
    instrument.setModes({}); // its dial points to the white tile
    // Without a current mode the controller falls back from measuring rows to asking for a
    // calibration.
    instrument.post();
    EXPECT_TRUE(waitFor([&] { return pindle.currentStep() == Step_CalibrationNeeded; }));
}

// The plain way to the framework hears the answers to its own commands only.
TEST(Controllers, SDKWrapper) {
    DeviceSDKWrapper wrapper;
    wrapper.initializeDriver();
    ASSERT_TRUE(waitFor([&] { return wrapper.isConnected(MeasurementDevice_Sondor); }));
    EXPECT_TRUE(wrapper.getModes(MeasurementDevice_Sondor).contains("SingleAmbientLight"));
    QStringList heard;
    QObject::connect(&wrapper, &DeviceSDKWrapper::sgSetModeCommand, [&](bool done) { heard += done ? "mode" : "no"; });
    QObject::connect(&wrapper, &DeviceSDKWrapper::sgLockCommand, [&](bool done) { heard += done ? "locked" : "free"; });
    QObject::connect(&wrapper, &DeviceSDKWrapper::sgDeviceError, [&](int code) { heard += QString::number(code); });
    std::unique_ptr<YKMeasurementSetWrapper> readings;
    // The test takes ownership of each set that arrives; a later one replaces and deletes the one
    // before.
    QObject::connect(&wrapper, &DeviceSDKWrapper::sgMeasurementSetReceived,
                     [&](YKMeasurementSetWrapper* set) { readings.reset(set); });

    operate("Sondor", "tile");
    SondorPage page;
    page.open();
    ASSERT_TRUE(waitFor([&] { return page.controller->device() != nullptr; }));
    // This calibration is ordered through the controller, not the wrapper. The wrapper must stay
    // silent about the answer and yet know the instrument as calibrated.
    page.controller->calibrate();
    ASSERT_TRUE(waitFor([&] { return page.calibrations.size() == 2; }));
    EXPECT_TRUE(heard.isEmpty());
    EXPECT_TRUE(wrapper.isCalibrated(MeasurementDevice_Sondor));

    wrapper.setCurrentMode("SingleAmbientLight", MeasurementDevice_Sondor);
    ASSERT_TRUE(waitFor([&] { return heard == QStringList("mode"); }));
    wrapper.measure(MeasurementDevice_Sondor);
    ASSERT_TRUE(waitFor([&] { return readings != nullptr; }));
    // One ambient reading in the set. The lux value is found under one accessor, the other answers
    // -1, as does the row index, and asking for reading 7 gives an empty list instead of a
    // failure.
    EXPECT_EQ(readings->getNumberOfMeasurements(), 1);
    EXPECT_EQ(readings->getSpectralMeasurementValues(0).size(), 36);
    EXPECT_DOUBLE_EQ(readings->getLuxMeasurementValueFromZ5(0), 200);
    EXPECT_DOUBLE_EQ(readings->getLuxMeasurementValue(0), -1);
    EXPECT_EQ(readings->getMeasurementRowIndex(0), -1);
    EXPECT_TRUE(readings->getLabMeasurementValues(7).isEmpty());

    // Two orders, one on each line. The error code arrives through its own signal and is kept as
    // text.
    operate("Sondor", "fail Measure 54\nsheet");
    wrapper.measure(MeasurementDevice_Sondor);
    // Calling last() is allowed here because "mode" is already in the list; on an empty list it
    // would not be.
    EXPECT_TRUE(waitFor([&] { return heard.last() == "54"; }));
    wrapper.lock(MeasurementDevice_Sondor);
    EXPECT_TRUE(waitFor([&] { return heard.last() == "locked"; }));
}

TEST(Controllers, AreNeverDestroyed) {
    // An exception can leave a destructor only if that is declared noexcept(false); otherwise the
    // program would end here instead of the test catching it.
    EXPECT_THROW(delete DeviceController::createDeviceControllerByName(DeviceLucern3), DeviceException);
}
