#include "printer/measurement/SondorMeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "instruments/DeviceStatusControls.h"
#include "records/TestChartInfo.h"
#include "ui_MeasurementForm.h"

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

SondorMeasurementView::SondorMeasurementView()
    : SondorBaseMeasurementView(new SondorDeviceStatusControl) {
    ui->dualScan->hide();
    connect(ui->lowResolutionTestChartCheckBox, &QCheckBox::clicked, this, [this](bool on) {
        chart().lowTestChartResolution = on;
        controller()->setLowResolutionChart(on);
    });
}

void SondorMeasurementView::initUI() {
    if (chart().measurementMode != MeasurementMode_SingleSpot)
        chart().measurementMode = MeasurementMode_SingleScan;
    SondorBaseMeasurementView::initUI();
}

std::string SondorMeasurementView::desiredMode() const {
    return chart().measurementMode == MeasurementMode_SingleSpot ? DeviceModeSingleReflectance
                                                                 : DeviceModeScanningReflectance;
}

void SondorMeasurementView::handleDeviceMeasurementMode(eMeasurementMode mode) {
    showLowResolution(mode != MeasurementMode_SingleSpot);
    SondorBaseMeasurementView::handleDeviceMeasurementMode(mode);
}

void SondorMeasurementView::deviceBecameOnline() {
    SondorBaseMeasurementView::deviceBecameOnline();
    nameSingleModes(controller()->hasUVCutFilter());
    const bool hasLowResolution = controller()->hasLowResolution();
    ui->lblLowResolutionTestChart->setEnabled(hasLowResolution);
    ui->lowResolutionTestChartCheckBox->setEnabled(hasLowResolution);
    ui->lowResolutionTestChartCheckBox->setChecked(hasLowResolution && controller()->isLowResolutionChartEnable());
}

void SondorMeasurementView::deviceControllerDidChangeStep(Controller* sender, int step) {
    SondorBaseMeasurementView::deviceControllerDidChangeStep(sender, step);
    if (step == Step_MeasureRows && controller()->isSondorGen2())
        controller()->setRecognitionToBasic();
}

bool SondorMeasurementView::processMeasurementsReceivedPerRow(Readings readings) {
    if (isHueDockChart())
        readings.erase(readings.begin());
    const Row row = checkRow(readings);
    return row && storeRow(*row, firstColumnOfRow());
}

#include "moc_SondorMeasurementView.cpp"
