#pragma once

#include "printer/measurement/MeasurementModel.h"

// The measurement model of the printer maker's edition. The compact instrument reads two charts: once the first one is
// measured, the second takes its place in the record, for all pages to print and measure. Another chart in the record
// is a first one again.
class PindleMeasurementModel : public MeasurementModel {
    Q_OBJECT

public:
    PindleMeasurementModel(TestChartWrapper* wrapper, TestChartInfo& chart, const PrinterQAInfo* quality);

    void finalizeMeasurement() override;
    TestChartInfo& chartForProfile() override; // both, once there are two

private:
    bool startSecondChart();

    QList<YKCT::Patch> _firstChart; // with its readings; none while it is the record's
    TestChartInfo _bothCharts;      // what the profile's build reads
};
