#pragma once

#include "files/Cxf3MeasurementFile.h"

// Measurements of a chart whose targets nobody knows: a plain grid of patches, laid out by the workflow at work.
class Cxf3MeasurementOnlyFile1_1 : public Cxf3MeasurementFile1_1 {
public:
    using Cxf3MeasurementFile1_1::Cxf3MeasurementFile1_1;

    // Null for any release but 1.1.
    static std::unique_ptr<Cxf3MeasurementOnlyFile1_1> readFactory(const QString& path, eCxfReleasedVersion& release);
    static std::unique_ptr<Cxf3MeasurementOnlyFile1_1> factory(const QString& path, eCxfReleasedVersion release);

    bool loadTargets(QList<YKCT::Patch>&) override { return true; } // there are none
    bool saveMeasurementConditions(TestChartInfo& chart) override;

    bool saveWorkflow(MeasurementDocumentModel& model, const AttributeMap& attributes) override;
    using Cxf3MeasurementFile1_1::loadWorkflow;
    bool loadWorkflow(MeasurementDocumentModel& model, AttributeMap& attributes) override;
    using Cxf3MeasurementFile1_1::save;
    virtual bool save(MeasurementDocumentModel& model);

protected:
    void fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step) override;
};
