#pragma once

#include "workflow/MeasurePrintChartWorkflow.h"

// Measures a printed chart against a reference that was made elsewhere. Importing references comes with the printer
// workflows.
class MeasureReferenceChartWorkflow : public MeasurePrintChartWorkflow {
    Q_OBJECT

public:
    using MeasurePrintChartWorkflow::MeasurePrintChartWorkflow;

    QString whatisthis() const override { return QStringLiteral("DefineReference"); }
    bool showImportButton(eWorkflowStep step) const override;
};
