#include "Measuring.h"

namespace {

using Unattended = MeasuringTest;

// As the program is tried out: the simulation's own operator works the instruments.
TEST_F(Unattended, EachInstrumentMeasuresTheChartThatWasPrintedLast) {
    if (!qEnvironmentVariableIsSet("TW_SIMULATED_OPERATOR"))
        GTEST_SKIP() << "needs a process of its own";
    buttonsToPress = QStringList{"Read all Patches"};
    int patches = 250;
    for (const auto device : {MeasurementDevice_Sondor2, MeasurementDevice_Gantrel2, MeasurementDevice_Feedra2}) {
        begin(device, MeasurementMode_DualScan, ++patches, TestChartColorSpace_CMYK);
        if (device == MeasurementDevice_Sondor2)
            push("calibrateButton");
        // A press that comes before the operator has the next sheet in the reader is answered with "no chart".
        for (int presses = 0; device != MeasurementDevice_Sondor2 && !model().isDoneMeasuringColors(); ++presses) {
            ASSERT_LT(presses, 20) << message();
            push("measureButton");
            ASSERT_TRUE(QTest::qWaitFor([&] { return !isLocked(); }, 60000)) << message();
        }
        for (int soFar = -1; !says("completed successfully") && measuredCount() > soFar;)
            soFar = measuredCount();
        EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2})) << message();
    }
}

} // namespace
