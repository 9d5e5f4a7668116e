#pragma once

#include "printer/measurement/MeasurementModel.h"

// The model of the workflows that only measure. Their chart was made elsewhere: the workflow lays it out, and it may
// have no targets.
class NoTestChartMeasurementModel : public MeasurementModel {
    Q_OBJECT

public:
    NoTestChartMeasurementModel(TestChartInfo& chart, bool hasTargets);

    bool hasTargetValues() const override { return _hasTargets; }
    bool showsMeasuredColorsOnly() const override { return !_hasTargets; }
    void notifyLoadWorkflow() override {}

    void initializeTestChart() override;
    void updateData(bool force) override;
    int checkMeasurementsForMismatch(eIlluminationMode condition) override;
    int checkMeasurementOrder(const QList<QColor>& targets, const QList<QColor>& measured) const override;

    bool getUseBarcodeToIdentifyTestChart() const override { return false; }
    bool getFeedraTestChartInfo(FeedraTestChartInfo& layout) override;

    bool loadMeasurement(Cxf3MeasurementFile& document, QString& error) override;
    bool saveCGATSMeasurements(const QString& path, CGATSOptionsInfo options, const TestChartInfo& chart) override;

private:
    const bool _hasTargets;
};
