/*
 * Follows the instruments as they come and go, and fits the chart's instrument to them where the
 * model lets the layout change. Controllers report to deviceControllerDidChangeStep, which hands
 * on to deviceBecameOnline or deviceBecameOffline; these keep _connectedDevices, and the former
 * gives the model its instrument. _currentDevice holds what the page last settled on, and
 * comparing it with the model's shows whether the two have parted. The page may also listen while
 * hidden, on behalf of another page, and then changes the instrument only if the chart's own isn't
 * there.
 */
#include "printer/charts/TestChartView.h"
#include "ui_TestChartForm.h"

#include "binding/DeviceControllerConstants.h"
#include "instruments/FeedraDeviceController.h"
#include "instruments/GantrelDeviceController.h"
#include "instruments/SondorDeviceController.h"
#include "vocabulary/ActiveWorkflow.h"

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

namespace {

// Controllers that don't exist are left out, so callers can use the entries without a null check.
QList<DeviceController*> chartInstruments() {
    QList<DeviceController*> controllers;
    for (const std::string& name : {DeviceGantrel, DeviceSondor, DeviceFeedra})
        if (DeviceController* controller = DeviceController::sharedDeviceControllerWithName(name))
            controllers += controller;
    return controllers;
}

// A table or hand-held instrument needs both the second generation and dual scan. Controllers of
// another class, here the Feedra's, count as able.
bool readsBothLightsTogether(DeviceController* controller) {
    if (const auto* table = dynamic_cast<GantrelDeviceController*>(controller))
        return table->isGantrelGen2() && table->supportDualScan();
    if (const auto* handHeld = dynamic_cast<SondorDeviceController*>(controller))
        return handHeld->isSondorGen2() && handHeld->supportDualScan();
    return true;
}

// Relies on the order of the enum: values up to Sondor2 are Sondors, those from Feedra on are
// Feedras, and what lies between are Gantrels. A new model has to be placed within its family's
// range. MeasurementDevice_None has no controller, so isOnline sorts it out beforehand.
const std::string& controllerNameOf(MeasurementDevice device) {
    return device <= MeasurementDevice_Sondor2 ? DeviceSondor
           : device < MeasurementDevice_Feedra ? DeviceGantrel
                                               : DeviceFeedra;
}

bool isOnline(MeasurementDevice device) {
    const DeviceController* const controller =
        device == MeasurementDevice_None ? nullptr
                                         : DeviceController::sharedDeviceControllerWithName(controllerNameOf(device));
    return controller && controller->currentStep() != Step_Offline;
}

} // namespace

void TestChartView::registerListeners() {
    // The unique connections keep a repeated registering from calling the slots twice. The model
    // is connected before the instruments, so an update that a reporting instrument sets off
    // already reaches the page.
    connect(_model, &TestChartModel::sgUpdateColorPatchesView, this, &TestChartView::onUpdateColorPatchesView,
            Qt::UniqueConnection);
    connect(_model, &TestChartModel::sgUpdateView, this, &TestChartView::onUpdateView, Qt::UniqueConnection);
    for (DeviceController* controller : chartInstruments())
        controller->registerDeviceControllerObserver(this);
}

void TestChartView::unRegisterListeners() {
    disconnect(_model, &TestChartModel::sgUpdateColorPatchesView, this, &TestChartView::onUpdateColorPatchesView);
    disconnect(_model, &TestChartModel::sgUpdateView, this, &TestChartView::onUpdateView);
    for (DeviceController* controller : chartInstruments())
        controller->unRegisterDeviceControllerObserver(this);
}

void TestChartView::adoptInstrumentsFor(QWidget* page) {
    // Filled before the registering, because the reports that follow at once lead to
    // deviceBecameOnline, which looks for names in this box.
    initializeDeviceTypeComboBox();
    page->installEventFilter(this);
    _listensForOther = true;
    for (DeviceController* controller : chartInstruments()) // which tells of all that are there
        controller->registerDeviceControllerObserver(this);
}

