/*
 * Declares the group that verifies a display or projector. It owns its model, its pages and the
 * full-screen run, but only borrows the report. Besides being a page group it implements
 * DisplayQAResults, through which the names and the trend file are reached.
 */
#pragma once

#include "analysis/DisplayQAResults.h"
#include "shell/PageGroup.h"
#include "shell/pages/UnsavedWork.h"

class AnalysisPages;
class DataAnalysisView;
class DisplayInstructionPageModel;
class DisplayQAMeasurementView;
class DisplayQAModel;
class DisplayQAReferenceView;
class DisplayQATrendsView;
class DisplayStepView;
class FullScreenStackedWidget;
class ScreenPatchesPainter;

// The pages that hold a display or a projector against reference colours, around the report that all verifying shares.
class DisplayQAPages : public PageGroup, private DisplayQAResults {
public:
    DisplayQAPages(const WindowParts& parts, const AnalysisPages& analysis);
    // Defined in the source file, where the declared classes are complete.
    ~DisplayQAPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;
    Unsaved unsavedWork() const override;
    void forgetUnsavedWork() override { _unsavedWork.onStored(); }

private:
    // Private here, yet callable through the DisplayQAResults interface that _results is given.
    QString standardName() const override;
    QString referenceName() const override;
    bool addToTrendFile(const QString& displayHardwareId, double averageDeltaE, eDeltaEType formula) override;

    DataAnalysisView& _report;
    const std::unique_ptr<DisplayQAModel> _model;
    // Holds a derived object, so the base class needs a virtual destructor.
    const std::unique_ptr<DisplayInstructionPageModel> _instructionModel;
    const std::unique_ptr<ScreenPatchesPainter> _painter;
    const std::unique_ptr<DisplayStepView> _instructionPage;
    const std::unique_ptr<DisplayStepView> _patchPage;
    const std::unique_ptr<FullScreenStackedWidget> _run;
    const std::unique_ptr<DisplayQAReferenceView> _referenceView;
    const std::unique_ptr<DisplayQAMeasurementView> _measurementView;
    const std::unique_ptr<DisplayQATrendsView> _trendsView;
    // Comes after the model and the reference page, which the three methods above rely on, and so
    // is destroyed before them.
    const Provision<DisplayQAResults> _results{*this};
    UnsavedWork _unsavedWork; // until its report is saved, or its average is among the trends
};
