/*
 * Works the measuring page against simulated instruments and compares what the patches then hold
 * with the ink model. The instruments are installed during static initialisation, before a test
 * runs. begin() comes first in a test: it generates a chart, prints or saves it and opens the
 * page. The helpers then work the page through its widgets and the instruments through short text
 * commands, and wait for a label, a step or a signal before they go on. isMeasuredTruly() computes
 * the expected spectrum of a patch anew from its device values, so a reading stored with the wrong
 * patch shows up.
 */
#include "Measuring.h"

#include "colour/MeasuredColorValue.h"
#include "colour/SpectralColorValue.h"
#include "desktop/Utilities.h"
#include "engine/CxfWrapper.h"
#include "printer/charts/TestChartModel.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowView.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTimer>
#include <simulation/ink.h>

namespace {

// These three are initialised in the order they stand here, so both texts exist before the
// configuration is put together. The environment is read once, at start: setting a variable within
// a test changes neither.
const QByteArray generation = qEnvironmentVariableIsSet("TW_FIRST_GENERATION") ? "Generation=1\n" : "";
const QByteArray person = qEnvironmentVariableIsSet("TW_SIMULATED_OPERATOR") ? "Operator=auto\nSpeed=0.02\n" : "";
const auto* const instruments =
    SimulatedInstruments::install(person + "Sheet=$XDG_DATA_HOME/Corvane\n[Sondor]\nSerial=1000001\n" + generation +
                                  "[Gantrel]\nSerial=2000001\n" + generation + "[Feedra]\nSerial=3000001\n");

// Without it every later step would wait in vain.
void need(bool isThere, const std::string& what) {
    // An ASSERT in a helper would end only that helper. The exception leaves the test body too,
    // and googletest reports it as a failure.
    if (!isThere)
        throw std::runtime_error("missing: " + what);
}

// Three device values are taken as RGB and converted to inks. Any other number of them is taken as
// ink percentages, so 40 becomes 0.4.
QVector<double> truthOf(const YKCT::Patch& patch, eIlluminationMode condition) {
    const QVector<double> values = valuesOf({patch}).front();
    std::vector<double> inks;
    if (values.size() == 3)
        std::ranges::copy(simulation::inksOfRgb({values[0], values[1], values[2]}), std::back_inserter(inks));
    else
        std::ranges::transform(values, std::back_inserter(inks), [](double percent) { return percent / 100; });
    // Only M2 passes false here, so M0 and M1 share one expected spectrum.
    const simulation::Spectrum spectrum = simulation::Printer().reflectance(inks, condition != IlluminationMode_M2);
    QVector<double> samples;
    // Keeps the steps of 10 from 380 to 730, at most 36 samples: 390 stays, 385 goes.
    for (int i = 0; i < int(spectrum.size()); ++i)
        if (const double at = simulation::wavelength(i); at >= 380 && at <= 730 && std::fmod(at, 10) == 0)
            samples += spectrum[i];
    return samples;
}

} // namespace

// Message boxes are answered by the function given to _user. That member is declared last in the
// class, so it is destroyed before the button list and the callback which the function reads.
MeasuringTest::MeasuringTest(bool isEasy)
    : PrinterPagesTest(isEasy)
    , _user([this](QMessageBox& box) {
        messages.push_back(box.text().toStdString());
        // The text is recorded and no button is pressed yet, so the callback runs while the
        // question is still open.
        if (whileAsked)
            whileAsked();
        for (QAbstractButton* const button : box.buttons()) {
            if (buttonsToPress.contains(button->text().remove('&'))) {
                button->click();
                return box.result();
            }
        }
        // Without a matching button the answer is No where the box offers it, otherwise Ok.
        return int(box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok);
    }) {
    window->showNormal();
    window->resize(1085, 860);
}

// Whatever a test did, the page must be unlocked, the timer gone and the cursor restored by its
// end. These are EXPECTs because googletest does not allow ASSERT in a destructor.
MeasuringTest::~MeasuringTest() {
    EXPECT_FALSE(isLocked());
    EXPECT_FALSE(isKeptAwake());
    EXPECT_EQ(QApplication::overrideCursor(), nullptr);
}

