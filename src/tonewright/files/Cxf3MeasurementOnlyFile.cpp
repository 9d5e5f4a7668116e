/*
 * Saves and loads measurement documents that carry the workflow's attributes and readings, without
 * writing targets. readFactory() finds the version of a file and gives an object for it, or null.
 * Saving goes through save(), which gathers attributes and readings and writes last; loading uses
 * the inherited load(), which ends in the fillChart() here, where the workflow's blank chart
 * supplies what the document lacks.
 */
#include "files/Cxf3MeasurementOnlyFile.h"

#include "files/DocumentModels.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/Exception.h"

std::unique_ptr<Cxf3MeasurementOnlyFile1_1> Cxf3MeasurementOnlyFile1_1::readFactory(const QString& path,
                                                                                    eCxfReleasedVersion& release) {
    // release is set even when null is returned, so the caller can tell which version was refused.
    release = getVersionInfo(path);
    auto document = factory(path, release);
    if (document)
        document->bind(path);
    return document;
}

std::unique_ptr<Cxf3MeasurementOnlyFile1_1> Cxf3MeasurementOnlyFile1_1::factory(const QString& path,
                                                                                eCxfReleasedVersion release) {
    if (release != CxfRelease_1_1)
        return nullptr;
    auto document = std::make_unique<Cxf3MeasurementOnlyFile1_1>(defaultLog());
    document->_fileName = path;
    return document;
}

// --- Saving

bool Cxf3MeasurementOnlyFile1_1::saveWorkflow(MeasurementDocumentModel& model, const AttributeMap& attributes) {
    _isWorkflowDocument = true;
    // These attributes have to be in the document before save(), which ends by writing it.
    if (!saveCustomAttributes(attributes))
        failHard(QStringLiteral("Error saving custom attributes."));
    return save(model);
}

bool Cxf3MeasurementOnlyFile1_1::save(MeasurementDocumentModel& model) {
    WorkflowDocumentModel* const workflow = provided<WorkflowDocumentModel>();
    if (!workflow)
        throw Exception(Exception::Failure, QStringLiteral("There is no workflow."));
    addCurrentVersionInfo();
    AttributeMap attributes;
    return workflow->saveCustomAttributes(attributes) && saveCustomAttributes(attributes) &&
           saveMeasurementConditions(model.testChartInfo()) && write();
}

bool Cxf3MeasurementOnlyFile1_1::saveMeasurementConditions(TestChartInfo& chart) {
    // Keeps a workflow that has measured nothing yet from failing with the base class's "No
    // measurements to save."
    return _isWorkflowDocument && !chart.hasAtLeastOneMeasuredColor()
               ? savePlaceholderMeasurement()
               : Cxf3MeasurementFile1_1::saveMeasurementConditions(chart);
}

// --- Loading

bool Cxf3MeasurementOnlyFile1_1::loadWorkflow(MeasurementDocumentModel& model, AttributeMap& attributes) {
    _isWorkflowDocument = true;
    if (!load(model.testChartInfo(), ActiveWorkflow::type))
        return false;
    if (WorkflowDocumentModel* const workflow = provided<WorkflowDocumentModel>())
        workflow->updateFromAttributeMap(_attributes);
    attributes = _attributes;
    return true;
}

void Cxf3MeasurementOnlyFile1_1::fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step) {
    WorkflowDocumentModel* const model = provided<WorkflowDocumentModel>();
    // The blank chart replaces the caller's first, so the patches kept below are the blank's where
    // there is one. _patches has to be filled before the base class takes over.
    const TestChartInfo* const blank = model ? model->blankChart() : nullptr;
    if (blank)
        chart = *blank;
    // Without measurements the chart keeps the patches it has.
    if (_patches.isEmpty())
        _patches = chart.getTestChartPatches();
    Cxf3MeasurementFile1_1::fillChart(chart, workflow, step);
}
