/*
 * Keeps two calibration standards, shows the name of one and warns when the two differ. They come
 * one at a time, where each counts as something measured, or together from a chart, which tells
 * whether anything was measured. Both ways end in onUpdateWidget(), which decides about the
 * warning from the kept state alone.
 */
#include "widgets/MeasurementConditionWidget.h"

#include "colour/DeviceCalibrationStandards.h"
#include "ui_MeasurementConditionWidget.h"

namespace {

// A standard that the map doesn't list gives the fallback, which is empty unless the caller names
// one.
QString nameOf(eDeviceCalibrationStandard standard, const QString& fallback = {}) {
    return DeviceCalibrationStandards::getCalibrationDisplayMap(DevCalStringFormat_Long).value(standard, fallback);
}

} // namespace

MeasurementConditionWidget::MeasurementConditionWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::MeasurementConditionWidget>()) {
    ui->setupUi(this);
    reset();
    onUpdateWidget();
}

MeasurementConditionWidget::~MeasurementConditionWidget() = default;

void MeasurementConditionWidget::reset() {
    ui->_calibrationLbl->setText(tr("?"));
    _measurementName = tr("measurement");
    _anchorName = tr("reference");
}

void MeasurementConditionWidget::setMeasurementCalibration(eDeviceCalibrationStandard standard) {
    _measurement = standard;
    showStandard(standard);
}

void MeasurementConditionWidget::setAnchorCalibration(eDeviceCalibrationStandard standard) {
    _anchor = standard;
    showStandard(standard);
}

void MeasurementConditionWidget::showStandard(eDeviceCalibrationStandard latest) {
    // With the source fixed, setting the anchor leaves the measurement's name on the label. With
    // nothing fixed, the anchor's name would replace it.
    const auto shown = !_fixedDisplay ? latest : _fixedDisplay == LinkInput_Source ? _measurement : _anchor;
    ui->_calibrationLbl->setText(nameOf(shown, tr("?")));
    _isMeasured = true;
    onUpdateWidget();
}

// The fixed display plays no part here: the measurement's name goes first, and the anchor's stands
// in while the measurement's standard is unset.
void MeasurementConditionWidget::setCalibrationState(eDeviceCalibrationStandard measurement,
                                                     eDeviceCalibrationStandard anchor, bool isMeasured) {
    _measurement = measurement;
    _anchor = anchor;
    _isMeasured = isMeasured;
    // Readings that couldn't be converted to the anchor's standard don't go by its name.
    ui->_calibrationLbl->setText(isMeasured ? nameOf(measurement == CalibrationStandard_Unset ? anchor : measurement)
                                            : tr("?"));
    onUpdateWidget();
}

void MeasurementConditionWidget::onUpdateWidget() {
    // An unset standard can't disagree, so there is no warning until both are known.
    ui->calibrationMatchWidget->setVisible(_tellsMismatch && _isMeasured && _measurement != _anchor &&
                                           _measurement != CalibrationStandard_Unset &&
                                           _anchor != CalibrationStandard_Unset);
    // One arg() call fills all four places at once, so a %1 within a name isn't taken for another
    // place to fill.
    ui->_reasonLbl->setText(
        tr("Calibration Mismatch.\n\nThe %1 calibration (%2) is different from the %3 calibration (%4).\n")
            .arg(_measurementName, nameOf(_measurement), _anchorName, nameOf(_anchor)));
}

#include "moc_MeasurementConditionWidget.cpp"