// The page is opened last, when patches, layout and file are complete. A failed ASSERT returns
// before that step.
void MeasuringTest::begin(MeasurementDevice device, eMeasurementMode mode, int patches, TestChartColorSpace space,
                          const QString& savedAs, eWorkflowType type) {
    window->selectWorkflow(type, space);
    TestChartWrapper generator;
    TestChartModel layout(&generator, chart());
    need(generator.generatePatchSet(chart().getTestChartType(), 50, patches, &chart()) == patches, "patches");
    chart().setDimensionUnit(DimensionUnit_Millimeter);
    chart().measurementMode = mode;
    layout.setMeasurementDevice(device);
    chart().setPaperFormat(PaperFormat_Custom);
    chart().setUseDefaultPageDimensions(false);
    chart().setPageWidth(150);
    chart().setPageHeight(127);
    if (savedAs.isEmpty())
        ASSERT_GT(layout.saveTestChartImages(folder.filePath("print.eps"), TestChartImageFileFormat_EPS), 0);
    else
        ASSERT_TRUE(layout.saveTestChart(model().testChartFolder() + savedAs + ".txf", "*.txf"));
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
}

// Each patch loses its old readings and gets M0 and M2, but no M1. A factor other than 1 makes the
// readings depart from the model: with 1.01 a sample of 0.8 becomes 0.808, outside the default
// tolerance of isMeasuredTruly().
void MeasuringTest::measureWithoutInstrument(double factor) {
    model().uponMeasurementTaken();
    for (YKCT::Patch& patch : chart().getTestChartPatches()) {
        patch.clearMeasurements();
        for (const eIlluminationMode condition : {IlluminationMode_M0, IlluminationMode_M2}) {
            QVector<double> samples = truthOf(patch, condition);
            for (double& sample : samples)
                sample *= factor;
            patch.setMeasuredColor(condition, new YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA));
        }
    }
    model().finalizeMeasurement();
}

void MeasuringTest::matchGrays() const {
    window->onWorkflowButtonPressed(WorkflowStep_OBC);
    press("_btnCreateGrayChart");
    ASSERT_TRUE(waitFor([&] { return part("_N8ComboBox")->isEnabled(); }));
    choose("_N8ComboBox", 3);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
}

// The window can hold several measuring pages, so visibility decides. The page is looked up at
// each call because another step may show another one, and the exception spares callers a check
// for null.
MeasurementViewBase* MeasuringTest::view() const {
    for (auto* const view : window->findChildren<MeasurementViewBase*>())
        if (view->isVisible())
            return view;
    throw std::runtime_error("no measuring page");
}

void MeasuringTest::push(const char* name) const {
    auto* const button = control<QAbstractButton>(name);
    // click() does nothing on a disabled button, so a press that came too early would be lost
    // silently.
    ASSERT_TRUE(waitFor([&] { return button->isEnabled() && button->isVisible(); })) << name;
    button->click();
}

std::string MeasuringTest::message() const {
    return control<QLabel>("_messageLabel")->text().toStdString();
}

testing::AssertionResult MeasuringTest::says(const QString& words) const {
    // The label is read again at each poll. The text for a failure is put together after the wait,
    // so it shows what the page said in the end.
    return testing::AssertionResult(waitFor([&] { return QString::fromStdString(message()).contains(words); }))
           << "the page says: " << message();
}

bool MeasuringTest::isKeptAwake() {
    // The mere existence of a timer below Utilities counts, whether it is running or not.
    return Utilities::getInstance()->findChild<QTimer*>();
}

void MeasuringTest::minimiseAndRestore() const {
    QHideEvent hide;
    QShowEvent show;
    for (QEvent* const event : std::initializer_list<QEvent*>{&hide, &show}) {
        // Qt marks events from the window system as spontaneous. notify() is called directly
        // because sendEvent() would clear that mark.
        QSpontaneKeyEvent::setSpontaneous(event);
        qApp->notify(view(), event);
    }
}

void MeasuringTest::dropPatchSet() {
    TestChartWrapper generator;
    TestChartInfo other;
    other.colorSpace = chart().colorSpace;
    need(generator.generatePatchSet(chart().getTestChartType(), 50, 70, &other) == 70, "patches");
    const QString path =
        write("other.pxf", CxfWrapper::serializeTestChartInfoToCxf(other, CxFileType_PatchSet).toUtf8());
    // Emitting the signal of the button takes the place of a real drag and drop.
    emit part<WorkflowView>("_workflowFrame")->getPatchSetButton()->sgPatchSetDropped(path);
}

void MeasuringTest::look(const QString& name) const {
    if (qEnvironmentVariableIsSet("TW_PICTURES")) {
        QTest::qWait(700);
        window->grab().save(qEnvironmentVariable("TW_PICTURES") + '/' + name + ".png");
    }
}