void TestChartView::adoptNoMore(QObject* page) {
    page->removeEventFilter(this);
    _listensForOther = false;
    // If this page is visible by now, it needs the reports for itself, so the list is empty and
    // the registration stays.
    for (DeviceController* controller : isVisible() ? QList<DeviceController*>() : chartInstruments())
        controller->unRegisterDeviceControllerObserver(this);
}

MeasurementDevice TestChartView::measurementDevice(DeviceController* controller) {
    const auto byGeneration = [this](bool isSecond, bool hasDualScan, MeasurementDevice first,
                                     MeasurementDevice second) {
        // More than a lookup: a second-generation instrument without dual scan also switches the
        // model to legacy charts, unless the layout has to stay.
        if (isSecond && !hasDualScan && _model->mayAdaptLayout())
            _model->setUseSondorLegacyTestChart(true, false);
        return isSecond ? second : first;
    };
    if (const auto* table = dynamic_cast<GantrelDeviceController*>(controller))
        return byGeneration(table->isGantrelGen2(), table->supportDualScan(), MeasurementDevice_Gantrel,
                            MeasurementDevice_Gantrel2);
    if (const auto* handHeld = dynamic_cast<SondorDeviceController*>(controller))
        return byGeneration(handHeld->isSondorGen2(), handHeld->supportDualScan(), MeasurementDevice_Sondor,
                            MeasurementDevice_Sondor2);
    if (const auto* reader = dynamic_cast<FeedraDeviceController*>(controller)) {
        if (reader->hasM1())
            return reader->isXL() ? MeasurementDevice_Feedra2XL : MeasurementDevice_Feedra2;
        return reader->isXL() ? MeasurementDevice_FeedraXL : MeasurementDevice_Feedra;
    }
    return MeasurementDevice_None;
}

void TestChartView::deviceControllerDidChangeStep(DeviceController* controller, int step) {
    // Steps are kept in the order they came, and nothing else happens until onPrintButton_clicked
    // handles them. Otherwise the chart could change between drawing and printing.
    if (_isPrinting)
        return _stepsWhilePrinting.append({controller, step});
    // Taken before the handlers run, since they may change the model's instrument; the comparison
    // further down needs the old one.
    const MeasurementDevice former = _model->getMeasurementDevice();
    if (step == Step_Offline)
        deviceBecameOffline(controller);
    else if (isVisible() || !isOnline(former))
        deviceBecameOnline(controller);
    // Asks the model again instead of using the former instrument, as the chart may just have been
    // given this controller's. It compares only the family, not the exact model.
    if (!isVisible() && step != Step_Offline &&
        controller->deviceName() == controllerNameOf(_model->getMeasurementDevice()))
        adoptGeneration(controller);
    if (!isVisible() && _model->getMeasurementDevice() != former)
        _model->onTestChartInfoUpdated(); // for the page that is shown
    updateLightsWarning();
}

// Before the chart is printed: brighteners show only to an instrument that reads with ultraviolet light and without.
void TestChartView::updateLightsWarning() {
    QList<DeviceController*> connected = chartInstruments();
    erase_if(connected, [](DeviceController* its) { return its->currentStep() == Step_Offline; });
    // With no instrument connected, none_of is true as well, so the OBC workflow shows the warning
    // from the start. One able instrument among several is enough to hide it.
    const bool isNeeded = ActiveWorkflow::type == WorkflowType_PrinterProfileOBC &&
                          std::ranges::none_of(connected, readsBothLightsTogether);
    ui->_lightsWarningIcon->setVisible(isNeeded);
    ui->_lightsWarningLabel->setVisible(isNeeded);
    ui->_lightsWarningLabel->setText(
        connected.isEmpty()
            ? tr("This chart has to be measured with an instrument that reads M0 and M2 together.")
            : tr("The connected instrument can't read M0 and M2 together. This chart has to be measured with another "
                 "one."));
}

