/*
 * Puts the panel of the default display instrument into a page and exchanges it when the user
 * chooses another instrument. configureWidgets keeps the two places and the cancel option, from
 * which onDefaultDeviceChanged builds the next panel; until it has run, a change of instrument has
 * no effect. The other methods serve the measuring run itself: they switch the spectrophotometer's
 * faster mode, begin the instrument's steps anew and keep the displays awake.
 */
#include "display/measurement/BaseDisplayMeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "desktop/Utilities.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "foundation/Logger.h"
#include "instruments/Lucern3DeviceController.h"
#include "instruments/SondorDeviceController.h"
#include "widgets/Pictures.h"
#include "workflow/WorkflowModel.h"

#include <QPushButton>
#include <QVBoxLayout>

using namespace CorvaneDevice;

namespace {

int defaultDevice() {
    return DeviceSettings::getInstance()->getDefaultMeasurementDevice();
}

void logUnsupported() {
    Logger::display().error(sourceLocation(),
                            QStringLiteral("Unsupported default display device: %1").arg(defaultDevice()));
}

template<class Controller>
Controller* controllerOf(const std::string& instrument) {
    return dynamic_cast<Controller*>(DeviceController::sharedDeviceControllerWithName(instrument));
}

void put(QWidget* widget, QWidget* place) {
    // The first widget gives the place a layout without margins, and later panels go into the same
    // one. Adding it also makes the place its parent.
    if (!place->layout())
        (new QVBoxLayout(place))->setContentsMargins(0, 0, 0, 0);
    place->layout()->addWidget(widget);
}

} // namespace

BaseDisplayMeasurementView::BaseDisplayMeasurementView(QWidget* parent)
    : QWidget(parent) {
    connect(DeviceSettings::getInstance(), &DeviceSettings::sgDefaultDisplayDeviceChanged, this,
            &BaseDisplayMeasurementView::onDefaultDeviceChanged);
}

// --- The panel

void BaseDisplayMeasurementView::configureWidgets(QWidget* status, QWidget* instrument, bool canCancel) {
    _status = status;
    _instrument = instrument;
    _canCancel = canCancel;
    // The pointer turns null with this, so panel() answers null if the new device is unsupported.
    // The panel's destructor also deletes its status control, which empties the other place.
    delete _panel;
    const int device = defaultDevice();
    getCalibrationButton()->setVisible(device == MeasurementDevice_Sondor);
    if (device != MeasurementDevice_Sondor && device != MeasurementDevice_Lucern3)
        return logUnsupported();
    // Without a request the panel only guides the user until the instrument is ready, and its
    // buttons for taking and keeping a reading stay hidden.
    _panel = DeviceDisplayMeasurementBase::factory(nullptr, MeasurementDevice(device), MeasureMode_SecondDisplay);
    _panel->setCanCancelDeviceMeasurement(canCancel);
    put(_panel->statusControl(), status);
    put(_panel, instrument);
}

DeviceDisplayMeasurementBase* BaseDisplayMeasurementView::panel() const {
    return _panel;
}

// The choice is made on another page. One that is visible all the same goes over to the new instrument at once.
void BaseDisplayMeasurementView::onDefaultDeviceChanged() {
    if (!_instrument)
        return;
    // Has to come before configureWidgets, which deletes the panel that the connection belongs to.
    // The second check then connects the new one.
    if (isVisible())
        unregisterDeviceListeners();
    configureWidgets(_status, _instrument, _canCancel);
    if (isVisible())
        registerDeviceListeners();
}

// May be called repeatedly: the unique connection keeps onDeviceModeChanged from running twice for
// one signal.
void BaseDisplayMeasurementView::registerDeviceListeners() {
    if (_panel)
        connect(_panel, &DeviceDisplayMeasurementBase::sgDeviceModeChanged, this,
                &BaseDisplayMeasurementView::onDeviceModeChanged, Qt::UniqueConnection);
}

void BaseDisplayMeasurementView::unregisterDeviceListeners() {
    if (_panel)
        disconnect(_panel, &DeviceDisplayMeasurementBase::sgDeviceModeChanged, this,
                   &BaseDisplayMeasurementView::onDeviceModeChanged);
}

// --- The instrument

SondorDeviceController* BaseDisplayMeasurementView::spectrophotometer() {
    return dynamic_cast<SondorDeviceController*>(
        DeviceController::sharedDeviceControllerWithName(DeviceControllerConstants::DeviceSondor));
}

// While a display is measured it mustn't go dark, nor must its desktop play tricks.
void BaseDisplayMeasurementView::keepDisplaysAwake(bool keep) {
    Utilities* const utilities = Utilities::getInstance();
    // The two settings go in opposite directions: keeping awake turns the desktop effects off, and
    // letting go turns them on again.
    utilities->keepAwake(keep);
    utilities->enableAero(!keep);
}

QPixmap BaseDisplayMeasurementView::picture() {
    // Projector workflows have a picture of their own, except in one customization, which uses its
    // own display picture for them as well.
    return Pictures::load(isProjectorWorkflow(WorkflowModel::getWorkflowType()) && !Customization::isNorvik()
                              ? QStringLiteral(":/z5g2style/Projector-Measurement-75x75.png")
                              : Customization::instance()->resourceWorkflowPath() + "Display-Measurement-75x75.png");
}

void BaseDisplayMeasurementView::deviceModeChanged(const std::string& mode, bool accelerated) {
    // The faster mode matters only for single emission readings with this instrument, so a change
    // to another mode leaves the setting as it is.
    if (defaultDevice() != MeasurementDevice_Sondor || mode != DeviceControllerConstants::DeviceModeSingleEmission)
        return;
    // The cast gives null for an instrument of another generation, which is then left alone. The
    // setting is sent only when it differs, so repeated calls cost nothing.
    auto* const controller = controllerOf<SondorGen2DeviceController>(DeviceControllerConstants::DeviceSondor);
    if (controller && controller->isAcceleratedMeasurementModeEnabled() != accelerated)
        controller->setAcceleratedMeasurementMode(accelerated);
}

void BaseDisplayMeasurementView::restartWorkflowOnGotFocus() {
    switch (defaultDevice()) {
    case MeasurementDevice_Sondor:
        controllerOf<SondorDeviceController>(DeviceControllerConstants::DeviceSondor)->restartWorkflow();
        break;
    case MeasurementDevice_Lucern3:
        controllerOf<Lucern3DeviceController>(DeviceControllerConstants::DeviceLucern3)->restartWorkflow();
        break;
    default:
        logUnsupported();
    }
}

#include "moc_BaseDisplayMeasurementView.cpp"
