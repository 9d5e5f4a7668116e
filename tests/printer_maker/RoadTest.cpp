/*
 * Walks the printer maker from its start button through printing and measuring to a profile, with
 * queues of a simulated print server and a computed press. A test adds its queues before start(),
 * because the page then takes its patches from the printer it finds. Patches and readings live in
 * the shared MeasurementModel, so chart(), patches() and patchesToMeasure() show what the pages
 * have made of them. The quality of a result is the mean error of the profile over 300 colours.
 */
#include "desktop/PrinterListUtil.h"
#include "printer/measurement/MeasurementWidgetForm.h"
#include "printer/patchsets/PatchSetModel.h"
#include "printer_charts/PrintServer.h"
#include "printer_settings/Workshop.h"

#include <QLabel>
#include <QScrollArea>
#include <QScrollBar>

using namespace testing;

namespace {

class PrinterMaker : public Workshop {
protected:
    PrinterMaker()
        : Workshop(true) {}
    ~PrinterMaker() override {
        // Print server and printer list outlive the test. The queues go first, so that the list
        // can't take them up again after its reset.
        PrintServer::instance.removeQueues();
        PrinterListUtil::getInstance()->resetPrinterList();
    }

    void start(const char* button) const {
        click(button);
        EXPECT_EQ(text("_titleLabel"), "Printer");
        EXPECT_TRUE(
            QTest::qWaitFor([&] { return part<QScrollArea>("_scrollArea")->horizontalScrollBar()->maximum() == 0; }));
    }
    static QList<YKCT::Patch>& patchesToMeasure() { return MeasurementModel::current().getPatchesInMeasureOrder(); }

    double profileError(const Press& press) const {
        // The number of channels comes from the first patch, so the same call serves charts of 3
        // and of 4 values. build() uses the readings present at that moment.
        return mean(press.errors(build(), press.colours(int(patches().front().size()), 300)));
    }
};

class CompactInstrument : public PrinterMaker, public WithParamInterface<PrintServer::Language> {};

} // namespace

TEST_P(CompactInstrument, MeasuresASecondChartThatFollowsFromTheFirst) {
    PrintServer::instance.addQueue("Press", GetParam());
    const Press press;
    photograph("selector");
    start("btnPindlePrinterProfiling");
    const DeviceColors first = patches();
    ASSERT_EQ(first.size(), 50);
    EXPECT_EQ(first[0].size(), GetParam() == PrintServer::RasterCmyk ? 4 : 3);
    photograph(QStringLiteral("first%1").arg(first[0].size()));

    // Only this instrument asks for a second chart.
    chart().setMeasurementDevice(MeasurementDevice_Sondor2);
    measure(press);
    EXPECT_EQ(patches(), first);
    // This profile rests on the first 50 patches alone and is the mark that the one from both
    // charts has to beat.
    const double errorOfFirst = profileError(press);
    chart().setMeasurementDevice(MeasurementDevice_TrellanMeter);
    measure(press);
    const DeviceColors second = valuesOf(patchesToMeasure());
    // Completing the first chart has put another in its place: again 50 patches, but other values
    // and no readings yet.
    ASSERT_EQ(second.size(), 50);
    EXPECT_NE(second, first);
    EXPECT_FALSE(chart().hasAtLeastOneMeasuredColor());
    go(WorkflowStep_EasyModePrinterSelect);
    EXPECT_THAT(control<QLabel>("_testChartLabel")->text().toStdString(), HasSubstr("Second"));
    photograph(QStringLiteral("second%1").arg(first[0].size()));

    read(patchesToMeasure()[0], press, second[0]);
    EXPECT_EQ(patchesToMeasure()[0].measurements().count(), 2);
    measure(press);
    // No third chart follows. The patches of the second stay and keep their readings.
    EXPECT_EQ(valuesOf(patchesToMeasure()), second);
    EXPECT_TRUE(chart().hasMeasuredColor());
    const double errorOfBoth = profileError(press);
    std::cout << "first chart " << errorOfFirst << ", both " << errorOfBoth << '\n';
    EXPECT_LT(errorOfBoth, errorOfFirst);
    photograph(QStringLiteral("profile%1").arg(first[0].size()));

    // Another printer, from the beginning
    Press softer;
    // With 0.08 more dot gain the same first chart gives other readings. As the second chart
    // follows from them, it must differ from the second chart of the other press.
    softer.dotGain += 0.08;
    window->onHomeButtonClicked();
    start("btnPindlePrinterProfiling");
    EXPECT_EQ(patches(), first);
    measure(softer);
    EXPECT_NE(valuesOf(patchesToMeasure()), second);
    EXPECT_THAT(messages, IsEmpty());
}

