/*
 * Drives the program's window by clicks from its home page to a finished profile, while a
 * simulated instrument named Sondor reads the charts. In Road, measureChartOf sets the number of
 * patches and goes on through saving, calibration and the last row, and expectProfile builds the
 * profile and judges it against Press. The helpers go from page to page with next, so each has to
 * begin on the page where the former one ended. The last test follows a measured light into a
 * profile and back out of it.
 */
#include "Workshop.h"

#include "foundation/Delay.h"
#include "printer/measurement/MeasurementViewBase.h"
#include "support/SimulatedInstruments.h"

#include <QFileInfo>
#include <QLabel>
#include <QSignalSpy>

using namespace testing;

namespace {

// This initialiser runs before main, hence before any fixture exists. The section name is the one
// that calibrate and printAndMeasure use to reach the instrument.
const auto* const instruments =
    SimulatedInstruments::install("Sheet=$XDG_DATA_HOME/Corvane\n[Sondor]\nSerial=1000001\n");

// A user who only clicks, with the hand-held instrument and whatever chart was saved last.
class Road : public Workshop {
protected:
    using Workshop::Workshop;

    void start(const char* workflow, TestChartColorSpace space) const {
        window->onHomeButtonClicked();
        choose("cbColorSpace", space);
        click(workflow);
    }
    // A wrong title ends just this helper, since ASSERT returns from the function it stands in; a
    // caller goes on unless it wraps the call in ASSERT_NO_FATAL_FAILURE.
    void next(const std::string& title) const {
        click("_nextButton");
        ASSERT_EQ(text("_titleLabel"), title);
    }
    template<class Condition>
    static bool comes(Condition condition) {
        return QTest::qWaitFor(condition, 30'000);
    }

    static void calibrate() {
        using namespace CorvaneDevice;
        const auto* const instrument = DeviceController::sharedDeviceControllerWithName("Sondor");
        const auto isReady = [&] { return instrument->currentStep() == Step_MeasureRows; };
        // Either step may come first: an instrument that is ready for rows skips the tile, one
        // that asks for calibration gets it. Deciding before one of the two is reached would
        // present the tile at the wrong moment.
        ASSERT_TRUE(comes([&] { return isReady() || instrument->currentStep() == Step_CalibrationNeeded; }));
        if (!isReady())
            operate("Sondor", "tile\npress");
        ASSERT_TRUE(comes(isReady)) << instrument->currentStep();
        operate("Sondor", "sheet");
    }

    void printAndMeasure() const {
        QAbstractButton* const save = control<QAbstractButton>("_btnSaveAs");
        // Several pages can have a button of this name. The visible one gets a name of its own
        // while pressAndName looks for it, and its old name back afterwards, so that the next
        // chart finds it again.
        save->setObjectName("saveImage");
        static int count = 0;
        pressAndName("saveImage", folder.filePath(QStringLiteral("chart%1.eps").arg(++count)), "eps");
        save->setObjectName("_btnSaveAs");
        next("Measurement");
        ASSERT_NO_FATAL_FAILURE(calibrate());
        const auto views = window->findChildren<MeasurementViewBase*>();
        const auto* const view = *std::ranges::find_if(views, &QWidget::isVisible);
        const int strokes = chart().measurementMode == MeasurementMode_DualScan ? 2 : 1;
        for (int page = 1; page <= chart().getPrintablePageCount(); ++page) {
            // A dual scan needs two strokes for each row. With 3 rows, stroke runs from 0 to 5 and
            // 1 + stroke / 2 gives rows 1, 1, 2, 2, 3, 3; row numbers begin at 1 again on each
            // page.
            for (int stroke = 0; stroke < strokes * chart().numberRowsForPage(page); ++stroke) {
                QCoreApplication::processEvents();
                // Made after pending events are handled and before the press, so that it records
                // the signals of this stroke. The stroke is over when true has been seen and the
                // last signal is false; contains comes first, as last needs a non-empty list.
                QSignalSpy measuring(view, &MeasurementViewBase::sgMeasurementInProgress);
                operate("Sondor", QStringLiteral("press page=%1 row=%2").arg(page).arg(1 + stroke / strokes).toUtf8());
                ASSERT_TRUE(
                    comes([&] { return measuring.contains({true}) && measuring.last() == QVariantList{false}; }));
            }
        }
        ASSERT_TRUE(chart().hasMeasuredColor());
        ASSERT_THAT(messages, IsEmpty());
    }

    void measureChartOf(int patchCount) const {
        slide("_numberPatchesTss", float(patchCount));
        next("Test Chart");
        printAndMeasure();
    }

    void chooseSettings() const {
        next("Lighting");
        next("Profile Settings");
        chooseText("cbTableType", "Optimize Size");
    }

    // Shine enters both the colours asked for and the errors computed from them, so it has to fit
    // the readings the profile is built from: 0 for M2, 1 for another condition, 2 for the
    // brightened paper.
    void expectProfile(double shine) const {
        next("ICC Profile");
        const Press press;
        const int channels = patches().front().size();
        EXPECT_LT(mean(press.errors(build(), press.colours(channels, 100, shine), shine)), 1.5);
        EXPECT_THAT(messages, IsEmpty());
    }

    const Delay::ScopedScale noWaits{0};
};

class BasicRoad : public Road {
protected:
    BasicRoad()
        : Road(true) {}
};

class EachPrintersRoad : public Road, public WithParamInterface<TestChartColorSpace> {};

} // namespace

TEST_F(BasicRoad, LeadsToAProfile) {
    click("_printerProfilingButton");
    choose("_testChartSizeComboBox", 0);
    ASSERT_NO_FATAL_FAILURE(printAndMeasure());
    // From here this road leads straight to the ICC Profile page; it has no Profile Settings page
    // as chooseSettings expects.
    next("Lighting");
    photograph("basicLighting");
    expectProfile(chart().selectedMeasurementCondition != IlluminationMode_M2);
    EXPECT_EQ(window->findChild<PrinterIccProfileView*>()->measurementCalibration(), CalibrationStandard_YKGA);
    EXPECT_THAT(control<QLabel>("savedNote")->text().toStdString(),
                HasSubstr(QFileInfo(profiles().getLastProfileCreatedFileName()).fileName().toStdString()));
    photograph("basicProfile");
}

TEST_P(EachPrintersRoad, LeadsToAProfileAndItsOptimisation) {
    start("btnPrinterProfiling", GetParam());
    // CMYK goes through a linearization first. Its button for the next round leads on to the
    // profiling chart, so that both branches arrive at the page where measureChartOf sets 300
    // patches.
    if (GetParam() == TestChartColorSpace_CMYK) {
        start("btnPrinterLinearization", GetParam());
        ASSERT_NO_FATAL_FAILURE(measureChartOf(9));
        next("Linearization");
        control<QLineEdit>("_nameLineEdit")->setText("Ramps");
        click("_iterativeProcessButton");
        EXPECT_EQ(chart().getLinearMeasurementsFileName(), "Ramps");
    }
    ASSERT_NO_FATAL_FAILURE(measureChartOf(300));
    chooseSettings();
    const double shine = chart().selectedMeasurementCondition != IlluminationMode_M2;
    expectProfile(shine);

    // The second round keeps the lighting and the settings: expectProfile follows the measurement
    // directly, without chooseSettings.
    click("_iterativeProcessButton");
    ASSERT_NO_FATAL_FAILURE(measureChartOf(60));
    expectProfile(shine);
}

TEST_F(Road, LeadsToAProfileForBrightenedPaper) {
    start("btnPrinterOBCProfiling", TestChartColorSpace_RGB);
    ASSERT_NO_FATAL_FAILURE(measureChartOf(300));
    next("OBC");
    createGrays();
    chooseText("_N8ComboBox", "S");
    chooseSettings();
    expectProfile(2);
}

INSTANTIATE_TEST_SUITE_P(, EachPrintersRoad,
                         Values(TestChartColorSpace_RGB, TestChartColorSpace_CMYK, TestChartColorSpace_CMYKPlus2));

TEST_F(Road, TheLightingToolMeasuresALight) {
    const auto push = [&](const char* name) {
        // Looks anew each time it is called, because the button may appear, or become enabled,
        // while comes handles events.
        const auto find = [&] {
            const auto buttons = window->findChildren<QAbstractButton*>(name);
            const auto found =
                std::ranges::find_if(buttons, [](auto* it) { return it->isVisible() && it->isEnabled(); });
            return found == buttons.end() ? nullptr : *found;
        };
        ASSERT_TRUE(comes([&] { return find() != nullptr; })) << name;
        find()->click();
    };
    click("btnLighting");
    chooseText("cbIlluminantType", "Measure...");
    EXPECT_FALSE(navigator().isEnabled());
    photograph("lightMeasuring");
    push("btnCancel");
    EXPECT_TRUE(navigator().isEnabled());
    EXPECT_EQ(light().getStandardIlluminant(), YK_ILLUMINANT_D50);

    // Objects given to deleteLater would otherwise wait for the event loop; they go now, so that
    // the second measurement doesn't find buttons left from the cancelled one.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    chooseText("cbIlluminantType", "Measure...");
    operate("Sondor", "tile");
    push("btnCalibrate");
    push("btnMeasure");
    push("btnKeep");
    EXPECT_EQ(light().getName(), "Measured Light");
    EXPECT_EQ(control<QComboBox>("cbIlluminantType")->currentText(), "From Measurement");
    photograph("lightMeasured");

    // It goes into a profile, and comes back out of it.
    const QVector<double> measured = light().spectrum().coordinates();
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    measure();
    const QString profile = buildSmall();
    // With D50 set again, the measured light can come back from the dropped profile alone.
    services->printerModels.lighting().reset(YK_ILLUMINANT_D50);
    emit navigator().getLightingParametersButton()->sgIccProfileDropped(profile);
    const QVector<double>& back = light().spectrum().coordinates();
    ASSERT_EQ(back.size(), measured.size());
    // Each spectrum is divided by its own value at index 18, so a common factor drops out: one
    // that is twice as high throughout still matches.
    for (int i = 0; i < back.size(); ++i)
        EXPECT_NEAR(back[i] / back[18], measured[i] / measured[18], 0.001);
    EXPECT_THAT(messages, IsEmpty());
}
