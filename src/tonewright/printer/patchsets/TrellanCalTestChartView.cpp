/*
 * Shows a chart page on which the user picks the instrument, and lays the sheet out for that
 * instrument instead of for the one that is connected.
 */
#include "printer/patchsets/TrellanCalTestChartView.h"

#include "printer/charts/ui_TestChartForm.h"

#include <QShowEvent>

TrellanCalTestChartView::TrellanCalTestChartView(PatchSetModel* patchSet, TestChartModel* chart)
    : EasyModePrinterSelectView(patchSet, chart) {
    setObjectName(QStringLiteral("TrellanCalTestChartForm"));
    _currentDevice = MeasurementDevice_Sondor; // the first of them
    ui->_deviceLabel->hide();
    ui->deviceTypeComboBox->show();
}

void TrellanCalTestChartView::showEvent(QShowEvent* event) {
    // Spontaneous show events come from the window system, as after minimizing. The page was not
    // left then, so the list stays as it is.
    if (!event->spontaneous())
        initializeDeviceTypeComboBox();
    EasyModePrinterSelectView::showEvent(event);
}

// The chosen instrument stays, whichever is connected. The sheet turns as it wants it.
void TrellanCalTestChartView::updateDeviceControls() {
    if (_model->getMeasurementDevice() != _currentDevice && _model->mayAdaptLayout())
        _model->setMeasurementDevice(_currentDevice);
    // The format is the one the model already has. It is set again after the instrument, for the
    // sake of the sheet's orientation.
    if (_model->mayAdaptLayout())
        _model->setPaperFormat(_model->getPaperFormat());
    reportDone(true);
}

#include "moc_TrellanCalTestChartView.cpp"
