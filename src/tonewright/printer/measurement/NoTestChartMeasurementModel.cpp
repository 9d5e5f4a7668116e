/*
 * Adapts the measurement model to charts that may have no target values to compare with. Without
 * targets the checks of order and mismatch report that all is well; with them, they are left to
 * the base class. Sizing the chart and updating the device choices go through the measuring
 * workflow, which may be absent.
 */
#include "printer/measurement/NoTestChartMeasurementModel.h"

#include "colour/MeasurementOrder.h"
#include "files/cgats/CGATSOptionsInfo.h"
#include "foundation/Logger.h"
#include "printer/measurement/MeasurePrintChartWorkflow.h"

NoTestChartMeasurementModel::NoTestChartMeasurementModel(TestChartInfo& chart, bool hasTargets)
    : MeasurementModel(nullptr, chart)
    , _hasTargets(hasTargets) {}

void NoTestChartMeasurementModel::initializeTestChart() {
    MeasurePrintChartWorkflow* const workflow = WorkFlow::getMeasurePrintChartInstance();
    // A null workflow is logged and the chart left alone. Patches that exist already are kept;
    // only an empty chart is resized.
    if (!workflow)
        Logger::general().fail(QStringLiteral("internal error: wrong workflow type."));
    else if (_testChartInfo.getTotalNumberOfPatches() == 0)
        workflow->resizePatches();
}

void NoTestChartMeasurementModel::updateData(bool) {
    initializeMeasurementDevice();
    // Done before the signal, so the views find the patches numbered.
    numberPatches();
    emit sgUpdateView();
}

int NoTestChartMeasurementModel::checkMeasurementsForMismatch(eIlluminationMode condition) {
    // Without targets there is nothing a reading could contradict.
    return _hasTargets ? MeasurementModel::checkMeasurementsForMismatch(condition) : MeasurementOrder::InOrder;
}

int NoTestChartMeasurementModel::checkMeasurementOrder(const QList<QColor>& targets,
                                                       const QList<QColor>& measured) const {
    return _hasTargets ? MeasurementModel::checkMeasurementOrder(targets, measured) : MeasurementOrder::InOrder;
}

bool NoTestChartMeasurementModel::getFeedraTestChartInfo(FeedraTestChartInfo& layout) {
    // Hands out a copy of the layout held here and never reports failure.
    layout = _feedraTestChartInfo;
    return true;
}

bool NoTestChartMeasurementModel::loadMeasurement(Cxf3MeasurementFile& document, QString& error) {
    if (!MeasurementModel::loadMeasurement(document, error))
        return false;
    // Runs only after a successful load. Without the workflow the load still counts as successful.
    if (MeasurePrintChartWorkflow* const workflow = WorkFlow::getMeasurePrintChartInstance())
        workflow->updateDeviceChoices();
    return true;
}

bool NoTestChartMeasurementModel::saveCGATSMeasurements(const QString& path, CGATSOptionsInfo options,
                                                        const TestChartInfo& chart) {
    // Nothing is written for a chart without readings; the path goes to the log and the logger's
    // result to the caller.
    if (!_testChartInfo.hasMeasuredColor())
        return Logger::general().fail(QStringLiteral("No measurement patches available: %1").arg(path));
    return writeCGATSFiles(path, options, chart);
}

#include "moc_NoTestChartMeasurementModel.cpp"
