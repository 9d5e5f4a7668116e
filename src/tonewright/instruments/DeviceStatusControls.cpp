/*
 * Shows the state of a connected instrument, with one panel class for each family on top of
 * DeviceStatusControlBase. The controller's mode and calibration status are read in
 * showDeviceInfo, where showMode picks the pictures for the mode from a table and showCalibration
 * adds the calibration. Titles, device pictures and failure texts come from small virtual hooks.
 * Each constructor ends by going offline, which has to happen there because the hooks of a class
 * can't be reached from the constructor of its base.
 */
#include "instruments/DeviceStatusControls.h"

#include "binding/DeviceControllerConstants.h"
#include "instruments/SondorDeviceController.h"
#include "records/TestChartInfo.h"

using namespace CorvaneDevice::DeviceControllerConstants;

// --- Display colorimeter

Lucern3DeviceStatusControl::Lucern3DeviceStatusControl(QWidget* parent)
    : DeviceStatusControlBase(parent) {
    // The class is named because virtual calls in a constructor go no further than the class being
    // built.
    Lucern3DeviceStatusControl::deviceBecameOffline();
}

void Lucern3DeviceStatusControl::deviceBecameOffline() {
    DeviceStatusControlBase::deviceBecameOffline();
    setPageNumberStatus(-1);
}

void Lucern3DeviceStatusControl::showDeviceInfo(Controller* controller) {
    showMode(controller->mode(), {{DeviceModeSingleEmission, _screen},
                                  {DeviceModeSingleReflectance, _spot},
                                  {DeviceModeSingleAmbient, _ambient},
                                  {DeviceModeScanningReflectance, _singleScan}});
    showCalibration(controller->calibrationStatus());
}

// --- Scanning table

GantrelDeviceStatusControl::GantrelDeviceStatusControl(QWidget* parent)
    : DeviceStatusControlBase(parent) {
    deviceBecameOffline();
}

void GantrelDeviceStatusControl::deviceDidChangeMode(Controller* controller) {
    // A row gives the picture for a mode and a second picture beside it. Spot reflectance has a
    // null pixmap as its second one, scanning reflectance has _uvIncluded.
    showMode(controller->mode(), {{DeviceModeSingleReflectance, _spot, QPixmap()},
                                  {DeviceModeScanningReflectance, _singleScan, _uvIncluded},
                                  {DeviceModeSingleDual, _spot, _m0m1m2},
                                  {DeviceModeScanningDual, _singleScan, _m0m1m2}});
}

void GantrelDeviceStatusControl::showDeviceInfo(Controller* controller) {
    // A change of mode and a full refresh share this table, so a new mode is added in one place.
    deviceDidChangeMode(controller);
    showCalibration(controller->calibrationStatus());
    const std::string mode = controller->mode();
    if (mode != DeviceModeSingleDual && mode != DeviceModeScanningDual) // they measure under all illuminations
        showIllumination(controller, staticMetaObject.className());
}

void GantrelDeviceStatusControl::deviceFinishCalibration(Controller* controller, int errorCode) {
    // The refresh comes first, so that what the base class shows for errorCode is not overwritten
    // by it.
    showDeviceInfo(controller);
    DeviceStatusControlBase::deviceFinishCalibration(controller, errorCode);
}

void GantrelDeviceStatusControl::deviceStartMeasuring(Controller*) {
    setDeviceStatusText(tr("...measuring"));
}

// --- Chart reader

FeedraDeviceStatusControl::FeedraDeviceStatusControl(const TestChartInfo& chart, QWidget* parent)
    : DeviceStatusControlBase(parent)
    , _chart(chart) {
    setUseBarCode(true);
    // By now _chart and the pixmaps are set, which notFoundTitle and devicePicture of this class
    // need.
    deviceBecameOffline();
}

QString FeedraDeviceStatusControl::notFoundTitle() const {
    // Built on the first call and kept for later ones. A device that is not in the map gets the
    // plain name, as in "Feedra not found".
    static const QMap<MeasurementDevice, QString> names{
        {MeasurementDevice_Feedra2XL, QStringLiteral("Feedra 2 XL")},
        {MeasurementDevice_Feedra2, QStringLiteral("Feedra 2")},
        {MeasurementDevice_FeedraXL, QStringLiteral("Feedra XL")},
    };
    return tr("%1 not found").arg(names.value(_chart.getMeasurementDevice(), QStringLiteral("Feedra")));
}