void TestChartView::deviceBecameOnline(DeviceController* controller) {
    const MeasurementDevice device = measurementDevice(controller);
    if (!_model->mayAdaptLayout()) {
        // The chart stays as it is, and the page takes over its instrument, so the two don't seem
        // to have parted at the next report.
        _currentDevice = _model->getMeasurementDevice();
        return;
    }
    const eWorkflowType workflow = ActiveWorkflow::type;
    if (workflow == WorkflowType_PrinterProfileOBC &&
        !MeasurementDevices::getMeasurementDevicesForPrinter(workflow).contains(device)) {
        // The OBC workflow doesn't offer this instrument, so the chart is laid out for a Feedra.
        // The refused one isn't added to _connectedDevices, and None makes the page settle anew
        // when one that fits reports.
        _currentDevice = MeasurementDevice_None;
        _model->setMeasurementDevice(MeasurementDevice_Feedra);
        return;
    }
    // Every showing of the page tells of all instruments again. One that the page knows doesn't overrule what was
    // chosen here since.
    const bool isKnown = _connectedDevices.contains(device);
    if (device == MeasurementDevice_None || (isKnown && _currentDevice == _model->getMeasurementDevice()))
        return;
    if (!isKnown)
        _connectedDevices += device;
    // A new workflow goes on with the last one's, if it may.
    const QString current = MeasurementDevices::getMeasurementDevicesForPrinter(workflow).value(_currentDevice);
    // Say the page last settled on a Sondor 2 that is still online, the model has another
    // instrument, and a known Feedra reports. The Sondor 2 is kept if the box offers it, otherwise
    // the Feedra takes its place. An instrument not yet known wins in any case.
    if (!isKnown || !isOnline(_currentDevice) || ui->deviceTypeComboBox->findText(current) < 0)
        _currentDevice = device;
    _model->setMeasurementDevice(_currentDevice);
}

// An instrument that is gone no longer tells which model it was.
void TestChartView::deviceBecameOffline(DeviceController* controller) {
    // Runs over a copy because the loop removes from the list itself. Entries of the same
    // controller go together, and the model keeps its instrument.
    for (const MeasurementDevice device : QList(_connectedDevices))
        if (controllerNameOf(device) == controller->deviceName())
            _connectedDevices.removeAll(device);
}

void TestChartView::updateDeviceControls() {
    const MeasurementDevice device = _connectedDevices.value(0, MeasurementDevice_None);
    // Set before the name is looked up, so an instrument that the workflow doesn't offer still
    // counts as connected, though label and chart stay as they are.
    _deviceConnected = device != MeasurementDevice_None;
    const QString name = MeasurementDevices::getMeasurementDevicesForPrinter(ActiveWorkflow::type).value(device);
    if (name.isEmpty())
        return;
    ui->_deviceLabel->setText(name);
    // The page notes the instrument even if the layout must stay; only the model is then left
    // alone. An unchanged instrument isn't set again.
    if (std::exchange(_currentDevice, device) != device && _model->mayAdaptLayout())
        _model->setMeasurementDevice(device);
}

void TestChartView::updateShowLegacyMode(MeasurementDevice device) {
    const bool offered = device == MeasurementDevice_Sondor2 && ActiveWorkflow::type != WorkflowType_PrinterProfileOBC;
    ui->legacyChartWidget->setVisible(offered);
    ui->chbLegacyCharts->setChecked(_model->getUseSondorLegacyTestChart());
    if (!offered)
        return;
    // One that can't scan twice can't read the newer charts either.
    const auto* handHeld =
        dynamic_cast<SondorDeviceController*>(DeviceController::sharedDeviceControllerWithName(DeviceSondor));
    // Disabled only for a second-generation instrument that is online and lacks dual scan. Without
    // a controller, or with one that is offline, the choice stays open.
    ui->legacyChartWidget->setEnabled(!handHeld || handHeld->currentStep() == Step_Offline ||
                                      !handHeld->isSondorGen2() || handHeld->supportDualScan());
}
