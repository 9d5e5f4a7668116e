#pragma once

#include "files/Cxf3MeasurementFile.h"
#include "files/DocumentIdentifiers.h"

class PrinterQAInfo;

// The workflow file of printer verification: the measured wedge, its reference, and the settings of its chart. Those of
// release 1.0 are read with the other printer workflows.
class Cxf3ControlWedgeMeasurementFile1_1 : public Cxf3MeasurementFile1_1, private ControlWedgeDocumentIdentifiers {
public:
    using Cxf3MeasurementFile1_1::Cxf3MeasurementFile1_1;

    // Null for any release but 1.1.
    static std::unique_ptr<Cxf3ControlWedgeMeasurementFile1_1> readFactory(const QString& path);
    static std::unique_ptr<Cxf3ControlWedgeMeasurementFile1_1> factory(const QString& path);

    using Cxf3MeasurementFile1_1::loadWorkflow;
    using Cxf3MeasurementFile1_1::saveWorkflow;
    bool saveWorkflow(const PrinterQAInfo& quality, const TestChartInfo& chart, const AttributeMap& attributes);
    // False, and nothing has changed, for the file of another workflow. Either list of patches may be missing.
    bool loadWorkflow(PrinterQAInfo& quality, TestChartInfo& chart, AttributeMap& attributes);

private:
    bool savePatchList(QList<YKCT::Patch> patches, const QString& targets, const QString& measurements,
                       const TestChartInfo& chart);
    QList<YKCT::Patch> loadPatchList(const QString& targets, const QString& measurements);
};