QPixmap FeedraDeviceStatusControl::devicePicture(Controller*) const {
    // The chart decides, not the controller, so the picture shows the reader that the chart needs.
    return _chart.getMeasurementDevice() == MeasurementDevice_FeedraXL ? _large : _standard;
}

void FeedraDeviceStatusControl::showDeviceInfo(Controller* controller) {
    showMode(controller->mode(), {{DeviceModeScanningReflectance, _singleScan}, {DeviceModeScanningDual, _dualScan}});
    showCalibration(controller->calibrationStatus());
}

void FeedraDeviceStatusControl::deviceErrorOcurred(Controller*, int errorCode) {
    // Code 0 leaves the panel as it is.
    if (errorCode)
        setError(errorCode);
}

void FeedraDeviceStatusControl::deviceErrorOcurred(Controller*, const QString& text) {
    setDeviceStatusText(text);
}

void FeedraDeviceStatusControl::deviceStartMeasuring(Controller*) {
    setDeviceStatusText(tr("...measuring"));
}

void FeedraDeviceStatusControl::setUseBarCode(bool on) {
    // A null pixmap stands for no bar code.
    setBarcodeModePixmap(on ? _barcode : QPixmap());
}

void FeedraDeviceStatusControl::setOBCMeasurementMode() {
    setFilterModePixmap({}, _obc);
}

void FeedraDeviceStatusControl::setMeasurementMode(eMeasurementMode mode) {
    // Every mode other than the dual scan gets _uvCut. The table in showDeviceInfo has no such
    // picture, so the mode has to be passed in here.
    setFilterModePixmap({}, mode == MeasurementMode_DualScan ? _m0m2 : _uvCut);
}

// --- Hand-held spectrophotometer

SondorDeviceStatusControl::SondorDeviceStatusControl(QWidget* parent)
    : DeviceStatusControlBase(parent) {
    SondorDeviceStatusControl::deviceBecameOffline();
}

void SondorDeviceStatusControl::deviceBecameOffline() {
    DeviceStatusControlBase::deviceBecameOffline();
    setPageNumberStatus(-1);
}

QPixmap SondorDeviceStatusControl::devicePicture(Controller* controller) const {
    const auto* sondor = dynamic_cast<CorvaneDevice::SondorGen2DeviceController*>(controller);
    // Also the way out for a null controller, for which the cast gives null.
    if (!sondor)
        return {};
    return sondor->isSondorGen2() ? _secondGeneration : _firstGeneration;
}

void SondorDeviceStatusControl::showDeviceInfo(Controller* controller) {
    const std::string mode = controller->mode();
    const bool known = showMode(mode, {{DeviceModeSingleEmission, _screen, QPixmap()},
                                       {DeviceModeSingleReflectance, _spot},
                                       {DeviceModeSingleAmbient, _ambient, QPixmap()},
                                       {DeviceModeScanningReflectance, _singleScan},
                                       {DeviceModeSingleDual, _spot, _m0m1m2},
                                       {DeviceModeScanningDual, _dualScan, _m0m1m2}});
    // An unknown mode must not keep the filter picture of the one before. The two reflectance
    // modes have no second picture in the table, and showIllumination is asked for them. It gets
    // the name of this class even in a Sondor2DeviceStatusControl, because staticMetaObject is not
    // virtual.
    if (!known)
        setFilterModePixmap({}, {});
    else if (mode == DeviceModeSingleReflectance || mode == DeviceModeScanningReflectance)
        showIllumination(controller, staticMetaObject.className());
    showCalibration(controller->calibrationStatus());
}

QString SondorDeviceStatusControl::calibrationFailure(Controller* controller) const {
    const auto* sondor = dynamic_cast<CorvaneDevice::SondorDeviceController*>(controller);
    // Without a matching controller the text is the short one, since the advice about the white
    // tile is for the second generation.
    return sondor && sondor->isSondorGen2()
               ? tr("...error during calibration. Make sure the white tile protector is in the open position and white "
                    "tile is clean.")
               : tr("...error during calibration.");
}

Sondor2DeviceStatusControl::Sondor2DeviceStatusControl(QWidget* parent)
    : SondorDeviceStatusControl(parent) {
    // Goes offline once more. While the base constructor did so, virtual calls still ended in
    // SondorDeviceStatusControl, and only from here do notFoundTitle and devicePicture of this
    // class count.
    deviceBecameOffline();
}
