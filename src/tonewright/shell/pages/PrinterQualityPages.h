#pragma once

#include "shell/PageGroup.h"
#include "vocabulary/Provided.h"

class AnalysisPages;
class ControlWedgeView;
class DataAnalysisView;
class PatchWedgeView;
class PrinterPages;
class ReferenceDocumentModel;
class ReferenceQASettingsModel;
class ReferenceQASettingsView;
class WedgeReference;

// The pages that verify a print: its control wedge, the wedge's chart and its reference. The wedge is measured on the
// printer's page and judged on the report page.
class PrinterQualityPages : public PageGroup {
public:
    PrinterQualityPages(const WindowParts& parts, PrinterPages& printer, const AnalysisPages& analysis);
    ~PrinterQualityPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;

private:
    PrinterPages& _printer;
    DataAnalysisView& _report;
    const std::unique_ptr<ReferenceQASettingsModel> _model;
    const std::unique_ptr<PatchWedgeView> _patchWedgeView;
    const std::unique_ptr<ControlWedgeView> _controlWedgeView;
    const std::unique_ptr<ReferenceQASettingsView> _referenceView;
    const Provision<WedgeReference> _forCharts;
    const Provision<ReferenceDocumentModel> _forDocuments;
};
