#pragma once

#include "foundation/Delay.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/MeasurementViewBase.h"
#include "printer_patchsets/Pages.h"
#include "support/SimulatedInstruments.h"

using testing::HasSubstr;

// The window with a printed chart beside it, and somebody at the instruments who does only what the test says.
class MeasuringTest : public PrinterPagesTest {
protected:
    explicit MeasuringTest(bool isEasy = false);
    ~MeasuringTest() override;

    static bool isFirstGeneration() { return qEnvironmentVariableIsSet("TW_FIRST_GENERATION"); }
    static MeasurementModel& model() { return MeasurementModel::current(); }
    static TestChartInfo& chart() { return model().testChartInfo(); }

    // A chart on small pages. It is printed, or saved under that name, and its measuring page is shown.
    void begin(MeasurementDevice device, eMeasurementMode mode, int patches = 130,
               TestChartColorSpace space = TestChartColorSpace_RGB, const QString& savedAs = {},
               eWorkflowType type = WorkflowType_PrinterProfilePro);
    void measureWithoutInstrument(double factor = 1); // M0 and M2 as the ink model has them
    void matchGrays() const;                          // by eye, in the workflow for brighteners

    // --- The page
    MeasurementViewBase* view() const;
    template<class Part = QWidget>
    Part* control(const char* name) const {
        return view()->findChild<Part*>(QLatin1String(name));
    }
    void push(const char* button) const;
    std::string message() const;
    testing::AssertionResult says(const QString& words) const; // sooner or later
    bool isLocked() const { return !part("statusBar")->isEnabled(); }
    static bool isKeptAwake(); // the computer
    void minimiseAndRestore() const;
    void dropPatchSet();                  // 70 other patches, on the button of their page
    void look(const QString& name) const; // a picture into the folder TW_PICTURES, if there is one

    // --- The instruments
    void calibrateHandHeld();
    void stroke(const QByteArray& where); // presses the button and waits for the reading
    void showCorners(const QByteArray& missed = {});
    static QString printedSheet(); // of the chart that was printed last
    static void print(const QByteArray& sheet);

    // --- The readings
    static int measuredCount();
    static void turnIntoM2(); // as if an instrument with a filter had read all there is
    // Each patch holds, under just these lights, what the ink model gives for its own device values.
    static testing::AssertionResult isMeasuredTruly(QList<eIlluminationMode> conditions, double tolerance = 0.002);

    QStringList buttonsToPress; // in boxes that have one of them
    std::function<void()> whileAsked;

private:
    const Delay::ScopedScale _noWaits{0};
    const MessageBox::ScopedAnswer _user;
};
