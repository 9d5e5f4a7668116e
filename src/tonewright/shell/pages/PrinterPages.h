#pragma once

#include "shell/PageGroup.h"
#include "shell/pages/UnsavedWork.h"
#include "vocabulary/Provided.h"

class ChartMeasurementPage;
class DefinePatchChartView;
class MeasurementDocumentModel;
class MeasurementModel;
class MeasurementWidgetForm;
class EasyModePrinterSelectView;
class PatchSetEditorModel;
class PatchSetEditorView;
class PatchSetModel;
class PatchSetView;
class TestChartModel;
class TestChartView;
class TestChartWrapper;

// The pages that profile, optimise and linearize a printer, and the editor of patch sets. Their models work on the
// records of the window's ModelFactory and share one chart generator.
class PrinterPages : public PageGroup {
public:
    explicit PrinterPages(const WindowParts& parts);
    ~PrinterPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;
    Unsaved unsavedWork() const override;
    void forgetUnsavedWork() override;

    void prepareChart(eWorkflowType type, bool initialize) const; // when a workflow begins
    PatchSetModel* patchSetModel() const { return _patchSetModel.get(); }
    PatchSetView* patchSetView() const { return _patchSetView.get(); }
    TestChartModel* chartModel() const { return _chartModel.get(); }
    TestChartView* chartView() const { return _chartView.get(); }
    MeasurementModel* measurementModel() const { return _measurementModel.get(); }
    MeasurementWidgetForm* measurementView() const { return _measurementView.get(); }
    UnsavedWork* unsavedWork() { return &_unsavedWork; }
    StepPage measurementStep(TestChartView* charts) const; // of workflows that lay their charts out there

private:
    QList<Wire> feedbackWires(const WindowParts& parts) const;
    QList<Wire> fileWires(const WindowParts& parts) const;
    QList<Wire> pageWires(const WindowParts& parts) const;
    QList<Wire> measuringWires(const WindowParts& parts);

    // Views stand behind their models and so go before them.
    const std::unique_ptr<TestChartWrapper> _chartGenerator;
    const std::unique_ptr<PatchSetModel> _patchSetModel;
    const std::unique_ptr<TestChartModel> _chartModel;
    const std::unique_ptr<PatchSetEditorModel> _editorModel;
    const std::unique_ptr<PatchSetView> _patchSetView;
    const std::unique_ptr<TestChartView> _chartView;
    const std::unique_ptr<EasyModePrinterSelectView> _easyView;
    const std::unique_ptr<PatchSetEditorView> _editorView;

    const std::unique_ptr<MeasurementModel> _measurementModel;
    const std::unique_ptr<MeasurementWidgetForm> _measurementView;
    const std::unique_ptr<DefinePatchChartView> _defineChartView;
    UnsavedWork _unsavedWork;

    const Provision<PatchSetModel> _forOptimizations;
    const Provision<MeasurementDocumentModel> _forDocuments;
    const Provision<ChartMeasurementPage> _forWorkflows;
    const Provision<DefinePatchChartView> _forMeasuringWorkflows;
};
