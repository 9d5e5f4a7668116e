#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/MainFrameEnums.h"

#include <QWidget>

#include <memory>
#include <optional>

namespace Ui {
class MeasurementConditionWidget;
}

// The calibration standard of some measurements, and a warning when those that they are held against, the anchor,
// follow another.
class MeasurementConditionWidget : public QWidget {
    Q_OBJECT

public:
    explicit MeasurementConditionWidget(QWidget* parent = nullptr);
    ~MeasurementConditionWidget() override;

    // These take effect with the next standard.
    void reset(); // the label and the names
    void enableCalibrationMismatchMsg(bool enable) { _tellsMismatch = enable; }
    void setMeasurementName(const QString& name) { _measurementName = name.toLower(); }
    void setAnchorName(const QString& name) { _anchorName = name.toLower(); }
    // A link's source is the measurement, its destination the anchor. Else the standard that was set last is shown.
    void setFixedDisplay(eLinkInput input) { _fixedDisplay = input; }

    void setMeasurementCalibration(eDeviceCalibrationStandard standard);
    void setAnchorCalibration(eDeviceCalibrationStandard standard);
    // Both from the record of a chart, which stands in a higher room.
    template<class Chart>
    void setCalibrationState(const Chart& chart) {
        setCalibrationState(chart.measurementCalibration, chart.anchorCalibration, chart.hasAtLeastOneMeasuredColor());
    }

public slots:
    void onUpdateWidget();

private:
    void setCalibrationState(eDeviceCalibrationStandard measurement, eDeviceCalibrationStandard anchor,
                             bool isMeasured);
    void showStandard(eDeviceCalibrationStandard latest);

    const std::unique_ptr<Ui::MeasurementConditionWidget> ui;
    eDeviceCalibrationStandard _measurement = CalibrationStandard_Unset;
    eDeviceCalibrationStandard _anchor = CalibrationStandard_Unset;
    QString _measurementName;
    QString _anchorName;
    std::optional<eLinkInput> _fixedDisplay;
    bool _isMeasured = false;
    bool _tellsMismatch = true;
};