// Returns early if the instrument is past calibration already, as it can be after an earlier test
// in the same process. Otherwise it goes back to the sheet only once a measuring step is reached.
void MeasuringTest::calibrateHandHeld() {
    const auto* const instrument = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor");
    const auto isReady = [&] {
        return instrument->currentStep() == CorvaneDevice::Step_MeasureRows ||
               instrument->currentStep() == CorvaneDevice::Step_MeasureSpots;
    };
    ASSERT_TRUE(
        waitFor([&] { return isReady() || instrument->currentStep() == CorvaneDevice::Step_CalibrationNeeded; }));
    if (isReady())
        return;
    look("uncalibrated");
    operate("Sondor", "tile\npress");
    need(waitFor(isReady), "a calibration");
    operate("Sondor", "sheet");
}

void MeasuringTest::stroke(const QByteArray& where) {
    QCoreApplication::processEvents(); // what the page has told the instrument since the last one
    // The spy has to listen before the press, or the start of the reading could be missed.
    QSignalSpy measuring(view(), &MeasurementViewBase::sgMeasurementInProgress);
    operate("Sondor", "press " + where);
    // A reading is over when a true was seen and the last value is false. After true, false the
    // wait ends; after true, false, true it goes on.
    need(waitFor([&] { return measuring.contains({true}) && measuring.last() == QVariantList{false}; }),
         where.toStdString());
}

// Each corner is shown only after the page has asked for it by number. The text in missed goes
// with corner 2 alone.
void MeasuringTest::showCorners(const QByteArray& missed) {
    for (const int corner : {1, 2, 3}) {
        need(says(QStringLiteral("Set position %1").arg(corner)), "the request for a corner");
        for (int turn = 0; turn < 5; ++turn) // the foil is switched on meanwhile
            QCoreApplication::processEvents();
        operate("Gantrel", "corner " + QByteArray::number(corner) + ' ' + (corner == 2 ? missed : ""));
    }
}

QString MeasuringTest::printedSheet() {
    // Folder and relative path are joined as they are, so testChartFolder() has to end in a
    // separator.
    return QFileInfo(model().testChartFolder() + "../../../SimulatedPrint.sheet").absoluteFilePath();
}

void MeasuringTest::print(const QByteArray& sheet) {
    QFile file(printedSheet());
    // WriteOnly empties the file, so nothing of the previous sheet remains. The destructor of
    // QFile flushes and closes it.
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write(sheet);
}

void MeasuringTest::turnIntoM2() {
    for (YKCT::Patch& patch : chart().getTestChartPatches()) {
        // Patches without a reading stay so, which leaves measuredCount() as it was: 40 of 130
        // remain 40.
        if (patch.measurements().isEmpty())
            continue;
        patch.clearMeasurements();
        patch.setMeasuredColor(IlluminationMode_M2, new YKCT::SpectralColorValue(truthOf(patch, IlluminationMode_M2),
                                                                                 CalibrationStandard_YKGA));
    }
}

// One reading under any condition is enough: a patch with M0 alone counts like one with three.
int MeasuringTest::measuredCount() {
    return std::ranges::count_if(std::as_const(chart().getTestChartPatches()),
                                 [](const YKCT::Patch& patch) { return !patch.measurements().isEmpty(); });
}

testing::AssertionResult MeasuringTest::isMeasuredTruly(QList<eIlluminationMode> conditions, double tolerance) {
    // The loop below would let an empty chart pass.
    if (chart().getTotalNumberOfPatches() == 0)
        return testing::AssertionFailure() << "no patches";
    for (const YKCT::Patch& patch : std::as_const(chart().getTestChartPatches())) {
        // This count and the lookups below together demand exactly the given conditions: a
        // leftover M2 fails a test that expects M0 alone.
        if (patch.measurements().count() != conditions.size())
            return testing::AssertionFailure() << "patch " << patch.index() << ": " << patch.measurements().count();
        for (const eIlluminationMode condition : conditions) {
            YKCT::MeasuredColorValue* reading = nullptr;
            YKCT::ColorValue* spectrum = nullptr;
            // Each part guards the next, which uses the pointer just filled in. Ranges of
            // different length are unequal, so missing samples fail too. By default a true 0.5
            // accepts 0.4985 but not 0.503.
            if (!patch.measuredColor(condition, reading) || !reading->colorValue(YK_SPECTRAL, spectrum) ||
                !std::ranges::equal(spectrum->coordinates(), truthOf(patch, condition),
                                    [=](double read, double truth) { return std::abs(read - truth) <= tolerance; }))
                return testing::AssertionFailure() << "patch " << patch.index() << " under M" << condition;
        }
    }
    return testing::AssertionSuccess();
}
