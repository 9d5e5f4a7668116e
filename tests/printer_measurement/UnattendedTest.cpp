/*
 * Lets the simulation's operator handle the instruments while the tests only work the page, and
 * checks that both keep in step. The operator is set up from the environment when the process
 * starts, so the tests skip themselves where the variable is not set. One test measures a fresh
 * chart with each of three devices, one changes page and row in the middle of a chart, and one
 * refuses to have a row read again. Progress is followed through the shared model, the page's
 * message and its signal for the start and end of a reading.
 */
#include "Measuring.h"

#include <QGraphicsView>
#include <QThread>

namespace {

using Unattended = MeasuringTest;

// As the program is tried out: the simulation's own operator works the instruments.
TEST_F(Unattended, EachInstrumentMeasuresTheChartThatWasPrintedLast) {
    if (!qEnvironmentVariableIsSet("TW_SIMULATED_OPERATOR"))
        GTEST_SKIP() << "needs a process of its own";
    buttonsToPress = QStringList{"Read all Patches"};
    // Raised before each use, so the charts have 251, 252 and 253 patches and no two devices get a
    // sheet of the same size.
    int patches = 250;
    for (const auto device : {MeasurementDevice_Sondor2, MeasurementDevice_Gantrel2, MeasurementDevice_Feedra2}) {
        begin(device, MeasurementMode_DualScan, ++patches, TestChartColorSpace_CMYK);
        if (device == MeasurementDevice_Sondor2)
            push("calibrateButton");
        // A press that comes before the operator has the next sheet in the reader is answered with "no chart".
        for (int presses = 0; device != MeasurementDevice_Sondor2 && !model().isDoneMeasuringColors(); ++presses) {
            // The bound turns a chart that never gets finished into a failure instead of an
            // endless loop.
            ASSERT_LT(presses, 20) << message();
            push("measureButton");
            ASSERT_TRUE(QTest::qWaitFor([&] { return !isLocked(); }, 60000)) << message();
        }
        // Waits as long as there is progress. From -1, a count of 0 allows one more wait; if it is
        // still 0 after that, the loop ends. Whether the chart is complete is judged below.
        for (int soFar = -1; !says("completed successfully") && measuredCount() > soFar;)
            soFar = measuredCount();
        EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2})) << message();
    }
}

// Also when the user looks elsewhere meanwhile, or wants another row.
TEST_F(Unattended, TheHandHeldFollowsThePage) {
    if (!qEnvironmentVariableIsSet("TW_SIMULATED_OPERATOR") || qEnvironmentVariableIsSet("TW_BEHIND_SERVICE"))
        GTEST_SKIP() << "needs a process of its own, and an operator in it";
    begin(MeasurementDevice_Sondor2, MeasurementMode_SingleScan, 251, TestChartColorSpace_CMYK);
    push("calibrateButton");
    // The page is left only after the first reading, so that the chart is begun but not finished.
    ASSERT_TRUE(waitFor([] { return measuredCount() > 0; }));
    window->onWorkflowButtonPressed(WorkflowStep_TestChart);
    QTest::qWait(500);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);

    int refusals = 0;
    // The function runs directly in the thread that emits the signal, so its sleep holds up the
    // page as well.
    const auto listening = QObject::connect(view(), &MeasurementViewBase::sgMeasurementInProgress, [&](bool begins) {
        refusals += begins && QString::fromStdString(message()).contains("do not match");
        // As on a busy machine: the operator's next action is due before the page has answered.
        QThread::msleep(begins ? 50 : 150);
    });
    // Rows count from 0 in the lookup, hence last - 1. The patch is looked up anew at each call.
    const int last = chart().numberRowsForPage(1);
    const auto lastRow = [last] { return model().patchesOfPage(1).at({last - 1, 0}); };
    // Were this row read already, the wait after the click would prove nothing.
    ASSERT_TRUE(lastRow()->measurements().isEmpty());
    auto* const grid = control<QGraphicsView>("_colorChartView");
    // The click goes to the viewport, where a graphics view takes its mouse events. With 5 rows it
    // lands at a height of 540 in the scene.
    QTest::mouseClick(grid->viewport(), Qt::LeftButton, {}, grid->mapFromScene(340, 100 * last + 40));
    ASSERT_TRUE(waitFor([&] { return !lastRow()->measurements().isEmpty(); })) << message();
    // Patches are still open although the last row is read, so the click made the instrument jump
    // ahead.
    EXPECT_FALSE(model().isDoneMeasuringColors());
    EXPECT_TRUE(QTest::qWaitFor([&] { return says("completed successfully"); }, 30000)) << message();
    EXPECT_LE(refusals, 1); // but for the row that was being read when the user chose another
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));

    int readings = 0; // that nobody asks for
    const auto counting =
        QObject::connect(view(), &MeasurementViewBase::sgMeasurementInProgress, [&](bool) { ++readings; });
    QTest::qWait(500);
    EXPECT_EQ(readings, 0);
    // Both functions refer to local variables, which end with the test body, while the page lives
    // on in the fixture.
    QObject::disconnect(listening);
    QObject::disconnect(counting);
}

// The rows have readings from the start, so a click on one brings up a question. buttonsToPress
// stays empty, so the box gets No if it offers that.
TEST_F(Unattended, ARowThatTheUserRefusesIsNotReadOnceMore) {
    if (!qEnvironmentVariableIsSet("TW_SIMULATED_OPERATOR") || qEnvironmentVariableIsSet("TW_BEHIND_SERVICE"))
        GTEST_SKIP() << "needs a process of its own, and an operator in it";
    begin(MeasurementDevice_Sondor2, MeasurementMode_DualScan, 130, TestChartColorSpace_RGB, {},
          WorkflowType_PrinterProfileOBC);
    measureWithoutInstrument();
    matchGrays();
    const auto* const instrument = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor");
    const auto isAt = [&](int step) { return instrument->currentStep() == step; };
    using namespace CorvaneDevice;
    ASSERT_TRUE(waitFor([&] { return isAt(Step_MeasureRows) || isAt(Step_CalibrationNeeded); }));
    if (isAt(Step_CalibrationNeeded)) // no test before this one has done so
        push("calibrateButton");
    ASSERT_TRUE(waitFor([&] { return isAt(Step_MeasureRows); }));
    int readings = 0; // during the question
    // Called by the message box handler before it answers. The event loop runs on for 500 ms,
    // which gives the instrument the chance to start a reading, and only signals from that time
    // are counted.
    whileAsked = [&] {
        const auto counting =
            QObject::connect(view(), &MeasurementViewBase::sgMeasurementInProgress, [&](bool) { ++readings; });
        QTest::qWait(500);
        QObject::disconnect(counting);
    };
    auto* const grid = control<QGraphicsView>("_colorChartView");
    // A height of 240 is 100 * 2 + 40, the second row by the reckoning of the test above.
    QTest::mouseClick(grid->viewport(), Qt::LeftButton, {}, grid->mapFromScene(340, 240));
    ASSERT_TRUE(waitFor([&] { return !messages.empty(); })) << message();
    // Leaves time for a second question, which the check for exactly one message would then
    // reveal.
    QTest::qWait(1000);
    EXPECT_EQ(readings, 0);
    EXPECT_THAT(messages, testing::ElementsAre(testing::HasSubstr("matched by eye")));
}

} // namespace