// RasterRgb gives patches of 3 values and RasterCmyk of 4, so the test runs once for each.
INSTANTIATE_TEST_SUITE_P(, CompactInstrument, Values(PrintServer::RasterRgb, PrintServer::RasterCmyk));

TEST_F(PrinterMaker, KeepsTheFirstChartWhenNoSecondCanFollowFromIt) {
    start("btnPindlePrinterProfiling");
    EXPECT_EQ(PatchSetModel(nullptr, chart()).getMinNumberOfPatchesSupported(), 50);
    const DeviceColors first = patches();
    for (YKCT::Patch& patch : chart().getTestChartPatches()) // with ultraviolet light only
        patch.addMeasuredColor(IlluminationMode_M0,
                               new YKCT::SpectralColorValue(Press().spectrum(first[0], 1), CalibrationStandard_YKGA));
    MeasurementModel::current().finalizeMeasurement();
    EXPECT_EQ(patches(), first);
    EXPECT_TRUE(chart().hasMeasuredColor());
}

// The user says No to every question.
TEST_F(PrinterMaker, APrintedChartStaysAndItsReadingsToo) {
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    PrintServer::instance.addQueue("B_Photo", PrintServer::RasterRgb);
    // A snapshot of whatever a changed choice could disturb, compared as a whole before and after.
    const auto state = [this] {
        return std::tuple(patches(), chart().getMeasurementDevice(), chart().getPaperFormat(), chart().getNumberRows(),
                          chart().getNumberColumns(), chart().hasAtLeastOneMeasuredColor());
    };
    for (const char* const button : {"btnPindlePrinterProfiling", "btnTrellanCalibration"}) {
        SCOPED_TRACE(button);
        start(button);
        const bool hasChoices = std::string(button) == "btnTrellanCalibration"; // of instruments and sizes
        control<QAbstractButton>("_btnSaveAs")->setObjectName("saveImage");
        pressAndName("saveImage", folder.filePath(button + QStringLiteral(".eps")), "eps");
        control<QAbstractButton>("saveImage")->setObjectName("_btnSaveAs");
        read(chart().getTestChartPatches()[0], {}, patches()[0]);
        go(WorkflowStep_Measurement);
        auto* const measuringPage = window->findChild<MeasurementWidgetForm*>();
        go(WorkflowStep_EasyModePrinterSelect);
        // The reading above went straight into the patch. This signal tells the window about it,
        // as the measuring page would.
        emit measuringPage->sgMeasurementTaken(true);
        const auto printed = state();
        const auto chooseOther = [this](const char* name) {
            auto* const list = control<QComboBox>(name);
            const int former = list->currentIndex(), other = former == 0 ? 1 : 0;
            list->setCurrentIndex(other);
            // Setting the index from code doesn't emit these two signals, which Qt keeps for a
            // choice by the user, so they are sent by hand. After the No the list must show its
            // former entry again.
            emit list->activated(other);
            emit list->textActivated(list->currentText());
            EXPECT_EQ(list->currentIndex(), former) << name;
        };
        chooseOther("_printerComboBox");
        chooseOther("_paperComboBox");
        if (hasChoices) {
            chooseOther("deviceTypeComboBox");
            chooseOther("_testChartSizeComboBox");
        }
        go(WorkflowStep_Measurement);
        go(WorkflowStep_EasyModePrinterSelect);
        EXPECT_EQ(state(), printed);
        // The counterpart of sgMeasurementTaken(true): the readings count as stored before the
        // window goes home.
        emit measuringPage->sgMeasurementsStored();
        window->onHomeButtonClicked();
    }
}

TEST_F(PrinterMaker, CalibratesWithTheInstrumentThatIsChosen) {
    PrintServer::instance.addQueue("Press", PrintServer::RasterCmyk);
    start("btnTrellanCalibration");
    EXPECT_EQ(control<QComboBox>("deviceTypeComboBox")->count(), 10);
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Sondor);
    EXPECT_EQ(patches().size(), 800);
    // Size 0 comes last on purpose, so that the calibration below measures 400 patches and not
    // 1600.
    for (const auto& [size, count] : {std::pair{2, 1600}, {0, 400}}) {
        choose("_testChartSizeComboBox", size);
        EXPECT_EQ(patches().size(), count);
    }
    photograph("calibration");
    const DeviceColors printed = patches();
    chooseText("deviceTypeComboBox", "TrellanMeter");
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_TrellanMeter);
    measure();
    // For profiling, a full measurement with this instrument brings a second chart. A calibration
    // keeps the patches that were printed.
    EXPECT_EQ(patches(), printed);
    EXPECT_LT(profileError({}), 1);
    EXPECT_THAT(messages, IsEmpty());
}
