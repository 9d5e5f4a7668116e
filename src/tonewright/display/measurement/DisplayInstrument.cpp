/*
 * Turns the steps of an instrument's controller into a few states and pushes the instrument on
 * until it can measure in the wanted mode. Steps enter through follow() and mode changes through
 * followMode(). Both end in become(), which stores the state and reports it only if it is a new
 * one. The two kinds of instrument differ in who changes the mode: the spectrophotometer is told
 * to switch, while the colorimeter waits for the user to turn its diffuser.
 */
#include "display/measurement/DisplayInstrument.h"

#include "binding/DeviceControllerConstants.h"
#include "display/measurement/DisplaySetupPageViews.h"
#include "foundation/Customization.h"
#include "foundation/Delay.h"
#include "foundation/WorkflowSettings.h"
#include "instruments/Lucern3DeviceController.h"
#include "instruments/SondorDeviceController.h"
#include "records/DisplaySelector.h"
#include "widgets/Pictures.h"
#include "workflow/WorkflowModel.h"

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

DisplayInstrument::DisplayInstrument(const std::string& name, Changed changed)
    : _name(name)
    , _changed(std::move(changed)) {
    _retry.setSingleShot(true);
    // The step is looked at again when the timer fires, since the instrument may have recovered or
    // gone away during the wait.
    QObject::connect(&_retry, &QTimer::timeout, &_retry, [this] {
        DeviceController* const instrument = controller();
        if (instrument && instrument->currentStep() == Step_Error)
            instrument->runNextStep();
    });
}

// Looked up by name at each call and not stored, so setName() takes effect with the next use.
DeviceController* DisplayInstrument::controller() const {
    return _name.empty() ? nullptr : DeviceController::sharedDeviceControllerWithName(_name);
}

bool DisplayInstrument::isColorimeter() const {
    return _name == DeviceLucern3;
}

QPixmap DisplayInstrument::picture(const char* file) const {
    const QString folder = isColorimeter() ? Customization::instance()->resourceLucern3DevicesPath()
                                           : QStringLiteral(":/deviceimages/Sondor/");
    return Pictures::load(folder + QLatin1String(file));
}

// A null controller passes through the cast as null, so null means either no instrument or another
// kind.
Lucern3DeviceController* DisplayInstrument::colorimeter() const {
    return dynamic_cast<Lucern3DeviceController*>(controller());
}

const std::string& DisplayInstrument::wantedMode() const {
    return _ambient ? DeviceModeSingleAmbient : DeviceModeSingleEmission;
}

// --- Where it stands

void DisplayInstrument::setAmbient(bool ambient) {
    // Only these states depend on the mode. A spectrophotometer that is Ready for emission, for
    // example, fails the mode check in follow(), becomes Busy and is switched to ambient. In the
    // other states the next step is checked against the new mode anyway.
    _ambient = ambient;
    if (_state == Calibrate || _state == WrongPosition || _state == Ready)
        follow(controller()->currentStep());
}

DisplayInstrument::eState DisplayInstrument::follow(int step) {
    DeviceController* const instrument = controller();
    if (!instrument || step == Step_Offline) {
        become(Offline);
    } else if (step == Step_Error) {
        become(Failed);
    } else if (step == Step_Online) {
        // Busy is set before the instrument is pushed on, so a step reported from within that call
        // would not be overwritten afterwards.
        become(Busy);
        instrument->runNextStep();
    } else if (!colorimeter()) {
        followSpectrophotometer(step);
    } else if (step == Step_MeasureSpots) {
        become(instrument->mode() == wantedMode() ? Ready : WrongPosition);
    }
    // Steps without a branch of their own leave the state as it was.
    return _state;
}

// After a cleared calibration it can ask for a new one before it is in the wanted mode, which may need none.
void DisplayInstrument::followSpectrophotometer(int step) {
    // The cast relies on follow() having ruled out a missing controller and the colorimeter.
    auto* const instrument = static_cast<HandHeldDeviceController*>(controller());
    const bool isSettled = step == Step_CalibrationNeeded || step == Step_MeasureSpots || step == Step_MeasureRows;
    if (step == Step_ClearCalibration) {
        become(Busy);
        WorkflowSettings* const settings = WorkflowSettings::getInstance();
        const bool clear = settings->getNeedToClearCalibration();
        // The request is taken back before it is carried out, so one request clears the
        // calibration once. The instrument gets its answer in either case, also when there is
        // nothing to clear.
        settings->setNeedToClearCalibration(false);
        // The mode check comes before the states below, so neither Calibrate nor Ready is reported
        // for the wrong mode.
        instrument->clearCalibration(clear);
    } else if (step == Step_SetMode || (isSettled && instrument->mode() != wantedMode())) {
        become(Busy);
        instrument->setMeasurementMode(wantedMode());
    } else if (isSettled) {
        become(step == Step_CalibrationNeeded ? Calibrate : Ready);
    }
}

// The colorimeter's mode is that of its diffuser. The spectrophotometer is asked for one, and goes on by itself.
void DisplayInstrument::followMode() {
    if (colorimeter())
        follow(controller()->currentStep());
}

// Sets the state without become(), so the listener isn't called. A pending retry is dropped as
// well.
void DisplayInstrument::forget() {
    _retry.stop();
    _state = Unknown;
}

void DisplayInstrument::become(eState state) {
    if (state == _state)
        return;
    // Stored before the listener is called, so state() already gives the new value there. The
    // former state is kept because the LED goes back to idle only on leaving WrongPosition.
    const eState former = std::exchange(_state, state);
    if (Lucern3DeviceController* const instrument = colorimeter()) {
        if (state == WrongPosition)
            instrument->setLEDWrongPosition();
        else if (former == WrongPosition)
            instrument->setLEDIdle();
    }
    if (_changed)
        _changed(state);
}

// --- What it does

void DisplayInstrument::calibrate() {
    if (DeviceController* const instrument = controller())
        instrument->calibrate();
}

void DisplayInstrument::measure() {
    // Screen readings of the colorimeter go with a matrix: a fixed one for projectors, otherwise
    // the one selected for the current display. With no matrix, or when the call returns false,
    // the plain measurement below is used.
    if (Lucern3DeviceController* const instrument = colorimeter(); instrument && !_ambient) {
        const std::string matrix =
            isProjectorWorkflow(WorkflowModel::getWorkflowType())
                ? Lucern3DisplayProjectorAngleFinderPageView::PROJECTOR_DEFAULT_MATRIX
                : DisplaySelector::getInstance()->getSelectedCalibrationMatrixForCurrentDisplay().toStdString();
        if (!matrix.empty() && instrument->setCalibrationMatrixAndMeasure(matrix))
            return;
    }
    if (DeviceController* const instrument = controller())
        instrument->measure();
}

// A further call during the wait starts it over, so several errors in quick succession lead to one
// attempt.
void DisplayInstrument::retry() {
    _retry.start(Delay::scaled(1000)); // an instrument that always fails must not keep the program busy
}
