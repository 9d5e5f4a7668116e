/*
 * Measures a chart by single spots or by rows that one stroke completes, with no way back to wait
 * for. It also gives up the instrument when the application loses the focus and takes it again
 * when a widget gets the focus, with one flag to keep the two in turn.
 */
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
    connect(qApp, &QApplication::focusChanged, this, &SondorMeasurementView::onFocusChanged);
    // Listens to clicked, not toggled, so setChecked() in deviceBecameOnline() doesn't write to
    // the chart or back to the instrument.
    connect(ui->lowResolutionTestChartCheckBox, &QCheckBox::clicked, this, [this](bool on) {
        chart().lowTestChartResolution = on;
        controller()->setLowResolutionChart(on);
    });
}

// Other programs may want the instrument while this one is in the background.
void SondorMeasurementView::onFocusChanged(QWidget*, QWidget* next) {
    if (!isVisible() || !controller())
        return;
    // Locking the window takes the focus from its buttons, too.
    if (!next && !QApplication::activeWindow() && !std::exchange(_isInBackground, true)) {
        unRegisterListener();
        setMeasuring(false);
    } else if (next && std::exchange(_isInBackground, false)) {
        // Goes past the overrides of this class and of SondorBaseMeasurementView, so what they add
        // to the registration isn't repeated when the focus returns.
        MeasurementViewBase::registerListeners();
        controller()->restartWorkflow();
    }
}

void SondorMeasurementView::registerListeners() {
    // A page that was left in the background starts afresh; otherwise the next focus change would
    // register it a second time.
    _isInBackground = false;
    SondorBaseMeasurementView::registerListeners();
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
    // SondorGen2MeasurementView sets the recognition to position, which a second-generation
    // instrument used here might still have.
    if (step == Step_MeasureRows && controller()->isSondorGen2())
        controller()->setRecognitionToBasic();
}

bool SondorMeasurementView::processMeasurementsReceivedPerRow(Readings readings) {
    // No stroke counts as backward here, so the extra patch is taken to be the first reading.
    if (isHueDockChart() && !readings.empty())
        readings.erase(readings.begin());
    const Row row = checkRow(readings);
    return row && storeRow(*row, firstColumnOfRow());
}

#include "moc_SondorMeasurementView.cpp"
