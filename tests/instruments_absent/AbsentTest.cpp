// A user without an instrument, and without a settings file that asks for simulated ones.
#include "binding/DeviceControllerConstants.h"
#include "desktop/Utilities.h"
#include "instruments/DeviceController.h"
#include "instruments/DeviceSDKWrapper.h"
#include "instruments/DeviceStatusControls.h"
#include "records/TestChartInfo.h"

#include <QLabel>
#include <QTest>
#include <gtest/gtest.h>

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

// The controllers exist although no device does, and each question to them must get a quiet, empty
// answer.
TEST(Absent, NothingAppearsAndThePanelsSaySo) {
    DeviceSDKWrapper wrapper;
    // Asked before the driver is initialized, and so has to be refused.
    EXPECT_FALSE(wrapper.setCurrentMode("SingleEmission", MeasurementDevice_Sondor));
    wrapper.initializeDriver();

    Sondor2DeviceStatusControl sondor;
    GantrelDeviceStatusControl table;
    TestChartInfo chart;
    chart.setMeasurementDevice(MeasurementDevice_Feedra2);
    FeedraDeviceStatusControl reader(chart);
    Lucern3DeviceStatusControl colorimeter;
    const std::pair<std::string, std::pair<DeviceStatusControlBase*, const char*>> instruments[] = {
        {DeviceSondor, {&sondor, "Sondor 2 not found"}},
        {DeviceGantrel, {&table, "Gantrel not found"}},
        {DeviceFeedra, {&reader, "Feedra 2 not found"}},
        {DeviceLucern3, {&colorimeter, "Lucern not found"}},
    };
    // All controllers are fetched before the one wait below, so that each has had the same time to
    // find a device.
    for (const auto& [name, panel] : instruments)
        ASSERT_TRUE(DeviceController::sharedDeviceControllerWithName(name)) << name;
    // That nothing appears can only be checked by letting the event loop run for a while.
    QTest::qWait(200);
    Utilities::processAllEvents();
    for (const auto& [name, panel] : instruments) {
        DeviceController* controller = DeviceController::sharedDeviceControllerWithName(name);
        // Has no device to work on and must leave the step at Step_Offline.
        controller->calibrate();
        QList<Device> devices;
        // The query itself succeeds; it is the list that stays empty.
        EXPECT_TRUE(controller->connectedDevices(devices));
        EXPECT_TRUE(devices.isEmpty());
        EXPECT_FALSE(controller->device());
        EXPECT_EQ(controller->currentStep(), Step_Offline);
        // This test passes no event on to the panels, so the title must be right without one.
        EXPECT_EQ(panel.first->findChild<QLabel*>("lblTitle")->text(), panel.second);
    }
    EXPECT_FALSE(wrapper.isConnected(MeasurementDevice_Sondor));
    EXPECT_FALSE(wrapper.measure(MeasurementDevice_Sondor));
    EXPECT_TRUE(wrapper.getModes(MeasurementDevice_Lucern).isEmpty());
}

TEST(Absent, InstrumentsOutsideTheEditionHaveNoController) {
    // A null pointer is the answer for such a name, so callers have to check it. DeviceLucern gets
    // none, while DeviceLucern3 has a controller above.
    EXPECT_FALSE(DeviceController::sharedDeviceControllerWithName(DevicePindle));
    EXPECT_FALSE(DeviceController::sharedDeviceControllerWithName(DeviceLucern));
}
